"""Calls of the C library beside Python's ctypes, and large buffers beside a copy of them."""
import ctypes

import measure

N, BYTES = 1000000, 100000000
libc = ctypes.CDLL("libc.so.6")
numbers, buffer = range(-N, 0), bytearray(b"a") * BYTES


def calls():
    function = libc.abs
    for i in numbers:
        function(i)


measure.beside_python(f"⎕NA'I4 libc.so.6|abs I4' ⋄ v←-⍳{N}", [("abs¨v", calls), (":For i :In v ⋄ r←abs i ⋄ :EndFor", calls)],
                      "ctypes", 1)
measure.beside_python(
    f"'text'⎕NA'libc.so.6|abs <C[]' ⋄ 'bytes'⎕NA'libc.so.6|abs <U1[]' ⋄ 'floats'⎕NA'libc.so.6|abs <F8[]'\n"
    f"t←{BYTES}⍴'a' ⋄ b←{BYTES}⍴100 ⋄ x←?{BYTES // 8}⍴0",
    [(line, buffer.copy) for line in ("text⊂t", "bytes⊂b", "floats⊂x")], "a copy", 1.2)
