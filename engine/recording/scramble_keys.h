// The fixed data of the scramblers, for every program that writes or reads report documents, spool
// messages, record files and the built-in textures. A change makes all stored documents unreadable.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace ox {

inline constexpr std::string_view kDocumentKey = "dDSEbuTaQ1MZRP";
inline constexpr std::string_view kRecordFileKey = "dKMlgp3v0FV82ZSv";
// Stands behind the password that a user gives a document.
inline constexpr std::string_view kPasswordSuffix = "6ErTNEUBxysO1";
// Fills the key text of a record file up to 20 characters, each by its place.
inline constexpr std::string_view kKeyTextFiller = "FYFJKODPYTCAIVKJPHJS";

inline constexpr std::array<std::int8_t, 50> kShortScrambleTable = {
    13,   120, -18, -38, 109,  -52, 54,  -74,  -71, -59,  67,  -85,  104, 66,   111, 33,  -39,
    -116, -39, 93,  108, -119, -41, 57,  -103, -59, -78,  -67, -120, 11,  -27,  42,  -84, 33,
    -115, 82,  123, 88,  29,   5,   -45, -116, 93,  -110, 4,   -11,  102, -110, 122, 54};

// No value below 0: the printable scramblers take remainders of sums with these.
inline constexpr std::array<std::int8_t, 70> kLongScrambleTable = {
    43,  70, 64, 58,  110, 25,  1,   35, 35, 88, 103, 120, 22,  74,  23, 15,  89, 66,
    104, 82, 23, 103, 60,  17,  89,  73, 90, 88, 43,  90,  123, 65,  18, 114, 0,  95,
    80,  5,  41, 72,  30,  109, 92,  78, 24, 26, 93,  110, 31,  98,  13, 96,  50, 98,
    95,  32, 54, 57,  15,  46,  100, 37, 53, 84, 93,  118, 55,  124, 47, 53};

}  // namespace ox
