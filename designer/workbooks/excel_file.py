"""Changes cells of an .xlsx or .xlsm file in its own XML. What was not changed stays as it is, byte
by byte: LibreOffice would write everything anew, without what it does not know.

Rows and columns count from 0.
"""

import copy
import functools
import html
import os
import posixpath
import re
import zipfile
from xml.etree import ElementTree
from xml.parsers import expat
from xml.sax.saxutils import escape


class Refused(Exception):
    """A code that the designer has words for, the file that says that another one is open, and the
    cell that is in the way."""

    def __init__(self, code, mark=None, cell=None):
        super().__init__(code)
        self.mark, self.cell = mark, cell


# ---- Places of cells

def column_letters(column):
    letters = ""
    while column >= 0:
        letters = chr(65 + column % 26) + letters
        column = column // 26 - 1
    return letters


def cell_name(row, column):
    return column_letters(column) + str(row + 1)


@functools.cache
def column_number(letters):
    column = 0
    for letter in letters:
        column = column * 26 + ord(letter) - 64
    return column - 1


def cell_place(name):
    letters = name.rstrip("0123456789")
    return int(name[len(letters):]) - 1, column_number(letters)


def area(reference):
    """First and last row, first and last column."""
    first, _, last = reference.partition(":")
    (top, left), (bottom, right) = (cell_place(name.replace("$", ""))
                                    for name in (first, last or first))
    return top, bottom, left, right


# ---- XML as bytes

class Element:
    def __init__(self, name, attributes, start):
        self.name, self.attributes, self.start, self.end = name, attributes, start, None


def scan(data, begin, end):
    """Calls begin[name](attributes, place) and end[name](place, place behind) for elements of the
    namespace that the whole part has: embedded objects and extensions bring others."""
    calls = {}  # by the whole name: there are millions of cells, and few names
    spaces = []

    def begun(name, attributes):
        if name not in calls:
            # Namespace, name and prefix, with blanks between those that there are.
            parts = name.split(" ")
            spaces.append(parts[0] if len(parts) > 1 else "")
            own = parts[min(len(parts) - 1, 1)] if spaces[-1] == spaces[0] else None
            written = ":".join(parts[:0:-1]) or name
            closing = re.compile(rb"</%s\s*>" % re.escape(written.encode()))
            calls[name] = begin.get(own), end.get(own), closing
        call = calls[name][0]
        if call:
            call(attributes, parser.CurrentByteIndex)

    def ended(name):
        _, call, closing = calls[name]
        if call:
            # An element without content ends behind its only tag.
            at = parser.CurrentByteIndex
            tag = closing.match(data, at)
            call(at, tag.end() if tag else at)
    parser = expat.ParserCreate(namespace_separator=" ")
    parser.namespace_prefixes = True
    parser.StartElementHandler, parser.EndElementHandler = begun, ended
    parser.Parse(data, True)


def elements(data, *names):
    """Those of a small part, in their order."""
    found, opened = [], []

    def begin(name, attributes, start):
        opened.append(Element(name, attributes, start))
        found.append(opened[-1])

    def end(_, behind):
        opened.pop().end = behind
    scan(data, {name: functools.partial(begin, name) for name in names}, dict.fromkeys(names, end))
    return found


def tag_end(data, start):
    """Behind the tag that begins there. Values in it may hold a ">"."""
    return re.compile(rb"""<(?:[^>"']|"[^"]*"|'[^']*')*>""").match(data, start).end()


def with_attribute(tag, name, value):
    """A start tag with one attribute set, all else as it is."""
    setting = b'%s="%s"' % (name.encode(), value.encode())
    changed, found = re.subn(rb"""(?<=\s)%s\s*=\s*("[^"]*"|'[^']*')""" % name.encode(),
                             lambda _: setting, tag, count=1)
    return changed if found else re.sub(rb"\s*(/?>)$", lambda end: b" " + setting + end[1], tag)


def without_attribute(tag, name):
    return re.sub(rb"""\s+%s\s*=\s*("[^"]*"|'[^']*')""" % name.encode(), b"", tag, count=1)


def with_edits(data, edits):
    """Each is a start, an end, and what comes between them."""
    pieces, at = [], 0
    for start, end, content in sorted(edits, key=lambda edit: edit[:2]):
        pieces += data[at:start], content
        at = end
    return b"".join(pieces + [data[at:]])


# ---- Formulas

REFERENCES = re.compile(r"""
    "(?:[^"]|"")*" | '(?:[^']|'')*' | \[[^\]]*\]   # texts, names of sheets, columns of tables
    | (?<![\w.$])(?P<column>\$?[A-Z]{1,3})(?P<row>\$?[0-9]+)(?![\w.(!])
    | (?<![\w.$])(?P<first>\$?[A-Z]{1,3}):(?P<last>\$?[A-Z]{1,3})(?![\w.(!])
    | (?<![\w.$])(?P<top>\$?[0-9]+):(?P<bottom>\$?[0-9]+)(?![\w.(!])""", re.VERBOSE)


def moved_formula(formula, rows, columns):
    """As it reads so many cells further on."""
    def column(name):
        return name if name[0] == "$" else column_letters(column_number(name) + columns)

    def row(number):
        return number if number[0] == "$" else str(int(number) + rows)

    def moved(match):
        if match["column"]:
            return column(match["column"]) + row(match["row"])
        if match["first"]:
            return column(match["first"]) + ":" + column(match["last"])
        if match["top"]:
            return row(match["top"]) + ":" + row(match["bottom"])
        return match[0]
    return REFERENCES.sub(moved, formula)


# ---- Worksheets

class SheetScan:
    """Goes through the cells of a worksheet. Rows and cells may leave out where they are."""
    row = column = -1

    def begin_row(self, attributes, start):
        self.row = int(attributes["r"]) - 1 if "r" in attributes else self.row + 1
        self.column = -1

    def begin_cell(self, attributes, start):
        self.column = column_number(attributes["r"].rstrip("0123456789")) if (
            "r" in attributes) else self.column + 1


class UnknownFormulas(SheetScan):
    """The edits that make LibreOffice keep the results of formulas with functions that it does not
    know. It works out array formulas and those that cells share on opening, so each cell gets one of
    its own. That gives #NAME? once something has changed that it reads, even where it has a value for
    errors."""

    def __init__(self, data, places):
        self.data, self.places = data, places
        self.edits = []
        self.shared = {}  # by number: the cell where it stands, and its text
        self.array = None  # a formula of many cells, and these
        self.parts = {}  # cells of array formulas to their own
        scan(data, {"row": self.begin_row, "c": self.begin_cell, "f": self.begin_formula,
                    "v": self.begin_value}, {"f": self.end_formula})

    def begin_cell(self, attributes, start):
        super().begin_cell(attributes, start)
        self.array = None

    def begin_formula(self, attributes, start):
        self.formula = attributes, start

    def end_formula(self, at, behind):
        attributes, start = self.formula
        number = attributes.get("si")
        inside = tag_end(self.data, start)
        text = html.unescape(self.data[inside:at].decode())
        if not text and number in self.shared:
            row, column, text = self.shared[number]
            text = moved_formula(text, self.row - row, self.column - column)
        elif not text or (self.row, self.column) not in self.places:
            return
        elif number:
            self.shared[number] = self.row, self.column, text
        name = re.match(rb"<([^\s/>]+)", self.data[start:behind])[1]
        # In front, as the first error counts: array formulas give others as plain ones.
        formula = b"<%s>UNKNOWN()&amp;%s</%s>" % (name, escape(text).encode(), name)
        self.edits.append((start, behind, formula))
        if attributes.get("t") == "array" and ":" in attributes["ref"]:
            self.array = self.edits[-1], area(attributes["ref"])
            # As long as there are no results.
            self.edits[-1] = inside, inside, b"UNKNOWN()&amp;"

    def begin_value(self, _, start):
        place = self.row, self.column
        if self.array:
            self.edits[-1], (top, bottom, left, right) = self.array
            self.parts.update(((row, column), self.edits[-1][2]) for row in range(top, bottom + 1)
                              for column in range(left, right + 1) if (row, column) != place)
        elif place in self.parts:
            self.edits.append((start, start, self.parts.pop(place)))


def stored_text(text):
    """Characters that XML cannot hold have a spelling of their own."""
    text = re.sub("_(?=x[0-9A-Fa-f]{4}_)", "_x005F_", text)
    return escape(re.sub("[\x00-\x08\x0b-\x1f\ufffe\uffff]",
                         lambda match: "_x%04X_" % ord(match[0]), text))


class ErrorName(str):
    """What a formula gave, such as #N/A."""


class SheetEditor(SheetScan):
    """The edits that put values into cells. changes: row and column to a value and a number format.
    results: those of formulas that stay, None for one that nobody has worked out. styled(): the
    style of a cell that has this one, for such a format."""

    def __init__(self, data, changes, results, styled):
        self.data, self.changes, self.results, self.styled = data, changes, results, styled
        self.edits = []
        self.lost_formula = False
        self.rows = {}  # to be changed: their columns, the first one last
        for row, column in sorted(changes, reverse=True):
            self.rows.setdefault(row, []).append(column)
        self.next_rows = list(self.rows)
        self.next_columns = []  # of the row
        self.row_style = 0
        self.column_styles = []
        self.formula = None
        self.moving = {}  # formulas that many cells share, while their first cell is changed
        self.dimension = None
        scan(data, {"dimension": self.begin_dimension, "col": self.begin_column,
                    "sheetData": self.begin_sheet, "row": self.begin_row, "c": self.begin_cell,
                    "f": self.begin_formula, "v": self.begin_value,
                    "mergeCell": self.begin_merged},
             {"sheetData": self.end_sheet, "row": self.end_row, "c": self.end_cell,
              "f": self.end_formula, "v": self.end_value})
        self.widen()

    def result(self):
        return with_edits(self.data, self.edits)

    # ---- New content

    def cell(self, row, column, own):
        value, number_format = self.changes[row, column]
        style = self.styled(own, number_format)
        kind, content = "", ""
        if isinstance(value, bool):
            kind, content = ' t="b"', "<{0}v>%d</{0}v>" % value
        elif isinstance(value, float):
            content = "<{0}v>%s</{0}v>" % repr(value).removesuffix(".0")
        elif value:
            kind, content = ' t="inlineStr"', '<{0}is><{0}t xml:space="preserve">{1}</{0}t></{0}is>'
        return '<{0}c r="{1}"{2}{3}>{4}</{0}c>'.format(
            self.prefix, cell_name(row, column), ' s="%d"' % style if style else "", kind,
            content.format(self.prefix, stored_text(str(value)))).encode()

    # Cells that the row does not have, up to this column.
    def new_cells(self, before=float("inf")):
        cells = []
        while self.next_columns and self.next_columns[-1] < before:
            column = self.next_columns.pop()
            own = self.row_style or next((style for first, last, style in self.column_styles
                                          if first <= column <= last), 0)
            cells.append(self.cell(self.row, column, own))
        return b"".join(cells)

    def new_rows(self, before=float("inf")):
        rows, row, self.row_style = [], self.row, 0
        while self.next_rows and self.next_rows[-1] < before:
            self.row = self.next_rows.pop()
            self.next_columns = self.rows[self.row]
            rows.append(b'<%srow r="%d">%s</%srow>' % (
                self.prefix.encode(), self.row + 1, self.new_cells(), self.prefix.encode()))
        self.row = row
        return b"".join(rows)

    def insert(self, at, content):
        if content:
            self.edits.append((at, at, content))

    # At the end of an element, which may not have had any content.
    def append(self, start, at, behind, content):
        if at != behind or not content:
            self.insert(at, content)
            return
        name = re.match(rb"<([^\s/>]+)", self.data[start:behind])[1]
        tag = re.sub(rb"\s*/>$", b">", self.data[start:behind])
        self.edits.append((start, behind, b"%s%s</%s>" % (tag, content, name)))

    # ---- What the worksheet has

    def begin_dimension(self, attributes, start):
        self.dimension = attributes.get("ref"), start

    def begin_column(self, attributes, _):
        self.column_styles.append((int(attributes["min"]) - 1, int(attributes["max"]) - 1,
                                   int(attributes.get("style", 0))))

    def begin_sheet(self, _, start):
        self.sheet_start = start
        self.prefix = re.match(rb"<((?:[^\s/>:]+:)?)", self.data[start:start + 99])[1].decode()

    def end_sheet(self, at, behind):
        self.append(self.sheet_start, at, behind, self.new_rows())

    def begin_row(self, attributes, start):
        super().begin_row(attributes, start)
        self.insert(start, self.new_rows(self.row))
        self.row_start = start
        if attributes.get("customFormat") in ("1", "true"):
            self.row_style = int(attributes.get("s", 0))
        self.next_columns = []
        if self.next_rows and self.next_rows[-1] == self.row:
            self.next_columns = self.rows[self.next_rows.pop()]

    def end_row(self, at, behind):
        self.append(self.row_start, at, behind, self.new_cells())

    def begin_cell(self, attributes, start):
        super().begin_cell(attributes, start)
        if self.next_columns:
            self.insert(start, self.new_cells(self.column))
        self.cell_start, self.cell_style = start, int(attributes.get("s", 0))
        self.cell_kind = attributes.get("t", "n")
        self.formula = self.value = self.value_place = None

    def begin_value(self, _, start):
        self.value = start

    def end_value(self, at, behind):
        self.value_place = self.value, behind
        self.value = self.data[tag_end(self.data, self.value):at] if at < behind else b""

    def set_result(self, at, behind):
        value = self.results[self.row, self.column]
        kind, text = "", None
        if isinstance(value, str):
            kind, text = "e" if isinstance(value, ErrorName) else "str", stored_text(value)
        elif value is not None:
            kind = "b" if self.cell_kind == "b" and value in (0, 1) else ""
            text = repr(value).removesuffix(".0")
        if self.value and not kind and self.cell_kind == "n" and float(self.value) == value:
            return
        if value is None and self.value in (None, b"#NAME?"):
            return
        start, end = self.cell_start, tag_end(self.data, self.cell_start)
        tag = without_attribute(self.data[start:end], "t")
        if kind:
            tag = with_attribute(tag, "t", kind)
        content = b"" if text is None else "<{0}v>{1}</{0}v>".format(self.prefix, text).encode()
        if at == behind:
            self.edits.append((start, behind, b"%s%s</%sc>" % (
                re.sub(rb"\s*/>$", b">", tag), content, self.prefix.encode())))
            return
        if kind != self.cell_kind.replace("n", ""):
            self.edits.append((start, end, tag))
        place = self.value_place or (self.formula_end or end,) * 2
        self.edits.append((*place, content))

    def end_cell(self, at, behind):
        if (self.row, self.column) in self.results:
            self.set_result(at, behind)
        if not self.next_columns or self.next_columns[-1] != self.column:
            return
        self.next_columns.pop()
        self.lost_formula = self.lost_formula or self.formula is not None
        self.edits.append((self.cell_start, behind,
                           self.cell(self.row, self.column, self.cell_style)))

    def begin_formula(self, attributes, start):
        self.formula, self.formula_end = (attributes, start), None
        if attributes.get("t") in ("array", "dataTable"):
            self.check_area(*area(attributes["ref"]))

    # The results of one formula cannot be changed one by one.
    def check_area(self, top, bottom, left, right):
        if (top, left) != (bottom, right):
            for place in self.changes_in(top, bottom, left, right):
                raise Refused("protected", cell=cell_name(*place))

    # Only the first of merged cells is seen.
    def begin_merged(self, attributes, _):
        top, bottom, left, right = area(attributes["ref"])
        for place in self.changes_in(top, bottom, left, right):
            if place != (top, left) and self.changes[place][0] != "":
                raise Refused("merged", cell=cell_name(*place))

    def changes_in(self, top, bottom, left, right):
        if (bottom - top + 1) * (right - left + 1) < len(self.changes):
            places = ((row, column) for row in range(top, bottom + 1)
                      for column in range(left, right + 1))
            return [place for place in places if place in self.changes]
        return [place for place in self.changes
                if top <= place[0] <= bottom and left <= place[1] <= right]

    # A formula that many cells share stands in the first of them. When that one is changed, the
    # next takes it over.
    def end_formula(self, at, behind):
        self.formula_end = behind
        attributes, start = self.formula
        if attributes.get("t") != "shared":
            return
        number = attributes["si"]
        if (self.row, self.column) in self.changes:
            if "ref" in attributes:
                text = html.unescape(self.data[tag_end(self.data, start):at].decode())
                self.moving[number] = self.row, self.column, text, area(attributes["ref"])
        elif number in self.moving:
            row, column, text, (_, bottom, left, right) = self.moving.pop(number)
            self.edits.append((start, behind, '<{0}f t="shared" ref="{1}:{2}" si="{3}">{4}</{0}f>'
                               .format(self.prefix, cell_name(self.row, left),
                                       cell_name(bottom, right), number, escape(moved_formula(
                                           text, self.row - row, self.column - column))).encode()))

    # Some readers go by the area that the worksheet says it has.
    def widen(self):
        filled = [place for place, (value, _) in self.changes.items() if value != ""]
        if not filled or not self.dimension or not self.dimension[0]:
            return
        reference, start = self.dimension
        top, bottom, left, right = area(reference)
        rows, columns = zip(*filled)
        first = cell_name(min(top, *rows), min(left, *columns))
        last = cell_name(max(bottom, *rows), max(right, *columns))
        if (first, last) == (cell_name(top, left), cell_name(bottom, right)):
            return
        end = tag_end(self.data, start)
        self.edits.append((start, end, with_attribute(self.data[start:end], "ref",
                                                      first + ":" + last)))


# ---- The whole file

def copy_archive(source_path, target_path, changed):
    """changed: names of entries to their new content, None for those that go. The others are copied
    as they lie in the file."""
    archive = zipfile.ZipFile(source_path)
    entries = sorted(archive.infolist(), key=lambda entry: entry.header_offset)
    ends = [entry.header_offset for entry in entries[1:]] + [archive.start_dir]
    with open(source_path, "rb") as source, zipfile.ZipFile(target_path, "w") as target:
        for entry, end in zip(entries, ends):
            content = changed.get(entry.filename, entry)
            if content is None:
                continue
            moved = copy.copy(entry)
            if content is not entry:
                target.writestr(moved, content)
                continue
            moved.header_offset = target.fp.tell()
            source.seek(entry.header_offset)
            target.fp.write(source.read(end - entry.header_offset))
            target.filelist.append(moved)
            target.start_dir = target.fp.tell()


def with_known_languages(content):
    """Formats that name their language, as those of eras do, are lost in LibreOffice. It knows the
    number of Japanese, and whether a cell shows a date is all that is read of a format. The length
    stays, as old workbooks need it."""
    content = re.sub(rb"\[\$-[A-Za-z]+-[^\]]{1,40}\]",
                     lambda name: b"[$-411]".ljust(len(name[0])), content)
    return re.sub(rb"\[\0\$\0-\0(?:[A-Za-z]\0)+-\0(?:[^\]]\0){1,40}\]\0",
                  lambda name: "[$-411]".ljust(len(name[0]) // 2).encode("utf-16-le"), content)


# Formats that have a number only, as Japanese spreadsheets show them: 2026/4/1.
OWN_DATES = {"14": "yyyy/m/d", "22": "yyyy/m/d h:mm"}


def with_own_dates(styles):
    """With a spelling for them, as LibreOffice has another one."""
    styles, found = re.subn(rb"""(<(?:\w+:)?xf\b[^>]*?\snumFmtId=["'])(14|22)(?=["'])""",
                            rb"\g<1>90\2", styles)
    if not found:
        return styles
    return with_formats(styles, {"90" + number: spelling for number, spelling in OWN_DATES.items()})


def with_formats(styles, spellings):
    """With number formats: their numbers to their spellings."""
    root = elements(styles, "styleSheet")[0].start
    name = re.match(rb"<((?:[^\s/>:]+:)?)", styles[root:root + 99])[1]
    formats = b"".join(b'<%snumFmt numFmtId="%s" formatCode="%s"/>' % (
        name, number.encode(), spelling.encode()) for number, spelling in spellings.items())
    known = elements(styles, "numFmts")
    place = tag_end(styles, known[0].start if known else root)
    if known and place < known[0].end:
        return with_edits(styles, [(place, place, formats)])
    return with_edits(styles, [(known[0].start if known else place, place,
                                b"<%snumFmts>%s</%snumFmts>" % (name, formats, name))])


def with_file_name(sheet, name):
    """With the text that formulas ask for, as LibreOffice would name the copy in its own way."""
    text = escape('"%s"' % name.replace('"', '""')).encode()
    return re.sub(rb"""CELL\((?:"|&quot;)(?i:filename)(?:"|&quot;)(?:,[^()!]*)?\)""",
                  lambda _: text, sheet)


def empty_texts(strings):
    """The numbers of those that are empty."""
    if not re.search(rb"<(?:\w+:)?(?:t|si)(?:\s[^<>]*)?(?:/>|></)", strings):
        return set()
    filled = re.compile(rb"<(?:\w+:)?t(?:\s[^>/]*)?>(?:[^<]|<!)")
    texts = re.split(rb"<(?:\w+:)?si(?=[\s/>])", strings)[1:]
    return {b"%d" % number for number, text in enumerate(texts) if not filled.search(text)}


def with_empty_texts(sheet, numbers):
    """With a formula for each: LibreOffice drops empty texts, and what refers to them would be 0.
    numbers: of those that cells share."""
    formula = rb'\1<\2f>""</\2f>'
    # Those of the cells themselves have nothing but tags, and no formula in front. Results of a data
    # table look so, too, and are worked out anew.
    kinds = rb"inlineStr" if b"dataTable" in sheet else rb"str|inlineStr"
    sheet = re.sub(rb"""\st=["'](?:%s)["']([^<>]*>\s*)<((?:\w+:)?)(?:v|is)\b[^<>]*>"""
                   rb"""(?:<[^<>!]+>)*?(?=</\2c>)""" % kinds, formula, sheet)
    if not numbers:
        return sheet
    return re.sub(rb"""\st=["']s["']([^<>]*>\s*)<((?:\w+:)?)v>(\d+)</\2v>""", lambda cell: (
        cell.expand(formula) if cell[3] in numbers else cell[0]), sheet)


class WorkbookFile:
    """Raises KeyError, or what zipfile does, for files of another kind."""

    def __init__(self, path):
        self.path = path
        self.archive = zipfile.ZipFile(path)
        self.changed = {}  # parts: their new content, None for those that go
        self.empty_texts = {}  # sheets: how many are formulas in the readable copy
        self.styles = {}  # of cells: an old one and a number format to the one made of both
        self.workbook = self.related("", "/officeDocument")[0]
        if not elements(self.part(self.workbook), "workbook"):
            raise KeyError(self.workbook)

    def part(self, name):
        content = self.changed.get(name) or self.archive.read(name)
        if content[:2] in (b"\xff\xfe", b"\xfe\xff"):
            content = re.sub(r"""(<\?xml[^>]*encoding=)("[^"]*"|'[^']*')""", r'\1"UTF-8"',
                             content.decode("utf-16"), count=1).encode()
        return content

    # ---- How parts belong together

    @staticmethod
    def relations_part(part):
        folder, name = posixpath.split(part)
        return posixpath.join(folder, "_rels", name + ".rels")

    def relations(self, part):
        """Id, kind and part of each."""
        for relation in ElementTree.fromstring(self.part(self.relations_part(part))):
            if relation.get("TargetMode") != "External":
                yield relation.get("Id"), relation.get("Type"), posixpath.normpath(
                    posixpath.join("/", posixpath.dirname(part), relation.get("Target"))).lstrip("/")

    def related(self, part, kind):
        return [target for _, type, target in self.relations(part) if type.endswith(kind)]

    def sheet_names(self):
        sheets = elements(self.part(self.workbook), "sheet")
        return [sheet.attributes["name"] for sheet in sheets]

    def sheet_part(self, sheet):
        targets = {id: target for id, _, target in self.relations(self.workbook)}
        for element in elements(self.part(self.workbook), "sheet"):
            if element.attributes["name"] == sheet:
                return next(targets[value] for name, value in element.attributes.items()
                            if " id" in name)
        raise Refused("failed")

    # ---- What LibreOffice cannot read

    def write_readable(self, path, unknown):
        """A copy that LibreOffice understands. False: there is none, as it would be the same.
        unknown: sheets to rows and columns, see UnknownFormulas."""
        readable = {part: changed for part, content, changed in self.readable_parts(unknown)
                    if changed != content}
        if readable:
            self.write(path, readable)
        return bool(readable)

    def readable_parts(self, unknown):
        """Name, content and better content of each."""
        # Pivot tables would be laid out anew, and functions of macros, which never run, would give
        # #VALUE! where the file has a result.
        for part in self.archive.namelist():
            if part.endswith(".rels"):
                content = self.part(part)
                yield part, content, re.sub(rb"""/(?:pivotTable|vbaProject)(?=["'])""", b"/unknown",
                                            content)
        # A new document has a "Sheet1" already. Another spelling would get a number, and formulas
        # would miss the sheet.
        content = self.part(self.workbook)
        first = elements(content, "sheet")[0]
        if first.attributes["name"].lower() == "sheet1":
            end = tag_end(content, first.start)
            yield self.workbook, content, with_edits(content, [
                (first.start, end, with_attribute(content[first.start:end], "name", "Sheet1"))])
        for part in self.related(self.workbook, "/styles"):
            content = self.part(part)
            yield part, content, with_own_dates(with_known_languages(content))
        numbers = set()
        for part in self.related(self.workbook, "/sharedStrings"):
            if part in self.archive.namelist():
                numbers = empty_texts(self.part(part))
        for name in self.sheet_names():
            part = self.sheet_part(name)
            content = changed = self.part(part)
            if name in unknown:
                changed = with_edits(content, UnknownFormulas(content, unknown[name]).edits)
            with_texts = with_empty_texts(changed, numbers)
            if with_texts != changed and self.has_formulas:
                changed = with_texts
                self.empty_texts[name] = changed.count(b'f>""<')
            yield part, content, with_file_name(
                changed, "[%s]%s" % (os.path.basename(self.path), name))

    @functools.cached_property
    def has_formulas(self):
        """Or other elements that begin so."""
        sheets = map(self.part, map(self.sheet_part, self.sheet_names()))
        return any(b"<f" in sheet or b":f" in sheet for sheet in sheets)

    def is_calculated(self):
        """Whether formulas have seen all changes."""
        return not any(element.attributes.get("fullCalcOnLoad") in ("1", "true")
                       for element in elements(self.part(self.workbook), "calcPr"))

    def empty_results(self, sheet):
        """Rows and columns of formulas that gave an empty text."""
        return {cell_place(name.decode()) for name in re.findall(
            rb"""<(?:\w+:)?c\s[^>]*?\br=["']([A-Z]+\d+)["'][^>]*>"""
            rb"""<(?:\w+:)?f\b(?:[^>]*/>|[^>]*>[^<]*</[^>]*>)<(?:\w+:)?v(?:\s*/>|></)""",
            self.part(self.sheet_part(sheet)))}

    def merged_areas(self, sheet):
        """First and last row, first and last column of each."""
        return [area(reference.decode()) for reference in re.findall(
            rb"""<(?:\w+:)?mergeCell\s[^>]*?ref=["']([^"']+)""", self.part(self.sheet_part(sheet)))]

    # ---- Changes

    def change(self, sheet, changes, results):
        """changes: row and column to a value (text, number or truth) and the format that it needs,
        a number or a spelling, 0 for none. results: see SheetEditor."""
        part = self.sheet_part(sheet)
        editor = SheetEditor(self.part(part), changes, results, self.styled)
        self.changed[part] = editor.result()
        if editor.lost_formula:
            self.remove_order()

    def can_format(self):
        return bool(self.related(self.workbook, "/styles"))

    def styled(self, style, number_format):
        if not number_format:
            return style
        if (style, number_format) not in self.styles:
            part = self.related(self.workbook, "/styles")[0]
            number = self.format_number(part, number_format)
            data = self.part(part)
            whole = elements(data, "cellXfs")[0]
            formats = [element for element in elements(data, "xf")
                       if whole.start < element.start < whole.end]
            old = data[formats[style].start:formats[style].end]
            end = tag_end(old, 0)
            tag = with_attribute(old[:end], "numFmtId", str(number))
            tag = with_attribute(tag, "applyNumberFormat", "1")
            tags = whole.start, tag_end(data, whole.start)
            self.changed[part] = with_edits(data, [
                (*tags, with_attribute(data[slice(*tags)], "count", str(len(formats) + 1))),
                (formats[-1].end, formats[-1].end, tag + old[end:])])
            self.styles[style, number_format] = len(formats)
        return self.styles[style, number_format]

    def format_number(self, part, number_format):
        if isinstance(number_format, int):
            return number_format
        data = self.part(part)
        numbers = {element.attributes["formatCode"]: int(element.attributes["numFmtId"])
                   for element in elements(data, "numFmt")}
        if number_format not in numbers:
            numbers[number_format] = max(163, *numbers.values()) + 1 if numbers else 164
            data = with_formats(data, {str(numbers[number_format]): number_format})
            count = str(len(numbers))
            start = elements(data, "numFmts")[0].start
            end = tag_end(data, start)
            self.changed[part] = with_edits(data, [
                (start, end, with_attribute(data[start:end], "count", count))])
        return numbers[number_format]

    def remove_order(self):
        """Of calculation: it may not name cells without a formula, and is made anew."""
        relations, types = self.relations_part(self.workbook), "[Content_Types].xml"
        for order in self.related(self.workbook, "/calcChain"):
            self.changed[order] = None
            for part, name, value in ((relations, "Relationship", "Target"),
                                      (types, "Override", "PartName")):
                data = self.part(part)
                self.changed[part] = with_edits(data, [
                    (element.start, element.end, b"") for element in elements(data, name)
                    if posixpath.basename(element.attributes[value]) == posixpath.basename(order)])

    def save(self, path):
        self.write(path, self.changed)

    def write(self, path, changed):
        copy_archive(self.path, path, changed)
