// Report documents: the calls of a job, page by page, with the forms, pictures and user-defined
// characters that they need. A document is checked whole when it is read and never changes
// afterwards, so that any number of players may share it and its readers look for no damage.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/output/document_parts.h"
#include "engine/recording/byte_coders.h"
#include "engine/recording/report_format.h"

namespace ox {

enum class ReadError {
    kNone,
    kNotADocument,   // the first word is of no report document, or its head is out of range
    kWrongPassword,  // or a saved document that is damaged: the two cannot be told apart
    kDamaged,
};

// A page as its job left it. Lengths of the index are in 0.01 mm, those of the printer in 0.1 mm
// and 0 where no printer settings were recorded.
struct DocumentPage {
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::int32_t top = 0;  // below the pages before it
    std::int32_t orientation = 0;
    std::int32_t paperSize = 0;
    std::int32_t paperLength = 0;
    std::int32_t paperWidth = 0;
};

class ReportDocument final : public DocumentParts {
  public:
    // Bytes of a file, a download or copyDocument: plain, stored or saved by a viewer. The password
    // counts for saved documents that have one; it is in code page 932, up to 100 bytes.
    // Null with the reason in error.
    static std::shared_ptr<const ReportDocument> read(std::vector<std::uint8_t> bytes,
                                                      std::string_view password, ReadError& error);

    // 21, 22, 31, 32, 41 or 42: what a saved document's kind begins with.
    std::int32_t family() const { return header_.documentKind / 1000; }
    std::int32_t width() const { return header_.paperWidth; }  // as given to the job, 0.01 mm
    std::int32_t height() const { return header_.paperHeight; }
    bool hasPagesOfSeveralSizes() const { return family() / 10 == 4; }
    std::string_view key(std::int32_t number) const;  // text settings 11 to 15 as 1 to 5

    // A document may have none.
    std::int32_t pageCount() const { return static_cast<std::int32_t>(segments_.size()) - 2; }
    const DocumentPage& page(std::int32_t number) const { return segments_[number].page; }

    // The recorded calls (calls.h) of segment 0, which opens the document, of the pages from 1 and
    // of the last segment, which closes it.
    ByteView calls(std::int32_t segment) const { return segments_[segment].calls; }

    // What a viewer saves again: the document, and the table of field values behind it.
    ByteView image() const { return ByteView(image_).first(imageLength_); }
    ByteView fieldTable() const { return ByteView(image_).subspan(imageLength_); }

    // Of a form, or of a file of printer settings; empty when there is none of this number.
    ByteView formBytes(std::int32_t number) const;

    std::unique_ptr<FormSource> form(std::string_view number) const override;
    std::optional<ByteView> picture(std::string_view name) const override;
    std::optional<RecordedChar> externalChar(const FormModel& form, const TextFont& font,
                                             platform::COLORREF colour,
                                             char16_t unit) const override;

  private:
    struct Segment {
        ByteView calls;
        DocumentPage page;
    };
    struct Part {
        std::string_view name;
        ByteView bytes;
    };

    struct ExternalChar {
        ExternalCharEntry entry;
        ByteView bitmap;
    };

    ReportDocument() = default;
    bool readImage();
    static bool readParts(ByteView table, ByteView names, ByteView bytes, std::vector<Part>& parts);
    bool readIndex(ByteView index, std::size_t entrySize, ByteView calls);
    void readExternalChars(ByteView table);

    std::vector<std::uint8_t> image_;
    std::size_t imageLength_ = 0;
    ReportHeader header_{};
    std::vector<Segment> segments_;
    std::vector<Part> forms_;
    std::unordered_map<std::string_view, ByteView> pictures_;
    std::unordered_multimap<char16_t, ExternalChar> externalChars_;
};

}  // namespace ox
