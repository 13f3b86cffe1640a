"""Making windows, and moving them. On the desktop if there is one, else where nobody sees them."""
import os

import measure
from measure import fix

if not os.environ.get("DISPLAY"):
    os.environ["QT_QPA_PLATFORM"] = "offscreen"

CONTROLS = 500
SHOWN = "'f'⎕WC'Form' 'Bench'(0 0)(800 1000)('Coord' 'Pixel')('Event' 'Expose' 1)"

for name, in measure.chosen([("the first form, made and painted",)]):
    used = min(float(measure.session(f"before←⎕AI ⋄ {SHOWN} ⋄ ⎕DQ'f' ⋄ 2⊃⎕AI-before").split()[-1])
               for _ in range(measure.ROUNDS))
    measure.show(name, used, 150, "150 ms", 1)

SETUP = "\n".join([
    fix("r←filled class;i", SHOWN, f":For i :In ⍳{CONTROLS}",
        "('f.c',⍕i)⎕WC class(⍕i)(30 50×0 20⊤i-1)(24 48)", ":EndFor", "r←⎕DQ'f'"),
    fix("r←resized", "f.Size←1700 2100-f.Size", "r←⎕DQ'f'"),
    "z←filled'Edit'",
])
ROWS = measure.chosen([(f"{CONTROLS} controls follow a new size", "resized", 50)] + [
    (f"{CONTROLS} of {name} made, shown and destroyed", f"filled'{name}'", 200)
    for name in ("Edit", "Button", "Label", "SubForm")])
for (name, _, limit), ours in zip(ROWS, measure.apl(SETUP, [row[1] for row in ROWS])):
    measure.show(name, ours, limit, f"{limit} ms", 1)

ITEMS = 100_000
SETUP = "\n".join([
    fix("r←shown properties", SHOWN, "'f.v'⎕WC properties", "r←⎕DQ'f'"),
    f"items←⍕¨⍳{ITEMS} ⋄ depths←{ITEMS}⍴0 1 1 2 2 ⋄ details←⍪⌽items",
])
ROWS = measure.chosen([
    (f"a TreeView of {ITEMS:,} items made and shown", "shown'TreeView'items('Depth'depths)", 1000),
    (f"a ListView of {ITEMS:,} icons", "shown'ListView'items", 1000),
    (f"a ListView of {ITEMS:,} rows",
     "shown'ListView'items('View' 'Report')('ColTitles'('Up' 'Down'))('ReportInfo'details)", 1000)])
for (name, _, limit), ours in zip(ROWS, measure.apl(SETUP, [row[1] for row in ROWS])):
    measure.show(name, ours, limit, f"{limit} ms", 1)

for name, kind in measure.chosen([(f"one of {ITEMS:,} items of a {kind} changed", kind)
                                  for kind in ("List", "Combo", "TreeView", "ListView")]):
    changed = fix("r←changed", "r←f.v.Items[3]←⊂⍕?1000")
    made, ours = measure.apl(f"{SETUP}\n{changed}", [f"shown'{kind}'items", "changed"])
    measure.show(name, ours, made, "making it", 0.5)

LINES = 1_000_000
SETUP += f"\nlines←⍕¨⍳{LINES}\n" + fix("r←changed", "r←f.v.Text[3]←⊂⍕?1000")
ROWS = measure.chosen([(f"an Edit of {LINES:,} lines made and shown", "shown'Edit'lines('Style' 'Multi')", 12),
                       (f"one of {LINES:,} lines of an Edit changed", "changed", 20)])
for (name, _, aim), ours in zip(ROWS, times := measure.apl(SETUP, [row[1] for row in ROWS] + [f"⍕¨⍳{LINES}"])):
    measure.show(name, ours, times[-1], "formatting as many numbers", aim)
