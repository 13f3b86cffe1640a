⍝ New items, or a function of the old ones, at indices.
      0@2 4⊢⍳5
1 0 3 0 5
      10 20@2 4⊢⍳5
1 10 3 20 5
      10(+@1 3)1 2 3 4
11 2 13 4
      ⌽@1 3⊢'abcd'
cbad
      {⍵,¨0}@2⊢⍳3
1  2 0  3
      'x'@⍬⊢'abc'
abc
⍝ Simple indices select major cells, nested ones items at any depth.
      m←3 4⍴⍳12
      0@1 3⊢m
0 0 0 0
5 6 7 8
0 0 0 0
      ⊖@1 3⊢m
9 10 11 12
5  6  7  8
1  2  3  4
      (⍳4)@2⊢m
1  2  3  4
1  2  3  4
9 10 11 12
      -@2⊢2 2 2⍴⍳8
 1  2
 3  4
     
¯5 ¯6
¯7 ¯8
      ¯1 ¯2@(1 1)(3 4)⊢m
¯1  2  3  4
 5  6  7  8
 9 10 11 ¯2
      ×⍨@(⊂2 3)⊢m
1  2  3  4
5  6 49  8
9 10 11 12
      '*'@(1 2)(2 1)⊢'abc' 'de'
 a*c  *e 
      ⎕C@(1 2)(2 1)⊢'ABC' 'DE'
 AbC  dE 
      m≡0@(0⍴⊂1 1)⊢m
1
      {⎕IO←0 ⋄ 9@0⊢⍵}⍳3
9 2 3
⍝ A function on the right marks the items; the left one sees them as a vector.
      -@{⍵>2}⍳5
1 2 ¯3 ¯4 ¯5
      ⌽@(2∘|)m
11  2 9  4
 7  6 5  8
 3 10 1 12
      (⍳6)@{2|⍵}m
1  2 2  4
3  6 4  8
5 10 6 12
      '_'@(' '=⊢)'a b c'
a_b_c
      7@{1 0 1}⍳3
7 2 7
      7@{1}5
7
      (⊂'ab')@{0=⍵}0 1 0
 ab  1  ab 
      ⍴0@{⍵>0}0 3⍴0
0 3
      n←⎕NS'' ⋄ n≡2⊃n@2⍳3
1
⍝ The argument stays as it was.
      m
1  2  3  4
5  6  7  8
9 10 11 12
⍝ Errors.
      1(2@1)⍳3
SYNTAX ERROR: Array left argument conflicts with array left operand
»      1(2@1)⍳3
»       ∧
      0@(1 1⍴1)⊢⍳3
RANK ERROR: Right operand rank too high
»      0@(1 1⍴1)⊢⍳3
»       ∧
      0@4⊢⍳3
INDEX ERROR
»      0@4⊢⍳3
»       ∧
      1 2 3@1 2⊢⍳3
LENGTH ERROR
»      1 2 3@1 2⊢⍳3
»           ∧
      0@n⊢⍳3
DOMAIN ERROR
»      0@n⊢⍳3
»       ∧
      0@{2 0 1}⍳3
DOMAIN ERROR: Right operand: not Boolean
»      0@{2 0 1}⍳3
»        ∧
      0@{'abc'}⍳3
DOMAIN ERROR: Right operand: not Boolean
»      0@{'abc'}⍳3
»        ∧
      0@{1}⍳3
RANK ERROR: Right operand and argument ranks differ
»      0@{1}⍳3
»        ∧
      0@{1 0}⍳3
LENGTH ERROR: Right operand and argument lengths differ
»      0@{1 0}⍳3
»        ∧
⍝ A suspended operand goes on, and the operator with it.
      z←⎕FX'r←Mark w' 'r←w>limit'
      z←⎕FX'r←New w' 'r←w×factor'
      New@Mark⍳4
VALUE ERROR: Undefined name: limit
Mark[1] r←w>limit
»            ∧
      limit←2 ⋄ →⎕LC
VALUE ERROR: Undefined name: factor
New[1] r←w×factor
»           ∧
      factor←10 ⋄ →⎕LC
1 2 30 40
      
⍝ The right operand says where.
      0@{}⍳5
VALUE ERROR: Right operand: no result
»      0@{}⍳5
»        ∧
