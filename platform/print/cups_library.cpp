#include "platform/print/cups_library.h"

#include <dlfcn.h>

namespace platform::inline oxlayer {

const CupsLibrary* CupsLibrary::find() {
    // Never closed: the library keeps data of threads.
    static void* const handle = ::dlopen("libcups.so.2", RTLD_NOW | RTLD_LOCAL);
    static const CupsLibrary library(handle);
    return library.complete_ ? &library : nullptr;
}

void* CupsLibrary::function(const char* name) {
    void* const found = library_ ? ::dlsym(library_, name) : nullptr;
    complete_ = complete_ && found;
    return found;
}

}  // namespace platform::inline oxlayer
