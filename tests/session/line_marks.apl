⍝ Stops: the function suspends before the line, and goes on there.
      ⎕FX 'r←f x' 'r←x' 'r←r+1' 'r←r×2'
      g←f
      2 ¯1 99 ⎕STOP 'f'
      ⎕STOP 'f'
2
      ⎕STOP 'g'

      f 3

f[2]
      3 ⎕STOP 'f'
      →⎕LC

f[3]
      )SI
#.f[3]*
      ⍬ ⎕STOP 'f'
      →⎕LC
8
⍝ Traces show what a line gives.
      1 3 ⎕TRACE 'f'
      f 3
 f[1]  3
 f[3]  8
8
      ⎕←⍬ ⎕TRACE 'f'

⍝ Monitors count; line 0 is the whole call.
      ⎕MONITOR 'f'
      0 2 ⎕MONITOR 'f'
      f¨⍳3
4 6 8
      (⎕MONITOR 'f')[;1 2]
0 3
2 3
⍝ From a file come the marks, not the counters.
      ⎕FX 0(220⌶)1(220⌶)⎕OR 'f' ⋄ ⍴⎕MONITOR 'f'
0 5
⍝ Also of a clause that begins on its keyword's line, and of a loop that begins again.
      z←⎕FX 'c x' ':If x=1' '''one''' ':ElseIf x=2 ⋄ ''two''' ':Else ⋄ ''more''' ':EndIf' ⋄ 3 4 ⎕STOP 'c'
      c 3

c[3]
      →⎕LC

c[4]
      →⎕LC
more
      c 1
one

c[3]
      →⎕LC
      z←⎕FX 'w;i' ':For i :In ⍳9' ':If i=5' ':EndIf' ':EndFor' ⋄ (⍳4) ⎕MONITOR 'w' ⋄ w ⋄ (⎕MONITOR 'w')[;1 2]
1 1
2 9
3 1
4 9
⍝ Direct functions take stops only.
      ⎕FX 'd←{' 'a←⍵' 'a+1' '}'
      2 ⎕STOP 'd'
      ⎕STOP 'd'
2
      d 5

d[2]
      )SI
#.d[2]*
      →⎕LC
6
      1 ⎕TRACE 'd'
      ⎕TRACE 'd'

⍝ Nothing else has lines.
      s←+/
      1 ⎕STOP 's'
      ⎕STOP 's'

      x←1
      ⎕STOP 'x'
DOMAIN ERROR: Invalid right argument
»      ⎕STOP'x'
»      ∧
      ⎕STOP 'nix'
DOMAIN ERROR: Undefined name: nix
»      ⎕STOP'nix'
»      ∧
      'a' ⎕STOP 'f'
DOMAIN ERROR
»      'a'⎕STOP'f'
»         ∧
      40000 ⎕STOP 'f'
DOMAIN ERROR
»      40000 ⎕STOP'f'
»            ∧
⍝ Names that a function speaks of.
      ⎕REFS 'f'
f
r
x
      ⍴⎕REFS 's'
0 0
      ⎕REFS 'x'
DOMAIN ERROR: Invalid right argument
»      ⎕REFS'x'
»      ∧
⍝ Of a direct one, what stands in its braces, and not all that the line has.
      limit←3 ⋄ check←{⍵>limit} ⋄ keep←{⍺⍺ check ⍵}
      (⎕REFS'check')(⎕REFS'keep')
 check  check 
 limit  keep  
⍝ A lock can only grow. It ends the marks and hides the lines.
      1 ⎕STOP 'f'
      ⎕←1 ⎕LOCK 'f'
1
      ⎕STOP 'f'

      ⍴⎕NR 'f'
0
      ⎕CR 'f'
      f
      ⎕REFS 'f'
f
      ⎕NR 'g'
  r←f x   r←x   r←r+1   r←r×2 
      ⎕←2 ⎕LOCK 'f'
3
      f 'a'
DOMAIN ERROR
»      f'a'
»      ∧
      )SI
      ⎕←⎕LOCK 'd'
0
      4 ⎕LOCK 'f'
DOMAIN ERROR
»      4 ⎕LOCK'f'
»        ∧
      1 2 ⎕LOCK 'f'
LENGTH ERROR
»      1 2 ⎕LOCK'f'
»          ∧
⍝ A function from a file stays linked to it.
      (⊂'r←linked' 'r←1')⎕NPUT'linked.aplf' ⋄ {}2⎕FIX'file://linked.aplf' ⋄ 1⎕STOP'linked' ⋄ ≢5177⌶⍬
1
