#!/usr/bin/env python3
"""The client and Qt at the same work, in turns: compare.py [ROUNDS]

The clock stops when the picture has arrived on the X server. Only the ratios of one run say something, for the machine may be busy.
"""
import collections
import pathlib
import statistics
import subprocess
import sys

TOP = pathlib.Path(__file__).resolve().parents[2]
BUILD = TOP / "build/beside-qt"


def build():
    subprocess.run([TOP / "scripts/install-packages.sh", "libqt5x11extras5-dev"], check=True)
    for command in (["cmake", "--preset", "release", "-B", BUILD,
                     f"-DCMAKE_PROJECT_deskfront_INCLUDE={TOP}/bench/beside_qt/programs.cmake"],
                    ["cmake", "--build", BUILD, "--target", "client_work", "qt_work"]):
        subprocess.run(command, cwd=TOP, check=True, stdout=subprocess.DEVNULL)


def main():
    rounds = int(sys.argv[1]) if len(sys.argv) > 1 else 3
    build()
    times = collections.defaultdict(lambda: {"client": [], "qt": []})
    for _ in range(rounds):
        for peer in "client", "qt":
            output = subprocess.check_output([BUILD / f"{peer}_work"], stderr=subprocess.DEVNULL, text=True)
            for value, name in (line.split("\t") for line in output.splitlines()):
                times[name][peer].append(float(value))
    print(f"{'in milliseconds':52}{'client':>10}{'Qt':>10}{'ratio':>8}")
    for name, peers in times.items():
        client, qt = (statistics.median(peers[peer]) for peer in ("client", "qt"))
        print(f"{name:52}{client:10.2f}{qt:10.2f}{client / qt:8.2f}")


main()
