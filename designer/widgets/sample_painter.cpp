#include "designer/widgets/sample_painter.h"

#include <QPixmap>

#include "designer/document/engine_form.h"
#include "designer/document/property_apply.h"
#include "designer/document/setting_keys.h"
#include "designer/widgets/surface.h"
#include "include/oxedit101.h"

namespace designer {

struct SamplePainter::Sheet {
    std::optional<EngineForm> form;
    Surface surface;
};

FillLook fillOf(const Look& look, int fill) {
    const Effects& effects = look.effects;
    return {fill,
            look.foreColor,
            look.backColor,
            effects.gradColorMode,
            effects.gradColorValue,
            effects.gradVariant,
            effects.gradColor1,
            effects.gradColor2,
            effects.texAdjust1 - 50,
            effects.texAdjust2 - 50,
            effects.texAdjust3 - 50};
}

SamplePainter::SamplePainter(Document& document, qreal ratio)
    : document_(document), ratio_(ratio) {}

SamplePainter::~SamplePainter() = default;

QImage SamplePainter::fill(const FillLook& look, QSize size) const {
    Surface surface;
    surface.fit(size, ratio_);
    const int width = surface.pixels().width();
    const int height = surface.pixels().height();
    const std::int32_t form = document_.handle();
    const int number = look.fill;
    if ((number >= 0 && number <= 100) || (number >= 201 && number <= 248))
        drawPattern(form, look.foreColor, look.backColor, 0, 0, 0, surface.dc(), number, 0, 0,
                    width, height);
    else if (number >= 101 && number <= 107)
        g_intfunDrawGrdSample(form, surface.dc(), width, height, look.gradColorMode,
                              look.gradColor1, look.gradColor2, look.gradColorValue, number,
                              look.gradVariant);
    else if (number >= 301 && number <= 340)
        drawPattern(form, 0, 0, static_cast<std::int8_t>(look.hue),
                    static_cast<std::int8_t>(look.lightness),
                    static_cast<std::int8_t>(look.saturation), surface.dc(), number, 0, 0, width,
                    height);
    return surface.image().copy();
}

QImage SamplePainter::object(const ObjectRecord& object, QSize size) {
    if (!sheet_) {
        sheet_ = std::make_unique<Sheet>();
        const Settings& settings = document_.settings();
        sheet_->form = EngineForm::create(FormKind::kFixed, settings.workFolder(),
                                          settings.get(keys::kWorkFileName));
        if (sheet_->form) blyCopyFontInfo(document_.handle(), sheet_->form->handle());
    }
    Surface& surface = sheet_->surface;
    surface.fit(size, ratio_);
    surface.fill(Qt::white);
    if (sheet_->form) {
        const std::int32_t form = sheet_->form->handle();
        CanvasView view;
        view.window = surface.window();
        view.dc = surface.dc();
        view.dpi = surface.dpi();
        view.canvas = size * kTwipsPerPixel;
        view.frame = {{}, view.canvas};
        FileInfo info;
        info.highSpeedPrint = false;  // which leaves out effects
        sheet_->form->show(view, {}, info);
        if (putObject(form, object) >= 0) {
            blyDrawAllObj(form);
            blyObjectsDelete(form, 0);
        }
    }
    return surface.image().copy();
}

QPixmap SamplePainter::icon(const ObjectRecord& record, QSize size) {
    return QPixmap::fromImage(object(record, size));
}

}  // namespace designer
