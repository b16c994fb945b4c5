// A device context on which tests read faces.
#pragma once

#include "platform/gdi.h"

namespace ox {

class TestDevice {
  public:
    TestDevice() : dc(platform::CreateCompatibleDC(0)) {}
    ~TestDevice() { platform::DeleteDC(dc); }
    TestDevice(const TestDevice&) = delete;
    TestDevice& operator=(const TestDevice&) = delete;

    const platform::HDC dc;
};

}  // namespace ox
