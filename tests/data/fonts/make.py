#!/usr/bin/python3
"""Makes the fonts of this folder, with outlines of both kinds: python3-fonttools is enough.

Their one letter, A, is a bar that is wider in heavier weights. The file as it stands is the thinnest.
"""
import pathlib

from fontTools import varLib
from fontTools.designspaceLib import DesignSpaceDocument
from fontTools.fontBuilder import FontBuilder
from fontTools.pens.t2CharStringPen import T2CharStringPen
from fontTools.pens.ttGlyphPen import TTGlyphPen

GLYPHS = [".notdef", "space", "A"]


def master(family, is_true_type, bar):
    """One weight as a font of its own."""
    widths = {glyph: bar + 200 for glyph in GLYPHS}
    shapes = {}
    for glyph in GLYPHS:
        pen = TTGlyphPen(None) if is_true_type else T2CharStringPen(widths[glyph], None)
        if glyph == "A":
            corners = [(100, 0), (100, 700), (100 + bar, 700), (100 + bar, 0)]
            pen.moveTo(corners[0])
            for corner in corners[1:]:
                pen.lineTo(corner)
            pen.closePath()
        shapes[glyph] = pen.glyph() if is_true_type else pen.getCharString()
    font = FontBuilder(1000, isTTF=is_true_type)
    font.setupGlyphOrder(GLYPHS)
    font.setupCharacterMap({0x20: "space", 0x41: "A"})
    if is_true_type:
        font.setupGlyf(shapes)
    else:
        font.setupCFF(family, {}, shapes, {})
    font.setupHorizontalMetrics({glyph: (widths[glyph], 100) for glyph in GLYPHS})
    font.setupHorizontalHeader(ascent=800, descent=-200)
    font.setupNameTable({"familyName": family, "styleName": "Thin", "psName": family + "-Thin"})
    font.setupOS2(sTypoAscender=800, sTypoDescender=-200, usWinAscent=800, usWinDescent=200)
    font.setupPost()
    return font.font


def variable(family, is_true_type):
    design = DesignSpaceDocument()
    design.addAxisDescriptor(tag="wght", name="Weight", minimum=100, default=100, maximum=700)
    for weight, bar in ((100, 20), (700, 620)):
        design.addSourceDescriptor(font=master(family, is_true_type, bar), name=str(weight),
                                   location={"Weight": weight})
    for style, weight in (("Regular", 400), ("Bold", 700)):
        design.addInstanceDescriptor(styleName=style, location={"Weight": weight})
    return varLib.build(design)[0]


folder = pathlib.Path(__file__).parent
variable("BarsTrueType", True).save(folder / "bars.ttf")
variable("BarsCff2", False).save(folder / "bars.otf")
