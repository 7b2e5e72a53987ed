#!/usr/bin/env python3
"""Adds the kind of element that src/README.md has as its example, in a folder of its own: follow-readme.py FOLDER

Each step there names a file, and has its text, or a row for the table of a file that is there already."""
import pathlib
import re
import sys
import textwrap

source = pathlib.Path(__file__).resolve().parent.parent / "src"
example = re.search(r"^## Add a kind of element\n(.*?)^## ", (source / "README.md").read_text(), re.M | re.S)[1]
for step in re.split(r"^\d\. ", example, flags=re.M)[1:]:
    code = re.search(r"^ *```cpp\n(.*?)^ *```", step, re.M | re.S)
    if not code:
        continue
    file = re.search(r"`(?:\.\./)?([\w/]+\.(?:h|cpp))`", step)[1]
    text = textwrap.dedent(code[1])
    if (source / file).exists():
        row, text = text, (source / file).read_text()
        text = '#include "widgets/lamp.h"\n' + text.replace("    };\n", row + "    };\n", 1)
    path = pathlib.Path(sys.argv[1], file)
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(text)
