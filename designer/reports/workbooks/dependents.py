"""Which formulas depend on which cells. Formulas are spelled as LibreOffice spells them.

A cell is the name of its sheet, its row and its column; an area has the name of its sheet, first
and last row, first and last column. All count from 0.
"""

import re

from excel_file import column_number

LAST = 1 << 30  # row or column
PIECES = re.compile(r"""
    "(?:[^"]|"")*"
    | (?:\$?(?P<sheet>'(?:[^']|'')*'|\w+)\.)?
      (?:\$?(?P<left>[A-Z]{1,3}))?(?:\$?(?P<top>[0-9]+))?(?![\w.(\[])
      (?::(?:\$?(?P<other>'(?:[^']|'')*'|\w+)\.)?
         (?:\$?(?P<right>[A-Z]{1,3}))?(?:\$?(?P<bottom>[0-9]+))?(?![\w.(\[]))?
    | (?P<name>[^\W\d][\w.]*)(?P<call>\()?
    | .""", re.VERBOSE | re.DOTALL)
# They work out where the cells are that they read.
ANYWHERE = {"INDIRECT", "OFFSET"}


def references(formula, names, sheet):
    """The areas that it reads; None among them: nobody knows. names: those of areas to formulas or
    areas."""
    for piece in PIECES.finditer(formula):
        left, top, name = piece["left"], piece["top"], piece["name"]
        if piece["call"]:
            if name in ANYWHERE:
                yield None
        elif name in names:
            meaning = names[name]
            if isinstance(meaning, tuple):
                yield meaning
            else:  # a name may mean itself
                yield from references(meaning, {**names, name: ""}, sheet)
        elif left and top or (left or top) and (piece["right"] or piece["bottom"]):
            own = piece["sheet"]
            on = own.strip("'").replace("''", "'") if own else sheet
            if piece["other"] and piece["other"] != own:
                yield None  # cells of several sheets
            rows = sorted((int(top or 1) - 1, int(piece["bottom"] or top or LAST) - 1))
            columns = sorted((column_number(left or "A"), column_number(piece["right"] or left)
                              if left else LAST))
            yield on, *rows, *columns


class Dependents:
    """formulas: cells to texts. names: see references()."""

    def __init__(self, formulas, names):
        self.readers = {}  # of an area
        for cell, formula in formulas.items():
            for area in set(references(formula, names, cell[0])):
                self.readers.setdefault(area, []).append(cell)

    def of(self, cells, perhaps=True):
        """Formulas that read these cells, and those that read their results. perhaps: with those of
        which nobody knows."""
        readers = dict(self.readers)
        if not perhaps:
            readers.pop(None, None)
        wide = {}  # areas of more than a cell, by their sheet
        for area in readers:
            if area and area[1::2] != area[2::2]:
                wide.setdefault(area[0], set()).add(area)
        found, waiting = set(), list(cells)
        while waiting:
            sheet, row, column = waiting.pop()
            hit = [area for area in wide.get(sheet, ())
                   if area[1] <= row <= area[2] and area[3] <= column <= area[4]]
            wide.get(sheet, set()).difference_update(hit)
            for area in [None, (sheet, row, row, column, column), *hit]:
                for cell in readers.pop(area, ()):
                    if cell not in found:
                        found.add(cell)
                        waiting.append(cell)
        return found
