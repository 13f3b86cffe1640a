#!/usr/bin/env python3
"""run.py [WORD]: runs the files *_test.py of this folder side by side, or those with the word in their names.

For each that failed it names the file, and how many of its tests did: ./test tries those once more, alone."""
import collections
import concurrent.futures
import io
import pathlib
import sys
import unittest

sys.dont_write_bytecode = True


def run_module(name):
    report = io.StringIO()
    result = unittest.TextTestRunner(report).run(unittest.defaultTestLoader.loadTestsFromName(name))
    failed = len(result.failures) + len(result.errors)
    reasons = [reason for _, reason in result.skipped]
    return max(result.testsRun - failed - len(reasons), 0), failed, report.getvalue() if failed else "", reasons


if __name__ == "__main__":
    word = "".join(sys.argv[1:2])
    paths = [path for path in pathlib.Path(__file__).parent.glob("*_test.py") if word in path.stem]
    names = [path.stem for path in sorted(paths, key=lambda path: -path.stat().st_size)]  # none that takes long comes last
    with concurrent.futures.ProcessPoolExecutor() as pool:
        results = list(pool.map(run_module, names))
    passed, failed = sum(r[0] for r in results), sum(r[1] for r in results)
    print("".join(r[2] for r in results), end="")
    for name, result in zip(names, results):
        if result[1]:
            print(f"failed program: {name} {result[1]}")
    skipped = collections.Counter((name, reason) for name, r in zip(names, results) for reason in r[3])
    for (name, reason), tests in skipped.items():
        print(f"skipped: {tests} of {name}, {reason}")
    print(f"{passed} passed, {failed} failed, {skipped.total()} skipped")
    sys.exit(bool(failed))
