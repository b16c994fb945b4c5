// Texts on their way between Java and the calls of the library.
#pragma once

#include <jni.h>

#include <cstdint>
#include <string>
#include <string_view>

namespace ox {

// kMarked: for what may hold any character, see platform/codepage.h.
enum class TextForm { k932, kMarked, kUtf8 };

// How the job reads and writes texts; code page 932 for a handle that is no job.
TextForm textFormOf(std::int32_t handle);
// The same for values, which lose no character.
TextForm valueFormOf(std::int32_t handle);

// Between the cells of a grid's row. In a text that is given it below, a zero character ends its
// cell and not the row.
char cellSeparatorOf(std::int32_t handle);

// A Java string as an argument; null stays null.
class JavaText {
  public:
    JavaText(JNIEnv*, jstring, TextForm, char cellSeparator = '\0');
    operator const char*() const { return isNull_ ? nullptr : text_.c_str(); }

  protected:
    bool isNull_;
    std::string text_;
};

// Cut at a zero character, as the library would read it, it names another file or opens with a part
// of a password. A program may have checked the whole, so that it is refused.
class JavaName : public JavaText {
  public:
    struct HasZero {};
    JavaName(JNIEnv*, jstring, TextForm);  // throws HasZero
};

class JavaWideText {
  public:
    JavaWideText(JNIEnv*, jstring, char cellSeparator = '\0');
    operator const char16_t*() const { return isNull_ ? nullptr : text_.c_str(); }

  private:
    bool isNull_;
    std::u16string text_;
};

// "code:text"
jstring javaResult(JNIEnv*, std::int32_t code, std::string_view text, TextForm);

}  // namespace ox
