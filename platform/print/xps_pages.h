// Printed pages as an XPS document. The format cannot blend: raster operations are right on white
// paper.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "platform/draw/paper_picture.h"
#include "platform/print/page_writer.h"
#include "platform/print/zip_writer.h"

namespace platform::inline oxlayer {

class XpsPages : public PageWriter, private Canvas {
  public:
    XpsPages(File& file, std::string title);
    ~XpsPages() override;

    std::int32_t startPage(const PageFrame& frame) override;
    std::int32_t endPage() override;
    std::int32_t finish() override;
    Canvas& page() override { return *this; }

  private:
    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override;
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override;
    bool image(const DcState& state, const Image& image) override;
    bool rowImage(const DcState& state, const Image& image, const PictureRows& rows) override;
    bool dibImage(const DcState& state, const DibImage& picture) override;
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override;
    bool text(const DcState& state, const TextRun& run) override;
    bool drawByKey(const DcState& state, const Image& image) override;

    struct EmbeddedFont;

    std::int32_t result(bool good) const;
    std::string clipAttribute(const DcState& state);
    // The part of a picture, stored when it is new.
    std::string picturePart(const PaperPicture& picture);
    std::string picturePart(const SharedJpeg& jpeg);
    template <typename Encode>
    std::string picturePart(const ContentKey& key, const char* extension, Encode&& encode);
    void addPicture(const DcState& state, const std::string& part, int width, int height,
                    const std::array<POINT, 3>& corners);
    // A fill as an attribute, or as an element for patterns; both empty for none.
    struct Fill {
        std::string attribute;
        std::string element;
        bool isNone() const { return attribute.empty() && element.empty(); }
    };
    Fill fillOf(const DcState& state, const Brush& brush, int rop2);
    void addPath(const DcState& state, const std::string& data, const std::string& attributes,
                 const Fill& fill);
    EmbeddedFont& fontOf(const GlyphFont& font);
    // The pages of the finished document. Copies become parts of their own, as the format wants no
    // page named twice.
    bool orderPages(std::string& content);

    ZipWriter zip_;
    const std::string title_;
    bool failed_ = false;
    // Parts of the archive.
    struct Page {
        std::size_t content;
        std::optional<std::size_t> relations;
    };
    std::vector<Page> pages_;
    PageOrder order_;
    std::string markup_;                               // of the open page
    std::set<std::string> resources_;                  // that it uses
    std::map<ContentKey, std::string> pictures_;       // parts by content
    std::map<ContentKey, std::string> picturesByKey_;  // and by the key that a picture came with
    std::map<std::string, EmbeddedFont> fonts_;
};

}  // namespace platform::inline oxlayer
