// Draws a receipt without a form, in JavaScript:
//
//     QT_QPA_PLATFORM=offscreen /usr/lib/qt6/bin/qml -I build/lib/qml samples/receipt.qml -- out/receipt.pdf
//
// The tool ends at once where a file has no window, so this one has one that is never shown. It is in
// the package qml-qt6, the window in qml6-module-qtquick and qml6-module-qtquick-window.
import QtQuick.Window
import Oxrlib101 1.0

Window {
    Oxrlib101Ctl { id: report }

    // Places and sizes are in 0.01 mm. align: 0 left, 1 right, 2 centre.
    function line(text, top, size, align) {
        report.FontSize = size * 10;
        report.DrawText(3000, top, 18000, top + size * 50, 0, 0, align, 0, 0, 0, 0, text);
    }

    function draw(customer, amount, purpose) {
        report.BackMode = 1;
        report.FillPattern = 0;
        report.LineWidth = 40;
        report.DrawBox(2000, 2000, 19000, 11000, 300, 15);
        line("領　収　書", 2800, 24, 2);
        line(customer + " 様", 4600, 14, 0);
        line("￥" + amount.toLocaleString(Qt.locale("ja_JP"), "f", 0) + "－", 6000, 20, 2);
        report.LineWidth = 10;
        report.DrawLine(6000, 7100, 15000, 7100);
        line("但し " + purpose + "として、上記正に領収いたしました。", 7800, 11, 0);
        line("サンプル商事株式会社", 9500, 12, 1);
    }

    Component.onCompleted: {
        const target = Qt.application.arguments.slice(-1)[0];
        try {
            report.OutDevice = 9;
            report.OutFileName = target;
            report.EmbedFont("*");
            report.Start();
            draw("株式会社テスト物産", 609496, "事務用品代");
            report.NewPage();
            report.End();
            console.log(target + ": " + report.DocumentData.byteLength + " bytes");
            Qt.exit(0);
        } catch (error) {
            console.log(error.message + " (" + report.LastDllError + ")");
            Qt.exit(1);
        }
    }
}
