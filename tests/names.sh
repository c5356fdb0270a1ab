#!/bin/sh
# names.sh PROGRAM LIBRARY...   Each function has a name of its own. Where a class of the program is called as one of a
# library, the library calls the program's, and no compiler says so.
program=$1
shift
names() { nm -C --defined-only "$@" | awk '$2 == "T" && !/ _(init|fini)$/ { print substr($0, 20) }' | sort -u; }
shared=$(mktemp)
trap 'rm -f "$shared"' EXIT
names -D "$@" > "$shared"
twice=$(names "$program" | comm -12 - "$shared")
[ -z "$twice" ] || { echo "There are two of these: $twice"; exit 1; }
