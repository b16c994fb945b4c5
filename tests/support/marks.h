// Tables of what objects and settings leave on a page. Each row is drawn in a cell of its own, once
// with what it is about and once without:
//
//     {"underline", text([](auto& r) { r.underline = 5; }), {at(14, 9.8, kRed)}},
//
// Its marks must be there with it, in a picture and in a PDF, and not all of them without.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "tests/support/gallery.h"

namespace ox::test {

constexpr platform::COLORREF kBlack = 0, kRed = 0x0000FF, kGreen = 0x00FF00, kBlue = 0xFF0000,
                             kPaper = 0xFFFFFF;

// A colour that some of a part of the cell has, or all of it. In millimetres.
struct Mark {
    double left, top, right, bottom;
    platform::COLORREF colour;
    bool all = false;
};
inline Mark in(double left, double top, double right, double bottom, platform::COLORREF colour) {
    return {left, top, right, bottom, colour};
}
inline Mark all(double left, double top, double right, double bottom, platform::COLORREF colour) {
    return {left, top, right, bottom, colour, true};
}
inline Mark at(double x, double y, platform::COLORREF colour) {
    constexpr double kReach = 0.2;
    return in(x - kReach, y - kReach, x + kReach, y + kReach, colour);
}

// Effects on the right of an object and below it.
inline void castRedShadow(ExtendedDrawAttributes& a) {
    a.shadowOn = 1;
    a.shadowType = 4;
    a.shadowColor = kRed;
    a.shadowTransparency = 0;
}
inline void extrudeInRed(ExtendedDrawAttributes& a) {
    a.effectOn = 1;
    a.effectKind = 24;
    a.extrudeColors = 1;
    a.extrudeColor1 = kRed;
}

struct Cell {
    FormPage& page;
    int font;
    double left, top;

    static std::int32_t twips(double mm) { return static_cast<std::int32_t>(mm * 1440 / 25.4); }

    // Puts an object into a frame of the cell.
    template <class Record>
    Record& place(Record&& r, double x = 5, double y = 4, double width = 20,
                  double height = 12) const {
        r.sx = twips(left + x);
        r.sy = twips(top + y);
        r.width = twips(width);
        r.height = twips(height);
        return r;
    }
};

struct MarkRow {
    std::string name;
    std::function<void(Cell&, bool with)> draw;
    std::vector<Mark> marks;
};

// For a row about a whole object.
template <class Draw>
auto only(Draw draw) {
    return [draw](Cell& cell, bool with) {
        if (with) draw(cell);
    };
}

class MarkTable {
  public:
    explicit MarkTable(std::vector<MarkRow> rows, double cellWidth = 30, double cellHeight = 20)
        : rows_(std::move(rows)), cellWidth_(cellWidth), cellHeight_(cellHeight) {}

    void expectMarks(const std::string& name, const FillFields& fill = {}) const {
        const FormWriter form = makeForm(true);
        const RenderedPage picture =
            renderPng(drawForm(OutputKind::kPng, form, name + ".png", fill));
        const RenderedPage pdf = renderPdf(drawForm(OutputKind::kPdf, form, name + ".pdf", fill));
        const RenderedPage without =
            renderPng(drawForm(OutputKind::kPng, makeForm(false), name + "-without.png", fill));
        for (std::size_t row = 0; row < rows_.size(); ++row) {
            std::size_t foundWithout = 0;
            for (const Mark& mark : rows_[row].marks) {
                const auto where = [&] {
                    return testing::Message()
                           << rows_[row].name << " at " << mark.left << ", " << mark.top << " to "
                           << mark.right << ", " << mark.bottom;
                };
                EXPECT_TRUE(isThere(picture, row, mark)) << where();
                EXPECT_TRUE(isThere(pdf, row, mark)) << where();
                foundWithout += isThere(without, row, mark);
            }
            EXPECT_LT(foundWithout, rows_[row].marks.size()) << rows_[row].name;
        }
    }

  private:
    static constexpr int kAcross = 6;

    double left(std::size_t row) const { return static_cast<double>(row % kAcross) * cellWidth_; }
    double top(std::size_t row) const { return static_cast<double>(row / kAcross) * cellHeight_; }

    // On a sheet without margins that has just the room.
    FormWriter makeForm(bool with) const {
        FormWriter form;
        const int font = form.addFont("ＭＳ ゴシック");
        FormPage& page = form.addPage();
        PageParameters& sheet = page.header.page;
        sheet.paperWidth = sheet.areaWidth = Cell::twips(left(kAcross - 1) + cellWidth_);
        sheet.paperHeight = sheet.areaHeight = Cell::twips(top(rows_.size() - 1) + cellHeight_);
        sheet.marginLeft = sheet.marginTop = 0;
        for (std::size_t row = 0; row < rows_.size(); ++row) {
            Cell cell{page, font, left(row), top(row)};
            rows_[row].draw(cell, with);
        }
        return form;
    }

    // Smoothed edges and small letters have lighter shades of their colour.
    static bool isLike(platform::COLORREF a, platform::COLORREF b) {
        constexpr int kMost = 60;
        return std::abs(platform::GetRValue(a) - platform::GetRValue(b)) <= kMost &&
               std::abs(platform::GetGValue(a) - platform::GetGValue(b)) <= kMost &&
               std::abs(platform::GetBValue(a) - platform::GetBValue(b)) <= kMost;
    }

    bool isThere(const RenderedPage& page, std::size_t row, const Mark& mark) const {
        const auto pixel = [](double mm) { return static_cast<std::int32_t>(mm * 144 / 25.4); };
        const std::int32_t right = std::min(pixel(left(row) + mark.right), page.width - 1);
        const std::int32_t bottom = std::min(pixel(top(row) + mark.bottom), page.height - 1);
        bool found = false, other = false;
        for (std::int32_t y = pixel(top(row) + mark.top); y <= bottom; ++y)
            for (std::int32_t x = pixel(left(row) + mark.left); x <= right; ++x)
                (isLike(page.colour(x, y), mark.colour) ? found : other) = true;
        return found && !(other && mark.all);
    }

    std::vector<MarkRow> rows_;
    double cellWidth_, cellHeight_;  // mm
};

}  // namespace ox::test
