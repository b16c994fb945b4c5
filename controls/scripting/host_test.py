"""A host that knows the printing control by its QML module and the published layout alone.

Usage: host_test.py FOLDER_OF_SAMPLES"""
import struct
import sys
import unittest

sys.path.insert(0, sys.argv.pop(1))
import invoice  # noqa: E402

# The saved properties in the order of the stream.
VALUES = {
    "BackMode": 1, "BkColor": 0xFF00, "CharOverFlow": 0, "ColorMode": 0, "Copies": 7,
    "DocName": "月報", "DrawFormMode": 2, "FieldName": "合計", "FillPattern": 0, "FontAngle": 90,
    "FontBold": 1, "FontItalic": 1, "FontName": "ＭＳ ゴシック", "FontScale": 50, "FontSize": 90,
    "FormName": "月報.oxf", "FormPath": "/forms", "FormScale": 50, "FrColor": 0xFF, "FromPage": 2,
    "GridSeparator": "\t", "ImageFileName": "x.png", "ImageHeight": 5, "ImagePath": "/pictures",
    "ImageWidth": 6, "LeftMargin": -10, "LineStyle": 2, "LineWidth": 8, "MaxPage": 9, "MinPage": 2,
    "NumOverFlow": "#", "OutDevice": 9, "OutFileName": "é.pdf", "OutLine": 0, "PageKey": "key",
    "PageNo": 0, "PrinterDevMode": "1,9", "PrinterName": "office", "SetPrinter": 3, "Temporary": 0,
    "ToPage": 8, "TopMargin": 11, "PrintMode": 2, "CharacterSet": 1, "Collate": 1,
    "AllowSelection": 0}


def stream(values, version=0x900):
    data = struct.pack("<I", version)
    for value in values.values():
        if isinstance(value, int):
            data += struct.pack("<Hi", 3, value)
        elif value is None:
            data += struct.pack("<HI", 8, 0)
        else:
            text = (value + "\0").encode("utf-16-le")
            data += struct.pack("<HI", 8, len(text)) + text
    return data


class PropertyStream(unittest.TestCase):
    def setUp(self):
        self.report = invoice.Report()

    def test_loads_and_saves(self):
        self.assertTrue(self.report.call("loadProperties", "bool", stream(VALUES)))
        for name, value in VALUES.items():
            if name != "PrinterDevMode":  # asks the printer
                self.assertEqual(getattr(self.report, name), value, name)
        self.assertEqual(bytes(self.report.call("saveProperties", "QByteArray")), stream(VALUES))

    def test_goes_on_after_a_refused_value(self):
        values = VALUES | {"FromPage": 0, "FormName": None}
        self.assertTrue(self.report.call("loadProperties", "bool", stream(values)))
        self.assertEqual(self.report.FromPage, 1)
        self.assertEqual(self.report.FormName, "")
        self.assertEqual(self.report.ToPage, 8)

    def test_refuses_what_is_no_stream(self):
        good = stream(VALUES)
        for bad in stream(VALUES, 0x901), b"", good[:-1], good[:100], good[:4] + b"\5" + good[5:]:
            self.assertFalse(self.report.call("loadProperties", "bool", bad))
        self.assertEqual(self.report.Copies, 1)


application = invoice.QCoreApplication(sys.argv)
unittest.main()
