// The pages of a job of kind 4: enhanced metafiles one behind the other in a single file, for a
// printer or viewer later on. While the document grows its pages lie in a nameless file beside the
// output.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/files.h"
#include "platform/types.h"

namespace ox {

struct Job;

constexpr std::int32_t kMetafilesKind = 0x037C8098;

#pragma pack(push, 1)
struct MetafilesHeader {
    std::int32_t kind;
    std::int32_t reserved4;
    std::int32_t width;  // of the first page, 0.01 mm; each has a frame of its own
    std::int32_t height;
    std::int32_t pageCount;
    char documentName[33];
    std::uint8_t reserved53;
    char keys[5][33];
    char printerSettings[101];  // empty: the printer's own
};
#pragma pack(pop)
static_assert(sizeof(MetafilesHeader) == 320);

struct MetafileEntry {
    std::int32_t offset;  // behind the entries
    std::int32_t stored;  // bytes
    std::int32_t size;    // of the metafile made of them: the same
};
static_assert(sizeof(MetafileEntry) == 12);

class MetafilePages {
  public:
    explicit MetafilePages(std::string path) : path_(std::move(path)) {}

    bool add(platform::HENHMETAFILE page);
    // The whole file, or the old one stays; nothing without a page. The next document begins empty.
    bool write(const Job&);
    void clear();

  private:
    bool writeTo(platform::FileReplacer& file, const Job&);

    std::string path_;
    platform::RECT firstFrame_{};
    platform::File data_;
    std::vector<MetafileEntry> pages_;
};

// A page that records what is drawn: kPageMetafileFailed when there can be none.
std::int32_t beginPageMetafile(Job&);
// The page that is open takes the paper of the form.
void resizePageMetafile(Job&);
// Keeps the page, or gives it up. kCannotWriteFile when it could not be kept.
std::int32_t endPageMetafile(Job&, bool keep);

}  // namespace ox
