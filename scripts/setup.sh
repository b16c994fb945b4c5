#!/usr/bin/env bash
# Installs what building, running and testing need on Debian 12 and 13, or with the argument "engine"
# what the libraries for C programs need. Does nothing where all is there. Never removes a package.
set -euo pipefail
packages=(
    g++ make cmake ninja-build ccache pkg-config
    libcairo2-dev libfreetype-dev libfontconfig-dev libharfbuzz-dev libicu-dev libcups2-dev
    zlib1g-dev libdeflate-dev libxxhash-dev libpng-dev libjpeg62-turbo-dev libtiff-dev
    fonts-ipafont fonts-ipamj-mincho fonts-liberation
)
[ "${1:-}" = engine ] || packages+=(
    git default-jdk-headless libgtest-dev libgmock-dev libbenchmark-dev fonts-dejavu-core
    qpdf poppler-utils zbar-tools zxing-cpp-tools zint
    libtiff-tools pngcheck libjpeg-turbo-progs imagemagick python3
    qt6-base-dev qt6-base-private-dev qt6-svg-dev qt6-declarative-dev qt6-tools-dev
    qt6-translations-l10n
    qml6-module-qtqml qml6-module-qtqml-models qml6-module-qtqml-workerscript
    qml6-module-qtquick qml6-module-qtquick-window
    qml-qt6 python3-pyqt6 python3-pyqt6.qtqml
    xvfb xauth xdotool weston qt6-wayland
    cups cups-client cups-filters ghostscript libhpdf-dev libgxps-utils unzip
    libssl-dev unixodbc libsqliteodbc mdbtools-dev libsqlite3-dev
    libreoffice-calc-nogui python3-uno python3-openpyxl python3-xlsxwriter
)
installed=" $(dpkg-query -W -f='${Package}:${db:Status-Status} ' "${packages[@]}" libreoffice-calc \
    2>/dev/null || true)"
# Calc with its windows does as well, and excludes the other.
installed=${installed/ libreoffice-calc:installed / libreoffice-calc-nogui:installed }
missing=()
for package in "${packages[@]}"; do
    [[ $installed == *" $package:installed "* ]] || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0
sudo=
[ "$(id -u)" -eq 0 ] || sudo=sudo
echo "Installing: ${missing[*]}"
$sudo env DEBIAN_FRONTEND=noninteractive apt-get update -qq
install=(install --no-install-recommends "${missing[@]}")
$sudo env DEBIAN_FRONTEND=noninteractive apt-get "${install[@]}" -y -qq --no-remove \
    -o Dpkg::Options::=--force-confold >/dev/null || {
    # When it is quiet, it does not tell which packages are in the way.
    LC_ALL=C apt-get "${install[@]}" -s 2>/dev/null |
        sed -n 's/^Remv /In the way: /p; /unmet dependencies:/,$p' >&2
    exit 1
}
