// The keys of the settings and their presets. A name that ends in "…" in its comment stands for
// several values, told apart by a suffix.
#pragma once

#include <cstdint>

namespace designer {

// Numbers stand as they are; lengths are in twips and colours 0x00BBGGRR.
struct NumberKey {
    const char* name;
    std::int32_t preset;
};
// Stored as -1 and 0; any other number is yes too.
struct SwitchKey {
    const char* name;
    bool preset;
};
struct TextKey {
    const char* name;
    const char* preset;  // UTF-8
};

namespace keys {

// Main window. Widths and heights of panels in percent.
inline constexpr SwitchKey kDispPage{"DispPage", false};
inline constexpr SwitchKey kDispField{"DispField", false};
inline constexpr SwitchKey kDispProp{"DispProp", true};
inline constexpr SwitchKey kDispRuler{"DispRuler", true};
inline constexpr SwitchKey kDispStatus{"DispStatus", true};
inline constexpr NumberKey kPanelMainWidthRatio{"PanelMainWidthRatio", 80};
inline constexpr NumberKey kPanelPageHeightRatio{"PanelPageHeightRatio", 33};
inline constexpr NumberKey kScreenHeight{"ScreenHeight", 0};  // where the one before was chosen
inline constexpr NumberKey kFormLeft{"FormLeft", 0};
inline constexpr NumberKey kFormTop{"FormTop", 0};
inline constexpr NumberKey kFormWidth{"FormWidth", 0};
inline constexpr NumberKey kFormHeight{"FormHeight", 0};
inline constexpr SwitchKey kFormMaximized{"FormMaximized", false};

// Canvas.
inline constexpr SwitchKey kGridDraw{"GridDraw", true};
inline constexpr NumberKey kGridAttachMode{"GridAttachMode", 2};  // snap mode, 1 none to 4
inline constexpr NumberKey kGridWidthIndex{"GridWidthIndex", 2};  // canvasGridPitch() of paper.h
inline constexpr NumberKey kGridHeightIndex{"GridHeightIndex", 2};
inline constexpr NumberKey kPictureSize{"PictureSize", 5};  // paper code of the canvas, 2 to 5
inline constexpr NumberKey kColorGrid{"ColorGrid", 0xC0C0C0};
inline constexpr NumberKey kColorPaper{"ColorPaper", 0xFFFFFF};
inline constexpr SwitchKey kFieldNameDraw{"FieldNameDraw", false};
inline constexpr SwitchKey kKeyFieldDraw{"KeyFieldDraw", false};

// Paper and labels of the next new form.
inline constexpr NumberKey kStaticForm{"StaticForm", 1};  // 1 fixed, 0 of variable length
inline constexpr NumberKey kPaperSize{"PaperSize", 5};
inline constexpr NumberKey kPaperOrient{"PaperOrient", 2};  // 1 portrait, 2 landscape
inline constexpr NumberKey kPaperWidth{"PaperWidth", 0};
inline constexpr NumberKey kPaperHeight{"PaperHeight", 0};
inline constexpr NumberKey kDrawWidth{"DrawWidth", 16270};
inline constexpr NumberKey kDrawHeight{"DrawHeight", 11338};
inline constexpr NumberKey kDrawMarginX{"DrawMarginX", 283};
inline constexpr NumberKey kDrawMarginY{"DrawMarginY", 283};
inline constexpr SwitchKey kLabelPrint{"LabelPrint", false};

// Paper tables. … is paper code - 1 (0 to 9), 0 across or 1 down, 0 portrait or 1 landscape; the
// presets follow from the paper, see paper.h.
inline constexpr NumberKey kPrintAreaSize{"PrintAreaSize", 0};        // …
inline constexpr NumberKey kPrintAreaMargin{"PrintAreaMargin", 576};  // …
inline constexpr NumberKey kNFreeSizeCount{"NFreeSizeCount", 0};
inline constexpr TextKey kNFreeSizeName{"NFreeSizeName", ""};  // … entry 0 to 29
inline constexpr NumberKey kNFreeSize{"NFreeSize", 0};         // … entry, value 0 to 7

// Modes and wizards.
inline constexpr NumberKey kOxlibFlag{"OxlibFlag", 0};  // the working mode
inline constexpr NumberKey kPrintSenyouMode{"PrintSenyouMode", 0};
inline constexpr SwitchKey kDispFormWizard{"DispFormWizard", true};
inline constexpr SwitchKey kDispChohyoWizard{"DispChohyoWizard", true};

// What the next object looks like.
inline constexpr NumberKey kForeColor{"ForeColor", 0x000000};
inline constexpr NumberKey kBackColor{"BackColor", 0xFFFFFF};
inline constexpr NumberKey kBackMode{"BackMode", 2};
inline constexpr NumberKey kLwidth{"Lwidth", 1};
inline constexpr NumberKey kLStyle{"LStyle", 0};
inline constexpr NumberKey kLineCap{"LineCap", 0};
inline constexpr NumberKey kLineJoin{"LineJoin", 0};
inline constexpr NumberKey kGridLineWidth{"gLineWidth", 1};
inline constexpr NumberKey kGridLineStyle{"gLineStyle", 0};
inline constexpr NumberKey kGridLineCap{"gLineCap", 0};
inline constexpr NumberKey kFillPattern{"FillPattern", 0};
inline constexpr NumberKey kTextFillPattern{"TextFillPattern", 1};
inline constexpr NumberKey kRoundSize{"RoundSize", 0};
inline constexpr NumberKey kRoundPoint{"RoundPoint", 0};
inline constexpr NumberKey kArcMode{"ArcMode", 1};
inline constexpr NumberKey kFontNo{"FontNo", 0};
inline constexpr TextKey kFontFace{"FontFace", ""};  // of FontNo, whose order changes
inline constexpr NumberKey kFontSize{"FontSize", 120};
inline constexpr NumberKey kTextCharSet{"TextCharSet", 0};
inline constexpr NumberKey kBarQRLevel{"BarQRLevel", 3};
inline constexpr NumberKey kBarQRMaskNo{"BarQRMaskNo", 8};
inline constexpr NumberKey kBarQrSize{"BarQrSize", 100};

// … 0 (back colour), 1 (fore colour) to 31 and 0 to 5.
inline constexpr NumberKey kColorPalette{"ColorPalette", 0};
inline constexpr NumberKey kPaletteColor{"PaletteColor", 0};

// File information of the next new form.
inline constexpr SwitchKey kColorMode{"ColorMode", true};
inline constexpr SwitchKey kPrintMode{"PrintMode", true};
inline constexpr SwitchKey kFontPath{"FontPath", false};
// Characters that may not begin and not end a line.
inline constexpr TextKey kKinsokuCharHead{
    "KinsokuCharHead",
    "、。，．・：；？！゛゜ヽヾゝゞ々ー’）〕］｝〉》」』】°'′″℃￠％ぁぃぅぇぉっゃゅょゎ"
    "ァィゥェォッャュョヮヵヶ!%),.:;?]}｡｣､･ｧｨｩｪｫｬｭｮｯｰﾞﾟ"};
inline constexpr TextKey kKinsokuCharTail{"KinsokuCharTail", "‘（〔［｛〈《「『【￥＄$([\\{｢"};

// Files and folders. An empty folder is the one that Settings or its user says.
inline constexpr TextKey kWorkDirectory{"WorkDirectory", ""};
inline constexpr TextKey kImageDir{"ImageDir", ""};
inline constexpr TextKey kPartsDir{"PartsDir", ""};
inline constexpr TextKey kReportDefineFile{"ReportDefineFile", ""};
inline constexpr TextKey kLabelDefineFile{"LabelDefineFile", ""};
inline constexpr TextKey kGaijiFileName{"GaijiFileName", ""};
inline constexpr TextKey kRdfFileName{"RdfFileName", ""};
inline constexpr TextKey kPdfFileName{"PdfFileName", ""};
inline constexpr TextKey kGlbLastFiles{"GlbLastFiles", ""};  // … 0 (newest) to 5
inline constexpr TextKey kGlbLastParts{"GlbLastParts", ""};  // … 0 to 5
inline constexpr TextKey kWorkFileName{"WorkFileName", "$OXRTMP$"};

// Output and data.
inline constexpr NumberKey kPrinterDpi{"PrinterDpi", 0};  // 0: that of the default printer
inline constexpr TextKey kEraName{"EraName", ""};         // nothing or 18 bytes
inline constexpr SwitchKey kGridLinePrint{"GridLinePrint", false};
inline constexpr SwitchKey kFieldNamePrint{"FieldNamePrint", false};
inline constexpr NumberKey kPrinterInfoGet{"PrinterInfoGet", 0};
inline constexpr SwitchKey kOverFlowNumField{"OverFlowNumField", true};
inline constexpr SwitchKey kOverFlowCharField{"OverFlowCharField", true};
inline constexpr SwitchKey kExecRdfViewer{"ExecRdfViewer", false};
inline constexpr SwitchKey kExecPdfViewer{"ExecPdfViewer", false};
inline constexpr SwitchKey kChkFontEmbed{"ChkFontEmbed", false};
inline constexpr TextKey kSurrogateFont{"SurrogateFont", "*,SimSun-ExtB"};
inline constexpr SwitchKey kDataReadErrorHide{"DataReadErrorHide", false};

// Places of the tool windows: … Left, Top, Width, Height.
inline constexpr NumberKey kPartsForm{"PartsForm", 0};
inline constexpr NumberKey kViewForm{"ViewForm", 0};
inline constexpr NumberKey kDataForm{"DataForm", 0};

inline constexpr NumberKey kUndoBufferSize{"UndoBufferSize", 1};  // megabytes, 1 to 5

}  // namespace keys
}  // namespace designer
