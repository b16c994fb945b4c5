#!/usr/bin/env bash
# Refuses an include that points up: from a room of the engine to a later one of the rooms given, or
# from a folder to one above it. Tests may use all.
set -u
later="designer-engine runtime desktop controls designer"
found=0
refuse() {  # where, what may not be included there
    grep -rnE "#include \"($2)/" --include='*.cpp' --include='*.h' --exclude='*_test.cpp' \
        --exclude='test_*.h' "$1" && found=1
}
rooms=("$@")
for ((i = 0; i < ${#rooms[@]}; i++)); do
    above=("${rooms[@]:i+1}")
    above=("${above[@]/#/engine/}")
    list="${above[*]} $later"
    refuse "${rooms[i]}" "$(echo $list | tr ' ' '|')"
done
refuse ../platform "engine|${later// /|}"
# Outside the platform layer only its face is seen, the headers on top. The PDF writer also sees the
# folder that documents are made of.
for user in "${rooms[@]}" $(printf "../%s " $later); do
    inside="[a-z]+"
    [ "$user" = pdf ] && inside="(draw|emf|font|print)"
    [ -d "$user" ] && refuse "$user" "platform/$inside"
done
refuse ../platform/draw "platform/(font|emf|pdf|print)"
refuse ../platform/font "platform/(emf|pdf|print)"
refuse ../platform/pdf "platform/print"
exit $found
