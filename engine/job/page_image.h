// The picture of the current page: the target of image jobs while a page is open, and of a window
// job that asked for a bitmap to draw on. An ended page is written to the output path, in place of
// the page before unless the caller has named another file, and kept in memory for the caller.
#pragma once

#include <cstdint>

namespace ox {

struct Job;

// Measures the page that comes next in pixels.
void measurePageImage(Job&);
// A white page of the measured size becomes the target. kNoMemory.
std::int32_t beginPageImage(Job&);
// Gives the open page the size of the form set now. What is drawn on it stays, from its top left.
// kNoMemory.
std::int32_t resizePageImage(Job&);
// Encodes and writes the page of an image job; that of a window job is white again. kEndDocFailed,
// kNoMemory.
std::int32_t finishPageImage(Job&);
void endPageImage(Job&);  // unwritten
// Completes and writes the TIFF that has grown page by page.
std::int32_t writeTiffDocument(Job&);

// oxCreateBitmap: sizes in 0.01 mm at the target's resolution.
std::int32_t createBitmapPage(Job&, std::int32_t width, std::int32_t height);

}  // namespace ox
