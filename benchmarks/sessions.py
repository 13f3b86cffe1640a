"""Times whole sessions: how fast and how small the program starts, and how long typed lines take next to NumPy."""
import os
import statistics
import subprocess
import sys
import time

program = sys.argv[1]


def run(text):
    """Seconds and resident MB of a session that is given the text."""
    start = time.perf_counter()
    child = subprocess.Popen([program, "-q"], stdin=subprocess.PIPE, stdout=subprocess.DEVNULL)
    child.stdin.write(text.encode())
    child.stdin.close()
    _, status, usage = os.wait4(child.pid, 0)
    child.returncode = os.waitstatus_to_exitcode(status)
    if child.returncode:
        sys.exit(f"{program} ended with {child.returncode}")
    return time.perf_counter() - start, usage.ru_maxrss / 1024


runs = [run("") for _ in range(21)]
print(f"start-up   {statistics.median(r[0] for r in runs) * 1000:6.1f} ms (goal: below 50)")
print(f"           {max(r[1] for r in runs):6.1f} MB resident (goal: below 30)")
