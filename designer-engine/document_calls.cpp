// Documents: their life, files, pages and settings.
#include <cstring>
#include <iterator>

#include "designer-engine/call.h"
#include "designer-engine/document_file.h"
#include "designer-engine/document_pages.h"
#include "designer-engine/document_view.h"
#include "designer-engine/form_conversion.h"
#include "designer-engine/selection.h"
#include "engine/form/cut_text.h"
#include "engine/form/form_password.h"
#include "engine/job/job_table.h"
#include "engine/output/context.h"
#include "engine/output/text_state.h"

using namespace ox;

namespace {

// turn(document) makes another page current, which ends the selection. Its own records may still be
// marked from the last time that it was left: the next edit would reach them.
template <class Turn>
std::int32_t turnPage(std::int32_t form, Turn turn) {
    return withDocument(form, [&](FormDocument& document) {
        const std::int32_t result = turn(document);
        if (document.designer.selectionCount == 0) unselectAll(document);
        return result;
    });
}

}  // namespace

OX_API std::int32_t blyInitMemAlloc() {
    const std::int32_t form = guarded<kFault>([] { return openDocumentHandle(); });
    return form > 0 ? form : 0;
}

OX_API std::int32_t blyTermMemFree(std::int32_t form) {
    return guarded<kFault>(
        [&] { return findDocument(form) && closeJobHandle(form) ? kDone : kFault; });
}

OX_API std::int32_t blyFreeAllMemory(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        document.clear();
        return kDone;
    });
}

OX_API std::int32_t blySetVersion(std::int32_t form, std::int32_t version) {
    return withDocument(form, [&](FormDocument& document) {
        document.form.header.version = static_cast<std::int16_t>(version);
        return kDone;
    });
}

OX_API std::int32_t blyGetVersion(std::int32_t form) {
    return withDocument(
        form, [](FormDocument& document) { return std::int32_t{document.form.header.version}; });
}

OX_API std::int32_t blyFormFileRead(std::int32_t form, const char* path, std::int32_t* readOnly) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            bool locked = false;
            const std::int32_t result = openDocument(document, path, locked);
            *readOnly = locked;
            return result;
        },
        path, readOnly);
}

OX_API std::int32_t blyFormFileWrite(std::int32_t form, const char* path) {
    return withDocument(
        form, [&](FormDocument& document) { return saveDocument(document, path); }, path);
}

OX_API std::int32_t blyCheckFormFileVersion(const char* path) {
    return guarded<kFault>([&] { return formFileVersion(textOrEmpty(path)); });
}

OX_API std::int32_t blyFileConvVer7(const char* oldPath, const char* newPath) {
    return guarded<kFault>(
        [&] { return convertOldForm(textOrEmpty(oldPath), textOrEmpty(newPath)); });
}

OX_API std::int32_t blyReadFilePassword(const char* path) {
    return guarded<kFault>([&] { return formFilePasswordCheck(textOrEmpty(path)); });
}

OX_API std::int32_t blyGetPassword(const char* password) {
    return formPasswordCheck(textOrEmpty(password));
}

OX_API std::int32_t blyPutGlbInfo(std::int32_t form, std::int32_t mode,
                                  std::int32_t horizontalRulerDc, std::int32_t verticalRulerDc,
                                  std::int32_t rulerSize, std::int32_t snapMode,
                                  std::int32_t designDpi, std::int32_t passwordCheck,
                                  const char* workFilePath, const char* tempFilePath,
                                  const char* title, const char* creator, const char* comment,
                                  const char* lineHeadKinsoku, const char* lineEndKinsoku,
                                  const char* imageFolder) {
    return withDocument(form, [&](FormDocument& document) {
        const auto text = [](const char* given) { return std::string(textOrEmpty(given)); };
        setDesignerSettings(
            document,
            {mode, horizontalRulerDc, verticalRulerDc, rulerSize, snapMode, designDpi,
             passwordCheck, text(workFilePath), text(tempFilePath), text(title), text(creator),
             text(comment), text(lineHeadKinsoku), text(lineEndKinsoku), text(imageFolder)});
        return kDone;
    });
}

OX_API std::int32_t blyPutVbInfo(
    std::int32_t form, std::int32_t kind, std::int32_t window, std::int32_t windowDc,
    std::int32_t secondDc, std::int32_t dpi, std::int32_t zoom, std::int32_t /* currentPage */,
    std::int32_t canvasWidth, std::int32_t canvasHeight, std::int32_t canvasScrollX,
    std::int32_t canvasScrollY, std::int32_t clipX, std::int32_t clipY, std::int32_t clipWidth,
    std::int32_t clipHeight, std::int32_t colourMode, std::int32_t canvasGridColour,
    std::int32_t paperColour, std::int32_t characterFill, std::int32_t clipTextToFrame,
    std::int32_t showFieldNames, std::int32_t highlightKeywordFields, std::int32_t highSpeedPrint,
    std::int32_t barcodeSwitch, std::int32_t sizeBasedFontWidth) {
    return withDocument(form, [&](FormDocument& document) {
        DesignerView view;
        view.kind = kind == 2 ? OutputKind::kPrinter : OutputKind::kWindow;
        view.window = window;
        view.windowDc = windowDc;
        view.secondDc = secondDc;
        view.dpi = dpi;
        view.zoom = zoom;
        view.canvasWidth = canvasWidth;
        view.canvasHeight = canvasHeight;
        view.canvasScrollX = canvasScrollX;
        view.canvasScrollY = canvasScrollY;
        view.clipX = clipX;
        view.clipY = clipY;
        view.clipWidth = clipWidth;
        view.clipHeight = clipHeight;
        view.colourMode = colourMode != 0;
        view.canvasGridColour = static_cast<platform::COLORREF>(canvasGridColour);
        view.paperColour = static_cast<platform::COLORREF>(paperColour);
        view.characterFill = characterFill;
        view.clipTextToFrame = clipTextToFrame;
        view.showFieldNames = showFieldNames != 0;
        view.highlightKeywordFields = highlightKeywordFields != 0;
        view.highSpeedPrint = highSpeedPrint != 0;
        view.barcodeSwitch = barcodeSwitch != 0;
        view.sizeBasedFontWidth = sizeBasedFontWidth != 0;
        setDesignerView(document, view);
        return kDone;
    });
}

OX_API std::int32_t blyPutVbInfo2(std::int32_t form, std::int32_t markFields, const char* era) {
    return withDocument(form, [&](FormDocument& document) {
        return setDesignerMarks(document, markFields != 0, textOrEmpty(era));
    });
}

OX_API std::int32_t blyPutFormInfo(
    std::int32_t form, std::int32_t paperKind, std::int32_t orientation, std::int32_t paperWidth,
    std::int32_t paperHeight, std::int32_t areaWidth, std::int32_t areaHeight,
    std::int32_t marginLeft, std::int32_t marginTop, std::int32_t gridPitchX,
    std::int32_t gridPitchY, std::int32_t gridPitchIndexX, std::int32_t gridPitchIndexY,
    const char* pageKey, const char* sectionName, std::int32_t labelMode, std::int32_t labelsAcross,
    std::int32_t labelsDown, std::int32_t labelWidth, std::int32_t labelHeight,
    std::int32_t labelGapX, std::int32_t labelGapY, const char* formQuery) {
    return withDocument(form, [&](FormDocument& document) {
        return setDesignerPage(
            document,
            {{paperKind, orientation, paperWidth, paperHeight, areaWidth, areaHeight, marginLeft,
              marginTop, gridPitchX, gridPitchY, gridPitchIndexX, gridPitchIndexY},
             std::string(textOrEmpty(pageKey)),
             std::string(textOrEmpty(sectionName)),
             {labelMode, labelsAcross, labelsDown, labelWidth, labelHeight, labelGapX, labelGapY},
             std::string(textOrEmpty(formQuery))});
    });
}

OX_API std::int32_t blyGetFormInfo(
    std::int32_t form, std::int32_t* paperKind, std::int32_t* orientation, std::int32_t* paperWidth,
    std::int32_t* paperHeight, std::int32_t* areaWidth, std::int32_t* areaHeight,
    std::int32_t* marginLeft, std::int32_t* marginTop, std::int32_t* gridPitchX,
    std::int32_t* gridPitchY, std::int32_t* gridPitchIndexX, std::int32_t* gridPitchIndexY,
    char* sectionName, std::int32_t* labelMode, std::int32_t* labelsAcross,
    std::int32_t* labelsDown, std::int32_t* labelWidth, std::int32_t* labelHeight,
    std::int32_t* labelGapX, std::int32_t* labelGapY, char* formQuery, std::int32_t* currentSlot) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            const auto current = designerPage(document);
            if (!current) return kRefused;
            const PageParameters& page = current->paper;
            *currentSlot = document.pages.currentSlot;
            *paperKind = page.paperKind;
            *orientation = page.orientation;
            *paperWidth = page.paperWidth;
            *paperHeight = page.paperHeight;
            *areaWidth = page.areaWidth;
            *areaHeight = page.areaHeight;
            *marginLeft = page.marginLeft;
            *marginTop = page.marginTop;
            *gridPitchX = page.gridPitchX;
            *gridPitchY = page.gridPitchY;
            *gridPitchIndexX = page.gridPitchIndexX;
            *gridPitchIndexY = page.gridPitchIndexY;
            const LabelLayout& labels = current->labels;
            *labelHeight = labels.height;
            if (document.form.isVariableLength()) return kDone;
            *labelMode = labels.mode;
            *labelsAcross = labels.across;
            *labelsDown = labels.down;
            *labelWidth = labels.width;
            *labelGapX = labels.gapX;
            *labelGapY = labels.gapY;
            copyOut(current->sectionName, sectionName);
            copyOut(current->formQuery, formQuery);
            return kDone;
        },
        paperKind, orientation, paperWidth, paperHeight, areaWidth, areaHeight, marginLeft,
        marginTop, gridPitchX, gridPitchY, gridPitchIndexX, gridPitchIndexY, sectionName, labelMode,
        labelsAcross, labelsDown, labelWidth, labelHeight, labelGapX, labelGapY, formQuery,
        currentSlot);
}

OX_API std::int32_t blyGetFileInfo(std::int32_t form, std::int32_t* pageCount,
                                   std::int32_t* fontCount, std::int32_t* characterFill,
                                   std::int32_t* clipTextToFrame, std::int32_t* colourMode,
                                   std::int32_t* highSpeedPrint, char* title, char* creator,
                                   char* comment, char* lineHeadKinsoku, char* lineEndKinsoku,
                                   std::int32_t* barcodeSwitch, std::int32_t* sizeBasedFontWidth) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            const FormHeader& header = document.form.header;
            *pageCount = static_cast<std::int32_t>(document.form.directory.size());
            *fontCount = static_cast<std::int32_t>(document.form.fontTable.size());
            *characterFill = header.characterFill;
            *clipTextToFrame = header.clipTextToFrame;
            *colourMode = header.colourMode;
            *highSpeedPrint = header.highSpeedPrint;
            copyOut(storedText(header.title), title);
            copyOut(storedText(header.creator), creator);
            copyOut(storedText(header.comment), comment);
            copyOut(storedText(header.lineHeadKinsoku), lineHeadKinsoku);
            copyOut(storedText(header.lineEndKinsoku), lineEndKinsoku);
            *barcodeSwitch = document.context.barcodes.barcodeSwitch;
            *sizeBasedFontWidth = document.context.text->sizeBasedFontWidth;
            return kDone;
        },
        pageCount, fontCount, characterFill, clipTextToFrame, colourMode, highSpeedPrint, title,
        creator, comment, lineHeadKinsoku, lineEndKinsoku, barcodeSwitch, sizeBasedFontWidth);
}

OX_API std::int32_t blyPutFramePoint(std::int32_t form, std::int32_t x, std::int32_t y,
                                     std::int32_t width, std::int32_t height) {
    return withDocument(form, [&](FormDocument& document) {
        DesignerState& designer = document.designer;
        designer.frameX = x;
        designer.frameY = y;
        designer.frameWidth = width;
        designer.frameHeight = height;
        return kDone;
    });
}

OX_API std::int32_t blyPutOverFlowMode(std::int32_t form, std::int32_t fillNumbers,
                                       std::int32_t cutTexts) {
    return withDocument(form, [&](FormDocument& document) {
        document.context.masks.overflowChar = fillNumbers ? '*' : '\0';
        document.context.masks.cutOverflow = cutTexts != 0;
        return kDone;
    });
}

OX_API std::int32_t blyPutFormDrawMode(std::int32_t form, std::int32_t mode) {
    return withDocument(form, [&](FormDocument& document) {
        document.context.formDrawMode =
            mode == 2 || mode == 3 ? static_cast<FormPart>(mode) : FormPart::kAll;
        return kDone;
    });
}

OX_API std::int32_t blySetHdc(std::int32_t dc, std::int32_t form) {
    return withDocument(form, [&](FormDocument& document) {
        document.designer.keptDc = dc;
        return kDone;
    });
}

OX_API std::int32_t blyGetHdc(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) { return document.designer.keptDc; });
}

OX_API std::int32_t blySetUcode(std::int32_t form, std::int32_t) {
    return withDocument(form, [](FormDocument&) { return kDone; });
}

OX_API std::int32_t blyGetPageKey(std::int32_t form, std::int32_t page, char* key) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            constexpr std::size_t kKeyLength = 32;
            std::memset(key, 0, kKeyLength);
            const auto& directory = document.form.directory;
            if (page < 1 || std::size_t(page) > directory.size()) return kRefused;
            std::memcpy(key, directory[page - 1].pageKey, kKeyLength);
            return kDone;
        },
        key);
}

OX_API std::int32_t blyPageChange(std::int32_t form, std::int32_t page) {
    return turnPage(form, [&](FormDocument& document) { return changePage(document, page); });
}

OX_API std::int32_t blyPageDelete(std::int32_t form, std::int32_t page) {
    return turnPage(form, [&](FormDocument& document) { return deletePage(document, page); });
}

OX_API std::int32_t blyPageInsert(std::int32_t form, std::int32_t page) {
    return turnPage(form, [&](FormDocument& document) { return insertPage(document, page); });
}

OX_API std::int32_t blyPageCopy(std::int32_t form, std::int32_t page) {
    return turnPage(form, [&](FormDocument& document) { return copyPage(document, page); });
}

OX_API std::int32_t blyPageMove(std::int32_t form, std::int32_t from, std::int32_t to) {
    return turnPage(form, [&](FormDocument& document) { return movePage(document, from, to); });
}

OX_API std::int32_t GabageCollection(std::int32_t form) {
    return withDocument(form, compactPage);
}
