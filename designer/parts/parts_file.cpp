/*
 * Makes parts from clipboard text, and reads, writes and merges the files that hold them. A file
 * has a head line with tag and count, three quoted strings for each part (name, number of objects,
 * objects), then a font count and a quoted font text. PartsReader splits this and partsOf builds
 * the parts, after which mergeFonts tells which font numbers to replace. write goes the other way
 * with the help of usedFonts. Reading may therefore add fonts to the open form. updateParts does
 * both under a lock.
 */
#include "designer/parts/parts_file.h"

#include <algorithm>
#include <unordered_map>

#include "designer-engine/call.h"
#include "designer-engine/clipboard_fonts.h"
#include "designer-engine/clipboard_text.h"
#include "designer-engine/form_fonts.h"
#include "designer/document/change_lock.h"
#include "designer/document/text_bytes.h"
#include "platform/files.h"

namespace designer {
namespace {

constexpr int kFileTag = 20239;
constexpr auto kObjectsTag = "23015";
constexpr auto kLineEnd = "\r\n";

// The number of lines behind the first.
qsizetype objectCount(const QByteArray& objects) {
    // A head and one object make two lines, whether the text ends with a line end (two ends) or
    // not (one end plus one), so either way the count is 1.
    const qsizetype lines = objects.count(kLineEnd) + (objects.endsWith(kLineEnd) ? 0 : 1);
    return objects.isEmpty() ? 0 : lines - 1;
}

// work gets a font number and returns the one to put in its place; returning the same number
// merely lists the fonts.
void visitFonts(QByteArray& objects, const std::function<std::int32_t(std::int32_t)>& work) {
    std::string text = objects.toStdString();
    ox::visitClipFonts(text, work);
    objects = QByteArray::fromStdString(text);
}

// Marks inside the text are not escaped. Names avoid them through storedName, while objects rely
// on the rules of PartsReader::objects.
QByteArray quoted(const QByteArray& text) {
    return '"' + text + "\"\r\n";
}

// Names end at the next quotation mark; another one takes its place.
QByteArray storedName(QString name) {
    return toBytes(trimBlanks(name.replace('"', QStringLiteral("”"))));
}

// Reads the file front to back. After a successful read at_ is at the start of the next line or
// past the end of the text, where begins is false and line gives nothing.
class PartsReader {
  public:
    explicit PartsReader(QByteArray text) : text_(std::move(text)) {
        // Accepts files with bare line feeds, as the rest of the reader searches for the two-byte
        // line end. A single carriage return anywhere turns this off.
        if (!text_.contains('\r')) text_.replace('\n', kLineEnd);
    }

    std::optional<QByteArray> line() {
        if (at_ >= text_.size()) return std::nullopt;
        const qsizetype end = lineEnd(at_);
        const QByteArray line = text_.mid(at_, end - at_);
        at_ = end + 2;
        return line;
    }

    std::optional<QByteArray> string() {
        if (!begins()) return std::nullopt;
        // A missing closing mark makes indexOf return -1, which upTo turns into nothing.
        return upTo(at_ + 1, text_.indexOf('"', at_ + 1));
    }

    // Texts of objects may hold quotation marks, but never begin a line with one.
    std::optional<QByteArray> objects() {
        if (!begins()) return std::nullopt;
        const qsizetype start = at_ + 1;
        // An empty text closes at once. It has to be caught first, as the search below would run
        // on into later strings.
        if (text_.mid(start, 1) == "\"") return upTo(start, start);
        const qsizetype next = text_.indexOf("\r\n\"", start);
        if (next < 0) return std::nullopt;
        // The usual case: the objects end with a line end, so the closing mark stands alone on its
        // line. The text returned keeps that line end, hence next + 2.
        if (next + 3 == lineEnd(next + 2)) return upTo(start, next + 2);
        // The last line has no end of its own, and the mark begins what follows.
        const qsizetype end = text_.lastIndexOf("\"\r\n", next);
        // Searching backwards matters for the last part, where the font count lies between the
        // closing mark and the next line that begins with one. For other parts the mark found is
        // directly before next.
        return upTo(start, end);
    }

  private:
    bool begins() const { return text_.mid(at_, 1) == "\""; }
    qsizetype lineEnd(qsizetype from) const {
        const qsizetype end = text_.indexOf(kLineEnd, from);
        return end < 0 ? text_.size() : end;
    }
    std::optional<QByteArray> upTo(qsizetype start, qsizetype end) {
        if (end < start) return std::nullopt;
        // Skips whatever follows the closing mark on its line.
        at_ = lineEnd(end) + 2;
        return text_.mid(start, end - start);
    }

    QByteArray text_;
    qsizetype at_ = 0;
};

// Gives the form the fonts of a file. The result tells the numbers that have changed.
std::unordered_map<std::int32_t, std::int32_t> mergeFonts(const QByteArray& fonts,
                                                          Document& document) {
    std::int32_t added = 0;
    std::vector<ox::FontChange> changes;
    ox::withDocument(document.handle(), [&](ox::FormDocument& form) {
        added = ox::checkFontInfo(form.form, fonts.constData(), changes);
        return ox::kDone;
    });
    // The document keeps its own list of fonts, which has to be read again once the form has
    // gained some.
    if (added > 0) document.fonts().read(document.handle());
    std::unordered_map<std::int32_t, std::int32_t> numbers;
    for (const auto& [listed, own] : changes) numbers.emplace(listed, own);
    return numbers;
}

struct FontList {
    // Distinct fonts in the parts. write compares it with found to learn whether some could not be
    // named.
    int used = 0;
    std::int32_t found = 0;  // that the form has
    QByteArray text;
};

FontList usedFonts(const std::vector<Part>& parts, const Document& document) {
    std::vector<std::int32_t> ids;
    for (const Part& part : parts) {
        // A copy, because visitFonts writes the text back. Each number is collected once, in the
        // order in which it is first met.
        QByteArray objects = part.objects;
        visitFonts(objects, [&](std::int32_t id) {
            if (std::find(ids.begin(), ids.end(), id) == ids.end()) ids.push_back(id);
            return id;
        });
    }
    FontList fonts;
    fonts.used = static_cast<int>(ids.size());
    if (ids.empty()) return fonts;
    fonts.text = QByteArray::fromStdString(
        ox::fontInfo(ox::findDocument(document.handle())->form, ids, fonts.found));
    return fonts;
}

// Nothing for a damaged file.
std::optional<std::vector<Part>> partsOf(std::span<const std::uint8_t> bytes, Document& document) {
    PartsReader reader(
        {reinterpret_cast<const char*>(bytes.data()), static_cast<qsizetype>(bytes.size())});
    const QList<QByteArray> head = reader.line().value_or(QByteArray()).split(',');
    // An empty file gives a single empty word and fails here as well.
    if (head.size() < 2 || head[0].toInt() != kFileTag) return std::nullopt;
    const int count = head[1].toInt();
    std::vector<Part> parts;
    for (int i = 0; i < count; ++i) {
        const auto name = reader.string();
        const auto objectCount = reader.string();
        const auto objects = reader.objects();
        // The number of objects must be present, but its value is not compared with the objects.
        if (!name || !objectCount || !objects) return std::nullopt;
        parts.push_back({fromBytes(*name), *objects});
    }
    const auto fontCount = reader.line();
    const auto fonts = reader.string();
    // Fonts are merged after the whole file has been read, so a damaged one leaves the form's
    // fonts as they were.
    if (!fontCount || !fonts) return std::nullopt;
    if (fontCount->toInt() < 1) return parts;
    // A zero ends the text within its marks.
    const auto numbers = mergeFonts(QByteArray(fonts->constData()), document);
    if (numbers.empty()) return parts;
    for (Part& part : parts)
        visitFonts(part.objects, [&](std::int32_t id) {
            // Numbers without an entry stay. The lookup goes by the file's number, so a file can
            // have 3 become 5 and 5 become 3.
            const auto changed = numbers.find(id);
            return changed == numbers.end() ? id : changed->second;
        });
    return parts;
}

// What the one list has more than the other.
std::vector<Part> without(std::vector<Part> parts, const std::vector<Part>& others) {
    // Takes out one equal part for each other one, so two equal parts less one leave one. Name and
    // objects must both match: a renamed part counts as one removed and one added.
    for (const Part& other : others)
        if (const auto found = std::ranges::find(parts, other); found != parts.end())
            parts.erase(found);
    return parts;
}

// kWithoutFonts still means that the file was written.
enum class Written { kNothing, kWithoutFonts, kAll };

Written write(const QString& path, const std::vector<Part>& parts, Document& document) {
    QByteArray content;
    int count = 0;
    for (const Part& part : parts) {
        // Empty parts are not counted either, which is why the head line is put in front at the
        // end.
        if (part.isEmpty()) continue;
        ++count;
        const qsizetype objects = objectCount(part.objects);
        content += quoted(storedName(part.name));
        // No objects are written as an empty string, not as 0.
        content += quoted(objects > 0 ? QByteArray::number(objects) : QByteArray());
        content += quoted(part.objects);
    }
    const FontList fonts = usedFonts(parts, document);
    content += QByteArray::number(fonts.found) + kLineEnd;
    // The zero byte closes the font text within its marks; partsOf cuts the text there again.
    content += quoted(fonts.found > 0 ? fonts.text + '\0' : QByteArray());
    content.prepend(QByteArray::number(kFileTag) + ',' + QByteArray::number(count) + kLineEnd);

    const std::string name = path.toStdString();
    if (!platform::replaceFile(platform::resolvePath(name), content.toStdString()))
        return Written::kNothing;
    return fonts.found == fonts.used ? Written::kAll : Written::kWithoutFonts;
}

// Not while others wait for the file.
bool tellMissingFonts(Written written, Document& document) {
    if (written == Written::kWithoutFonts)
        document.questions().tell(
            Questions::Icon::kCritical,
            QStringLiteral("一部のﾌｫﾝﾄ情報の書き込みに失敗しました。再度読み来んだ場合、"
                           "ﾌｫﾝﾄ名が変更されている場合があります。"),
            kPartsTitle);
    return written != Written::kNothing;
}

}  // namespace

QByteArray partObjects(const QByteArray& clipboard) {
    const auto content =
        ox::parseClipText({clipboard.constData(), static_cast<std::size_t>(clipboard.size())});
    // Text without an area or without objects makes no part.
    if (!content || !content->header.area || content->objects.empty()) return {};
    const ox::Box& area = *content->header.area;
    // Where it was copied is of no matter to a part.
    QByteArray objects = QByteArray(kObjectsTag) + ",0,0";
    for (const std::int32_t value : {area.x, area.y, area.width, area.height})
        objects += ',' + QByteArray::number(value);
    // Starts at the line end of the old head, so the new head is closed by it.
    objects += clipboard.mid(clipboard.indexOf(kLineEnd));
    // Puts the closing mark on a line of its own in the file, the form that PartsReader::objects
    // tries first.
    if (!objects.endsWith(kLineEnd)) objects += kLineEnd;
    return objects;
}

QRect partFrame(const QByteArray& objects) {
    const QList<QByteArray> words = objects.left(objects.indexOf(kLineEnd)).split(',');
    // The frame follows the tag and two numbers: a head of 23015,0,0,1,2,3,4 gives x 1, y 2, width
    // 3 and height 4. Other texts give an empty rectangle.
    if (words.size() < 7 || words[0] != kObjectsTag) return {};
    return {words[3].toInt(), words[4].toInt(), words[5].toInt(), words[6].toInt()};
}

std::optional<std::vector<Part>> readParts(const QString& path, Document& document) {
    const auto bytes = platform::readFile(path.toStdString());
    auto parts = bytes ? partsOf(*bytes, document) : std::nullopt;
    return parts && !parts->empty() ? std::move(parts) : std::nullopt;
}

bool writeParts(const QString& path, const std::vector<Part>& parts, Document& document) {
    return tellMissingFonts(write(path, parts, document), document);
}

bool updateParts(const QString& path, std::vector<Part>& parts, std::vector<Part>& stored,
                 Document& document) {
    // Taken before reading and held until the new file has been read back, so that another
    // designer using the same lock cannot write in between.
    ChangeLock lock(path);
    const auto bytes = platform::readFileIfAny(path.toStdString());
    if (!lock || !bytes) return false;
    std::vector<Part> merged = parts;
    // An empty result stands for a file that is gone or has no content; then the own parts are
    // written as they are.
    if (!bytes->empty()) {
        const auto present = partsOf(*bytes, document);
        // A damaged file is not overwritten.
        if (!present) return false;
        // What was stored but is no longer present was removed by others. With a, b, c stored, a,
        // b1, c, d present and own parts b, c, e, this takes out b and leaves c, e; the loop below
        // then appends b1 and d.
        merged = without(std::move(merged), without(stored, *present));
        for (Part& added : without(*present, stored)) merged.push_back(std::move(added));
    }
    const Written written = write(path, merged, document);
    if (written != Written::kNothing) {
        // Own lists change after a successful write, so a failed one can be tried again from the
        // same state.
        parts = std::move(merged);
        // Read back because the file may differ from parts: names are trimmed, quotation marks
        // replaced and empty parts dropped. If that gives nothing, as with a file of no parts, the
        // merged list is used.
        stored = readParts(path, document).value_or(parts);
    }
    // Released before the message, which waits for the user.
    lock.unlock();
    return tellMissingFonts(written, document);
}

}  // namespace designer
