// The user's settings: ~/.config/oxelreport/OxelReport101.ini, a text file that is replaced whole.
// Values that it lacks come from the machine's file of the same name under /etc/xdg, then from the
// table of keys. Two designers may run side by side: each writes only what it changed.
//
//     settings.set(keys::kGridDraw, false);
//     settings.get(keys::kFontSize);
#pragma once

#include <QHash>
#include <QSet>
#include <QString>
#include <QVariant>
#include <cstdint>

namespace designer {

struct NumberKey;
struct SwitchKey;
struct TextKey;

class Settings {
  public:
    Settings();  // reads everything

    std::int32_t get(const NumberKey& key) const;
    bool get(const SwitchKey& key) const;
    QString get(const TextKey& key) const;
    void set(const NumberKey& key, std::int32_t value);
    void set(const SwitchKey& key, bool value);
    void set(const TextKey& key, const QString& value);

    // One of several of a name, such as "ColorPalette" 31 or "PrintAreaSize" "501".
    std::int32_t get(const NumberKey& key, const QString& suffix) const;
    QString get(const TextKey& key, const QString& suffix) const;
    void set(const NumberKey& key, const QString& suffix, std::int32_t value);
    void set(const TextKey& key, const QString& suffix, const QString& value);

    // Whether the user or the machine has given a value.
    bool has(const char* name) const;

    // Writes what was changed. False when the file could not be replaced; the old one stays then,
    // and the next call tries again.
    bool save();

    // A start that has not finished. Set at the start, cleared once the window stands, each written
    // at once; a start that finds it set leaves the places of windows and toolbars alone.
    bool lastStartFailed() const { return lastStartFailed_; }
    void setStarting(bool starting);

    // The folders below exist after the call, mode 0700 for new ones.
    QString dataFolder() const;     // the user's own: report definitions, label kinds
    QString workFolder() const;     // "WorkDirectory"; empty when it cannot be used
    QString pictureFolder() const;  // "ImageDir", or else the work folder
    QString installFolder() const;  // of the program

  private:
    QVariant value(const QString& name) const;
    void change(const QString& name, const QVariant& value);

    QHash<QString, QVariant> values_;  // by section/name
    QSet<QString> changed_;
    bool lastStartFailed_ = false;
};

// The folder, made for the user alone when it is missing; empty when it cannot be written to.
QString usableFolder(const QString& path);

}  // namespace designer
