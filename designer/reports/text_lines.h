// Text files that users exchange with other programs: data of reports and the file of definitions.
// They are in code page 932, or in UTF-8 where that cannot hold a character. UTF-16 is read too.
#pragma once

#include <QString>
#include <QStringList>
#include <cstdint>
#include <string_view>
#include <vector>

namespace designer {

// Reads line by line. CR and CR LF end a line; LF does in a file without any CR.
class TextLines {
  public:
    bool open(const QString& path);  // false: it cannot be read
    bool next(QString& line);        // false: there are no more

  private:
    std::vector<std::uint8_t> content_;
    std::string_view rest_;
    bool utf8_ = false;
    char lineEnd_ = '\r';
};

enum class TextWrite { kDone, kNoWorkFile, kFailed, kDiskFull };
inline const QString kNoSpace = QStringLiteral("ディスクの空きが足りません。");
// Replaces the file whole, or leaves it as it was. Lines end with CR LF.
TextWrite writeTextLines(const QString& path, const QStringList& lines);

}  // namespace designer
