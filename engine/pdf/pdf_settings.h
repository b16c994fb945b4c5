// What can be set of a PDF before it starts. Jobs and callers use the same numbers.
#pragma once

namespace ox {

struct PdfSetting {
    enum : int {
        kOwnerPassword = 20,
        kUserPassword = 21,
        kAuthor = 22,
        kCreator = 23,
        kTitle = 24,
        kSubject = 25,
        kKeywords = 26,
        kProducer = 27,
        kTrapped = 28,

        kRevision = 41,  // of the encryption, 2 or 3
        kMayPrint = 42,  // 0 forbids, as the next ones
        kMayChange = 43,
        kMayCopy = 44,
        kMayAnnotate = 45,
        kBoldStrokes = 70,  // 1: bold texts are heavier
    };
};

}  // namespace ox
