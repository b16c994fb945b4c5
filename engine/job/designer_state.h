// What a designer document keeps beside its form: selection, undo ring, the polygon being drawn and
// the settings of canvas and work files. A runtime job leaves it untouched.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/job/records.h"
#include "platform/types.h"

namespace ox {

// One touched record or draw-list entry of a step, before and after it.
struct UndoRecord {
    std::int32_t no;     // elements of the step; 0 ends the ring
    std::int32_t sousa;  // operation, 6 to 12
    std::int32_t obj;    // ObjectKind, DRAW_LIST for an entry
    std::int32_t ptr;    // its index
    std::uint8_t before[sizeof(Data2Record)];
    std::uint8_t after[sizeof(Data2Record)];
};
static_assert(sizeof(UndoRecord) == 384);

struct UndoRing {
    std::vector<UndoRecord> records = std::vector<UndoRecord>(1);  // one spare for the end mark
    std::int32_t bufferBytes = 1 << 20;
    std::int32_t capacity = (1 << 20) / sizeof(UndoRecord);
    std::int32_t allocated = 0;
    std::int32_t writePosition = 0;
    std::int32_t redoLimit = 0;

    void setBufferBytes(std::int32_t bytes);
    void clear();  // forgets every step, keeps the size
};

struct PolygonPointBuffer {
    std::vector<platform::POINT> points;
    std::int32_t curve = 0;
    std::int32_t closed = 0;
    std::int32_t moveX = 0;  // added to every point when it is stored or measured
    std::int32_t moveY = 0;
    std::int32_t grabbedPoint = -1;
};

struct DesignerState {
    std::int32_t selectionCount = 0;
    std::int32_t selectedKind = 0;  // of the object selected last
    std::int32_t selectedIndex = 0;
    UndoRing undo;
    PolygonPointBuffer polygon;

    std::string workFilePath;
    std::string tempFilePath;

    platform::HDC horizontalRulerDc = 0;
    platform::HDC verticalRulerDc = 0;
    std::int32_t rulerSize = 0;    // twips
    std::int32_t snapMode = 0;     // 1 none, to 4
    std::int32_t canvasWidth = 0;  // twips
    std::int32_t canvasHeight = 0;
    std::int32_t canvasScrollX = 0;  // twips at the zoom
    std::int32_t canvasScrollY = 0;
    std::int32_t frameX = 0;  // visible part of the page, twips
    std::int32_t frameY = 0;
    std::int32_t frameWidth = 0;
    std::int32_t frameHeight = 0;
    platform::COLORREF gridColour = 0;
    platform::COLORREF paperColour = 0;

    void resetUndo();  // clears selection and ring: record indexes have changed their meaning
};

}  // namespace ox
