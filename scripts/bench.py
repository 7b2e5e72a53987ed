"""Runs the benchmark programs and prints one line for each figure: name, median, unit.

A figure has the name of its benchmark. Its value is the time of the benchmark, in the benchmark's time unit, or the
counter "value" if there is one; then the label is the unit. Figures that miss their goal are listed at the end on stderr.
"""
import glob
import json
import re
import subprocess
import sys


# The highest values allowed, in the unit of the figure. Those in kilobytes are the same on all machines.
GOALS = {
    "rtf_heap_200": 5500,
    "html_heap_200": 7500,
    "far_key": 160,
    "far_table_key": 240,
    "far_table_scroll": 150,
    "element_added_10000": 0.35,
    "table_key_end_1000000": 1,
}


def main(folder, names):
    wanted = "^(" + "|".join(re.escape(name) for name in names) + ")(/|$)" if names else "."
    found = set()
    missed = []
    for program in sorted(glob.glob(folder + "/bench_*")):
        listed = subprocess.run([program, "--benchmark_list_tests"], capture_output=True, text=True, check=True)
        if not any(re.search(wanted, line) for line in listed.stdout.split()):
            continue
        run = subprocess.run(
            [program, "--benchmark_filter=" + wanted, "--benchmark_repetitions=5",
             "--benchmark_report_aggregates_only=true", "--benchmark_format=json"],
            stdout=subprocess.PIPE, text=True, check=True)
        for entry in json.loads(run.stdout)["benchmarks"]:
            if entry.get("aggregate_name") != "median":
                continue
            name = entry["run_name"].split("/")[0]
            found.add(name)
            value = entry.get("value", entry["real_time"])
            unit = entry.get("label", "") if "value" in entry else entry["time_unit"]
            print(f"{name} {value:.4g} {unit}".rstrip(), flush=True)
            if value > GOALS.get(name, value):
                missed.append(f"{name} should be at most {GOALS[name]} {unit}")
    missing = [name for name in names if name not in found]
    print(*missed, sep="\n", end="\n" if missed else "", file=sys.stderr)
    if missing:
        sys.exit("no such figure: " + " ".join(missing))


main(sys.argv[1], sys.argv[2:])
