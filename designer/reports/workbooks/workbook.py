"""The workbook that is open, as LibreOffice understands it."""

import bisect
import datetime
import os
import re
import shutil
import socket
import zipfile
from xml.etree import ElementTree
from xml.parsers import expat

import uno
from com.sun.star.beans import PropertyValue
from com.sun.star.io import IOException
from com.sun.star.lang import IllegalArgumentException
from com.sun.star.uno import RuntimeException

from cell_texts import FORMATS, kind_of, texts_of, value_of
from excel_file import Refused, WorkbookFile, cell_name, with_known_languages
from office import scratch_names

# LibreOffice's numbers for contents of cells and results of formulas.
CONTENTS = 1 | 2 | 4 | 16
ERRORS, ANY_RESULT = 4, 7
CAN_EXPORT = 2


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
    if os.path.exists(os.path.join(folder, "~$" + name)):
        raise Refused("open")
    try:
        with open(os.path.join(folder, ".~lock." + name + "#"), encoding="utf-8") as lock:
            _, _, host, _, profile = lock.read().rstrip(";").split(",")[:5]
    except FileNotFoundError:
        return
    except (OSError, ValueError):
        raise Refused("open")
    # One whose owner is gone with all that he had says nothing.
    if host != socket.gethostname() or os.path.exists(uno.fileUrlToSystemPath(profile)):
        raise Refused("open")


def has_unknown_function(formula):
    """LibreOffice writes only the names that it knows in capitals."""
    names = re.findall(r"([\w.]+)\(", re.sub(r""""[^"]*"|'[^']*'""", "", formula))
    return any(not re.fullmatch(r"[A-Z][A-Z0-9_.]*", name) for name in names)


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
        self.kinds, self.errors = Marks(), Marks()
        for alike in self.sheet.getUniqueCellFormatRanges():
            key = alike.getByIndex(0).NumberFormat
            kind = kind_of(document.NumberFormats.getByKey(key))
            if kind:
                self.kinds.add(alike.getRangeAddresses(), kind)
        self.errors.add(self.sheet.queryFormulaCells(ERRORS).RangeAddresses, True)
        self.kinds.sort()
        self.errors.sort()

    def cells(self, row, column, rows, columns):
        return self.sheet.getCellRangeByPosition(
            column, row, column + columns - 1, row + rows - 1)

    def texts(self, row, column, rows, columns, day_0):
        """What cells show, and their kinds."""
        kinds = {(y, x): kind for y, x, kind in self.kinds.within(row, column, rows, columns)}
        return texts_of(self.cells(row, column, rows, columns).getDataArray(), kinds, day_0), kinds


class Server:
    def __init__(self, office, context, folder):
        self.office = office
        self.context = context
        self.desktop = self.service("com.sun.star.frame.Desktop")
        self.folder = folder
        self.document = None

    def service(self, name):
        return self.context.ServiceManager.createInstanceWithContext(name, self.context)

    def open(self, path, change):
        self.close()
        if not os.path.isfile(path):
            raise Refused("missing")
        if not os.access(path, os.R_OK):
            raise Refused("denied")
        if change:
            if not os.stat(path).st_mode & 0o222:
                raise Refused("readonly")
            check_free(path)
        self.path, self.seen = path, self.state(path)
        self.changes = {}  # sheets: row and column to a value and a format
        try:
            self.file = WorkbookFile(path)
        except (KeyError, IndexError, zipfile.BadZipFile, expat.ExpatError,
                ElementTree.ParseError):
            self.file = None  # of another kind
        self.load(change)
        outdated = self.calculate() if self.file else None
        self.sheets = {}
        date = self.document.NullDate  # in some workbooks of 1904
        self.day_0 = datetime.datetime(date.Year, date.Month, date.Day)
        if change and not self.file and not self.can_save():
            raise Refused("unsaveable")
        # "whole": by LibreOffice, whose own format keeps all that it knows.
        written = ("cells" if self.file else
                   "whole" if self.filter().startswith("calc") else "lossy")
        return {"sheets": list(self.document.Sheets.ElementNames), "outdated": outdated,
                "written": written, "scratch": scratch_names(self.office)}

    @staticmethod
    def state(path):
        return os.stat(path).st_mtime_ns, os.stat(path).st_size

    def readable(self):
        """The file, or a copy that LibreOffice reads better."""
        copy_path = os.path.join(self.folder, "readable.xls")
        if self.file:
            return copy_path if self.file.write_readable(copy_path) else self.path
        with open(self.path, "rb") as file:
            content = file.read()
        known = with_known_languages(content)
        if content.startswith(b"PK") or known == content:
            return self.path
        with open(copy_path, "wb") as file:
            file.write(known)
        return copy_path

    def load(self, change):
        # What LibreOffice writes itself has to be the file itself, for links that go from there.
        path = self.path if change and not self.file else self.readable()
        # No macros, no questions, and nothing is fetched from elsewhere.
        try:
            self.document = self.desktop.loadComponentFromURL(
                uno.systemPathToFileUrl(path), "_blank", 0,
                properties(Hidden=True, MacroExecutionMode=0, UpdateDocMode=0))
        except (IllegalArgumentException, IOException):
            pass  # as for other files that it cannot open
        if not self.document:
            raise Refused("password" if has_password(path) else "unknown")
        # Whatever is no workbook opens as a text.
        if not self.document.supportsService("com.sun.star.sheet.SpreadsheetDocument"):
            raise Refused("unknown")
        if self.filter().startswith("Text"):
            with open(path, "rb") as file:
                raise Refused("unknown" if b"\0" in file.read() else "text")

    def filter(self):
        return next(item.Value for item in self.document.getArgs() if item.Name == "FilterName")

    def can_save(self):
        about = self.service("com.sun.star.document.FilterFactory").getByName(self.filter())
        return next(item.Value for item in about if item.Name == "Flags") & CAN_EXPORT

    def calculate(self):
        """Cells whose functions LibreOffice does not know keep the results that the file has. The
        name of one that may have changed since, else None."""
        calculated, known = self.file.is_calculated(), None
        for sheet in self.document.Sheets:
            formulas = sheet.queryFormulaCells(ERRORS if calculated else ANY_RESULT)
            places = {(part.StartRow + y, part.StartColumn + x)
                      for part in formulas.RangeAddresses
                      for y, line in enumerate(sheet.getCellRangeByPosition(
                          part.StartColumn, part.StartRow, part.EndColumn, part.EndRow)
                          .getFormulaArray())
                      for x, formula in enumerate(line) if has_unknown_function(formula)}
            if not places:
                continue
            last = self.file.last_results(sheet.Name, places)
            if not last.values:
                continue
            y, x = min(last.values)
            known = known or "%s!%s" % (sheet.Name, cell_name(y, x))
            # A formula of many cells goes with all of them.
            whole = self.document.createInstance("com.sun.star.sheet.SheetCellRanges")
            whole.addRangeAddresses(tuple(
                sheet.getCellRangeByPosition(left, top, right, bottom).RangeAddress
                for top, bottom, left, right in last.areas), False)
            whole.clearContents(CONTENTS)
            lines = [{} for _ in range(max(last.values)[0] + 1)]
            for (y, x), value in last.values.items():
                lines[y][x] = value
            for x, y, values in blocks(lines):
                sheet.getCellRangeByPosition(x, y, x + len(values[0]) - 1, y + len(values) - 1
                                             ).setDataArray(values)
        if calculated:
            return None
        self.document.calculateAll()
        return known

    def sheet(self, name):
        if name not in self.sheets:
            self.sheets[name] = Sheet(self.document, name)
        return self.sheets[name]

    def read(self, sheet, row, column, rows, columns):
        """None for cells that show an error."""
        sheet = self.sheet(sheet)
        # Most of a range that leaves room for more is empty.
        used_rows, used_columns = min(rows, sheet.rows - row), min(columns, sheet.columns - column)
        if used_rows <= 0 or used_columns <= 0:
            return [[""] * columns] * rows
        texts, _ = sheet.texts(row, column, used_rows, used_columns, self.day_0)
        for y, x, _ in sheet.errors.within(row, column, used_rows, used_columns):
            texts[y][x] = None
        for line in texts:
            line += [""] * (columns - used_columns)
        return texts + [[""] * columns] * (rows - used_rows)

    def shown(self, sheet, row, column):
        return [cell_name(row, column), self.sheet(sheet).cells(row, column, 1, 1)
                .getCellByPosition(0, 0).String]

    def write(self, sheet, row, column, texts):
        """Cells that show their text already keep their formulas and formats; None stays too."""
        name, sheet = sheet, self.sheet(sheet)
        columns = max((x + 1 for line in texts for x, text in enumerate(line) if text is not None),
                      default=0)
        if columns == 0:
            return
        shown, kinds = sheet.texts(row, column, len(texts), columns, self.day_0)
        changes = {(y, x): value_of(text, kinds.get((y, x)), self.day_0)
                   for y, line in enumerate(texts) for x, text in enumerate(line[:columns])
                   if text is not None and text != shown[y][x].strip(" ")}
        cells = sheet.cells(row, column, len(texts), columns)
        if sheet.sheet.isProtected():
            for y, x in changes:
                if cells.getCellByPosition(x, y).CellProtection.IsLocked:
                    raise Refused("protected")
        if not self.file:
            self.set_cells(cells, changes)
            return
        formatted = self.file.can_format()
        for (y, x), (value, needed) in changes.items():
            if needed and not formatted:
                value = texts[y][x]
            self.changes.setdefault(name, {})[row + y, column + x] = (
                value, FORMATS[needed][0] if needed and formatted else 0)

    def set_cells(self, cells, changes):
        lines = [{} for _ in range(cells.Rows.Count)]
        formatted = {}
        for (y, x), (value, name) in changes.items():
            lines[y][x] = float(value) if isinstance(value, bool) else value
            if name:
                formatted.setdefault(name, []).append(cells.getCellByPosition(x, y).RangeAddress)
        for name, places in formatted.items():
            ranges = self.document.createInstance("com.sun.star.sheet.SheetCellRanges")
            ranges.addRangeAddresses(tuple(places), False)
            locale = uno.createUnoStruct("com.sun.star.lang.Locale", "ja", "JP", "")
            key = self.document.NumberFormats.queryKey(FORMATS[name][1], locale, False)
            ranges.NumberFormat = key if key >= 0 else self.document.NumberFormats.addNew(
                FORMATS[name][1], locale)
        # A block would drop the comments of its cells.
        first = cells.RangeAddress
        for note in cells.Spreadsheet.Annotations:
            y, x = note.Position.Row - first.StartRow, note.Position.Column - first.StartColumn
            value = lines[y].pop(x, None) if 0 <= y < len(lines) else None
            if isinstance(value, float):
                cells.getCellByPosition(x, y).Value = value
            elif value is not None:
                cells.getCellByPosition(x, y).String = value
        for x, y, values in blocks(lines):
            try:
                cells.getCellRangeByPosition(
                    x, y, x + len(values[0]) - 1, y + len(values) - 1).setDataArray(values)
            except RuntimeException:
                raise Refused("protected")

    def save(self, path):
        """Writes the changed workbook into another file, which takes the place of its own then."""
        if self.state(self.path) != self.seen:
            raise Refused("changed")
        if not self.file:
            try:
                self.document.storeToURL(uno.systemPathToFileUrl(path),
                                         properties(FilterName=self.filter()))
            except IOException:  # says nothing of the cause
                if shutil.disk_usage(os.path.dirname(path)).free < os.path.getsize(self.path):
                    raise Refused("full")
                raise
            return
        for sheet, changes in self.changes.items():
            self.file.change(sheet, changes)
        self.file.save(path)

    def close(self):
        if self.document:
            self.document.close(True)
            self.document = None
