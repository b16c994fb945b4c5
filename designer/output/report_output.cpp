/*
 * Turns the records of a report, or the current page of a form in design, into a print, a report
 * document or a PDF file. makeOutput refuses a target that is also a source, offers to save the
 * form, asks before it overwrites a file and then runs an OutputMaker. That lists the items,
 * chooses the section, opens the job, sets form and options, draws and closes, and stops at the
 * first step that fails. The steps share the job, the form path and the section key. What could
 * not be shown is told after a complete output.
 */
#include "designer/output/report_output.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <vector>

#include "designer/document/form_opening.h"
#include "designer/document/forms_folder.h"
#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/document/work_files.h"
#include "designer/output/fill_fields.h"
#include "designer/reports/text_lines.h"
#include "engine/api/draw_form.h"
#include "engine/job/job_context.h"
#include "engine/job/job_form.h"
#include "engine/job/job_table.h"
#include "engine/job/settings.h"
#include "engine/recording/recorded_job.h"
#include "include/oxapi.h"
#include "platform/system_error.h"
#include "platform/types.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

constexpr std::int32_t kNoPrinterResolution = -106;

// Keeps references to the session, its document and the request, so it must not outlive them.
// mark() opens no job and may be called before run().
class OutputMaker {
  public:
    // Members are initialised in the order of their declaration. labels_, withData_, form_ and
    // draw_ read document_, so document_ has to stay declared before them.
    OutputMaker(ReportSession& session, const ReportOutputRequest& request)
        : session_(session),
          document_(session.document()),
          request_(request),
          labels_(document_.pageSettings().labels.on ? session.recordsPerPage() : 0),
          withData_(document_.mode() != Mode::kFormDesign) {}
    // Closes the job that a failed step left open. This body runs before copy_ is destroyed, so
    // the engine is done with the copied form by then.
    ~OutputMaker() {
        if (job_ > 0) ox::closeAnyJob(job_);
    }
    OutputMaker(const OutputMaker&) = delete;
    OutputMaker& operator=(const OutputMaker&) = delete;

    bool run();
    // Tells what goes into a file from what went into another.
    QByteArray mark() const;

  private:
    // One drawing of the form. Records count from 0 and pages from 1: the third label on page 2 of
    // sheets with 12 labels is {14, 2, 3}.
    struct Item {
        int record;
        int page;
        int label = 0;  // from 1; 0 on a form that is no label sheet
    };
    std::vector<Item> items() const;
    bool open();
    bool begin();
    bool draw(const std::vector<Item>& items);
    bool finish();

    bool prepareSection();
    std::int32_t setForm() const;
    void setUp() const;
    void setBookmark(const Item& item, const QStringList& names) const;
    void setLook() const;
    void note(int record, const std::vector<FieldFiller::Refusal>& refusals);
    void noteTotals(int record);
    void noteDrawn(int record, std::int32_t result);
    void tellLacks();
    bool fail(std::int32_t result) const;
    bool fail(const QString& message, std::int32_t result) const;
    QString reasonOf(std::int32_t result) const;

    ReportSession& session_;
    Document& document_;
    const ReportOutputRequest& request_;
    const int labels_;  // of a sheet; 0: no label sheet
    const bool withData_;
    // What setForm() gives the engine to read: the document's own file, or the copy after
    // prepareSection() has made one.
    QString form_ = document_.path();
    QString section_;  // its key; empty on a form that has none
    // Filled when the section needed a key of its own. It has to live as long as the job, since
    // form_ then names this file.
    std::optional<WorkFile> copy_;
    // Report documents have such a form by its sections only.
    std::int32_t (*const draw_)(std::int32_t job, std::int32_t mode) =
        document_.isVariable() && request_.target == ox::OutputKind::kReport ? oxDrawSection
                                                                             : oxDrawForm;
    // Above 0 only while a job is open.
    std::int32_t job_ = 0;
    QStringList lacks_;  // of the pages, which are made all the same
};

// Returns false so that a step can end with it. The number follows the message directly, hence the
// blank at the end of the messages: "印刷エラー " and -42 give "印刷エラー -42".
bool OutputMaker::fail(const QString& message, std::int32_t result) const {
    document_.questions().tell(Icon::kCritical,
                               message + QString::number(result) + reasonOf(result),
                               messageTitle(request_.target));
    return false;
}

// In lines of its own, for what a user can mend.
QString OutputMaker::reasonOf(std::int32_t result) const {
    // Names the document's file even if the engine was reading the copy, whose path would tell the
    // user nothing.
    if (result == OX_ERR_OPEN_FILE)
        return QStringLiteral("\nフォームファイルを開くことができません。\n") + document_.path();
    const bool writes = result == OX_ERR_WRITE_FILE || result == OX_ERR_CREATE_FILE;
    if (!writes || request_.path.isEmpty()) return {};
    // Asked before folder and file are looked at: on a full disk both may be writable, and the
    // checks below would name a wrong reason.
    if (platform::GetLastError() == platform::kDiskFull)
        return u'\n' + kNoSpace + u'\n' + request_.path;
    const QFileInfo file(request_.path);
    const QFileInfo folder(file.absolutePath());
    // A missing folder is not writable either, so without this check it would be told as a lack of
    // permission.
    if (!folder.isDir()) return QStringLiteral("\nフォルダがありません。\n") + folder.filePath();
    const bool allowed = folder.isWritable() && (!file.exists() || file.isWritable());
    return (allowed ? QStringLiteral("\nファイルに書き込むことができません。\n")
                    : QStringLiteral("\nファイルに書き込む権限がありません。\n")) +
           file.filePath();
}

bool OutputMaker::fail(std::int32_t result) const {
    switch (request_.target) {
        case ox::OutputKind::kReport:
            return fail(QStringLiteral("RDFファイル作成エラー "), result);
        case ox::OutputKind::kPdf:
            return fail(QStringLiteral("PDFファイル作成エラー "), result);
        default:
            return fail(QStringLiteral("印刷エラー "), result);
    }
}

// Page p covers the records from (p - 1) * perPage on. With 30 records on sheets of 12, page 3
// begins at record 24 and breaks off at 30, which leaves 6 labels. An empty list is possible, as
// for even pages from 1 to 1.
std::vector<OutputMaker::Item> OutputMaker::items() const {
    std::vector<Item> items;
    const int perPage = std::max(labels_, 1);
    // In form design the requested pages do not count; the default range is page 1 alone.
    const PageRange range = withData_ ? request_.pages : PageRange{};
    // A form without fields is output once.
    const ReportData& data = session_.data();
    // perPage records fill just page 1: one item on a plain form, a whole sheet of labels
    // otherwise. Later pages of the range add nothing, as their first record is already behind the
    // end.
    const int records = !withData_ || data.columnCount() == 0 ? perPage
                        : range.isAll                         ? session_.outputCount()
                                                              : data.recordCount();
    for (int page = range.first; page <= range.last; ++page) {
        if (!range.has(page)) continue;
        for (int place = 0; place < perPage; ++place) {
            const int record = (page - 1) * perPage + place;
            if (record >= records) break;
            items.push_back({record, page, labels_ > 0 ? place + 1 : 0});
        }
    }
    if (request_.target != ox::OutputKind::kPrinter) return items;
    // A vector must not be given a range of itself to insert, so the single set is kept apart.
    // With 3 copies of 5 items the loop runs twice and leaves 15, set after set.
    const std::vector<Item> once = items;
    for (int copy = PagePrinter::copies(document_.handle()); copy > 1; --copy)
        items.insert(items.end(), once.begin(), once.end());
    return items;
}

// The engine finds a section by its key, which copies share and new ones lack. Such a section goes
// out under a key of its own, from a copy of the form.
bool OutputMaker::prepareSection() {
    if (!document_.isVariable()) return true;
    const QStringList names = document_.pageKeys();
    section_ = document_.pageKey(document_.page());
    if (!section_.isEmpty() && names.count(section_) == 1) return true;
    // Counts up from the page number to the first key that no page has. On page 3, with "3" and
    // "4" taken, the section becomes "5".
    for (int number = document_.page(); section_.isEmpty() || names.contains(section_); ++number)
        section_ = QString::number(number);

    const Settings& settings = document_.settings();
    auto form = makeForm(FormKind::kVariable, 0, settings, document_.questions());
    if (!form) return false;
    copy_ = WorkFile::create(settings.workFolder(), settings.get(keys::kWorkFileName));
    if (!copy_) return fail(OX_ERR_CREATE_FILE);
    bool readOnly = false;
    PageSettings page;
    if (form->read(form_, readOnly) < 0 || form->turn(document_.page()) < 0 ||
        !form->readPage(page))
        return fail(OX_ERR_OPEN_FILE);
    page.key = section_;
    if (!form->putPage(page) || form->write(copy_->path()) < 0) return fail(OX_ERR_CREATE_FILE);
    // Set after the copy is written, because the read above still needs the original path. The new
    // key exists in the copy only, so form_ and section_ have to change together.
    form_ = copy_->path();
    return true;
}

// Names a section by its key and any other page by its number. Scale and margins of the request
// count on a printer only; files get the defaults of PrintOptions.
std::int32_t OutputMaker::setForm() const {
    const bool prints = request_.target == ox::OutputKind::kPrinter;
    const PrintOptions print = prints ? request_.print : PrintOptions{};
    // The margins of the print dialog count also on forms that begin in the printer's edge. The own
    // margin of others keeps its size when they are scaled.
    const QPoint margin = document_.pageSettings().margin;
    const QPoint edge = document_.printer().metrics().offset;
    const bool beginsInEdge = margin.x() < edge.x() || margin.y() < edge.y();
    // Has to precede oxSetForm. At 100 % no margin has to be kept from scaling, so the mode is set
    // whatever the form. At other scales an edge reached in one direction is enough.
    if (prints && (print.scale == 100 || beginsInEdge))
        oxSetLong(job_, ox::SetLongKey::kOriginMode, 0);
    // The options hold mm and the engine takes hundredths of them: a margin of 20 goes out as
    // 2000.
    constexpr int kPerMm = 100;
    const bool section = document_.isVariable();
    return oxSetForm(job_, form_.toUtf8().constData(),
                     section ? ox::kSectionByKey : document_.page(), section_.toUtf8().constData(),
                     print.scale, print.marginX * kPerMm, print.marginY * kPerMm);
}

bool OutputMaker::open() {
    // The job parameters take a pointer and a length, so these bytes must last through both
    // attempts.
    const QByteArray path = request_.path.toUtf8();
    // Asks for the printer's context in each call, so that the second attempt gets the one that
    // reopen() made.
    const auto create = [&] {
        job_ = ox::createAnyJob(
            {static_cast<std::int32_t>(request_.target),
             0,
             request_.target == ox::OutputKind::kPrinter ? document_.printer().dc() : 0,
             0,
             0,
             0,
             {path.constData(), static_cast<std::size_t>(path.size())}});
        return job_ > 0;
    };
    if (create()) return true;
    // A printer may have been set up anew since its context was made.
    if (request_.target == ox::OutputKind::kPrinter && oxGetOpenError() == kNoPrinterResolution &&
        document_.printer().reopen(document_.handle())) {
        document_.pushView();
        if (create()) return true;
    }
    return fail(oxGetOpenError());
}

// Errors in here are told but do not end the run. begin() calls this after setForm(), because
// paper and orientation are asked of the job.
void OutputMaker::setUp() const {
    const Settings& settings = document_.settings();
    // An empty text is not sent, so an empty setting leaves the engine as it is. For a PDF without
    // surrogateFonts the substitute fonts named below stay in force.
    const auto set = [this](std::int32_t key, const QString& text) {
        if (!text.isEmpty()) oxSetString(job_, key, text.toUtf8().constData());
    };
    set(ox::SetStringKey::kSubstituteFonts, QStringLiteral("*,SimSun-ExtB,*"));
    set(ox::SetStringKey::kEra, settings.get(keys::kEraName));
    set(ox::SetStringKey::kPictureFolder, settings.pictureFolder());
    if (request_.target == ox::OutputKind::kPdf) {
        if (request_.embedFonts) set(ox::SetStringKey::kPdfEmbed, QStringLiteral("*"));
        set(ox::SetStringKey::kSubstituteFonts, request_.surrogateFonts);
    }
    if (request_.target != ox::OutputKind::kReport) return;
    const std::int32_t orientation = oxGetLong(job_, OX_GET_ORIENTATION);
    const std::int32_t paper = oxGetLong(job_, OX_GET_PAPER);
    // Negative answers are errors. Both values are looked at, so one run may tell two.
    for (const std::int32_t result : {orientation, paper})
        if (result < 0) fail(QStringLiteral("oxGetLong Error "), result);
    const std::int32_t result = oxSetDevMode(
        job_, 1, "", QByteArray::number(orientation) + "," + QByteArray::number(paper));
    if (result < 0) fail(QStringLiteral("フォーム設定エラー "), result);
}

bool OutputMaker::begin() {
    // First of all, since setForm() and setUp() already pass UTF-8 texts.
    oxSetLong(job_, ox::SetLongKey::kStringMode, OX_STRINGS_UTF8);
    if (const std::int32_t result = setForm(); result < 0) return fail(result);
    setUp();
    constexpr int kLongestName = 32;
    QString name = session_.settings().name;
    if (name.isEmpty() && request_.target == ox::OutputKind::kPrinter)
        name = document_.printedName();
    // The name is shortened as text and converted afterwards, so no character is cut within its
    // UTF-8 bytes. Any result other than 0 is a failure here.
    const std::int32_t result =
        oxStartDoc(job_, leftBytes(name, kLongestName).toUtf8().constData(), "");
    return result == 0 || fail(QStringLiteral("印刷開始エラー "), result);
}

// The page of the data is found under the value of the key field, that of a form under its key.
void OutputMaker::setBookmark(const Item& item, const QStringList& names) const {
    QString name;
    // value() gives an empty name for an index outside the list, and an empty name sets no
    // bookmark. A sheet of labels takes the name of its first record: page 2 of sheets with 12
    // labels uses names[12].
    if (!withData_)
        name = labels_ > 0 ? QString() : names.value(document_.page() - 1);
    else
        name = names.value((item.page - 1) * std::max(labels_, 1));
    constexpr int kLongest = 100;
    name = name.trimmed().left(kLongest);
    // left() counts UTF-16 units and may part a surrogate pair. If the 100th unit is the first
    // half of "𠮷", it is dropped and 99 remain.
    if (!name.isEmpty() && name.back().isHighSurrogate()) name.chop(1);
    if (!name.isEmpty())
        oxSetStringW(job_, ox::SetStringKey::kBookmark,
                     reinterpret_cast<const char16_t*>(name.utf16()));
}

// draw() calls this for each item ahead of fill(), so that separator and overflow rules are set
// when the values arrive.
void OutputMaker::setLook() const {
    oxSetString(job_, ox::SetStringKey::kCellSeparator, "\t");
    oxSetLong(job_, ox::SetLongKey::kColourMode, request_.colour);
    oxSetLong(job_, ox::SetLongKey::kOverflow, request_.cutTexts);
    if (!request_.numberFill.isEmpty())
        oxSetString(job_, ox::SetStringKey::kOverflow, request_.numberFill.toUtf8().constData());
}

// That the options cut a long text is no lack.
void OutputMaker::note(int record, const std::vector<FieldFiller::Refusal>& refusals) {
    // A number that is too long is noted even if texts may be cut. Field and value go into one
    // arg() call, so that a "%3" within the field's name is not taken for a place. Record 2 gives
    // "3件目 base10 10万円".
    for (const auto& [field, value, result, isText] : refusals)
        if (result != OX_ERR_TOO_LONG || !isText || !request_.cutTexts)
            lacks_ += QStringLiteral("%1件目 %2 %3").arg(record + 1).arg(field, value).trimmed();
}

// Has to follow fill(), as the totals are worked out from the values of the record. Needs an open
// job, since the result of findJob() is dereferenced.
void OutputMaker::noteTotals(int record) {
    QStringList names;
    for (const std::string& name : ox::missingTotals(*ox::findJob(job_))) names += fromBytes(name);
    if (!names.isEmpty())
        lacks_ += QStringLiteral("%1件目 計算できない、または桁数が足りない計算式 %2")
                      .arg(record + 1)
                      .arg(names.join(QStringLiteral("、")));
}

// A negative result does not stop the output. The line about a font bears no record number, so
// that tellLacks() can reduce it to one for each face.
void OutputMaker::noteDrawn(int record, std::int32_t result) {
    if (result == OX_ERR_EMBED_FONT) {
        char face[300] = "";
        oxGetString(job_, OX_STRING_FACE, face);
        lacks_ += QStringLiteral("フォントの埋め込みができません。 ") + QString::fromUtf8(face);
    } else if (result == OX_ERR_EMBED_CHARACTER) {
        lacks_ += QStringLiteral("%1件目 文字 U+%2")
                      .arg(record + 1)
                      .arg(oxGetLong(job_, OX_GET_CHARACTER), 4, 16, QChar(u'0'));
    } else if (result < 0 && result != OX_ERR_FONT) {
        lacks_ += QStringLiteral("%1件目 表示できない画像、グラフまたはバーコードがあります。")
                      .arg(record + 1);
    }
}

void OutputMaker::tellLacks() {
    lacks_.removeDuplicates();  // copies have the same
    if (lacks_.isEmpty()) return;
    document_.questions().tell(
        Icon::kWarning, QStringLiteral("出力できないものがありました。\n") + firstLines(lacks_),
        messageTitle(request_.target));
}

// A sheet goes on while the label numbers rise. After 11, 12, 1 the page ends behind 12; on plain
// forms every label is 0, so each item ends its page. Copies begin with a label that is not higher
// and so get a new sheet.
bool OutputMaker::draw(const std::vector<Item>& items) {
    const FieldFiller filler(session_);
    const QStringList names = withData_ ? session_.recordNames() : document_.pageKeys();
    const bool fieldsOnly =
        request_.target == ox::OutputKind::kPrinter && request_.print.fieldsOnly;
    for (std::size_t i = 0; i < items.size(); ++i) {
        const Item& item = items[i];
        if (item.label > 0) oxSetLong(job_, ox::SetLongKey::kLabel, item.label);
        setBookmark(item, names);
        setLook();
        if (withData_) {
            note(item.record, filler.fill(job_, item.record));
            noteTotals(item.record);
        }
        noteDrawn(item.record, draw_(job_, fieldsOnly ? OX_DRAW_FIELDS : OX_DRAW_ALL));
        const bool isSameSheet = i + 1 < items.size() && items[i + 1].label > item.label;
        if (isSameSheet) continue;
        if (const std::int32_t result = oxEndPage(job_); result < 0) {
            // Returning here skips finish(), so the destructor closes the job.
            oxAbortDoc(job_);
            return fail(result);
        }
    }
    return true;
}

// The job is closed even if oxEndDoc failed. exchange() clears job_ first, so the destructor does
// not close it again. If both calls fail, the error of closing is told.
bool OutputMaker::finish() {
    const std::int32_t ended = oxEndDoc(job_);
    const std::int32_t closed = ox::closeAnyJob(std::exchange(job_, 0));
    if (closed < 0) return fail(closed);
    return ended >= 0 || fail(QStringLiteral("oxEndDoc Error "), ended);
}

bool OutputMaker::run() {
    const std::vector<Item> items = this->items();
    // Nothing to output counts as success, and returning before open() means that no file is made.
    if (items.empty()) return true;
    if (!(prepareSection() && open() && begin() && draw(items) && finish())) return false;
    tellLacks();
    return true;
}

// The fixed texts of a form may have changed, and those of its pages differ.
QByteArray OutputMaker::mark() const {
    QCryptographicHash hash(QCryptographicHash::Sha1);
    // The zero at the end keeps neighbours apart: "ab", "c" would otherwise give the same bytes as
    // "a", "bc".
    const auto add = [&](const QString& text) { hash.addData((text + QChar(u'\0')).toUtf8()); };
    hash.addData(contentMark(document_.path()).value_or(QByteArray()));
    for (const QString& text :
         {document_.path(), QString::number(document_.page()), session_.settings().name})
        add(text);
    for (const Item& item : items())
        for (int column = 0; column < session_.data().columnCount(); ++column)
            add(session_.value(item.record, column));
    return hash.result();
}

// Files that the output is made from.
bool isInUse(const ReportSession& session, const QString& path) {
    const ReportSettings& report = session.settings();
    const QString file = QFileInfo(path).canonicalFilePath();  // empty for a new one
    const auto find = [&](const QString& name) {
        return findFile(name, session.document().folder());
    };
    // Canonical paths also match a file that is reached through a link or "..". The test for an
    // empty path is needed because a source that does not exist has an empty one too and would
    // match each new file.
    for (const QString& used :
         {session.document().path(), session.definitions().path(), find(report.text.path),
          find(report.workbook.path), find(report.access.place)})
        if (!file.isEmpty() && QFileInfo(used).canonicalFilePath() == file) return true;
    return false;
}

}  // namespace

const char* messageTitle(ox::OutputKind target) {
    if (target == ox::OutputKind::kReport) return "RDFファイル作成";
    return target == ox::OutputKind::kPdf ? "PDFファイル作成" : "印刷";
}

bool makeOutput(ReportSession& session, const ReportOutputRequest& request) {
    Questions& questions = session.document().questions();
    const bool isFile = request.target != ox::OutputKind::kPrinter;
    if (isFile && isInUse(session, request.path)) {
        questions.tell(Icon::kWarning,
                       QStringLiteral("このファイルは使用中です。別のファイル名を指定して下さい。"),
                       messageTitle(request.target));
        return false;
    }
    if (!session.document().offerToSave()) return false;  // the form is read from its file
    OutputMaker maker(session, request);
    // Taken after offerToSave(), because the content of the form's file is part of it.
    const QByteArray mark = isFile ? maker.mark() : QByteArray();
    // A file that this session made from the same content is replaced without a question.
    if (isFile && QFileInfo::exists(request.path) && !session.hasMade(request.path, mark) &&
        !confirmOverwrite(questions, request.path, messageTitle(request.target)))
        return false;
    const BusyPointer busy(questions);
    if (!maker.run()) return false;
    // Reached after success only, so a failed run is not remembered as made.
    if (isFile) session.noteMade(request.path, mark);
    return true;
}

}  // namespace designer
