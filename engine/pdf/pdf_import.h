// Pages of other PDF documents, put into one as pictures that keep their lines and texts.
#pragma once

#include <string_view>

#include "platform/pdf/pdf_objects.h"

namespace ox {

struct PdfForm {
    int object = 0;       // 0: it could not be read
    bool blends = false;  // mixes with the colours below, which therefore have to be there
};

// The first page of a document as the platform layer writes them: by cairo, without packed objects.
PdfForm importPage(platform::PdfObjects& objects, std::string_view document);

}  // namespace ox
