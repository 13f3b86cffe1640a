"""Operators with primitive operands, each beside related work on as many items."""
import measure

SETUP = """⎕IO←0 ⋄ ⎕RL←1 ⋄ n←4000000
i←?n⍴1000000 ⋄ j←?n⍴1000000 ⋄ k←?n⍴1000 ⋄ b←?n⍴2 ⋄ p←0=?n⍴10 ⋄ x←1000⍴0
I←800000 5⍴i ⋄ C←⎕A[26|I] ⋄ B←2|I ⋄ s←?800000⍴5 ⋄ e←I[;3]
w←2000↑(p⊂⎕A[26|i]) ⋄ v←2000↑i ⋄ u←100↑i ⋄ l←40000↑j ⋄ r←↓?1000000 9⍴9 ⋄ q←p⊂k
M←2000 2000⍴b ⋄ F←2000 2000⍴?n⍴0 ⋄ W←3 3⍴0.1×⍳9 ⋄ S←300 300↑M ⋄ T←2000 10↑2000 5⍴C"""

ROWS = [
    (":For ∆ :In 1 ⋄ x[k]+←1 ⋄ :EndFor", ":For ∆ :In 1 ⋄ x[k]←1 ⋄ :EndFor"),
    ("0@{b}i", "i×~b"),
    ("i,⍤0⊢j", "i,[0.5]j"),
    ("I,⍤1⊢I", "I,I"),
    ("2↑⍤1⊢I", "2↑[1]I"),
    ("1↓⍤1⊢I", "1↓[1]I"),
    ("e+⍤0 1⊢I", "I+I"),
    ("C≡⍤1⊢C", "∧/C=C"),
    ("s⌷⍤0 1⊢I", "i[s]"),
    ("I⍳⍤1 0⊢e", "I+I"),
    ("i≡¨j", "i=j"),
    ("i⊢¨j", "i=j"),
    ("{⍵+1}¨i", "i+j"),
    ("⊃¨i", "i=j"),
    ("5⍨¨i", "i=j"),
    ("p(+/¨⊂)b", "+\\b"),
    ("p(≢¨⊂)b", "+\\b"),
    ("i∧.=j", "i≡j"),
    ("i(∨/≠)j", "i≡j"),
    ("(≢∪)i", "≢∪i"),
    ("n(?⍴)6", "?n⍴6"),
    ("T∧.=⍉T", "v∘.=v"),
    ("w∘.≡w", "v∘.=v"),
    ("v∘.+v", "i+j"),
    ("v∘.=v", "i=j"),
    ("v∘.|v", "i|j"),
    ("l∘.×u", "i×j"),
    ("{3,/⍵}¨r", "{3+/⍵}¨r"),
    ("{10⊥⍣¯1⊢⍵}¨⍳1E6", "{(6⍴10)⊤⍵}¨⍳1E6"),
]

# These do more than the work beside them.
WITHOUT_AIM = [
    ("+/¨q", "≢¨q"),
    ("{⍵[⍋⍵]}⍤1⊢I", "{(⍵[⍋⍵])}⍤1⊢I"),
    ("{+/,⍵}⌺3 3⊢M", "i+j"),
    ("{+/,⍵}⌺31 31⊢F", "F+F"),
    ("{+/,W×⍵}⌺3 3⊢F", "F+F"),
    ("{⍵}⌺3 3⊢M", "(9×n)⍴1 2"),
    ("{⌈/,⍵}⌺3 3⊢S", "{⌈/,⍵}¨{⊂⍵}⌺3 3⊢S"),
]

measure.beside_apl(SETUP, [(line, other, 5) for line, other in ROWS] + [(*row, None) for row in WITHOUT_AIM])
