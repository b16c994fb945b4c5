"""Reads and changes workbooks through LibreOffice, for the designer.

Started with a folder for LibreOffice's profile. Each line of standard input is a request, each line
of standard output its answer, both JSON. The end of the input ends LibreOffice too. Rows and columns
count from 0; texts are those that a user would type.
"""

import datetime
import json
import os
import re
import shutil
import signal
import subprocess
import sys
import tempfile
import time

try:
    import uno
    from com.sun.star.beans import PropertyValue
    from com.sun.star.uno import RuntimeException
except ImportError:
    sys.exit(3)  # the designer names the packages

DATE, TIME, TEXT, LOGICAL = 2, 4, 256, 1024  # kinds of number formats
START_SECONDS = 60
END_SECONDS = 10
# Pictures that a workbook only names would be fetched when it is opened, and tell that it was. They
# are asked for at a proxy that is not there.
PROXY = {"ooInetProxyType": 2, "ooInetNoProxy": "",
         "ooInetHTTPProxyName": "127.0.0.1", "ooInetHTTPProxyPort": 9,
         "ooInetHTTPSProxyName": "127.0.0.1", "ooInetHTTPSProxyPort": 9,
         "ooInetFTPProxyName": "127.0.0.1", "ooInetFTPProxyPort": 9}
SETTINGS = """<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry">%s</oor:items>
""" % "".join(
    '<item oor:path="/org.openoffice.Inet/Settings">'
    '<prop oor:name="%s" oor:op="fuse"><value>%s</value></prop></item>' % setting
    for setting in PROXY.items())


class Refused(Exception):
    """Its text is a code that the designer has words for."""


def properties(**values):
    return tuple(PropertyValue(name, 0, value, 0) for name, value in values.items())


def end_office(office):
    """Its first process ends alone, and the one behind it keeps the profile."""
    office.kill()
    if os.getpgrp() == os.getpid():  # else others are in the group
        signal.signal(signal.SIGTERM, signal.SIG_IGN)
        os.killpg(0, signal.SIGTERM)


def start(profile):
    """LibreOffice's process, and its desktop."""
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
    end = time.monotonic() + START_SECONDS
    while True:
        try:
            context = resolver.resolve(
                "uno:pipe,name=%s;urp;StarOffice.ComponentContext" % pipe)
            break
        except uno.getClass("com.sun.star.connection.NoConnectException"):
            if office.poll() is not None or time.monotonic() > end:
                end_office(office)
                sys.exit(4)
            time.sleep(0.05)
    return office, context.ServiceManager.createInstanceWithContext(
        "com.sun.star.frame.Desktop", context)


def number_text(value):
    return "%d" % value if value == int(value) and abs(value) < 1e15 else "%.15G" % value


def date_text(value, day_0, is_time):
    """2026/01/05, with the time behind it where there is one. Times go on after 24 hours."""
    seconds = round(value * 86400)
    if value >= 0 and (is_time or value < 1):
        return "%d:%02d:%02d" % (seconds // 3600, seconds // 60 % 60, seconds % 60)
    try:
        when = day_0 + datetime.timedelta(seconds=seconds)
    except OverflowError:
        return number_text(value)
    day = "%04d/%02d/%02d" % (when.year, when.month, when.day)
    time_text = "%d:%02d:%02d" % (when.hour, when.minute, when.second)
    return day if time_text == "0:00:00" else day + " " + time_text


def date_value(text, day_0):
    """The number of a text as date_text() makes it; None for others."""
    match = re.fullmatch(r"(?:(\d{4})/(\d{1,2})/(\d{1,2}))?(?: ?(\d+):(\d\d)(?::(\d\d))?)?", text)
    if not text or not match:
        return None
    year, month, day, hour, minute, second = (int(part or 0) for part in match.groups())
    try:
        when = datetime.datetime(year, month, day) if year else day_0
        when += datetime.timedelta(hours=hour, minutes=minute, seconds=second)
    except (ValueError, OverflowError):
        return None
    return (when - day_0).total_seconds() / 86400


def texts_of(data, kinds, day_0):
    """What getDataArray() gave, as texts."""
    def text(value, kind):
        if not isinstance(value, float):
            return value or ""
        if kind & (DATE | TIME):
            return date_text(value, day_0, not kind & DATE)
        if kind & LOGICAL:
            return str(value != 0)
        return number_text(value)
    return [[text(value, kinds.get((y, x), 0)) for x, value in enumerate(line)]
            for y, line in enumerate(data)]


def value_of(text, kind, day_0):
    """A number, or a text that is never taken for a formula."""
    value = date_value(text, day_0) if kind & (DATE | TIME) else None
    if kind & LOGICAL and text in ("True", "False"):
        value = float(text == "True")
    if value is None and not kind & TEXT and re.fullmatch(r"-?\d+(\.\d+)?", text):
        # "001" and long numbers would come back as something else.
        value = float(text) if number_text(float(text)) == text else None
    return text if value is None else value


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


class Server:
    def __init__(self, desktop):
        self.desktop = desktop
        self.document = None
        self.path = None

    def open(self, path, change):
        self.close()
        if not os.path.isfile(path):
            raise Refused("missing")
        if change and not os.stat(path).st_mode & 0o222:
            raise Refused("locked")
        # No macros, no questions, and nothing is fetched from elsewhere.
        self.document = self.desktop.loadComponentFromURL(
            uno.systemPathToFileUrl(path), "_blank", 0,
            properties(Hidden=True, ReadOnly=not change, MacroExecutionMode=0, UpdateDocMode=0))
        # Whatever is no workbook opens as a text.
        if (not self.document
                or not self.document.supportsService("com.sun.star.sheet.SpreadsheetDocument")
                or self.filter().startswith("Text")):
            raise Refused("unknown")
        if change and self.document.isReadonly():
            raise Refused("locked")
        self.path = os.path.realpath(path)
        return list(self.document.Sheets.ElementNames)

    def filter(self):
        return next(item.Value for item in self.document.getArgs() if item.Name == "FilterName")

    def range(self, sheet, row, column, rows, columns):
        return self.document.Sheets.getByName(sheet).getCellRangeByPosition(
            column, row, column + columns - 1, row + rows - 1)

    def day_0(self):
        """Numbers of dates count from here, in some workbooks from 1904."""
        date = self.document.NullDate
        return datetime.datetime(date.Year, date.Month, date.Day)

    def formats(self, cells):
        """The kind of number format of each cell that has one for dates, times, texts or truth."""
        kinds = {}
        number_formats = self.document.NumberFormats
        first = cells.RangeAddress
        for alike in cells.getUniqueCellFormatRanges():
            kind = number_formats.getByKey(alike.getByIndex(0).NumberFormat).Type
            if kind & (DATE | TIME | TEXT | LOGICAL):
                for part in alike.getRangeAddresses():
                    for y in range(part.StartRow, part.EndRow + 1):
                        for x in range(part.StartColumn, part.EndColumn + 1):
                            kinds[y - first.StartRow, x - first.StartColumn] = kind
        return kinds

    def read(self, sheet, row, column, rows, columns):
        cells = self.range(sheet, row, column, rows, columns)
        return texts_of(cells.getDataArray(), self.formats(cells), self.day_0())

    def write(self, sheet, row, column, texts):
        """Cells that show their text already keep their formulas and formats; None stays too."""
        cells = self.range(sheet, row, column, len(texts), len(texts[0]))
        kinds, day_0 = self.formats(cells), self.day_0()
        shown = texts_of(cells.getDataArray(), kinds, day_0)
        changes = [{x: value_of(text, kinds.get((y, x), 0), day_0) for x, text in enumerate(line)
                    if text is not None and text != shown[y][x].strip()}
                   for y, line in enumerate(texts)]
        # A block would drop the comments of its cells.
        for note in cells.Spreadsheet.Annotations:
            y, x = note.Position.Row - row, note.Position.Column - column
            value = changes[y].pop(x, None) if 0 <= y < len(changes) else None
            if value is None:
                continue
            cell = cells.getCellByPosition(x, y)
            if cells.Spreadsheet.isProtected() and cell.CellProtection.IsLocked:
                raise Refused("protected")
            if isinstance(value, float):
                cell.Value = value
            else:
                cell.String = value
        for x, y, values in blocks(changes):
            try:
                cells.getCellRangeByPosition(
                    x, y, x + len(values[0]) - 1, y + len(values) - 1).setDataArray(values)
            except RuntimeException:
                raise Refused("protected")

    def save(self):
        folder, name = os.path.split(self.path)
        handle, temporary = tempfile.mkstemp(prefix=".", suffix=name, dir=folder)
        os.close(handle)
        try:
            self.document.storeToURL(uno.systemPathToFileUrl(temporary),
                                     properties(FilterName=self.filter()))
            os.chmod(temporary, os.stat(self.path).st_mode & 0o777)
            with open(temporary, "rb") as stored:
                os.fsync(stored.fileno())
            os.replace(temporary, self.path)
        except BaseException:
            os.unlink(temporary)
            raise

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
        except Exception:  # of LibreOffice or the file system, in words for programmers
            answer = {"refused": "failed"}
        print(json.dumps(answer), flush=True)


def main():
    profile = sys.argv[1]
    office, desktop = start(profile)
    server = Server(desktop)
    try:
        answer_all(server)
    except BrokenPipeError:
        # The designer was killed while it waited.
        os.dup2(os.open(os.devnull, os.O_WRONLY), sys.stdout.fileno())
    finally:
        try:
            server.close()
            desktop.terminate()
            office.wait(END_SECONDS)
        finally:
            end_office(office)
            shutil.rmtree(profile, ignore_errors=True)


main()
