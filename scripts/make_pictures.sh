#!/usr/bin/env bash
# Makes the pictures of the README in docs/: the designer with the sample invoice, the same window
# with the sample labels filled, and a printed invoice. Needs a built project.
set -euo pipefail
cd "$(dirname "$0")/.."
if [[ -z ${IN_PICTURE_DISPLAY:-} ]]; then
    IN_PICTURE_DISPLAY=1 exec xvfb-run -a -s "-screen 0 1120x700x24" "$0"
fi

# Settings of its own, which make the window fill the screen.
home=$(mktemp -d)
forms=/tmp/reports  # which the window shows, so nobody's own folder
mkdir "$forms"
trap 'kill "${designer:-}" 2>/dev/null || true; rm -rf "$home" "$forms"' EXIT
cp samples/forms/*.oxf "$forms"
export LC_ALL=C.UTF-8 HOME=$home XDG_CONFIG_HOME=$home XDG_DATA_HOME=$home XDG_RUNTIME_DIR=$home
export DBUS_SESSION_BUS_ADDRESS=disabled:  # a bus would outlive the folder and write there
unset QT_SCALE_FACTOR QT_QPA_PLATFORMTHEME WAYLAND_DISPLAY
mkdir "$home/oxelreport"
tail -n +2 samples/data/addresses.csv >"$home/addresses.csv"  # its head would be a label
reports=$home/oxelreport/帳票定義.txt
printf '宛名ラベル\t%30s\t%s\t1\t0\t0\t100\t0\t11\t0\t\t1\t%s\t\r\n' '' \
    "$forms/labels.oxf" "$home/addresses.csv" | iconv -t cp932 >"$reports"

open() { # working mode, form
    cat >"$home/oxelreport/OxelReport101.ini" <<END
[Startup]
DispFormWizard=0
DispChohyoWizard=0
OxlibFlag=$1
END
    build/bin/oxelreport101 -h "$2" &
    designer=$!
    window=$(xdotool search --sync --onlyvisible --pid $designer --name OxelReport101 | tail -1)
    xdotool windowmove "$window" 0 0 windowsize --sync "$window" 1120 700 windowfocus "$window"
    sleep 1
}

picture() { # name
    sleep 1
    import -window root +dither -colors 96 "PNG8:docs/$1.png"
}

close() {
    kill $designer
    wait $designer 2>/dev/null || true
}

open 0 "$forms/invoice.oxf"
picture designer
close

open 1 "$forms/labels.oxf"
xdotool mousemove 295 38 click 1 sleep 0.5 key Home Return sleep 1
xdotool mousemove 328 38 click 1 sleep 2 mousemove 1100 680
picture labels
close

build/bin/invoice samples/forms/invoice.oxf samples/data/invoices.csv "$home" >/dev/null
pdftoppm -r 60 -l 1 -singlefile -png "$home/invoices.pdf" "$home/page"
convert "$home/page.png" -bordercolor '#c0c0c0' -border 1 +dither -colors 96 PNG8:docs/invoice.png
