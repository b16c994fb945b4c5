// The current object as the records of the editing library, and back.
#pragma once

#include "designer/document/object_record.h"
#include "include/oxedit101.h"

namespace designer {

// A record with the attributes that go with it to the library.
template <class Info>
struct EngineObject {
    Info info;
    ExtendedDrawAttributes look;
};

EngineObject<LineInfo> toLine(const ObjectRecord& record);
EngineObject<BoxInfo> toBox(const ObjectRecord& record);
EngineObject<CircleInfo> toCircle(const ObjectRecord& record);
EngineObject<ArcInfo> toArc(const ObjectRecord& record);
EngineObject<PolygonInfo> toPolygon(const ObjectRecord& record);
// textBytes: the length of the text that the object has or gets.
EngineObject<TextInfo> toText(const ObjectRecord& record, int textBytes);
// By record.kind: a text field or a select button.
EngineObject<DataInfo> toData(const ObjectRecord& record, int textBytes);

// Leave alone what the kind does not have.
void readInfo(const EngineObject<LineInfo>& line, ObjectRecord& record);
void readInfo(const EngineObject<BoxInfo>& box, ObjectRecord& record);
void readInfo(const EngineObject<CircleInfo>& circle, ObjectRecord& record);
void readInfo(const EngineObject<ArcInfo>& arc, ObjectRecord& record);
void readInfo(const EngineObject<PolygonInfo>& polygon, ObjectRecord& record);
void readInfo(const EngineObject<TextInfo>& text, ObjectRecord& record);
// Also sets record.kind.
void readInfo(const EngineObject<DataInfo>& data, ObjectRecord& record);

}  // namespace designer
