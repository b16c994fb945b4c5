// One form in the editing library, with the two work files that it needs. Texts go in and out as
// QString, paths too. Whoever needs a call that is not here takes handle() for that call and keeps
// it no longer: another form takes this one's place when the user opens a file.
#pragma once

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

// What is common to all calls of the library that hand over settings; see Document::view().
struct EngineSettings {
    Mode mode = Mode::kFormDesign;
    std::int32_t horizontalRuler = 0;  // device contexts
    std::int32_t verticalRuler = 0;
    std::int32_t snapMode = 1;
    std::int32_t printerDpi = 0;
    std::int32_t passwordNumber = 0;  // 0: the form has no password
    QString imageFolder;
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
    std::int32_t read(const QString& path);
    std::int32_t write(const QString& path);

    FormKind kind() const;
    std::int32_t pageCount() const;
    std::int32_t page() const;  // the current one
    QString pageKey(std::int32_t page) const;
    std::int32_t turn(std::int32_t page);  // below 0: the page has not turned

    // Of the current page. False: the engine has none.
    bool readPage(PageSettings& page) const;
    bool putPage(const PageSettings& page);
    // Tells a page that did not change where it lies. To be called after the view was handed over.
    void placePage();
    FileInfo readFileInfo() const;
    // The titles and kinsoku lists; the switches go with the view.
    void putSettings(const EngineSettings& settings, const FileInfo& info);

    Selection selection() const;
    bool hasObjects() const;  // on the current page

  private:
    EngineForm(std::int32_t handle, WorkFile pages, WorkFile other);

    std::int32_t handle_ = 0;
    WorkFile pages_;
    WorkFile other_;
};

// Of a form file; 0 for none.
std::int32_t filePasswordNumber(const QString& path);
std::int32_t passwordNumber(const QString& password);

}  // namespace designer
