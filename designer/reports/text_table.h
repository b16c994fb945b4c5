// The records of a text file, a line for each from the first on, with their values between commas
// or TABs. Between commas a value may stand in quotes, with its own ones doubled, as spreadsheets
// write it; between TABs quotes are characters like others. A null character ends a value, whose
// field it fills up. Values can be changed one by one: all else stays as it is, byte by byte.
#pragma once

#include <QStringList>
#include <string>
#include <vector>

#include "designer/reports/text_lines.h"

namespace designer {

// As it stands in a file. Between commas, a value that has one or a quote needs quotes around it.
QString writtenValue(QString value, QChar separator);

class TextTable {
  public:
    // False: it cannot be read.
    bool open(const QString& path);
    // The one that the first line has; a null character when it has both or neither.
    QChar separator() const;
    void setSeparator(QChar separator) { separator_ = separator.toLatin1(); }

    int count() const { return static_cast<int>(lines_.size()); }
    // isOpen is set when the line does not close a quote in front of a value.
    QStringList values(int line, bool* isOpen = nullptr) const;
    // LF alone has ended lines among those that end with CR: they are one now. width: values that a
    // record should have, for files where each line has an LF.
    bool hasJoinedLines(std::size_t width) const;

    struct Change {
        int line = 0;  // behind the last one: it is new
        int value = 0;
        QString text;
    };
    // Values and lines count from 0. removed: lines in their order. width: values of new lines.
    TextWrite write(const QString& path, std::vector<Change> changes,
                    const std::vector<int>& removed, int width);

  private:
    struct Line {
        std::size_t begin = 0, end = 0;  // of its values
        std::size_t next = 0;
    };

    void findLines();
    std::string_view textOf(const Line& line) const;
    std::vector<std::string_view> valuesOf(const Line& line, bool* isOpen = nullptr) const;
    std::string_view lineEnd() const;

    FileText text_;
    char separator_ = '\t';
    std::vector<Line> lines_;
    std::size_t end_ = 0;  // of the last one; what is behind it fills up the file
};

}  // namespace designer
