#!/usr/bin/env bash
# Installs the Debian packages of packages.txt that this machine lacks, with sudo when not root.
# Arguments are more packages, or lists beside this file: scripts/install-packages.sh test-packages.txt
set -euo pipefail
cd "$(dirname "$0")"
missing=()
for wanted in packages.txt "$@"; do
    [[ "$wanted" == *.txt ]] && wanted=$(grep -v '^#' "$wanted")
    for package in $wanted; do
        state=$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null || true)
        [[ "$state" == installed ]] || missing+=("$package")
    done
done
((${#missing[@]} == 0)) && exit 0

run=(env DEBIAN_FRONTEND=noninteractive LC_ALL=C)
((EUID == 0)) || run=(sudo "${run[@]}") # sudo passes no variables on
echo "Installing packages, which may take some minutes: ${missing[*]}"
# Another program may be installing packages. apt-get waits for it, but not for one that renews the lists.
until output=$("${run[@]}" apt-get update -qq 2>&1); do
    [[ "$output" == *"Could not get lock"* ]] && ((SECONDS < 600)) || { echo "$output" >&2; exit 1; }
    sleep 1
done
# The remarks of some packages look like errors, so they are shown only if the installation fails.
output=$("${run[@]}" apt-get install -o DPkg::Lock::Timeout=600 -y -qq --no-install-recommends "${missing[@]}" 2>&1) ||
    { echo "$output" >&2; exit 1; }
