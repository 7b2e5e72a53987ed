#!/usr/bin/env bash
# Builds the release, and prints one line for each figure: name, median of several runs, unit.
# ./bench.sh [NAME...] only measures the figures with these names.
set -euo pipefail
cd "$(dirname "$0")"
scripts/install-packages.sh
cmake --preset release >/dev/null
cmake --build --preset release --target benchmarks >&2
exec python3 scripts/bench.py build/release/src "$@"
