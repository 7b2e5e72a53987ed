#!/usr/bin/env python3
"""Writes the table "Where is which class" at the end of the README of each folder below src/.

The table is needed since files do not have the names of their classes: C_Fe_Maske is in windows/frame_form.h. Run this
after adding classes; `--check` only reports the tables that are out of date.
"""
import pathlib
import re
import sys

HEADING = "\n## Where is which class\n"
CLASS = re.compile(r"^(?:template <.*> )?(?:class|struct) ((?:C|I|T|S|CQuarn)_{0,2}\w+)(?: final)?(?: :.*)?$", re.M)
ALIAS = re.compile(r"^using (C_\w+) = ", re.M)


def classes(folder):
    found = {}
    for header in sorted(folder.rglob("*.h")):
        if "testing" in header.parts:
            continue
        text = re.sub(r">\s*\n(class|struct) ", r"> \1 ", header.read_text())  # joins the two lines of templates
        for name in CLASS.findall(text) + ALIAS.findall(text):
            if not name.startswith("S_"):  # small records are declared beside their class
                found[name] = header.relative_to(folder).as_posix()
    return found


def table(folder):
    rows = "".join(f"| `{name}` | `{header}` |\n" for name, header in sorted(classes(folder).items(), key=lambda row: row[0].lower()))
    return f"{HEADING}\n| Class | Header |\n|---|---|\n{rows}"


def main():
    root = pathlib.Path(__file__).resolve().parent.parent / "src"
    old = []
    for folder in sorted(path for path in root.iterdir() if path.is_dir() and path.name not in ("platform", "host", "resources")):
        readme = folder / "README.md"
        if not classes(folder):
            continue
        former = readme.read_text() if readme.exists() else f"# {folder.name}\n"
        text = former.split(HEADING)[0].rstrip("\n") + "\n" + table(folder)
        if text == former:
            continue
        old.append(folder.name)
        if "--check" not in sys.argv:
            readme.write_text(text)
    if old:
        print(("Old: " if "--check" in sys.argv else "Written: ") + ", ".join(old))
    return 1 if old and "--check" in sys.argv else 0


if __name__ == "__main__":
    sys.exit(main())
