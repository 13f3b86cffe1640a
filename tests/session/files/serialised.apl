⍝ The serialised form, by way of 220⌶.
⍝ stress every 7
      out←1∘(220⌶) ⋄ in←0∘(220⌶) ⋄ back←in∘out
      out 1 2 3
¯33 ¯92 5 0 0 0 0 0 0 0 31 2 0 0 0 0 0 0 3 0 0 0 0 0 0 0 1 2 3 0 0 0 0 0
      out 1 0 1 1
¯33 ¯92 5 0 0 0 0 0 0 0 31 1 0 0 0 0 0 0 4 0 0 0 0 0 0 0 ¯80 0 0 0 0 0 0 0
      out 'a' ⍬
¯33 ¯92 6 0 0 0 0 0 0 0 23 6 0 0 0 0 0 0 2 0 0 0 0 0 0 0 4 0 0 0 0 0 0 0 15
»      7 0 0 0 0 0 0 97 0 0 0 0 0 0 0 4 0 0 0 0 0 0 0 31 2 0 0 0 0 0 0 0 0 0
»      0 0 0 0 0
      all←(1 0 1) (⍳200) (1E5×⍳3) 1.5 1J2 'abc' '⍳⍴' (⎕UCS 70000) (2 0 3⍴'') (0⍴⊂1 'a') (⊂⊂1 2) (1 'a') ⎕NULL
      all≡back all
1
      ⎕FR←1287 ⋄ d←÷3 7 ⋄ ⎕FR←645 ⋄ (d≡back d),⎕DR back d
1 1287
      deep←⊂⍣2000⊢1 2 ⋄ ≡back deep
2001
      'a.b'⎕NS'' ⋄ a.(v ⎕IO ⎕CT)←(1 2) 0 0 ⋄ a.⎕RL←42 1 ⋄ a.self←a ⋄ a.b.up←a ⋄ a.top←# ⋄ a.ses←⎕SE
      a.⎕FX'r←t n;i' 'r←0 ⍝ sum' ':For i :In ⍳n' 'L:r+←i×≢v' ':EndFor'
      )CS a
#.a
      d←{⍵<2:⍵ ⋄ ⍵+∇ ⍵-1} ⋄ m←+/÷≢ ⋄ p←+ ⋄ twice←{⍺⍺ ⍺⍺ ⍵} ⋄ e←1 2∘⍳ ⋄ e 2
1
      b.w←5 ⋄ g←b.{w+⍵}
      )CS
#
      c←back a a.b a
      (c[1]=c[3]),(c[2]=c[1].b),(c[1]=c[2].##),(c[1]=c[1].self),c[1]=a
1 1 1 1 0
      n←⊃c ⋄ n.v←1 2 3 ⋄ n.b.w←6
      n.(top ses)=# ⎕SE
1 1
      n.(⎕IO ⎕CT (t 4) (d 4) (m 1 2) (p 3) (-twice 1) (e 2) (g 1))
0 0 18 10 1.5 3 1 1 7
      (n.?1000)=a.?1000
1
      n.⎕NR't'
  r←t n;i   r←0 ⍝ sum   :For i :In ⍳n   L:  r+←i×≢v   :EndFor 
      k←⎕NS'' ⋄ k.list←(⎕NS'') 1 ⋄ (⊃k.list).all←k.list ⋄ j←back k ⋄ j.list≡(⊃j.list).all
1
      k.stray←a.⎕NS'' ⋄ ≢out k
DOMAIN ERROR: Namespace is not self contained
»      k.stray←a.⎕NS'' ⋄ ≢out k
»                         ∧
      in ¯33 ¯128,5 0 0 0,31 0 0 0,3 0 0 0,17 18 19 0
abc
      in ¯33 36,(¯8↑5),(¯15 48 0 0 0 0 0 0),(¯8↑3),0 1 0 2 1 0 0 0
1 2 256
      in ¯33 4,(0 0 0 6),(113 96 0 0),(0 0 0 2),∊2⍴⊂(0 0 0 5),(¯15 64 0 0),(0 0 0 1),0 1 0 0
 65536  65536 
      why←{0::45↑⍕⎕DMX.(EN Message) ⋄ in ⍵}
      s←out 1 2 3
      why s,0
99  Incoming array is invalid                
      why ¯1↓s
11  Incoming array is invalid                
      t←s ⋄ t[19]←100 ⋄ why t
11  Incoming array is invalid                
      t←s ⋄ t[12]←11 ⋄ why t
11  Array was created by a later version of t
      why ¯33 ¯92,(8↑5),(8↑23 6),(8↑1),8↑0
11  Incoming array is invalid                
      s←out a ⋄ ∨/{0::0 ⋄ 1⊣in ⍵↑s}¨401×⍳⌊(¯1+≢s)÷401
0
      2(220⌶)s
DOMAIN ERROR: Invalid left argument
»      2(220⌶)s
»       ∧
⍝ ⎕DMX goes with members that nobody has asked for yet.
      e←0(220⌶)1(220⌶){0::⎕DMX (⎕NS ⎕DMX) ⋄ ÷⍵}0 ⋄ e.(EN Message)
 11  Divide by zero   11  Divide by zero  
