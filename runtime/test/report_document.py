#!/usr/bin/env python3
"""Reads and writes report documents from their published layout, without the engine.

    report_document.py read FILE   a line for each segment: the kinds of its calls
    report_document.py write FILE  a document of one page: a box, a text, a picture and a character
"""
import struct
import sys
import zlib

KEY = b"dDSEbuTaQ1MZRP"
TABLE = [13, 120, -18, -38, 109, -52, 54, -74, -71, -59, 67, -85, 104, 66, 111, 33, -39, -116, -39,
         93, 108, -119, -41, 57, -103, -59, -78, -67, -120, 11, -27, 42, -84, 33, -115, 82, 123, 88,
         29, 5, -45, -116, 93, -110, 4, -11, 102, -110, 122, 54]

# Kind: size of the block, offsets of its text lengths, bytes for each unit of text.
CALLS = {
    1: (4, (0, 2), 1), 2: (6, (0, 4), 1), 3: (4, (0, 2), 1), 4: (4, (0, 2), 1), 5: (4, (0, 2), 1),
    6: (8, (), 1), 7: (4, (2,), 1), 10: (12, (0,), 1), 11: (0, (), 1), 13: (0, (), 1),
    14: (16, (4,), 1), 15: (8, (4, 6), 1), 17: (2, (0,), 1), 18: (0, (), 1), 19: (0, (), 1),
    20: (0, (), 1), 21: (2, (), 1), 22: (16, (), 1), 23: (24, (), 1), 24: (16, (), 1),
    25: (36, (), 1), 26: (6, (4,), 1), 27: (24, (22,), 1), 28: (32, (30,), 1),
    29: (32, (20, 22, 24, 26, 28), 1), 30: (24, (12, 22), 1), 31: (8, (0,), 1), 41: (4, (2,), 2),
    42: (32, (30,), 2), 43: (4, (0, 2), 2), 44: (6, (0, 4), 2), 45: (2, (0,), 1), 46: (4, (), 1),
    47: (4, (0, 2), 1), 48: (24, (22,), 1), 50: (16, (4,), 1),
}


def scramble(data, sign):
    return bytes((byte + sign * TABLE[(i + KEY[i % len(KEY)]) % 50]) & 255
                 for i, byte in enumerate(data))


def read(path):
    data = open(path, "rb").read()
    kind, length = struct.unpack_from("<ii", data)
    image = zlib.decompress(scramble(data[8:], -1))
    assert len(image) == length, "plain length"
    assert struct.unpack_from("<i", image)[0] == kind - 1, "kind"
    chars = kind // 1000 % 10 == 2
    form_names, picture_names, forms, _, form_bytes, pictures, _, picture_bytes, segments, _, \
        call_bytes = struct.unpack_from("<iihhihhihhi", image, 16)
    char_count = struct.unpack_from("<h", image, 214)[0] if chars else 0
    index = (224 if chars else 216) + 16 * (forms + pictures)
    calls = index + 32 * segments + 68 * char_count + form_names + picture_names + form_bytes + \
        picture_bytes
    assert calls + call_bytes == len(image), "image length"
    for segment in range(segments):
        offset, size = struct.unpack_from("<ii", image, index + 32 * segment)
        at, end, kinds = calls + offset, calls + offset + size, []
        while at < end:
            number, = struct.unpack_from("<H", image, at)
            block, lengths, unit = CALLS[number]
            texts = sum(struct.unpack_from("<H", image, at + 2 + place)[0] for place in lengths)
            at += 2 + block + texts * unit
            kinds.append(number)
        assert at == end, "segment %d ends within a call" % segment
        print(*kinds)


def bitmap(side, blue, green, red):
    rows = (bytes((blue, green, red)) * side + b"\0" * (-side * 3 % 4)) * side
    return struct.pack("<2sihhi", b"BM", 54 + len(rows), 0, 0, 54) + \
        struct.pack("<iiihhiiiiii", 40, side, side, 1, 24, 0, len(rows), 0, 0, 0, 0) + rows


def text_call(x, y, text):
    return struct.pack("<H4i8H", 42, x, y, x + 9000, y + 2000, 0, 0, 0, 0, 0, 0, 0, len(text)) + \
        text.encode("utf-16-le")


def write(path):
    face = "ＭＳ 明朝".encode("cp932")
    colour = 0x0000FF  # red
    pictures = {b"blue": bitmap(8, 255, 0, 0), b"::G1.BMP": bitmap(288, 0, 0, 255)}
    # Its ink begins 2 mm right of and below the place where it is written.
    char = struct.pack("<hh34shhhBBBBBBHihhhhi", 0, -1, face, 240, 100, 0, 0, 0, 1, 0, 0, 0, 0xE123,
                       colour, -200, -200, 288, 288, len(pictures[b"::G1.BMP"]))
    page = b"".join([
        struct.pack("<Hhhi", 6, 7, 0, colour), struct.pack("<Hhhi", 6, 3, 0, 1),
        struct.pack("<H6h", 10, len(face), 240, 0, 0, 100, 0) + face,
        struct.pack("<H5ihh", 23, 1000, 1000, 3000, 3000, 0, 0, 0),
        struct.pack("<H5ihH", 27, 5000, 1000, 7000, 3000, 0, 2, 4) + b"blue",
        text_call(1000, 5000, "\ue123"),
        struct.pack("<H", 8),  # no call has this number
        struct.pack("<H", 18)])
    segments = [struct.pack("<HHH", 11, 17, 3) + b"doc", page, struct.pack("<HH", 19, 13)]

    table, names, content = b"", b"", b""
    for name, data in pictures.items():
        table += struct.pack("<4i", len(content), len(data), len(names), len(name))
        names, content = names + name, content + data
    index, offset = b"", 0
    for segment in segments:
        index += struct.pack("<5i6h", offset, len(segment), 21000, 29700, 0, 0, 0, 0, 0, 0, 0)
        offset += len(segment)
    header = struct.pack("<6ihhihhihhi", 32237, 0, 21000, 29700, 0, len(names), 0, 0, 0,
                         len(pictures), 0, len(content), len(segments), 0, offset)
    header += b"\0" * 166 + struct.pack("<hii", 1, len(char), 1440)
    image = header + table + index + char + names + content + b"".join(segments)
    with open(path, "wb") as file:
        file.write(struct.pack("<ii", 32238, len(image)) + scramble(zlib.compress(image), 1))


{"read": read, "write": write}[sys.argv[1]](sys.argv[2])
