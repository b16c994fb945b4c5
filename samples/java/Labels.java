import static oxr101.Oxalib101.*;

import java.io.IOException;

/** Prints address labels out of a form and a CSV file, as many sheets as it takes, into a PDF. */
public final class Labels {
    private static int check(int result, String what) {
        if (result < 0) throw new IllegalStateException(what + ": error " + result);
        return result;
    }

    private static void drawLabel(int job, Csv csv, int row) {
        for (String field : new String[] {"post code", "address", "building", "company"})
            check(SetFieldText(job, field, csv.get(row, field)), field);
        check(SetFieldText(job, "person", csv.get(row, "person") + " 様"), "person");
        String barcode = SetFieldBarcode(job, "barcode", csv.get(row, "post barcode"));
        check(Integer.parseInt(barcode.split(":", 2)[0]), "barcode");
        check(DrawForm(job, DRAW_ALL), "DrawForm");
    }

    public static void main(String[] args) throws IOException {
        if (args.length != 3) {
            System.err.println("Usage: Labels FORM CSV OUTPUT.pdf");
            System.exit(2);
        }
        Csv csv = new Csv(args[1]);
        int job = Create(KIND_PDF, 0, 0, 0, 0, 0, args[2]);
        if (job < 0) check(GetOpenError(), "Create");
        check(SetLong(job, LONG_STRING_MODE, STRINGS_UTF8), "string mode");
        check(SetForm(job, args[0], 1, "", 100, 0, 0), args[0]);
        check(SetString(job, TEXT_PDF_EMBED, "*"), "fonts");
        check(StartDoc(job, "宛名ラベル", ""), "StartDoc");
        int labels = GetLong(job, GET_LABEL_COLUMNS) * GetLong(job, GET_LABEL_ROWS);
        if (labels == 0) throw new IllegalStateException(args[0] + " has no labels");
        for (int row = 1; row < csv.rows(); row++) {
            int place = (row - 1) % labels + 1;
            check(SetLong(job, LONG_LABEL, place), "label");
            drawLabel(job, csv, row);
            if (place == labels || row == csv.rows() - 1) check(EndPage(job), "EndPage");
        }
        check(EndDoc(job), "EndDoc");
        check(Close(job), "Close");
    }
}
