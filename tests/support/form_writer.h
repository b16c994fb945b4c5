// Makes form files for tests, of every version, from the published layout and without the engine's
// own writer:
//
//     FormWriter form;
//     const int font = form.addFont("ＭＳ 明朝");
//     FormPage& page = form.addPage("first");
//     page.line(1000, 1000, 5000, 1000);
//     page.box(1000, 2000, 4000, 800).fpat = 1;
//     page.text(1200, 2100, 3000, 400, font, 105, "見積書").bold = 1;
//     page.data(1200, 3000, 3000, 400, font, 105, "price", "#,##0", "quantity*unit");
//     form.save("/tmp/test.oxf");
//
// Texts are UTF-8 here and code page 932 in the file. A returned record may be changed until the
// next object is added. add<KIND>() takes any record as it stands. Geometry is in twips.
#pragma once

#include <iconv.h>

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <deque>
#include <fstream>
#include <initializer_list>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "designer-engine/default_attributes.h"
#include "engine/form/form_check_value.h"
#include "engine/form/records.h"

namespace ox::test {

// Builds form files in memory and writes them out, for versions whose headers differ in length.
// FormWriter collects fonts and pages; each FormPage keeps its records as bytes, one array per
// kind, with a draw list that names the objects to draw. Counts, offsets and the check value are
// worked out only when FormWriter::bytes() runs, so pages may be changed until then. The file
// consists of the header, the page directory, the fonts and the pages, in that order. Methods that
// take UTF-8 pass it through sjis(), which throws for text that code page 932 cannot hold.
inline std::string sjis(std::string_view utf8) {
    const iconv_t converter = iconv_open("CP932", "UTF-8");
    // Two bytes per input byte are enough, as code page 932 needs at most two for a character and
    // UTF-8 at least one.
    std::string out(utf8.size() * 2, '\0');
    char* from = const_cast<char*>(utf8.data());
    char* to = out.data();
    std::size_t fromLeft = utf8.size();
    std::size_t toLeft = out.size();
    const bool failed = iconv(converter, &from, &fromLeft, &to, &toLeft) == std::size_t(-1);
    // Closed before the throw, so that a text without a counterpart does not leak the converter.
    iconv_close(converter);
    if (failed) throw std::invalid_argument("no code page 932 text: " + std::string(utf8));
    out.resize(out.size() - toLeft);
    return out;
}

class FormPage {
  public:
    SectionHeader header{};  // counts are filled when the form is written

    explicit FormPage(bool firstGeneration) : firstGeneration_(firstGeneration) {
        // A margin is 567 * 25.4 / 1440 = 10.0 mm, and 10772 by 15704 twips remain between the
        // margins.
        header.page = {5,    1,    11906, 16838, 11906 - 2 * 567, 16838 - 2 * 567, 567, 567,
                       5669, 5669, 1,     1};  // A4 upright, margins of 10 mm
    }

    // Appends the records of one object as they stand and enters the first in the draw list.
    template <RecordKind kind>
    RecordOfKind<kind>& add(std::vector<RecordOfKind<kind>> records, bool inDrawList = true) {
        using Record = RecordOfKind<kind>;
        auto& array = arrays_[kind];
        // An offset in bytes, from which the record index is worked out below. The index counts
        // records and not objects: after one text of two records, the next text of that kind has
        // index 2.
        const std::size_t first = array.size();
        for (Record& record : records) {
            record.valid = 1;
            const auto* bytes = reinterpret_cast<const std::byte*>(&record);
            array.insert(array.end(), bytes, bytes + sizeof record);
        }
        last_ = {kind, static_cast<std::int32_t>(first / sizeof(Record))};
        // One entry stands for the whole object, however many records it has; the further records
        // lie directly behind the first in the same array.
        if (inDrawList) {
            DrawListEntry entry{1, kind, 0, 0, 0, last_.second};
            const auto* bytes = reinterpret_cast<const std::byte*>(&entry);
            arrays_[DRAW_LIST].insert(arrays_[DRAW_LIST].end(), bytes, bytes + sizeof entry);
        }
        // The reference points into the array's storage, which may move when the array grows. It
        // is to the first record, so the list passed in must not be empty.
        return *reinterpret_cast<Record*>(array.data() + first);
    }
    template <RecordKind kind>
    RecordOfKind<kind>& add(const RecordOfKind<kind>& record) {
        return add<kind>(std::vector{record});
    }

    // Kind and index of the object added last, for groups.
    std::pair<RecordKind, std::int32_t> last() const { return last_; }

    // The record's length field and pieces are set from the bytes, which are stored as given.
    template <RecordKind kind>
    RecordOfKind<kind>& addWithText(RecordOfKind<kind> record, std::string_view bytes) {
        std::vector<RecordOfKind<kind>> records;
        record.textLen = static_cast<std::int16_t>(bytes.size());
        // The body runs at least once, so an empty text still gets a record. A long one is cut by
        // bytes, possibly within a two-byte character. The first record holds the total length,
        // and the further ones are zero apart from their piece of text until add() marks them
        // valid.
        do {
            records.push_back(record);
            auto& piece = records.back();
            const std::size_t length = std::min(bytes.size(), sizeof piece.text);
            std::memset(piece.text, 0, sizeof piece.text);
            std::memcpy(piece.text, bytes.data(), length);
            bytes.remove_prefix(length);
            record = {};
        } while (!bytes.empty());
        return add<kind>(std::move(records));
    }

    Line2Record& line(std::int32_t sx, std::int32_t sy, std::int32_t ex, std::int32_t ey) {
        Line2Record r = shape<Line2Record>(sx, sy, ex - sx, ey - sy);
        return add<LINE2>(r);
    }
    Box2Record& box(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height) {
        return add<BOX2>(shape<Box2Record>(x, y, width, height));
    }
    Circle2Record& circle(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height) {
        return add<CIRCLE2>(shape<Circle2Record>(x, y, width, height));
    }
    // Points absolute, as a caller thinks of them.
    Polygon2Record& polygon(const std::vector<platform::POINT>& points, bool closed = true) {
        Polygon2Record r = shape<Polygon2Record>(points[0].x, points[0].y, 0, 0);
        r.curveKind = 1;
        r.closed = closed;
        r.pointCount = static_cast<std::int32_t>(points.size());
        platform::POINT low = points[0];
        platform::POINT high = points[0];
        std::vector<Polygon2Record> records;
        for (std::size_t i = 0; i < points.size(); ++i) {
            if (i % kPolygonPiece == 0) records.push_back(i == 0 ? r : Polygon2Record{});
            // Points after the first are offsets from it, in further records too, as i counts over
            // the whole polygon. For (100, 100), (50, 200) and (150, 200) the arrays get (100,
            // 100), (-50, 100) and (50, 100).
            const platform::POINT origin = i == 0 ? platform::POINT{} : points[0];
            records.back().pointX[i % kPolygonPiece] = points[i].x - origin.x;
            records.back().pointY[i % kPolygonPiece] = points[i].y - origin.y;
            low = {std::min(low.x, points[i].x), std::min(low.y, points[i].y)};
            high = {std::max(high.x, points[i].x), std::max(high.y, points[i].y)};
        }
        // The frame is the box around the points, wherever the first one lies: in the example
        // above it starts at (50, 100) and is 100 wide and 100 high.
        records[0].sx = low.x;
        records[0].sy = low.y;
        records[0].width = high.x - low.x;
        records[0].height = high.y - low.y;
        return add<POLYGON2>(std::move(records));
    }
    Text2Record& text(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height,
                      int font, int tenthsOfPoint, std::string_view utf8) {
        return addWithText<TEXT2>(letters<Text2Record>(x, y, width, height, font, tenthsOfPoint),
                                  sjis(utf8));
    }
    Data2Record& data(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height,
                      int font, int tenthsOfPoint, const std::string& name,
                      const std::string& mask = "", const std::string& expression = "") {
        // Empty parts keep their tabs, so that each part stays at its position: a name alone gives
        // the name, four tabs and a 0.
        const std::string info = name + "\t" + mask + "\t" + expression + "\t\t0";
        Data2Record r = letters<Data2Record>(x, y, width, height, font, tenthsOfPoint);
        r.fieldNo = ++fieldNo_;
        return addWithText<DATA2>(r, sjis(info));
    }
    // parameters: the whole TAB-separated text, which begins with the field's name.
    GridRecord& grid(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height,
                     int font, int tenthsOfPoint, std::string_view parameters) {
        GridRecord r{};
        place(r, x, y, width, height);
        r.fontNo = static_cast<std::int16_t>(font);
        r.fontSize = static_cast<std::int16_t>(tenthsOfPoint);
        r.widthRatio = 100;
        r.charPitch = 128;
        r.bc = 0xFFFFFF;
        r.fieldNo = ++fieldNo_;
        return addWithText<GRID>(r, sjis(parameters));
    }
    // bigKind: 11 barcode, 12 image, 13 graph.
    BigRecord& big(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height,
                   int bigKind, bool fixed, std::string_view parameters) {
        BigRecord r{};
        place(r, x, y, width, height);
        r.bigKind = static_cast<std::int16_t>(bigKind);
        r.fixed = fixed;
        r.fieldNo = fixed ? 0 : ++fieldNo_;
        return addWithText<BIG>(r, sjis(parameters));
    }
    // The members leave the draw list and are drawn through the group.
    GroupRecord& group(const std::vector<std::pair<RecordKind, std::int32_t>>& members) {
        std::vector<GroupRecord> records;
        for (std::size_t i = 0; i < members.size(); ++i) {
            if (i % kGroupPiece == 0) records.push_back({});
            const auto [kind, index] = members[i];
            records.back().memberKinds[i % kGroupPiece] = static_cast<std::int16_t>(kind);
            records.back().memberIndexes[i % kGroupPiece] = index;
            const std::size_t at = std::size_t(index) * recordSizeOfKind(kind);
            if (at >= arrays_[kind].size())
                continue;  // tests of damaged files name what is not there
            // The member is changed in place, in its first record, which relies on that record
            // starting with a RecordHead.
            reinterpret_cast<RecordHead*>(arrays_[kind].data() + at)->group = 1;
            dropFromDrawList(kind, index);
        }
        // The total stands in the first record only. For a group without members at() throws
        // std::out_of_range.
        records.at(0).num = static_cast<std::int32_t>(members.size());
        return add<GROUP>(std::move(records));
    }

    // Records to be changed and added, of either generation: shapes with a solid black outline of
    // 0.25 mm and no fill, black texts.
    template <class Record>
    static Record shape(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height) {
        Record r{};
        place(r, x, y, width, height);
        r.bmode = 1;
        r.lwidth = 0x10000 + 25;
        r.bc = 0xFFFFFF;
        // Only record types that have attributes get them, which lets one template serve both
        // generations.
        if constexpr (requires { r.attributes; })
            r.attributes = objDefaultAttributes(AttributeForm::kShape);
        return r;
    }
    template <class Record>
    static Record letters(std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height,
                          int font, int tenthsOfPoint) {
        Record r{};
        place(r, x, y, width, height);
        r.bmode = 1;
        r.fpat = 1;
        r.widthRatio = 100;
        r.fontNo = static_cast<std::int16_t>(font);
        r.fontSize = static_cast<std::int16_t>(tenthsOfPoint);
        r.linePitch = 128;
        r.charPitch = 128;
        r.columns = 1;
        r.bc = 0xFFFFFF;
        if constexpr (requires { r.attributes; })
            r.attributes = objDefaultAttributes(AttributeForm::kText);
        return r;
    }

    std::string bytes(int version) const {
        SectionHeader filled = header;
        // A page of the first generation neither counts nor writes records of later kinds, even if
        // they were added.
        const int kinds = firstGeneration_ ? kFirstGenerationKindCount : kKindCount;
        for (int kind = 0; kind < kinds; ++kind)
            if (const std::int32_t size = recordSizeOfKind(kind))
                filled.count[kind] = static_cast<std::int32_t>(arrays_[kind].size() / size);
        const std::string image(reinterpret_cast<const char*>(&filled), sizeof filled);
        std::string out;
        // Each branch keeps its own cut of the header. Version 901 must be tested before the wider
        // 701 and up, and keeps 84 + 4 = 88 bytes. Version 501 leaves out bytes 44 to 83. The
        // others below 701 keep 44 + 48 = 92, to which version 100 adds 20 of filler, making 112.
        if (version == 901)
            out = image.substr(0, 84) + image.substr(184, 4);
        else if (version >= 701)
            out = image;
        else if (version == 501)
            out = image.substr(0, 44) + image.substr(84);
        else
            out = image.substr(0, 44) + image.substr(84, 48) +
                  std::string(version == 100 ? 20 : 0, 'x');
        for (int kind = 0; kind < kinds; ++kind)
            out.append(reinterpret_cast<const char*>(arrays_[kind].data()), arrays_[kind].size());
        return out;
    }

  private:
    template <class Record>
    static void place(Record& r, std::int32_t x, std::int32_t y, std::int32_t width,
                      std::int32_t height) {
        r.sx = x;
        r.sy = y;
        r.width = width;
        r.height = height;
    }
    void dropFromDrawList(RecordKind kind, std::int32_t index) {
        auto& list = arrays_[DRAW_LIST];
        for (std::size_t at = 0; at < list.size(); at += sizeof(DrawListEntry)) {
            const auto* entry = reinterpret_cast<const DrawListEntry*>(list.data() + at);
            // Kind and index together name an entry. A member that has none, because it was added
            // without one or already belongs to a group, leaves the list as it is.
            if (entry->obj != kind || entry->nptr != index) continue;
            list.erase(list.begin() + at, list.begin() + at + sizeof(DrawListEntry));
            return;
        }
    }

    bool firstGeneration_;
    // One array for each kind, the draw list among them, holding the records as the bytes that go
    // into the file.
    std::array<std::vector<std::byte>, kKindCount> arrays_;
    std::pair<RecordKind, std::int32_t> last_{};
    // The last number given on this page. Data, grids and big objects that are not fixed share the
    // sequence, which starts at 1; fixed ones get 0.
    std::int16_t fieldNo_ = 0;
};

class FormWriter {
  public:
    FormHeader header{};  // magic, version, counts, data start and check value are filled

    explicit FormWriter(int version = 801) : version_(version) {
        header.colourMode = 1;
        header.page = FormPage(false).header.page;
    }

    int addFont(std::string_view faceUtf8, int id = -1) {
        const std::string face = sjis(faceUtf8);
        FontEntry font{};
        // Without an id the font gets its position, so the first two fonts are 0 and 1. The number
        // returned is the one to pass to text(), data() and grid().
        font.fontId = static_cast<std::int16_t>(id < 0 ? fonts_.size() : id);
        font.trueType = 1;
        // Counts bytes in code page 932, and all of them even when the copy of the name is cut to
        // leave a final zero.
        font.faceLength = static_cast<std::int16_t>(face.size());
        face.copy(font.faceName, sizeof font.faceName - 1);
        font.charSet = 128;  // Shift-JIS
        fonts_.push_back(font);
        return font.fontId;
    }

    FormPage& addPage(std::string_view keyUtf8 = "") {
        SectionEntry entry{};
        sjis(keyUtf8).copy(entry.pageKey, sizeof entry.pageKey - 1);
        // Entry and page are added together, so the two lists share their indexes; bytes() relies
        // on this when it fills in offsets.
        directory_.push_back(entry);
        return pages_.emplace_back(version_ < 701);
    }

    std::string bytes() const {
        // Offsets are filled into a copy, so the writer stays unchanged and bytes() can be called
        // again after more pages are added.
        std::vector<SectionEntry> directory = directory_;
        std::string data;
        for (std::size_t i = 0; i < pages_.size(); ++i) {
            const std::string page = pages_[i].bytes(version_);
            // Counted from the start of the page data and not of the file: the first page has 0,
            // the second the length of the first.
            directory[i].offset = static_cast<std::int32_t>(data.size());
            directory[i].length = static_cast<std::int32_t>(page.size());
            data += page;
        }
        const std::size_t headerBytes = version_ == 901   ? 672
                                        : version_ >= 701 ? 636
                                        : version_ >= 201 ? 616
                                                          : 416;
        FormHeader filled = header;
        filled.magic = 24364;
        filled.version = static_cast<std::int16_t>(version_);
        filled.sectionCount = static_cast<std::int32_t>(pages_.size());
        filled.fontCount = static_cast<std::int32_t>(fonts_.size());
        // Computed once magic, version and counts are in place; version 100 has the fixed value
        // 100 instead.
        filled.checkValue = version_ == 100 ? 100 : formCheckValue(filled);
        filled.dataStart =
            static_cast<std::int32_t>(headerBytes + directory.size() * sizeof(SectionEntry) +
                                      fonts_.size() * sizeof(FontEntry));
        const std::string image(reinterpret_cast<const char*>(&filled), sizeof filled);
        // The shortest header leaves out the 200 bytes from 392 to 591: 392 + 24 = 416.
        std::string out = headerBytes == 416 ? image.substr(0, 392) + image.substr(592, 24)
                                             : image.substr(0, headerBytes);
        out.append(reinterpret_cast<const char*>(directory.data()),
                   directory.size() * sizeof(SectionEntry));
        out.append(reinterpret_cast<const char*>(fonts_.data()), fonts_.size() * sizeof(FontEntry));
        return out + data;
    }

    void save(const std::string& path) const {
        const std::string content = bytes();
        std::ofstream file(path, std::ios::binary);
        // A file that could not be opened makes the write fail as well, so one check covers both.
        if (!file.write(content.data(), static_cast<std::streamsize>(content.size())))
            throw std::runtime_error("cannot write " + path);
    }

  private:
    int version_;
    std::vector<SectionEntry> directory_;
    std::deque<FormPage> pages_;  // references stay valid
    std::vector<FontEntry> fonts_;
};

}  // namespace ox::test
