// Writes placed characters onto the page. A character goes one of these ways: as a picture when it
// is a user-defined one, as a path that is stroked and filled, or as plain text; on a PDF job to
// the writer, and to the shadow page for the objects that are captured from it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/form/records.h"
#include "engine/text/line_layout.h"
#include "platform/font.h"

namespace ox {

class PdfWriter;
struct OutputContext;

class CharWriter {
  public:
    // asPaths: with the brush that the caller has selected.
    CharWriter(OutputContext&, const Text2Record&, std::u16string_view text, bool asPaths);
    ~CharWriter();
    CharWriter(const CharWriter&) = delete;
    CharWriter& operator=(const CharWriter&) = delete;

    void write(const PlacedChar&);
    // To be called after the last one: the device gets its characters together.
    void flush();

  private:
    bool writeExternal(const PlacedChar&);
    void writeToDevice(const PlacedChar&);
    void writeToPdf(const PlacedChar&);
    void selectPdfFace(bool substitute);

    OutputContext& context_;
    const Text2Record& record_;
    std::u16string_view text_;
    PixelScale scale_;
    bool asPaths_;
    PdfWriter* pdf_;
    bool isPictured_;  // the page gets a picture of the text
    bool substituteSelected_ = false;
    std::vector<platform::PlacedText> plain_;  // of the device, not yet written
};

// The face for characters outside the basic plane where a PDF shows `face`: the list holds pairs of
// a face and its substitute, with commas between all; "*" stands for every face. Empty when the
// list has none.
std::string substituteFace(std::string_view list, std::string_view face);

}  // namespace ox
