/*
 * Keeps the list of registered reports in step with a text file of one line a report. Reading goes
 * through read(), which lets a thread of its own read the file and waits a moment for it, and
 * take(), which puts the result into lines_. A timer fetches a result that comes later. Changes go
 * through change(): under the lock it reads the file anew, hands the lines to a function of the
 * caller, writes them back and then calls read(), so lines_ follows the file and is not edited
 * directly. An index into names() is an index into lines() too.
 */
#include "designer/reports/report_definitions.h"

#include <QFile>
#include <QFileInfo>
#include <QSet>
#include <chrono>
#include <thread>

#include "designer/document/change_lock.h"
#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/text_lines.h"
#include "platform/files.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "帳票定義ファイル書き込み";

using Icon = Questions::Icon;

const QString kFileName = QStringLiteral("帳票定義.txt");
const QString kNotWritten = QStringLiteral("ファイルの書き込みに失敗しました。");

// No file is an empty list. None: there is one that cannot be read.
std::optional<QStringList> readLines(const QString& path) {
    QStringList lines;
    if (!platform::fileExists(path.toStdString())) return lines;
    TextLines file;
    if (!file.open(path)) return std::nullopt;
    for (QString line; file.next(line);) lines += line;
    return lines;
}

// Gives a name for each line in the same order, so the indexes fit both lists. A name that is
// taken gets the first free number: the lines A, A, A (2) give A, A (2), A (2) (2). Empty names
// stay empty and may repeat.
QStringList namesOf(const QStringList& lines) {
    QStringList names;
    QSet<QString> taken;
    for (const QString& line : lines) {
        const QString written = trimBlanks(reportName(line));
        QString name = written;
        for (int number = 2; !name.isEmpty() && taken.contains(name); ++number)
            name = QStringLiteral("%1 (%2)").arg(written).arg(number);
        taken += name;
        names += name;
    }
    return names;
}

// The name is compared with the numbered names, so "A (2)" finds the second line of name A while
// "A" finds the first.
int findName(const QStringList& lines, const QString& name) {
    return static_cast<int>(namesOf(lines).indexOf(trimBlanks(name)));
}

}  // namespace

ReportDefinitions::ReportDefinitions(const Settings& settings, Questions& questions,
                                     QObject* parent)
    : QObject(parent), settings_(settings), questions_(questions) {
    constexpr int kOften = 500;  // ms
    late_.setInterval(kOften);
    // Asks without waiting, so the window stays alive while a server is silent. get() empties the
    // future, and take() stops the timer before it could ask an empty one.
    connect(&late_, &QTimer::timeout, this, [this] {
        if (reading_.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
            take(reading_.get());
    });
    read();
}

// Asking for the path can create the file: the copy is made when the user has none and the
// settings name no other.
QString ReportDefinitions::path() const {
    const QString chosen = settings_.get(keys::kReportDefineFile);
    if (!chosen.isEmpty()) return chosen;
    const QString own = settings_.dataFolder() + u'/' + kFileName;
    // What came with the installation is the user's beginning.
    const QString installed = settings_.installFolder() + u'/' + kFileName;
    if (!platform::fileExists(own.toStdString()) && QFileInfo::exists(installed))
        QFile::copy(installed, own);
    return own;
}

QStringList ReportDefinitions::names() const {
    return namesOf(lines_);
}

int ReportDefinitions::find(const QString& name) const {
    return findName(lines_, name);
}

void ReportDefinitions::refresh() {
    read();
    if (unreadable_ && !std::exchange(told_, true))
        questions_.tell(Icon::kWarning,
                        QStringLiteral("帳票定義ファイルを読み込めません。\n") + file_,
                        kProgramTitle);
}

void ReportDefinitions::read() {
    constexpr std::chrono::milliseconds kPatience(1000);
    const QString file = path();
    // A reading under way belongs to the other file, so its future is dropped and the thread's
    // result goes nowhere. The old lines go at once. The first call, from the constructor, has no
    // file before it and sends no otherFile().
    if (const QString before = std::exchange(file_, file); before != file) {
        reading_ = {};
        if (!std::exchange(lines_, {}).isEmpty()) Q_EMIT changed();
        if (!before.isEmpty()) Q_EMIT otherFile();
    }
    const auto isDone = [&] { return reading_.wait_for(kPatience) == std::future_status::ready; };
    // A thread that waits for a dead server cannot be ended, and one is enough.
    if (!reading_.valid() || isDone()) {
        // A reading that ended without being fetched is replaced by a new one, as the file may
        // have changed since. With both waits this can take nearly two seconds.
        std::promise<Lines> promise;
        reading_ = promise.get_future();
        // The thread may outlive this object, so it owns its copy of the path and the promise and
        // touches no member.
        std::thread([file, promise = std::move(promise)]() mutable {
            promise.set_value(readLines(file));
        }).detach();
        if (isDone()) return take(reading_.get());
    }
    late_.start();
}

// An unreadable file leaves lines_ as they were. A readable one clears told_, so that the next
// failure is told again.
void ReportDefinitions::take(const Lines& lines) {
    late_.stop();
    unreadable_ = !lines;
    if (!unreadable_) told_ = false;
    if (!lines || *lines == lines_) return;
    lines_ = *lines;
    Q_EMIT changed();
}

bool ReportDefinitions::change(const std::function<bool(QStringList&)>& work) {
    const QString file = path();
    ChangeLock lock(file);
    auto lines = lock ? readLines(file) : std::nullopt;
    if (!lines) {
        questions_.tell(Icon::kCritical, kNotWritten, kMessageTitle);
        return false;
    }
    const bool wanted = work(*lines);
    // Lines that are not wanted count as kDone, which keeps the messages below silent. The caller
    // of change() still gets false.
    const TextWrite result = wanted ? writeTextLines(file, *lines) : TextWrite::kDone;
    read();  // while no other designer replaces the file: on some shares it is away for a moment
    // The messages come after this, so that one left open does not hold the lock.
    lock.unlock();
    if (result == TextWrite::kNoWorkFile)
        questions_.tell(Icon::kWarning, QStringLiteral("テンポラリファイルが作成できません。"),
                        kMessageTitle);
    if (result == TextWrite::kFailed) questions_.tell(Icon::kCritical, kNotWritten, kMessageTitle);
    if (result == TextWrite::kDiskFull)
        questions_.tell(Icon::kCritical, kNotWritten + kNoSpace, kMessageTitle);
    return wanted && result == TextWrite::kDone;
}

bool ReportDefinitions::store(const ReportSettings& report) {
    const auto line = reportLine(report);
    if (!line) {
        questions_.tell(Icon::kCritical, kNotWritten, kMessageTitle);
        return false;
    }
    bool isFull = false;
    const bool stored = change([&](QStringList& lines) {
        const int place = findName(lines, reportName(*line));
        // The limit is for new names: with 100 lines a report of a known name is still replaced.
        isFull = place < 0 && lines.size() >= kMaxReports;
        if (place >= 0)
            lines[place] = *line;
        else if (!isFull)
            lines += *line;
        return !isFull;
    });
    if (isFull)
        questions_.tell(Icon::kInformation, QStringLiteral("登録は１００件まで可能です。"),
                        QStringLiteral("帳票登録"));
    return stored;
}

bool ReportDefinitions::remove(const QString& line) {
    return change([&](QStringList& lines) {
        // The whole line comes first because of reports with one name: by its name alone the
        // second would lead to the first.
        qsizetype place = lines.indexOf(line);
        // Another designer may have changed it since.
        if (place < 0) place = findName(lines, reportName(line));
        if (place >= 0) lines.removeAt(place);
        return true;
    });
}

bool ReportDefinitions::storePrintOptions(const QString& name, const PrintOptions& options) {
    if (name.isEmpty()) return false;
    return change([&](QStringList& lines) {
        const int place = findName(lines, name);
        if (place < 0) return false;
        constexpr int kFirst = 4;  // field of the left margin
        QStringList fields = lines[place].split(u'\t');
        // These go into the fields 4 to 7, the last as 1 or 0. A shorter line is filled up to nine
        // fields first, so a line of three gets six empty ones before the values are set.
        const int values[] = {options.marginX, options.marginY, options.scale,
                              int{options.fieldsOnly}};
        while (fields.size() <= kFirst + 4) fields += QString();
        for (int i = 0; i < 4; ++i) fields[kFirst + i] = QString::number(values[i]);
        lines[place] = fields.join(u'\t');
        return true;
    });
}

}  // namespace designer
