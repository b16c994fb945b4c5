/*
 * Hands a text to the spool service and keeps the job number that comes back. Write() goes to
 * SpoolWriter, which checks the mark, cuts the text and sends its UTF-16 bytes, then reports the
 * outcome through the shared members. JobId() reads the number that an earlier Write() left.
 */
#include <algorithm>

#include "controls/members/members.h"
#include "engine/recording/spool_client.h"
#include "include/oxwlib.h"

namespace ox::controls {

namespace {

using namespace Qt::StringLiterals;

constexpr auto kWriteError = static_cast<std::int32_t>(0x800A03E8);
constexpr std::int32_t kDocumentTag = 21438;

// A byte-order mark, or its two bytes that somebody read as code page 932.
bool hasByteOrderMark(QStringView text) {
    constexpr QStringView kMarks[] = {u"\uFEFF", u"\uFFFE", u"\uF8F2\uF8F3", u"\uF8F3\uF8F2"};
    return std::any_of(std::begin(kMarks), std::end(kMarks),
                       [&](QStringView mark) { return text.startsWith(mark); });
}

}  // namespace

struct SpoolWriter {
    explicit SpoolWriter(OxwlibCtl& control)
        : members(control, OxwlibCtl::staticMetaObject, u"Oxwlib.OxwlibCtl.1"_s, {}) {}

    // A text without a mark and a result of 0 leave the job number as it was. Any other result is
    // kept, even where no service took the text and the call fails.
    std::int32_t write(QStringView text) {
        if (!hasByteOrderMark(text)) return fail();
        if (const qsizetype end = text.indexOf(u'\0'); end >= 0) text.truncate(end);
        bool isServed = false;
        // The length is in bytes: 10 characters of UTF-16 give 20.
        const ByteView bytes{reinterpret_cast<const std::uint8_t*>(text.utf16()),
                             static_cast<std::size_t>(text.size()) * sizeof(char16_t)};
        const std::int32_t result = sendToSpoolService(bytes, kDocumentTag, &isServed);
        if (result == 0) return fail();
        jobId = result;
        return isServed ? members.done() : fail();
    }

    std::int32_t fail() { return members.fail(kWriteError, u"Write Error"_s); }

    Members members;
    std::int32_t jobId = 0;
};

}  // namespace ox::controls

OX_CONTROL_HELPERS(OxwlibCtl, d->members)

OxwlibCtl::OxwlibCtl(QObject* parent)
    : QObject(parent), d(std::make_unique<ox::controls::SpoolWriter>(*this)) {}

OxwlibCtl::~OxwlibCtl() = default;

int OxwlibCtl::Write(const QString& Data) {
    return d->write(Data);
}

int OxwlibCtl::JobId() {
    if (designMode()) return d->members.done(ox::controls::kNothingDone), 0;
    return d->jobId;
}
