// Edit masks: how the value of a field is shown. "#,##0.00", "&&&&", "YYYY/MM/DD HH:NN".
#pragma once

#include <QString>
#include <array>

namespace designer {

// As it is typed while an input method is on: ＃、＃＃０ is #,##0, and ＹＹ年 is YY年.
QString withPlainSigns(QString mask);

// False for a text that mixes mask characters wrongly, such as "0#" or "&@". A text without any
// mask character is fine. To be asked with the text as it would be after an input.
// Nothing is printed by a mask with a line break, but old forms have such masks: `mayBreak` looks
// at the characters alone.
bool isEditMask(const QString& mask, bool mayBreak = false);
bool hasBreak(const QString& mask);

inline constexpr std::array<const char16_t*, 7> kDateMasks = {
    u"YYYY/MM/DD",   u"MM/DD",         u"YYYY年MM月DD日", u"MM月DD日",
    u"GE年MM月DD日", u"GGE年MM月DD日", u"GGGE年MM月DD日"};
inline constexpr std::array<const char16_t*, 4> kTimeMasks = {u"HH:NN:SS", u"HH:NN",
                                                              u"HH時NN分SS秒", u"HH時NN分"};

// What the controls of the mask page say.
struct EditMask {
    enum class Kind { kText, kNumber, kDate };
    Kind kind = Kind::kText;

    int columns = 0;          // 桁数
    bool fillBlanks = false;  // 空白詰めあり

    int digits = 2;    // 整数部桁数
    int decimals = 2;  // 小数点以下桁数
    bool comma = false;
    bool zeroFill = false;  // 前ｾﾞﾛ詰め; zeroHide is disabled and does not count then
    bool zeroHide = false;

    bool withDate = false;
    int date = -1;  // of kDateMasks, -1 none
    bool withTime = false;
    int time = -1;

    bool operator==(const EditMask&) const = default;
};

QString buildEditMask(const EditMask& settings);
// The settings of the other kinds stay as they are given. An empty mask is a date without parts.
EditMask parseEditMask(const QString& text, EditMask settings = {});

}  // namespace designer
