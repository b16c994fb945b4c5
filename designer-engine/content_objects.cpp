#include "designer-engine/content_objects.h"

#include "designer-engine/call.h"
#include "designer-engine/info_fields.h"
#include "designer-engine/selection.h"
#include "designer-engine/single_object.h"
#include "designer-engine/text_argument.h"

namespace ox {
namespace {

template <class Info>
std::optional<NewObject> objectOf(const Info& info, const char* content) {
    const auto text = givenText(content, info.contentLen);
    if (!text) return std::nullopt;
    return textObject(kKindOf<Info>, newRecord(info), *text);
}

}  // namespace

template <class Info>
std::int32_t createContentObject(FormDocument& document, const Info& info, const char* content) {
    return putObject<RecordOf<Info>>(document, false, kKindOf<Info>, objectOf(info, content));
}

template <class Info>
std::int32_t replaceContentObject(FormDocument& document, const Info& info, const char* content) {
    return putObject<RecordOf<Info>>(document, true, kKindOf<Info>, objectOf(info, content));
}

template <class Info>
std::int32_t changeContentObject(FormDocument& document, const Info& info) {
    auto* record = onlySelected<RecordOf<Info>>(document, kKindOf<Info>);
    if (!record || record->textLen != info.contentLen || !infoDiffers(info, *record))
        return kRefused;
    return changeSelected(document, false, [&] { storeInfo(info, *record); });
}

template <class Info>
std::optional<ContentObject<Info>> selectedContentObject(FormDocument& document) {
    const auto* record = onlySelected<RecordOf<Info>>(document, kKindOf<Info>);
    if (!record) return std::nullopt;
    ContentObject<Info> object{};
    readInfo(*record, object.info);
    object.info.contentLen = record->textLen;
    object.content = document.form.section().text(kKindOf<Info>, document.designer.selectedIndex);
    return object;
}

template std::int32_t createContentObject(FormDocument&, const GridInfo&, const char*);
template std::int32_t createContentObject(FormDocument&, const BigInfo&, const char*);
template std::int32_t replaceContentObject(FormDocument&, const GridInfo&, const char*);
template std::int32_t replaceContentObject(FormDocument&, const BigInfo&, const char*);
template std::int32_t changeContentObject(FormDocument&, const GridInfo&);
template std::int32_t changeContentObject(FormDocument&, const BigInfo&);
template std::optional<ContentObject<GridInfo>> selectedContentObject(FormDocument&);
template std::optional<ContentObject<BigInfo>> selectedContentObject(FormDocument&);

}  // namespace ox
