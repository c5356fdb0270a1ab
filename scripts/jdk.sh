#!/usr/bin/env bash
# Prints the folder of the JDK that `javac` belongs to, or else of Debian's own. Nothing when neither has what native
# code is built with: some makers' packages are only a compiler.
for javac in "$(command -v javac)" /usr/lib/jvm/default-java/bin/javac; do
    home=$(readlink -f "$javac") && home=${home%/bin/javac}
    [ -f "$home/include/jni.h" ] && [ -f "$home/lib/server/libjvm.so" ] && echo "$home" && break
done
exit 0
