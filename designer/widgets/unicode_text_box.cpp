/*
 * Translates style texts into the palette, font and input method settings of a text field, and Qt
 * keys into key codes. set() checks a text, stores it in texts_ and calls show(), which works out
 * the whole look again from what is stored. value() reads the same texts and falls back on the
 * field itself where a colour or size is not set. load() goes through set(), so saved texts are
 * checked the same way.
 */
#include "designer/widgets/unicode_text_box.h"

#include <QFontInfo>
#include <optional>

#include "desktop/screen_font.h"

namespace designer {
namespace {

const QString kBackColour = QStringLiteral("BackColor");
const QString kForeColour = QStringLiteral("ForeColor");
const QString kImeMode = QStringLiteral("IMEMode");
const QString kFontSize = QStringLiteral("FontSize");
const QString kFontName = QStringLiteral("FontName");

const QStringList& imeModes() {
    static const QStringList kModes{"auto", "active", "inactive", "disabled"};
    return kModes;
}

// The desktop's colours, by the names of style sheets.
std::optional<QColor> colourOf(const QString& text) {
    static const QMap<QString, QPalette::ColorRole> kSystem{
        {"activecaption", QPalette::Highlight},
        {"appworkspace", QPalette::Dark},
        {"buttonface", QPalette::Button},
        {"buttonhighlight", QPalette::Light},
        {"buttonshadow", QPalette::Dark},
        {"buttontext", QPalette::ButtonText},
        {"captiontext", QPalette::HighlightedText},
        {"graytext", QPalette::Mid},
        {"highlight", QPalette::Highlight},
        {"highlighttext", QPalette::HighlightedText},
        {"infobackground", QPalette::ToolTipBase},
        {"infotext", QPalette::ToolTipText},
        {"menu", QPalette::Window},
        {"menutext", QPalette::WindowText},
        {"window", QPalette::Base},
        {"windowtext", QPalette::Text}};
    const auto role = kSystem.find(text.toLower());
    // Looked up at each call, so a role gives the application palette's colour of that moment.
    if (role != kSystem.end()) return QPalette().color(*role);
    const QColor colour(text);
    return colour.isValid() ? std::optional(colour) : std::nullopt;
}

std::optional<double> pointsOf(const QString& text) {
    // Points per unit, at 96 pixels and 72 points to the inch.
    static const QMap<QString, double> kUnits{{"pt", 1},  {"px", 0.75},      {"pc", 12},
                                              {"in", 72}, {"cm", 72 / 2.54}, {"mm", 72 / 25.4}};
    const QString size = text.trimmed().toLower();
    bool isNumber = false;
    // The last two characters are the unit: "16px" splits into 16 and 0.75, which makes 12 points.
    // A bare "12" leaves no number, and an unknown unit counts as 0, so both are refused.
    const double number = size.chopped(qMin<qsizetype>(size.size(), 2)).toDouble(&isNumber);
    const double points = number * kUnits.value(size.right(2));
    return isNumber && points > 0 ? std::optional(points) : std::nullopt;
}

const QMap<int, int>& namedKeys() {
    static const QMap<int, int> kKeys{
        {Qt::Key_Backspace, 8}, {Qt::Key_Tab, 9},     {Qt::Key_Backtab, 9},   {Qt::Key_Return, 13},
        {Qt::Key_Enter, 13},    {Qt::Key_Shift, 16},  {Qt::Key_Control, 17},  {Qt::Key_Alt, 18},
        {Qt::Key_Escape, 27},   {Qt::Key_PageUp, 33}, {Qt::Key_PageDown, 34}, {Qt::Key_End, 35},
        {Qt::Key_Home, 36},     {Qt::Key_Left, 37},   {Qt::Key_Up, 38},       {Qt::Key_Right, 39},
        {Qt::Key_Down, 40},     {Qt::Key_Insert, 45}, {Qt::Key_Delete, 46}};
    return kKeys;
}

}  // namespace

int keyCodeOf(const QKeyEvent& event) {
    constexpr int kF1 = 112;
    const int key = event.key();
    // F5 is 112 + 4 = 116.
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return kF1 + key - Qt::Key_F1;
    // Letters and digits have their ASCII codes in Qt too, as "A" with 65; an unlisted key from
    // 0x80 up gives 0.
    return namedKeys().value(key, key < 0x80 ? key : 0);
}

bool FieldStyle::set(const QString& name, const QString& text) {
    // A name other than these three is taken for a colour.
    const bool isKnown = name == kFontName   ? true
                         : name == kFontSize ? pointsOf(text).has_value()
                         : name == kImeMode  ? imeModes().contains(text, Qt::CaseInsensitive)
                                             : colourOf(text).has_value();
    if (!text.isEmpty() && !isKnown) return false;
    texts_[name] = text;
    show();
    return true;
}

QString FieldStyle::value(const QString& name) const {
    const QString text = texts_.value(name);
    if (!text.isEmpty() || name == kFontName) return text;
    if (name == kImeMode) return imeModes().front();
    if (name == kFontSize) return QString::number(QFontInfo(field_.font()).pointSizeF()) + "pt";
    return field_.palette().color(name == kBackColour ? QPalette::Base : QPalette::Text).name();
}

void FieldStyle::load(const SavedTexts& saved) {
    // A name missing from the saved texts gives an empty one, which clears an earlier setting.
    for (const QString& name : {kBackColour, kForeColour, kImeMode, kFontSize, kFontName})
        set(name, saved.value(name));
}

SavedTexts FieldStyle::saved() const {
    SavedTexts texts = texts_;
    // Written even when it was not set, then as "auto"; the other names keep what was given.
    texts[kImeMode] = value(kImeMode);
    return texts;
}

// A mode outside 0 to 3 gives an empty text, so that 4 reads back as 0.
void FieldStyle::setImeMode(int mode) {
    set(kImeMode, imeModes().value(mode));
}

int FieldStyle::imeMode() const {
    return static_cast<int>(imeModes().indexOf(value(kImeMode).toLower()));
}

void FieldStyle::show() {
    // Starts from a default palette, and below from a default font, so that a setting taken back
    // leaves no trace.
    QPalette palette;
    if (const auto colour = colourOf(texts_[kBackColour]))
        palette.setColor(QPalette::Base, *colour);
    if (const auto colour = colourOf(texts_[kForeColour]))
        palette.setColor(QPalette::Text, *colour);
    field_.setPalette(palette);

    QFont font;
    // QFontInfo gives points even for a font whose size is set in pixels, where QFont gives -1.
    const double points = pointsOf(texts_[kFontSize]).value_or(QFontInfo(font).pointSizeF());
    if (texts_[kFontName].isEmpty())
        font.setPointSizeF(points);
    else
        font = ox::screenFont(texts_[kFontName], points, false, false);
    field_.setFont(font);

    const int mode = imeMode();
    field_.setAttribute(Qt::WA_InputMethodEnabled, mode != 3);
    field_.setInputMethodHints(mode == 2 ? Qt::ImhPreferLatin : Qt::ImhNone);
}

}  // namespace designer
