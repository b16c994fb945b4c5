"""The workbook that is open, as LibreOffice understands it."""

import bisect
import datetime
import os
import re
import shutil
import socket
import tempfile
import zipfile
from xml.etree import ElementTree
from xml.parsers import expat

import uno
from com.sun.star.beans import PropertyValue
from com.sun.star.io import IOException
from com.sun.star.lang import IllegalArgumentException
from com.sun.star.uno import RuntimeException

from cell_texts import FORMATS, kind_of, texts_of, value_of
from excel_file import (ErrorName, Refused, WorkbookFile, cell_name, copy_archive,
                        with_known_languages)
from office import office_starts, scratch_names

# LibreOffice's numbers for results of formulas and for what a filter can do.
ERRORS, ANY_RESULT = 4, 7
CAN_EXPORT = 2
# A call of a function that it does not know. It writes others in capitals, also the one for pivot
# tables, which it does not get.
UNKNOWN = re.compile(r"""^(?:"[^"]*"|'[^']*'|[^"'])*?(?<![\w.])
                         (?!(?!GETPIVOTDATA\()[A-Z][A-Z0-9._]*\()[^\W\d][\w.]*\(""", re.VERBOSE)
VALUES = ("=TRUE()", "=FALSE()", '=""')  # like others, which LibreOffice stores so


def is_lost(error):
    """Other spreadsheets may have a result there."""
    return error == "#NAME?" or error.startswith("Err:")


def properties(**values):
    return tuple(PropertyValue(name, 0, value, 0) for name, value in values.items())


def blocks(changes):
    """Column, row and values of blocks of changed cells: each call to LibreOffice takes a while."""
    opened = {}  # column and width: row and values
    for y, line in enumerate(changes + [{}]):
        runs = []
        for x in sorted(line):
            if runs and x == runs[-1][0] + runs[-1][1]:
                runs[-1][1] += 1
            else:
                runs.append([x, 1])
        before, opened = opened, {}
        for x, width in runs:
            top, values = before.pop((x, width), (y, []))
            values.append(tuple(line[i] for i in range(x, x + width)))
            opened[x, width] = top, values
        for (x, _), (top, values) in before.items():
            yield x, top, tuple(values)


def check_free(path):
    """Whether somebody else works on the file, by the marks that spreadsheets leave beside it."""
    folder, name = os.path.split(os.path.realpath(path))
    mark = os.path.join(folder, "~$" + name)
    if os.path.exists(mark):
        raise Refused("open", mark)
    mark = os.path.join(folder, ".~lock." + name + "#")
    try:
        with open(mark, encoding="utf-8") as lock:
            host = lock.read().split(",")[2]
        made = os.stat(mark)
    except FileNotFoundError:
        return
    except (OSError, ValueError, IndexError):
        raise Refused("open", mark)
    if host != socket.gethostname() or any(
            start <= made.st_mtime for start in office_starts(made.st_uid)):
        raise Refused("open", mark)


def has_password(path):
    with open(path, "rb") as file:
        content = file.read()
    if content.startswith(b"PK"):
        return b"manifest:encryption-data" in zipfile.ZipFile(path).read("META-INF/manifest.xml")
    if "EncryptedPackage".encode("utf-16-le") in content:
        return True
    # The first records of an old workbook: kind and length, then as many bytes.
    at = content.find(b"\x09\x08\x10\x00\x00\x06\x05\x00")
    for _ in range(9 if at >= 0 else 0):
        kind = int.from_bytes(content[at:at + 2], "little")
        if kind == 0x2F:
            return True
        at += 4 + int.from_bytes(content[at + 2:at + 4], "little")
    return False


class Marks:
    """What is known of cells, column by column and from a row to a row. To ask LibreOffice takes as
    long for a cell as for a sheet."""

    def __init__(self):
        self.columns = {}

    def add(self, ranges, mark):
        for part in ranges:
            for x in range(part.StartColumn, part.EndColumn + 1):
                self.columns.setdefault(x, []).append((part.StartRow, part.EndRow, mark))

    def sort(self):
        for runs in self.columns.values():
            runs.sort()

    def within(self, row, column, rows, columns):
        """Rows and columns from the first cell on, with their marks."""
        for x in range(column, column + columns):
            runs = self.columns.get(x, [])
            at = bisect.bisect_right(runs, row, key=lambda run: run[0])
            for at in range(max(at - 1, 0), len(runs)):
                top, bottom, mark = runs[at]
                if top >= row + rows:
                    break
                for y in range(max(top, row), min(bottom + 1, row + rows)):
                    yield y - row, x - column, mark


class Sheet:
    def __init__(self, document, name):
        self.sheet = document.Sheets.getByName(name)
        cursor = self.sheet.createCursor()
        cursor.gotoEndOfUsedArea(False)
        end = cursor.RangeAddress
        self.rows, self.columns = end.EndRow + 1, end.EndColumn + 1
        self.kinds = Marks()
        for alike in self.sheet.getUniqueCellFormatRanges():
            key = alike.getByIndex(0).NumberFormat
            kind = kind_of(document.NumberFormats.getByKey(key))
            if kind:
                self.kinds.add(alike.getRangeAddresses(), kind)
        self.kinds.sort()

    def cells(self, row, column, rows, columns):
        return self.sheet.getCellRangeByPosition(
            column, row, column + columns - 1, row + rows - 1)

    def data(self, row, column, rows, columns):
        """Numbers and texts. In texts of several lines, LibreOffice gives \\x01 for a tab."""
        data = self.cells(row, column, rows, columns).getDataArray()
        return [[value.replace("\x01", "\t") if isinstance(value, str) else value
                 for value in line] for line in data]

    def texts(self, row, column, rows, columns, day_0):
        """What cells show, and their kinds."""
        kinds = {(y, x): kind for y, x, kind in self.kinds.within(row, column, rows, columns)}
        return texts_of(self.data(row, column, rows, columns), kinds, day_0), kinds


class Workbook:
    def __init__(self, office, context, folder):
        self.office = office
        self.context = context
        self.desktop = self.service("com.sun.star.frame.Desktop")
        self.folder = folder
        self.document = self.file = None

    def service(self, name):
        return self.context.ServiceManager.createInstanceWithContext(name, self.context)

    def open(self, path, change):
        self.close()
        if not os.path.isfile(path):
            raise Refused("missing")
        if not os.access(path, os.R_OK):
            raise Refused("denied")
        if change:
            if not os.access(path, os.W_OK) or not os.stat(path).st_mode & 0o222:
                raise Refused("readonly")  # the latter counts for the superuser too
            check_free(path)
        self.path = path
        self.changes = {}  # sheets: row and column to a value and the number of a format
        try:
            self.file = WorkbookFile(path)
        except (KeyError, IndexError, zipfile.BadZipFile, expat.ExpatError,
                ElementTree.ParseError):
            self.file = None  # of another kind
        self.load(change, {})
        if self.file and self.unknown:
            places = {}
            for name, *place in self.unknown:
                places.setdefault(name, set()).add(tuple(place))
            self.load(change, places)
        is_calculated = not self.file or self.file.is_calculated()
        if not is_calculated:
            self.document.calculateAll()
        # LibreOffice forgets results that are empty texts, and gives an error for those that it cannot
        # work out.
        self.empty = {(name, *place) for name in {cell[0] for cell in self.unknown}
                      for place in self.file.empty_results(name)} if (
                          self.file and is_calculated) else set()
        # Those that the file has.
        self.results = self.find_results() if self.file and change and is_calculated else {}
        self.sheets = {}
        date = self.document.NullDate  # in some workbooks of 1904
        self.day_0 = datetime.datetime(date.Year, date.Month, date.Day)
        if change and not self.file and not self.can_save():
            raise Refused("unsaveable")
        # "whole": by LibreOffice, whose own format keeps all that it knows.
        written = ("cells" if self.file else
                   "whole" if self.filter().startswith("calc") else "lossy")
        return {"sheets": list(self.document.Sheets.ElementNames),
                "written": written, "scratch": scratch_names(self.office)}

    def readable(self, unknown):
        """The file, or a copy that LibreOffice reads better."""
        copy_path = os.path.join(self.folder, "readable.xls")
        if self.file:
            return copy_path if self.file.write_readable(copy_path, unknown) else self.path
        with open(self.path, "rb") as file:
            content = file.read()
        known = with_known_languages(content)
        if content.startswith(b"PK") or known == content:
            return self.path
        with open(copy_path, "wb") as file:
            file.write(known)
        return copy_path

    def load(self, change, unknown):
        self.end_document()
        # What LibreOffice writes itself has to be the file itself, for links that go from there.
        path = self.path if change and not self.file else self.readable(unknown)
        # No macros, no questions, and nothing is fetched from elsewhere.
        try:
            self.document = self.desktop.loadComponentFromURL(
                uno.systemPathToFileUrl(path), "_blank", 0,
                properties(Hidden=True, MacroExecutionMode=0, UpdateDocMode=0))
        except (IllegalArgumentException, IOException):
            pass  # as for other files that it cannot open
        # Where LibreOffice has Writer, whatever is no workbook opens as a text.
        if not self.document or not self.document.supportsService(
                "com.sun.star.sheet.SpreadsheetDocument"):
            raise Refused("password" if has_password(path) else "unknown")
        if self.filter().startswith("Text"):
            with open(path, "rb") as file:
                raise Refused("unknown" if b"\0" in file.read() else "text")
        first = self.document.Sheets.getByIndex(0)
        if self.file and first.Name == "Sheet1":
            first.Name = self.file.sheet_names()[0]  # perhaps another spelling
        self.document.enableAutomaticCalculation(True)  # some leave it to their user
        self.formulas = self.find_formulas()
        self.unknown = {cell for cell, text in self.formulas.items() if UNKNOWN.search(text)}
        self.known_errors = self.known_lost = None

    def filter(self):
        return next(item.Value for item in self.document.getArgs() if item.Name == "FilterName")

    def can_save(self):
        about = self.service("com.sun.star.document.FilterFactory").getByName(self.filter())
        return next(item.Value for item in about if item.Name == "Flags") & CAN_EXPORT

    def find_formulas(self):
        """Cells to texts."""
        found = {}
        for sheet in self.document.Sheets:
            cursor = sheet.createCursor()
            cursor.gotoEndOfUsedArea(True)
            used = cursor.RangeAddress
            # To ask for places takes a time that grows with the square of their number. Where there
            # are many, all cells are read sooner.
            count = self.file.empty_texts.get(sheet.Name, 0) if self.file else 0
            if count ** 2 > 3000 * (used.EndRow + 1) * (used.EndColumn + 1):
                places = [used]
            else:
                places = sheet.queryFormulaCells(ANY_RESULT).RangeAddresses
            if not places:
                continue
            top, left = min(place.StartRow for place in places), min(
                place.StartColumn for place in places)
            texts = sheet.getCellRangeByPosition(
                left, top, max(place.EndColumn for place in places),
                max(place.EndRow for place in places)).getFormulaArray()
            name = sheet.Name
            found.update(((name, y, x), text) for y, line in enumerate(texts, top)
                         for x, text in enumerate(line, left)
                         if text.startswith(("=", "{=")) and text not in VALUES)
        return found

    def errors(self):
        """Formulas that show an error, to its name."""
        if self.known_errors is None:
            self.known_errors = {}
            # To ask each cell takes long, and there may be thousands. Charts ask for areas.
            charts = self.document.createInstance("com.sun.star.chart2.data.DataProvider")
            for name in self.document.Sheets.ElementNames:
                sheet = self.document.Sheets.getByName(name)
                for part in sheet.queryFormulaCells(ERRORS).RangeAddresses:
                    shown = charts.createDataSequenceByRangeRepresentation("$'%s'.%s:%s" % (
                        name.replace("'", "''"), cell_name(part.StartRow, part.StartColumn),
                        cell_name(part.EndRow, part.EndColumn))).getTextualData()
                    cells = [(name, row, column)
                             for column in range(part.StartColumn, part.EndColumn + 1)
                             for row in range(part.StartRow, part.EndRow + 1)]
                    self.known_errors.update(zip(cells, shown))
            for cell in self.empty:
                self.known_errors.pop(cell, None)
        return self.known_errors

    def find_results(self):
        """Of all formulas: a number, a text, the name of an error, or None for one that cannot be
        worked out here."""
        results = self.shown_results()
        results.update(dict.fromkeys(self.lost(), None))
        return results

    def shown_results(self):
        ends, results = {}, {}
        for name, row, column in self.formulas:
            bottom, right = ends.get(name, (0, 0))
            ends[name] = max(bottom, row), max(right, column)
        data = {name: self.document.Sheets.getByName(name).getCellRangeByPosition(
                    0, 0, right, bottom).getDataArray() for name, (bottom, right) in ends.items()}
        for name, row, column in self.formulas:
            value = data[name][row][column]
            results[name, row, column] = (
                value.replace("\x01", "\t") if isinstance(value, str) else
                "" if value is None else value)
        for cell, error in self.errors().items():
            results[cell] = None if is_lost(error) else ErrorName(error)
        return results

    def lost(self):
        """Formulas that LibreOffice cannot work out, and those that only hide it, as IFERROR does:
        they give something else as soon as there is a number."""
        if self.known_lost is None:
            self.known_lost = {cell for cell, error in self.errors().items()
                               if cell in self.unknown and is_lost(error)}
            if self.known_lost and self.file:  # others are saved from here
                texts = {cell: self.formulas[cell] for cell in self.known_lost
                         if self.formulas[cell][0] != "{"}
                shown = self.shown_results()
                self.set_formulas(dict.fromkeys(texts, "123456.789"))
                other = self.shown_results()
                self.set_formulas(texts)
                again = self.shown_results()  # some always give something else, as NOW does
                self.known_lost |= {cell for cell, value in shown.items()
                                    if value != other.get(cell) and value == again.get(cell)}
        return self.known_lost

    def set_formulas(self, texts):
        self.known_errors = None
        for name in {cell[0] for cell in texts}:
            cells = {cell[1:]: text for cell, text in texts.items() if cell[0] == name}
            lines = [{} for _ in range(max(cells)[0] + 1)]
            for (y, x), text in cells.items():
                lines[y][x] = text
            sheet = self.document.Sheets.getByName(name)
            for x, y, block in blocks(lines):
                try:
                    sheet.getCellRangeByPosition(x, y, x + len(block[0]) - 1, y + len(block) - 1
                                                 ).setFormulaArray(block)
                except RuntimeException:
                    pass  # protected

    def sheet(self, name):
        if name not in self.sheets:
            self.sheets[name] = Sheet(self.document, name)
        return self.sheets[name]

    def read(self, sheet, row, column, rows, columns):
        """Texts; the name of an error, such as #N/A, in a list of its own."""
        own, sheet = sheet, self.sheet(sheet)
        # Most of a range that leaves room for more is empty.
        used_rows, used_columns = min(rows, sheet.rows - row), min(columns, sheet.columns - column)
        if used_rows <= 0 or used_columns <= 0:
            return [[""] * columns] * rows
        texts, _ = sheet.texts(row, column, used_rows, used_columns, self.day_0)
        errors = {**dict.fromkeys(self.lost(), "#NAME?"), **self.errors()}
        for (name, y, x), error in errors.items():
            if name == own and 0 <= y - row < used_rows and 0 <= x - column < used_columns:
                texts[y - row][x - column] = [
                    error if error.startswith("#") else "#VALUE!"]  # Err:502
        for line in texts:
            line += [""] * (columns - used_columns)
        return texts + [[""] * columns] * (rows - used_rows)

    def formula_places(self, sheet, only_zeros):
        found = self.shown_results() if only_zeros else dict.fromkeys(self.formulas, 0)
        return [place for (name, *place), value in found.items() if name == sheet and value == 0]

    def merged_areas(self, sheet):
        return self.file.merged_areas(sheet) if self.file else []

    def write(self, sheet, cells):
        """cells: row, column, text and the digits of the amount that it is, else None."""
        top, left = min(cell[0] for cell in cells), min(cell[1] for cell in cells)
        rows = max(cell[0] for cell in cells) - top + 1
        columns = max(cell[1] for cell in cells) - left + 1
        name, sheet = sheet, self.sheet(sheet)
        shown, kinds = sheet.texts(top, left, rows, columns, self.day_0)
        data = sheet.data(top, left, rows, columns)
        can_format = not self.file or self.file.can_format()
        changes = {}
        for row, column, text, digits in cells:
            y, x = row - top, column - left
            value, needed = value_of(text, digits, kinds.get((y, x)), self.day_0, shown[y][x],
                                     isinstance(data[y][x], float))
            changes[row, column] = (value, needed) if can_format or not needed else (text, None)
        self.put(name, changes)

    def put(self, name, changes):
        """changes: row and column to a value and the name of a format or None."""
        sheet = self.sheet(name)
        if sheet.sheet.isProtected():
            for row, column in changes:
                if sheet.sheet.getCellByPosition(column, row).CellProtection.IsLocked:
                    raise Refused("protected", cell=cell_name(row, column))
        self.set_cells(sheet.sheet, changes)
        for place, (value, needed) in changes.items():
            number, spelling = FORMATS[needed] if needed else (0, None)
            self.changes.setdefault(name, {})[place] = value, (
                spelling.lower() if number is None else number)
            self.formulas.pop((name, *place), None)
            self.unknown.discard((name, *place))
        # What else a record has may depend on them.
        rows, columns = ({place[i] for place in changes} for i in (0, 1))
        self.empty = {cell for cell in self.empty if cell[0] != name or
                      cell[1] not in rows and cell[2] not in columns}
        del self.sheets[name]  # formats may have changed
        self.known_errors = self.known_lost = None

    def set_cells(self, sheet, changes):
        lines = [{} for _ in range(max(changes)[0] + 1)]
        formatted = {}
        for (y, x), (value, name) in changes.items():
            lines[y][x] = float(value) if isinstance(value, bool) else value
            if name:
                formatted.setdefault(name, []).append(sheet.getCellByPosition(x, y).RangeAddress)
        for name, places in formatted.items():
            ranges = self.document.createInstance("com.sun.star.sheet.SheetCellRanges")
            ranges.addRangeAddresses(tuple(places), False)
            locale = uno.createUnoStruct("com.sun.star.lang.Locale", "ja", "JP", "")
            key = self.document.NumberFormats.queryKey(FORMATS[name][1], locale, False)
            ranges.NumberFormat = key if key >= 0 else self.document.NumberFormats.addNew(
                FORMATS[name][1], locale)
        # A block would drop the comments of its cells.
        for note in sheet.Annotations:
            y, x = note.Position.Row, note.Position.Column
            value = lines[y].pop(x, None) if y < len(lines) else None
            if isinstance(value, float):
                sheet.getCellByPosition(x, y).Value = value
            elif value is not None:
                sheet.getCellByPosition(x, y).String = value
        for x, y, values in blocks(lines):
            try:
                sheet.getCellRangeByPosition(
                    x, y, x + len(values[0]) - 1, y + len(values) - 1).setDataArray(values)
            except RuntimeException:
                raise Refused("protected")

    def save(self, path):
        """Writes the changed workbook into another file, which takes the place of its own then."""
        if not self.file:
            try:
                self.document.storeToURL(uno.systemPathToFileUrl(path),
                                         properties(FilterName=self.filter()))
            except IOException:  # says nothing of the cause
                # It needs room for several copies; the system tells when there is none.
                with tempfile.TemporaryFile(dir=os.path.dirname(path)) as room:
                    os.posix_fallocate(room.fileno(), 0, 3 * os.path.getsize(self.path))
                raise
            if self.filter() == "calc8":
                self.keep_view(path)
            return
        results = {}
        for (sheet, *place), value in self.find_results().items():
            if value is None or value != self.results.get((sheet, *place)):
                results.setdefault(sheet, {})[tuple(place)] = value
        for sheet in {*self.changes, *results}:
            self.file.change(sheet, self.changes.get(sheet, {}), results.get(sheet, {}))
        self.file.save(path)

    def keep_view(self, path):
        """Panes, zoom and the sheet that is shown: nobody sees the workbook here, so LibreOffice
        leaves them out."""
        stored = os.path.join(self.folder, "stored.ods")
        shutil.copyfile(path, stored)
        with zipfile.ZipFile(self.path) as before:
            copy_archive(stored, path, {"settings.xml": before.read("settings.xml")})

    def close(self):
        if self.file:
            self.file.archive.close()
            self.file = None
        self.end_document()

    def end_document(self):
        if self.document:
            self.document.close(True)
            self.document = None
