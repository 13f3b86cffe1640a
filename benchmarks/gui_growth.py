"""Filling controls piece by piece, with n and with 4n pieces: quadratic time shows as 16 times as long."""
import os

import measure
from measure import fix

if not os.environ.get("DISPLAY"):
    os.environ["QT_QPA_PLATFORM"] = "offscreen"

AIM = 8
FORM = "'f'⎕WC'Form' 'Bench'(0 0)(800 1000)('Coord' 'Pixel')"
FLUSH = "r←2 ⎕NQ'.' 'Flush'"

# What is timed, n, the control, what is done for each i of ⍳n.
ROWS = [
    ("lines of a RichEdit coloured", 2000, "'RichEdit'(n⍴⊂'a line of the log')(0 0)(800 1000)",
     "f.c.SelText←(i 1)(i 7) ⋄ f.c.CharFormat←'Bold' '' ⍬(3↑255×2|i)"),
    ("comments added to a Grid", 10000, "'Grid'(n 2⍴0)(0 0)(800 1000)", "r←2 ⎕NQ f.c'AddComment'i 1 'note'"),
    ("tabs made, with pages", 250, "'TabControl'",
     "('f.c.t',⍕i)⎕WC'TabButton'(⍕i) ⋄ ('f.c.p',⍕i)⎕WC'SubForm'('TabObj'('f.c.t',⍕i))"),
    ("Menus made in a MenuBar", 100, "'MenuBar'", "('f.c.m',⍕i)⎕WC'Menu'(⍕i)"),
    ("CoolBands made, with Edits", 100, "'CoolBar'", "('f.c.b',⍕i)⎕WC'CoolBand'(⍕i) ⋄ ('f.c.b',(⍕i),'.e')⎕WC'Edit'"),
    ("marks set in a List, by messages that wait", 2500,
     "'List'('read' 'wrong')('Event'(1001 '⍎f.c.SelItems←~f.c.SelItems')(1002 1))",
     "⎕NQ f.c(1001+i=n) ⋄ {i=n:_←⎕DQ'f'}0"),
]

for name, n, control, step in measure.chosen(ROWS):
    filled = fix("r←filled n;f;i", FORM, f"'f.c'⎕WC{control}", FLUSH, ":For i :In ⍳n", step, ":EndFor", FLUSH)
    small, large = measure.apl(filled, [f"filled {n}", f"filled {4 * n}"])
    measure.show(f"{4 * n:,} {name}", large, small, "n÷4", AIM)
