"""Refuses includes that climb: a folder uses its own level and those below, as src/CMakeLists.txt lists them.
The rooms of base/ have an order of their own."""
import pathlib
import re
import sys

root = pathlib.Path(__file__).resolve().parent.parent / "src"
levels = {name: int(level) for name, level in
          re.findall(r"add_folder\((\w+) LEVEL (\d+)", (root / "CMakeLists.txt").read_text())}
# A room uses itself and those to its left; the three in one place do not know each other.
rooms = {room: place for place, names in enumerate(["", "text", "records", "values packing xml", "process"])
         for room in names.split(" ")}
include = re.compile(r'^\s*#\s*include\s+"(\w+)/', re.M)
found = 0
for source in sorted(root.rglob("*")):
    if source.suffix not in (".h", ".cpp"):
        continue
    folder = source.relative_to(root).parts[0]
    for used in include.findall(source.read_text()):
        if used in levels and levels[used] > levels.get(folder, 99):
            print(f"{source.relative_to(root)} (level {levels[folder]}) includes {used}/ (level {levels[used]})")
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
