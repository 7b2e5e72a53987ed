#!/usr/bin/env bash
# Builds the release and prints one line a figure: name, median of several runs, unit.
# ./bench.sh [NAME...] measures only the figures named.
set -euo pipefail
cd "$(dirname "$0")"
scripts/install-packages.sh
together=()
[[ -e build/release/CMakeCache.txt ]] || together=(-DTOGETHER=ON) # a first build takes half the time so
cmake --preset release "${together[@]}" >/dev/null
cmake --build --preset release --target benchmarks >&2
exec python3 scripts/bench.py build/release/src "$@"
