// Makes a connection string: out of the data sources of this machine, or for an SQL Server.
#pragma once

#include <QString>
#include <optional>

#include "designer/document/questions.h"

class QWidget;

namespace designer {

// None: cancelled, or left empty.
std::optional<QString> askConnection(const QString& connection, Questions& questions,
                                     QWidget* parent);

}  // namespace designer
