/*
 * Reads and writes texts whose parts are separated by TABs. A TokenReader moves one part further
 * with each read, so the calls must come in the order of the parts, and one number out of range
 * stays noted for the rest of the reading. A TokenWriter appends parts, each with a TAB behind it,
 * while replaceTokens exchanges a run of parts in a finished text.
 */
#include "designer/document/info_tokens.h"

#include <QLocale>
#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <string>

#include "designer/document/text_bytes.h"

namespace designer {

namespace {

double realOf(std::string_view token, bool& outOfRange) {
    token.remove_prefix(std::min(token.find_first_not_of(' '), token.size()));
    // from_chars takes no plus sign.
    if (token.starts_with('+')) token.remove_prefix(1);
    const std::size_t digit = token.find_first_not_of("+-.");
    if (digit == std::string_view::npos || token[digit] < '0' || token[digit] > '9')
        return 0;  // "inf" and "nan" are no numbers here
    double value = 0;
    const auto [end, error] = std::from_chars(token.data(), token.data() + token.size(), value);
    if (error == std::errc::result_out_of_range) {
        outOfRange = true;
        return token.starts_with('-') ? std::numeric_limits<double>::lowest()
                                      : std::numeric_limits<double>::max();
    }
    return value;
}

}  // namespace

int tokenNumber(std::string_view token, bool& outOfRange) {
    using Limits = std::numeric_limits<int>;
    // Halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4. The range is checked before
    // the cast, since casting a double that does not fit an int is undefined.
    const double value = std::nearbyint(realOf(token, outOfRange));
    if (value >= Limits::min() && value <= Limits::max()) return static_cast<int>(value);
    outOfRange = true;
    return value < 0 ? Limits::min() : Limits::max();
}

QByteArray tokenBytes(const QString& text) {
    QString clean = text;
    clean.replace(u'\t', u' ').replace(QChar(0), u' ');
    return toBytes(clean);
}

// Going through constData() ends the text at its first zero byte.
TokenReader::TokenReader(const QByteArray& text) : tokens_(std::string(text.constData())) {}

QString TokenReader::text() {
    return fromBytes(tokens_[at_++]);
}

double TokenReader::real() {
    return realOf(tokens_[at_++], outOfRange_);
}

int TokenReader::number() {
    return tokenNumber(tokens_[at_++], outOfRange_);
}

int TokenReader::count(int least) {
    // Taken before number() moves on, so the part with the count is included: with "5000", "a",
    // "b" left, count(1) gives 3.
    const auto left = static_cast<std::int64_t>(tokens_.size()) - at_;
    return std::clamp<int>(number(), 0, std::max<int>(least, static_cast<int>(left)));
}

TokenWriter& TokenWriter::add(int number) {
    return add(QByteArray::number(number));
}

TokenWriter& TokenWriter::add(double number) {
    return add(QByteArray::number(number, 'f', QLocale::FloatingPointShortest));
}

TokenWriter& TokenWriter::add(const QByteArray& bytes) {
    (text_ += bytes) += '\t';
    return *this;
}

TokenWriter& TokenWriter::add(const QString& text) {
    return add(tokenBytes(text));
}

QByteArray replaceTokens(const QByteArray& text, std::int64_t first, std::int64_t count,
                         const QByteArray& with) {
    const ox::TokenList tokens(text.toStdString());
    QByteArray result;
    const auto copy = [&](std::int64_t from, std::int64_t to) {
        for (; from < to; ++from)
            result.append(tokens[from].data(), static_cast<qsizetype>(tokens[from].size())) += '\t';
    };
    // Replacing one part from number 1 on in "a", "b", "c" by "x" gives "a", "x", "c". Each piece
    // brings its own TAB, so the last one is cut off at the end.
    copy(0, first);
    (result += with) += '\t';
    copy(first + count, static_cast<std::int64_t>(tokens.size()));
    return result.chopped(1);
}

}  // namespace designer
