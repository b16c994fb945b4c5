// Work files: where an open form keeps the pages that are not in memory. Each is locked by the
// process that uses it, so that those of a crashed one can be told from those in use.
#pragma once

#include <QString>
#include <optional>

namespace designer {

class WorkFile {
  public:
    // An empty file "name.000" to "name.999" in the folder, for the user alone. None when the
    // folder takes no more.
    static std::optional<WorkFile> create(const QString& folder, const QString& name);
    WorkFile(WorkFile&& other) noexcept;
    WorkFile& operator=(WorkFile&& other) noexcept;
    ~WorkFile();  // deletes it

    const QString& path() const { return path_; }

  private:
    WorkFile(QString path, int lock) : path_(std::move(path)), lock_(lock) {}

    QString path_;
    int lock_ = -1;
};

// Whether there is a folder that takes them. What its permissions tell is not true everywhere.
bool takesWorkFiles(const QString& folder, const QString& name);

// Deletes the work files of this name that nobody uses.
void deleteAbandonedWorkFiles(const QString& folder, const QString& name);

}  // namespace designer
