⍝ A jump leaves the structures that its line isn't in. Their traps catch nothing there, and others get their tokens at once.
      z←⎕FX't y' ':Trap 11' ':For i :In ⍳2' '→(i=y)/out' ':EndFor' ':EndTrap' 'out:÷0' '''after''' ⋄ t 1
DOMAIN ERROR: Divide by zero
t[6] out:÷0
»         ∧
      →
      z←⎕FX't y' ':Trap 11' 'again:y-←1' '→(y>0)/again' '÷y' ':Else' '''caught'',y' ':EndTrap' ⋄ t 40
caught 0
      z←⎕FX't y' ':Trap 5' ':Trap 11' '→in' ':EndTrap' 'in:⍳÷0' ':EndTrap' ⋄ t 1
DOMAIN ERROR: Divide by zero
t[5] in:⍳÷0
»         ∧
      ≢⎕TRAP
1
      →
      z←⎕FX't y' ':Trap 5' '1 2+1 2 3' ':Else' '→out' ':EndTrap' 'out:⎕DMX.EM' '≢⎕TRAP' ⋄ t 1 ⋄ ⎕DMX.EM
LENGTH ERROR
0
DOMAIN ERROR
      z←⎕FX't y' ':Hold ''k''' '→out' ':EndHold' 'out:{}⎕TPUT 1 ⋄ {}⎕TGET 2' '''end''' ⋄ {}t&0 ⋄ {}⎕TGET 1 ⋄ :Hold 'k' ⋄ 'free' ⋄ :EndHold ⋄ {}⎕TPUT 2 ⋄ ⎕DL 0.01
free
end
      'ns'⎕NS'' ⋄ z←⎕FX't y;i' ':For i :In ⍳3' ':With ns' '→next' ':EndWith' 'next:⎕THIS i' ':EndFor' ⋄ t 1
 #  1
 #  2
 #  3
⍝ So does one that the user types.
      z←⎕FX't y' ':Trap 5' '÷0' ':EndTrap' '1 2+1 2 3' '''after''' ⋄ t 1
DOMAIN ERROR: Divide by zero
t[2] ÷0
     ∧
      →4
LENGTH ERROR: Mismatched left and right argument shapes
t[4] 1 2+1 2 3
»        ∧
      →5
after
⍝ A loop waits for a jump that leads back, and so does a trap.
      z←⎕FX't y;i' ':With ns' ':For i :In ⍳3' '→(i=y)/other' 'back:i' ':EndFor' ':EndWith' '→0' 'other:⎕THIS ⋄ →back' ⋄ t 2
1
#
2
3
      z←⎕FX't y' ':Trap 11' '→other' 'back:÷0' ':Else' '''caught''' ':EndTrap' '→0' 'other:≢⎕TRAP' '→back' ⋄ t 1
0
caught
      z←⎕FX't y;i' ':For i :In ⍳4' '→(i∊y)/other' 'back:i' ':EndFor' '→0' 'other:''other'' ⋄ →back' ⋄ t 2 4
1
other
2
3
other
4
      z←⎕FX't y' ':Trap 11' '→begin' 'in:→other' ':EndTrap' '→0' ':If 1' 'begin::Trap 5' '→in' 'other:÷0' ':EndTrap' ':EndIf' ⋄ t 1
DOMAIN ERROR: Divide by zero
t[9] other:÷0
»           ∧
      →
⍝ Also one that leads there through a clause of an :If.
      z←⎕FX't y;i' ':If 0' 'in:''in''' ':Else' ':For i :In ⍳3' '→(i=y)/in' 'back:i' ':End' '→0' ':End' '→back' ⋄ t 2
1
in
2
3
⍝ And while the function is defined anew.
⍝ (not compiled)
      z←⎕FX't;i' ':For i :In ⍳3' '→(i=2)/out' 'i' ':End' '→0' 'out:÷0' ⋄ t
1
DOMAIN ERROR: Divide by zero
t[6] out:÷0
»         ∧
      z←⎕FX't;i' ':If 1' ':For i :In ⍳3' '→(i=2)/out' 'i' ':End' ':End' '→0' 'out:÷0' ⋄ →4
2
3
      z←⎕FX't;i' ':Trap 0' ':EndTrap' ':For i :In ⍳3' 'i÷i≠1' ':EndFor' ⋄ t
DOMAIN ERROR: Divide by zero
t[4] i÷i≠1
»      ∧
      z←⎕FX't;i' '⍝' '⍝' ':Trap 0' ':EndTrap' ':For i :In ⍳3' 'i' ':EndFor' ⋄ →6
1
2
3
⍝ The outer one of two spaces is gone, then the inner one.
      'other'⎕NS'' ⋄ z←⎕FX't' ':With #.ns' ':With #.other' '÷0' ':EndWith' ':EndWith' '⎕THIS' ⋄ t
DOMAIN ERROR: Divide by zero
t[3] ÷0
     ∧
      z←#.⎕FX't' ':With #.other' '⎕THIS' ':EndWith' '⎕THIS' ⋄ →2
#.other
#
      z←⎕FX't' ':With #.ns' ':With #.other' '÷0' ':EndWith' ':EndWith' '⎕THIS' ⋄ t
DOMAIN ERROR: Divide by zero
t[3] ÷0
     ∧
      z←#.⎕FX't' ':With #.ns' '⎕THIS' ':EndWith' '⎕THIS' ⋄ →2
#.ns
#
⍝ A call that goes on is in the clause where it was, and its line begins anew there. Who leaves out the clause's last
⍝ lines, or takes them out, ends it. Behind a condition that fails the next one is tested.
⍝ (not compiled)
      z←⎕FX'r←t y' 'r←0' ':If y=7' ':Else ⋄ r←÷d' ':EndIf' ⋄ d←0 ⋄ t 1
DOMAIN ERROR: Divide by zero
t[3] :Else ⋄ r←÷d
»               ∧
      d←1 ⋄ →⎕LC
1
      z←⎕FX'r←t y' 'r←0' ':Select y' ':Case 7' ':Case 1 ⋄ r←÷d' ':Else' 'r←9' ':EndSelect' ⋄ d←0 ⋄ t 1
DOMAIN ERROR: Divide by zero
t[4] :Case 1 ⋄ r←÷d
»                 ∧
      d←1 ⋄ →⎕LC
1
      z←⎕FX'r←t y' 'r←''one''' ':If y=1' '÷0' 'r←1' ':ElseIf y<5' 'r←''less''' ':EndIf' ⋄ t 1
DOMAIN ERROR: Divide by zero
t[3] ÷0
     ∧
      →⎕LC+2
one
      t 1
DOMAIN ERROR: Divide by zero
t[3] ÷0
     ∧
      z←⎕FX'r←t y' 'r←''one''' ':If y=1' ':ElseIf y<5' 'r←''less''' ':EndIf' ⋄ →⎕LC
one
      z←⎕FX't;⎕TRAP' '⎕TRAP←0 ''C'' ''→⎕LC+1''' ':If 1 ⋄ ÷0' ':ElseIf 1' '''another''' ':EndIf' '''end''' ⋄ t
end
      z←⎕FX't' ':If ÷0' ':ElseIf 1' '''another''' ':EndIf' ⋄ t
DOMAIN ERROR: Divide by zero
t[1] :If ÷0
»         ∧
      →⎕LC+1
another
