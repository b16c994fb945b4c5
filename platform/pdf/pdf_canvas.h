// Drawing calls as the operators of a page, or of a part that is drawn as one. Nothing can be read
// back from them; raster operations that need what lies under them become blending.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "platform/draw/paper_picture.h"
#include "platform/pdf/pdf_faces.h"
#include "platform/pdf/pdf_pictures.h"
#include "platform/pdf/pdf_resources.h"

namespace platform::inline oxlayer {

class PdfCanvas final : public Canvas {
  public:
    PdfCanvas(PdfObjects& objects, PdfFaces& faces, PdfPictures& pictures)
        : objects_(objects), faces_(faces), pictures_(pictures) {}

    // A device pixel measures `unit` points; `origin` is the upper left corner of the first one.
    void begin(double unit, PointF origin);
    struct Content {
        std::string operators;
        PdfResources resources;
    };
    Content end();

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override;
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override;
    bool image(const DcState& state, const Image& image) override;
    bool rowImage(const DcState& state, const Image& image, const PictureRows& rows) override;
    bool dibImage(const DcState& state, const DibImage& picture) override;
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override;
    bool text(const DcState& state, const TextRun& run) override;
    bool drawByKey(const DcState& state, const Image& image) override;

  private:
    // What stays in effect until it is set anew.
    enum class Setting { Fill, Stroke, Width, Cap, Join, Dash, Blend, Font };

    void set(Setting setting, std::string_view operators);
    template <class... Pieces>
    void set(Setting setting, const Pieces&... pieces);
    void useClip(const DcState& state);
    void setBlend(Blend blend);
    void setColour(Setting setting, std::uint32_t blueLow);
    // These are false when nothing is to be painted.
    bool setSolid(Setting setting, COLORREF colour, int rop2);
    bool setBrush(const DcState& state, const Brush& brush, int rop2);
    int patternOf(const PaperPicture& tile, POINT origin);
    void addPath(const Outline& outline, double shift);
    void addBox(const std::array<PointF, 4>& box);
    void stroke(const DcState& state, const Outline& outline);
    void paint(const DcState& state, int picture, Blend blend, const std::array<POINT, 3>& corners);
    void paintRows(const DcState& state, const Image& image, const PictureRows& rows,
                   const std::array<POINT, 3>& corners);
    void showGlyphs(const GlyphGroup& group, PdfFace& face);

    PdfObjects& objects_;
    PdfFaces& faces_;
    PdfPictures& pictures_;
    std::map<ContentKey, int> patterns_;

    double unit_ = 1;
    PointF origin_;
    Content content_;
    std::shared_ptr<const Region> clip_;
    std::array<std::string, 8> settings_;  // as they were written
};

}  // namespace platform::inline oxlayer
