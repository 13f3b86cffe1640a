"""Calls of other programs' objects: within the process, and to another one beside a bare round trip on such a stream.
Large arrays go beside a copy through a pipe."""
import os
import socket
import subprocess
import tempfile
import time

import measure

N = 100000
LARGE = 40_000_000  # bytes
SERVER = ("'{0}'⎕WC'OLEServer'('RunMode' 'RunningObject') ⋄ {{}}{0}.⎕FX'r←Next n' 'r←n+1' ⋄ {0}.V←7\n"
          "{{}}{0}.⎕FX'r←Count a' 'r←≢a'\n")
CLIENT = "'c'⎕WC'OLEClient'('ClassName' 'zalvor.{}') ⋄ v←⍳{}\n"
MICROSECOND = N / 1000  # of one pass, in milliseconds of the whole loop


def round_trip():
    """Of one byte, by the clock, in milliseconds."""
    ours, theirs = socket.socketpair()
    if os.fork() == 0:
        ours.close()
        while byte := theirs.recv(1):
            theirs.send(byte)
        os._exit(0)
    theirs.close()
    start = time.perf_counter()
    for _ in range(N):
        ours.send(b"x")
        ours.recv(1)
    ours.close()
    os.wait()
    return (time.perf_counter() - start) * 1000 / N


def pipe_copy():
    """Of a large block to another process, by the clock, in milliseconds."""
    best, block = float("inf"), b"x" * LARGE
    for _ in range(measure.ROUNDS):
        (numbers, to), (done, finished) = os.pipe(), os.pipe()
        if os.fork() == 0:
            copy = memoryview(bytearray(block))
            os.write(finished, b"r")
            while copy:
                copy = copy[os.readv(numbers, [copy]):]
            os.write(finished, b"f")
            os._exit(0)
        os.read(done, 1)
        start, left = time.perf_counter(), memoryview(block)
        while left:
            left = left[os.write(to, left):]
        os.read(done, 1)
        best = min(best, time.perf_counter() - start)
        os.wait()
        for end in (numbers, to, done, finished):
            os.close(end)
    return best * 1000


with tempfile.TemporaryDirectory(prefix="zalvor-") as folder:
    os.environ["XDG_RUNTIME_DIR"] = folder
    rows = measure.chosen([(":For i :In v ⋄ r←c.Next i ⋄ :EndFor",), (":For i :In v ⋄ r←c.V ⋄ :EndFor",)])
    for (line,), ours in zip(rows, measure.apl(SERVER.format("S") + CLIENT.format("S", N), [row[0] for row in rows])):
        measure.show(line, ours, MICROSECOND, "1 µs a pass", 1)

    with subprocess.Popen([measure.PROGRAM, "-q"], stdin=subprocess.PIPE, stdout=subprocess.PIPE, encoding="utf-8") as other:
        other.stdin.write(SERVER.format("T") + "'ready'\n")
        other.stdin.flush()
        while "ready" not in other.stdout.readline():
            pass
        for line in measure.chosen([("c.Next 5",)]):
            [ours] = measure.apl(CLIENT.format("T", 1), line, clock=measure.CLOCK)
            measure.show("c.Next 5, of another process", ours, round_trip(), "a round trip of a byte", 2)
        rows = measure.chosen([("c.Count⊂a",), ("c.V",)])
        setup = CLIENT.format("T", 1) + f"a←0.5+⍳{LARGE // 8} ⋄ c.V←a"
        for (line,), ours in zip(rows, measure.apl(setup, [row[0] for row in rows], clock=measure.CLOCK)):
            measure.show(f"{line}, {LARGE // 1_000_000} MB of floats", ours, pipe_copy(), "a copy through a pipe", 3)
        other.kill()
