#!/usr/bin/env python3
"""Compares the settings that the sources read and write in the registry with the table in src/base/README.md.

The names of settings must be literals or constants. A function or record that only passes a name on calls it `setting`."""
import pathlib
import re
import sys

root = pathlib.Path(__file__).resolve().parent.parent / "src"
readme = root / "base" / "README.md"
# The index of the argument with the name of the setting.
ACCESS = {"RegReadStringValue": 1, "RegReadDwordValue": 1, "RegWriteStringValue": 0, "RegWriteDwordValue": 0,
          "RegEnumProductValueNames": 0, "RegistryText": 2, "RegistryNumber": 2, "GetDeploymentSetting": 0,
          "AskForFile": 1}
LITERAL = re.compile(r'"((?:[^"\\]|\\.)*)"')
CONSTANT = re.compile(r'\b(k\w+)\[\] =\s*(u?"(?:[^"\\]|\\.)*")')
HANDED_ON = re.compile(r"\bsetting\b")


def arguments(text, start):
    """The arguments of the call or list whose bracket opens right before `start`."""
    found, depth, quoted = [""], 0, False
    for place in range(start, len(text)):
        letter = text[place]
        quoted ^= letter == '"'
        if not quoted:
            if letter in ")}" and depth == 0:
                break
            depth += (letter in "({") - (letter in ")}")
            if letter == "," and depth == 0:
                found.append("")
                continue
        found[-1] += letter
    return found


def uses(text, name, position):
    for call in re.finditer(rf"\b{name}(?: k\w+)?[({{]", text):
        given = arguments(text, call.end())
        if position < len(given) and given[0] != "HKEY_CLASSES_ROOT":  # that root has no settings
            yield call.start(), given[position]


sources = {path.relative_to(root).as_posix(): path.read_text() for path in sorted(root.rglob("*"))
           if path.suffix in (".h", ".cpp")}
shared = dict(CONSTANT.findall("".join(text for path, text in sources.items() if path.endswith(".h"))))
faults, used = [], {}
for path, text in sources.items():
    if path.startswith(("platform/system/registry", "base/process/registry_access", "base/process/deployment")):
        continue
    constants = shared | dict(CONSTANT.findall(text))
    calls = [use for name, position in ACCESS.items() for use in uses(text, name, position)]
    if any(HANDED_ON.search(expression) for _, expression in calls):
        for name, parameters in re.findall(r"(\w+)\s*[({]([^(){}]*\w\*? setting\b)", text):
            calls += uses(text, name, len(re.findall("[,;]", parameters)))
    for place, expression in calls:
        names = LITERAL.findall(expression + "".join(constants.get(name, "") for name in re.findall(r"\bk\w+", expression)))
        for name in names:
            used.setdefault(name.replace("\\\\", "\\"), path)
        if not names and not HANDED_ON.search(expression):
            line = text.count("\n", 0, place) + 1
            faults.append(f"{path}:{line} does not say which setting it means:{expression}")

listed = set(re.findall(r"^\| `([^`]+)` \|", readme.read_text().split("\n## Settings")[1].split("\n## ")[0], re.M))
faults += [f"{used[name]} uses the setting {name}, which src/base/README.md does not list" for name in sorted(used.keys() - listed)]
faults += [f"src/base/README.md lists the setting {name}, which nobody uses" for name in sorted(listed - used.keys())]
for fault in faults:
    print(fault)
sys.exit(1 if faults else 0)
