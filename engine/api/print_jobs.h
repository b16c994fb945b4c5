// Documents that wait at a printer, by the ids of the print service. Names and texts are in code
// page 932.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ox {

// command: 1 pause, 2 resume, 3 cancel, 4 restart.
std::int32_t controlPrintJob(const std::string& printer, std::int32_t job, std::int32_t command);

// Status bits, or kNoPrintJob.
std::int32_t getPrintJobStatus(const std::string& printer, std::int32_t job);

// "printer,machine,user,document,data type,status text,status,priority,position,pages,pages
// printed, h:m:s y/m/d", the time being local.
std::int32_t describePrintJob(const std::string& printer, std::int32_t job, std::string& text);
// The newest document of this name at a printer, of equal times the one that prints first; -1 when
// there is none. Only 39 bytes of a longer name count.
std::int32_t findJobId(const std::string& printer, std::string_view document);

// A line for each job in the order of the queue: its id before the description.
std::int32_t describePrintJobs(const std::string& printer, std::string& text);

// Hands a file that is in the printer's own language over as it is. A printer that is not named, or
// whose name is too long, is the default one. Codes of this call: -4 no file, -5 no printer, -6 the
// document could not be started, -7 it could not be handed over whole.
std::int32_t printRawFile(std::string_view path, std::string_view printer);

}  // namespace ox
