// Lists of fields and fonts, and the numbers and names of new ones.
#include <algorithm>
#include <string>

#include "designer-engine/call.h"
#include "designer-engine/form_fonts.h"
#include "engine/api/form_queries.h"
#include "engine/form/cut_text.h"
#include "engine/form/field_names.h"
#include "engine/form/field_values.h"
#include "engine/form/token_list.h"

using namespace ox;

namespace {

// list(section) into the caller's buffer.
template <class List>
std::int32_t copyList(std::int32_t form, char* out, List list) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            copyOut(list(document.form.section()), out);
            return kDone;
        },
        out);
}

std::int32_t dropValues(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        document.values.clear();
        return kDone;
    });
}

}  // namespace

OX_API std::int32_t blyAllocFieldMemory(std::int32_t form) {
    return dropValues(form);
}

OX_API std::int32_t blyInitFieldObjInfo(std::int32_t form) {
    return dropValues(form);
}

OX_API std::int32_t blyFieldNameGetLength(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        return static_cast<std::int32_t>(listFields(document.form.section()).size() *
                                         kMaxFieldName);
    });
}

OX_API std::int32_t blyFieldNameGetString(std::int32_t form, char* names) {
    return copyList(form, names, fieldNameList);
}

OX_API std::int32_t blyFieldNameGetSorted(std::int32_t form, char* names, std::int32_t mode) {
    return copyList(form, names, [&](SectionSlot& section) {
        return sortedFieldNameList(section,
                                   mode == 1 ? FieldPrefix::kType : FieldPrefix::kCalculated);
    });
}

OX_API std::int32_t blyDataFieldNameGetLength(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        const auto fields = listFields(document.form.section());
        const auto count = std::ranges::count_if(fields, [](const FieldRef& field) {
            return field.kind == DATA || field.kind == DATA2;
        });
        return static_cast<std::int32_t>(count * kMaxFieldName);
    });
}

OX_API std::int32_t blyDataFieldNameGetSorted(std::int32_t form, char* names) {
    return copyList(form, names, sortedDataFieldNameList);
}

OX_API std::int32_t blySSFieldNameGetLength(std::int32_t form, std::int32_t* cells) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            return sheetFieldNamesLength(document.form.section(), *cells);
        },
        cells);
}

OX_API std::int32_t blySSFieldNameGetString(std::int32_t form, char* names, std::int32_t separator,
                                            std::int32_t withCodes) {
    return copyList(form, names, [&](SectionSlot& section) {
        return sheetFieldNames(section, separator, withCodes != 0);
    });
}

OX_API std::int32_t blySSTextFieldNameGetLength(std::int32_t form, std::int32_t* count) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            return dataFieldNamesLength(document.form.section(), *count);
        },
        count);
}

OX_API std::int32_t blySSTextFieldNameGetString(std::int32_t form, char* names,
                                                std::int32_t separator, std::int32_t) {
    return copyList(form, names,
                    [&](SectionSlot& section) { return dataFieldNames(section, separator); });
}

OX_API std::int32_t blyFieldNameSetSorted(std::int32_t form, const char* names) {
    return withDocument(form, [&](FormDocument& document) {
        const TokenList list{std::string(textOrEmpty(names))};
        std::vector<std::string> order;
        for (std::size_t i = 0; i < list.size(); ++i)
            order.emplace_back(list[static_cast<std::int64_t>(i)]);
        document.setFieldOrders(order);
        return kDone;
    });
}

OX_API std::int32_t blyGetNextFieldNo(std::int32_t form) {
    return withDocument(
        form, [](FormDocument& document) { return nextFieldNumber(document.form.section()); });
}

OX_API std::int32_t blyGetNextFieldName(std::int32_t form, const char* name, char* freeName) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            constexpr std::size_t kRoom = 39;
            std::string unique(textOrEmpty(name));
            makeUniqueFieldName(document.form.section(), unique);
            unique = cutText(unique, kRoom);
            copyOut(unique, freeName);
            return static_cast<std::int32_t>(unique.size());
        },
        freeName);
}

OX_API std::int32_t blyFieldDataGetInfo(std::int32_t form, std::int32_t mode, std::int32_t kind,
                                        std::int32_t item, std::int32_t column, std::int32_t size,
                                        const char* name, char* buffer) {
    return withDocument(form, [&](FormDocument& document) {
        return fieldDataInfo(document.form.section(), mode, kind, item, column, buffer ? size : 0,
                             textOrEmpty(name), buffer);
    });
}

OX_API std::int32_t blyFieldInfoGetLength(std::int32_t form) {
    return withDocument(
        form, [](FormDocument& document) { return fieldDescriptionsRoom(document.form); });
}

OX_API std::int32_t blyFieldInfoGetString(std::int32_t form, char* text) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            copyOut(fieldDescriptions(document.form), text);
            return kDone;
        },
        text);
}

OX_API std::int32_t blyCopyFontInfo(std::int32_t from, std::int32_t to) {
    // One after the other: two documents are never held at once.
    decltype(FormModel::fontTable) fonts;
    const std::int32_t read = withDocument(from, [&](FormDocument& source) {
        fonts = source.form.fontTable;
        return kDone;
    });
    if (read != kDone) return read;
    return withDocument(to, [&](FormDocument& target) {
        target.form.fontTable = std::move(fonts);
        return target.form.fontTable.empty() ? kRefused : kDone;
    });
}

OX_API std::int32_t blyCheckFontInfo(std::int32_t form, const char* fonts, char* changedNumbers) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            std::vector<FontChange> changes;
            const std::int32_t added = checkFontInfo(document.form, textOrEmpty(fonts), changes);
            std::string text;
            for (const auto& [listed, own] : changes)
                text += std::to_string(listed) + ',' + std::to_string(own) + ',';
            copyOut(text, changedNumbers);
            return added;
        },
        changedNumbers);
}

OX_API std::int32_t blyGetFontInfo(std::int32_t form, const char* numbers, char* fonts) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            std::int32_t written = 0;
            const TokenList list(std::string(textOrEmpty(numbers)), ',');
            std::vector<std::int32_t> ids;
            for (std::size_t i = 0; i < list.size(); ++i)
                ids.push_back(list.number(static_cast<std::int64_t>(i)));
            if (list[static_cast<std::int64_t>(ids.size()) - 1].empty()) ids.pop_back();
            const std::string text = fontInfo(document.form, ids, written);
            copyOut(text, fonts);
            return written;
        },
        fonts);
}
