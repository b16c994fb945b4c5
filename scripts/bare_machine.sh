#!/usr/bin/env bash
# Runs commands on the last commit in a new, bare Debian, where a package that the set-up forgot
# shows:
#   scripts/bare_machine.sh [command ...]       else the two of the README
# Needs root; takes some ten minutes. Exits with 75 where no such system can be made.
set -euo pipefail
cd "$(dirname "$0")/.."
[ $# -gt 0 ] || set -- "make run" "make test"

root=$(mktemp -d)
trap 'rm -rf --one-file-system "$root"' EXIT
make_system() {
    [ "$(id -u)" -eq 0 ] && unshare --mount --pid --fork true || return
    command -v mmdebstrap || apt-get install -y -qq mmdebstrap || return
    mmdebstrap --quiet --variant=apt --include=make,ca-certificates \
        --aptopt='Acquire::Check-Valid-Until "false"' bookworm "$root" \
        /etc/apt/sources.list.d/debian.sources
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
