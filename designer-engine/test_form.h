// A document for tests, used through the exported calls, with a look at its records.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "designer-engine/call.h"
#include "designer-engine/objects.h"
#include "platform/content_key.h"

namespace platform::inline oxlayer {

// Compares both coordinates, so that whole lists of corners, as places() returns them, can be
// compared with ==.
inline bool operator==(const POINT& a, const POINT& b) {
    return a.x == b.x && a.y == b.y;
}

}  // namespace platform::inline oxlayer

namespace ox {

constexpr ExtendedDrawAttributes kPlainLook{
    1, 100, 1,  0,  0, 50,  50,  50,  0, 50, 25,  0,   500, 250,      0,   0xFFFFFF,
    1, 100, 45, 50, 0, 100, 100, 200, 0, 2,  200, 200, 0,   0xFFFFFF, 300, 0};

// Info is TextInfo or DataInfo here; any type with these members would do. What is not set stays
// zero, so a TextInfo has unicode 0 and its text is taken as bytes. textLen counts those bytes
// without the terminator.
template <class Info>
Info textAt(std::int32_t x, std::int32_t y, const std::string& text) {
    Info info{};
    info.sx = x;
    info.sy = y;
    info.width = 2000;
    info.height = 400;
    info.size = 100;
    info.xscale = 100;
    info.linePitch = info.charPitch = 128;
    info.textLen = static_cast<std::int32_t>(text.size());
    return info;
}

struct TestForm {
    TestForm() {
        constexpr std::int32_t kGrid = 14400;
        blyPutFormInfo(id, 5, 1, 11906, 16838, 11000, 16000, 0, 0, kGrid, kGrid, 1, 1, "", "", 0, 0,
                       0, 0, 0, 0, 0, "");
        blyPutFramePoint(id, 0, 0, 11000, 16000);
    }
    ~TestForm() { blyTermMemFree(id); }
    // The destructor frees the document by its id, so a copy would free the same one twice.
    TestForm(const TestForm&) = delete;
    TestForm& operator=(const TestForm&) = delete;

    // Lets a form stand for its id in the exported calls.
    operator std::int32_t() const { return id; }
    // For pages that are not in memory, which a form that is opened needs.
    void useWorkFile(const std::string& path) const {
        blyPutGlbInfo(id, 0, 0, 0, 0, 1, 96, 0, path.c_str(), "", "", "", "", "", "", "");
    }
    FormDocument& document() const { return *findDocument(id); }
    SectionSlot& page() const { return document().form.section(); }

    std::int32_t addBox(std::int32_t x, std::int32_t y, std::int32_t width,
                        std::int32_t height) const {
        BoxInfo info{x, y, width, height, 1, 1, 1, 0, 0, 0, 0xFFFFFF, 0, 0, 0};
        return blyBoxPutInfo(id, &info, &kPlainLook);
    }
    std::int32_t addLine(std::int32_t x, std::int32_t y, std::int32_t width,
                         std::int32_t height) const {
        LineInfo info{x, y, width, height, 1, 1, 0, 0xFFFFFF, 0, 0, 0, 0, 0, 0};
        return blyLinePutInfo(id, &info, &kPlainLook);
    }
    std::int32_t addText(std::int32_t x, std::int32_t y, const std::string& text) const {
        auto info = textAt<TextInfo>(x, y, text);
        return blyTextPutInfo(id, &info, &kPlainLook, text.c_str(), 0, nullptr);
    }
    std::int32_t addField(std::int32_t x, std::int32_t y, const std::string& name) const {
        // Five parts with tabs between: the name, three empty ones and "0". textLen covers the
        // tabs too, so "field3" gives 11.
        const std::string text = name + "\t\t\t\t0";
        const auto info = textAt<DataInfo>(x, y, text);
        return blyDataPutInfo(id, &info, &kPlainLook, text.c_str());
    }
    // Name, mask and formula of the field of that name, or of the one in front of a ">".
    std::int32_t changeField(std::string field, std::int32_t number = 0) const {
        std::int32_t kind, index;
        const std::string name = field.substr(0, field.find_first_of(">\t"));
        // kind and index are not read afterwards. The calls below name no object and so rely on
        // the state that this one leaves in the document.
        blyFieldGetObjectInfo(id, name.c_str(), &kind, &index);
        // "A>B\tM\tF" looks up A and keeps "B\tM\tF". Without a ">" find() gives npos, and npos +
        // 1 is 0, so nothing is erased and the field keeps its name.
        field.erase(0, field.find('>') + 1);
        DataInfo info;
        ExtendedDrawAttributes look;
        blyDataGetInfo(id, &info, &look);
        // With 0 the field number stays as it was read.
        if (number > 0) info.fieldNo = number;
        // The given name, mask and formula are followed by an empty part and "0", which makes five
        // parts again, as in addField().
        const std::string text = field + "\t\t0";
        info.textLen = static_cast<std::int32_t>(text.size());
        return blyDataChangeInfo2(id, &info, &look, text.c_str());
    }
    std::int32_t selectAll() const {
        std::int32_t kind;
        return blyObjectsSelectAll(id, &kind);
    }
    std::int32_t undo() const {
        std::int32_t kind;
        return blySousaUndo(id, &kind);
    }
    std::int32_t redo() const {
        std::int32_t kind;
        return blySousaRedo(id, &kind);
    }
    std::int32_t paste(bool record = true, bool inPlace = false) const {
        std::int32_t kind;
        return blyObjectsPaste(id, record, inPlace, &kind);
    }
    // The left top corners of all objects, in drawing order.
    std::vector<platform::POINT> places() const;
    // See recordsKey(). Nothing is selected afterwards.
    platform::ContentKey contents() const;

    // Set before the constructor's body runs, although it is declared last; the calls there
    // already use it.
    const std::int32_t id = blyInitMemAlloc();
};

inline std::vector<platform::POINT> TestForm::places() const {
    std::vector<platform::POINT> places;
    // The lambda is generic because the record type depends on the entry's kind. Every type
    // visited has to have sx and sy.
    for (const DrawListEntry& entry : page().drawList())
        visitObject(page(), entry.obj, entry.nptr, [&](const auto& record) {
            places.push_back({record.sx, record.sy});
        });
    return places;
}

// Stands for every byte of a page's records.
inline platform::ContentKey recordsKey(SectionSlot& page) {
    platform::ContentHash hash;
    for (std::int32_t kind = 0; kind < kKindCount; ++kind) {
        const auto records = page.bytes(kind);
        const std::string_view bytes(reinterpret_cast<const char*>(records.data()), records.size());
        // Zeros between used bytes count, those at the end do not: 5 0 7 0 0 adds three bytes. For
        // records that are all zero find_last_not_of() gives npos, and the length becomes 0.
        hash.addBytes(bytes.data(), bytes.find_last_not_of('\0') + 1);  // no free ones at the end
    }
    return hash.add(page.drawListUsed).key();
}

// Unselecting comes before the key is taken, so pages can be compared whatever was selected. A
// test that goes on to edit a selection has to select again.
inline platform::ContentKey TestForm::contents() const {
    blyObjectsUnselect(id);
    return recordsKey(page());
}

}  // namespace ox
