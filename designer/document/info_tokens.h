// The parts of the TAB-separated texts of fields and their like, one after the other. For the files
// that read and write such texts.
#pragma once

#include <QByteArray>
#include <QString>
#include <cstdint>
#include <string_view>

#include "engine/form/token_list.h"

namespace designer {

// The number at the beginning of a part, rounded half to even; 0 without one. Beyond 32 bits: the
// nearest that fits, and `outOfRange` becomes true.
int tokenNumber(std::string_view token, bool& outOfRange);
// A TAB or a zero would shift all parts behind it: they become blanks.
QByteArray tokenBytes(const QString& text);

class TokenReader {
  public:
    explicit TokenReader(const QByteArray& text);

    // The next part; empty behind the end.
    QString text();
    int number();  // as tokenNumber
    double real();
    bool outOfRange() const { return outOfRange_; }

    std::string_view peek() const { return tokens_[at_]; }
    // How many parts a list may still have, whatever number a damaged text gives for it.
    int count(int least);

  private:
    ox::TokenList tokens_;
    std::int64_t at_ = 0;
    bool outOfRange_ = false;
};

class TokenWriter {
  public:
    TokenWriter& add(int number);
    TokenWriter& add(double number);  // all its digits, never an exponent
    TokenWriter& add(const QByteArray& bytes);
    TokenWriter& add(const QString& text);  // as tokenBytes

    const QByteArray& text() const { return text_; }  // each part is followed by a TAB
    QByteArray withoutLastTab() const { return text_.chopped(1); }

  private:
    QByteArray text_;
};

// `with`, which may be several parts, takes the place of `count` parts from number `first` on.
QByteArray replaceTokens(const QByteArray& text, std::int64_t first, std::int64_t count,
                         const QByteArray& with);

}  // namespace designer
