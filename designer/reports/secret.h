// Keeps passwords in files that others may read. They open with a key that belongs to the user and
// lies in a file of mode 0600 beside the settings.
#pragma once

#include <QByteArray>
#include <optional>

namespace designer {

// Letters, digits, "-" and "_". None: there is no key and none could be made.
std::optional<QByteArray> seal(const QByteArray& secret);
// None: it was sealed by another user, or changed since.
std::optional<QByteArray> unseal(const QByteArray& sealed);

}  // namespace designer
