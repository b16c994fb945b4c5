/* What the objects of a form can have beside pen and fill, as calls take it and form files keep it.
 */
#ifndef OXLOOK_H
#define OXLOOK_H

#include <stdint.h>

/* Gradient, texture, bevelled frame, shadow and extrusion. Lengths are in 0.01 mm. */
typedef struct ExtendedDrawAttributes {
    uint8_t gradColors; /* 1 or 2 */
    uint8_t gradShade;  /* of one colour: 0 dark to 100 light */
    /* 1 as told above, 2 the reverse, 3 from both sides, 4 from between; of 105 the upper left and
     * right, the lower left and right corner */
    uint8_t gradVariant;
    uint8_t shadowOn;
    uint8_t effectOn;
    uint8_t texHue, texLightness, texSaturation; /* 50 is unchanged */
    /* Of a text of one line, whose letters are spread over its frame. Those that stand on the
     * bottom line: 1 grow and 4 shrink to the right, 7 are low and 10 high in the middle, 13 and 16
     * the same in a curve; one more hangs them from the top line, two more centres them. Turned
     * letters: 19 on a rising and 20 on a falling line, 23 over and 24 under an arc; 21, 22, 25, 26
     * upright. */
    uint8_t textTransform;   /* 0 none */
    uint8_t transformDegree; /* 0 to 100 */
    uint8_t frameDepth;      /* 0 to 50 */
    uint8_t frameStyle;      /* 0 none, 1 raised, 2 sunken, 3 raised around sunken, 4 the reverse */
    int16_t frameSize;
    int16_t frameFlat;
    uint32_t gradColor1, gradColor2;
    /* Outer ones lie 1 up and left, 2 up and right, 3 down and left, 4 down and right; 5 and 6 lean
     * to the left and right. Inner ones are moved 7 down and right, 8 down and left, 9 up and
     * right, 10 up and left. */
    uint8_t shadowType;
    uint8_t shadowSize; /* percent */
    uint8_t shadowSlant;
    uint8_t shadowTransparency;
    uint32_t shadowColor;
    int16_t shadowDx, shadowDy;
    int16_t shadowSoftEdge;
    uint8_t effectKind; /* 21 to 24 extrusion, 25 soft edge */
    uint8_t extrudeColors;
    int16_t extrudeDx, extrudeDy;
    uint32_t extrudeColor1, extrudeColor2;
    int16_t softEdgeSize;
    int16_t reserved;
} ExtendedDrawAttributes;

#endif
