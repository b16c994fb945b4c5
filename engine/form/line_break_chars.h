// The characters that new forms, and pages without a form, keep from the ends of lines. UTF-8.
#pragma once

namespace ox {

inline constexpr const char* kUsualLineHeadChars =  // that may not begin a line
    "、。，．・：；？！゛゜ヽヾゝゞ々ー’）〕］｝〉》」』】°'′″℃￠％ぁぃぅぇぉっゃゅょゎ"
    "ァィゥェォッャュョヮヵヶ!%),.:;?]}｡｣､･ｧｨｩｪｫｬｭｮｯｰﾞﾟ";
inline constexpr const char* kUsualLineEndChars =  // that may not end a line
    "‘（〔［｛〈《「『【￥＄$([\\{｢";

}  // namespace ox
