# Sourced by ./run and ./test: installs what is missing on a Debian machine and builds one preset.

# Prints the packages of scripts/packages.txt, and of those named, that are not installed. What has come in another way
# (a JDK of another maker, say) counts as installed.
missing_packages() {
    local name
    for name in $(cat scripts/packages.txt) "$@"; do
        case "$name" in
        default-jdk-headless) [ -n "$(scripts/jdk.sh)" ] && continue ;;
        cmake | ccache | mold) command -v "$name" >/dev/null && continue ;;
        esac
        dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || echo "$name"
    done
}

# install_packages [PACKAGE...]
install_packages() {
    local missing sudo=
    missing=$(missing_packages "$@")
    [ -z "$missing" ] && return 0
    [ "$(id -u)" = 0 ] || sudo=sudo
    echo "Installing:" $missing
    $sudo apt-get update -q >/dev/null
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends $missing >/dev/null
}

# build PRESET [TARGET...]   A build is set up again when the JDK has come, gone or changed since.
build() {
    local preset=$1
    shift
    [ -f "build/$preset/build.ninja" ] && grep -qx "HALL_JDK:INTERNAL=$(scripts/jdk.sh)" "build/$preset/CMakeCache.txt" ||
        cmake --preset "$preset"
    cmake --build --preset "$preset" ${1:+--target "$@"}
}
