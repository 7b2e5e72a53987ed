#!/usr/bin/env bash
# Installs the Debian packages of packages.txt and test-packages.txt that this machine lacks, with sudo when not root.
set -euo pipefail
here=$(cd "$(dirname "$0")" && pwd)
missing=()
while read -r package; do
    [[ -z "$package" || "$package" == \#* ]] && continue
    state=$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null || true)
    [[ "$state" == installed ]] || missing+=("$package")
done < <(cat "$here/packages.txt" "$here/test-packages.txt")
((${#missing[@]} == 0)) && exit 0

run=()
((EUID == 0)) || run=(sudo)
echo "Installing: ${missing[*]}"
export DEBIAN_FRONTEND=noninteractive
"${run[@]}" apt-get update -qq
"${run[@]}" apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
