#!/usr/bin/env python3
"""join-sources.py FOLDER FILE...: files in FOLDER that include several of these files each, so that the compiler reads
headers and makes templates once for all of them. Prints their names.

Neighbours of a directory come together as long as none says a name that another one keeps in its unnamed namespace: each
file means what it means alone.
"""
import os
import re
import sys

MOST_LINES = 1500

HIDDEN = re.compile(r'//[^\n]*|/\*.*?\*/|R"(\w*)\(.*?\)\1"|"(?:\\.|[^"\\\n])*"|\'(?:\\.|[^\'\\\n])+\'', re.S)
UNNAMED = re.compile(r'\bnamespace\s*\{')
OWN_TYPE = re.compile(r'\b(?:struct|class|union|enum)\s+(?:class\s+)?(\w+)\s*(?:final\b|[:{;]|$)')
OWN_MACRO = re.compile(r'^\s*#\s*define\s+(\w+)', re.M)
OWN_STATIC = re.compile(r'^static\b[^;{}(=\[]*?(\w+)\s*[;{(=\[]', re.M)


def end_of_block(text, start):
    """The place behind the brace that closes the one before start."""
    depth = 1
    for brace in re.compile(r'[{}]').finditer(text, start):
        depth += 1 if brace.group() == '{' else -1
        if depth == 0:
            return brace.end()
    return len(text)


def without(text, brackets, instead):
    """The text without what stands in these brackets."""
    innermost = re.compile('[{0}][^{0}{1}]*[{1}]'.format(*brackets))
    while innermost.search(text):
        text = innermost.sub(instead, text)
    return text


def own_names(text):
    """What a file declares for itself alone."""
    names = set(OWN_MACRO.findall(text) + OWN_STATIC.findall(text))
    for opening in UNNAMED.finditer(text):
        block = text[opening.end():end_of_block(text, opening.end()) - 1]
        names.update(OWN_TYPE.findall(block))
        for body in re.findall(r'\benum\b[^;{}]*\{([^}]*)\}', block):
            names.update(re.findall(r'(\w+)\s*(?:=[^,]*)?(?:,|$)', body.strip()))
        outside = without(without(block, '{}', ';'), '<>', ' ')  # neither bodies nor arguments of templates
        names.update(re.findall(r'[\w&*]\s+[&*]*(\w+)\s*\(', outside))
        names.update(re.findall(r'[\w&*,]\s+[&*]*(\w+)\s*(?=[=;,\[])', without(outside, '()', ' ')))
    return names - {'bool', 'char', 'const', 'int', 'void'}


def main():
    folder, *files = sys.argv[1:]
    root = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
    groups = []
    for file in files:
        with open(file, encoding='utf-8') as source:
            text = source.read()
        lines = text.count('\n')
        text = HIDDEN.sub(' ', text)
        own, said = own_names(text), set(re.findall(r'\w+', text))
        place = os.path.relpath(file, root)
        for group in groups:
            if (group['directory'] == os.path.dirname(place) and group['lines'] + lines <= MOST_LINES
                    and not own & group['said'] and not said & group['own']):
                break
        else:
            group = {'directory': os.path.dirname(place), 'lines': 0, 'files': [], 'own': set(), 'said': set()}
            groups.append(group)
        group['lines'] += lines
        group['files'].append(place)
        group['own'] |= own
        group['said'] |= said
    for group in groups:
        name = os.path.join(folder, group['files'][0])
        text = ''.join(f'#include "{place}"\n' for place in group['files'])
        os.makedirs(os.path.dirname(name), exist_ok=True)
        if not os.path.exists(name) or open(name, encoding='utf-8').read() != text:
            with open(name, 'w', encoding='utf-8') as joined:
                joined.write(text)
        print(name)


main()
