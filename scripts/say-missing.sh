#!/usr/bin/env bash
# Says why tests were skipped: ctest runs it behind them, in the build folder.
set -euo pipefail
awk '/: Skipped$/ { getline; ++tests[$0] }
    /^Web pages are shown without/ { pages = $0 }
    END { for (reason in tests) print tests[reason], "skipped:", reason; if (pages) print pages }' \
    Testing/Temporary/LastTest.log.tmp
