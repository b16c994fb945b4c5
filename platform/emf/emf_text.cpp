/*
 * Plays the text records of a metafile on the context. The small record and the two large ones
 * have different layouts, so each is first read into the same few variables: characters, advances,
 * reference point, box and options. From there on one path serves them all: the ground of the box
 * is painted, then the clip is narrowed for the time of the drawing, then the text is drawn. Only
 * the large records bring advances.
 */
#include "platform/emf/emf_playback.h"

#include "platform/codepage.h"
#include "platform/font/text_out.h"

namespace platform::inline oxlayer::emf {

namespace {

constexpr std::uint32_t kUpdatePosition = 1;  // of the text alignment

}  // namespace

void Playback::text(const Record& record) {
    enum Options : std::uint32_t {
        Opaque = 0x2,
        Clipped = 0x4,
        GlyphNumbers = 0x10,
        NoRect = 0x100,
        SmallCharacters = 0x200,
        PairsOfAdvances = 0x2000,
    };
    std::u16string characters;
    std::vector<int> advances;
    POINT reference;
    RECT box;
    std::uint32_t options;
    std::uint32_t count;
    // The length comes from the bytes received, which can differ from the count in the record. An
    // empty part is not copied, as its pointer may be null.
    const auto wide = [&](std::span<const std::uint8_t> bytes) {
        characters.resize(bytes.size() / 2);
        if (!characters.empty())
            std::memcpy(characters.data(), bytes.data(), characters.size() * 2);
    };
    // Here the count means bytes, so text with two-byte characters ends up shorter than it. The
    // comparison below then drops the advances, which could no longer be matched to characters.
    const auto narrow = [&](std::span<const std::uint8_t> bytes) {
        characters = utf16From932({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    };
    if (record.type() == Emr::SmallTextOut) {
        reference = record.at<POINT>(8);
        count = record.at<std::uint32_t>(16);
        options = record.at<std::uint32_t>(20);
        // Without a box the text starts in its place. The box read next is then made of text
        // bytes, which is why hasBox asks for the option as well.
        const std::uint32_t textAt = options & NoRect ? 36 : 52;
        box = record.at<RECT>(36);
        if (options & SmallCharacters)
            narrow(record.part(textAt, count));
        else
            wide(record.part(textAt, std::uint64_t{count} * 2));
    } else {
        reference = record.at<POINT>(36);
        count = record.at<std::uint32_t>(44);
        options = record.at<std::uint32_t>(52);
        box = record.at<RECT>(56);
        const auto textAt = record.at<std::uint32_t>(48);
        if (record.type() == Emr::ExtTextOutA)
            narrow(record.part(textAt, count));
        else
            wide(record.part(textAt, std::uint64_t{count} * 2));
        const auto advancesAt = record.at<std::uint32_t>(72);
        // Of a pair only the first number, the one along the line, is used.
        const std::size_t step = options & PairsOfAdvances ? 8 : 4;
        if (advancesAt && characters.size() == count &&
            record.part(advancesAt, std::uint64_t{count} * step).size() == count * step) {
            // Rounded sums, so that errors do not add up along the line.
            double sum = 0;
            int before = 0;
            for (std::size_t i = 0; i < count; ++i) {
                // Advances of 3, 3 and 3 at a scale of 0.5 give sums of 1.5, 3 and 4.5, rounded 2,
                // 3 and 5, hence 2, 1 and 2 pixels. Rounded one by one they would take 6 pixels
                // instead of 5.
                sum += record.number(advancesAt + i * step) * all_.widthScale();
                const int pixel = Transform::rounded(sum);
                advances.push_back(pixel - before);
                before = pixel;
            }
        }
    }

    const bool hasBox = box.left < box.right && box.top < box.bottom && !(options & NoRect);
    // Comes before the return for empty text, because writers also use a record without characters
    // to fill a box.
    if ((options & Opaque) && hasBox) {
        Brush background;
        background.colour = context_->state.bkColour;
        within(box, [&](const RECT& area) {
            context_->canvas->fillRect(context_->state, area, background, R2_COPYPEN);
        });
    }
    // Numbers of glyphs mean something only together with the writer's own font file.
    if ((options & GlyphNumbers) || characters.empty()) return;
    // Told before the clip is applied, so it also hears of text that the clip hides.
    if (playedText_) playedText_(FontRuler(objects_.font()), characters);
    const RegionPtr before = context_->state.clip;
    if ((options & Clipped) && hasBox) {
        const RegionPtr inner = pixelsIn(box);
        // A null clip means no limit, so the box alone becomes the clip.
        context_->state.clip = before ? combined(before, inner, RGN_AND) : inner;
    }
    // With this flag the reference point of the record is ignored in favour of the current
    // position. The flag is taken out for drawText, since the position is kept here.
    const bool fromPosition = now_.textAlign & kUpdatePosition;
    drawText(*context_, all_(fromPosition ? now_.position : reference), characters,
             now_.textAlign & ~kUpdatePosition, advances);
    if (fromPosition)
        for (std::size_t i = 0; i < advances.size(); ++i)
            now_.position.x = Transform::rounded(
                double(now_.position.x) + record.number(record.at<std::uint32_t>(72) + 4 * i));
    context_->state.clip = before;
}

}  // namespace platform::inline oxlayer::emf
