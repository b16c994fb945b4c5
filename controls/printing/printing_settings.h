// The properties of the printing control that keep a value, by their published names.
#pragma once

#include <QString>

namespace ox::controls {

// The struct is copied as a whole, both for the reset point and to try out a put on a running job.
// A member added here is therefore restored by refresh() without further code, but each int also
// needs a row in kNumbers.
struct PrintingSettings {
    int BackMode = 2;
    int BkColor = 0xFFFFFF;
    int CharOverFlow = 1;
    int ColorMode = 1;
    int Copies = 1;
    QString DocName;
    int DrawFormMode = 1;
    QString FieldName;
    int FillPattern = 1;
    int FontAngle = 0;
    int FontBold = 0;
    int FontItalic = 0;
    QString FontName = QStringLiteral("ＭＳ 明朝");
    int FontScale = 100;
    int FontSize = 120;
    QString FormName;
    QString FormPath;
    int FormScale = 100;
    int FrColor = 0;
    int FromPage = 1;
    QString GridSeparator = QStringLiteral(",");
    QString ImageFileName;
    int ImageHeight = 0;
    QString ImagePath;
    int ImageWidth = 0;
    int LeftMargin = 0;
    int LineStyle = 0;
    int LineWidth = 0;
    int MaxPage = 1;
    int MinPage = 1;
    QString NumOverFlow = QStringLiteral("*");
    // The printer, as the text of kOutDevice lists it.
    int OutDevice = 2;
    QString OutFileName;
    int OutLine = 1;
    QString PageKey;
    // With 0 the page is left to PageKey; a put of 0 sends no form to a running job.
    int PageNo = 1;
    QString PrinterDevMode;
    QString PrinterName;
    int SetPrinter = 1;
    int Temporary = 1;
    int ToPage = 1;
    int TopMargin = 0;
    int PrintMode = 1;
    int CharacterSet = 0;
    int Collate = 0;
    int AllowSelection = 1;
    // Not saved.
    QString DocumentDataType;
    int JpegQuality = 100;
    int JpegProgressive = 0;
    int TiffCompression = 0;
    QString TempPathName;
    QString XpsDriverName;
};

}  // namespace ox::controls
