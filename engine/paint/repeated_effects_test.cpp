#include "engine/paint/repeated_effects.h"

#include <gtest/gtest.h>

namespace ox {
namespace {

// Printer jobs go on for months, with forms that come once.
TEST(RepeatedEffects, AreForgottenWhenThereAreTooManyWhoeverElseHasThem) {
    constexpr std::int32_t kSide = 1000;  // 3 MB
    RepeatedEffects effects;
    PlacedPictures onPage;
    for (int number = 0; number < 50; ++number) {
        EffectPicture picture;
        picture.picture = Raster(kSide, kSide);
        const PlacedPictures made{std::make_shared<const EffectPictures>(1, picture)};
        onPage = made;
        effects.add("effect " + std::to_string(number), made);
    }
    EXPECT_EQ(effects.find("effect 0"), nullptr);
    EXPECT_NE(effects.find("effect 49"), nullptr);
}

}  // namespace
}  // namespace ox
