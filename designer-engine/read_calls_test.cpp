// What is put into a form is read there: when it has changed, when that is undone and done again,
// and when the form was saved and opened.
#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <functional>
#include <numeric>

#include "designer-engine/clipboard_text.h"
#include "designer-engine/test_form.h"
#include "platform/clipboard.h"
#include "tests/support/temp_folder.h"

namespace ox {
namespace {

using Numbers = std::vector<std::int32_t>;

// Carries values both ways: a Call takes numbers and look from it and leaves there what the engine
// wrote. The text just goes in; it is read back through Kind::readText.
struct Object {
    Numbers numbers;  // in the order of its record or call
    ExtendedDrawAttributes look{};
    std::string text;
};

using Call = std::function<std::int32_t(std::int32_t form, Object&)>;

// A call that takes a record: 32-bit numbers and then some of 16 bits.
template <class Info, std::size_t narrow>
Call record(auto call) {
    // Lays the numbers over the record byte by byte, makes the call, and takes them back the same
    // way. This relies on the record having its 32-bit members first and its 16-bit members
    // directly behind them.
    return [=](std::int32_t form, Object& object) {
        // The division also drops padding at the end. A BoxInfo with 11 wide and 3 narrow members
        // has 50 bytes, padded to 52: (52 - 6) / 4 is still 11.
        constexpr std::size_t wide = (sizeof(Info) - narrow * 2) / 4;
        Numbers& numbers = object.numbers;
        // A reader may start with no numbers; they are then zeros here. Numbers made for another
        // kind are cut or filled up to this record's count.
        numbers.resize(wide + narrow);
        std::int16_t rest[narrow];
        // Each number is narrowed to 16 bits here, so the last ones of a Kind must fit, or they
        // would not come back as they went in.
        std::copy_n(&numbers[wide], narrow, rest);
        Info info{};
        char* const bytes = reinterpret_cast<char*>(&info);
        std::memcpy(bytes, numbers.data(), wide * 4);
        std::memcpy(bytes + wide * 4, rest, sizeof rest);
        const std::int32_t result = call(form, info, object);
        // Copied back whatever the result. After a refusal that left the record alone, the numbers
        // are those that went in.
        std::memcpy(numbers.data(), bytes, wide * 4);
        std::memcpy(rest, bytes + wide * 4, sizeof rest);
        std::copy_n(rest, narrow, &numbers[wide]);
        return result;
    };
}

// For calls that take just the record and the look, so put, get and change of a plain shape need
// no lambda of their own.
template <class Info, std::size_t narrow>
Call shape(auto call) {
    return record<Info, narrow>([=](std::int32_t form, Info& info, Object& object) {
        return call(form, &info, &object.look);
    });
}

// A call that takes the numbers one by one.
template <std::size_t count>
Call arguments(auto call) {
    // The text stands before the numbers because a parameter pack can be deduced only at the end;
    // the lambdas that put or replace turn the order round for the engine.
    return [=](std::int32_t form, Object& object) {
        std::array<std::int32_t, count> numbers{};
        object.numbers.resize(count);
        std::ranges::copy(object.numbers, numbers.begin());
        // The numbers reach the call as references into the array. A lambda with auto&... can hand
        // out their addresses for the engine to write to, and the array is then copied back; one
        // with auto... works on copies.
        const std::int32_t result = std::apply(
            [&](auto&... number) { return call(form, object.text.c_str(), number...); }, numbers);
        object.numbers.assign(numbers.begin(), numbers.end());
        return result;
    };
}

void pushTriangle(std::int32_t form) {
    std::int32_t index = 0;
    // Four points go in, but the tests expect three: (0, 0) is no corner. The others span x 1000
    // to 1500 and y 2000 to 2900, hence the box 1000, 2000, 500, 900. In the copied text the later
    // corners are offsets from the first: 1500 - 1000 and 2000 - 2600 give 500, -600.
    for (const auto& [x, y] : {std::pair{0, 0}, {1000, 2600}, {1500, 2000}, {1200, 2900}})
        blyPushPolygonPoint(form, x, y, index++, 0, 1);
}

// Each number brings its own comma in front, so lists can be joined with + and an empty one adds
// nothing: {1, 2} gives ",1,2".
std::string list(const Numbers& numbers) {
    std::string text;
    for (const std::int32_t number : numbers) text.append(",").append(std::to_string(number));
    return text;
}

// One row of the tables that follow() runs through. Since the numbers are unlike, two members
// swapped between the call, the record and the copied text show up as a difference.
struct Kind {
    std::int32_t number;
    Numbers numbers;     // all unlike; those above 100000 need more than 16 bits
    std::string copied;  // the same among the parts that users keep
    Call put, read, change;
    // Left null for shapes without text, as is readText; follow() and expectSelected() skip those
    // steps then.
    Call replace = nullptr;  // takes another text as well
    std::function<std::int32_t(std::int32_t form, char*)> readText = nullptr;
};

const std::string kText = "name\t1\t1\t" + std::string(80, 'x');
// Nine bytes up to the last tab and 80 of 'x'. The 89 is also spelled out in the copied texts
// below, so a change of kText must reach those too.
constexpr std::int32_t kTextLength = 89;
// Runs from 101 to 131, the same 31 numbers that copiedLook() builds, and ends with a 0 that the
// copied text does not list.
constexpr ExtendedDrawAttributes kLook{101, 102, 103, 104, 105, 106, 107, 108, 109, 110, 111,
                                       112, 113, 114, 115, 116, 117, 118, 119, 120, 121, 122,
                                       123, 124, 125, 126, 127, 128, 129, 130, 131, 0};

const std::string& copiedBox() {
    // In the copied text the four box numbers are all moved by this one offset, so it is asked for
    // rather than written down. The polygon's row has its box unmoved.
    static const std::int32_t d = disguiseOffset(4);
    static const std::string box = list({100011 + d, 100012 + d, 100013 + d, 100014 + d});
    return box;
}

const std::string& copiedLook() {
    static const std::string look = [] {
        Numbers numbers(31);
        std::iota(numbers.begin(), numbers.end(), 101);
        return list(numbers);
    }();
    return look;
}

std::vector<Kind> shapes() {
    const std::string& box = copiedBox();
    const std::string& look = copiedLook();
    // numbers follows the members of the record, copied the order of the clipboard text, and the
    // two can differ: the arc's 19 stands behind 22 when copied. The second template argument
    // counts the 16-bit numbers at the end.
    return {
        {BLY_LINE,
         {100011, 100012, 100013, 100014, 100015, 16, 100017, 100018, 19, 20, 21, 22, 23, 24},
         box + ",100015,16,100017,100018,19,20,21,22,23,24" + look,
         shape<LineInfo, 6>(blyLinePutInfo),
         shape<LineInfo, 6>(blyLineGetInfo),
         shape<LineInfo, 6>(blyLineChangeInfo)},
        {BLY_BOX,
         {100011, 100012, 100013, 100014, 100015, 16, 17, 100018, 19, 100020, 100021, 22, 23, 24},
         box + ",100015,16,17,100018,19,100020,100021,22,23,24" + look,
         shape<BoxInfo, 3>(blyBoxPutInfo),
         shape<BoxInfo, 3>(blyBoxGetInfo),
         shape<BoxInfo, 3>(blyBoxChangeInfo)},
        {BLY_CIRCLE,
         {100011, 100012, 100013, 100014, 100015, 16, 17, 100018, 100019, 20, 21},
         box + ",100015,16,17,100018,100019,20,21" + look,
         shape<CircleInfo, 2>(blyCirclePutInfo),
         shape<CircleInfo, 2>(blyCircleGetInfo),
         shape<CircleInfo, 2>(blyCircleChangeInfo)},
        {BLY_ARC,
         {100011, 100012, 100013, 100014, 100015, 100016, 100017, 100018, 19, 100020, 21, 22,
          100023, 100024, 25, 26, 27},
         box + ",100015,100016,100017,100018,100020,21,22,19,100023,100024,25,26,27" + look,
         shape<ArcInfo, 3>(blyArcPutInfo),
         shape<ArcInfo, 3>(blyArcGetInfo),
         shape<ArcInfo, 3>(blyArcChangeInfo)},
        {BLY_POLYGON,
         {11, 12, 100013, 14, 15, 100016, 100017, 18, 19, 20, 21, 22, 23, 24},
         ",1000,2000,500,900,11,12,100013,14,15,100016,100017,3,18,19,20,21,22,23,24" + look +
             ",1000,2600,500,-600,200,300",
         record<PolygonInfo, 7>([](std::int32_t form, PolygonInfo& info, Object& object) {
             // The points have to be there before the put, which takes none itself.
             pushTriangle(form);
             return blyPolygonPutInfo(form, &info, &object.look);
         }),
         record<PolygonInfo, 7>([](std::int32_t form, PolygonInfo& info, Object& object) {
             Numbers box(4), measured(4);
             std::int32_t count = 0;
             const std::int32_t result = blyPolygonGetInfo(form, &box[0], &box[1], &box[2], &box[3],
                                                           &count, &info, &object.look);
             // Reading another kind must be refused, and then nothing was written: the
             // expectations below would fail on a box of zeros.
             if (result != 0) return result;
             EXPECT_EQ(count, 3);
             EXPECT_EQ(box, (Numbers{1000, 2000, 500, 900}));
             blyPolygonGetBoxSize(form, &measured[0], &measured[1], &measured[2], &measured[3]);
             EXPECT_EQ(measured, box);
             return result;
         }),
         record<PolygonInfo, 7>([](std::int32_t form, PolygonInfo& info, Object& object) {
             return blyPolygonChangeInfo(form, 3, &info, &object.look);
         })},
    };
}

std::vector<Kind> objectsWithText() {
    const std::string& box = copiedBox();
    const std::string& look = copiedLook();
    // The part that texts and data fields have in common when copied. Its order is far from that
    // of the record, which lettersAnd() builds.
    const std::string letters = ",21,17,18,19,20,22,23,24,25,26,28,29,30,31,32,33,34,35,38" + box +
                                ",100015,100016,-40,41,89";
    const auto lettersAnd = [](const Numbers& rest) {
        Numbers numbers{100011, 100012, 100013, 100014, 100015, 100016};
        // The values 17 to 41 land at index 6 to 30, so an index is its value less 11. The three
        // lines below replace 27, 39 and 40: two become negative, to see the sign kept, and one
        // becomes the length of the text.
        for (std::int32_t i = 17; i <= 41; ++i) numbers.push_back(i);
        numbers[16] = -27;
        numbers[28] = kTextLength;
        numbers[29] = -40;
        numbers.insert(numbers.end(), rest.begin(), rest.end());
        return numbers;
    };
    return {
        {BLY_TEXT, lettersAnd({42, 100043, 44, 45, 46, 0}),
         letters + ",-27,36,37,42,100043,44,45,46" + look + ",0," + kText,
         record<TextInfo, 4>([](std::int32_t form, TextInfo& info, Object& object) {
             return blyTextPutInfo(form, &info, &object.look, object.text.c_str(), 0, nullptr);
         }),
         shape<TextInfo, 4>(blyTextGetInfo), shape<TextInfo, 4>(blyTextChangeInfo),
         record<TextInfo, 4>([](std::int32_t form, TextInfo& info, Object& object) {
             return blyTextChangeInfo2(form, &info, &object.look, object.text.c_str(), 0, nullptr);
         }),
         [](std::int32_t form, char* text) { return blyTextGetString(form, text, nullptr, 0); }},
        {BLY_DATA, lettersAnd({42, 43, 100044, 45, 46, 47}),
         letters + ",42,-27,36,37,43,100044,45,46,47" + look + "," + kText,
         record<DataInfo, 3>([](std::int32_t form, DataInfo& info, Object& object) {
             return blyDataPutInfo(form, &info, &object.look, object.text.c_str());
         }),
         shape<DataInfo, 3>(blyDataGetInfo), shape<DataInfo, 3>(blyDataChangeInfo),
         record<DataInfo, 3>([](std::int32_t form, DataInfo& info, Object& object) {
             return blyDataChangeInfo2(form, &info, &object.look, object.text.c_str());
         }),
         blyDataGetString},
        {BLY_GRID,
         {100011, 100012, 100013, 100014, kTextLength, 16, 17, 18, 19, 20, 21, 22, 100023, 100024},
         ",20" + box + ",89,16,17,18,19,21,22,100023,100024," + kText,
         arguments<14>([](std::int32_t form, const char* text, auto... number) {
             return blyGridPutInfo(form, number..., text);
         }),
         arguments<14>([](std::int32_t form, const char*, auto&... number) {
             // References are needed here: their addresses lead into the array of arguments(),
             // where the results are picked up.
             return blyGridGetInfo(form, &number...);
         }),
         arguments<14>([](std::int32_t form, const char*, auto... number) {
             return blyGridChangeInfo(form, number...);
         }),
         arguments<14>([](std::int32_t form, const char* text, auto... number) {
             return blyGridChangeInfo2(form, number..., text);
         }),
         blyGridGetString},
        {BLY_BIG,
         {100011, 100012, 100013, 100014, 15, 16, kTextLength, 18},
         box + ",89,18,15,16," + kText,
         arguments<8>([](std::int32_t form, const char* text, auto... number) {
             return blyBigPutInfo(form, number..., text);
         }),
         arguments<8>([](std::int32_t form, const char*, auto&... number) {
             return blyBigGetInfo(form, &number...);
         }),
         arguments<8>([](std::int32_t form, const char*, auto... number) {
             return blyBigChangeInfo(form, number...);
         }),
         arguments<8>([](std::int32_t form, const char* text, auto... number) {
             return blyBigChangeInfo2(form, number..., text);
         }),
         blyBigGetString},
    };
}

// What the calls give for the object that is selected.
void expectSelected(const TestForm& form, const Kind& kind, const Object& expected) {
    // Starts empty rather than as a copy of expected, so a value that the call fails to write
    // shows up as zero.
    Object object;
    ASSERT_EQ(kind.read(form, object), 0);
    EXPECT_EQ(object.numbers, expected.numbers);
    // Grids and barcodes, pictures or graphs have no look; it stays zero on both sides and
    // compares equal.
    EXPECT_EQ(std::memcmp(&object.look, &expected.look, sizeof object.look), 0);
    if (!kind.readText) return;
    // One byte longer than the text and filled with '?', so that a missing closing zero is noticed
    // in the comparison below.
    std::string text(expected.text.size() + 1, '?');
    EXPECT_EQ(kind.readText(form, text.data()), 0);
    EXPECT_EQ(text, expected.text + '\0');
}

// Takes one object through put, copy, change, undo, redo, replacement of its text, save and open,
// reading it back after nearly every step. The steps build on each other, so their order matters.
void follow(const Kind& kind) {
    // Declared before the forms and so destroyed after them, since their work files lie in this
    // folder.
    const test::TempFolder folder;
    const std::string file = folder.path() + "/form.oxf";
    SCOPED_TRACE(kind.number);
    const bool hasLook = kind.number >= BLY_LINE;
    Object put{kind.numbers, {}, kText};
    if (hasLook) put.look = kLook;
    Object changed = put;
    // The change leaves the text alone, so the number that is its length must stay 89; zeros stay
    // too. Others move by 100: 100011 becomes 100111 and -27 becomes 73.
    for (std::int32_t& number : changed.numbers)
        if (number != kTextLength && number != 0) number += 100;
    if (hasLook) changed.look = kPlainLook;

    TestForm form;
    form.useWorkFile(folder.path() + "/work");
    ASSERT_EQ(kind.put(form, put), 0);
    expectSelected(form, kind, put);
    ASSERT_EQ(blyObjectsCopy(form), 0);
    const std::string copied = platform::clipboardText(0).value_or("");
    // Skips the first line of the copied text. Without a line break find() gives npos, and npos +
    // 1 is 0, so the whole text would be compared.
    EXPECT_EQ(copied.substr(copied.find('\n') + 1),
              std::to_string(kind.number) + kind.copied + "\r\n");

    ASSERT_EQ(kind.change(form, changed), 0);
    expectSelected(form, kind, changed);
    EXPECT_EQ(form.undo(), 1);
    expectSelected(form, kind, put);
    EXPECT_EQ(form.redo(), 1);
    if (kind.replace) {
        // Text and length grow together: 89 and 100 give 189.
        Object longer = put;
        longer.text += std::string(100, 'y');
        for (std::int32_t& number : longer.numbers)
            if (number == kTextLength) number += 100;
        ASSERT_EQ(kind.replace(form, longer), 0);
        expectSelected(form, kind, longer);
        EXPECT_EQ(form.undo(), 1);
    }
    // Holds on both ways here: after the redo alone, or after the replacement on top of it was
    // undone.
    expectSelected(form, kind, changed);

    ASSERT_EQ(blyFormFileWrite(form, file.c_str()), 0);
    TestForm opened;
    opened.useWorkFile(folder.path() + "/work2");
    // Starts as 1, so the 0 expected below must have been written by the call.
    std::int32_t readOnly = 1;
    ASSERT_EQ(blyFormFileRead(opened, file.c_str(), &readOnly), 0);
    EXPECT_EQ(readOnly, 0);
    // The read calls need a selected object; the count also shows that the file held exactly one.
    EXPECT_EQ(opened.selectAll(), 1);
    expectSelected(opened, kind, changed);
}

std::vector<Kind> kinds() {
    std::vector<Kind> all = shapes();
    std::ranges::move(objectsWithText(), std::back_inserter(all));
    return all;
}

TEST(PutObject, IsReadChangedAndReadAgain) {
    for (const Kind& kind : kinds()) follow(kind);
}

TEST(PutObject, AnswersTheCallsOfItsKindAlone) {
    for (const Kind& kind : kinds()) {
        TestForm form;
        Object put{kind.numbers, kLook, kText};
        ASSERT_EQ(kind.put(form, put), 0);
        for (const Kind& other : kinds()) {
            if (other.number == kind.number) continue;
            SCOPED_TRACE(list({kind.number, other.number}));
            // A fresh copy for each kind, since the adapters resize the numbers and write to them.
            Object object = put;
            EXPECT_EQ(other.read(form, object), BLY_REFUSED);
            EXPECT_EQ(other.change(form, object), BLY_REFUSED);
        }
        // With two objects selected even the call of the right kind is refused.
        form.addBox(0, 0, 10, 10);
        EXPECT_EQ(form.selectAll(), 2);
        EXPECT_EQ(kind.read(form, put), BLY_REFUSED);
    }
}

TEST(PutObject, AsAGroupHasTheBoxAroundAll) {
    TestForm form;
    form.addBox(100, 900, 300, 400);
    form.addBox(1000, 200, 50, 60);
    form.selectAll();
    std::int32_t x, y, width, height;
    EXPECT_EQ(blyGroupGetInfo(form, &x, &y, &width, &height), BLY_REFUSED);
    ASSERT_EQ(blyObjectsGroup(form, 1), 0);
    ASSERT_EQ(blyGroupGetInfo(form, &x, &y, &width, &height), 0);
    // The boxes reach from 100 to 1050 across and from 200 to 1300 down, which makes 950 by 1100.
    // The corner comes from both: left from the first box, top from the second.
    EXPECT_EQ((Numbers{x, y, width, height}), (Numbers{100, 200, 950, 1100}));
}

}  // namespace
}  // namespace ox
