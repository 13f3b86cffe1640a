⍝ Phrases with a routine of their own. Whole and half turns are exact.
      *○0J1 0J0.5 0J1.5
¯1 0J1 0J¯1
      (*1)*○0J1
¯1
      e←*1 ⋄ 11○e*○0J1 (0J2 0J3)
0  0 0 
      (2*○0J1)=2*⊢○0J1
1
      *○'a'
DOMAIN ERROR
»      *○'a'
»       ∧
      'a'*○0J1
DOMAIN ERROR
»      'a'*○0J1
»         ∧
      {(≢⍵),⍵[1 49]}2031⌶1
53  ⍴⍴  ⌊0.5+ 
⍝ A constant at the phrase's beginning joins what stands to its left.
      x←7 ⋄ (x 0=⍴7 0⍴1),10=⍴⍬
1 1 0
⍝ What stands to the left of a slash may turn out to be its operand.
      (1 0 1/⍳3),((+)/⍳3),(2/⍳2),-∘-⍣1/⍳3
1 3 6 1 1 2 2 6
      1 0/⍳3
LENGTH ERROR
»      1 0/⍳3
»         ∧
⍝ A phrase under a name is the function that was written.
      sort←{⍵[⍋⍵]} ⋄ (sort 3 1 2),⎕NC⊂'sort'
1 2 3 3.2
      ⎕CR'sort'
sort←{⍵[⍋⍵]}
      sort 2 2⍴1
RANK ERROR
sort[0] sort←{⍵[⍋⍵]} ⋄ (sort 3 1 2),⎕NC⊂'sort'
»               ∧
      )RESET
      m←2 5⍴' a b  cd  ' ⋄ (~∘' '¨↓m)({(+/∨\' '≠⌽⍵)↑¨↓⍵}m)(+/^\' '=m)
  ab  cd     a b   cd   1 1 
