#include "designer/reports/text_lines.h"

#include <QStringDecoder>
#include <algorithm>

#include "designer/document/text_bytes.h"
#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/system_error.h"
#include "platform/types.h"

namespace designer {
namespace {

constexpr std::string_view kMark = "\xEF\xBB\xBF";  // of UTF-8

}  // namespace

bool TextLines::open(const QString& path) {
    auto content = platform::readFile(path.toStdString());
    if (!content) return false;
    content_ = *std::move(content);
    rest_ = {reinterpret_cast<const char*>(content_.data()), content_.size()};
    if (rest_.starts_with("\xFF\xFE") || rest_.starts_with("\xFE\xFF")) {
        const QString text = QStringDecoder(QStringDecoder::Utf16)(QByteArrayView(content_));
        const QByteArray bytes = text.toUtf8();
        content_.assign(bytes.begin(), bytes.end());
        rest_ = {reinterpret_cast<const char*>(content_.data()), content_.size()};
        utf8_ = true;
    } else if (utf8_ = rest_.starts_with(kMark); utf8_)
        rest_.remove_prefix(kMark.size());
    else
        utf8_ = looksLikeUtf8(rest_);
    lineEnd_ = rest_.find('\r') == rest_.npos ? '\n' : '\r';
    return true;
}

bool TextLines::next(QString& line) {
    if (rest_.empty()) return false;
    // Neither byte is ever the second of a character.
    const std::size_t end = std::min(rest_.find(lineEnd_), rest_.size());
    const std::string_view text = rest_.substr(0, end);
    line = utf8_ ? QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()))
                 : QString::fromStdU16String(platform::utf16From932(text));
    rest_.remove_prefix(std::min(end + 1, rest_.size()));
    if (lineEnd_ == '\r' && rest_.starts_with('\n')) rest_.remove_prefix(1);
    return true;
}

TextWrite writeTextLines(const QString& path, const QStringList& lines) {
    const std::string name = path.toStdString();
    if (platform::isReadOnly(name)) return TextWrite::kFailed;
    platform::FileReplacer file(platform::resolvePath(name));
    if (!file) return TextWrite::kNoWorkFile;
    const bool utf8 = !std::all_of(lines.begin(), lines.end(), fitsCodePage);
    if (utf8) file.write(kMark.data(), kMark.size());
    for (const QString& line : lines) {
        const QByteArray bytes = (utf8 ? line.toUtf8() : toBytes(line)) + "\r\n";
        if (!file.write(bytes.constData(), static_cast<std::size_t>(bytes.size()))) break;
    }
    if (file.commit()) return TextWrite::kDone;
    return platform::GetLastError() == platform::kDiskFull ? TextWrite::kDiskFull
                                                           : TextWrite::kFailed;
}

}  // namespace designer
