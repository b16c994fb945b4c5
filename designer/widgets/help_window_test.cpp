/*
 * Checks the help window from outside. Each test opens it with showHelp and then finds it, its
 * page browser and its buttons among the application's widgets. One test visits every topic, one
 * follows the links from page to page, one searches a page of its own, and one clicks while modal
 * dialogs run. showHelp has to come first in a test, as window() throws while no top-level widget
 * is named "Help".
 */
#include "desktop/help_window.h"

#include <gtest/gtest.h>

#include <QAction>
#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QTest>
#include <QTextBlock>
#include <QTimer>
#include <QToolButton>
#include <optional>
#include <set>

#include "designer/widgets/help.h"

namespace designer {
namespace {

class HelpTest : public testing::Test {
  protected:
    // QApplication keeps references to the count and the names it is given, so these are static
    // and outlive the constructor. There may be only one application object, which is why later
    // tests find qApp set and make no other.
    HelpTest() {
        static int count = 1;
        static char name[] = "test";
        static char* names[] = {name, nullptr};
        if (!qApp) new QApplication(count, names);  // for all tests
        // A QWidget can't be made before the application, and members are made before this body
        // runs. The optional holds the opener back until here.
        opener_.emplace();
    }

    static QWidget& window() {
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (widget->objectName() == "Help") return *widget;
        throw std::runtime_error("no help");
    }
    static QTextBrowser& pages() { return *window().findChild<QTextBrowser*>(); }
    // Triggers the window's actions by their visible text. A caption that no action has presses
    // nothing.
    static void press(const QString& caption) {
        for (QAction* action : window().actions())
            if (action->text() == caption) action->trigger();
    }
    // The name without folder and place: "/help/a.htm#b" gives "a.htm", since a local path leaves
    // out the fragment.
    static QString file(const QUrl& url) { return QFileInfo(url.toLocalFile()).fileName(); }

    // The names of a page's places, and all that it leads to.
    struct Links {
        std::set<QString> places, targets;
    };
    // Anchors and pictures are properties of the character format, so the walk goes through each
    // text fragment of each block. Pictures count as targets, which lets one check cover links and
    // image files.
    static Links linksOf(const QTextDocument& page) {
        Links links;
        for (QTextBlock block = page.begin(); block.isValid(); block = block.next())
            for (auto part = block.begin(); !part.atEnd(); ++part) {
                const QTextCharFormat look = part.fragment().charFormat();
                for (const QString& name : look.anchorNames()) links.places.insert(name);
                if (!look.anchorHref().isEmpty()) links.targets.insert(look.anchorHref());
                if (look.isImageFormat()) links.targets.insert(look.toImageFormat().name());
            }
        return links;
    }

    std::optional<QWidget> opener_;
};

TEST_F(HelpTest, EveryTopicOpensItsPageAtItsPlace) {
    showHelp(&*opener_, HelpTopic::kContents);
    // The folder is taken from the page that the window itself has opened, so the test needs no
    // path of its own.
    const QDir folder = QFileInfo(pages().source().toLocalFile()).dir();
    for (int i = 0; i < static_cast<int>(HelpTopic::kCount); ++i) {
        // "a.htm#b" splits into the page and the place. Without "#" there is one part, and only
        // the file name is compared.
        const QStringList topic = helpPage(static_cast<HelpTopic>(i)).split(u'#');
        ASSERT_TRUE(folder.exists(topic[0])) << qPrintable(topic[0]);  // else a message waits
        showHelp(&*opener_, static_cast<HelpTopic>(i));
        EXPECT_EQ(file(pages().source()), topic[0]);
        if (topic.size() == 1) continue;
        EXPECT_EQ(pages().source().fragment(QUrl::FullyDecoded), topic[1]);
        // A point just below the upper edge of the view, halfway across. The block found there
        // must begin with the wanted anchor, which shows that the window has scrolled to the place
        // and not merely loaded the page.
        const QTextBlock top = pages().cursorForPosition({pages().width() / 2, 5}).block();
        const auto part = top.begin();
        // A block without fragments has no first one to read, so the test stops before fragment()
        // is called.
        ASSERT_FALSE(part.atEnd()) << qPrintable(topic[1]);
        EXPECT_TRUE(part.fragment().charFormat().anchorNames().contains(topic[1]))
            << qPrintable(topic[1] + ": " + top.text());
    }
}

// Every page can be reached from the contents, and no link or picture leads nowhere.
TEST_F(HelpTest, LinksLeadToPages) {
    showHelp(&*opener_, HelpTopic::kContents);
    const QUrl contents = pages().source();
    const QDir folder = QFileInfo(contents.toLocalFile()).dir();
    // The crawl takes pages from `left` until none remain. Links to places are collected in
    // `wanted` and compared only afterwards, because a place may be on a page that has not been
    // read yet.
    std::set<QString> left = {file(contents)}, seen;
    std::set<std::pair<QString, QString>> wanted, places;
    while (!left.empty()) {
        const QString page = *left.begin();
        left.erase(left.begin());
        // A page that several others link to gets into `left` again. Skipping it here is what ends
        // the loop when pages link in circles.
        if (!seen.insert(page).second) continue;
        pages().setSource(QUrl::fromLocalFile(folder.filePath(page)));
        const Links links = linksOf(*pages().document());
        for (const QString& place : links.places) places.insert({page, place});
        for (const QString& link : links.targets) {
            // Relative links are resolved against the page that holds them, so "#b" alone on a.htm
            // becomes a.htm#b.
            const QUrl target = pages().source().resolved(link);
            EXPECT_TRUE(QFileInfo::exists(target.toLocalFile()))
                << qPrintable(page + " -> " + link);
            if (target.hasFragment())
                wanted.insert({file(target), target.fragment(QUrl::FullyDecoded)});
            if (file(target).endsWith(".htm")) left.insert(file(target));
        }
    }
    for (const auto& [page, place] : wanted)
        EXPECT_TRUE(places.contains({page, place})) << qPrintable(page + '#' + place);
    // The opposite check: a page that lies in the folder but was never reached fails.
    for (const QString& page : folder.entryList({"*.htm"}))
        EXPECT_TRUE(seen.contains(page)) << qPrintable(page);
}

TEST_F(HelpTest, FindsWordsHoweverTheyAreWritten) {
    showHelp(&*opener_, HelpTopic::kContents);
    auto& pages = HelpTest::pages();
    // The same word stands in half-width kana in block 0 and in full-width kana in block 1, so the
    // block number tells which of them was found.
    pages.setHtml("<p>ﾌｫﾝﾄの名称</p><p>フォント Ａ4</p>");
    auto& wanted = *window().findChild<QLineEdit*>();
    const auto found = [&] {
        return std::pair(pages.textCursor().blockNumber(), pages.textCursor().selectedText());
    };
    const std::pair first(0, QString("ﾌｫﾝﾄ")), second(1, QString("フォント"));
    // Setting the text already searches, and Return goes on to the next match. After the second
    // match the search starts over at the first, and going back from the first leads to the
    // second.
    wanted.setText("フォント");
    EXPECT_EQ(found(), first);
    QTest::keyClick(&wanted, Qt::Key_Return);
    EXPECT_EQ(found(), second);
    press("次へ");
    EXPECT_EQ(found(), first);
    press("前へ");
    EXPECT_EQ(found(), second);
    // Small half-width "a" and full-width "４" must match full-width "Ａ" and half-width "4":
    // neither case nor width counts.
    wanted.setText("a４");
    EXPECT_EQ(found(), std::pair(1, QString("Ａ4")));
}

TEST_F(HelpTest, CanBeUsedWhileADialogWaits) {
    showHelp(&*opener_, HelpTopic::kContents);
    const auto pressContents = [] {
        // With the source emptied, only a click that gets through can fill it again.
        pages().setSource(QUrl());
        EXPECT_TRUE(QTest::qWaitFor([] { return window().windowHandle()->isExposed(); }));
        for (QToolButton* button : window().findChildren<QToolButton*>())
            if (button->text() == "目次")
                QTest::mouseClick(window().windowHandle(), Qt::LeftButton, {},
                                  button->mapTo(&window(), button->rect().center()));
        EXPECT_TRUE(QTest::qWaitFor([] { return !pages().source().isEmpty(); }));
        return pages().source().fileName();
    };
    QString first, second, third;
    // `above` is destroyed before its parent `dialog`, so the parent does not delete it a second
    // time.
    QDialog dialog, above(&dialog);
    // A timer of 0 fires once exec() runs its event loop. The clicks thus come under one dialog,
    // under two, and under one again after the upper has closed.
    QTimer::singleShot(0, &dialog, [&] {
        first = pressContents();
        QTimer::singleShot(0, &above, [&] {
            second = pressContents();
            above.reject();
        });
        above.exec();
        third = pressContents();
        dialog.reject();
    });
    dialog.exec();
    const QString page = helpPage(HelpTopic::kContents);
    EXPECT_EQ(first, page);
    EXPECT_EQ(second, page);
    EXPECT_EQ(third, page);
}

}  // namespace
}  // namespace designer
