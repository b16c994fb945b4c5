/*
 * Reads and rewrites connection strings without a full parse into a list. nextItem() finds one
 * item after the other, and changeValues() replaces chosen values while it keeps the rest letter
 * by letter; sealing, opening and hiding passwords are all built on it. Each seal is bound to a
 * purpose, the normalised string without its password values, so both directions must derive it in
 * the same way. dangerousSetting() walks the string on its own, because drivers disagree about
 * where an item begins.
 */
#include "designer/databases/connection_text.h"

#include <QStringList>
#include <algorithm>
#include <functional>

#include "designer/databases/password_seal.h"

namespace designer {
namespace {

const QString kSealed = QStringLiteral("sealed:");

// Holds positions in the text instead of a copy of the value, so that changeValues() can replace
// just that stretch. An item without "=" has length 0, the same as one with an empty value.
struct Item {
    QString keyword;
    qsizetype valueAt = 0;  // behind "="
    qsizetype length = 0;   // with braces
};

// The item that begins at `at`, which moves behind its ";".
Item nextItem(const QString& text, qsizetype& at) {
    const qsizetype end = text.size();
    const qsizetype begin = at;
    while (at < end && text[at] != u'=' && text[at] != u';') ++at;
    Item item{text.mid(begin, at - begin).trimmed(), at, 0};
    if (at < end && text[at] == u'=') {
        item.valueAt = ++at;
        // Braces count only right behind the "=". In "PWD={a;b}}c};UID=y" neither the first ";"
        // nor the "}}" ends the value, which is "{a;b}}c}" with length 8. A brace that is never
        // closed takes the rest of the text.
        if (at < end && text[at] == u'{') {
            // "}}" is one brace of the value.
            for (++at; at < end; ++at)
                if (text[at] == u'}' && (at + 1 == end || text[++at] != u'}')) break;
        }
        while (at < end && text[at] != u';') ++at;
        item.length = at - item.valueAt;
    }
    // Each call moves on by at least one character while text is left, which ends the loops of the
    // callers.
    if (at < end) ++at;
    return item;
}

// Compares the whole keyword: in "UID=PWD=1" the keyword is UID, and "PWD=1" is its value.
bool isPassword(const QString& keyword) {
    return keyword.compare(QLatin1String("PWD"), Qt::CaseInsensitive) == 0 ||
           keyword.compare(QLatin1String("PASSWORD"), Qt::CaseInsensitive) == 0;
}

QString plainValue(QString value) {
    value = value.trimmed();
    // Without an opening brace nothing is undoubled, so "a}}b" stays as it is.
    if (!value.startsWith(u'{')) return value;
    value.remove(0, 1);
    if (value.endsWith(u'}')) value.chop(1);
    return value.replace(QLatin1String("}}"), QLatin1String("}"));
}

// The string with other values for the keywords that `wanted` takes. None: change gave none.
std::optional<QString> changeValues(
    const QString& text, const std::function<bool(const QString& keyword)>& wanted,
    const std::function<std::optional<QString>(const QString& value)>& change) {
    QString result;
    qsizetype copied = 0;
    for (qsizetype at = 0; at < text.size();) {
        const Item item = nextItem(text, at);
        // An empty value never reaches `change`: "PWD=" is neither sealed nor filled.
        if (item.length == 0 || !wanted(item.keyword)) continue;
        const auto value = change(text.mid(item.valueAt, item.length));
        if (!value) return std::nullopt;
        // Copies what lies between the last changed value and this one. With "UID=a;PWD=b;X=1"
        // that is "UID=a;PWD=", then the new value follows, and the return adds ";X=1".
        result += QStringView(text).mid(copied, item.valueAt - copied);
        result += *value;
        copied = item.valueAt + item.length;
    }
    return result + text.mid(copied);
}

// All but the passwords, as drivers get it.
QByteArray purposeOf(const QString& connection) {
    // The password values are taken out, so the purpose is the same before and after sealing;
    // otherwise no seal would open again. plainConnection() evens out blanks: "SERVER=db1; PWD =
    // x" gives "SERVER=db1;PWD=;". Any other change to the string makes another purpose.
    const auto without = changeValues(connection, isPassword,
                                      [](const QString&) { return std::optional(QString()); });
    return plainConnection(*without).toUtf8();
}

std::optional<QString> opened(const QString& value, const QByteArray& purpose) {
    // A value without the mark was never sealed and counts as open already.
    if (!value.startsWith(kSealed)) return value;
    const auto secret = unseal(value.mid(kSealed.size()).toLatin1(), purpose);
    if (!secret) return std::nullopt;
    return QString::fromUtf8(*secret);
}

// Many switches of PostgreSQL's driver as one number: how many in two digits, then their bits.
bool writesLogs(const QString& switches) {
    constexpr unsigned kLogs = 0xC00;
    bool isNumber = false;
    // Skips the two digits of the count. "1c305008b" leaves 305008b, which has neither bit of
    // 0xC00, while "fffffff" leaves fffff, which has both. What is no number counts as writing
    // logs.
    const unsigned bits = switches.mid(2).toUInt(&isNumber, 16);
    return !isNumber || (bits & kLogs) != 0;
}

}  // namespace

std::optional<QString> sealPasswords(const QString& connection) {
    const QByteArray purpose = purposeOf(connection);
    return changeValues(connection, isPassword,
                        [&](const QString& value) -> std::optional<QString> {
                            if (value.startsWith(kSealed)) return value;
                            const auto sealed = seal(value.toUtf8(), purpose);
                            // One failure gives up the whole string, so no caller gets one that is
                            // sealed in part.
                            if (!sealed) return std::nullopt;
                            return kSealed + QString::fromLatin1(*sealed);
                        });
}

QString openPasswords(const QString& connection) {
    const QByteArray purpose = purposeOf(connection);
    // A password that does not open becomes an empty value, so changeValues() always has a result
    // here.
    return *changeValues(connection, isPassword, [&](const QString& value) {
        return std::optional(opened(value, purpose).value_or(QString()));
    });
}

bool hasForeignSeal(const QString& connection) {
    const QByteArray purpose = purposeOf(connection);
    // Only whether it failed matters: changeValues() gives none as soon as one password does not
    // open.
    return !changeValues(connection, isPassword,
                         [&](const QString& value) { return opened(value, purpose); });
}

QString withoutPasswords(QString message, const QString& connection) {
    const QByteArray purpose = purposeOf(connection);
    // Serves as a walk over the passwords only; each value is handed back unchanged and the new
    // string is dropped.
    changeValues(connection, isPassword, [&](const QString& value) {
        const QString secret = opened(value, purpose).value_or(QString());
        // A driver may repeat a password as it stands in the string or without its braces. The
        // longer form goes first, or "{x;y}" would leave its braces around the stars. Empty texts
        // are left out, as replace() would put stars between all letters.
        for (const QString& text : {value, secret, plainValue(secret)})
            if (!text.isEmpty()) message.replace(text, QStringLiteral("***"));
        return std::optional(value);
    });
    return message;
}

QString plainConnection(const QString& connection) {
    QString plain;
    for (qsizetype at = 0; at < connection.size();) {
        const Item item = nextItem(connection, at);
        // Drops stray separators: " ; PORT = 5432" becomes "PORT=5432;".
        if (item.keyword.isEmpty()) continue;
        plain += item.keyword + u'=' + connection.mid(item.valueAt, item.length).trimmed() + u';';
    }
    return plain;
}

// Tries an item at each place where some driver might begin one, even inside of braces, and
// returns the first keyword that matches, spelled as in the string. Names in kFiles match as a
// part of a keyword and with any value that is set; those in kSwitches must be the whole keyword,
// and "0" turns them off.
QString dangerousSetting(const QString& connection) {
    // Parts of keywords of many drivers.
    static constexpr const char* kFiles[] = {
        "FILEDSN", "SAVEFILE", "TRACEF", "TRACEP", "LOADEXT", "PLUGIN", "DLL", "LIBRARY", "LOGFILE",
        "LOGPATH", "LOGDIR", "DUMP", "LOAD_DATA",
        // Of the driver manager: the first sets this program's environment.
        "DMENVATTR", "DMCONNATTR", "DMSTMTATTR"};
    static constexpr const char* kSwitches[] = {"TRACE", "DEBUG", "COMMLOG",
                                                "B2",    "B3",    "ENABLE_LOCAL_INFILE"};
    bool hasDriver = false;
    for (qsizetype begin = 0; begin < connection.size(); ++begin) {
        // Some drivers see no braces: each ";" may begin an item for them. Others begin the next
        // one right behind a closing brace, or after any one character there.
        const QStringView before = QStringView(connection).left(begin).right(2);
        // In "UID={a}DRIVER=x" the "D" follows a brace and begins an item. A "}" begins none
        // itself, or the second one of "{a}}DumpFile=b}" would become a part of the keyword.
        const bool isBegin = begin == 0 || before.endsWith(u';') || before.contains(u'}');
        if (!isBegin || connection[begin] == u'}') continue;
        // A copy, as the loop goes on by single characters and so still finds items within this
        // one.
        qsizetype at = begin;
        const Item item = nextItem(connection, at);
        const QString& keyword = item.keyword;
        const QString text = connection.mid(item.valueAt, item.length).trimmed();
        const QString value = plainValue(text);
        const auto contains = [&](const char* part) {
            return keyword.contains(QLatin1String(part), Qt::CaseInsensitive);
        };
        const auto is = [&](const char* name) {
            return keyword.compare(QLatin1String(name), Qt::CaseInsensitive) == 0;
        };
        const bool isDriver = is("DRIVER");
        // A second DRIVER counts whatever its value is, since drivers and the manager may not
        // agree on which one holds.
        if (isDriver && (hasDriver || value.contains(u'/'))) return keyword;
        hasDriver = hasDriver || isDriver;
        // Tests the text with its braces: "Tracefile={}" is a setting, "Tracefile=" is none.
        if (text.isEmpty()) continue;
        // Options inside of options: this one can name a library that holds the key.
        if (!isPassword(keyword) && value.contains(QLatin1String("sslkey"), Qt::CaseInsensitive))
            return keyword;
        // There "%" can stand for any letter of it.
        if ((is("PQOPT") || is("D5")) && value.contains(u'%')) return keyword;
        if (is("CX") && writesLogs(value)) return keyword;
        // A first statement that lets the server ask for files of this machine.
        if (contains("STMT") &&
            value.trimmed().startsWith(QLatin1String("LOAD"), Qt::CaseInsensitive))
            return keyword;
        if (std::any_of(std::begin(kFiles), std::end(kFiles), contains) ||
            (value != QLatin1String("0") &&  // off
             std::any_of(std::begin(kSwitches), std::end(kSwitches), is)))
            return keyword;
    }
    return {};
}

QString connectionValue(const QString& connection, const QString& keyword) {
    for (qsizetype at = 0; at < connection.size();) {
        const Item item = nextItem(connection, at);
        // The first item with the keyword wins, even if its value is empty.
        if (item.keyword.compare(keyword, Qt::CaseInsensitive) == 0)
            return plainValue(connection.mid(item.valueAt, item.length));
    }
    return {};
}

QString setConnectionValue(const QString& connection, const QString& keyword,
                           const QString& value) {
    // Replaces the value of every item with this keyword, but adds none where it is missing or
    // empty. The new value goes in as it is, so it must bring its own braces if it needs them.
    return *changeValues(
        connection,
        [&](const QString& found) { return found.compare(keyword, Qt::CaseInsensitive) == 0; },
        [&](const QString&) { return std::optional(value); });
}

QString connectionItem(const QString& keyword, const QString& value) {
    static const QString kBreaking = QStringLiteral("[]{}(),;?*=!@");
    // Blanks at the ends need braces too, as they would be trimmed away in reading. Only "}" is
    // doubled: "p;w}d{1" becomes "{p;w}}d{1}", which plainValue() turns back.
    bool plain = value == value.trimmed();
    for (const QChar character : value) plain = plain && !kBreaking.contains(character);
    if (plain) return keyword + u'=' + value + u';';
    return keyword + QLatin1String("={") +
           QString(value).replace(QLatin1String("}"), QLatin1String("}}")) + QLatin1String("};");
}

}  // namespace designer
