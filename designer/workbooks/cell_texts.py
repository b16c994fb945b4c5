"""Values of cells as texts that a user would type, and back."""

import datetime
import decimal
import re
import unicodedata

# LibreOffice's numbers for kinds of number formats.
DATE, TIME, NUMBER, TEXT, LOGICAL = 2, 4, 16, 256, 1024


def number_text(value):
    if value == int(value) and abs(value) < 1e17:  # as many digits as cells hold
        return "%d" % value
    text = "%.15G" % value
    return format(decimal.Decimal(text), "f") if "E-" in text else text


# ---- Dates, times and amounts

# What a cell without a fitting format gets for what is typed: the number of the format in Excel's
# files, if it has one there, and its spelling.
FORMATS = {"amount": (3, "#,##0"), "fraction": (4, "#,##0.00"), "percent": (9, "0%"),
           "percent fraction": (10, "0.00%"), "date": (14, "YYYY/M/D"),
           "wide date": (None, "YYYY/MM/DD"), "time": (21, "H:MM:SS"),
           "moment": (22, "YYYY/M/D H:MM"), "wide moment": (None, "YYYY/MM/DD H:MM"),
           "duration": (46, "[H]:MM:SS"), "truth": (0, "BOOLEAN")}
ERAS = {}  # by name and letter the year before the first one, as the designer gives them
DAY = re.compile(r"(?:(\d{4})([/-])(\d{1,2})\2(\d{1,2})"
                 r"|([^\d ]{2})?(\d{1,4}|元)年(\d{1,2})月(\d{1,2})日"
                 r"|([A-Z])(\d{1,2})([./])(\d{1,2})\11(\d{1,2}))")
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


WIDE_DAY = re.compile("(?<!D)DD(?!D)|^[^D]*MM[^D]*$")  # 04/01, not 4/1


def kind_of(number_format):
    """The name of what a cell with this format shows, or its parts of a code; none for most
    numbers."""
    kind = number_format.Type
    if kind & DATE:
        name = "moment" if kind & TIME else "date"
        return "wide " + name if WIDE_DAY.search(number_format.FormatString) else name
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
    """2026/1/5, or 2026/01/05 where the cell shows it so, with the time behind it where there is
    one and the cell shows it. Durations go on after 24 hours."""
    seconds = round(value * 86400)
    if value >= 0 and (kind in ("time", "duration") or value < 1):
        hours = seconds // 3600
        return "%d:%02d:%02d" % (hours if kind == "duration" else hours % 24,
                                 seconds // 60 % 60, seconds % 60)
    try:
        when = day_0 + datetime.timedelta(seconds=seconds)
    except OverflowError:
        return number_text(value)
    day = ("%d/%02d/%02d" if kind.startswith("wide") else "%d/%d/%d") % (
        when.year, when.month, when.day)
    time_text = "%d:%02d:%02d" % (when.hour, when.minute, when.second)
    return day if kind.endswith("date") or time_text == "0:00:00" else day + " " + time_text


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
    try:
        year = (1 if year == "元" else int(year)) + (ERAS[era] if era else 0)
        return datetime.datetime(year, int(month), int(day))
    except (KeyError, ValueError):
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
SHOWN_BY = {"date": ("date", "wide date", "moment", "wide moment"),
            "moment": ("moment", "wide moment"),
            "time": ("time", "duration", "moment", "wide moment"), "duration": ("duration",)}
TIMED = {kind for kinds in SHOWN_BY.values() for kind in kinds}


def texts_of(data, kinds, day_0):
    """What cells have, as texts."""
    def text(value, kind):
        if not isinstance(value, float):
            return value or ""
        if kind in TIMED:
            return date_text(value, day_0, kind)
        if kind == "truth":
            return str(value != 0)
        return code_text(value, kind) if isinstance(kind, tuple) else number_text(value)
    return [[text(value, kinds.get((y, x))) for x, value in enumerate(line)]
            for y, line in enumerate(data)]


# What spreadsheets take for an amount, in any cell and in one that has numbers already.
AMOUNT = re.compile(r"[-+]?[¥\\$]?[-+]?(?:\d[\d,]*)?(?:\.\d+)?%?")
ANY_AMOUNT = re.compile(r"[-+¥\\$\d,.%() △▲円]*")
# Cells for texts got these once where an amount was typed.
WRITTEN_AMOUNT = re.compile(r"-?\d{1,3}(?:,\d{3})+(?:\.\d+)?")


def amount_value(text, digits, kind, has_number):
    """The number of an amount with these digits and the name of a format for it; None where the
    text says more."""
    plain = unicodedata.normalize("NFKC", text).replace("\u2212", "-").strip()
    is_general = kind == "general" and not has_number
    # "001" and long numbers would come back as something else.
    if (not (AMOUNT if is_general else ANY_AMOUNT).fullmatch(plain)
            or re.match(r"-?0\d", digits) or len(re.sub(r"[-.]", "", digits).lstrip("0")) > 15):
        return None
    if "%" in plain:
        value = float(decimal.Decimal(digits) / 100)
        name = "percent fraction" if "." in digits else "percent"
        return value, name if kind == "general" else None
    name = None
    if kind == "general" and re.search(r"[,¥\\$]", plain):
        name = "fraction" if "." in digits else "amount"
    return float(digits), name


def value_of(text, digits, kind, day_0, shown, has_number):
    """What a spreadsheet would make of a typed text, but for formulas, and the name of the format
    that shows it, None when the cell's own does. digits: of the amount that the text is, else None.
    shown, has_number: what the cell had."""
    if kind == "text":
        amount = (digits and WRITTEN_AMOUNT.fullmatch(shown or "")
                  and amount_value(text, digits, "general", True))
        return (amount[0], amount[1] or "amount") if amount else (text, None)
    if text in ("True", "False"):
        return text == "True", None if kind == "truth" else "truth"
    if isinstance(kind, tuple):
        code = re.sub(r"\D", "", text)
        if 0 < len(code) <= 15 and code_text(float(code), kind) == text:
            return float(code), None
    date = date_value(text, day_0)
    if date:
        value, name = date
        wide = "wide " if re.search(r"[/-]0\d", text) else ""
        return value, None if kind in SHOWN_BY[name] else wide + name
    return digits and amount_value(text, digits, kind, has_number) or (text, None)
