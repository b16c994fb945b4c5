// The saved properties of a control as bytes, in the form that hosts keep: a version word, then for
// each property its type and its value, all little-endian.
#pragma once

#include <optional>

#include <QByteArray>
#include <QVariantList>

namespace ox::controls {

// Numbers and texts.
QByteArray writePropertyStream(const QVariantList& values);

// Nothing when the stream is of a later version, damaged or shorter than `count` values.
std::optional<QVariantList> readPropertyStream(const QByteArray& stream, qsizetype count);

}  // namespace ox::controls
