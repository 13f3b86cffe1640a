"""Shapes drawn on a Bitmap of 800 by 600, from ⎕WC to the last pixel."""
import os

import measure

os.environ["QT_QPA_PLATFORM"] = "offscreen"
LIMIT_MS = 100

SETUP = "\n".join([
    "n←100000 ⋄ 'b'⎕WC'Bitmap'('CBits'(600 800⍴16777215))('Coord' 'Pixel')",
    "x←800×(⍳n)÷n ⋄ curve←((300+200×1○x÷50)+?n⍴40),⍪x ⋄ scatter←?n 2⍴600 800",
])

ROWS = measure.chosen([
    ("a Poly of 100,000 points", "'b.'⎕WC'Poly'curve"),
    ("a Poly of 100,000 points all over", "'b.'⎕WC'Poly'scatter"),
    ("100,000 markers", "'b.'⎕WC'Marker'scatter 1 6"),
])
for (name, _), ours in zip(ROWS, measure.apl(SETUP, [row[1] for row in ROWS])):
    measure.show(name, ours, LIMIT_MS, "a tenth of a second", 1)
