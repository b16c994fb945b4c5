// Jobs over small forms for the tests of the exported calls.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

#include "include/oxrapi101.h"
#include "tests/support/form_writer.h"
#include "tests/support/temp_folder.h"

namespace ox::test {

class JobTest : public testing::Test {
  protected:
    ~JobTest() override {
        if (job > 0) oxClose(job);
    }

    std::string path(const std::string& name) const { return folder_ + "/" + name; }

    // A running document of the form. Texts are UTF-8 unless told.
    void start(const FormWriter& form, std::int32_t kind = OX_KIND_PNG,
               std::int32_t stringMode = OX_STRINGS_UTF8) {
        form.save(path("form.oxf"));
        job = oxCreate(kind, 0, 0, 0, 0, 0, path("output").c_str());
        ASSERT_GT(job, 0) << oxGetOpenError();
        ASSERT_EQ(oxSetLong(job, OX_LONG_STRING_MODE, stringMode), 0);
        ASSERT_EQ(oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0), 0);
        ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    }

    std::int32_t job = 0;

  private:
    const TempFolder temp_;
    const std::string folder_ = temp_.path();
};

}  // namespace ox::test
