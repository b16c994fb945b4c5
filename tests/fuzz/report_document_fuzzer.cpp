// Report documents come from anywhere: whatever they hold, the viewer's reader ends with a code.
// Their values are the same after a way through XML.
#include <cstdlib>
#include <cstring>

#include "controls/viewer/input_fields.h"
#include "controls/viewer/xml_fields.h"
#include "engine/recording/document.h"
#include "engine/recording/player.h"
#include "tests/fuzz/fuzzer.h"

namespace {

using namespace ox;
using controls::InputFields;

constexpr std::int32_t kPng = 12;
constexpr std::int32_t kPercent = 10;  // small pictures are drawn by the same calls
constexpr std::int32_t kPages = 3;

std::shared_ptr<const ReportDocument> read(const std::uint8_t* data, std::size_t size) {
    ReadError error{};
    return ReportDocument::read({data, data + size}, "", error);
}

void drawPages(const std::shared_ptr<const ReportDocument>& document, InputFields& fields) {
    PlayRequest request{.output = {.kind = kPng}};
    request.place = [](std::int32_t x, std::int32_t y) { return PagePlace{kPercent, x, y}; };
    request.fillFields = [&](Job& job, const PlayedLabel& label) { fields.fill(job, label); };
    Player player(document, request);
    std::int32_t result = player.begin();
    for (std::int32_t page = std::min(document->pageCount(), kPages); page > 0 && !result; --page)
        result = player.playPage(page);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto document = read(data, size);
    if (!document || document->pageCount() < 1) return 0;
    InputFields fields(document);
    const std::u16string xml = controls::writeXmlFields(fields, kPages, false);
    InputFields given(document);
    const bool isWhole = controls::readXmlFields(xml, given).empty();
    if (isWhole && controls::writeXmlFields(given, kPages, false) != xml) std::abort();
    drawPages(document, given);
    return 0;
}

// Stored documents are taken apart first: of their scrambled bytes every change is damage.
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size,
                                               std::size_t room, unsigned) {
    if (const auto document = read(data, size); document && document->image().size() <= room) {
        size = document->image().size();
        std::memcpy(data, document->image().data(), size);
    }
    return LLVMFuzzerMutate(data, size, room);
}
