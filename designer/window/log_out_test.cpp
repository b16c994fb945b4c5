/*
 * Plays the desktop's part in a log-out and checks what LogOut answers. Desktop puts itself where
 * Qt keeps its platform session manager; beginLogOut() sends the commit request through the
 * application and tells whether it was cancelled, and end() delivers the termination that follows.
 * The fixture's questions supply the user's answers and record what was asked.
 */
#include "designer/window/log_out.h"

#include <qpa/qplatformsessionmanager.h>
#include <qpa/qwindowsysteminterface.h>

#include <QtGui/private/qguiapplication_p.h>
#include <QtGui/private/qsessionmanager_p.h>
#include <QTimer>
#include <utility>

#include "designer/window/test_window.h"

namespace designer {
namespace {

using Answer = Questions::Answer;

class Desktop : public QPlatformSessionManager {
  public:
    // Qt's own manager is put back by the destructor, so the application is never left with a
    // pointer to a destroyed one. There must be a qApp already.
    Desktop() : QPlatformSessionManager({}, {}), before_(std::exchange(manager(), this)) {}
    ~Desktop() override { manager() = before_; }

    // Whether the designer agrees to a log-out.
    bool beginLogOut(bool mayAsk = true) {
        mayAsk_ = mayAsk;
        cancelled_ = false;
        appCommitData();
        return !cancelled_;
    }
    static void end() {
        // The request is queued because exec() blocks: it has to arrive when there is a loop to
        // end.
        QTimer::singleShot(0, [] { QWindowSystemInterface::handleApplicationTermination(); });
        QApplication::exec();
    }

  protected:
    bool allowsInteraction() override { return mayAsk_; }
    void cancel() override { cancelled_ = true; }

  private:
    // Qt exports no type information that the sanitizer could check.
    [[gnu::no_sanitize("vptr")]] static QPlatformSessionManager*& manager() {
        auto* const app = static_cast<QGuiApplicationPrivate*>(QObjectPrivate::get(qApp));
        return static_cast<QSessionManagerPrivate*>(QObjectPrivate::get(app->session_manager))
            ->platformSessionManager;
    }

    QPlatformSessionManager* before_;
    bool mayAsk_ = true;
    bool cancelled_ = false;
};

class LogOutTest : public TestWindow {
  protected:
    LogOutTest() { questions.savePath = at("form.oxf"); }
    // Counting also clears the record, so each call tells of the questions since the last.
    int asked() { return static_cast<int>(std::exchange(questions.asked, {}).size()); }

    Desktop desktop;
    const LogOut logOut{*window};
};

TEST_F(LogOutTest, AsksWhatClosingAsksAndKeepsTheWindow) {
    struct Case {
        Answer answer;
        bool agrees, saves;
    };
    // The saving answer comes last: once form.oxf exists, the check for a missing file could not
    // pass, and the saved form leaves the next log-out nothing to ask.
    for (const Case& c : {Case{Answer::kCancel, false, false}, Case{Answer::kNo, true, false},
                          Case{Answer::kYes, true, true}}) {
        addBox(1000);
        questions.answers = {c.answer};
        EXPECT_EQ(desktop.beginLogOut(), c.agrees);
        EXPECT_EQ(asked(), 1);
        EXPECT_EQ(QFile::exists(at("form.oxf")), c.saves);
        EXPECT_TRUE(window->isVisible());
    }
    EXPECT_TRUE(desktop.beginLogOut());
    EXPECT_EQ(asked(), 0);
    addBox(1000);
    // Without leave to ask, LogOut returns before it could cancel, so even unsaved work does not
    // hold the session.
    EXPECT_TRUE(desktop.beginLogOut(false));
    EXPECT_EQ(asked(), 0);
}

TEST_F(LogOutTest, TheAnswerHoldsUntilTheUserGoesOnWorking) {
    addBox(1000);
    questions.answers = {Answer::kNo, Answer::kNo, Answer::kNo};
    EXPECT_TRUE(desktop.beginLogOut());
    Desktop::end();
    EXPECT_EQ(asked(), 1);
    EXPECT_FALSE(window->isVisible());
    window->show();
    EXPECT_TRUE(desktop.beginLogOut());
    // Any key press withdraws the agreement. The end must ask again, which makes two questions in
    // this round against one in the first.
    QTest::keyClick(window->focusWidget(), Qt::Key_A, Qt::ControlModifier);
    Desktop::end();
    EXPECT_EQ(asked(), 2);
}

}  // namespace
}  // namespace designer
