// Pictures that wait for the end of their page. Cairo keeps a copy of each until then, and those of
// a sheet with gradients or shadows take hundreds of megabytes as pixels.
#pragma once

#include <memory>

typedef struct _cairo_pattern cairo_pattern_t;
typedef struct _cairo_surface cairo_surface_t;

namespace platform::inline oxlayer {

class PackedPicture;

// The pictures of one document, which is destroyed before them.
class PackedPictures {
  public:
    PackedPictures();
    ~PackedPictures();
    // A source of the same pixels with the same name, which needs `picture` no longer. The caller
    // destroys it.
    cairo_pattern_t* add(cairo_surface_t* picture, const char* name);
    // The same for a picture of plain colours that cairo has from an earlier page: it asks for the
    // name and no pixel.
    cairo_pattern_t* addStored(int width, int height, const char* name);
    // Drops all pixels: cairo has written them. False when one is missing for lack of memory.
    bool endPage();

    struct Page;

  private:
    cairo_pattern_t* add(std::shared_ptr<const PackedPicture> packed);

    std::unique_ptr<Page> page_;
};

}  // namespace platform::inline oxlayer
