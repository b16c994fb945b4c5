// Where a recorder puts the calls of a job and what they need: a report document or a record file.
#pragma once

#include <cstdint>
#include <ctime>
#include <optional>
#include <string>
#include <string_view>

#include "engine/recording/byte_coders.h"
#include "engine/recording/report_format.h"

namespace ox {

struct ReportOutput;

class CallSink {
  public:
    virtual ~CallSink() = default;

    // An empty document of a job that was created with this size.
    virtual void begin(std::int32_t width, std::int32_t height) = 0;
    virtual bool addCall(ByteView call) = 0;

    // A form or a file of printer settings: its number from 1; 0 when there is no room for it.
    using FileTime = std::optional<std::timespec>;
    virtual std::int32_t addForm(std::string_view name, ByteView bytes, const FileTime&) = 0;
    // The name to record, which is another one when the document has a different picture of this
    // name. Empty when there is no room.
    virtual std::string addPicture(std::string_view name, ByteView bytes) = 0;
    std::string addPicture(ByteView bytes) { return addPicture(nextMemoryName(), bytes); }

    // The character's picture, once for each font and colour.
    virtual bool hasExternalChar(const ExternalCharEntry&) const = 0;
    virtual void addExternalChar(const ExternalCharEntry&, std::string_view kind,
                                 ByteView bitmap) = 0;

    // The calls so far open the document, make up a page, or will close the document.
    virtual void endPrologue() = 0;
    virtual bool endPage(const PageEntry& size) = 0;
    virtual void beginEpilogue() = 0;

    // Completes the document with the keys of its job: kOk or kRecordingFailed. It is empty
    // afterwards.
    virtual std::int32_t finish(ReportOutput&) = 0;

  protected:
    std::string nextMemoryName() { return "@$" + std::to_string(++memoryNames_); }
    std::int32_t memoryNames_ = 0;
};

}  // namespace ox
