// The designer's main window for tests, and a user who works in it.
#pragma once

#include <QFile>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QTest>
#include <QTextBrowser>
#include <algorithm>
#include <memory>
#include <utility>

#include "designer-engine/form_document.h"
#include "designer-engine/objects.h"
#include "designer/document/setting_keys.h"
#include "designer/properties/test_dialogs.h"
#include "designer/window/main_window.h"

namespace designer {

class TestWindow : public DialogTest {
  protected:
    TestWindow() {
        settings->set(keys::kDispChohyoWizard, false);  // it would wait for an answer
        QFile::copy("samples/forms/invoice.oxf", at("invoice.oxf"));
        QFile::setPermissions(at("invoice.oxf"), QFile::ReadOwner | QFile::WriteOwner);
        show();
    }
    ~TestWindow() override { window.reset(); }

    void show() {
        window = std::make_unique<MainWindow>(*document);
        window->restorePlaces();
        window->show();
        QTest::mouseMove(window.get());  // menus ask where the mouse was when they opened
        qApp->processEvents();
    }
    // The designer is left and started again.
    void restart(const std::function<void()>& meanwhile = {}) {
        ASSERT_TRUE(window->close());
        window.reset();
        document.reset();
        if (meanwhile) meanwhile();
        settings.emplace();
        document.emplace(*settings, questions);
        ASSERT_TRUE(document->start());
        show();
    }

    QAction& tool(const char* id) { return window->workspace().tools.action(id); }
    void use(const char* id) {
        ASSERT_TRUE(tool(id).isEnabled()) << id;
        tool(id).trigger();
        qApp->processEvents();
    }
    // As an input method does, in place of what stands there.
    static void type(QWidget& dialog, const char* name, const QString& text) {
        auto& box = find<QLineEdit>(dialog, name);
        box.selectAll();
        QInputMethodEvent event;
        event.setCommitString(text);
        QApplication::sendEvent(&box, &event);
    }
    // With the mouse, from the menu bar down to the entry.
    void choose(const QString& id) { choose(window->workspace().tools.action(id)); }
    static void choose(QAction& entry) {
        for (QObject* const place : entry.associatedObjects()) {
            if (auto* const bar = qobject_cast<QMenuBar*>(place)) return press(*bar, entry);
            auto* const menu = qobject_cast<QMenu*>(place);
            if (!menu) continue;
            choose(*menu->menuAction());
            ASSERT_TRUE(QTest::qWaitFor([&] { return menu->isVisible(); }));
            return press(*menu, entry);
        }
        FAIL() << entry.objectName().toStdString() << " is in no menu";
    }
    template <class Menu>
    static void press(Menu& menu, QAction& entry) {
        ASSERT_TRUE(entry.isVisible() && entry.isEnabled()) << entry.objectName().toStdString();
        QTest::mouseClick(&menu, Qt::LeftButton, {}, menu.actionGeometry(&entry).center());
        qApp->processEvents();
    }

    // The title of the page that F1 opens from a window.
    static QString helpOf(QWidget& asking) {
        asking.show();
        asking.activateWindow();
        EXPECT_TRUE(QTest::qWaitFor([&] { return QApplication::activeWindow() == &asking; }));
        QTest::keyClick(&asking, Qt::Key_F1);
        QString page;
        for (QWidget* const help : QApplication::topLevelWidgets())
            if (help->objectName() == "Help" && help->isVisible()) {
                page = help->findChild<QTextBrowser*>()->documentTitle();
                help->close();
            }
        return page;
    }

    // The left edges of the page's objects from the lowest to the highest, with brackets around
    // those that are selected.
    std::string objects() const {
        std::string all;
        const auto form = ox::findDocument(document->handle());
        const ox::SectionSlot& page = form->form.section();
        for (const ox::DrawListEntry& entry : page.drawList())
            ox::visitObject(page, entry.obj, entry.nptr, [&](const auto& object) {
                const std::string left = std::to_string(object.sx);
                all += (all.empty() ? "" : " ") + (object.select ? "[" + left + "]" : left);
            });
        return all;
    }

    QWidget& widget(const char* name) { return find<QWidget>(*window, name); }

    std::unique_ptr<MainWindow> window;
};

}  // namespace designer
