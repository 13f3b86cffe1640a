"""The Grid: painting a page, and whether scrolling or changing a cell cares how many rows there are."""
import os

import measure
from measure import fix

if not os.environ.get("DISPLAY"):
    os.environ["QT_QPA_PLATFORM"] = "offscreen"

TIMES = 100
SETUP = "\n".join([
    "'f'⎕WC'Form' 'Bench'(0 0)(800 1200)('Coord' 'Pixel')",
    "'f.small'⎕WC'Grid'(0.25×?200 12⍴1E6)(0 0)(800 1200) ⋄ 'f.large'⎕WC'Grid'(0.25×?1E6 12⍴1E6)(0 0)(800 1200)",
    "f.small.CellHeights←200⍴20 22 ⋄ f.large.CellHeights←1E6⍴20 22",
    "z←2 ⎕NQ'.' 'Flush'",
    fix("r←paint g", "r←2 ⎕NQ g'Expose' 0 0 800 1200"),
    fix("r←scroll g;i", f":For i :In ⍳{TIMES}", "g.Index←(1+2|i),1", "r←paint g", ":EndFor"),
    fix("r←change g;i", f":For i :In ⍳{TIMES}", "r←2 ⎕NQ g'CellChange'i 1 0.5", ":EndFor"),
])

for name, in measure.chosen([("a full page of a Grid painted",)]):
    measure.show(name, measure.apl(SETUP, ["paint f.large"])[0], 16, "16 ms", 1)

for name, function in measure.chosen([("a Grid of a million rows scrolled", "scroll"),
                                      ("cells of a Grid of a million rows changed", "change")]):
    large, small = measure.apl(SETUP, [f"{function} f.large", f"{function} f.small"])
    measure.show(name, large, small, "200 rows", 1.5)

for name, change in measure.chosen([
        ("a Grid of a million rows with a shape scrolled", "{'r'⍵.⎕WC'Rect'(2 2)(2 1)('Coord' 'Cell')}"),
        ("a Grid of a million rows, most hidden, scrolled", "{⍵.RowTreeDepth←(≢⍵.Values)⍴~(2⌈200÷⍨≢⍵.Values)↑1}")]):
    large, small = measure.apl(f"{SETUP}\n_←{change}¨f.(large small)", ["scroll f.large", "scroll f.small"])
    measure.show(name, large, small, "200 rows", 1.5)
