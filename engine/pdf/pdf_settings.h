// What a program can set of a PDF before it starts. Title, author and the like have no other
// source. Jobs and callers use the same numbers.
#pragma once

#include <algorithm>
#include <string_view>

namespace ox {

struct PdfSetting {
    enum : int {
        kOwnerPassword = 20,
        kUserPassword = 21,
        kAuthor = 22,
        kCreator = 23,
        kTitle = 24,
        kSubject = 25,
        kKeywords = 26,
        kProducer = 27,
        kTrapped = 28,

        kRevision = 41,  // of the encryption, 2 or 3
        kMayPrint = 42,  // 0 forbids, as the next ones
        kMayChange = 43,
        kMayCopy = 44,
        kMayAnnotate = 45,
        kBoldStrokes = 70,  // 1: bold texts are heavier
    };

    static constexpr bool isPassword(int setting) {
        return setting == kOwnerPassword || setting == kUserPassword;
    }
};

// Readers of PDF files agree on no other characters.
template <typename Char>
constexpr bool canBePassword(std::basic_string_view<Char> text) {
    constexpr std::size_t kLongest = 20;
    return text.size() <= kLongest && std::all_of(text.begin(), text.end(), [](Char character) {
               return character >= ' ' && character <= '~';
           });
}

}  // namespace ox
