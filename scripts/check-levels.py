"""Refuses includes that climb: a folder uses its own level and those below, as src/CMakeLists.txt lists them."""
import pathlib
import re
import sys

root = pathlib.Path(__file__).resolve().parent.parent / "src"
levels = {name: int(level) for name, level in
          re.findall(r"add_folder\((\w+) LEVEL (\d+)", (root / "CMakeLists.txt").read_text())}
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
sys.exit(1 if found else 0)
