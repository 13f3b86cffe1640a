"""Saving and loading beside plain transfers of as many bytes, and small arrays beside pickle. By the clock: disks count."""
import os
import pickle
import tempfile
import time

import numpy

import measure

GIGABYTE, MILLION = 1 << 30, 1000000


def by_the_clock(call):
    def once():
        start = time.perf_counter()
        call()
        return (time.perf_counter() - start) * 1000
    return min(once() for _ in range(measure.ROUNDS))


def write(path, data):
    with open(path + ".new", "wb", buffering=0) as file:
        file.write(data)
        os.fsync(file.fileno())
    os.replace(path + ".new", path)


def save_and_load(setup, left):
    """The time is kept in ⎕SE, which outlives the load."""
    start, stop = "⎕SE.t←⎕AI[3]", f"'{measure.MARK}',⍕⎕AI[3]-⎕SE.t"
    one_round = f"{start}\n{left} ⎕SAVE'w'\n{stop}\n⎕CLEAR\n{start}\n⎕LOAD'w'\n{stop}\n"
    answers = measure.session(setup + "\n" + one_round * measure.ROUNDS, "MAXWS=6G").split(measure.MARK)[1:]
    times = [float(answer.split()[0]) for answer in answers]
    return min(times[0::2]), min(times[1::2])


def compare(name, setup, save, load, beside, aim):
    if measure.WORD not in name:
        return
    theirs = by_the_clock(save), by_the_clock(load)
    for left in 1, 0:
        for what, ours, other in zip((f"{left} ⎕SAVE", "   and ⎕LOAD"), save_and_load(setup, left), theirs):
            measure.show(f"{what}, {name}", ours, other, beside, aim)


with tempfile.TemporaryDirectory(prefix="zalvor-") as folder:
    file = folder + "/plain"
    compare("1 GB of arrays", f"x←{{⍵+{GIGABYTE // 64}⍴0.5}}¨⍳8", lambda data=numpy.full(GIGABYTE // 8, 0.5): write(file, data),
            lambda: numpy.fromfile(file), "plain", 1.5)
    small = [[i, i + 1, i + 2] for i in range(MILLION)]
    compare("a million small arrays", f"x←(⍳{MILLION})+⊂0 1 2", lambda: write(file, pickle.dumps(small)),
            lambda: pickle.loads(open(file, "rb").read()), "pickle", 1)

    rows = measure.chosen([("1(220⌶)x", lambda: pickle.dumps(small)), ("0(220⌶)s", lambda s=pickle.dumps(small): pickle.loads(s))])
    measure.beside_python(f"x←(⍳{MILLION})+⊂0 1 2 ⋄ s←1(220⌶)x", rows, "pickle", 1)
