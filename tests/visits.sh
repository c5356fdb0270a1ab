#!/usr/bin/env bash
# Visits the hall without a display, each time with something in the way, and looks what is left.  visits.sh CARDHALL
set -euo pipefail
program=$1
place=$(mktemp -d)
trap 'rm -rf "$place"' EXIT
export TMPDIR=$place/tmp XDG_DATA_HOME=$place/player
mkdir "$TMPDIR" "$XDG_DATA_HOME" "$place/a blank"
touch "$place/file"

# It ends in order, with 1, and leaves neither a folder of its own nor a word in the player's.
ends() {
    local code=0
    "$@" || code=$?
    [ "$code" = 1 ] && [ -z "$(ls -A "$TMPDIR" "$XDG_DATA_HOME" 2>/dev/null | grep cardhall)" ] && return
    echo "$* ended with $code and left:" >&2
    ls -AR "$TMPDIR" "$XDG_DATA_HOME" >&2
    exit 1
}

# The terminal closes after the first picture.
hang_up() {
    local walk picture
    exec {pictures}< <(exec "$program" --walk "$place/pictures")
    walk=$!
    read -r -u "$pictures" picture
    kill -HUP "$walk"
    wait "$walk"
}

ends "$program" --walk "$place/file"
TMPDIR="$place/a blank" ends "$program" --walk "$place/pictures"
TMPDIR="$place/nowhere" ends "$program" --walk "$place/pictures"
ends hang_up
