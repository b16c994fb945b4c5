#!/usr/bin/env python3
"""Writes platform/codepage_932.cpp: the two-byte characters of code page 932, one row per lead byte."""
import pathlib

TRAILS = [t for t in range(0x40, 0xFD) if t != 0x7F]
USER_DEFINED = range(0xF0, 0xFA)  # computed, not stored


def decode(lead, trail):
    try:
        return bytes([lead, trail]).decode("cp932")
    except UnicodeDecodeError:
        return "\uFFFD"


rows = []
for lead in [*range(0x81, 0xA0), *range(0xE0, 0xFD)]:
    if lead in USER_DEFINED:
        continue
    text = "".join(decode(lead, trail) for trail in TRAILS)
    if text.strip("\uFFFD"):
        assert len(text) == len(TRAILS) and all(ord(c) < 0x10000 for c in text)
        rows.append(f'    {{0x{lead:02X},\n     u"{text}"}},\n')

target = pathlib.Path(__file__).resolve().parent.parent / "platform" / "codepage_932.cpp"
target.write_text(
    "// Written by scripts/make_codepage_932.py; not to be edited.\n"
    '#include "platform/codepage_932.h"\n\n'
    "namespace platform {\n\n"
    "// clang-format off\n"
    f"const Row932 kRows932[{len(rows)}] = {{\n" + "".join(rows) + "};\n"
    "// clang-format on\n"
    f"const std::size_t kRowCount932 = {len(rows)};\n\n"
    "}  // namespace platform\n",
    encoding="utf-8",
)
