"""Random APL programs that always end (one in a thousand only after nesting an array twenty times over), for tests
that compare the roads through the interpreter.

A program defines some functions, calls them, looks at what an error left suspended, changes what names mean and calls
them again. Its few names clash all the time. Expressions meet arrays of all types instead.

To cover a new shortcut, add a row to one of the tables: a weight and a pattern in which <kind> stands for a random
phrase of that kind (a table's name, or a method of Program). Rows without such a <kind> of their own table end the
nesting.
"""
import random
import re

NUMBERS = ["0", "1", "1", "2", "2", "3", "5", "¯1", "¯7", "127", "128", "300", "40000"]
AWKWARD = ["0.5", "¯2.25", "2147483647", "¯2147483648", "1E15", "1E308", "1E¯300", "1.00000000000001", "3J4", "'c'"]

PHRASES = {
    "number": [  # usually a single number
        (30, "<small>"), (3, "<awkward>"), (40, "<name>"), (25, "<argument>"), (2, "⎕IO"), (3, "e.f"), (1, "e.n.f"),
        (1, "#.a"), (1, "⎕CT"), (1, "(⎕DR <any>)"),
        (40, "(<number><scalar><number>)"), (6, "(<monadic><number>)"), (6, "(<fold>/<vector>)"), (3, "(≢<any>)"),
        (3, "(⊃<vector>)"), (1, "(⊃⌽<vector>)"), (1, "(⊃⍋<vector>)"), (1, "(⊃⍒<any>)"), (1, "(≡<any>)"), (5, "<vector_name>[<index>]"), (2, "m[<index>;<index>]"),
        (2, "(<index>⊃<vector>)"), (1, "(<index>⌷<vector>)"), (22, "(<function> <number>)"),
        (12, "(<number> <function> <number>)"), (4, "(<name>←<number>)"), (1, "(<name>+←<number>)"),
        (2, "(<function>/<vector>)"), (1, "(≢⊃{⍺,<small>,⍵}/<any>)"), (2, "(<function>⍣2⊢<number>)"), (2, "(<number> <function>⍣<few>⊢<number>)"),
        (3, "(<function>⍣<ending>⊢<number>)"), (1, "(<number> <function>⍣<ending>⊢<number>)"), (1, "(<any>≡<any>)"), (1, "(<vector>+.×<vector>)"),
        (2, "(<any>⊢<number>)"), (2, "(<number>⊣<any>)"), (1, "(⍎'a')"), (1, "(≢⎕SI)"), (1, "nil"),
        (1, "(⎕UCS'a')"), (1, "(2⊥<vector>)"), (1, "(⌊0.5+<number>)"), (1, "(+/∧\\<vector>>0)"), (1, "<any>"),
        (2, "<space>.nil"), (2, "<instance>.P"), (2, "<space>.b"), (2, "<instance>[<index>]"), (1, "(<index>⌷<instance>)"), (1, "##.b"), (1, "<space>.v[<index>]"), (1, "⎕ML"),
        (1, "(⎕NC'x')"), (2, "(⊃⎕NC'⍺')"), (2, "(<letter>=<letter>)"), (1, "(<letter>∊⎕D,'ab')"), (1, "(<number>∊<vector>)"), (1, "K.s"),
        (1, "(two <number> <number>)"), (1, "(≢log)"), (2, "(log⍳⊂<any>)"), (2, "((⊂<any>)∊log)"), (1, "(<index>⊃<any> <number> 3)"),
        (4, "<asked>"), (2, "(<number><rare><number>)"), (1, "(<rare_fold>/<vector>)"), (1, "(<circle>○<number>)"), (1, "(?<few>)"), (1, "(⍎⍕<number>)"),
        (1, "(<index>⊃<executed>)"), (1, "(<space> <space>).b"), (1, "(+/(<space> <space>).(b+≢v))"), (1, "e.(a+≢v)"), (1, "(e.{⍵+a}<number>)"),
        (2, "(<new>).b"), (2, "(<function> queue <vector>)"), (2, "(<function> listed <any>)"), (2, "(<function> relisted <any>)"), (1, "(#.abs <number>)"), (3, "(abs <number>)"), (2, "(+/abs¨<vector>)"),
        (6, "<picked>.b"), (1, "<picked>.nil"), (1, "(<picked>.g <number>)"), (3, "(<index>⊃<picked>.(b a))"), (3, "<name>.b"),
        (1, "(≢<space>)"), (1, "(<space>≡⊃ks)"),
    ],
    "picked": [(2, "(<one_index>⊃ks)"), (1, "ks[<one_index>]"), (2, "(⊃ks)"), (1, "(⊃<name>)")],
    "one_index": [(4, "1"), (2, "<name>"), (2, "<argument>"), (1, "2"), (1, "4")],
    "vector": [  # usually of three items
        (20, "<vector_name>"), (8, "1 2 3"), (3, "1 0 1"), (2, "0.5 ¯1 300"), (4, "(⍳3)"), (2, "e.v"),
        (8, "(<number> <number> <number>)"), (2, "(<number> 4 5)"), (8, "(<vector><scalar><number>)"),
        (8, "(<number><scalar><vector>)"), (8, "(<vector><scalar><vector>)"), (3, "(<monadic><vector>)"), (4, "(⌽<vector>)"),
        (8, "(<function>¨<vector>)"), (4, "(<number> <function>¨<vector>)"), (2, "(<vector> <function>¨<vector>)"),
        (3, "(<vector><function>⌸<vector>)"), (2, "(<function>⌸<vector>)"), (2, "({<name>←≢⍵ ⋄ <direct_result>}⌸1 2 1 3 2)"),
        (3, "(<number>,<number>,<number>)"), (2, "(3↑<number>,<vector>)"), (2, "(<fold>\\<vector>)"), (2, "(3⍴<any>)"),
        (2, "<vector_name>[3 1 2]"), (1, "m[<index>;]"), (1, "(3↑(<vector>>1)/<vector>)"), (1, "(<vector>-⍨<vector>)"),
        (1, "(<number>∘+<vector>)"), (1, "({⍵[⍋⍵]}<vector>)"), (1, "(1⊥[1]<vector>)"), (3, "(<scalar><with_array>⊢<vector>)"), (3, "((⊢<scalar><fold>/)<vector>)"),
        (1, "(+/[1]m)"), (1, "(3⌊⍨<vector_name>←<vector>)"), (2, "(<cut><vector>)"), (1, "(<vector><rare><vector>)"), (1, "(3?9)"), (1, "(1 1⍉m)"), (1, "(10 10 10⊤<number>)"), (1, "(m+.×<vector>)"),
        (2, "(<function>@<index>⊢<vector>)"), (2, "(<function>@<part>⊢<vector>)"), (1, "(<vector><function>@(<compare>∘<number>)<vector>)"),
        (2, "(<function>⍤<repeats>⊢m)"), (1, "(<vector><function>⍤<repeats>⊢m)"), (2, "(<vector>∘.<function><vector>)"), (3, "(<function>¨¨<vector><vector>)"), (1, "({+/⍵}⌺3⊢<vector>)"), (1, "(<vector>[⍋<vector>])"), (1, "(<index>⌷[<bit>]m)"), (1, "<executed>"), (1, "(⍎⍕<vector>)"), (1, "(⍎¨⍕<vector>)"), (1, "(⍎¨⍕¨<vector>)"), (1, "<any>"),
    ],
    "faulty": [  # a place that may lie outside, characters that may meet a function of numbers
        (3, "<vector_name>[<number>]<scalar>←<number>"), (2, "<vector_name>[<index> <number>]←<number>"), (1, "m[<number>;]<scalar>←<any>"),
        (2, "<name>←<vector_name>[<index> <number>]"), (2, "<name>←<number>⌷<vector>"), (1, "<name>←<index> <number>⌷m"),
        (2, "<name>←<number>⊃<vector>"), (2, "<name>←<index> <number>⊃<vector><vector>"), (3, "<name>←<letter><scalar><any>"), (1, "<name>←<monadic>'ab'"),
    ],
    "any": [
        (20, "<name>"), (2, "⍬"), (2, "''"), (2, "'abc'"), (1, "m"), (1, "e"), (1, "⎕NULL"), (1, "(,5)"),
        (20, "<number>"), (20, "<vector>"), (5, "(<any> <any>)"), (2, "(⊂<any>)"), (3, "(<function>¨<any>)"),
        (2, "(<any>,<any>)"), (1, "({⍺,'-',⍵}/<any>)"), (1, "({⍺,⍵}/<any>)"), (1, "(<vector>∘.<scalar><vector>)"), (2, "(⊃<any>)"), (1, "(≢¨<any>)"), (1, "(0⍴<any>)"), (2, "(<any><function>⌸<any>)"), (1, "({⍺(≢⍵)}⌸<any>)"),
        (2, "(<any><scalar><any>)"), (1, "(<fold>/<any>)"), (1, "(⌽<any>)"), (1, "(<number> <number>[<index>])"),
        (1, "(1↓<any>)"), (1, "((1≡<test>)/<any>)"), (2, "<letter>"), (1, "<space>"), (1, "(two¨<any> <vector>)"),
        (2, "(+/{⍵<scalar><name>}¨50⍴<vector>)"),
        (2, "<asked_more>"), (2, "(<function>⌺2 2⊢m)"), (1, "(m<scalar>[<index>]<vector>)"), (1, "(⍕<any>)"), (1, "({⍺ ⍵}⌸<any>)"), (1, "<executed>"), (1, "(<function>&<number>)"),
        (8, "<short>"), (12, "(<derived> <small_array>)"), (8, "(<small_array> <derived> <small_array>)"),
        (6, "(<derived><with_array>⊢<small_array>)"), (3, "(<derived> <callee> <vector>)"), (2, "(<derived> <derived> <vector>)"),
        (2, "(+/∊{<assignment> ⋄ ⍵,<number>}⍣3⊢200⍴<vector>)"), (2, "({v←⍵ ⋄ v[<index>]←<number> ⋄ <name>←3 ⋄ +/v}200⍴<vector>)"),
        (2, "(+/∊(200⍴<vector>){⍵≤0:⍺ ⋄ <assignment> ⋄ (⍺,<number>)∇ ⍵-1}3)"), (1, "(⊃⌽70⍴<any>)"),
        (2, "(+/∊3{⍺≤0:⍵ ⋄ <assignment> ⋄ (⍺-1+0×<number>)∇⍵,<number>}200⍴<vector>)"), (1, "(<function>¨<name>←<vector>)"),
        (2, "({(v x)←⍵ ⋄ v[<index>]+←<number> ⋄ <name>←3 ⋄ +/v}(200⍴<vector>)<number>)"),
    ],
    "rare": [(1, c) for c in "∧∨⍲⍱!*⍟○"],
    "rare_fold": [(1, c) for c in "∧∨≠=|<"],
    "circle": [(1, c) for c in ["1", "2", "¯1", "0", "4", "9", "11"]],
    "cut": [(1, "<bit> 1 <bit>/"), (1, "2↑"), (1, "¯2↑"), (1, "1↓"), (1, "¯1↓"), (1, "⌽"), (1, "1⌽"), (1, "(⊂<index>)⌷"), (1, "(⊂<index> 1)⌷"), (1, "<index>⊃⊂"), (1, "0↓"), (1, "3 1⍴")],
    "asked": [(1, text) for text in ["⎕EN", "⎕DMX.EN", "(≢⎕XSI)", "(≢⎕LC)", "(⊃⎕LC)", "⎕FR", "⎕DIV", "⎕DCT", "⎕TID", "(⊃⌽⎕VFI'3 4')", "(⎕DR <number>)", "(≢⎕NL 2)", "(≢⎕NL ¯3)",
                                     "(≢⎕CR'f0')", "(≢⎕NR'f1')", "⎕THIS.a", "(⍎'b')", "(⎕C'A')", "(⎕NC⊂'f0')", "(≢⎕FMT <any>)", "(⎕JSON'[1,2]')", "(≢⎕SI)"]],
    "asked_more": [(1, text) for text in ["⎕SI", "⎕LC", "⎕XSI", "(⎕NL 2)", "(⎕NL ¯2.1)", "⎕DM", "⎕DMX.Message", "⎕TRAP", "(⎕DR¨<any>)", "(('b'⎕R'x')'abc')", "(('a|b'⎕R{⍵.Match,⍕a})'abc')",
                                          "(('.'⎕S{a←⍵.Offsets ⋄ ≢a})'abc')", "(⎕FMT <number>)", "('I5'⎕FMT <vector>)", "(1 60⎕DT <number>)", "(⎕C <any>)", "(1⎕JSON <vector>)", "(⎕UCS 97 98)", "(⎕NC 'a' 'f0' 'e')"]],
    "small_array": [(4, "<vector_name>"), (2, "m"), (2, "<argument>"), (2, "<vector>"), (1, "<any>")],
    "derived": [  # of operators and trains that are written in the line
        (8, "<scalar>"), (3, "⊢"), (2, "<looking>"), (1, "⊣"), (1, ","), (1, "⍋"), (1, "⊂"), (1, "tacit"), (1, "<callee>"), (1, "⎕C"),
        (3, "<fold>/"), (8, "(<derived> <derived> <derived>)"), (4, "(<derived> <derived>)"), (4, "(<array_operand> <scalar> <derived>)"),
        (1, "(<derived> <scalar> <derived> <scalar> <derived>)"), (4, "<derived>∘<derived>"), (2, "<derived>⍤<derived>"),
        (2, "<derived>⍥<derived>"), (4, "<array_operand>∘<scalar>"), (4, "(<derived><with_array>)"), (2, "<derived>¨"),
        (2, "<derived>⍨"), (1, "<array_operand>⍨"), (3, "<fold>/[<array_operand>]"), (2, "<looking>[<array_operand>]"),
        (1, ",[0.5]"), (1, "∘.<scalar>"), (1, "<fold>.<scalar>"), (2, "(<array_operand>@<index>)"), (1, "(-@(1∘<compare>))"),
        (1, "(⌊⍣≡)"), (1, "(<derived>)"), (1, "(<derived>)/"), (1, "/"), (1, "/⍨"), (1, "⌿[1]"), (1, "<braces>∘<derived>"),
    ],
    "with_array": [(2, "⍤<index>"), (1, "⍤0 1"), (1, "⍤<array_operand>"), (2, "⍣<repeats>"), (1, "⍣<test>"), (1, "⍣¯1"),
                   (2, "@<index>"), (2, "∘<array_operand>")],
    "array_operand": [(4, "1"), (2, "2"), (3, "<name>"), (2, "<argument>"), (1, "<vector_name>"), (1, "⎕IO"), (1, "1 2 3"),
                      (1, "e"), (1, "e.f"), (1, "nil"), (1, "a b"), (1, "(<number>)"), (2, "(<name> <one_index>)")],
    "ending": [(6, "{(ends 0)∨⍺≡⍵}"), (2, "{ends 0:1 ⋄ <test>}"), (2, "ends")],  # also if the function itself uses it
    "test": [(30, "(<number><compare><number>)"), (3, "1"), (2, "0"), (1, "(,1)"), (4, "(<test>∧<test>)"),
             (2, "(~<test>)"), (2, "(0=≢<any>)"), (2, "(0=≡<any>)"), (1, "<number>")],
    "short": [  # what has a short way for few whole numbers or characters
        (6, "<vector>"), (4, "<small>"), (3, "'abca'"), (2, "'a⍳b'"), (2, "<letter>"), (1, "⍬"), (1, "''"), (2, "(,<small>)"),
        (2, "1 0 1"), (1, "(25⍴<vector>)"), (1, "2147483647 ¯2147483648 0"), (1, "(⍳<small>)"),
        (12, "(<short><structural><short>)"), (5, "(<small><structural><short>)"), (6, "(<short><scalar><short>)"),
        (2, "(<short>=<short>)"), (1, "(<short>∧<short>)"), (2, "(<monadic><short>)"), (4, "(<looking><short>)"),
        (2, "(<short>)[<short>]"), (2, "(<short>)[2 1]"), (2, "(1 0 1/<short>)"),
    ],
    "structural": [(4, ","), (1, "{(⌊⍺)⌽⍵}"), (1, "⌽"), (1, "↓"), (1, "∊"), (1, "⍳"), (1, "≡"), (1, "⊃"), (1, "{(¯1⌈2⌊⍺)/⍵}"), (1, "{(¯9⌈9⌊⍺)↑⍵}")],
    "looking": [(1, c) for c in "⌽⊃≢⍴⊖"],
    "letter": [(3, "'a'"), (1, "'⍳'"), (1, "'1'"), (3, "'ab⍳'[<index>]"), (1, "(<index>⊃'ab1')")],
    "space": [(2, "e"), (2, "<instance>"), (1, "#")],
    "held_space": [(2, "<space>"), (1, "<picked>"), (3, "<name>"), (1, "(⎕NS'')"), (1, "(⊃<any>)")],
    "instance": [(2, "k"), (1, "k2"), (1, "#.k")],
    "new": [(6, "⎕NEW #.M <number>"), (3, "⎕NEW #.M(<number> <number>)"), (2, "⎕NEW #.M"), (2, "⎕NEW #.K"),
            (2, "⎕NEW #.N <number>"), (1, "⎕NEW <any>"), (1, "⎕NEW #.M <any>"), (1, "⎕NEW #.K 1"), (1, "#.M.make <number>")],
    "case": [(6, "<small>"), (2, "<letter>"), (1, "<any>")],
    "index": [(10, "1"), (10, "2"), (3, "3"), (6, "(⎕IO+3|⌊<number>)"), (1, "<number>")],
    "function": [(30, "<callee>"), (10, "<braces>"), (3, "<scalar>"), (2, "(<function> op)"), (10, "<operated>"),
                 (1, "(<function> top)"),
                 (1, "(<function>∘<function>)"), (1, "(<function>⍨)"), (1, "e.g"), (1, "(⊢+<function>)"), (5, "<composed>"),
                 (6, "e.<callee>"), (1, "#.<callee>"), (6, "<instance>.<method>"), (1, "K.shared"), (1, "bound")],
    "composed": [(3, "(<part> <part> <part>)"), (2, "(<part> <part>)"), (2, "(<part>∘<part>)"), (1, "(<part>⍥<part>)"), (1, "(<part>⍤<part>)"),
                 (1, "(<part>⍨)"), (2, "(<array_operand>∘<part>)"), (1, "(<part>∘<array_operand>)"), (1, "(<array_operand> <part> <part>)"),
                 (2, "(<part>¨)"), (1, "<part>⍤<repeats>"), (1, "(<part>@<index>)"), (1, "(∘.<part>)"),
                 (1, "(<part>/)"), (1, "(<part>\\)"), (1, "(2 <part>/⊢)"), (1, "(<part>.<part>)")],
    "part": [(6, "<callee>"), (2, "<scalar>"), (1, "<braces>"), (1, "⊢"), (1, "e.<callee>"), (1, "<composed>"), (1, "{⍺←1 ⋄ ⍺÷⍵}")],
    "operated": [(6, "<operand> twice"), (2, "(<operand> twice)"), (3, "<operand> until <operand>"), (2, "(<operand> times <index>)"),
                 (1, "<operand> peek"), (1, "<array_operand> twice"), (1, "<operand> twice twice"), (1, "<operand> passed")],
    "operand": [(4, "<callee>"), (4, "<braces>"), (3, "{⍵+<name>}"), (3, "<monadic>"), (1, "free"), (1, "<derived>"), (1, "{⍵-1}¨")],
    "scalar": [(12, "+"), (8, "-"), (6, "×"), (2, "÷"), (2, "⌈"), (2, "⌊"), (3, "|"), (3, "<compare>"), (1, "*")],
    "compare": [(1, c) for c in "<≤=≥>≠"],
    "monadic": [(3, c) for c in "-|×⌊⌈+⊢"] + [(1, "÷"), (1, "~")],
    "fold": [(4, "+"), (2, "⌈"), (1, "⌊"), (1, "-"), (1, "×")],
    "assignment": [
        (30, "<name>←<number>"), (6, "<name>←<number><scalar><number>"), (6, "<name>←<function> <number>"),
        (8, "<vector_name>←<vector>"), (8, "<name><scalar>←<number>"), (5, "<vector_name>[<index>]←<number>"),
        (2, "<vector_name>[<index>]+←<number>"), (2, "w←v ⋄ v[<index>]<scalar>←<number>"), (1, "m[<index>;<index>]←<number>"), (1, "<vector_name>[1 2]←<number>"),
        (3, "log,←<number>"), (1, "log,←⊂<any>"), (3, "log←log,<number>"), (2, "log←log,⊂<any>"),
        (3, "<name>←<held_space>"), (3, "ks,←<held_space>"), (1, "ks←ks,<held_space>"), (1, "ks←⌽ks"), (1, "ks←1↓ks"), (2, "<held_space>.(a b)←<number> <any>"),
        (2, "<name>.(b c)←<number><held_space>"), (1, "<held_space>.(b a)←<name>"),
        (1, "<space>.log←<space>.log,<number>"), (1, "m←m⍪<vector>"), (2, "(<index>⊃<vector_name>)←<number>"), (1, "(<index>⊃log)←<any>"), (3, "<name> <name>←<number> <number>"),
        (2, "(<name> <name> <name>)←<vector>"), (1, "<name> <name>←<any>"), (2, "<name>←<name>←<number>"),
        (3, "e.f←<number>"), (1, "e.n.f+←<number>"), (1, "e.v←<vector>"), (1, "<name>←<any>"), (1, "(1↑<vector_name>)←<number>"),
        (1, "⎕IO←<bit>"), (1, "⎕CT←0"), (1, "⎕FR←1287"), (1, "⎕DIV←1"), (1, "⎕ML←2"), (2, "⎕←<any>"), (1, "_←⎕EX'<name>'"),
        (3, "(<cut><vector_name>)←<number>"), (2, "(<cut><vector_name>)<scalar>←<number>"), (1, "(<cut>m)←<number>"), (1, "(,m)←<number>"), (1, "(1 1⍉m)←<vector>"), (1, "(1 1⍉m)+←1"),
        (2, "m[<index>;]←<vector>"), (1, "m[;<index>]<scalar>←<vector>"), (1, "m[(1 2)(2 3)]←<number>"), (1, "(<index> <index>⌷m)←<number>"), (1, "((m>4)/,m)←<number>"), (1, "(<index>⊃<vector_name>)+←<number>"),
        (1, "(<name>(<name> <name>))←<number>(<number> <number>)"), (1, "e.(a v)←<number><vector>"), (2, "(e k).b←<number>"), (1, "(e k).b+←<number> <number>"), (1, "e.(a+←1)"), (1, "<space>.(b←a)"),
        (1, "<name>←<name>{≢⍺⍺ ⍵}<number>"), (1, "<vector_name>←(<number>@<index>)<vector>"), (1, "_←<executed>"), (1, "⎕DCT←0"), (1, "⎕CT←1E¯10"), (1, "⎕PP←<index>"), (1, "⎕RL←7"), (1, "⎕ML←<index>"),
        (1, "_←⎕SHADOW'<name>'"), (1, "<name>←2⊃⎕VFI'1 2 x'"), (1, "_←⎕FX'r←f0 y' 'r←y+<name>'"), (1, "f0←{⍵+<name>}"), (1, "<name>←⊃⎕TSYNC <function>&<number>"), (1, "⎕TRAP←11 'C' '<name>←7'"),
        (1, "⎕IO ⎕ML←<bit> <index>"), (1, "⎕IO←<number>"), (2, "<space>.b←<number>"), (1, "<space>.v[<index>]←<number>"),
        (1, "<space>.log,←<number>"), (1, "log↓⍨←¯1"), (4, "<picked>.b<scalar>←<number>"), (3, "<picked>.b←<number>"),
        (1, "<picked>.v[<index>]←<number>"), (1, "<picked>.log,←<number>"), (1, "ks←⌽ks"), (1, "(<index>⊃ks)←<number>"),
        (2, "log←(⊂<any>),log"), (1, "log←<any>,log"), (3, "log←<index>↓log"), (1, "<space>.log←1↓<space>.log"), (1, "log↓⍨←<index>"), (1, "log,⍨←<any>"), (1, "<vector_name>⌽⍨←<number>"), (1, "<name>-⍨←<number>"),
        (1, "<vector_name>/⍨←1"), (1, "<name>⊢←<number>"), (1, "k←<instance>"), (1, "<name>←<space> ⋄ <name>.b+←1"),
        (3, "<name>∘←<number>"), (1, "<vector_name>[<index>]∘←<number>"), (1, "_←⍎'<name>←<small>'"),
        (1, "<instance>[<index>]←<number>"), (1, "(<index>⌷<instance>)←<number>"),
        (2, "<name>←<callee> <name>←<number>"), (1, "<callee> <space>.b←<number>"), (1, "<callee> <vector_name>[<index>]←<number>"),
        (2, "<vector_name>[<index> <index>]<scalar>←<vector_or_number>"), (2, "m[<index>;]<scalar>←<vector_or_number>"), (1, "<vector_name>[⍸<vector_name>><number>]<scalar>←<number>"),
        (2, "(⊃<end><vector_name>)<scalar>←<number>"), (1, "(⊃<end><vector_name>)←<any>"), (2, "(⊃<end>log),←<any>"), (2, "(⊃<end>log)<scalar>←<any>"),
        (1, "<vector_name>[<name>←<index>]←<number>"), (1, "m[<name>←<index>;<index>]+←<number>"),
        (1, "k k2←k2 k"), (3, "⎕←<short>"), (1, "<vector_name>[<short>]←<short>"), (2, "<vector_name>[3 1 2]←<vector>"),
        (1, "log←'abc' ⋄ log,←<short> ⋄ log[2]←<letter>"), (1, "(<name> <name>)←two <vector>"), (1, "<name>←⎕NEW D <small> ⋄ <name>←¯3↑log"),
        (2, "<name>←⎕NEW D <small> ⋄ <name>←(≢log)<scalar>(<name>←<number>)"), (1, "<name>←(≢log),{a←⎕NEW D ⍵ ⋄ b}<small>"),
        (5, "q←<new> ⋄ <name>←q.b"), (1, "q←{<new>}<number> ⋄ ⎕←q"),
        (2, "q←⎕NS'' ⋄ q.p←<any> ⋄ q.s←⎕NS ⍬ ⋄ q.s.t←<number> ⋄ q.p←q.s.t ⋄ ⎕←q q.s(q.⎕NL 2 9)q.p q.⎕IO"),
        (1, "q←⎕NS 0⍴<any> ⋄ q.p.t←1"),
        (2, "log⊢←log,<any>"), (2, "m[⊂<index> <index>]←<number>"), (2, "(<number>⊃log)←<any>"), (2, "(<index> <index>⊃log)←<any>"),
        (2, "(<index>⊃log),←<any>"), (1, "(<index> <index>⊃log)⍪←<any>"), (2, "log[<index>],←<any>"), (1, "(<any>⌷m)←<any>"), (1, "((<callee> <index>)⊃log)←3"),
        (2, "(<index> <index>⊃log)<scalar>←<number>"), (2, "(<index>⊃log)<scalar>←<vector>"), (1, "log[<index>]<scalar>←<number>"), (1, "(<index> <index>⌷m)<scalar>←<number>"), (1, "m[⊂<index> <index>]<scalar>←<number>"),
        (6, "log←<vector>(<any> <vector>)<any> ⋄ <in_list>"), (4, "log←<vector>(<any> <vector>)<any> ⋄ <name>←log ⋄ <in_list> ⋄ ⎕←<name>"), (2, "<in_list>"),
    ],
    "end": [(1, "⌽"), (1, "")],
    "in_list": [
        (3, "(<one_index>⊃log)↓⍨←<index>"), (1, "(<one_index>⊃log)↓⍨←<any>"), (1, "(⊃<end>log)↓⍨←<index>"), (1, "(<index>⌷log)↓⍨←<index>"),
        (3, "(<one_index>⊃<one_index>⊃log)←<any>"), (2, "(<one_index>⊃<one_index>⊃log)<scalar>←<number>"), (1, "(<one_index>⊃<one_index>⊃log)↓⍨←<index>"),
        (1, "(<one_index>⊃<one_index>⊃log),←<any>"), (1, "(<one_index>⊃<one_index>⊃<one_index>⊃log)←<any>"), (3, "(<one_index>⊃log)[<index>]←<any>"),
        (2, "(<one_index>⊃log)[<index>]<scalar>←<number>"), (1, "(<one_index>⊃log)[<index>],←<any>"), (1, "(<one_index>⊃log)[<index>;1]←<any>"), (2, "log←log[⍋log]"),
    ],
    "vector_or_number": [(2, "<number>"), (1, "<vector>"), (1, "(2↑<vector>)")],
    "error_numbers": [(3, "0"), (2, "11"), (1, "5 3 11"), (1, "(<function> 11)"), (1, "<any>")],
    "bit": [(1, "0"), (1, "1")],
    "direct_statement": [
        (30, "<assignment>"), (12, "<test>:<number>"), (2, "<test>:<name>←<number>"), (2, "<test>:<function> <number>"),
        (1, "0::<number>"), (3, "<error_numbers>::<direct_result>"),  (2, "local←<braces> ⋄ <name>←local <number>"), (1, "<name>←{⍵+1}"), (1, "<test>:⎕SIGNAL 11"),
        (4, "local←<braces> ⋄ <assignment> ⋄ <name>←{<test>:local ⍵ ⋄ +/local¨<vector>}<number>"), (2, "⎕IO←<bit>"),
        (3, "tacit←<derived> ⋄ <name>←tacit <vector>"), (1, "0=⎕NC'⍺':⎕NC'⍺'"),
        (2, "local←<braces> ⋄ <name>←local twice <number>"), (1, "<test>:<operated> <number>"),
        (1, "<name>←{a←1 ⋄ ⎕IO←0 ⋄ 11::a b ⎕IO ⋄ a b ⎕IO←⍵ 2 1 ⋄ 5::a ⋄ a←÷<bit> ⋄ a+<vector>,⍳<bit>}3"),
        (2, "<name>←{<error_numbers>::a ⍵ ⎕EN ⋄ a←⍵ ⋄ {⍵≤<bit>:⎕SIGNAL 3+8×<bit> ⋄ a←÷⍵-1 ⋄ ⍵}a}¨<vector>"),
        (2, "<name>←{3 11::⎕DM ⋄ <vector_name>[<number>]÷<number>}3"), (2, "<name>←{0::⎕DM ⋄ <faulty> ⋄ 1}3"), (1, "<name>←{11::⍵ a ⋄ a←⍵ ⋄ ⍵≤0:÷<bit> ⋄ ∇ ⍵-1}3"),
        (2, "local←<braces> ⋄ <test>:local <number>"), (1, "<test>:<space>.nil"), (1, "<test>:<instance>.P"),
        (2, "down←{⍵≤0:<number> ⋄ <assignment> ⋄ down ⍵-1} ⋄ <name>←down 3"), (1, "f0←<leaf> ⋄ <name>←<callee> <number>"),
        (1, "<own>←<braces> ⋄ <name>←e.{#.<own> ⍵}<number>"),
        (1, "1:<number>"), (1, "0:<number>"), (1, "<error_numbers>::⎕DMX.EN"), (1, "<name>←{⍺←<number> ⋄ ⍺+⍵}<number>"), (1, "<name>←<number>{⍺←<name>←9 ⋄ ⍺+⍵}<number>"), (1, "<name>←{⍵⍵ ⍺⍺ ⍵}"),
        (1, "<name>←{⍺←⊢ ⋄ ⍺ - ⍵}<number>"), (1, "⎕SHADOW'<name>'"), (1, "<name>←{⍵≤0:⍺ ⋄ (⍺+⍵)∇ ⍵-1}⍨3"), (1, "<name>←<number>{⍵≤0:⍺ ⋄ <assignment> ⋄ (⍺+a)∇ ⍵-1}3"),
        (1, "<name>←{⍺⍺ ⍵}{⍵≤0:<number> ⋄ <name>←⍵ ⋄ ∇ ⍵-1}3"), (1, "<name>←{⍵≤0:⍺⍺ ⍵ ⋄ ∇ ⍵-1}"), (1, "<name>←<operand>{⍵≤0:⍺⍺ ⍵ ⋄ <assignment> ⋄ ∇ ⍵-1}3"),
    ],
    "direct_result": [(10, "<number>"), (6, "<number><scalar><number>"), (4, "<function> <number>"), (2, "<name>←<number>"),
                      (1, "⊢<function> <number>"), (1, "<any>"), (1, "<function>¨<vector>")],
    "line": [
        (50, "<assignment>"), (8, "<assignment> ⋄ <assignment>"), (3, "<function> <number>"), (1, "<any>"), (1, "→(1≡<test>)/0"),
        (1, "→(1≡<test>)⍴last"), (1, "⍝ nothing"),
        (5, ":If <test>\n<line>\n:EndIf"), (4, ":If <test>\n<line>\n:Else\n<line>\n:End"),
        (2, ":If <test>\n:AndIf <test>\n<line>\n:ElseIf <test>\n:OrIf <test>\n<line>\n:Else\n<line>\n:EndIf"),
        (2, ":If <test> ⋄ <assignment> ⋄ :ElseIf <test> ⋄ <assignment> ⋄ :EndIf"), (1, ":If <test> ⋄ :Return ⋄ :EndIf"),
        (6, ":For <name> :In <vector>\n<line>\n<in_loop>\n:EndFor"), (2, ":For <name> :In <any> ⋄ <assignment> ⋄ :End"),
        (1, ":For <name> <name> :InEach <vector> <vector>\n<line>\n:EndFor"), (8, "<counted_loop>"),
        (1, ":Select <number>\n:Case 1\n<line>\n:CaseList 0 2\n<line>\n:Else\n<line>\n:EndSelect"),
        (2, ":Trap 0\n<line>\n<line>\n:Else\n⎕DM\n:EndTrap"), (1, ":With e\nf+←1\n:EndWith"),
        (4, ":Select <case>\n:Case <case>\n<line>\n:CaseList <case> <case>\n<line>\n:End"), (1, "nil"), (1, "<space>.nil"),
        (1, ":Select <case> ⋄ :CaseList <any> ⋄ <assignment> ⋄ :Else ⋄ <assignment> ⋄ :EndSelect"), (1, "<instance>.P"),
        (2, ":For <name> <name> :In (<number> <number>)(<any> 2)<any>\n<line>\n<in_loop>\n:EndFor"), (1, "quiet"),
        (1, ":For(<name> <name>):InEach <any> <vector>\n<in_loop>\n:End"), (1, ":If <test> ⋄ :GoTo last ⋄ :End"),
        (1, ":For <name> :In 'ab⍳'\n<line>\n<in_loop>\n:EndFor"), (1, ":For k :In k k2\n<line>\n:EndFor"),
        (1, ":Trap 11 5 3\n<line>\n:Case 11\n<line>\n:EndTrap"), (1, "<new>"),
        (2, ":Trap 3 11\n<name>←<vector_name>[<number>]÷<bit>×m[<index>;<number>]\n:Else\n⎕←⎕DM,⎕DMX.(EN Message InternalLocation)\n:EndTrap"),
        (2, ":Trap 0\n<faulty>\n:Else\n⎕←⎕DM,⎕DMX.(EN Message InternalLocation)\n:EndTrap"), (1, "<faulty>"),
        (3, ":Trap 11\n:Trap 5 6\n<line>\n:EndTrap\n<assignment>\n<name>←÷<bit>\n:EndTrap"),
        (2, ":For i :In ⍳5\n:Trap 3 11\n:Select i\n:Case 2\n<line>\n:EndSelect\n<name>←÷i-<bit>\n:Else\nlog,←i ⎕EN\n:EndTrap\n:EndFor"),
        (1, ":With <space>\n<assignment>\n<line>\n:EndWith"), (1, ":Hold 'a'\n<line>\n:EndHold"), (1, ":Disposable ⎕NS''\n<line>\n:EndDisposable"), (1, ":Section x\n<line>\n:EndSection"),
        (1, ":Repeat\n<line>\n:Until 1"), (1, ":If ~<test>\n:OrIf <test>\n:AndIf <test>\n<line>\n:End"), (1, ":Trap 0 ⋄ <assignment> ⋄ :Else ⋄ ⎕←⎕DMX.(EN EM Message) ⋄ :EndTrap"),
        (1, ":Trap 0\n<line>\n⎕SIGNAL <few>\n:Case <few>\n<line>\n:Else\n⎕←⎕EN\n:EndTrap"), (1, ":GoTo (1≡<test>)/last"), (1, "⎕SIGNAL(1≡<test>)/11"), (1, "⎕SIGNAL⊂('EN' 11)('Message' 'own')"),
        (1, ":Trap <any> ⋄ <assignment> ⋄ ⎕←⎕TRAP ⋄ :End"), (1, ":Trap 0\n→(1≡<test>)/last\n<line>\n:End"),
    ],
    "in_loop": [(6, "<assignment>"), (1, ":If <test> ⋄ :Leave ⋄ :End"), (1, ":If <test>\n:Continue\n:End\n<assignment>"),
                (2, ":Select <case>\n:Case 1\n:Continue\n:Case 2\n:Leave\n:Else\n<line>\n:EndSelect\n<assignment>"),
                (1, ":Trap 0\n<in_loop>\n:EndTrap"), (1, ":Trap 11\n→((1≡<test>)∧~ends 0)/2+⊃⎕LC\n:EndTrap\n<assignment>")],
    "call": [(6, "<callee> <number>"), (4, "<number> <callee> <number>"), (3, "<callee>¨<vector>"), (1, "<callee> <any>"),
             (3, "+/∊<callee>¨20⍴<vector>"), (2, "+/∊(⍳4)∘.<callee> 9⍴<vector>"), (1, "+/∊<callee>/3 15⍴<vector>"),
             (1, "+/∊<callee>⌿15 2⍴<vector>"), (1, "+/∊<callee>\\9⍴<vector>"), (2, ":For i :In ⍳20 ⋄ a←+/∊<callee> 3|i ⋄ <forget> ⋄ :EndFor ⋄ a"),
             (2, "+/∊2<callee>/9⍴<vector>"), (1, "+/∊2<callee>/3 5⍴<vector>"), (1, "+/∊¯2<callee>⌿5 3⍴<vector>"), (2, "+/∊(9⍴<vector>)<callee>.<callee>9⍴<vector>"), (1, "+/∊<callee>/¨3⍴⊂<vector>"),
             (1, "{+/∊⍵}∘<callee>⍣20⊢1"), (1, ":For i :In ⍳20 ⋄ <assignment> ⋄ b+←i ⋄ :EndFor"),
             (3, ":For i :In ⍳20 ⋄ :Trap 2 3 4 5 11 ⋄ a←+/∊<function> 3|i ⋄ :End ⋄ <forget> ⋄ :EndFor ⋄ a")],
    "forget": [(1, "log b c←⍬ 2 3")],  # what is put into itself at each turn would grow without end
    "change": [(4, "<assignment>"), (2, "_←⎕EX'c' ⋄ c←{⍵×2}"), (2, "_←⎕EX'f0' ⋄ f0←4"),
               (1, "_←⎕EX'twice' ⋄ twice←-"), (1, "twice←{⍺⍺ ⍵⍵ ⍵}"),
               (1, "_←⎕EX'f0' ⋄ f0←-"),
               (1, "_←⎕EX'f0' ⋄ f0←{⍺⍺ ⍵}"), (1, "_←⎕EX'f1' ⋄ _←⎕FX'r←f1' 'r←6'"), (1, "_←1 ⎕STOP'f1'"),
               (1, "_←1 2 ⎕TRACE'f0'"), (1, "_←⎕EX'e.f'"), (1, "e←2⍴e"), (1, "k←e"), (1, "_←⎕EX'e.f0' ⋄ e.f0←4"), (1, "'e'⎕NS'f0' 'a' 'b' 'c' ⋄ e.f0¨⍳20")],
    # Arrays of every type, shape and depth, and what can be done to them.
    "array": [(12, "<five>"), (5, "<other_array>"), (6, "⍵"), (3, "⍺"), (3, "(<computed>)"), (1, "(1↓<array>)")],
    "five": [(1, c) for c in ["bits", "bytes", "shorts", "longs", "(⍳5)", "floats", "near", "complex", "text", "wide", "mixed", "words"]],
    "other_array": [(2, "<small>"), (1, "⍬"), (1, "''"), (1, "(0⍴words)"), (1, "(0 3⍴0)"), (1, "(3 0⍴'')"), (1, "'a'"), (1, "(⊂1 2 3)"),
                    (1, "2J1"), (1, "1E10"), (1, "(,1)"), (2, "(5 3⍴<five>)"), (2, "(70⍴<five>)"), (1, "(2 3 4⍴<five>)"), (1, "(300⍴<five>)"),
                    (1, "(#,4⍴#)"), (1, "(⍳5 1)")],
    "computed": [(6, "<of_one> <array>"), (8, "<array> <of_two> <array>"), (1, "<array>[<array>]"),
                 (1, "k⊣k[2 1]<scalar>←<array>⊣k←<array>"), (1, "k⊣(<selection>k)←<array>⊣k←<array>"),
                 (1, "k⊣(<selection>k)<scalar>←<array>⊣k←<array>"), (2, "(300⍴<array>)<joint><array>"), (1, "<small>↓300⍴<array>"),
                 (1, "<array>{k←⍵ ⋄ (2⊃k)←⍺ ⋄ k[3],←⍺ ⋄ k}300⍴<array>"), (1, "<array>{k←⍵ ⋄ k<joint>←⍺ ⋄ k}300⍴<array>"),
                 (2, "<array>{k←⍵ <array> ⋄ (⊃k)<scalar>←⍺ ⋄ k[2]<scalar>←⍺ ⋄ k}<array>"),
                 (2, "<array>{k←1↓⍵ ⋄ k<joint>←⍺ ⋄ k,←⊂⍺ ⋄ k←k,⍺ ⋄ k,←⍺}<array>")],
    "joint": [(2, ","), (1, "⍪")],
    "selection": [*((1, c) for c in [",", "⌽", "⊖", "⍉", "⍪", "∊", "⊃", "⌷", "2↑", "¯2↑", "1↓", "¯1↓", "1 1↑", "2 ¯1↑", "1⌷", "2 1⌷", "1⌽",
                                     "1 1⍉", "2 1⍉", "4⍴", "2 2⍴", "1 0/", "bits/", "⌽¨", "1↑¨", "2⊃", "2↑[2]", "⌽[1]", "(⊂2 1)⌷"]),
                  (25, "<selection><selection>")],
    "of_one": [*((1, c) for c in "+-×÷*⍟⌈⌊|!○~⍳≢≡⍴⌽⊖⍉∊∪⊃⊂⍋⍒,⍪↑↓⍸"), (1, "⎕C"), (3, "<of_two>/"), (2, "<of_two>⌿"), (2, "<of_two>\\"),
               (1, "2<scalar>/"), (3, "<of_one>¨"), (3, "<each_cell>¨"), (3, "<each_cell>⌸"), (1, "<group>⌸"), (2, "<each_cell>⍣3⊢"),
               (2, "<of_one>⍤1⊢"), (2, "(<of_one> <of_two> <of_one>)"), (5, "{<formula>}¨")],
    "of_two": [*((1, c) for c in "+-×÷*⍟⌈⌊|!<≤=≥>≠∧∨⍳⍴⌽,⍪↑↓⊃∊∪∩≡⌷⍷⊥⊤⍸/⊆~"), (3, "∘.<of_two>"), (3, "<fold>.<of_two>"), (1, "∧.="),
               (2, "<of_two>¨"), (1, "<of_two>⍨"), (2, "<group>⌸"), (2, "{⍺+⍵}¨"), (1, "{⍺,⍵}⍤1"), (1, "{⍺=⍵:⍺ ⋄ ⍵}¨"),
               (3, "{<formula_of_two>}¨"), (3, "{<formula_of_two>}"), (1, "{k←⍺ ⋄ ⍵,k}")],
    # What only reckons with single numbers.
    "formula": [(8, "⍵"), (4, "<small>"), (1, "<awkward>"), (2, "(<reckoning><formula>)"), (8, "(<formula><reckoning><formula>)"),
                (3, "<formula><reckoning><formula>")],
    "formula_of_two": [(1, "⍺<reckoning><formula>"), (1, "<formula><reckoning>⍺"), (1, "(⍺<reckoning>⍵)<reckoning><formula>")],
    "reckoning": [(1, c) for c in "+-×÷⌈⌊|<≤=≥>≠"],
    "each_cell": [(1, "{%s}" % body) for body in ["⍵", "⍵+1", "⍵ ⍵", "≢⍵", "⍵,⍵", "⊂⍵", "k←⍵ ⋄ k,1", "⍵≡1:'a' ⋄ ⍵", "0::⎕EN ⋄ ⍵÷⍵-1"]],
    "group": [(1, "{%s}" % body) for body in ["≢⍵", "+/⍵", "⌈/⍵", "⍺,≢⍵", "⍺(≢⍵)", "⍺", "⊂⍵", "k←≢⍵ ⋄ ⍺ k", "⍺,+/⍵"]],
}

LOOPS = ["N←0\n:While N<3\nN+←1\n<line>\n<in_loop>\n:EndWhile", "N←0\n:Repeat\nN+←1\n<line>\n<in_loop>\n:Until N≥3",
         "N←0\n:While N<4\n:AndIf <test>\nN+←1\n<line>\n:Until <test>", "N←0 ⋄ :Repeat ⋄ N+←1 ⋄ <assignment> ⋄ :Until N=2",
         "N←0\nLN:N+←1\n<assignment>\n→(N<3)/LN"]
RECURSIONS = ["{⍵≤0:<number> ⋄ <number><scalar>∇ ⍵-1}", "{⍵≤0:<number> ⋄ <assignment> ⋄ ∇ ⍵-1}",
              "{⍵≤0:<number> ⋄ <name>←⍵ ⋄ (∇ ⍵-1)+<name>+∇ ⍵-2}", "{⍺←1 ⋄ ⍵≤0:⍺ ⋄ (⍺+<number>)∇ ⍵-1}",
              "{⍵≤0:<number> ⋄ +/∇¨⍵-1 2}"]

START = """⎕RL←7 1 ⋄ turns←0 ⋄ ends←{#.turns←#.turns+1 ⋄ (#.turns>99)∨0=4|#.turns} ⋄ ⎕IO←1 ⋄ a←1 ⋄ b←2 ⋄ c←3 ⋄ x←4 ⋄ y←5 ⋄ r←6 ⋄ v←4 5 6 ⋄ w←1 0 300 ⋄ m←3 3⍴⍳9 ⋄ log←⍬
e←⎕NS'' ⋄ e.(f a v ⎕IO)←7 8(9 8 7)0 ⋄ e.n←⎕NS'' ⋄ e.n.f←9 ⋄ e.g←{⍺←a ⋄ ⍺+⍵} ⋄ ks←e e.n e
op←{⍺←⊢ ⋄ a←⍵ ⋄ b←⍺ ⍺⍺ a ⋄ b} ⋄ _←⎕FX'r←nil' 'r←a' ⋄ _←⎕FX'r←{x}(f top)y;b' 'b←y' 'r←f b'
_←⎕FX'r←(f queue)y;i;queued' 'r←0 ⋄ queued←2000⍴y' ':For i :In ⍳50' 'r←5|r+⊃queued ⋄ queued←1↓queued ⋄ queued,←f i' ':EndFor' 'r←r(≢queued)(queued[1990])'
_←⎕FX'r←place y' 'r←keys⍳⊂y ⋄ :If r>≢keys ⋄ keys,←⊂y ⋄ :End'
_←⎕FX'r←(f relisted)y;i;keys;old' 'keys←(⊂y),⍕¨⍳600 ⋄ r←0' ':For i :In ⍳150' ':Trap 11 ⋄ r+←(place f 9|i)÷7|i ⋄ keys,←⊂i(÷6|i) ⋄ :End ⋄ :If 0=70|i ⋄ old←keys ⋄ keys[i]←⊂f i ⋄ :End' ':EndFor' 'r←r(≢keys)(≢old)(keys⍳⊂y)(old⍳⊂f 3)'
_←⎕FX'r←(f listed)y;i;keys;other;fixed' 'keys←(⊂y),fixed←⍕¨⍳600 ⋄ r←0' ':For i :In ⍳150' 'r+←(keys⍳⊂f 9|i)+fixed⍳⊂⍕i ⋄ :If 0=5|i ⋄ keys,←⊂f i ⋄ :End' ':EndFor' 'other←keys ⋄ other[1]←⊂f 3 ⋄ r←r(keys⍳⊂y)(other⍳y(f 3))'
_←⎕FX'(r c)←two(a b)' 'r←a+b' 'c←≢a' ⋄ _←⎕FX'{r}←quiet' 'r←b←b+1' ⋄ bound←e.g ⋄ tacit←⊢-1∘+⍣2
_←⎕FIX':Class D' ':Field n' '∇make x' ':Access Public' ':Implements Constructor' 'n←x' (,'∇') '∇gone' ':Implements Destructor' '#.log,←n' (,'∇') ':EndClass'
twice←{⍺⍺ ⍺⍺ ⍵} ⋄ until←{⍺←3 ⋄ b←⍵ ⋄ (~(⊂⍺)∊1 2 3)∨1≡⍵⍵ b:b ⋄ (⍺-1)∇ ⍺⍺ b} ⋄ times←{~(⊂⍵⍵)∊1 2 3:⍵ ⋄ a←⍵⍵-1 ⋄ (⍺⍺ times a)⍺⍺ ⍵}
peek←{a←50 ⋄ (free ⍵)+(≢⎕SI)+⍺⍺¨⍵} ⋄ passed←{c←⍵ ⋄ ⍺⍺ twice c} ⋄ free←{⍵+a+b+c}
⎕NA'I4 libc.so.6|abs I4' ⋄ 'e'⎕NS'abs'
_←⎕FIX{(⍵≠'|')⊆⍵}'""" + "|".join([
    ":Class M|:Field Public b←1|:Field Public ReadOnly c←2|∇r←make x|:Access Public Shared|r←⎕NEW M x|∇",
    "∇none|:Access Public|:Implements Constructor|b←##.a+⎕IO|∇",
    "∇one x;⎕IO|:Access Public|:Implements Constructor|⎕IO←0|b←c÷x|∇",
    "∇pair(x y)|:Access Public|:Implements Constructor|b←x+y|:If x>y ⋄ b←≢⎕SI ⋄ :End|∇|:EndClass"]) + """'
_←⎕FIX{(⍵≠'|')⊆⍵}':Class N:M|∇own x|:Access Public|:Implements Constructor|b+←x|∇|:EndClass'
'e'⎕NS'bcxyrwm',¨' ' ⋄ e.ks←ks ⋄ 'e'⎕NS'log' 'op' 'top' 'nil' 'two' 'quiet' 'tacit' 'twice' 'until' 'times' 'peek' 'passed' 'free' 'ends'"""
# Around the program's functions, which are also those of a class and of the namespace e.
CLASS = [":Class K", ":Field Public Shared s←3",
         *(":Field Public " + field for field in ["a←2", "b←3", "v←1 2 3", "log←⍬", "k", "k2"]),
         *(":Field " + field for field in ["ks←#.ks", "c←1", "x←0", "y←2", "r←1", "w←3 2 1", "m←3 3⍴2", "e←#.e"]),
         ":Property P", ":Access Public", "∇r←get", "r←a÷b", "∇", ":EndProperty", "op←{⍺⍺ ⍵}",
         ":Property Numbered Default Q", "∇r←Shape", "r←⍴v", "∇", "∇r←Get i", "r←v[i.Indexers]", "∇",
         "∇Set i", "v[i.Indexers]←i.NewValue", "∇", ":EndProperty",
         "∇r←nil", ":Access Public", "r←b←b+1", "∇", "∇r←{x}shared y", ":Access Public Shared", "r←s÷y", "∇"]
INSTANCES = """_←⎕FIX':Class L:K' '∇r←{x}g0 y' ':Access Public' 'b+←1' 'r←P+nil+shared y' (,'∇') ':EndClass'
k←⎕NEW K ⋄ k2←⎕NEW L ⋄ e.(e k k2 K D)←e k k2 K D ⋄ k.(k k2)←k2 k ⋄ k2.(k k2)←k k2"""
LOOK = "⎕SI ⎕LC ⎕IO ⋄ {2≠⎕NC ⍵:⎕NC ⍵ ⋄ ⍎⍵}¨'abcxyrvw' ⋄ {0::'none' ⋄ (-9⌊≢log)↑log}0"
FUNCTIONS = 4
CALLS = re.compile(r"<operated>|<composed>|<part>|<function>|<braces>|<callee>|nil|two|\.P|:For|←{|<structural>")  # what may see local names


def texts(lines):
    return " ".join("(,'%s')" % line.replace("'", "''") for line in lines)


class Program:
    phrases = PHRASES

    def __init__(self, seed):
        self.random = random.Random(seed)
        self.defined = 0  # functions call only earlier ones
        self.arguments = ["a"]
        self.counters = []
        self.calls_nobody = False
        self.members = []  # the lines of the class
        self.depth = 0

    def expand(self, pattern):
        self.depth += 1
        text = re.sub(r"<([a-z_]+)>", lambda found: self.phrase(found[1]), pattern)
        self.depth -= 1
        return text

    def rows(self, kind):
        return [row for row in self.phrases[kind] if not (self.calls_nobody and CALLS.search(row[1]))] or self.phrases[kind]

    def phrase(self, kind):
        if kind not in self.phrases:
            return getattr(self, kind)()
        rows = self.rows(kind)
        if self.random.random() < (self.depth - 1) / 5:  # the deeper, the simpler
            rows = rows[:next((i for i, (_, p) in enumerate(rows) if i and p.count("<") > 1), len(rows))]
        return self.expand(self.random.choices([p for _, p in rows], [weight for weight, _ in rows])[0])

    def small(self):
        return "(%s)" % self.random.choice(NUMBERS) if self.random.random() < 0.1 else self.random.choice(NUMBERS)

    def few(self):  # times to do something that may print, or call others as often
        return self.small().replace("40000", "40")

    def repeats(self):
        return re.sub(r"^(40000|2147483647|1E15)$", "40", self.phrase("index"))

    def awkward(self):
        return self.random.choice(AWKWARD)

    def name(self):
        return self.random.choice("aabbcxy")

    def vector_name(self):
        return self.random.choice("vw")

    def argument(self):
        return self.random.choice(self.arguments)

    def callee(self):
        return "f%d" % self.random.randrange(self.defined) if self.defined else "-"

    def method(self):
        return "g%d" % self.random.randrange(self.defined) if self.defined else "nil+"

    def own(self):
        return "own%d_%d" % (self.defined, self.depth)

    def executed(self):
        return "(⍎'%s')" % self.expand("<name>←<number>").replace("'", "''")

    def leaf(self):
        defined, self.defined = self.defined, 0
        text = self.braces()
        self.defined = defined
        return text

    def within_braces(self, make):
        outer, self.arguments = self.arguments, ["⍵"] * 30 + ["⍺"]
        text = make()
        self.arguments = outer
        return text

    def error_guard(self):
        return [self.expand("<error_numbers>::<direct_result>")]

    def direct_statements(self):
        first = []
        if self.random.random() < 0.4:
            first = [self.expand("⍺←<number>")]
            self.arguments += ["⍺"] * 20
        if self.random.random() < 0.15:
            first += self.error_guard()
        count = self.random.randrange(max(1, 4 - self.depth // 2))
        return first + [self.phrase("direct_statement") for _ in range(count)] + [self.phrase("direct_result")]

    def braces(self):
        if self.random.random() < 0.2:
            return "{%s ⌊5|⊃∊⍵}" % self.within_braces(lambda: self.expand(self.random.choice(RECURSIONS)))
        return "{%s}" % " ⋄ ".join(self.within_braces(self.direct_statements))

    def counted_loop(self):
        counter = "n%d" % len(self.counters)
        self.counters.append(counter)
        return self.expand(self.random.choice(LOOPS).replace("N", counter))

    def defined_function(self, name):
        self.arguments, self.counters = ["y"], []
        header = self.random.choice(["r←{x}F y"] * 30 + ["{r}←{x}F y", "r←F y", "a←{b}F a", "{x}F y", "r←x F(y c)"])
        body = [self.phrase("line") for _ in range(self.random.randrange(4))]
        kept = self.random.sample(["a", "b", "c", "v", "⎕IO", "⎕FR", "f0"], self.random.choice([0, 0, 1, 2]))
        lines = [";".join([header.replace("F", " %s " % name)] + kept + self.counters)]
        if self.random.random() < 0.9:
            lines += ["x←2"] + [self.expand("%s←%s" % (k, "1 2 3" if k == "v" else "<small>")) for k in kept if k in "abcv"]
        self.arguments, text = ["a"], "\n".join(lines + body + [self.expand("last:r←<number>")])
        return text.split("\n")

    def definition(self):
        name = "f%d" % self.defined
        form = self.random.random()
        self.calls_nobody = self.random.random() < 0.3
        if form < 0.4:
            self.members.append(name + "←" + self.braces())
            return self.members[-1]
        if form < 0.55:
            lines = [name + "←{"] + self.within_braces(self.direct_statements) + ["}"]
            self.members += lines
        else:
            lines = self.defined_function(name)
            self.members += ["∇" + lines[0], *lines[1:], "∇"]
        return "_←⎕FX" + texts(lines)

    def calls(self):
        for _ in range(4):
            yield self.phrase("call")
            yield LOOK
            yield ")RESET"

    def text(self):
        lines = [")CLEAR", START]
        for self.defined in range(FUNCTIONS):
            lines += [self.definition(), f"'e'⎕NS'f{self.defined}'"]
            self.members += [f"∇r←{{x}}g{self.defined} y", ":Access Public", f"r←f{self.defined} y", "∇"]
        lines += ["_←⎕FIX" + texts(CLASS + self.members + [":EndClass"]), INSTANCES]
        self.defined, self.calls_nobody = FUNCTIONS, False
        return "\n".join([*lines, *self.calls(), self.phrase("change"), *self.calls()])


class Expressions(Program):
    """Expressions with arrays of all types. What they answer is shown to the last digit, with type, shape and fill item."""
    START = """⎕PP←17 ⋄ bits←1 0 1 1 0 ⋄ bytes←3 ¯1 127 ¯128 0 ⋄ shorts←300 ¯2 32767 ¯32768 7 ⋄ longs←2147483647 ¯2147483648 5 1 0
floats←0.5 ¯1.25 1E15 1E300 0 ⋄ near←1+1E¯15×⍳5 ⋄ complex←1J2 3 0J¯1 2 5 ⋄ text←'abcab' ⋄ wide←'a⍳b∘a'
mixed←'ab' (1 2) 3 (2 2⍴⍳4) 'c' ⋄ words←'one' 'two' 'one' 'three' 'two'
shown←{0::⍵ ⋄ (⎕DR ⍵)(⍴⍵)(≡⍵)⍵(1↑0⍴⍵)}"""
    COUNT = 20

    def expression(self):
        setting = self.random.choice([""] * 12 + ["⎕IO←0 ⋄ ", "⎕CT←0 ⋄ ", "⎕FR←1287 ⋄ ", "⎕DIV←1 ⋄ "])
        return self.expand("shown <five>{0::⎕EN ⋄ %s<computed>}<five>" % setting)

    def text(self):
        return "\n".join([")CLEAR", self.START, *(self.expression() for _ in range(self.COUNT))])


class ClosedProgram(Program):
    """One whose functions keep to their own names and to what the compiler takes, so that compiling changes nothing."""
    REFUSED = re.compile(r"\be\b|#|⍎|∘←|⎕SI|⎕EX|nil|op\)|::|:Trap|\(⊢\+|<name>←\{|⎕SIGNAL|/0$|:Return|"
                         r"<derived>|<operated>|<with_array>|⊢<scalar>|<space>|<picked>|ks|<instance>|<new>|abs|\b[kKD]\b|two|bound|quiet|⎕NC|:GoTo|down|<leaf>|queue|listed|⎕FX|⎕SHADOW|⎕XSI|⎕LC|⎕NL|f0←|&|free")
    OWN = ["a←1", "b←2", "c←3", "x←4", "v←4 5 6", "w←1 0 300", "m←3 3⍴⍳9", "log←⍬"]

    def rows(self, kind):
        return [row for row in self.phrases[kind] if not self.REFUSED.search(row[1])]

    def error_guard(self):
        return []

    def direct_statements(self):
        return self.OWN + ["y←⍵", "⍺←1"] + super().direct_statements() + ["0"]

    def braces(self):
        return super().braces().replace("⍵≤0:", " ⋄ ".join(self.OWN + ["y←5", "⍺←1", "⍵≤0:"]))

    def defined_function(self, name):
        header, *lines = super().defined_function(name)
        return [re.sub(r"^\{x}", "r←{x}", header).replace(";f0", "").replace("(y c)", "y") + ";a;b;c;x;y;r;v;w;m;log"] + self.OWN + ["y←5"] * (" y" not in header) + lines

    def text(self):
        lines = [")CLEAR", START]
        for self.defined in range(FUNCTIONS):
            lines += [self.definition(), "_←COMPILE'f%d'" % self.defined]
        self.defined = FUNCTIONS
        calls = ["<callee> <small>", "<small> <callee> <small>", "<callee>¨1 2 3", "<callee> 1 2 3"] * 2
        return "\n".join(lines + [self.expand("{0::⎕EN ⋄ ⊢%s}0" % call) for call in calls])


class Scopes(Program):
    """Functions that reckon with variables, called by operators where others have made the same names local."""
    phrases = {
        "name": [(3, "a"), (3, "b"), (1, "c")],
        "reckoning": [(6, "⍵+<name>"), (3, "<name>-⍵"), (2, "<name>"), (2, "⍵×<name>+<name>"), (1, "⍵+1"), (1, "(<name>>⍵)+<name>"), (1, "⍵++/(# e).<name>")],
        "items": [(6, " 1 2"), (4, " <argument> 2 3"), (1, "(,<argument>)")],
        "function": [(8, "h"), (6, "<callee>"), (4, "{<reckoning>}"), (3, "<block>"), (1, "e.h"), (1, "(⊢+<function>)"),
                     (4, "(<function> p)"), (2, "(<function> q)"), (2, "(<function> t)"), (1, "(<function> e.p)")],
        "applied": [(12, "<function>¨<items>"), (3, "<function> <argument>"), (2, "<function>⍤0⊢<items>"), (1, "<function>@1⊢<items>"),
                    (2, "<function>⍣2⊢<argument>"), (1, "<function>¨¨<items><items>"), (1, "{<function>≢⍵}⌸1 2 1"), (1, "<function>¨⍣1⊢<items>"),
                    (2, "<argument> g¨<items>"), (1, "1 2∘.g<items>"), (1, "g/<items>"), (1, "g\\<items>"), (2, "h¨⍳50"), (2, "{<reckoning>}¨⍳50"),
                    (1, "⍎'h¨1 2'"), (1, "⎕TSYNC h&<argument>"), (1, "<argument> e.g¨<items>")],
        "result": [(1, "(1000|+/∊<applied>)")],
        "own": [(8, "<name>←<small>"), (5, "<name>←<argument>"), (3, "<name>←9|<name>+1"), (2, "<name>+←1"), (6, "h←{<reckoning>}"), (2, "g←{⍺+<reckoning>}"),
                (3, "u←{<name>}"), (1, "<name> <name>←5 6"), (1, "h←{u←<name> ⋄ <reckoning>}")],
        "statement": [(30, "<own>"), (3, "<name>←<result>"), (1, "_←⎕EX'<name>'"), (1, "_←⎕EX'h'"), (1, "_←⍎'<name>←<small>'"),
                      (1, "_←⍎'h←{<reckoning>}'"), (1, "_←⎕SHADOW'<name>'"), (1, "#.<name>←<small>"), (1, "#.h←{<reckoning>}"), (1, "e.<name>←<name>"), (1, "(e #).<name>←<small>"), (1, "(# e).<name>+←<name> 1"),
                      (1, "_←⎕FX'r←f0 y' 'r←y+<name>'")],
        "direct_statement": [(12, "<statement>"), (1, "0::<name>"), (1, "<small>=⊃⍵:<result>"), (1, "9<⊃⍵:<name> ⋄ 1000|+/∇ 5+⍵")],
    }

    def small(self):
        return self.random.choice("012356")

    def callee(self):
        return "f%d" % self.random.randrange(self.defined) if self.defined else "h"

    def several(self, kind):
        return [self.phrase(kind) for _ in range(self.random.randrange(4))]

    def within_braces(self, make):
        outer, self.arguments = self.arguments, ["⍵"]
        text = make()
        self.arguments = outer
        return text

    def block(self, first="direct_statement", result="<result>"):
        return "{%s}" % self.within_braces(lambda: " ⋄ ".join(self.several(first) + [self.expand(result)]))

    def defined_function(self, header, first="statement", result="<result>"):
        self.arguments = ["y"]
        lines = [header + self.random.choice(["", ";a", ";b", ";a;b", ";h;a"]), *self.several(first),
                 *self.random.choice([[], [], [":For i :In ⍳3", self.phrase(first), ":EndFor"]]), "r←" + self.expand(result)]
        self.arguments = ["3"]
        return "_←⎕FX" + texts(lines)

    def text(self):
        lines = [")CLEAR", "a←99 ⋄ b←77 ⋄ c←55 ⋄ h←{⍵+a} ⋄ g←{⍺+⍵×b} ⋄ e←⎕NS'' ⋄ e.(a b c)←⍳3 ⋄ e.h←{⍵+b} ⋄ e.g←{⍺+⍵+c}",
                 *(name + "←" + self.block("own", "⍺⍺¨⍵") for name in ("p", "q", "e.p")), self.defined_function("r←(f t)y", "own", "f¨y")]
        for self.defined in range(5):
            name = "f%d" % self.defined
            lines += [name + "←" + self.block() if self.random.random() < 0.6 else self.defined_function(f"r←{name} y"),
                      f"∪{{0::⎕EN ⋄ 1000|+/∊{name} ⍵}}¨60⍴3", *self.random.choice([[], [], [], [self.phrase("statement")]])]
        return "\n".join([*lines, ")RESET"])
