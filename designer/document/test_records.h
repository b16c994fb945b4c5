// Objects for tests.
#pragma once

#include <type_traits>

#include "designer/document/object_record.h"

namespace designer {

// Values that no dialog would choose, all different.
inline ObjectRecord oddRecord(ObjectKind kind) {
    ObjectRecord record;
    record.sx = 1001;
    record.sy = 2003;
    record.width = 3005;
    record.height = 1007;
    // The fields set below are written after this call, so they stand whatever it fills in.
    beginNewObject(record, kind, "項目1");
    int odd = 3;
    Look& look = record.look;
    ExtendedDrawAttributes& effects = effectsOf(record, kind);
    // The fold runs from left to right while odd counts on, so the order of the arguments decides
    // each value: look.roundSize gets 3, look.roundPoint 4, look.stroke.style 5. The cast lets
    // members of different types share one list; a bool becomes true, as no value is 0. A member
    // put in between shifts the values of those behind it.
    const auto set = [&odd](auto&... values) {
        ((values = static_cast<std::remove_reference_t<decltype(values)>>(odd++)), ...);
    };
    set(look.roundSize, look.roundPoint, look.stroke.style, look.stroke.cap, look.stroke.join,
        record.line.stroke.style, record.line.stroke.cap, record.line.startArrowStyle,
        record.line.startArrowSize, record.line.endArrowStyle, record.line.endArrowSize,
        effects.shadowOn, effects.shadowType, effects.shadowSize, effects.shadowSlant,
        effects.shadowTransparency, effects.effectOn, effects.effectKind, effects.extrudeColors,
        effects.texSaturation, record.x1, record.y1, record.x2, record.y2, record.text.fontNo,
        record.text.fontAngle, record.text.textAngle, record.text.linePitch, record.text.charPitch,
        record.text.indent, record.text.underline, record.text.deleteline, record.text.lineFeed,
        record.text.lineDistance, record.text.outlineStroke.width, record.text.outlineStroke.style,
        record.text.outlineStroke.cap, record.text.outlineStroke.join);
    // Red is the low byte: 0x56 red, 0x34 green, 0x12 blue. The bytes differ, so swapped channels
    // show.
    look.foreColour = 0x123456;
    look.backColour = 0x654321;
    look.stroke.width = record.line.stroke.width = kMillimetres + 2000;  // 20 mm
    look.fillPattern = 450;
    look.textFillPattern = 23;
    effects.shadowDx = -499;
    effects.extrudeColor2 = 0xABCDEF;
    record.text.fontSize = 105;
    // DataEntry::type reads this as tenths of a millimetre: 1.2 mm, and negative.
    record.text.fieldOffsetX = -12;
    record.words = "  字下げ\r\nABC";
    return record;
}

}  // namespace designer
