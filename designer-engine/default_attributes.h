// The extended drawing attributes of a new object. Nothing of them shows until an effect, a frame
// or a gradient fill is switched on.
#pragma once

#include "engine/form/records.h"

namespace ox {

enum class AttributeForm { kShape, kText };

constexpr ExtendedDrawAttributes objDefaultAttributes(AttributeForm form) {
    ExtendedDrawAttributes attributes{};
    attributes.gradientMode = 1;
    attributes.gradientLightness = 100;
    attributes.gradientVariant = 1;
    attributes.textureHue = 50;
    attributes.textureLightness = 50;
    attributes.textureSaturation = 50;
    attributes.textTransformDegree = 50;
    attributes.frameDepth = 25;
    attributes.frameWidth = form == AttributeForm::kShape ? 500 : 50;
    attributes.frameFlatWidth = form == AttributeForm::kShape ? 250 : 0;
    attributes.gradientColor2 = 0xFFFFFF;
    attributes.shadowType = 1;
    attributes.shadowSize = 100;
    attributes.shadowAngle = 45;
    attributes.shadowTransparency = 50;
    attributes.shadowOffsetX = 100;
    attributes.shadowOffsetY = 100;
    attributes.shadowSoftEdge = 200;
    attributes.fadeColorMode = 2;
    attributes.fadeOffsetX = 200;
    attributes.fadeOffsetY = 200;
    attributes.fadeColor2 = 0xFFFFFF;
    attributes.softEdgeWidth = 300;
    return attributes;
}

}  // namespace ox
