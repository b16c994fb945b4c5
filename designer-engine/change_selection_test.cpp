#include "designer-engine/change_selection.h"

#include <gtest/gtest.h>

#include <cstring>

#include "designer-engine/test_form.h"

namespace ox {
namespace {

template <class Info>
using Read = std::int32_t (*)(std::int32_t, Info*, ExtendedDrawAttributes*);

template <class Info>
Info selected(std::int32_t form, Read<Info> read) {
    Info info;
    std::memset(&info, 0, sizeof info);
    ExtendedDrawAttributes look;
    EXPECT_EQ(read(form, &info, &look), 0);
    return info;
}

// Sets each property by its number and looks that its field alone has changed.
template <class Info, class... Field>
void expectProperties(std::int32_t form, Read<Info> read,
                      std::pair<std::int32_t, Field Info::*>... properties) {
    std::int32_t value = 100;
    const auto set = [&](std::int32_t number, auto field) {
        Info expected = selected(form, read);
        expected.*field = ++value;
        EXPECT_EQ(blyObjectsChangeInfo(form, number, value, 0, 1), 0) << number;
        const Info info = selected(form, read);
        EXPECT_EQ(std::memcmp(&info, &expected, sizeof info), 0) << number;
    };
    (set(properties.first, properties.second), ...);
}

template <class Info>
void expectLetterProperties(std::int32_t form, Read<Info> read) {
    expectProperties<Info>(
        form, read, std::pair{2, &Info::fc}, std::pair{3, &Info::bc}, std::pair{5, &Info::olStyle},
        std::pair{6, &Info::fpat}, std::pair{8, &Info::bmode}, std::pair{21, &Info::align},
        std::pair{22, &Info::xscale}, std::pair{23, &Info::fontNo}, std::pair{24, &Info::angle},
        std::pair{25, &Info::direction}, std::pair{26, &Info::size},
        std::pair{27, &Info::linePitch}, std::pair{28, &Info::charPitch},
        std::pair{29, &Info::bold}, std::pair{30, &Info::italic}, std::pair{31, &Info::underline},
        std::pair{32, &Info::strike}, std::pair{33, &Info::kinsoku}, std::pair{35, &Info::lineFeed},
        std::pair{36, &Info::lineDistance}, std::pair{37, &Info::outline},
        std::pair{38, &Info::offsetX}, std::pair{39, &Info::offsetY}, std::pair{41, &Info::indent},
        std::pair{42, &Info::columns}, std::pair{43, &Info::columnGap}, std::pair{50, &Info::sx},
        std::pair{51, &Info::sy}, std::pair{52, &Info::width}, std::pair{53, &Info::height});
}

TEST(ChangeSelection, SetsThePropertyOfANumber) {
    TestForm form;
    form.addLine(0, 0, 1, 1);
    expectProperties<LineInfo>(form, blyLineGetInfo, std::pair{2, &LineInfo::fc},
                               std::pair{3, &LineInfo::bc}, std::pair{4, &LineInfo::lwidth},
                               std::pair{5, &LineInfo::lstyle}, std::pair{8, &LineInfo::bmode},
                               std::pair{52, &LineInfo::width});
    form.addBox(0, 0, 1, 1);
    expectProperties<BoxInfo>(form, blyBoxGetInfo, std::pair{2, &BoxInfo::fc},
                              std::pair{3, &BoxInfo::bc}, std::pair{4, &BoxInfo::lwidth},
                              std::pair{5, &BoxInfo::lstyle}, std::pair{6, &BoxInfo::fpat},
                              std::pair{7, &BoxInfo::round}, std::pair{8, &BoxInfo::bmode},
                              std::pair{11, &BoxInfo::roundPos}, std::pair{51, &BoxInfo::sy});
    ArcInfo arc{0, 0, 1, 1, 0, 0, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0};
    blyArcPutInfo(form, &arc, &kPlainLook);
    expectProperties<ArcInfo>(form, blyArcGetInfo, std::pair{6, &ArcInfo::fpat},
                              std::pair{10, &ArcInfo::arcMode}, std::pair{54, &ArcInfo::x1},
                              std::pair{55, &ArcInfo::y1}, std::pair{56, &ArcInfo::x2},
                              std::pair{57, &ArcInfo::y2});
    blyPushPolygonPoint(form, 0, 0, 0, 1, 1);
    for (std::int32_t i = 1; i <= 3; ++i) blyPushPolygonPoint(form, i * 100, i * i * 100, i, 1, 1);
    const PolygonInfo polygon{1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    blyPolygonPutInfo(form, &polygon, &kPlainLook);
    const Read<PolygonInfo> readPolygon = [](std::int32_t from, PolygonInfo* info,
                                             ExtendedDrawAttributes* look) {
        std::int32_t other;
        return blyPolygonGetInfo(from, &other, &other, &other, &other, &other, info, look);
    };
    expectProperties<PolygonInfo>(form, readPolygon, std::pair{12, &PolygonInfo::curve},
                                  std::pair{13, &PolygonInfo::closed});
    form.addText(0, 0, "text");
    expectLetterProperties<TextInfo>(form, blyTextGetInfo);
    form.addField(0, 0, "field");
    expectLetterProperties<DataInfo>(form, blyDataGetInfo);
}

}  // namespace
}  // namespace ox
