"""Random trials: which ones run, for how long, and the shortest list of steps that still fails.

`SECONDS=3600 FIRST=1000 python3 -m unittest slips_test`, in this folder, goes on for an hour with other ones."""
import itertools
import os
import random
import time

SECONDS = float(os.environ.get("SECONDS", 30))
FIRST = int(os.environ.get("FIRST", 0))


def lives():
    """A random generator for each life, with its number, until the time is over."""
    end = time.monotonic() + SECONDS
    for number in itertools.count(FIRST):
        if time.monotonic() > end:
            return
        yield number, random.Random(number)


def shortest(steps, fails):
    """The steps without those that the failure doesn't need. `fails` is asked for ever shorter lists."""
    size = len(steps) // 2
    while size:
        start = 0
        while start < len(steps):
            fewer = steps[:start] + steps[start + size:]
            if fails(fewer):
                steps = fewer
            else:
                start += size
        size //= 2
    return steps
