/*
 * Walks the objects that the current form would draw and gives the sink what another machine may
 * lack: picture files named by the form, and bitmaps of the private-use characters in texts,
 * fields and grids. Text objects are resolved to a text, a font and a colour, then share one path:
 * a character is looked up in the sink, then among the external glyphs, then drawn with its font.
 * The ink is measured, and its offset and size go into the entry beside the bitmap. Big objects
 * are drawn on the job as a trial, and fixed pictures that succeed are remembered in the caller's
 * set.
 */
#include "engine/recording/form_parts.h"

#include <algorithm>

#include "engine/form/cut_text.h"
#include "engine/form/file_lookup.h"
#include "engine/form/token_list.h"
#include "engine/form/units.h"
#include "engine/job/job_context.h"
#include "engine/job/page_encoder.h"
#include "engine/objects/barcodes_pictures_graphs.h"
#include "engine/objects/dispatcher.h"
#include "engine/objects/field_look.h"
#include "engine/objects/grid_layout.h"
#include "engine/objects/pictures.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/output/text_state.h"
#include "engine/picture/picture.h"
#include "engine/text/external_chars.h"
#include "engine/text/fonts.h"
#include "engine/text/object_text.h"
#include "engine/text/text_chars.h"
#include "platform/codepage.h"
#include "platform/mixed_text.h"
#include "platform/rect.h"

namespace ox {

namespace {

constexpr std::int32_t kInkDpi = 1440;  // a pixel is a twip
// External glyphs are measured at this resolution; it also serves for the font when only the
// presence of a character is asked.
constexpr std::int32_t kGlyphDpi = 96;

// A picture of 24 bits, its lowest row first, and its ink: every pixel that is not white.
struct InkPicture {
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::vector<std::uint8_t> bits;
    platform::RECT box{};  // from the top, right and bottom excluded

    // Starts white all over, row padding included, so a picture that nothing is drawn on measures
    // as empty.
    InkPicture(std::int32_t across, std::int32_t down)
        : width(across),
          height(down),
          bits(static_cast<std::size_t>(dib24Stride(across)) * static_cast<std::size_t>(down),
               255) {}

    // Takes y from the top though the lowest row is stored first: in a picture 10 high, y = 0 is
    // the tenth stored row and y = 9 the first.
    std::uint8_t* pixel(std::int32_t x, std::int32_t y) {
        return &bits[static_cast<std::size_t>(dib24Stride(width)) *
                         static_cast<std::size_t>(height - 1 - y) +
                     static_cast<std::size_t>(x) * 3];
    }

    bool measure() {
        // Begins inverted, so that the first pixel with ink sets all four sides: one alone at (3,
        // 5) gives {3, 5, 4, 6}. Without ink the right side stays 0, which is what the result
        // tests.
        box = {width, height, 0, 0};
        for (std::int32_t y = 0; y < height; ++y) {
            const std::uint8_t* at = pixel(0, y);
            for (std::int32_t x = 0; x < width; ++x, at += 3) {
                if ((at[0] & at[1] & at[2]) == 0xFF) continue;
                // Rows come in rising order, so the bottom needs no comparison.
                box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                       y + 1};
            }
        }
        return box.right > 0;
    }

    // The part must lie inside the picture, as nothing is clipped here. Only the pixels of a row
    // are copied, since the strides of the two pictures may differ.
    std::vector<std::uint8_t> bitmap(const platform::RECT& part) {
        InkPicture cut(platform::widthOf(part), platform::heightOf(part));
        for (std::int32_t y = 0; y < cut.height; ++y)
            std::copy_n(pixel(part.left, part.top + y), cut.width * 3, cut.pixel(0, y));
        return encodeBmp({cut.width, cut.height, cut.bits});
    }
};

// The glyph holds one value for each pixel, row by row from the top; anything but zero is ink.
InkPicture inkOf(const GlyphInk& glyph, platform::COLORREF colour) {
    InkPicture ink(kGlyphSide, kGlyphSide);
    for (std::int32_t y = 0; y < kGlyphSide; ++y)
        for (std::int32_t x = 0; x < kGlyphSide; ++x)
            if (glyph[static_cast<std::size_t>(y * kGlyphSide + x)]) {
                std::uint8_t* pixel = ink.pixel(x, y);
                pixel[0] = platform::GetBValue(colour);
                pixel[1] = platform::GetGValue(colour);
                pixel[2] = platform::GetRValue(colour);
            }
    return ink;
}

// What a font writes of a character, its cell at `cell` from the corner of the picture. Large ones
// are drawn in bands, which need little beside the picture itself.
std::optional<InkPicture> drawnInk(Job& job, const TextFont& font, platform::COLORREF colour,
                                   char16_t unit, std::int32_t dpi, platform::POINT cell,
                                   platform::SIZE size) {
    constexpr std::int32_t kBandPixels = 1 << 20;
    // A picture 2000 wide gets bands of 1048576 / 2000 = 524 rows, and a very wide one still gets
    // a row at a time. The width must be above zero for the division, and the height at least 1
    // for the clamp.
    const std::int32_t rows = std::clamp(kBandPixels / size.cx, 1, size.cy);
    // The scale is given as fine units to a pixel: a higher dpi leaves fewer of them and so makes
    // a larger font.
    const OwnedFont made(createTextFont(job, font, kFineUnitsPerInch / dpi, 100));
    if (!made) return std::nullopt;
    InkPicture ink(size.cx, size.cy);
    for (std::int32_t top = 0; top < size.cy; top += rows) {
        const std::int32_t height = std::min(rows, size.cy - top);
        MemoryDc canvas(platform::CreateCompatibleDC(job.view.targetDc),
                        platform::CreateBitmap(size.cx, height, 1, 32, nullptr));
        if (!canvas) return std::nullopt;
        const platform::HDC dc = canvas.dc();
        // The content of a new bitmap is undefined, and whatever is not white would count as ink.
        fillBitmapWhite(dc, size.cx, height);
        const platform::HGDIOBJ previous = platform::SelectObject(dc, made.get());
        platform::SetBkMode(dc, platform::TRANSPARENT);
        platform::SetTextColor(dc, colour);
        // Each band draws the whole character, moved up by the rows already done; the canvas cuts
        // off what belongs to other bands.
        platform::TextOutW(dc, cell.x, cell.y - top, &unit, 1);
        platform::SelectObject(dc, previous);
        platform::BITMAPINFO info{};
        info.bmiHeader.biWidth = size.cx;
        info.bmiHeader.biHeight = height;
        info.bmiHeader.biBitCount = 24;
        // GetDIBits must not find the bitmap selected in a device context, hence the release. A
        // positive height gives the lowest row first, as InkPicture stores it, so the band is
        // written from the address of its lowest row.
        platform::GetDIBits(dc, canvas.releaseFromDc(), 0, static_cast<std::uint32_t>(height),
                            ink.pixel(0, top + height - 1), &info, platform::DIB_RGB_COLORS);
    }
    return ink;
}

// A font without the character would draw a substitute glyph, which would then be embedded in its
// place. One pixel of canvas will do, as nothing is drawn.
bool hasCharacter(Job& job, const TextFont& font, char16_t unit) {
    MemoryDc canvas(platform::CreateCompatibleDC(job.view.targetDc),
                    platform::CreateBitmap(1, 1, 1, 32, nullptr));
    const OwnedFont made(createTextFont(job, font, kFineUnitsPerInch / kGlyphDpi, 100));
    if (!canvas || !made) return false;
    const platform::HGDIOBJ previous = platform::SelectObject(canvas.dc(), made.get());
    const bool has = platform::hasGlyph(canvas.dc(), unit);
    platform::SelectObject(canvas.dc(), previous);
    return has;
}

// The character as its font writes it, its cell at `cell`. Nothing when the font lacks it.
std::optional<InkPicture> inkOf(Job& job, const TextFont& font, platform::COLORREF colour,
                                char16_t unit, platform::POINT& cell) {
    if (!hasCharacter(job, font, unit)) return std::nullopt;
    // Upright characters stay near their cell, turned ones go all round it. A small picture tells
    // where, so that the large one holds little else.
    const std::int32_t size = font.size * 2 * std::max(font.widthPercent, 100) / 100;
    // Halves the resolution of the trial until the size is at most 512 pixels or the share is 16.
    // A font size of 1000 at 100 % is 2000 pixels, so the share becomes 4 and the trial has 360
    // dpi. Powers of two up to 16 divide 1440 without a remainder.
    std::int32_t share = 1;
    while (share < 16 && size / share > 512) share *= 2;
    // The margin round the cell, in pixels of the trial: a quarter of the size for upright text,
    // one and a half sizes for turned text. Upright at 2000 pixels and share 4 it is 500 / 4 + 1 =
    // 126, and the side is 500 + 1 + 252 = 753.
    const std::int32_t room = (font.angle % 360 == 0 ? size / 4 : size * 3 / 2) / share + 1;
    const std::int32_t side = size / share + 1 + 2 * room;
    // Black whatever the colour asked for, so that the trial finds the ink of light characters
    // too.
    auto small = drawnInk(job, font, 0, unit, kInkDpi / share, {room, room}, {side, side});
    if (!small || !small->measure()) return std::nullopt;
    // The outline at full resolution may reach slightly past what the coarse one showed, hence the
    // two pixels more.
    const platform::RECT box = platform::grown(small->box, 2);
    // Where the cell lands once the picture begins at the box: with room 126, left 120 and share 4
    // it is 24 pixels from the left edge.
    cell = {(room - box.left) * share, (room - box.top) * share};
    return drawnInk(job, font, colour, unit, kInkDpi, cell,
                    {platform::widthOf(box) * share, platform::heightOf(box) * share});
}

// The sign is taken off before the conversion and put back after it, so equal distances on either
// side give equal lengths. The result has 16 bits, enough for 327.67 mm.
std::int16_t hundredthMm(std::int32_t pixels, std::int32_t dpi) {
    const std::int32_t length = pixels == 0 ? 0 : pixelsToHundredthMm(std::abs(pixels), dpi);
    return static_cast<std::int16_t>(pixels < 0 ? -length : length);
}

// In pixels of the bitmap, unlike the offsets, which are in hundredths of a millimetre.
void setInkSize(ExternalCharEntry& entry, const platform::RECT& box) {
    entry.width = static_cast<std::int16_t>(box.right - box.left);
    entry.height = static_cast<std::int16_t>(box.bottom - box.top);
}

// Fonts go by their face: a form's font numbers would mean other fonts in the next form.
ExternalCharEntry entryOf(const TextFont& font, platform::COLORREF colour, char16_t unit,
                          TextSource source) {
    ExternalCharEntry entry{};
    entry.fontId = -1;
    storeText(entry.face, font.face);
    entry.size = static_cast<std::int16_t>(font.size);
    entry.widthPercent = static_cast<std::int16_t>(font.widthPercent);
    entry.angle = static_cast<std::int16_t>(font.angle);
    entry.bold = font.bold;
    entry.italic = font.italic;
    entry.colour = static_cast<std::int32_t>(colour);
    const std::uint16_t code = platform::code932FromChar(unit);
    // The character is kept as a unit when its text came as units or when code page 932 has no
    // code for it. Otherwise the code is split: 0xF040, for U+E000, gives lead byte 0xF0 and trail
    // byte 0x40.
    entry.isWide = source == TextSource::kUnits || code == 0;
    if (entry.isWide) {
        entry.unit = unit;
    } else {
        entry.leadByte = static_cast<std::uint8_t>(code >> 8);
        entry.trailByte = static_cast<std::uint8_t>(code);
    }
    return entry;
}

// Fills the entry in two steps: font, colour and character first, to ask the sink, then offsets
// and size once the ink is known. A character that has no ink or that the font lacks is left out,
// and the caller is not told.
void embedExternalChar(Job& job, CallSink& sink, const TextFont& font, platform::COLORREF colour,
                       char16_t unit, TextSource source) {
    // What the names of the pictures begin with. Old text drawing knows one kind.
    constexpr std::string_view kFromFile = "::J";
    constexpr std::string_view kDrawn = "::G";
    ExternalCharEntry entry = entryOf(font, colour, unit, source);
    // Comes before any drawing, which is the costly part, so a character that the sink holds is
    // not rendered again.
    if (sink.hasExternalChar(entry)) return;
    // An external glyph goes before the font, which is not tried even when the glyph turns out to
    // be empty.
    if (const auto glyph = findExternalGlyph(job, unit)) {
        InkPicture ink = inkOf(*glyph, colour);
        if (!ink.measure()) return;
        entry.isGlyph = 1;
        entry.offsetX = hundredthMm(ink.box.left, kGlyphDpi);
        // Measured upwards from the bottom of the square to the lowest ink, so ink that reaches
        // the last row gives 0.
        entry.offsetY = hundredthMm(kGlyphSide - ink.box.bottom, kGlyphDpi);
        setInkSize(entry, ink.box);
        // The whole square is stored, though the size in the entry is that of the ink alone.
        sink.addExternalChar(entry, job.text->sizeBasedFontWidth ? kDrawn : kFromFile,
                             ink.bitmap({0, 0, kGlyphSide, kGlyphSide}));
        return;
    }
    platform::POINT cell{};
    auto ink = inkOf(job, font, colour, unit, cell);
    if (!ink || !ink->measure()) return;
    // From the corner of the ink to that of the cell, so positive when the ink begins left of the
    // cell or above it. The bitmap is cut to the ink, and only these offsets tell where it
    // belongs.
    entry.offsetX = hundredthMm(cell.x - ink->box.left, kInkDpi);
    entry.offsetY = hundredthMm(cell.y - ink->box.top, kInkDpi);
    setInkSize(entry, ink->box);
    sink.addExternalChar(entry, kDrawn, ink->bitmap(ink->box));
}

// Turns objects of a form into the text, font and colour that they would be drawn with. It keeps
// references, and the section that is current when it is made, so it serves for one form and must
// not outlive the job, the sink or the set.
class PartCollector {
  public:
    PartCollector(Job& job, CallSink& sink, DrawnPictures& drawn)
        : job_(job), sink_(sink), drawn_(drawn), section_(job.form.section()) {}

    void collect(RecordKind kind, std::int32_t index) {
        switch (kind) {
            case TEXT:
            case TEXT2:
                return collectText(kind, index);
            case DATA:
                return collectField<DataRecord>(kind, index);
            case DATA2:
                return collectField<Data2Record>(kind, index);
            case GRID:
                return collectGrid(index);
            case BIG:
                return collectBig(index);
            default:
                return;
        }
    }

  private:
    // The font is worked out only when a private-use character is there, which spares the work for
    // other texts.
    void embed(const TextRecord& record, std::u16string_view text, TextSource source) {
        if (std::ranges::any_of(text, isPrivateUseW))
            embedExternalChars(job_, sink_, textFontOf(job_, record), record.fc, text, source);
    }

    void collectText(RecordKind kind, std::int32_t index) {
        const auto* stored = section_.record<TextRecord>(kind, index);
        if (!stored) return;
        const TextRecord record = inked(job_, *stored);
        const auto* second = section_.record<Text2Record>(kind, index);
        // With this flag at 1 the text is joined as UTF-16 units; otherwise it is joined as bytes
        // and converted from code page 932. The source goes along because entryOf chooses the form
        // of the character by it.
        if (second && second->unicode == 1)
            embed(record, joinText2StringW(section_, index), TextSource::kUnits);
        else
            embed(record, platform::utf16From932(joinTextString(section_, kind, index)),
                  TextSource::kBytes);
    }

    template <class Record>
    void collectField(RecordKind kind, std::int32_t index) {
        const auto* stored = section_.record<Record>(kind, index);
        const DataValue* value = job_.fieldValues->data(kind, index);
        // A field needs both its record in the form and a value that was set; without either there
        // is no text to search.
        if (stored && value) embed(shownField(job_, index, *stored), value->text, value->source);
    }

    void collectGrid(std::int32_t index) {
        const auto* grid = section_.record<GridRecord>(GRID, index);
        const GridValue* value = job_.fieldValues->grid(index);
        if (!grid || !value) return;
        // A row may have no value, which counts as having no such character.
        const auto hasOne = [](const auto& row) {
            return row && std::ranges::any_of(row->text, isPrivateUseW);
        };
        // Stops before the layout is built from the grid's text, which is needed only when some
        // row has a character to embed.
        if (std::ranges::none_of(value->rows, hasOne)) return;
        const GridLayout layout(*grid, section_.text(GRID, index));
        for (std::int32_t r = 0; r < kGridRows; ++r)
            if (hasOne(value->rows[r])) collectRow(*grid, index, layout, r, *value->rows[r]);
    }

    // Splits the row at the separators, one cell to a column. With three columns and two cells,
    // the second finds no further separator, takes the rest of the text and ends the walk. Cells
    // beyond the last column are ignored.
    void collectRow(const GridRecord& grid, std::int32_t index, const GridLayout& layout,
                    std::int32_t row, const DataValue& value) {
        std::u16string_view cells = value.text;
        for (std::size_t k = 0; k < layout.columns.size(); ++k) {
            const std::size_t end = cells.find(kCellSeparator);
            const GridLayout::Column& column = layout.columns[k];
            // A negative font number in the grid leaves the font to each column; otherwise the
            // grid's own font goes for the whole row.
            const bool own = grid.fontNo < 0;
            TextRecord cell{};
            cell.fontNo = static_cast<std::int16_t>(own ? column.fontNo : grid.fontNo);
            cell.fontSize = static_cast<std::int16_t>(own ? column.fontSize : grid.fontSize);
            cell.widthRatio = static_cast<std::int16_t>(own ? column.widthRatio : grid.widthRatio);
            cell.bold = static_cast<std::uint8_t>(own ? column.bold : grid.bold);
            cell.italic = static_cast<std::uint8_t>(own ? column.italic : grid.italic);
            cell.angle = layout.vertical ? 270 : 0;
            cell.fc = inkColour(job_, grid.fc);
            // Follows the grid's colour, so that an override for this cell has the last word.
            // Columns and rows count from 1 here, but k and the row from 0.
            job_.fieldValues->applyOverride(GRID, FieldAttributeId::kTextColour, index, cell.fc,
                                            static_cast<std::int32_t>(k) + 1, row + 1);
            embed(cell, cells.substr(0, end), value.source);
            if (end == cells.npos) return;
            cells.remove_prefix(end + 1);
        }
    }

    // Drawn on the recording job, which shows nothing, to know whether it can be. The picture of a
    // field comes with its own call.
    void collectBig(std::int32_t index) {
        const auto* record = section_.record<BigRecord>(BIG, index);
        if (!record) return;
        const TokenList tokens(section_.text(BIG, index));
        const bool isFixed = record->bigKind == kImage && record->fixed != 0 && !tokens[3].empty();
        const auto file = isFixed ? pictureFileOf(job_, tokens[3]) : std::nullopt;
        const std::string part = file ? embedPicture(sink_, tokens[3], *file) : "";
        // The size belongs to the key, so the same file at another size is tried again. Objects
        // without an embedded picture have an empty name, which is never put in the set, so they
        // are drawn each time.
        const DrawnPictures::key_type picture{part, record->width, record->height};
        if (drawn_.contains(picture)) return;
        drawBigObject(job_, index);
        // Remembered only when no object is missing after the drawing and no clip width is set;
        // otherwise a later page tries again.
        if (!part.empty() && job_.missingObject == kOk && job_.clipWidth <= 0)
            drawn_.insert(picture);
    }

    Job& job_;
    CallSink& sink_;
    DrawnPictures& drawn_;
    const SectionSlot& section_;
};

}  // namespace

void embedFormParts(Job& job, CallSink& sink, DrawnPictures& drawn) {
    PartCollector parts(job, sink, drawn);
    visitDrawnObjects(job,
                      [&](RecordKind kind, std::int32_t index) { parts.collect(kind, index); });
}

void embedExternalChars(Job& job, CallSink& sink, const TextFont& font, platform::COLORREF colour,
                        std::u16string_view text, TextSource source) {
    // Private-use characters of the basic plane take one unit each, so no surrogates have to be
    // joined.
    for (const char16_t unit : text)
        if (isPrivateUseW(unit)) embedExternalChar(job, sink, font, colour, unit, source);
}

std::optional<std::vector<std::uint8_t>> pictureFileOf(const Job& job, std::string_view name) {
    std::optional<std::vector<std::uint8_t>> file;
    // The job's folder goes first, so a picture there wins over one found by the bare name. The
    // bare name is also tried when the folder lacks the file.
    if (!job.imageFolder.empty()) file = readPictureFile(fileInFolder(job.imageFolder, name));
    return file ? std::move(file) : readPictureFile(name);
}

std::string embedPicture(CallSink& sink, std::string_view name, ByteView file) {
    return sink.addPicture(platform::cp932FromUtf8(platform::utf8Text(name)), file);
}

std::string embedPictureFile(const Job& job, CallSink& sink, std::string_view name) {
    const auto file = pictureFileOf(job, name);
    return file ? embedPicture(sink, name, *file) : std::string();
}

}  // namespace ox
