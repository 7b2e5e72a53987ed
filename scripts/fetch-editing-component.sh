#!/usr/bin/env bash
# Fetches the source of the editing component with apt into the folder given, once. Needs no root: the list of source
# packages stands beside it, not in the system.
set -euo pipefail
target=$1
[[ -d "$target/scintilla" ]] && exit 0
mkdir -p "$target/apt/lists/partial" "$target/apt/parts"
cat >"$target/apt/sources.list" <<END
deb-src [signed-by=/usr/share/keyrings/debian-archive-keyring.gpg] http://deb.debian.org/debian bookworm main
END
options=(-qq -o "Dir::Etc::SourceList=$target/apt/sources.list" -o "Dir::Etc::SourceParts=$target/apt/parts"
    -o "Dir::State::Lists=$target/apt/lists" -o "Dir::Cache::pkgcache=" -o "Dir::Cache::srcpkgcache="
    -o "APT::Sandbox::User=root" -o "Acquire::http::Timeout=20" -o "Acquire::Retries=1")
cd "$target"
apt-get "${options[@]}" update
apt-get "${options[@]}" --download-only source scite
mkdir -p unpacked
tar -xf scite_*.orig.tar.* -C unpacked
component=$(find unpacked -type d -name scintilla | head -1)
lexers=$(find unpacked -type d -name lexilla | head -1)
[[ -n "$component" && -n "$lexers" ]]
mv "$lexers" lexilla
mv "$component" scintilla
rm -rf unpacked apt
