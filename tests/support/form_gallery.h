// Forms drawn as a job draws them. Set OX_GALLERY to a folder to keep the pages and look at them.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <functional>

#include "engine/job/job.h"
#include "engine/job/job_form.h"
#include "engine/job/job_table.h"
#include "engine/job/page_cycle.h"
#include "engine/objects/dispatcher.h"
#include "engine/picture/picture.h"
#include "platform/files.h"
#include "tests/support/form_writer.h"
#include "tests/support/rendered_page.h"

namespace ox::test {

// Runs forms through the job functions and compares the resulting files. draw() creates a job,
// sets the form, lets the test fill in data, draws, ends the page and the document, and closes the
// job. readPng() and renderPdf() bring both outputs to the same kind of page, which
// expectSamePicture() compares within a tolerance. Files are written to and read from one folder.
class FormGallery : public testing::Test {
  protected:
    std::filesystem::path folder = [] {
        const char* kept = std::getenv("OX_GALLERY");
        return std::filesystem::path(kept ? kept : testing::TempDir());
    }();

    void draw(OutputKind kind, const std::filesystem::path& form, const std::string& file,
              const std::function<void(OutputContext&)>& fill = {}, std::int32_t zoom = 150) {
        const std::string path = folder / file;
        JobRequest request;
        request.kind = static_cast<std::int32_t>(kind);
        request.outputPath = path;
        const std::int32_t handle = createJob(request);
        // A failed ASSERT_ returns from draw() alone, so the calling test goes on.
        ASSERT_GT(handle, 0);
        {
            // The inner block lets go of job before closeJob() is called with the handle.
            const auto job = findJob(handle);
            FormRequest formRequest;
            const std::string formPath = form;
            formRequest.path = formPath;
            formRequest.zoom = zoom;  // 150 gives 144 dpi on pictures
            ASSERT_EQ(setForm(*job, formRequest), 0);
            ASSERT_EQ(startDocument(*job, "gallery", kind == OutputKind::kPrinter ? path : ""), 0);
            if (fill) fill(*job);
            EXPECT_EQ(blyDrawAllObj(*job), 0);
            EXPECT_EQ(endPage(*job), 0);
            EXPECT_EQ(endDocument(*job), 0);
        }
        EXPECT_EQ(closeJob(handle), 0);
    }

    RenderedPage readPng(const std::string& file) {
        const auto bytes = platform::readFile((folder / file).string());
        Picture picture;
        RenderedPage page;
        // A file that cannot be read or decoded leaves the page unfilled; expectSamePicture()
        // checks the width before it compares anything.
        if (!bytes || decodePng(*bytes, picture) != DecodeResult::kOk) return page;
        page.width = picture.size().width;
        page.height = picture.size().height;
        // The three bytes of a pixel are copied in reverse, so pixel 1 of a row comes from its
        // bytes 5, 4 and 3.
        for (std::int32_t y = 0; y < page.height; ++y)
            for (std::int32_t x = 0; x < page.width; ++x)
                for (const int channel : {2, 1, 0})
                    page.pixels += static_cast<char>(picture.row(y)[x * 3 + channel]);
        return page;
    }

    // name.png at a zoom of 150 and name.pdf show the same, but for smoothed edges.
    void expectSamePicture(const std::string& name, const platform::RECT& part, double tolerance) {
        const RenderedPage png = readPng(name + ".png");
        const RenderedPage pdf = renderPdf(folder / (name + ".pdf"));
        ASSERT_GT(png.width, 0);
        // One pixel of difference is allowed, so a page size that rounds differently in the two
        // outputs does not fail.
        ASSERT_NEAR(png.width, pdf.width, 1);
        ASSERT_NEAR(png.height, pdf.height, 1);
        const PageDifference found = differenceOf(png, pdf, part);
        EXPECT_LE(found.most, tolerance)
            << name << " at " << found.square.left << ", " << found.square.top;
    }
};

}  // namespace ox::test
