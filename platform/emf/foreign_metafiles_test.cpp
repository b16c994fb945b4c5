// Metafiles of other programs, with records that the recorder here never writes.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <cstring>
#include <functional>
#include <numbers>
#include <string>
#include <type_traits>
#include <vector>

#include "platform/draw/test_page.h"
#include "platform/emf.h"
#include "platform/emf/emf_format.h"
#include "platform/emf/emf_transform.h"

namespace platform::inline oxlayer {
namespace {

// The type of the value decides how many bytes are written: a plain 0 in the calls below makes a
// field of four bytes.
template <class T>
void append(std::string& bytes, const T& value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
}

// A picture as records hold it: the header with any colours behind it, and apart from that the
// rows. The constructor writes the header alone; colours and rows are appended by the callers.
struct Dib {
    std::string info;
    std::string bits;

    Dib(std::size_t width, std::size_t height, std::uint16_t bitCount) {
        BITMAPINFOHEADER header;
        header.biWidth = static_cast<std::int32_t>(width);
        header.biHeight = -static_cast<std::int32_t>(height);  // the top row first
        header.biBitCount = bitCount;
        append(info, header);
    }
};

// Two colours that the picture does not tell: "#" is the first one.
Dib stencil(std::initializer_list<std::string_view> rows) {
    Dib dib(rows.begin()->size(), rows.size(), 1);
    for (const std::string_view row : rows) {
        // Rows of such pictures are padded to four bytes, which limits a stencil to 32 columns.
        std::array<std::uint8_t, 4> bits{};
        // The leftmost pixel is the highest bit. "#" leaves its bit at 0 and so picks the first
        // colour: "#..#" becomes 0110 0000, or 0x60.
        for (std::size_t x = 0; x < row.size(); ++x)
            if (row[x] != '#') bits[x / 8] |= 0x80 >> x % 8;
        append(dib.bits, bits);
    }
    return dib;
}
constexpr std::int32_t kNoColours = 2;  // as the records say it

Dib pixels(const std::vector<std::uint32_t>& row) {
    Dib dib(row.size(), 1, 32);
    for (const std::uint32_t pixel : row) append(dib.bits, pixel);
    return dib;
}
// Red lies in the third byte here but in the lowest one of a COLORREF, so these are for pixels and
// colour tables, and RGB() is for the fields of records. The top byte is the alpha.
constexpr std::uint32_t kRed = 0xFFFF0000, kBlue = 0xFF0000FF, kWhite = 0xFFFFFFFF;

constexpr emf::RectL kBounds{};  // nobody reads those of a record

// Its units are the pixels of a page of this side.
class ForeignMetafile {
  public:
    // The device has 1000 pixels on 100 mm, so a pixel is 0.1 mm, or 10 units of the frame. A side
    // of 8 makes a frame of 80 units, again 8 pixels. The bounds are left unset.
    explicit ForeignMetafile(int side, bool hasFrame = true) : side_(side) {
        emf::HeaderRecord header;
        if (hasFrame) header.frame = {0, 0, 10 * side, 10 * side};
        header.device = {1000, 1000};
        header.millimeters = {100, 100};
        header.micrometers = {100'000, 100'000};
        append(bytes_, header);
    }

    // A picture stands behind the fields; in its place they say where.
    template <class... Fields>
    ForeignMetafile& add(std::uint32_t type, const Fields&... fields) {
        // The offsets of pictures count from the start of the record, so the size of all fields
        // has to be known before the first one is written. A picture takes four numbers among
        // them: offset and size of its header, then of its rows.
        const auto sizeOf = []<class T>(const T&) {
            return std::is_same_v<T, Dib> ? 4 * sizeof(std::uint32_t) : sizeof(T);
        };
        const std::size_t size = 8 + (std::size_t{0} + ... + sizeOf(fields));
        std::string own, pictures;
        const auto put = [&]<class T>(const T& field) {
            if constexpr (std::is_same_v<T, Dib>) {
                // The 8 x 8 stencil in a StretchDIBits record: 80 bytes of fields, so the header
                // of 40 bytes is at 80 and the rows are at 120. A second picture in the same
                // record follows behind the first.
                const std::size_t at = size + pictures.size(), bitsAt = at + field.info.size();
                for (const std::size_t n : {at, field.info.size(), bitsAt, field.bits.size()})
                    append(own, static_cast<std::uint32_t>(n));
                pictures += field.info + field.bits;
            } else {
                append(own, field);
            }
        };
        (put(fields), ...);
        append(bytes_, type);
        // The size covers type, size, fields and pictures; the player needs it to find the next
        // record.
        append(bytes_, static_cast<std::uint32_t>(size + pictures.size()));
        bytes_ += own + pictures;
        return *this;
    }

    // Old programs have a description where others tell the precise size.
    ForeignMetafile& describe(const std::array<char16_t, 10>& text) {
        // The text is written over the newer fields of the header, not inserted, so the record
        // keeps its size and the records behind it their places.
        emf::HeaderRecord header;
        std::memcpy(static_cast<void*>(&header), bytes_.data(), emf::kOldHeaderSize);
        header.descriptionLength = text.size();
        header.descriptionOffset = emf::kOldHeaderSize;
        std::memcpy(bytes_.data(), &header, emf::kOldHeaderSize);
        std::memcpy(&bytes_[emf::kOldHeaderSize], text.data(), sizeof text);
        return *this;
    }

    // The object has number 1 each time, so another call replaces the brush of the one before.
    ForeignMetafile& selectBrush(COLORREF colour) {
        add(Emr::CreateBrushIndirect, 1, std::uint32_t{BS_SOLID}, colour, 0);
        return add(Emr::SelectObject, 1);
    }
    // A blit without a picture.
    ForeignMetafile& fill(const emf::RectL& box) {
        // The 14 zeros are the source position, the matrix, the colours and the four numbers of
        // the picture; sizes of 0 mean that there is none. The right and bottom edges of the box
        // are exclusive.
        return add(Emr::BitBlt, kBounds, box.left, box.top, box.right - box.left,
                   box.bottom - box.top, PATCOPY, std::array<std::int32_t, 14>{});
    }

    std::string picture() { return picture(side_); }
    // Ends the metafile, so it can be called once and nothing may be added later.
    std::string picture(int side) {
        // No palette entries, the offset where they would be, and the size of this record, 8 + 12
        // = 20 bytes, which its last field repeats.
        add(Emr::Eof, 0, 16, 20);
        const HENHMETAFILE metafile =
            SetEnhMetaFileBits(static_cast<std::uint32_t>(bytes_.size()),
                               reinterpret_cast<const std::uint8_t*>(bytes_.data()));
        // The rectangle includes its edges, hence side - 1.
        const RECT whole{0, 0, side - 1, side - 1};
        TestPage page(side, side);
        EXPECT_TRUE(PlayEnhMetaFile(page.dc, metafile, &whole));
        DeleteEnhMetaFile(metafile);
        return page.picture();
    }

  private:
    const int side_;
    std::string bytes_;
};

struct Way {
    const char* name;
    std::function<void(ForeignMetafile&)> draw;
};

TEST(ForeignMetafile, PicturesWithoutColoursHaveTheTextAndTheBackColour) {
    const Dib bricks = stencil({"########", "#.......", "#.......", "#.......",  //
                                "########", "....#...", "....#...", "....#..."});
    const emf::RectL page{0, 0, 8, 8};
    const Way kWays[] = {
        {"brush",
         [&](auto& to) {
             to.add(Emr::CreateMonoBrush, 1, kNoColours, bricks).add(Emr::SelectObject, 1);
             to.fill(page);
         }},
        {"brush of any colours",
         [&](auto& to) {
             to.add(Emr::CreateDIBPatternBrushPt, 1, kNoColours, bricks).add(Emr::SelectObject, 1);
             to.fill(page);
         }},
        {"blit",
         [&](auto& to) {
             // The box passes for position and size here, which works because it starts at 0, 0.
             to.add(Emr::BitBlt, kBounds, page, SRCCOPY, 0, 0, emf::Matrix{}, 0, kNoColours,
                    bricks);
         }},
        {"bits", [&](auto& to) {
             // The size in the source stands in front of the picture, the one on the page at the
             // very end.
             to.add(Emr::StretchDIBits, kBounds, 0, 0, 0, 0, 8, 8, bricks, kNoColours, SRCCOPY, 8,
                    8);
         }}};
    for (const Way& way : kWays) {
        // The colours are set first, as each way takes them from the context: red for the zero
        // bits, blue for the others.
        ForeignMetafile metafile(8);
        metafile.add(Emr::SetTextColor, RGB(255, 0, 0)).add(Emr::SetBkColor, RGB(0, 0, 255));
        way.draw(metafile);
        EXPECT_EQ(metafile.picture(), rows("rrrrrrrr rbbbbbbb rbbbbbbb rbbbbbbb "
                                           "rrrrrrrr bbbbrbbb bbbbrbbb bbbbrbbb"))
            << way.name;
    }
}

TEST(ForeignMetafile, PicturesOfOneColourHaveIt) {
    Dib red = stencil({"##"});
    // The place of the number of colours in the picture's header. One bit per pixel allows two,
    // but the table says one and holds just that; a player that expects two would look for the
    // second behind its end.
    constexpr std::size_t kColoursUsed = 32;
    red.info[kColoursUsed] = 1;
    append(red.info, kRed);
    ForeignMetafile metafile(2);
    metafile.add(Emr::StretchDIBits, kBounds, 0, 0, 0, 0, 2, 1, red, 0, SRCCOPY, 2, 1);
    EXPECT_EQ(metafile.picture(), rows("rr .."));
}

TEST(ForeignMetafile, PicturesWithHolesShowTheGround) {
    constexpr std::uint32_t kBrushOnBlack = 0x00B8074A, kBrushOnWhite = 0x00E20746;
    // The alpha value stands where other records have the raster operation: a constant alpha of
    // 255 and, in the top byte, 1 for pixels with their own. The other one joins two operations
    // for MaskBlt: where the mask is 1 the ground stays (AA), where it is 0 the source is copied
    // (CC).
    constexpr std::uint32_t kOwnAlpha = 0x01FF0000, kGroundOnWhite = 0xCCAA0029;
    const Dib holes = stencil({"#..#"});
    const Dib colours = pixels({kRed, kWhite, kWhite, kBlue});
    // What belongs to one type of record goes into rest, behind the picture: the size in the
    // source, or the mask. Everything is captured by value, because the pictures passed in are
    // gone when the function is called.
    const auto draw = [](std::uint32_t type, std::uint32_t rop, const Dib& dib,
                         const auto&... rest) {
        return [=](ForeignMetafile& to) {
            to.add(type, kBounds, 0, 0, 4, 1, rop, 0, 0, emf::Matrix{}, 0, 0, dib, rest...);
        };
    };
    struct {
        const char* expected;
        Way way;
    } const kCases[] = {
        {"rggb", {"a colour", draw(Emr::TransparentBlt, RGB(255, 255, 255), colours, 4, 1)}},
        {"rg.b",
         {"alpha", draw(Emr::AlphaBlend, kOwnAlpha, pixels({kRed, 0, kWhite, kBlue}), 4, 1)}},
        {"rggb", {"a mask", draw(Emr::MaskBlt, kGroundOnWhite, colours, 0, 0, kNoColours, holes)}},
        {"rggb",
         {"two blits",
          [&](auto& to) {
              // The first blit blackens the outer pixels and keeps the green ones, as "#" counts
              // as black. The second adds red and blue to the black and 0 to the green.
              draw(Emr::BitBlt, SRCAND, holes)(to);
              draw(Emr::BitBlt, SRCPAINT, pixels({kRed, 0, 0, kBlue}))(to);
          }}},
        {"rggr", {"brush on black", draw(Emr::BitBlt, kBrushOnBlack, holes)}},
        {"grrg", {"brush on white", draw(Emr::StretchBlt, kBrushOnWhite, holes, 4, 1)}},
    };
    for (const auto& [expected, way] : kCases) {
        ForeignMetafile metafile(4);
        // A green ground, against which a hole shows, then a red brush for the two operations that
        // paint with it. The picture is one row high, so the other three stay green.
        metafile.selectBrush(RGB(0, 255, 0)).fill({0, 0, 4, 4}).selectBrush(RGB(255, 0, 0));
        way.draw(metafile);
        EXPECT_EQ(metafile.picture(), rows(std::string(expected) + " gggg gggg gggg")) << way.name;
    }
}

TEST(ForeignMetafile, RoundedBoxesHaveNoCorners) {
    ForeignMetafile metafile(9);
    metafile.selectBrush(RGB(255, 0, 0));
    // This box includes its right and bottom edges, unlike that of fill: the outline reaches
    // column 8 and row 7. No pen is selected, so the default black one draws it.
    metafile.add(Emr::RoundRect, emf::RectL{0, 1, 8, 7}, emf::SizeL{6, 6});
    EXPECT_EQ(metafile.picture(), rows("......... ..#####.. .#rrrrr#. #rrrrrrr# #rrrrrrr# "
                                       "#rrrrrrr# .#rrrrr#. ..#####.. ........."));
}

// Some writers leave the bounds of the drawing out of the header.
TEST(ForeignMetafile, WithoutBoundsItFillsItsPlace) {
    ForeignMetafile metafile(2);
    metafile.selectBrush(RGB(0, 0, 0)).fill({0, 0, 1, 2});
    // The frame of 2 pixels is stretched to 6, so the one black column becomes three.
    EXPECT_EQ(metafile.picture(6), rows("###... ###... ###... ###... ###... ###..."));
}

TEST(ForeignMetafile, ADescriptionIsNoSize) {
    ForeignMetafile metafile(4);
    // Read as a size in micrometers, these letters would give a wrong scale and move the box.
    metafile.describe({'A', ' ', 'd', 'r', 'a', 'w', 'i', 'n', 'g'});
    metafile.selectBrush(RGB(0, 0, 0)).fill({1, 1, 3, 2});
    EXPECT_EQ(metafile.picture(), rows(".... .##. .... ...."));
}

TEST(ForeignMetafile, WithoutBoundsAndFrameItHasItsOwnSize) {
    ForeignMetafile metafile(2, false);
    metafile.selectBrush(RGB(0, 0, 0)).fill({0, 0, 1, 2});
    // With neither to stretch, a unit stays a pixel, although the place is twice as large.
    EXPECT_EQ(metafile.picture(4), rows("#... #... .... ...."));
}

// Programs that compute the cosine of a right angle hardly ever get 0.
TEST(ForeignMetafile, QuarterTurnsRoundAsUprightOnesDo) {
    // Without the cosine, x' = 5.001 - y / 2 runs from 2.501 to 4.501 and y' = x / 2 + 0.001 from
    // 0.501 to 3.501. Rounded, these are columns 3 and 4 and rows 1 to 3. The two tiny cosines
    // must not change that, whatever their sign.
    for (const float cosine : {0.0f, -4.4e-8f, 4.4e-8f}) {
        ForeignMetafile metafile(6);
        metafile.add(Emr::SetWorldTransform,
                     emf::Matrix{cosine, 0.5f, -0.5f, cosine, 5.001f, 0.001f});
        metafile.selectBrush(RGB(0, 0, 0)).fill({1, 1, 7, 5});
        EXPECT_EQ(metafile.picture(), rows("...... ...##. ...##. ...##. ...... ......")) << cosine;
    }
}

TEST(ForeignMetafile, TurnedRectanglesKeepTheirShape) {
    constexpr int kSide = 40;
    const emf::RectL box{-12, -6, 12, 6}, page{0, 0, kSide, kSide};
    const auto clip = [&](std::uint32_t type) {
        return [=](ForeignMetafile& to) {
            // The matrix is reset before the page is filled, so the picture shows the turned box
            // only if the clip was fixed in pixels when its record was played.
            to.add(type, box).add(Emr::SetWorldTransform, emf::Matrix{}).fill(page);
        };
    };
    struct {
        bool isInside;  // what is black
        Way way;
    } const kCases[] = {{true, {"clip", clip(Emr::IntersectClipRect)}},
                        {false, {"hole", clip(Emr::ExcludeClipRect)}},
                        {true, {"fill", [&](auto& to) { to.fill(box); }}},
                        {true, {"ground of a text", [&](auto& to) {
                                    constexpr std::int32_t kOpaque = 2, kEnd = 76;
                                    to.add(Emr::SetBkColor, RGB(0, 0, 0));
                                    // A text of no characters, whose offsets both point to the end
                                    // of the record at byte 76. What remains to be seen is its
                                    // ground.
                                    to.add(Emr::ExtTextOutW, kBounds, 1, 1.0f, 1.0f, 0, 0, 0, kEnd,
                                           kOpaque, box, kEnd);
                                }}}};
    // At 0 and 90 degrees the sides stay parallel to the page; the other angles need a real
    // slanted shape.
    for (const int degrees : {0, 30, 45, 90, 200})
        for (const auto& [isInside, way] : kCases) {
            const double angle = degrees * std::numbers::pi / 180;
            const auto c = static_cast<float>(std::cos(angle));
            const auto s = static_cast<float>(std::sin(angle));
            ForeignMetafile metafile(kSide);
            metafile.selectBrush(RGB(0, 0, 0));
            metafile.add(Emr::SetWorldTransform, emf::Matrix{c, s, -s, c, kSide / 2, kSide / 2});
            way.draw(metafile);
            const std::string picture = metafile.picture();
            int wrong = 0;
            for (int y = 0; y < kSide; ++y)
                for (int x = 0; x < kSide; ++x) {
                    // The centre of the pixel, measured from the middle of the page, where the
                    // matrix puts the middle of the box.
                    const double px = x + 0.5 - kSide / 2, py = y + 0.5 - kSide / 2;
                    // Turns the point back and tells how far it is outside the box, negative if
                    // inside. As the box is centred on 0, its right and bottom edges serve as half
                    // its width and height.
                    const double beyond = std::max(std::abs(px * c + py * s) - box.right,
                                                   std::abs(py * c - px * s) - box.bottom);
                    const char expected = (beyond < 0) == isInside ? '#' : '.';
                    // A separator follows each row of the picture, so a row takes kSide + 1
                    // characters.
                    const auto at = static_cast<std::size_t>(y * (kSide + 1) + x);
                    // Pixels within 1 of the edge are not judged, as rounding may go either way
                    // there. Unturned, column 32 is 0.5 beyond the box and skipped, column 33 is
                    // 1.5 beyond and counts.
                    wrong += std::abs(beyond) > 1 && picture[at] != expected;
                }
            EXPECT_EQ(wrong, 0) << way.name << " at " << degrees << '\n' << picture;
        }
}

}  // namespace
}  // namespace platform::inline oxlayer
