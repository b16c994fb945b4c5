#!/usr/bin/env bash
# Refuses an include that points up: to a room above its own in the table of docs/architecture.md.
# Tests may use all.
set -u
cd "$(dirname "$0")/.."
found=0
refuse() {  # where, what may not be included there
    grep -rnE "#include \"($2)/" --include='*.cpp' --include='*.h' --exclude='*_test.cpp' \
        --exclude='test_*.h' "$1" && found=1
}
above=
while read -r line; do
    rooms=$(grep -o '`[^`]*`' <<<"$line" | tr -d '`' | sed 's,/$,,')
    [[ $rooms = platform* ]] && break
    # Outside the platform layer only its face is seen, the headers on top. The PDF writer also sees
    # the folder that documents are made of.
    inside="[a-z]+"
    [ "$rooms" = engine/pdf ] && inside="(draw|emf|font|print)"
    for room in $rooms; do refuse "$room" "${above}platform/$inside"; done
    above+=$(printf '%s|' $rooms)
done < <(sed -nE 's/^\| (`[^|]*`) \|.*/\1/p' docs/architecture.md)
refuse platform "${above%|}"
refuse platform/draw "platform/(font|emf|pdf|print)"
refuse platform/font "platform/(emf|pdf|print)"
refuse platform/pdf "platform/print"
exit $found
