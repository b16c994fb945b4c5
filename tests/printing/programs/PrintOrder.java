import static oxr101.Oxalib101.*;

/** Does what print_order.c does. */
public final class PrintOrder {
    private static void tell(String what, int result) {
        System.out.println(what + " " + result);
    }

    public static void main(String[] arguments) {
        String form = arguments[0];
        String printer = arguments[1];

        int job = Create(KIND_PRINTER, 0, 0, 0, 0, 0, "");
        tell("unknown printer", SetDevMode(job, 1, "nobody", ",,,,,2"));
        tell("no settings", SetDevMode(job, 1, printer, "no-such-file.dev"));
        tell("settings", SetDevMode(job, 1, printer, ",,,,,2,2"));
        tell("form", SetForm(job, form, 1, "", 100, 0, 0));
        tell("start", StartDoc(job, "Order", ""));
        tell("draw", DrawForm(job, DRAW_ALL));
        tell("page", EndPage(job));
        tell("end", EndDoc(job));
        tell("close", Close(job));

        job = Create(KIND_PRINTER, 0, 0, 0, 0, 0, "");
        SetForm(job, form, 1, "", 100, 0, 0);
        StartDoc(job, "Mistake", "");
        int id = GetLong(job, GET_PRINT_JOB);
        tell("pause", SetJobStatus(printer, id, 1));
        DrawForm(job, DRAW_ALL);
        EndPage(job);
        tell("second end", EndDoc(job));
        tell("paused", GetJobStatus(printer, id) & 1);
        tell("cancel", SetJobStatus(printer, id, 3));
        tell("cancelled", GetJobStatus(printer, id));
        tell("cancel again", SetJobStatus(printer, id, 3));
        tell("no such job", GetJobStatus(printer, 4711));
        Close(job);
    }
}
