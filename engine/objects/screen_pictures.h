// Pictures as they were drawn on a screen last. A designer draws its page anew after every change,
// a viewer draws one page after the other, and a photograph takes far longer than all the rest.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "engine/output/memory_dc.h"
#include "engine/picture/decoded_pictures.h"
#include "platform/file_state.h"

namespace ox {

class ScreenPictures {
  public:
    // Those of a document never change, and their names mean nothing on disk.
    enum class Source { kFiles, kDocument };
    explicit ScreenPictures(Source source) : source_(source) {}

    struct Drawn {
        MemoryDc picture;  // in the size of `place`
        PictureSize fileSize;
        std::int32_t width = 0;
        std::int32_t height = 0;
        std::shared_ptr<const DecodedPicture> file;  // for other sizes, where there was room
    };

    // None when it was not drawn since the file changed.
    const Drawn* find(const std::string& path) const;
    const Drawn& keep(const std::string& path, Drawn drawn);

  private:
    struct Entry {
        platform::FileState file;
        Drawn drawn;
    };
    const Source source_;
    std::map<std::string, Entry> entries_;
    std::int64_t pixels_ = 0;
};

}  // namespace ox
