/*
 * Drives LibreOffice through a Python script that runs as one child process for all workbooks.
 * Opening, reading and writing go through ask(), which sends a request as one line of JSON, waits
 * for the line that answers it and turns a refusal into words for the user. The file itself is
 * replaced in save(): the script writes a new file, and its content takes the place of the old
 * one. An open() that succeeds has to come first.
 */
#include "designer/workbooks/workbook.h"

#include <signal.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QPointer>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>

#include "designer/document/text_bytes.h"
#include "engine/form/era.h"
#include "engine/form/number_text.h"
#include "platform/files.h"
#include "platform/system_error.h"
#include "platform/types.h"

namespace designer {
namespace {

// How the script ends when a part is missing.
enum ExitCode { kNotInstalled = 3, kNotStarted = 4 };

// Lives as long as the application, unless get() finds it ended and starts another. Without a
// profile folder it is not started, and ask() meets a process that does not run.
class Server : public QProcess {
  public:
    static Server& get() {
        // The application owns the server as its parent, so this pointer has to notice by itself
        // when the server is deleted.
        static QPointer<Server> server;
        if (server && server->state() == NotRunning) delete server.data();
        if (!server) server = new Server;
        return *server;
    }

    ~Server() override {
        // Its input ends, and it has 3 seconds to finish before it is killed. It has to be gone
        // before profile_ is destroyed and takes its folder along.
        closeWriteChannel();
        constexpr int kEndTime = 3000;  // ms
        if (state() != NotRunning && !waitForFinished(kEndTime)) stop();
    }

    // LibreOffice is a child of the script.
    void stop() {
        // A negative number means the whole process group, which setpgid has set up in the child.
        // With a number of 0 the signal would go to the designer's own group.
        if (processId() > 0) ::kill(-static_cast<pid_t>(processId()), SIGKILL);
        waitForFinished();
    }

    QString folder() const { return profile_.path(); }

    QString failure() const {
        if (error() == FailedToStart || exitCode() == kNotInstalled)
            return QStringLiteral(
                "LibreOffice Calcが見つかりません。パッケージ libreoffice-calc と python3-uno を"
                "インストールして下さい。");
        return QStringLiteral("LibreOffice Calcが応答しません。");
    }

  private:
    Server() : QProcess(QCoreApplication::instance()) {
        if (!profile_.isValid()) return;
        // Runs in the child before Python does. The new group has the number of the process, on
        // which stop() relies.
        setChildProcessModifier([] { setpgid(0, 0); });
        setStandardErrorFile(QProcess::nullDevice());
        // The folder of the forms may hold a "datetime.py", which Python would run.
        setWorkingDirectory(profile_.path());
        // Python and LibreOffice take texts and names of files by the locale, which may lack
        // Japanese.
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("LC_ALL", "C.UTF-8");
        environment.insert("TMPDIR", profile_.path());  // copies of workbooks go with it
        setProcessEnvironment(environment);
        const QString scripts =
            QCoreApplication::applicationDirPath() + "/../share/oxelreport/workbooks";
        QStringList arguments{"-I", "-B", scripts, profile_.path()};
        // Each name and letter goes with the year before the era's first: a start of 20190501
        // gives 2018, and 2018 + 8 is 2026 for year 8.
        for (const ox::Era& era : ox::kEras)
            for (const std::string_view name : {era.name, era.letter})
                arguments << fromBytes(name) + QString::number(era.start / 10000 - 1);
        start(QStringLiteral("/usr/bin/python3"), arguments);
        waitForStarted();
    }

    const QTemporaryDir profile_;
};

const QRegularExpression kDigit(QStringLiteral("[0-9０-９]"));

// What the script refuses, and why.
struct Refusal {
    const char* code;
    const char16_t* words;
};
constexpr Refusal kRefusals[] = {
    {"missing", u"ファイルが見つかりません。"},
    {"denied", u"ファイルを読み取る権限がありません。"},
    {"readonly", u"ファイルが読み取り専用のため、書き込めません。"},
    {"open",
     u"ファイルが他のプログラムで開かれているため、書き込めません。"
     u"閉じてからもう一度保存して下さい。"},
    {"password", u"パスワードで保護されたワークブックは開けません。"},
    {"text",
     u"ワークブックではなくテキストファイルです。"
     u"帳票登録でテキストファイルとして指定して下さい。"},
    {"unsaveable",
     u"この形式のファイルには書き込めません。"
     u"表計算ソフトでExcelブック(*.xlsx)として保存し直して下さい。"},
    {"protected", u"保護されたセルか配列数式があるため、書き込めません。"},
    {"merged", u"結合されたセルに隠れているところには、書き込めません。"},
    {"full", u"ディスクの空きが足りないため、書き込めません。"},
};

// what: was asked for.
QString wordsFor(const QString& refusal, const QString& what) {
    // A code that is not in the table gets general words, chosen by the request that failed.
    for (const auto& [code, words] : kRefusals)
        if (refusal == QLatin1String(code)) return QString::fromUtf16(words);
    if (refusal == QLatin1String("unknown") || what == QLatin1String("open"))
        return QStringLiteral("ワークブックとして開けません。");
    if (what == QLatin1String("read")) return QStringLiteral("ワークブックを読み込めません。");
    return QStringLiteral("ワークブックに書き込めません。フォルダの権限を確認して下さい。");
}

}  // namespace

Workbook::Workbook(std::function<bool()> keepWaiting) : keepWaiting_(std::move(keepWaiting)) {}

Workbook::~Workbook() {
    keepWaiting_ = {};  // its owner is going too
    if (open_) ask("close", {});
}

// Gives what stands under "result", which may be null itself, or nothing if the script refused,
// ended or was stopped. One request is under way at a time, so the next line is its answer.
std::optional<QJsonValue> Workbook::ask(const char* what, const QJsonObject& request) {
    Server& server = Server::get();
    QJsonObject line = request;
    line["do"] = what;
    // The compact form has no line breaks of its own, so the one added here ends the request.
    server.write(QJsonDocument(line).toJson(QJsonDocument::Compact) + '\n');
    constexpr int kPatience = 30;  // ms between two questions whether to go on
    while (!server.canReadLine()) {
        if (server.state() == QProcess::NotRunning) {
            error_ = server.failure();
            open_ = false;
            return std::nullopt;
        }
        // Returns as soon as output arrives; the time only limits how long keepWaiting_ goes
        // unasked.
        server.waitForReadyRead(kPatience);
        if (keepWaiting_ && !keepWaiting_()) {
            // A late answer would be taken for that of the next request. With the script killed,
            // get() starts a new one at the next use.
            server.stop();
            open_ = false;
            return std::nullopt;
        }
    }
    const QJsonObject answer = QJsonDocument::fromJson(server.readLine()).object();
    if (answer.contains("result")) return answer["result"];
    error_ = wordsFor(answer["refused"].toString(), QLatin1String(what)) + u'\n' + path_;
    if (const QString cell = answer["cell"].toString(); !cell.isEmpty())
        error_ += QStringLiteral("\nセル %1").arg(cell);
    // Where its owner is gone, it stays for ever.
    if (const QString mark = answer["mark"].toString(); !mark.isEmpty())
        error_ +=
            QStringLiteral("\n誰も開いていない場合は、ファイル %1 を削除して下さい。").arg(mark);
    return std::nullopt;
}

bool Workbook::open(const QString& path, bool change) {
    path_ = path;
    // Noted before loading, so that a change made while LibreOffice reads the file counts as
    // somebody else's in save().
    opened_ = lastWriteOf(path_);
    const auto answer = ask("open", {{"path", path}, {"change", change}});
    open_ = answer.has_value();
    if (!open_) return false;
    const QJsonValue about = *answer;
    sheets_ = about["sheets"].toVariant().toStringList();
    scratch_ = about["scratch"].toVariant().toStringList();
    writer_ = about["written"] == QLatin1String("cells")   ? Writer::kCells
              : about["written"] == QLatin1String("whole") ? Writer::kWhole
                                                           : Writer::kLossy;
    return true;
}

std::optional<Workbook::Texts> Workbook::read(const QString& sheet, const QRect& cells) {
    const auto result = ask("read", {{"sheet", sheet},
                                     {"row", cells.y()},
                                     {"column", cells.x()},
                                     {"rows", cells.height()},
                                     {"columns", cells.width()}});
    if (!result) return std::nullopt;
    Texts texts;
    for (const QJsonValue& row : result->toArray()) {
        std::vector<QString>& line = texts.emplace_back();
        for (const QJsonValue& text : row.toArray()) {
            // An error comes as an array around its name. With cells from (0, 1), the eighth text
            // of the first row finds line.size() at 7 and texts.size() at 1, which gives (7, 1).
            if (text.isArray())
                errors_ += cells.topLeft() + QPoint(static_cast<int>(line.size()),
                                                    static_cast<int>(texts.size()) - 1);
            line.push_back(trimBlanks((text.isArray() ? text[0] : text).toString()));
        }
    }
    return texts;
}

std::optional<QSet<QPoint>> Workbook::formulas(const QString& sheet, bool onlyZeros) {
    const auto result = ask("formula_places", {{"sheet", sheet}, {"only_zeros", onlyZeros}});
    if (!result) return std::nullopt;
    QSet<QPoint> cells;
    // The script puts the row first, QPoint the column.
    for (const QJsonValue& cell : result->toArray())
        cells += QPoint(cell[1].toInt(), cell[0].toInt());
    return cells;
}

std::optional<std::vector<QRect>> Workbook::mergedCells(const QString& sheet) {
    const auto result = ask("merged_areas", {{"sheet", sheet}});
    if (!result) return std::nullopt;
    std::vector<QRect> areas;
    // First row, last row, first column, last column, ends included: [0, 1, 2, 4] covers columns 2
    // to 4 of rows 0 and 1.
    for (const QJsonValue& area : result->toArray())
        areas.emplace_back(QPoint(area[2].toInt(), area[0].toInt()),
                           QPoint(area[3].toInt(), area[1].toInt()));
    return areas;
}

bool Workbook::write(const QString& sheet, const std::vector<Change>& changes) {
    QJsonArray cells;
    for (const Change& change : changes) {
        // A spreadsheet would keep the other half of a line's end as a character.
        const QString text =
            trimBlanks(change.text).replace(QLatin1String("\r\n"), QLatin1String("\n"));
        const auto number = ox::readNumber(text.toStdU16String());
        // A number needs at least one digit, in either width. Its digits travel as a string, which
        // no floating point rounds; null marks a text.
        const bool isAmount = number && text.contains(kDigit);
        cells += QJsonArray{
            change.cell.y(), change.cell.x(), text,
            isAmount ? QJsonValue(QString::fromStdString(number->digits)) : QJsonValue()};
    }
    // Without changes nothing is asked, and that counts as success.
    return cells.isEmpty() || ask("write", {{"sheet", sheet}, {"cells", cells}});
}

void Workbook::removeScratch(const QString& folder) const {
    QStringList names;
    for (const QString& begin : scratch_) names += begin + QLatin1String("*.tmp");
    // Files of other users in a shared folder stay.
    for (const QFileInfo& file : QDir(folder).entryInfoList(names, QDir::Files))
        if (file.ownerId() == geteuid()) QFile::remove(file.filePath());
}

// The new file is read into memory and deleted, whatever came of it. The old one is replaced in
// the last step, under a lock, so a refusal or a stop before that leaves it alone.
bool Workbook::save() {
    if (!open_) return false;  // error() says since when
    // LibreOffice writes links as they go from the new file: it has to lie where the old one does.
    const std::string folder = platform::folderOf(path_.toStdString());
    std::string made;
    // If single cells are written, or the folder takes no new file, the server's own folder
    // serves.
    if (writer_ != Writer::kCells) made = platform::createTemporaryFile(".", folder);
    if (made.empty())
        made = platform::createTemporaryFile(".", Server::get().folder().toStdString());
    const bool written = ask("save", {{"path", QString::fromStdString(made)}}).has_value();
    const auto content = written ? platform::readFile(made) : std::nullopt;
    platform::deleteFile(made);
    if (!written) {
        removeScratch(QString::fromStdString(folder));
        return false;
    }
    const ChangeLock lock(path_);
    // Compared under the lock, or else another holder of it could save between the comparison and
    // the replacement.
    overtaken_ = lock && lastWriteOf(path_) != opened_;
    if (overtaken_) return false;
    if (lock && content && platform::replaceFile(path_.toStdString(), *content)) {
        // Our own write must not look like somebody else's at the next save.
        opened_ = lastWriteOf(path_);
        return true;
    }
    constexpr std::uint32_t kInUse = 32;
    const std::uint32_t failure = platform::GetLastError();
    // A lock not gained and a file in use share their words, a full disk has its own, and other
    // failures get the general ones for writing.
    error_ = wordsFor(QLatin1String(!lock || failure == kInUse       ? "open"
                                    : failure == platform::kDiskFull ? "full"
                                                                     : ""),
                      QStringLiteral("save")) +
             u'\n' + path_;
    return false;
}

}  // namespace designer
