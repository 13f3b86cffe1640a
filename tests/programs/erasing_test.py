"""A statement may call a function that erases or replaces whatever the statement is working with: it ends with a value or
an error, never with the session."""
import itertools

from harness import PATIENCE, ProgramTest

STATEMENTS = r"""x[2]{H ⋄ ⍺+⍵}←5
x[H]←5
x[2]←H
(2 1⊃n){H ⋄ ⍺,⍵}←5
(⌽¨n){H ⋄ ⍺+⍵}←5
(H↑x)+←5
n[2],←⊂H
s.v[2]{H ⋄ ⍺+⍵}←5
(2↑s.v){H ⋄ ⍺+⍵}←H
s.(v w)←5 H
(s s).v{H ⋄ ⍺+⍵}←5
s.g H
x{H ⋄ ⍵}¨x
{H ⋄ ⍺+⍵}/x
x{H ⋄ ⍺+⍵}.×x
x∘.{H ⋄ ⍺+⍵}x
{H ⋄ ⍵}⍤0⊢x
x{H ⋄ ⍵}⌸x
{H ⋄ ⍵}⌺3⊢x
({H ⋄ ⍵}@{H ⋄ ⍵>2})x
({H ⋄ ⍵}⍣{H ⋄ 1})x
(f g f)x
f o H
:For i x :In n ⋄ H ⋄ :EndFor
:With s ⋄ #.H ⋄ v←5 ⋄ :EndWith
:Trap 0 ⋄ H ⋄ ÷0 ⋄ :EndTrap
k.P{H ⋄ ⍺+⍵}←5
k.Q[2 3]{H ⋄ ⍺+⍵}←5
k.F[2]{H ⋄ ⍺+⍵}←H
(2↑k.F){H ⋄ ⍺+⍵}←5
⎕NEW¨3⍴K
s⍎'#.H ⋄ v'
(x n)+←H
('a'⎕R{H ⋄ 'b'})'aaa'
⎕TSYNC{H ⋄ ⍵}&3"""
CHANGES = r"""_←⎕EX⍪'xn'
_←⎕EX'x' ⋄ x←⎕NS''
_←⎕EX'n' ⋄ _←⎕FX'r←n y' 'r←y'
x←n←⍬
s←k←0
_←⎕EX's' ⋄ s←⎕NS'' ⋄ s.v←'abc'
_←⎕EX's.v'
_←⎕EX's.v' ⋄ s.v←⎕NS''
_←⎕EX⍪'kK'
_←⎕FIX':Class K' ':EndClass'
_←⎕EX⍪'fgo'
_←⎕EX'f' ⋄ f←5
_←⎕FX'r←H' 'r←3'
_←⎕EX↑⎕NL ¯2 ¯3 ¯4 ¯9
_←⎕CS s
_←⎕SHADOW'x'"""
CLASS = """:Class K|:Field Public F←1 2 3|:Property P|:Access Public|∇r←get|_←#.H|r←F|∇|∇set a|_←#.H|F←a.NewValue|∇|:EndProperty
:Property Numbered Q|:Access Public|∇r←get a|_←#.H|r←F[a.Indexers]|∇|∇set a|_←#.H|F[a.Indexers]←a.NewValue|∇|∇r←shape|r←⍴F|∇|:EndProperty
∇make|:Access Public|:Implements Constructor|_←#.H|∇|:EndClass""".replace("\n", "|")
START = f""")CLEAR
_←⎕FX'r←H' 'r←2'
x←⍳4 ⋄ n←(1 2)(3 4)(5 6) ⋄ s←⎕NS'' ⋄ s.(v w)←(⍳4)5 ⋄ s.g←{{_←#.H ⋄ ⍵+v}}
f←{{⍺←0 ⋄ _←H ⋄ ⍺+⍵}} ⋄ g←{{_←H ⋄ ⍵}} ⋄ o←{{_←H ⋄ ⍺⍺ ⍵}}
_←⎕FIX{{(⍵≠'|')⊆⍵}}'{CLASS}' ⋄ k←⎕NEW K
"""


class ErasingTest(ProgramTest):
    def survive(self, **env):
        typed, names = "", []
        for statement, change in itertools.product(STATEMENTS.split("\n"), CHANGES.split("\n")):
            names.append(f"{statement} while {change}")
            typed += f"{START}_←⎕FX'r←H;_' '{change.replace(chr(39), chr(39) * 2)}' 'r←2'\n⎕←'number {len(names)}'\n{statement}\n)RESET\n"
        session = self.start("MAXWS=64M", env=env)
        output, _ = session.communicate(typed, timeout=PATIENCE)
        self.assertEqual(session.returncode, 0, names[output.count("number ") - 1] + output[-300:])
        self.assertEqual(output.count("number "), len(names))

    def test_as_users_run_it(self):
        self.survive()

    def test_compiled(self):
        self.survive(ZALVOR_COMPILE="7")
