// A job with one open page for the tests of drawing. Its form is an empty A4 sheet if not given.
#pragma once

#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

#include "engine/job/job.h"
#include "engine/job/job_form.h"
#include "engine/job/job_table.h"
#include "engine/job/page_cycle.h"
#include "engine/picture/picture.h"
#include "platform/files.h"
#include "tests/support/form_writer.h"

namespace ox {

// A page as the viewer of a PNG file sees it.
class TestPixels {
  public:
    explicit TestPixels(const std::string& png) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(png.data());
        decodePng({bytes, png.size()}, picture_);
    }
    std::int32_t width() const { return picture_.size().width; }
    std::int32_t height() const { return picture_.size().height; }
    platform::COLORREF at(std::int32_t x, std::int32_t y) const {
        const std::uint8_t* pixel = picture_.row(y) + std::ptrdiff_t{3} * x;
        return platform::RGB(pixel[2], pixel[1], pixel[0]);
    }

  private:
    Picture picture_;
};

class TestJob {
  public:
    explicit TestJob(OutputKind kind = OutputKind::kPng, const test::FormWriter& form = emptyForm(),
                     std::int32_t zoom = 100) {
        JobRequest request;
        request.kind = static_cast<std::int32_t>(kind);
        handle_ = createJob(request);
        context_ = findJob(handle_);
        const std::string path = platform::createTemporaryFile("oxtest");
        form.save(path);
        FormRequest formRequest;
        formRequest.path = path;
        formRequest.zoom = zoom;
        setForm(*context_, formRequest);
        platform::deleteFile(path);
        // Printers write PDF files when they are told where.
        if (kind == OutputKind::kPrinter) printed_ = platform::createTemporaryFile("oxtest");
        startDocument(*context_, "test", printed_);
    }
    ~TestJob() {
        context_.reset();
        closeJob(handle_);
    }

    static test::FormWriter emptyForm() {
        test::FormWriter form;
        form.addPage();
        return form;
    }

    Job& context() { return *context_; }

    // The finished page in the job's own format.
    std::string finish() {
        endPage(*context_);
        endDocument(*context_);
        if (!printed_.empty()) {
            const auto file = platform::readFile(printed_);
            platform::deleteFile(printed_);
            return file ? std::string(file->begin(), file->end()) : std::string();
        }
        std::string document(static_cast<std::size_t>(std::max(documentSize(*context_), 0)), '\0');
        copyDocument(*context_, document.data());
        return document;
    }

    TestPixels pixels(const std::string& name) {
        const std::string png = finish();
        save(name, png);
        return TestPixels(png);
    }

    // To look at: in the folder that OX_TEST_PICTURES names, if any.
    static void save(const std::string& name, const std::string& document) {
        if (const char* folder = std::getenv("OX_TEST_PICTURES"))
            std::ofstream(std::string(folder) + "/" + name, std::ios::binary) << document;
    }

  private:
    std::string printed_;
    std::int32_t handle_ = 0;
    std::shared_ptr<Job> context_;
};

}  // namespace ox
