// The records of a text file, a line for each from the first on, with their values between commas
// or TABs. Values can be changed one by one: all else stays as it is, byte by byte.
#pragma once

#include <QStringList>
#include <optional>
#include <string>
#include <vector>

#include "designer/reports/text_lines.h"

namespace designer {

class TextTable {
  public:
    // values: that a record has at least.
    explicit TextTable(int values) : wanted_(values) {}

    // False: it cannot be read.
    bool open(const QString& path);
    // As much as the first line says; a null character when it does not. Commas beside a TAB are
    // part of the values: so the designer itself writes them.
    QChar separator() const;
    void setSeparator(QChar separator) { separator_ = separator.toLatin1(); }

    // Goes on to the next record; false: there are no more.
    bool next();
    int count() const { return static_cast<int>(records_.size()); }
    QStringList values() const { return valuesOf(records_.back()); }  // of the last record

    // Records count from 0, all have been read.
    void change(int record, int value, const QString& text);
    void remove(int record) { isRemoved_[static_cast<std::size_t>(record)] = true; }
    void add(const QStringList& values);
    // What is written has this one.
    void setNewSeparator(QChar separator) { newSeparator_ = separator.toLatin1(); }
    TextWrite write(const QString& path);

  private:
    struct Value {
        std::size_t begin = 0, end = 0;
        bool isQuoted = false;
    };
    struct Record {
        std::size_t begin = 0, end = 0;  // with the end of its line
        std::vector<Value> values;
    };
    struct Change {
        int record = 0, value = 0;
        QString text;
    };

    std::string_view bytes() const { return text_.bytes(); }
    QString textOf(const Value& value) const;
    QStringList valuesOf(const Record& record) const;
    bool endsValue(std::size_t place) const;
    std::optional<std::size_t> closingQuote(std::size_t begin) const;
    Record recordAt(std::size_t begin, bool loneQuotes) const;
    bool isDoubtful(const Record& record) const;
    std::string written(QString value) const;  // as it stands between others
    std::string withChanges(const Record& record, std::vector<Change>::const_iterator change,
                            std::vector<Change>::const_iterator end) const;

    const int wanted_;
    FileText text_;
    char lineEnd_ = '\r';
    char separator_ = '\t';
    char newSeparator_ = '\0';  // null: the same
    std::vector<Record> records_;
    std::vector<bool> isRemoved_;
    std::vector<Change> changes_;
    std::vector<QStringList> added_;
};

}  // namespace designer
