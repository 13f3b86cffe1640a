"""Calls of other programs' objects: within the process, and to another one beside a bare round trip on such a stream."""
import os
import socket
import subprocess
import tempfile
import time

import measure

N = 100000
SERVER = "'{0}'⎕WC'OLEServer'('RunMode' 'RunningObject') ⋄ {{}}{0}.⎕FX'r←Next n' 'r←n+1' ⋄ {0}.V←7\n"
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
        other.kill()
