// The calls of the C library by their names, for jobs that are written down as texts.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <tuple>
#include <type_traits>
#include <vector>

#include "include/oxrapi101.h"
#include "platform/codepage.h"
#include "platform/files.h"

namespace ox::test {

// Turns a call written as words into a real call of the C library and its outcome into a text.
// calls_ maps a name to a closure made by of(), which asks take() for one argument after another
// according to the types of the function's parameters. call() sets the words and clears the
// buffers, which the closure and take() then share, so an object handles one call at a time. The
// job is made and closed elsewhere.
class CLibrary {
  public:
    CLibrary(std::int32_t job, bool isUtf8) : job_(std::to_string(job)), isUtf8_(isUtf8) {}

    // The text that a call gives, else its result. words: its name and arguments without the job
    // and buffers. A picture is given by its path, which then stands for its size and bytes, too.
    std::string call(std::vector<std::string> words) {
        // Looked up before the job replaces the name in words[0]. An unknown name throws.
        const std::function<std::int32_t()>& function = calls_.at(words[0]);
        words[0] = job_;
        words_ = std::move(words);
        texts_.clear();
        wideTexts_.clear();
        bytes_.clear();
        answer_.clear();
        const std::int32_t result = function();
        // answer_ is empty only if the function has no char* parameter, since take() makes it 4000
        // bytes long. A call that succeeds but writes nothing therefore gives an empty text, not
        // its number.
        if (answer_.empty() || result < 0) return std::to_string(result);
        // c_str() ends the text at its first zero byte; the rest of the buffer is left out.
        return isUtf8_ ? answer_.c_str() : platform::utf8From932(answer_.c_str());
    }

  private:
    template <typename First, typename... Others>
    std::function<std::int32_t()> of(std::int32_t (*function)(First, Others...)) {
        return [=, this] {
            // A function whose first parameter is a number gets the job from word 0. For others,
            // reading starts at word 1 and the job is passed over.
            constexpr bool hasJob = std::is_same_v<First, std::int32_t>;
            next_ = hasJob ? 0 : 1;
            // The braces matter: they evaluate the take() calls from left to right, while the
            // order of arguments in parentheses is unspecified, and words would reach the wrong
            // parameters.
            const std::tuple<First, Others...> arguments{take<First>(), take<Others>()...};
            return std::apply(function, arguments);
        };
    }

    template <typename Type>
    Type take() {
        constexpr std::int32_t kRoom = 4000;
        if constexpr (std::is_same_v<Type, char*>) {
            answer_.assign(kRoom, '\0');
            return answer_.data();
        } else if constexpr (std::is_same_v<Type, std::int32_t>) {
            // A number missing at the end is the size of the buffer. For GetFieldString with the
            // words 2 and "name", the job, 2 and "name" are used up, so size becomes 4000, the
            // room that answer_ gets next.
            if (next_ == words_.size()) return kRoom;
            const std::string& word = words_[next_++];
            // A path in place of a number gives the length of that file. The bytes are a parameter
            // of their own and need the path as a further word.
            return word.starts_with("tests/") ? std::int32_t(platform::fileLength(word))
                                              : std::stoi(word);
        } else {
            // Unlike a number, a missing text or picture throws.
            const std::string& word = words_.at(next_++);
            if constexpr (std::is_same_v<Type, const char16_t*>)
                return wideTexts_.emplace_back(platform::utf16FromUtf8(word)).c_str();
            else if constexpr (std::is_same_v<Type, const char*>)
                return texts_.emplace_back(isUtf8_ ? word : platform::cp932FromUtf8(word)).c_str();
            else
                return bytes_.emplace_back(platform::readFile(word).value()).data();
        }
    }

    const std::string job_;
    const bool isUtf8_;
    std::vector<std::string> words_;
    std::size_t next_ = 0;
    // Deques, because adding to the end leaves the earlier elements where they are. In a growing
    // vector, short strings would move and pointers already taken for the same call would dangle.
    std::deque<std::string> texts_;
    std::deque<std::u16string> wideTexts_;
    std::deque<std::vector<std::uint8_t>> bytes_;
    std::string answer_;

    // In the order that their arguments have elsewhere.
    static std::int32_t drawImageData(std::int32_t job, std::int32_t sx, std::int32_t sy,
                                      std::int32_t ex, std::int32_t ey, std::int32_t dpi,
                                      std::int32_t mode, std::int32_t size, const void* data) {
        return oxDrawImageData(job, sx, sy, ex, ey, dpi, mode, data, size);
    }
    // The size and the buffer must stay last, so that the size can be left out of the words.
    static std::int32_t getFieldString(std::int32_t job, std::int32_t item, const char* name,
                                       std::int32_t size, char* text) {
        return oxGetFieldString(job, name, item, size, text);
    }

    // The closures hold the address of this object, so a copy of it would still work on the words
    // and buffers of the first. A new entry needs parameter types that take() can supply.
    const std::map<std::string, std::function<std::int32_t()>> calls_{
        {"DrawArc", of(oxDrawArc)},
        {"DrawBarcode", of(oxDrawBarcode)},
        {"DrawBox", of(oxDrawBox)},
        {"DrawEllipse", of(oxDrawEllipse)},
        {"DrawForm", of(oxDrawForm)},
        {"DrawGraph", of(oxDrawGraph)},
        {"DrawImage", of(oxDrawImage)},
        {"DrawImageData", of(drawImageData)},
        {"DrawLine", of(oxDrawLine)},
        {"DrawPolygon", of(oxDrawPolygon)},
        {"DrawSection", of(oxDrawSection)},
        {"DrawText", of(oxDrawText)},
        {"DrawTextW", of(oxDrawTextW)},
        {"EndDoc", of(oxEndDoc)},
        {"EndPage", of(oxEndPage)},
        {"GetFieldLong", of(oxGetFieldLong)},
        {"GetFieldPoint", of(oxGetFieldPoint)},
        {"GetFieldString", of(getFieldString)},
        {"GetFormString", of(oxGetFormString)},
        {"GetLong", of(oxGetLong)},
        {"GetPrinterDevMode", of(oxGetPrinterDevMode)},
        {"GetPrinterLong", of(oxGetPrinterLong)},
        {"GetPrinterString", of(oxGetPrinterString)},
        {"GetString", of(oxGetString)},
        {"SetFieldBarcode", of(oxSetFieldBarcode)},
        {"SetFieldGraph", of(oxSetFieldGraph)},
        {"SetFieldGrid", of(oxSetFieldGrid)},
        {"SetFieldGridW", of(oxSetFieldGridW)},
        {"SetFieldImage", of(oxSetFieldImage)},
        {"SetFieldImageData", of(oxSetFieldImageData)},
        {"SetFieldLong", of(oxSetFieldLong)},
        {"SetFieldText", of(oxSetFieldText)},
        {"SetFieldTextW", of(oxSetFieldTextW)},
        {"SetFont", of(oxSetFont)},
        {"SetForm", of(oxSetForm)},
        {"SetLong", of(oxSetLong)},
        {"SetPrinterLong", of(oxSetPrinterLong)},
        {"SetPrinterString", of(oxSetPrinterString)},
        {"SetSection", of(oxSetSection)},
        {"SetString", of(oxSetString)},
        {"StartDoc", of(oxStartDoc)},
    };
};

}  // namespace ox::test
