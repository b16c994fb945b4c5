/*
 * Draws forms through a job and searches the result for ink, to check where setForm places a page.
 * A form is built in memory, then drawNext saves it to a temporary file, sets it and draws it. The
 * finished PDF or the pixels of the PNG go to firstInk, whose position is compared with the
 * expected one.
 */
#include "engine/job/job_form.h"

#include <gtest/gtest.h>

#include "engine/objects/dispatcher.h"
#include "tests/support/test_job.h"

namespace ox {
namespace {

using test::FormWriter;

// Top left of the first dark pixel, in pixels of the page.
platform::POINT firstInk(const test::RenderedPage& page) {
    // Rows are the outer loop, so the result is the leftmost dark pixel of the topmost row with
    // ink. A page without ink gives -1, -1.
    for (std::int32_t y = 0; y < page.height; ++y)
        for (std::int32_t x = 0; x < page.width; ++x)
            if (page.at(x, y) < 100) return {x, y};
    return {-1, -1};
}

FormWriter formWithBox(std::int32_t paperHeight, std::int32_t y) {
    FormWriter form;
    test::FormPage& page = form.addPage();
    page.header.page.paperHeight = paperHeight;
    Box2Record& box = page.box(1000, y, 1000, 1000);
    box.fpat = 1;
    return form;
}

void drawNext(TestJob& job, const FormWriter& form, std::int32_t offset = 0) {
    const std::string path = platform::createTemporaryFile("oxtest");
    form.save(path);
    FormRequest request;
    request.path = path;
    request.zoom = 100;
    request.offsetX = request.offsetY = offset;
    EXPECT_EQ(setForm(job.job(), request), kOk);
    // The file goes before anything is drawn, so drawing depends on what setForm has already read.
    platform::deleteFile(path);
    EXPECT_EQ(blyDrawAllObj(job.context()), 0);
}

TEST(FormsOfAJob, StayAtTheTopOfAPdfPageThatAnotherOneResizes) {
    for (const std::int32_t height : {8000, 20000}) {
        TestJob job(OutputKind::kPdf);
        drawNext(job, formWithBox(16838, 1000));
        drawNext(job, formWithBox(height, 4000));
        const test::RenderedPage page = test::renderPdf(job.finish());
        EXPECT_NEAR(page.height, height / 10, 3);
        const platform::POINT ink = firstInk(page);
        // The topmost ink must be that of the first form's box at 1000, also after the second form
        // has changed the height; its own box at 4000 lies further down.
        EXPECT_NEAR(ink.y, (1000 + 567) / 10, 2) << height;
    }
}

TEST(FormsOfAJob, OfEveryVersionAreMovedByTheirOffset) {
    for (const int version : {501, 701, 801}) {
        FormWriter form(version);
        test::FormPage& page = form.addPage();
        LineRecord line{};
        line.sx = line.sy = 1000;
        line.width = 3000;
        line.lwidth = 3;
        page.add<LINE>(line);
        platform::POINT places[2];
        for (const int moved : {0, 1}) {
            TestJob job(OutputKind::kPng);
            drawNext(job, form, moved * 1000);
            places[moved] = firstInk(job.pixels("offset.png"));
        }
        EXPECT_NEAR(places[1].y - places[0].y, 38, 1) << version;  // 10 mm at 96 dpi
        EXPECT_NEAR(places[1].x - places[0].x, 38, 1) << version;
    }
}

}  // namespace
}  // namespace ox
