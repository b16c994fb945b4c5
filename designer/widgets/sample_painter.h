// Samples and choices as pictures that the engine draws, so that they look as they will print.
//
//     SamplePainter samples(document, devicePixelRatioF());
//     options->add(2, samples.object(line, {40, 20}), "平ら");
//     painter.drawImage(place, samples.fill(fillOf(record, record.kind), {60, 16}));
#pragma once

#include <QImage>
#include <QPixmap>
#include <QSize>
#include <functional>
#include <memory>

#include "designer/document/document.h"

namespace designer {

struct FillLook {
    int fill = 0;  // 0 to 100 and 201 to 248 patterns, 101 to 107 gradients, 301 to 340 textures
    int foreColour = 0;
    int backColour = 0xFFFFFF;
    int gradColors = 1;
    int gradShade = 100;
    int gradVariant = 1;
    int gradColor1 = 0;
    int gradColor2 = 0xFFFFFF;
    int hue = 0;  // of textures, -50 to 50
    int lightness = 0;
    int saturation = 0;

    bool operator==(const FillLook&) const = default;
};
// What the record says for this kind.
FillLook fillOf(const ObjectRecord& record, ObjectKind kind);

class SamplePainter {
  public:
    // ratio: pixels of the screen for each logical one.
    SamplePainter(Document& document, qreal ratio);
    ~SamplePainter();

    // White where the number stands for no fill.
    QImage fill(const FillLook& look, QSize size) const;

    // One object on white; its frame is in twips, 15 for a logical pixel of the picture.
    QImage object(const ObjectRecord& object, QSize size);
    QPixmap icon(const ObjectRecord& object, QSize size);
    // The same in the middle of the picture, made smaller where it would fill more than four fifths
    // of it.
    QImage fitted(const ObjectRecord& object, QSize size);
    // A text, line, circle or box that looks like the object.
    QImage likeness(ObjectRecord object, QSize size);
    // Copied objects likewise. frame: around them, in twips.
    QImage copied(const QByteArray& objects, const QRect& frame, QSize size);

    // False: there is no memory for the form that samples are drawn with.
    bool open();

  private:
    struct Sheet;  // a form for what is drawn

    QImage drawFitted(QSize size, const QRect& frame,
                      const std::function<std::int32_t(std::int32_t form)>& put);

    // Draws what put(form) puts on an empty page.
    QImage draw(QSize size, QPoint origin, int zoom,
                const std::function<std::int32_t(std::int32_t form)>& put);

    Document& document_;
    qreal ratio_;
    std::unique_ptr<Sheet> sheet_;
};

}  // namespace designer
