// The engine context: everything that one runtime job or designer document holds. The handle that
// callers pass is an id of the process-wide table in job_table.h; nothing outside sees this layout.
//
// Units: form geometry in twips, lengths at the runtime interface in 0.01 mm, zoom in percent,
// resolutions in dots per inch.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/form/error_codes.h"
#include "engine/form/form_model.h"
#include "engine/form/mask_settings.h"
#include "engine/output/output_kind.h"
#include "engine/output/selected_tools.h"
#include "engine/output/view.h"
#include "platform/gdi.h"

namespace ox {

class ScreenPictures;
class DocumentParts;
class FieldValues;
class PdfWriter;
struct PaintMemory;
struct TextState;

// What a pass over a form draws; callers give its number.
enum class FormPart : std::int32_t { kAll = 1, kFixedOnly = 2, kDataOnly = 3 };

// The target's colours, pen and brush, which come back after a pass over a form.
struct DrawState {
    platform::COLORREF savedTextColour = 0;
    platform::COLORREF savedBkColour = 0;
    std::int32_t savedBkMode = 0;
    ObjectPair savedPen;
    ObjectPair savedBrush;
    std::optional<PenKey> selectedPen;  // by the last object; unknown at the start of a pass
    std::optional<FillKey> selectedFill;
};

struct BarcodeSettings {
    std::int32_t qrCorrection = 0;  // makes the dots larger or smaller, as the next one
    std::int32_t microQrCorrection = 0;
    bool barcodeSwitch = false;  // whole pixels in a PDF too, as of older forms
};

// What the designer shows over data fields.
struct DesignAids {
    bool showFieldNames = false;
    bool markFields = false;  // in a report
    bool highlightKeywordFields = false;
};

// See shadow_page.h.
struct ShadowPage {
    ShadowPage() = default;
    ~ShadowPage();
    ShadowPage(const ShadowPage&) = delete;
    ShadowPage& operator=(const ShadowPage&) = delete;

    platform::HDC dc = 0;     // null outside a page
    platform::HDC sheet = 0;  // behind it, for one page after the other
    std::int32_t width = 0;   // device pixels
    std::int32_t height = 0;
    std::optional<platform::RECT> changed;  // by the object that is drawn
};

struct OutputContext {
    OutputContext();
    virtual ~OutputContext();
    OutputContext(const OutputContext&) = delete;
    OutputContext& operator=(const OutputContext&) = delete;

    // Devices
    OutputKind outputKind = OutputKind::kNone;
    std::unique_ptr<PdfWriter> pdfWriter;
    View view;
    platform::HDC windowDc = 0;
    std::int32_t printMode = 0;  // 0 form design, 1 a report, 2 its registration
    std::int32_t designDpi = 0;

    // Of the report document that is played; null for a job of this machine's forms and pictures.
    const DocumentParts* parts = nullptr;

    // The form and its values
    FormModel form;
    const std::unique_ptr<FieldValues> fieldValues;
    FormPart formDrawMode = FormPart::kAll;
    bool colourMode = true;  // else black and white; starts as the form's

    // Drawing
    DrawState drawState;
    std::int32_t clipX = 0;  // twips; clipping is on when clipWidth is above 0
    std::int32_t clipY = 0;
    std::int32_t clipWidth = 0;
    std::int32_t clipHeight = 0;
    std::int32_t currentObjectKind = 0;  // in the section, drawn now
    std::int32_t currentObjectIndex = 0;
    bool drawsFormOnly = false;  // it shows nothing that a program has set
    // Of the last pass over a report's form: why the first picture, chart or barcode that is
    // missing from the page could not be drawn.
    std::int32_t missingObject = kOk;
    DesignAids aids;
    const std::unique_ptr<TextState> text;
    std::shared_ptr<PaintMemory> paintMemory;        // shared for its incomplete type only
    std::shared_ptr<ScreenPictures> screenPictures;  // on windows of designers and viewers

    ShadowPage shadow;
    // destinationOf() tells from these where an object goes.
    bool highSpeedPrint = false;
    bool rasterObject = false;  // a printer cannot draw the object: see beginObjectRaster()
    bool pdfCapture = false;    // the object is to become a picture in the PDF

    std::string printerName;
    std::int32_t createWidth = 0;  // 0.01 mm, as given to oxCreate
    std::int32_t createHeight = 0;

    // Settings
    bool fillsPictureBox = true;  // key 12
    MaskSettings masks;
    char gridCellSeparator = ',';
    std::string imageFolder;
    BarcodeSettings barcodes;
    std::int32_t stringMode = 0;  // 2: the ANSI entry points take UTF-8
};

}  // namespace ox
