// The printing control: makes a report with one object. Link with -loxrlib101.
//
//     COxrlib101Ctl report;
//     report.setOutDevice(9);
//     report.setFormName("invoice.oxf");
//     report.setOutFileName("invoice.pdf");
//     report.EmbedFont("*");
//     report.Start();
//     report.SetFieldText("customer", "株式会社サンプル");
//     report.DrawForm();
//     report.NewPage();
//     if (report.End() != 0) qWarning() << report.errorDescription();
//
// Properties are kept until Start hands them to the job; while it runs they count at once. Places
// and sizes of the drawing members are in 0.01 mm and their other arguments those of the calls in
// oxapi.h that have the same names. A PDF, TIFF, XPS or report replaces its file when End has
// finished it, a picture of one page each when its page ends. After End, DocumentData is the new
// document, also when its file could not be written, or nothing when none was finished. A file that
// could not be written is written by another End, under a new OutFileName, until the next Start.
#pragma once

#include <memory>

#include <QImage>

#include "oxcontrol.h"

namespace ox::controls {
class PrintingControl;
}

class Q_DECL_EXPORT COxrlib101Ctl : public QObject {
    Q_OBJECT
    OX_CONTROL

  public:
    explicit COxrlib101Ctl(QObject* parent = nullptr);
    ~COxrlib101Ctl() override;  // drops a job that still runs

    // A white window in memory for WinHdc, and what is drawn on it. width, height: pixels.
    Q_INVOKABLE int newWindow(int width, int height, int dpi = 96);
    Q_INVOKABLE QImage windowImage(int winHdc) const;

    // clang-format off
    OX_READ_ONLY(1, QString, AllJobInfo)  // a line for each document at PrinterName
    OX_READ_ONLY(2, QString, AllPrinterNames)  // with commas between them
    OX_SAVED(3, int, BackMode)  // 1 transparent, 2 opaque
    OX_READ_ONLY(4, QString, Barcode)  // what people read of the last barcode
    OX_SAVED(5, int, BkColor)  // 0x00BBGGRR, as FrColor
    OX_SAVED(6, int, CharOverFlow)  // a text too long for its field: 0 nothing, 1 its beginning
    // 1 colour; 0 black, see OX_LONG_COLOUR_MODE. For a grey page picture, as a fax needs it, put 1
    // before anything is drawn on it and 0 right before NewPage.
    OX_SAVED(7, int, ColorMode)
    OX_SAVED(8, int, Copies)  // for the print dialog; else PrinterDevMode has them
    OX_SAVED(9, QString, DocName)
    OX_SAVED(10, int, DrawFormMode)  // 1 form and fields, 2 form, 3 fields
    OX_SAVED(11, QString, FieldName)  // the field that the next ones ask about
    OX_READ_ONLY(12, int, FieldEx)  // places in 0.01 mm
    OX_READ_ONLY(13, int, FieldEy)
    OX_READ_ONLY(14, int, FieldSx)
    OX_READ_ONLY(15, int, FieldSy)
    OX_SAVED(16, int, FillPattern)  // 0 none, 1 solid, 2 to 5 grey to white, 6 to 39 hatches
    OX_SAVED(17, int, FontAngle)  // of each character, degrees
    OX_SAVED(18, int, FontBold)
    OX_SAVED(19, int, FontItalic)
    OX_SAVED(20, QString, FontName)
    OX_SAVED(21, int, FontScale)  // width in percent
    OX_SAVED(22, int, FontSize)  // 0.1 point
    OX_READ_ONLY(23, QString, FormComment)
    OX_READ_ONLY(24, QString, FormCreator)
    OX_READ_ONLY(25, int, FormHeight)  // 0.1 mm, as all lengths of forms, labels and sections
    OX_SAVED(26, QString, FormName)
    OX_READ_ONLY(27, int, FormOrient)  // 1 upright, 2 across
    OX_SAVED(28, QString, FormPath)  // folder of the forms
    OX_SAVED(29, int, FormScale)  // percent; put before field values, see PageNo
    OX_READ_ONLY(30, int, FormSize)  // 8 A3, 9 A4, 11 A5, 12 B4, 13 B5, 43 postcard, 256 own size
    OX_READ_ONLY(31, QString, FormTitle)
    OX_READ_ONLY(32, int, FormWidth)
    OX_SAVED(33, int, FrColor)
    OX_SAVED(34, int, FromPage)  // pages and copies are those of the print dialog
    // Between the cells of a row: "\t", as goods have commas; also ",", " ", ":" and ";". Any other
    // is a comma before Start; after it, the separator stays as it was.
    OX_SAVED(35, QString, GridSeparator)
    OX_SAVED(36, QString, ImageFileName)  // in place of an empty OutFileName, not for PDF
    OX_SAVED(37, int, ImageHeight)  // of a bitmap page, 0.01 mm; 0 as the form
    OX_SAVED(38, QString, ImagePath)
    OX_SAVED(39, int, ImageWidth)
    OX_PROPERTY(40, int, JobId)  // at the printer, read before End; at the spool service, after it
    OX_READ_ONLY(41, QString, JobInfo)
    OX_PROPERTY(42, int, JobStatus)  // put: 1 pause, 2 resume, 3 cancel, 4 restart
    OX_READ_ONLY(43, int, LastDllError)  // the engine's result behind the last error
    OX_READ_ONLY(44, int, LastJobId)
    OX_SAVED(45, int, LeftMargin)  // moves the form on the page, 0.01 mm; see PageNo
    OX_SAVED(46, int, LineStyle)  // 0 solid, 1 dash, 2 dot, 3 dash-dot, 4 dash-dot-dot
    OX_SAVED(47, int, LineWidth)  // 0.01 mm
    OX_SAVED(48, int, MaxPage)
    OX_SAVED(49, int, MinPage)
    OX_SAVED(50, QString, NumOverFlow)  // fills the place of a number that is too long
    // 1 window, 2 printer, 3 BMP, 5 report, 7 report to the spool service, 9 PDF, 10 JPEG,
    // 11 TIFF, 12 PNG, 13 XPS
    OX_SAVED(51, int, OutDevice)
    OX_SAVED(52, QString, OutFileName)  // also a PDF file that a printer prints into
    OX_SAVED(53, int, OutLine)  // 1: shapes have a frame
    OX_SAVED(54, QString, PageKey)  // chooses the page of the form when PageNo is 0
    // Put while a report runs, it loads the form anew, and the values of its fields are gone. So do
    // PageKey, FormName, FormScale, LeftMargin and TopMargin, whatever value they get.
    OX_SAVED(55, int, PageNo)
    OX_SAVED(56, QString, PrinterDevMode)  // settings, or the file of MakeDevFile
    OX_SAVED(57, QString, PrinterName)  // empty: the default printer
    OX_PROPERTY(58, int, PrnHdc)  // a device context to print on
    // 0 as it is, on its own paper, 1 paper of the form, 2 the user chooses, 3 PrinterDevMode
    OX_SAVED(59, int, SetPrinter)
    OX_SAVED(60, int, Temporary)  // 1: settings are for this job, else they stay in the printer
    OX_SAVED(61, int, ToPage)
    OX_SAVED(62, int, TopMargin)  // as LeftMargin
    OX_PROPERTY(63, int, WinHdc)  // see newWindow
    // texts 1 to 5 of a report; for PDF an option such as "PDF_USER_PASSWORD:..."
    OX_ID(64, Key) Q_INVOKABLE int Key(int index, const QString& text);
    OX_READ_ONLY(65, int, PageCount)
    OX_READ_ONLY(66, int, FormXMargin)
    OX_READ_ONLY(67, int, FormYMargin)
    OX_READ_ONLY(68, int, PrinterXMargin)
    OX_READ_ONLY(69, int, PrinterYMargin)
    OX_READ_ONLY(70, QString, FormQuery)
    OX_READ_ONLY(71, QString, FieldQuery)
    OX_READ_ONLY(72, int, LabelPrint)
    OX_WRITE_ONLY(73, int, LabelNo)  // which label of a sheet is drawn, from 1: put it for each
    OX_READ_ONLY(74, int, LabelHNo)
    OX_READ_ONLY(75, int, LabelVNo)
    OX_READ_ONLY(76, int, LabelWidth)
    OX_READ_ONLY(77, int, LabelHeight)
    OX_READ_ONLY(78, int, LabelHGap)
    OX_READ_ONLY(79, int, LabelVGap)
    OX_READ_ONLY(80, QString, FieldInfo)  // the fields of the page
    OX_SAVED(81, int, PrintMode)  // 1 normal, 2 fast
    OX_READ_ONLY(82, QByteArray, PdfData)
    OX_WRITE_ONLY(83, QString, BookMark)  // of this page of a PDF
    OX_SAVED(84, int, CharacterSet)  // 1: texts keep characters that code page 932 does not have
    OX_READ_ONLY(85, int, GridCols)
    OX_READ_ONLY(86, int, GridRows)
    OX_READ_ONLY(87, int, PrinterError)
    OX_READ_ONLY(88, int, SectionHeight)
    OX_PROPERTY(89, int, CurrentTop)  // where the next section begins
    OX_READ_ONLY(90, int, DrawWidth)
    OX_READ_ONLY(91, int, DrawHeight)
    // the section of a form of variable length that DrawSection draws; put, it drops field values
    OX_PROPERTY(92, QString, SectionKey)
    OX_READ_ONLY(93, QString, PrinterDefaultName)
    OX_SAVED(94, int, Collate)
    OX_SAVED(95, int, AllowSelection)
    OX_READ_ONLY(96, QByteArray, DocumentData)  // the finished document; PdfData only a PDF
    // Drops the job. Start fails while one runs, so an exception amid a report needs this first.
    OX_METHOD(101, Abort)
    OX_METHOD(102, DrawArc, int sx, int sy, int ex, int ey, int mx1, int my1, int mx2, int my2, int
              arcmode)
    OX_METHOD(103, DrawBarcode, int sx, int sy, int barheight, const QString& barsize, int chargap,
              int codetype, int checkdigit, int angle, const QString& Barcode)
    OX_METHOD(104, DrawBox, int sx, int sy, int ex, int ey, int round, int roundptr)
    OX_METHOD(105, DrawEllipse, int sx, int sy, int ex, int ey)
    OX_METHOD(106, DrawForm)  // the page with its field values
    OX_METHOD(107, DrawGraph, int Graphtype, int sx, int sy, int width, int height, const QString&
              data, const QString& fontinfo, const QString& numinfo, const QString& info1, const
              QString& info2)
    OX_METHOD(108, DrawImage, int sx, int sy, int ex, int ey, int dpi, int BackMode, const QString&
              image)
    OX_METHOD(109, DrawLine, int sx, int sy, int ex, int ey)
    OX_METHOD(110, DrawPolygon, int close, int mode, const QString& points)
    OX_METHOD(111, DrawText, int sx, int sy, int ex, int ey, int charpitch, int linepitch, int
              format, int angle, int linefeed, int kinsoku, int wordlap, const QString& text)
    OX_METHOD(112, End)
    OX_METHOD(113, EndDoc)
    OX_METHOD(114, NewPage)
    // Drops the job. Properties are again as they were after the first of these: loadProperties, a
    // put of CharacterSet, a call of this.
    OX_METHOD(115, RefreshProperties)
    OX_METHOD(116, SetFieldBarcode, const QString& FieldName, const QString& Barcode)
    OX_METHOD(117, SetFieldGraph, const QString& FieldName, const QString& graphdata)
    OX_METHOD(118, SetFieldGrid, const QString& FieldName, int line, const QString& text)
    OX_METHOD(119, SetFieldImage, const QString& FieldName, const QString& ImageFileName)
    OX_METHOD(120, SetFieldText, const QString& FieldName, const QString& text)
    OX_METHOD(121, Start)
    OX_METHOD(122, StartDoc)
    // the user edits printer settings, which go into the file
    OX_METHOD(123, MakeDevFile, const QString& filename)
    OX_METHOD(124, AbortDoc)
    // looks of a field on this page, see oxSetFieldLong
    OX_METHOD(125, SetFieldLong, const QString& FieldName, int lmode, int lvalue)
    OX_METHOD(126, SetFieldString, const QString& FieldName, int lmode, const QString& text)
    OX_METHOD(127, SaveFile)  // does nothing, as SetFieldString
    OX_METHOD(128, EmbedFont, const QString& FontName)  // in the next PDF or report; "*" for all
    // 0x800A046B: drawn, and the page is full; 0x800A046A with LastDllError -127: it does
    // not fit and is not drawn
    OX_METHOD(129, DrawSection)
    OX_METHOD(130, DrawImageData, int sx, int sy, int ex, int ey, int dpi, int BackMode, int
              dataSize, const QByteArray& imageData)
    OX_METHOD(131, SetFieldImageData, const QString& FieldName, int dataSize, const QByteArray&
              imageData)
    // A setting of the engine by its number, "@$$@" takes a text back. 19 to 28, 31, 54 and 55 are
    // those of OX_TEXT_..., 38, 41 to 45, 52 and 53 those of OX_LONG_... in oxapi.h; 32 is WinHdc
    // and 33 PrnHdc.
    OX_METHOD(132, SetParam, int lmode, const QString& param)
    OX_PROPERTY(140, int, PrinterSpoolType)  // 1 none, 2 prints at once, 3 after the last page
    OX_PROPERTY(141, int, PrinterEnableDevq)
    OX_PROPERTY(142, int, PrinterDoCmpleteFirst)
    OX_PROPERTY(143, int, PrinterKeepPrintedJobs)
    OX_PROPERTY(144, int, PrinterEmfSpool)
    OX_PROPERTY(150, QString, DocumentDataType)
    OX_READ_ONLY(151, QString, PrinterServerName)
    OX_PROPERTY(152, QString, PrinterProcessorName)
    OX_PROPERTY(153, QString, PrinterDataType)
    OX_READ_ONLY(154, QString, PrinterAllServerName)
    OX_READ_ONLY(155, QString, PrinterAllProcName)
    OX_READ_ONLY(156, QString, PrinterAllDataType)
    OX_PROPERTY(160, int, JpegQuality)  // 1 to 100
    OX_PROPERTY(161, int, JpegProgressive)
    OX_PROPERTY(162, int, TiffCompression)  // 1: not compressed
    OX_PROPERTY(163, QString, TempPathName)  // folder
    OX_PROPERTY(164, QString, XpsDriverName)
    // clang-format on

  private:
    const std::unique_ptr<ox::controls::PrintingControl> d;
};
