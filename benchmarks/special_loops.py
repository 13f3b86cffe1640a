"""Loops for special cases of reductions, structure and format, each beside related work on 4 million items."""
import measure

SETUP = """n←4000000 ⋄ b←1=?n⍴2 ⋄ p←1,1↓1=?n⍴10 ⋄ c←¯1+?n⍴100 ⋄ x←⍳n ⋄ B←800000 5⍴b ⋄ I←800000 5⍴?n⍴1000000
r←↓?100000 9⍴9 ⋄ v←p⊂b"""

measure.beside_apl(SETUP, [
    ("⊢/B", "B[;5]", 5),
    ("⊣/I", "I[;1]", 5),
    ("⊢/x", "x[n]", 5),
    ("3/b", "3/c", 1),
    ("b\\b/⌽b", "b/⌽b", 5),
    ("2 0⍕b", "⍕b", 5),
    ("5 0⍕c", "⍕c", 5),
    ("1000≠/b", "≠\\b", 5),
    ("7↑[2]B", "B,B", 5),
    ("!13|c", "1000000×13|c", 5),
    ("*b", "b×0.5", 5),
    ("{3,/⍵}¨r", "{3+/⍵}¨r", 5),
    ("+/¨v", "≢¨v", 5),
    ("∧/¨v", "≢¨v", 5),
    ("p(+/¨⊂)b", "+\\b", 5),
    ("p(≠/¨⊂)b", "+\\b", 5),
    ("p(≢¨⊂)b", "+\\b", 5),
])
