#include "designer-engine/font_widths.h"

#include <array>
#include <cstddef>
#include <vector>

#include "engine/form/cut_text.h"
#include "platform/files.h"
#include "platform/font.h"
#include "platform/gdi.h"

namespace ox {
namespace {

constexpr std::int32_t kMeasuringHeight = 16000;  // pixels; widths fit 16 bits

enum Style { kNormal, kItalic, kBold, kBoldItalic, kStyleCount };

struct FontWidthHeader {
    std::int32_t height;                  // of "A"
    std::int32_t widths[kStyleCount][2];  // of "A" and of a kanji
    std::int32_t reserved36;
    std::int16_t styleDiffers[3];  // italic, bold, both: widths unlike the normal ones
    std::int16_t singleByteCodes;
    std::int16_t doubleByteCodes;
    std::int16_t reserved50;
    std::int16_t proportional;
    std::int16_t hasDoubleByte;
    char face[35];
    char reserved91[5];
};
static_assert(sizeof(FontWidthHeader) == 96 && offsetof(FontWidthHeader, face) == 56);

// The face in one style, on a device context of its own.
class MeasuredFont {
  public:
    MeasuredFont(platform::HDC like, std::string_view face, bool doubleByte, Style style)
        : dc_(platform::CreateCompatibleDC(like)) {
        platform::LOGFONT font;
        font.lfHeight = kMeasuringHeight;
        font.lfWidth = doubleByte ? kMeasuringHeight / 2 : 0;
        font.lfWeight =
            style == kBold || style == kBoldItalic ? platform::FW_BOLD : platform::FW_NORMAL;
        font.lfItalic = style == kItalic || style == kBoldItalic;
        font.lfCharSet = platform::DEFAULT_CHARSET;
        storeText(font.lfFaceName, face);
        font_ = platform::CreateFontIndirectA(&font);
        if (dc_ && font_) previous_ = platform::SelectObject(dc_, font_);
    }
    ~MeasuredFont() {
        if (previous_) platform::SelectObject(dc_, previous_);
        if (font_) platform::DeleteObject(font_);
        if (dc_) platform::DeleteDC(dc_);
    }
    MeasuredFont(const MeasuredFont&) = delete;
    MeasuredFont& operator=(const MeasuredFont&) = delete;

    bool ready() const { return previous_ != 0; }
    bool hasDoubleByte() const {
        return (platform::GetFontLanguageInfo(dc_) & platform::GCP_DBCS) != 0;
    }
    bool fixedPitch() const {
        platform::TEXTMETRIC metrics;
        return platform::GetTextMetricsA(dc_, &metrics) != 0 &&
               (metrics.tmPitchAndFamily & platform::TMPF_FIXED_PITCH) == 0;
    }
    platform::SIZE size(std::int32_t code) const {
        const char bytes[] = {static_cast<char>(code >> 8), static_cast<char>(code)};
        platform::SIZE extent;
        const bool single = code < 256;
        platform::GetTextExtentPoint32A(dc_, bytes + single, single ? 1 : 2, &extent);
        return extent;
    }

  private:
    platform::HDC dc_ = 0;
    platform::HFONT font_ = 0;
    platform::HGDIOBJ previous_ = 0;
};

std::vector<std::int32_t> measuredCodes(bool doubleByte) {
    std::vector<std::int32_t> codes;
    for (std::int32_t code = 1; code <= 254; ++code) codes.push_back(code);
    if (!doubleByte) return codes;
    for (std::int32_t lead = 0x81; lead <= 0xEF; ++lead) {
        if (lead == 0xA0) lead = 0xE0;
        for (std::int32_t trail = 0x40; trail <= 0xFC; ++trail) codes.push_back(lead << 8 | trail);
    }
    return codes;
}

}  // namespace

std::int32_t makeFontWidthFile(platform::HDC dc, std::string_view path, std::string_view face) {
    const bool doubleByte = [&] {
        const MeasuredFont font(dc, face, false, kNormal);
        return font.ready() && font.hasDoubleByte();
    }();
    const std::array<MeasuredFont, kStyleCount> fonts{{{dc, face, doubleByte, kNormal},
                                                       {dc, face, doubleByte, kItalic},
                                                       {dc, face, doubleByte, kBold},
                                                       {dc, face, doubleByte, kBoldItalic}}};
    for (const MeasuredFont& font : fonts)
        if (!font.ready()) return -1;

    constexpr std::int32_t kFirstDoubleByte = 0x8140;
    FontWidthHeader header{};
    const std::vector<std::int32_t> codes = measuredCodes(doubleByte);
    std::vector<std::array<std::int16_t, kStyleCount>> widths(codes.size());
    const std::int32_t single = fonts[kNormal].size(1).cx;
    const std::int32_t twofold = fonts[kNormal].size(kFirstDoubleByte).cx;
    for (std::size_t i = 0; i < codes.size(); ++i) {
        for (std::size_t style = 0; style < kStyleCount; ++style) {
            const std::int32_t width = fonts[style].size(codes[i]).cx;
            widths[i][style] = static_cast<std::int16_t>(width);
            if (style != kNormal && widths[i][style] != widths[i][kNormal])
                header.styleDiffers[style - 1] = 1;
        }
        if (widths[i][kNormal] != static_cast<std::int16_t>(codes[i] < 256 ? single : twofold))
            header.proportional = 1;
    }

    // Another face lends the characters that this one lacks, with widths of its own.
    if (fonts[kNormal].fixedPitch()) header.proportional = 0;

    constexpr std::int32_t kKanji = 0x8ABF;
    header.height = fonts[kNormal].size('A').cy;
    for (std::size_t style = 0; style < kStyleCount; ++style) {
        header.widths[style][0] = fonts[style].size('A').cx;
        header.widths[style][1] = doubleByte ? fonts[style].size(kKanji).cx : 0;
    }
    header.singleByteCodes = 254;
    header.doubleByteCodes = 8883;
    header.hasDoubleByte = doubleByte;
    storeText(header.face, face);

    platform::FileReplacer file(path);
    if (!file || !file.write(&header, sizeof header)) return -1;
    if (header.proportional) {
        std::vector<std::int16_t> stored;
        for (const auto& width : widths)
            for (std::size_t style = 0; style < kStyleCount; ++style)
                if (style == kNormal || header.styleDiffers[style - 1])
                    stored.push_back(width[style]);
        if (!file.write(stored.data(), stored.size() * sizeof stored[0])) return -1;
    }
    if (!file.commit()) return -1;
    return header.proportional ? 2 : 1;
}

}  // namespace ox
