#!/usr/bin/env bash
# Shows the client with a small order desk as its server, or with another of the samples: boiler, branches, office,
# letter, planner, showroom, stock, workplace, workshop. Without a display somebody visits them unseen, and pictures are
# written to ./pictures or the folder given.
set -euo pipefail
cd "$(dirname "$0")"
scripts/install-packages.sh
cmake --preset release >/dev/null
samples=(order_desk boiler branches office letter planner showroom stock workplace workshop)
cmake --build --preset release --target deskfront "${samples[@]}" visit

if [[ -z "${DISPLAY:-}" ]]; then
    folder=${1:-pictures}
    mkdir -p "$folder"
    echo "No display: these pictures show a visit."
    exec build/release/src/visit "$folder"
fi

exec {ports}< <(exec "build/release/src/${1:-order_desk}")
server=$!
trap 'kill "$server" 2>/dev/null || true' EXIT
read -r -u "$ports" port
build/release/src/deskfront -host=127.0.0.1 "-port=$port"
