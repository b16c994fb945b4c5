// What is behind the members of COxrvw101Ctrl: its settings, the open document with its fields, and
// the parts of its window. Calls that can fail give the result of the member; `members` keeps the
// error.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include <QObject>

#include "controls/members/members.h"
#include "controls/viewer/document_loader.h"
#include "controls/viewer/document_output.h"
#include "controls/viewer/field_editor.h"
#include "controls/viewer/input_fields.h"
#include "controls/viewer/page_display.h"
#include "controls/viewer/tool_bar.h"
#include "controls/viewer/viewer_settings.h"
#include "include/oxrvw101.h"

class QMouseEvent;
class QWheelEvent;

namespace ox::controls {

class Viewer final : public QObject, private PageSource {
    Q_OBJECT

  public:
    explicit Viewer(COxrvw101Ctrl& window);
    ~Viewer() override;

    // They come last in a call: the host that is told may delete the viewer.
    std::int32_t fail(ViewerError error, const QString& detail = {});
    std::int32_t fail(const PlayEnd& end);

    // Puts of properties that do more than keep a value.
    std::int32_t putFileName(const QString& name);
    std::int32_t putDataFileName(const QString& name);
    std::int32_t putDocumentData(const QByteArray& bytes);
    std::int32_t putXmlData(const QString& text);
    std::int32_t putScale(int scale);
    std::int32_t putLayout(int layout);
    std::int32_t putLocked(int locked);
    // An error when the host, which is told, has deleted the viewer.
    std::int32_t setReadyState(std::int32_t state);
    // A put that only keeps its value, and shows in the window.
    template <class Value>
    std::int32_t put(Value ViewerSettings::*place, const Value& value) {
        if (!members.designMode()) closeField();
        settings.*place = value;
        refresh();
        return members.done();
    }
    void refresh();

    // Requests. They wait for the window and for downloads.
    std::int32_t show(bool hasWaited = false);
    std::int32_t print(bool asksForPrinter, bool hasWaited = false);
    std::int32_t pageCount();
    QString key(int index);

    std::int32_t goToPage(int page);
    std::int32_t showFileDialog(int mode);

    std::int32_t saveFile();
    QByteArray documentData();
    std::int32_t setParameter(int key, const QString& text);
    std::int32_t embedFont(const QString& name);

    QString fieldData(const QString& name);
    std::int32_t putFieldData(const QString& name, const QString& value);
    QString xmlData();
    void closeField();

    // Events of the window.
    void becomeVisible();
    void resize();
    void paint(const QRect& part);
    void pressMouse(const QMouseEvent& event);
    void dragMouse(const QMouseEvent& event);
    void releaseMouse();
    void turnWheel(const QWheelEvent& event);
    bool eventFilter(QObject* window, QEvent* event) override;
    bool goToFirstField();

    Members members;
    ViewerSettings settings;
    std::int32_t lastDllError = 0;
    std::int32_t readyState = 4;
    QString xmlError;
    QUrl baseUrl;

  private:
    enum class State { kNothing, kNamed, kLoading, kLoaded, kFailed };
    struct Requests {
        bool show = false;
        bool print = false;
        bool printDialog = false;
    };

    // A document with what its reader has filled in.
    struct OpenDocument {
        std::shared_ptr<const ViewedDocument> document;
        std::shared_ptr<InputFields> fields;
        std::int32_t number = 0;  // tells pictures of its pages from those of others

        int pageCount() const { return document ? document->pageCount() : 0; }
    };

    // Loading.
    std::int32_t loadDocument();
    std::int32_t loadData();
    // Loads the data file that was named. One that was missing is looked for again, until somebody
    // has filled in fields without it, but at an address only by who can wait for it. An error
    // when the viewer is gone.
    std::int32_t lookForData(bool canWait);
    // The call that meets a missing data file tells it; later ones go on without it.
    PlayEnd missedData();
    // For members that ask the open document: what is named is opened first. An error while it is
    // on its way.
    std::int32_t loadNamed();
    // The same for its fields, whose values may have a file of their own.
    std::int32_t loadNamedValues();
    // False while a request has to wait, or after an error, which is then in `result`.
    bool isReady(bool Requests::*request, bool hasWaited, std::int32_t& result);
    // `damaged` is told for everything but a wrong password. Before it returns or tells that, the
    // ready state becomes `state`: the host may fill in the document as soon as it hears of it.
    std::int32_t open(FileBytes bytes, ViewerError damaged, std::int32_t state);
    void dropDocument();
    void takeData(const std::optional<FileBytes>& bytes);
    void finishDocument(std::optional<FileBytes> bytes);
    bool isLoading() const { return documentDownload_.isRunning() || dataDownload_.isRunning(); }
    void runWaiting(bool showsFirst);
    void startOver();
    void forgetData();
    ViewerError missing(const QString& name) const;  // what it means that there is no such file

    // Fields.
    InputFields& fields();                // of the open document
    void takeXml();                       // that waited for it
    bool readFields(OpenDocument& open);  // false when the document's table of them is damaged
    // The open field gets what has been typed so far.
    void takeTyped();
    void keepTyped(InputFields::Index index, const std::optional<std::u16string>& typed);
    std::vector<InputFields::Index> findFields(const QString& name, bool forPut);
    std::optional<InputFields::Index> fieldAt(QPoint place);
    QRect placeOfField(const InputField& field) const;
    void openField(InputFields::Index index);
    void openNextField(bool backwards = false);
    void paintFieldFrames(QPainter& painter);
    bool takesInput() const;  // the page that is shown
    // False when nobody can fill in anything, also while values are on their way, and when the
    // viewer is gone.
    bool beginInput();

    // The window.
    std::int32_t showPage();
    void bringPageIntoView();
    void zoom(int scale);  // what is shown, not what is printed
    void followScroll();
    void arrangeBars();
    void runCommand(int command);
    void showMenu(QPoint place);
    bool chooseDocument();  // false when the user cancels
    QString askForFile(const QString& title, const QString& name, int mode);

    // Output.
    OutputKind outputKind() const { return static_cast<OutputKind>(settings.OutDevice); }
    OutputResult output(OutputKind target, bool asksForPrinter = false);
    void keep(const PlayEnd& end);  // in LastDllError
    // The document in the format of OutDevice.
    OutputResult outputFile();

    std::shared_ptr<const ViewedDocument> shownDocument() override { return shown_.document; }
    std::int64_t revision(std::int32_t page) override;
    FillFields fillFields() override;

    COxrvw101Ctrl& window_;
    OpenDocument open_;   // what the members are about
    OpenDocument shown_;  // in the window, where it is until the next Show
    std::int32_t documentCount_ = 0;
    State documentState_ = State::kNothing;
    State dataState_ = State::kNothing;
    Requests waiting_;
    bool wasSeen_ = false;
    bool isOutputRunning_ = false;
    Download documentDownload_;
    Download dataDownload_;

    std::optional<std::u16string> xml_;  // for the next document that somebody asks for
    bool xmlWasAskedFor_ = false;        // with a document that has not come yet
    bool wasMissingTold_ = false;        // of the data file

    std::int32_t printScale_ = 100;  // as the host has set it; the user's zoom does not count
    std::map<std::int32_t, QString> textOptions_;
    std::map<std::int32_t, std::int32_t> numberOptions_;
    std::vector<QString> fonts_;

    PageDisplay display_;
    ToolBar toolBar_;
    FieldEditor editor_;
    std::optional<InputFields::Index> openField_;
    bool isMenuDue_ = false;            // or open
    std::unique_ptr<QEvent> hostMenu_;  // what opens it
    QPoint dragged_;
    int wheelRest_ = 0;
};

}  // namespace ox::controls
