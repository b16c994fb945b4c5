// One page in memory (in a variable-length form: section): an array of records per object kind and
// the draw list that orders them. Everything that reads records goes through the checked accessors
// here, since indexes come from files and from edits.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/form/records.h"

namespace ox {

struct ObjectRef {
    RecordKind kind;
    std::int32_t index;  // first record
};

class SectionSlot {
  public:
    // Its counts are filled when the section is written; ask count() in memory.
    SectionHeader header{};
    std::int32_t drawListUsed = 0;  // entries filled; count(DRAW_LIST) is the room

    std::int32_t count(std::int32_t kind) const;

    // The record in use at an index; null when the index lies outside, the record is free or the
    // kind does not begin with a T. A second-generation record may be asked for by its
    // first-generation type: record<TextRecord>(DATA2, i), record<RecordHead>(kind, i).
    template <class T>
    const T* record(std::int32_t kind, std::int32_t index) const {
        const T* found = place<T>(kind, index);
        return found && found->valid == 1 ? found : nullptr;
    }
    template <class T>
    T* record(std::int32_t kind, std::int32_t index) {
        return const_cast<T*>(std::as_const(*this).template record<T>(kind, index));
    }

    // Likewise, free records included.
    template <class T>
    const T* place(std::int32_t kind, std::int32_t index) const {
        if (index < 0 || !kindHolds<T>(kind)) return nullptr;
        const auto size = std::size_t(recordSizeOfKind(kind));
        const std::size_t at = std::size_t(index) * size;
        return at + size <= arrays_[kind].size()
                   ? reinterpret_cast<const T*>(arrays_[kind].data() + at)
                   : nullptr;
    }
    template <class T>
    T* place(std::int32_t kind, std::int32_t index) {
        return const_cast<T*>(std::as_const(*this).template place<T>(kind, index));
    }

    // The whole array of a kind, free records included.
    template <RecordKind kind>
    std::span<const RecordOfKind<kind>> records() const {
        return {place<RecordOfKind<kind>>(kind, 0), std::size_t(count(kind))};
    }
    template <RecordKind kind>
    std::span<RecordOfKind<kind>> records() {
        return {place<RecordOfKind<kind>>(kind, 0), std::size_t(count(kind))};
    }

    // The entries in use, in drawing order.
    std::span<const DrawListEntry> drawList() const;

    // Consecutive records that an object's length or count asks for; 0 when there is no object. A
    // continuation record, whose length is 0, asks for one.
    std::int64_t recordsNeeded(std::int32_t kind, std::int32_t index) const;
    // The same, cut to the end of the array.
    std::int32_t recordRun(std::int32_t kind, std::int32_t index) const;

    // The joined text of a TEXT, DATA, TEXT2, DATA2, GRID or BIG object. UTF-16 texts of a TEXT2
    // come as their bytes.
    std::string text(std::int32_t kind, std::int32_t index) const;
    // The name that begins a field's text, up to its first TAB; empty when none stands within the
    // first 32 bytes. Valid until the records change.
    std::string_view fieldName(std::int32_t kind, std::int32_t index) const;
    // The absolute points of a POLYGON or POLYGON2.
    std::vector<platform::POINT> points(std::int32_t kind, std::int32_t index) const;
    std::vector<ObjectRef> members(std::int32_t groupIndex) const;

    // New records are zero, that is free.
    void resize(std::int32_t kind, std::int32_t count);
    void reserve(std::int32_t kind, std::int32_t count);
    // records: an array of the kind's own type, which may be given by its first record's head.
    void append(std::int32_t kind, const void* records, std::int32_t count);
    // Stores a text of the same kinds as text(). One that needs more records moves those behind it,
    // and all that names them follows. False for what is no such object or longer than it can be.
    bool replaceText(std::int32_t kind, std::int32_t index, std::string_view text);
    std::span<std::byte> bytes(std::int32_t kind) { return arrays_[kind]; }
    std::span<const std::byte> bytes(std::int32_t kind) const { return arrays_[kind]; }
    void clear() { *this = SectionSlot(); }

  private:
    void insertRecords(std::int32_t kind, std::int32_t at, std::int32_t count);

    std::array<std::vector<std::byte>, kKindCount> arrays_;
};

}  // namespace ox
