/*
 * Answers the platform layer's requests for message boxes, the clipboard, help pages and colours
 * with Qt, and registers these functions together with the two print dialogs. The functions hand
 * their work to runOnDesktop and get the result through locals captured by reference, so they rely
 * on the work being finished when that call returns. Where the work is not run, the local keeps
 * its first value, which stands for no answer.
 */
#include "desktop/handlers.h"

#include <QApplication>
#include <QClipboard>
#include <QDesktopServices>
#include <QMessageBox>
#include <QMimeData>
#include <QPalette>
#include <QPointer>
#include <QPushButton>
#include <QUrl>

#include "desktop/print_dialog.h"
#include "desktop/surface_widget.h"
#include "desktop/user.h"
#include "platform/clipboard.h"
#include "platform/codepage.h"
#include "platform/help.h"
#include "platform/message_box.h"
#include "platform/system_colours.h"

namespace ox {

namespace {

// The bytes as they are in code page 932, beside the text for other programs.
constexpr char kOwnFormat[] = "application/x-oxelreport-text";

// The flags are ignored: there is just an OK button, and closing the box in another way gives IDOK
// too. 0 means that nobody was there to see it.
std::int32_t showMessage(platform::HWND owner, const std::string& text, const std::string& caption,
                         std::uint32_t) {
    std::int32_t answer = 0;
    if (userIsThere())
        runOnDesktop([&] {
            // Its window may go while it is open, and takes it along.
            const QPointer<QMessageBox> box =
                new QMessageBox(QMessageBox::Warning, QString::fromStdString(caption),
                                QString::fromStdString(text), QMessageBox::Ok, widgetOf(owner));
            // By default Qt guesses, and would show text that looks like HTML as markup.
            box->setTextFormat(Qt::PlainText);
            box->exec();
            delete box;
            answer = platform::IDOK;
        });
    return answer;
}

// Some characters have two codes in code page 932, and the way through Unicode brings back just
// one. The own format keeps the bytes as they were.
bool putText(platform::HWND, const std::string& text) {
    return runOnDesktop([&] {
        auto* const data = new QMimeData;
        data->setData(kOwnFormat, QByteArray::fromStdString(text));
        data->setText(QString::fromStdU16String(platform::utf16From932(text)));
        // The clipboard takes ownership of data.
        QApplication::clipboard()->setMimeData(data);
    });
}

// Prefers the own format, whose bytes need no conversion. Without a value there was no text to be
// had, which differs from an empty text.
std::optional<std::string> getText(platform::HWND) {
    std::optional<std::string> text;
    runOnDesktop([&] {
        const QMimeData* const data = QApplication::clipboard()->mimeData();
        if (!data) return;
        if (data->hasFormat(kOwnFormat))
            text = data->data(kOwnFormat).toStdString();
        else if (data->hasText())
            text = platform::cp932FromUtf16(data->text().toStdU16String());
    });
    return text;
}

bool showPage(platform::HWND, const platform::HelpPage& page) {
    QUrl url = QUrl::fromLocalFile(QString::fromStdString(page.path));
    if (!page.place.empty()) url.setFragment(QString::fromStdString(page.place));
    bool shown = false;
    runOnDesktop([&] { shown = QDesktopServices::openUrl(url); });
    return shown;
}

std::optional<platform::COLORREF> colourOf(int index) {
    std::optional<platform::COLORREF> colour;
    runOnDesktop([&] {
        // Every index but COLOR_BTNTEXT gets the window's background.
        const QColor own = QApplication::palette().color(
            index == platform::COLOR_BTNTEXT ? QPalette::WindowText : QPalette::Window);
        // COLORREF has red in the lowest byte, QRgb has blue there, so the two change places, and
        // the mask removes the alpha. Red 0x20, green 0x40, blue 0x60 give 0x604020.
        colour = qRgb(own.blue(), own.green(), own.red()) & 0xFFFFFF;
    });
    return colour;
}

}  // namespace

void installDesktopHandlers() {
    // A QCoreApplication or QGuiApplication is not enough, as the handlers use widgets.
    if (!qobject_cast<QApplication*>(QCoreApplication::instance())) return;
    constexpr auto kWhenNone = platform::SetHandler::kWhenNone;
    platform::setMessageBoxHandler(showMessage, kWhenNone);
    platform::setPrintDialogHandler(askForPrinting, kWhenNone);
    platform::setPrinterSettingsHandler(askForPrinterSettings, kWhenNone);
    platform::setClipboardHandler({putText, getText}, kWhenNone);
    platform::setHelpHandler(showPage, kWhenNone);
    platform::setSystemColourHandler(colourOf, kWhenNone);
}

}  // namespace ox
