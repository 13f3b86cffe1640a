"""A second, independent writer and reader of component files: the tests hold the program's bytes against it.
Values are vectors of 32-bit integers."""
import struct

ALL_ONES = 2**64 - 1


def checksum(data, start=0xFFFF):
    low = high = start
    count = 0
    for halves in struct.iter_unpack(">HH", data):
        if count == 180:
            low, high, count = (low & 0xFFFF) + (low >> 16), (high & 0xFFFF) + (high >> 16), 0
        else:
            count += 1
        for half in halves:
            low = (low + half) % 2**32
            high = (high + low) % 2**32
    return struct.pack(">I", (((high >> 16) + (high & 0xFFFF)) << 16) % 2**32 | (low >> 16) + (low & 0xFFFF))


def serialised(numbers, order, large):
    word, size = ("Q", 8) if large else ("I", 4)
    data = struct.pack(f"{order}{len(numbers)}i", *numbers)
    data += bytes(-len(data) % size)
    kind, rank, element = 15, 1, 4
    if order == "<":
        type_word = struct.pack("<" + word, kind | rank << 4 | element << 8)
    else:  # the fields are allotted from the top bit down
        type_word = struct.pack(">I", kind << 28 | rank << 24 | element << 20).ljust(size, b"\0")
    return struct.pack(order + word, 4 + len(data) // size) + type_word + struct.pack(order + word, len(numbers)) + data


def made_file(values, order="<", large=True, header_length=None, first=1):
    """A journaled, checksummed file of at most 15 components, owned by user 9."""
    word, size = ("Q", 8) if large else ("I", 4)
    length = header_length or (256 if large else 144)
    architecture = 0xA4 if order == "<" else 0x24
    body, index = b"", [0] * 16
    for i, numbers in enumerate(values):
        content = serialised(numbers, order, large)
        stored = len(content) + (80 if large else 44)
        block = (struct.pack(order + "I4B4I", stored, architecture, 0x12, 0x21, architecture, 0, 9, 2**31 + 1, 500000)
                 if large else struct.pack(order + "IIHH", stored, 2**31 + 1, 500, 9)) + content
        block += b"\xcc" * size + bytes(size) + block[:6 * size] + struct.pack(order + "I", first + i)
        index[1 + i] = length + len(body)
        body += block + checksum(block) + struct.pack(order + word, i)
    root = length + len(body)
    tail = root + 16 * size
    body += struct.pack(f"{order}16{word}", *index) + struct.pack(f"{order}6{word}", 256**size - 1 - tail, 0, 2, 0, 2, 0)
    owner = 9 << 4 | 12 if order == "<" else 9 | 8 << 28
    numbers = (1, first, first + len(values))
    if large:
        header = struct.pack(order + "8B4I5Q2I3Q2IQ", 0xAA, 14, 18, 2, 0, 0, architecture, 1, *numbers, 0, root, 0, tail,
                             tail, 0, 0, owner, 0, tail, length, 0, 0, len(values))
    else:
        header = struct.pack(order + "4B17I", 0xAA, 13, 12, 0, 1, *numbers, root, 0, 0, tail, tail, 0, 0, owner, 0, tail,
                             length, 0, len(values))
    return header.ljust(length, b"\0")[:length] + body


def components_of(data):
    """Those of a little-endian, large-span, checksummed file, by number; every byte must be accounted for."""
    depth, base, first, end, _, root, _, by_offset = struct.unpack_from("<B4I3Q", data, 7)
    blocks, found = {(0, 256)}, {}
    for number in range(first, end):
        at = root
        for level in reversed(range(depth)):
            blocks.add((at, 128))
            at, = struct.unpack_from("<Q", data, at + 8 * ((number - first + base) >> 4 * level & 15))
        size = 24 + struct.unpack_from("<I", data, at)[0]
        block = data[at:at + size]
        assert block[-80:-12] == b"\xcc" * 8 + bytes(8) + block[:48] + struct.pack("<I", number)
        assert block[-12:-8] == checksum(block[:-12])
        count, = struct.unpack_from("<Q", block, 40)
        found[number] = list(struct.unpack_from(f"<{count}i", block, 48))
        blocks.add((at, size))

    def height(at):
        if not at:
            return 0
        size, left, right = struct.unpack_from("<3Q", data, at)
        blocks.add((at, size))
        lower, upper = height(left), height(right & ~3)
        assert right & 3 == {0: 2, 1: 0, -1: 1}[lower - upper]
        return 1 + max(lower, upper)

    height(by_offset)
    reached = 0
    for at, size in sorted(blocks):
        assert at == reached
        reached += size
    assert reached == ALL_ONES
    return found
