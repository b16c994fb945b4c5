/*
 * Gives one measured record for each installed family and keeps the records on disk as raw bytes
 * behind a line of text. Kept records count only while that line matches; otherwise the work
 * starts from the bare names. Either way, just the records not yet measured go through
 * listedFont().
 */
#include "platform/font/listed_fonts.h"

#include <cstring>
#include <type_traits>

#include "platform/font/cache_file.h"
#include "platform/font/font_catalog.h"
#include "platform/font/font_object.h"
#include "platform/programs.h"

namespace platform::inline oxlayer {

namespace {

constexpr const char* kFile = "listed-fonts";
// The records go to disk and back as plain bytes. A pointer would pass this check and still mean
// nothing to the next process.
static_assert(std::is_trivially_copyable_v<ListedFont>);

// Another build of the library may measure the same fonts otherwise.
std::string headOf(const std::string& edition) {
    // The line break at the end keeps an edition from matching a longer one that begins with it.
    return "oxlisted 1 " + stampOf(libraryPath()) + ' ' + edition + '\n';
}

std::vector<ListedFont> readKept(const std::string& head) {
    std::vector<ListedFont> fonts;
    const auto cached = readCacheFile(kFile);
    if (!cached || !cached->starts_with(head)) return fonts;
    // The division drops an incomplete record at the end.
    fonts.resize((cached->size() - head.size()) / sizeof(ListedFont));
    std::memcpy(static_cast<void*>(fonts.data()), cached->data() + head.size(),
                fonts.size() * sizeof(ListedFont));
    return fonts;
}

void keep(const std::string& head, std::vector<ListedFont>& fonts) {
#if __has_builtin(__builtin_clear_padding)
    // What lay in memory between the fields is nobody's business. Clang has no such call.
    for (ListedFont& listed : fonts) __builtin_clear_padding(&listed);
#endif
    writeCacheFile(kFile, head + std::string(reinterpret_cast<const char*>(fonts.data()),
                                             fonts.size() * sizeof(ListedFont)));
}

}  // namespace

std::vector<ListedFont> listedFonts() {
    const FontNames installed = installedFontNames();
    const std::string head = headOf(installed.edition);
    std::vector<ListedFont> fonts = readKept(head);
    if (fonts.empty())
        for (const std::string& name : installed.names)
            std::memcpy(fonts.emplace_back().font.lfFaceName, name.data(), name.size());
    bool news = false;
    for (ListedFont& listed : fonts) {
        // A family whose file was away is kept unmeasured, and so gets another try at each call.
        if (listed.measured) continue;
        listed = listedFont(listed.font.lfFaceName);
        // Stays false when the tries fail again, which spares writing the same file once more.
        news = news || listed.measured;
    }
    if (news) keep(head, fonts);
    return fonts;
}

ListedFont listedFont(const std::string& name) {
    ListedFont listed;
    LOGFONT& font = listed.font;
    // The name has to be shorter than lfFaceName; nothing here checks it.
    std::memcpy(font.lfFaceName, name.data(), name.size());
    const Font made(font);
    const TEXTMETRIC& metrics = listed.metrics = made.metrics();
    font.lfHeight = metrics.tmHeight;
    font.lfWidth = metrics.tmAveCharWidth;
    font.lfWeight = metrics.tmWeight;
    font.lfCharSet = metrics.tmCharSet;
    // Keeps the family and drops the low four bits, which mean other things in a TEXTMETRIC than
    // in a LOGFONT: 0x27 becomes 0x20, FF_SWISS.
    font.lfPitchAndFamily = metrics.tmPitchAndFamily & 0xF0;
    listed.measured = made.face() != nullptr;
    listed.type = listed.measured && made.face()->trueType ? TRUETYPE_FONTTYPE : 0;
    return listed;
}

}  // namespace platform::inline oxlayer
