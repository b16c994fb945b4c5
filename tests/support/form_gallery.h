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
#include "engine/render/dispatcher.h"
#include "tests/support/form_writer.h"

namespace ox::test {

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
        ASSERT_GT(handle, 0);
        {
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
};

}  // namespace ox::test
