// Finds the records of a file again after somebody else may have added, removed and changed some.
#pragma once

#include <QStringList>
#include <vector>

namespace designer {

// For each of the records before, the number of the same one now; -1: there is none. Empty ones are
// room between the others.
std::vector<int> matchRecords(const std::vector<QStringList>& before,
                              const std::vector<QStringList>& now);

bool isBlank(const QStringList& values);

}  // namespace designer
