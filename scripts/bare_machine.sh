#!/usr/bin/env bash
# Runs commands on the last commit in a new, bare Debian, where a package that the set-up forgot
# shows:
#   [SUITE=bookworm] scripts/bare_machine.sh [command ...]
# By default in Debian 13, and the two commands of the README.
# Needs root; takes some ten minutes. Exits with 75 where no such system can be made.
set -euo pipefail
cd "$(dirname "$0")/.."
[ $# -gt 0 ] || set -- "make run" "make test"

suite=${SUITE:-trixie}
root=$(mktemp -d)
trap 'rm -rf --one-file-system "$root" "$root.sources"' EXIT
make_system() {
    [ "$(id -u)" -eq 0 ] && unshare --mount --pid --fork true || return
    command -v mmdebstrap || apt-get install -y -qq mmdebstrap || return
    # The packages come from where this machine has its own.
    sed "s/$(. /etc/os-release && echo "$VERSION_CODENAME")/$suite/g" \
        /etc/apt/sources.list.d/debian.sources >"$root.sources"
    mmdebstrap --quiet --variant=apt --include=make,ca-certificates \
        --aptopt='Acquire::Check-Valid-Until "false"' "$suite" "$root" \
        "$root.sources"
}
make_system >"$root.log" 2>&1 || {
    tail -n 5 "$root.log"
    rm "$root.log"
    exit 75
}
rm "$root.log"
cp /etc/resolv.conf /etc/hosts "$root/etc/"
git clone -q . "$root/root/project"

# The mounts end with their process, before the folder is removed.
cache=$(ccache -k cache_dir 2>/dev/null || true)
export root cache
unshare --mount --pid --fork bash -euo pipefail -c '
    mount -t proc proc "$root/proc"
    mount --rbind /dev "$root/dev"
    if [ -d "$cache" ]; then
        mkdir -p "$root/root/.cache/ccache"
        mount --bind "$cache" "$root/root/.cache/ccache"
    fi
    for command in "$@"; do
        echo "== $command"
        chroot "$root" env -i HOME=/root PATH=/usr/sbin:/usr/bin:/sbin:/bin \
            bash -c "cd /root/project && $command"
    done' bash "$@"
