⍝ Callbacks run in the thread of their object. When that is killed, its parent gets the objects and their waiting events.
      z←⎕FX'hit m' '⎕←(⊃m)⎕TID' '{}÷divisor' '⎕TPUT 2' ⋄ divisor←1
      z←⎕FX'own name' 'name ⎕WC''Form''(''Event'' 700 ''hit'')' '⎕TPUT 1' '⎕DQ name'
      t←own&¨'F1' 'F2' ⋄ {}⎕TGET 1 1 ⋄ ⎕NQ'F2' 700 ⋄ {}⎕TGET 2
 F2  2
      {0::⎕DMX.Message ⋄ ⎕DQ ⍵}'F2'
⎕DQ can only process objects created on the same thread
      ⎕NQ'F2' 700 ⋄ ⎕TKILL t[2] ⋄ ⎕NQ'F2' 'Close' ⋄ ⎕DQ'F2' ⋄ {}⎕TGET 2 ⋄ ⎕WN'.'
 F2  0
 F1 
⍝ An error in a callback suspends that thread, whose wait goes on after the repair.
      divisor←0 ⋄ ⎕NQ'F1' 700
 F1  1
1:DOMAIN ERROR: Divide by zero
hit[2] {}÷divisor
»         ∧
      divisor←1 ⋄ →⎕LC
      {}⎕TGET 2 ⋄ ⎕TNUMS ⋄ ⎕EX'F1' ⋄ ⎕TSYNC t[1]
0 1
      ⎕TNUMS
0
