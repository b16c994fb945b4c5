// The help, as every window opens it.
#pragma once

#include <QString>
#include <QWidget>

namespace designer {

// The pages, and the places in them, that the program opens.
enum class HelpTopic {
    kContents,
    kListOfPages,
    kText,
    kTextFont,
    kTextCharacters,
    kText3d,
    kTextOutline,
    kTextPath,
    kEditMask,
    kFormula,
    kShape,
    kAlign,
    kFill,
    kColour,
    kEffects,
    kFieldOrder,
    kFieldList,
    kFieldName,
    kBarcode,
    kGraph,
    kImage,
    kGrid,
    kSelectButton,
    kPaper,
    kPageKey,
    kFormWizard,
    kFileInfo,
    kParts,
    kRegistration,
    kDeleteReport,
    kReportWizard,
    kDataWindow,
    kPrint,
    kFiles,
    kPassword,
    kOptions,
    kExternalCharacters,
    kCount
};

// A file of the help folder; "#" and a place may follow.
QString helpPage(HelpTopic topic);

// In a window that stays open beside the others. Says over the opener that there is no help where
// none is installed.
void showHelp(QWidget* opener, HelpTopic topic);

}  // namespace designer
