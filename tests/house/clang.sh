#!/usr/bin/env bash
# The fuzz targets are built by hand, with clang. This sees that they still could be: clang reads all their sources, and
# makes no code.
cd "$(dirname "$0")/../.." || exit 1
command -v clang++-19 >/dev/null || { echo "skipped: there is no clang++-19"; echo "0 passed, 0 failed, 1 skipped"; exit; }
flags=(-std=gnu++20 -Isrc -Iinclude -w -fbracket-depth=1024 -DKERNEL_SET=baseline -msse4.1 -mpopcnt)
work=$(mktemp -d); trap 'rm -rf "$work"' EXIT
printf '#include <%s>\n' algorithm array bit cmath functional map memory optional span string string_view unordered_map utility vector \
  >"$work/common.h"
clang++-19 "${flags[@]}" -x c++-header "$work/common.h" -o "$work/common.pch" || exit 1
wrong=$(find src tests/fuzz -name '*.cpp' | grep -vE '^src/(platform/(qt|web|clr/mono)|kernels/wide)/' |
        xargs -P4 -n1 clang++-19 "${flags[@]}" -include-pch "$work/common.pch" -fsyntax-only 2>&1 | grep 'error:')
[ -z "$wrong" ] || { echo "$wrong"; echo "0 passed, $(wc -l <<<"$wrong") failed"; exit 1; }
echo "1 passed, 0 failed"
