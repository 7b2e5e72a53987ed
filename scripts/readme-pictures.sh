#!/usr/bin/env bash
# The pictures of the READMEs are those that the build's own visit writes. A test calls this with the program "visit", and
# fails when they show another look than the client has today. "renew" behind it puts today's pictures in their place.
set -euo pipefail
visit=$(realpath "$1")
cd "$(dirname "$0")/.."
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
    # Other versions of the font libraries draw some dots otherwise.
    differing=$(compare -metric AE -fuzz 20% "$today" "$shown" null: 2>&1) || true
    if ! [[ "${differing%%.*}" =~ ^[0-9]+$ ]] || ((${differing%%.*} > 15000)); then
        echo "$shown is not what the client shows today ($differing): scripts/readme-pictures.sh VISIT renew" >&2
        aged=1
    fi
done
exit "$aged"
