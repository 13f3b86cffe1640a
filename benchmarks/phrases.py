"""Everyday phrases on a million items, in units of the time of a+b. The aims are the best that any array language is known to do."""
import measure

SETUP = """⎕IO←0 ⋄ ⎕RL←1 ⋄ n←1000000
a←¯1000000+?n⍴2000001 ⋄ b←¯1000000+?n⍴2000001 ⋄ c←?n⍴100 ⋄ d←?n⍴100 ⋄ p←?n⍴2 ⋄ x←?n⍴0
t←'abcdefghijklmnopqrstuvwxyz      '[?n⍴32] ⋄ w←(t≠' ')⊆t ⋄ r←250000 4⍴c ⋄ v←1000↑a ⋄ m←1000 1000⍴a"""

AIMS = [
    ("+/r", 0.4),
    ("≠\\p", 0.03),
    ("⍸p", 0.5),
    ("'abc'⍷t", 1.2),
    ("⌈\\a", 0.8),
    ("+\\c", 1.4),
    ("+/p", 0.006),
    ("+/a", 0.45),
    ("2-/a", 0.8),
    ("(t≠' ')⊆t", 27),
    ("⍋w", 170),
    ("{≢⍵}⌸c", 2.5),
    ("c{⊂⍵}⌸a", 12),
    ("{⍵[⍋⍵]}c", 2.6),
    ("{⍵[⍋⍵]}a", 29),
    ("⍋a", 44),
    ("⊃⍒a", 2),
    ("c⍳d", 2.7),
    ("(4|c)/a", 11),
    ("v∘.+v", 1),
    ("⍉m", 1),
    ("⌽¨w", 20),
    ("*x", 5),
]

measure.beside_apl(SETUP, [(phrase, "a+b", aim) for phrase, aim in AIMS])
