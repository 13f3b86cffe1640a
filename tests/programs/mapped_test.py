"""Functions treat a mapped array like any other, and never take its room for their results."""
import struct

from harness import ProgramTest

MONADIC = [*"+-×÷⌈⌊|*~⌽⊖⍉,⍪⊂⊃↑↓∊∪≠⍋⍒⍕≡⍸", "+\\", "+⌿", "∧\\", "≠\\", "-¨", "{⍵}¨", "2+/", "2≠/", "0@1", "⌽⍤1", "{⍵}⌸", "⎕C", "⎕UCS", "83⎕DR", "1(220⌶)"]
DYADIC = [*"+-×⌈=<∧∨≠|,⍪⍴↑↓⌽⊖/\\⍳∊~∪∩⍷⊂⌷⊥⊤⍉", "∘.+", "+.×"]


class Mapped(ProgramTest):
    def test_same_answers_and_an_unchanged_file(self):
        contents = {11: bytes(range(7, 99)), 83: bytes(i % 3 for i in range(96)), 80: b"some text " * 9,
                    323: struct.pack("<96i", *range(96)), 645: struct.pack("<96d", *(i / 2 for i in range(96)))}
        phrases = [f"{f}X" for f in MONADIC] + [p for f in DYADIC for p in (f"1{f}X", f"X{f}1", f"X{f}X", f"¯2{f}X")]
        lines = ["try←{0::⎕EN ⋄ ⍎⍵} ⋄ copy←{(⍴⍵)⍴⌽⌽,⍵}"]
        for code, data in contents.items():
            (self.folder / f"f{code}").write_bytes(data)
            for shape in "", "13", "5 7":
                mapped = f"({code} {shape}⎕MAP''f{code}'' ''W'')"
                lines += [f"{{≢/try¨⍵:⎕←⊃⍵}}'{p.replace('X', mapped)}' '{p.replace('X', f'(copy{mapped})')}'"
                          for p in phrases if "⎕DR" not in p and "220" not in p and not (p == "X⍴X" or p == "X↑X")]
                lines += [f"_←try'{p.replace('X', mapped)}'" for p in phrases if "⎕DR" in p or "220" in p]
        self.assertEqual(self.run_script("\n".join(lines), "MAXWS=64M"), "")
        for code, data in contents.items():
            self.assertEqual((self.folder / f"f{code}").read_bytes(), data)
