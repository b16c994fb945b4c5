// Pages of the open form: turning them, their commands and settings.
#include <algorithm>

#include "designer-engine/form_document.h"
#include "designer/document/document.h"
#include "designer/document/new_form.h"
#include "designer/document/page_setup.h"
#include "engine/form/field_names.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

constexpr std::int32_t kLowestSection = 6;  // twips: 0.1 mm, the least that the panel shows

}  // namespace

// With no form open the key is empty.
QString Document::pageKey(std::int32_t page) const {
    return form_ ? form_->pageKey(page) : QString();
}

// Pages count from 1, so the key of page n stands at index n - 1.
QStringList Document::pageKeys() const {
    QStringList keys;
    for (std::int32_t page = 1; page <= pageCount(); ++page) keys += pageKey(page);
    return keys;
}

// Needs an open form. page_ follows the form even when its settings cannot be read.
bool Document::readPage() {
    page_ = form_->page();
    if (!form_->readPage(pageSettings_)) {
        tell(QStringLiteral("フォーム情報の読み込みに失敗しました。"));
        return false;
    }
    // The pitch listed for the index wins. An index with none (0) keeps a positive stored pitch,
    // and failing that takes the pitch of index 2.
    const auto pitch = [](std::int32_t index, int stored) {
        if (const std::int32_t listed = canvasGridPitch(index)) return listed;
        return stored > 0 ? stored : canvasGridPitch(2);
    };
    const QSize pitches(
        pitch(pageSettings_.canvasGridIndexX, pageSettings_.canvasGridPitch.width()),
        pitch(pageSettings_.canvasGridIndexY, pageSettings_.canvasGridPitch.height()));
    if (pitches != pageSettings_.canvasGridPitch) {
        pageSettings_.canvasGridPitch = pitches;
        form_->putPage(pageSettings_);  // the library snaps to the grid too
    }
    return true;
}

bool Document::turnPage(std::int32_t page) {
    if (page == page_) return true;
    // What is being typed belongs to the page that is still current, so it has to be taken over
    // before the turn.
    if (!commitPending()) return false;
    const BusyPointer busy(questions_);
    unselect();
    // This works on the form's current section, so it must come before turn().
    storeFieldOrder();
    // page_ and pageSettings_ are renewed only in pageTurned(), so a failed turn leaves the old
    // page current here.
    const std::int32_t result = form_->turn(page);
    if (result < 0) {
        pushView();
        tellNotTurned(result);
        return false;
    }
    pageTurned();
    return true;
}

void Document::tellNotTurned(std::int32_t result) {
    tell(QStringLiteral("改ページに失敗しました。 %1").arg(result));
}

// The settings are read before the printer is fitted to them, and the signals come last, so that
// receivers find the new page in place. With pagesEdited the list of pages is announced too.
void Document::pageTurned(bool pagesEdited) {
    pageEdited_ = false;
    readPage();
    readSelection();
    if (mode_ == Mode::kReportPrinting) blyAllocFieldMemory(handle());
    printer_.fit(handle(), pageSettings_);
    pushView();
    if (pagesEdited) Q_EMIT pagesChanged();
    Q_EMIT pageChanged(page_);
    Q_EMIT selectionChanged();
    Q_EMIT viewChanged();
    Q_EMIT fieldsChanged();
    Q_EMIT objectsChanged({});
}

// Runs work on the form between the same preparations as a turn; a negative result means failure.
// pageTurned() follows a failure as well, so the members match the form whatever work did.
bool Document::pageCommand(const std::function<std::int32_t(std::int32_t form)>& work) {
    if (!canEdit() || !commitPending()) return false;
    const BusyPointer busy(questions_);
    unselect();
    storeFieldOrder();
    const std::int32_t result = work(handle());
    if (result < 0) tell(QStringLiteral("ページの編集に失敗しました。 %1").arg(result));
    if (result >= 0) setModified(true);
    pageTurned(true);
    return result >= 0;
}

// Only sections are limited in number; a fixed form passes at any page count.
bool Document::roomForPage() {
    if (!isVariable() || pageCount() < kMaxSections) return true;
    tell(QStringLiteral("これ以上セクションを追加できません。"), Icon::kWarning);
    return false;
}

bool Document::insertPage() {
    // canEdit() is asked first, so that a form that cannot be edited gets no message about full
    // sections. nameSection() names the current page and so relies on the new one being current by
    // then.
    if (!canEdit() || !roomForPage()) return false;
    return pageCommand([&](std::int32_t form) { return blyPageInsert(form, page_ + 1); }) &&
           nameSection();
}

bool Document::copyPage() {
    if (!canEdit() || !roomForPage()) return false;
    return pageCommand([&](std::int32_t form) { return blyPageCopy(form, page_); }) &&
           nameSection();
}

// Sections are called by their keys, so a new one gets one of its own.
bool Document::nameSection() {
    if (!isVariable()) return true;
    const QStringList keys = pageKeys();
    // The count already includes the new section. With keys 2 and 3 left of three, an insertion
    // makes the count 3; 3 is taken, so the new one becomes 4.
    for (int number = pageCount();; ++number)
        if (const QString key = sectionKey(number); !keys.contains(key)) return setPageKey(key);
}

bool Document::deletePage() {
    if (!canEdit()) return false;
    // The last page cannot go; only forms with sections say why.
    if (pageCount() < 2) {
        if (isVariable())
            tell(QStringLiteral("セクションが２つ以上の場合のみ削除可能です。 "), Icon::kWarning);
        return false;
    }
    if (form_->hasObjects() &&
        !questions_.confirm(isVariable()
                                ? QStringLiteral("セクションを削除します。よろしいですか？")
                                : QStringLiteral("ページを削除します。よろしいですか？")))
        return false;
    return pageCommand([&](std::int32_t form) { return blyPageDelete(form, page_); });
}

bool Document::movePage(std::int32_t by) {
    const std::int32_t target = page_ + by;
    // A move past either end, such as by -1 from page 1, is refused without a message.
    if (target < 1 || target > pageCount()) return false;
    return pageCommand([&](std::int32_t form) { return blyPageMove(form, page_, target); });
}

bool Document::setPageSettings(const PageSettings& settings) {
    // The present settings with only the grid replaced. If the wanted ones differ from this, more
    // than the grid would change, and that needs an editable form.
    PageSettings grid = pageSettings_;
    grid.canvasGridIndexX = settings.canvasGridIndexX;
    grid.canvasGridIndexY = settings.canvasGridIndexY;
    grid.canvasGridPitch = settings.canvasGridPitch;
    if (!canEdit() && settings != grid) return false;
    if (settings == pageSettings_) return true;
    if (!form_->putPage(settings)) return false;
    const PageSettings old = pageSettings_;
    // Reads back what the form took, so the comparisons with old below see the stored values.
    readPage();
    keepForNewForms(pageSettings_, settings_);
    if (old.paper != pageSettings_.paper) printer_.fit(handle(), pageSettings_);
    pushView();
    if (!isReadOnly()) setModified(true);
    if (old.key != pageSettings_.key) Q_EMIT pagesChanged();
    Q_EMIT viewChanged();
    Q_EMIT objectsChanged({});
    return true;
}

bool Document::setUpPage(const PageSettings& settings) {
    // Setting up a page that has no file yet is no change to be saved: setPageSettings() sets the
    // flag, and it is put back to what it was. A form with a path counts as modified.
    const bool modified = modified_;
    if (!setPageSettings(settings)) return false;
    setModified(modified || !path_.isEmpty());
    return true;
}

bool Document::setPaper(std::int32_t code, bool landscape) {
    PageSettings settings = pageSettings_;
    return setStandardPaper(settings, code, landscape, settings_) && choosePaper(settings);
}

bool Document::choosePaper(const PageSettings& settings) {
    if (const QString fault = paperFault(settings); !fault.isEmpty()) {
        tell(fault, Questions::Icon::kWarning);
        return false;
    }
    if (isVariable()) setZoom(100);
    return setPageSettings(settings);
}

bool Document::setSectionHeight(std::int32_t twips) {
    if (!isVariable()) return false;
    // std::clamp needs its lower bound not above its upper one, even if the area is lower than 6
    // twips. A height of 0 becomes 6.
    const std::int32_t highest = std::max(kLowestSection, pageSettings_.area.height());
    return changePage(&PageSettings::sectionHeight, std::clamp(twips, kLowestSection, highest));
}

// Renumbers the fields in the order of sortedFields(), but only if the page was edited since the
// last time. If b and c hold 2 and 3 after a was deleted, they become 1 and 2.
void Document::storeFieldOrder() {
    if (!pageEdited_) return;
    pageEdited_ = false;
    const auto form = ox::findDocument(handle());
    std::vector<std::string> names;
    for (ox::FieldSummary& field : ox::sortedFields(form->form.section()))
        names.push_back(std::move(field.name));
    if (!names.empty()) form->setFieldOrders(names);
}

}  // namespace designer
