/*
 * Rebuilds the SQL text of a stored query from its rows in MSysQueries. savedAccessQuery has
 * partsOf read the rows once, in their stored order, into a list that stays unchanged; helpers
 * then pick the rows of one kind from it and make one clause each. A union is joined from whole
 * SELECT texts, another query from its clauses in the order SQL wants. The joins come before WHERE
 * is written, because sourcesOf may pass conditions on to it. AccessError is thrown for joins that
 * cannot be written and for other types of query.
 */
#include "designer/access/saved_query.h"

#include <sqlite3.h>

#include <QStringList>
#include <algorithm>
#include <memory>
#include <vector>

#include "designer/access/value.h"

namespace designer {
namespace {

// A row of the table MSysQueries.
struct Part {
    // The numbers are values of the column Attribute. Rows with other numbers are read too, but no
    // clause takes them.
    enum Kind {
        kType = 1,
        kOptions = 3,
        kTable = 5,
        kColumn = 6,
        kJoin = 7,
        kWhere = 8,
        kGroup = 9,
        kHaving = 10,
        kOrder = 11,
    };

    // What the fields hold depends on the kind. A table has its name, alias in other and, for a
    // subquery, its text in expression; a join has its two sides in name and other; an order has
    // "D" in name to descend; the options have the count for TOP in name.
    int kind = 0;
    QString name{};
    QString other{};
    QString expression{};
    int flag = 0;
};
using Parts = std::vector<Part>;

// Rows come sorted by kind and then by their place in the query, which the joining of neighbours
// in sourcesOf relies on. For an unknown name the inner SELECT gives NULL, which equals nothing,
// so the list is empty. The collation "access" has to be registered on this connection for the
// statement to be prepared.
Parts partsOf(sqlite3* copy, const QString& name) {
    // Of an object's number the tables hold a different number of bits.
    static const char* const kQuery =
        "SELECT Attribute, Name1, Name2, Expression, Flag FROM MSysQueries WHERE"
        " (ObjectId & 0xFFFFFF) = (SELECT Id FROM MSysObjects WHERE Name = ? COLLATE access)"
        " ORDER BY Attribute, \"Order\", rowid";
    sqlite3_stmt* made = nullptr;
    // A copy without these tables has no saved queries.
    if (sqlite3_prepare_v2(copy, kQuery, -1, &made, nullptr) != SQLITE_OK) return {};
    const std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> rows(made, sqlite3_finalize);
    const QByteArray bytes = name.toUtf8();
    sqlite3_bind_text(made, 1, bytes.constData(), -1, SQLITE_TRANSIENT);
    // A NULL column gives a null pointer, from which fromUtf8 makes an empty text, so isEmpty()
    // later covers both. The text is copied here, since SQLite's pointer lasts only until the next
    // step.
    const auto text = [&](int column) {
        return QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(made, column)));
    };
    Parts parts;
    while (sqlite3_step(made) == SQLITE_ROW)
        parts.push_back(
            {sqlite3_column_int(made, 0), text(1), text(2), text(3), sqlite3_column_int(made, 4)});
    return parts;
}

QString quoted(const QString& name) {
    return u'[' + name + u']';
}

QStringList textsOf(const Parts& parts, Part::Kind kind, QString (*text)(const Part&)) {
    QStringList texts;
    for (const Part& part : parts)
        if (part.kind == kind) texts += text(part);
    return texts;
}

// The blank in front lets clauses be strung together as they are, and an empty list leaves the
// clause out. The texts (a=1) and (b=2) with " AND " between give " WHERE (a=1) AND (b=2)".
QString clause(const char* word, const QStringList& texts, const char* between = ",") {
    return texts.isEmpty() ? QString()
                           : u' ' + QLatin1String(word) + u' ' + texts.join(QLatin1String(between));
}

// The pointer leads into the list itself, so the list must outlive it and stay unchanged.
const Part* find(const Parts& parts, Part::Kind kind) {
    const auto found = std::find_if(parts.begin(), parts.end(),
                                    [=](const Part& part) { return part.kind == kind; });
    return found == parts.end() ? nullptr : &*found;
}

// Tables that joins have put together.
struct Source {
    QStringList names;  // in capitals
    QString text;
};

// Begins with one source for each table and lets every join melt two sources into one; what
// remains is listed with commas. Tables A, B and C with the joins A-B and B-C become (([A] INNER
// JOIN [B] ON ...) INNER JOIN [C] ON ...), as B is by then found in the source that also holds A.
QString sourcesOf(const Parts& parts, QStringList& conditions) {
    std::vector<Source> sources;
    for (const Part& part : parts) {
        if (part.kind != Part::kTable) continue;
        const QString table =
            part.expression.isEmpty() ? quoted(part.name) : u'(' + part.expression + u')';
        // Joins refer to a table by its alias, or by its name if it has none.
        const QString alias = part.other.isEmpty() ? part.name : part.other;
        sources.push_back(
            {{alias.toUpper()},
             part.other.isEmpty() ? table : table + QLatin1String(" AS ") + quoted(alias)});
    }
    const auto sourceOf = [&](const QString& name) {
        return std::find_if(sources.begin(), sources.end(), [&](const Source& source) {
            return source.names.contains(name.toUpper());
        });
    };
    for (std::size_t at = 0; at < parts.size(); ++at) {
        const Part& join = parts[at];
        if (join.kind != Part::kJoin) continue;
        const auto left = sourceOf(join.name), right = sourceOf(join.other);
        if (left == sources.end() || right == sources.end())
            throw AccessError(QStringLiteral("Accessのクエリーの JOIN は使えません。"));
        // Two tables may be joined by several columns, each of which is a row.
        QStringList on{join.expression};
        // Moves the outer index along, so that rows taken here are not joined a second time. The
        // first row alone decides the kind of join.
        while (at + 1 < parts.size() && parts[at + 1].kind == Part::kJoin &&
               parts[at + 1].name == join.name && parts[at + 1].other == join.other)
            on += parts[++at].expression;
        const QString condition = u'(' + on.join(QLatin1String(") AND (")) + u')';
        // Both sides are already in one source, as when joins form a ring, so there is nothing
        // left to join and the condition goes to WHERE.
        if (left == right) {
            conditions += condition;
            continue;
        }
        static constexpr const char* kKinds[] = {" INNER JOIN ", " LEFT JOIN ", " RIGHT JOIN "};
        // The clamp keeps the index inside the array: flags up to 1 give INNER, 2 gives LEFT, 3
        // and more give RIGHT.
        const auto kind = static_cast<std::size_t>(std::clamp(join.flag, 1, 3) - 1);
        left->text = u'(' + left->text + QLatin1String(kKinds[kind]) + right->text +
                     QLatin1String(" ON ") + condition + u')';
        left->names += right->names;
        // Comes last, because erasing makes the iterators from this place on invalid, and left may
        // stand behind right.
        sources.erase(right);
    }
    QStringList texts;
    for (const Source& source : sources) texts += source.text;
    return clause("FROM", texts);
}

// Each word ends in a blank, since the columns follow directly. Flag 48 with the name 5 gives "TOP
// 5 PERCENT ".
QString optionsOf(const Part* options) {
    constexpr int kDistinct = 2, kDistinctRow = 8, kTop = 16, kPercent = 32;
    QString text;
    if (!options) return text;
    if (options->flag & kDistinct) text += QLatin1String("DISTINCT ");
    if (options->flag & kDistinctRow) text += QLatin1String("DISTINCTROW ");
    if (options->flag & kTop) text += QLatin1String("TOP ") + options->name + u' ';
    if (options->flag & kPercent) text += QLatin1String("PERCENT ");
    return text;
}

QStringList columnsOf(const Parts& parts, const Part* options) {
    constexpr int kAll = 1;
    QStringList columns = textsOf(parts, Part::kColumn, [](const Part& part) {
        return part.name.isEmpty() ? part.expression
                                   : part.expression + QLatin1String(" AS ") + quoted(part.name);
    });
    // The star stands in for missing columns, and follows the named ones if the option asks for it
    // as well.
    if (columns.isEmpty() || (options && options->flag & kAll)) columns += QStringLiteral("*");
    return columns;
}

QString expressionOf(const Part& part) {
    return part.expression;
}

}  // namespace

std::optional<QString> savedAccessQuery(sqlite3* copy, const QString& name) {
    constexpr int kSelects = 1, kUnites = 9, kUnitesOnce = 2;
    const Parts parts = partsOf(copy, name);
    if (parts.empty()) return std::nullopt;
    // Either row may be missing: without a type the query counts as a selection, without options
    // nothing is added to it.
    const Part* const type = find(parts, Part::kType);
    const Part* const options = find(parts, Part::kOptions);
    const QString order =
        clause("ORDER BY", textsOf(parts, Part::kOrder, [](const Part& part) {
                   return part.expression + QLatin1String(part.name == u"D" ? " DESC" : "");
               }));
    // In a union the table rows hold complete SELECT texts, so the other clauses are not looked
    // for; only the order is added at the end.
    if (type && type->flag == kUnites) {
        const bool once = options && options->flag & kUnitesOnce;
        return textsOf(parts, Part::kTable, expressionOf)
                   .join(QLatin1String(once ? " UNION " : " UNION ALL ")) +
               order;
    }
    if (type && type->flag != kSelects)
        throw AccessError(
            QStringLiteral("Accessのクエリー %1 は選択クエリーではありません。").arg(name));
    // The parentheses keep an OR inside one condition from reaching over the AND that joins it to
    // the next.
    QStringList conditions = textsOf(
        parts, Part::kWhere, [](const Part& part) { return u'(' + part.expression + u')'; });
    // Needs a statement of its own before the text is put together, as it may still add to the
    // conditions that WHERE is made from.
    const QString sources = sourcesOf(parts, conditions);
    return QLatin1String("SELECT ") + optionsOf(options) + columnsOf(parts, options).join(u',') +
           sources + clause("WHERE", conditions, " AND ") +
           clause("GROUP BY", textsOf(parts, Part::kGroup, expressionOf)) +
           clause("HAVING", textsOf(parts, Part::kHaving, expressionOf)) + order;
}

}  // namespace designer
