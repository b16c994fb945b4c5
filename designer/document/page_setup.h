// A page's paper and labels as a user sets them up. Lengths are the texts that stand in the boxes,
// in one unit. What is shown and not touched keeps the twips that it had: texts show tenths of a
// millimetre only.
//
//     PageSetup setup = shownSetup(document.pageSettings());
//     setup.choosePaper(5, settings);
//     setup.margins[PageSetup::kLeft] = "12.5";
//     const QString wrong = setup.readPaper(page, PageSetup::kLeastSide);
#pragma once

#include <QString>
#include <array>
#include <cstdint>

#include "designer/document/page_settings.h"
#include "designer/document/settings.h"

namespace designer {

struct PageSetup {
    enum Margin { kLeft, kTop, kRight, kBottom };
    enum Unit { kMm, kInch };
    static constexpr int kNone = -1;

    static constexpr std::int32_t kLeastSide = 680;  // twips, of paper and print area
    static constexpr std::int32_t kMostAcross = 20;
    static constexpr std::int32_t kMostDown = 40;

    // Arrays of two are across and down.
    std::int32_t paper = kNone;  // paper.h; kFreePaperMm for all free sizes
    int freeSize = kNone;        // the registered one that was chosen
    int orientation = kNone;     // 1 upright, 2 landscape
    int unit = kNone;
    std::array<QString, 2> size;
    std::array<QString, 4> margins;
    bool labels = false;
    std::array<int, 2> labelCount{1, 1};
    std::array<QString, 2> labelSize;
    std::array<QString, 2> labelGap;

    bool isFree() const;
    // Standard papers come with the user's margins and their own unit, registered sizes with
    // everything.
    void choosePaper(std::int32_t code, const Settings& settings);
    void chooseFreeSize(int index, const Settings& settings);
    void turn(int orientation, const Settings& settings);

    double area(int axis) const;  // what the margins leave, in the unit
    // Makes the labels small enough for the area.
    void fitLabels(int axis);
    QString labelText(const QString& typed) const;  // as the boxes of labels show a number

    // Fill the page. What they return tells the user what is wrong; empty: nothing.
    QString readPaper(PageSettings& page, std::int32_t leastSide) const;
    QString readLabels(PageSettings& page) const;

    // Shows a page in a unit. decimals: at least so many for millimetres of the paper.
    void show(const PageSettings& page, Unit unit, int decimals);

  private:
    struct Shown {  // what the texts stood for at first
        int unit = kNone;
        std::array<QString, 2> size;
        std::array<QString, 4> margins;
        std::array<QString, 2> labelSize;
        std::array<QString, 2> labelGap;
        PageSettings page;
    };
    int twips(const QString& typed) const;

    Shown shown_;
};

// What is wrong with paper and print area, for the user; empty: nothing.
QString paperFault(const PageSettings& page, std::int32_t leastSide = PageSetup::kLeastSide);

// Free sizes in inches come in inches, everything else in millimetres.
PageSetup shownSetup(const PageSettings& page);

}  // namespace designer
