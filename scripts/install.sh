#!/usr/bin/env bash
# Builds a preset and puts it under /usr/local, for everybody, whatever the umask:
#   [PREFIX=/opt/ox] scripts/install.sh release -DBUILD_TESTING=OFF
# Takes sudo where the folder needs it. What root writes into the build belongs to the owner of the
# checkout, as far as root may give it away; a package for DESTDIR stays root's.
set -euo pipefail
leave_build() { chown -Rf --reference=. build/ || true; }
[ "$(id -u)" -ne 0 ] || [ "${DESTDIR:-}" ] || trap leave_build EXIT
cmake --preset "$@" >/dev/null
cmake --build build

umask 022
install=(cmake --install build ${PREFIX:+--prefix "$PREFIX"})
to=${DESTDIR:-}${PREFIX:-$(sed -n 's/^CMAKE_INSTALL_PREFIX:PATH=//p' build/CMakeCache.txt)}
# Under /usr, the list of libraries in /etc is renewed as well.
if mkdir -p "$to" 2>/dev/null && [ -w "$to" ] &&
    [[ ${DESTDIR:-} || $to != /usr* || -w /etc ]]; then
    "${install[@]}"
else
    sudo env ${DESTDIR:+"DESTDIR=$DESTDIR"} "${install[@]}"
    sudo chown "$(id -u):$(id -g)" build/install_manifest.txt build/*.pc
fi
