// What the user sets for the designer as a whole.
#pragma once

#include <array>
#include <vector>

#include "designer/document/paper.h"
#include "designer/document/settings.h"

namespace designer {

struct DesignerOptions {
    QString workFolder;  // empty: the user's data folder, as for the two below
    QString imageFolder;
    QString partsFolder;
    QString reportFile;  // definitions of reports
    QString labelFile;   // kinds of labels
    int undoSize = 1;    // megabytes
    int printsOnly = 0;

    int canvasPaper = 5;  // that the canvas has room for, 2 to 5
    int canvasGridColour = 0;
    int paperColour = 0;
    int fieldNames = 0;
    int keyFields = 0;

    int printerDpi = 0;  // 0: that of the printer
    int numbersFill = 0;
    int textsAreCut = 0;
    int hidesReadErrors = 0;
    int printsCanvasGrid = 0;  // these three when a form is printed that is being designed
    int printsFieldNames = 0;
    int copiesPrinterSettings = 0;
    QString era;

    using PrintAreas = std::array<std::array<PrintArea, 2>, kLastStandardPaper>;
    PrintAreas areas;  // by paper code - 1, upright and landscape
    std::vector<FreeSize> freeSizes;
};

DesignerOptions readOptions(const Settings& settings);
void storeOptions(const DesignerOptions& options, Settings& settings);

// Nothing, or the day it begins, letter, sign and name: "20190501:R:令:令和".
bool isEra(const QString& text);

}  // namespace designer
