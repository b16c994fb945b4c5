// Documents whose pages are enhanced metafiles, read page by page: those of jobs of kind 4, and
// older ones with a shorter header.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/form/form_source.h"
#include "engine/job/metafile_pages.h"
#include "engine/output/text_state.h"

namespace ox {

constexpr std::int32_t kOldMetafilesKind = 21236;

class MetafileDocument {
  public:
    // kOk; kFileTooShort; kNotMetafiles for anything else, also for pages that do not lie in it.
    static std::int32_t read(std::unique_ptr<FormSource> source,
                             std::unique_ptr<MetafileDocument>& document);

    std::int32_t pageCount() const { return static_cast<std::int32_t>(pages_.size()); }
    platform::SIZE pageSize(std::int32_t page) const;  // 0.01 mm
    std::string_view key(std::int32_t number) const;  // from 1 to 5
    std::string_view printerSettings() const;         // a settings text; empty: the printer's own

    // Plays a page (from 1) into a rectangle of a device context, and notes what its texts lack.
    // False when it is no metafile.
    bool play(std::int32_t page, platform::HDC dc, const platform::RECT& place,
              TextState& lacks) const;

  private:
    MetafileDocument() = default;

    std::unique_ptr<FormSource> source_;
    MetafilesHeader header_{};
    std::vector<MetafileEntry> pages_;
    std::int64_t data_ = 0;  // where pages begin
};

struct MetafilePrint {
    std::int32_t scale = 100;  // percent
    std::int32_t offsetX = 0;  // 0.01 mm
    std::int32_t offsetY = 0;
    std::int32_t copies = 1;
    std::string_view printer;  // empty: the default one
    std::string_view documentName;
    std::vector<std::string> files;
};

// The job's next page gets the paper of this one. Who scales the pages has another paper for them
// in mind.
void takePaperOf(Job& job, const MetafileDocument& document, std::int32_t page,
                 const MetafilePrint& print);

// One page on a printer job whose document has begun: kNotMetafiles, kNoFont for texts that no
// installed font is for, or that of the page's end. Single characters that are missing stop
// nothing; lackOfFonts tells of them.
std::int32_t printMetafilePage(Job& job, const MetafileDocument& document, std::int32_t page,
                               const MetafilePrint& print);

// Prints the files one after the other, and all of them again for each copy, as one document. The
// first failure gives up the document; `failed` is then the number of its file from 1, else 0.
// kCharacterNotEmbeddable when all is printed but for characters that no installed font has.
std::int32_t printMetafiles(const MetafilePrint&, std::int32_t& failed);

}  // namespace ox
