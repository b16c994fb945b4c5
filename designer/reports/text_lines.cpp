/*
 * Reads a text file into bytes that can be split at ASCII characters, and writes them back in an
 * encoding that read() will recognise again. FileText::read() settles the encoding, on which
 * decoded(), encoded() and write() then depend; UTF-16 is held as UTF-8 in between. TextLines
 * steps through such content with takeLine(). To store new text, makeRoomFor() must come before
 * encoded(), as it may change the encoding that encoded() uses.
 */
#include "designer/reports/text_lines.h"

#include <QStringDecoder>
#include <QStringEncoder>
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

bool FileText::read(const QString& path) {
    const auto content = platform::readFile(path.toStdString());
    if (!content) return false;
    bytes_.assign(content->begin(), content->end());
    encoding_ = Encoding::kCodePage;
    isMarked_ = true;
    if (bytes_.starts_with("\xFF\xFE") || bytes_.starts_with("\xFE\xFF")) {
        // FF FE means that the low byte comes first. The order is kept for write(), since bytes_
        // holds UTF-8 from here on.
        encoding_ = bytes_.starts_with('\xFF') ? Encoding::kUtf16 : Encoding::kUtf16Swapped;
        const QString text = QStringDecoder(QStringDecoder::Utf16)(QByteArrayView(bytes_));
        bytes_ = text.toStdString();
    } else if (bytes_.starts_with(kMark)) {
        encoding_ = Encoding::kUtf8;
        bytes_.erase(0, kMark.size());
    } else {
        isMarked_ = false;
        if (looksLikeUtf8(bytes_)) encoding_ = Encoding::kUtf8;
    }
    return true;
}

QString FileText::decoded(std::string_view bytes) const {
    return encoding_ == Encoding::kCodePage
               ? QString::fromStdU16String(platform::utf16From932(bytes))
               : QString::fromUtf8(bytes.data(), static_cast<qsizetype>(bytes.size()));
}

QByteArray FileText::encoded(const QString& text) const {
    return encoding_ == Encoding::kCodePage ? toBytes(text) : text.toUtf8();
}

void FileText::makeRoomFor(const QString& text) {
    // "¥" would come back as a backslash.
    const bool isKept = std::all_of(text.begin(), text.end(), [](QChar unit) {
        // A unit passes if it is ASCII or if its code is 80 (hex) or more. A single one that fails
        // moves the whole text to UTF-8.
        return unit < u'\x80' || platform::code932FromChar(unit.unicode()) >= 0x80;
    });
    if (encoding_ != Encoding::kCodePage || isKept) return;
    // Must run while encoding_ still names the code page, because decoded() goes by it.
    bytes_ = decoded(bytes_).toStdString();
    encoding_ = Encoding::kUtf8;
    isMarked_ = true;
}

TextWrite FileText::write(const QString& path) const {
    const std::string name = path.toStdString();
    if (platform::isReadOnly(name)) return TextWrite::kFailed;
    platform::FileReplacer file(platform::resolvePath(name));
    if (!file) return TextWrite::kNoWorkFile;
    const auto write = [&file](const auto& bytes) {
        file.write(bytes.data(), static_cast<std::size_t>(bytes.size()));
    };
    const bool isUtf8 = encoding_ == Encoding::kUtf8;
    if (encoding_ == Encoding::kUtf16 || encoding_ == Encoding::kUtf16Swapped) {
        QStringEncoder encoder(
            encoding_ == Encoding::kUtf16 ? QStringConverter::Utf16LE : QStringConverter::Utf16BE,
            QStringConverter::Flag::WriteBom);
        write(QByteArray(encoder(decoded(bytes_))));
    } else if (isMarked_ || looksLikeUtf8(bytes_) != isUtf8) {
        // Without the mark it might be taken for the other one.
        const bool isPlain = std::all_of(bytes_.begin(), bytes_.end(), [](char byte) {
            return static_cast<signed char>(byte) >= 0;
        });
        // Pure ASCII reads the same either way and needs no mark. A text in the code page whose
        // bytes pass for UTF-8 is written as marked UTF-8 instead.
        if (isMarked_ || !isPlain) write(kMark);
        write(isUtf8 ? bytes_ : decoded(bytes_).toStdString());
    } else {
        write(bytes_);
    }
    if (file.commit()) return TextWrite::kDone;
    // Asked for right after commit(), before another call can replace the error.
    return platform::GetLastError() == platform::kDiskFull ? TextWrite::kDiskFull
                                                           : TextWrite::kFailed;
}

char lineEndOf(std::string_view bytes) {
    return bytes.find('\r') == bytes.npos ? '\n' : '\r';
}

std::string_view takeLine(std::string_view& rest, char lineEnd) {
    // For a last line without an end find() gives npos: substr() then takes all of it, and min()
    // below keeps remove_prefix() within rest.
    const std::string_view line = rest.substr(0, rest.find(lineEnd));
    rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    // With CR, "a\r\nb" gives "a" and leaves "b". An LF without a CR before it stays inside its
    // line.
    if (lineEnd == '\r' && rest.starts_with('\n')) rest.remove_prefix(1);
    return line;
}

bool TextLines::open(const QString& path) {
    if (!text_.read(path)) return false;
    // A view into text_, which must not change while lines are taken.
    rest_ = text_.bytes();
    lineEnd_ = lineEndOf(rest_);
    return true;
}

bool TextLines::next(QString& line) {
    // An end of line at the very end starts no further line: "a\r\n" gives one. An empty line in
    // between is given as an empty string.
    if (rest_.empty()) return false;
    line = text_.decoded(takeLine(rest_, lineEnd_));
    return true;
}

TextWrite writeTextLines(const QString& path, const QStringList& lines) {
    const QString content = lines.isEmpty() ? QString() : lines.join("\r\n") + "\r\n";
    FileText text;
    text.makeRoomFor(content);
    text.setBytes(text.encoded(content).toStdString());
    return text.write(path);
}

}  // namespace designer
