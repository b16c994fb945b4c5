import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.List;

/** A small CSV file in UTF-8 whose first line names the columns. */
final class Csv {
    private final List<List<String>> rows = new ArrayList<>();

    Csv(String path) throws IOException {
        String text = Files.readString(Path.of(path));
        List<String> row = new ArrayList<>();
        StringBuilder cell = new StringBuilder();
        boolean quoted = false;
        for (int i = 0; i < text.length(); i++) {
            char c = text.charAt(i);
            if (c == '"') {
                if (quoted && i + 1 < text.length() && text.charAt(i + 1) == '"') {
                    cell.append('"');
                    i++;
                } else {
                    quoted = !quoted;
                }
            } else if (quoted || (c != ',' && c != '\n' && c != '\r')) {
                cell.append(c);
            } else if (c != '\r') {
                row.add(cell.toString());
                cell.setLength(0);
                if (c == '\n') {
                    rows.add(row);
                    row = new ArrayList<>();
                }
            }
        }
        if (cell.length() > 0 || !row.isEmpty()) {
            row.add(cell.toString());
            rows.add(row);
        }
    }

    /** The line of names is row 0. */
    int rows() {
        return rows.size();
    }

    String get(int row, String name) {
        int column = rows.get(0).indexOf(name);
        return column >= 0 && column < rows.get(row).size() ? rows.get(row).get(column) : "";
    }
}
