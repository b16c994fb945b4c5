/*
 * The exported calls that ask about an open job: its texts, its finished PDF, and the fields,
 * grids and labels of its form. Each finds the job by handle through withContext, lets an engine
 * query fill a text or number, and hands that over by one of three buffer rules: a size given by
 * the caller, a fixed room of 300 bytes, or a buffer trusted to be large enough. Some first offer
 * the call to callOfOwner and, when that returns a function, leave the whole answer to it.
 */
#include "engine/api/answer.h"
#include "engine/api/form_queries.h"
#include "engine/form/cut_text.h"
#include "engine/job/job_context.h"
#include "engine/job/page_cycle.h"
#include "engine/job/settings.h"
#include "include/oxrapi101.h"
#include "runtime/call.h"

using namespace ox;

namespace {

// Buffers of calls that take no size hold this much.
constexpr std::size_t kStringRoom = 300;

// ask(job, text) gives a code; its text then answers by the caller's size.
template <typename Ask>
std::int32_t answer(std::int32_t handle, std::int32_t size, char* buffer, Ask ask) {
    return withContext(handle, [&](OutputContext& job) -> std::int32_t {
        if (lacksBuffer(size, buffer)) return kNoMemory;
        std::string text;
        const std::int32_t result = ask(job, text);
        // answerFor puts the text into the form this job's caller expects, which can change its
        // length, so it must run before the size is compared. A code other than 0 from ask goes
        // back as it is, and the buffer stays untouched.
        return result ? result : copyAnswer(answerFor(job, std::move(text)), size, buffer);
    });
}

// The same for buffers that hold the answer whatever its length.
template <typename Ask>
std::int32_t answerWhole(std::int32_t handle, char* buffer, Ask ask) {
    return withContext(handle, [&](OutputContext& job) -> std::int32_t {
        if (!buffer) return kNoMemory;
        std::string text;
        const std::int32_t result = ask(job, text);
        // Unlike answer, this copies the text without answerFor, so it arrives in the form's own
        // encoding whatever string mode the job has.
        return result ? result : copyAnswer(text, INT32_MAX, buffer);
    });
}

// The job whose PDF is asked for; null for other questions and other jobs.
Job* pdfJob(OutputContext& context, std::int32_t key) {
    // Asking another kind of job for the PDF gives null, and the key then goes on to getString
    // like any other.
    const bool isAsked = key == kPdfDocument && context.outputKind == OutputKind::kPdf;
    return isAsked ? dynamic_cast<Job*>(&context) : nullptr;
}

std::int32_t copyPdf(Job& job, char* buffer) {
    const std::int32_t size = documentSize(job);
    if (size <= 0) return size;
    const std::int32_t result = copyDocument(job, buffer);
    // Returns the length as oxGetString does for texts, without the one byte more that
    // documentSize counts. The size is read before the copy, so it does not depend on what
    // copyDocument leaves behind.
    return result ? result : size - 1;
}

}  // namespace

OX_API std::int32_t oxGetString(std::int32_t handle, std::int32_t key, char* buffer) {
    if (const auto owners = callOfOwner(handle, __func__, oxGetString))
        return owners(handle, key, buffer);
    return withContext(handle, [&](OutputContext& job) -> std::int32_t {
        if (!buffer) return kNoMemory;
        // The PDF goes out whole, past the limit of 300 bytes that holds for texts, so the buffer
        // must have the room that the job's document size tells.
        if (Job* const pdf = pdfJob(job, key)) return copyPdf(*pdf, buffer);
        std::string text;
        if (const std::int32_t error = getString(job, key, text)) return error;
        text = answerFor(job, std::move(text));
        // Cut after the conversion, because the limit is in bytes of the final text. A text of 400
        // bytes becomes at most 299 and a zero, so copyAnswer always has room. The cut must know
        // the encoding to find where a character ends.
        const std::string_view fitting =
            usesUtf8(job) ? cutUtf8(text, kStringRoom - 1) : cutText(text, kStringRoom - 1);
        copyAnswer(fitting, kStringRoom, buffer);
        // Success is the number of bytes written, not 0 as in oxGetStringEx.
        return static_cast<std::int32_t>(fitting.size());
    });
}

OX_API std::int32_t oxGetStringEx(std::int32_t handle, std::int32_t key, std::int32_t size,
                                  char* buffer) {
    return withContext(handle, [&](OutputContext& job) -> std::int32_t {
        if (lacksBuffer(size, buffer)) return kNoMemory;
        if (Job* const pdf = pdfJob(job, key)) {
            const std::int32_t needed = documentSize(*pdf);
            // A buffer one byte short gets the needed size back and no part of the document.
            return needed < 0 || size < needed ? needed : copyDocument(*pdf, buffer);
        }
        std::string text;
        const std::int32_t error = getString(job, key, text);
        return error ? error : copyAnswer(answerFor(job, std::move(text)), size, buffer);
    });
}

OX_API std::int32_t oxGetLabelInfo(std::int32_t handle, std::int32_t* isLabels,
                                   std::int32_t* columns, std::int32_t* rows, std::int32_t* width,
                                   std::int32_t* height, std::int32_t* gapX, std::int32_t* gapY) {
    if (const auto owners = callOfOwner(handle, __func__, oxGetLabelInfo))
        return owners(handle, isLabels, columns, rows, width, height, gapX, gapY);
    return withContext(handle, [&](OutputContext& job) -> std::int32_t {
        const SectionHeader& section = job.form.section().header;
        const std::pair<std::int32_t*, std::int32_t> values[] = {
            {isLabels, section.labelMode}, {columns, section.labelsAcross},
            {rows, section.labelsDown},    {width, section.labelWidth},
            {height, section.labelHeight}, {gapX, section.labelGapX},
            {gapY, section.labelGapY}};
        // All seven places are checked before the first is written, so a null among them leaves
        // the others unchanged.
        for (const auto& [place, value] : values)
            if (!place) return kNoMemory;
        for (const auto& [place, value] : values) *place = value;
        return kOk;
    });
}

OX_API std::int32_t oxGetFieldString(std::int32_t handle, const char* name, std::int32_t item,
                                     std::int32_t size, char* buffer) {
    if (const auto owners = callOfOwner(handle, __func__, oxGetFieldString))
        return owners(handle, name, item, size, buffer);
    return answer(handle, size, buffer, [&](OutputContext& job, std::string& text) {
        return getFieldString(job.form, callerText(job, name), item, text);
    });
}

OX_API std::int32_t oxGetFieldLong(std::int32_t handle, const char* name, std::int32_t item) {
    return withContext(handle, [&](OutputContext& job) {
        return getFieldLong(job.form, callerText(job, name), item);
    });
}

OX_API std::int32_t oxGetGridColName(std::int32_t handle, const char* name, std::int32_t column,
                                     char* buffer) {
    if (const auto owners = callOfOwner(handle, __func__, oxGetGridColName))
        return owners(handle, name, column, buffer);
    return answerWhole(handle, buffer, [&](OutputContext& job, std::string& text) -> std::int32_t {
        constexpr std::size_t kLongestName = 30;
        const std::int32_t error = getGridColumnName(job.form, textOrEmpty(name), column, text);
        if (error) return error;
        // A name over 30 bytes is reported by its length, which answerWhole takes for a code and
        // so copies nothing: 31 bytes return 31, while 30 bytes return 0 and fill 31 with the
        // zero. Callers therefore need room for no more than 31.
        return text.size() > kLongestName ? static_cast<std::int32_t>(text.size()) : 0;
    });
}

OX_API std::int32_t oxGetFormString(std::int32_t handle, std::int32_t item, std::int32_t size,
                                    char* buffer) {
    return answer(handle, size, buffer, [&](OutputContext& job, std::string& text) -> std::int32_t {
        constexpr std::int32_t kQuery = 5;
        constexpr std::int32_t kFields = 6;
        // Other items are turned away before the form is searched.
        if (item != kQuery && item != kFields) return kBadArgument;
        text = item == kFields ? fieldDescriptions(job.form) : formQuery(job.form);
        return kOk;
    });
}

OX_API std::int32_t oxGetFieldLength(std::int32_t handle, std::int32_t* count) {
    return withContext(handle, [&](OutputContext& job) {
        std::int32_t fields = 0;
        // The return value is the room to allocate before oxGetFieldName, which takes no size
        // itself. The number of fields is extra, and count may be null.
        const std::int32_t room = fieldNamesRoom(job.form, fields);
        if (count) *count = fields;
        return room;
    });
}

OX_API std::int32_t oxGetFieldName(std::int32_t handle, char* buffer) {
    return answerWhole(handle, buffer, [&](OutputContext& job, std::string& text) -> std::int32_t {
        text = fieldNamesWithKinds(job.form);
        return kOk;
    });
}

OX_API std::int32_t oxGetFieldPoint(std::int32_t handle, const char* name, char* buffer) {
    return answerWhole(handle, buffer, [&](OutputContext& job, std::string& text) {
        return getFieldPlace(job.form, callerText(job, name), text);
    });
}

OX_API std::int32_t oxGetFieldPointEx(std::int32_t handle, const char* name, std::int32_t size,
                                      char* buffer) {
    return answer(handle, size, buffer, [&](OutputContext& job, std::string& text) {
        return getFieldPlace(job.form, callerText(job, name), text);
    });
}
