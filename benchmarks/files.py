"""Native files next to plain reads and writes, and component files next to sqlite3 at the same level of syncing."""
import os
import random
import sqlite3
import tempfile
import time

import numpy as np

import measure

BYTES, COMPONENTS, SYNCED = 256 << 20, 100000, 500
folder = tempfile.TemporaryDirectory(prefix="zalvor-")
os.chdir(folder.name)


def native_rows():
    floats = np.random.default_rng(1).random(BYTES // 8)
    file = os.open("plain", os.O_RDWR | os.O_CREAT)

    def write():
        os.ftruncate(file, 0)
        os.pwrite(file, floats, 0)

    def read():
        room = np.empty(BYTES, np.uint8)
        os.preadv(file, [room], 0)
        return room

    write()
    setup = f"x←?{BYTES // 8}⍴0 ⋄ t←'n' ⎕NCREATE 0 ⋄ x ⎕NAPPEND t ⋄ 'c' ⎕FCREATE 1 ⋄ x ⎕FAPPEND 1"
    rows = [("x ⎕NAPPEND 0 ⎕NRESIZE t", write), ("⎕NREAD t 645 ¯1 0", read), ("⎕NREAD t 83 ¯1 0", read)]
    measure.beside_python(setup, rows, "plain", 1.2)
    measure.beside_python(setup, [("⎕FREAD 1 1", read)], "plain")


def component_rows(level, synchronous, count):
    """One transaction for each append and each read. Syncs take no processor: with them the clock counts."""
    clock, place = (time.process_time, measure.PROCESSOR) if synchronous == "off" else (time.perf_counter, measure.CLOCK)

    def elapsed(work):
        start = clock()
        work()
        return (clock() - start) * 1000

    base = sqlite3.connect(f"level{level}", isolation_level=None)
    base.executescript(f"pragma synchronous={synchronous}; pragma locking_mode=exclusive; create table t(n integer primary key, v)")
    value, numbers = bytes(40), [random.randint(1, count) for _ in range(count)]
    appends = elapsed(lambda: [base.execute("insert into t(v) values(?)", (value,)) for _ in range(count)])
    reads = elapsed(lambda: [base.execute("select v from t where n=?", (n,)).fetchone() for n in numbers])
    answer = measure.session(f"""'f' (⎕FCREATE⍠{level}) 1 ⋄ v←⍳40 ⋄ n←?{count}⍴{count} ⋄ timed←{{t←⎕AI ⋄ _←⍺⍺¨⍵ ⋄ {1 + place}⊃⎕AI-t}}
        a←{{v ⎕FAPPEND 1}}timed n ⋄ '{measure.MARK}',⍕a,{{⎕FREAD 1 ⍵}}timed n""")
    ours = [float(word) for word in answer.rpartition(measure.MARK)[2].split()]
    measure.show(f"{count} ⎕FAPPEND at level {level}", ours[0], appends, f"sqlite3, synchronous={synchronous}", 1)
    if count == COMPONENTS:
        measure.show(f"{count} ⎕FREAD at random", ours[1], reads, "sqlite3", 1)


native_rows()
if measure.WORD in "⎕FAPPEND ⎕FREAD":
    component_rows(1, "off", COMPONENTS)
    component_rows(3, "full", SYNCED)
measure.beside_apl(
    "fill←{t⊣{(⍳40) ⎕FAPPEND t}¨⍳⍵⊣t←(⍕⍵) ⎕FCREATE 0} ⋄ few←(fill 1e4),¨?1e4⍴1e4 ⋄ many←(fill 3e5),¨?1e4⍴3e5",
    [("⎕FREAD¨many", "⎕FREAD¨few", 1.5)])
folder.cleanup()
