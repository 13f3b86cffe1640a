⍝ Behind an array of spaces a name may be an operator in each. The operands run where they were written.
      a←⎕NS'' ⋄ b←⎕NS'' ⋄ a.⎕IO←0
      a.o←{⍺⍺ ⍵} ⋄ b.o←{⍺⍺ ⍺⍺ ⍵}
      -(a b).o 3 4
¯3 4
      ⍳(a a).o 2 3
 1 2  1 2 3 
      {⍵+1}(a(b a)).o 10(20 30)
11  22 31 
      f←-(a b).o ⋄ f 5
¯5 5
      a.m←¨ ⋄ b.m←⍣2
      ⌽(a b).m⊂'ab' 'cd'
  ba  dc    ab  cd  
⍝ Dyadic ones, with a function or an array on the right.
      a.d←{⍺⍺ ⍵⍵ ⍵} ⋄ z←b.⎕FX'r←(f d g)w' 'r←g f w'
      -(a b).d(1∘+)3 4
¯4 ¯3
      -(a b).d!3 0
¯6 1
      a.k←{⍵⍵+⍺⍺ ⍵} ⋄ b.k←{⍵⍵×⍺⍺ ⍵}
      (-(a b).k 10)1 2
9 ¯20
⍝ All must be of one kind.
      a.x←{⍺⍺ ⍵} ⋄ b.x←-
      -(a b).x 1
SYNTAX ERROR
»      -(a b).x 1
»             ∧
      a.y←{⍺⍺ ⍵} ⋄ b.y←{⍵⍵ ⍵}
      -(a b).y 1
SYNTAX ERROR
»      -(a b).y 1
»             ∧
      -(a b).o 1 2 3
LENGTH ERROR: Mismatched left and right argument shapes
»      -(a b).o 1 2 3
»       ∧
⍝ Defined dyadic operators can be named and shown, wherever they live.
      a←⎕NS'' ⋄ b←⎕NS'' ⋄ k9←{⍺⍺ ⍵⍵ ⍵} ⋄ a.k9←k9 ⋄ b.k9←{⍵⍵ ⍵} ⋄ p9←k9 ⋄ q9←a.k9 ⋄ r9←(a b).k9
      (-p9÷4),(-q9÷4),(⌽q9⍳2),-r9÷4
¯0.25 ¯0.25 2 1 ¯0.25 0.25
      p9
 {⍺⍺ ⍵⍵ ⍵} 
      r9
   {⍺⍺ ⍵⍵ ⍵}    {⍵⍵ ⍵}   
      -(0⍴a).k9÷4
NONCE ERROR: An empty array of namespaces has no prototype
»      -(0⍴a).k9÷4
»           ∧
