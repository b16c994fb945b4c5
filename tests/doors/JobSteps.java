import static oxr101.Oxalib101.*;

import java.io.PrintStream;
import java.lang.reflect.Method;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;

/**
 * Makes a document by the calls of a file, one in each line, in either string mode, and tells each
 * answer with a zero behind it. Usage: JobSteps STEPS, for STEPS0.tif and STEPS2.tif
 */
public final class JobSteps {
    private static final PrintStream out = new PrintStream(System.out, true, StandardCharsets.UTF_8);

    private static Method find(String name) {
        for (Method method : oxr101.Oxalib101.class.getMethods())
            if (method.getName().equals(name)) return method;
        throw new IllegalArgumentException(name);
    }

    /** A picture is given by its path, which then stands for its size and its bytes, too. */
    private static Object valueOf(String text, Class<?> type) throws Exception {
        boolean isFile = text.startsWith("tests/");
        if (type == int.class)
            return isFile ? (int) Files.size(Path.of(text)) : Integer.parseInt(text);
        return type == byte[].class ? Files.readAllBytes(Path.of(text)) : text;
    }

    private static Object call(int job, String step) throws Exception {
        String[] words = step.split("\\|", -1);
        Method method = find(words[0]);
        Class<?>[] types = method.getParameterTypes();
        List<Object> values = new ArrayList<>();
        if (types.length == words.length) values.add(job);
        for (int i = 1; i < words.length; i++)
            values.add(valueOf(words[i], types[values.size()]));
        return method.invoke(null, values.toArray());
    }

    /** Of "code:text" the text, or the code of an error. */
    private static String answerOf(Object result) {
        String[] parts = result.toString().split(":", 2);
        return parts.length == 1 || parts[0].startsWith("-") ? parts[0] : parts[1];
    }

    public static void main(String[] args) throws Exception {
        for (int mode : new int[] {STRINGS_932, STRINGS_UTF8}) {
            int job = Create(KIND_TIFF, 0, 0, 0, 0, 0, args[0] + mode + ".tif");
            SetLong(job, LONG_STRING_MODE, mode);
            for (String step : Files.readAllLines(Path.of(args[0])))
                out.print((step.isEmpty() ? "-" : answerOf(call(job, step))) + "\0");
            Close(job);
        }
    }
}
