#!/usr/bin/env bash
# Fails at each source file that is not in the common format. `clang-format-19 -i FILE` mends it.
cd "$(dirname "$0")/../.." || exit 1
command -v clang-format-19 >/dev/null || { echo "skipped: there is no clang-format-19"; echo "0 passed, 0 failed, 1 skipped"; exit; }
wrong=$(find src include tests benchmarks -name '*.cpp' -o -name '*.h' | xargs -P4 -n40 clang-format-19 --dry-run 2>&1 |
        sed -nE 's/^([^: ]+):[0-9]+:[0-9]+: warning.*/\1 is not in the common format/p' | sort -u)
[ -z "$wrong" ] || { echo "$wrong"; echo "0 passed, $(wc -l <<<"$wrong") failed"; exit 1; }
echo "1 passed, 0 failed"
