// Keys that stand for contents, so that what came before is known again.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <string>
#include <type_traits>

namespace platform::inline oxlayer {

// So long that no two contents share one by chance: the wrong picture would be shown.
struct ContentKey {
    std::uint64_t high = 0;
    std::uint64_t low = 0;

    auto operator<=>(const ContentKey&) const = default;
    explicit operator bool() const { return high != 0 || low != 0; }  // that of something
};

ContentKey contentKey(const void* bytes, std::size_t size);

// Gathers values for one key.
class ContentHash {
  public:
    template <class... Values>
    ContentHash& add(const Values&... values) {
        static_assert(((std::has_unique_object_representations_v<Values> ||
                        std::is_floating_point_v<Values>)&&...));
        (bytes_.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
        return *this;
    }
    ContentHash& addText(const std::string& text) {
        bytes_ += text;
        return add(text.size());
    }
    // Long ones are not copied.
    ContentHash& addBytes(const void* bytes, std::size_t size) {
        return add(contentKey(bytes, size), size);
    }
    ContentKey key() const { return contentKey(bytes_.data(), bytes_.size()); }

  private:
    std::string bytes_;
};

}  // namespace platform::inline oxlayer
