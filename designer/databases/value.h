// A value as a database gives it, and as it goes back into a query.
#pragma once

#include <QString>

namespace designer {

struct DatabaseValue {
    // kReal has no exact decimals. kDate is also a time, or both.
    enum Type { kNull, kText, kNumber, kReal, kDate, kTruth };

    Type type = kNull;
    QString text{};  // as the database writes it

    // Numbers in general form, dates as 2026/01/05 9:05:00, nothing for Null.
    QString shown() const;

    bool operator==(const DatabaseValue&) const = default;
};

QString generalNumber(double value);  // up to 15 digits
// As many as it takes to read the same again: 0.1 of single precision is 0.1, not 0.10000000149.
QString exactNumber(double value);
QString exactNumber(float value);

}  // namespace designer
