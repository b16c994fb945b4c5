#include "designer-engine/clipboard_text.h"

#include <algorithm>
#include <utility>

#include "designer-engine/clipboard_fields.h"
#include "designer-engine/default_attributes.h"
#include "designer-engine/second_generation.h"
#include "designer-engine/selection.h"
#include "engine/form/section_check.h"
#include "engine/form/token_list.h"

namespace ox {
namespace {

constexpr std::int32_t kClipTag = 23015;
constexpr std::int32_t kFirstOrdinal = 4;
constexpr std::string_view kLineEnd = "\r\n";
// A line break within a text.
constexpr char kCarriageReturn = 6;
constexpr char kLineFeed = 7;

class LineWriter {
  public:
    LineWriter(std::string& out, std::int32_t kind, std::int32_t disguise)
        : out_(out), disguise_(disguise) {
        out_ += std::to_string(kind);
    }

    void number(std::int64_t value) {
        out_ += ',';
        out_ += std::to_string(value);
    }
    void number(platform::COLORREF colour) { number(static_cast<std::int32_t>(colour)); }
    void number(std::int32_t value) { number(std::int64_t{value}); }
    void length(std::int32_t value) { number(value); }
    void box(std::int32_t sx, std::int32_t sy, std::int32_t width, std::int32_t height) {
        for (std::int32_t value : {sx, sy, width, height})
            number(wrapped(std::int64_t{value} + disguise_));
    }

    void text(std::string_view text, bool hexadecimal) {
        out_ += ',';
        for (char c : text) {
            const auto byte = static_cast<std::uint8_t>(c);
            if (hexadecimal) {
                out_ += static_cast<char>('0' + (byte >> 4));
                out_ += static_cast<char>('0' + (byte & 15));
            } else {
                out_ += c == '\r' ? kCarriageReturn : c == '\n' ? kLineFeed : c;
            }
        }
    }

  private:
    std::string& out_;
    std::int32_t disguise_;
};

void writeObject(std::string& out, const SectionSlot& section, ObjectRef object,
                 std::int32_t disguise) {
    visitObject(section, object.kind, object.index, [&](const auto& record) {
        using Record = std::remove_cvref_t<decltype(record)>;
        LineWriter line(out, object.kind, disguise);
        Record copy = record;
        fields(line, copy);
        if constexpr (std::is_same_v<Record, Polygon2Record>) {
            const auto points = section.points(object.kind, object.index);
            for (std::size_t i = 0; i < points.size(); ++i) {
                const platform::POINT first = i == 0 ? platform::POINT{} : points[0];
                line.number(wrapped(std::int64_t{points[i].x} - first.x));
                line.number(wrapped(std::int64_t{points[i].y} - first.y));
            }
        } else if constexpr (requires { record.textLen; }) {
            bool utf16 = false;
            if constexpr (std::is_same_v<Record, Text2Record>) utf16 = record.unicode == 1;
            line.text(section.text(object.kind, object.index), utf16);
        }
        out += kLineEnd;
    });
    if (object.kind == GROUP)
        for (const ObjectRef& member : section.members(object.index))
            writeObject(out, section, member, disguise);
}

// Thrown on a text that holds less or more than it says.
struct BadClipText {};

class LineReader {
  public:
    LineReader(std::string_view line, std::int32_t disguise) : rest_(line), disguise_(disguise) {}

    // Empty fields, and those behind the end of the line, read as 0. Digits in quotes count.
    std::int32_t next() {
        empty_ = true;
        bool quoted = false;
        std::size_t end = 0;
        std::string digits;
        for (; end < rest_.size() && (quoted || rest_[end] != ','); ++end) {
            if (rest_[end] == '"')
                quoted = !quoted;
            else
                digits += rest_[end];
        }
        atEnd_ = end >= rest_.size();
        rest_.remove_prefix(atEnd_ ? rest_.size() : end + 1);
        empty_ = digits.empty();
        return toNumber(digits);
    }
    bool lastWasEmpty() const { return empty_; }

    template <class Field>
    void number(Field& field) {
        field = static_cast<Field>(next());
    }
    template <class Field>
    void length(Field& field) {
        length_ = next();
        field = 0;
    }
    void box(std::int32_t& sx, std::int32_t& sy, std::int32_t& width, std::int32_t& height) {
        for (std::int32_t* field : {&sx, &sy, &width, &height})
            *field = wrapped(std::int64_t{next()} - disguise_);
    }

    std::int32_t length() const { return length_; }
    void turnLength() { length_ = wrapped(-std::int64_t{length_}); }

    // The text of the length read before.
    std::string text(bool hexadecimal) {
        const std::int64_t length = length_;
        if (length < 0 || length > static_cast<std::int64_t>(kMaxTextLength)) throw BadClipText();
        const auto characters = static_cast<std::size_t>(hexadecimal ? length * 2 : length);
        if (rest_.size() < characters) throw BadClipText();
        std::string text(rest_.substr(0, length));
        for (std::size_t i = 0; i < text.size(); ++i) {
            if (hexadecimal)
                text[i] = static_cast<char>((rest_[2 * i] & 15) << 4 | (rest_[2 * i + 1] & 15));
            else if (text[i] == kCarriageReturn)
                text[i] = '\r';
            else if (text[i] == kLineFeed)
                text[i] = '\n';
        }
        return text;
    }

    std::vector<platform::POINT> points() {
        if (length_ < 1 || std::size_t(length_) > kMaxPolygonPoints) throw BadClipText();
        std::vector<platform::POINT> points;
        points.reserve(length_);
        for (std::int32_t i = 0; i < length_; ++i) {
            if (atEnd_) throw BadClipText();
            const std::int64_t x = next();
            if (atEnd_) throw BadClipText();
            const std::int64_t y = next();
            const platform::POINT first = i == 0 ? platform::POINT{} : points[0];
            points.push_back({wrapped(first.x + x), wrapped(first.y + y)});
        }
        return points;
    }

  private:
    std::string_view rest_;
    std::int32_t disguise_;
    std::int32_t length_ = 0;
    bool empty_ = true;
    bool atEnd_ = false;
};

class ClipReader {
  public:
    explicit ClipReader(std::string_view text) : rest_(text) {}

    std::optional<ClipContent> read() {
        LineReader header(nextLine(), 0);
        if (header.next() != kClipTag) return std::nullopt;
        ClipContent content;
        content.header.view = header.next();
        content.header.page = header.next();
        std::int32_t area[4];
        bool complete = true;
        for (std::int32_t& value : area) {
            value = header.next();
            complete &= !header.lastWasEmpty();
        }
        if (complete) content.header.area = Box{area[0], area[1], area[2], area[3]};

        std::int32_t ordinal = kFirstOrdinal;
        while (const auto kind = peekKind()) {
            const bool known = isKnown(*kind);
            auto object = readObject(disguiseOffset(ordinal), 0);
            ordinal += known;
            if (object) content.objects.push_back(std::move(*object));
        }
        return content;
    }

  private:
    static bool isKnown(std::int32_t kind) {
        return isEdited(kind) || secondGenerationKind(kind) != kind;
    }

    std::string_view currentLine() const { return rest_.substr(0, rest_.find(kLineEnd)); }

    std::string_view nextLine() {
        const std::string_view line = currentLine();
        rest_.remove_prefix(std::min(rest_.size(), line.size() + kLineEnd.size()));
        return line;
    }

    // Nothing at the end of the text, which an empty first field marks.
    std::optional<std::int32_t> peekKind() const {
        LineReader line(currentLine(), 0);
        const std::int32_t kind = line.next();
        if (line.lastWasEmpty()) return std::nullopt;
        return kind;
    }

    std::optional<NewObject> readObject(std::int32_t disguise, std::int32_t depth) {
        if (depth > kMaxGroupNesting) throw BadClipText();
        LineReader line(nextLine(), disguise);
        const std::int32_t kind = line.next();
        switch (kind) {
            case GROUP:
                return readGroup(line, disguise, depth);
            case LINE2:
                return readShape<Line2Record>(LINE2, line);
            case BOX2:
                return readShape<Box2Record>(BOX2, line);
            case CIRCLE2:
                return readShape<Circle2Record>(CIRCLE2, line);
            case ARC2:
                return readShape<Arc2Record>(ARC2, line);
            case POLYGON2: {
                Polygon2Record polygon{};
                fields(line, polygon);
                return polygonObject(polygon, line.points());
            }
            case TEXT2: {
                Text2Record text{};
                fields(line, text);
                return withText(TEXT2, text, line.text(text.unicode == 1));
            }
            case DATA2:
                return readText<Data2Record>(DATA2, line);
            case GRID:
                return readText<GridRecord>(GRID, line);
            case BIG:
                return readText<BigRecord>(BIG, line);
            case LINE:
                return readOldShape<LineRecord>(LINE2, line);
            case BOX:
                return readOldShape<BoxRecord>(BOX2, line);
            case CIRCLE:
                return readOldShape<CircleRecord>(CIRCLE2, line);
            case ARC:
                return readOldShape<ArcRecord>(ARC2, line);
            case POLYGON:
                return readOldPolygon(line);
            case TEXT:
                return readOldText<Text2Record>(TEXT2, line);
            case DATA:
                return readOldText<Data2Record>(DATA2, line);
            default:
                return std::nullopt;
        }
    }

    std::optional<NewObject> readGroup(LineReader& line, std::int32_t disguise,
                                       std::int32_t depth) {
        GroupRecord group{};
        fields(line, group);
        std::vector<NewObject> members;
        for (std::int32_t i = 0; i < line.length() && peekKind(); ++i)
            if (auto member = readObject(disguise, depth + 1))
                members.push_back(std::move(*member));
        if (members.empty()) return std::nullopt;
        return groupObject(group, std::move(members));
    }

    template <class Record>
    static std::optional<NewObject> withText(RecordKind kind, const Record& record,
                                             const std::string& text) {
        if (text.empty()) return std::nullopt;
        return textObject(kind, record, text);
    }

    template <class Record>
    static std::optional<NewObject> readShape(RecordKind kind, LineReader& line) {
        Record record{};
        fields(line, record);
        return runObject(kind, std::vector{record});
    }

    template <class Record>
    static std::optional<NewObject> readText(RecordKind kind, LineReader& line) {
        Record record{};
        fields(line, record);
        return withText(kind, record, line.text(false));
    }

    // Caps and joins are those of the time, whatever a converted form gets.
    template <class Old>
    static std::optional<NewObject> readOldShape(RecordKind kind, LineReader& line) {
        Old old{};
        commonFields(line, old);
        auto record = secondGeneration(old);
        record.cap = 0;
        if constexpr (requires { record.join; }) record.join = 0;
        return runObject(kind, std::vector{record});
    }

    static std::optional<NewObject> readOldPolygon(LineReader& line) {
        PolygonRecord old{};
        std::int32_t unused = 0;
        numbers(line, unused, unused, unused, old.curveKind, old.closed, old.lwidth, old.bmode,
                old.fpat, old.fc, old.bc, unused);
        line.length(old.pointCount);
        return polygonObject(secondGeneration(old), line.points());
    }

    // A negative length told that indent and columns follow.
    template <class Record>
    static std::optional<NewObject> readOldText(RecordKind kind, LineReader& line) {
        Record record{};
        commonFields(line, static_cast<TextRecord&>(record));
        if constexpr (requires { record.fieldNo; }) line.number(record.fieldNo);
        record.columns = 1;
        if (line.length() < 0) {
            numbers(line, record.indent, record.columns, record.columnPitch);
            line.turnLength();
        }
        record.attributes = objDefaultAttributes(AttributeForm::kText);
        return withText(kind, record, line.text(false));
    }

    std::string_view rest_;
};

}  // namespace

std::string clipText(const SectionSlot& section, const ClipHeader& header) {
    std::string out;
    LineWriter line(out, kClipTag, 0);
    const Box area = header.area.value_or(Box{});
    for (std::int32_t value : {header.view, header.page, area.x, area.y, area.width, area.height})
        line.number(value);
    out += kLineEnd;
    std::int32_t ordinal = kFirstOrdinal;
    for (const PlacedObject& selected : selectedObjects(section))
        writeObject(out, section, selected.object, disguiseOffset(ordinal++));
    return out;
}

std::optional<ClipContent> parseClipText(std::string_view text) {
    try {
        return ClipReader(text).read();
    } catch (const BadClipText&) {
        return std::nullopt;
    }
}

}  // namespace ox
