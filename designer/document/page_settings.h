// What a form says about a page and about itself, as the designer shows and changes it. Lengths are
// in twips unless a name says otherwise.
#pragma once

#include <QPoint>
#include <QSize>
#include <QString>
#include <cstdint>

namespace designer {

enum class FormKind {
    kFixed,     // pages of a paper each
    kVariable,  // sections that follow each other on one paper
};

enum class Mode { kFormDesign = 0, kReportPrinting = 1, kReportRegistration = 2 };

struct LabelSheet {
    bool on = false;
    std::int32_t across = 1;  // to 20
    std::int32_t down = 1;    // to 40
    QSize size{0, 0};
    QSize gap{0, 0};

    bool operator==(const LabelSheet&) const = default;
};

// Of a page; the paper, area and canvas grid of a variable-length form are those of all its
// sections.
struct PageSettings {
    std::int32_t paperCode = 5;  // paper.h
    bool landscape = true;
    QSize paper;  // as it lies
    QSize area;   // where objects are drawn
    QPoint margin;
    std::int32_t canvasGridIndexX = 2;  // canvasGridPitch() of paper.h
    std::int32_t canvasGridIndexY = 2;
    QSize canvasGridPitch;  // 0.01 twip
    QString key;      // 32 bytes
    QString setName;  // 32 bytes; kept for the form, never shown
    LabelSheet labels;
    std::int32_t sectionHeight = 0;  // variable-length forms only
    QString query;                   // 1024 bytes

    bool operator==(const PageSettings&) const = default;
};

struct FileInfo {
    QString title;                     // 32 bytes
    QString creator;                   // 32
    QString comment;                   // 256
    QString lineHeadKinsoku;           // 192
    QString lineEndKinsoku;            // 64
    bool colour = true;                // "カラー描画"
    bool highSpeedPrint = true;        // "ID_PrintMode"
    bool patternText = false;          // "文字列のパターン描画を行なう"
    std::int32_t clipTextToFrame = 1;  // has no control
    bool oldBarcodePrecision = false;
    bool oldTextDrawing = false;

    bool operator==(const FileInfo&) const = default;
};

}  // namespace designer
