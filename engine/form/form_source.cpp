/*
 * Checks each read against the size of the source in one place, then copies from memory; FormCopy
 * first loads another source whole.
 */
#include "engine/form/form_source.h"

#include <cstring>

namespace ox {

bool FormSource::read(std::int64_t position, void* data, std::size_t length) {
    // The length is compared with what is left, since position + length could overflow. Reading 0
    // bytes at the very end succeeds.
    if (position < 0 || position > size() || length > static_cast<std::uint64_t>(size() - position))
        return false;
    return length == 0 || readWithin(position, data, length);
}

bool FormMemorySource::readWithin(std::int64_t position, void* data, std::size_t length) {
    std::memcpy(data, bytes_.data() + position, length);
    return true;
}

std::unique_ptr<FormCopy> FormCopy::of(FormSource& source) {
    auto copy = std::make_unique<FormCopy>();
    copy->bytes_.resize(static_cast<std::size_t>(source.size()));
    if (!source.read(0, copy->bytes_.data(), copy->bytes_.size())) return nullptr;
    return copy;
}

bool FormCopy::readWithin(std::int64_t position, void* data, std::size_t length) {
    std::memcpy(data, bytes_.data() + position, length);
    return true;
}

}  // namespace ox
