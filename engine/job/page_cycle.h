// Documents and pages of a job. A document opens its first page at once; after a page has ended the
// next one opens with the first call that needs it.
#pragma once

#include <cstdint>
#include <string_view>

namespace ox {

struct Job;
struct OutputContext;

// The output file, when given, is the printer's, or replaces the output path of an image job.
std::int32_t startDocument(Job&, std::string_view name, std::string_view outputFile);
// kNoMemory also for a page that is too large.
std::int32_t ensurePageOpen(Job&);
// A designer document is drawn page or no page.
std::int32_t ensurePageOpen(OutputContext&);
// For what marks the page: it is then lost when the job closes before its end.
std::int32_t openPageToDraw(Job&);
// For a form: the first one on a page settles its paper.
std::int32_t openPageForForm(Job&);
// The open page goes on with the paper of the form and printer settings of now, unless it has that
// of a form drawn on it: the next page takes them then. kNoMemory for one that is too large,
// kDeviceSetupFailed.
std::int32_t takePaper(Job&);
// kEndDocFailed also for a page picture that could not be written; the page has ended all the same.
std::int32_t endPage(Job&);
// Fails also when a page did, and gives the document up.
std::int32_t endDocument(Job&);
// False: the PDF of the job cannot be written to where it shall lie.
bool openPdfFile(Job&);
std::int32_t abortDocument(Job&);

// The size of the finished document in bytes, and the document into a buffer of that size.
// kBadArgument for a job whose output is not a document, kCannotReadDocument.
std::int32_t documentSize(Job&);
std::int32_t copyDocument(Job&, char* buffer);

}  // namespace ox
