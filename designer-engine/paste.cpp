/*
 * Copies the selected objects to the clipboard as text and puts such text back on a page. Pasting
 * first works on the parsed objects alone: it finds the shift, gives fields free names, lets
 * formulas follow, and orders the fields. Only then does a PageEdit place the objects, add them to
 * the drawing order and select them. Texts that get too long are thus refused before the page is
 * touched.
 */
#include "designer-engine/paste.h"

#include <algorithm>
#include <optional>
#include <random>
#include <unordered_set>
#include <vector>

#include "designer-engine/call.h"
#include "designer-engine/clipboard_text.h"
#include "designer-engine/result_order.h"
#include "designer-engine/selection.h"
#include "engine/form/calculated_fields.h"
#include "engine/form/field_names.h"
#include "engine/form/section_check.h"
#include "platform/clipboard.h"

namespace ox {
namespace {

constexpr std::int32_t kStep = 120;  // twips beside the original, and from the edge of the page

// Where a selection lands along one direction: centred in the frame, but on the page.
std::int64_t landing(std::int64_t frame, std::int64_t frameSize, std::int64_t size,
                     std::int64_t pageSize) {
    // The margin is kept only where the page has room for it. On a page of 1000, a size of 300
    // that would land at -450 goes to 120, and one that would land at 950 goes to 580. A size of
    // 900 has no margin and may end right at the edge.
    const std::int64_t margin = size + kStep < pageSize ? kStep : 0;
    std::int64_t place = frame + (frameSize - size) / 2;
    if (place < 0) place = margin;
    if (place + size > pageSize) place = pageSize - size - margin;
    return place;
}

void shift(NewObject& object, std::int64_t dx, std::int64_t dy) {
    withEditedKind(object.kind, [&](auto type) {
        moveRecord(object.head<typename decltype(type)::type>(), dx, dy);
    });
    // Moved values may pass the limits of files, so they are limited before the object reaches a
    // page.
    limitLengths(object.kind, object.records);
    // Members hold places on the page, not within the group, so they move by the same distance.
    for (NewObject& member : object.members) shift(member, dx, dy);
}

// False when the changed text is too long for its record. change(text): whether it did anything.
template <class Record>
bool changeText(NewObject& object, const auto& change) {
    SectionSlot alone;  // joins and cuts texts as a page does
    alone.append(object.kind, object.records.data(), object.recordCount());
    // The clipboard decides what the mark of use holds, so it is set here. place() reaches a
    // record whether it is in use or not.
    for (std::int32_t i = 0; i < object.recordCount(); ++i)
        alone.place<Record>(object.kind, i)->valid = 1;
    std::string text = alone.text(object.kind, 0);
    if (!change(text)) return true;
    // Checked before textObject, which stores the length in 16 bits.
    if (text.size() > kMaxTextLength) return false;
    // A copy, since the assignment below replaces the records that the head lies in. The object
    // itself stays at its address, which PastedField relies on.
    const Record head = object.head<Record>();
    object = textObject(object.kind, head, text);
    return true;
}

// The reference points into the bytes of the first record and is lost when changeText replaces
// them, so fields are ordered after the naming.
std::int16_t& orderOf(NewObject& field) {
    if (field.kind == GRID) return field.head<GridRecord>().fieldNo;
    if (field.kind == BIG) return field.head<BigRecord>().fieldNo;
    return field.head<Data2Record>().fieldNo;
}

struct PastedField {
    NewObject* object;
    bool renamed;
};

// Between the fields of the page pasted ones would take the columns of the data that others had, so
// they come last. Only what was cut from the page goes back to its place.
void orderFields(SectionSlot& section, std::vector<PastedField>& pasted, bool fromHere) {
    std::unordered_set<std::int32_t> taken;
    std::int32_t lastOfPage = -1;
    // The list is sorted, so the last assignment leaves the highest number of the page.
    for (const FieldRef& field : listSortedFields(section)) taken.insert(lastOfPage = field.order);
    std::int32_t last = lastOfPage;
    bool behind = false;  // from one on all, for totals follow what they add
    std::ranges::stable_sort(pasted, {}, [](const PastedField& f) { return orderOf(*f.object); });
    for (const PastedField& field : pasted) {
        std::int16_t& order = orderOf(*field.object);
        // With 1, 2 and 5 on the page, pasting 3, 5 and 7 that came from here keeps 3, as it is
        // free; 5 is taken and becomes 6, and 7 gets 7. From elsewhere the three become 6, 7 and
        // 8.
        const bool isFree = order > lastOfPage || (fromHere && !taken.contains(order));
        behind = behind || field.renamed || !isFree;
        if (behind) order = static_cast<std::int16_t>(last + 1);
        last = std::max<std::int32_t>(last, order);
    }
}

// Gives pasted fields whose name is taken on the page another one, also in the formulas that were
// pasted with them.
class FieldNaming {
  public:
    explicit FieldNaming(const SectionSlot& section) : names_(section) {}

    // False when a text gets too long.
    bool run(std::vector<NewObject>& objects) {
        // Two passes over all objects: names come first, because a formula may refer to a field
        // that is pasted after it.
        const auto all = [&](auto step) {
            return std::ranges::all_of(objects, [&](NewObject& o) { return (this->*step)(o); });
        };
        if (!all(&FieldNaming::name)) return false;
        if (renamed_.empty()) return true;
        // Those that stay, too: where 月 gets another name, 1月 keeps its own.
        for (const std::string& name : names_.all()) renamed_.emplace(name, name);
        return all(&FieldNaming::followNames);
    }
    std::vector<PastedField>& fields() { return fields_; }
    const std::unordered_set<std::string>& names() const { return pasted_; }

  private:
    template <class Record>
    bool nameText(NewObject& object) {
        bool renamed = false;
        const bool fits = changeText<Record>(object, [&](std::string& text) {
            // The name is the part before the first tab, or the whole text when there is none.
            const std::string before = text.substr(0, text.find('\t'));
            renamed = names_.makeUniqueText(text);
            const std::string after = text.substr(0, text.find('\t'));
            // When two pasted fields had the same name, the first one renamed stays in the map,
            // and formulas follow it.
            if (renamed) renamed_.emplace(before, after);
            pasted_.insert(after);
            return renamed;
        });
        // Holds a pointer, so the vector of objects must not grow or move until orderFields and
        // pasteText are done with the fields.
        fields_.push_back({&object, renamed});
        return fits;
    }

    bool name(NewObject& object) {
        switch (object.kind) {
            case DATA2:
                return nameText<Data2Record>(object);
            case GRID:
                return nameText<GridRecord>(object);
            case BIG:
                // Nobody looks up what is drawn as it is; its name takes none from a field.
                return object.head<BigRecord>().fixed != 0 || nameText<BigRecord>(object);
            default:
                // Groups are searched to any depth. An object without members has nothing to name
                // and counts as a success.
                return std::ranges::all_of(object.members, [&](NewObject& o) { return name(o); });
        }
    }

    bool followNames(NewObject& object) {
        if (object.kind == DATA2)
            return changeText<Data2Record>(
                object, [&](std::string& text) { return renameInFormula(text, renamed_); });
        return std::ranges::all_of(object.members, [&](NewObject& o) { return followNames(o); });
    }

    TakenNames names_;
    FieldRenames renamed_;
    std::unordered_set<std::string> pasted_;
    std::vector<PastedField> fields_;
};

}  // namespace

// The salt is drawn once per process, so a form keeps its id while the program runs, and the same
// number in another process will hardly give the same one. The result is odd and above zero.
std::int32_t viewId(std::int32_t form) {
    static const std::uint32_t processSalt = std::random_device()();
    const auto id = static_cast<std::uint32_t>(form);
    return static_cast<std::int32_t>((id * 2654435761U ^ processSalt) & 0x7FFFFFFF) | 1;
}

std::int32_t copySelection(FormDocument& document, std::int32_t view) {
    const SectionSlot& section = document.form.section();
    // With nothing selected the clipboard keeps what it had.
    if (selectedObjects(section).empty()) return kRefused;
    const std::string text =
        clipText(section, {view, document.form.currentPage, selectionBox(section)});
    return platform::setClipboardText(document.designer.window, text) ? kDone : kRefused;
}

std::int32_t pasteObjects(FormDocument& document, std::int32_t view, bool record, bool inPlace) {
    const auto text = platform::clipboardText(document.designer.window);
    return text ? pasteText(document, *text, view, record, inPlace) : kRefused;
}

std::int32_t pasteText(FormDocument& document, std::string_view text, std::int32_t view,
                       bool record, bool inPlace) {
    FormModel& form = document.form;
    SectionSlot& section = form.section();
    auto content = parseClipText(text);
    if (!content) return kRefused;
    const ClipHeader& header = content->header;

    // The view and page written by copySelection tell whether the objects come from this very
    // page.
    const bool fromHere = header.view == view && header.page == form.currentPage;
    std::int64_t dx = 0;
    std::int64_t dy = 0;
    if (!inPlace && fromHere) {
        // Beside the original, so that the copy does not cover it.
        dx = dy = kStep;
    } else if (!inPlace) {
        if (!header.area) return kRefused;
        const Box area = *header.area;
        const std::int32_t pageWidth = form.page().areaWidth;
        const std::int32_t pageHeight =
            form.isVariableLength() ? section.header.labelHeight : form.page().areaHeight;
        // Makes sure that landing gets a size that fits, so its result is not negative.
        if (area.width > pageWidth || area.height > pageHeight) return BLY_LARGER_THAN_PAGE;
        const DesignerState& frame = document.designer;
        const SectionHeader& label = section.header;
        // The frame is measured in zoomed lengths: at a zoom of 200, 600 becomes 300. Without a
        // usable zoom the length is taken as it is.
        const auto unzoomed = [&](std::int64_t length) {
            return document.view.zoom > 0 ? length * 100 / document.view.zoom : length;
        };
        if (!form.isVariableLength() && label.labelMode != 0) {
            // Centred in the label, or at its edge when the area is larger. With a label of 1000
            // and an area of 400 at 50, the new place is 300 and the shift 250.
            dx = std::max((label.labelWidth - area.width) / 2, 0) - area.x;
            dy = std::max((label.labelHeight - area.height) / 2, 0) - area.y;
        } else {
            dx =
                landing(unzoomed(frame.frameX), unzoomed(frame.frameWidth), area.width, pageWidth) -
                area.x;
            dy = landing(unzoomed(frame.frameY), unzoomed(frame.frameHeight), area.height,
                         pageHeight) -
                 area.y;
        }
    }

    FieldNaming naming(section);
    if (!naming.run(content->objects)) return kRefused;
    orderFields(section, naming.fields(), fromHere);
    std::int64_t elements = 0;
    for (NewObject& object : content->objects) {
        shift(object, dx, dy);
        // The additional one is the entry in the drawing order, which reorder counts as well. A
        // group of one record with two members of one record each comes to 4.
        elements += object.elements() + 1;
    }

    PageEdit edit(document);
    // Returning here takes nothing back, since the edit has touched nothing yet.
    if (record && !edit.fits(elements)) return BLY_NO_UNDO;
    unselectAll(document);
    // An empty clip still clears the selection, but adds no step and leaves the undo history as it
    // is.
    if (content->objects.empty()) return 0;
    std::vector<DrawListEntry> entries;
    entries.reserve(content->objects.size());
    for (const NewObject& object : content->objects) {
        const ObjectRef pasted = place(edit, section, object, false);
        entries.push_back(drawListEntry(pasted));
        addToSelection(document, pasted);
    }
    // Behind the last entry in use, in the order of the clip.
    edit.reorder(EditOperation::kNew, {}, section.drawListUsed, std::move(entries));
    if (!naming.names().empty()) {
        orderResults(edit, section, naming.names());
        const ObjectRef last{static_cast<RecordKind>(document.designer.selectedKind),
                             document.designer.selectedIndex};
        // Set only for a single pasted object whose first field was renamed, and not for a DATA2
        // with a formula. Names are present here, so fields() has a first element.
        const bool isNew = content->objects.size() == 1 && naming.fields().front().renamed &&
                           (last.kind != DATA2 || !hasFormula(section.text(DATA2, last.index)));
        document.designer.undo.newField = isNew ? section.fieldName(last.kind, last.index) : "";
    }
    edit.finish(record);
    return document.designer.selectionCount;
}

}  // namespace ox
