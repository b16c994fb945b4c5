// The properties of the viewer that keep a value, by their published names.
#pragma once

#include <QString>

namespace ox::controls {

struct ViewerSettings {
    QString FileName;
    int Page = 1;
    int MaxPage = 1;
    QString DocName;
    int Scale = 100;  // the zoom in percent; 0 fits the page into the window
    QString PrinterDevMode;
    QString PrinterName;
    int MinPage = 1;
    int Copies = 1;
    int LeftMargin = 0;
    int TopMargin = 0;
    int ToolBar = 0;
    QString DataFileName;
    int BorderStyle = 0;
    int OuterColor = 0x808080;
    int Locked = -1;
    int FieldFrame = 0;
    int PopupMenu = 0;
    int FormDrag = 0;
    QString Password;
    int CharacterSet = 0;
    QString SaveFileName;
    int LabelNo = 1;
    int LayoutTypes = 1;
    int OutDevice = 0;
};

enum BorderStyle { kSunkenBorder, kNoBorder, kBorderAsNeeded };

}  // namespace ox::controls
