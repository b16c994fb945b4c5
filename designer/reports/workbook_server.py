"""Reads and changes workbooks for the designer, through LibreOffice. It runs as one script with
workbook_file.py before it, which changes the files that LibreOffice would harm.

Started with a folder for LibreOffice's profile. Each line of standard input is a request, each line
of standard output its answer, both JSON. The end of the input ends LibreOffice too. Rows and columns
count from 0; texts are those that a user would type.
"""

import bisect
import datetime
import decimal
import errno
import glob
import json
import os
import re
import shutil
import signal
import socket
import subprocess
import sys
import time
import zipfile

try:
    import uno
    from com.sun.star.beans import PropertyValue
    from com.sun.star.io import IOException
    from com.sun.star.lang import IllegalArgumentException
    from com.sun.star.uno import RuntimeException
except ImportError:
    sys.exit(3)  # the designer names the packages

# LibreOffice's numbers for kinds of number formats, contents of cells and results of formulas.
DATE, TIME, NUMBER, TEXT, LOGICAL = 2, 4, 16, 256, 1024
CONTENTS = 1 | 2 | 4 | 16
ERRORS, ANY_RESULT = 4, 7
CAN_EXPORT = 2
END_SECONDS = 10
# Pictures that a workbook only names would be fetched when it is opened, and tell that it was. They
# are asked for at a proxy that is not there.
PROXY = {"ooInetProxyType": 2, "ooInetNoProxy": "",
         "ooInetHTTPProxyName": "127.0.0.1", "ooInetHTTPProxyPort": 9,
         "ooInetHTTPSProxyName": "127.0.0.1", "ooInetHTTPSProxyPort": 9,
         "ooInetFTPProxyName": "127.0.0.1", "ooInetFTPProxyPort": 9}
# A lock would stay when the user ends our work; check_free() looks for those of others.
LOCKING = {"UseDocumentOOoLockFile": "false", "UseDocumentSystemFileLocking": "false",
           "UseLocking": "false"}
# Some formats of dates have a number only, and mean what their country writes.
LOCALE = {"ooSetupSystemLocale": "ja-JP"}
SETTINGS = """<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry">%s</oor:items>
""" % "".join(
    '<item oor:path="/org.openoffice.%s">'
    '<prop oor:name="%s" oor:op="fuse"><value>%s</value></prop></item>' % (path, *setting)
    for path, settings in (("Inet/Settings", PROXY), ("Office.Common/Misc", LOCKING),
                           ("Setup/L10N", LOCALE))
    for setting in settings.items())


def properties(**values):
    return tuple(PropertyValue(name, 0, value, 0) for name, value in values.items())


def end_office(office):
    """Its first process ends alone, and the one behind it keeps the profile."""
    office.kill()
    if os.getpgrp() == os.getpid():  # else others are in the group
        signal.signal(signal.SIGTERM, signal.SIG_IGN)
        os.killpg(0, signal.SIGTERM)


def pipe_owner(name):
    """None: it is not there yet. Its folder is everybody's."""
    with open("/proc/net/unix", errors="replace") as sockets:
        for line in sockets:
            path = "/" + line.rstrip("\n").partition("/")[2]
            if path.endswith("_" + name):
                try:
                    return os.lstat(path).st_uid
                except FileNotFoundError:
                    pass
    return None


def start(profile):
    """LibreOffice's process, and what gives its services."""
    # Whoever may write to its pipe can run programs as this user.
    os.umask(os.umask(0o022) | 0o022)
    pipe = "oxelreport%d" % os.getpid()
    os.makedirs(os.path.join(profile, "user"), exist_ok=True)
    with open(os.path.join(profile, "user", "registrymodifications.xcu"), "w") as settings:
        settings.write(SETTINGS)
    try:
        office = subprocess.Popen(
            ["soffice", "--headless", "--invisible", "--norestore", "--nologo", "--nodefault",
             "-env:UserInstallation=" + uno.systemPathToFileUrl(profile),
             "--accept=pipe,name=%s;urp" % pipe],
            stdin=subprocess.DEVNULL, stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
    except FileNotFoundError:
        sys.exit(3)
    local = uno.getComponentContext()
    resolver = local.ServiceManager.createInstanceWithContext(
        "com.sun.star.bridge.UnoUrlResolver", local)
    while True:  # the user ends it
        owner = pipe_owner(pipe)
        try:
            if owner == os.geteuid():
                return office, resolver.resolve(
                    "uno:pipe,name=%s;urp;StarOffice.ComponentContext" % pipe)
        except uno.getClass("com.sun.star.connection.NoConnectException"):
            pass
        # Somebody else who waits there would be asked in LibreOffice's place.
        if office.poll() is not None or owner not in (None, os.geteuid()):
            end_office(office)
            sys.exit(4)
        time.sleep(0.05)


def number_text(value):
    if value == int(value) and abs(value) < 1e15:
        return "%d" % value
    text = "%.15G" % value
    return format(decimal.Decimal(text), "f") if "E-" in text else text


# ---- Dates, times and amounts

# What a cell without a fitting format gets for what is typed: the number of the format in Excel's
# files, and its spelling.
FORMATS = {"amount": (3, "#,##0"), "fraction": (4, "#,##0.00"), "date": (14, "YYYY/MM/DD"),
           "time": (21, "H:MM:SS"), "moment": (22, "YYYY/MM/DD H:MM"),
           "duration": (46, "[H]:MM:SS")}
ERAS = {"明治": 1867, "大正": 1911, "昭和": 1925, "平成": 1988, "令和": 2018}
ERAS.update(zip("MTSHR", list(ERAS.values())))
DAY = re.compile(r"(?:(\d{4})([/-])(\d{1,2})\2(\d{1,2})"
                 r"|(明治|大正|昭和|平成|令和)?(\d{1,4}|元)年(\d{1,2})月(\d{1,2})日"
                 r"|([MTSHR])(\d{1,2})([./])(\d{1,2})\11(\d{1,2}))")
TIME_OF_DAY = re.compile(r"(\d{1,5}):(\d\d)(?::(\d\d))?")
FIRST_DAY = 61  # before it, spreadsheets do not agree on the days of 1900


# Formats of codes have places of digits and what stands between them.
CODE_PART = re.compile(r"""(?:\[<=(\d+)\])?((?:"[^"]*"|\\.|[^.,%/*_?@\[\]"\\])+)""")
CODE_SIGN = re.compile(r"""(?:"[^"]*"|\\.|[^"\\])""")


def code_of(pattern):
    """The parts of a format whose zeros and hyphens are read too, as those of 00000 and 000-0000,
    with the highest number that each is for. None for formats of amounts."""
    if not re.search("00|[0#]-[0#]", re.sub(r""""[^"]*"|\\.""", "", pattern)):
        return None
    parts = []
    for text in pattern.split(";"):
        part = CODE_PART.fullmatch(text)
        if not part:
            return None
        parts.append((float(part[1] or "inf"), tuple(CODE_SIGN.findall(part[2]))))
        if not part[1]:
            break  # the others are for negative numbers and texts
    return tuple(parts)


def code_text(value, code):
    signs = next((signs for most, signs in code if value <= most), None)
    if signs is None or value < 0 or value != int(value):
        return number_text(value)
    digits, text = "%d" % value, ""
    places = sum(sign in ("0", "#") for sign in signs)
    for sign in reversed(signs):
        if sign not in ("0", "#"):
            text = sign.strip('"').lstrip("\\") + text
            continue
        places -= 1
        taken = digits if places == 0 else digits[-1:]
        digits = digits[:len(digits) - len(taken)]
        text = (taken or sign.strip("#")) + text
    return text


def kind_of(number_format):
    """The name of what a cell with this format shows, or its parts of a code; none for most
    numbers."""
    kind = number_format.Type
    if kind & DATE:
        return "moment" if kind & TIME else "date"
    if kind & TIME:
        return "duration" if re.search(r"\[[HMS]+\]", number_format.FormatString) else "time"
    if kind & TEXT:
        return "text"
    if kind & LOGICAL:
        return "truth"
    if number_format.StandardFormat:
        return "general"
    return code_of(number_format.FormatString) if kind & NUMBER else None


def date_text(value, day_0, kind):
    """2026/01/05, with the time behind it where there is one and the cell shows it. Durations go on
    after 24 hours."""
    seconds = round(value * 86400)
    if value >= 0 and (kind in ("time", "duration") or value < 1):
        hours = seconds // 3600
        return "%d:%02d:%02d" % (hours if kind == "duration" else hours % 24,
                                 seconds // 60 % 60, seconds % 60)
    try:
        when = day_0 + datetime.timedelta(seconds=seconds)
    except OverflowError:
        return number_text(value)
    day = "%04d/%02d/%02d" % (when.year, when.month, when.day)
    time_text = "%d:%02d:%02d" % (when.hour, when.minute, when.second)
    return day if kind == "date" or time_text == "0:00:00" else day + " " + time_text


def day_of(text):
    """None: it is no whole date."""
    match = DAY.fullmatch(text)
    if not match:
        return None
    if match[1]:
        year, month, day = match[1], match[3], match[4]
    elif match[6]:
        year, month, day = match[6], match[7], match[8]
    else:
        year, month, day = match[10], match[12], match[13]
    era = match[5] or match[9]
    year = (1 if year == "元" else int(year)) + (ERAS[era] if era else 0)
    try:
        return datetime.datetime(year, int(month), int(day))
    except ValueError:
        return None


def date_value(text, day_0):
    """The number of a date, a time or both, and what it is; None for other texts."""
    first, _, rest = text.partition(" ")
    day, clock = day_of(first), TIME_OF_DAY.fullmatch(rest if rest else first)
    if not (day and not rest or clock and (day or not rest)):
        return None
    value = (day - day_0).days if day else 0
    if day and value < FIRST_DAY:
        return None
    if not clock:
        return float(value), "date"
    hours, minutes, seconds = (int(part or 0) for part in clock.groups())
    if minutes > 59 or seconds > 59 or day and hours > 23:
        return None
    value += (hours * 3600 + minutes * 60 + seconds) / 86400
    return value, "moment" if day else "time" if hours < 24 else "duration"


# A cell of the kind shows all of it.
SHOWN_BY = {"date": ("date", "moment"), "moment": ("moment",),
            "time": ("time", "duration", "moment"), "duration": ("duration",)}


def texts_of(data, kinds, day_0):
    """What getDataArray() gave, as texts."""
    def text(value, kind):
        if not isinstance(value, float):
            return value or ""
        if kind in SHOWN_BY:
            return date_text(value, day_0, kind)
        if kind == "truth":
            return str(value != 0)
        return code_text(value, kind) if isinstance(kind, tuple) else number_text(value)
    return [[text(value, kinds.get((y, x))) for x, value in enumerate(line)]
            for y, line in enumerate(data)]


def value_of(text, kind, day_0):
    """What a spreadsheet would make of a typed text, but for formulas, and the name of the format
    that shows it, None when the cell's own does."""
    if kind == "text":
        return text, None
    if kind == "truth" and text in ("True", "False"):
        return text == "True", None
    if isinstance(kind, tuple):
        digits = re.sub(r"\D", "", text)
        if 0 < len(digits) <= 15 and code_text(float(digits), kind) == text:
            return float(digits), None
    date = date_value(text, day_0)
    if date:
        value, name = date
        return value, None if kind in SHOWN_BY[name] else name
    # "001" and long numbers would come back as something else.
    amount = re.fullmatch(r"-?(0|[1-9]\d*|[1-9]\d{0,2}(?:,\d{3})+)(\.\d+)?", text)
    if amount and len(re.sub(r"[-.,]", "", text).lstrip("0")) <= 15:
        name = None
        if kind == "general" and "," in text:
            name = "fraction" if amount[2] else "amount"
        return float(text.replace(",", "")), name
    return text, None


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


def scratch_names(office):
    """How the names of files begin that LibreOffice leaves behind when it is killed while saving:
    with the number of its process, which is the child of the one that we started."""
    names = ["lu%d" % office.pid]
    for children in glob.glob("/proc/%d/task/*/children" % office.pid):
        with open(children) as pids:
            names += ["lu" + pid for pid in pids.read().split()]
    return names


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


def answer_all(server):
    for line in sys.stdin:
        request = json.loads(line)
        try:
            answer = {"result": getattr(server, request.pop("do"))(**request)}
        except Refused as refusal:
            answer = {"refused": str(refusal)}
        except OSError as failure:
            answer = {"refused": "full" if failure.errno in (errno.ENOSPC, errno.EDQUOT)
                      else "failed"}
        except Exception:  # of LibreOffice or the file system, in words for programmers
            answer = {"refused": "failed"}
        print(json.dumps(answer), flush=True)


def main():
    profile = sys.argv[1]
    office, context = start(profile)
    server = Server(office, context, profile)
    try:
        answer_all(server)
    except BrokenPipeError:
        # The designer was killed while it waited.
        os.dup2(os.open(os.devnull, os.O_WRONLY), sys.stdout.fileno())
    finally:
        try:
            server.close()
            server.desktop.terminate()
            office.wait(END_SECONDS)
        finally:
            end_office(office)
            shutil.rmtree(profile, ignore_errors=True)


main()
