// A designer document: a whole form that is open for editing. The form's own section is the current
// page. What edits a form needs no more than this header; what draws it also reads the context.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "designer-engine/undo_history.h"
#include "engine/form/form_model.h"
#include "engine/output/view.h"
#include "platform/print.h"
#include "platform/types.h"

namespace ox {

class FieldValues;
class FormFileSource;
struct OutputContext;

struct PolygonPointBuffer {
    std::vector<platform::POINT> points;
    std::int32_t curve = 0;
    std::int32_t closed = 0;
    std::int32_t moveX = 0;  // added to every point when it is stored or measured
    std::int32_t moveY = 0;
    std::int32_t grabbedPoint = -1;
};

struct DesignerState {
    std::int32_t selectionCount = 0;
    std::int32_t selectedKind = 0;  // of the object selected last
    std::int32_t selectedIndex = 0;
    UndoHistory undo;
    bool recordsUndo = true;  // else every edit empties the history
    PolygonPointBuffer polygon;
    bool namesFieldsLater = false;  // a new one has a name that nobody has typed

    std::string tempFilePath;

    std::optional<platform::DEVMODE> printerSettings;  // of the printer chosen last
    std::string printerName;                           // as its dialog gave it
    std::uint16_t printerCopies = 1;                   // that the printer does not make itself

    platform::HWND window = 0;      // that messages and the clipboard belong to
    platform::HDC referenceDc = 0;  // of another device than the window, whose fonts count too
    std::int32_t referenceDpi = 0;  // the last good one of a device
    platform::HDC keptDc = 0;       // of the designer's own use
    platform::HDC horizontalRulerDc = 0;
    platform::HDC verticalRulerDc = 0;
    std::int32_t rulerSize = 0;    // twips
    std::int32_t snapMode = 0;     // 1 none, to 4
    std::int32_t canvasWidth = 0;  // twips
    std::int32_t canvasHeight = 0;
    std::int32_t canvasScrollX = 0;  // twips at the zoom
    std::int32_t canvasScrollY = 0;
    std::int32_t frameX = 0;  // visible part of the page, twips at the zoom
    std::int32_t frameY = 0;
    std::int32_t frameWidth = 0;
    std::int32_t frameHeight = 0;
    platform::COLORREF canvasGridColour = 0;
    platform::COLORREF paperColour = 0;

    void resetUndo();  // clears selection and steps: record indexes have changed their meaning
};

// Where the pages of a document are: two in memory, the others in the work file, from the form's
// data start on and in the layout of storedVersion(), whatever version the form was read from. A
// page in memory has an entry of length 0 in the form's directory, whose offset is its slot.
struct PageStore {
    std::string workFilePath;
    std::shared_ptr<FormFileSource> workFile;  // see openWorkFile
    std::int32_t currentSlot = 0;              // 0 or 1
    SectionSlot other;                         // what the other slot holds
    std::array<bool, 2> inUse{};
    std::vector<std::int32_t> usedFonts;  // ids, each once, in order of first use
};

struct FormDocument {
    explicit FormDocument(OutputContext&);  // one empty page of a fixed-length form
    FormDocument(const FormDocument&) = delete;
    FormDocument& operator=(const FormDocument&) = delete;
    void clear();  // the same again, without its work file; switches and password check value stay

    OutputContext& context;  // draws the form and outlives the document
    FormModel& form;         // these three are the context's
    FieldValues& values;
    View& view;

    DesignerState designer;
    PageStore pages;
    std::string openedAs;  // the name that was given, and the file that it meant: saved there again
    std::string foundAt;

    SectionSlot& slot(std::int32_t number) {
        return number == pages.currentSlot ? form.section() : pages.other;
    }
    std::int16_t storedVersion() const {
        return form.isVariableLength() ? kVariableFormVersion : kFixedFormVersion;
    }
    void addFirstPage();
    void dropPages();  // no page, no directory, no undo; the form's header stays
    void setFieldOrders(const std::vector<std::string>& names);  // empties the undo steps
    void dropEffects();  // that were kept for the next time that objects are drawn
};

// A handle, 0 when there is no room for one more.
std::int32_t openDocumentHandle();
// Null for a handle that is no document's. Others wait for the document as for a job (job_table.h).
std::shared_ptr<FormDocument> findDocument(std::int32_t handle);

}  // namespace ox
