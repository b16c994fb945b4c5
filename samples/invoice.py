#!/usr/bin/python3
"""Makes the first invoice of a CSV file as a PDF, a picture and a report document, and prints it
where a printer is named.

Usage: invoice.py FORM CSV FOLDER [PRINTER]

The printing control comes from its QML module: where that is not installed, QML_IMPORT_PATH names
its folder. Needs the packages python3-pyqt6 and python3-pyqt6.qtqml, and no display."""
import csv
import sys

from PyQt6.QtCore import Q_ARG, Q_RETURN_ARG, QCoreApplication, QMetaObject, Qt, QUrl
from PyQt6.QtQml import QQmlComponent, QQmlEngine

PRINTER, REPORT, PDF, PNG = 2, 5, 9, 12  # values of OutDevice


class Report:
    """The printing control, with its properties and methods as attributes."""

    def __init__(self):
        engine = QQmlEngine()
        component = QQmlComponent(engine)
        component.setData(b"import Oxrlib101 1.0; Oxrlib101Ctl {}", QUrl())
        control = component.create()
        if not control:
            sys.exit(component.errorString())
        self.__dict__.update(engine=engine, component=component, control=control)

    def __getattr__(self, name):
        if self.control.metaObject().indexOfProperty(name) >= 0:
            return self.invoke(name)
        return lambda *arguments: self.invoke(name, *arguments)

    def __setattr__(self, name, value):
        self.invoke(name, value)

    def call(self, helper, result, *arguments):
        types = {str: "QVariant", list: "QVariantList", bytes: "QByteArray"}
        return QMetaObject.invokeMethod(
            self.control, helper, Qt.ConnectionType.DirectConnection, Q_RETURN_ARG(result),
            *(Q_ARG(types[type(value)], value) for value in arguments))

    def invoke(self, name, *arguments):
        result = self.call("invoke", "QVariant", name, list(arguments))
        number = self.call("errorNumber", "int")
        if result is None or (number and result == number):
            text = self.call("errorDescription", "QString")
            raise RuntimeError(f"{name}: {text} ({self.control.property('LastDllError')})")
        return result


def fill(report, items):
    for name in ("number", "date", "post code", "address", "building", "customer", "person",
                 "subject", "due", "bank", "notes"):
        report.SetFieldText(name, items[0][name])
    report.SetFieldBarcode("barcode", items[0]["number"])
    report.SetFieldText("barcode text", report.Barcode)
    base = {"10": 0, "8": 0}
    for line, item in enumerate(items, 1):
        amount = round(float(item["quantity"]) * float(item["price"]))
        base[item["rate"]] += amount
        report.SetFieldGrid("items", line, "\t".join(
            [str(line), item["item"], item["quantity"], item["unit"], item["price"],
             item["rate"] + "%", str(amount)]))
    report.SetFieldText("base10", str(base["10"]))
    report.SetFieldText("base8", str(base["8"]))


def main(form, csv_file, folder, printer=""):
    application = QCoreApplication(sys.argv)
    with open(csv_file, encoding="utf-8-sig", newline="") as file:
        rows = list(csv.DictReader(file))
    items = [row for row in rows if row["number"] == rows[0]["number"]]

    report = Report()
    report.FormName = form
    report.DocName = "請求書"
    report.GridSeparator = "\t"
    report.PrinterName = printer
    outputs = {PDF: "pdf", PNG: "png", REPORT: "rdf"}
    if printer:
        outputs[PRINTER] = ""
    for device, ending in outputs.items():
        report.OutDevice = device
        report.FormScale = 200 if device == PNG else 100  # 192 dots per inch
        report.OutFileName = f"{folder}/{items[0]['number']}.{ending}" if ending else ""
        if device == PDF:
            report.EmbedFont("*")
        report.Start()
        fill(report, items)
        report.DrawForm()
        report.NewPage()
        report.End()
    del report, application


if __name__ == "__main__":
    if len(sys.argv) not in (4, 5):
        sys.exit(__doc__)
    main(*sys.argv[1:])
