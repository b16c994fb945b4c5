// Text files that users exchange with other programs: data of reports and the file of definitions.
// New ones are in code page 932, or in UTF-8 where that cannot hold a character. When one is
// read, its mark tells the encoding, without one looksLikeUtf8(); UTF-16 is read too.
#pragma once

#include <QByteArray>
#include <QStringList>
#include <string>
#include <string_view>

namespace designer {

enum class TextWrite { kDone, kNoWorkFile, kFailed, kDiskFull };
inline const QString kNoSpace = QStringLiteral("ディスクの空きが足りません。");

// The content of such a file. Separators, quotes and ends of lines are no part of other characters.
class FileText {
  public:
    bool read(const QString& path);  // false: it cannot be read

    const std::string& bytes() const { return bytes_; }
    void setBytes(std::string bytes) { bytes_ = std::move(bytes); }
    QString decoded(std::string_view bytes) const;
    QByteArray encoded(const QString& text) const;
    // Takes another encoding if the text needs it: all places change then.
    void makeRoomFor(const QString& text);

    // Replaces the file whole, or leaves it as it was.
    TextWrite write(const QString& path) const;

  private:
    enum class Encoding { kCodePage, kUtf8, kUtf16, kUtf16Swapped };

    std::string bytes_;  // of UTF-16: in UTF-8
    Encoding encoding_ = Encoding::kCodePage;
    bool isMarked_ = false;
};

// CR and CR LF end a line; LF does in a file without any CR.
char lineEndOf(std::string_view bytes);
// The next line, without its end. lineEnd: see above.
std::string_view takeLine(std::string_view& rest, char lineEnd);

class TextLines {
  public:
    bool open(const QString& path);  // false: it cannot be read
    bool next(QString& line);        // false: there are no more

  private:
    FileText text_;
    std::string_view rest_;
    char lineEnd_ = '\r';
};

// Replaces the file whole, or leaves it as it was. Lines end with CR LF.
TextWrite writeTextLines(const QString& path, const QStringList& lines);

}  // namespace designer
