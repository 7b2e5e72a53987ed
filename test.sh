#!/usr/bin/env bash
# Installs what is missing, builds with the sanitizers and passes the tests.
# Arguments go to ctest, and only what the chosen tests need is built: ./test.sh -R base
set -euo pipefail
cd "$(dirname "$0")"
scripts/install-packages.sh test-packages.txt
cmake --preset sanitize >/dev/null
programs=all
(($# == 0)) || programs=$(ctest --test-dir build/sanitize --print-labels "$@" | sed -n 's/^  //p') # labels say what a test needs
[[ -z "$programs" ]] || cmake --build --preset sanitize --target $programs
export UBSAN_OPTIONS=print_stacktrace=1
status=0
ctest --test-dir build/sanitize --output-on-failure --no-tests=error -j "$(nproc)" "$@" || status=$?
grep -m1 "^Web pages are shown without" build/sanitize/Testing/Temporary/LastTest.log || true
exit "$status"
