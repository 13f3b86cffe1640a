⍝ An error stops a function where it stands; it is repaired, and goes on.
      z←⎕FX 'r←f x' 'r←g x' 'r←r+1'
      z←⎕FX 'r←g x' '⍝ twice' 'r←x×y'
      f 5
VALUE ERROR: Undefined name: y
g[2] r←x×y
»         ∧
      )SI
#.g[2]*
#.f[1]
      ⎕SI
 g  f 
      ⎕XSI
 #.g  #.f 
      ⎕LC
2 1
      x
5
      y←10
      →⎕LC
51
      )SI
⍝ Repaired in its text: the suspended call runs the new lines.
      )ERASE y
      f 5
VALUE ERROR: Undefined name: y
g[2] r←x×y
»         ∧
      z←⎕FX 'r←g x' '⍝ twice' 'r←x×2'
      →⎕LC
11
⍝ Suspensions pile up; → gives up the latest, )RESET all of them.
      z←⎕FX 'r←g x' '⍝ twice' 'r←x×y'
      f 1
VALUE ERROR: Undefined name: y
g[2] r←x×y
»         ∧
      ⍎'f 3'
VALUE ERROR: Undefined name: y
g[2] r←x×y
»         ∧
      )SI
#.g[2]*
#.f[1]
⍎
#.g[2]*
#.f[1]
      →
      )SI
#.g[2]*
#.f[1]
      )SINL
#.g[2]* x       r
#.f[1]  x       r
      )RESET
      )SI
⍝ Operators, ⍎ and direct functions on the way.
⍝ (not compiled)
      inv←{÷⍵}
      z←⎕FX 'r←h x' 'r←inv¨x'
      h 1 0
DOMAIN ERROR: Divide by zero
inv[0] inv←{÷⍵}
»            ∧
      )SI
#.h[1]*
      →
      z←⎕FX 'r←h x' 'r←⍎''÷x'''
      h 0
⍎DOMAIN ERROR: Divide by zero
h[1] ÷x
     ∧
      )SI
#.h[1]*
      →
      z←⎕FX 'r←h x' 'r←{' '⍵:1÷⍵' '÷⍵' '}x'
      h 0
DOMAIN ERROR: Divide by zero
h[3] ÷⍵
     ∧
      )SI
#.h[3]*
#.h[4]
      →
⍝ Several statements on a line: the rest of them is given up.
⍝ (not compiled)
      z←⎕FX 'h' '1 ⋄ ÷0 ⋄ 2' '3'
      h
1
DOMAIN ERROR: Divide by zero
h[1] 1 ⋄ ÷0 ⋄ 2
»         ∧
      →2
3
⍝ Loops and traps typed meanwhile leave those of the suspended function alone.
      z←⎕FX 'r←h;i' 'r←⍬' ':For i :In 1 2 3' ':Trap 6' 'r←r,i×later' ':EndTrap' 'r←r,i÷divisor' ':EndFor'
      later←10
      divisor←0
      h
DOMAIN ERROR: Divide by zero
h[6] r←r,i÷divisor
»          ∧
      :For j :In 7 8 ⋄ j ⋄ :EndFor
7
8
      :Trap 11 ⋄ ÷0 ⋄ :Else ⋄ 'caught' ⋄ :EndTrap
caught
      ÷0
DOMAIN ERROR: Divide by zero
»      ÷0
»      ∧
      divisor←1
      →⎕LC
10 1 20 2 30 3
⍝ A line that closes or goes on with a structure stands like any other.
      z←⎕FX 'r←k x' ':If x>1' 'r←1' ':ElseIf ÷x' 'r←2' ':EndIf'
      k 0
DOMAIN ERROR: Divide by zero
k[3] :ElseIf ÷x
»             ∧
⍝ The caret stands in the column of what failed, also behind characters that fill two.
      '日本語'÷2
DOMAIN ERROR
»      '日本語'÷2
»              ∧
⍝ Of a text without end, its beginning and the place of the fault.
      x←⍳3 ⋄ ⍎'2+÷x-',⍕⍳1000
⍎LENGTH ERROR: Mismatched left and right argument shapes
»      2+÷x-1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24 25
»       26 27 28 29 30 31 32 33 34 35 36 37 38 39 40 41 42 43 44 45 46 47 48 
»      49 50 51 52 53 …
»          ∧
⍝ )RESET takes so many levels away, or leaves so many.
⍝ (not compiled)
      )RESET
      _←⎕FX'Level n' '→(n=0)/Out' 'Level n-1' '→0' 'Out:÷0' ⋄ Level 3
DOMAIN ERROR: Divide by zero
Level[4] Out:÷0
»             ∧
      )RESET ¯5
too many levels specified
      )RESET ¯3
      )SI
#.Level[2]*
#.Level[2]
#.Level[2]
      )RESET ¯1
      )SI
#.Level[2]*
⍝ Brackets and braces that nothing opens
      x←1 2 3 ⋄ x))←5
SYNTAX ERROR: Unpaired parenthesis
»      x←1 2 3 ⋄ x))←5
»                 ∧
      x[1]))←3
SYNTAX ERROR: Unpaired parenthesis
»      x[1]))←3
»          ∧
      f←{⍵))←5} ⋄ f 1
SYNTAX ERROR: Unpaired parenthesis
f[0] f←{⍵))←5} ⋄ f 1
»         ∧
      {0::'trapped' ⋄ ⍎⍵}¨'x))←5' 'x]))←5' '(⍵))←x' '{1):2}0'
 trapped  trapped  trapped  trapped 
      ⎕FX'r←g y' 'f←{' '⍵}}{' 'r←f y' ⋄ g 1
SYNTAX ERROR: Unpaired brace
g[1] f←{
»       ∧
      2 ⎕FIX'∇r←g y' 'f←{' '⍵}}+{⍵' 'r←f y' '∇' ⋄ g 1
SYNTAX ERROR: Unpaired brace
g[1] f←{
»       ∧
      ⍎'{0::)⎕JSON ⎕JSON ⎕DMX).(EN(Message) ⋄ ÷⍵⍵}0'
 {0::)⎕JSON ⎕JSON ⎕DMX).(EN(Message) ⋄ ÷⍵⍵}  0
      plus←+ ⋄ {0::⎕DMX.EM ⋄ ⍎⍵}'plus←←←←3'
SYNTAX ERROR
      s←⎕NS'' ⋄ again←{⍺⍺ ⍺⍺ ⍵} ⋄ ⍎'s.most←{⍺⍺⍺ ⍵}again←{⍺⍺ ⍺⍺ ⍵}' ⋄ ⍳(s s).most 2 3
NONCE ERROR
»      s←⎕NS'' ⋄ again←{⍺⍺ ⍺⍺ ⍵} ⋄ ⍎'s.most←{⍺⍺⍺ ⍵}again←{⍺⍺ ⍺⍺ ⍵}' ⋄ ⍳(s s).
»      most 2 3
»                                                                      ∧
