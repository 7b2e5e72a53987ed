#!/usr/bin/env bash
# Shows the client with the order desk as its server, or with another sample: ./run.sh [SAMPLE]
# Without a display, it uses the samples or the one with that name by itself, and writes pictures of them:
# ./run.sh [SAMPLE [FOLDER]]
set -euo pipefail
cd "$(dirname "$0")"
samples=$(basename -as .cpp sample/applications/*.cpp | grep -vx recorder) # recorder is a tool, not a sample
name=${1:-}
if [[ -n "$name" ]] && ! grep -qxF -- "$name" <<<"$samples"; then
    echo "There is no sample \"$name\". These are there:" $samples >&2
    exit 2
fi
if [[ -z "${DISPLAY:-}" && -n "$name" ]] && ! grep -qF "{\"$name\", " tools/visit.cpp; then
    echo "Without a display, \"$name\" needs a visit: the first lines of tools/visit.cpp say how to add it." >&2
    exit 2
fi

more=()
[[ "$name" == stock || -z "$name${DISPLAY:-}" ]] && more=(libsqliteodbc)
scripts/install-packages.sh "${more[@]}"
cmake --preset release >/dev/null
if [[ -z "${DISPLAY:-}" ]]; then
    cmake --build --preset release --target visit $name
    folder=${2:-pictures}
    mkdir -p "$folder"
    echo "No display: these pictures show a visit."
    exec build/release/src/visit "$folder" 96 $name
fi

name=${name:-order_desk}
cmake --build --preset release --target deskfront "$name"
exec {output}< <(exec stdbuf -o0 "build/release/src/$name")
server=$!
trap 'kill "$server" 2>/dev/null || true' EXIT
read -r -u "$output" port
cat <&"$output" & # the server would wait for ever once nobody reads what it prints
build/release/src/deskfront -host=127.0.0.1 "-port=${port##*=}"
