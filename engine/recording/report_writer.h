// Gathers the calls of a job into a report document.
#pragma once

#include <map>
#include <string>
#include <tuple>
#include <vector>

#include "engine/recording/call_sink.h"
#include "engine/recording/part_table.h"

namespace ox {

class ReportWriter final : public CallSink {
  public:
    void begin(std::int32_t width, std::int32_t height) override;
    bool addCall(ByteView call) override;
    std::int32_t addForm(std::string_view name, ByteView bytes, const FileTime&) override;
    std::string addPicture(std::string_view name, ByteView bytes) override;
    using CallSink::addPicture;
    bool hasExternalChar(const ExternalCharEntry&) const override;
    void addExternalChar(const ExternalCharEntry&, std::string_view kind, ByteView bitmap) override;
    void endPrologue() override { endSegment({}); }
    bool endPage(const PageEntry& size) override;
    void beginEpilogue() override {}
    // The stored document goes to the output.
    std::int32_t finish(ReportOutput&) override;

  private:
    bool endSegment(PageEntry entry);
    std::vector<std::uint8_t> image(const ReportOutput&);
    void sizeOuterSegments();

    std::int32_t width_ = 0;  // as given to the job
    std::int32_t height_ = 0;
    PartTable forms_;
    PartTable pictures_;
    std::vector<PageEntry> segments_;
    std::vector<std::uint8_t> calls_;
    std::size_t segmentStart_ = 0;
    std::vector<ExternalCharEntry> externalChars_;
    // All that tells an entry from another.
    std::map<std::string, std::size_t> externalCharKeys_;
};

}  // namespace ox
