"""Statements that meet a full workspace, or an interrupt, at many moments: the session goes on, and every value is what
it was before, or what the whole statement makes of it."""
import concurrent.futures
import os
import subprocess

from harness import PATIENCE, ProgramTest

HALVINGS = 16  # to find out how much room or time a statement needs; the moments below are spread over that
FILL_LEVELS = 100
INTERRUPTS = 40

# What the statements work on. `begin` makes it anew before each, so that nobody else holds the values.
WORLD = """
:Class Point
    :Field Public X←0
    :Field Public List←⍬
    :Field Public Shared Made←0
    ∇ make x
      :Access Public
      :Implements Constructor
      X←x
      List←x x
    ∇
    ∇ r←double
      :Access Public
      r←2×X
    ∇
    ∇ end
      :Implements Destructor
      #.ended←1
    ∇
    :Property Half
    :Access Public
        ∇ r←get
          r←X÷2
        ∇
        ∇ set value
          X←2×value.NewValue
        ∇
    :EndProperty
:EndClass
:Class Line : Point
    :Field Public Y←0
    ∇ make x
      :Access Public
      :Implements Constructor :Base x
      Y←⌽x
    ∇
:EndClass
:Namespace tools
    v←1 2 3
    ∇ r←add x
      r←x+1
    ∇
:EndNamespace
∇ (p q)←pair x
  p←x+1
  q←x-1
∇
∇ r←{a}both b;u
  u←b
  :If 0=⎕NC'a' ⋄ a←0 ⋄ :EndIf
  r←a u
∇
∇ r←sum x;i
  r←0
  :For i :In x
      r←r+i
  :EndFor
∇
∇ r←places n;i;k;q
  k←⍕¨⍳n ⋄ q←400×⍳n
  :For i :In k
      r←k⍳⊂i ⋄ k,←⊂i
      q←1↓q ⋄ q,←r
  :EndFor
  r←r(≢k)(q≡⍳n)
∇
∇ r←safe text;i
  :For i :In ⍳9
      r←'none'
      :Trap 0
          r←⍎text
      :Else
          r←'trapped'
      :EndTrap
  :EndFor
∇
∇ r←(g each)y
  r←g¨y
∇
∇ r←fib n
  r←n
  :If n>1 ⋄ r←(fib n-1)+fib n-2 ⋄ :EndIf
∇
∇ changed a
  :Implements Trigger watched
  seen←a.NewValue
∇
"""

# `level` tells how many bytes are free, or after how many nanoseconds the interrupt comes.
DRIVER = r"""
∇ begin
  {}⎕EX made
  {}2 ⎕FIX'file://world.apln'
  x←⍳size ⋄ z←(⍳3)(2 2⍴⍳4)(⌽'cba')(0.5 'x'(7 8)) ⋄ c←⌽size⍴'hello' ⋄ m←3 4⍴⍳12 ⋄ d←0.5+⍳size
  tools.v←⍳3 ⋄ {}tools.⎕EX'w' 'add2' 'inner'
  point←⎕NEW Point 5 ⋄ line←⎕NEW Line(⍳3)
  watched←⍳3 ⋄ seen←0 ⋄ ⎕PP←10 ⋄ ⎕LX←'' ⋄ ⎕TRAP←0⍴⎕TRAP
  x ⎕FREPLACE 7 1 ⋄ {}'start'⎕NREPLACE ¯9 0
  round+←1 ⋄ :If round>2 ⋄ choose ⋄ :EndIf
  done←0
∇
∇ choose
  :If round>2+halvings ⋄ level←⌊high×(round-2+halvings)÷moments ⋄ :Return ⋄ :EndIf
  :If round>3 ⋄ (low high)←(1+done)⊃(level high)(low level) ⋄ :EndIf
  level←⌊(low+high)÷2
∇
∇ r←looked_at
  r←'x' 'z' 'c' 'm' 'd' 'r' 'a' 'b' 'watched' 'seen' '⎕PP' '⎕LX' 'tools.v' 'tools.w' 'copy.v' 'other.X'
  r,←'point.(X List)' 'line.(X Y List)' '⎕SRC Point' '⎕FREAD 7 1' '⎕NREAD ¯9 82 5 0'
  r,←'⎕NR''f''' '⎕NR''new''' 'tools.⎕NR''add'''
∇
∇ r←state
  r←{0::'none' ⋄ ⍎⍵}¨looked_at
∇
∇ look;now;half
  :Select round
  :Case 1 ⋄ before←state
  :Case 2 ⋄ after←state ⋄ :If ~done ⋄ ⎕←'FAILS' ⋄ :EndIf
  :Else
      now←state ⋄ half←~(before≡¨now)∨after≡¨now
      :If ∨/half ⋄ ⎕←'HALF DONE'(half/looked_at),half/now ⋄ :EndIf
      :If 0≠2000⌶4 ⋄ ⎕←'FORGOTTEN POCKETS' ⋄ :EndIf
  :EndSelect
  ⎕←'after'level
∇
"""
SET_UP = r"""
{}2 ⎕FIX'file://world.apln' ⋄ {}2 ⎕FIX'file://driver.apln'
point_source←⎕SRC Point ⋄ line_source←⎕SRC Line ⋄ tools_source←⎕SRC tools
made←'r' 's' 'a' 'b' 'u' 'v' 'w' 'other' 'copy' 'new' 'Extra'
x←⍳9 ⋄ f←{⍵} ⋄ {}0 ⎕SAVE'stored'
'file'⎕FCREATE 7 ⋄ {}x ⎕FAPPEND 7 ⋄ {}(⊂'one' 'two')⎕NPUT'lines' ⋄ {}'lines'⎕NTIE ¯9
{}⎕NA'I4 libc.so.6|timer_create I4 <{I8 I4 I4 I8[6]} >P' ⋄ {}⎕NA'I4 libc.so.6|timer_settime P I4 <I8[4] P'
timer←2⊃timer_create 1(0 2 0(6⍴0))0
300000(2000⌶)16
round←done←low←0 ⋄ size←100
"""

STATEMENTS = [line for line in r"""
# assignment
x←x+1
x[3]←7.5
x[2 3]←'ab'
x[⍳5]←⊂'ab'
x[⍳size]←c
(3↑x)←9
(∊z)←9
(∊z)←'a'
(∊2↑z)←'abcdefg'
(⌽¨z)←z
(⊃z)←'new'
(4 3⊃z)←5
(4 3⊃z)[1]←⊂'in'
(1↑¨z)←⊂⊂'long'
z[1]←⊂m
z[1 2]←'ab'
z[1 2 3 4]←1J2
z[⊂4 3]←99
z[2 4]←2 4
m[2;]←'abcd'
m[1;1]←⊂x
(1 1⍉m)←0
(⍉m)←⍉m×1.5
(,m)←⌽,m
(2 2↑m)←2 2⍴'abcd'
((c='l')/c)←'*'
c[2]←'⍙'
x,←'end'
x,←4
x,←1.5
z,←⊂x
z,←1 2 3
z,←#
m⍪←7
m,←5 6 7
x+←1
x+←0.5
x[2]+←0.5
x[2 2 3]+←1
x⌽⍨←1
z↓⍨←¯1
z↓⍨←¯2
z↓⍨←1
z,⍨←⊂x
z←1↓z
z←(⊂x),z
z,⍨←1 2 3
x,⍨←1.5
(⊃z),←9
(⊃z)+←9
(⊃⌽z)←x
(1↓¨z)←⊂⊂0 0
(2↑x)←⊂z
z{⍺ ⍵}←5
(a b)←x z
(a b)←⊂x
(x z)←z x
(x c)←c[1]x
x[2]←#
x←⎕NULL
r←⌽x
r←x,x
r←x∘.×x
a←b←x+1
⎕PP←5
x⍪←c
# namespaces
tools.v←x
tools.v[2]←'a'
tools.(v w)←9 'new'
tools.w←⊂tools.v
tools.⎕FX'r←add2 x' 'r←x+2'
copy←⎕NS tools
'tools'⎕NS'x' 'tools.add'
'tools'⎕NS'Line' ⋄ r←(⎕NEW tools.Line(1 2)).Y
'tools'⎕NS'Line' ⋄ copy←⎕NS tools ⋄ r←(⎕NEW copy.Line(1 2)).Y
copy←⎕NS'fib' 'sum'
(copy←⎕NS'').v←x
copy←⎕NS'' ⋄ copy.(v w)←x z
'tools.inner'⎕NS'' ⋄ tools.inner.v←7
tools.⎕EX'v'
tools.(v+←1)
{⍵.v←⍵.v,1}tools
tools.⎕CS'' ⋄ v←5 ⋄ ⎕CS'#'
:With tools ⋄ v←v,w←8 ⋄ :EndWith
r←⎕FX'r←lend ref' ':With ref' 'r←ref.v ⋄ ref.w←⎕NL ¯9' ':End' 'r,←ref.v' ⋄ r←lend tools
r←tools.⎕NL ¯2 ¯3
r←tools.add x
r←⎕NS¨3⍴⊂''
# classes
point.X←z
line.X[1]←5
point.List[2]←'a'
point.List,←⊂x
point.Half←3
r←point.Half
r←point.double
point←⎕NEW Point 7
other←⎕NEW Point x
other←⎕NEW Line x
line←⎕NEW Line(⌽x)
r←{(⎕NEW Point ⍵).X}¨x
Point.Made←x
{}⎕FIX point_source
{}⎕FIX line_source
{}2 ⎕FIX tools_source
{}2 ⎕FIX':Class Extra' ':Field Public Y←7' ':EndClass' ⋄ other←⎕NEW Extra
{}2 ⎕FIX'new←{' '⍵+1' '}'
⎕EX'point'
⎕EX'Point'
r←⎕SRC Point
r←≢⎕INSTANCES Point
r←⎕CLASS line
r←⎕NR'f'
r←⎕OR'f'
r←⎕REFS'f'
r←⎕STACK
point.⎕DF'shown' ⋄ r←⍕point
r←line.(X Y)
# functions
{}⎕FX'r←new x' 'r←x'
{}⎕FX'r←f x' 'r←x×3'
{}⎕FX'r←f x;y' 'y←x' 'r←y×3' '⍝ longer'
new←{⍵+5}
new←+/÷≢
new←f∘⌽
new←{⍺←3 ⋄ ⍺⍺ ⍺+⍵}
⎕EX'f' 'x'
r←f x
r←f¨z
r←f each z
r←f each x
r←pair 5
a←pair x ⋄ b←pair¨x
(a b)←pair 5
r←both x
r←2 both x
r←sum x
r←sum¨x x
r←fib 7
r←{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2}7
r←{⍵=0:⍺ ⋄ (⍺,⍵)∇ ⍵-1}⍨9
r←1{⍺>60:⍵ ⋄ (⍺+≢1↑⍵)∇⍵,⍺}x
r←{(a b)←⍵ ⋄ a[b]+←0.5 ⋄ a(b+1)}⍣60⊢x 1
r←{u←⍵ ⋄ {u+⍵}¨⍵}x
r←⍎'x+1'
r←⍎'x←9'
r←⍎'a←x ⋄ b←a'
r←{⍵+1}⍣5⊢x
r←+/x
r←+\x
r←,/⌽¨x x
r←f⍤1⊢m
r←{⍺ ⍵}⌸c
r←{⍵}⌺3⊢x
r←{⍵+1}@2⊢x
r←'ab'@1 2⊢x
r←x{⍺+⍵}⍥-x
r←∘.{⍺ ⍵}⍨⍳4
r←{⎕DL 0 ⋄ ⍵}x
:If x≡⍳size ⋄ r←'yes' ⋄ :EndIf
:Select ≢x ⋄ :Case size ⋄ r←x x ⋄ :EndSelect
# errors
r←safe'x+1'
r←safe'x+''a'''
r←safe'⎕SIGNAL 11'
r←safe'r←x∘.,x'
r←{0::'no' ⋄ x[⍵]←'abc' ⋄ ⍵÷0}1 2 3
r←{0::⎕DMX.EM ⋄ ÷⍵}0
:Trap 0 ⋄ r←÷0 ⋄ :Else ⋄ r←⎕DMX.Message ⋄ :EndTrap
:Trap 1 ⋄ r←x,x ⋄ :EndTrap
⎕TRAP←0 'E' 'r←1'
r←{0::⎕DMX.Message ⋄ {⎕SIGNAL⊂('EN'200)('Message' 'mine')}0}0
# data
r←⎕JSON x x
r←⎕JSON'{"a":[1,2,{"b":"c"}]}' ⋄ r←r.a
r←⎕CSV(⎕UCS 49 44 50 10 51 44 52)'S'
r←⎕XML'<a><b/><c d="e">f</c></a>'
r←⎕XML 2 3⍴0 'a' '' 1 'b' 'x'
r←'l'⎕R'L'⊢c
r←'l+'⎕S'&'⊢c
r←'(l)'⎕R{⍵.Match,'!'}⊢c
r←⎕VFI'1 2 x 3.5'
r←'I5,F7.2'⎕FMT x d
r←⎕FMT z
r←⍕z
z
m
r←'%ISO%'(1200⌶)1 ⎕DT 43000
r←0(220⌶)1(220⌶)z
r←⎕UCS c
r←'UTF-8'⎕UCS c
r←c⍳'lo'
r←⍋d
r←d[⍒d]
r←∪c
r←⌹3 3⍴2 0 0 0 2 0 0 0 2
r←⍉↑z
r←⊆x
r←2 2 1⊆⍳3
r←?⍨9 ⋄ r←0
r←1500⌶x ⋄ r←r⍳3
r←places 300
r←⎕AT'f'
r←⎕SIZE'x' 'z'
r←1 ⎕DT⊂2020 1 1
r←⎕CR'f'
r←3 ⎕AT'f'
⎕LX←'r←1'
# files
'made'⎕FCREATE 3 ⋄ {}x ⎕FAPPEND 3 ⋄ 'made'⎕FERASE 3
z ⎕FREPLACE 7 1
r←z ⎕FAPPEND 7
r←⎕FREAD 7 1
r←0×(⎕NS'sum')⎕FAPPEND 7
r←⎕NREAD ¯9 82 5 0
{}c ⎕NREPLACE ¯9 0
{}(⊂c)⎕NPUT'text' 1
r←⎕NGET'lines' 1
r←⎕NINFO'lines'
r←(80 ¯1⎕MAP'lines')[2]
r←⊃⎕MKDIR'dir' ⋄ {}⎕NDELETE'dir'
{}0 ⎕SAVE'kept'
'x'⎕CY'stored'
)COPY stored x
)SAVE kept -force
)ERASE z f
)FNS
)SI
# threads
r←⎕TSYNC f&x
r←⎕TSYNC{x[2]←⊂⍵ ⋄ ⍵}&'in'
{}⎕TPUT 5 ⋄ r←⎕TGET 5
(⊂x)⎕TPUT 6 ⋄ r←⎕TGET 6
:Hold 'x' ⋄ x[2]←5 ⋄ :EndHold
r←⎕TSYNC sum&¨x x
# other doors
watched←x
watched[1]←5
watched←watched,3
watched watched←1.5 x
'form'⎕WC'Form' ⋄ 'form.b'⎕WC'Button'c ⋄ r←form.b.Caption ⋄ ⎕EX'form'
'form'⎕WC'Form' ⋄ 'form.g'⎕WC'Grid'm ⋄ r←form.g.Values ⋄ ⎕EX'form'
{}⎕NA'I8 libc.so.6|labs I8' ⋄ r←labs ¯3
r←⊃⎕SH'echo 5'
r←⎕SVO'x'
r←⎕AI[1]≥0
r←⎕WA>0
r←⎕DL 0
⎕←x
⍞←c
r←≢⎕PROFILE'state'
r←2 ⎕NQ'.' 'GetEnvironment' 'HOME'
""".splitlines() if line and line[0] != "#"]

TWO_CALLS = "watched watched←1.5 x"  # of the trigger: an interrupt may come between them

FULL, INTERRUPTED = "fill←(⎕WA-level)⍴'a'", "{}timer_settime timer 0(0 0 0 level)0"
AFTERWARDS = {FULL: [")RESET", ")ERASE fill"], INTERRUPTED: ["{}timer_settime timer 0(0 0 0 0)0", ")RESET"]}
AMPLE = {FULL: 150000, INTERRUPTED: 10**9}  # no timer takes so many nanoseconds: it doesn't go off
WRONG = "HALF DONE", "FORGOTTEN POCKETS", "FAILS"


def typed_lines(statement, danger, moments):
    """The statement is typed and called by turns, each time in danger, and the workspace looked at."""
    quoted, highest = statement.replace("'", "''"), 100000 if danger == FULL else 2000000
    lines = [f"{{}}⎕FX'run' '{quoted}' ⋄ :If 3≠⎕NC'run' ⋄ 'FAILS' ⋄ :EndIf",
             f"high←{highest} ⋄ level←{AMPLE[danger]} ⋄ halvings←{HALVINGS} ⋄ moments←{moments}", "begin", "look"]
    for number in range(1 + HALVINGS + moments):
        call = "run" if number % 2 else statement
        lines += ["begin", f"{danger} ⋄ {call} ⋄ done←1", *AFTERWARDS[danger], "look"]
    return lines


def command_lines(command, danger, moments):
    """How much a command needs isn't found out, for it stands on a line by itself."""
    lines = [f"high←6000 ⋄ level←{AMPLE[danger]} ⋄ halvings←0 ⋄ moments←{moments}", "begin", "look"]
    return lines + ["begin", danger, command, "done←1", *AFTERWARDS[danger], "look"] * (1 + moments)


class BadMoments(ProgramTest):
    def run_in_danger(self, statement, danger, moments):
        """What is wrong, if anything."""
        folder = self.folder / str(STATEMENTS.index(statement))
        folder.mkdir()
        (folder / "world.apln").write_text(WORLD)
        (folder / "driver.apln").write_text(DRIVER)
        lines = (command_lines if statement[0] == ")" else typed_lines)(statement, danger, moments)
        session = self.start("MAXWS=4M", "-Dw", cwd=folder, env={"ZALVOR_HOT": "0"})  # -Dw: the heap is checked
        try:
            output, _ = session.communicate(SET_UP + "\n".join(lines) + "\n", timeout=PATIENCE)
        except subprocess.TimeoutExpired:
            return "it hears nothing any more"
        wrong = [line.strip() for line in output.splitlines() if any(word in line for word in WRONG)]
        if session.returncode != 0 or output.count("after ") != lines.count("look"):
            wrong.append(f"exit code {session.returncode}: … {output[-500:]}")
        return "\n".join(wrong[:3])

    def check_all(self, danger, moments, statements=STATEMENTS):
        with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as pool:
            results = pool.map(lambda statement: self.run_in_danger(statement, danger, moments), statements)
            for statement, wrong in zip(statements, results):
                with self.subTest(statement):
                    self.assertEqual(wrong, "")

    def test_full_workspace(self):
        self.check_all(FULL, FILL_LEVELS)

    def test_interrupts(self):
        self.check_all(INTERRUPTED, INTERRUPTS, [one for one in STATEMENTS if one != TWO_CALLS])

    def test_interrupted_functions_go_on_where_they_were(self):
        """A loop gives every item once, and a :Trap takes each error, whenever the user breaks in and types →⎕LC."""
        function = r""" 'f;i;j' 'log←⍬' ':For i j :In pairs' ':Trap 11' '÷0' ':Else' 'log,←i' ':EndTrap' ':EndFor' """
        lines = [line for line in SET_UP.splitlines() if "timer_create" in line]
        lines += [f"{{}}⎕FX{function}", "pairs←(1000+⍳200),¨2", "f"]
        for moment in range(1000, 400000, 1000):
            lines += [f"{{}}timer_settime timer 0(0 0 0 {moment})0 ⋄ f", "{}timer_settime timer 0(0 0 0 0)0", "→⎕LC",
                      ":If log≢⊃¨pairs ⋄ 'WRONG' ⋄ :EndIf"]
        session = self.start("-Dw", env={"ZALVOR_RESUME": "1"})
        output, _ = session.communicate("\n".join(lines) + "\n'to the ','end'\n", timeout=PATIENCE)
        self.assertIn("to the end", output)
        self.assertIn("f[", output)  # where one of the interrupts has stopped it
        self.assertNotIn("WRONG", output)

    def test_who_goes_on_after_an_interrupt_misses_no_trigger_event_or_destructor(self):
        timer = [line for line in SET_UP.splitlines() if "timer_create" in line]
        rounds = [f"{{}}#.timer_settime #.timer 0(0 0 0 {moment})0 ⋄ #.run\n→⎕LC\n#.look"
                  for moment in range(3000, 1500000, 3000)]
        output = self.run_script("\n".join(timer) + r"""
:Class Mortal
    ∇ end
      :Implements Destructor
      #.gone[#.price]←1
    ∇
:EndClass
∇ changed
  :Implements Trigger price
  told[price]←1
∇
∇ tick message
  heard[message[3]]←1
∇
served←{
    tick ⍵
}
∇ run;i;mortal
  told←heard←gone←200⍴0
  'clock'⎕WC'Timer' 1000000('Event'(1001 'tick')(1002 'served')(1003 1))
  :For i :In ⍳200
      price←i
      mortal←⎕NEW Mortal
      ⎕EX'mortal'
      ⎕NQ'clock'(1000+1+2|i)i
  :EndFor
  ⎕NQ'clock' 1003 ⋄ {}⎕DQ'clock'
∇
∇ look
  {}timer_settime timer 0(0 0 0 0)0
  :If 0∊told,heard,gone ⋄ 'LOST',+/~↑told heard gone ⋄ :EndIf
∇
run
""" + "\n".join(rounds) + "\n'to the ','end'")
        self.assertIn("to the end", output)
        self.assertIn("run[", output)  # where one of the interrupts has stopped it
        self.assertNotIn("LOST", output)

    def test_interrupted_search_in_a_longer_list(self):
        """What the list's table has taken in by then must not outlive it."""
        timer = [line for line in SET_UP.splitlines() if "timer_create" in line]
        output = self.run_script("\n".join(timer) + r"""
∇ r←searched moment;k
  k←1500⌶first,more ⋄ r←k⍳⊂'1' ⋄ k↓⍨←-≢more ⋄ k,←more
  :Trap 1000 ⋄ {}timer_settime timer 0(0 0 0 moment)0 ⋄ r←k⍳⊂'none' ⋄ ⎕DL 1 ⋄ :EndTrap
  k↓⍨←-≢more ⋄ r←⍳1000000 ⋄ r←∪{k⍳⊂⍵}¨more
∇
first←⍕¨⍳600 ⋄ more←{⍵(⍵+1)}¨⍳30000
∪searched¨100000×⍳30""", "MAXWS=256M")
        self.assertEqual(output.split(), ["601"])

    def test_interrupted_copies_of_many_items(self):
        """An array that isn't complete releases none of the items that it was about to share."""
        timer = [line for line in SET_UP.splitlines() if "timer_create" in line]
        output = self.run_script("\n".join(timer) + r"""
∇ copy text;moment
  :For moment :In 10000×⍳200
      :Trap 1000 ⋄ {}timer_settime timer 0(0 0 0 moment)0 ⋄ {}⍎text ⋄ ⎕DL 1 ⋄ :EndTrap
  :EndFor
∇
names←{⍵ ⍵}¨⍳60000
copy¨'9/names' '(60000⍴1 2 3)/names' '⍉20 10 20 15⍴names' '1 2 1⍉100 6 100⍴names' '⌽names' '9⌽names' '300 300↑300 200⍴names' '⌽,⍨names'
others←⍳¨100000⍴9
names≡{⍵ ⍵}¨⍳60000""", "MAXWS=256M", "-Dw")
        self.assertEqual(output.split(), ["1"])
