"""Events through ⎕NQ and ⎕DQ, and what a wait for them costs."""
import measure
from measure import fix

N = 100000
SECOND = 1000
IDLE_MS = 500

SETUP = "\n".join([
    f"n←{N} ⋄ count←0",
    "'t'⎕WC'Timer' 0('Event'(1000 'called')(1001 1)(1002 'again')(1003 '⍎count+←1'))",
    fix("called message", "count+←1"),
    fix("again message", "count+←1", "⎕NQ't'(1001+count<n)"),
    fix("r←queued event;i", ":For i :In ⍳n", "⎕NQ't' event i", ":EndFor", "⎕NQ't' 1001", "r←⎕DQ't'"),
    fix("r←chained event", "count←0", "⎕NQ't' event", "r←⎕DQ't'"),
    fix("r←at_once event;i", ":For i :In ⍳n", "r←1 ⎕NQ't' event i", ":EndFor"),
    fix("r←idle ms;w", "'w'⎕WC'Timer' ms('Event' 'Timer' 1)", "r←⎕DQ'w'"),
])

ROWS = measure.chosen([
    ("100,000 events, queued and then run", "queued 1000", SECOND, "a second", 1),
    ("100,000 events, each queued by the last", "chained 1002", SECOND, "a second", 1),
    ("100,000 events that run an expression", "queued 1003", SECOND, "a second", 1),
    ("100,000 events by 1 ⎕NQ", "at_once 1000", SECOND, "a second", 1),
])
for (name, _, limit, beside, aim), ours in zip(ROWS, measure.apl(SETUP, [row[1] for row in ROWS])):
    measure.show(name, ours, limit, beside, aim)

for name, in measure.chosen([("an idle ⎕DQ",)]):
    used = measure.session(f"{SETUP}\nbefore←⎕AI ⋄ z←idle {IDLE_MS} ⋄ 2⊃⎕AI-before").split()[-1]
    measure.show(name, float(used), IDLE_MS, "the time that it waits", 0.01)
