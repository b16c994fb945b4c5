#include "designer/access/query.h"

#include <QStringList>
#include <algorithm>
#include <optional>
#include <span>
#include <vector>

#include "designer/access/function_groups.h"
#include "designer/access/functions.h"
#include "designer/access/stored_date.h"
#include "designer/databases/query_tokens.h"

namespace designer {
namespace {

[[noreturn]] void refuse(const QString& name) {
    throw AccessError(QStringLiteral("Accessのクエリーの %1 は使えません。").arg(name));
}

using Token = QueryToken;

constexpr QLatin1String kRowNumber("_rowid_");

constexpr qsizetype kMostValues = 99;  // a call of SQLite has room for a hundred

QString quoted(const QString& name) {
    return u'"' + QString(name).replace(u'"', QLatin1String("\"\"")) + u'"';
}

// A part of a query in SQLite's words.
struct Expression {
    // SQLite's truth is 1, that of Access -1.
    enum Kind { kValue, kColumn, kTruth };
    QString text{};
    Kind kind = kValue;
    QString name{};    // of a column
    QString source{};  // that it was named with

    QString value() const { return kind == kTruth ? QLatin1String("(-") + text + u')' : text; }
};

QString call(const char* function, const QStringList& arguments) {
    return sqliteName(*findAccessFunction(QLatin1String(function).toString())) + u'(' +
           arguments.join(u',') + u')';
}

class Translator {
  public:
    Translator(const QString& query, const ColumnType& typeOf, const QStringList& notColumns,
               bool isOrdered)
        : tokens_(queryTokens(query, accessDialect())),
          typeOf_(typeOf),
          notColumns_(notColumns),
          isOrdered_(isOrdered) {}

    QString run() {
        if (!here().is("SELECT") && !here().is("(")) refuse(here().text);
        const QString text = query();
        if (take("WITH")) {
            expect("OWNERACCESS");
            expect("OPTION");
        }
        take(";");
        if (here().kind != Token::kEnd) refuse(here().text);
        return text;
    }

  private:
    const Token& here(std::size_t ahead = 0) const {
        return tokens_[std::min(at_ + ahead, tokens_.size() - 1)];
    }
    Token next() {
        const Token token = here();
        if (at_ + 1 < tokens_.size()) ++at_;
        return token;
    }
    bool take(const char* word) {
        if (!here().is(word)) return false;
        next();
        return true;
    }
    void expect(const char* word) {
        if (!take(word))
            refuse(here().kind == Token::kEnd ? QString::fromLatin1(word) : here().text);
    }

    // With its number: the text may have to stand twice.
    QString parameter() { return u'?' + QString::number(++parameters_); }

    // Queries inside of each other, and brackets.
    struct Depth {
        explicit Depth(Translator& translator) : depth(translator.depth_) {
            constexpr int kMost = 100;
            if (++depth > kMost) refuse(QStringLiteral("()"));
        }
        ~Depth() { --depth; }
        int& depth;
    };

    // ---- Clauses

    struct Item {
        Expression value{};
        QString name{};
        bool all = false;  // "*" or "table.*"

        bool isAll() const { return value.text == u"*"; }
    };
    struct Source {
        QString name{};
        QString table{};       // none: a query in brackets
        bool mayLack = false;  // a record for those that it was joined to
    };
    struct Order {
        QString value{};
        QString direction{};
    };

    QString query() {
        const Depth depth(*this);
        QString text;
        bool first = true;
        for (;;) {
            // A part that limits its records needs brackets, which SQLite has for sources only.
            const bool bracket = take("(");
            const QString part = bracket ? query() : select(!first);
            if (bracket) expect(")");
            const bool goesOn = here().is("UNION");
            const bool wrapped = bracket || ((goesOn || !first) && limited_);
            text += wrapped ? QLatin1String("SELECT * FROM (") + part + u')' : part;
            if (!take("UNION")) break;
            text += take("ALL") ? QLatin1String(" UNION ALL ") : QLatin1String(" UNION ");
            first = false;
        }
        if (!first || here().is("ORDER")) text += orderText(orders({}));
        return text;
    }

    QString select(bool behindUnion) {
        expect("SELECT");
        bool distinct = false, distinctRows = false;
        for (;;) {
            if (take("DISTINCT"))
                distinct = true;
            else if (take("DISTINCTROW"))
                distinctRows = true;
            else if (!here().is("ALL") || here(1).is(".") || !take("ALL"))
                break;
        }
        QString top;
        if (here().is("TOP") && (here(1).kind == Token::kNumber || here(1).is("?"))) {
            next();
            top = here().is("?") ? parameter() : here().text;
            next();
            if (here().is("PERCENT")) refuse(QStringLiteral("TOP PERCENT"));
        }
        std::vector<Item> items;
        const std::vector<Item>* const around = std::exchange(named_, &items);
        const std::vector<Source> outer = std::exchange(from_, {});
        const std::size_t listBegin = at_;
        const bool sumsAround = std::exchange(sums_, false);
        do items.push_back(item(items.size()));
        while (take(","));
        named_ = around;
        const std::size_t listEnd = at_;
        distinctRows = distinctRows && !sums_ && !items[0].isAll();
        // Sums need no order of the records that they are made of, TOP does.
        const bool isOrdered = isOrdered_ || !top.isEmpty();
        const bool orderAround = std::exchange(isOrdered_, isOrdered && !sums_);
        QString rest;
        if (take("FROM")) rest += QLatin1String(" FROM ") + sources();
        if (take("WHERE")) rest += QLatin1String(" WHERE ") + expression().text;
        QString groups;
        if (take("GROUP")) {
            expect("BY");
            QStringList list;
            do {
                list += orderable(expression());
            } while (take(","));
            groups = QLatin1String(" GROUP BY ") + list.join(u',');
        } else if (distinctRows) {
            groups = distinctRecords(listBegin, listEnd);
        }
        rest += groups;
        if (take("HAVING")) rest += QLatin1String(" HAVING ") + expression().text;

        limited_ = !top.isEmpty();
        // Behind a union the order is that of all.
        const bool ownOrder = !behindUnion && !here().is("UNION");
        const std::vector<Order> order = ownOrder ? orders(items) : std::vector<Order>();
        const QString head =
            distinct ? QLatin1String("SELECT DISTINCT ") : QLatin1String("SELECT ");
        const bool isEachRecord = isOrdered && ownOrder && !distinct && groups.isEmpty();
        const QString text =
            head + listOf(items) + rest + orderText(isEachRecord ? withRowOrder(order) : order);
        from_ = outer;
        sums_ = sumsAround;
        isOrdered_ = orderAround;
        if (top.isEmpty()) return text;
        if (order.empty() || distinct) return text + QLatin1String(" LIMIT ") + top;
        // Records that are equal to the last one belong to the first ones too.
        return text + QLatin1String(" LIMIT (SELECT COUNT(*) FROM (SELECT RANK() OVER (") +
               orderText(order).trimmed() + QLatin1String(") AS place") + rest +
               QLatin1String(") WHERE place<=") + top + u')';
    }

    // The one that has a column. What a query in brackets has is not known.
    const Source* sourceOf(const QString& column) const {
        const Source* unknown = nullptr;
        for (const Source& source : from_) {
            if (source.table.isEmpty())
                unknown = &source;
            else if (!typeOf_(source.table, column).isNull())
                return &source;
        }
        return unknown;
    }

    // DISTINCTROW: each record once of the tables that the list takes something from. That is all
    // records when these are all tables.
    QString distinctRecords(std::size_t at, std::size_t end) {
        QStringList used;
        for (; at < end; ++at) {
            const Token& next = tokens_[at + 1];
            if (!tokens_[at].isName() || next.is("(") || tokens_[at].is("AS")) continue;
            if (next.is(".") || next.is("!")) {
                used += tokens_[at].text.toUpper();
                at += 2;
            } else if (!tokens_[at - 1].is("AS")) {
                if (const Source* const source = sourceOf(tokens_[at].text))
                    used += source->name.toUpper();
            }
        }
        QStringList keys;
        for (const Source& source : from_)
            if (used.contains(source.name.toUpper())) keys += rowNumber(source);
        if (from_.size() < 2 || keys.size() == static_cast<qsizetype>(from_.size())) return {};
        if (keys.isEmpty() || keys.contains(QString())) refuse(QStringLiteral("DISTINCTROW"));
        return QLatin1String(" GROUP BY ") + keys.join(u',');
    }

    // None: a query, or SQLite has said that it can't be named.
    QString rowNumber(const Source& source) const {
        const bool isKnown =
            isTable(source) && !notColumns_.contains(source.name + u'.' + kRowNumber);
        return isKnown ? quoted(source.name) + u'.' + kRowNumber : QString();
    }
    bool isTable(const Source& source) const {
        return !source.table.isEmpty() && !typeOf_(source.table, kRowNumber).isEmpty();
    }

    static QString listOf(const std::vector<Item>& items) {
        QStringList list;
        for (const Item& item : items)
            list += item.all ? item.value.text
                             : orderable(item.value) + QLatin1String(" AS ") + quoted(item.name);
        return list.join(u',');
    }

    Item item(std::size_t place) {
        if (take("*")) return {{QStringLiteral("*")}, {}, true};
        if (here().isName() && here(1).is(".") && here(2).is("*")) {
            const QString table = next().text;
            next();
            next();
            return {{quoted(table) + QLatin1String(".*")}, {}, true};
        }
        constexpr std::size_t kFirstName = 1000;
        Item item{expression(), {}, false};
        if (take("AS"))
            item.name = name();
        else if (item.value.kind == Expression::kColumn)
            item.name = item.value.name;
        else
            item.name = QStringLiteral("Expr%1").arg(kFirstName + place);
        return item;
    }

    QString name() {
        if (!here().isName()) refuse(here().text);
        return next().text;
    }

    // items: what a number or a name of the list stands for.
    std::vector<Order> orders(const std::vector<Item>& items) {
        std::vector<Order> orders;
        if (!take("ORDER")) return orders;
        expect("BY");
        do {
            Order order;
            const bool byPlace = here().kind == Token::kNumber;
            const auto place = static_cast<std::size_t>(here().text.toInt());
            const Expression value = expression();
            order.value = byPlace ? value.text : orderable(value);
            for (std::size_t i = 0; i < items.size(); ++i) {
                const Item& item = items[i];
                if (byPlace && item.all) refuse(QLatin1String("ORDER BY ") + value.text);
                const bool isMeant =
                    byPlace ? i + 1 == place
                            : !item.all && value.text == quoted(value.name) &&
                                  item.name.compare(value.name, Qt::CaseInsensitive) == 0;
                if (isMeant) order.value = orderable(item.value);
            }
            if (take("DESC"))
                order.direction = QStringLiteral(" DESC");
            else
                take("ASC");
            orders.push_back(order);
        } while (take(","));
        return orders;
    }

    // Records of a join come in the order of its tables, whichever of them SQLite reads first.
    std::vector<Order> withRowOrder(std::vector<Order> orders) const {
        if (from_.size() < 2) return orders;
        for (const Source& source : from_) {
            const QString number = rowNumber(source);
            if (number.isEmpty()) break;
            orders.push_back({number, source.mayLack ? QStringLiteral(" NULLS LAST") : QString()});
        }
        return orders;
    }

    static QString orderText(const std::vector<Order>& orders) {
        QStringList list;
        for (const Order& order : orders) list += order.value + order.direction;
        return list.isEmpty() ? QString() : QLatin1String(" ORDER BY ") + list.join(u',');
    }

    static QString orderable(const Expression& value) {
        return value.kind == Expression::kColumn ? value.text : collated(value.value());
    }
    static QString collated(const QString& value) {
        return u'(' + value + QLatin1String(") COLLATE access");
    }

    QString sources() {
        QStringList list;
        do list += joined();
        while (take(","));
        return list.join(u',');
    }

    QString joined() {
        const Depth depth(*this);
        // Joins go from left to right: brackets around the first ones say the same.
        const bool bracket = here().is("(") && !here(1).is("SELECT");
        if (bracket) next();
        QString text = bracket ? joined() : source();
        if (bracket) expect(")");
        for (;;) {
            QString kind;
            for (const char* word : {"INNER", "LEFT", "RIGHT"})
                if (take(word)) kind = QString::fromLatin1(word);
            if (kind.isEmpty() && !here().is("JOIN")) return text;
            take("OUTER");
            expect("JOIN");
            const std::size_t left = from_.size();
            const bool group = here().is("(") && !here(1).is("SELECT");
            const std::size_t loneNames = loneNames_;
            if (group) next();
            const QString other = group ? joined() : source();
            if (group) expect(")");
            expect("ON");
            // Inner joins do without brackets, which would hide the tables' row numbers. A column
            // without its table may be one of a table in front, too.
            const bool flat =
                kind != u"LEFT" && kind != u"RIGHT" && from_.size() > left + 1 &&
                loneNames == loneNames_ &&
                std::ranges::none_of(std::span(from_).subspan(left), &Source::mayLack);
            text += u' ' + kind + QLatin1String(" JOIN ") +
                    (group && !flat ? u'(' + other + u')' : other) +
                    QLatin1String(flat ? " AND " : " ON ") + expression().text;
            for (std::size_t i = 0; i < from_.size(); ++i)
                if (kind == (i < left ? u"RIGHT" : u"LEFT")) from_[i].mayLack = true;
        }
    }

    QString source() {
        QString text;
        Source source;
        if (take("(")) {
            text = u'(' + query() + u')';
            expect(")");
        } else {
            source.name = source.table = name();
            text = quoted(source.name);
            if (here().is(".")) refuse(text + u'.' + here(1).text);
        }
        // SQLite would put all records of a saved query in order before it finds those that it
        // needs.
        const bool isUnordered = !isOrdered_ && !source.table.isEmpty() && !isTable(source);
        if (isUnordered) text = quoted(source.table + u'!');
        const bool isRenamed = take("AS") || namesSource();
        if (isRenamed) source.name = name();
        from_.push_back(source);
        return isUnordered || isRenamed ? text + QLatin1String(" AS ") + quoted(source.name) : text;
    }

    // Whether another name of a table stands here.
    bool namesSource() const {
        static const char* const kClauses[] = {"WHERE", "GROUP", "HAVING", "ORDER",
                                               "UNION", "INNER", "LEFT",   "RIGHT",
                                               "JOIN",  "ON",    "WITH",   "IN"};
        return here().isName() && std::none_of(std::begin(kClauses), std::end(kClauses),
                                               [&](const char* word) { return here().is(word); });
    }

    // ---- Expressions, the loosest operators first

    static Expression truth(const QString& text) {
        return {u'(' + text + u')', Expression::kTruth, {}};
    }

    Expression expression() {
        const Depth depth(*this);
        Expression left = equivalent();
        // A implies B: not A, or B.
        while (take("IMP"))
            left = truth(QLatin1String("(NOT ") + left.text + QLatin1String(") OR ") +
                         equivalent().text);
        return left;
    }
    Expression equivalent() {
        Expression left = either();
        while (take("EQV"))
            left = truth(QLatin1String("(NOT ") + left.text + QLatin1String(")=(NOT ") +
                         either().text + u')');
        return left;
    }
    Expression either() {
        Expression left = any();
        for (;;) {
            if (!take("XOR")) return left;
            left = truth(QLatin1String("(NOT ") + left.text + QLatin1String(")<>(NOT ") +
                         any().text + u')');
        }
    }
    Expression any() {
        const Expression first = both();
        if (!here().is("OR")) return first;
        // Keeps the order of the records, which one index after the other would change.
        QString text = QLatin1String("NOT NOT (") + first.text;
        while (take("OR")) text += QLatin1String(" OR ") + both().text;
        return truth(text + u')');
    }
    Expression both() {
        const Expression first = opposite();
        if (!here().is("AND")) return first;
        QString text = first.text;
        while (take("AND")) text += QLatin1String(" AND ") + opposite().text;
        return truth(text);
    }
    Expression opposite() {
        if (!take("NOT")) return comparison();
        const Depth depth(*this);
        return truth(QLatin1String("NOT ") + opposite().text);
    }

    // That SQLite can look up by itself. Of an outer join that would change the records' order.
    bool isNumber(const Expression& value) const {
        if (value.kind != Expression::kColumn) return false;
        const Source* found = value.source.isEmpty() ? sourceOf(value.name) : nullptr;
        for (const Source& source : from_)
            if (source.name.compare(value.source, Qt::CaseInsensitive) == 0) found = &source;
        if (!found || found->mayLack) return false;
        const QString type = typeOf_(found->table, value.name);
        return !type.isEmpty() && type != u"TEXT" && type != u"BLOB";
    }

    QString compared(const Expression& a, const char* sign, const Expression& b) const {
        // SQLite finds the records of a join, or of a number, faster when it compares by itself.
        if (a.kind == Expression::kColumn && b.kind == Expression::kColumn)
            return a.text + QLatin1String(sign) + b.text;
        if (*sign == '=' && isNumber(a)) return a.text + u'=' + call("CDBL", {b.value()});
        if (*sign == '=' && isNumber(b)) return b.text + u'=' + call("CDBL", {a.value()});
        return call("=", {a.value(), b.value()}) + QLatin1String(sign) + u'0';
    }

    Expression comparison() {
        Expression left = joinedTexts();
        for (;;) {
            const char* sign = nullptr;
            for (const char* each : {"=", "<>", "<=", ">=", "<", ">"})
                if (here().is(each)) sign = each;
            if (sign) {
                next();
                for (const char* word : {"ANY", "ALL", "SOME"})
                    if (here().is(word) && here(1).is("(")) refuse(QString::fromLatin1(word));
                left = truth(compared(left, sign, joinedTexts()));
            } else if (take("IS")) {
                const bool not_ = take("NOT");
                expect("NULL");
                left = truth(left.value() +
                             (not_ ? QLatin1String(" IS NOT NULL") : QLatin1String(" IS NULL")));
            } else {
                const bool not_ = here().is("NOT") &&
                                  (here(1).is("LIKE") || here(1).is("IN") || here(1).is("BETWEEN"));
                if (not_) next();
                QString text;
                if (take("LIKE")) {
                    text = call("LIKE", {left.value(), joinedTexts().value()});
                } else if (take("BETWEEN")) {
                    const QString first = joinedTexts().value();
                    expect("AND");
                    text = call("BETWEEN", {left.value(), first, joinedTexts().value()});
                } else if (take("IN")) {
                    const Expression found = contained(left);
                    left = found;
                    if (!not_) continue;
                    text = found.text;
                } else {
                    return left;
                }
                left = truth(not_ ? QLatin1String("NOT ") + text : text);
            }
        }
    }

    Expression contained(const Expression& value) {
        expect("(");
        Expression found;
        if (here().is("SELECT")) {
            // With "+" no index is used, as with OR.
            found = truth(u'+' + value.value() + QLatin1String(" IN (") + query() + u')');
        } else {
            QStringList groups, list;
            do {
                if (list.size() == kMostValues) groups += call("IN", std::exchange(list, {}));
                if (list.isEmpty()) list += value.value();
                list += joinedTexts().value();
            } while (take(","));
            groups += call("IN", list);
            // A call is no deeper than it has to be: SQLite's own reading has a limit.
            found = groups.size() == 1 ? Expression{groups[0]}
                                       : truth(groups.join(QLatin1String(" OR ")));
        }
        expect(")");
        return found;
    }

    // Operators of one rank, from left to right.
    Expression chain(Expression (Translator::*part)(), std::initializer_list<const char*> signs) {
        Expression left = (this->*part)();
        QStringList list{left.value()};
        for (;;) {
            const auto sign = std::find_if(signs.begin(), signs.end(),
                                           [&](const char* sign) { return here().is(sign); });
            // One operator alone is faster as a call of its own.
            if (sign == signs.end())
                return list.size() > 3 ? Expression{call("CHAIN", list)} : left;
            next();
            const QString right = (this->*part)().value();
            if (list.size() == kMostValues) list = {call("CHAIN", list)};
            if (list.size() == 1) left = {call(*sign, {list[0], right})};
            list << u'\'' + QLatin1String(*sign) + u'\'' << right;
        }
    }
    Expression joinedTexts() { return chain(&Translator::sum, {"&"}); }
    Expression sum() { return chain(&Translator::remainder, {"+", "-"}); }
    Expression remainder() { return chain(&Translator::wholeQuotient, {"MOD"}); }
    Expression wholeQuotient() { return chain(&Translator::product, {"\\"}); }
    Expression product() { return chain(&Translator::signedValue, {"*", "/"}); }
    Expression signedValue() {
        const Depth depth(*this);
        if (take("-")) return {call("NEGATIVE", {signedValue().value()})};
        if (take("+")) return signedValue();
        return powers();
    }
    Expression powers() {
        Expression left = operand();
        while (take("^")) {
            const bool negative = take("-");
            const QString exponent = operand().value();
            left = {call("^", {left.value(), negative ? call("NEGATIVE", {exponent}) : exponent})};
        }
        return left;
    }

    Expression operand() {
        const Token token = next();
        switch (token.kind) {
            case Token::kNumber:
                return {token.text};
            case Token::kText:
                return {u'\'' + QString(token.text).replace(u'\'', QLatin1String("''")) + u'\''};
            case Token::kDate:
                return date(token.text);
            case Token::kSign:
                if (token.is("?")) return {parameter()};
                if (token.is("(")) return inBrackets();
                if (token.is("{")) return escape();
                refuse(token.text);
            case Token::kColumn:
            case Token::kUnknown:
                refuse(token.text);
            case Token::kEnd:
                refuse(QStringLiteral("(末尾)"));
            case Token::kWord:
                if (token.is("NULL")) return {token.text};
                if (token.is("TRUE")) return {QStringLiteral("-1")};
                if (token.is("FALSE")) return {QStringLiteral("0")};
                if (token.is("EXISTS") && here().is("(")) {
                    next();
                    const QString text = QLatin1String("EXISTS (") + query() + u')';
                    expect(")");
                    return truth(text);
                }
                if (here().is("(")) return called(token.text);
                break;
            case Token::kName:
                break;
        }
        // table.column or table!column
        QString text = quoted(token.text), last = token.text, source;
        if (here().is(".") || here().is("!")) {
            next();
            source = std::exchange(last, name());
            text += u'.' + quoted(last);
        } else if (notColumns_.contains(last, Qt::CaseInsensitive)) {
            if (named_)
                for (const Item& item : *named_)
                    if (!item.all && item.name.compare(last, Qt::CaseInsensitive) == 0)
                        return item.value;
            for (const char* word : {"YES", "ON"})
                if (token.is(word)) return {QStringLiteral("-1")};
            for (const char* word : {"NO", "OFF"})
                if (token.is(word)) return {QStringLiteral("0")};
        }
        if (source.isEmpty()) ++loneNames_;
        return {text, Expression::kColumn, last, source};
    }

    static Expression date(const QString& text) {
        const auto date = readDate(text, DateOrder::kMonthFirst);
        if (!date) refuse(u'#' + text + u'#');
        QString hex;
        for (const std::uint8_t byte : storedDate(date->seconds))
            hex += QString::number(byte, 16).rightJustified(2, u'0');
        return {QLatin1String("x'") + hex + u'\''};
    }

    // Of ODBC: {d '2026-01-31'}, {fn LCASE(name)}
    Expression escape() {
        const bool isDate = take("D") || take("T") || take("TS");
        if (!isDate) expect("FN");
        const Expression inside =
            isDate && here().kind == Token::kText ? date(next().text) : expression();
        expect("}");
        return inside;
    }

    Expression inBrackets() {
        Expression inside;
        if (here().is("SELECT"))
            inside = {u'(' + query() + u')'};
        else
            inside = expression();
        expect(")");
        return inside;
    }

    // ---- Functions

    struct Call {
        QString function;
        std::vector<Expression> arguments{};
        QStringList values{};  // of the arguments

        bool is(const char* name) const {
            return function.compare(QLatin1String(name), Qt::CaseInsensitive) == 0;
        }
        bool isOneOf(std::initializer_list<const char*> names) const {
            return std::any_of(names.begin(), names.end(),
                               [this](const char* name) { return is(name); });
        }
        void need(std::size_t least, std::size_t most) const {
            if (arguments.size() < least || arguments.size() > most) refuseIt();
        }
        [[noreturn]] void refuseIt() const { refuse(function + QStringLiteral("()")); }
    };

    // Of the records of a group.
    std::optional<Expression> aggregate(const Call& of) {
        const bool finds = of.isOneOf({"COUNT", "MIN", "MAX"});
        const bool own =
            of.isOneOf({"SUM", "AVG", "FIRST", "LAST", "STDEV", "STDEVP", "VAR", "VARP"});
        if (!finds && !own) return std::nullopt;
        sums_ = true;
        of.need(1, 1);
        const QString& value = of.values[0];
        if (own)
            return Expression{QLatin1String("access_") + of.function.toLower() + u'(' + value +
                              u')'};
        const bool plain = of.is("COUNT") || of.arguments[0].kind == Expression::kColumn;
        return Expression{of.function.toUpper() + u'(' + (plain ? value : collated(value)) + u')'};
    }

    // Only the value that is chosen is worked out.
    static std::optional<Expression> choice(const Call& of) {
        const auto& [function, arguments, values] = of;
        QString text = QStringLiteral("CASE");
        if (of.is("IIF")) {
            of.need(3, 3);
            text += QLatin1String(" WHEN ") + arguments[0].text + QLatin1String(" THEN ") +
                    values[1] + QLatin1String(" ELSE ") + values[2];
        } else if (of.is("SWITCH")) {
            if (arguments.empty() || arguments.size() % 2 != 0) of.refuseIt();
            for (std::size_t i = 0; i < arguments.size(); i += 2)
                text += QLatin1String(" WHEN ") + arguments[i].text + QLatin1String(" THEN ") +
                        values[static_cast<qsizetype>(i) + 1];
        } else if (of.is("CHOOSE")) {
            if (arguments.size() < 2) of.refuseIt();
            text += u' ' + call("CLNG", {values[0]});
            for (qsizetype i = 1; i < values.size(); ++i)
                text += QStringLiteral(" WHEN %1 THEN ").arg(i) + values[i];
        } else {
            return std::nullopt;
        }
        return Expression{text + QLatin1String(" END")};
    }

    Expression called(QString function) {
        expect("(");
        if (function.endsWith(u'$')) function.chop(1);  // Left$ is Left
        Call of{function};
        if (of.is("COUNT") && take("*")) {
            sums_ = true;
            expect(")");
            return {QStringLiteral("COUNT(*)")};
        }
        while (!take(")")) {
            if (!of.arguments.empty()) expect(",");
            of.arguments.push_back(expression());
            of.values += of.arguments.back().value();
        }
        if (const auto result = aggregate(of)) return *result;
        if (const auto result = choice(of)) return *result;
        if (of.is("ISNULL")) {
            of.need(1, 1);
            return truth(of.values[0] + QLatin1String(" IS NULL"));
        }
        if (of.is("NZ")) {
            of.need(1, 2);
            return {QLatin1String("IFNULL(") + of.values[0] + u',' +
                    of.values.value(1, QStringLiteral("''")) + u')'};
        }
        const AccessFunction* const found =
            function[0].isLetter() &&
                    !of.isOneOf({"LIKE", "IN", "BETWEEN", "MOD", "NEGATIVE", "CHAIN"})
                ? findAccessFunction(function)
                : nullptr;
        if (!found) of.refuseIt();
        of.need(static_cast<std::size_t>(found->least), static_cast<std::size_t>(found->most));
        return {sqliteName(*found) + u'(' + of.values.join(u',') + u')'};
    }

    const std::vector<Token> tokens_;
    const ColumnType& typeOf_;
    const QStringList notColumns_;
    bool isOrdered_;                            // of the part that is being read
    const std::vector<Item>* named_ = nullptr;  // in the list that is being read
    bool sums_ = false;                         // the same list has values of many records
    std::vector<Source> from_;                  // of the part that is being read
    std::size_t loneNames_ = 0;                 // columns without their table, so far
    std::size_t at_ = 0;
    int depth_ = 0;
    int parameters_ = 0;
    bool limited_ = false;  // the part that was read last has TOP
};

}  // namespace

QString accessToSqlite(const QString& query, const ColumnType& typeOf,
                       const QStringList& notColumns, bool isOrdered) {
    return Translator(query, typeOf, notColumns, isOrdered).run();
}

}  // namespace designer
