#!/usr/bin/env python3
"""Runs each command that a README names, in its smallest form, and fails if one of them fails or is not listed here.

    scripts/try-commands.py [WORD...]      only the commands with one of these words
"""
import os
import pathlib
import re
import subprocess
import sys
import tempfile
import time

# Shows the client, and closes its window as the user does.
WITH_DISPLAY = """xvfb-run -a bash -c '
    openbox & ./run.sh hello & client=$!
    until wmctrl -c Hello 2>/dev/null || ! kill -0 $client; do sleep 0.1; done
    wait $client'"""
LETTER = """mkdir -p $OUT/letters && echo "{\\\\rtf1 Dear customers}" >$OUT/letters/letter.rtf"""

# What stands in a README, and what is run for it. An empty text means that it is run as it stands; None, that it builds
# the whole program in one more way, and so is run only when it is asked for.
COMMANDS = {
    "./test.sh": "",
    "./test.sh -R base": "",
    "./test.sh -R '^table$'": "",
    "./test.sh -R desktop_no_means_no": "",
    "RECORD=1 build/sanitize/src/test_control --gtest_filter='VisitsTo*'":
        "build/sanitize/src/test_control --gtest_filter='VisitsToOffice.1'",
    "GAMES=17 build/sanitize/src/test_control --gtest_filter='GameWith.Trees'": "",
    "GAMES=17:3,8,21 build/sanitize/src/test_control --gtest_filter='GameWith.Trees'": "",
    "GAMES=100-5000 build/sanitize/src/test_control --gtest_filter='GameWith.Trees'":
        "GAMES=100-101 build/sanitize/src/test_control --gtest_filter='GameWith.Trees'",
    "DIALOG_PICTURES=FOLDER test_editors --gtest_filter='*Texts*'":
        "DIALOG_PICTURES=$OUT build/sanitize/src/test_editors --gtest_filter='*Texts*'",
    "LETTER_PICTURES=FOLDER test_editors --gtest_filter='Letters*'":
        "LETTER_PICTURES=$OUT build/sanitize/src/test_editors --gtest_filter='Letters*'",
    "cmake --preset release && cmake --build --preset release": "",
    "cmake --preset release -B build/single -DCMAKE_UNITY_BUILD=OFF":
        "cmake --preset release -B build/unoptimized -DCMAKE_UNITY_BUILD=OFF -DCMAKE_BUILD_TYPE=None -DCMAKE_CXX_FLAGS=-O0"
        " && cmake --build build/unoptimized --target deskfront test_lamp",
    "cpack --config build/release/CPackConfig.cmake": "",
    "cmake --install build/release --prefix FOLDER":
        "cmake --install build/release --prefix $OUT && $OUT/bin/deskfront --help",
    "./run.sh": f"env -u DISPLAY ./run.sh hello $OUT/hello && ls $OUT/hello/*.png && {WITH_DISPLAY}",
    "./bench.sh": "./bench.sh record_read",
    "draw-document FILE PICTURES":
        f"{LETTER} && build/release/src/draw-document $OUT/letters/letter.rtf $OUT/page && ls $OUT/page-1.png",
    "tools/compare-letters.py FOLDER":
        f"scripts/install-packages.sh libreoffice-writer-nogui && {LETTER} && tools/compare-letters.py $OUT/letters",
    "tools/draw-pictures.py src/resources/pictures sheet.png":
        "tools/draw-pictures.py src/resources/pictures $OUT/sheet.png",
    "tools/unreachable-functions platform/draw": None,
    "tools/before-and-now origin/main 1-30": None,
    "tools/planted-faults gui": None,
    "tools/planted-faults gui 300 test_gui test_control": None,
    "tests/desktop/clerk.py icewm 7 35": "tests/desktop/clerk.py icewm 7 1",
    "bench/beside_qt/compare.py 3": None,
    "scripts/install-packages.sh clang": None,
    "cmake --preset fuzz && cmake --build --preset fuzz --target fuzz_documents": None,
    "build/fuzz/src/fuzz_documents -max_total_time=300": None,
    "cmake --preset module && cmake --build --preset module --target desk-window": "",
    "cmake --preset threads && cmake --build --preset threads --target test_control": "",
    "build/threads/src/test_control --gtest_filter='Process*'":
        "build/threads/src/test_control --gtest_filter='Processes.*'",
}
# These are run by the others: run.sh starts the server and the client, and all scripts install what they need.
PARTS = re.compile(r"build/release/src/(hello|deskfront -host=\S+ -port=\S+)|scripts/install-packages\.sh")
COMMAND = re.compile(r"(\w+=\S+ )*(\./\w+\.sh\b|cmake |cpack |build/|test_\w+ |draw-document |(tools|tests|bench)/\S+ |scripts/\S+\.sh)")
FOLDER = re.compile(r"\S+/")


def named_commands():
    """The commands in code blocks and between backticks, without remarks and ways to other folders."""
    for file in subprocess.check_output(["git", "ls-files", "*.md"], text=True).split():
        text = pathlib.Path(file).read_text()
        for language, block, span in re.findall(r"^ *```(\w*)\n(.*?)^ *```|`([^`\n]+)`", text, re.M | re.S):
            for line in [] if language else (block or span).splitlines():
                line = re.sub(r"^(\.\./)+|\s+#.*", "", line)
                if COMMAND.match(line) and not PARTS.fullmatch(line) and not FOLDER.fullmatch(line):
                    yield line, file


def main():
    os.chdir(pathlib.Path(__file__).resolve().parent.parent)
    for command, file in named_commands():
        if command not in COMMANDS:
            sys.exit(f"{file} names a command that {sys.argv[0]} does not try: {command}")
    failed = []
    words = sys.argv[1:]
    chosen = {name: form for name, form in COMMANDS.items()
              if (any(word in name for word in words) if words else form is not None)}
    for name, form in chosen.items():
        print("\n$", form or name, flush=True)
        start = time.monotonic()
        with tempfile.TemporaryDirectory() as folder:
            if subprocess.run(["bash", "-euo", "pipefail", "-c", form or name], env={**os.environ, "OUT": folder}).returncode:
                failed.append(name)
        print(f"{time.monotonic() - start:.0f} seconds", flush=True)
    print(*(f"failed: {name}" for name in failed), sep="\n")
    print(f"{len(chosen) - len(failed)} passed, {len(failed)} failed")
    sys.exit(bool(failed))


main()
