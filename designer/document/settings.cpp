/*
 * Loads the settings into memory once, answers from there and writes back only what was changed.
 * The typed get and set functions meet in value() and change(); change() also notes the name, and
 * save() hands the noted values to store(), which merges them into the user's file as it stands on
 * disk at that moment. setStarting() goes to store() directly.
 */
#include "designer/document/settings.h"

#include <QCoreApplication>
#include <QDir>
#include <QSettings>
#include <QStandardPaths>
#include <QTemporaryDir>

#include "designer/document/change_lock.h"
#include "designer/document/setting_keys.h"
#include "platform/files.h"

namespace designer {
namespace {

constexpr auto kFormat = QSettings::IniFormat;
constexpr auto kScope = QSettings::UserScope;
constexpr auto kFolder = "oxelreport";
constexpr auto kFile = "OxelReport101";

// The section of the names in the table of keys. The two names below lie in other sections, so
// get(), set() and has() cannot reach them.
constexpr auto kTable = "Startup/";
constexpr auto kStarting = "Init/Starting";
constexpr auto kInstallFolder = "InstallDir/INSTALLDIR";

// Puts values into the user's file. Qt does not notice a disk that gets full while it writes, so it
// writes a copy, and what can be read from that takes the place of the file.
bool store(const QHash<QString, QString>& values) {
    const QString path = QSettings(kFormat, kScope, kFolder, kFile).fileName();
    if (usableFolder(QFileInfo(path).path()).isEmpty()) return false;
    // Held from the copying to the replacing. Otherwise a designer that saves in between would
    // lose its values to this older copy.
    const ChangeLock lock(path);
    const QTemporaryDir folder;
    if (!lock || !folder.isValid()) return false;
    const std::string target = path.toStdString();
    const QString copy = folder.filePath("copy.ini");
    if (platform::fileExists(target) &&
        !platform::copyFile(target, copy.toStdString(), platform::FileUse::Output))
        return false;

    // Opened by its path, a QSettings has no fallback, so allKeys() below lists the user's own
    // values and the machine's do not slip into the user's file.
    QSettings changed(copy, kFormat);
    for (auto value = values.begin(); value != values.end(); ++value)
        changed.setValue(value.key(), value.value());
    changed.sync();
    const QString written = folder.filePath("written.ini");  // Qt remembers what it wrote by name
    if (!QFile::rename(copy, written)) return false;
    const QSettings read(written, kFormat);
    for (const QString& name : changed.allKeys())
        if (read.value(name) != changed.value(name)) return false;
    const auto content = platform::readFile(written.toStdString());
    return content && platform::replaceFile(platform::resolvePath(target), *content);
}

}  // namespace

QString usableFolder(const QString& path) {
    if (path.isEmpty()) return {};
    if (!QFileInfo::exists(path)) {
        if (!QDir().mkpath(path)) return {};
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    const QFileInfo folder(path);
    return folder.isDir() && folder.isWritable() ? folder.absoluteFilePath() : QString();
}

Settings::Settings() {
    QSettings file(kFormat, kScope, kFolder, kFile);
    // allKeys() includes what only the machine's file has; where both have a name, value() gives
    // the user's.
    for (const QString& key : file.allKeys()) values_.insert(key, file.value(key));
    lastStartFailed_ = value(kStarting).toInt() != 0;
}

QVariant Settings::value(const QString& name) const {
    return values_.value(name);
}

void Settings::change(const QString& name, const QVariant& value) {
    const auto old = values_.constFind(name);
    // Compared as text because that is what the file holds: the number -1 equals a stored "-1". A
    // name without a value is noted even when it is set to its preset.
    if (old != values_.constEnd() && old->toString() == value.toString()) return;
    values_.insert(name, value);
    changed_.insert(name);
}

std::int32_t Settings::get(const NumberKey& key, const QString& suffix) const {
    bool isNumber = false;
    const std::int32_t number =
        value(kTable + QString(key.name) + suffix).toString().toInt(&isNumber);
    // Text that is no number, such as "large" for FontSize, counts as missing and gives 120.
    return isNumber ? number : key.preset;
}

QString Settings::get(const TextKey& key, const QString& suffix) const {
    const QVariant text = value(kTable + QString(key.name) + suffix);
    // A text with commas that somebody typed into the file by hand arrives as a list.
    if (text.typeId() == QMetaType::QStringList) return text.toStringList().join(", ");
    // An empty text that was stored stays empty; only a missing name gives the preset.
    return text.isValid() ? text.toString() : QString::fromUtf8(key.preset);
}

void Settings::set(const NumberKey& key, const QString& suffix, std::int32_t number) {
    change(kTable + QString(key.name) + suffix, number);
}

void Settings::set(const TextKey& key, const QString& suffix, const QString& text) {
    change(kTable + QString(key.name) + suffix, text);
}

std::int32_t Settings::get(const NumberKey& key) const {
    return get(key, QString());
}
bool Settings::get(const SwitchKey& key) const {
    // Goes through the number, so 7 is yes, 0 is no, and a word gives the preset.
    return get(NumberKey{key.name, key.preset ? -1 : 0}) != 0;
}
QString Settings::get(const TextKey& key) const {
    return get(key, QString());
}
void Settings::set(const NumberKey& key, std::int32_t number) {
    set(key, QString(), number);
}
void Settings::set(const SwitchKey& key, bool on) {
    set(NumberKey{key.name, 0}, on ? -1 : 0);
}
void Settings::set(const TextKey& key, const QString& text) {
    set(key, QString(), text);
}

bool Settings::has(const char* name) const {
    return value(kTable + QString(name)).isValid();
}

bool Settings::save() {
    if (changed_.isEmpty()) return true;
    QHash<QString, QString> values;
    for (const QString& name : changed_) values.insert(name, value(name).toString());
    if (!store(values)) return false;
    changed_.clear();
    return true;
}

void Settings::setStarting(bool starting) {
    // Passes by values_ and changed_: pending changes stay pending, and lastStartFailed() keeps
    // the answer read by the constructor.
    store({{kStarting, starting ? "-1" : "0"}});
}

QString Settings::dataFolder() const {
    return usableFolder(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) +
                        "/oxelreport");
}

QString Settings::workFolder() const {
    const QString chosen = get(keys::kWorkDirectory);
    // A chosen folder that cannot be used gives an empty path, not the data folder.
    return chosen.isEmpty() ? dataFolder() : usableFolder(chosen);
}

QString Settings::pictureFolder() const {
    const QString chosen = get(keys::kImageDir);
    return chosen.isEmpty() ? workFolder() : chosen;
}

QString Settings::installFolder() const {
    const QString folder = value(kInstallFolder).toString();
    return folder.isEmpty() ? QCoreApplication::applicationDirPath() : folder;
}

}  // namespace designer
