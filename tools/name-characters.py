#!/usr/bin/env python3
"""Writes the named characters of HTML as the rows of a table, sorted by name.

    name-characters.py TARGET
"""
import html.entities
import sys

names = {name[:-1]: text for name, text in html.entities.html5.items() if name.endswith(";")}
with open(sys.argv[1], "w") as target:
    for name, text in sorted(names.items()):
        print(f'{{"{name}", {{{", ".join(str(ord(character)) for character in text)}}}}},', file=target)
