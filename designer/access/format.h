// What Format() of Access makes of a value: "#,##0.00", "yyyy/mm/dd", "ggge年m月d日", "@@@-@@@@"
// and the formats that have names.
#pragma once

#include "designer/access/value.h"

namespace designer {

// Throws for a format with signs that it does not know. firstDay, firstWeek: as for weekOfYear().
QString formatted(const AccessValue& value, const QString& format, int firstDay = 1,
                  int firstWeek = 1);
// With so many decimals, halves away from 0, and commas between thousands if wanted.
QString fixedNumber(double number, int decimals, bool grouped);

// 1 Sunday to 7 Saturday, from the day that begins the week.
int weekdayOf(const QDate& day, int firstDay = 1);
// Of the year. A week begins on firstDay; the first one holds January 1 (1), most of its days (2)
// or all of them (3).
int weekOfYear(const QDate& day, int firstDay = 1, int firstWeek = 1);

}  // namespace designer
