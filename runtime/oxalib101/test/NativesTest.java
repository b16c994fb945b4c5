import static oxr101.Oxalib101.*;

import java.nio.charset.StandardCharsets;

/** Calls the natives as a careless program would. Usage: NativesTest FORM, the invoice of the samples. */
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

    public static void main(String[] args) {
        expect(-1, Create(99, 0, 0, 0, 0, 0, null));
        expect(-100, GetOpenError());
        int job = Create(KIND_PDF, 1, 2, 3, 0, 0, "");
        expect(0, SetForm(job, args[0], 1, null, 100, 0, 0));
        expect(-32, SetFieldText(job, "customer", "x"));
        expect(0, StartDoc(job, "試験", null));

        expect("0:*ABC-1*", SetFieldBarcode(job, "barcode", "ABC-1"));
        expect("-65:", SetFieldBarcode(job, "barcode", "abc"));
        expect("-70:", SetFieldBarcode(job, "none", "ABC"));
        expect("0:###,###,##0", GetFieldString(job, 1, "total"));
        expect("-2:", GetFieldString(job, 4, "total"));
        expect("6:請求書", GetString(job, STRING_TITLE));
        expect(-2, SetFieldText(job, null, "x"));

        // Japanese texts arrive whole in either mode.
        expect(0, SetFieldText(job, "customer", "見本商店"));
        expect(0, SetLong(job, LONG_STRING_MODE, STRINGS_UTF8));
        expect(0, SetFieldText(job, "customer", "髙橋商店"));
        expect("9:請求書", GetString(job, STRING_TITLE));
        expect(0, SetFieldGridW(job, "items", 1, "1,品名"));

        byte[] short3 = new byte[3];
        expect(-2, DrawImageData(job, 0, 0, 100, 100, 0, 2, 4, short3));
        expect(-2, DrawImageData(job, 0, 0, 100, 100, 0, 2, 4, null));
        expect(-2, SetFieldImageData(job, "photo", -1, short3));

        expect(0, DrawForm(job, DRAW_ALL));
        expect(0, EndPage(job));
        expect(0, EndDoc(job));
        int size = GetLong(job, GET_DOCUMENT_SIZE);
        expect(-2, GetDocument(job, size, new byte[size - 1]));
        expect(-2, GetDocument(job, size - 1, new byte[size]));
        expect(0, GetData(job, 7, size, short3));
        byte[] pdf = new byte[size];
        expect(0, GetDocument(job, size, pdf));
        expect("%PDF-1.", new String(pdf, 0, 7, StandardCharsets.US_ASCII));
        expect(0, Close(job));
        expect(-3, Close(job));
        System.exit(failures == 0 ? 0 : 1);
    }
}
