// A job with one open page for the tests of drawing. Its form is an empty A4 sheet if not given.
#pragma once

#include <memory>
#include <stdexcept>
#include <string>

#include "engine/form/error_codes.h"
#include "engine/job/job.h"
#include "engine/job/job_form.h"
#include "engine/job/job_table.h"
#include "engine/job/page_cycle.h"
#include "engine/output/output_kind.h"
#include "platform/files.h"
#include "tests/support/form_writer.h"
#include "tests/support/rendered_page.h"

namespace ox {

class TestJob {
  public:
    explicit TestJob(OutputKind kind = OutputKind::kPng, const test::FormWriter& form = emptyForm(),
                     std::int32_t zoom = 100) {
        JobRequest request;
        request.kind = static_cast<std::int32_t>(kind);
        handle_ = createJob(request);
        if (handle_ <= 0) throw std::runtime_error("no job");
        job_ = findJob(handle_);
        context_ = findContext(handle_);
        const std::string path = platform::createTemporaryFile("oxtest");
        form.save(path);
        FormRequest formRequest;
        formRequest.path = path;
        formRequest.zoom = zoom;
        const std::int32_t result = setForm(*job_, formRequest);
        platform::deleteFile(path);
        expectOk(result);
        // Printers write PDF files when they are told where.
        if (kind == OutputKind::kPrinter) printed_ = platform::createTemporaryFile("oxtest");
        expectOk(startDocument(*job_, "test", printed_));
    }
    ~TestJob() {
        job_.reset();
        context_.reset();
        closeJob(handle_);
    }

    static test::FormWriter emptyForm() {
        test::FormWriter form;
        form.addPage();
        return form;
    }

    Job& job() { return *job_; }
    OutputContext& context() { return *context_; }

    // The finished document in the job's own format, kept under the name if one is given.
    std::string finish(const std::string& name = "") {
        std::int32_t result = endDocument(*job_);
        if (result == kPageStillOpen) {
            expectOk(endPage(*job_));
            result = endDocument(*job_);
        }
        expectOk(result);
        const std::string output = document();
        if (!name.empty()) test::keepPicture(name, output);
        return output;
    }

    // Of a picture, the page that ended last.
    std::string document() {
        if (!printed_.empty()) {
            const auto file = platform::readFile(printed_);
            platform::deleteFile(printed_);
            return file ? std::string(file->begin(), file->end()) : std::string();
        }
        std::string output(static_cast<std::size_t>(std::max(documentSize(*job_), 0)), '\0');
        expectOk(copyDocument(*job_, output.data()));
        return output;
    }

    test::RenderedPage pixels(const std::string& name) { return test::renderPng(finish(name)); }

  private:
    static void expectOk(std::int32_t result) {
        if (result != kOk) throw std::runtime_error("job: " + std::to_string(result));
    }

    std::string printed_;
    std::int32_t handle_ = 0;
    std::shared_ptr<Job> job_;
    std::shared_ptr<OutputContext> context_;  // the same
};

}  // namespace ox
