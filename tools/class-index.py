#!/usr/bin/env python3
"""Writes docs/classes.md, a table of the classes with their headers.

The table is needed since files do not have the names of their classes: C_Fe_Maske is in forms/windows/frame_form.h. Run
this after adding classes; `--check` only reports that the table is out of date.
"""
import pathlib
import re
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent
SOURCES = ROOT / "src"
INDEX = ROOT / "docs/classes.md"
HEAD = """# Where is which class

Each class with its header below `src/`, without those of `platform/`. `tools/class-index.py` writes this table.

| Class | Header |
|---|---|
"""
CLASS = re.compile(r"^(?:template <.*> )?(?:class|struct) ((?:C|I|T|S|CQuarn)_{0,2}\w+)(?: final)?(?: :.*)?$", re.M)
ALIAS = re.compile(r"^using (C_\w+) = ", re.M)


def classes():
    for header in SOURCES.rglob("*.h"):
        path = header.relative_to(SOURCES)
        if path.parts[0] == "platform" or "testing" in path.parts:
            continue
        text = re.sub(r">\s*\n(class|struct) ", r"> \1 ", header.read_text())  # joins the two lines of templates
        for name in CLASS.findall(text) + ALIAS.findall(text):
            if not name.startswith("S_"):  # small records are declared beside their class
                yield name, path.as_posix()


def main():
    rows = sorted(classes(), key=lambda row: (row[0].lower(), row))
    text = HEAD + "".join(f"| `{name}` | `{header}` |\n" for name, header in rows)
    if "--check" not in sys.argv:
        INDEX.write_text(text)
    elif text != INDEX.read_text():
        sys.exit("docs/classes.md is out of date: run tools/class-index.py")


main()
