// Filling in fields, by the user and by the host.
#include <QPainter>
#include <QPointer>

#include "controls/members/engine_text.h"
#include "controls/viewer/field_table.h"
#include "controls/viewer/viewer.h"
#include "controls/viewer/xml_fields.h"
#include "engine/api/cell_address.h"

namespace ox::controls {

namespace {

// 64 bits keep the products from overflowing. Each division drops its fraction: at 150 percent and
// 96 dpi, 1440 twips become 2160 and then 144 pixels.
int pixels(std::int64_t twips, int scale) {
    return static_cast<int>(twips * scale / 100 * kScreenDpi / 1440);
}

}  // namespace

// On a damaged table `open` keeps its earlier fields and number. Otherwise it gets new fields with
// the values saved in the document, which is how takeXml throws away what was filled in before.
bool Viewer::readFields(OpenDocument& open) {
    const auto& report = open.document->report();
    std::vector<InputField> saved;
    if (report && !report->fieldTable().empty()) {
        auto table = readFieldTable(report->fieldTable());
        if (!table) return false;
        saved = std::move(*table);
    }
    open.fields = std::make_shared<InputFields>(report, std::move(saved));
    // A new number with each set of fields changes `revision`, so pictures drawn with the old
    // values no longer match.
    open.number = ++documentCount_;
    return true;
}

// Needs an open document whose fields have been read. Waiting XML may replace the whole object
// here, so don't hold on to a reference from before the call.
InputFields& Viewer::fields() {
    takeXml();
    return *open_.fields;
}

void Viewer::takeXml() {
    // The XML stays waiting until a recorded document is loaded; metafiles have no fields to take
    // it.
    if (!xml_ || documentState_ != State::kLoaded || !open_.document->report()) return;
    // Emptied at once, so the same XML is not taken a second time.
    const std::u16string xml = *std::exchange(xml_, std::nullopt);
    const bool isShown = shown_.document == open_.document;
    // `openField_` is an index into the old fields, so the field has to be closed before `shown_`
    // gets the new ones.
    if (isShown) closeField();
    readFields(open_);  // other values go
    if (!xml.empty()) xmlError = QString::fromStdU16String(readXmlFields(xml, *open_.fields));
    if (!isShown) return;
    shown_ = open_;  // what is typed from now on goes to the fields that the host asks for
    window_.update();
}

std::int64_t Viewer::revision(std::int32_t page) {
    // The number of the fields fills the upper 32 bits: number 3 with page revision 5 gives 3 *
    // 4294967296 + 5.
    return std::int64_t{shown_.number} << 32 | shown_.fields->revision(page);
}

FillFields Viewer::fillFields() {
    // The function shares ownership of the fields, so they outlive a change of `shown_`. They are
    // not a copy: values set later in the same object are seen too.
    return
        [fields = shown_.fields](Job& job, const PlayedLabel& label) { fields->fill(job, label); };
}

// What a name of the host means on the page and label in use: a field or a cell, and for a put also
// rows and columns. Where the label is drawn several times, those of the first drawing that has
// them.
std::vector<InputFields::Index> Viewer::findFields(const QString& name, bool forPut) {
    // Counted in encoded bytes, not characters: 20 characters of two bytes each are already too
    // long.
    constexpr std::size_t kLongestName = 39;
    const std::string bytes = encoded(name);
    if (!open_.document || bytes.size() > kLongestName) return {};
    const bool isBookmark = name == QStringView(kBookmarkName);
    const std::int32_t label = isBookmark ? 1 : settings.LabelNo;
    const auto first = [&](std::u16string_view of, std::int32_t column, std::int32_t row) {
        auto found = fields().findAll({settings.Page, label, of, column, row});
        if (found.size() > 1) found.resize(1);
        return found;
    };
    const auto address = parseCellAddress(bytes);
    const std::u16string grid = address ? platform::utf16From932(address->grid) : u"";
    // A complete address means that one cell or nothing; it is not tried as the name of a field.
    if (address && address->column > 0 && address->row > 0)
        return first(grid, address->column, address->row);
    const std::u16string own = name.toStdU16String();
    // A field that bears the whole name goes before a grid.
    if (auto field = first(own, 0, 0); !field.empty()) return field;
    // The cell at 1, 1 shows whether the label has such a grid, and in which drawing.
    const auto corner = first(grid, 1, 1);
    const bool namesCells = address && address->grid != bytes;
    if (!forPut || !namesCells || corner.empty()) return {};

    // The cells that are in use.
    const std::int32_t drawing = fields()[corner.front()].drawing;
    std::vector<InputFields::Index> cells;
    for (const InputFields::Index index : fields().ofPage(settings.Page)) {
        const InputField& cell = fields()[index];
        // 0 stands for every column or row: column 2 with row 0 takes the cells of column 2 that
        // have a value. Empty cells are passed over, so a put to a whole column does not fill
        // them.
        if (cell.isCell() && cell.label == label && cell.drawing == drawing && cell.name == grid &&
            !cell.value.empty() && (address->column == 0 || address->column == cell.column) &&
            (address->row == 0 || address->row == cell.row))
            cells.push_back(index);
    }
    return cells;
}

QString Viewer::fieldData(const QString& name) {
    if (members.designMode()) return members.done(kNothingDone), QString();
    if (loadNamedValues()) return {};
    // Takes the text without closing the editor, so the user can go on typing while the host
    // reads.
    takeTyped();
    const auto found = findFields(name, false);
    if (found.empty()) return fail(ViewerError::kFieldName), QString();
    members.done();
    return QString::fromStdU16String(fields()[found.front()].value);
}

std::int32_t Viewer::putFieldData(const QString& name, const QString& value) {
    if (members.designMode()) return members.done(kNothingDone);
    if (const std::int32_t error = loadNamedValues()) return error;
    // Closing stores what was typed before the host's value is set. The other way round, the typed
    // text would overwrite that value.
    closeField();
    const auto found = findFields(name, true);
    if (found.empty()) return fail(ViewerError::kFieldName);
    for (const InputFields::Index index : found) fields().setValue(index, value.toStdU16String());
    window_.update();
    return members.done();
}

QString Viewer::xmlData() {
    constexpr int kMostPages = 100;
    // Comes before loadNamedValues, so that an error told there is not followed by a success.
    members.done();
    if (members.designMode() || loadNamedValues()) return {};
    closeField();
    const int pages = open_.pageCount();
    if (pages < 1 || pages > kMostPages) return {};
    return QString::fromStdU16String(writeXmlFields(fields(), pages, settings.CharacterSet != 0));
}

bool Viewer::takesInput() const {
    return settings.Locked == 0 && !display_.layout().isRow() && shown_.document &&
           shown_.document->report() && !members.designMode();
}

bool Viewer::beginInput() {
    // Nothing can be typed into metafiles, in a row of pages, when locked or in design mode.
    if (!takesInput()) return false;
    // Values that were given before must not come over what is typed.
    if (shown_.document != open_.document || documentState_ != State::kLoaded) return true;
    // An error here means that the viewer is gone, so the test must come first and no member may
    // be touched after it.
    if (lookForData(false) || dataState_ == State::kLoading) return false;
    takeXml();
    return takesInput();  // the host, who may have been told, may have named another document
}

QRect Viewer::placeOfField(const InputField& field) const {
    const int scale = display_.layout().scale;
    QPoint corner = display_.pageRect(field.page).topLeft();
    // Margins are in 0.01 mm, 2540 to the inch, and do not grow with the zoom: 1000 at 96 dpi
    // gives 96000 / 2540, rounded to 38 pixels.
    if (display_.layout().style == PageStyle::kPlain && settings.Scale != 0)
        corner += QPoint(settings.LeftMargin, settings.TopMargin) * kScreenDpi / 2540;
    const QPoint start(pixels(field.left, scale), pixels(field.top, scale));
    // The far corner is converted from the sum, and the size is the difference, so neighbouring
    // fields meet without gaps. At 15 twips a pixel, left 10 and width 10 run from pixel 0 to 1,
    // while the width alone would give 0.
    const QPoint end(pixels(std::int64_t{field.left} + field.width, scale),
                     pixels(std::int64_t{field.top} + field.height, scale));
    return QRect(corner + start, QSize(end.x() - start.x(), end.y() - start.y()));
}

std::optional<InputFields::Index> Viewer::fieldAt(QPoint place) {
    InputFields& fields = *shown_.fields;
    // Two passes, so a plain field lying over a grid is found before the cell under it.
    for (const bool cells : {false, true})
        for (const InputFields::Index index : fields.ofPage(display_.page())) {
            const InputField& field = fields[index];
            if (field.isCell() == cells && field.takesInput() &&
                placeOfField(field).contains(place))
                return index;
        }
    return std::nullopt;
}

void Viewer::openField(InputFields::Index index) {
    InputFields& fields = *shown_.fields;
    const InputField& field = fields[index];
    if (field.isButton()) {
        if (fields.toggle(index)) window_.update();
        return;
    }
    // Scrolling calls closeField through aboutToScroll. `openField_` is therefore set only
    // afterwards, and the place is worked out again for the editor.
    display_.reveal(placeOfField(field));
    openField_ = index;
    editor_.open(field, placeOfField(field), display_.pagesArea(), display_.layout().scale);
    window_.update();  // the old text goes
}

void Viewer::takeTyped() {
    if (openField_) keepTyped(*openField_, editor_.takeTyped());
}

void Viewer::closeField() {
    if (!openField_) return;
    // `openField_` must still be set when takeTyped reads it. It is reset before the editor
    // closes, so a nested call returns at once.
    editor_.endTyping();
    takeTyped();
    openField_.reset();
    editor_.close();
}

void Viewer::keepTyped(InputFields::Index index, const std::optional<std::u16string>& typed) {
    InputFields& fields = *shown_.fields;
    const bool isChosen = fields[index].kind == FieldItemKind::kList;
    // A choice from a list is stored without the check by isAccepted. Text that is refused leaves
    // the old value in place.
    if (!typed || (!isChosen && !isAccepted(fields[index], *typed))) return;
    fields.setValue(index, *typed);
    fields.passOn(index);
    window_.update();
}

void Viewer::openNextField(bool backwards) {
    std::optional<InputField> left;
    // A copy, not an index: beginInput may exchange the fields through takeXml, and then the field
    // is found again by its key.
    if (openField_) left = (*shown_.fields)[*openField_];
    closeField();
    if (!beginInput()) return;
    // The fields may be others by now.
    const auto from = left ? shown_.fields->find(keyOf(*left)) : std::nullopt;
    if (const auto next = shown_.fields->next(display_.page(), from, backwards)) openField(*next);
}

bool Viewer::goToFirstField() {
    const QPointer<Viewer> viewer(this);
    // The host may delete the viewer during beginInput. That gives false, so `shown_` is not read
    // afterwards, and the QPointer tells whether the viewer is still there.
    if (openField_ || !beginInput() || !shown_.fields->next(display_.page(), std::nullopt))
        return !viewer;  // then there is no widget to go on from
    openNextField();
    return true;
}

void Viewer::paintFieldFrames(QPainter& painter) {
    painter.setPen(QPen(QColor(0xC0, 0xC0, 0xC0), 1, Qt::DotLine));
    const QRect window = window_.rect();
    const bool isRow = display_.layout().isRow();
    const int first = isRow ? display_.pageInView() : display_.page();
    InputFields& fields = *shown_.fields;
    for (int page = first; page <= shown_.pageCount(); ++page) {
        // Pages in a row follow one another, so the first one outside the window ends the loop.
        if (!display_.pageRect(page).intersects(window)) break;
        for (const InputFields::Index index : fields.ofPage(page)) {
            const InputField& field = fields[index];
            if (!field.takesInput()) continue;
            const QRect place = placeOfField(field);
            // Frames of cells are drawn further in, so those of neighbours stay apart: a place of
            // 100 by 20 pixels becomes 96 by 17.
            painter.drawRect(field.isCell() ? place.adjusted(2, 2, -2, -1) : place);
        }
        if (!isRow) break;
    }
}

}  // namespace ox::controls
