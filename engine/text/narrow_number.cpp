/*
 * Tells whether a text is a single number, and fits such a number to its line by taking away
 * blanks and then selecting ever narrower fonts. The constructor changes both the caller's
 * characters and the font in the context's text state, and measures again after each successful
 * selection, so that the widths match the selected font. The object must outlive the drawing of
 * the line, since its destructor selects the old font again.
 */
#include "engine/text/narrow_number.h"

#include <algorithm>

#include "engine/form/number_text.h"
#include "engine/output/context.h"
#include "engine/text/fonts.h"
#include "engine/text/measure.h"
#include "engine/text/text_chars.h"

namespace ox {
namespace {

constexpr std::u16string_view kLineEnds = u"\r\n";
constexpr std::u16string_view kBlanks = u" \u3000";
constexpr std::u16string_view kDigits = u"0123456789０１２３４５６７８９";
constexpr std::u16string_view kBefore = u" \u3000¥￥\\$＄€£金+-−－△▲(（.．";
constexpr std::u16string_view kBehind = u" \u3000-−－)）.．※*";
constexpr std::u16string_view kUnits =  // between blanks
    u" 円 円也 銭 ドル ユーロ 個 ヶ ケ コ 枚 本 冊 部 台 件 点 式 組 箱 袋 缶 束 巻 足 着 脚 丁 杯 "
    u"匹 頭 羽 セット ケース 人 名 回 泊 歳 才 年 月 日 時間 時 分 秒 階 号 番 坪 畳 % ％ ‰ ° ℃ "
    u"mm cm m km ㎜ ㎝ ㎞ ㎡ ㎥ g kg t ㎏ トン ml l L kW kWh pt ";

}  // namespace

bool isOneNumber(std::u16string_view text) {
    text = text.substr(0, text.find_last_not_of(kLineEnds) + 1);
    const std::size_t first = text.find_first_of(kDigits), last = text.find_last_of(kDigits);
    if (first == text.npos || text.find_first_of(kLineEnds) != text.npos) return false;
    // For "¥1,234 円" the rest behind the last digit is " 円", trimmed to "円" and looked up with a
    // blank on each side, so that part of a longer unit is no match.
    std::u16string_view unit = text.substr(last + 1);
    unit.remove_prefix(std::min(unit.find_first_not_of(kBehind), unit.size()));
    unit = unit.substr(0, unit.find_last_not_of(kBehind) + 1);
    return text.find_first_not_of(kBefore) == first &&
           (unit.empty() || kUnits.find(u' ' + std::u16string(unit) + u' ') != kUnits.npos) &&
           readNumber(text.substr(first, last + 1 - first));
}

NarrowNumber::NarrowNumber(OutputContext& context, std::u16string_view text,
                           std::vector<TextChar>& chars, const LineRules& rules,
                           std::int64_t extent)
    : context_(context), font_(context.text->font) {
    std::erase_if(chars, [](const TextChar& c) { return c.lineEnd; });
    std::int64_t excess = lineLength(chars, rules) - extent;
    const auto givesWay = [&](const TextChar& c) {
        if (excess <= 0 || kBlanks.find(c.unit) == kBlanks.npos) return false;
        excess -= lineLength({&c, 1}, rules) + rules.breaking.pitch;
        return true;
    };
    // The predicate holds excess by reference, so even copies of it count down the same value, and
    // blanks at the end go only if those in front were not enough.
    chars.erase(chars.begin(), std::ranges::find_if_not(chars, givesWay));
    while (!chars.empty() && givesWay(chars.back())) chars.pop_back();

    line_ = {0, chars.size(), true, true, excess > 0};
    if (excess <= 0) return;

    // Letters come closer to each other before they become narrower. Those that overlap go on to do
    // so by the same part. A few percent are left to the distance alone: on a screen the next
    // narrower font has a whole pixel less.
    LineRules touching = rules;
    touching.breaking.pitch = 0;
    std::int64_t length = lineLength(chars, touching);
    const double part = double(extent) / std::min(length, lineLength(chars, rules));
    // With a length of 1000 that a negative pitch brings to 900 and an extent of 450, part is 0.5
    // and room is 500.
    const auto room = static_cast<std::int64_t>(length * part);
    TextFont font = font_;
    std::int32_t& size = rules.breaking.measureHeights ? font.size : font.widthPercent;
    while (length - length / 32 > room && size > 1) {
        const std::int32_t before = size;
        // Each pass takes off at least 1, so the loop ends even where rounding or the font leaves
        // the length as it was.
        size =
            static_cast<std::int32_t>(std::clamp<std::int64_t>(size * room / length, 1, size - 1));
        // Upright letters of a column become lower, not narrower.
        if (rules.breaking.measureHeights) font.widthPercent = font.widthPercent * before / size;
        if (selectTextFonts(context, font) == kNoFont) return;
        measureCharacters(*context.text, TextMeasure(context), text, chars);
        length = lineLength(chars, touching);
    }
}

NarrowNumber::~NarrowNumber() {
    if (context_.text->font != font_) selectTextFonts(context_, font_);
}

}  // namespace ox
