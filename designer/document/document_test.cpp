/*
 * Drives a Document through its public calls and checks pages, undo, fields, fonts, passwords and
 * sections. The fixture supplies the document, its settings and a scripted user: answers are laid
 * in questions before a call, and what was asked or told is read from it afterwards. Objects are
 * mostly checked by selectAll(), which returns their number and makes record() describe the
 * selection, so it has to come before record(). Where something must last, the form is saved,
 * opened again and checked once more.
 */
#include "designer/document/document.h"

#include <QFile>
#include <random>

#include "designer-engine/test_form.h"
#include "designer/document/property_apply.h"
#include "designer/document/test_document.h"
#include "tests/support/form_writer.h"

namespace designer {
namespace {

using Answer = Questions::Answer;
using PasswordAnswer = Questions::PasswordAnswer;

using DocumentTest = TestDocument;

TEST_F(DocumentTest, ANewFormHasThePaperOfTheSettings) {
    EXPECT_EQ(document->pageSettings().paper, QSize(16837, 11905));  // A4 lying
    // 1152 twips less than the paper both ways: 16837 - 1152 = 15685 and 11905 - 1152 = 10753.
    EXPECT_EQ(document->pageSettings().area, QSize(15685, 10753));
    EXPECT_TRUE(document->setPaper(4, false));
    PageSettings page = document->pageSettings();
    page.margin = {850, 850};
    // A margin of 850 on both sides takes 1700 off each dimension. The next new form must take
    // over paper, margin and area alike.
    page.area = page.paper - QSize(1700, 1700);
    EXPECT_TRUE(document->setPageSettings(page));
    EXPECT_TRUE(document->isModified());
    questions.answers = {Answer::kNo};
    EXPECT_TRUE(document->newForm(FormKind::kFixed));
    EXPECT_EQ(questions.asked, QStringList{"変更分を保存しますか。"});
    EXPECT_EQ(document->pageSettings().paper, QSize(14570, 20636));
    EXPECT_EQ(document->pageSettings().margin, page.margin);
    EXPECT_EQ(document->pageSettings().area, page.area);
    EXPECT_FALSE(document->isModified());
    // What the options say of this paper counts from then on.
    setPrintArea(*settings, 4, false, {{10000, 15000}, {600, 700}});
    // The margin set in the options now wins over the 850 used last.
    ASSERT_TRUE(document->newForm(FormKind::kFixed));
    EXPECT_EQ(document->pageSettings().margin, QPoint(600, 700));
}

// The font, colour and line width pass to the new form, but the text transform does not: last
// differs from next only in that, and next is what must come out.
TEST_F(DocumentTest, ANewFormKeepsTheLookOfTheNextObject) {
    ObjectRecord next = document->record();
    next.text.fontNo += 1;
    next.look.foreColour = 0xFF;
    next.look.stroke.width = 5;
    ObjectRecord last = next;
    last.text.effects.textTransform = 3;
    document->setNextObject(last);
    ASSERT_TRUE(document->newForm(FormKind::kFixed));
    EXPECT_EQ(document->record(), next);
    ASSERT_TRUE(document->keepSettings());
    EXPECT_EQ(settings->get(keys::kForeColor), 0xFF);
}

// Every page keeps its own objects, key and paper, whatever happens around it.
TEST_F(DocumentTest, TwelvePagesKeepWhatIsTheirs) {
    // What a page is expected to hold. The vector is changed in step with the document, so
    // pages[i] describes page i + 1.
    struct Page {
        QString key;
        int paper;
        bool landscape;
        int box;
    };
    std::vector<Page> pages;
    // The seed is fixed, so a failing step comes again on the next run. The remainder is used
    // because the standard leaves the results of its distributions to the library.
    std::mt19937 random(21);
    const auto below = [&](std::size_t limit) { return static_cast<int>(random() % limit); };
    int number = 0;
    // Gives the current page a key and a box position that no earlier call used: the third call
    // makes ページ3 with its box at 30. Old objects are deleted first, so exactly one box remains.
    const auto dress = [&](Page& page) {
        ++number;
        page = {QStringLiteral("ページ%1").arg(number), 3 + below(8), below(2) == 0, 10 * number};
        ASSERT_TRUE(document->setPageKey(page.key));
        ASSERT_TRUE(document->setPaper(page.paper, page.landscape));
        if (selectAll() > 0)
            document->edit(
                [](std::int32_t form, bool undo) { return blyObjectsDelete(form, undo); });
        ASSERT_EQ(addBox(page.box), 0);
    };
    const auto check = [&](const Page& page) {
        const PageSettings& settings = document->pageSettings();
        EXPECT_EQ(settings.key, page.key);
        EXPECT_EQ(settings.paperCode, page.paper);
        EXPECT_EQ(settings.landscape, page.landscape);
        ASSERT_EQ(selectAll(), 1);
        EXPECT_EQ(document->record().sx, page.box);
    };
    pages.emplace_back();
    dress(pages[0]);
    while (pages.size() < 12) {
        ASSERT_TRUE(document->insertPage());
        pages.emplace_back();
        dress(pages.back());
    }
    // Each step does one random thing to the document and the same to the vector, then compares
    // the current page. Draws 6 and 7 both turn pages, so turning comes up more often than the
    // rest.
    for (int step = 0; step < 400; ++step) {
        const int current = document->page() - 1;
        const auto here = pages.begin() + current;
        switch (below(8)) {
            case 0:
                dress(*here);
                break;
            case 1: {
                const int by = below(2) ? 1 : -1;
                // At either end the move is refused, and the vector must stay as it is too.
                if (document->movePage(by)) std::swap(pages[current], pages[current + by]);
                break;
            }
            case 2:
                // The limits here and at the deletion keep the form between 10 and 14 pages.
                if (pages.size() >= 14) break;
                ASSERT_TRUE(document->insertPage());
                // The insertion may move the vector's elements, so the new page is reached through
                // the returned iterator and not through here.
                dress(*pages.emplace(here + 1));
                break;
            case 3:
                if (pages.size() >= 14) break;
                ASSERT_TRUE(document->copyPage());
                // The copy in a fixed form keeps the key of its original; only sections get a new
                // one.
                pages.insert(here + 1, Page(*here));
                break;
            case 4:
                if (pages.size() <= 10) break;
                ASSERT_TRUE(document->deletePage());
                pages.erase(here);
                break;
            // Changing the view must touch neither the current page nor its contents.
            case 5: {  // the window is resized
                CanvasView view = document->view();
                view.canvas = {below(9000), below(9000)};
                document->setView(view);
                break;
            }
            default:
                ASSERT_TRUE(document->turnPage(1 + below(pages.size())));
        }
        ASSERT_EQ(document->pageCount(), std::ssize(pages));
        check(pages[document->page() - 1]);
        // An ASSERT inside dress or check only leaves that lambda, so the test is stopped here, at
        // the first bad step.
        if (HasFailure()) FAIL() << "step " << step;
    }
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    ASSERT_TRUE(document->openForm(at("form.oxf")));
    ASSERT_EQ(document->pageCount(), std::ssize(pages));
    for (std::size_t i = 0; i < pages.size(); ++i) {
        ASSERT_TRUE(document->turnPage(static_cast<int>(i) + 1));
        check(pages[i]);
    }
    EXPECT_EQ(told(), "");
    // Every busy pointer that was shown has been taken back.
    EXPECT_EQ(questions.busy, 0);
}

TEST_F(DocumentTest, UndoAndRedoFollowTheSelection) {
    ASSERT_EQ(addBox(100), 0);
    ASSERT_EQ(addBox(300), 0);
    EXPECT_TRUE(document->undo());
    EXPECT_EQ(selectAll(), 1);
    EXPECT_EQ(document->record().sx, 100);
    EXPECT_TRUE(document->redo());
    EXPECT_EQ(selectAll(), 2);
    EXPECT_TRUE(document->undo());
    EXPECT_TRUE(document->undo());
    // Two boxes make two steps, so a third undo finds nothing.
    EXPECT_FALSE(document->undo());
}

// Saving closes the gap that the deleted box leaves, and looking at sections turns pages.
TEST_F(DocumentTest, StepsOutliveSavingAndLookingAround) {
    for (const FormKind kind : {FormKind::kFixed, FormKind::kVariable}) {
        // Meant for the openForm at the end of the round, which finds steps taken since the save
        // and must not store them.
        questions.answers = {Questions::Answer::kNo};
        ASSERT_TRUE(document->newForm(kind));
        for (int page = 1; page < 4; ++page) ASSERT_TRUE(document->insertPage());
        for (const int x : {100, 300, 500}) ASSERT_GE(addBox(x), 0);
        // The rectangle reaches the first box only, so one of the three is deleted and two are
        // saved.
        const auto selectFirst = [](std::int32_t form) {
            std::int32_t selected = 0;
            return blyObjectsSelect(form, &selected, 0, 0, 2200, 2100);
        };
        ASSERT_EQ(document->select(selectFirst), 1);
        ASSERT_GE(document->edit(
                      [](std::int32_t form, bool undo) { return blyObjectsDelete(form, undo); }),
                  0);
        ASSERT_TRUE(document->saveAs(at("form.oxf"))) << told();
        document->visitPages(1, 4, [](int, int result) { return result >= 0; });
        EXPECT_EQ(selectAll(), 2);
        // The deletion was made before the save and is still undone after it. The next three undos
        // take back the three boxes.
        EXPECT_TRUE(document->undo());
        EXPECT_EQ(selectAll(), 3);
        for (int step = 0; step < 3; ++step) EXPECT_TRUE(document->undo());
        EXPECT_EQ(selectAll(), 0);
        EXPECT_TRUE(document->redo());
        ASSERT_TRUE(document->openForm(at("form.oxf"))) << told();
        ASSERT_TRUE(document->turnPage(4));
        // The file still has the two boxes of the save, whatever was undone later.
        EXPECT_EQ(selectAll(), 2);
    }
}

TEST_F(DocumentTest, FieldsAreNumberedFromOneWhenAPageIsLeft) {
    for (const char* name : {"a", "b", "c"})
        document->edit([&](std::int32_t form, bool) {
            const std::string text = std::string(name) + "\t\t\t\t0";
            DataInfo info{};
            info.width = info.height = 500;
            info.size = info.xscale = 100;
            info.linePitch = info.charPitch = 128;
            info.textLen = static_cast<std::int32_t>(text.size());
            // Numbers start at 1, even if the form reports a smaller next number.
            info.fieldNo = std::max(1, blyGetNextFieldNo(form));
            ExtendedDrawAttributes look{};
            return blyDataPutInfo(form, &info, &look, text.c_str());
        });
    // Selects by name and deletes. The selection is emptied first, so that nothing but the named
    // field goes.
    const auto erase = [&](const char* name) {
        document->select([&](std::int32_t form) {
            std::int32_t kind = 0;
            std::int32_t index = 0;
            blyObjectsUnselect(form);
            return blyFieldGetObjectInfo(form, name, &kind, &index);
        });
        return document->edit(blyObjectsDelete);
    };
    ASSERT_EQ(erase("a"), 0);
    // Deleting a leaves b and c at 2 and 3, so the next number stays 4. Leaving the page closes
    // the gap: b and c get 1 and 2, and the next is 3.
    EXPECT_EQ(blyGetNextFieldNo(document->handle()), 4);
    ASSERT_TRUE(document->insertPage());
    ASSERT_TRUE(document->turnPage(1));
    EXPECT_EQ(blyGetNextFieldNo(document->handle()), 3);

    // An emptied page goes without a question.
    ASSERT_EQ(erase("b"), 0);
    questions.answers = {Answer::kNo};
    // Field c is still there, so the user is asked, and the no stops the deletion.
    EXPECT_FALSE(document->deletePage());
    ASSERT_EQ(erase("c"), 0);
    questions.asked.clear();
    EXPECT_TRUE(document->deletePage());
    EXPECT_EQ(questions.asked, QStringList());
}

// The same four fields are drawn into a form used by a program and into the designer's. Only in
// the designer's do a and a_2 move ahead of the total that reads them.
TEST_F(DocumentTest, ATotalReadsRowsThatAreDrawnLater) {
    const auto draw = [](std::int32_t form, const char* name, const char* expression) {
        ObjectRecord field;
        beginNewObject(field, ObjectKind::kField, name);
        field.field.expression = expression;
        return putObject(form, field);
    };
    const auto order = [](std::int32_t form) {
        QStringList names;
        for (const FieldEntry& field : fieldList(form)) names += field.name;
        return names.join(' ').toStdString();
    };
    const ox::TestForm program;
    const std::int32_t form = document->handle();
    for (const std::int32_t made : {program.id, form}) {
        ASSERT_EQ(draw(made, "total", "a+a_2"), 0);
        ASSERT_EQ(draw(made, "net", ""), 0);
        ASSERT_EQ(draw(made, "a", "net*2"), 0);
        ASSERT_EQ(draw(made, "a_2", "net*3"), 0);
    }
    EXPECT_EQ(order(program), "total net a a_2") << "a program gives their own names at once";
    // Both rows stand before total, yet net stays behind them although they read it: only the
    // total's rows are moved.
    EXPECT_EQ(order(form), "a a_2 total net");
    EXPECT_TRUE(document->undo());
    // Undoing a_2 takes away the field and its place in the order together.
    EXPECT_EQ(order(form), "a total net");
    EXPECT_TRUE(document->redo());
    EXPECT_EQ(order(form), "a a_2 total net");

    std::int32_t kind, index;
    blyObjectsUnselect(form);
    blyFieldGetObjectInfo(form, "a", &kind, &index);
    ASSERT_EQ(blyObjectsDelete(form, 1), 0);
    ASSERT_EQ(draw(form, "a", "net*4"), 0);
    // A row drawn again goes directly before the total, so a now follows a_2.
    EXPECT_EQ(order(form), "a_2 a total net");
}

TEST_F(DocumentTest, FontsOfAFormJoinTheList) {
    const int fonts = document->fonts().count();
    EXPECT_EQ(document->fonts().face(document->record().text.fontNo), "ＭＳ ゴシック");
    ox::test::FormWriter form(801);
    form.addFont("Forgotten Face", 0);
    form.addPage("first").addWithText<ox::TEXT2>(ox::Text2Record{}, "text");
    form.save(at("form.oxf").toStdString());
    ASSERT_TRUE(document->openForm(at("form.oxf")));
    ASSERT_EQ(document->fonts().count(), fonts + 1);
    // The list marks a face that came with the form by a star; face() gives the name without it.
    EXPECT_EQ(document->fonts().model()->stringList().last(), "*Forgotten Face");
    ASSERT_EQ(selectAll(), 1);
    EXPECT_EQ(document->fonts().face(document->record().text.fontNo), "Forgotten Face");

    // The next start takes the face, wherever it stands in the list then.
    document->record().text.fontNo = document->fonts().number("Arial");
    document->record().look.foreColour = 0x123456;
    ASSERT_TRUE(document->keepSettings());
    // The stored number is made wrong on purpose: the next start must find Arial by its name.
    settings->set(keys::kFontNo, 1);
    Document next(*settings, questions);
    ASSERT_TRUE(next.start());
    EXPECT_EQ(next.fonts().face(next.record().text.fontNo), "Arial");
    EXPECT_EQ(next.record().look.foreColour, 0x123456);
}

// The work refuses whenever it is to be undoable. The first edit asks, gets a no and changes
// nothing; the second asks again, is agreed to and repeats the work without undo. That makes the
// calls true, true, false.
TEST_F(DocumentTest, AStepTooLargeForUndoIsAskedAbout) {
    std::vector<bool> calls;
    const auto work = [&](std::int32_t, bool undo) {
        calls.push_back(undo);
        return undo ? BLY_NO_UNDO : 0;
    };
    questions.answers = {Answer::kNo};
    EXPECT_EQ(document->edit(work), BLY_REFUSED);
    EXPECT_FALSE(document->isModified());
    EXPECT_EQ(document->edit(work), 0);
    EXPECT_TRUE(document->isModified());
    EXPECT_EQ(calls, (std::vector<bool>{true, true, false}));
}

TEST_F(DocumentTest, AnyNumberOfObjectsComesToTheFront) {
    constexpr int kMoreThanUndoTakes = 3000;
    for (int i = 0; i < kMoreThanUndoTakes; ++i) ASSERT_EQ(addBox(100), 0);
    ASSERT_EQ(selectAll(), kMoreThanUndoTakes);
    questions.answers = {Answer::kYes};
    const auto toFront = [](std::int32_t form, bool) { return blyObjectsForward(form); };
    EXPECT_EQ(document->edit(toFront), 0);
    // A step done without undo leaves no earlier step to return to, but the next box can be undone
    // again.
    EXPECT_FALSE(document->undo());
    EXPECT_EQ(addBox(200), 0);
    EXPECT_TRUE(document->undo());
}

TEST_F(DocumentTest, ChangesGoOnlyWithTheUsersWord) {
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    ASSERT_EQ(addBox(100), 0);
    questions.answers = {Answer::kCancel};
    EXPECT_FALSE(document->openForm(at("form.oxf")));
    EXPECT_TRUE(document->isModified());
    EXPECT_FALSE(document->setMode(Mode::kReportPrinting));  // asks to save first

    // What is being typed is part of it, and may refuse.
    document->setCommitPending([] { return false; });
    EXPECT_FALSE(document->newForm(FormKind::kFixed));
    EXPECT_FALSE(document->save());
    bool typed = true;
    // Adds the box at 500 on the first call only. The flag is cleared before addBox() runs, so a
    // commit called from within it adds no second box. The yes then saves the boxes at 100 and
    // 500.
    document->setCommitPending([&] { return !std::exchange(typed, false) || addBox(500) == 0; });
    questions.answers = {Answer::kYes};
    EXPECT_TRUE(document->openForm(at("form.oxf")));
    EXPECT_EQ(selectAll(), 2);

    // No name yet, and none given: nothing is lost.
    document->setCommitPending({});
    ASSERT_TRUE(document->newForm(FormKind::kVariable));
    ASSERT_EQ(addBox(100), 0);
    // The form has no path and the user names none, so the save fails and the changed form stays
    // open. With a path given, the same call saves it and goes on.
    EXPECT_FALSE(document->newForm(FormKind::kVariable));
    questions.savePath = at("section.oxf");
    EXPECT_TRUE(document->newForm(FormKind::kVariable));
    EXPECT_TRUE(QFile::exists(at("section.oxf")));
}

// Tries a right password, a wrong one that is given up, and none with reading only, in both modes.
// Form design asks when the form is opened; report printing opens it without asking and asks on
// the way to form design.
TEST_F(DocumentTest, APasswordHoldsInEveryMode) {
    ASSERT_TRUE(document->setPasswordNumber(passwordNumber("abc")));
    ASSERT_TRUE(document->saveAs(at("locked.oxf")));
    struct Case {
        const char* typed;
        PasswordAnswer otherwise;
        bool opens;
        bool editable;
    };
    for (const Mode mode : {Mode::kFormDesign, Mode::kReportPrinting})
        for (const auto& [typed, otherwise, opens, editable] :
             {Case{"abc", PasswordAnswer::kCancelled, true, true},
              {"x", PasswordAnswer::kCancelled, false, false},
              {"", PasswordAnswer::kReadOnly, true, false}}) {
            SCOPED_TRACE(typed);
            ASSERT_TRUE(document->newForm(FormKind::kFixed));
            ASSERT_TRUE(document->setMode(mode));
            questions.password = typed;
            questions.onWrongPassword = otherwise;
            questions.asked.clear();
            if (mode == Mode::kFormDesign) {
                EXPECT_EQ(document->openForm(at("locked.oxf")), opens);
            } else {
                EXPECT_TRUE(document->openForm(at("locked.oxf")));
                EXPECT_EQ(questions.asked, QStringList());
                FileInfo info = document->fileInfo();
                info.title = "changed";
                // Without the password the form can be printed, but its file information cannot be
                // changed.
                EXPECT_FALSE(document->setFileInfo(info));
                EXPECT_EQ(document->setMode(Mode::kFormDesign), opens);
            }
            EXPECT_EQ(questions.asked, QStringList{"password"});
            if (opens) {
                EXPECT_EQ(document->canEdit(), editable);
                EXPECT_EQ(addBox(100), editable ? 0 : BLY_REFUSED);
            }
            // Opens the form again where the case allows it; after the wrong password a refusal is
            // right as well.
            ASSERT_TRUE(document->openForm(at("locked.oxf")) || !opens);
            questions.password = "abc";
            ASSERT_TRUE(document->setMode(Mode::kFormDesign));
            questions.answers = {Answer::kNo, Answer::kNo};
            ASSERT_TRUE(document->newForm(FormKind::kFixed));
            // The password of a form that was not opened does not lock the next one.
            EXPECT_EQ(document->passwordNumber(), 0);
        }
}

TEST_F(DocumentTest, ANewFormAfterASheetOfLabelsIsAPlainPage) {
    PageSettings page = document->pageSettings();
    // 6 twips above and below, which is the 12 taken off the height. A new form must keep the
    // paper but neither the labels nor this narrow margin.
    page.margin = {0, 6};
    page.area = page.paper - QSize(0, 12);
    page.labels = {true, 2, 4, page.area / 4, {}};
    ASSERT_TRUE(document->setUpPage(page));
    questions.answers = {Answer::kNo};
    ASSERT_TRUE(document->newForm(FormKind::kFixed));
    EXPECT_FALSE(document->pageSettings().labels.on);
    EXPECT_EQ(document->pageSettings().paper, page.paper);
    EXPECT_NE(document->pageSettings().margin, page.margin);
}

TEST_F(DocumentTest, FormsOfVariableLengthHaveSections) {
    ASSERT_TRUE(document->newForm(FormKind::kVariable));
    ASSERT_TRUE(document->setSectionHeight(4000));
    ASSERT_TRUE(document->copyPage());
    EXPECT_EQ(document->pageKeys(), QStringList({"ｾｸｼｮﾝ1", "ｾｸｼｮﾝ2"}));  // called by their keys
    // 0 is raised to the least height of 6, while 100 stays as it is. The second section keeps 100
    // and the first its 4000.
    for (const auto& [wanted, height] : {std::pair(0, 6), {100, 100}}) {
        ASSERT_TRUE(document->setSectionHeight(wanted));
        EXPECT_EQ(document->pageSettings().sectionHeight, height);
    }
    ASSERT_EQ(addBox(100), 0);
    std::vector<int> visited;
    document->visitPages(1, 2, [&](int page, int result) {
        visited.push_back(page);
        return result >= 0;
    });
    EXPECT_EQ(visited, (std::vector<int>{1, 2}));
    // The box was put on the second section only, so finding it shows that the visit came back
    // there.
    EXPECT_EQ(selectAll(), 1);  // still on the second
    // Inserts until it is refused, which happens at 20 sections and with a single message.
    while (document->insertPage()) {
    }
    EXPECT_EQ(document->pageCount(), 20);
    EXPECT_EQ(told(), "これ以上セクションを追加できません。");
    EXPECT_FALSE(document->setMode(Mode::kReportPrinting));
    ASSERT_TRUE(document->saveAs(at("sections.oxf")));

    // It takes the designer back to form design, unless that is closed.
    ASSERT_TRUE(document->newForm(FormKind::kFixed));
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting));
    ASSERT_TRUE(document->openForm(at("sections.oxf")));
    EXPECT_EQ(document->mode(), Mode::kFormDesign);
    // The form opens at its first section, whose height is 4000.
    EXPECT_EQ(document->pageSettings().sectionHeight, 4000);
    // With this setting form design is closed, and a form with sections cannot be printed either,
    // so it does not open.
    settings->set(keys::kPrintSenyouMode, 1);
    EXPECT_FALSE(document->openForm(at("sections.oxf")));
}

}  // namespace
}  // namespace designer
