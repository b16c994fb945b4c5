// Printed pages as PDF: figures, text with its fonts and pictures. Nothing can be read back from
// them; raster operations that need what lies under them become blending.
#pragma once

#include <map>
#include <set>
#include <string>

#include "platform/print/page_writer.h"
#include "platform/print/paper_colour.h"
#include "platform/print/pdf_pictures.h"
#include "platform/print/readable_output.h"

typedef struct _cairo cairo_t;
typedef struct _cairo_font_face cairo_font_face_t;
typedef struct _cairo_surface cairo_surface_t;

namespace platform::inline oxlayer {

class PrintedPdf : public PageWriter {
  public:
    PrintedPdf(File& file, const std::string& title);
    ~PrintedPdf() override;

    std::int32_t startPage(const PageFrame& frame) override;
    std::int32_t endPage() override;
    std::int32_t finish() override;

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
    cairo_font_face_t* faceOf(const GlyphFont& font);
    // A page's list must not hold a picture twice, or strict readers complain. So each use on one
    // page has a name of its own, and a logo on every page is still stored once.
    std::string nameOnPage(const std::string& content);
    // False when the corners lie on one line: nothing is to be seen then.
    bool placePicture(int width, int height, const std::array<POINT, 3>& corners);
    bool isShown(const DcState& state) const;
    // standIn() is asked unless an earlier page has stored the content.
    template <typename StandIn>
    bool drawPacked(const DcState& state, const Image& image, const std::array<POINT, 3>& corners,
                    const std::string& content, Blend blend, StandIn standIn);
    void paintPicture(const Surface& picture, std::string name, bool smoothed, Blend blend);

    ReadableOutput file_;
    PdfPictureFilter filter_{file_};
    PageOrder order_;
    cairo_surface_t* surface_ = nullptr;
    cairo_t* page_ = nullptr;                    // its unit is one device pixel; null between pages
    std::map<std::string, int> picturesOnPage_;  // how often each content was drawn
    std::map<ContentKey, std::string> picturesByKey_;  // contents of those that came with a key
    std::set<std::string> shownPictures_;              // names of those that this page shows
    std::set<std::string> storedPictures_;             // and of those that earlier pages show
    // Of this document alone: a face that cairo once failed with stays of no use.
    std::map<std::string, cairo_font_face_t*> faces_;
};

}  // namespace platform::inline oxlayer
