// What goes wrong on disk costs no form.
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QDir>
#include <QFile>

#include "designer/document/test_document.h"
#include "designer/document/work_files.h"
#include "tests/support/form_writer.h"
#include "tests/support/full_disk.h"

namespace designer {
namespace {

// A file that cannot be read gives the same empty result as an empty one.
QByteArray contentOf(const QString& path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

// Replaces what the file held. A failed ASSERT leaves only this helper, not the test that calls
// it.
void write(const QString& path, const QByteArray& content) {
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    ASSERT_EQ(file.write(content), content.size());
}

using DocumentSafety = TestDocument;

// Opens a form cut in half, an empty file, one with a changed byte, a missing one and a directory.
// After each, the unsaved second page with its box at 300 must still be open.
TEST_F(DocumentSafety, WhatCannotBeOpenedLeavesTheOpenForm) {
    ASSERT_EQ(addBox(100), 0);
    ASSERT_TRUE(document->saveAs(at("good.oxf")));
    const QByteArray good = contentOf(at("good.oxf"));
    write(at("cut.oxf"), good.first(good.size() / 2));
    write(at("empty.oxf"), "");
    QByteArray wrong = good;
    wrong[4] = static_cast<char>(wrong[4] + 1);
    write(at("wrong.oxf"), wrong);
    ASSERT_TRUE(document->insertPage());
    ASSERT_EQ(addBox(300), 0);
    for (const char* name : {"cut.oxf", "empty.oxf", "wrong.oxf", "missing.oxf", "work"}) {
        // The open form has unsaved changes, so the refusal to save them is laid ready anew for
        // each file, and the messages are counted per file.
        questions.answers = {Questions::Answer::kNo};
        questions.told.clear();
        EXPECT_FALSE(document->openForm(at(name))) << name;
        EXPECT_EQ(questions.told.size(), 1) << name;
        EXPECT_EQ(selectAll(), 1);
        EXPECT_EQ(document->record().sx, 300);
    }
    EXPECT_TRUE(document->isModified());
    EXPECT_EQ(document->path(), at("good.oxf"));
    ASSERT_TRUE(document->save());
    // Opening the file that was just saved shows that the inserted page reached it.
    ASSERT_TRUE(document->openForm(at("good.oxf")));
    EXPECT_EQ(document->pageCount(), 2);
}

TEST_F(DocumentSafety, AFullDiskLeavesFileAndChanges) {
    ASSERT_EQ(addBox(100), 0);
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    const QByteArray before = contentOf(at("form.oxf"));
    for (int page = 2; page <= 5; ++page) {
        ASSERT_TRUE(document->insertPage());
        ASSERT_EQ(addBox(100 * page), 0);
    }
    {
        // The disk is full only within this block; the same save goes through after it.
        const ox::test::FullDisk full(1000);
        EXPECT_FALSE(document->save());
        EXPECT_EQ(questions.told.size(), 1);
        questions.told.clear();
        // A page that finds no room in the work file stays in memory, and the other one current.
        EXPECT_FALSE(document->turnPage(1));
        EXPECT_EQ(document->page(), 5);
        EXPECT_FALSE(document->insertPage());
        // One message for the turn and one for the insertion, both of which had to leave page 5.
        EXPECT_EQ(questions.told.size(), 2);
        EXPECT_EQ(selectAll(), 1);
        EXPECT_EQ(document->record().sx, 500);
    }
    EXPECT_EQ(contentOf(at("form.oxf")), before);
    EXPECT_TRUE(document->isModified());
    ASSERT_TRUE(document->save());
    ASSERT_TRUE(document->openForm(at("form.oxf")));
    // Page n has its box at 100 * n, so a page lost or mixed up on the full disk shows here.
    for (int page = 1; page <= 5; ++page) {
        ASSERT_TRUE(document->turnPage(page));
        ASSERT_EQ(selectAll(), 1);
        EXPECT_EQ(document->record().sx, 100 * page);
    }
}

// A child adds boxes and saves without end until it is killed, and the parent then opens the file.
// The next child starts from the form that the parent has just opened.
TEST_F(DocumentSafety, AKillWhileSavingLeavesAWholeForm) {
    for (int x = 0; x < 2000; ++x) ASSERT_EQ(addBox(x), 0);
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    for (int round = 0; round < 20; ++round) {
        int saved[2];
        ASSERT_EQ(pipe(saved), 0);
        const pid_t child = fork();
        if (child == 0)
            while (true) {
                addBox(1);
                document->save();
                // One byte per finished save. _exit ends the child without the exit handlers it
                // inherited from the parent.
                if (::write(saved[1], "", 1) != 1) _exit(1);
            }
        char done;
        // Waits for the first save of the round, so each round adds at least one box: 2000 + 20
        // rounds gives the 2020 at the end.
        EXPECT_EQ(read(saved[0], &done, 1), 1);
        close(saved[0]);
        close(saved[1]);
        // From 0 to 32.3 ms, so that the kill meets the saving at different points.
        usleep(round * 1700);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        ASSERT_TRUE(document->openForm(at("form.oxf"))) << told();
        EXPECT_GE(selectAll(), 2000);
    }
    EXPECT_GE(selectAll(), 2020);
}

TEST_F(DocumentSafety, TheOnlyCopyOfAnOldFormIsKept) {
    ox::test::FormWriter old(501);
    old.addPage("first");
    old.save(at("old.oxf").toStdString());
    const QByteArray before = contentOf(at("old.oxf"));
    // Opening an old form asks first, and a no leaves it closed. The second try has no answer
    // prepared and goes through.
    questions.answers = {Questions::Answer::kNo};
    EXPECT_FALSE(document->openForm(at("old.oxf")));
    ASSERT_TRUE(document->openForm(at("old.oxf"))) << told();
    EXPECT_EQ(document->path(), at("old.oxf"));
    EXPECT_EQ(contentOf(at("old.oxf")), before);
    // Takes the first name for the kept copy, so the copy must go to old.old2.oxf instead of
    // overwriting this file.
    write(at("old.old.oxf"), "another file");
    ASSERT_TRUE(document->save());
    // The second save finds a file already in the new form and must not keep another copy, hence
    // no old.old3.oxf.
    ASSERT_TRUE(document->save());
    EXPECT_NE(contentOf(at("old.oxf")), before);
    EXPECT_EQ(contentOf(at("old.old.oxf")), "another file");
    EXPECT_EQ(contentOf(at("old.old2.oxf")), before);
    EXPECT_FALSE(QFile::exists(at("old.old3.oxf")));
}

TEST_F(DocumentSafety, AFormThatSomebodyElseSavedIsReplacedOnlyAfterAQuestion) {
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    Document colleague(*settings, questions);
    ASSERT_TRUE(colleague.start() && colleague.openForm(at("form.oxf")));
    addBox(100);
    ASSERT_TRUE(document->save());
    // A document's own earlier save is no reason to ask.
    ASSERT_TRUE(document->save());
    EXPECT_EQ(questions.asked, QStringList());
    const QByteArray saved = contentOf(at("form.oxf"));

    questions.answers = {Questions::Answer::kNo};
    EXPECT_FALSE(colleague.save());
    EXPECT_EQ(contentOf(at("form.oxf")), saved);
    // The second attempt is asked about and agreed to; the third finds the colleague's own file
    // and asks nothing. That makes two questions in all.
    EXPECT_TRUE(colleague.save());
    EXPECT_TRUE(colleague.save());
    EXPECT_EQ(questions.asked.size(), 2);
    EXPECT_NE(contentOf(at("form.oxf")), saved);
    ASSERT_TRUE(QFile::remove(at("form.oxf")));
    EXPECT_TRUE(document->save()) << "nothing to lose";
    EXPECT_EQ(questions.asked.size(), 2);
    EXPECT_EQ(told(), "");
}

TEST_F(DocumentSafety, WhatIsSavedWhileTheUserThinksIsAskedAboutToo) {
    struct SlowUser : TestQuestions {
        std::function<void()> meanwhile;
        bool confirm(const QString& question, const QString& title) override {
            // The function is taken out before it is called, so it runs during the first question
            // only.
            if (meanwhile) std::exchange(meanwhile, {})();
            return TestQuestions::confirm(question, title);
        }
    } user;
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    Document colleague(*settings, user);
    ASSERT_TRUE(colleague.start() && colleague.openForm(at("form.oxf")));
    const auto save = [&](int x) {
        addBox(x);
        ASSERT_TRUE(document->save());
    };
    save(100);
    // The box at 200 is saved while the first question is open. The yes covers only the state that
    // was asked about, so a second question follows, and its no keeps both boxes in the file.
    user.meanwhile = [&] { save(200); };
    user.answers = {Questions::Answer::kYes, Questions::Answer::kNo};
    EXPECT_FALSE(colleague.save());
    EXPECT_EQ(user.asked.size(), 2);
    ASSERT_TRUE(document->openForm(at("form.oxf")));
    EXPECT_EQ(selectAll(), 2);
}

TEST_F(DocumentSafety, AReadOnlyFormIsNotChanged) {
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    QFile::setPermissions(at("form.oxf"), QFile::ReadOwner);
    ASSERT_TRUE(document->openForm(at("form.oxf")));
    EXPECT_TRUE(document->isReadOnly());
    EXPECT_EQ(addBox(100), BLY_REFUSED);
    // The || stops at the first success, so the expectation holds only if all three are refused.
    EXPECT_FALSE(document->insertPage() || document->setPaper(3, true) || document->undo());
    // Saving under its own name is refused too; a copy under another name can be edited.
    EXPECT_FALSE(document->saveAs(at("form.oxf")));
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting));
    ASSERT_TRUE(document->setMode(Mode::kFormDesign));
    EXPECT_TRUE(document->isReadOnly());  // a mode opens nothing
    EXPECT_TRUE(document->saveAs(at("copy.oxf")));
    EXPECT_TRUE(document->canEdit());
    ASSERT_TRUE(document->newForm(FormKind::kFixed));
    EXPECT_TRUE(document->canEdit());
}

TEST_F(DocumentSafety, OnlyWorkFilesThatNobodyUsesAreDeleted) {
    const QString name = settings->get(keys::kWorkFileName);
    const QDir work(at("work"));
    const QStringList used = work.entryList(QDir::Files);
    EXPECT_EQ(used.size(), 2);
    struct stat info {};
    ASSERT_EQ(stat(QFile::encodeName(work.filePath(used[0])).constData(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0600u);
    // Has the name of a work file, but no document uses it. The .txt file beside it does not count
    // as a work file and must stay.
    write(work.filePath(name + ".777"), "left over");
    write(work.filePath(name + ".txt"), "somebody's");
    const pid_t other = fork();  // another designer starts
    if (other == 0) {
        deleteAbandonedWorkFiles(work.path(), name);
        // Ends the child here, so that it does not go on with the test as a second process.
        _exit(0);
    }
    waitpid(other, nullptr, 0);
    EXPECT_EQ(work.entryList(QDir::Files), used + QStringList{name + ".txt"});
    // A document that goes takes its own work files with it.
    document.reset();
    EXPECT_EQ(work.entryList(QDir::Files), QStringList{name + ".txt"});
}

}  // namespace
}  // namespace designer
