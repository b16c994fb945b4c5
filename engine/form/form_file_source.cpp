/*
 * Reads succeed only when the full length arrives, and writes keep the known size up to date.
 */
#include "engine/form/form_file_source.h"

#include <algorithm>

namespace ox {

bool FormFileSource::readWithin(std::int64_t position, void* data, std::size_t length) {
    return file_.readAt(position, data, length) == length;
}

bool FormFileSource::write(std::int64_t position, std::span<const std::byte> bytes) {
    if (!file_.seek(position) || file_.write(bytes.data(), bytes.size()) != bytes.size())
        return false;
    // Ten bytes at 95 turn size 100 into 105; at 0 they leave it.
    size_ = std::max(size_, position + static_cast<std::int64_t>(bytes.size()));
    return true;
}

}  // namespace ox
