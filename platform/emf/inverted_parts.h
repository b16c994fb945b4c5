// The parts of a metafile that invert colours, as gradients do that are cut to a shape. Nobody can
// invert colours on paper, so each of them is painted beside it and covers the paper as a picture.
#pragma once

#include <memory>
#include <optional>

#include "platform/emf/emf_playback.h"

namespace platform::inline oxlayer::emf {

class InvertedParts {
  public:
    static bool areIn(const Record& record);

    InvertedParts(DeviceContext& paper, const HeaderRecord& header, const RECT& target);
    ~InvertedParts();
    InvertedParts(const InvertedParts&) = delete;
    InvertedParts& operator=(const InvertedParts&) = delete;

    // Before the paper's own player has the record. While a part lasts that one draws nothing.
    void play(const Record& record);
    void finish();

  private:
    // A part ends where the state from before it is restored.
    bool lastsWith(const Record& record);
    void begin();
    void clear(const RECT& part);

    struct PictureDc {
        const HDC handle;
        ~PictureDc() { DeleteDC(handle); }
    };

    DeviceContext& paper_;
    const DcState state_;  // that the whole picture began with
    const int dot_;        // of the picture, in those of the paper
    const RECT box_;       // of the paper, in dots of the picture
    const PictureDc picture_;
    Playback player_;
    std::shared_ptr<PixelBuffer> pixels_;  // white between two parts
    int depth_ = 0;                        // of saved states
    std::optional<int> start_;             // the depth where the part began
    std::unique_ptr<Canvas> canvas_;       // the paper's own, while a part lasts
};

}  // namespace platform::inline oxlayer::emf
