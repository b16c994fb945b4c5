// A setting of the context that an object changes while it is drawn.
#pragma once

#include <utility>

namespace ox {

template <class T>
class Restored {
  public:
    Restored(T& value, T during) : value_(value), before_(std::exchange(value, during)) {}
    ~Restored() { value_ = before_; }
    Restored(const Restored&) = delete;
    Restored& operator=(const Restored&) = delete;

  private:
    T& value_;
    T before_;
};

}  // namespace ox
