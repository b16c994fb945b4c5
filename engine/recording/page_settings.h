// What recorded settings change in a job that plays them, kept so that every page begins with the
// same, whichever was played before it.
#pragma once

#include <tuple>
#include <type_traits>
#include <utility>

#include "engine/job/job_context.h"
#include "engine/output/text_state.h"

namespace ox {

inline auto pageSettingsOf(Job& job) {
    return std::tie(job.highSpeedPrint, job.attributes, job.colourMode, job.colourModeSet,
                    job.masks, job.gridCellSeparator, job.fillsPictureBox,
                    job.barcodes.qrCorrection, job.barcodes.microQrCorrection, job.text->scriptGap,
                    job.text->pitchPerSlot, job.originMode, job.text->substituteFontList,
                    job.image.jpegQuality, job.image.jpegProgressive, job.image.tiffUncompressed);
}

class PageSettings {
  public:
    explicit PageSettings(Job& job) : values_(pageSettingsOf(job)) {}
    void giveBack(Job& job) const { pageSettingsOf(job) = values_; }

  private:
    template <class... Values>
    static std::tuple<std::remove_reference_t<Values>...> valuesOf(std::tuple<Values...>);

    decltype(valuesOf(pageSettingsOf(std::declval<Job&>()))) values_;
};

}  // namespace ox
