// What the designer tells a document: its settings, the view that it is shown in, and the paper of
// the current page. The designer redraws after each of them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "designer-engine/form_document.h"
#include "engine/output/output_kind.h"

namespace ox {

struct DesignerSettings {
    std::int32_t mode = 0;  // 0 form design, 1 report printing, 2 report registration
    platform::HDC horizontalRulerDc = 0;
    platform::HDC verticalRulerDc = 0;
    std::int32_t rulerSize = 0;  // twips
    std::int32_t snapMode = 0;
    std::int32_t designDpi = 0;
    std::int32_t passwordCheck = 0;
    std::string workFilePath;
    std::string tempFilePath;
    std::string title;
    std::string creator;
    std::string comment;
    std::string lineHeadKinsoku;
    std::string lineEndKinsoku;
    std::string imageFolder;
};
void setDesignerSettings(FormDocument&, const DesignerSettings&);

struct DesignerView {
    OutputKind kind = OutputKind::kWindow;  // or kPrinter, which draws on secondDc
    platform::HWND window = 0;
    platform::HDC windowDc = 0;
    platform::HDC secondDc = 0;  // measures texts while the window is drawn on
    std::int32_t dpi = 0;        // 0: the target's own
    std::int32_t zoom = 100;
    std::int32_t canvasWidth = 0;  // twips, as all lengths here
    std::int32_t canvasHeight = 0;
    std::int32_t canvasScrollX = 0;
    std::int32_t canvasScrollY = 0;
    std::int32_t clipX = 0;
    std::int32_t clipY = 0;
    std::int32_t clipWidth = 0;
    std::int32_t clipHeight = 0;
    bool colourMode = true;
    platform::COLORREF canvasGridColour = 0;
    platform::COLORREF paperColour = 0;
    std::int32_t characterFill = 0;
    std::int32_t clipTextToFrame = 0;
    bool showFieldNames = false;
    bool highlightKeywordFields = false;
    bool highSpeedPrint = false;
    bool barcodeSwitch = false;
    bool sizeBasedFontWidth = false;
};
void setDesignerView(FormDocument&, const DesignerView&);

// An era is 18 bytes and replaces all others; none leaves them. -1 for another length.
std::int32_t setDesignerMarks(FormDocument&, bool markFields, std::string_view era);

// Values of fields will come in UTF-8, those of a grid's cells with tabs between them.
void takeUtf8Values(FormDocument&);

struct LabelLayout {
    std::int32_t mode = 0;  // 0: the page is one form
    std::int32_t across = 0;
    std::int32_t down = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;  // in a variable-length form the section's height
    std::int32_t gapX = 0;
    std::int32_t gapY = 0;
};

// The current page as the form has it, byte for byte. A section of a variable-length form has the
// height of its labels and neither a name nor a query.
struct DesignerPage {
    PageParameters paper{};
    std::string key;
    std::string sectionName;
    LabelLayout labels;
    std::string formQuery;
};
std::optional<DesignerPage> designerPage(const FormDocument&);     // none: there is no current page
std::int32_t setDesignerPage(FormDocument&, const DesignerPage&);  // 0, or -1 likewise

// Another form was read: its switches count from now on, and its first page is current.
void formOpened(FormDocument&);
// Another page became current: places it, and drops the values and pictures of the last one.
void pageTurned(FormDocument&);

}  // namespace ox
