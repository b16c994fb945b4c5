// Documents and data files on their way into the viewer, and the requests that wait for them.
#include <utility>

#include <QPointer>

#include "controls/members/engine_text.h"
#include "controls/viewer/field_table.h"
#include "controls/viewer/viewer.h"
#include "controls/viewer/xml_fields.h"
#include "platform/files.h"

namespace ox::controls {

// Signals only a real change of state. A slot of the host may delete the viewer during the signal,
// hence the pointer that turns null with it. A result other than 0 tells callers that the viewer
// is gone, and they must return without touching a member.
std::int32_t Viewer::setReadyState(std::int32_t state) {
    if (std::exchange(readyState, state) == state) return 0;
    const QPointer<Viewer> viewer(this);
    Q_EMIT window_.readyStateChanged();
    return viewer ? 0 : static_cast<std::int32_t>(ViewerError::kDownload);
}

std::int32_t Viewer::putFileName(const QString& name) {
    if (members.designMode()) {
        settings.FileName = name;
        return members.done();
    }
    // An empty name leaves the present document alone. Any other is only kept here; isReady or
    // loadNamed opens the file when something needs it.
    if (name.isEmpty()) return members.done();
    closeField();
    startOver();
    settings.FileName = name;
    documentState_ = State::kNamed;
    return members.done();
}

// Neither requests nor values that were meant for the document before are for this one.
void Viewer::startOver() {
    documentDownload_.stop();
    // Before the first document they are for the one that comes now.
    if (documentState_ != State::kNothing && dataState_ != State::kNamed) {
        dataDownload_.stop();
        dataState_ = State::kNothing;
    }
    const bool isWaitedFor = waiting_.show || waiting_.print || waiting_.printDialog;
    // Values given ahead of the next document stay: putXmlData clears xmlWasAskedFor_, and isReady
    // sets it once there is a document. XML set and then a file named keeps the XML; after a show,
    // the next name drops it.
    if (xmlWasAskedFor_ || (documentState_ == State::kLoading && isWaitedFor)) xml_.reset();
    // A window that nobody has seen yet begins with what is named by then.
    waiting_ = {waiting_.show && !wasSeen_, false, false};
}

std::int32_t Viewer::putDataFileName(const QString& name) {
    if (members.designMode()) {
        settings.DataFileName = name;
        return members.done();
    }
    if (name.isEmpty()) return members.done();
    closeField();
    settings.DataFileName = name;
    forgetData();
    dataState_ = State::kNamed;
    return members.done();
}

std::int32_t Viewer::putXmlData(const QString& text) {
    if (members.designMode()) return members.done();
    closeField();
    forgetData();
    xml_ = text.toStdU16String();
    xmlWasAskedFor_ = false;
    return members.done();
}

// Of values that are given in several ways the last ones count. Requests that waited for the others
// are made again by whoever gives new ones.
void Viewer::forgetData() {
    // While the document still loads, the requests wait for that too and stay. Once it is there,
    // they waited for the old values alone.
    if (dataState_ == State::kLoading && documentState_ != State::kLoading) waiting_ = {};
    dataDownload_.stop();
    dataState_ = State::kNothing;
    wasMissingTold_ = false;
    xml_.reset();
}

std::int32_t Viewer::putDocumentData(const QByteArray& bytes) {
    if (members.designMode()) return members.done();
    closeField();
    startOver();
    // startOver reads the old state, so it changes only after that. From kNothing, bytes that
    // cannot be opened lead dropDocument to kFailed and not back to a file name.
    documentState_ = State::kNothing;
    return open(FileBytes(bytes.begin(), bytes.end()), ViewerError::kDocumentData, 4);
}

std::int32_t Viewer::open(FileBytes bytes, ViewerError damaged, std::int32_t state) {
    OpenDocument open;
    // Works on a local OpenDocument, so open_ takes a new one only when both the document and its
    // fields were read. A wrong password keeps its own error; other failures become the one passed
    // as damaged.
    const PlayEnd end = endOfCall([&]() -> PlayEnd {
        ViewerError error = damaged;
        open.document = ViewedDocument::open(std::move(bytes), encoded(settings.Password), error);
        if (open.document && readFields(open)) return {};
        return {error == ViewerError::kPassword ? error : damaged, 0, {}};
    });
    if (end) {
        dropDocument();
    } else {
        open_ = std::move(open);
        documentState_ = State::kLoaded;
    }
    if (const std::int32_t gone = setReadyState(state)) return gone;
    if (!end) return members.done();
    return members.fail(static_cast<std::int32_t>(end.error), textOf(end.error));
}

void Viewer::dropDocument() {
    closeField();
    open_ = shown_ = {};
    // A file is looked for again by the next call.
    if (documentState_ != State::kNamed) documentState_ = State::kFailed;
    refresh();
}

std::int32_t Viewer::loadDocument() {
    const FilePlace place = placeOf(settings.FileName, baseUrl);
    if (place.isRemote()) {
        documentState_ = State::kLoading;
        documentDownload_.start(place.address, [this](std::optional<FileBytes> bytes) {
            finishDocument(std::move(bytes));
        });
        return setReadyState(2);
    }
    auto bytes = platform::readFile(path(place.path));
    if (bytes) return open(std::move(*bytes), ViewerError::kOpenFile, isLoading() ? 2 : 4);
    // The callers come here with State::kNamed, which dropDocument keeps, so the next call tries
    // the same file again.
    dropDocument();
    const std::int32_t gone = setReadyState(2);
    return gone ? gone : fail(ViewerError::kOpenFile);
}

std::int32_t Viewer::loadNamed() {
    if (documentState_ == State::kNamed)
        if (const std::int32_t error = loadDocument()) return error;
    // These callers cannot wait: a download that runs or was just begun is an error for them, yet
    // it goes on and may serve a later call.
    return documentState_ == State::kLoading ? fail(ViewerError::kDownload) : 0;
}

std::int32_t Viewer::loadNamedValues() {
    if (const std::int32_t error = loadNamed()) return error;
    if (const std::int32_t gone = lookForData(false)) return gone;
    if (dataState_ == State::kLoading) return fail(ViewerError::kDownload);
    const PlayEnd missed = missedData();
    return missed ? fail(missed) : 0;
}

void Viewer::finishDocument(std::optional<FileBytes> bytes) {
    // Whoever is told of a failure may ask for something else at once, or delete the viewer.
    const Requests waiting = std::exchange(waiting_, {});
    const QPointer<Viewer> viewer(this);
    if (!bytes) {
        dropDocument();
        fail(ViewerError::kDownload);
    } else if (open(std::move(*bytes), ViewerError::kOpenFile, readyState) == 0) {
        // The requests go back only when the document opened. open was given the present
        // readyState and so signals no change; the step to 4 follows below.
        waiting_ = waiting;
    }
    if (viewer && (isLoading() || setReadyState(4) == 0)) runWaiting(false);
}

std::int32_t Viewer::loadData() {
    const FilePlace place = placeOf(settings.DataFileName, baseUrl);
    if (place.isRemote()) {
        dataState_ = State::kLoading;
        dataDownload_.start(place.address, [this](const std::optional<FileBytes>& bytes) {
            takeData(bytes);
            if (isLoading() || setReadyState(4) == 0) runWaiting(false);
        });
    } else {
        takeData(platform::readFile(path(place.path)));
        if (dataState_ != State::kFailed) return 0;
    }
    return setReadyState(2);
}

std::int32_t Viewer::lookForData(bool canWait) {
    // A failed file is tried again, unless values were filled in by now. With canWait false a
    // remote one is not: after a failed download, show(true) would otherwise start it again and
    // again.
    const bool isMissed = dataState_ == State::kFailed &&
                          !(open_.fields && open_.fields->wasFilledIn()) &&
                          (canWait || !placeOf(settings.DataFileName, baseUrl).isRemote());
    return dataState_ == State::kNamed || isMissed ? loadData() : 0;
}

PlayEnd Viewer::missedData() {
    // Missing data is told once; forgetData arms this again. So a first print stops with the
    // error, and the next one goes on without the values.
    if (dataState_ != State::kFailed || std::exchange(wasMissingTold_, true)) return {};
    return {missing(settings.DataFileName), 0, {}};
}

void Viewer::takeData(const std::optional<FileBytes>& bytes) {
    std::optional<std::u16string> text;
    if (bytes) text = xmlTextOf(*bytes);
    dataState_ = text ? State::kLoaded : State::kFailed;
    if (!text) return;
    xml_ = std::move(text);
    xmlWasAskedFor_ = documentState_ != State::kNothing;
    takeXml();
}

ViewerError Viewer::missing(const QString& name) const {
    return placeOf(name, baseUrl).isRemote() ? ViewerError::kDownload : ViewerError::kOpenFile;
}

// Decides whether show and print can go on now. False means that result is what the caller
// returns: an error, or success for a request that was put into waiting_ or has no document to
// work on.
bool Viewer::isReady(bool Requests::*request, bool hasWaited, std::int32_t& result) {
    if (members.designMode()) {
        result = members.done(kNothingDone);
        return false;
    }
    xmlWasAskedFor_ = documentState_ != State::kNothing;
    // Before the window was seen nothing is loaded here; becomeVisible later runs what waits.
    if (wasSeen_) {
        if (documentState_ == State::kNamed && (result = loadDocument())) return false;
        if ((result = lookForData(!hasWaited))) return false;
    }
    if (!wasSeen_ || documentState_ == State::kLoading || dataState_ == State::kLoading) {
        waiting_.*request = true;
        result = members.done();
        return false;
    }
    if (documentState_ == State::kFailed) {
        result = fail(missing(settings.FileName));
        return false;
    }
    result = members.done();
    return open_.document != nullptr;
}

void Viewer::runWaiting(bool showsFirst) {
    // A print dialog lets downloads finish while it is open; they go on when the printing has
    // ended.
    if (isOutputRunning_ || isLoading()) return;
    // Taken out first, because each request passes isReady and may put itself back. After
    // downloads the page is shown last; becomeVisible asks for it first.
    const Requests waiting = std::exchange(waiting_, {});
    const QPointer<Viewer> viewer(this);
    if (waiting.show && showsFirst) show(true);
    if (viewer && waiting.print) print(false, true);
    if (viewer && waiting.printDialog) print(true, true);
    if (viewer && waiting.show && !showsFirst) show(true);
}

std::int32_t Viewer::show(bool hasWaited) {
    std::int32_t result = 0;
    if (!isReady(&Requests::show, hasWaited, result)) return result;
    result = showPage();
    return result ? result : fail(missedData());
}

}  // namespace ox::controls
