// The files that the user opened last.
#pragma once

#include <QStringList>

#include "designer/document/settings.h"

namespace designer {

class RecentFiles {
  public:
    // Forms: keys::kGlbLastFiles. Parts: keys::kGlbLastParts.
    RecentFiles(Settings& settings, const TextKey& key) : settings_(settings), key_(key) {}

    static constexpr int kCount = 6;
    QStringList list() const;  // newest first, without gaps
    void add(const QString& path);

  private:
    Settings& settings_;
    const TextKey& key_;
};

}  // namespace designer
