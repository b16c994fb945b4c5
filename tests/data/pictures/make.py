#!/usr/bin/env python3
"""Makes the picture files of this folder with ImageMagick and the tools of libtiff and libjpeg.

All are 23 x 17 pixels. The first part of a name says what a file shows:
  colours  cell (x / 3 + y / 4) % 8 as red, green, blue bits
  greys    cell % 4 from black to white
  cells    black where cell is even, else white
"""
import pathlib
import struct
import subprocess

WIDTH, HEIGHT = 23, 17
here = pathlib.Path(__file__).resolve().parent


def cell(x, y):
    return x // 3 + y // 4


def pixels(colour):
    return bytes(v for y in range(HEIGHT) for x in range(WIDTH) for v in colour(cell(x, y)))


def run(*command):
    subprocess.run([str(c) for c in command], check=True, cwd=here)


sources = {
    "colours": lambda c: [255 * (c >> bit & 1) for bit in (2, 1, 0)],
    "greys": lambda c: [c % 4 * 85] * 3,
    "cells": lambda c: [c % 2 * 255] * 3,
}
for name, colour in sources.items():
    (here / f"{name}.ppm").write_bytes(b"P6 %d %d 255\n" % (WIDTH, HEIGHT) + pixels(colour))


def make(source, variant, *options, form=None):
    target = f"{source}-{variant}"
    run("convert", f"{source}.ppm", "-strip", *options, f"{form}:{target}" if form else target)


make("colours", "24.bmp", form="BMP3")
make("colours", "long-header.bmp", form="BMP")
make("colours", "alpha.bmp", "-alpha", "on", form="BMP")
make("colours", "16.bmp", "-define", "bmp:subtype=RGB565")
make("colours", "4.bmp", "-type", "Palette", form="BMP3")
make("colours", "os2.bmp", "-type", "Palette", form="BMP2")
make("colours", "runs.bmp", "-type", "Palette", "-compress", "RLE", form="BMP3")
make("cells", "1.bmp", "-type", "Bilevel", form="BMP3")

plain = bytearray((here / "colours-24.bmp").read_bytes())
start = struct.unpack_from("<I", plain, 10)[0]
stride = (WIDTH * 3 + 3) // 4 * 4
rows = [plain[start + y * stride : start + (y + 1) * stride] for y in range(HEIGHT)]
struct.pack_into("<i", plain, 22, -HEIGHT)
(here / "colours-top-down.bmp").write_bytes(plain[:start] + b"".join(reversed(rows)))

for depth in (8, 16):
    make("colours", f"{depth}.png", "-define", "png:color-type=2", "-define", f"png:bit-depth={depth}")
make("colours", "palette.png", "-type", "Palette", "-define", "png:color-type=3")
make("colours", "interlaced.png", "-interlace", "PNG", "-define", "png:color-type=2")
make("colours", "alpha.png", "-alpha", "on", "-define", "png:color-type=6")
for depth in (2, 8, 16):
    make("greys", f"{depth}.png", "-colorspace", "Gray", "-define", "png:color-type=0",
         "-define", f"png:bit-depth={depth}")
make("cells", "1.png", "-type", "Bilevel", "-define", "png:bit-depth=1")
# The black cells are transparent, over a green that the file names.
make("cells", "transparent.png", "-transparent", "black", "-background", "lime", "-type", "PaletteMatte",
     form="PNG8")

make("colours", "baseline.jpg", "-quality", "100", "-sampling-factor", "1x1")
make("colours", "progressive.jpg", "-quality", "100", "-sampling-factor", "1x1", "-interlace", "JPEG")
make("greys", "grey.jpg", "-quality", "100", "-colorspace", "Gray")
make("colours", "cmyk.jpg", "-colorspace", "CMYK")

for compression in ("None", "LZW", "Zip", "RLE"):
    make("colours", f"{compression.lower()}.tif", "-type", "TrueColor", "-compress", compression)
run("tiffcp", "-p", "separate", "colours-none.tif", "colours-planes.tif")
run("tiffcp", "-t", "-w", "16", "-l", "16", "colours-none.tif", "colours-tiles.tif")
run("tiffcp", "-r", "5", "colours-none.tif", "colours-strips.tif")
make("colours", "palette.tif", "-type", "Palette", "-compress", "LZW")
make("colours", "alpha.tif", "-alpha", "on", "-type", "TrueColorMatte", "-compress", "LZW")
make("colours", "48.tif", "-type", "TrueColor", "-depth", "16")
for depth in (4, 8, 16):
    make("greys", f"{depth}.tif", "-colorspace", "Gray", "-depth", depth, "-compress", "LZW")
# The values are written as they are, whatever they are to mean.
make("greys", "white-is-zero.tif", "-negate", "-colorspace", "Gray", "-define", "quantum:polarity=min-is-white")
for compression in ("Group4", "Fax"):
    make("cells", f"{compression.lower()}.tif", "-type", "Bilevel", "-compress", compression)
run("tiffcp", "cells-group4.tif", "colours-none.tif", "cells-two-pages.tif")

# Stored as a camera or scanner held them, with the number that says how to turn them upright.
held = {2: ["-flop"], 3: ["-rotate", "180"], 4: ["-flip"], 5: ["-transpose"], 6: ["-rotate", "270"],
        7: ["-transverse"], 8: ["-rotate", "90"]}
for number, turn in held.items():
    for source, kind in (("colours", "TrueColor"), ("greys", "Grayscale"), ("cells", "Bilevel")):
        make(source, f"held-{number}.tif", *turn, "-type", kind)
        run("tiffset", "-s", "274", number, f"{source}-held-{number}.tif")
    make("colours", f"held-{number}.jpg", *turn, "-quality", "100", "-sampling-factor", "1x1")
    photo = here / f"colours-held-{number}.jpg"
    order = ">" if number % 2 else "<"
    exif = b"Exif\0\0" + struct.pack(order + "2sHIHHHIHHI", b"MM" if number % 2 else b"II", 42, 8, 1,
                                      274, 3, 1, number, 0, 0)
    stored = photo.read_bytes()
    photo.write_bytes(stored[:2] + b"\xff\xe1" + struct.pack(">H", len(exif) + 2) + exif + stored[2:])

for name in sources:
    (here / f"{name}.ppm").unlink()
