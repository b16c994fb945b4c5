/*
 * Gives back the devices a job holds, and defines construction and destruction outside the header,
 * where PageTiff is merely declared.
 */
#include "engine/job/job_context.h"

#include "engine/job/page_encoder.h"
#include "platform/gdi.h"

namespace ox {

Job::Job() = default;

Job::~Job() {
    // The replaced target must return before the page image goes, or DeleteDC below would get the
    // image's context.
    if (image.savedTargetDc) view.targetDc = image.savedTargetDc;
    image.pageImage = {};
    if (windowDcObtained) platform::ReleaseDC(window, windowDc);
    if (targetDcOwned) platform::DeleteDC(view.targetDc);
    if (createdPrinterDc) platform::DeleteDC(createdPrinterDc);
}

}  // namespace ox
