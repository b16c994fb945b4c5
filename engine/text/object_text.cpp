/*
 * Finds the text of an object, in the section's stored bytes or a field's value, and hands it on
 * to be drawn. TEXT and DATA go to drawTextString, TEXT2 and DATA2 to drawTextBlock, which takes
 * its layout from a Text2Record. Stored text is read as code page 932 unless a TEXT2 record has
 * unicode 1, and becomes UTF-16 only after its line ends and mask items have been dealt with. The
 * TextSource passed along is chosen apart from that conversion. setLineBreakLists has to run
 * before any drawing that should follow the form's lists.
 */
#include "engine/text/object_text.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/output/context.h"
#include "engine/output/text_state.h"
#include "engine/text/arabic.h"
#include "engine/text/text.h"
#include "platform/codepage.h"

namespace ox {
namespace {

constexpr std::uint8_t kFirstSingleLine = 2;

template <typename Text>
Text withoutLineEnds(Text text, std::uint8_t lineFeed) {
    // No trail byte of code page 932 is a CR or LF, so taking them out byte by byte leaves
    // double-byte characters whole.
    if (lineFeed >= kFirstSingleLine)
        std::erase_if(text, [](auto unit) { return unit == '\r' || unit == '\n'; });
    return text;
}

// The field's value, or its edit mask when there is none.
std::u16string dataText(const OutputContext& context, RecordKind kind, std::int32_t index,
                        const TextRecord& record, const DataValue* value) {
    // A value that is there but empty gives an empty text; only a null value brings up the mask.
    if (value) return shownValue(value->text, record.lineFeed);
    std::string mask;
    getDataMask(context.form.section(), kind, index, mask);
    return platform::utf16From932(mask);
}

// Unless the form asks for the older way of drawing, stored texts are drawn as UTF-16.
TextSource storedTextSource(const OutputContext& context) {
    return context.text->sizeBasedFontWidth ? TextSource::kBytes : TextSource::kUnits;
}

}  // namespace

std::u16string shownValue(std::u16string value, std::uint8_t lineFeed) {
    return withoutLineEnds(std::move(value), lineFeed);
}

std::string joinTextString(const SectionSlot& section, RecordKind kind, std::int32_t index) {
    const auto* record = section.record<TextRecord>(kind, index);
    return record ? withoutLineEnds(section.text(kind, index), record->lineFeed) : std::string();
}

std::u16string joinText2StringW(const SectionSlot& section, std::int32_t index) {
    const auto* record = section.record<Text2Record>(TEXT2, index);
    if (!record) return {};
    const std::string bytes = section.text(TEXT2, index);
    // Half a unit at the end of an odd number of bytes is dropped.
    std::u16string text(bytes.size() / 2, u'\0');
    std::memcpy(text.data(), bytes.data(), text.size() * 2);
    // Only whole units may be compared with CR and LF: U+300A is stored with a byte 0x0A, which
    // must stay.
    return withoutLineEnds(std::move(text), record->lineFeed);
}

bool getDataMask(const SectionSlot& section, RecordKind kind, std::int32_t index,
                 std::string& mask) {
    // No trail byte of the code page is a TAB.
    mask = joinTextString(section, kind, index);
    const std::size_t tab = mask.find('\t');
    if (tab == std::string::npos) return false;
    mask.erase(0, tab + 1);
    // Of "a\tb\tc" this leaves "b"; without a second TAB, npos is larger than the size and the
    // rest stays whole.
    mask.resize(std::min(mask.size(), mask.find('\t')));
    return true;
}

Text2Record textLayoutOf(const TextRecord& record) {
    Text2Record layout{};
    static_cast<TextRecord&>(layout) = record;
    return layout;
}

Text2Record textLayoutOf(const Data2Record& record) {
    // The cast compiles only while both records have the same size, and it matches fields by
    // position alone, so their layouts must change together.
    auto layout = std::bit_cast<Text2Record>(record);
    layout.unicode = 0;
    return layout;
}

std::int32_t drawTextObjectString(OutputContext& context, std::int32_t index,
                                  const TextRecord& record) {
    const std::string text = joinTextString(context.form.section(), TEXT, index);
    return drawTextString(context, record, platform::utf16From932(text), TextSource::kBytes);
}

std::int32_t drawDataObjectString(OutputContext& context, std::int32_t index,
                                  const DataRecord& record, const DataValue* value) {
    return drawTextString(context, record, dataText(context, DATA, index, record, value),
                          value ? value->source : TextSource::kBytes);
}

std::int32_t drawText2ObjectString(OutputContext& context, std::int32_t index,
                                   const Text2Record& record) {
    const SectionSlot& section = context.form.section();
    if (record.unicode == 1)
        return drawTextBlock(context, record, joinText2StringW(section, index), TextSource::kUnits);
    return drawTextBlock(context, record,
                         platform::utf16From932(joinTextString(section, TEXT2, index)),
                         storedTextSource(context));
}

std::int32_t drawData2ObjectString(OutputContext& context, std::int32_t index,
                                   const Data2Record& record, const DataValue* value) {
    const Text2Record layout = textLayoutOf(record);
    // Reordering comes before the line ends are removed, so reorderArabicText still sees the
    // separate lines of the value.
    if (value && value->source == TextSource::kUnits)
        return drawTextBlock(context, layout,
                             shownValue(reorderArabicText(value->text), record.lineFeed),
                             TextSource::kUnits);
    return drawTextBlock(context, layout, dataText(context, DATA2, index, record, value),
                         storedTextSource(context));
}

void setLineBreakLists(OutputContext& context) {
    const FormHeader& header = context.form.header;
    context.text->lineHeadChars = platform::utf16From932(header.lineHeadKinsoku);
    context.text->lineEndChars = platform::utf16From932(header.lineEndKinsoku);
}

}  // namespace ox
