// Encrypts passwords for files that others may read. They open with a key that belongs to the user
// and lies in a file of mode 0600 beside the settings.
#pragma once

#include <QByteArray>
#include <optional>

namespace designer {

// Letters, digits, "-" and "_". None: there is no key and none could be made. purpose: what the
// secret is given for, and may be given out for.
std::optional<QByteArray> seal(const QByteArray& secret, const QByteArray& purpose);
// None: it was sealed by another user or for another purpose, or changed since.
std::optional<QByteArray> unseal(const QByteArray& sealed, const QByteArray& purpose);

}  // namespace designer
