#include "engine/pdf/face_reader.h"

#include "platform/font.h"
#include "platform/gdi.h"

namespace ox {
namespace {

// Selected for as long as it lives.
class SelectedFont {
  public:
    SelectedFont(platform::HDC context, const std::string& face)
        : dc_(context),
          font_(platform::CreateFontA(100, 0, 0, 0, platform::FW_NORMAL, 0, 0, 0,
                                      platform::DEFAULT_CHARSET, 0, 0, 0, 0, face.c_str())),
          previous_(platform::SelectObject(dc_, font_)) {}
    ~SelectedFont() {
        platform::SelectObject(dc_, previous_);
        platform::DeleteObject(font_);
    }
    SelectedFont(const SelectedFont&) = delete;
    SelectedFont& operator=(const SelectedFont&) = delete;

  private:
    platform::HDC dc_;
    platform::HFONT font_;
    platform::HGDIOBJ previous_;
};

}  // namespace

InstalledFace readInstalledFace(platform::HDC dc, const std::string& face) {
    const SelectedFont selected(dc, face);
    InstalledFace result;

    char name[200] = {};
    platform::GetTextFaceA(dc, sizeof name, name);
    result.name = name;
    platform::TEXTMETRIC metrics;
    result.japanese = platform::GetTextMetricsA(dc, &metrics) == 0 ||
                      metrics.tmCharSet == platform::SHIFTJIS_CHARSET;
    platform::OUTLINETEXTMETRIC outline;
    if (platform::GetOutlineTextMetricsA(dc, sizeof outline, &outline) == 0) return result;

    result.scalable = true;
    result.metrics = {outline.otmTextMetrics.tmAscent, outline.otmTextMetrics.tmDescent,
                      outline.otmTextMetrics.tmInternalLeading};

    for (const std::uint32_t tag :
         {fontTag("head"), fontTag("OS/2"), fontTag("post"), fontTag("name"), fontTag("cmap"),
          fontTag("maxp"), fontTag("hhea"), fontTag("hmtx"), fontTag("GSUB"), fontTag("loca"),
          fontTag("glyf"), fontTag("cvt "), fontTag("fpgm"), fontTag("prep")}) {
        // There the first letter is the low byte.
        const auto bytes = platform::fontTable(dc, __builtin_bswap32(tag));
        if (!bytes.empty()) result.tables[tag] = bytes;
    }
    return result;
}

}  // namespace ox
