// Random documents, drawn directly and shown, printed and saved by the viewer, alike to the pixel.
// OX_RANDOM_DOCUMENTS="1000 60" runs seeds from 1000 on for 60 minutes.
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <map>
#include <random>
#include <set>
#include <sstream>

#include <QApplication>
#include <QBuffer>
#include <QFile>
#include <QImage>
#include <QLineEdit>
#include <QRegularExpression>
#include <QTest>

#include "include/oxrapi101.h"
#include "include/oxrvw101.h"
#include "platform/gdi.h"
#include "platform/window_surface.h"
#include "tests/support/application.h"
#include "tests/support/form_writer.h"
#include "tests/support/print_service.h"
#include "tests/support/temp_folder.h"

namespace ox::test {
namespace {

struct Field {
    std::string name;
    int x = 0;  // twips in the form
    int y = 0;
    // 0 for a field of its own. Cells of a grid count their columns and rows from 1, so set()
    // takes column - 1 as the index of the cell.
    int column = 0;  // of a grid
    int row = 0;
    bool isNumber = false;
};

struct TestForm {
    std::string path;
    std::vector<std::string> sections;
    std::vector<Field> fields;  // of sections all have the same
    int labels = 1;
    int labelHeight = 0;
};

constexpr char kCode[] = "code", kPhoto[] = "photo";
constexpr int kSlot = 4800;  // twips: three forms lie below each other on a page
constexpr int kSection = 1200;

int drawBarcode(int job, int x, int y) {
    char text[201];
    return oxDrawBarcode(job, x, y, 900, "", 0, OX_BARCODE_JAN13, 0, 0, "490123456789", text);
}

int setBarcode(int job, const char* name, const char* data) {
    char text[201];
    return oxSetFieldBarcode(job, name, data, text);
}

// What a program does with a job, and how to do it again with another value in one field.
class RandomDocument {
  public:
    // The program is settled here once: first the picture, then the forms, then the calls, which
    // refer to both. run() only plays the calls back, so several jobs get the same document.
    RandomDocument(std::uint32_t seed, const std::string& folder)
        : chance_(seed), picture_(folder + "/picture.png") {
        QImage picture(30, 20, QImage::Format_RGB32);
        for (int i = 0; i < 600; ++i)
            picture.setPixel(i % 30, i / 30, qRgb(i / 3, 80, 250 - i / 3));
        picture.save(QString::fromStdString(picture_));
        makeForms(folder);
        makeCalls();
    }

    struct Call {
        std::string text;
        std::function<int(int job)> run;
        // Index in drawings_ of what the call draws, or -1 for a call that no edit concerns.
        int drawing = -1;
    };
    // A form or section on a page.
    struct Drawing {
        std::size_t page = 0;
        int label = 1;
        int left = 0;  // twips on the paper
        int top = 0;
        const TestForm* form = nullptr;
        std::string section;
        // What the program had set when it drew, by field name or, for a grid, by rowKey() with a
        // tab between the two cells.
        std::map<std::string, std::string> values;
        char separator = ',';
    };
    struct Edit {
        std::size_t drawing = 0;
        Field field;
        std::string value;
    };

    std::size_t pageCount() const { return pages_.size(); }
    const std::vector<Drawing>& drawings() const { return drawings_; }

    // Runs the whole document; pageEnded() after each page. Gives the results of all calls.
    std::vector<int> run(int job, const std::function<void()>& pageEnded = {},
                         const std::vector<Edit>& edits = {}) const {
        std::vector<int> results;
        // An edit must reach only its own drawing, so the new values are set just before that call
        // and taken back just after it. These extra calls leave no result, which keeps the lists
        // of two runs comparable.
        const auto make = [&](const Call& call) {
            std::map<std::string, std::string> values;
            if (call.drawing >= 0)
                values = drawings_[static_cast<std::size_t>(call.drawing)].values;
            // The edits share this copy of the values: a second edit in the same grid row finds
            // the cell that the first one changed and keeps it.
            for (const Edit& edit : edits)
                if (call.drawing == static_cast<int>(edit.drawing)) set(job, edit, values);
            results.push_back(call.run(job));
            for (const Edit& edit : edits)
                if (call.drawing == static_cast<int>(edit.drawing)) forget(job, edit);
        };
        oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8);
        for (const Call& call : start_) make(call);
        results.push_back(oxStartDoc(job, "random", ""));
        for (const std::vector<Call>& page : pages_) {
            for (const Call& call : page) make(call);
            results.push_back(oxEndPage(job));
            if (pageEnded) pageEnded();
        }
        results.push_back(oxEndDoc(job));
        return results;
    }

    std::string text() const {
        std::string all;
        for (const Call& call : start_) all += call.text + "\n";
        for (const std::vector<Call>& page : pages_) {
            all += "--- page\n";
            for (const Call& call : page) all += call.text + "\n";
        }
        return all;
    }

    // From 0 to below - 1; below must not be 0. The test goes on drawing its own choices from
    // here, so the seed settles those as well.
    std::uint32_t number(std::uint32_t below) { return chance_() / 7 % below; }
    bool isOneIn(std::uint32_t n) { return number(n) == 0; }

  private:
    static std::string rowKey(const Field& field) {
        return field.name + "@" + std::to_string(field.row);
    }

    // Puts the value of an edit into the job. A grid row is set whole, so the other cell has to be
    // given again: with ABC and 12 in the row, an edit of the second column to 57 sends ABC and
    // 57.
    void set(int job, const Edit& edit, std::map<std::string, std::string>& values) const {
        const Drawing& drawing = drawings_[edit.drawing];
        const Field& field = edit.field;
        if (field.column == 0) {
            oxSetFieldText(job, field.name.c_str(), edit.value.c_str());
            return;
        }
        std::string& row = values[rowKey(field)];
        // A row that the program did not set comes as an empty string, and npos then gives two
        // empty cells.
        const std::size_t end = row.find('\t');
        std::string cells[] = {row.substr(0, end), end == row.npos ? "" : row.substr(end + 1)};
        cells[field.column - 1] = edit.value;
        row = cells[0] + '\t' + cells[1];
        // The separator is the one in force when this drawing was made, which a later change in
        // the program does not touch.
        oxSetFieldGrid(job, field.name.c_str(), field.row,
                       (cells[0] + drawing.separator + cells[1]).c_str());
    }

    // The next section may go on with the values that the program has set.
    void forget(int job, const Edit& edit) const {
        const Drawing& drawing = drawings_[edit.drawing];
        // A form drawn whole needs no restoring: draw() leaves out a slot and label that the page
        // already has, and setForm() or a new page begins without values.
        if (drawing.section.empty()) return;
        // The edited field may have had no value from the program, so the section is set anew
        // first, and then only the program's values go back in.
        oxSetSection(job, drawing.section.c_str());
        for (const auto& [name, value] : drawing.values) {
            const auto set = name == kCode    ? setBarcode
                             : name == kPhoto ? oxSetFieldImage
                                              : oxSetFieldText;
            set(job, name.c_str(), value.c_str());
        }
    }

    void fillPage(FormWriter& form, FormPage& page, TestForm& known) {
        const int font = form.addFont(isOneIn(2) ? "ＭＳ ゴシック" : "ＭＳ 明朝");
        const int x = static_cast<int>(number(4)) * 100;
        page.box(x, 0, 5000, 900).lwidth = 0x10000 + 50;
        page.text(x + 50, 50, 2000, 300, font, 120, isOneIn(2) ? "領収書" : "注文書").fc =
            static_cast<int>(number(0x1000000));
        known.fields.clear();
        const auto data = [&](const char* name, int left, const char* mask, const char* sum = "") {
            Data2Record& record = page.data(x + left, 450, 1100, 300, font, 100, name, mask, sum);
            record.lineFeed = 2;
            record.fc = static_cast<int>(number(0x1000000));
            // A field with a formula, here total with price*3, is not noted, so neither the
            // program nor an edit sets it.
            if (!*sum) known.fields.push_back({name, x + left, 450, 0, 0, mask[0] == '#'});
        };
        data("name", 50, "&&&&&&&&&&");
        data("price", 1250, "##,##0");
        if (isOneIn(2)) data("count", 2450, "##0");
        data("total", 3650, "#,###,##0", "price*3");
        if (isOneIn(2))
            page.big(x + 2200, 50, 1500, 350, 11, false,
                     "code\t1\t0\t500\t-1\t0\t0\t0\t0\t0\t0\t0\t0\t1\t");
        if (isOneIn(2)) page.big(x + 4200, 50, 700, 350, 12, false, "photo\t2\t0\t");
    }

    void makeForms(const std::string& folder) {
        for (int i = 0; i < 3; ++i) {
            FormWriter form;
            TestForm known{folder + "/form" + std::to_string(i) + ".oxf", {}, {}};
            form.header.colourMode = !isOneIn(4);
            form.header.highSpeedPrint = isOneIn(3);
            FormPage& page = form.addPage();
            if (isOneIn(3))  // A4 across
                page.header.page = {
                    5,    2,    16838, 11906, 16838 - 2 * 567, 11906 - 2 * 567, 567, 567,
                    5669, 5669, 1,     1};
            if (i == 2) {
                page.header.labelMode = 1;
                page.header.labelsAcross = 1;
                page.header.labelsDown = known.labels = 3;
                page.header.labelWidth = 6000;
                // Three labels of 1400 take 4200 twips and stay within the 4800 of a slot, so they
                // do not reach into the next one.
                page.header.labelHeight = known.labelHeight = 1400;
            }
            fillPage(form, page, known);
            if (i < 2) {
                page.grid(0, 1000, 4000, 900, 0, 100,
                          "items\t2\t3\t&&&&&\t2000\t0\t0\t0\t@@@@@@\t2000\t0\t0\t0\t1\t1\t1\t0");
                // The cells as the click in type() must find them: rows 300 apart from 1000 down
                // and columns 2000 apart, so the second cell of the third row begins at 2000 and
                // 1600.
                for (int row = 0; row < 3; ++row)
                    for (int column = 0; column < 2; ++column)
                        known.fields.push_back({"items", column * 2000, 1000 + row * 300,
                                                column + 1, row + 1, column == 1});
            }
            form.save(known.path);
            forms_.push_back(known);
        }
        FormWriter list(901);
        TestForm known{folder + "/list.oxf", {"head", "line", "foot"}, {}};
        // The state of the generator is copied and put back before each section. Without that the
        // fields would lie elsewhere in each section, and known.fields would fit only the last.
        const auto same = chance_;
        for (const std::string& key : known.sections) {
            FormPage& section = list.addPage(key);
            section.header.labelHeight = kSection;
            chance_ = same;  // one place for the fields of all
            fillPage(list, section, known);
            section.circle(5200, key == "head" ? 0 : key == "line" ? 300 : 600, 300, 300);
        }
        list.save(known.path);
        forms_.push_back(known);
    }

    // Records a call instead of making it. The lambda keeps copies of the values, and given()
    // takes c_str() from those copies only when the call runs. A bare pointer into a temporary
    // text would be dead by then, so texts are passed as std::string.
    template <class Function, class... Values>
    void call(const char* name, Function function, Values... values) {
        std::ostringstream text;
        text << name;
        ((text << ' ' << values), ...);
        const auto given = [](const auto& value) {
            if constexpr (std::is_same_v<std::decay_t<decltype(value)>, std::string>)
                return value.c_str();
            else
                return value;
        };
        calls_->push_back(
            {text.str(), [=](int job) { return function(job, given(values)...); }, -1});
    }
#define CALL(function, ...) call(#function, function, __VA_ARGS__)

    // Settings that stay for the pages behind them.
    void changeSetting() {
        struct Range {
            int key, low, high;
        };
        constexpr Range kNumbers[] = {
            {OX_LONG_LINE_WIDTH, 0, 80},  {OX_LONG_LINE_STYLE, 0, 4},
            {OX_LONG_LINE_STYLE, 11, 14}, {OX_LONG_FILL, 0, 39},
            {OX_LONG_OUTLINE, 0, 1},      {OX_LONG_BACK_MODE, 1, 2},
            {OX_LONG_COLOUR_MODE, 0, 1},  {OX_LONG_FORE_COLOUR, 0, 0xFFFFFF},
            {OX_LONG_OVERFLOW, 0, 1},     {OX_LONG_BACK_COLOUR, 0, 0xFFFFFF},
            {OX_LONG_LINE_END, 0, 2},     {OX_LONG_LINE_JOIN, 0, 2},
            {OX_LONG_PRINT_MODE, 1, 2}};
        // There are 13 ranges and 16 numbers: 13, 14 and 15 fall back on 0, 1 and 2, so line width
        // and line style come up more often.
        const Range& range = kNumbers[number(std::size(kNumbers) + 3) % std::size(kNumbers)];
        const int value = range.low + static_cast<int>(number(range.high - range.low + 1));
        // An edit sets values once more, which must come out as they did.
        constexpr std::uint32_t kOverflow = 2;
        const std::uint32_t which = number(6);
        if (!values_.empty() && (which == kOverflow || range.key == OX_LONG_OVERFLOW)) return;
        switch (which) {
            case 0:
                CALL(oxSetFont, std::string(isOneIn(2) ? "ＭＳ ゴシック" : "ＭＳ Ｐ明朝"),
                     80 + int(number(100)), int(number(2)), int(number(2)), 60 + int(number(80)),
                     0);
                break;
            case 1:
                separator_ = isOneIn(2) ? ';' : ',';
                CALL(oxSetString, OX_TEXT_CELL_SEPARATOR, std::string(1, separator_));
                break;
            case kOverflow:
                CALL(oxSetString, OX_TEXT_OVERFLOW, std::string(isOneIn(2) ? "*" : ""));
                break;
            default:
                CALL(oxSetLong, range.key, value);
        }
    }

    void choosePaper() {
        constexpr const char* kPapers[] = {"1,9", "2,9", "1,8", "2"};
        CALL(oxSetDevMode, 1, std::string(), std::string(kPapers[number(4)]));
    }

    void drawFreely() {
        const int x = 1000 + static_cast<int>(number(12000));
        const int y = 1000 + static_cast<int>(number(7000));
        switch (number(8)) {
            case 7:
                CALL(oxDrawImage, x, y, x + 2000, y + 1500, 0, 1 + int(number(2)), picture_);
                break;
            case 5:
                CALL(oxDrawPolygon, int(number(2)), int(number(2)),
                     std::string("1500,15000,3000,13000,4500,15000,3000,16000"));
                break;
            case 6:
                CALL(drawBarcode, x, y);
                break;
            case 0:
                CALL(oxDrawLine, x, y, x + 4000, y + 500);
                break;
            case 1:
                CALL(oxDrawBox, x, y, x + 2000, y + 1500, 200, 15);
                break;
            case 2:
                CALL(oxDrawEllipse, x, y, x + 2000, y + 1500);
                break;
            case 3:
                CALL(oxDrawGraph, int(number(3)) + 1, x, y, 6000, 4000, std::string("10,20,30"),
                     std::string(), std::string("0,40,10,0,,1"), std::string("a,255,65280,0,6"),
                     std::string("x,0,y,0,z,0"));
                break;
            default:
                CALL(oxDrawText, x, y, x + 5000, y + 1000, 0, 0, 0, 0, 0, 0, 0,
                     std::string("自由な文字 abc"));
        }
    }

    // Sets a form in slot_ and brings the test's own record of the job to the same state: label 1,
    // no values, top 0. A list ignores the slot and starts from the top.
    void setForm(const TestForm& form) {
        form_ = &form;
        section_ = !form.sections.empty();
        label_ = 1;
        offsetX_ = static_cast<int>(number(3)) * 250;
        values_.clear();
        top_ = 0;
        // The slot goes from twips to 0.01 mm: slot 1 is 4800 * 2540 / 1440 = 8466.
        CALL(oxSetForm, form.path, 1, std::string(), 100, offsetX_,
             section_ ? 0 : slot_ * kSlot * 2540 / 1440);
        if (section_) setSection();
        // makeCalls() may change slot_ without setting a new form, so the slot of the form in the
        // job is kept apart.
        formSlot_ = slot_;
    }
    // Where the next section begins.
    void setTop() {
        const int inches = static_cast<int>(number(3));
        // The job takes tenths of a millimetre and top_ counts twips, so 2 inches are 508 there
        // and 2880 here.
        CALL(oxSetLong, OX_LONG_TOP, inches * 254);
        top_ = inches * 1440;
    }
    void setSection() {
        values_.clear();
        sectionName_ = form_->sections[number(3)];
        CALL(oxSetSection, sectionName_);
    }
    void setLabel() {
        label_ = 1 + static_cast<int>(number(form_->labels));
        CALL(oxSetLong, OX_LONG_LABEL, label_);
    }

    void setValues() {
        // No name has a comma or a semicolon, as either can be the cell separator and would split
        // a cell in two.
        constexpr const char* kNames[] = {"甲商店", "ABC", "12345678 SECRET", "乙", ""};
        constexpr const char* kNumbers[] = {"12", "3400", "123456789", "-5", "", "x"};
        for (const Field& field : form_->fields) {
            const std::string key = field.column == 0 ? field.name : rowKey(field);
            if (values_.contains(key) || isOneIn(2)) continue;
            std::string value = field.isNumber ? kNumbers[number(6)] : kNames[number(5)];
            if (isOneIn(4))
                CALL(oxSetFieldLong, field.name, OX_FIELD_COLOUR, int(number(0x1000000)));
            if (field.column == 0) {
                values_[key] = value;
                CALL(oxSetFieldText, field.name, value);
            } else if (field.column == 1) {
                // One call sets both cells of a row, so the field for column 2 sets no value
                // itself. Only the first four numbers are used here, which leaves out the empty
                // one and x.
                const std::string second = isOneIn(2) ? kNumbers[number(4)] : "";
                // Stored with a tab before the separator is added to value, since set() looks for
                // the tab whatever separator is in force.
                values_[key] = value + '\t' + second;
                if (!second.empty()) value += separator_ + second;
                CALL(oxSetFieldGrid, field.name, field.row, value);
            }
        }
    }

    // Fields that the form may not have, and values that they may refuse.
    void setPictures() {
        constexpr const char* kCodes[] = {"490123456789", "123456789012", "x", ""};
        if (isOneIn(2)) {
            values_[kCode] = kCodes[number(4)];
            CALL(setBarcode, std::string(kCode), values_[kCode]);
        }
        if (isOneIn(2)) {
            values_[kPhoto] = isOneIn(4) ? picture_ + "none" : isOneIn(4) ? "" : picture_;
            CALL(oxSetFieldImage, std::string(kPhoto), values_[kPhoto]);
        }
    }

    // Draws the current form or section unless its place is taken or too low, and notes in a
    // Drawing where it lies and what values it had. Edits and the click in type() go by that note.
    void draw() {
        if (section_) {
            if (top_ > 8 * kSection) return;
        } else if (drawn_.contains({formSlot_, label_})) {
            return;
        }
        // Sections are entered too, since a drawn_ that is not empty tells makeCalls() that the
        // page is in use.
        drawn_.insert({formSlot_, label_});
        constexpr int kMargin = 567;
        Drawing drawing;
        drawing.page = pages_.size() - 1;
        drawing.label = section_ ? sectionLabel_++ : label_;
        drawing.left = kMargin + offsetX_ * 1440 / 2540;
        // Label 3 of the form in slot 1, for example, begins at 567 + 4800 + 2 * 1400 = 8167
        // twips.
        drawing.top =
            kMargin + (section_ ? top_ : formSlot_ * kSlot + (label_ - 1) * form_->labelHeight);
        if (section_) top_ += kSection;
        drawing.form = form_;
        if (section_) drawing.section = sectionName_;
        drawing.values = values_;
        drawing.separator = separator_;
        drawings_.push_back(drawing);
        const int number = static_cast<int>(drawings_.size()) - 1;
        if (section_) {
            CALL(oxDrawSection, OX_DRAW_ALL);
            calls_->back().drawing = number;
        } else if (isOneIn(4) && form_->labels == 1) {
            CALL(oxDrawForm, OX_DRAW_FORM);
            CALL(oxDrawForm, OX_DRAW_FIELDS);
            // Of the two calls only the one that draws the fields is tied to the drawing, since an
            // edit changes nothing in the form itself.
            calls_->back().drawing = number;
        } else {
            CALL(oxDrawForm, OX_DRAW_ALL);
            calls_->back().drawing = number;
        }
        // A drawn label uses up its values, and the next one starts empty.
        if (form_->labels > 1) values_.clear();
    }

    // A form that is refused leaves the job without one: what follows is free drawing.
    void loseForm() {
        // The result goes into the list like the others, so a recording job has to answer this
        // call just as a drawing one does.
        CALL(oxSetForm, form_->path, 99, std::string(), 100, offsetX_, slot_ * 500);
        while (!isOneIn(3)) drawFreely();
    }

    // Walks through a program from start to end. What comes before the first page goes to start_,
    // which run() plays before oxStartDoc(). Then come two to five pages, with one to five steps
    // on a page that has a form.
    void makeCalls() {
        calls_ = &start_;
        while (isOneIn(2)) changeSetting();
        if (isOneIn(8)) choosePaper();
        setForm(forms_[number(4)]);
        if (section_ && isOneIn(3)) setTop();
        if (isOneIn(3)) changeSetting();
        const std::uint32_t pages = 2 + number(4);
        bool hasForm = true;
        for (std::uint32_t page = 0; page < pages; ++page) {
            pages_.emplace_back();
            // Taken anew for each page, as emplace_back() may move the pages in memory and leave
            // the old pointer dangling.
            calls_ = &pages_.back();
            if (page > 0) top_ = 0;
            sectionLabel_ = 1;
            drawn_.clear();
            values_.clear();
            while (isOneIn(3)) changeSetting();
            if (isOneIn(12)) choosePaper();
            // The form of the page before goes on unless the program sets one.
            slot_ = formSlot_;
            // Such a page has one free drawing and no form. hasForm stays false, so the next page
            // faces the same choice.
            if (!hasForm && isOneIn(2)) {
                drawFreely();
                continue;
            }
            if (!hasForm) setForm(forms_[number(4)]);
            const std::uint32_t steps = 1 + number(5);
            for (std::uint32_t step = 0; step < steps; ++step) {
                if (isOneIn(3)) {
                    slot_ = static_cast<int>(number(3));
                    const TestForm& next = forms_[number(4)];
                    // After three sections from the top, top_ is 3600: a whole form then has room
                    // in slot 1, from 4800, but not in slot 0. A list is set here only while the
                    // page has no form or section on it.
                    const bool isRoom =
                        next.sections.empty() ? top_ <= slot_ * kSlot : drawn_.empty();
                    if (isRoom) setForm(next);
                }
                if (section_ && drawn_.empty() && isOneIn(4)) setTop();
                if (section_ && isOneIn(2)) setSection();
                // Values may come before the number of their label.
                if (isOneIn(2)) setValues();
                if (!section_ && form_->labels > 1) setLabel();
                if (isOneIn(2)) setValues();
                setPictures();
                if (isOneIn(3)) changeSetting();
                draw();
                while (isOneIn(2)) drawFreely();
            }
            hasForm = !isOneIn(6);
            if (!hasForm) loseForm();
        }
    }

    // One sequence serves the forms, the calls and the test's later choices. A draw added or taken
    // out changes what a seed gives from there on.
    std::minstd_rand chance_;
    std::string picture_;
    // Must not grow after makeForms(), since form_ and Drawing::form point at its elements. A copy
    // of the whole object would still point at the forms of the first.
    std::vector<TestForm> forms_;
    std::vector<Call> start_;
    std::vector<std::vector<Call>> pages_;
    std::vector<Drawing> drawings_;

    std::vector<Call>* calls_ = nullptr;
    const TestForm* form_ = nullptr;
    std::map<std::string, std::string> values_;
    std::set<std::pair<int, int>> drawn_;  // slot and label
    bool section_ = false;
    std::string sectionName_;
    int slot_ = 0;
    int formSlot_ = 0;
    int offsetX_ = 0;
    int label_ = 1;
    int top_ = 0;  // twips, of the next section
    int sectionLabel_ = 1;
    char separator_ = ',';
};

class RandomDocuments : public testing::Test {
  protected:
    // Sends printing to a PDF printer whose files land in the test's own folder. CUPS_SERVER names
    // a socket that is not made here, which keeps the machine's print server out. Both variables
    // replace what was set and must be there before the first job.
    RandomDocuments() {
        std::ofstream(path("settings.ini"))
            << "[Printing]\nFolder=" << path("printed") << "\nDefaultPrinter=OxelReport PDF\n";
        ::setenv("OXELREPORT_SETTINGS", path("settings.ini").c_str(), 1);
        ::setenv("CUPS_SERVER", path("none.sock").c_str(), 1);
    }
    std::string path(const std::string& name) const { return folder_.path() + '/' + name; }

    static QByteArray documentOf(int job) {
        QByteArray bytes(std::max(oxGetLong(job, OX_GET_DOCUMENT_SIZE), 0), '\0');
        oxGetDocument(job, bytes.data());
        return bytes;
    }

    using Edits = std::vector<RandomDocument::Edit>;

    // The document is fetched after each page, so the list has one PNG per page. results gets what
    // the calls gave, for comparison with the recorded run.
    static std::vector<QByteArray> drawPictures(const RandomDocument& document, const Edits& edits,
                                                std::vector<int>& results) {
        std::vector<QByteArray> pages;
        const int job = oxCreate(OX_KIND_PNG, 0, 0, 0, 0, 0, "");
        results = document.run(
            job, [&] { pages.push_back(documentOf(job)); }, edits);
        oxClose(job);
        return pages;
    }

    static std::vector<QImage> drawOnScreen(const RandomDocument& document,
                                            const Edits& edits = {}) {
        std::vector<QImage> pages;
        const platform::HWND window = platform::createWindowSurface(kWidth, kHeight);
        const int job = oxCreate(OX_KIND_WINDOW, window, 0, 0, 0, 0, "");
        document.run(
            job,
            [&] {
                const platform::WindowPixels pixels = platform::windowPixels(window);
                // The QImage only borrows the memory that pixels owns, so copy() is needed before
                // pixels goes out of scope. The stride is multiplied by 4 because QImage wants
                // bytes.
                pages.push_back(QImage(reinterpret_cast<const uchar*>(pixels.data.get()),
                                       pixels.width, pixels.height, pixels.stride * 4,
                                       QImage::Format_RGB32)
                                    .copy());
                const platform::HDC dc = platform::GetDC(window);
                // The window is used for the next page too, which would otherwise be drawn over
                // this one.
                platform::PatBlt(dc, 0, 0, kWidth, kHeight, platform::WHITENESS);
                platform::ReleaseDC(window, dc);
            },
            edits);
        oxClose(job);
        platform::destroyWindowSurface(window);
        return pages;
    }

    // Each page of a PDF as its reader shows it, of an XPS document as it is written.
    std::vector<QByteArray> pagesOf(const QByteArrayList& documents, int kind) const {
        const bool isXps = kind == OX_KIND_XPS;
        // Blanks leave nothing on the page, and parts have numbers as they come.
        static const QRegularExpression others(
            "\\s*<Glyphs [^>]*UnicodeString=\" \"[^>]*>|/[0-9]+(?=[.](png|ttf))");
        std::vector<QByteArray> pages;
        for (const QByteArray& document : documents) {
            std::filesystem::create_directory(path("pages"));
            // The temporary stream is closed at the end of the statement, so the file is complete
            // when the tool reads it.
            std::ofstream(path("pages/all"), std::ios::binary)
                .write(document.constData(), document.size());
            outputOf("cd '" + path("pages") + "' && " +
                     (isXps ? "unzip -qj all '*.fpage'" : "pdftoppm -r 50 all page"));
            for (const QByteArray& page : takeFiles(path("pages"), isXps ? ".fpage" : ".ppm"))
                pages.push_back(isXps ? QString::fromUtf8(page).remove(others).toUtf8() : page);
        }
        return pages;
    }

    // In the order of their numbers.
    static QByteArrayList takeFiles(const std::string& folder, const char* ending) {
        std::vector<std::filesystem::path> files;
        for (const auto& file : std::filesystem::directory_iterator(folder))
            if (file.path().extension() == ending) files.push_back(file.path());
        // Short names come first, as plain order would put page-10 before page-2;
        // directory_iterator itself promises no order.
        std::ranges::sort(files, {}, [](const std::filesystem::path& file) {
            return std::pair(file.native().size(), file);
        });
        QByteArrayList contents;
        for (const auto& name : files) {
            QFile file(QString::fromStdString(name));
            EXPECT_TRUE(file.open(QFile::ReadOnly));
            contents.push_back(file.readAll());
        }
        std::filesystem::remove_all(folder);
        return contents;
    }

    static void openPlain(COxrvw101Ctrl& viewer, const QByteArray& document) {
        viewer.setBorderStyle(1);
        viewer.setLayoutTypes(0);
        viewer.resize(kWidth, kHeight);
        viewer.show();
        ASSERT_EQ(viewer.setDocumentData(document), 0);
        ASSERT_EQ(viewer.Show(), 0) << viewer.errorDescription().toStdString();
    }

    // Every page by itself.
    void comparePictures(COxrvw101Ctrl& viewer, const std::vector<QByteArray>& drawn,
                         const char* way) {
        viewer.setOutDevice(12);
        // Compares the bytes of the PNG files. Counting down to 1 suits the unsigned page, which
        // stops at 0.
        for (std::size_t page = drawn.size(); page > 0; --page) {
            viewer.setMinPage(static_cast<int>(page));
            const QByteArray saved = viewer.DocumentData();
            if (saved != drawn[page - 1]) fail(way, page, saved, drawn[page - 1]);
        }
    }

    // Adds a failure and goes on, so one run shows the failing pages of a document together. With
    // OX_TEST_PICTURES set, both sides are written there as they came, which for XPS means the
    // text of a page.
    void fail(const std::string& way, std::size_t page, const QByteArray& got,
              const QByteArray& expected) {
        ADD_FAILURE() << way << ", page " << page;
        const char* const folder = std::getenv("OX_TEST_PICTURES");
        if (!folder) return;
        const std::string name =
            folder + ("/" + std::to_string(seed_)) + "_" + way + "_" + std::to_string(page);
        std::ofstream(name + "_got.png", std::ios::binary).write(got.constData(), got.size());
        std::ofstream(name + "_drawn.png", std::ios::binary)
            .write(expected.constData(), expected.size());
    }
    static QByteArray pngOf(const QImage& image) {
        QByteArray bytes;
        QBuffer buffer(&bytes);
        image.save(&buffer, "PNG");
        return bytes;
    }

    void compareScreen(COxrvw101Ctrl& viewer, const std::vector<QImage>& drawn,
                       const std::vector<QByteArray>& pictures, const char* way) {
        for (std::size_t page = 1; page <= drawn.size(); ++page) {
            viewer.setPage(static_cast<int>(page));
            viewer.Show();
            const QImage shown = viewer.grab().toImage().convertToFormat(QImage::Format_RGB32);
            // Only the paper is compared, without its last column and row. Its size comes from the
            // picture of the same page, as pages may lie across.
            const QRect paper = QImage::fromData(pictures[page - 1]).rect().adjusted(0, 0, -1, -1);
            if (shown.copy(paper) != drawn[page - 1].copy(paper))
                fail(way, page, pngOf(shown), pngOf(drawn[page - 1]));
        }
    }

    // A part of the document, more than once.
    void compareFile(COxrvw101Ctrl& viewer, RandomDocument& document, const Edits& edits) {
        struct Kind {
            int kind;
            const char* name;
        };
        constexpr Kind kKinds[] = {
            {OX_KIND_PDF, "PDF"}, {OX_KIND_XPS, "XPS"}, {OX_KIND_PRINTER, "paper"}};
        const auto& [kind, name] = kKinds[document.number(std::size(kKinds))];
        const bool isPrinted = kind == OX_KIND_PRINTER;
        const int job = oxCreate(kind, 0, 0, 0, 0, 0, "");
        document.run(job, {}, edits);
        QByteArrayList whole;
        // A saved document is fetched while the job is open, a printed one is collected after the
        // job is closed.
        if (!isPrinted) whole = {documentOf(job)};
        oxClose(job);
        if (isPrinted) whole = takePrinted();
        const std::vector<QByteArray> drawn = pagesOf(whole, kind);
        ASSERT_EQ(drawn.size(), document.pageCount()) << name;

        const auto pages = static_cast<std::uint32_t>(drawn.size());
        // Counted from 0 here and from 1 in the viewer. With five pages and first = 2, last is 2,
        // 3 or 4, so the range is not empty.
        const std::uint32_t first = document.number(pages);
        const std::uint32_t last = first + document.number(pages - first);
        const std::uint32_t copies = 1 + document.number(2);
        viewer.setMinPage(static_cast<int>(first) + 1);
        viewer.setMaxPage(static_cast<int>(last) + 1);
        viewer.setCopies(static_cast<int>(copies));
        viewer.setOutDevice(isPrinted ? 9 : kind % 1000);
        if (isPrinted) {
            EXPECT_EQ(viewer.PrintOut(), 0) << viewer.errorDescription().toStdString();
        }
        const auto saved =
            pagesOf(isPrinted ? takePrinted() : QByteArrayList{viewer.DocumentData()}, kind);
        ASSERT_EQ(saved.size(), copies * (last - first + 1)) << name;
        for (std::size_t i = 0; i < saved.size(); ++i) {
            // Copies follow each other as whole sets: for pages 2 and 3 twice, i from 0 to 3 gives
            // 2, 3, 2, 3.
            const std::size_t page = first + i % (last - first + 1);
            if (saved[i] != drawn[page]) fail(name, page + 1, saved[i], drawn[page]);
        }
    }

    // "random.pdf", "random (2).pdf" and so on: papers go out one by one.
    QByteArrayList takePrinted() const { return takeFiles(path("printed"), ".pdf"); }

    // Needs a document with at least one drawing, which compare() checks. The number is from 10 to
    // 89, which fits even the mask ##0, and the Q makes a text differ from the names in
    // setValues().
    RandomDocument::Edit randomEdit(RandomDocument& document) const {
        RandomDocument::Edit edit;
        edit.drawing = document.number(static_cast<std::uint32_t>(document.drawings().size()));
        const auto& fields = document.drawings()[edit.drawing].form->fields;
        edit.field = fields[document.number(static_cast<std::uint32_t>(fields.size()))];
        edit.value = (edit.field.isNumber ? "" : "Q") + std::to_string(10 + document.number(80));
        return edit;
    }

    static void type(COxrvw101Ctrl& viewer, const RandomDocument& document,
                     const RandomDocument::Edit& edit) {
        const RandomDocument::Drawing& drawing = document.drawings()[edit.drawing];
        viewer.setPage(static_cast<int>(drawing.page) + 1);
        viewer.Show();
        viewer.setLocked(0);
        // At 96 units to the inch a unit is 15 twips. The click goes 300 right and 150 down into
        // the field: with left at 567 and a field at 50 that is 917 / 15 = 61.
        const QPoint place((drawing.left + edit.field.x + 300) / 15,
                           (drawing.top + edit.field.y + 150) / 15);
        QTest::mouseClick(&viewer, Qt::LeftButton, {}, place);
        auto* const box = viewer.findChild<QLineEdit*>("FieldText");
        ASSERT_TRUE(box->isVisible()) << edit.field.name << " of drawing " << edit.drawing;
        box->selectAll();
        QTest::keyClicks(box, QString::fromStdString(edit.value));
        viewer.setLocked(0);  // closes the field
    }

    // The host's own way reaches the first drawing of a label that has the field.
    static void give(COxrvw101Ctrl& viewer, const RandomDocument& document, Edits& edits,
                     const RandomDocument::Edit& edit) {
        const auto& drawings = document.drawings();
        const RandomDocument::Drawing& own = drawings[edit.drawing];
        viewer.setPage(static_cast<int>(own.page) + 1);
        viewer.setLabelNo(own.label);
        QString name = QString::fromStdString(edit.field.name);
        if (edit.field.column > 0)
            name += QString("@R%1C%2").arg(edit.field.row).arg(edit.field.column);
        EXPECT_EQ(viewer.FieldData(name, QString::fromStdString(edit.value)), 0);
        // Several forms on the page can have the same label, so the edit is entered for the first
        // one with the field, which need not be the drawing it was picked from.
        for (std::size_t i = 0; i < drawings.size(); ++i) {
            const auto& fields = drawings[i].form->fields;
            const bool isThere = std::ranges::any_of(fields, [&](const Field& field) {
                return field.name == edit.field.name && field.column == edit.field.column &&
                       field.row == edit.field.row;
            });
            if (drawings[i].page != own.page || drawings[i].label != own.label || !isThere)
                continue;
            edits.push_back(edit);
            edits.back().drawing = i;
            return;
        }
    }

    // Takes one document through all the ways. It is recorded as a report and opened in the
    // viewer, and the same calls drawn directly give what is expected. Then one value is typed, a
    // second perhaps given, and the direct drawing is repeated with the same edits. Last, the
    // edited document goes to another viewer, once saved and once as XML.
    void compare(std::uint32_t seed) {
        SCOPED_TRACE(seed);
        seed_ = seed;
        RandomDocument document(seed, path("forms"));
        const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, "");
        const std::vector<int> recorded = document.run(job);
        const QByteArray bytes = documentOf(job);
        oxClose(job);
        COxrvw101Ctrl viewer;
        openPlain(viewer, bytes);
        std::vector<int> results;
        const std::vector<QByteArray> pictures = drawPictures(document, {}, results);
        // Recording has to give the program the same answer to a call as drawing does, refusals
        // included.
        EXPECT_EQ(recorded, results) << "of the calls";
        comparePictures(viewer, pictures, "picture");
        compareScreen(viewer, drawOnScreen(document), pictures, "screen");
        compareFile(viewer, document, {});

        if (!document.drawings().empty()) {
            Edits edits{randomEdit(document)};
            type(viewer, document, edits[0]);
            if (document.isOneIn(2)) give(viewer, document, edits, randomEdit(document));
            // The expected pages now come from a run with the edits, kept in the order in which
            // the viewer got them, since run() lets the later one win in a field.
            const std::vector<QByteArray> drawn = drawPictures(document, edits, results);
            compareScreen(viewer, drawOnScreen(document, edits), drawn, "typed");
            comparePictures(viewer, drawn, "typed picture");
            compareFile(viewer, document, edits);

            viewer.setOutDevice(5);
            COxrvw101Ctrl other;
            openPlain(other, viewer.DocumentData());
            comparePictures(other, drawn, "saved");
            // The unedited document is opened again, so the changes can come from the XML alone.
            openPlain(other, bytes);
            other.setXmlData(viewer.XmlData());
            other.Show();
            comparePictures(other, drawn, "XML");
            if (HasFailure())
                for (const auto& edit : edits)
                    std::cout << edit.drawing << ' ' << edit.field.name << ' ' << edit.field.row
                              << ' ' << edit.value << '\n';
        }
        if (HasFailure()) std::cout << document.text();
    }

    static constexpr int kWidth = 1130, kHeight = 1130;
    std::uint32_t seed_ = 0;

  private:
    const Application application_;
    const TempFolder folder_;
};

TEST_F(RandomDocuments, LookAsTheyWereDrawn) {
    std::filesystem::create_directory(path("forms"));
    std::uint32_t seed = 1;
    double minutes = 0;
    if (const char* const wanted = std::getenv("OX_RANDOM_DOCUMENTS"))
        std::istringstream(wanted) >> seed >> minutes;
    const auto start = std::chrono::steady_clock::now();
    const auto isTime = [&] {
        return std::chrono::steady_clock::now() - start <
               std::chrono::duration<double, std::ratio<60>>(minutes);
    };
    constexpr std::uint32_t kShortRun = 5;
    // Makes at least five documents, then more until the time is up. The clock is asked only
    // between documents, so the last one may run over it.
    for (std::uint32_t n = 0; n < kShortRun || isTime(); ++n) {
        compare(seed++);
        // The first bad seed ends the run, so the calls printed belong to one document.
        if (HasFailure()) break;
    }
}

}  // namespace
}  // namespace ox::test
