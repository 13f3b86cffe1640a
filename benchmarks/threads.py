"""APL threads next to the tasks of this Python's asyncio, which take turns on one interpreter too."""
import asyncio

import measure
from measure import fix

N = 10000

SETUP = "\n".join([
    f"n←{N}",
    "echo←{⍵=0:_←0 ⋄ _←⎕TGET 1 ⋄ _←⎕TPUT 2 ⋄ ∇ ⍵-1}",
    "pingpong←{t←echo&⍵ ⋄ {_←⎕TPUT 1 ⋄ ⎕TGET 2}⍣⍵⊢0}",
    "broadcast←{t←{⎕TGET 3}&¨⍳⍵ ⋄ _←⎕DL 1E¯6 ⋄ _←⎕TPUT ¯3 ⋄ r←⎕TSYNC t ⋄ ⎕TGET ¯3}",
    fix("r←hold n", ":For r :In ⍳n", ":Hold 'a'", ":EndHold", ":EndFor"),
    fix("r←count n;j", "r←0", ":For j :In ⍳n", "r←r+j", ":EndFor"),
])


async def spawn():
    async def double(x):
        return 2 * x
    await asyncio.gather(*map(double, range(N)))


async def pingpong():
    there, back = asyncio.Queue(), asyncio.Queue()

    async def echo():
        for _ in range(N):
            back.put_nowait(await there.get())
    task = asyncio.create_task(echo())
    for _ in range(N):
        there.put_nowait(1)
        await back.get()
    await task


async def broadcast():
    go = asyncio.Event()
    tasks = [asyncio.create_task(go.wait()) for _ in range(N)]
    await asyncio.sleep(0)
    go.set()
    await asyncio.gather(*tasks)


async def hold():
    lock = asyncio.Lock()

    async def take_often():
        for _ in range(N // 4):
            async with lock:
                pass
    await asyncio.gather(*(take_often() for _ in range(4)))


ROWS = [("⎕TSYNC {2×⍵}&¨⍳n", spawn), ("pingpong n", pingpong), ("broadcast n", broadcast), ("⎕TSYNC hold&¨4⍴n÷4", hold)]

measure.beside_python(SETUP, [(line, lambda work=work: asyncio.run(work())) for line, work in ROWS], "asyncio", aim=1)
measure.beside_apl(SETUP, [("⎕TSYNC count&¨4⍴50×n", "count¨4⍴50×n", 1.2)])
