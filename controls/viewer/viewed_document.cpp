/*
 * Opens a file's bytes either as metafiles or as a recorded report, told apart by the number in
 * the first four bytes, and answers for pages and keys from whichever was read. `open` fills one
 * of the two pointers at most. The other methods test them and fall back to zero pages, A4 or an
 * empty key when both are null.
 */
#include "controls/viewer/viewed_document.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "engine/form/error_codes.h"

namespace ox::controls {

std::shared_ptr<const ViewedDocument> ViewedDocument::open(std::vector<std::uint8_t> bytes,
                                                           std::string_view password,
                                                           ViewerError& error) {
    const std::shared_ptr<ViewedDocument> document(new ViewedDocument);
    error = ViewerError::kNone;
    std::int32_t kind = 0;
    // Fewer than four bytes leave `kind` at 0.
    if (bytes.size() >= sizeof kind) std::memcpy(&kind, bytes.data(), sizeof kind);
    if (kind == kMetafilesKind || kind == kOldMetafilesKind) {
        // The source gets a span over `bytes_`, so the bytes move into the document first and must
        // stay unchanged there.
        document->bytes_ = std::move(bytes);
        MetafileDocument::read(
            std::make_unique<FormMemorySource>(std::as_bytes(std::span(document->bytes_))),
            document->metafiles_);
        return document;
    }
    ReadError reason{};
    document->report_ = ReportDocument::read(std::move(bytes), password, reason);
    if (reason == ReadError::kWrongPassword) error = ViewerError::kPassword;
    if (reason == ReadError::kNotADocument) error = ViewerError::kOpenFile;
    // Other read errors leave `error` at kNone and still give a document.
    return error == ViewerError::kNone ? document : nullptr;
}

std::int32_t ViewedDocument::pageCount() const {
    return report_ ? report_->pageCount() : metafiles_ ? metafiles_->pageCount() : 0;
}

PageSize ViewedDocument::pageSize(std::int32_t page) const {
    constexpr PageSize kA4{21000, 29700};
    PageSize size;
    if (metafiles_) {
        const platform::SIZE own = metafiles_->pageSize(page);
        size = {own.cx, own.cy};
    } else if (report_ && page >= 1 && page <= report_->pageCount()) {
        const DocumentPage& own = report_->page(page);
        size = {report_->width(), report_->height()};
        // Width and height are chosen singly: a common width of 0 takes the page's own, while a
        // common height of 29700 stays.
        if (report_->hasPagesOfSeveralSizes() || size.width < 1) size.width = own.width;
        if (report_->hasPagesOfSeveralSizes() || size.height < 1) size.height = own.height;
    }
    return size.width < 1 || size.height < 1 ? kA4 : size;
}

std::string_view ViewedDocument::key(std::int32_t number) const {
    return report_      ? report_->key(number)
           : metafiles_ ? metafiles_->key(number)
                        : std::string_view();
}

}  // namespace ox::controls
