// What Access gives for the same queries.
#include "designer/access/test_access.h"

namespace designer {
namespace {

// Appended to a select list, which is why it starts with " FROM". The first SELECT names the
// columns. The repeated 2 gives ties for TOP and GROUP BY, and the Null name makes Count(name) 2
// where Count(*) is 3.
const char* const kTable =
    " FROM (SELECT 7 AS no, 'Abc' AS name, #1/5/2026# AS day UNION ALL"
    " SELECT 2, 'アイウ', #1/6/2026 9:05# UNION ALL SELECT 2, Null, Null) AS t";

// Each pair holds a select list without a table and the text that ask() gives for it: values
// joined by "|", truth as -1 or 0, dates as year/month/day although the literals are
// month/day/year. Format(0,'#,###') gives an empty text, hence the "|" at the end of that result.
TEST_F(AccessQueries, GiveWhatAccessGives) {
    // Many cases fix a rounding or an order of operators. 7.5\2 rounds 7.5 to 8 first and gives 4;
    // 10 Mod 4*2 is 10 Mod 8; -2^2 negates the power. Round(2.5) is 2 and CInt(3.5) is 4, as
    // halves go to the even number. 1/0 inside IIf must not be worked out, or the query would
    // fail. 32.38-32 has to equal 0.38 although binary fractions leave a tail.
    for (const auto& [query, result] : std::initializer_list<std::pair<const char*, const char*>>{
             {"7/2, 7\\2, 7.5\\2, -7 Mod 3, 10 Mod 4*2, -2^2, 2+3*4", "3.5|3|4|-1|2|-4|14"},
             {"'a' & Null, Null & Null, 'a' + Null, '5' + 3, 1 & 2", "a|Null|Null|8|12"},
             {"3>2, Not True, 1=1 And 2>3, Null=1", "-1|0|0|Null"},
             {"Round(2.5), Int(-1.5), Fix(-1.5), CInt(3.5), Val('12a')", "2|-2|-1|4|12"},
             {"Format(1234.5,'#,##0.00'), Format(-5,'0;(0)'), Format(0,'#,###')", "1,234.50|(5)|"},
             {"Format(0.256,'0.0%'), Format(1.005,'0.00'), Format(7,'000')", "25.6%|1.01|007"},
             {"Format(#1/5/2026#,'ggge年m月d日(aaa)'), Format('1234567','@@@-@@@@')",
              "令和8年1月5日(月)|123-4567"},
             {"#1/5/2026#+30, #3/1/2026#-#2/1/2026#, Year(#1/5/2026#)", "2026/02/04|28|2026"},
             {"DateAdd('m',1,#1/31/2026#), DateDiff('m',#1/31/2026#,#2/1/2026#)", "2026/02/28|1"},
             {"IIf(1=2,1/0,'no'), Nz(Null,0), Choose(2,'a','b'), Switch(False,1,True,2)",
              "no|0|b|2"},
             {"Left('abc',2), Mid('abc',2), InStr('abc','B'), StrConv('ｶﾞ A',4)", "ab|bc|2|ガ　Ａ"},
             {"'𠮷田' Like '𠮷*', 'A-1' Like '?-#', 'x1' Like 'x%', 5 Between 9 And 1",
              "-1|-1|-1|-1"},
             {"True Or True Xor True, True Imp False Eqv False, Hex(-1), Hex(-40000)",
              "0|-1|FFFF|FFFF63C0"},
             {"Val('&HFF'), Val('&O17'), CBool('True'), CDate('2026年1月5日'), "
              "CDate('令和元年5月1日')",
              "255|15|-1|2026/01/05|2019/05/01"},
             {"-2147483648 \\ -1, 7 Mod -1, 2 In (1,2), 3 In (1,Null), 3 Not In (1,2)",
              "2147483648|0|-1|Null|-1"},
             {"32.38-32, 32.38-32=0.38, 1.1*1.1, 0.1+0.2=0.3", "0.38|-1|1.21|-1"},
             {"Int(1980/1.1), 0.3/3=0.1, 1/3", "1800|-1|0.333333333333333"},
             {"5*2 AS a, a+1 AS b, 1=1 AS c, c=Yes", "10|11|-1|-1"},
         })
        EXPECT_EQ(ask({QString("SELECT ") + query, {}}), result) << query;
}

// "%1" marks where kTable goes; queries that bring their own records have none and stay as they
// are. Records are joined by " ; " in the result.
TEST_F(AccessQueries, ReadTables) {
    // Comparing, grouping and DISTINCT must agree on which texts are equal: 'abc' and 'Axy' share
    // the group "a", 'ｱ' and 'あ' another, hence "2 ; 2". Sorting cannot go by character codes,
    // which would put 伊藤 before 阿部 and 'ｱ' last. Sum(a) over 1000.1, 0.2 and -1000 must be exactly
    // 0.3, without the tail that adding doubles leaves.
    for (const auto& [query, result] : std::initializer_list<std::pair<const char*, const char*>>{
             {"SELECT Sum(no)/Count(*), Avg(no), Max(day), Count(name)%1",
              "3.66666666666667|3.66666666666667|2026/01/06 9:05:00|2"},
             {"SELECT First(name), Last(no), StDev(no), Round(VarP(no),6)%1",
              "Abc|2|2.88675134594813|5.555556"},
             {"SELECT no%1 WHERE name='ｱｲｳ' Or name='abc' ORDER BY no", "2 ; 7"},
             {"SELECT no%1 WHERE day>=#1/6/2026#", "2"},
             {"SELECT {fn LCase(name)}%1 WHERE day={d '2026-01-05'}", "abc"},
             {"SELECT TOP 1 no, name%1 ORDER BY no", "2|アイウ ; 2|Null"},  // equal ones as well
             {"SELECT no AS n, Count(*) AS c%1 GROUP BY no HAVING Count(*)>1 ORDER BY 1", "2|2"},
             {"SELECT name%1 WHERE t.no In (7,8);", "Abc"},
             {"SELECT Sum(a), Sum(a)=0.3 FROM (SELECT 1000.1 AS a UNION ALL SELECT 0.2 UNION ALL"
              " SELECT -1000)",
              "0.3|-1"},
             {"SELECT Avg(a)=0.1 FROM (SELECT 0.1 AS a UNION ALL SELECT 0 UNION ALL SELECT 0.2)",
              "-1"},
             {"SELECT TOP 1 *%1 ORDER BY no DESC", "7|Abc|2026/01/05"},
             {"SELECT DISTINCTROW no%1 ORDER BY no", "2 ; 2 ; 7"},
             {"SELECT DISTINCT Left(a,1) FROM (SELECT 'abc' AS a UNION ALL SELECT 'Axy' UNION ALL"
              " SELECT 'ａ')",
              "a"},
             {"SELECT Count(*) FROM (SELECT Left(a,1) AS k FROM (SELECT 'abc' AS a UNION ALL"
              " SELECT 'Axy' UNION ALL SELECT 'ｱ' UNION ALL SELECT 'あ')) GROUP BY k",
              "2 ; 2"},
             {"SELECT Count(*) FROM (SELECT Left('abc',1) AS k UNION SELECT 'A')", "1"},
             {"SELECT a FROM (SELECT '鈴木' AS a UNION ALL SELECT '阿部' UNION ALL SELECT '伊藤'"
              " UNION ALL SELECT 'ｱ' UNION ALL SELECT 'イ') ORDER BY a",
              "ｱ ; イ ; 阿部 ; 伊藤 ; 鈴木"},
         })
        EXPECT_EQ(ask({QString(query).replace("%1", kTable), {}}), result) << query;
}

TEST_F(AccessQueries, KnowTheTablesAndTheirColumns) {
    // Customer 2 has two lines and customer 1 none, so a join repeats 鈴木 and drops 佐藤. The two
    // codes in 商品 differ only in width and must still match.
    fill(
        "CREATE TABLE 顧客 (番号 INTEGER, 氏名 TEXT);"
        "CREATE TABLE 明細 (顧客番号 INTEGER, 商品コード TEXT);"
        "CREATE TABLE 商品 (コード TEXT COLLATE access, 旧コード TEXT COLLATE access);"
        "CREATE VIEW 名簿 AS SELECT 番号 FROM 顧客;"  // like a saved query
        "INSERT INTO 顧客 VALUES (1, '佐藤'), (2, '鈴木');"
        "INSERT INTO 明細 VALUES (2, '07'), (2, '8');"
        "INSERT INTO 商品 VALUES ('A1', 'Ａ１')");
    // DISTINCTROW drops repeats only by the tables whose columns are selected: 氏名 alone gives 鈴木
    // once, but with 商品コード both lines stay. A sub-query's table does not count for this. Column
    // types decide comparisons: ' 2' meets a number column as 2, and the text '07' equals 7.
    // Errors come back from ask() as text, so they are compared like results.
    for (const auto& [query, result] : std::initializer_list<std::pair<const char*, const char*>>{
             {"顧客", "1|佐藤 ; 2|鈴木"},
             {" [顧客] ", "1|佐藤 ; 2|鈴木"},
             {"SELECT DISTINCTROW 氏名 AS a FROM 顧客 INNER JOIN 明細 ON 番号 = 顧客番号", "鈴木"},
             {"SELECT DISTINCTROW 氏名, 商品コード FROM 顧客 INNER JOIN 明細 ON 番号 = 顧客番号",
              "鈴木|07 ; 鈴木|8"},
             {"SELECT DISTINCTROW 氏名, (SELECT Count(*) FROM 明細) AS c FROM 顧客 INNER JOIN 明細"
              " ON 番号 = 顧客番号",
              "鈴木|2"},
             {"SELECT DISTINCTROW 番号 FROM 名簿, 明細",
              "Accessのクエリーの DISTINCTROW は使えません。"},
             {"SELECT 商品コード FROM 明細 WHERE 顧客番号 = ' 2' AND 商品コード = 7", "07"},
             {"SELECT b.旧コード FROM 商品 AS a LEFT JOIN 商品 AS b ON a.コード = b.旧コード",
              "Ａ１"},
             {"SELECT 氏名 FROM 顧客 WHERE 番号 IN (SELECT 顧客番号 FROM 明細)", "鈴木"},
             {"SELECT コード FROM 商品 WHERE Left('ａ１',2) IN (SELECT コード FROM 商品)", "A1"},
             {"SELECT 住所 FROM 顧客", "列 住所 がありません。"},
             {"請求", "テーブル 請求 がありません。"},
             {"SELECT 番号 FROM 顧客 AS a, 顧客 AS b",
              "列 番号 は複数のテーブルにあります。テーブル名も指定して下さい。"},
         })
        EXPECT_EQ(ask({query, {}}), result) << query;
}

// SQLite would read the lines first and look up the customer of each.
TEST_F(AccessQueries, KeepTheLinesOfACustomerTogether) {
    fill(
        "CREATE TABLE 支店 (コード TEXT, 番号 INTEGER);"
        "CREATE TABLE 顧客 (番号 INTEGER, 氏名 TEXT, 支店 TEXT);"
        "CREATE TABLE 明細 (顧客番号 INTEGER, 品 INTEGER);"
        "CREATE INDEX 主キー ON 顧客 (番号);"
        "INSERT INTO 支店 VALUES ('A', 1);"
        "INSERT INTO 顧客 VALUES (3, '佐藤', 'A'), (1, '鈴木', 'A');"
        "INSERT INTO 明細 VALUES (1, 10), (3, 20), (9, 30), (1, 40), (3, 50);"
        "CREATE TABLE MSysObjects (Id INTEGER, Name TEXT);"
        "CREATE TABLE MSysQueries"
        " (ObjectId INTEGER, Attribute, Name1, Name2, Expression, Flag, \"Order\");"
        "INSERT INTO MSysObjects VALUES (1, '一覧');"
        "INSERT INTO MSysQueries (ObjectId, Attribute, Name1, Name2, Expression) VALUES"
        " (1, 5, '顧客', Null, Null), (1, 5, '明細', Null, Null), (1, 6, Null, Null, '氏名'),"
        " (1, 6, Null, Null, '品'), (1, 7, '顧客', '明細', '番号=顧客番号')");
    // Customers in stored order, each with its lines in stored order. Reading the lines first
    // would give 10, 20, 40, 50 instead.
    const std::string lines = "佐藤|20 ; 佐藤|50 ; 鈴木|10 ; 鈴木|40";
    // Sorting by a column that is equal everywhere must leave this order alone, and TOP 1 then
    // returns all four ties. In the last query the outer sum does not depend on order, but TOP 2
    // inside does: 20+50 is 70, while lines read first would give 10+20.
    for (const auto& [query, result] : std::initializer_list<std::pair<const char*, std::string>>{
             {"氏名, 品 FROM 顧客 INNER JOIN 明細 ON 番号=顧客番号", lines},
             {"氏名, 品 FROM 顧客 RIGHT JOIN 明細 ON 番号=顧客番号", lines + " ; Null|30"},
             {"氏名, 品 FROM 支店 INNER JOIN (顧客 INNER JOIN 明細 ON 顧客.番号=明細.顧客番号)"
              " ON 支店.コード=顧客.支店 ORDER BY コード",
              lines},
             // Inside the brackets there is one 番号 only.
             {"氏名, 品 FROM 支店 INNER JOIN (顧客 INNER JOIN 明細 ON 番号=顧客番号) ON コード=支店"
              " ORDER BY 氏名, 品",
              lines},
             // All of them are equal to the first one.
             {"TOP 1 氏名, 品 FROM 顧客, 明細 WHERE 番号=顧客番号 ORDER BY 支店", lines},
             {"* FROM 一覧", lines},
             {"Sum(品), (SELECT Sum(品) FROM (SELECT TOP 2 * FROM 一覧)) FROM 一覧", "120|70"},
         })
        EXPECT_EQ(ask({QString("SELECT ") + query, {}}), result) << query;
}

// Each of these took a time that doubled with every word, or ended without an answer.
TEST_F(AccessQueries, TakeLongConditions) {
    const QString text = QString("あいうえお").repeated(2000);
    // The text has 10000 characters and no x, so the second pattern fails only at its end, after
    // which a simple matcher would retry every position of every "*".
    EXPECT_EQ(ask({"SELECT ? Like '*い*う*お*い*え*お*あ*', ? Like '*い*う*お*い*え*お*あ*x'",
                   {{DatabaseValue::kText, text}, {DatabaseValue::kText, text}}}),
              "-1|0");
    // The list needs -1, because each In after the first tests the -1 of the one before. Writing
    // the left side twice per In would double the SQL 18 times.
    EXPECT_EQ(ask({"SELECT 1" + QString(" In (1,2,-1)").repeated(18), {}}), "-1");
    const auto row = [](const char* part) { return QString(part).repeated(200); };
    // Each repeat adds 5-6, so 1-200 gives -199; each pair of dates adds one day, so 7+200 gives
    // 207.
    EXPECT_EQ(ask({"SELECT 1" + row("+5-2*3") + ", 'a'" + row(" & Null & ''") + ", 7" +
                       row("+#1/2/2026#-#1/1/2026#") + ", 1+Null" + row("*2"),
                   {}}),
              "-199|a|207|Null");
    // And binds before Or, so each repeat of the first chain adds a false. In the last one, false
    // values after Null leave it Null.
    EXPECT_EQ(ask({"SELECT 1=2" + row(" Or 1=1 And 2=1") + ", 1=1" + row(" And 1=1") +
                       ", 1=2 Or Null" + row(" Or 1=2"),
                   {}}),
              "0|-1|Null");
}

TEST_F(AccessQueries, NeverGiveAWrongValue) {
    // Only part of the message is compared, so the rest of its wording may change; the part must
    // name the cause, such as the function or the column.
    for (const auto& [query, reason] : std::initializer_list<std::pair<const char*, const char*>>{
             {"SELECT DLookup('a','b')", "DLookup()"},
             {"TRANSFORM Sum(a) SELECT b FROM c", "TRANSFORM"},
             {"DELETE FROM a", "DELETE"},
             {"SELECT 1/0", "0 で除算しました。"},
             {"SELECT 'x'*2", "データ型が一致しません。"},
             {"SELECT Format(1,'0.0E+00')", "0.0E+00"},
             {"SELECT nothing", "nothing"},
             {"SELECT 'open", "'open"},
         })
        EXPECT_NE(ask({query, {}}).find(reason), std::string::npos) << ask({query, {}});
}

// Sub-queries ask with the values of a record.
TEST_F(AccessQueries, TakeValuesAsTheyAre) {
    // Binds the value to the "?" of the condition and gives the number of matching records of
    // kTable as text.
    const auto count = [&](const char* condition, const DatabaseValue& value) {
        return ask({QString("SELECT Count(*)") + kTable + " WHERE " + condition, {value}});
    };
    EXPECT_EQ(count("day=?", {DatabaseValue::kDate, "2026/01/06 9:05:00"}), "1");
    // A text is compared with a date column as a date.
    EXPECT_EQ(count("day=?", {DatabaseValue::kText, "2026/01/05"}), "1");
    EXPECT_EQ(count("no=?", {DatabaseValue::kNumber, "2"}), "2");
    EXPECT_EQ(count("no=?", {DatabaseValue::kText, "2"}), "2");
    // Written into the query, this text would close the quotes and make the condition true for
    // every record; as a value it equals no name.
    EXPECT_EQ(count("name=?", {DatabaseValue::kText, "' Or ''='"}), "0");
    // no=7 is -1 for one record and 0 for the two others.
    EXPECT_EQ(count("(no=7)=?", {DatabaseValue::kTruth, "-1"}), "1");
}

}  // namespace
}  // namespace designer
