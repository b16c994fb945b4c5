#include "designer-engine/second_generation.h"

#include "designer-engine/default_attributes.h"

namespace ox {
namespace {

constexpr std::uint8_t kNoLine = 5;

template <class New, class Old>
New withCommonFields(const Old& old, AttributeForm form) {
    New record{};
    static_cast<Old&>(record) = old;
    record.attributes = objDefaultAttributes(form);
    return record;
}

// A negative width was a line style.
template <class New, class Old>
New shape(const Old& old) {
    New record = withCommonFields<New>(old, AttributeForm::kShape);
    if (old.lwidth < 0) {
        record.lstyle = static_cast<std::uint8_t>(-std::int64_t{old.lwidth});
        record.lwidth = 0;
    }
    return record;
}

// Width 0 meant no outline, where the new kinds draw a thin one.
template <class New, class Old>
New outlined(const Old& old) {
    New record = shape<New>(old);
    if (old.lwidth == 0) record.lstyle = kNoLine;
    return record;
}

template <class New, class Old>
New letters(const Old& old, bool characterFill) {
    New record{};
    static_cast<TextRecord&>(record) = old;
    record.attributes = objDefaultAttributes(AttributeForm::kText);
    if (old.outline == 1 && old.fpat == 1) record.outline = 0;
    if (!characterFill) record.fpat = 1;
    return record;
}

}  // namespace

Line2Record secondGeneration(const LineRecord& old) {
    return shape<Line2Record>(old);
}

Box2Record secondGeneration(const BoxRecord& old) {
    Box2Record record = outlined<Box2Record>(old);
    const bool square = old.round == 0 || old.cornerMask == 0;
    record.cap = square;
    record.join = square;
    return record;
}

Circle2Record secondGeneration(const CircleRecord& old) {
    return outlined<Circle2Record>(old);
}
Arc2Record secondGeneration(const ArcRecord& old) {
    return outlined<Arc2Record>(old);
}
Polygon2Record secondGeneration(const PolygonRecord& old) {
    return outlined<Polygon2Record>(old);
}

Text2Record secondGeneration(const TextRecord& old, bool characterFill) {
    return letters<Text2Record>(old, characterFill);
}

Data2Record secondGeneration(const DataRecord& old, bool characterFill) {
    Data2Record record = letters<Data2Record>(old, characterFill);
    record.fieldNo = old.fieldNo;
    return record;
}

}  // namespace ox
