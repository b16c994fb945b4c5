// Calls beside the editing of forms: fonts, the user's characters, calculated fields, samples,
// pictures and help.
#include <algorithm>

#include "designer-engine/call.h"
#include "designer-engine/document_pages.h"
#include "designer-engine/dump.h"
#include "designer-engine/external_char_maker.h"
#include "designer-engine/font_list.h"
#include "designer-engine/font_widths.h"
#include "designer-engine/picture_size.h"
#include "engine/api/field_setters.h"
#include "engine/barcode/barcode.h"
#include "engine/form/cut_text.h"
#include "engine/form/units.h"
#include "engine/paint/fill.h"
#include "engine/paint/gradient.h"
#include "platform/clipboard.h"
#include "platform/help.h"

using namespace ox;

namespace {

std::int32_t calculate(std::int32_t form, RecordKind kind) {
    return withDocument(form, [&](FormDocument& document) {
        calculateFields(document.context, kind);
        return kDone;
    });
}

// The text is made while the document is at hand, since the functions passed in need its records
// or its undo history.
template <class Text>
std::int32_t dumpToClipboard(std::int32_t form, Text text) {
    const std::int32_t result = withDocument(form, [&](FormDocument& document) {
        return platform::setClipboardText(document.designer.window, text(document)) ? kDone
                                                                                    : kRefused;
    });
    // Callers get only done or refused; other results of withDocument are folded into the refusal.
    return result == kDone ? kDone : kRefused;
}

}  // namespace

// To be called before blyGetFontName: it adds the fonts to the table and tells how much room the
// names need. The length has one more for the ending zero.
OX_API std::int32_t blyGetEnumFonts(std::int32_t form, std::int32_t* count,
                                    std::int32_t* namesLength, const char* others) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            addSystemFonts(document, textOrEmpty(others));
            *count = static_cast<std::int32_t>(document.form.fontTable.size());
            *namesLength = static_cast<std::int32_t>(fontNames(document.form).size()) + 1;
            return kDone;
        },
        count, namesLength);
}

// Takes no size for the buffer, which must have the length that blyGetEnumFonts gave. Fonts added
// to the table in between make the names longer than that.
OX_API std::int32_t blyGetFontName(std::int32_t form, char* names) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            copyOut(fontNames(document.form), names);
            return kDone;
        },
        names);
}

OX_API std::int32_t blyAddFontRead(std::int32_t form, std::int32_t count, char* names) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            // The negative count must be turned down first, as the cast would make a huge number
            // of it. A count equal to the size of the table is still allowed.
            if (count < 0 || std::size_t(count) > document.form.fontTable.size()) return kRefused;
            copyOut(newestFontNames(document.form, std::size_t(count)), names);
            return kDone;
        },
        names);
}

OX_API std::int32_t blyMakeFontInfo(std::int32_t form, const char* path, const char* face) {
    const std::int32_t result = withDocument(
        form,
        [&](FormDocument& document) {
            return makeFontWidthFile(document.view.targetDc, path, face);
        },
        path, face);
    // A fault is reported as a refusal here; other results of the font file's making pass through
    // unchanged.
    return result == kFault ? kRefused : result;
}

// The calls for the user's characters work on a file and a device context and need no form, hence
// guarded in place of withDocument.
OX_API std::int32_t blyMakeGaijiFile(std::int32_t dc, const char* path) {
    return guarded<kFault>([&] { return makeExternalCharFile(dc, textOrEmpty(path)); });
}

// Gives the number of entries that blyGetGaijiList writes, so it is the call to size that array
// with.
OX_API std::int32_t blyGetGaijiNum(const char* path) {
    return guarded<kFault>([&] {
        return static_cast<std::int32_t>(externalCharCodes(textOrEmpty(path)).codes.size());
    });
}

// Takes no array size: one 16-bit value is written for each code in the file.
OX_API std::int32_t blyGetGaijiList(const char* path, std::uint16_t* codes) {
    return guarded<kFault>([&]() -> std::int32_t {
        const ExternalCharCodes found = externalCharCodes(textOrEmpty(path));
        // Errors below -3 are reported as -3: -5 becomes -3, while -2 stays. This comes before the
        // look at the array, so an error of the file is reported even when codes is null.
        if (found.error) return std::max(found.error, -3);
        if (codes) std::ranges::copy(found.codes, codes);
        return codes ? kDone : kFault;
    });
}

OX_API std::int32_t blyDrawGaiji(std::int32_t dc, std::int32_t cellWidth, std::int32_t cellHeight,
                                 const char* path, std::int32_t code) {
    // Only the low 16 bits of the code are used.
    return guarded<kFault>([&] {
        return drawExternalChar(dc, cellWidth, cellHeight, textOrEmpty(path),
                                static_cast<std::uint16_t>(code));
    });
}

OX_API std::int32_t blyCalcDataField(std::int32_t form) {
    return calculate(form, DATA);
}

OX_API std::int32_t blyCalcDataField2(std::int32_t form) {
    return calculate(form, DATA2);
}

OX_API std::int32_t blyDrawBarcode(std::int32_t form, std::int32_t sx, std::int32_t sy,
                                   std::int32_t barHeight, const char* barSize,
                                   std::int32_t charGap, std::int32_t kind, std::int32_t checkDigit,
                                   std::int32_t angle, const char* data, char* text,
                                   std::int32_t* widthTwips, std::int32_t draw) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            // A null bar size or null data becomes an empty string here, so the checks that follow
            // can look at the call as a whole.
            const BarcodeCall call{
                sx,   sy,         barHeight, std::string(textOrEmpty(barSize)), charGap,
                kind, checkDigit, angle,     std::string(textOrEmpty(data))};
            const auto settled = settledBarcodeCall(call);
            // The order decides which result the caller sees: a negative one from the check of the
            // call comes before null data, and null data comes before a settled result of 0 or
            // more.
            if (settled && *settled < 0) return *settled;
            if (!data) return std::int32_t{kBadArgument};
            if (settled) return *settled;
            std::string readable;
            // The prefix picks the engine's function and not this exported one of the same name.
            const std::int32_t result =
                ox::blyDrawBarcode(&document.context, call, readable, *widthTwips, draw != 0);
            constexpr std::size_t kMoreThanData = 9;  // and the ending zero
            // The caller's buffer has no stated size, so the text is cut by the length of the
            // data: 12 characters of data allow 21 of text, plus the ending zero. After a negative
            // result, or for a matrix kind, the buffer is left as it was.
            if (result >= 0 && text && !isMatrixKind(kind))
                copyOut(cutText(readable, call.data.size() + kMoreThanData), text);
            return result;
        },
        widthTwips);
}

OX_API std::int32_t drawPattern(std::int32_t form, std::int32_t fillColour, std::int32_t backColour,
                                std::int8_t hueOffset, std::int8_t lightnessOffset,
                                std::int8_t saturationOffset, std::int32_t dc, std::int32_t style,
                                std::int32_t x, std::int32_t y, std::int32_t width,
                                std::int32_t height) {
    return withDocument(form, [&](FormDocument& document) {
        // As with the barcode, the prefix leads to the engine's function. Position and size go
        // through nearForm first; the device context and style are passed as they are.
        return ox::drawPattern(document.context, static_cast<platform::COLORREF>(fillColour),
                               static_cast<platform::COLORREF>(backColour), hueOffset,
                               lightnessOffset, saturationOffset, dc, style, nearForm(x),
                               nearForm(y), nearForm(width), nearForm(height));
    });
}

OX_API std::int32_t g_intfunDrawGrdSample(std::int32_t form, std::int32_t dc, std::int32_t width,
                                          std::int32_t height, std::int32_t colourMode,
                                          std::int32_t colour1, std::int32_t colour2,
                                          std::int32_t lightness, std::int32_t style,
                                          std::int32_t variant) {
    return withDocument(form, [&](FormDocument& document) {
        // The values in braces are matched by position, so their order has to follow the members
        // of the type that drawGradientSample takes.
        return drawGradientSample(
            document.context, dc,
            {colourMode, static_cast<platform::COLORREF>(colour1),
             static_cast<platform::COLORREF>(colour2), lightness, style, variant},
            nearForm(width), nearForm(height));
    });
}

OX_API std::int32_t blyCheckImageFile(const char* path, std::int32_t* width, std::int32_t* height) {
    // No form is involved, so the pointers are checked here, before any of them is used.
    if (!path || !width || !height) return kFault;
    return guarded<kFault>([&] { return pictureFileSize(path, *width, *height); });
}

// Reports done whatever comes of showing the help; blyWinHelp makes the same call but returns its
// result. The third argument is ignored in both.
OX_API std::int32_t blyHtmlHelp(std::int32_t window, const char* helpFile, std::int32_t,
                                const char* topic) {
    guarded<kFault>([&] {
        platform::showHelp(window, textOrEmpty(helpFile), textOrEmpty(topic));
        return kDone;
    });
    return kDone;
}

OX_API std::int32_t blyWinHelp(std::int32_t window, const char* helpFile, std::int32_t,
                               const char* topic) {
    return guarded<kFault>([&]() -> std::int32_t {
        return platform::showHelp(window, textOrEmpty(helpFile), textOrEmpty(topic));
    });
}

// Counts bytes up to the ending zero, so a character stored in two bytes counts as 2. Null gives
// 0.
OX_API std::int32_t blyStrlen(const char* text) {
    return static_cast<std::int32_t>(textOrEmpty(text).size());
}

OX_API std::int32_t dllTest(std::int32_t value) {
    return value;
}

OX_API std::int32_t blyDbgPrintObj(std::int32_t form) {
    return dumpToClipboard(
        form, [](FormDocument& document) { return dumpObjects(document.form.section()); });
}

OX_API std::int32_t blyDbgPrintUndo(std::int32_t form) {
    return dumpToClipboard(form,
                           [](FormDocument& document) { return dumpUndo(document.designer.undo); });
}

OX_API std::int32_t blyDbgUndoGet(std::int32_t form, std::int32_t which) {
    return withDocument(form, [&](FormDocument& document) {
        const UndoHistory& history = document.designer.undo;
        // Steps of 2, 3 and 4 elements with the first two done give 9 for all and 5 for done.
        std::int32_t all = 0;
        std::int32_t done = 0;
        for (std::size_t i = 0; i < history.steps().size(); ++i) {
            all += history.steps()[i].elements;
            // Takes over the running sum as long as the step is a done one, so it stops at the
            // last of these and stays 0 when none is done.
            if (i < history.done()) done = all;
        }
        // 0 and 2 both ask for the sum over all steps, 1 for that of the done steps only.
        switch (which) {
            case 0:
            case 2:
                return all;
            case 1:
                return done;
            default:
                return kRefused;
        }
    });
}
