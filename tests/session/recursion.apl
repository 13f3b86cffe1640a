⍝ stress every 10000
⍝ Many calls inside each other
      z←⎕FX 'r←deep n' 'r←0' '→(n=0)/0' 'r←1+deep n-1'
      deep 20000
20000
      z←⎕FX 'r←ex n' 'r←0' '→(n=0)/0' 'r←1+⍎''ex n-1'''
      ex 2000
2000
      {⍵=0:0 ⋄ 1+∇ ⍵-1}20000
20000
      {⍵=0:0 ⋄ ∇ ⍵-1}1000000
0
      z←⎕FX 'r←hanoi n' 'r←0' '→(n=0)/0' 'r←1+(hanoi n-1)+hanoi n-1'
      hanoi 12
4095
⍝ What the stack tells, also of a deep recursion
⍝ (not compiled)
      z←⎕FX 'g←{' '⍵=0:÷0' '1+∇ ⍵-1' '}' ⋄ z←⎕FX 'r←f x' 'r←1+g x'
      f 10000
DOMAIN ERROR: Divide by zero
g[1] ⍵=0:÷0
»         ∧
      (≢⎕SI)(≢⎕XSI)(≢⎕LC)(≢⎕NSI)(≢⎕STACK)
10002 10002 10002 10002 10004
      ∪,⊢/8803⌶⍬ ⋄ (50100⌶)3 ⋄ ¯2↑⎕SI
 DT
1 2 2
 g  f 
⍝ A function is fixed there whose namesake in another space is suspended.
      'ns'⎕NS'' ⋄ z←ns.⎕FX'same' '÷0' ⋄ z←⎕FX'same' '⍬' ⋄ ns.same
DOMAIN ERROR: Divide by zero
same[1] ÷0
»        ∧
      {⍵=0:≢#.⎕FX'same' '⍬' ⋄ 1+∇ ⍵-1}300000
300004
