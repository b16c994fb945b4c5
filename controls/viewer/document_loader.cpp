/*
 * Tells local files from web addresses and fetches the latter without blocking. placeOf() sorts a
 * name into one of the two, and Download keeps a single reply whose bytes go to the callback given
 * to start(). Failure reaches that callback as nothing, while stop() drops the reply without
 * calling it.
 */
#include "controls/viewer/document_loader.h"

#include <limits>

#include <QDir>
#include <QFileInfo>
#include <QNetworkReply>

namespace ox::controls {

namespace {

constexpr int kLongestSilence = 60 * 1000;  // milliseconds

bool isWeb(const QUrl& url) {
    return url.scheme() == QStringLiteral("http") || url.scheme() == QStringLiteral("https");
}

bool startsWith(const QString& name, const char* start) {
    return name.startsWith(QLatin1StringView(start), Qt::CaseInsensitive);
}

}  // namespace

FilePlace placeOf(const QString& name, const QUrl& base) {
    if (startsWith(name, "http:") || startsWith(name, "https:")) return {{}, QUrl(name)};
    if (startsWith(name, "file:")) return {QUrl(name).toLocalFile(), {}};
    // A leading "\" and a drive letter are tested by hand, as isAbsolutePath() does not know them
    // on every system.
    const bool isWhole = QDir::isAbsolutePath(name) || name.startsWith(u'\\') ||
                         (name.size() > 1 && name[1] == u':');
    if (isWhole || !base.isValid()) return {name, {}};
    // Folders of other systems are written with "\".
    if (isWeb(base)) return {{}, base.resolved(QUrl(QString(name).replace(u'\\', u'/')))};
    // The base is a file, whose name dir() drops: with /a/main.qml, b.dat becomes /a/b.dat.
    return {QFileInfo(base.toLocalFile()).dir().filePath(name), {}};
}

void Download::start(const QUrl& address, Finished finished) {
    stop();
    QNetworkRequest request(address);
    request.setTransferTimeout(kLongestSilence);
    request.setAttribute(QNetworkRequest::CacheLoadControlAttribute,
                         QNetworkRequest::AlwaysNetwork);
    request.setAttribute(QNetworkRequest::CacheSaveControlAttribute, false);
    QNetworkReply* const reply = network_.get(request);
    reply_ = reply;
    QObject::connect(reply, &QNetworkReply::downloadProgress, reply,
                     [reply](qint64 received, qint64) {
                         // abort() makes the reply finish with an error, so a file too long for 32
                         // bits arrives as nothing.
                         if (received > std::numeric_limits<std::int32_t>::max()) reply->abort();
                     });
    QObject::connect(reply, &QNetworkReply::finished, reply, [this, reply, finished] {
        // Cleared before the callback runs, so that isRunning() is false there and the callback
        // may start another download.
        reply_.clear();
        reply->deleteLater();
        const int status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
        if (reply->error() != QNetworkReply::NoError || status >= 400) return finished({});
        QByteArray bytes = reply->readAll();
        // Some servers begin what they send with an empty line.
        if (bytes.startsWith("\r\n")) bytes.remove(0, 2);
        finished(FileBytes(bytes.begin(), bytes.end()));
    });
}

void Download::stop() {
    QNetworkReply* const reply = reply_;
    if (!reply) return;
    reply_.clear();
    // abort() emits finished() at once, so the connections have to go first or the callback would
    // run.
    reply->disconnect();
    reply->abort();
    reply->deleteLater();
}

}  // namespace ox::controls
