/* Makes the same two pages of a form in every kind of output that is a file.
 * Usage: page_kinds FORM OUTDIR */
#include <stdio.h>

#include "oxrapi101.h"

static const struct {
    int kind;
    const char* name;
} kKinds[] = {{OX_KIND_BITMAP, "page.bmp"},
              {OX_KIND_PNG, "page.png"},
              {OX_KIND_JPEG, "page.jpg"},
              {OX_KIND_TIFF, "pages.tif"},
              {OX_KIND_PDF, "pages.pdf"}};

/* Kinds of one page a file keep the last one. */
static int makePages(int job, const char* form) {
    int result = oxSetForm(job, form, 1, "", 100, 0, 0);
    if (result == 0) result = oxStartDoc(job, "Pages", "");
    for (int page = 0; page < 2 && result == 0; ++page) {
        result = oxDrawForm(job, 1);
        if (result == 0) result = oxEndPage(job);
    }
    return result ? result : oxEndDoc(job);
}

int main(int argc, char** argv) {
    if (argc != 3) {
        fprintf(stderr, "usage: %s FORM OUTDIR\n", argv[0]);
        return 2;
    }
    for (size_t i = 0; i < sizeof kKinds / sizeof kKinds[0]; ++i) {
        char path[1024];
        snprintf(path, sizeof path, "%s/%s", argv[2], kKinds[i].name);
        const int job = oxCreate(kKinds[i].kind, 0, 0, 0, 0, 0, path);
        if (job < 0) {
            fprintf(stderr, "%s: no job, reason %d\n", path, oxGetOpenError());
            return 1;
        }
        int result = makePages(job, argv[1]);
        const int closed = oxClose(job);
        if (result == 0) result = closed;
        if (result != 0) {
            fprintf(stderr, "%s: error %d\n", path, result);
            return 1;
        }
    }
    return 0;
}
