/*
 * Runs the same tests on the one-line and the multi-line box, in a shown window beside a plain
 * field that takes the focus away. The fixture notes the key code of each input event and the name
 * of each changed property, and can refuse events through a flag. The tests compare these notes
 * with the box's text, look and saved properties.
 */
#include "designer/widgets/unicode_text_box.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QTest>
#include <QVBoxLayout>

namespace designer {
namespace {

template <class Box>
class UnicodeTextBoxTest : public testing::Test {
  protected:
    UnicodeTextBoxTest() {
        (new QVBoxLayout(&window))->addWidget(box);
        window.layout()->addWidget(other);
        window.show();
        window.activateWindow();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
        // The box must start without the focus, so that setFocus() in a test really brings it.
        other->setFocus();
        for (const auto signal : {&Box::Click, &Box::DblClick, &Box::KeyPress, &Box::KeyDown,
                                  &Box::KeyUp, &Box::Change})
            QObject::connect(box, signal, box, [this](TextBoxEvent* event) {
                codes += event->KeyCode;
                if (refuses) event->returnValue = false;
            });
        QObject::connect(box, &Box::propertyChanged, box, [this](auto& name) { changed += name; });
    }

    // Stands before the widgets because members are made in this order, and a widget needs the
    // application first.
    QApplication* application = [] {
        static int count = 1;
        static char name[] = "test";
        static char* names[] = {name, nullptr};
        return qApp ? nullptr : new QApplication(count, names);  // for all tests
    }();
    QList<int> codes;
    QStringList changed;
    bool refuses = false;
    QWidget window;
    Box* box = new Box("Box1", {100, true});
    QLineEdit* other = new QLineEdit;
};

using Boxes = testing::Types<UnicodeTextBox, UnicodeTextBoxML>;
TYPED_TEST_SUITE(UnicodeTextBoxTest, Boxes);

TYPED_TEST(UnicodeTextBoxTest, TheHostHearsOfInputFirst) {
    this->box->putText("前");
    this->box->setFocus();
    QTest::keyClicks(this->box, "A");  // over the whole text
    // Key down, character and key up, each 65. The focus had selected "前", so "A" replaces it.
    EXPECT_EQ(this->codes, (QList<int>{65, 65, 65}));
    QTest::keyClick(this->box, Qt::Key_F5);
    // F5 has no text and so no KeyPress: 112 + 4 = 116, twice.
    EXPECT_EQ(this->codes.mid(3), (QList<int>{116, 116}));
    EXPECT_EQ(this->changed, QStringList("Text"));
    this->other->setFocus();
    // The sixth entry is the 0 of Change, sent as the focus leaves.
    EXPECT_EQ(this->codes.size(), 6);
    EXPECT_EQ(this->changed, QStringList({"Text", "Text"}));

    this->refuses = true;
    this->box->setFocus();
    QTest::keyClicks(this->box, "B");
    EXPECT_EQ(this->box->property("Text"), "A");
    this->box->putText("𠮷");
    this->other->setFocus();
    // putText() gave the third; the refused Change adds no fourth, but the new text stays.
    EXPECT_EQ(this->changed.size(), 3) << "the change was refused";
    EXPECT_EQ(this->box->property("Text"), "𠮷");
}

TYPED_TEST(UnicodeTextBoxTest, ItsLookIsSetAndSavedAsTexts) {
    TypeParam& box = *this->box;
    box.readProperties({});
    EXPECT_EQ(box.typedText(), "Box1");
    EXPECT_FALSE(box.writeProperties().contains("Text"));
    EXPECT_EQ(box.fontName(), "");

    const struct {
        const char* property;
        QVariant value, shown;
    } cases[] = {{"BackColor", "#637", "#637"},
                 {"BackColor", "no colour", "#637"},
                 {"ForeColor", "buttontext", "buttontext"},
                 {"fontSize", "12pt", "12pt"},
                 {"fontSize", "big", "12pt"},
                 {"fontname", "ＭＳ 明朝", "ＭＳ 明朝"},
                 {"IMEMode", 4, 0},
                 {"IMEMode", 3, 3}};
    for (const auto& [property, value, shown] : cases) {
        box.setProperty(property, value);
        EXPECT_EQ(box.property(property), shown) << property;
    }
    // No entry for the two refused texts, nor for fontname, whose setter reports nothing; IMEMode
    // reports even 4.
    EXPECT_EQ(this->changed,
              QStringList({"BackColor", "ForeColor", "fontSize", "IMEMode", "IMEMode"}));
    EXPECT_EQ(box.palette().color(QPalette::Base), QColor("#663377"));
    EXPECT_EQ(box.font().pixelSize(), 16);

    TypeParam copy("Box2", {100, true});
    copy.readProperties(box.writeProperties());
    // The first box showed its own name, which is not saved, so the copy shows its own.
    EXPECT_EQ(copy.typedText(), "Box2");
    EXPECT_EQ(copy.imeMode(), 3);
    EXPECT_EQ(copy.writeProperties(), box.writeProperties());
    EXPECT_EQ(copy.font(), box.font());
}

}  // namespace
}  // namespace designer
