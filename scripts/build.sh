# Sourced by ./run and ./test: installs what is missing on a Debian machine and builds one preset.

cd -P . # the folder may have other names, through links; the build knows it by this one
# Java reads the names of folders by the locale, and stops at letters that this has not.
[ "$(locale charmap 2>/dev/null)" = UTF-8 ] || export LC_ALL=C.UTF-8

is_installed() {
    case "$1" in
    default-jdk-headless) [ -n "$(scripts/jdk.sh)" ] && return ;;
    cmake | ccache | mold) command -v "$1" >/dev/null && return ;;
    esac
    dpkg-query -W -f='${Status}' "$1" 2>/dev/null | grep -q 'ok installed'
}

# Prints the packages of scripts/packages.txt, and of those named, that are not installed, the alternatives of one in a
# line. What has come in another way (a JDK of another maker, say) counts as installed.
missing_packages() {
    local choice name
    for choice in $(cat scripts/packages.txt) "$@"; do
        for name in ${choice//|/ }; do
            is_installed "$name" && continue 2
        done
        echo "${choice//|/ }"
    done
}

# The first of the alternatives that this release has.
available() {
    local name
    for name in "$@"; do
        apt-cache show --no-all-versions "$name" >/dev/null 2>&1 && echo "$name" && return
    done
    echo "$1" # its absence is told by whoever installs it
}

# install_packages [PACKAGE...]
install_packages() {
    local missing sudo=
    missing=$(missing_packages "$@")
    [ -z "$missing" ] && return 0
    [ "$(id -u)" = 0 ] || sudo=sudo
    $sudo apt-get update -q >/dev/null
    missing=$(while read -r choice; do available $choice; done <<<"$missing")
    echo "Installing:" $missing
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends $missing >/dev/null
}

# Whether the build was set up in this folder, and with the JDK that is here now.
is_set_up() {
    local cache="build/$1/CMakeCache.txt"
    [ -f "build/$1/build.ninja" ] && grep -qx "HALL_JDK:INTERNAL=$(scripts/jdk.sh)" "$cache" &&
        grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$cache"
}

# build PRESET [TARGET...]
build() {
    local preset=$1
    shift
    is_set_up "$preset" || cmake --fresh --preset "$preset"
    cmake --build --preset "$preset" ${1:+--target "$@"}
}
