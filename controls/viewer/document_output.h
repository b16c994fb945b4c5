// Prints a document, or turns it into the bytes of a file.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include <QByteArray>
#include <QString>

#include "controls/members/output_kinds.h"
#include "controls/viewer/page_picture.h"

namespace ox::controls {

struct DocumentOutputRequest {
    std::shared_ptr<const ViewedDocument> document;
    OutputKind target = OutputKind::kPrinter;  // or a document or picture
    bool asksForPrinter = false;
    // The dialog offers these pages, of metafiles all.
    std::int32_t firstPage = 1;
    std::int32_t lastPage = 1;
    std::int32_t copies = 1;
    std::int32_t scale = 100;
    std::int32_t offsetX = 0;  // 0.01 mm
    std::int32_t offsetY = 0;
    QString documentName;                   // empty: the recorded one
    QString printerName;                    // empty: the recorded or default one
    QString printerSettings;                // empty: the recorded ones
    std::map<std::int32_t, QString> texts;  // settings of the engine
    std::map<std::int32_t, std::int32_t> numbers;
    std::vector<QString> fonts;  // embedded in a PDF
    FillFields fillFields;
    std::function<void(Job&, std::int32_t page)> fillPage;
};

struct OutputResult {
    // kRefusedCharacter: everything else is there.
    PlayEnd end;
    QByteArray bytes;  // of everything but a printer
    QString printer;   // chosen in the dialog
};

// Metafiles can only be printed.
OutputResult outputDocument(const DocumentOutputRequest& request);

}  // namespace ox::controls
