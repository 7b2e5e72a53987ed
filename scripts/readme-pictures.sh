#!/usr/bin/env bash
# Checks that the pictures in the READMEs show the client as it looks today. The first argument is the program "visit",
# which draws the current pictures. With "renew" as the second argument, they replace the old ones.
set -euo pipefail
visit=$(realpath "$1")
cd "$(dirname "$0")/.."
if ! command -v compare >/dev/null; then
    echo "The package imagemagick is missing."
    exit 77 # which skips the test
fi
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
pictures=(order_desk order-2-two-lines.png docs/order-desk.png kinds kinds-1-all.png sample/kinds.png)
aged=0
for ((i = 0; i < ${#pictures[@]}; i += 3)); do
    "$visit" "$folder" 96 "${pictures[i]}" >/dev/null
    today=$folder/${pictures[i + 1]}
    shown=${pictures[i + 2]}
    if [[ "${2:-}" == renew ]]; then
        cp "$today" "$shown"
        continue
    fi
    # A few pixels may differ because of other versions of the font libraries.
    differing=$(compare -metric AE -fuzz 20% "$today" "$shown" null: 2>&1) || true
    if ! [[ "${differing%%.*}" =~ ^[0-9]+$ ]] || ((${differing%%.*} > 15000)); then
        echo "$shown is not what the client shows today ($differing): scripts/readme-pictures.sh VISIT renew" >&2
        aged=1
    fi
done
exit "$aged"
