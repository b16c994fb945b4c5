// Add-ons that are installed beside the system.
#pragma once

#include "designer/document/settings.h"

namespace designer {

// One that draws barcodes of kind 6, which are offered only then. Its file mbdllsvr.ini lies in
// /etc/oxelreport or in the user's data folder.
bool hasMicroBarcodeAddOn(const Settings& settings);

}  // namespace designer
