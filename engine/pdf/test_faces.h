// A font layer for tests: a few installed font files under their names, read as they are.
#pragma once

#include <fstream>
#include <iterator>

#include "engine/pdf/face_reader.h"
#include "engine/pdf/ttf_face.h"

namespace ox {

// Looks the face up by its exact name, splits the font file into its tables and derives the
// vertical measures from them as percentages of the cell height. The device context and the choice
// of tables are ignored. A name that is not in the list gives a default result.
inline InstalledFace readFaceFile(platform::HDC, const std::string& face, FaceTables) {
    const std::map<std::string, std::string> kFiles{
        {"IPAGothic", "/usr/share/fonts/opentype/ipafont-gothic/ipag.ttf"},
        {"IPAMincho", "/usr/share/fonts/opentype/ipafont-mincho/ipam.ttf"},
        {"DejaVu Sans", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"},
        {"MS \x83\x53\x83\x56\x83\x62\x83\x4E",
         "/usr/share/fonts/opentype/ipafont-gothic/ipag.ttf"},
    };
    InstalledFace result;
    const auto found = kFiles.find(face);
    if (found == kFiles.end()) return result;

    std::ifstream file(found->second, std::ios::binary);
    const std::vector<std::uint8_t> bytes((std::istreambuf_iterator<char>(file)), {});
    const BigEndian font{bytes};
    // The table count stands at byte 4; records of 16 bytes follow from byte 12, with tag, offset
    // and length at 0, 8 and 12.
    for (std::size_t i = 0; i < font.u16(4); ++i) {
        const BigEndian entry = font.from(12 + i * 16);
        const auto start = bytes.begin() + entry.u32(8);
        result.tables[entry.u32(0)] = {start, start + entry.u32(12)};
    }
    const BigEndian os2{result.tables.at(fontTag("OS/2"))};
    const BigEndian head{result.tables.at(fontTag("head"))};
    const int cell = os2.u16(74) + os2.u16(76);
    result.name = face;
    result.scalable = true;
    // Half a cell is added to round. Ascent 900 and descent 300 make a cell of 1200, so 75 and 25;
    // with 1000 units per em the leading is 100 - 83 = 17.
    result.ascent = (os2.u16(74) * 100 + cell / 2) / cell;
    result.descent = 100 - result.ascent;
    result.internalLeading = 100 - head.u16(18) * 100 / cell;
    return result;
}

}  // namespace ox
