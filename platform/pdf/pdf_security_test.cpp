/*
 * Checks the digest and the cipher against published values, and the permissions as they come out
 * in the dictionary. The first two matter by themselves: an error there would still give a
 * document, but one that other readers could not open.
 */
#include "platform/pdf/pdf_security.h"

#include <gtest/gtest.h>

#include "platform/pdf/put.h"
#include "platform/pdf/rc4.h"

namespace platform::inline oxlayer {
namespace {

TEST(Md5, GivesThePublishedDigests) {
    struct Case {
        std::string text;
        const char* digest;
    };
    for (const auto& [text, digest] :
         {Case{"", "D41D8CD98F00B204E9800998ECF8427E"},
          {"abc", "900150983CD24FB0D6963F7D28E17F72"},
          {"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789",
           "D174AB98D277D9F5A5611C2C9F419D9F"},
          {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
           "57EDF4A22BE3C955AC49DA2E2107B67A"}}) {
        Md5 whole;
        whole.update(text);
        const Md5Digest atOnce = whole.finish();
        EXPECT_EQ(hexDigits(bytesOf(atOnce)), digest);

        // Pieces of seven bytes do not divide the 64-byte blocks of MD5, so the 80 digits test a
        // piece that lies across two blocks. The empty text gets no update at all.
        Md5 pieces;
        for (std::size_t at = 0; at < text.size(); at += 7)
            pieces.update(std::string_view(text).substr(at, 7));
        EXPECT_EQ(pieces.finish(), atOnce);
    }
}

TEST(Rc4, GivesThePublishedKeyStreams) {
    // The cipher combines its stream with the data by exclusive or, so zeros come out as the
    // stream itself.
    std::string stream(16, '\0');
    rc4("\x01\x02\x03\x04\x05", stream);
    EXPECT_EQ(hexDigits(stream), "B2396305F03DC027CCC3524A0A1118A8");
    stream.assign(16, '\0');
    rc4("\x01\x02\x03\x04\x05\x06\x07\x08\x09\x0A\x0B\x0C\x0D\x0E\x0F\x10", stream);
    EXPECT_EQ(hexDigits(stream), "9AC7CC9A609D1EF7B2932899CDE41B97");
}

TEST(PdfSecurity, PermissionsAreBitsOfOneNumber) {
    const auto permissions = [](std::array<bool, 4> permitted) {
        const std::string text = PdfSecurity({"owner", "", 3, permitted}, "id").dictionary();
        // Three characters are enough to tell the numbers apart. The shortest, -4, brings the line
        // break behind it along.
        return text.substr(text.find("/P ") + 3, 3);
    };
    EXPECT_EQ(permissions({true, true, true, true}), "-4\n");
    EXPECT_EQ(permissions({false, false, false, false}), "-64");
    EXPECT_EQ(permissions({true, false, false, false}), "-60");
}

}  // namespace
}  // namespace platform::inline oxlayer
