⍝ ⎕TRAP: error numbers, what to do, an expression.
      ⎕TRAP←11 'E' '''domain'''
      1÷0
domain
      )SI
      foo
VALUE ERROR: Undefined name: foo
»      foo
»      ∧
      ⎕TRAP←0 'S'
      ⎕TRAP
  0 S 
      ⎕TRAP←((11 6) 'E' '''one''')(0 'E' '''other''')
      ÷0
one
      foo
one
      1 2+1 2 3
other
      ⎕TRAP←0⍴⎕TRAP
      ⎕TRAP←''
LENGTH ERROR
»      ⎕TRAP←''
»           ∧
      ⎕TRAP←0 'N' 'x'
LENGTH ERROR
»      ⎕TRAP←0 'N' 'x'
»           ∧
      ⎕TRAP←0 'Q'
DOMAIN ERROR
»      ⎕TRAP←0 'Q'
»           ∧
      ⎕TRAP←¯1 'S'
DOMAIN ERROR
»      ⎕TRAP←¯1 'S'
»           ∧
      ⎕TRAP←(,0)(,'S')
LENGTH ERROR
»      ⎕TRAP←(,0)(,'S')
»           ∧
      ⎕TRAP←0 'E' (2 2⍴'x')
RANK ERROR
»      ⎕TRAP←0 'E'(2 2⍴'x')
»           ∧
      ⎕TRAP←'abc' 'S'
DOMAIN ERROR
»      ⎕TRAP←'abc' 'S'
»           ∧
      ⎕TRAP←5
DOMAIN ERROR
»      ⎕TRAP←5
»           ∧
      ≢⎕TRAP
0
⍝ Localised: errors of called functions come back to the one that set the trap.
      z←⎕FX 'r←outer x;⎕TRAP' '⎕TRAP←0 ''C'' ''→caught''' 'r←middle x' '→0' 'caught:r←''caught'' y'
      z←⎕FX 'r←middle x;y' 'y←''local''' 'r←inner x'
      z←⎕FX 'r←inner x' 'r←1÷x'
      y←'outer'
      outer 0
 caught  outer 
      outer 4
0.25
      ≢⎕TRAP
0
      )SI
⍝ Twice in a header, or in a further line of it, is as good as once.
      z←⎕FX 'r←twice x;⎕TRAP;⎕TRAP' '⎕TRAP←11 ''C'' ''→caught''' ':Trap 6' 'foo' ':EndTrap' 'r←÷x' '→0' 'caught:r←''caught'''
      twice 0
caught
      z←⎕FX 'r←middle x;⎕TRAP' ';⎕IO;⎕TRAP' 'r←inner x'
      outer 0
 caught  outer 
      z←⎕FX 'r←middle x;y' 'y←''local''' 'r←inner x'
⍝ With E the expression runs where the error was.
⍝ (not compiled)
      z←⎕FX 'r←look x;⎕TRAP' '⎕TRAP←0 ''E'' ''y''' 'r←middle x'
      look 0
local
      )SI
#.inner[1]*
#.middle[2]
#.look[2]
      →
⍝ N leaves it to the trap outside, S to nobody.
      z←⎕FX 'r←middle x;⎕TRAP' '⎕TRAP←0 ''N''' 'r←inner x'
      outer 0
 caught  outer 
      z←⎕FX 'r←middle x;⎕TRAP' '⎕TRAP←0 ''S''' 'r←inner x'
      outer 0
DOMAIN ERROR: Divide by zero
inner[1] r←1÷x
»            ∧
      →
⍝ While a function is suspended, a trap of the session takes nothing.
      ⎕TRAP←0 'E' '''trapped'''
      ÷0
trapped
      z←⎕FX 'stop' 'r←⎕TRAP←0 ''S''' '÷0'
      stop
DOMAIN ERROR: Divide by zero
stop[2] ÷0
»        ∧
      ⎕TRAP←0 'E' '''trapped'''
      ÷0
DOMAIN ERROR: Divide by zero
»      ÷0
»      ∧
      →
      ÷0
trapped
      ⎕TRAP←0⍴⎕TRAP
⍝ :Trap
      z←⎕FX 'r←try x' ':Trap 11' 'r←1÷x' ':Else' 'r←''else''' ':EndTrap' 'r←r ''after'''
      try 0
 else  after 
      try 2
0.5  after 
      try 'a'
 else  after 
      z←⎕FX 'r←which x' ':Trap 0' 'r←⍎x' ':Case 2' 'r←''syntax''' ':Case 6' 'r←''value''' ':Else' 'r←''something else''' ':EndTrap'
      which¨'1÷0' 'nowhere' '2+' '2+2'
 something else  value  syntax  4
      z←⎕FX 'r←pass x' 'r←0' ':Trap 6' 'r←÷x' ':EndTrap'
      pass 0
DOMAIN ERROR: Divide by zero
pass[3] r←÷x
»          ∧
      ≢⎕TRAP
1
      →
      ≢⎕TRAP
0
⍝ Inner traps first; those outside take what they don't.
      z←⎕FX 'r←nest x' 'r←⍬' ':Trap 11' ':Trap 6' 'r←r,⍎x' ':Else' 'r←r,2' ':EndTrap' 'r←r,3' ':Else' 'r←r,4' ':EndTrap'
      nest¨'1' 'nowhere' '1÷0'
 1 3  2 3  4 
      z←⎕FX 'r←again x' ':Trap 0' '÷0' ':Else' ':Trap 0' '÷0' ':Else' 'r←''twice''' ':EndTrap' ':EndTrap'
      again 0
twice
⍝ A trap set further down catches what operators and ⍎ ran.
      z←⎕FX 'r←all x' ':Trap 0' 'r←inner¨x' ':Else' 'r←''none''' ':EndTrap'
      all 1 2
1 0.5
      all 1 0
none
⍝ Error guards
      {0::'guarded' ⋄ 1÷⍵}0
guarded
      {0::'guarded' ⋄ 1÷⍵}2
0.5
      ∪{0::'guarded' ⋄ ⍵÷1.5 0}¨300⍴⊂8 5
 guarded 
      guards←{11::'domain' ⋄ 6::'value' ⋄ ⍎⍵}
      guards¨'1÷0' 'nowhere' '2+2'
 domain  value  4
      guards '1 2+1 2 3'
⍎LENGTH ERROR: Mismatched left and right argument shapes
guards[0] 1 2+1 2 3
»             ∧
      {0::'outer' ⋄ {6::'inner' ⋄ ⍎⍵}⍵}'1÷0'
outer
      {0::'outer' ⋄ {6::'inner' ⋄ ⍎⍵}⍵}'nowhere'
inner
⍝ The guard's expression sees the names as they were when the guard was read.
      {a←1 ⋄ 0::a ⋄ a←2 ⋄ 1÷0}0
1
      {0::⍵ ⋄ ⍵←5 ⋄ ÷0}7
7
⍝ ⎕SIGNAL raises the error in the caller; ⎕EN and ⎕DMX tell what a trap caught.
      z←⎕FX 'r←s x' ':Trap 0' '⎕SIGNAL x' ':Else' 'r←''own trap''' ':EndTrap'
      z←⎕FX 'r←t x' ':Trap 0' 's x' ':Else' 'r←⎕EN ⎕DMX.EN' ':EndTrap'
      t 11
11 11
      t 500
500 500
      {0::⎕EN ⋄ s ⍵}207
207
⍝ :Implements has no place in a plain function.
      z←⎕FX 'plain' ':Implements Constructor' ⋄ {2::'refused' ⋄ plain}0
refused
⍝ Nothing typed while a function is suspended ends in its traps, whatever other traps it passes.
      z←⎕FX 'd←{' '11::''caught, in a line that is longer than the new function''' '⍵⊃⍬}'
      d 2
INDEX ERROR
d[2] ⍵⊃⍬}
»      ∧
      {5::⍵ ⋄ ÷⍵}0
DOMAIN ERROR: Divide by zero
»      {5::⍵ ⋄ ÷⍵}0
»              ∧
⍝ A suspended function that is fixed again goes on with the traps that its new lines have in the place of the old ones.
      z←⎕FX 'd←{' '⍵' '}'
      z←600⌶0 ⋄ {5::⍵ ⋄ ÷⍵}0
DOMAIN ERROR: Divide by zero
»      z←600⌶0 ⋄ {5::⍵ ⋄ ÷⍵}0
»                        ∧
      z←600⌶2
      )SI
#.d[2]*
      )RESET
      z←⎕FX 'd←{' '11::''caught''' '⍵⊃⍬}'
      d 2
INDEX ERROR
d[2] ⍵⊃⍬}
»      ∧
      z←⎕FX 'd←{' '11::''caught anew, further behind''' '⍵⊃÷0}'
      →⎕LC
caught anew, further behind
      z←⎕FX 'd←{' '11::''domain'' ⋄ 5::''length'' ⋄ 4::''rank''' '⍵⊃⍬}'
      d 2
INDEX ERROR
d[2] ⍵⊃⍬}
»      ∧
      z←⎕FX 'd←{' '11::''domain'' ⋄ 5::''length'' ⋄ 4::''rank''' '1 2+⍳3}'
      →⎕LC
length
      z←⎕FX 't' ':Trap 11' '2⊃⍬' ':Else' '''caught''' ':End'
      t
INDEX ERROR
t[2] 2⊃⍬
»      ∧
      z←⎕FX 't' ':Trap 11' '÷0⊣''a longer line''' '''not here''' ':Else' '''caught anew''' ':End'
      →⎕LC
caught anew
⍝ They may be nested otherwise there, like all that the function is in.
      z←⎕FX 't' ':Hold ''h''' ':For i :In ⍳4' ':Trap 11' 'i⊃⍳2' ':Else' '''caught''' ':End' ':End' ':End'
      t
1
2
INDEX ERROR
t[4] i⊃⍳2
»      ∧
      z←⎕FX 't' ':If 1 ⋄ :Hold ''h''' ':If 1 ⋄ :For i :In ⍳4' ':If 1 ⋄ :Trap 11' '÷i≠3' ':Else' '''caught''' ':End ⋄ :End' ':End ⋄ :End' ':End ⋄ :End'
      →⎕LC
caught
1
      :Hold 'h' ⋄ 'free' ⋄ :End
free
⍝ The line with the same number may lie outside them: then they wait, as behind a jump.
      z←⎕FX 't' ':Hold ''h''' ':For i :In ⍳3' ':Trap 11' 'i⊃⍳1' ':End' ':End' ':End'
      t
1
INDEX ERROR
t[4] i⊃⍳1
»      ∧
      z←⎕FX 't' '⍝' '⍝' '⍝' '⍝' ':If 1' ':Hold ''h''' ':For i :In ⍳3' ':Trap 11' '÷i≠2' ':Else' '''caught''' ':End' ':End' ':End' ':End'
      →9
caught
1
      :Hold 'h' ⋄ 'free' ⋄ :End
free
⍝ Who takes a :Hold out gives its tokens back at once.
      z←⎕FX 't' ':Hold ''h''' '2⊃⍬' ':End' ⋄ t
INDEX ERROR
t[2] 2⊃⍬
»      ∧
      :Hold 'h' ⋄ 'free' ⋄ :Else ⋄ 'held' ⋄ :End
held
      z←⎕FX 't' '' '⍬'
      :Hold 'h' ⋄ 'free' ⋄ :Else ⋄ 'held' ⋄ :End
free
      →
⍝ What is gone stays so, however often the function is fixed. It isn't in the way of a trap that was within it.
      z←⎕FX 't' ':Hold ''h''' ':With ⎕NS ⍬' ':Trap 3' ':Trap 11' 'later' ':End' ':End' ':End' ':End' ⋄ t
VALUE ERROR: Undefined name: later
t[5] later
     ∧
      z←#.⎕FX 't' '⍝' '⍝' '⍝' ':Trap 11' 'later' ':End'
      :Hold 'h' ⋄ z←#.⎕FX 't' '⍝' '⍝' '⍝' ':Trap 11' '⎕THIS ⋄ 2⊃⍬' ':End' ⋄ :Hold 'h' ⋄ 'free' ⋄ :Else ⋄ 'held' ⋄ :End ⋄ :End
held
      →⎕LC
#
INDEX ERROR
t[5] ⎕THIS ⋄ 2⊃⍬
»              ∧
      →
⍝ Of two loops the one stays that is still there.
      z←⎕FX 't' ':For i :In ⍳4' ':For j :In ⍳2' 'i j⊃j' ':End' ':End' ⋄ t
RANK ERROR
t[3] i j⊃j
»        ∧
      z←⎕FX 't' ':For j :In ⍳2' 'i j' ':End'
      →2
1 1
1 2
      z←⎕FX 't' ':For i :In ⍳4' ':For j :In ⍳2' 'i j⊃j' ':End' ':End' ⋄ t
RANK ERROR
t[3] i j⊃j
»        ∧
      z←⎕FX 't' ':For i :In ⍳4' 'i j' ':End'
      →2
1 1
2 1
3 1
4 1
⍝ An end may be missing for a while. A trap that has gone leaves nothing behind, and neither does one left by a jump.
      lines←'t' ':Trap 11' ':Trap 4' '2⊃⍬' ':End' ':Else' '''caught''' ':End' ⋄ z←⎕FX lines
      t
INDEX ERROR
t[3] 2⊃⍬
»      ∧
      z←⎕FX ¯1↓lines
      z←⎕FX 't' ':If 1 ⋄ :If 1 ⋄ :Trap 11' '⍝ the other one' '÷0' ':Else' '''caught''' ':End ⋄ :End ⋄ :End'
      →⎕LC
caught
      ≢⎕TRAP
0
      z←⎕FX 't' ':If 1' ':Trap 11' '→out' ':End' ':End' 'out:' ':Trap 4' ':For i :In 1 2' ':Continue' ':End' ':End'
      t
      ≢⎕TRAP
0
      z←⎕FX 't' ':Trap 11' '2⊃⍬' ':Else' '''caught''' ':End'
      t
INDEX ERROR
t[2] 2⊃⍬
»      ∧
      z←⎕FX 't' '⍝ without it' '÷0'
      →⎕LC
DOMAIN ERROR: Divide by zero
t[2] ÷0
     ∧
      )RESET
⍝ Below a recursive operator an error is still told of in the function that was called, by the name that called it.
      bad←{0::6↑2⊃⎕DM ⋄ ÷⍵} ⋄ worse←bad ⋄ other←{0::6↑2⊃⎕DM ⋄ ÷⍵}
      below←{⍵=0:↑(⍺⍺ 0)(⍵⍵ 0)({0::6↑2⊃⎕DM ⋄ ÷⍵}0)(other 0)(⍺⍺ 0) ⋄ (⍺⍺ ∇∇ ⍵⍵)⍵-1}
      outer←{{0::6↑2⊃⎕DM ⋄ ÷⍵}below worse ⍵}
      (bad below worse 3),outer 100
bad[0]outer[
worse[worse[
below[below[
other[other[
bad[0]outer[
⍝ A ⎕TRAP that becomes local within a :Trap stays when that ends or a jump leaves it, and nothing of either stays behind.
      z←⎕FX't;⎕TRAP' 'shadow' '÷0' ⋄ z←⎕FX'shadow' ':Trap 0' '⎕SHADOW''⎕TRAP''' ':EndTrap' ⋄ shadow ⋄ ≢⎕TRAP
0
      none
VALUE ERROR: Undefined name: none
»      none
»      ∧
      t
DOMAIN ERROR: Divide by zero
t[2] ÷0
     ∧
      →
      z←⎕FX'shadow' ':Trap 0' '⎕SHADOW''⎕TRAP'' ⋄ ⎕TRAP←5 ''E'' ''→out''' '→next' ':EndTrap' 'next:1 2+1 2 3' 'out:⎕TRAP'
      t
  5 E →out  
DOMAIN ERROR: Divide by zero
t[2] ÷0
     ∧
      →
