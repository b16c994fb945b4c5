import static oxr101.Oxalib101.*;

import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.regex.Matcher;
import java.util.regex.Pattern;

/**
 * Calls the natives as a careless program would. Usage: NativesTest FORM HEADERS, the invoice of the
 * samples and the folder of the C headers.
 */
public final class NativesTest {
    private static int failures;

    private static void expect(Object expected, Object actual) {
        if (expected.equals(actual)) return;
        failures++;
        System.err.println(
                "line "
                        + StackWalker.getInstance().walk(s -> s.skip(1).findFirst().get()).getLineNumber()
                        + ": "
                        + actual
                        + " instead of "
                        + expected);
    }

    /** Programs look for a constant of the header in the class. */
    private static void expectConstants(Path header) throws Exception {
        Matcher constant =
                Pattern.compile("#define OX_(\\w+) \\(?(-?\\d+)").matcher(Files.readString(header));
        while (constant.find())
            expect(
                    Integer.parseInt(constant.group(2)),
                    oxr101.Oxalib101.class.getField(constant.group(1)).getInt(null));
    }

    public static void main(String[] args) throws Exception {
        expectConstants(Path.of(args[1], "oxalib101.h"));
        expectConstants(Path.of(args[1], "oxapi.h"));
        expect(-1, Create(99, 0, 0, 0, 0, 0, null));
        expect(-100, GetOpenError());
        expect(-2, Create(KIND_PNG, 0, 0, 0, 0, 0, "page.sh\0.png"));
        expect(-2, GetOpenError());
        int job = Create(KIND_PDF, 1, 2, 3, 0, 0, "");
        expect(-2, SetString(job, TEXT_PDF_USER, "ひみつ"));
        expect(0, SetString(job, TEXT_PDF_USER, ""));
        expect(0, SetForm(job, args[0], 1, null, 100, 0, 0));
        expect(-32, SetFieldText(job, "customer", "x"));
        expect(0, StartDoc(job, "試験", null));

        expect("0:*ABC-1*", SetFieldBarcode(job, "barcode", "ABC-1"));
        expect("-65:", SetFieldBarcode(job, "barcode", "abc"));
        expect("-70:", SetFieldBarcode(job, "none", "ABC"));
        String address = "1-".repeat(600) + "1";
        String bars = "360,120,60,60";
        expect("0:" + address, DrawBarcode(job, 0, 0, 400, bars, 0, 8, 0, 0, "1000001" + address));
        expect("0:", DrawBarcode(job, 0, 0, 400, bars, 0, 8, 0, 0, "1000001"));
        expect("-66:", DrawBarcode(job, 0, 0, 400, "", 0, 1, 0, 0, "49"));
        expect("0:#,###,###,##0", GetFieldString(job, 1, "total"));
        expect("-2:", GetFieldString(job, 4, "total"));
        expect("6:請求書", GetString(job, STRING_TITLE));
        expect(-2, SetFieldText(job, null, "x"));

        // Padded cells end at their zeros, the row goes on: a quantity that is too long is seen.
        expect(0, SetFieldGrid(job, "items", 1, "1\0\0,品名\0x,5\0"));
        expect(-72, SetFieldGrid(job, "items", 1, "1\0\0,品名\0x," + "5".repeat(40)));
        expect(-72, SetFieldGridW(job, "items", 1, "1\0\0,品名\0x," + "5".repeat(40)));
        expect(
            -67, DrawGraph(job, 1, 0, 0, 5000, 5000, "1\0\0,\"2\"", "", "0,9,3", "a", "b,0,c,0"));

        // Japanese texts arrive whole in either mode.
        expect(0, SetFieldText(job, "customer", "見本商店"));
        expect(0, SetFieldText(job, "customer", "𠮷野商店"));
        expect(0, SetLong(job, LONG_STRING_MODE, STRINGS_UTF8));
        expect(0, SetFieldText(job, "customer", "髙橋商店"));
        expect("9:請求書", GetString(job, STRING_TITLE));
        expect(0, SetFieldGridW(job, "items", 1, "1,品名"));

        byte[] short3 = new byte[3];
        expect(-2, DrawImageData(job, 0, 0, 100, 100, 0, 2, 4, short3));
        expect(-2, DrawImageData(job, 0, 0, 100, 100, 0, 2, 4, null));
        expect(-2, SetFieldImageData(job, "photo", -1, short3));

        expect(0, SetStringW(job, TEXT_BOOKMARK, "表紙"));
        expect(0, DrawForm(job, DRAW_ALL));
        expect(0, EndPage(job));
        expect(0, EndDoc(job));
        int size = GetLong(job, GET_DOCUMENT_SIZE);
        expect(-2, GetDocument(job, size, new byte[size - 1]));
        expect(-2, GetDocument(job, size - 1, new byte[size]));
        expect(0, GetData(job, 7, size, short3));
        expect(-2, GetData(job, 5, size - 2, new byte[size]));
        expect(0, GetData(job, 5, size - 1, new byte[size - 1]));
        byte[] pdf = new byte[size];
        expect(0, GetDocument(job, size, pdf));
        String text = new String(pdf, StandardCharsets.ISO_8859_1);
        expect("%PDF-1.", text.substring(0, 7));
        expect(true, text.contains("<FEFF88687D19>"));
        expect(0, Close(job));
        expect(-3, Close(job));

        job = Create(KIND_PDF, 0, 0, 0, 0, 0, "");
        expect(0, StartDoc(job, "", ""));
        expect(0, AbortDoc(job));
        expect(-32, EndDoc(job));
        Close(job);

        // Nobody there: no printer but the built-in one, no display, no service, no preview program.
        String printer = "OxelReport PDF";
        job = Create(KIND_PRINTER, 0, 0, 0, 0, 0, null);
        expect("-12:", PrintDialogEx(job, "1,10,1,10,1,0,1"));
        expect("-12:", PrintDialog(job, "").substring(0, 4));
        expect(-10, SetDevMode(job, 1, "無い", "1"));
        expect(0, SetDevMode(job, 1, printer, "1,9"));
        expect("-36:", PrintDialog(job, "").substring(0, 4));
        expect(0, Close(job));
        expect("0:", GetPrinterName().substring(0, 2));
        expect("0:1,9,", GetPrinterDevMode(printer).substring(0, 6));
        expect(-25, MakeDevFile(printer, "no.dev"));
        expect("0:winprint", GetPrinterString(printer, 2));
        expect("0:", GetPrinterString(printer, 1));
        expect(-2, SetPrinterString(printer, 1, "x"));
        expect(-2, SetPrinterLong(printer, 1, 0));
        expect(-128, GetPrinterLong("無い", 1));
        expect(-2, SetJobStatus(null, 1, 5));
        expect(-10, GetJobStatus(null, 1));
        expect("-92:", GetJobInfo(printer, 1));
        expect("0:", GetAllJobInfo(printer));
        expect(-1, WriteRdfSvc("文書"));
        expect(-1, WriteRdfSvcW("文書"));
        expect(0, WriteRdfSvc(null));
        expect(0, SendPrvCommand(7));
        expect(-2, SendPrvCommand(8));
        expect(-120, SendPrvCommand(1));
        expect(-120, SetPrvString(11, "x".repeat(260)));
        expect(-2, SetPrvString(11, "x".repeat(261)));
        expect(-2, SetPrvLong(20, 1));
        expect("0:", GetInstallDir());
        System.exit(failures == 0 ? 0 : 1);
    }
}
