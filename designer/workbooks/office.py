"""A LibreOffice of our own, out of sight: the user's own spreadsheet windows have nothing to do
with it."""

import glob
import os
import signal
import subprocess
import sys
import time

import uno

END_SECONDS = 10
PIPE = "oxelreport"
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
# Results stay as the file has them until something changes that they depend on: not all functions
# are known here.
CALCULATION = {"OOXMLRecalcMode": 1, "ODFRecalcMode": 1}  # never on opening
SETTINGS = """<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry">%s</oor:items>
""" % "".join(
    '<item oor:path="/org.openoffice.%s">'
    '<prop oor:name="%s" oor:op="fuse"><value>%s</value></prop></item>' % (path, *setting)
    for path, settings in (("Inet/Settings", PROXY), ("Office.Common/Misc", LOCKING),
                           ("Setup/L10N", LOCALE), ("Office.Calc/Formula/Load", CALCULATION))
    for setting in settings.items())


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
    pipe = "%s%d" % (PIPE, os.getpid())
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


def scratch_names(office):
    """How the names of files begin that LibreOffice leaves behind when it is killed while saving:
    with the number of its process, which is the child of the one that we started."""
    names = ["lu%d" % office.pid]
    for children in glob.glob("/proc/%d/task/*/children" % office.pid):
        with open(children) as pids:
            names += ["lu" + pid for pid in pids.read().split()]
    return names


def office_starts(user):
    """When the running LibreOffices of a user were started, but for those of designers, in seconds
    as files have them."""
    ticks = os.sysconf("SC_CLK_TCK")
    running_since = time.time() - time.clock_gettime(time.CLOCK_BOOTTIME)
    for folder in glob.glob("/proc/[0-9]*"):
        try:
            with open(folder + "/stat", errors="replace") as stat:
                name, _, numbers = stat.read().partition("(")[2].rpartition(")")
            with open(folder + "/cmdline", errors="replace") as arguments:
                command = arguments.read()  # none once it has ended, until its parent asks for it
            if (name == "soffice.bin" and command and "name=" + PIPE not in command
                    and os.stat(folder).st_uid == user):
                yield running_since + int(numbers.split()[19]) / ticks
        except (FileNotFoundError, ProcessLookupError):
            pass  # it has ended
