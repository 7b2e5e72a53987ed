#!/usr/bin/env bash
# Installs missing packages, builds with the sanitizers, and runs the tests.
# Arguments are passed to ctest. Only the programs of the chosen tests are built: ./test.sh -R base
set -euo pipefail
cd "$(dirname "$0")"
scripts/install-packages.sh test-packages.txt
cmake --preset sanitize >/dev/null
programs=all
# The labels of a test are the programs that it needs.
(($# == 0)) || programs=$(ctest --test-dir build/sanitize --print-labels "$@" | sed -n 's/^  //p')
[[ -z "$programs" ]] || cmake --build --preset sanitize --target $programs
export UBSAN_OPTIONS=print_stacktrace=1
exec ctest --test-dir build/sanitize --output-on-failure --no-tests=error -j "$(nproc)" "$@"
