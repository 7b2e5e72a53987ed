#!/usr/bin/env python3
"""Checks that names which are private to a file stand only once in its folder: CMake compiles several files of a folder as
one, and with each new file others come together."""
import collections
import pathlib
import re
import sys

root = pathlib.Path(__file__).resolve().parent.parent
# clang-format has the layout, so these begin at the left border.
NAMESPACE = re.compile(r"namespace ?([\w:]*) \{")
MACRO = re.compile(r"#define (\w+)")
ALIAS = re.compile(r"using (\w+) = (.*);")
TYPE = re.compile(r"(?:class|struct|union|enum(?: class)?) (\w+)(?: .*[^;])?$", re.M)
FUNCTION = re.compile(r"[\w:<>,*& ]+?[ *&](\w+)\(([^;{]*)\)[\w ]*\n\{")
VALUE = re.compile(r"(?!using|namespace)[\w:<>,*& ]+?[ *&](\w+)(?:\[.*\])*(?: =|\{|;)")


def private_names(text):
    text = re.sub(r" +//.*|^template <.*>\n", "", text.replace("} // namespace", "} namespace"), flags=re.M)
    spaces = []
    for line in re.finditer(r"^[^ \n/{]", text, re.M):
        def begins(pattern):
            return pattern.match(text, line.start())

        if opened := begins(NAMESPACE):
            spaces.append(opened[1])
        elif text.startswith("} namespace", line.start()):
            spaces.pop()
        elif macro := begins(MACRO):
            yield macro[1], None
        elif "" in spaces or text.startswith(("static ", "constexpr ", "const "), line.start()):
            space = "::".join([*filter(None, spaces), ""])
            if function := begins(FUNCTION): # the same name may have other parameters
                types = re.sub(r" = [^,]*|[ *&]\w+(?=,|$)|\s", "", function[2])
                yield f"{space}{function[1]}({types})", None
            elif alias := begins(ALIAS): # the same one may stand twice
                yield space + alias[1], alias[2]
            elif name := begins(TYPE) or begins(VALUE):
                yield space + name[1], None


places = collections.defaultdict(dict)
for source in sorted([*root.glob("src/*/**/*.cpp"), *root.glob("tests/*/**/*.cpp")]):
    path = source.relative_to(root)
    folder = "/".join(path.parts[:2]) + "/testing" * ("testing" in path.parts)
    if folder != "tests/fuzz": # each file is a program there
        for name, meaning in private_names(source.read_text()):
            places[folder, name].setdefault(meaning or path, path)
twice = {name: files for name, files in places.items() if len(files) > 1}
for (folder, name), files in twice.items():
    print(f"{name} stands twice in {folder}/: {', '.join(map(str, files.values()))}")
sys.exit(bool(twice))
