// The form of a runtime job: one page or section of a form file, placed on the job's page.
#pragma once

#include <cstdint>
#include <string_view>

namespace ox {

class FormModel;
class FormSource;
struct Job;

// In place of a page number: the section of a variable-length form by its key, at the current top.
constexpr std::int32_t kSectionByKey = -1234;

struct FormRequest {
    std::string_view path;     // looked for in the form folder first
    std::int32_t page = 1;     // from 1; below that the key decides
    std::string_view pageKey;  // code page 932
    std::int32_t zoom = 100;   // percent, 1 to 1000
    std::int32_t offsetX = 0;  // 0.01 mm
    std::int32_t offsetY = 0;
};

// Header, directory, fonts and the chosen page of a form, for whoever needs no job. The same codes.
std::int32_t readFormPage(FormSource&, const FormRequest&, FormModel&);

// A file that is no form, or a missing page key, leaves the job with the form that it had. When the
// page cannot be read it has none. kBadArgument, kCannotOpenFile,
// kFileTooShort, kNotAForm, kUnknownVersion, kNoMemory (a wrong check value), kNoSection,
// kNoPageKey.
std::int32_t setForm(Job&, const FormRequest&);

// The job has none from here on: what is drawn lies on the plain page, moved by the offsets.
// Results are those of takePaper.
std::int32_t leaveForm(Job&, std::int32_t zoom, std::int32_t offsetX, std::int32_t offsetY);

// Places the page as setForm does, also one without a form.
void placePage(Job&, std::int32_t zoom, std::int32_t offsetX, std::int32_t offsetY);

// Takes the named section of the current variable-length form when it still fits on the page; else
// kSectionDoesNotFit, and nothing has changed.
std::int32_t setSection(Job&, std::string_view name);

// Whether a section of a height in 0.1 mm has room below the current top.
bool sectionFits(const Job&, std::int32_t height);

}  // namespace ox
