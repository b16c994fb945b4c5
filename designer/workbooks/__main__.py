"""Reads and changes workbooks for the designer, through LibreOffice.

Started with a folder for LibreOffice's profile and the eras by name and letter, each with the year
before its first one: 令和2018. Each line of standard input is a request, each line of standard
output its answer, both JSON. The end of the input ends LibreOffice too. Rows and
columns count from 0; texts are those that a user would type.
"""

import errno
import json
import os
import shutil
import sys

try:
    import uno  # for its absence to be seen
except ImportError:
    sys.exit(3)  # the designer names the packages

from cell_texts import ERAS
from excel_file import Refused
from office import END_SECONDS, end_office, start
from workbook import Workbook


def answer_all(server):
    for line in sys.stdin:
        request = json.loads(line)
        try:
            answer = {"result": getattr(server, request.pop("do"))(**request)}
        except Refused as refusal:
            answer = {"refused": str(refusal), "mark": refusal.mark, "cell": refusal.cell}
        except OSError as failure:
            answer = {"refused": "full" if failure.errno in (errno.ENOSPC, errno.EDQUOT)
                      else "failed"}
        except Exception:  # of LibreOffice or the file system, in words for programmers
            answer = {"refused": "failed"}
        print(json.dumps(answer), flush=True)


def main():
    profile = sys.argv[1]
    ERAS.update((era[:-4], int(era[-4:])) for era in sys.argv[2:])
    office, context = start(profile)
    server = Workbook(office, context, profile)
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
