#!/usr/bin/env bash
# Installs what is missing, builds with the sanitizers and passes the tests.
# Arguments go to ctest: ./test.sh -R base
set -euo pipefail
cd "$(dirname "$0")"
scripts/install-packages.sh test-packages.txt
cmake --preset sanitize >/dev/null
cmake --build --preset sanitize
export UBSAN_OPTIONS=print_stacktrace=1
ctest --test-dir build/sanitize --output-on-failure -j "$(nproc)" "$@"
