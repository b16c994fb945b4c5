// The viewer: a widget that shows report documents, lets people fill in their fields, prints and
// saves them. Link with -loxrvw101.
//
//     auto* viewer = new COxrvw101Ctrl(window);
//     viewer->setToolBar(1);
//     viewer->setFileName("invoice.rdf");
//     if (viewer->Show() != 0) qWarning() << viewer->errorDescription();
//
// Show() loads what FileName or DocumentData names and draws the page; it is not QWidget::show().
// Before the widget is seen for the first time, and while a document is downloaded, Show, PrintOut
// and PrintDialog give 0 and are carried out afterwards: the signal failed() then tells of a
// missing file. Other calls do not wait: those that ask for a document fail while it is downloaded,
// and NextPage does nothing before one is open. Flags are on for every number but 0. Errors are
// -1001 to -1043, and 0x80020009 for a refused Scale; most stay in LastDllError, which no success
// resets. A PrintDialog that the user cancels gives -1030 and is no error: scripts go on.
//
// Who is told by a signal may delete the viewer, but during its first QWidget::show() only by
// deleteLater().
//
// At first fields are locked, and only page 1 is printed and saved:
//
//     viewer->setLocked(0);
//     viewer->setMaxPage(-1);
#pragma once

#include <memory>

#include <QUrl>
#include <QWidget>

#include "oxcontrol.h"

namespace ox::controls {
class Viewer;
}

class Q_DECL_EXPORT COxrvw101Ctrl : public QWidget {
    Q_OBJECT
    OX_CONTROL

  public:
    explicit COxrvw101Ctrl(QWidget* parent = nullptr);
    ~COxrvw101Ctrl() override;

    // What relative names are relative to. Without one they are files from the current folder on.
    QUrl baseUrl() const;
    void setBaseUrl(const QUrl& url);

    QSize sizeHint() const override;

    // clang-format off
    OX_SAVED(1, QString, FileName)  // a file, or an address of http or https
    OX_SAVED(2, int, Page)  // from 1, from the next Show on
    OX_SAVED(3, int, MaxPage)  // to print and to save; -1 the last one, 1 at first
    OX_SAVED(4, QString, DocName)  // of printed documents, in place of the recorded one
    OX_SAVED(5, int, Scale)  // percent, 25 to 1000; 0 fits the page into the window
    OX_SAVED(6, QString, PrinterDevMode)  // settings as a text, or the name of a settings file
    OX_SAVED(7, QString, PrinterName)  // empty, or one that is gone: the default one
    OX_SAVED(8, int, MinPage)  // to print, and the one that is saved as a picture
    OX_SAVED(9, int, Copies)  // also of the pages in a saved PDF or XPS file
    OX_SAVED(10, int, LeftMargin)  // of printed pages, 0.01 mm
    OX_SAVED(11, int, TopMargin)
    OX_SAVED(12, int, ToolBar)  // a flag
    // Values of fields as XML: a file or an address. The first call that misses it fails, the next
    // ones look for it again and go on without it.
    OX_SAVED(13, QString, DataFileName)
    OX_SAVED(14, int, BorderStyle)  // 0 sunken, 1 no border and no bars, 2 as it needs
    OX_SAVED(15, int, OuterColor)  // 0x00BBGGRR, round the page
    OX_SAVED(16, int, Locked)  // a flag, on at first: fields cannot be filled in
    OX_SAVED(17, int, FieldFrame)  // a flag: dotted frames round fields
    OX_SAVED(18, int, PopupMenu)  // a flag: a menu at the right mouse button
    OX_SAVED(19, int, FormDrag)  // a flag: the mouse drags the page
    // To open report documents and to save them with. It only keeps colleagues from opening them
    // here: it is no encryption.
    OX_PROPERTY(20, QString, Password)
    OX_PROPERTY(21, int, ScaleValue)  // another name of Scale
    OX_READ_ONLY(23, int, PageCount)
    OX_READ_ONLY(24, int, LastDllError)
    OX_READ_ONLY(25, QString, LastDllErrorMsg)
    // Values of all fields: elements <page>, none around them; empty for more than 100 pages. A
    // <grid> without content keeps its value, one with &#32; is emptied. When it is put, the fields
    // that it does not name have their recorded values again, whatever was typed.
    OX_PROPERTY(26, QString, XmlData)
    OX_READ_ONLY(27, QString, XmlError)  // a line for each fault in the XML that was read last
    OX_SAVED(28, int, CharacterSet)  // of XmlData: 0 Shift_JIS, 1 Unicode
    OX_SAVED(38, QString, SaveFileName)
    OX_PROPERTY(41, int, LabelNo)  // whose fields FieldData means; each drawn section is one
    OX_SAVED(42, int, LayoutTypes)  // 0 the plain page, 1 the sheet, 2 all sheets in a row
    OX_PROPERTY(43, QByteArray, DocumentData)  // a document; read in the format of OutDevice
    // What SaveFile writes: 0 nothing, 3 bitmap, 5 document, 9 PDF, 10 JPEG, 11 TIFF, 12 PNG, 13 XPS
    OX_SAVED(44, int, OutDevice)
    OX_ID(-525, ReadyState)  // 2 while a document is downloaded, else 4
    Q_PROPERTY(int ReadyState READ ReadyState WRITE setReadyState NOTIFY readyStateChanged)

    OX_METHOD(30, NextPage)
    OX_METHOD(31, PageCopy)
    OX_METHOD(32, PrintDialog)
    OX_METHOD(33, PrintOut)
    OX_METHOD(34, PrevPage)
    OX_METHOD(35, SaveFile)
    OX_METHOD(36, Show)
    OX_METHOD(37, ShowFileDialog, int mode)  // 1 open and show, 0 choose SaveFileName
    // An option of saved files, "@$$@" takes a text back: 20 to 28, 51 and 52 as OX_TEXT_..., 35 to
    // 37 and 41 to 45 as OX_LONG_... in oxapi.h.
    OX_METHOD(45, SetParam, int lmode, const QString& param)
    OX_METHOD(46, EmbedFont, const QString& FontName)  // into PDF files
    // clang-format on

    OX_ID(22, Key)
    Q_INVOKABLE QString Key(int Index);  // of the document, 1 to 5
    OX_ID(39, FieldData)
    // The first of this name in the label LabelNo of the page shown. XmlData has the numbers:
    // <label no="7">. Empty for calculated fields: only the page shows their results.
    Q_INVOKABLE QString FieldData(const QString& FieldName);
    Q_INVOKABLE int FieldData(const QString& FieldName, const QString& value);

    int ReadyState();
    int setReadyState(int value);

  Q_SIGNALS:
    void Change();  // nothing raises it
    void readyStateChanged();

  protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    bool focusNextPrevChild(bool next) override;

  private:
    const std::unique_ptr<ox::controls::Viewer> d;
};
