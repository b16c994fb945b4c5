// An object before it has a place on a page: the records it will occupy, with what a group holds.
// Texts and points are cut into consecutive records here and nowhere else.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <vector>

#include "designer-engine/page_edit.h"
#include "engine/form/records.h"

namespace ox {

constexpr std::size_t kMaxTextLength = 32767;  // what the length field of a record holds
constexpr std::size_t kMaxPolygonPoints = 10000;

struct NewObject {
    RecordKind kind;
    std::vector<std::byte> records;
    std::vector<NewObject> members;

    std::int32_t recordCount() const {
        return static_cast<std::int32_t>(records.size() / recordSizeOfKind(kind));
    }
    // Elements of an undo step: records, those of members included.
    std::int64_t elements() const;
    template <class Record>
    Record& head() {
        return *reinterpret_cast<Record*>(records.data());
    }
};

template <class Record>
NewObject runObject(RecordKind kind, const std::vector<Record>& records) {
    const auto bytes = std::as_bytes(std::span(records));
    return {kind, {bytes.begin(), bytes.end()}, {}};
}

// Text of 1 to kMaxTextLength bytes.
template <class Record>
NewObject textObject(RecordKind kind, const Record& head, std::string_view text) {
    constexpr std::size_t kPiece = sizeof(Record::text);
    std::vector<Record> records((text.size() + kPiece - 1) / kPiece);
    records[0] = head;
    records[0].textLen = static_cast<std::int16_t>(text.size());
    for (std::size_t i = 0; i < records.size(); ++i) {
        const std::string_view piece = text.substr(i * kPiece, kPiece);
        std::memset(records[i].text, 0, kPiece);
        piece.copy(records[i].text, kPiece);
    }
    return runObject(kind, records);
}

// 1 to kMaxPolygonPoints points of the page.
NewObject polygonObject(const Polygon2Record& head, std::span<const platform::POINT> points);
// Points and surrounding box of a polygon that has that many points already.
void storePoints(std::span<Polygon2Record> records, std::span<const platform::POINT> points);

NewObject groupObject(const GroupRecord& head, std::vector<NewObject> members);

// Puts the object into free records of the page; its place in the drawing order is up to the
// caller.
ObjectRef place(PageEdit& edit, SectionSlot& section, const NewObject& object, bool inGroup);

}  // namespace ox
