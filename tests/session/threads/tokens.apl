⍝ run with: TIMESLICE=1000000
⍝ The token pool.
      ⎕TPUT 3 0 1 3 ⋄ 'ab' ⎕TPUT 2 ⋄ ⎕TPOOL
3 1 3 2
      ⎕TGET 3 2 3 ⋄ ⎕TPOOL
1
      ⍴0 ⎕TGET 1 1 ⋄ ⎕TPOOL
0
1
      ⊢⎕TGET 1
1
      'old' ⎕TPUT 5 ⋄ 'gate' ⎕TPUT ¯5 ⋄ ⊢⎕TGET 5 5 5
 old  gate  gate 
      ⊢⎕TGET ¯5 5 ⋄ ⍴⎕TPOOL
 gate  gate 
0
      ⍴0.001 ⎕TGET 8
0
      ⍴⎕TGET ⍬
0
      t←{⍵ (⎕TGET ⍵)}&¨(1 2) 2 7
      ⎕TREQ t
1 2 2 7
      ⊢⎕TPUT 1

      ⊢'x' ⎕TPUT 2 2
2 1
2 x
 1 2  1 x 
      ⊢⎕TPUT ¯7
3
7 7
      ⎕TNUMS ⎕TPOOL
 0  ¯7 
      ⎕TGET 1 1⍴1
RANK ERROR
»      ⎕TGET 1 1⍴1
»      ∧
      ⎕TPUT 1.5
DOMAIN ERROR
»      ⎕TPUT 1.5
»      ∧
      1 2 ⎕TGET 1
LENGTH ERROR: Argument must be single
»      1 2 ⎕TGET 1
»          ∧
      ¯1 ⎕TGET 1
DOMAIN ERROR: Argument must be positive
»      ¯1 ⎕TGET 1
»         ∧
      3E6 ⎕TGET 1
LIMIT ERROR: Left argument must be less than 2147483.648 seconds (2*31 milliseconds)
»      3000000 ⎕TGET 1
»              ∧
⍝ A producer and a consumer.
      z←⎕FX 'r←eat n;i' 'r←⍬' ':For i :In ⍳n' 'r,←⎕TGET 1' '⎕TPUT 2' ':End'
      z←⎕FX 'make n;i' ':For i :In ⍳n' '(i×i) ⎕TPUT 1' '⎕TGET 2' ':End'
      make&5 ⋄ ⎕TSYNC eat&5
1 4 9 16 25
⍝ :Hold.
      z←⎕FX 'take(a b go)' ':Hold a' '⎕TGET go' ':Hold b' '⎕TID ''has'' a b' ':EndHold' ':EndHold'
      z←⎕FX 'r←try x' ':Hold x' 'r←''free''' ':Else' 'r←''busy''' ':EndHold'
      )RESET
      take&'a' 'b' 1
      take&('c' 'a  ' 'c') 'd' 3
      take&'b' 'a' 2
      )HOLDS
b:      3
a:      1       2
      try¨'a' 'c' ('cc' 'b') (0⍴⊂'')
 busy  free  busy  free 
      ⎕TPUT 1
      ⎕TPUT 2
3:DEADLOCK
take[3] :Hold b
»        ∧
      )SI
·   #.take[3]
&1
·   #.take[1]
&2
·   #.take[3]*
&3
      →
1  has ab
      ⎕TPUT 3
2  has  c a   c d
      )HOLDS
      :Hold 'a' ⋄ try 'a' ⋄ :EndHold ⋄ try 'a'
busy
free
      :Hold 'a' ⋄ :Hold 'bb' 'a' ⋄ 'in' ⋄ :End ⋄ :End
DEADLOCK
»      :Hold 'a' ⋄ :Hold 'bb' 'a' ⋄ 'in' ⋄ :End ⋄ :End
»                  ∧
      try 1
DOMAIN ERROR
try[1] :Hold x
»       ∧
      try 2 2⍴'a'
RANK ERROR
try[1] :Hold x
»       ∧
⍝ Errors, branches and ⎕TKILL give tokens back.
      z←⎕FX 'fail' ':Hold ''a''' '÷0' ':EndHold'
      {11::try 'a' ⋄ fail}0
free
      z←⎕FX 'out' ':Hold ''a''' '→0' ':EndHold'
      out ⋄ try 'a'
free
      t←take&'a' 'b' 1
      u←take&'a' 'b' 2
      v←take&'a' 'c' 2
      ⎕TKILL u,t ⋄ ⎕TPUT 2
6  has ac
      ⎕TNUMS
0
⍝ Nobody else runs while a callback waits.
      z←⎕FX 'r←want n' 'r←⎕TGET n'
      800⌶'want' 9
DEADLOCK
want[1] r←⎕TGET n
»          ∧
      )RESET
      9 ⎕TPUT 9 ⋄ 800⌶'want' 9
9
