// What a job knows of its devices, read again whenever one of them changes.
#pragma once

#include <cstdint>

#include "platform/types.h"

namespace ox {

struct Job;

// Colours of the target; false when it has no planes, which no device is without.
bool setupDevice(Job&);

// Draws on the target and measures with the reference; 0 stands for the target itself. kOk, or the
// OpenError for the one that has no resolution.
std::int32_t setDevices(Job&, platform::HDC target, platform::HDC reference);

// Makes a printer context the target, with its resolution; false when it has none. The context is
// the job's to delete when it is owned.
bool setPrinterTarget(Job&, platform::HDC dc, bool owned);

// Places the form on the page by its own margins and the job's offset, less what a printer cannot
// reach.
void placeForm(Job&);

// Where the next section of a variable-length form begins.
void moveToCurrentTop(Job&);

}  // namespace ox
