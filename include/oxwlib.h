// The spool writer: hands a text document to the spool service of this machine. Link with -loxwlib.
//
//     OxwlibCtl writer;
//     if (writer.Write(QStringLiteral("\uFEFF<order .../>")) == 0) qInfo() << writer.JobId();
#pragma once

#include <memory>

#include "oxcontrol.h"

namespace ox::controls {
struct SpoolWriter;
}

class Q_DECL_EXPORT OxwlibCtl : public QObject {
    Q_OBJECT
    OX_CONTROL

  public:
    explicit OxwlibCtl(QObject* parent = nullptr);
    ~OxwlibCtl() override;

    // Data begins with a byte-order mark and ends at the first zero. PyQt drops the mark of a text:
    // give it twice there. The one error is 0x800A03E8.
    OX_METHOD(1, Write, const QString& Data)
    // The number under which the service knows the document. Below 0 after a success: the service
    // had no room; after an error: it does not run.
    OX_READ_ONLY(2, int, JobId)

  private:
    const std::unique_ptr<ox::controls::SpoolWriter> d;
};
