#!/usr/bin/env bash
# Downloads the source of the editing component with apt into the given folder, from the package servers of this
# machine. It needs no root rights: apt keeps the lists of source packages in that folder.
set -euo pipefail
target=$1
[[ -d "$target/scintilla" ]] && exit 0
mkdir -p "$target/apt/lists/partial" "$target/apt/parts"
system=$(apt-config shell folder Dir::Etc::SourceParts/f list Dir::Etc::SourceList/f)
eval "$system"
for source in "$list" "$folder"/*.list "$folder"/*.sources; do
    [[ -f "$source" ]] || continue
    case "$source" in # the old format has one line for each server, the new one a paragraph
    *.list) sed -nE 's/^[[:space:]]*deb[[:space:]]/deb-src /p' "$source" ;;
    *.sources) sed -E 's/^Types:.*/Types: deb-src/I' "$source" ;;
    esac >"$target/apt/parts/$(basename "$source")"
done
options=(-qq -o "Dir::Etc::SourceList=/dev/null" -o "Dir::Etc::SourceParts=$target/apt/parts"
    -o "Dir::State::Lists=$target/apt/lists" -o "Dir::Cache::pkgcache=" -o "Dir::Cache::srcpkgcache="
    -o "APT::Sandbox::User=root" -o "Acquire::http::Timeout=20" -o "Acquire::Retries=3" -o "Acquire::Languages=none")
cd "$target"
apt-get "${options[@]}" update || true # some package servers have no sources
apt-get "${options[@]}" --download-only source scite
mkdir -p unpacked
tar -xf scite_*.orig.tar.* -C unpacked
component=$(find unpacked -type d -name scintilla | head -1)
lexers=$(find unpacked -type d -name lexilla | head -1)
[[ -n "$component" && -n "$lexers" ]]
mv "$lexers" lexilla
mv "$component" scintilla
rm -rf unpacked apt
