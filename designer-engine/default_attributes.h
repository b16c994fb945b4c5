// The extended drawing attributes of a new object. Nothing of them shows until an effect, a frame
// or a gradient fill is switched on.
#pragma once

#include "engine/form/records.h"

namespace ox {

enum class AttributeForm { kShape, kText };

constexpr ExtendedDrawAttributes objDefaultAttributes(AttributeForm form) {
    ExtendedDrawAttributes attributes{};
    attributes.gradColors = 1;
    attributes.gradShade = 100;
    attributes.gradVariant = 1;
    attributes.texHue = 50;
    attributes.texLightness = 50;
    attributes.texSaturation = 50;
    attributes.transformDegree = 50;
    attributes.frameDepth = 25;
    attributes.frameSize = form == AttributeForm::kShape ? 500 : 50;
    attributes.frameFlat = form == AttributeForm::kShape ? 250 : 0;
    attributes.gradColor2 = 0xFFFFFF;
    attributes.shadowType = 1;
    attributes.shadowSize = 100;
    attributes.shadowSlant = 45;
    attributes.shadowTransparency = 50;
    attributes.shadowDx = 100;
    attributes.shadowDy = 100;
    attributes.shadowSoftEdge = 200;
    attributes.extrudeColors = 2;
    attributes.extrudeDx = 200;
    attributes.extrudeDy = 200;
    attributes.extrudeColor2 = 0xFFFFFF;
    attributes.softEdgeSize = 300;
    return attributes;
}

}  // namespace ox
