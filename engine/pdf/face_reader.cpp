/*
 * Asks the platform's font calls for the facts of an installed face and for the glyphs it shows.
 * Fonts are selected into the caller's device context only for the time of a question, and the
 * previous one is put back afterwards. The slant is measured on an italic font of the same face,
 * the rest on an upright one.
 */
#include "engine/pdf/face_reader.h"

#include <cmath>
#include <numbers>

#include "platform/font.h"
#include "platform/gdi.h"

namespace ox {

namespace {

platform::HFONT createFont(const std::string& face, bool isItalic = false) {
    return platform::CreateFontA(100, 0, 0, 0, platform::FW_NORMAL, isItalic, 0, 0,
                                 platform::DEFAULT_CHARSET, 0, 0, 0, 0, face.c_str());
}

// Selected for as long as it lives.
class SelectedFont {
  public:
    SelectedFont(platform::HDC context, const std::string& face, bool isItalic = false)
        : dc_(context),
          font_(createFont(face, isItalic)),
          previous_(platform::SelectObject(dc_, font_)) {}
    ~SelectedFont() {
        // Put back first: a font must not be deleted while it is selected.
        platform::SelectObject(dc_, previous_);
        platform::DeleteObject(font_);
    }
    SelectedFont(const SelectedFont&) = delete;
    SelectedFont& operator=(const SelectedFont&) = delete;

  private:
    // The order matters: members are initialised as declared here, and previous_ needs both
    // others.
    platform::HDC dc_;
    platform::HFONT font_;
    platform::HGDIOBJ previous_;
};

double slantOfItalic(platform::HDC dc, const std::string& face) {
    const SelectedFont selected(dc, face, true);
    // Zeroed, so that a face without outline metrics gives a slant of 0. The angle is in tenths of
    // a degree and negative for letters leaning right: -120 becomes tan 12°, about 0.21.
    platform::OUTLINETEXTMETRIC outline{};
    platform::GetOutlineTextMetricsA(dc, sizeof outline, &outline);
    return std::tan(-outline.otmItalicAngle / 10.0 * std::numbers::pi / 180);
}

}  // namespace

InstalledFace readInstalledFace(platform::HDC dc, const std::string& face) {
    InstalledFace result;
    result.slant = slantOfItalic(dc, face);
    const SelectedFont selected(dc, face);

    char name[200] = {};
    platform::GetTextFaceA(dc, sizeof name, name);
    result.name = name;
    platform::TEXTMETRIC metrics;
    // If the call fails, the face counts as Japanese, and the unfilled metrics are not read.
    result.japanese = platform::GetTextMetricsA(dc, &metrics) == 0 ||
                      metrics.tmCharSet == platform::SHIFTJIS_CHARSET;
    platform::OUTLINETEXTMETRIC outline;
    // A face without outlines returns here with name, slant and character set filled in, but no
    // metrics and a null face.
    if (platform::GetOutlineTextMetricsA(dc, sizeof outline, &outline) == 0) return result;

    result.scalable = true;
    result.metrics = {outline.otmTextMetrics.tmAscent, outline.otmTextMetrics.tmDescent,
                      outline.otmTextMetrics.tmInternalLeading};

    result.face = platform::fontFace(dc);
    return result;
}

ShownFace::ShownFace(const std::string& face) : font_(createFont(face)) {}

ShownFace::~ShownFace() {
    platform::DeleteObject(font_);
}

InstalledGlyph ShownFace::glyphOf(platform::HDC dc, std::u16string_view character) const {
    const platform::HGDIOBJ previous = platform::SelectObject(dc, font_);
    const platform::ShownGlyph shown = platform::shownGlyph(dc, character);
    // Before any return, so that font_ is not left selected when the destructor deletes it.
    platform::SelectObject(dc, previous);
    if (shown.glyph == 0) return {};
    // Rounded to the nearest: 0.1237 em becomes 124.
    const auto perMille = [](double ems) { return static_cast<int>(std::lround(ems * 1000)); };
    return {static_cast<int>(shown.glyph), shown.ownFace,      shown.turned,
            perMille(shown.right),         perMille(shown.up), shown.face};
}

}  // namespace ox
