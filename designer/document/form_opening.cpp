/*
 * Reads a form file into a new EngineForm and notes where it came from. openFormFile() first
 * settles version, print mode, conversion and password, then marks the file's content, makes an
 * empty form with makeForm(), converts an old file into a work file and reads the result. A
 * failure ends it with a message, a refusal by the user without one, and either way nothing is
 * returned.
 */
#include "designer/document/form_opening.h"

#include <QCryptographicHash>
#include <QFileInfo>

#include "designer/document/setting_keys.h"
#include "include/oxedit101.h"
#include "platform/files.h"

namespace designer {
namespace {

constexpr std::int32_t kLastOldVersion = 700;   // converted before they are read
constexpr std::int32_t kLastOpenVersion = 800;  // their password is kept and never asked for

}  // namespace

bool mayWrite(const QString& path) {
    return !platform::isReadOnly(path.toStdString());
}

std::optional<QByteArray> contentMark(const QString& path) {
    const auto content = platform::readFileIfAny(path.toStdString());
    if (!content) return std::nullopt;
    // Content without bytes gets an empty mark, not the hash that SHA-1 has for no input.
    // openFormFile() falls back on the same empty mark when the content cannot be read.
    if (content->empty()) return QByteArray();
    return QCryptographicHash::hash(
        {reinterpret_cast<const char*>(content->data()), static_cast<qsizetype>(content->size())},
        QCryptographicHash::Sha1);
}

std::optional<EngineForm> makeForm(FormKind kind, std::int32_t fonts, const Settings& settings,
                                   Questions& questions) {
    const QString folder = settings.workFolder();
    if (folder.isEmpty()) {
        questions.tell(Questions::Icon::kCritical,
                       QStringLiteral("作業フォルダに書き込めません。"));
        return std::nullopt;
    }
    auto form = EngineForm::create(kind, folder, settings.get(keys::kWorkFileName));
    if (!form) {
        questions.tell(Questions::Icon::kCritical, QStringLiteral("メモリ不足です。"));
        return std::nullopt;
    }
    if (fonts) blyCopyFontInfo(fonts, form->handle());
    blyPutUndoBufferSize(form->handle(), settings.get(keys::kUndoBufferSize));
    return form;
}

Questions::PasswordAnswer askFormPassword(std::int32_t number, Questions& questions) {
    // The number that passwordNumber() makes of the typed text is compared, so the password itself
    // need not be known here.
    return questions.askPassword(
        [number](const QString& password) { return passwordNumber(password) == number; });
}

std::optional<OpenedForm> openFormFile(const QString& path, Mode mode, std::int32_t fonts,
                                       const Settings& settings, Questions& questions) {
    const auto fail = [&](const QString& message) {
        questions.tell(Questions::Icon::kCritical, message);
        return std::nullopt;
    };
    // Reports open forms that the user has not named.
    const auto failed = [&](const char* message, std::int32_t code) {
        return fail(QStringLiteral("%1 %2\n").arg(QString::fromUtf8(message)).arg(code) + path);
    };
    const std::int32_t version = blyCheckFormFileVersion(path.toUtf8().constData());
    // Here zero is a failure too, while the conversion and the reading below fail with negative
    // results only.
    if (version <= 0) return failed("フォームファイルの読み込みに失敗しました。", version);

    const bool designs = version == BLY_VARIABLE_FORM;
    if (designs && settings.get(keys::kPrintSenyouMode) == 1) return fail(kPrintsOnly);

    const bool old = version <= kLastOldVersion;
    if (old && !questions.confirm(
                   QStringLiteral("旧バージョンのフォームファイルです。変換して開きますか？")))
        return std::nullopt;

    using PasswordAnswer = Questions::PasswordAnswer;
    // Old files count as having no password, and filePasswordNumber() is not called for them.
    const std::int32_t password = old ? 0 : filePasswordNumber(path);
    PasswordAnswer answer = PasswordAnswer::kAccepted;
    // A form of version 800 keeps its number and stays kAccepted. A newer one with a password
    // starts as kCancelled, and opening goes on with that unless form design is wanted or is all
    // the form can be shown in. Only then is the user asked, and cancelling ends the opening.
    if (password != 0 && version > kLastOpenVersion) {
        answer = PasswordAnswer::kCancelled;
        if (designs || mode == Mode::kFormDesign) {
            answer = askFormPassword(password, questions);
            if (answer == PasswordAnswer::kCancelled) return std::nullopt;
        }
    }

    // Begins after the questions that wait for an answer, so the busy pointer does not show during
    // them.
    const BusyPointer busy(questions);
    // Before it is read: what is saved in between counts as somebody else's.
    const QByteArray content = contentMark(path).value_or(QByteArray());
    auto form = makeForm(FormKind::kFixed, fonts, settings, questions);
    if (!form) return std::nullopt;
    // Declared outside the block because the reading below still needs the converted file.
    std::optional<WorkFile> converted;
    if (old) {
        converted = WorkFile::create(settings.workFolder(), settings.get(keys::kWorkFileName));
        const std::int32_t result =
            converted
                ? blyFileConvVer7(path.toUtf8().constData(), converted->path().toUtf8().constData())
                : -1;
        if (result < 0) return failed("フォームファイルの変換に失敗しました。", result);
    }
    bool readOnly = false;
    const std::int32_t result = form->read(converted ? converted->path() : path, readOnly);
    if (result < 0) return failed("フォームファイルの読み込みに失敗しました。", result);
    const bool writable = mayWrite(path);
    // A damaged form in a write-protected file gets no warning, as it would be read-only anyway.
    if (readOnly && writable)
        questions.tell(Questions::Icon::kWarning,
                       QStringLiteral("壊れているページがあるため、読み取り専用で開きます。"));
    // The origin names the file that was asked for, even when a converted copy was read, so mark,
    // write permission and path all belong to the same file.
    return OpenedForm{std::move(*form),
                      {QFileInfo(path).absoluteFilePath(), content, readOnly || !writable, old,
                       designs, password, answer}};
}

}  // namespace designer
