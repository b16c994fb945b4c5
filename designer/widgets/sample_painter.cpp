/*
 * Lets the engine draw samples into images. fill() paints a pattern, gradient or texture directly
 * on a surface of its own. The other pictures go through draw(), which shows a hidden form on the
 * sheet's surface, lets a callback put objects there, draws them and removes them again. object()
 * draws at full size, while fitted(), likeness() and copied() go through drawFitted(), which works
 * out a zoom and an origin first.
 */
#include "designer/widgets/sample_painter.h"

#include <QPixmap>
#include <algorithm>

#include "designer/document/engine_form.h"
#include "designer/document/property_apply.h"
#include "designer/document/setting_keys.h"
#include "designer/widgets/surface.h"
#include "include/oxedit101.h"

namespace designer {

// Kept from one sample to the next. The form stays empty when it can't be created, but the surface
// is there all the same, so draw() can still return a white picture.
struct SamplePainter::Sheet {
    std::optional<EngineForm> form;
    Surface surface;
};

// The kind passed in, not the record's own, decides which pattern field counts. Texture shifts are
// stored 50 higher than FillLook has them: 50 becomes 0, and 0 becomes -50.
FillLook fillOf(const ObjectRecord& record, ObjectKind kind) {
    const Look& look = record.look;
    const ExtendedDrawAttributes& effects = effectsOf(record, kind);
    return {hasText(kind) ? look.textFillPattern : look.fillPattern,
            look.foreColour,
            look.backColour,
            effects.gradColors,
            effects.gradShade,
            effects.gradVariant,
            static_cast<int>(effects.gradColor1),
            static_cast<int>(effects.gradColor2),
            effects.texHue - 50,
            effects.texLightness - 50,
            effects.texSaturation - 50};
}

SamplePainter::SamplePainter(Document& document, qreal ratio)
    : document_(document), ratio_(ratio) {}

// Defined here because the unique_ptr needs the complete Sheet to delete it.
SamplePainter::~SamplePainter() = default;

QImage SamplePainter::fill(const FillLook& look, QSize size) const {
    Surface surface;
    surface.fit(size, ratio_);
    // The engine gets the size in the surface's own pixels, not the logical size that was asked
    // for.
    const int width = surface.pixels().width();
    const int height = surface.pixels().height();
    const std::int32_t form = document_.handle();
    const int number = look.fill;
    // The number alone picks the engine call. Patterns use the two plain colours, gradients their
    // own colours and shade, and textures only the three shifts, whose range of -50 to 50 fits
    // into 8 bits. A number between the ranges, such as 150, draws nothing.
    if ((number >= 0 && number <= 100) || (number >= 201 && number <= 248))
        drawPattern(form, look.foreColour, look.backColour, 0, 0, 0, surface.dc(), number, 0, 0,
                    width, height);
    else if (number >= 101 && number <= 107)
        g_intfunDrawGrdSample(form, surface.dc(), width, height, look.gradColors, look.gradColor1,
                              look.gradColor2, look.gradShade, number, look.gradVariant);
    else if (number >= 301 && number <= 340)
        drawPattern(form, 0, 0, static_cast<std::int8_t>(look.hue),
                    static_cast<std::int8_t>(look.lightness),
                    static_cast<std::int8_t>(look.saturation), surface.dc(), number, 0, 0, width,
                    height);
    return surface.image();
}

// An existing form is used again. After a failure the next call tries once more, as only the form
// is missing then.
bool SamplePainter::open() {
    if (!sheet_) sheet_ = std::make_unique<Sheet>();
    if (!sheet_->form) {
        const Settings& settings = document_.settings();
        sheet_->form = EngineForm::create(FormKind::kFixed, settings.workFolder(),
                                          settings.get(keys::kWorkFileName));
    }
    return sheet_->form.has_value();
}

QImage SamplePainter::draw(QSize size, QPoint origin, int zoom,
                           const std::function<std::int32_t(std::int32_t form)>& put) {
    // Has to come before the surface is used, since open() makes the sheet.
    const bool ready = open();
    Surface& surface = sheet_->surface;
    surface.fit(size, ratio_);
    surface.fill(Qt::white);
    if (ready) {
        const std::int32_t form = sheet_->form->handle();
        blyCopyFontInfo(document_.handle(), form);  // the open form may have got more since
        CanvasView view;
        view.window = surface.window();
        view.dc = surface.dc();
        view.dpi = surface.dpi();
        view.canvas = size * kTwipsPerPixel;
        view.origin = origin;
        view.frame = {{}, view.canvas};
        ViewOptions options;
        options.zoom = zoom;
        options.imageFolder = document_.settings().pictureFolder();
        FileInfo info;
        info.highSpeedPrint = false;  // which leaves out effects
        sheet_->form->show(view, options, info);
        // A negative result means that nothing was put, and the page stays white. Otherwise the
        // objects are deleted after drawing, because the next sample uses the same form.
        if (put(form) >= 0) {
            blyDrawAllObj(form);
            blyObjectsDelete(form, 0);
        }
    }
    return surface.image();
}

QImage SamplePainter::object(const ObjectRecord& object, QSize size) {
    return draw(size, {}, 100, [&](std::int32_t form) { return putObject(form, object); });
}

QImage SamplePainter::fitted(const ObjectRecord& object, QSize size) {
    QRect frame = object.frame();
    // A level or upright line has no height or no width, and drawFitted() draws nothing for an
    // empty frame. One twip is enough to let it through.
    if (object.kind == ObjectKind::kLine) frame.setSize(frame.size().expandedTo({1, 1}));
    return drawFitted(size, frame, [&](std::int32_t form) { return putObject(form, object); });
}

// Works on its own copy of the object. The frame is half the picture each way, below the four
// fifths that fitted() allows, so the zoom normally stays at 100.
QImage SamplePainter::likeness(ObjectRecord object, QSize size) {
    object.sx = object.sy = 0;
    object.width = size.width() * kTwipsPerPixel / 2;
    object.height = size.height() * kTwipsPerPixel / 2;
    if (hasText(object.kind)) {
        object.kind = ObjectKind::kText;
        object.words = "文字ABC";
        object.text.textAlign = 2;  // in the middle, as the next
        object.text.lineFeed = 3;
        object.text.textAngle = object.text.fontAngle = 0;
        object.text.fontSize = 240;
    } else if (object.kind == ObjectKind::kLine) {
        // The line becomes level; fitted() takes care of the missing height.
        object.height = 0;
    } else if (object.kind != ObjectKind::kCircle) {
        object.kind = ObjectKind::kBox;
    }
    return fitted(object, size);
}

QImage SamplePainter::copied(const QByteArray& objects, const QRect& frame, QSize size) {
    return drawFitted(size, frame, [&](std::int32_t form) { return pasteInPlace(form, objects); });
}

QImage SamplePainter::drawFitted(QSize size, const QRect& frame,
                                 const std::function<std::int32_t(std::int32_t form)>& put) {
    constexpr int kPart = 80;  // percent
    const QSize room = size * kTwipsPerPixel;
    const int width = frame.width();
    const int height = frame.height();
    // Starts at 100, so small objects are never enlarged. A room of 1500 by 750 twips and a frame
    // of 3000 by 750 give 40 and 80 percent, and the smaller one, 40, is taken.
    int zoom = 100;
    if (width > 0 && height > 0)
        zoom = std::min({zoom, qRound(1.0 * room.width() * kPart / width),
                         qRound(1.0 * room.height() * kPart / height)});
    // The zoomed middle of the frame less half the room. Place 600, length 3000, zoom 40 and room
    // 1500 give 4200 * 40 / 200 - 750 = 90. The frame then begins at 240 - 90 = 150 and is 1200
    // long, which leaves 150 on either side. The 64-bit product keeps large places from
    // overflowing.
    const auto start = [zoom](int place, int length, int room) {
        return static_cast<int>((std::int64_t{place} * 2 + length) * zoom / 200 - room / 2);
    };
    const QPoint origin(start(frame.x(), width, room.width()),
                        start(frame.y(), height, room.height()));
    return draw(size, origin, zoom, [&](std::int32_t form) {
        // An empty frame, or one so large that the zoom rounds to 0, answers -1 like a failed put,
        // so draw() returns the white page.
        return width > 0 && height > 0 && zoom > 0 ? put(form) : -1;
    });
}

QPixmap SamplePainter::icon(const ObjectRecord& record, QSize size) {
    return QPixmap::fromImage(object(record, size));
}

}  // namespace designer
