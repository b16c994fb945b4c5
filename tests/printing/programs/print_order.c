/* Prints the form twice over from the second tray, then stops a second document on its way. Tells the
 * result of each call. */
#include <stdio.h>

#include "oxrapi101.h"

static void tell(const char* what, int result) {
    printf("%s %d\n", what, result);
}

int main(int count, char** arguments) {
    /* Both the form file and the printer name must be given. Any other number of arguments ends
       with exit code 2 before a job is made. */
    if (count != 3) return 2;
    const char* const form = arguments[1];
    const char* const printer = arguments[2];

    int job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
    tell("unknown printer", oxSetDevMode(job, 1, "nobody", ",,,,,2"));
    tell("no settings", oxSetDevMode(job, 1, printer, "no-such-file.dev"));
    tell("settings", oxSetDevMode(job, 1, printer, ",,,,,2,2"));
    tell("form", oxSetForm(job, form, 1, "", 100, 0, 0));
    tell("start", oxStartDoc(job, "Order", ""));
    tell("draw", oxDrawForm(job, OX_DRAW_ALL));
    tell("page", oxEndPage(job));
    tell("end", oxEndDoc(job));
    tell("close", oxClose(job));

    job = oxCreate(OX_KIND_PRINTER, 0, 0, 0, 0, 0, "");
    oxSetForm(job, form, 1, "", 100, 0, 0);
    oxStartDoc(job, "Mistake", "");
    /* The id is asked for while the document is still open, because the pause, the status calls
       and the cancel below all name the job by it and not by its handle. */
    const int id = oxGetLong(job, OX_GET_PRINT_JOB);
    tell("pause", oxSetJobStatus(printer, id, 1));
    oxDrawForm(job, OX_DRAW_ALL);
    oxEndPage(job);
    tell("second end", oxEndDoc(job));
    /* The mask keeps just the lowest bit, so the line printed is 0 or 1 whatever other status bits
       are set at that moment. */
    tell("paused", oxGetJobStatus(printer, id) & 1);
    tell("cancel", oxSetJobStatus(printer, id, 3));
    tell("cancelled", oxGetJobStatus(printer, id));
    tell("cancel again", oxSetJobStatus(printer, id, 3));
    tell("no such job", oxGetJobStatus(printer, 4711));
    oxClose(job);
    return 0;
}
