/*
 * Looks up a real function, calls it and finds its address kept; a missing library and a missing
 * name both have to throw.
 */
#include "platform/on_demand.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

struct Stored {
    void* address = nullptr;
    // Takes the place of the one-character array, so that longer names fit.
    char name[20];

    void* findIn(const char* library) {
        return oxFindOnDemand(library, reinterpret_cast<platform::OnDemandFunction&>(*this));
    }
};

TEST(OnDemand, FunctionsAreKeptAndMissingOnesThrow) {
    Stored cosine{.name = "cos"};
    void* const found = cosine.findIn("libm.so.6");
    EXPECT_EQ(reinterpret_cast<double (*)(double)>(found)(0), 1);
    EXPECT_EQ(cosine.address, found);

    EXPECT_THROW(cosine.findIn("libnone.so"), std::runtime_error);
    EXPECT_THROW(Stored{.name = "none"}.findIn("libm.so.6"), std::runtime_error);
}

}  // namespace
