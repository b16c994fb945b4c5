#!/usr/bin/env bash
# Compiles the examples of the public headers: the indented lines of the comment that a header begins
# with. That of a C header begins with /*, of a C++ header with //.
set -uo pipefail
cd "$(dirname "$0")/../include" || exit
failed=0
for header in *.h; do
    example=$(awk '!/^(\/\/|\/\*| \*)/ { exit } sub(/^(\/\/| \*)     /, "")' "$header")
    [ "$example" ] || continue
    if [ "$(head -c 2 "$header")" = "/*" ]; then
        compile=(cc -x c)
        includes='"oxrapi101.h"'  # has the kinds of output that oxapi.h lacks
        function="void example(void)"
    else
        compile=(c++ -x c++ -std=c++20 -fPIC $(pkg-config --cflags Qt6Widgets))
        includes="<QDebug> <QWidget>"
        # A window, and the widgets of a form that was drawn in Qt Designer.
        function="template <class Ui> void example([[maybe_unused]] QWidget* window, Ui& ui)"
    fi
    {
        printf '#include %s\n' $includes "\"$header\""
        printf '%s {\n#line 1 "example of %s"\n%s\n}\n' "$function" "$header" "$example"
    } | "${compile[@]}" -Wall -Werror -fsyntax-only -I. - || failed=1
done
exit $failed
