/*
 * Turns the text arguments of a call into the bytes to be stored. Byte texts are checked and
 * copied by the first givenText(), to which the second one hands them on; for UTF-16 it takes the
 * wide text or, without one, what plainText() makes of the rich text. RichTextReader does that in
 * one pass with a stack of groups, gathering code page bytes until something else comes and
 * converting them together. A length that does not fit gives no value, while a null pointer that
 * is needed throws.
 */
#include "designer-engine/text_argument.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <stdexcept>
#include <utility>
#include <vector>

#include "designer-engine/new_object.h"
#include "platform/codepage.h"

namespace ox {
namespace {

// Groups that hold no text of the document.
constexpr std::array<std::string_view, 12> kSkippedGroups = {
    "fonttbl", "colortbl", "stylesheet", "info",    "pict",      "object",
    "header",  "footer",   "footnote",   "filetbl", "listtable", "revtbl"};

constexpr std::pair<std::string_view, std::u16string_view> kWords[] = {
    {"tab", u"\t"},           {"emdash", u"\u2014"},   {"endash", u"\u2013"},
    {"bullet", u"\u2022"},    {"lquote", u"\u2018"},   {"rquote", u"\u2019"},
    {"ldblquote", u"\u201C"}, {"rdblquote", u"\u201D"}};

// Good for one read(), which moves the result out. The text is viewed, not copied, and has to
// outlive the reader.
class RichTextReader {
  public:
    explicit RichTextReader(std::string_view text) : text_(text) {}

    std::u16string read() {
        while (at_ < text_.size()) {
            const char c = text_[at_++];
            // The copy hands the outer group's state down, and the closing brace brings the old
            // state back. So "{\fonttbl{\f0 Arial;}}x" gives "x".
            if (c == '{')
                groups_.push_back(groups_.back());
            else if (c == '}') {
                // The outermost group stays even with too many closing braces, since the other
                // methods use back() unchecked.
                if (groups_.size() > 1) groups_.pop_back();
            } else if (c == '\\')
                readControl();
            else if (c != '\r' && c != '\n')
                addByte(c);
        }
        // Has to come before the test of endsInMark_, which text still waiting in bytes_ would
        // clear. Just one mark goes: "a\par\par" gives "a\r\n".
        flushBytes();
        if (endsInMark_) plain_.erase(plain_.size() - 2);
        return std::move(plain_);
    }

  private:
    struct Group {
        bool skipped = false;
        std::int32_t substitutes = 1;  // characters behind a \u for readers without Unicode
    };

    void readControl() {
        if (at_ >= text_.size()) return;
        const char c = text_[at_];
        if (std::isalpha(static_cast<unsigned char>(c))) return readWord();
        ++at_;
        if (c == '\'') {
            const std::string hex(text_.substr(at_, 2));
            // Near the end of the text hex may be shorter than two; going by its size keeps at_
            // within the text.
            at_ += hex.size();
            addByte(static_cast<char>(std::strtol(hex.c_str(), nullptr, 16)));
        } else if (c == '*') {
            groups_.back().skipped = true;
        } else if (c == '~') {
            add(u" ");
        } else if (c == '\\' || c == '{' || c == '}') {
            addByte(c);
        } else if (c == '\r' || c == '\n') {
            addMark();
        }
    }

    void readWord() {
        std::size_t end = at_;
        while (end < text_.size() && std::isalpha(static_cast<unsigned char>(text_[end]))) ++end;
        const std::string_view word = text_.substr(at_, end - at_);
        at_ = end;
        if (end < text_.size() && text_[end] == '-') ++end;
        while (end < text_.size() && std::isdigit(static_cast<unsigned char>(text_[end]))) ++end;
        const std::string digits(text_.substr(at_, end - at_));
        const long number = std::strtol(digits.c_str(), nullptr, 10);
        at_ = end;
        // One space ends the word and belongs to it; a second one is text.
        if (at_ < text_.size() && text_[at_] == ' ') ++at_;

        if (word == "u" && !digits.empty()) {
            add(std::u16string(1, static_cast<char16_t>(number)));
            substitutesLeft_ = groups_.back().substitutes;
        } else if (word == "uc") {
            groups_.back().substitutes = static_cast<std::int32_t>(number);
        } else if (word == "bin") {
            // Raw data may hold braces and backslashes, so it is stepped over unread, at most to
            // the end of the text.
            at_ += std::min<std::size_t>(number > 0 ? number : 0, text_.size() - at_);
        } else if (word == "par" || word == "line") {
            addMark();
        } else {
            for (std::string_view name : kSkippedGroups)
                if (word == name) groups_.back().skipped = true;
            for (const auto& [name, meaning] : kWords)
                if (word == name) add(meaning);
        }
    }

    void add(std::u16string_view text) {
        // Waiting bytes stand before the new text, and may come from outside a skipped group, so
        // they are flushed first in either case.
        flushBytes();
        substitutesLeft_ = 0;
        if (groups_.back().skipped) return;
        plain_ += text;
        endsInMark_ = false;
    }

    void addMark() {
        add(u"\r\n");
        if (!groups_.back().skipped) endsInMark_ = true;
    }

    void addByte(char c) {
        if (substitutesLeft_ > 0) {
            --substitutesLeft_;
            return;
        }
        if (!groups_.back().skipped) bytes_ += c;
    }

    // Both bytes of a character may come in one piece each.
    void flushBytes() {
        // Returning here also keeps endsInMark_ as it is when no text followed the mark.
        if (bytes_.empty()) return;
        plain_ += platform::utf16From932(bytes_);
        bytes_.clear();
        endsInMark_ = false;
    }

    std::string_view text_;
    std::size_t at_ = 0;
    std::vector<Group> groups_ = std::vector<Group>(1);
    std::int32_t substitutesLeft_ = 0;
    std::string bytes_;
    std::u16string plain_;
    bool endsInMark_ = false;
};

void require(const void* argument) {
    if (!argument) throw std::invalid_argument("no text");
}

}  // namespace

std::optional<std::string> givenText(const char* text, std::int32_t length) {
    // The length is looked at before the pointer, so null with a length that does not fit gives no
    // value and does not throw.
    if (length < 1 || std::size_t(length) > kMaxTextLength) return std::nullopt;
    require(text);
    std::string given(text, strnlen(text, length));
    // A string that ends early is filled up with zeros: "abc" with length 5 becomes five bytes.
    given.resize(length);
    return given;
}

std::optional<std::string> givenText(TextInfo& info, const char* text, std::int32_t wideLength,
                                     const bly_char16* wideText) {
    if (info.textLen < 1) return std::nullopt;
    if (info.unicode != 1) return givenText(text, info.textLen);
    if (wideLength > static_cast<std::int32_t>(kMaxTextLength / 2)) return std::nullopt;
    wideLength > 0 ? require(wideText) : require(text);
    const std::u16string wide =
        wideLength > 0 ? std::u16string(wideText, std::size_t(wideLength)) : plainText(text);
    const std::size_t bytes = wide.size() * 2;
    // Rich text may turn out empty or too long once it is read. info.textLen is left alone until
    // the text is accepted; three units then make it 6.
    if (bytes == 0 || bytes > kMaxTextLength) return std::nullopt;
    info.textLen = static_cast<std::int32_t>(bytes);
    return std::string(reinterpret_cast<const char*>(wide.data()), bytes);
}

std::u16string plainText(std::string_view richText) {
    return RichTextReader(richText).read();
}

}  // namespace ox
