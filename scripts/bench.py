"""Runs the benchmark programs and prints one line a figure: name, median, unit.

A benchmark is named like its figure. Its time counts, in its own time unit, unless it
sets a counter "value": then that counts, and the label says its unit.
"""
import glob
import json
import re
import subprocess
import sys


def main(folder, names):
    wanted = "^(" + "|".join(re.escape(name) for name in names) + ")(/|$)" if names else "."
    found = set()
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
            if "value" in entry:
                print(f"{name} {entry['value']:.4g} {entry.get('label', '')}".rstrip(), flush=True)
            else:
                print(f"{name} {entry['real_time']:.4g} {entry['time_unit']}", flush=True)
    missing = [name for name in names if name not in found]
    if missing:
        sys.exit("no such figure: " + " ".join(missing))


main(sys.argv[1], sys.argv[2:])
