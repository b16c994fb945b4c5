// What belongs to a job that records its calls in place of drawing.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace ox {

class Recorder;

struct ReportOutput {
    std::shared_ptr<Recorder> recorder;  // shared for its incomplete type only; null on other jobs
    std::array<std::string, 5> keys;     // settings 11 to 15, also of gathered metafiles
    std::vector<std::uint8_t> document;  // finished
    // Settings 16 to 18, for record files.
    std::string recordName;
    std::string recordKey;
    std::string recordAccess;
};

}  // namespace ox
