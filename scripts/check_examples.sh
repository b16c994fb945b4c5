#!/usr/bin/env bash
# Compiles the examples of the public headers: the indented lines of the comment that a header begins
# with. That of a C header begins with /*, of a C++ header with //.
set -uo pipefail
cd "$(dirname "$0")/../include" || exit
c='#include "oxrapi101.h"'  # has the kinds of output that oxapi.h lacks
cxx='#include <QDebug>
#include <QWidget>'
for header in *.h; do
    example=$(awk '!/^(\/\/|\/\*| \*)/ { exit } sub(/^(\/\/| \*)     /, "")' "$header")
    [ "$example" ] || continue
    include=$'\n'"#include \"$header\""$'\n'
    body=$' {\n'"#line 1 \"example of $header\""$'\n'"$example"$'\n}'
    if [ "$(head -c 2 "$header")" = "/*" ]; then
        c+="${include}void ${header%.h}(void)$body"
    else
        # With a window, and the widgets of a form that was drawn in Qt Designer.
        cxx+="${include}template <class Ui> void ${header%.h}(QWidget* window, Ui& ui)$body"
    fi
done
check="-Wall -Werror -fsyntax-only -I. -"
cc -x c $check <<<"$c" && c++ -x c++ -std=c++20 -fPIC $(pkg-config --cflags Qt6Widgets) $check <<<"$cxx"
