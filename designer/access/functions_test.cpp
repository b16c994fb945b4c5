// Expressions of Access queries and their values, as Access is documented for Japanese settings.
#include "designer/access/test_access.h"

namespace designer {
namespace {

using Values = std::initializer_list<std::pair<const char*, const char*>>;

struct AccessFunctions : AccessQueries {
    void expect(Values values) {
        for (const auto& [expression, value] : values)
            EXPECT_EQ(ask({QString("SELECT ") + expression, {}}), value) << expression;
    }
};

// 0: exactly as it is written. 1: in any letter case, width and kind of kana.
TEST_F(AccessFunctions, FindTextsAsTheyCompareThem) {
    expect({
        {"'ABC'='abc', 'アイウ'='ｱｲｳ', 'アイウ'='あいう', 'ガ'='ｶﾞ', 'ガ'='カ'", "-1|-1|-1|-1|0"},
        {"'あ' In ('ｱ'), 'ｲ' Between 'あ' And 'ウ', Switch('ａ'='A',1), IIf('ｱ'<>'あ',1,2)",
         "-1|-1|1|2"},
        {"StrComp('ア','ｱ'), StrComp('ABCD','abcd',1), StrComp('ABCD','abcd',0)", "0|0|-1"},
        {"StrComp('い','ア'), StrComp('a','B'), StrComp(Null,'a')", "1|-1|Null"},

        {"InStr('abc','B'), InStr('アイウ','ｲ'), InStr('アイウ','い'), InStr('Ａ１','1')",
         "2|2|2|2"},
        {"InStr('ｶﾞｷﾞｱ','ア'), InStr('ｶﾞｷﾞｱ','ギ'), InStr('ガギア','ｷﾞｱ')", "5|3|2"},
        // Both letters of ｶﾞ are found too.
        {"InStr('ｶﾞｽ','ｶ'), InStr('ｶﾞｽ','ﾞ'), InStr('ガス','ｶ'), InStrRev('ｶﾞｶﾞ','ｶ',-1,1),"
         " Replace('ｶﾞｽガ','ｶ','x',1,-1,1)",
         "1|2|0|3|xﾞｽガ"},
        {"InStr(1,'アイウ','い',0), InStr(1,'abc','B',0), InStr(1,'アイウ','い',1)", "0|0|2"},
        {"InStr(4,'XXpXXpXXPXXP','P',1), InStr(1,'XXpXXpXXPXXP','P',0)", "6|9"},
        {"InStr('',''), InStr('','a'), InStr('abc',''), InStr(2,'abc',''), InStr(4,'abc','a')",
         "0|0|1|2|0"},
        {"InStr(Null,'a'), InStr('a',Null)", "Null|Null"},

        {"InStrRev('abcabc','b'), InStrRev('abcabc','b',4), InStrRev('abcabc','bc',5)", "5|2|2"},
        {"InStrRev('abc','B'), InStrRev('アイ','ｲ'), InStrRev('ｶﾞｲ','い',-1,1)", "0|0|3"},
        {"InStrRev('abc','a',9), InStrRev('','a'), InStrRev('abc','a',3), InStrRev('abc','a',0)",
         "0|0|1|0"},

        {"Replace('abcabc','b','xy'), Replace('abcabc','b','',3), Replace('aaa','a','b',1,2)",
         "axycaxyc|cac|bba"},
        {"Replace('ABC','b','x'), Replace('ABC','b','x',1,-1,1)", "ABC|AxC"},
        {"Replace('ｶﾞｲｶﾞｲ','い','x',1,-1,1), Replace('ｶﾞｲｶﾞｲ','ガ','x',1,-1,1)", "ｶﾞxｶﾞx|xｲxｲ"},
        {"Replace('abc','','x'), Replace('abc','b','x',1,0), Replace('abc','b','x',9)", "abc|abc|"},
    });
}

TEST_F(AccessFunctions, KnowThePatternsOfLike) {
    expect({
        {"'アイウ' Like 'ｱ*', 'アイウ' Like '*い*', 'ｶﾞｽ' Like 'ガ*', 'Ａ社' Like 'a*'",
         "-1|-1|-1|-1"},
        {"'ｶﾞｽ' Like 'ｶ*', 'ｱﾊﾟｰﾄ' Like 'ｱﾊ*', 'ｶﾞｽ' Like '??ｽ', 'ｶﾞｽ' Like '?ｽ',"
         " 'ガス' Like 'ｶ*'",
         "-1|-1|-1|-1|0"},
        {"'ｱｲｳ' Like '[ｦ-ﾟ]*', 'A1' Like '[!ｦ-ﾟ]*', 'a b' Like 'a[ -~]b', '東京' Like '*[ -~]*',"
         " 'ab' Like 'a[]b*'",
         "-1|-1|-1|0|-1"},
        {"'ｳｴﾉ' Like '[あ-お]*', 'うえの' Like '[ア-オ]*', 'かさい' Like '[ア-オ]*'", "-1|-1|0"},
        {"'aM5b' Like 'a[L-P]#[!c-e]', 'BAT123khg' Like 'B?T*', 'CAT123khg' Like 'B?T*'",
         "-1|-1|0"},
        {"'a*a' Like 'a[*]a', 'aaa' Like 'a[*]a', 'a[a' Like 'a[[]a', '＊' Like '*a*'",
         "-1|0|-1|0"},
        {"'F' Like '[A-Z]', 'F' Like '[!A-Z]', '-' Like '[-0-9]', '-' Like '[0-9-]'", "-1|0|-1|-1"},
        {"'㈱アイ' Like '?アイ', '東京都' Like '東京', Null Like '*', '' Like '*'", "-1|0|Null|-1"},
        {"'axb' Like 'a.b', 'a\\b' Like 'a\\b', 'a＊b' Like '*＊*', 'ab' Like '*＊*'", "0|-1|-1|0"},
    });
}

TEST_F(AccessFunctions, CutAndConvertTexts) {
    expect({
        {"Len('東京都'), Left('abc',5), Right('東京都',2), Mid('abcdef',3,2), Mid('abc',5)",
         "3|abc|京都|cd|"},
        {"Len(Null), Left(Null,1), UCase(Null)", "Null|Null|Null"},
        {"'[' & Trim('  a b　') & ']', '[' & LTrim(' a ') & ']', '[' & RTrim(' a ') & ']'",
         "[a b]|[a ]|[ a]"},
        {"UCase('abcａ'), LCase('XYZ'), StrReverse('あいう'), Space(2) & 'a', String(3,'*')",
         "ABCＡ|xyz|ういあ|  a|***"},
        {"StrConv('Abc',1), StrConv('Abc',2), StrConv('jOHN smith',3)", "ABC|abc|John Smith"},
        {"StrConv('ｶﾞ A1',4), StrConv('ガ　Ａ１',8)", "ガ　Ａ１|ｶﾞ A1"},
        {"StrConv('あいう abc',16), StrConv('アイウ abc',32), StrConv('ｶﾞｲ',36)",
         "アイウ abc|あいう abc|がい"},
        {"Asc('A'), Asc('あ'), AscW('あ'), Chr(65), Chr(Asc('あ')), ChrW(12354), ChrW(AscW('ｱ'))",
         "65|-32096|12354|A|あ|あ|ｱ"},
        {"Str(459), Str(-459.65), Str(0.5), Str(-0.5), Str(0)", " 459|-459.65| .5|-.5| 0"},
        {"Val('24 and 57'), Val(' 1615 198th Street'), Val('.5'), Val('a1'), Val('&HFFFF')",
         "24|1615198|0.5|0|-1"},
    });
}

TEST_F(AccessFunctions, RoundAndConvertNumbers) {
    expect({
        {"Int(99.8), Fix(99.2), Int(-99.8), Fix(-99.8), Abs(-50.3), Sgn(-2.4), Sgn(0), Sqr(4)",
         "99|99|-100|-99|50.3|-1|0|2"},
        {"Exp(0), Log(1), Sin(0), Cos(0), Tan(0), Round(Atn(1)*4,8)", "1|0|0|1|0|3.14159265"},
        {"Round(0.5), Round(1.5), Round(-2.5), Round(0.12335,4)", "0|2|-2|0.1234"},
        {"CInt(0.5), CInt(1.5), CLng('2.5'), CByte(255), CInt(-32768), CCur(1.23456)",
         "0|2|2|255|-32768|1.2346"},
        {"Hex(459), Oct(459), CBool(5), CDbl('1,234.5'), CStr(1.50), CSng(1/3)",
         "1CB|713|-1|1234.5|1.5|0.3333333"},
        {"IsNumeric('1,234'), IsNumeric('12a'), IsNumeric(Null), IsNumeric(''), IsNumeric(Date())",
         "-1|0|0|0|0"},
        {"IsNull(Null), IsNull(''), Nz(Null,'-'), Nz(5,'-')", "-1|0|-|5"},
        {"Choose(1.7,'a','b'), Choose(3,'a','b'), Switch(1=2,'a'), IIf(Null,'a','b')",
         "b|Null|Null|b"},
    });
}

TEST_F(AccessFunctions, WorkWithDates) {
    expect({
        {"DatePart('yyyy',#8/15/2026#), DatePart('q',#8/15/2026#), DatePart('m',#8/15/2026#),"
         " DatePart('d',#8/15/2026#), DatePart('y',#3/1/2024#)",
         "2026|3|8|15|61"},
        {"DatePart('h',#17:04:23#), DatePart('n',#17:04:23#), DatePart('s',#17:04:23#)", "17|4|23"},
        {"Year(#2/29/2024#), Month('2026/3/1'), Day(#2/29/2024#), Hour(#9:05:07 PM#),"
         " Minute(#9:05:07 PM#), Second(#9:05:07 PM#), Year(Null)",
         "2024|3|29|21|5|7|Null"},

        // January 1 was a Thursday in 2026. Weeks begin on Sunday or as the next value says, the
        // first one with January 1, four days (2) or all of them (3).
        {"DatePart('ww',#1/3/2026#), DatePart('ww',#1/4/2026#), DatePart('ww',#1/4/2026#,2),"
         " DatePart('ww',#12/31/2026#)",
         "1|2|1|53"},
        {"DatePart('ww',#1/1/2027#,2,1), DatePart('ww',#1/1/2027#,2,2),"
         " DatePart('ww',#1/1/2027#,2,3)",
         "1|53|52"},
        {"Weekday(#1/4/2026#), Weekday(#1/4/2026#,2), Weekday(#1/4/2026#,0),"
         " DatePart('w',#1/5/2026#)",
         "1|7|1|2"},
        {"WeekdayName(1), WeekdayName(2,False,0), WeekdayName(1,True,2), WeekdayName(7,True,2)",
         "日曜日|月曜日|月|日"},
        {"MonthName(8)", "8月"},

        {"DateAdd('m',1,#1/31/2024#), DateAdd('m',-1,#3/31/2026#), DateAdd('yyyy',1,#2/29/2024#)",
         "2024/02/29|2026/02/28|2025/02/28"},
        {"DateAdd('q',1,#11/30/2025#), DateAdd('ww',-1,#1/1/2026#), DateAdd('d',1,#12/31/2026#)",
         "2026/02/28|2025/12/25|2027/01/01"},
        {"DateAdd('h',25,#1/1/2026#), DateAdd('n',-1,#1/1/2026#), DateAdd('s',90,#9:05:00#)",
         "2026/01/02 1:00:00|2025/12/31 23:59:00|9:06:30"},

        {"DateDiff('yyyy',#12/31/2025#,#1/1/2026#), DateDiff('q',#3/31/2026#,#4/1/2026#),"
         " DateDiff('m',#3/1/2026#,#1/31/2026#), DateDiff('d',#2/28/2024#,#3/1/2024#)",
         "1|1|-2|2"},
        {"DateDiff('ww',#1/3/2026#,#1/4/2026#), DateDiff('ww',#1/3/2026#,#1/4/2026#,2),"
         " DateDiff('w',#1/3/2026#,#1/9/2026#), DateDiff('w',#1/3/2026#,#1/10/2026#)",
         "1|0|0|1"},
        {"DateDiff('h',#9:59:00#,#10:01:00#), DateDiff('n',#9:59:59#,#10:01:00#),"
         " DateDiff('s',#10:01:00#,#9:59:00#)",
         "1|2|-120"},

        {"DateSerial(2026,3,0), DateSerial(2026,14,1), DateSerial(1990-10,8-2,1-1),"
         " DateSerial(29,1,1)",
         "2026/02/28|2027/02/01|1980/05/31|2029/01/01"},
        {"TimeSerial(12-6,-15,0), TimeValue('4:35:17 PM'), DateValue('2026/1/5 9:05')",
         "5:45:00|16:35:17|2026/01/05"},
        {"IsDate('2026/1/5'), IsDate('abc'), IsDate(5), IsDate(Null)", "-1|0|0|0"},
    });
}

TEST_F(AccessFunctions, FormatDates) {
    expect({
        {"Format(#1/27/1993 17:04:23#,'h:m:s'), Format(#1/27/1993#,'dddd, mmm d yyyy'),"
         " Format(#17:04:23#,'hh:nn:ss AM/PM')",
         "17:4:23|Wednesday, Jan 27 1993|05:04:23 PM"},
        {"Format(#1/5/2026#,'yy/mm/dd'), Format(#1/5/2026#,'yyyymmdd'), Format(#1/5/2026#,'aaaa')",
         "26/01/05|20260105|月曜日"},
        {"Format(#4/30/2019#,'ggge/m/d'), Format(#5/1/2019#,'gge/m/d'), Format(#1/7/1989#,'gee')",
         "平成31/4/30|令1/5/1|S64"},
        {"Format(#1/4/2026#,'ww'), Format(#1/4/2026#,'ww',2), Format(#1/1/2027#,'ww',2,2)",
         "2|1|53"},
        {"Format(#1/4/2026#,'w'), Format(#1/4/2026#,'w',2), Format(#1/4/2026#,'aaa',2)", "1|7|日"},
        {"Format(#1/5/2026 9:05#,'Short Date'), Format(#1/5/2026 9:05#,'Long Date'),"
         " Format(#1/5/2026 9:05#,'Short Time'), Format(#1/5/2026 9:05#,'Long Time')",
         "2026/01/05|2026年1月5日|09:05|9:05:00"},
        {"FormatDateTime(#1/5/2026 9:05#), FormatDateTime(#1/5/2026 9:05#,2),"
         " FormatDateTime(#1/5/2026 9:05#,4)",
         "2026/01/05 9:05:00|2026/01/05|09:05"},
    });
}

TEST_F(AccessFunctions, FormatNumbersAndTexts) {
    expect({
        {"Format(5459.4,'##,##0.00'), Format(334.9,'###0.00'), Format(5,'0.00%'), Format(0,'#')",
         "5,459.40|334.90|500.00%|"},
        {"Format(-5,'0;(0)'), Format(0,'0;;\\Z\\e\\r\\o'), Format(-5,'0;;\\Z\\e\\r\\o'),"
         " Format(1234567,'#,##0,'), Format(.5,'#.##')",
         "(5)|Zero|-5|1,235|.5"},
        {"Format(1234.5,'Currency'), Format(1234.5,'Standard'), Format(.256,'Percent'),"
         " Format(1234.5,'Fixed'), Format(0,'Yes/No')",
         "¥1,235|1,234.50|25.60%|1234.50|No"},
        {"FormatNumber(1234.567), FormatNumber(2.5,0), FormatCurrency(1234), FormatPercent(0.5,0)",
         "1,234.57|3|¥1,234|50%"},
        {"Format('HELLO','<'), Format('This is it','>'), Format('abc','@@@@@'),"
         " Format('abc','&&&&&'), Format('1234567','@@@-@@@@'), Format('abc','0')",
         "hello|THIS IS IT|  abc|abc|123-4567|abc"},
    });
}

TEST_F(AccessFunctions, RefuseWhatHasNoValue) {
    for (const char* const expression :
         {"Left('a',-1)", "Mid('a',0)", "Space(-1)", "InStr(0,'a','a')", "Replace('a','a','b',0)",
          "Asc('')", "Chr(70000)", "ChrW(70000)", "MonthName(13)", "WeekdayName(8)",
          "DatePart('x',Date())", "Weekday(Date(),8)", "Format(Date(),'ww',8)", "Sqr(-1)",
          "Log(0)"})
        EXPECT_EQ(ask({QString("SELECT ") + expression, {}}),
                  "プロシージャの呼び出し、または引数が不正です。")
            << expression;
}

}  // namespace
}  // namespace designer
