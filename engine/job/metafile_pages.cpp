/*
 * Records pages as enhanced metafiles and joins them into one output file. beginPageMetafile puts
 * a recording context in place of the job's target, and endPageMetafile puts the target back and
 * passes the recording to MetafilePages::add. That appends its bytes to a nameless file and notes
 * offset and size; write then puts header, entries and bytes together and starts afresh.
 */
#include "engine/job/metafile_pages.h"

#include <limits>
#include <utility>

#include "engine/form/cut_text.h"
#include "engine/form/units.h"
#include "engine/job/job_context.h"
#include "engine/output/page_size.h"
#include "platform/emf.h"
#include "platform/files.h"

namespace ox {

namespace {

// Beside the output, where there is room for it.
std::string folderOf(const std::string& path) {
    const std::string folder = platform::folderOf(platform::resolvePath(path));
    return folder.empty() ? "." : folder;
}

// In 0.01 mm: the size that the job was created with, else the paper of the page.
platform::RECT frameOf(const Job& job) {
    // Both sides must be positive; one alone is ignored and the paper decides.
    if (job.createWidth > 0 && job.createHeight > 0)
        return {0, 0, job.createWidth, job.createHeight};
    const PaperSize paper = paperSize(job);
    return {0, 0, twipsToHundredthMm(paper.width), twipsToHundredthMm(paper.height)};
}

}  // namespace

bool MetafilePages::add(platform::HENHMETAFILE page) {
    // The first call, without a buffer, only asks for the size.
    std::vector<std::uint8_t> bytes(platform::GetEnhMetaFileBits(page, 0, nullptr));
    if (bytes.empty()) return false;
    const auto size = static_cast<std::uint32_t>(bytes.size());
    platform::GetEnhMetaFileBits(page, size, bytes.data());
    // Pages lie without gaps: after pages of 1000 and 500 bytes the third begins at 1500. The sum
    // is made in 64 bits because the entry holds just 32, and a page ending beyond that is
    // refused.
    const std::int64_t offset =
        pages_.empty() ? 0 : std::int64_t{pages_.back().offset} + pages_.back().stored;
    if (offset + std::ssize(bytes) > std::numeric_limits<std::int32_t>::max()) return false;
    if (!data_) data_ = platform::createNamelessFile(folderOf(path_));
    // Behind the last whole page, whatever a failure has left.
    if (!data_ || !data_.seek(offset) || data_.write(bytes.data(), bytes.size()) != bytes.size())
        return false;
    platform::EnhMetaFileInfo info;
    if (pages_.empty() && platform::GetEnhMetaFileHeader(page, info)) firstFrame_ = info.frame;
    // Entered only after all bytes are written, so a failed page leaves no entry and the next one
    // overwrites its remains.
    pages_.push_back({static_cast<std::int32_t>(offset), static_cast<std::int32_t>(size),
                      static_cast<std::int32_t>(size)});
    return true;
}

// Needs at least one page, which write makes sure of. Offsets count from behind the entries, so
// the bytes are copied unchanged: with three pages they begin at 320 + 36 = 356.
bool MetafilePages::writeTo(platform::FileReplacer& file, const Job& job) {
    MetafilesHeader header{};
    header.kind = kMetafilesKind;
    header.width = firstFrame_.right;
    header.height = firstFrame_.bottom;
    header.pageCount = static_cast<std::int32_t>(pages_.size());
    for (std::size_t i = 0; i < std::size(header.keys); ++i)
        storeText(header.keys[i], job.report.keys[i]);
    file.write(&header, sizeof header);
    file.write(pages_.data(), pages_.size() * sizeof pages_[0]);

    std::vector<std::uint8_t> block(1 << 20);
    // The end of the last entered page, not the length of the nameless file, which may hold the
    // rest of a failed write.
    std::int64_t left = std::int64_t{pages_.back().offset} + pages_.back().stored;
    if (!data_.seek(0)) return false;
    while (left > 0) {
        const auto piece = static_cast<std::size_t>(std::min<std::int64_t>(left, 1 << 20));
        if (data_.read(block.data(), piece) != piece) return false;
        file.write(block.data(), piece);
        // Subtracting a full block also after a short last piece takes the count to zero or below,
        // which ends the loop.
        left -= std::ssize(block);
    }
    return file.commit();
}

bool MetafilePages::write(const Job& job) {
    if (pages_.empty()) return true;
    platform::FileReplacer file(path_, platform::FileUse::Output);
    const bool written = file && writeTo(file, job);
    // The pages are given up even when writing failed, so a second call would find none and return
    // true.
    clear();
    return written;
}

void MetafilePages::clear() {
    pages_.clear();
    data_ = {};
}

std::int32_t beginPageMetafile(Job& job) {
    const platform::RECT frame = frameOf(job);
    const platform::HDC page =
        platform::CreateEnhMetaFile(job.view.targetDc, nullptr, &frame, nullptr);
    if (!page) return kPageMetafileFailed;
    // A saved context other than 0 is the mark that a page is being recorded; endPageMetafile
    // relies on it.
    job.image.savedTargetDc = std::exchange(job.view.targetDc, page);
    return kOk;
}

void resizePageMetafile(Job& job) {
    platform::setMetafileFrame(job.view.targetDc, frameOf(job));
}

std::int32_t endPageMetafile(Job& job, bool keep) {
    if (!job.image.savedTargetDc) return kOk;
    // The inner exchange fetches the saved target and clears the mark, the outer one restores the
    // target and yields the recording. Thus the job has its target back even if closing fails.
    const platform::HDC page =
        std::exchange(job.view.targetDc, std::exchange(job.image.savedTargetDc, 0));
    const platform::HENHMETAFILE metafile = platform::CloseEnhMetaFile(page);
    if (!metafile) return keep ? std::int32_t{kPageMetafileFailed} : std::int32_t{kOk};
    const bool kept = !keep || job.metafiles->add(metafile);
    // add has copied the bytes, so the metafile is deleted whether the page was kept or not.
    platform::DeleteEnhMetaFile(metafile);
    return kept ? kOk : std::int32_t{kCannotWriteFile};
}

}  // namespace ox
