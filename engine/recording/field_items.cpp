/*
 * Lists the fields of one page of a recorded document, with place, font, mask and value, by
 * following its calls without drawing. The opening segment is played first for the settings it
 * leaves behind, then the page itself. The take overloads change the current form, values,
 * separator, position and label; the draw calls read that state and turn each field into an item.
 * A field drawn again under the same key replaces its earlier item. The order of the calls
 * therefore decides the result, and a Registration serves for one page only.
 */
#include "engine/recording/field_items.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/api/field_setters.h"
#include "engine/form/calculated_fields.h"
#include "engine/form/field_names.h"
#include "engine/form/form_model.h"
#include "engine/form/units.h"
#include "engine/job/job_form.h"
#include "engine/objects/grid_layout.h"
#include "engine/output/context.h"
#include "engine/recording/label_count.h"
#include "engine/recording/visit_calls.h"
#include "engine/text/object_text.h"
#include "platform/codepage.h"

namespace ox {

namespace {

// 13 and 25 are keys of SetLong calls, 4 and 19 of SetString calls; bookmarks also come as
// SetStringW.
constexpr std::int32_t kLabelSetting = 13;
constexpr std::int32_t kTopSetting = 25;
constexpr std::int32_t kSeparatorSetting = 4;
constexpr std::int32_t kBookmarkSetting = 19;

// Has the bookmark and the top that were set before the document's start.
constexpr std::int32_t kFirstPage = 1;

// Orders given by others, such as a list of values, come before those of the form.
constexpr std::int32_t kFirstOrder = 30010000;
// Cells add row * columns + column to the order of their grid, so their number must stay below
// this step to keep them ahead of the next field.
constexpr std::int32_t kOrderStep = 10000;  // room for the cells of a grid

std::u16string wide(std::string_view text) {
    return platform::utf16From932(text);
}

// Fills in only what the font entry knows; size, width and style are left to the caller. An
// unknown font number gives the defaults.
FieldItemFont fontOf(const FormModel& form, std::int32_t id) {
    FieldItemFont font;
    if (const FontEntry* const entry = form.fontOfText(id)) {
        font.face.assign(entry->faceName, strnlen(entry->faceName, sizeof entry->faceName));
        font.pitchAndFamily = entry->pitchAndFamily;
        font.trueType = entry->trueType != 0;
    }
    return font;
}

void setMask(FieldItem& item, std::string_view mask) {
    item.mask = wide(mask);
    // Counts bytes of code page 932, not UTF-16 units, so a double-byte character takes two. The
    // mask #,##0 gives 5 and is numeric because of its first character.
    item.maximumLength = static_cast<std::int32_t>(mask.size());
    item.numeric = mask.starts_with('#') || mask.starts_with('0');
}

// Follows the calls of a page as a job would, as far as fields are concerned.
class Registration {
  public:
    // Keeps a reference, so the document must outlive this object.
    explicit Registration(const ReportDocument& document) : document_(document) {}

    // page_ is set before segment 0 is played because addBookmark asks for it. Separator and form
    // carry over from that segment, but values are dropped, and the top stays for the first page
    // alone. The items are moved out, so a second call on the same object would begin with stale
    // state.
    std::vector<FieldItem> itemsOf(std::int32_t page) {
        page_ = page;
        play(0);
        isOpen_ = true;
        labels_ = LabelCount(page);
        if (page != kFirstPage) top_ = 0;
        texts_.clear();
        rows_.clear();
        play(page);
        return std::move(items_);
    }

  private:
    using FormKey = std::tuple<std::int32_t, std::int32_t, std::string>;
    // Label, drawing, name, column and row.
    using ItemKey =
        std::tuple<std::int32_t, std::int32_t, std::u16string, std::int32_t, std::int32_t>;

    // Calls without a fitting take are skipped at compile time. Removing an overload thus raises
    // no error, and one whose parameter other call types convert to would catch those as well.
    void play(std::int32_t segment) {
        visitCalls(document_.calls(segment), [&](const auto& call) {
            if constexpr (requires { take(call); }) take(call);
            return kOk;
        });
    }

    void take(const SetFieldText& call) { texts_[wide(call.name)] = wide(call.text); }
    void take(const SetFieldTextW& call) { texts_[call.name] = call.text; }
    void take(const SetFieldGrid& call) {
        // The separator is stored with the row, so that changing it later leaves rows already set
        // as they were. Rows count from 1.
        rows_[{wide(call.name), call.row}] = {wide(call.text), separator_};
    }
    void take(const SetFieldGridW& call) { rows_[{call.name, call.row}] = {call.text, separator_}; }

    void take(const SetLong& call) {
        if (call.key == kTopSetting) {
            // The value is in 0.1 mm and the conversion wants 0.01 mm: 254 becomes 2540, which is
            // one inch or 1440 twips. It is widened first so that the product cannot overflow.
            top_ = hundredthMmToTwips(std::int64_t{call.value} * 10);
            labels_.move();
        }
        if (call.key == kLabelSetting) labels_.setLabel(call.value);
    }
    void take(const SetString& call) {
        // An empty text keeps the separator in force.
        if (call.key == kSeparatorSetting && !call.text.empty())
            separator_ = static_cast<char16_t>(call.text[0]);
        if (call.key == kBookmarkSetting) addBookmark(platform::utf16FromMarked(call.text));
    }
    void take(const SetStringW& call) {
        if (call.key == kBookmarkSetting) addBookmark(call.text);
    }

    void take(const SetForm& call) {
        const auto form = load(call.form, call.page, call.pageKey);
        // Only a form that loaded and is not a section moves the top back to 0; after a failed
        // load the top stays.
        const bool isSection = form && form->isVariableLength() && call.page == kSectionByKey;
        if (form && !isSection) top_ = 0;
        labels_.putForm();
        use(form, call);
    }
    // Just remembers the form; it is loaded once SetSection names the section. Form number 0 takes
    // the current form away at once.
    void take(const SetSectionForm& call) {
        sectionForm_ = call;
        if (!call.form) use(nullptr, call);
    }
    void take(const SetSection& call) {
        labels_.move();
        use(load(sectionForm_.form, kSectionByKey, call.name), sectionForm_);
    }

    void take(const DrawForm& call) {
        // A form of variable length is drawn by DrawSection only.
        if (form_ && !form_->isVariableLength()) draw(call.mode);
    }
    void take(const DrawSection& call) {
        if (!form_) return;
        draw(call.mode);
        // Moved after drawing, so each section lies below the last: with heights of 1440, the
        // first is at 0 and the second at 1440.
        top_ += form_->section().header.labelHeight;
        labels_.endSection();
    }

    void draw(std::int32_t mode) {
        // Counted even when only the fixed part is drawn and no fields are added, so that the
        // labels after it keep their numbers.
        drawn_ = labels_.draw();
        if (static_cast<FormPart>(mode) != FormPart::kFixedOnly) addFields();
        // The values of a label are gone once it is drawn, those of other forms stay.
        if (form_->section().header.labelMode != 0) forgetValues();
    }
    void forgetValues() {
        texts_.clear();
        rows_.clear();
    }

    // Makes a form current, or none when it is null, and drops the values set for the one before.
    // The call is kept as sectionForm_ too, so a SetSection after a SetForm takes its section from
    // that form, with the same offsets.
    void use(std::shared_ptr<const FormModel> form, const FormCall& call) {
        form_ = std::move(form);
        offset_ = {hundredthMmToTwips(call.offsetX), hundredthMmToTwips(call.offsetY)};
        sectionForm_ = call;
        forgetValues();
    }

    // Null for a form that no page can be drawn with either.
    std::shared_ptr<const FormModel> load(std::int32_t number, std::int32_t page,
                                          std::string_view key) {
        constexpr std::size_t kMostForms = 16;  // a page changes between few sections
        const FormKey wanted{number, page, std::string(key)};
        if (const auto found = forms_.find(wanted); found != forms_.end()) return found->second;
        // The whole cache is dropped when full. The form in use survives this because form_ shares
        // ownership of it.
        if (forms_.size() == kMostForms) forms_.clear();
        const auto source = document_.form(std::to_string(number));
        auto form = std::make_shared<FormModel>();
        if (!source || readFormPage(*source, {{}, page, key, 100, 0, 0}, *form) != kOk)
            form = nullptr;
        // Failures are kept as null too, so a form that cannot be read is not tried again at every
        // call.
        forms_.emplace(wanted, form);
        return form;
    }

    void addBookmark(std::u16string text) {
        // While segment 0 is played, only the first page takes the bookmark. A bookmark set later
        // on that page has the same key and replaces it.
        if (!isOpen_ && page_ != kFirstPage) return;
        FieldItem item;
        item.kind = FieldItemKind::kBookmark;
        item.page = page_;
        item.name = kBookmarkName;
        item.value = std::move(text);
        add(std::move(item));
    }

    void add(FieldItem item) {
        // Counts replaced items as well, because the limits are meant for the work done and not
        // for the length of the list.
        ++addedCount_;
        addedText_ += item.name.size() + item.value.size() + item.mask.size();
        // The index is that of the next new item. A replacement goes into the old slot, so the
        // list keeps the order in which the keys first appeared.
        const auto [place, isNew] = places_.try_emplace(
            {item.label, item.drawing, item.name, item.column, item.row}, items_.size());
        if (isNew)
            items_.push_back(std::move(item));
        else
            items_[place->second] = std::move(item);
    }

    // No page has room for more, but a few bytes may ask for any number of them, each with a copy
    // of one long text.
    bool isFull() const {
        // Asked before each field and each grid row, so the totals may pass the limits by one such
        // step. What follows is left out without an error.
        constexpr std::size_t kMostAdded = 100000;
        constexpr std::size_t kMostText = 4'000'000;
        return addedCount_ > kMostAdded || addedText_ > kMostText;
    }

    void addFields() {
        for (const FieldRef& field : listFields(form_->section(), DataFields::kAll)) {
            if (isFull()) return;
            // Fields with a longer name are passed over, and so are those of kind BIG below.
            if (form_->section().fieldName(field.kind, field.index).size() > kMaxFieldName)
                continue;
            if (field.kind == GRID)
                addGrid(field);
            else if (field.kind != BIG)
                addData(field);
        }
    }

    FieldItem itemOf(const FieldRef& field) const {
        FieldItem item;
        item.page = page_;
        item.label = drawn_.label;
        item.drawing = drawn_.drawing;
        item.name = wide(form_->section().fieldName(field.kind, field.index));
        // A field of order 3 gets 30010000 + 30000 = 30040000.
        item.order = kFirstOrder + kOrderStep * field.order;
        return item;
    }

    // Adds up what shifts a field, in twips: its label, the offset given with the form and the
    // page margin. The running top of sections counts only downwards.
    void place(FieldItem& item, std::int32_t x, std::int32_t y, std::int32_t width,
               std::int32_t height) const {
        const SectionHeader& header = form_->section().header;
        const std::int64_t labels = std::int64_t{header.labelsAcross} * header.labelsDown;
        // A label number beyond the sheet gets no label offset: 3 across and 4 down make 12, so 13
        // stays at the form's own place.
        const bool isLabel = header.labelMode != 0 && item.label >= 1 && item.label <= labels;
        const platform::POINT label = isLabel ? labelOffset(header, item.label) : platform::POINT{};
        const PageParameters& page = form_->page();
        item.left = x + label.x + offset_.x + page.marginLeft;
        item.top = y + label.y + offset_.y + page.marginTop + top_;
        item.width = width;
        item.height = height;
    }

    void addData(const FieldRef& field) {
        const SectionSlot& section = form_->section();
        const auto* const record = section.record<TextRecord>(field.kind, field.index);
        if (!record) return;
        FieldItem item = itemOf(field);
        const auto* const second = section.record<Data2Record>(field.kind, field.index);
        if (second && isSelectButton(*second)) {
            // In a button this byte is how many of its group may be selected.
            item.selectionLimit = static_cast<std::int8_t>(second->lineSpacing);
            // A limit above 0 makes a radio button; 0 or a negative one makes a check box.
            item.kind =
                item.selectionLimit > 0 ? FieldItemKind::kRadioButton : FieldItemKind::kCheckBox;
        }
        std::string mask;
        if (getDataMask(section, field.kind, field.index, mask)) setMask(item, mask);
        // A field with a formula is listed but not enabled.
        item.enabled = !hasFormula(section.text(field.kind, field.index));
        item.multiline = record->lineFeed < 2;
        item.font = fontOf(*form_, record->fontNo);
        item.font.size = record->fontSize;
        item.font.widthPercent = record->widthRatio;
        item.font.bold = record->bold == 1;
        item.font.italic = record->italic == 1;
        place(item, record->sx, record->sy, record->width, record->height);
        // A field for which no text was set since the last reset keeps its value empty.
        if (const auto text = texts_.find(item.name); text != texts_.end())
            item.value = text->second;
        add(std::move(item));
    }

    void addGrid(const FieldRef& field) {
        const auto* const grid = form_->section().record<GridRecord>(GRID, field.index);
        if (!grid) return;
        const GridLayout layout(*grid, form_->section().text(GRID, field.index));
        const FieldItem all = itemOf(field);
        const auto columns = static_cast<std::int32_t>(layout.columns.size());
        // row counts from 0, but the recorded rows from 1, hence row + 1 in the lookup and in the
        // item.
        for (std::int32_t row = 0; row < std::min(layout.rows, kGridRows) && !isFull(); ++row) {
            const auto text = rows_.find({all.name, row + 1});
            std::u16string_view cells;
            if (text != rows_.end()) cells = text->second.cells;
            std::int32_t along = 0;  // the columns before
            for (std::int32_t k = 0; k < columns; ++k) {
                const GridLayout::Column& column = layout.columns[static_cast<std::size_t>(k)];
                FieldItem cell = all;
                cell.kind = FieldItemKind::kGridCell;
                cell.column = k + 1;
                cell.row = row + 1;
                // In a grid of 5 columns, the second cell of the third row adds 2 * 5 + 1 = 11.
                cell.order += row * columns + k;
                setMask(cell, column.mask);
                setCellFont(cell, *grid, column);
                placeCell(cell, *grid, layout, row, along, column.width);
                along += column.width;
                // Each call cuts one cell off the row's text, so it must run once per column and
                // from the first on. Cells of a row that was never set stay empty.
                if (text != rows_.end()) cell.value = nextCell(cells, text->second.separator);
                add(std::move(cell));
            }
        }
    }

    void setCellFont(FieldItem& cell, const GridRecord& grid,
                     const GridLayout::Column& column) const {
        // A negative font number in the grid hands font, size, width and style over to the
        // columns; only then can a cell be multiline.
        const bool own = grid.fontNo < 0;  // each column has a font
        cell.font = fontOf(*form_, own ? column.fontNo : grid.fontNo);
        cell.font.size = own ? column.fontSize : grid.fontSize;
        cell.font.widthPercent = own ? column.widthRatio : grid.widthRatio;
        cell.font.bold = (own ? column.bold : grid.bold) == 1;
        cell.font.italic = (own ? column.italic : grid.italic) == 1;
        cell.multiline = own && column.placement == 1;
    }

    void placeCell(FieldItem& cell, const GridRecord& grid, const GridLayout& layout,
                   std::int32_t row, std::int32_t along, std::int32_t size) const {
        // In a vertical grid the columns follow each other downwards, and a row's left edge is
        // where row + 1 rows end; otherwise its top is where the rows before it end. The division
        // is by at least 1, as addGrid comes here only for a row below layout.rows.
        if (layout.vertical)
            place(cell, layout.endOfRows(row + 1), grid.sy + along, grid.width / layout.rows, size);
        else
            place(cell, grid.sx + along, layout.endOfRows(row), size, grid.height / layout.rows);
    }

    // With a comma, "a,,b" gives a, then kMissingCell for the empty cell, then b, and kMissingCell
    // for any column after that.
    static std::u16string nextCell(std::u16string_view& cells, char16_t separator) {
        const std::size_t end = std::min(cells.find(separator), cells.size());
        std::u16string cell(cells.substr(0, end));
        // Steps over the separator too, but the last cell has none behind it, and removing more
        // than is left would be undefined.
        cells.remove_prefix(std::min(end + 1, cells.size()));
        return cell.empty() ? std::u16string(kMissingCell) : withCommas(std::move(cell));
    }

    const ReportDocument& document_;
    std::vector<FieldItem> items_;
    // Holds indexes, not pointers, because items_ moves its elements when it grows.
    std::map<ItemKey, std::size_t> places_;  // in items_
    std::size_t addedCount_ = 0;
    std::size_t addedText_ = 0;  // characters
    std::map<FormKey, std::shared_ptr<const FormModel>> forms_;
    std::shared_ptr<const FormModel> form_;
    FormCall sectionForm_;
    platform::POINT offset_{};
    std::int32_t page_ = 0;
    bool isOpen_ = false;
    LabelCount labels_;
    PlayedLabel drawn_;
    std::int32_t top_ = 0;  // twips, of the next section
    char16_t separator_ = u',';
    std::map<std::u16string, std::u16string> texts_;
    struct Row {
        std::u16string cells;
        char16_t separator = u',';
    };
    std::map<std::pair<std::u16string, std::int32_t>, Row> rows_;
};

}  // namespace

// A fresh Registration for each call keeps the state of one page out of the next. The page must be
// one the document has, as calls() does not check its number.
std::vector<FieldItem> fieldItemsOf(const ReportDocument& document, std::int32_t page) {
    return Registration(document).itemsOf(page);
}

}  // namespace ox
