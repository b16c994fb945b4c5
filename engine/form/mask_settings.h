// How a job shows values through the masks of their fields.
#pragma once

#include <string>
#include <vector>

namespace ox {

struct MaskSettings {
    bool cutOverflow = false;  // texts that are too long are cut instead of left out
    char overflowChar = 0;     // fills the width of a number that is too long; 0 leaves it out
    std::vector<std::string> eras{};  // of the caller's own, see era.h; at most three
};

}  // namespace ox
