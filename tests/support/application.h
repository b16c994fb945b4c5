// A program with windows, for as long as a test runs.
#pragma once

#include <QApplication>

namespace ox::test {

class Application {
  public:
    Application() = default;
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

  private:
    int count_ = 1;
    char name_[5] = "test";
    char* arguments_[2] = {name_, nullptr};
    QApplication application_{count_, arguments_};
};

}  // namespace ox::test
