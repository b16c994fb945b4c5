// An Access database that can be queried: its tables are copied into a file that goes with this
// object.
#pragma once

#include <QString>
#include <QTemporaryDir>
#include <functional>

namespace designer {

class AccessCopy {
  public:
    // False: error() says why, and nothing when keepWaiting has ended it.
    bool make(const QString& path, const std::function<bool()>& keepWaiting);
    QString path() const;  // for accessConnection()
    const QString& error() const { return error_; }

  private:
    const QTemporaryDir folder_;  // for the user alone
    QString error_;
};

}  // namespace designer
