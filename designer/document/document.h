// The open form and everything that the designer knows about it: the only place that holds state.
// Widgets read it, change it through its calls and follow its signals.
//
//     document.edit([&](std::int32_t form, bool recordUndo) {
//         return blyObjectsDelete(form, recordUndo);
//     });
#pragma once

#include <QObject>
#include <QRect>
#include <QStringList>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

#include "designer/document/engine_form.h"
#include "designer/document/field_names.h"
#include "designer/document/font_names.h"
#include "designer/document/object_record.h"
#include "designer/document/page_printer.h"
#include "designer/document/page_settings.h"
#include "designer/document/paper.h"
#include "designer/document/questions.h"
#include "designer/document/recent_files.h"
#include "designer/document/settings.h"

namespace designer {

class ChangeLock;
struct FormOrigin;  // form_opening.h

class Document : public QObject {
    Q_OBJECT

  public:
    Document(Settings& settings, Questions& questions, QObject* parent = nullptr);
    ~Document() override;

    // The first, new form, the printer and the mode of the settings. False: no memory or no work
    // files, which the user was told.
    bool start();
    // At the end and after the options: what the next object looks like goes into the settings, and
    // they into their file.
    bool keepSettings();

    Settings& settings() { return settings_; }
    const Settings& settings() const { return settings_; }
    Questions& questions() { return questions_; }
    FontNames& fonts() { return fonts_; }
    PagePrinter& printer() { return printer_; }
    RecentFiles& recentFiles() { return recentFiles_; }

    // ---- The form

    // For one call of the editing library. 0 before start().
    std::int32_t handle() const { return form_ ? form_->handle() : 0; }

    FormKind kind() const { return kind_; }
    bool isVariable() const { return kind_ == FormKind::kVariable; }
    const QString& path() const { return path_; }  // empty: never saved
    QString folder() const;                        // of that file
    // What data are printed under without a report: its title, else the name of its file.
    QString printedName() const;
    bool isModified() const { return modified_; }
    // Also a form whose password was not given yet, which printing does not ask for.
    bool isReadOnly() const { return fileReadOnly_ || lockedByPassword_ || !passwordGiven_; }
    const FileInfo& fileInfo() const { return fileInfo_; }

    // Everything that the user has typed and not confirmed: called before a save, a page turn, a
    // question about changes and other commands. False: refused, the command stops.
    void setCommitPending(std::function<bool()> commit) { commitPending_ = std::move(commit); }
    bool commitPending();

    // These ask what they must, tell what went wrong and give false when the old form stays.
    bool newForm(FormKind kind);
    bool openForm(const QString& path);  // recentFiles() is the caller's
    bool save();                         // asks for a name when there is none
    bool saveAs(const QString& path);
    // "変更分を保存しますか。" Whether form and report data may go now.
    bool mayDiscard();
    // The same question about the form alone. False: given up, or it could not be saved.
    bool offerToSave();

    bool setFileInfo(const FileInfo& info);
    std::int32_t passwordNumber() const { return passwordNumber_; }  // 0: none
    bool setPasswordNumber(std::int32_t number);

    // Data of a report that were typed and not saved, which leaving them asks about.
    bool isReportDataModified() const { return reportDataModified_; }
    void setReportDataModified(bool modified);
    bool mayDiscardReportData();

    // ---- Modes

    Mode mode() const { return mode_; }
    // Refused, and told: with unsaved changes, without the form's password, and for form design
    // when the designer only prints. Forms of variable length are in form design only.
    bool setMode(Mode mode);
    // Form design on a form that may be changed.
    bool canEdit() const { return mode_ == Mode::kFormDesign && !isReadOnly(); }

    // ---- Pages, in a variable-length form sections. They count from 1.

    std::int32_t page() const { return page_; }
    std::int32_t pageCount() const { return form_ ? form_->pageCount() : 0; }
    QString pageKey(std::int32_t page) const;
    QStringList pageKeys() const;

    // The only way to another page. False, and told: the old one stays.
    bool turnPage(std::int32_t page);
    bool insertPage();  // behind the current one, with its settings
    bool copyPage();
    bool deletePage();                                // asks when it has objects
    bool movePage(std::int32_t by);                   // -1 or 1; false at the ends
    static constexpr std::int32_t kMaxSections = 20;  // that the commands make

    const PageSettings& pageSettings() const { return pageSettings_; }
    bool setPageSettings(const PageSettings& settings);  // of a read-only form the canvas grid only
    // What a wizard sets up: a form without a file does not count as modified by it.
    bool setUpPage(const PageSettings& settings);
    bool setPageKey(const QString& key) { return changePage(&PageSettings::key, key); }
    bool setPaper(std::int32_t code, bool landscape);
    // Refused, and told, when it cannot be drawn on.
    bool choosePaper(const PageSettings& settings);
    // The user-defined size chosen last, as its place among freeSizes().
    int freeSize() const { return freeSize_; }
    void setFreeSize(int index) {
        if (index >= 0) freeSize_ = index;
    }
    bool setSectionHeight(std::int32_t twips);  // up to that of the area

    // ---- Editing

    // Runs a change of objects. work(form, recordUndo) gives the result of the library's call; a
    // step too large to be undone is asked about and done without. Afterwards the record is read
    // anew. BLY_REFUSED also for a form that may not be changed and for "No". Results below it have
    // to be told by the caller.
    std::int32_t edit(const std::function<std::int32_t(std::int32_t form, bool recordUndo)>& work);

    // After a refusal: false, and told, when the reason is that the object belongs to a group.
    bool mayChangeAlone();

    EngineForm::Steps steps() const { return form_->steps(); }
    bool undo();  // false: there is nothing
    bool redo();

    // Runs calls that select or unselect; the record is read anew.
    std::int32_t select(const std::function<std::int32_t(std::int32_t form)>& work);
    void unselect();
    const Selection& selection() const { return selection_; }

    // The one selected object or, when none is, what the next one will look like. Its owner changes
    // it for the next object; the selected one changes through edit().
    const ObjectRecord& record() const { return record_; }
    ObjectRecord& record() { return record_; }
    // Gives the next object its look, and tells that it has changed. Of no effect on the selected
    // one.
    void setNextObject(const ObjectRecord& record);

    // What the armed tool draws; kNone for the arrow.
    ObjectKind tool() const { return tool_; }
    void setTool(ObjectKind tool);
    // The kind that panel and dialogs are about: the selected one, else that of the tool.
    ObjectKind shownKind() const {
        return record_.kind == ObjectKind::kNone ? tool_ : record_.kind;
    }
    // The record as one of that kind: what panel and dialogs show and edit. That of a group or
    // several objects has their look, which record() keeps for the next object.
    ObjectRecord shownRecord() const;

    // Knows what the user calls fields, for the names of new ones.
    FieldNames& fieldNames() { return fieldNames_; }

    // ---- The view

    std::int32_t zoom() const { return zoom_; }  // percent; 100 for every form that is opened
    void setZoom(std::int32_t percent);
    CanvasPage canvasPage() const { return designer::canvasPage(pageSettings_, mode_); }

    // Hands the view to the library. To be called when one of its values has changed, before
    // drawing; after everything that the document itself changes it has been done.
    void setView(const CanvasView& view);
    void setVisiblePart(const QRect& frame);  // after scrolling, when nothing else has changed
    const CanvasView& view() const { return view_; }
    void pushView();
    // After a change of settings: canvas grid, snapping, colours, room for undo steps.
    void refreshView();

    // Makes one page after another current for visit(page, result) until that gives false, then the
    // current one again. Nobody is told. result: below 0 when the page could not be turned to.
    // Turning pages empties the undo steps.
    void visitPages(std::int32_t first, std::int32_t last,
                    const std::function<bool(std::int32_t page, std::int32_t result)>& visit);
    // The library has another page then, perhaps on the printer: a window that is served meanwhile
    // waits with its drawing until visited().
    bool isVisiting() const { return visiting_; }
    PageSettings visitedPage() const;  // during that
    // Draws the visited page on the printer: percent and twips that it moves. pushView()
    // afterwards.
    void showOnPrinter(std::int32_t scale, QPoint offset);

  Q_SIGNALS:
    void formReplaced();  // another form is open: everything has changed
    void saving(const QString& path);  // the file is still as it was
    void saved(const QString& path);
    void pageChanged(int page);
    void pagesChanged();  // their number, order or keys
    void modifiedChanged();  // of the form or of report data
    void editabilityChanged();
    void modeChanged();
    void selectionChanged();  // also of the next object's look
    void toolChanged();
    void objectsChanged(QRect twips);  // null: redraw all
    void fieldsChanged();
    void viewChanged();  // paper, canvas grid, zoom, colours
    void settingsChanged();
    void fileInfoChanged();  // path, title, switches
    void visited();

  private:
    template <class T>
    bool changePage(T PageSettings::*member, const T& value) {
        PageSettings settings = pageSettings_;
        settings.*member = value;
        return setPageSettings(settings);
    }
    bool printsOnly() const;  // "帳票印刷モード専用にする"
    void takeForm(EngineForm form, const FormOrigin& origin);
    bool readPage();
    void pageTurned(bool pagesEdited = false);
    void tellNotTurned(std::int32_t result);
    void readSelection();
    void setModified(bool modified);
    std::unique_ptr<ChangeLock> lockToReplace(const QString& path);
    bool write(const QString& path);
    bool pageCommand(const std::function<std::int32_t(std::int32_t form)>& work);
    bool roomForPage();
    bool nameSection();
    void objectsEdited();
    void storeFieldOrder();
    bool takeStep(std::int32_t (*step)(std::int32_t, std::int32_t*));
    void tell(const QString& message, Questions::Icon icon = Questions::Icon::kCritical);

    Settings& settings_;
    Questions& questions_;
    FontNames fonts_;
    PagePrinter printer_;
    RecentFiles recentFiles_;

    std::optional<EngineForm> form_;
    FormKind kind_ = FormKind::kFixed;
    QString path_;
    FileInfo fileInfo_;
    bool modified_ = false;
    bool fileReadOnly_ = false;
    bool lockedByPassword_ = false;  // the user chose to read only
    bool passwordGiven_ = true;
    std::int32_t passwordNumber_ = 0;
    QByteArray fileContent_;  // mark of what path_ held when it was read or written here
    bool oldForm_ = false;    // path_ still holds the form in its old version
    bool reportDataModified_ = false;
    std::function<bool()> commitPending_;
    bool committing_ = false;

    Mode mode_ = Mode::kFormDesign;
    std::int32_t page_ = 1;
    PageSettings pageSettings_;
    int freeSize_ = 0;
    bool pageEdited_ = false;  // since it became current
    bool visiting_ = false;
    Selection selection_;
    ObjectRecord record_;
    FieldNames fieldNames_;
    ObjectKind tool_ = ObjectKind::kNone;

    std::int32_t zoom_ = 100;
    std::int32_t undoSize_ = 0;  // of form_, in megabytes
    CanvasView view_;
};

}  // namespace designer
