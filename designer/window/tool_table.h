// Every menu item and toolbar button of the designer, as one table: what it is called, where it
// stands and when it can be used. What a tool does is told to Tools.
#pragma once

#include <cstdint>
#include <span>

#include "designer/document/engine_form.h"

namespace designer {

enum class ToolKind : std::uint8_t {
    kButton,
    kToggle,  // pressed or released; of a set only one is pressed
    kCombo,
    kText,
    kMenu,
};

// Sets of working modes and of kinds of forms.
inline constexpr std::uint8_t kDesign = 1;
inline constexpr std::uint8_t kPrinting = 2;
inline constexpr std::uint8_t kRegistration = 4;
inline constexpr std::uint8_t kReports = kPrinting | kRegistration;
inline constexpr std::uint8_t kAlways = kDesign | kReports;
inline constexpr std::uint8_t kFixed = 1;
inline constexpr std::uint8_t kVariable = 2;

struct Tool {
    const char* id;
    const char* caption;  // "&" before the access key
    ToolKind kind = ToolKind::kButton;
    const char* set = nullptr;
    const char* icon = nullptr;  // of icons/
    std::uint8_t shownIn = kAlways;
    std::uint8_t enabledIn = kAlways;
    std::uint8_t forms = kFixed | kVariable;
    bool edits = false;         // not for forms that are read-only
    const char* tip = nullptr;  // when it differs from the caption
    const char* status = nullptr;
    const char* keys = nullptr;  // "Ctrl+N", several with "; " between
};

inline constexpr char kSeparator[] = "-";

// A menu or toolbar: its name and the ids of its tools.
struct ToolList {
    const char* name;
    std::span<const char* const> tools;
};

std::span<const Tool> allTools();
std::span<const char* const> menuBar();
std::span<const ToolList> menus();  // by id of the tool that opens them
std::span<const ToolList> toolbars();
inline constexpr char kDesignToolbar[] = "フォーム設計";
inline constexpr char kDrawingToolbar[] = "描画ツール";
inline constexpr char kReportToolbar[] = "帳票印刷";
inline constexpr char kRegistrationToolbar[] = "ToolBarTop2";
std::uint8_t toolbarModes(const char* name);  // that it can be seen in

// All that decides on what can be seen and used.
struct Situation {
    Mode mode = Mode::kFormDesign;
    FormKind form = FormKind::kFixed;
    bool readOnly = false;
    bool typing = false;  // a text, which has the clipboard then
    EngineForm::Steps steps = {};
};
struct ToolState {
    bool shown;
    bool enabled;
};
ToolState toolState(const Tool& tool, const Situation& situation);
bool isIn(std::uint8_t modes, Mode mode);

}  // namespace designer
