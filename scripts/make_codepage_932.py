#!/usr/bin/env python3
"""Writes platform/codepage_932.h: the two-byte characters of code page 932, one row per lead byte."""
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

target = pathlib.Path(__file__).resolve().parent.parent / "platform" / "codepage_932.h"
target.write_text(
    """// The stored part of code page 932: for each lead byte in use its 188 characters, trail bytes
// 40..7E and 80..FC; U+FFFD where there is none. The user-defined rows F0..F9 are computed.
// Written by scripts/make_codepage_932.py; not to be edited.
#pragma once

#include <cstddef>
#include <cstdint>

namespace platform::inline oxlayer {

constexpr std::size_t kTrailCount932 = 188;

struct Row932 {
    std::uint8_t lead;
    char16_t characters[kTrailCount932 + 1];
};

// clang-format off
"""
    "constexpr Row932 kRows932[] = {\n" + "".join(rows) + "};\n"
    "// clang-format on\n\n"
    "}  // namespace platform::inline oxlayer\n",
    encoding="utf-8",
)
