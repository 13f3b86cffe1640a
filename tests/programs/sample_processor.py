#!/usr/bin/python3
"""An auxiliary processor, written from docs/formats.md. Its first argument may ask for a way to announce itself."""
import math
import os
import socket
import struct
import sys
import time

RIGHT, LEFT, OPTIONAL, RESULT, SHY = 4, 8, 16, 32, 64
CLOSE, WITHDRAWAL = -1, 77
link = socket.socket(fileno=int(os.environ["Zalvor_task_swap_env"]))
frames, unread = link.makefile("rb"), bytearray()


def read(count):
    while len(unread) < count:
        length, code = struct.unpack("<Ii", frames.read(8) or struct.pack("<Ii", 0, CLOSE))
        if length == 0 and code == CLOSE:
            sys.exit()
        unread.extend(frames.read(length))
    taken = bytes(unread[:count])
    del unread[:count]
    return taken


def write(data):
    link.sendall(struct.pack("<Ii", len(data), 0) + data)


def signal(code):
    link.sendall(struct.pack("<Ii", 0, code))


def read_simple_array():
    head = read(8)
    return head + read(8 * (struct.unpack("<q", head)[0] - 2))


def numbers_in(array):
    kind = struct.unpack_from("<Q", array, 8)[0]
    rank = kind >> 4 & 15
    count = math.prod(struct.unpack_from(f"<{rank}Q", array, 16))
    return struct.unpack_from(f"<{count}{' ?bhid'[kind >> 8 & 15]}", array, 16 + 8 * rank)


def vector(element, count, data):
    data += bytes(-len(data) % 8)
    return struct.pack("<3Q", 4 + len(data) // 8, element << 8 | 0x1F, count) + data


def floats(*numbers):
    return vector(5, len(numbers), struct.pack(f"<{len(numbers)}d", *numbers))


def text(characters):
    return vector(7, len(characters), characters.encode("latin-1"))


def hang(_):
    print("hanging", flush=True)
    read(1)


FUNCTIONS = [
    ("add", LEFT | OPTIONAL | RIGHT | RESULT, lambda x, y: write(floats(sum(numbers_in(x) + numbers_in(y))))),
    ("echo", RIGHT | RESULT, write),
    ("quiet", RIGHT | RESULT | SHY, write),
    ("arguments", RESULT, lambda: write(text("|".join(sys.argv[1:])))),
    ("fail", RIGHT | RESULT, lambda y: signal(int(numbers_in(y)[0]))),
    ("withdraw", 0, lambda: signal(WITHDRAWAL)),
    ("babble", RIGHT | RESULT, lambda y: write(y + y)),
    ("die", RIGHT | RESULT, lambda y: (write(y[:12]), os._exit(1))),
    ("hang", RIGHT | RESULT, hang),
]
manner = sys.argv[1] if sys.argv[1:] else ""
if manner == "silent":
    print("hanging", flush=True)
    time.sleep(600)
FUNCTIONS += {"wide": [("∆echo", RIGHT | RESULT, write)], "name": [("1x", RIGHT, write)], "flags": [("f", LEFT, write)]}.get(manner, [])
write(struct.pack("<q", -1) * (manner == "wide") + struct.pack("<Q", len(FUNCTIONS)))
for index, (name, flags, _) in enumerate(FUNCTIONS):
    write(struct.pack("<Q", len(name)) + name.encode("utf-16-le" if manner == "wide" else "latin-1") + struct.pack("<2Q", flags, index))
while True:
    _, flags, function = FUNCTIONS[struct.unpack("<Q", read(8))[0]]
    function(*[read_simple_array() for side in (LEFT, RIGHT) if flags & side])
