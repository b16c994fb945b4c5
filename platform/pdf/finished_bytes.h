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
    // Whole objects are added here, at once: the next call may move what is there. `room`: what is
    // sure to come.
    std::string& end(std::size_t room = 0);
    // These stay where they are, which `owner` sees to.
    void add(std::string_view bytes, std::shared_ptr<const void> owner);
    std::uint64_t size() const;
    // In pieces, until the sink says false. False also when the file cannot be read.
    bool read(const std::function<bool(std::string_view)>& sink) const;

  private:
    struct Block {
        std::string own;
        std::string_view shared{};
        std::shared_ptr<const void> owner = nullptr;

        std::string_view bytes() const { return owner ? shared : own; }
    };

    void endBlock();
    void moveToFile();

    static constexpr std::size_t kBlock = std::size_t{1} << 16;
    static constexpr std::size_t kMostInMemory = std::size_t{8} << 20;

    std::vector<Block> blocks_;  // which follow the file
    std::uint64_t full_ = 0;     // bytes in all of them but the last
    std::uint64_t mostInMemory_ = kMostInMemory;
    mutable File file_;
    std::uint64_t inFile_ = 0;
};

}  // namespace platform::inline oxlayer
