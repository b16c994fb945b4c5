// Documents and data files on their way into the viewer, and the requests that wait for them.
#include <utility>

#include "controls/members/engine_text.h"
#include "controls/viewer/field_table.h"
#include "controls/viewer/viewer.h"
#include "controls/viewer/xml_fields.h"
#include "platform/files.h"

namespace ox::controls {

void Viewer::setReadyState(std::int32_t state) {
    if (std::exchange(readyState, state) != state) Q_EMIT window_.readyStateChanged();
}

std::int32_t Viewer::putFileName(const QString& name) {
    if (members.designMode()) {
        settings.FileName = name;
        return members.done();
    }
    if (name.isEmpty()) return members.done();
    closeField();
    settings.FileName = name;
    documentDownload_.stop();
    documentState_ = State::kNamed;
    return members.done();
}

std::int32_t Viewer::putDataFileName(const QString& name) {
    if (members.designMode()) {
        settings.DataFileName = name;
        return members.done();
    }
    if (name.isEmpty()) return members.done();
    closeField();
    settings.DataFileName = name;
    dataDownload_.stop();
    dataState_ = State::kNamed;
    return members.done();
}

std::int32_t Viewer::putXmlData(const QString& text) {
    if (members.designMode()) return members.done();
    closeField();
    xmlText_ = text.toStdU16String();
    xmlIsNew_ = true;
    usesFieldValues_ = settings.Locked == 0;
    forgetFields();
    return members.done();
}

std::int32_t Viewer::putDocumentData(const QByteArray& bytes) {
    if (members.designMode()) return members.done();
    closeField();
    documentDownload_.stop();
    setReadyState(4);
    // What other documents were given is nothing to this one, which may bring its own values.
    if (!xmlIsNew_) xmlText_.clear();
    return open(FileBytes(bytes.begin(), bytes.end()), ViewerError::kDocumentData);
}

std::int32_t Viewer::open(FileBytes bytes, ViewerError damaged) {
    documentState_ = State::kFailed;
    ViewerError error{};
    document_ = ViewedDocument::open(std::move(bytes), encoded(settings.Password), error);
    ++documentNumber_;
    forgetFields();
    const bool hasTable =
        document_ && document_->report() && !document_->report()->fieldTable().empty();
    if (!document_ || (hasTable && !readFields())) {
        document_.reset();
        refresh();
        const ViewerError told = error == ViewerError::kPassword ? error : damaged;
        return members.fail(static_cast<std::int32_t>(told), textOf(told));
    }
    documentState_ = State::kLoaded;
    return members.done();
}

std::int32_t Viewer::loadDocument() {
    const FilePlace place = placeOf(settings.FileName, baseUrl);
    if (place.isRemote()) {
        documentState_ = State::kLoading;
        setReadyState(2);
        documentDownload_.start(place.address, [this](std::optional<FileBytes> bytes) {
            finishDocument(std::move(bytes));
        });
        return members.done();
    }
    auto bytes = platform::readFile(path(place.path));
    if (bytes) {
        setReadyState(isLoading() ? 2 : 4);
        return open(std::move(*bytes), ViewerError::kOpenFile);
    }
    documentState_ = State::kFailed;
    document_.reset();
    forgetFields();
    refresh();
    setReadyState(2);
    return fail(ViewerError::kOpenFile);
}

void Viewer::finishDocument(std::optional<FileBytes> bytes) {
    const bool isOpen = bytes && open(std::move(*bytes), ViewerError::kOpenFile) == 0;
    if (!isOpen) {
        documentState_ = State::kFailed;
        document_.reset();
        waiting_ = {};
        refresh();
        if (!bytes) fail(ViewerError::kDownload);
    }
    if (!isLoading()) setReadyState(4);
    runWaiting(false);
}

std::int32_t Viewer::loadData() {
    const FilePlace place = placeOf(settings.DataFileName, baseUrl);
    if (place.isRemote()) {
        dataState_ = State::kLoading;
        setReadyState(2);
        dataDownload_.start(place.address, [this](std::optional<FileBytes> bytes) {
            finishData(std::move(bytes));
        });
        return members.done();
    }
    const auto bytes = platform::readFile(path(place.path));
    dataState_ = bytes ? State::kLoaded : State::kFailed;
    if (!bytes) {
        setReadyState(2);
        return fail(ViewerError::kOpenFile);
    }
    takeData(*bytes);
    return members.done();
}

void Viewer::takeData(const FileBytes& bytes) {
    xmlText_ = xmlTextOf(bytes);
    xmlIsNew_ = true;
    forgetFields();
}

void Viewer::finishData(std::optional<FileBytes> bytes) {
    dataState_ = bytes ? State::kLoaded : State::kFailed;
    if (bytes) {
        takeData(*bytes);
    } else {
        // The document may be looked at; nobody prints it without its values.
        waiting_.print = waiting_.printDialog = false;
        fail(ViewerError::kDownload);
    }
    if (!isLoading()) setReadyState(4);
    runWaiting(false);
}

bool Viewer::isReady(bool Requests::*request, std::int32_t& result) {
    if (members.designMode()) {
        result = members.done(kNothingDone);
        return false;
    }
    if (wasSeen_) {
        if (documentState_ == State::kNamed && (result = loadDocument())) return false;
        if (dataState_ == State::kNamed && (result = loadData())) return false;
    }
    if (!wasSeen_ || documentState_ == State::kLoading || dataState_ == State::kLoading) {
        waiting_.*request = true;
        result = members.done();
        return false;
    }
    result = members.done();
    return document_ != nullptr;
}

void Viewer::runWaiting(bool showsFirst) {
    // A print dialog lets downloads finish while it is open; they go on when the printing has
    // ended.
    if (isOutputRunning_ || isLoading()) return;
    const Requests waiting = std::exchange(waiting_, {});
    if (waiting.show && showsFirst) show();
    if (waiting.print) print(false);
    if (waiting.printDialog) print(true);
    if (waiting.show && !showsFirst) show();
}

std::int32_t Viewer::show() {
    std::int32_t result = 0;
    if (!isReady(&Requests::show, result)) return result;
    closeField();
    return showPage();
}

}  // namespace ox::controls
