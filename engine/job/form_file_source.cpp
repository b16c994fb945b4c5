#include "engine/job/form_file_source.h"

namespace ox {

bool FormFileSource::readWithin(std::int64_t position, void* data, std::size_t length) {
    return file_.seek(position) && file_.read(data, length) == length;
}

}  // namespace ox
