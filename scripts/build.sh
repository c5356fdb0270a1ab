# Sourced by ./run and ./test: installs what is missing on a Debian machine and builds one preset.

# Prints the packages of scripts/packages.txt that are not installed. A package that another one provides (a JDK of
# another version, say) counts as installed when its command is there.
missing_packages() {
    local name
    for name in $(cat scripts/packages.txt); do
        case "$name" in
        default-jdk-headless) command -v javac >/dev/null && continue ;;
        cmake | ccache | mold) command -v "$name" >/dev/null && continue ;;
        esac
        dpkg-query -W -f='${Status}' "$name" 2>/dev/null | grep -q 'ok installed' || echo "$name"
    done
}

install_packages() {
    local missing sudo=
    missing=$(missing_packages)
    [ -z "$missing" ] && return 0
    [ "$(id -u)" = 0 ] || sudo=sudo
    echo "Installing:" $missing
    $sudo apt-get update -q >/dev/null
    $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends $missing >/dev/null
}

# build PRESET [TARGET...]
build() {
    local preset=$1
    shift
    [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset"
    cmake --build --preset "$preset" ${1:+--target "$@"}
}
