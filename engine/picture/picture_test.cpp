/*
 * Checks the decoders, the taking of JPEG data and fitPicture against sample files that share one
 * known pattern, so that expected can compute a pixel's colour from its place. Decoded pictures
 * are drawn into a memory bitmap and read back, which tests header, colour table and row order
 * along with the bits. Damage is made from the same samples by cutting them, changing bytes or
 * forging sizes. The path of the samples is relative, so the working directory matters.
 */
#include "engine/picture/picture.h"

#include <gtest/gtest.h>
#include <libdeflate.h>
#include <png.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <filesystem>
#include <random>
#include <thread>

#include "engine/output/memory_dc.h"
#include "platform/files.h"

namespace ox {
namespace {

using Bytes = std::vector<std::uint8_t>;
using platform::COLORREF;

// A width that is no multiple of 4 or 8 makes rows need padding: 23 pixels fill 3 of 4 bytes at 1
// bit and 69 of 72 at 24 bits.
constexpr std::int32_t kWidth = 23;
constexpr std::int32_t kHeight = 17;

struct File {
    std::string name;
    Bytes content;

    bool is(std::string_view part) const { return name.find(part) != std::string::npos; }
    // The name chooses the decoder, not the content, so a file with a damaged start still reaches
    // the decoder under test. Names without the first three endings go to decodeTiff.
    DecodeResult decode(Picture& picture) const {
        const auto decoder = is(".bmp")   ? decodeBmp
                             : is(".jpg") ? decodeJpeg
                             : is(".png") ? decodePng
                                          : decodeTiff;
        return decoder(content, picture);
    }
};

// What make.py in the folder has made.
const std::vector<File>& files() {
    // Read once and kept, so references to the files stay valid; the language guards this
    // initialization when several threads arrive together.
    static const std::vector<File> all = [] {
        std::vector<File> found;
        for (const auto& entry : std::filesystem::directory_iterator("tests/data/pictures"))
            if (entry.path().extension() != ".py")
                found.push_back(
                    {entry.path().filename(), *platform::readFile(entry.path().native())});
        return found;
    }();
    return all;
}

const File& file(std::string_view name) {
    return *std::ranges::find(files(), name, &File::name);
}

COLORREF expected(const File& file, std::int32_t x, std::int32_t y) {
    // Cells are 3 pixels wide and 4 high, numbered by column plus row. At x = 7, y = 9 the number
    // is 2 + 2 = 4: black in a cells or greys file, red in a coloured one. The top left cell is 0
    // and black in each kind.
    const int cell = x / 3 + y / 4;
    if (file.is("cells")) return cell % 2 ? 0xFFFFFF : 0;
    if (file.is("greys")) return static_cast<COLORREF>(cell % 4 * 0x555555);
    return platform::RGB(cell & 4 ? 255 : 0, cell & 2 ? 255 : 0, cell & 1 ? 255 : 0);
}

// Gives the pixels row by row from the top, x, y at y * width + x. The picture must have rows;
// JPEG data alone is not drawn here.
std::vector<COLORREF> pixels(const Picture& picture) {
    const auto [width, height] = picture.size();
    const MemoryDc memory(platform::CreateCompatibleDC(0),
                          platform::CreateBitmap(width, height, 1, 32, nullptr));
    platform::StretchDIBits(memory.dc(), 0, 0, width, height, 0, 0, width, height,
                            picture.bits().data(), picture.info(), platform::DIB_RGB_COLORS,
                            platform::SRCCOPY);
    std::vector<COLORREF> result;
    for (std::int32_t y = 0; y < height; ++y)
        for (std::int32_t x = 0; x < width; ++x)
            result.push_back(platform::GetPixel(memory.dc(), x, y));
    return result;
}

bool isNear(COLORREF a, COLORREF b, int distance) {
    // Compared by channel, because in the packed value a step of blue weighs 65,536 times as much
    // as one of red.
    const auto near = [=](int one, int other) { return std::abs(one - other) <= distance; };
    return near(platform::GetRValue(a), platform::GetRValue(b)) &&
           near(platform::GetGValue(a), platform::GetGValue(b)) &&
           near(platform::GetBValue(a), platform::GetBValue(b));
}

TEST(PictureFile, ShowsItsPixels) {
    // Without this a folder with no samples would pass, as the loop would have nothing to check.
    ASSERT_GT(files().size(), 30U);
    for (const File& file : files()) {
        SCOPED_TRACE(file.name);
        Picture picture;
        const bool refused = file.is("cmyk") || file.is("48") || file.is("tiles");
        ASSERT_EQ(file.decode(picture) == DecodeResult::kOk, !refused);
        // Transparent places show as white paper, so the pattern does not hold for them.
        if (refused || file.is("transparent")) continue;
        ASSERT_EQ(picture.size().width, kWidth);
        ASSERT_EQ(picture.size().height, kHeight);
        const std::vector<COLORREF> shown = pixels(picture);
        for (std::int32_t y = 0; y < kHeight; ++y)
            for (std::int32_t x = 0; x < kWidth; ++x)
                ASSERT_TRUE(isNear(shown[std::size_t(y * kWidth + x)], expected(file, x, y),
                                   file.is(".jpg") ? 12 : 0))
                    << x << ", " << y << ": " << std::hex << shown[std::size_t(y * kWidth + x)];
    }
}

TEST(PngFile, NamesItsTransparentPixelsInAMask) {
    Picture picture;
    ASSERT_EQ(file("cells-transparent.png").decode(picture), DecodeResult::kOk);
    // Mask rows are padded to 16 bits: (23 + 15) / 16 * 2 = 4 bytes. The leftmost pixel is the
    // highest bit, so x = 10 is bit 5 of byte 1.
    const std::size_t row = (kWidth + 15) / 16 * 2;
    ASSERT_EQ(picture.opaqueMask.size(), row * kHeight);
    for (std::int32_t y = 0; y < kHeight; ++y)
        for (std::int32_t x = 0; x < kWidth; ++x)
            ASSERT_EQ(
                picture.opaqueMask[std::size_t(y) * row + std::size_t(x / 8)] >> (7 - x % 8) & 1,
                (x / 3 + y / 4) % 2);
    for (const COLORREF pixel : pixels(picture)) EXPECT_EQ(pixel, 0xFFFFFFU);  // on white paper
}

// As most tools that make logos small write them.
TEST(PngFile, KeepsTheSoftEdgesOfAPalette) {
    // The pixels index five black entries that differ in alpha alone. 7 and 8 lie on either side
    // of the mask's threshold: the expected 0b00111000 has bits for 8, 128 and 255.
    constexpr std::array<std::uint8_t, 5> kAlphas{0, 7, 8, 128, 255}, kPixels{0, 1, 2, 3, 4};
    std::array<std::uint8_t, 4 * kAlphas.size()> black{};
    for (std::size_t i = 0; i < kAlphas.size(); ++i) black[4 * i + 3] = kAlphas[i];
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = image.colormap_entries = kPixels.size();
    image.height = 1;
    image.format = PNG_FORMAT_RGBA_COLORMAP;
    Bytes content(1000);
    png_alloc_size_t size = content.size();
    ASSERT_TRUE(png_image_write_to_memory(&image, content.data(), &size, 0, kPixels.data(), 0,
                                          black.data()));
    content.resize(size);
    // Black is named as the background, too.
    constexpr std::uint8_t kBackground[]{0, 0, 0, 1, 'b', 'K', 'G', 'D', 0, 0x88, 0x05, 0x1D, 0x48};
    // A PNG chunk starts with a 4-byte length ahead of its type, so the new chunk goes in 4 bytes
    // before the letters IDAT. A background has to precede the pixel data.
    const auto rows = std::ranges::search(content, std::string_view("IDAT")).begin() - 4;
    content.insert(rows, std::begin(kBackground), std::end(kBackground));

    Picture picture;
    ASSERT_EQ(decodePng(content, picture), DecodeResult::kOk);
    EXPECT_EQ(picture.opaqueMask, (Bytes{0b00111000, 0}));
    const std::vector<COLORREF> shown = pixels(picture);
    // Black with alpha a over white gives 255 - a, so 127 for 128. Blended with the black
    // background, each pixel would be 0.
    for (std::size_t i = 0; i < kAlphas.size(); ++i)
        EXPECT_EQ(shown[i], (255U - kAlphas[i]) * 0x010101U) << i;
}

TEST(PngFile, TakesNoRoomForPartsThatNobodyReads) {
    // The signature's 8 bytes and the 25 of the IHDR chunk, so the oversized chunk follows a whole
    // header.
    constexpr std::size_t kHeader = 33;
    for (const std::string_view type : {"eXIf", "iTXt", "pCAL", "sCAL", "sPLT", "tEXt", "zTXt"}) {
        const Bytes& whole = file("cells-1.png").content;
        Bytes content(whole.begin(), whole.begin() + kHeader);
        content.insert(content.end(), {0x3F, 0xFF, 0xFF, 0xFF});  // a gigabyte
        content.insert(content.end(), type.begin(), type.end());
        // A child process lets wait4 report the peak memory of this call apart from the other
        // tests. It exits with 1 if a size was found, so status 0 means refused; the initial -1
        // makes the test fail if no child could be waited for.
        const pid_t child = ::fork();
        if (child == 0) ::_exit(pngSize(content).has_value());
        int status = -1;
        rusage used{};
        ::wait4(child, &status, 0, &used);
        EXPECT_EQ(status, 0);
        EXPECT_LT(used.ru_maxrss, 800'000) << type;  // kilobytes
    }
}

TEST(PngFile, AScanOfA1IsNotTooLarge) {
    File scan = file("cells-1.png");
    std::uint8_t* const header = &scan.content[12];  // its type, the sides and five bytes
    // Offsets count from the chunk type. The checksum at 17 covers the type and 13 bytes of data,
    // so it is computed last, after both sides have changed.
    const auto put = [&](int at, std::uint32_t value) {
        value = __builtin_bswap32(value);
        std::memcpy(header + at, &value, 4);
    };
    put(4, 14'043);  // at 600 dpi
    put(8, 19'866);
    put(17, libdeflate_crc32(0, header, 17));
    Picture picture;
    // This result instead of kTooLarge shows that the size itself was accepted.
    EXPECT_EQ(scan.decode(picture), DecodeResult::kDamaged);  // for want of most rows
}

// Every cut and some thousand changed bytes: whatever comes out, nothing else is touched.
TEST(DamagedPicture, EndsWithAResult) {
    // The fixed seed gives the same changes in each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (const File& file : files()) {
        for (std::size_t size = 0; size < file.content.size(); ++size) {
            File cut{file.name, {file.content.begin(), file.content.begin() + size}};
            // Without spare capacity a read behind the cut leaves the allocation, where a memory
            // checker can notice it.
            cut.content.shrink_to_fit();
            Picture picture;
            cut.decode(picture);
        }
        for (int i = 0; i < 400; ++i) {
            File changed = file;
            // Changes one to four bytes among the first 200, where the signature lies and size
            // fields often do.
            for (int change = i % 4; change >= 0; --change)
                changed.content[random() % std::min<std::size_t>(file.content.size(), 200)] =
                    static_cast<std::uint8_t>(random());
            isWholePng(changed.content);
            Picture picture;
            // A changed header may claim a huge size, and drawing that many pixels one by one
            // would take too long.
            if (changed.decode(picture) == DecodeResult::kOk && picture.size().width < 1000 &&
                picture.size().height < 1000)
                pixels(picture);
        }
    }
    // Decoding a whole file must still work afterwards, in case a failure has left something
    // behind that the decoders share.
    Picture sound;
    EXPECT_EQ(file("colours-24.bmp").decode(sound), DecodeResult::kOk);
    EXPECT_EQ(pixels(sound)[0], 0U);
}

TEST(DamagedPicture, IsRefusedOrWhole) {
    for (const File& whole : files()) {
        Picture picture;
        // JPEGs are left out because a shortened one may decode to a partial picture, which the
        // comparison below would reject.
        if (whole.decode(picture) != DecodeResult::kOk || whole.is("two-pages") || whole.is(".jpg"))
            continue;
        const std::vector<COLORREF> expected = pixels(picture);
        for (std::size_t size = 0; size < whole.content.size(); ++size) {
            File cut = whole;
            cut.content.resize(size);
            Picture rest;
            const bool isTaken = cut.decode(rest) == DecodeResult::kOk;
            if (cut.is(".png")) {
                // The quick check and the decoder must agree at each length, since callers rely on
                // one to predict the other.
                EXPECT_EQ(isWholePng(cut.content), isTaken) << whole.name << ' ' << size;
            }
            EXPECT_TRUE(!isTaken || pixels(rest) == expected) << whole.name << ' ' << size;
        }
    }
}

// Photographs often end early, when a copy was broken off.
TEST(DamagedPicture, OfAPhotographIsShownAsFarAsItGoes) {
    for (const char* name : {"colours-baseline.jpg", "colours-progressive.jpg"})
        for (const bool hasEnd : {false, true}) {
            const File whole = file(name);
            File half = whole;
            half.content.resize(whole.content.size() * 3 / 4);
            // With the marker the data ends regularly but too early; without it there is no end at
            // all. The comparison below is loose because a progressive file may hold just a coarse
            // version of the pixel by then.
            if (hasEnd) half.content.insert(half.content.end(), {0xFF, 0xD9});
            Picture expected, shown;
            ASSERT_EQ(whole.decode(expected), DecodeResult::kOk);
            ASSERT_EQ(half.decode(shown), DecodeResult::kOk) << name;
            EXPECT_TRUE(isNear(pixels(shown)[0], pixels(expected)[0], 60)) << name;
        }
}

// What documents take is what their readers will show: the same pixels. Of a file without its end
// only what can be decoded is taken; damage between its markers is left to those readers.
TEST(JpegData, IsTakenWithAllItsMarkers) {
    std::mt19937 random(1);
    int taken = 0;
    // takeJpeg must agree with decodeJpeg on result and size, and its head followed by its scans
    // must form a JPEG that decodes to the same rows. A failed ASSERT leaves this lambda alone, so
    // the loops below go on.
    const auto compare = [&](const File& file) {
        Picture decoded, data, again;  // which is known then
        const DecodeResult result = file.decode(decoded);
        ASSERT_EQ(takeJpeg(file.content, data), result);
        ASSERT_EQ(takeJpeg(file.content, again), result);
        ASSERT_TRUE(std::ranges::equal(data.jpeg().scans, again.jpeg().scans));
        if (result != DecodeResult::kOk) return;
        ASSERT_EQ(data.size().width, decoded.size().width);
        ASSERT_EQ(data.size().height, decoded.size().height);
        const platform::JpegData jpeg = data.jpeg();
        File stored{file.name, Bytes(jpeg.head.begin(), jpeg.head.end())};
        stored.content.insert(stored.content.end(), jpeg.scans.begin(), jpeg.scans.end());
        if (jpeg.scans.empty() || data.size().width > 1000 || data.size().height > 1000) return;
        ++taken;
        Picture shown;
        ASSERT_EQ(stored.decode(shown), DecodeResult::kOk);
        if (file.is("held")) return;  // as it was stored
        ASSERT_TRUE(std::ranges::equal(shown.bits(), decoded.bits()));
    };
    for (const File& whole : files()) {
        if (!whole.is(".jpg")) continue;
        SCOPED_TRACE(whole.name);
        File longer = whole;  // cameras add films and small pictures
        longer.content.insert(longer.content.end(), 5000, 0xFF);
        // taken counts the comparisons that got as far as data that can be decoded again: two for
        // a file, whole and lengthened, and none for CMYK, which is refused. Otherwise a takeJpeg
        // that kept no scans at all could pass.
        const int before = taken;
        compare(whole);
        compare(longer);
        EXPECT_EQ(taken - before, whole.is("cmyk") ? 0 : 2);
        for (std::size_t size = 0; size < whole.content.size(); size += 3)
            compare({whole.name, Bytes(whole.content.begin(), whole.content.begin() + size)});
        for (int i = 0; i < 1000; ++i) {
            File changed = whole;
            changed.content[random() % changed.content.size()] =
                static_cast<std::uint8_t>(random());
            Picture decoded, data;
            const DecodeResult result = takeJpeg(changed.content, data);
            const bool isTaken = !data.jpeg().scans.empty();
            // Paper that somebody looks at has its pixels all the same.
            EXPECT_EQ(
                isTaken ? decodeJpegPart<1>(changed.content, decoded) : changed.decode(decoded),
                result);
        }
    }
}

// A quarter of the pixels, and the corners, which differ, where they were.
TEST(JpegData, IsDecodedAsLargeAsItIsShown) {
    constexpr double kSide = 0.25;  // of a corner
    // Averages the red of one corner, so that pictures of different sizes can be compared. With
    // left = 0.75 a width of 23 gives columns 17 to 22, and a width of 12 gives 9 to 11.
    const auto redOf = [](const Picture& picture, double left, double top) {
        const auto [width, height] = picture.size();
        const std::vector<COLORREF> all = pixels(picture);
        double sum = 0, count = 0;
        for (int y = int(top * height); y < int((top + kSide) * height); ++y)
            for (int x = int(left * width); x < int((left + kSide) * width); ++x, ++count)
                sum += platform::GetRValue(all[std::size_t(y * width + x)]);
        return sum / count;
    };
    for (const File& file : files()) {
        Picture whole, half;
        if (!file.is(".jpg") || file.decode(whole) != DecodeResult::kOk) continue;
        ASSERT_EQ(decodeJpegPart<2>(file.content, half), DecodeResult::kOk);
        // Odd sides are rounded up: 23 by 17 becomes 12 by 9.
        EXPECT_EQ(half.size().width, (kWidth + 1) / 2);
        EXPECT_EQ(half.size().height, (kHeight + 1) / 2);
        for (const double left : {0.0, 1 - kSide})
            for (const double top : {0.0, 1 - kSide})
                EXPECT_NEAR(redOf(half, left, top), redOf(whole, left, top), 40) << file.name;
    }
}

TEST(DamagedPicture, ThatClaimsToBeEnormousIsRefused) {
    struct Claim {
        std::string_view name;
        std::size_t width, height;  // where they stand in the file
        bool bigEndian;
    };
    for (const Claim& claim :
         {Claim{"colours-24.bmp", 18, 22, false}, Claim{"colours-runs.bmp", 18, 22, false},
          Claim{"colours-alpha.png", 16, 20, true},
          Claim{"colours-interlaced.png", 16, 20, true}}) {
        // 60,000 squared is already 3,600,000,000 pixels. 0x7FFFFFFF is the largest signed side,
        // and 0xFFFFFFFF reads as -1 where sides are signed, as in a BMP.
        for (const std::uint32_t side : {60'000U, 1'000'000U, 0x7FFFFFFFU, 0xFFFFFFFFU}) {
            File enormous = file(claim.name);
            const std::uint32_t stored = claim.bigEndian ? __builtin_bswap32(side) : side;
            std::memcpy(&enormous.content[claim.width], &stored, 4);
            std::memcpy(&enormous.content[claim.height], &stored, 4);
            Picture picture;
            EXPECT_NE(enormous.decode(picture), DecodeResult::kOk) << claim.name << " " << side;
        }
    }
    Picture picture;
    // Drawing alone would take 400,000,000 * 4 = 1,600,000,000 bytes, above the limit of
    // 1,200,000,000. The A1 scan takes 1,115,912,952 for drawing and 2 * 1756 * 19,866 =
    // 69,769,392 for rows, together 1,185,682,344.
    EXPECT_FALSE(picture.setSize(20'000, 20'000, 1));
    EXPECT_TRUE(picture.setSize(14'043, 19'866, 1));  // A1 at 600 dpi
}

TEST(PictureFile, IsReadByManyThreadsAtOnce) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([] {
            for (const File& file : files()) {
                // Each thread decodes a file twice while the others work; state shared between
                // decoders could make the two results differ.
                Picture first, second;
                if (file.decode(first) != DecodeResult::kOk) continue;
                ASSERT_EQ(file.decode(second), DecodeResult::kOk);
                ASSERT_TRUE(std::ranges::equal(first.bits(), second.bits()));
            }
        });
    // A std::thread destroyed without a join would end the program.
    for (std::thread& thread : threads) thread.join();
}

TEST(FitPicture, PlacesByResolutionStretchOrProportion) {
    // The numbers of fit are zoom, device dpi, picture dpi, x, y, width, height and fillsBox. In
    // the second case 96 pixels at 96 dpi are one inch, hence 600 on a 600 dpi device. The last
    // two keep the proportions, limited first by the width and then by the height.
    struct Case {
        PictureFit fit;
        PictureSize size;
        PicturePlace place;
    };
    for (const Case& c : {
             // One pixel for each of the picture's, beyond the rectangle too.
             Case{{100, 96, 96, 10, 20, 5, 5, false}, {100, 50}, {10, 20, 100, 50}},
             Case{{100, 600, 96, 0, 0, 5, 5, true}, {96, 96}, {0, 0, 600, 600}},
             Case{{250, 1200, 72, 0, 0, 5, 5, true}, {9000, 90}, {0, 0, 375000, 3750}},
             Case{{100, 96, 0, 0, 0, 300, 300, true}, {100, 50}, {0, 0, 300, 300}},
             Case{{100, 96, 0, 0, 0, 300, 300, false}, {100, 50}, {0, 75, 300, 150}},
             Case{{100, 96, 0, 0, 0, 200, 100, false}, {100, 100}, {50, 0, 100, 100}},
         }) {
        const PicturePlace place = fitPicture(c.fit, c.size);
        EXPECT_EQ(place.x, c.place.x);
        EXPECT_EQ(place.y, c.place.y);
        EXPECT_EQ(place.width, c.place.width);
        EXPECT_EQ(place.height, c.place.height);
    }
}

}  // namespace
}  // namespace ox
