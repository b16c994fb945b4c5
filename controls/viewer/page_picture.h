// Draws a page of a document into a picture, as it is shown in the window.
#pragma once

#include <exception>
#include <functional>
#include <new>

#include <QImage>

#include "controls/viewer/viewed_document.h"
#include "engine/recording/player.h"

namespace ox::controls {

// How playing a document ended.
struct PlayEnd {
    ViewerError error = ViewerError::kNone;
    std::int32_t engineCode = 0;  // kept by LastDllError in place of the error where it is not 0
    QString detail;               // the font or character that a PDF cannot have

    explicit operator bool() const { return error != ViewerError::kNone; }
};
PlayEnd endOf(const Player& player, std::int32_t result);

// How the call ended, which gives a PlayEnd. The engine throws for lack of memory and where files
// cannot be read for a moment, and Qt would end the process.
template <typename Call>
PlayEnd endOfCall(Call&& call) {
    try {
        return call();
    } catch (const std::bad_alloc&) {
        return {ViewerError::kMemory, 0, {}};
    } catch (const std::exception&) {
        return {ViewerError::kReadFile, 0, {}};
    }
}

// What is set in place of recorded fields, see PlayRequest.
using FillFields = std::function<void(Job&, const PlayedLabel&)>;

// The default printer as a measure of texts, which is looked up once.
class ReferencePrinter {
  public:
    ReferencePrinter() = default;
    ~ReferencePrinter();
    ReferencePrinter(const ReferencePrinter&) = delete;
    ReferencePrinter& operator=(const ReferencePrinter&) = delete;

    platform::HDC dc();

  private:
    platform::HDC dc_ = 0;
};

struct PagePictureRequest {
    std::int32_t page = 1;
    std::int32_t scale = 100;
    QSize size;                // of the picture, in units of the widget
    double pixelRatio = 1;     // pixels to a unit
    std::int32_t offsetX = 0;  // of the page on the picture, 0.01 mm
    std::int32_t offsetY = 0;
};

// White where nothing is drawn. After an error the picture has what was drawn until then; it is
// null when there is no room for it.
PlayEnd drawPicture(const ViewedDocument& document, const PagePictureRequest& request,
                    const FillFields& fillFields, ReferencePrinter& printer, QImage& picture);

}  // namespace ox::controls
