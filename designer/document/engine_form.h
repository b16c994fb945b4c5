// One form in the editing library, with the two work files that it needs. Texts go in and out as
// QString, paths too. Whoever needs a call that is not here takes handle() for that call and keeps
// it no longer: another form takes this one's place when the user opens a file.
#pragma once

#include <QByteArray>
#include <QPoint>
#include <QRect>
#include <QSize>
#include <QString>
#include <cstdint>
#include <optional>

#include "designer/document/page_settings.h"
#include "designer/document/work_files.h"

namespace designer {

struct Selection {
    std::int32_t count = 0;
    std::int32_t kind = 0;  // BLY_... of the object selected last
};

// What the canvas draws on and what it shows. Contexts and windows are those of the platform layer.
struct CanvasView {
    std::int32_t window = 0;
    std::int32_t dc = 0;
    std::int32_t dpi = 96;  // of the surface: 96 times its pixel ratio
    QSize canvas;           // twips at the zoom, as the next two
    QPoint origin;          // of the canvas on the zoomed page; (0, 0) on variable-length forms
    QRect frame;  // the visible part of the zoomed page; what is pasted lands in its middle
    std::int32_t horizontalRuler = 0;  // contexts
    std::int32_t verticalRuler = 0;
};

struct ViewOptions {
    Mode mode = Mode::kFormDesign;
    std::int32_t zoom = 100;
    std::int32_t snapMode = 1;
    std::int32_t canvasGridColour = 0;
    std::int32_t paperColour = 0xFFFFFF;
    bool fieldNames = false;
    bool keyFields = false;
    std::int32_t printer = 0;  // its context
    std::int32_t printerDpi = 0;
    bool fillNumbers = true;  // data that do not fit: "*" for numbers, and texts are cut
    bool cutTexts = true;
    QString era;
    QString imageFolder;
    std::int32_t passwordNumber = 0;  // of the form; 0: none
};

class EngineForm {
  public:
    // One empty page without a paper. None: no memory or no work files.
    static std::optional<EngineForm> create(FormKind kind, const QString& workFolder,
                                            const QString& workFileName);
    EngineForm(EngineForm&& other) noexcept;
    EngineForm& operator=(EngineForm&& other) noexcept;
    ~EngineForm();

    std::int32_t handle() const { return handle_; }

    // 0 or more is success, as blyFormFileRead and blyFormFileWrite.
    std::int32_t read(const QString& path, bool& readOnly);
    std::int32_t write(const QString& path);

    FormKind kind() const;
    std::int32_t pageCount() const;
    std::int32_t page() const;  // the current one
    QString pageKey(std::int32_t page) const;
    std::int32_t turn(std::int32_t page);  // below 0: the page has not turned

    // Of the current page. False: the engine has none.
    bool readPage(PageSettings& page) const;
    bool putPage(const PageSettings& page);
    FileInfo readFileInfo() const;
    // Everything but the page: what is drawn, how, and the form's own information.
    void show(const CanvasView& view, const ViewOptions& options, const FileInfo& info);
    // The next drawing goes to a printer. offset: twips that the page moves.
    void showOnPrinter(std::int32_t printer, std::int32_t scale, QPoint offset,
                       const FileInfo& info, bool fieldNames);
    // After a page was turned without show().
    void placePage();

    // Without it any edit is done, whatever its size, and empties the undo buffer.
    void recordUndo(bool on);

    // Steps that can be taken back and done again.
    struct Steps {
        bool back = true;
        bool again = true;

        bool operator==(const Steps&) const = default;
    };
    Steps steps() const;

    Selection selection() const;
    bool isInGroup() const;   // the selected object; its field's name selects it
    bool hasObjects() const;  // on the current page

  private:
    EngineForm(std::int32_t handle, WorkFile pages, WorkFile other);

    std::int32_t handle_ = 0;
    WorkFile pages_;
    WorkFile other_;
};

// Puts objects as the clipboard has them on the current page, where they were, and selects them.
// Below 0: the text is damaged.
std::int32_t pasteInPlace(std::int32_t form, const QByteArray& objects);

// Of a form file; 0 for none.
std::int32_t filePasswordNumber(const QString& path);
std::int32_t passwordNumber(const QString& password);

}  // namespace designer
