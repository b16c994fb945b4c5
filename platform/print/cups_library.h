// The print service's library, loaded by the first call that needs it: it brings some thirty others
// along, and most programs never print.
#pragma once

#include <cups/cups.h>

namespace platform::inline oxlayer {

class CupsLibrary {
    void* const library_;  // before the functions that are found in it
    bool complete_ = true;

  public:
    // Null where it is not installed.
    static const CupsLibrary* find();

#define OX_CUPS(name) decltype(&::name) const name = load<decltype(&::name)>(#name)
    OX_CUPS(cupsAddOption);
    OX_CUPS(cupsCancelJob2);
    OX_CUPS(cupsDoRequest);
    OX_CUPS(cupsEncodeOptions2);
    OX_CUPS(cupsEncryption);
    OX_CUPS(cupsFinishDocument);
    OX_CUPS(cupsFreeOptions);
    OX_CUPS(cupsGetDefault2);
    OX_CUPS(cupsLastError);
    OX_CUPS(cupsServer);
    OX_CUPS(cupsSetPasswordCB2);
    OX_CUPS(cupsStartDocument);
    OX_CUPS(cupsUser);
    OX_CUPS(cupsWriteRequestData);
    OX_CUPS(httpAssembleURIf);
    OX_CUPS(httpClose);
    OX_CUPS(httpConnect2);
    OX_CUPS(httpInitialize);
    OX_CUPS(httpSeparateURI);
    OX_CUPS(httpSetTimeout);
    OX_CUPS(ippAddInteger);
    OX_CUPS(ippAddString);
    OX_CUPS(ippAddStrings);
    OX_CUPS(ippDelete);
    OX_CUPS(ippFindAttribute);
    OX_CUPS(ippFirstAttribute);
    OX_CUPS(ippGetBoolean);
    OX_CUPS(ippGetCollection);
    OX_CUPS(ippGetCount);
    OX_CUPS(ippGetGroupTag);
    OX_CUPS(ippGetInteger);
    OX_CUPS(ippGetName);
    OX_CUPS(ippGetRange);
    OX_CUPS(ippGetString);
    OX_CUPS(ippNewRequest);
    OX_CUPS(ippNextAttribute);
    OX_CUPS(ippPort);
    OX_CUPS(pwgMediaForPPD);
    OX_CUPS(pwgMediaForPWG);
    OX_CUPS(pwgMediaForSize);
#undef OX_CUPS

  private:
    explicit CupsLibrary(void* library) : library_(library) {}
    void* function(const char* name);
    template <typename Function>
    Function load(const char* name) {
        return reinterpret_cast<Function>(function(name));
    }
};

// For those who know that it is there.
inline const CupsLibrary& cups() {
    return *CupsLibrary::find();
}

}  // namespace platform::inline oxlayer
