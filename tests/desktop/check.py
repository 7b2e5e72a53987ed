#!/usr/bin/env -S python3 -B
"""Plays what only shows on a real desktop: check.py PROGRAMS [CASE...], where PROGRAMS is a folder such as build/release/src

It prints "ok NAME" or "FAULT NAME: what was seen instead of what", and exits with 1 if there is a fault.
"""
import pathlib
import signal
import sys

import cases
from stage import Stage, Trouble

SKIPPED = 77  # for ctest


def play(case, programs):
    """Returns the fault, if there is one each time."""
    for attempt in range(1, 4):
        try:
            stage = Stage(programs, case.manager)
            try:
                fault = case(stage)
            finally:
                stage.end()
            if not fault or attempt >= case.attempts:
                return fault
        except Trouble as trouble:
            fault = f"could not be played: {trouble}"
    return fault


def main():
    signal.signal(signal.SIGTERM, lambda *_: sys.exit(1))  # so that all programs end
    known = {name: case for name, case in vars(cases).items() if hasattr(case, "attempts")}
    programs, names = pathlib.Path(sys.argv[1]).resolve(), sys.argv[2:] or list(known)
    if unknown := set(names) - set(known):
        sys.exit(f"There is no {', '.join(unknown)}. These are there: {' '.join(known)}")
    faults = 0
    for name in names:
        try:
            fault = play(known[name], programs)
        except FileNotFoundError as missing:
            if "/" in str(missing.filename):
                raise  # not a program of another package
            print(f"{name}: Skipped\nThe program {missing.filename} is missing.")
            sys.exit(SKIPPED)
        faults += bool(fault)
        print(f"FAULT {name}: {fault}" if fault else f"ok {name}", flush=True)
    sys.exit(faults > 0)


main()
