/*
 * Keeps the last opened paths in numbered settings, the newest under 0.
 */
#include "designer/document/recent_files.h"

namespace designer {

QStringList RecentFiles::list() const {
    QStringList paths;
    for (int i = 0; i < kCount; ++i)
        if (const QString path = settings_.get(key_, QString::number(i)); !path.isEmpty())
            paths += path;
    return paths;
}

void RecentFiles::add(const QString& path) {
    QStringList paths = list();
    paths.removeAll(path);
    paths.prepend(path);
    // Past the end value(i) is empty, which clears that slot; a seventh path is not written.
    for (int i = 0; i < kCount; ++i) settings_.set(key_, QString::number(i), paths.value(i));
    settings_.save();  // the program may end without being left
}

}  // namespace designer
