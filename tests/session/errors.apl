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
      z←⎕FX 'h' '1 ⋄ ÷0 ⋄ 2' '3'
      h
1
DOMAIN ERROR: Divide by zero
h[1] 1 ⋄ ÷0 ⋄ 2
»         ∧
      →2
3
