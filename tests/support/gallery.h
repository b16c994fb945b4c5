// Pages drawn as a picture and as a PDF, which must look the same.
#pragma once

#include <gtest/gtest.h>

#include <functional>

#include "engine/objects/dispatcher.h"
#include "tests/support/test_job.h"

namespace ox::test {

using FillFields = std::function<void(OutputContext&)>;

// A form as a job draws it, kept under the name.
inline std::string drawForm(OutputKind kind, const FormWriter& form, const std::string& name,
                            const FillFields& fill = {}, std::int32_t zoom = 150) {
    TestJob job(kind, form, zoom);  // 150 gives 144 dpi on pictures
    if (fill) fill(job.context());
    EXPECT_EQ(blyDrawAllObj(job.context()), 0);
    return job.finish(name);
}

// But for smoothed edges, which each reader draws in its own way.
inline void expectSameLook(const RenderedPage& picture, const RenderedPage& pdf,
                           const platform::RECT& part, double tolerance) {
    ASSERT_GT(picture.width, 0);
    // Pictures leave out the fraction of a pixel at 96 dpi, readers round up.
    ASSERT_NEAR(picture.width, pdf.width, 2);
    ASSERT_NEAR(picture.height, pdf.height, 2);
    const PageDifference found = differenceOf(picture, pdf, part);
    EXPECT_LE(found.most, tolerance) << "at " << found.square.left << ", " << found.square.top;
}

}  // namespace ox::test
