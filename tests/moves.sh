#!/usr/bin/env bash
# Installs what BUILD made, moves it, and looks whether it runs there without the build.  moves.sh BUILD
set -euo pipefail
build=$1
place=$(mktemp -d)
trap 'rm -rf "$place"' EXIT
cmake --install "$build" --prefix "$place/first" >/dev/null
mv "$place/first" "$place/second"
cd "$place/second"

if ldd bin/* lib/* | grep -F -e "$build" -e "not found"; then
    echo "These are not found beside the program" >&2
    exit 1
fi
exec {hall}< <(exec bin/hall_server)
read -r -u "$hall" address
kill $!
[[ $address == http://* ]]

export XDG_DATA_HOME=$place/home
bin/cardhall --picture "$place/hall.png" --after 1
[ -s "$place/hall.png" ]
