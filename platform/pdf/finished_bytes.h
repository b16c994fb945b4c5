// What is finished of a document. Long ones wait in a file without a name, so that their length
// costs no memory.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files.h"

namespace platform::inline oxlayer {

class FinishedBytes {
  public:
    void clear();
    // Whole objects are added here, at once: the next call may move what is there.
    std::string& end();
    // These stay where they are, which `owner` sees to.
    void add(std::string_view bytes, std::shared_ptr<const void> owner);
    std::uint64_t size() const { return inFile_ + own_.size() + sharedSize_; }
    // In pieces, until the sink says false. False also when the file cannot be read.
    bool read(const std::function<bool(std::string_view)>& sink) const;

  private:
    struct Shared {
        std::size_t place;  // in own_
        std::string_view bytes;
        std::shared_ptr<const void> owner;
    };

    bool readMemory(const std::function<bool(std::string_view)>& sink) const;
    void moveToFile();

    static constexpr std::size_t kMostInMemory = std::size_t{8} << 20;

    // What follows the file.
    std::string own_;
    std::vector<Shared> shared_;
    std::uint64_t sharedSize_ = 0;
    std::uint64_t mostInMemory_ = kMostInMemory;
    mutable File file_;
    std::uint64_t inFile_ = 0;
};

}  // namespace platform::inline oxlayer
