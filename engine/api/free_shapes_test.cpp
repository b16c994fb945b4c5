/*
 * Draws a texture over a solid red box, in both background modes and for a PNG and a PDF job, and
 * measures the rendered page to tell whether the red between the dots is still there.
 */
#include "engine/api/free_shapes.h"

#include <gtest/gtest.h>

#include "engine/job/free_attributes.h"
#include "engine/job/job_context.h"
#include "engine/output/draw_state.h"
#include "tests/support/test_job.h"

namespace ox {
namespace {

TEST(FreeShapes, TransparentTexturesShowWhatLiesUnderThem) {
    constexpr platform::COLORREF kRed = 0x0000FF, kBlue = 0xFF0000;
    constexpr FreeBox kBox{2000, 2000, 4000, 4000};
    for (const OutputKind kind : {OutputKind::kPng, OutputKind::kPdf})
        for (const std::int32_t mode : {platform::TRANSPARENT, platform::OPAQUE}) {
            TestJob job(kind);
            FreeAttributes& attributes = job.job().attributes;
            attributes.textColour = kRed;
            attributes.fillPattern = 1;
            ASSERT_EQ(drawFreeBox(job.job(), kBox, 0, 0, FreeStyle::kPlain), kOk);
            attributes.textColour = kBlue;
            attributes.bkColour = 0xFFFFFF;
            attributes.bkMode = mode;
            attributes.fillPattern = 230;  // dots far from each other
            ASSERT_EQ(drawFreeBox(job.job(), kBox, 0, 0, FreeStyle::kPlain), kOk);
            const std::string document = job.finish();
            const test::RenderedPage page =
                kind == OutputKind::kPng ? test::renderPng(document) : test::renderPdf(document);
            const platform::RECT box = devicePixels(job.job(), kBox);
            // Channel 1 is green, which red and blue both lack and white has in full, so a
            // background painted over the red raises the mean. Two pixels less on each side keep
            // the edges of the box out of it.
            const double green =
                page.mean({box.left + 2, box.top + 2, box.right - 2, box.bottom - 2}, 1);
            EXPECT_EQ(green < 20, mode == platform::TRANSPARENT) << green;
        }
}

}  // namespace
}  // namespace ox
