#!/usr/bin/env python3
"""Checks the includes: a folder may only use folders of its own level and of lower ones. src/CMakeLists.txt has the
levels, and must list exactly the folders that are used. The rooms of base/ have an order of their own."""
import pathlib
import re
import sys

root = pathlib.Path(__file__).resolve().parent.parent / "src"
folders = re.findall(r"add_folder\((\w+) LEVEL (\d+)([^)]*)", (root / "CMakeLists.txt").read_text())
levels = {name: int(level) for name, level, _ in folders}
listed = {name: set(re.findall(r"\w+", (re.findall(r"(?<!TEST_)USES ([a-z_\s]+)", rest) or [""])[0]))
          for name, _, rest in folders}
used_by = {name: set() for name in levels}
# A room may use itself and those to its left. The three rooms in one place must not use each other.
rooms = {room: place for place, names in enumerate(["", "text", "records", "values packing xml", "process"])
         for room in names.split(" ")}
include = re.compile(r'^\s*#\s*include\s+"(\w+)/', re.M)
found = 0
for source in sorted(root.rglob("*")):
    if source.suffix not in (".h", ".cpp"):
        continue
    folder = source.relative_to(root).parts[0]
    for used in include.findall(source.read_text()):
        if used in levels and used != folder and "testing" not in source.parts:
            used_by.get(folder, set()).add(used)
        if used in levels and levels[used] > levels.get(folder, 99):
            print(f"{source.relative_to(root)} (level {levels[folder]}) includes {used}/ (level {levels[used]})")
            found += 1

for name, used in used_by.items():
    for other in sorted(used ^ listed[name]):
        print(f"{name} {'uses' if other in used else 'does not use'} {other}, unlike its list in src/CMakeLists.txt")
        found += 1

base_include = re.compile(r'^\s*#\s*include\s+"base/(?:(\w+)/)?\w+\.h"', re.M)
for source in sorted((root / "base").rglob("*")):
    if source.suffix not in (".h", ".cpp"):
        continue
    room = source.parent.relative_to(root / "base").as_posix().removeprefix(".")
    for used in base_include.findall(source.read_text()):
        if used != room and rooms[used] >= rooms[room]:
            print(f"{source.relative_to(root)} includes base/{used}/, which is no room below {room or 'the others'}")
            found += 1
sys.exit(1 if found else 0)
