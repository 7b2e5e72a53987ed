#!/usr/bin/env python3
"""join-sources.py FOLDER LINES FILE...: writes files into FOLDER that each include several of the given files, with LINES
lines at most, and prints their names. So the compiler reads headers and generates templates once for all of them.

Joining must not change the meaning of a file. So all headers come first, and a name that is private to one file but also
used in another is replaced by a longer one. Files for which that is impossible are not joined.

Files that are new or were changed are no longer joined from the next call on, so that only they must be compiled again.
After many changes, all files are joined again.
"""
import json
import os
import re
import sys

MOST_CHANGED = 20

TICK = re.compile(r"(?<=\d)'(?=\d)")
HIDDEN = re.compile(r'//[^\n]*|\busing (?:enum|namespace) [^;]*;|/\*.*?\*/|R"(\w*)\(.*?\)\1"|(?:\b(?:u8|[uUL]))?(?:"(?:\\.|[^"\\\n])*"|\'(?:\\.|[^\'\\\n])+\')', re.S)
INCLUDE = re.compile(r'^#include (?:<(\w+|assert\.h)>|"([^"]+\.h)")', re.M)
CONDITION = re.compile(r'^#\s*if', re.M)
OPENED_ENUM = re.compile(r'^using enum\b', re.M)  # makes names visible that are declared elsewhere
STRANGE = re.compile(r'/x11\b|odbc_api')  # these headers define common words as macros
UNNAMED = re.compile(r'\bnamespace\s*\{')
BASES = re.compile(r'(\b(?:struct|class)\s+\w+(?:\s+final)?)\s*:[^:;{][^;{]*\{')
OWN_TYPE = re.compile(r'\b(?:struct|class|union|enum)\s+(?:class\s+)?(\w+)\s*(?:final\b|[:{;]|$)')
OWN_MACRO = re.compile(r'^\s*#\s*define\s+(\w+)', re.M)
OWN_STATIC = re.compile(r'^static\b[^;{}(=\[]*?(\w+)\s*[;{(=\[]', re.M)
MEMBER = re.compile(r'(?:\.|->|::)\s*(?:template\s+)?(\w+)')
KEYWORDS = set('auto bool char class const constexpr delete double else enum false final float int long namespace new '
               'noexcept nullptr operator override return short signed sizeof static struct template this true typename union '
               'unsigned using void'.split())


def end_of_block(text, start):
    """The place after the brace that closes the one before start."""
    depth = 1
    for brace in re.compile(r'[{}]').finditer(text, start):
        depth += 1 if brace.group() == '{' else -1
        if depth == 0:
            return brace.end()
    return len(text)


def without(text, brackets, instead):
    """The text without the parts in these brackets."""
    innermost = re.compile('[{0}][^{0}{1}]*[{1}]'.format(*brackets))
    while innermost.search(text):
        text = innermost.sub(instead, text)
    return text


def own_names(text):
    """The names that are private to a file."""
    names = set(OWN_STATIC.findall(text))
    for opening in UNNAMED.finditer(text):
        block = BASES.sub(r'\1 {', text[opening.end():end_of_block(text, opening.end()) - 1])
        names.update(OWN_TYPE.findall(block))
        for body in re.findall(r'\benum\b[^;{}]*\{([^}]*)\}', block):
            names.update(re.findall(r'(\w+)\s*(?:=[^,]*)?(?:,|$)', body.strip()))
        # Leaves out the bodies of functions and the arguments of templates.
        outside = without(without(block, '{}', '@'), '<>', ' ')
        names.update(re.findall(r'[\w&*]\s+[&*]*(\w+)\s*\((?!\s*(?:\w+::)*[&*])', outside))
        outside = without(outside, '()', ' ')
        names.update(re.findall(r'[\w&*,]\s+[&*]*(\w+)\s*(?=[=;,\[@])', outside) + re.findall(r'@\s*(\w+)\s*(?=[=;,\[])', outside))
    return {name for name in names - KEYWORDS if not name[0].isdigit()}


class Source:
    def __init__(self, path, root):
        with open(path, encoding='utf-8') as source:
            text = source.read()
        self.path = path
        self.place = os.path.relpath(path, root)
        self.lines = text.count('\n')
        self.headers = []
        for standard, header in INCLUDE.findall(CONDITION.split(text)[0]):
            beside = os.path.join(os.path.dirname(path), header)
            if header and os.path.exists(beside):
                header = os.path.relpath(beside, root)
            self.headers.append(f'"{header}"' if header else f'<{standard}>')
        self.is_strange = bool(STRANGE.search(' '.join([self.place] + self.headers)))
        self.opens_enum = bool(OPENED_ENUM.search(text))
        text = HIDDEN.sub(' ', TICK.sub('', text))
        self.macros = set(OWN_MACRO.findall(text))
        self.own = own_names(text) - self.macros
        self.said = set(re.findall(r'\w+', text))
        self.members = set(MEMBER.findall(text))  # members of other files' types, which must keep their names

    def can_join(self, other):
        return (not self.opens_enum and not other.opens_enum and self.is_strange == other.is_strange
                and not self.macros & other.said and not other.macros & self.said
                and not self.own & other.said & self.members and not other.own & self.said & other.members)


def join(sources, most_lines):
    groups = []
    for source in sources:
        for group in groups:
            if sum(other.lines for other in group) + source.lines <= most_lines and all(map(source.can_join, group)):
                break
        else:
            group = []
            groups.append(group)
        group.append(source)
    return groups


def write(path, group):
    headers = dict.fromkeys(header for source in group for header in source.headers)
    # The folder's own headers come after those of the folders below it.
    own = os.path.dirname(group[0].place).removeprefix('src/')
    text = ''.join(f'#include {header}\n' for header in sorted(headers, key=lambda header: header.startswith(f'"{own}')))
    for source in group:
        names = sorted(source.own & set().union(*(other.said for other in group if other is not source)))
        suffix = re.sub(r'\W', '_', os.path.splitext(os.path.basename(source.place))[0])
        text += ''.join(f'#define {name} {name}_{suffix}\n' for name in names)
        text += f'#include "{source.place}"\n'
        text += ''.join(f'#undef {name}\n' for name in names)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    if not os.path.exists(path) or open(path, encoding='utf-8').read() != text:
        with open(path, 'w', encoding='utf-8') as joined:
            joined.write(text)


def main():
    folder, most_lines, *files = sys.argv[1:]
    root = os.path.dirname(os.path.dirname(os.path.abspath(__file__)))
    memory = os.path.join(folder, os.path.relpath(os.path.commonpath(files), root).replace('../', '')) + '.groups'
    begin = os.path.getmtime(memory) if os.path.exists(memory) else 0
    changed = {file for file in files if os.path.getmtime(file) > begin}
    anew = begin < os.path.getmtime(__file__) or len(changed) > MOST_CHANGED
    if anew:
        changed = set()
        groups = {os.path.join(folder, group[0].place.replace('../', '')): [source.path for source in group]
                  for group in join([Source(file, root) for file in files], int(most_lines))}
        os.makedirs(os.path.dirname(memory), exist_ok=True)
        with open(memory, 'w', encoding='utf-8') as list_of_groups:
            json.dump(groups, list_of_groups)
    else:
        with open(memory, encoding='utf-8') as list_of_groups:
            groups = json.load(list_of_groups)
    alone = set(files)
    for joined, all_members in groups.items():
        members = [file for file in all_members if file in alone and file not in changed]
        if members and (anew or members != all_members):
            write(joined, [Source(file, root) for file in members])
        if members:
            print(joined)
        alone -= set(members)
    for file in sorted(alone):
        print(file)


main()
