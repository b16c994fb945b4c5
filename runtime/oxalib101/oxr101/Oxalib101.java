package oxr101;

/**
 * The runtime library for Java programs: makes PDF files, page pictures and print-outs from forms.
 *
 * <p>Each method is the call of the same name in the C header oxapi.h, which tells its units, ranges
 * and results; Oxalib101.DrawForm is oxDrawForm. Texts are Java strings, and those that C gives back
 * in a buffer come as the result code, a colon and the text, as in "0:4901234567894". All characters
 * pass once a job has SetLong(job, LONG_STRING_MODE, STRINGS_UTF8), else those of code page 932.
 * GetFormString(job, 6) lists the fields of a form.
 *
 * <p>The program needs -Djava.library.path with the folder of liboxalib101.so. A process loads the
 * library for one class loader only: in an application server put this jar into the folder that all
 * applications share, not into each of them.
 */
public final class Oxalib101 {
    static {
        System.loadLibrary("oxalib101");
    }

    private Oxalib101() {}

    public static final int KIND_WINDOW = 1;
    public static final int KIND_PRINTER = 2;
    public static final int KIND_BITMAP = 3;
    public static final int KIND_METAFILES = 4;
    public static final int KIND_REPORT = 5;
    public static final int KIND_SPOOL = 7;
    public static final int KIND_PDF = 9;
    public static final int KIND_JPEG = 10;
    public static final int KIND_TIFF = 11;
    public static final int KIND_PNG = 12;
    public static final int KIND_XPS = 13;

    public static final int DRAW_ALL = 1;
    public static final int DRAW_FORM = 2;
    public static final int DRAW_FIELDS = 3;

    public static final int BARCODE_JAN13 = 1;
    public static final int BARCODE_JAN8 = 2;
    public static final int BARCODE_CODE39 = 3;
    public static final int BARCODE_NW7 = 4;
    public static final int BARCODE_ITF = 5;
    public static final int BARCODE_CODE128 = 7;
    public static final int BARCODE_CUSTOMER = 8;
    public static final int BARCODE_UPC = 9;
    public static final int BARCODE_QR = 11;
    public static final int BARCODE_MICRO_QR = 12;
    public static final int BARCODE_PDF417 = 13;
    public static final int BARCODE_MICRO_PDF417 = 14;

    public static final int LONG_LINE_WIDTH = 1;
    public static final int LONG_LINE_STYLE = 2;
    public static final int LONG_FILL = 3;
    public static final int LONG_OUTLINE = 4;
    public static final int LONG_BACK_MODE = 5;
    public static final int LONG_COLOUR_MODE = 6;
    public static final int LONG_FORE_COLOUR = 7;
    public static final int LONG_BACK_COLOUR = 8;
    public static final int LONG_OVERFLOW = 9;
    public static final int LONG_STORE_PRINTER_SETTINGS = 11;
    public static final int LONG_PICTURE_FIT = 12;
    public static final int LONG_LABEL = 13;
    public static final int LONG_PRINT_MODE = 14;
    public static final int LONG_LINE_END = 15;
    public static final int LONG_LINE_JOIN = 16;
    public static final int LONG_TOP = 25;
    public static final int LONG_JPEG_QUALITY = 35;
    public static final int LONG_JPEG_PROGRESSIVE = 36;
    public static final int LONG_TIFF_PLAIN = 37;
    public static final int LONG_ORIGIN_MODE = 38;
    public static final int LONG_PDF_ENCRYPTION = 41;
    public static final int LONG_PDF_PRINT = 42;
    public static final int LONG_PDF_CHANGE = 43;
    public static final int LONG_PDF_COPY = 44;
    public static final int LONG_PDF_ANNOTATE = 45;
    public static final int LONG_STRING_MODE = 46;
    public static final int LONG_QR_CORRECTION = 52;
    public static final int LONG_MICRO_QR_CORRECTION = 53;
    public static final int LONG_PDF_BOLD = 70;
    public static final int LONG_SCRIPT_GAP = 90;
    public static final int LONG_HALF_PITCH = 91;

    public static final int STRINGS_932 = 0;
    public static final int STRINGS_UTF8 = 2;

    public static final int TEXT_FORM_FOLDER = 1;
    public static final int TEXT_PICTURE_FOLDER = 2;
    public static final int TEXT_OVERFLOW = 3;
    public static final int TEXT_CELL_SEPARATOR = 4;
    public static final int TEXT_KEY = 11;
    public static final int TEXT_BOOKMARK = 19;
    public static final int TEXT_PDF_OWNER = 20;
    public static final int TEXT_PDF_USER = 21;
    public static final int TEXT_PDF_AUTHOR = 22;
    public static final int TEXT_PDF_CREATOR = 23;
    public static final int TEXT_PDF_TITLE = 24;
    public static final int TEXT_PDF_SUBJECT = 25;
    public static final int TEXT_PDF_KEYWORDS = 26;
    public static final int TEXT_PDF_PRODUCER = 27;
    public static final int TEXT_PDF_TRAPPED = 28;
    public static final int TEXT_PDF_EMBED = 29;
    public static final int TEXT_EXTERNAL_CHARS = 31;
    public static final int TEXT_PRINT_DATA_TYPE = 34;
    public static final int TEXT_XPS_FOLDER = 51;
    public static final int TEXT_XPS_PRINTER = 52;
    public static final int TEXT_OUTPUT = 53;
    public static final int TEXT_ERA = 54;
    public static final int TEXT_SUBSTITUTES = 55;

    public static final int GET_ORIENTATION = 1;
    public static final int GET_PAPER = 2;
    public static final int GET_WIDTH = 3;
    public static final int GET_HEIGHT = 4;
    public static final int GET_PRINT_JOB = 5;
    public static final int GET_PAGES = 6;
    public static final int GET_MARGIN_LEFT = 8;
    public static final int GET_MARGIN_TOP = 9;
    public static final int GET_IS_LABELS = 12;
    public static final int GET_LABEL_WIDTH = 13;
    public static final int GET_LABEL_HEIGHT = 14;
    public static final int GET_LABEL_COLUMNS = 15;
    public static final int GET_LABEL_ROWS = 16;
    public static final int GET_DOCUMENT_SIZE = 22;
    public static final int GET_CHARACTER = 23;
    public static final int GET_SECTION_HEIGHT = 24;
    public static final int GET_TOP = 25;

    public static final int STRING_TITLE = 1;
    public static final int STRING_CREATOR = 2;
    public static final int STRING_COMMENT = 3;
    public static final int STRING_PRINTER = 4;
    public static final int STRING_PDF = 5;
    public static final int STRING_DEFAULT_PRINTER = 6;
    public static final int STRING_FACE = 11;

    public static final int FIELD_SIZE = 1;
    public static final int FIELD_BOLD = 2;
    public static final int FIELD_ITALIC = 3;
    public static final int FIELD_ALIGN = 4;
    public static final int FIELD_UNDERLINE = 5;
    public static final int FIELD_STRIKEOUT = 6;
    public static final int FIELD_COLOUR = 7;
    public static final int FIELD_BACKGROUND = 8;
    public static final int FIELD_LINE_DISTANCE = 9;
    public static final int FIELD_OUTLINE_COLOUR = 10;

    public static final int ERR_FAILED = -1;
    public static final int ERR_ARGUMENT = -2;
    public static final int ERR_HANDLE = -3;
    public static final int ERR_MEMORY = -4;
    public static final int ERR_NO_PRINTER = -10;
    public static final int ERR_PRINTER_SETTINGS = -11;
    public static final int ERR_CANCELLED = -12;
    public static final int ERR_PRINTER_DC = -13;
    public static final int ERR_START_DOC = -14;
    public static final int ERR_OUTPUT = -15;
    public static final int ERR_ABORT_DOC = -16;
    public static final int ERR_NO_PRINTERS = -17;
    public static final int ERR_DISK_FULL = -18;
    public static final int ERR_NO_MEMORY = -19;
    public static final int ERR_DEVMODE = -20;
    public static final int ERR_PAGE_INDEX = -21;
    public static final int ERR_PAGE_KEY = -22;
    public static final int ERR_START_PAGE = -23;
    public static final int ERR_DELETE_DC = -24;
    public static final int ERR_SETTINGS_DIALOG = -25;
    public static final int ERR_STARTED = -31;
    public static final int ERR_NOT_STARTED = -32;
    public static final int ERR_NO_PAGE = -33;
    public static final int ERR_PAGE_OPEN = -34;
    public static final int ERR_END_PAGE = -35;
    public static final int ERR_HAS_PRINTER = -36;
    public static final int ERR_DEVICE = -37;
    public static final int ERR_NOT_A_FORM = -40;
    public static final int ERR_FORM_VERSION = -41;
    public static final int ERR_OPEN_FILE = -42;
    public static final int ERR_SHORT_FILE = -43;
    public static final int ERR_WRITE_FILE = -44;
    public static final int ERR_CREATE_FILE = -45;
    public static final int ERR_PEN = -50;
    public static final int ERR_BRUSH = -51;
    public static final int ERR_DRAW_LINE = -53;
    public static final int ERR_DRAW_BOX = -54;
    public static final int ERR_DRAW_ELLIPSE = -59;
    public static final int ERR_DRAW_ARC = -60;
    public static final int ERR_DRAW_POLYGON = -61;
    public static final int ERR_DRAW_POLYLINE = -62;
    public static final int ERR_DRAW_CURVE = -63;
    public static final int ERR_DRAW_PICTURE = -64;
    public static final int ERR_BARCODE_CHARACTER = -65;
    public static final int ERR_BARCODE_LENGTH = -66;
    public static final int ERR_DRAW_GRAPH = -67;
    public static final int ERR_FONT = -68;
    public static final int ERR_NO_FIELD = -70;
    public static final int ERR_MASK = -71;
    public static final int ERR_TOO_LONG = -72;
    public static final int ERR_NO_PICTURE = -90;
    public static final int ERR_OPEN_PRINTER = -91;
    public static final int ERR_NO_PRINT_JOB = -92;
    public static final int ERR_JOB_COMMAND = -93;
    public static final int ERR_DEFAULT_PRINTER = -103;
    public static final int ERR_REPORT = -111;
    public static final int ERR_RECORD_FILE = -115;
    public static final int ERR_METAFILES = -116;
    public static final int ERR_EMPTY_PDF = -123;
    public static final int ERR_EMBED_FONT = -124;
    public static final int ERR_EMBED_CHARACTER = -125;
    public static final int ERR_SECTION_NAME = -126;
    public static final int ERR_SECTION_ROOM = -127;
    public static final int ERR_READ_PRINTER = -128;
    public static final int ERR_WRITE_PRINTER = -129;
    public static final int ERR_DOCUMENT = -130;

    /** The three ints in the middle mean nothing here: a job of a Java program has no window. */
    public static native int Create(
            int kind, int window, int printerDc, int windowDc, int width, int height, String path);

    public static native int GetOpenError();

    public static native int Close(int handle);

    public static native int SetForm(
            int handle, String path, int page, String pageKey, int zoom, int x, int y);

    /** Drops all field values, also for the section that is current, so that totals start anew. */
    public static native int SetSection(int handle, String name);

    public static native int StartDoc(int handle, String name, String outputFile);

    public static native int EndPage(int handle);

    /**
     * ERR_PAGE_OPEN while a page is open, and then Close writes no file. Field values, SetLong and
     * whatever draws open one, so call none of them behind the last EndPage.
     */
    public static native int EndDoc(int handle);

    public static native int AbortDoc(int handle);

    public static native int DrawForm(int handle, int mode);

    public static native int DrawSection(int handle, int mode);

    /**
     * Copies the finished document; both size and buffer must hold GetLong(handle, 22) bytes. A PDF
     * document ends in a zero, which GetData leaves out.
     */
    public static native int GetDocument(int handle, int size, byte[] buffer);

    /**
     * As GetDocument for kind 5, but without the zero behind a PDF document, for which the buffer needs
     * no room; other kinds give 0 and leave the buffer.
     */
    public static native int GetData(int handle, int kind, int size, byte[] buffer);

    /** Opens a page of the document that runs, see EndDoc. */
    public static native int SetLong(int handle, int key, int value);

    public static native int GetLong(int handle, int key);

    public static native int SetString(int handle, int key, String text);

    public static native int SetStringW(int handle, int key, String text);

    public static native String GetString(int handle, int key);

    public static native int SetFieldText(int handle, String name, String text);

    public static native int SetFieldTextW(int handle, String name, String text);

    public static native int SetFieldGrid(int handle, String name, int row, String text);

    public static native int SetFieldGridW(int handle, String name, int row, String text);

    public static native String SetFieldBarcode(int handle, String name, String data);

    public static native int SetFieldImage(int handle, String name, String path);

    public static native int SetFieldImageData(int handle, String name, int size, byte[] data);

    public static native int SetFieldGraph(int handle, String name, String data);

    public static native int SetFieldLong(int handle, String name, int key, int value);

    public static native int GetFieldLong(int handle, String name, int item);

    public static native String GetFieldString(int handle, int item, String name);

    public static native String GetFieldPoint(int handle, String name);

    public static native String GetFormString(int handle, int item);

    public static native int DrawLine(int handle, int sx, int sy, int ex, int ey);

    public static native int DrawBox(
            int handle, int sx, int sy, int ex, int ey, int radius, int corners);

    public static native int DrawEllipse(int handle, int sx, int sy, int ex, int ey);

    public static native int DrawArc(
            int handle, int sx, int sy, int ex, int ey, int startX, int startY, int endX, int endY,
            int mode);

    public static native int DrawPolygon(int handle, int close, int mode, String points);

    public static native int DrawImage(
            int handle, int sx, int sy, int ex, int ey, int dpi, int mode, String path);

    public static native int DrawImageData(
            int handle, int sx, int sy, int ex, int ey, int dpi, int mode, int size, byte[] data);

    public static native int DrawGraph(
            int handle, int kind, int x, int y, int width, int height, String data,
            String fontInfo, String numInfo, String info1, String info2);

    /**
     * JAN and UPC get their check digit where it is missing. barSize is empty for the usual sizes, else
     * the widths of bars of 1, 2, 3 and 4 units, then of such spaces. JAN, UPC and CODE128 need all:
     * "33,66,99,132,33,66,99,132"; CODE39, NW7 and ITF the first two of each: "25,60,0,0,25,60". What is
     * left out is 0, and nothing reads the symbol. oxapi.h has the lists of the other kinds.
     */
    public static native String DrawBarcode(
            int handle, int sx, int sy, int barHeight, String barSize, int charGap, int kind,
            int checkDigit, int angle, String data);

    public static native int SetFont(
            int handle, String face, int size, int italic, int bold, int scale, int angle);

    public static native int DrawText(
            int handle, int sx, int sy, int ex, int ey, int charPitch, int linePitch, int align,
            int direction, int lineFeed, int kinsoku, int wordWrap, String text);

    public static native int DrawTextW(
            int handle, int sx, int sy, int ex, int ey, int charPitch, int linePitch, int align,
            int direction, int lineFeed, int kinsoku, int wordWrap, String text);

    public static native int SetDevMode(int handle, int mode, String printer, String settings);

    public static native String PrintDialog(int handle, String request);

    public static native String PrintDialogEx(int handle, String request);

    public static native String GetPrinterName();

    public static native String GetPrinterDevMode(String printer);

    public static native int MakeDevFile(String printer, String path);

    public static native int SetJobStatus(String printer, int jobId, int command);

    public static native int GetJobStatus(String printer, int jobId);

    public static native String GetJobInfo(String printer, int jobId);

    public static native String GetAllJobInfo(String printer);

    /** As oxSetPrinterLong and the next three in oxrapi101.h. */
    public static native int SetPrinterLong(String printer, int id, int value);

    public static native int GetPrinterLong(String printer, int id);

    public static native int SetPrinterString(String printer, int id, String text);

    public static native String GetPrinterString(String name, int id);

    /** Hands a text to the spool service, in code page 932 or UTF-16: its job id, -1 without one. */
    public static native int WriteRdfSvc(String text);

    public static native int WriteRdfSvcW(String text);

    /**
     * Commands 1 to 7 and settings 11 to 17 and 21 to 29 of the preview program, which is started when
     * it does not run. Setting 15 is the program to start. -120 none is installed, -121 it does not
     * start, -122 it refuses.
     */
    public static native int SendPrvCommand(int command);

    public static native int SetPrvString(int setting, String text);

    public static native int SetPrvLong(int setting, int value);

    /** "0:" and the folder of the installed preview program. */
    public static native String GetInstallDir();
}
