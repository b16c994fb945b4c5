import static oxr101.Oxalib101.*;

import java.io.IOException;

/**
 * Makes invoices out of a form and a CSV file: a PDF with a page for each, and each as a picture.
 * Lines of the CSV file with the same invoice number are the items of one invoice.
 */
public final class Invoice {
    private static final String[] FIELDS = {
        "number", "date", "post code", "address", "building", "customer", "person", "subject", "due",
        "bank", "notes"
    };

    private static int check(int result, String what) {
        if (result < 0) throw new IllegalStateException(what + ": error " + result);
        return result;
    }

    /** Fills the fields with the invoice that begins in this row; gives the row behind it. */
    private static int fillInvoice(int job, Csv csv, int row) {
        for (String field : FIELDS) check(SetFieldText(job, field, csv.get(row, field)), field);
        String number = csv.get(row, "number");
        String[] barcode = SetFieldBarcode(job, "barcode", number).split(":", 2);
        check(Integer.parseInt(barcode[0]), "barcode");
        check(SetFieldText(job, "barcode text", barcode[1]), "barcode text");

        long base10 = 0;
        long base8 = 0;
        for (int item = 1; row < csv.rows() && csv.get(row, "number").equals(number); item++, row++) {
            String quantity = csv.get(row, "quantity");
            String price = csv.get(row, "price");
            String rate = csv.get(row, "rate");
            long amount = Math.round(Double.parseDouble(quantity) * Double.parseDouble(price));
            String cells =
                    String.join(
                            "\t",
                            String.valueOf(item),
                            csv.get(row, "item"),
                            quantity,
                            csv.get(row, "unit"),
                            price,
                            rate + "%",
                            String.valueOf(amount));
            check(SetFieldGrid(job, "items", item, cells), "items");
            if (rate.equals("8")) base8 += amount;
            else base10 += amount;
        }
        // The form works out taxes and totals itself.
        check(SetFieldText(job, "base10", String.valueOf(base10)), "base10");
        check(SetFieldText(job, "base8", String.valueOf(base8)), "base8");
        return row;
    }

    private static void makeInvoices(int kind, int zoom, String form, Csv csv, String folder) {
        boolean pdf = kind == KIND_PDF;
        int job = Create(kind, 0, 0, 0, 0, 0, pdf ? folder + "/invoices.pdf" : "");
        if (job < 0) check(GetOpenError(), "Create");
        check(SetLong(job, LONG_STRING_MODE, STRINGS_UTF8), "string mode");
        check(SetForm(job, form, 1, "", zoom, 0, 0), form);
        check(SetString(job, TEXT_CELL_SEPARATOR, "\t"), "separator");
        if (pdf) {
            check(SetString(job, TEXT_PDF_EMBED, "*"), "fonts");
            check(SetLong(job, LONG_PDF_BOLD, 1), "bold");
        }
        check(StartDoc(job, "請求書", ""), "StartDoc");
        for (int row = 1; row < csv.rows(); ) {
            String number = csv.get(row, "number");
            if (pdf) check(SetString(job, TEXT_BOOKMARK, number), "bookmark");
            else check(SetString(job, TEXT_OUTPUT, folder + "/" + number + ".png"), "output");
            row = fillInvoice(job, csv, row);
            check(DrawForm(job, DRAW_ALL), "DrawForm");
            check(EndPage(job), "EndPage");
        }
        check(EndDoc(job), "EndDoc");
        check(Close(job), "Close");
    }

    public static void main(String[] args) throws IOException {
        if (args.length != 3) {
            System.err.println("Usage: Invoice FORM CSV FOLDER");
            System.exit(2);
        }
        Csv csv = new Csv(args[1]);
        makeInvoices(KIND_PDF, 100, args[0], csv, args[2]);
        makeInvoices(KIND_PNG, 200, args[0], csv, args[2]); // 192 dots per inch
    }
}
