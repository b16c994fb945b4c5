/*
 * Reads and changes worksheets through LibreOffice Calc, with a Python script in a process of its
 * own between them. A Workbook turns each call into a JSON object on one line of the script's
 * input, and ask() waits for the line that answers. The process starts with the first request, is
 * shared by the workbooks and is replaced once it has ended. open() has to come first: it sets the
 * path that error messages end with.
 */
#include "designer/reports/workbook.h"

#include <signal.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QPointer>
#include <QProcess>
#include <QTemporaryDir>

// Resources of a static library have to be asked for, outside of any namespace.
static void loadReportResources() {
    Q_INIT_RESOURCE(reports);
}

namespace designer {
namespace {

// How the script ends when a part is missing.
enum ExitCode { kNotInstalled = 3, kNotStarted = 4 };

class Server : public QProcess {
  public:
    static Server& get() {
        // The application object is the parent and deletes the server; QPointer turns null then
        // instead of keeping a dead address.
        static QPointer<Server> server;
        if (server && server->state() == NotRunning) delete server.data();
        if (!server) server = new Server;
        return *server;
    }

    ~Server() override {
        // End of input lets the script finish by itself; after 3 s it is killed. It has to be gone
        // when this body ends, as the folder of profile_ is removed right after.
        closeWriteChannel();
        constexpr int kEndTime = 3000;  // ms
        if (state() != NotRunning && !waitForFinished(kEndTime)) stop();
    }

    // LibreOffice is a child of the script.
    void stop() {
        // A negative number kills the process group, which the script leads since setpgid in the
        // constructor. Without a process the number is 0, and kill would then hit the group of
        // this program.
        if (processId() > 0) ::kill(-static_cast<pid_t>(processId()), SIGKILL);
        waitForFinished();
    }

    QString failure() const {
        if (error() == FailedToStart || exitCode() == kNotInstalled)
            return QStringLiteral(
                "LibreOffice Calcが見つかりません。パッケージ libreoffice-calc と python3-uno を"
                "インストールして下さい。");
        return QStringLiteral("LibreOffice Calcが応答しません。");
    }

  private:
    Server() : QProcess(QCoreApplication::instance()) {
        loadReportResources();
        QFile script(QStringLiteral(":/reports/workbook_server.py"));
        // A return here leaves the state at NotRunning, which ask() finds in its loop and reports
        // through failure().
        if (!profile_.isValid() || !script.open(QIODevice::ReadOnly)) return;
        setChildProcessModifier([] { setpgid(0, 0); });
        setStandardErrorFile(QProcess::nullDevice());
        // The folder of the forms may hold a "datetime.py", which Python would run.
        setWorkingDirectory(profile_.path());
        start(QStringLiteral("/usr/bin/python3"),
              {"-I", "-c", QString::fromUtf8(script.readAll()), profile_.path()});
        waitForStarted();
    }

    const QTemporaryDir profile_;
};

// what: was asked for.
QString wordsFor(const QString& refusal, const QString& what) {
    // Refusals with words of their own come before the request. An answer that is no JSON has an
    // empty refusal and gets the words for what was asked.
    if (refusal == QLatin1String("missing")) return QStringLiteral("ファイルが見つかりません。");
    if (refusal == QLatin1String("locked"))
        return QStringLiteral("ファイルが使用中か読み取り専用のため、書き込めません。");
    if (refusal == QLatin1String("protected"))
        return QStringLiteral("保護されたセルか配列数式があるため、書き込めません。");
    if (refusal == QLatin1String("unknown") || what == QLatin1String("open"))
        return QStringLiteral("ワークブックとして開けません。");
    if (what == QLatin1String("read")) return QStringLiteral("ワークブックを読み込めません。");
    return QStringLiteral(
        "ワークブックに書き込めません。ディスクの空きとフォルダの権限を確認して下さい。");
}

}  // namespace

Workbook::Workbook(std::function<bool()> keepWaiting) : keepWaiting_(std::move(keepWaiting)) {}

Workbook::~Workbook() {
    keepWaiting_ = {};  // its owner is going too
    if (open_) ask("close", {});
}

std::optional<QJsonValue> Workbook::ask(const char* what, const QJsonObject& request) {
    Server& server = Server::get();
    QJsonObject line = request;
    line["do"] = what;
    server.write(QJsonDocument(line).toJson(QJsonDocument::Compact) + '\n');
    constexpr int kPatience = 30;  // ms between two questions whether to go on
    while (!server.canReadLine()) {
        if (server.state() == QProcess::NotRunning) {
            error_ = server.failure();
            open_ = false;
            return std::nullopt;
        }
        server.waitForReadyRead(kPatience);
        if (keepWaiting_ && !keepWaiting_()) {
            // The answer to this request could still come and be taken for that of the next one,
            // so the process has to go; get() starts another. error_ stays as it was: cancelling
            // is no error.
            server.stop();
            open_ = false;
            return std::nullopt;
        }
    }
    const QJsonObject answer = QJsonDocument::fromJson(server.readLine()).object();
    if (answer.contains("result")) return answer["result"];
    error_ = wordsFor(answer["refused"].toString(), QLatin1String(what)) + u'\n' + path_;
    return std::nullopt;
}

bool Workbook::open(const QString& path, bool change) {
    path_ = path;
    const auto sheets = ask("open", {{"path", path}, {"change", change}});
    open_ = sheets.has_value();
    sheets_.clear();
    if (sheets)
        for (const QJsonValue& sheet : sheets->toArray()) sheets_ += sheet.toString();
    return open_;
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
        for (const QJsonValue& text : row.toArray()) line.push_back(text.toString().trimmed());
    }
    return texts;
}

bool Workbook::write(const QString& sheet, QPoint topLeft, const Texts& texts) {
    QJsonArray rows;
    for (const std::vector<QString>& row : texts) {
        QJsonArray line;
        // A null text goes out as JSON null and an empty one as an empty string, so that the
        // script can tell them apart.
        for (const QString& text : row)
            line += text.isNull() ? QJsonValue() : QJsonValue(text.trimmed());
        rows += line;
    }
    return ask("write",
               {{"sheet", sheet}, {"row", topLeft.y()}, {"column", topLeft.x()}, {"texts", rows}})
        .has_value();
}

bool Workbook::save() {
    return ask("save", {}).has_value();
}

}  // namespace designer
