#!/usr/bin/env python3
"""Opens and saves a folder of documents with the editing engine, and compares the results with LibreOffice.

    compare-letters.py FOLDER [--engine build/release/src/draw-document] [--by libreoffice|abiword|pandoc] [--work FOLDER]
                       [--only NAME] [--looks] [--pages] [--anew]

Documents in other formats are first converted to RTF by the program given with --by. Prints a line for each document: the
differences between the original and the saved file, or "same". With --looks, it also counts letters and paragraphs whose
format differs; LibreOffice itself shows fields without a result in another format. With --pages, it compares the pages as
LibreOffice prints them. With --anew, web pages are written as if every part of them had been changed. Files in the work
folder are used again by the next run. Needs libreoffice-writer, and poppler-utils for the pages.
"""
import argparse
import collections
import concurrent.futures
import difflib
import hashlib
import pathlib
import re
import subprocess
import sys
import xml.etree.ElementTree as ET

KINDS = {".odt", ".ott", ".fodt", ".doc", ".docx", ".dot", ".dotx", ".rtf", ".html", ".htm", ".abw"}
BATCH = 12
T = "{urn:oasis:names:tc:opendocument:xmlns:text:1.0}"
TABLE = "{urn:oasis:names:tc:opendocument:xmlns:table:1.0}"
DRAW = "{urn:oasis:names:tc:opendocument:xmlns:drawing:1.0}"
META = "{urn:oasis:names:tc:opendocument:xmlns:meta:1.0}"
OFFICE = "{urn:oasis:names:tc:opendocument:xmlns:office:1.0}"
FIELDS = {T + name for name in (
    "page-number", "page-count", "date", "time", "bookmark-ref", "reference-ref", "sequence", "placeholder",
    "text-input", "database-display", "variable-get", "variable-set", "user-field-get", "note", "a", "chapter",
    "title", "author-name", "file-name", "hidden-text", "conditional-text", "ruby", "bibliography-mark",
    "expression", "table-of-content")}
SHAPES = {DRAW + name for name in ("custom-shape", "line", "rect", "ellipse", "polygon", "polyline", "path", "text-box")}


def run(command, seconds):
    try:
        return subprocess.run(command, capture_output=True, timeout=seconds).returncode
    except subprocess.TimeoutExpired:
        return -9


def convert(files, kind, target, profile):
    """Converts many files at once with LibreOffice. Files that make it fail are converted again one by one."""
    target.mkdir(parents=True, exist_ok=True)
    command = ["soffice", f"-env:UserInstallation=file://{profile}", "--headless", "--convert-to", kind,
               "--outdir", str(target)]
    if files[0].suffix != ".rtf" and kind == "fodt":  # without this filter, web pages are not opened as text documents
        command.append("--infilter=HTML (StarWriter)")
    missing = [file for file in files if not (target / (file.stem + "." + kind)).exists()]
    if missing:
        run(command + [str(file) for file in missing], 60 + 20 * len(missing))
    for file in missing if len(missing) > 1 else []:
        if not (target / (file.stem + "." + kind)).exists():
            run(command + [str(file)], 90)


class Contents:
    """The parts of a document that a reader would miss."""

    def __init__(self, path):
        root = ET.parse(path).getroot()
        body = root.find(OFFICE + "body")
        page = root.find(f".//{META}document-statistic")
        self.pages = int(page.get(META + "page-count", 0)) if page is not None else 0
        self.paragraphs, self.items, self.numbers = [], 0, {}
        self.read(body, 0)
        seen = set()  # the master pages often have the same header
        for master in root.iter("{urn:oasis:names:tc:opendocument:xmlns:style:1.0}master-page"):
            for header in master:
                text = "".join(header.itertext())
                if text not in seen:
                    self.read(header, 0)
                seen.add(text)

    def count(self, what, number=1):
        self.numbers[what] = self.numbers.get(what, 0) + number

    def read(self, element, depth):
        if element.tag in (T + "p", T + "h"):
            text = re.sub(r"\s+", " ", "".join(self.text(element))).strip()
            if text:
                self.paragraphs.append(text)
                self.count("list items", 1 if depth else 0)
        elif element.tag == TABLE + "table":
            self.count("tables")
        elif element.tag == TABLE + "table-row":
            self.count("rows")
        if element.tag in FIELDS:
            self.count("fields")
        elif element.tag == DRAW + "image":
            self.count("pictures")
        elif element.tag in SHAPES:
            self.count("shapes")
        for child in element:
            self.read(child, depth + (element.tag == T + "list"))

    def text(self, element):
        """The text of a paragraph, without notes and text boxes in it."""
        yield element.text or ""
        for child in element:
            if child.tag in (T + "tab", T + "s", T + "line-break"):
                yield " "
            elif child.tag in (T + "page-number", T + "page-count", T + "date", T + "time", T + "file-name"):
                yield "#"  # the current value of the field does not matter
            elif child.tag not in (T + "note", DRAW + "frame", DRAW + "custom-shape", OFFICE + "annotation",
                                   T + "soft-page-break") and child.tag not in SHAPES:
                yield from self.text(child)
            yield child.tail or ""


STYLE = "{urn:oasis:names:tc:opendocument:xmlns:style:1.0}"
FO = "{urn:oasis:names:tc:opendocument:xmlns:xsl-fo-compatible:1.0}"
OF_LETTERS = {FO + "font-size": "12pt", FO + "font-weight": "normal", FO + "font-style": "normal", FO + "color": "#000000",
              FO + "font-variant": "normal", FO + "background-color": "transparent", STYLE + "font-name": "",
              STYLE + "text-underline-style": "none", STYLE + "text-line-through-style": "none"}
OF_PARAGRAPHS = {FO + "text-align": "start", FO + "margin-left": "0in", FO + "text-indent": "0in",
                 FO + "margin-top": "0in", FO + "margin-bottom": "0in", FO + "line-height": "100%"}


class Looks:
    """The number of letters and paragraphs for each property and value."""

    def __init__(self, path):
        root = ET.parse(path).getroot()
        self.counts = collections.Counter()
        self.styles = {}
        for style in root.iter(STYLE + "style"):
            own = {key: value for part in style for key, value in part.attrib.items()}
            self.styles[style.get(STYLE + "family"), style.get(STYLE + "name")] = (
                style.get(STYLE + "parent-style-name"), own)
        self.read(root.find(OFFICE + "body"), None)

    def resolve(self, family, name):
        parent, own = self.styles.get((family, name), (None, {}))
        return {**(self.resolve(family, parent) if parent else {}), **own}

    def count(self, text, look):
        for key, usual in OF_LETTERS.items() if look is not None else ():
            self.counts[key, look.get(key, usual)] += len((text or "").strip())

    def read(self, element, look):
        if element.tag == OFFICE + "binary-data":
            return
        if element.tag in (T + "p", T + "h"):
            look = self.resolve("paragraph", element.get(T + "style-name"))
            if "".join(element.itertext()).strip():
                for key, usual in OF_PARAGRAPHS.items():
                    self.counts[key, look.get(key, usual)] += 1
        elif element.tag == T + "span":
            look = {**(look or {}), **self.resolve("text", element.get(T + "style-name"))}
        self.count(element.text, look)
        for child in element:
            self.read(child, look)
            self.count(child.tail, look)

    def differences(self, after):
        changed = {key for key in self.counts | after.counts if abs(self.counts[key] - after.counts[key]) > 3}
        return [f"{name.split('}')[1]} {value}: {self.counts[name, value]} -> {after.counts[name, value]}"
                for name, value in sorted(changed)]


def pages_of(pdf):
    """The pages of a file as grey pictures, each with its size and dots."""
    data = subprocess.run(["pdftoppm", "-gray", "-r", "72", str(pdf)], capture_output=True).stdout
    pages = []
    while data:
        head = re.match(rb"P5\s+(\d+)\s+(\d+)\s+\d+\s", data)
        size = int(head[1]) * int(head[2])
        pages.append((head[0], data[head.end():head.end() + size]))
        data = data[head.end() + size:]
    return pages


def compare_pages(before, after):
    """Pages are the same if hardly a dot is much lighter or darker."""
    if len(before) != len(after):
        return [f"printed pages {len(before)} -> {len(after)}"]
    faults = []
    for number, ((head, dots), (other_head, others)) in enumerate(zip(before, after), 1):
        different = 0 if dots == others else sum(abs(a - b) > 90 for a, b in zip(dots, others))
        if head != other_head or different > 20:
            faults.append(f"page {number} looks different ({different} dots)")
    return faults


def compare(before, after):
    faults = []
    lost, new = [], []
    matcher = difflib.SequenceMatcher(None, before.paragraphs, after.paragraphs, autojunk=False)
    for kind, a, b, c, d in matcher.get_opcodes():
        if kind != "equal" and " ".join(before.paragraphs[a:b]) != " ".join(after.paragraphs[c:d]):
            lost += before.paragraphs[a:b]
            new += after.paragraphs[c:d]
    if lost or new:
        faults.append(f"{len(lost)} texts became {len(new)}: {(lost or [''])[0][:60]!r} -> {(new or [''])[0][:60]!r}")
    for what in sorted(before.numbers.keys() | after.numbers.keys()):
        a, b = before.numbers.get(what, 0), after.numbers.get(what, 0)
        if a != b:
            faults.append(f"{what} {a} -> {b}")
    if abs(before.pages - after.pages) > before.pages // 20:
        faults.append(f"pages {before.pages} -> {after.pages}")
    return faults


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("folder", type=pathlib.Path)
    parser.add_argument("--engine", default="build/release/src/draw-document")
    parser.add_argument("--by", choices=["libreoffice", "abiword", "pandoc"], default="libreoffice")
    parser.add_argument("--work", type=pathlib.Path, default=pathlib.Path("/tmp/compare-letters"))
    parser.add_argument("--jobs", type=int, default=3)
    parser.add_argument("--only", default="", help="names that begin so")
    parser.add_argument("--looks", action="store_true")
    parser.add_argument("--pages", action="store_true")
    parser.add_argument("--anew", action="store_true")
    options = parser.parse_args()
    work = (options.work / options.by).resolve()
    for name in ("source", "saved"):
        (work / name).mkdir(parents=True, exist_ok=True)

    # The copies get unique names, as many files are called "test".
    names, others = {}, []
    for file in sorted(options.folder.rglob("*")):
        kind = file.suffix.lower()
        if kind not in KINDS or not file.is_file() or not file.name.startswith(options.only):
            continue
        name = re.sub(r"\W+", "_", file.stem)[:40] + "_" + hashlib.sha1(str(file).encode()).hexdigest()[:6]
        names[name] = file
        if kind in (".rtf", ".html", ".htm"):
            (work / "source" / (name + kind[:5])).write_bytes(file.read_bytes())
        else:
            copy = work / "others" / (name + kind)
            copy.parent.mkdir(exist_ok=True)
            copy.write_bytes(file.read_bytes())
            others.append(copy)

    def in_batches(files, kind, target):
        batches = []
        for is_letter in (True, False):
            alike = [file for file in files if (file.suffix == ".rtf") == is_letter]
            batches += [alike[i:i + BATCH] for i in range(0, len(alike), BATCH)]
        with concurrent.futures.ThreadPoolExecutor(options.jobs) as pool:
            list(pool.map(lambda item: convert(item[1], kind, target, work / f"profile{item[0]}"), enumerate(batches)))

    if options.by == "libreoffice":
        in_batches(others, "rtf", work / "source")
    else:
        for file in others:
            target = work / "source" / (file.stem + ".rtf")
            if not target.exists():
                run(["abiword", "--to=rtf", f"--to-name={target}", str(file)] if options.by == "abiword" else
                    ["pandoc", "-s", "-t", "rtf", "-o", str(target), str(file)], 60)

    sources = sorted(file for file in (work / "source").iterdir() if file.stem in names)
    failed = {}

    def save(file):
        saved = work / "saved" / file.name
        status = run([options.engine, str(file), str(saved), "0", "96"] + (["anew"] if options.anew else []), 120)
        written = saved.with_name(saved.name + "-written")
        if status != 0 or not written.exists():
            failed[file.stem] = f"the engine ended with {status}"
            return
        if not saved.exists() or saved.read_bytes() != written.read_bytes():  # otherwise the old result is still valid
            (work / "after" / (file.stem + ".fodt")).unlink(missing_ok=True)
            (work / "printed after" / (file.stem + ".pdf")).unlink(missing_ok=True)
        written.rename(saved)

    with concurrent.futures.ThreadPoolExecutor(options.jobs) as pool:
        list(pool.map(save, sources))

    in_batches(sources, "fodt", work / "before")
    in_batches([work / "saved" / file.name for file in sources if file.stem not in failed], "fodt", work / "after")
    if options.pages:
        in_batches(sources, "pdf", work / "printed before")
        in_batches([work / "saved" / file.name for file in sources if file.stem not in failed], "pdf", work / "printed after")
    same = 0
    for file in sources:
        before, after = (work / side / (file.stem + ".fodt") for side in ("before", "after"))
        if file.stem in failed:
            faults = [failed[file.stem]]
        elif not before.exists():
            continue  # LibreOffice can't read the original either
        else:
            faults = compare(Contents(before), Contents(after)) if after.exists() else ["LibreOffice can't open it"]
            if options.pages:
                faults += compare_pages(*(pages_of(work / side / (file.stem + ".pdf"))
                                          for side in ("printed before", "printed after")))
        same += not faults
        if options.looks and after.exists():
            faults = faults + Looks(before).differences(Looks(after))
        print(f"{file.name}: {'; '.join(faults) or 'same'}", flush=True)
    print(f"{same} of {len(sources)} are the same")
    return 0


if __name__ == "__main__":
    sys.exit(main())
