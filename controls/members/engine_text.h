// Texts between the control and the calls of the engine: file names travel in UTF-8, which holds
// every name, all others in code page 932.
#pragma once

#include <cstdint>
#include <string>

#include <QString>

#include "platform/codepage.h"

namespace ox::controls {

inline const char16_t* wide(const QString& text) {
    return reinterpret_cast<const char16_t*>(text.utf16());
}
inline std::string encoded(const QString& text) {
    return platform::cp932FromUtf16({wide(text), static_cast<std::size_t>(text.size())});
}
// For what may hold any character, see platform/codepage.h: barcodes and the words of a PDF.
inline std::string marked(const QString& text) {
    return platform::markedFromUtf16({wide(text), static_cast<std::size_t>(text.size())});
}
// With a zero character it means no file: cut there it would mean another one than the host
// checked.
inline std::string path(QString name) {
    return name.replace(QChar(), u'/').toStdString();
}
inline QString decoded(const std::string& text) {
    return QString::fromStdU16String(platform::utf16From932(text));
}

// How hosts take the text of an option back.
constexpr QLatin1StringView kNotSet("@$$@");

// ask(size, buffer) gives 0 when the text is in the buffer, the size that it needs, or an error.
// Lists may grow between two questions.
template <class Ask>
std::int32_t askText(QString& text, Ask ask) {
    std::string buffer(256, '\0');
    std::int32_t result = 0;
    while ((result = ask(static_cast<std::int32_t>(buffer.size()), buffer.data())) > 0)
        buffer.assign(static_cast<std::size_t>(result), '\0');
    if (result == 0) text = decoded(buffer.c_str());
    return result;
}

}  // namespace ox::controls
