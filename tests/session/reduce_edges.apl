⍝ stress every 5000
⍝ The identity is that of the primitive inside the operand.
      n←⎕NS'' ⋄ h←n.× ⋄ (n.+/⍬)(h/⍬)
0 1
      (∘.+/⍬)(∘.×/0⍴⊂1 2)
0 1
      0∘.+/1 2
0 0 0
      ∘.,/⍬
DOMAIN ERROR
»      ∘.,/⍬
»         ∧
      +[1]/⍬
DOMAIN ERROR
»      +[1]/⍬
»          ∧
      +/0⍴⊂(1 2)(3 4 5)
  0 0  0 0 0  
      ⍴⊃⍪/0⍴⊂2 3⍴0
0 3
      ⍴⊃,/0⍴⊂2 3⍴0
2 0
      ⍴⊃,[1]/0⍴⊂2 3⍴0
0 3
      (⊂'')≡,/''
1
⍝ Scans and joins take linear time: these would not end otherwise.
      ⊃⌽+\0J1×⍳1E5
0J5000050000
      ⊃⌽∨\6×⍳1E5
6
      ⊃⌽+\5E4⍴⊂1 2
50000 100000
      ≢⊃,/2E5⍴(1 2)'abc'
500000
      ⍴⊃⍪/2E5⍴(2 3⍴0)(1 2 3)
300000 3
      ⎕FR←1287 ⋄ ⊃⌽+\1E5⍴2000000000.5
2.000000001E14
      ⊃⌽-\1E5⍴2000000000 ¯2000000000
2E14
      ⎕FR←645
      ,/1 # 'a'
 1  # a 
      +\1E308 1E308J1
DOMAIN ERROR
»      +\1E308 1E308J1
»       ∧
⍝ On request -\ and ÷\ of any numbers take linear time too.
      9191⌶1
0
      (-\1.5 2 4)(÷\1 2 4 8)(÷\0 0 2)
 1.5 ¯0.5 3.5  1 0.5 2 0.25  0 1 1 
      ⊃⌽÷\1E5⍴2 2
1
      9191⌶0
1
⍝ Joins along an axis, joins with scalars, and operands of another space take linear time too.
      (⍴⊃,[1]/3E4⍴⊂2 3⍴1000),⍴⊃⍪/3E4⍴5(2 3⍴1000)
60000 3 45000 3
      ⊃,[1]/7(1 2)(1 2⍴'ab')
7 7
1 2
a b
      ,[3]/2⍴⊂2 2⍴1
RANK ERROR: Invalid axis
»      ,[3]/2⍴⊂2 2⍴1
»          ∧
      s0←⎕NS'' ⋄ s0.⎕IO←0 ⋄ s0.Scan←{⍺⍺\⍵}
      (⊃⌽+s0.Scan⍳6E4),(s0.+/[1]2 3⍴⍳6),,2 s0.⍳/[1]2 1⍴,¨1
1800030000 5 7 9  0 
      (⊃⌽⊣\⍳6E4),(⊃⌽⊢\⍳6E4),⊣⍀'a' 1 2
1 60000 aaa
      (2+/1E20 0.5 0.25 1),3+/1E20 0.5 0.25 1
1E20 0.75 1.25 1E20 1.75
      z9←9191⌶1 ⋄ (3+/1E20 0.5 0.25 1),(3+/0J1×⍳4),,3+⌿4 2⍴0.5×⍳8 ⋄ z9←9191⌶0
1E20 0 0J6 0J9 4.5 6 7.5 9
