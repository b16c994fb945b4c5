// Gets the bytes that FileName and DataFileName stand for.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include <QNetworkAccessManager>
#include <QPointer>
#include <QUrl>

class QNetworkReply;

namespace ox::controls {

using FileBytes = std::vector<std::uint8_t>;

// A file, or an address of http or https. Other names are files, relative to the base where there
// is one.
struct FilePlace {
    QString path;
    QUrl address;

    bool isRemote() const { return address.isValid(); }
};
FilePlace placeOf(const QString& name, const QUrl& base);

// One download at a time; a new one takes the place of the old.
class Download {
  public:
    // Nothing when it failed.
    using Finished = std::function<void(std::optional<FileBytes>)>;

    ~Download() { stop(); }
    void start(const QUrl& address, Finished finished);
    void stop();
    bool isRunning() const { return !reply_.isNull(); }

  private:
    QNetworkAccessManager network_;
    QPointer<QNetworkReply> reply_;
};

}  // namespace ox::controls
