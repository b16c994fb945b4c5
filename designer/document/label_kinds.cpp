/*
 * Keeps the user's file of label sheets and fills it with common A4 sheets at the first start.
 * LabelKinds holds the lines as raw bytes and parses one only when its sheet is asked for, so
 * damaged lines survive a rewrite. Adding and removing change the list in memory and are noted
 * beside it; save() reads the file again under a lock, repeats the noted changes there and writes
 * the whole file. The functions at the end choose which file that is and store its path in the
 * settings.
 */
#include "designer/document/label_kinds.h"

#include <QFileInfo>
#include <algorithm>
#include <array>

#include "designer/document/change_lock.h"
#include "designer/document/paper.h"
#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/document/units.h"
#include "platform/files.h"

namespace designer {
namespace {

constexpr auto kMark = "\xEF\xBB\xBF";  // of UTF-8
constexpr std::size_t kNumbers = 17;
using Numbers = std::array<int, kNumbers>;

// The part of a line behind the name, with a comma before each number. The order must match the
// indexes that isSheet() and kind() use.
QByteArray lineOf(const LabelKind& kind) {
    const PageSettings& page = kind.page;
    const LabelSheet& labels = page.labels;
    const Numbers numbers = {page.paperCode,     kind.freeSize,       page.landscape ? 2 : 1,
                             kind.unit,          page.paper.width(),  page.paper.height(),
                             page.area.width(),  page.area.height(),  page.margin.x(),
                             page.margin.y(),    labels.size.width(), labels.size.height(),
                             labels.gap.width(), labels.gap.height(), labels.across,
                             labels.down,        labels.on ? -1 : 0};
    QByteArray line;
    for (const int number : numbers) line += ',' + QByteArray::number(number);
    return line;
}

// Checks the numbers that choose a case or count labels; the lengths are taken as they are.
bool isSheet(const Numbers& n) {
    const auto between = [](int value, int from, int to) { return value >= from && value <= to; };
    return between(n[0], kFirstPaper, kFreePaperInch) && between(n[2], 1, 2) &&
           between(n[3], 0, 1) && between(n[14], 1, PageSetup::kMostAcross) &&
           between(n[15], 1, PageSetup::kMostDown);
}

}  // namespace

LabelKinds::LabelKinds(const QString& path) : path_(path) {
    read();
}

bool LabelKinds::read() {
    // Emptied first, so after a failed read the list is empty; save() therefore keeps a copy of
    // it.
    entries_.clear();
    const auto bytes = platform::readFileIfAny(path_.toStdString());
    if (!bytes) return false;
    QByteArray text(reinterpret_cast<const char*>(bytes->data()),
                    static_cast<qsizetype>(bytes->size()));
    utf8_ = text.startsWith(kMark);
    if (utf8_)
        text.remove(0, 3);
    else
        utf8_ = looksLikeUtf8({text.constData(), static_cast<std::size_t>(text.size())});
    // Neither byte is ever the second of a character.
    for (QByteArray line : text.split(text.contains('\r') ? '\r' : '\n')) {
        // A file with CR LF is split at the CR, which leaves the LF at the start of the next line.
        if (line.startsWith('\n')) line.remove(0, 1);
        const QByteArray first = line.left(line.indexOf(','));
        const QString name =
            trimBlanks((utf8_ ? QString::fromUtf8(first) : fromBytes(first)).remove('"'));
        // The quotes are gone from the shown name only, the line keeps them. A line without a name
        // gets no entry, so the next write leaves it out.
        if (!name.isEmpty()) entries_.push_back({name, line});
    }
    return true;
}

bool LabelKinds::write() const {
    const std::string name = path_.toStdString();
    // A UTF-8 file gets the mark even if it had none when it was read.
    QByteArray text = utf8_ ? kMark : "";
    for (const Entry& entry : entries_) text += entry.line + "\r\n";
    return platform::replaceFile(platform::resolvePath(name), text.toStdString());
}

QStringList LabelKinds::names() const {
    QStringList names;
    for (const Entry& entry : entries_) names += entry.name;
    return names;
}

std::optional<LabelKind> LabelKinds::kind(int index) const {
    if (index < 0 || index >= std::ssize(entries_)) return std::nullopt;
    const QList<QByteArray> fields = entries_[index].line.split(',');
    // The name comes before the numbers, so a line needs at least 18 fields; further ones are
    // ignored.
    if (fields.size() <= static_cast<qsizetype>(kNumbers)) return std::nullopt;
    Numbers n{};
    for (std::size_t i = 0; i < kNumbers; ++i) {
        bool isNumber = false;
        n[i] = fields[static_cast<qsizetype>(i) + 1].trimmed().toInt(&isNumber);
        if (!isNumber) return std::nullopt;
    }
    if (!isSheet(n)) return std::nullopt;
    LabelKind kind;
    kind.page.paperCode = n[0];
    kind.freeSize = n[1];
    kind.page.landscape = n[2] == 2;
    kind.unit = n[3] == 0 ? PageSetup::kMm : PageSetup::kInch;
    kind.page.paper = {n[4], n[5]};
    kind.page.area = {n[6], n[7]};
    kind.page.margin = {n[8], n[9]};
    // In the order on, across, down, size, gap. Any number but 0 switches the labels on, although
    // lineOf() writes -1.
    kind.page.labels = {n[16] != 0, n[14], n[15], {n[10], n[11]}, {n[12], n[13]}};
    return kind;
}

void LabelKinds::add(const QString& name, const LabelKind& kind) {
    // The name is encoded like the rest of the file, since one file cannot hold two encodings.
    const Entry entry{name, (utf8_ ? name.toUtf8() : toBytes(name)) + lineOf(kind)};
    entries_.push_back(entry);
    added_.push_back(entry);
}

void LabelKinds::remove(int index) {
    if (index < 0 || index >= std::ssize(entries_)) return;
    // A copy, because the entry it comes from is erased next.
    const QByteArray line = entries_[index].line;
    entries_.erase(entries_.begin() + index);
    const auto isLine = [&](const Entry& entry) { return entry.line == line; };
    const auto mine = std::find_if(added_.begin(), added_.end(), isLine);
    // A kind that was added since the last save only leaves added_, as the file does not have it
    // yet. Adding and removing the same kind thus leaves nothing to save.
    if (mine != added_.end())
        added_.erase(mine);
    else
        removed_.push_back(line);
}

bool LabelKinds::save() {
    if (added_.empty() && removed_.empty()) return true;
    // read() overwrites both the list and the encoding; these copies bring them back when saving
    // fails.
    const std::vector<Entry> shown = entries_;
    const bool wasUtf8 = utf8_;
    // Another designer may be at it.
    const ChangeLock lock(path_);
    // The lock is held outside this lambda until save() returns, so it covers the reading as well
    // as the writing.
    const auto apply = [&] {
        if (!lock || !read()) return false;
        for (const QByteArray& line : removed_) {
            // Found by its bytes, because an index may have shifted in the file. A line that is
            // already gone is passed over, and of equal lines one goes for each removal.
            const auto found = std::find_if(entries_.begin(), entries_.end(),
                                            [&](const Entry& entry) { return entry.line == line; });
            if (found != entries_.end()) entries_.erase(found);
        }
        // A copy of each entry, so that after a failure added_ still has the encoding that is
        // restored below.
        for (Entry entry : added_) {
            if (utf8_ != wasUtf8) {  // the file has changed since
                const QByteArray numbers = entry.line.mid(entry.line.indexOf(','));
                entry.line = (utf8_ ? entry.name.toUtf8() : toBytes(entry.name)) + numbers;
            }
            entries_.push_back(entry);
        }
        return write();
    };
    // added_ and removed_ stay filled here, so save() can be tried again.
    if (!apply()) {
        entries_ = shown;
        utf8_ = wasUtf8;
        return false;
    }
    // From here on entries_ shows the file with the changes of others too, so indexes from before
    // may mean other kinds.
    added_.clear();
    removed_.clear();
    return true;
}

// ---- Common sheets

namespace {

// Millimetres. What the labels leave of the A4 paper lies evenly around them.
struct Sheet {
    int across, down;
    double width, height;
    double gap = 0;  // between columns
};
constexpr Sheet kSheets[] = {
    {1, 2, 210, 148.5}, {2, 2, 105, 148.5},  {2, 3, 105, 99},          {2, 4, 105, 74.2},
    {2, 5, 86.4, 50.8}, {2, 5, 91, 55},      {2, 6, 86.4, 42.3},       {2, 7, 86.4, 38.1},
    {3, 6, 62, 46.5},   {3, 7, 70, 42.4},    {3, 8, 70, 33.9},         {3, 8, 66, 33.9},
    {3, 11, 70, 25.4},  {4, 11, 48.3, 25.4}, {5, 13, 38.1, 21.2, 2.5},
};
constexpr double kA4[] = {210, 297};

int twips(double mm) {
    return twipsFromMm100(mm * 100);
}

// In tenths of a millimetre, as the dialogs show it, so that choosing a kind changes nothing.
int marginOf(double paper, double labels) {
    // Half the rest in millimetres, times ten: (210 - 2 * 86.4) * 5 is 186, so 18.6 mm. The small
    // addend keeps a result like 185.99999999 from being cut to 185.
    return static_cast<int>((paper - labels) * 5 + 1e-6);
}

LabelKind kindOf(const Sheet& sheet) {
    // Between the columns there is one gap fewer than there are columns.
    const int left = marginOf(kA4[0], sheet.across * sheet.width + (sheet.across - 1) * sheet.gap);
    const int top = marginOf(kA4[1], sheet.down * sheet.height);
    LabelKind kind;
    kind.page.paperCode = 5;
    kind.page.landscape = false;
    kind.page.paper = {twips(kA4[0]), twips(kA4[1])};
    // Two margins in tenths of a millimetre make left / 5 millimetres: 186 leaves 210 - 37.2 =
    // 172.8 mm. As margins are cut down and not rounded, the area is never narrower than the
    // labels: five columns of 38.1 mm with gaps take 200.5 mm and get 200.6.
    kind.page.area = {twips(kA4[0] - left / 5.0), twips(kA4[1] - top / 5.0)};
    kind.page.margin = {twips(left / 10.0), twips(top / 10.0)};
    kind.page.labels = {true,
                        sheet.across,
                        sheet.down,
                        {twips(sheet.width), twips(sheet.height)},
                        {twips(sheet.gap), 0}};
    return kind;
}

const QString kFileName = QStringLiteral("/ラベル定義.txt");

}  // namespace

void provideLabelKinds(Settings& settings) {
    const QString folder = settings.dataFolder();
    // A stored setting means that this has been done or the user has chosen a file.
    if (settings.has(keys::kLabelDefineFile.name) || folder.isEmpty()) return;
    const QString path = folder + kFileName;
    if (!platform::fileExists(path.toStdString())) {
        LabelKinds kinds(path);
        for (const Sheet& sheet : kSheets)
            kinds.add(QStringLiteral("A4 %1面 %2×%3mm")
                          .arg(sheet.across * sheet.down)
                          .arg(decimalText(sheet.width, 0, 1))
                          .arg(decimalText(sheet.height, 0, 1)),
                      kindOf(sheet));
        // The setting stays unset, so the next call tries again.
        if (!kinds.save()) return;
    }
    settings.set(keys::kLabelDefineFile, path);
}

QString labelKindsFile(const Settings& settings) {
    const QString chosen = settings.get(keys::kLabelDefineFile);
    const QString own = settings.dataFolder() + kFileName;
    // Only a missing folder counts. If just the file is missing, the chosen path remains.
    const bool isGone = !chosen.isEmpty() && !QFileInfo::exists(QFileInfo(chosen).absolutePath());
    return isGone && platform::fileExists(own.toStdString()) ? own : chosen;
}

}  // namespace designer
