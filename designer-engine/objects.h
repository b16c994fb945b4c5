// The kinds of objects that are edited, and ways to do the same thing to any of them. Kinds of the
// first generation are passed over: forms that hold them are converted before they are edited.
#pragma once

#include <cstdint>
#include <type_traits>

#include "engine/form/section_slot.h"

namespace ox {

// A record type that only edited kinds have.
template <class Record>
constexpr bool isEditedRecord = std::is_same_v<Record, GroupRecord> ||
                                std::is_same_v<Record, GridRecord> ||
                                std::is_same_v<Record, BigRecord> || requires(Record record) {
    record.attributes;
};

// Calls fn with a std::type_identity of the record type; false for a kind that is not edited.
template <class Fn>
constexpr bool withEditedKind(std::int32_t kind, Fn&& fn) {
    bool edited = false;
    withRecordType(kind, [&](auto type) {
        if constexpr (isEditedRecord<typename decltype(type)::type>) {
            edited = true;
            fn(type);
        }
    });
    return edited;
}

constexpr bool isEdited(std::int32_t kind) {
    return withEditedKind(kind, [](auto) {});
}

// fn(record) with the first record of an object in use, in its own type. False when there is none.
template <class Section, class Fn>
bool visitObject(Section& section, std::int32_t kind, std::int32_t index, Fn&& fn) {
    bool found = false;
    withEditedKind(kind, [&](auto type) {
        auto* record = section.template record<typename decltype(type)::type>(kind, index);
        if (!record) return;
        found = true;
        fn(*record);
    });
    return found;
}

// fn(record) for every record of every kind, free ones included.
template <class Fn>
void visitEveryRecord(SectionSlot& section, Fn&& fn) {
    for (std::int32_t kind = 0; kind < kKindCount; ++kind)
        withEditedKind(kind, [&](auto type) {
            using Record = typename decltype(type)::type;
            Record* record = section.place<Record>(kind, 0);
            for (std::int32_t i = 0; i < section.count(kind); ++i) fn(record[i]);
        });
}

struct Box {
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;

    bool operator==(const Box&) const = default;
};

template <class Record>
Box boxOf(const Record& record) {
    return {record.sx, record.sy, record.width, record.height};
}

// Records of groups, texts and polygons beyond the first hold no length.
template <class Record>
std::int32_t contentLength(const Record& record) {
    if constexpr (requires { record.textLen; })
        return record.textLen;
    else if constexpr (requires { record.pointCount; })
        return record.pointCount;
    else if constexpr (requires { record.num; })
        return record.num;
    else
        return 1;
}

// Sums and products of coordinates wrap: a damaged or absurd object may hold any value.
constexpr std::int32_t wrapped(std::int64_t value) {
    return static_cast<std::int32_t>(value);
}

// Moves the first record of an object, which holds its place.
template <class Record>
void moveRecord(Record& record, std::int64_t dx, std::int64_t dy) {
    record.sx = wrapped(record.sx + dx);
    record.sy = wrapped(record.sy + dy);
    if constexpr (requires { record.pointCount; }) {
        record.pointX[0] = wrapped(record.pointX[0] + dx);
        record.pointY[0] = wrapped(record.pointY[0] + dy);
    }
}

}  // namespace ox
