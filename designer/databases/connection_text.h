// Connection strings of databases: "DSN=sales;UID=ito;PWD={a;b};". A password in one is sealed as
// soon as the string is stored, and opened only for the driver.
#pragma once

#include <QString>
#include <optional>

namespace designer {

// Passwords that are sealed already stay as they are. None: one could not be sealed.
std::optional<QString> sealPasswords(const QString& connection);
// A password opens only in the text that it was sealed in. One that does not is left out; the
// driver refuses the user then.
QString openPasswords(const QString& connection);
bool hasForeignSeal(const QString& connection);  // a password that does not open
// A message of a driver without the passwords of the connection, sealed or not.
QString withoutPasswords(QString message, const QString& connection);

// Without the blanks around items, which drivers take for a part of a keyword.
QString plainConnection(const QString& connection);

// Of the string that a driver gets, whose definition may be anybody's: the first item that names a
// driver by its path, or has a driver write a file, load a library or send files of this machine.
// Empty: there is none.
QString dangerousSetting(const QString& connection);

// The value of a keyword without its braces; letter case does not count. Empty: there is none.
QString connectionValue(const QString& connection, const QString& keyword);
QString setConnectionValue(const QString& connection, const QString& keyword, const QString& value);
// A value that would break the string stands in braces.
QString connectionItem(const QString& keyword, const QString& value);

}  // namespace designer
