#!/usr/bin/env bash
# Makes the pictures of the README in docs/: the designer with the sample invoice, the same window
# with the sample labels filled, and a printed invoice; and those of the help in designer/help/.
# Needs a built project.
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
cp samples/data/label_pages.csv "$home/addresses.csv"
reports=$home/oxelreport/帳票定義.txt
printf '宛名ラベル\t%30s\t%s\t1\t0\t0\t100\t0\t11\t0\t\t1\t%s\t\r\n' '' \
    "$forms/labels.oxf" "$home/addresses.csv" | iconv -t cp932 >"$reports"

open() { # working mode, form if any: its grid of 1 mm would be a grey mesh
    cat >"$home/oxelreport/OxelReport101.ini" <<END
[Startup]
DispFormWizard=0
DispChohyoWizard=0
OxlibFlag=$1
${2:+GridDraw=0}
END
    build/bin/oxelreport101 -h ${2:+"$2"} &
    designer=$!
    window=$(xdotool search --sync --onlyvisible --pid $designer --name OxelReport101 | tail -1)
    xdotool windowmove "$window" 0 0 windowsize --sync "$window" 1120 700 windowfocus "$window"
    sleep 1
}

picture() { # name
    sleep 1
    import -window root +dither -colors 96 "PNG8:docs/$1.png"
}

press() { # x, y: on the screen, or in a window behind --window
    xdotool mousemove "$@" sleep 0.2 click 1 sleep 0.5
}

frame() { # height in mm from the top: one of 70 × 5 mm, for the tool that is pressed
    local top=$((114 + $1 * 378 / 100))
    xdotool mousemove 135 $top mousedown 1 sleep 0.2 mousemove 300 $((top + 10)) sleep 0.2 \
        mousemove 400 $((top + 19)) sleep 0.2 mouseup 1 sleep 1
}

find_dialog() { # title
    dialog=$(xdotool search --sync --all --onlyvisible --pid $designer --name "^$1")
    eval "$(xdotool windowfocus --sync "$dialog" sleep 0.5 getwindowgeometry --shell "$dialog")"
}

help_picture() { # name, what to take
    sleep 1
    import +dither -colors 32 "${@:2}" "PNG8:designer/help/$1.png"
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

open 0 "$forms/labels.oxf"
xdotool key alt+p sleep 0.5 key l
find_dialog フォーム情報
help_picture labels -window "$dialog" -crop 396x309+0+0 +repage
close

# The first form, as the help teaches it: a title, and fields for a name, an amount and a date.
open 0
xdotool key alt+p sleep 0.5 key o sleep 0.5 key p sleep 0.5  # upright
press 20 118
frame 5
xdotool type --delay 80 領収書
top=25
for mask in '&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&' '#,###,##0' 'YYYY年M月D日'; do
    press 20 342
    frame $top
    find_dialog 文字プロパティ
    press --window "$dialog" 150 125  # the box of the mask
    xdotool type --delay 40 "$mask"
    press --window "$dialog" $((WIDTH - 311)) $((HEIGHT - 24))  # OK
    top=$((top + 15))
done
press 20 86
help_picture first -window root -crop 540x345+0+0 +repage
kill -KILL $designer  # which would ask whether to save the form
