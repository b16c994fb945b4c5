// The life of a runtime job. Creation finds its devices and prepares its output, closing writes
// what is still pending. In between a job gets a form (job_form.h) and runs documents
// (page_cycle.h).
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/types.h"

namespace ox {

constexpr std::int32_t kDesktopDc = -1;  // in place of a window's device context

struct JobRequest {
    std::int32_t kind = 0;  // an OutputKind
    platform::HWND window = 0;
    platform::HDC printerDc = 0;
    platform::HDC windowDc = 0;
    std::int32_t width = 0;  // of the paper, 0.01 mm
    std::int32_t height = 0;
    std::string_view outputPath = {};
    bool opensPagesOnPuts = true;  // settings and forms do, where no page is open
};

// A handle, or kFailed with the reason in the last open error. A job of kind 5 or 7 records its
// calls once it has a recorder, see createAnyJob.
std::int32_t createJob(const JobRequest& request);
// A job without output, for questions about forms: kinds 1 and 2.
std::int32_t openQueryJob(const JobRequest& request);

// kBadHandle; or the job is gone and the result tells whether its output was written: kOk,
// kCannotWriteFile, kEmptyPdf (also when nobody took the bytes of a job without output path).
std::int32_t closeJob(std::int32_t handle);

}  // namespace ox
