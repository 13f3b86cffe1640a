⍝ Statements are read from the right, every function takes all that stands to its right.
      2×3+4
14
      (2×3)+4
10
      10-5-2
7
      1 2 3×10
10 20 30
      -3 - -2
¯5
⍝ Values side by side make a strand; a list of numbers joins item by item, a name is one item.
      x←5 ⋄ v←1 2
      x v 'ab'
5  1 2  ab 
      v 3
 1 2  3
      1 2 3 v
1 2 3  1 2 
      x x x+1
6 6 6
      (1 2)3
 1 2  3
      1(2(3 4))
1  2  3 4  
      'ab' 'c' 5
 ab c 5
⍝ Assignment gives its value only where it is used.
      a←b←7
      a b
7 7
      3+c←4
7
      c
4
      (a b)←1 2 ⋄ b a
2 1
      (a b)←9 ⋄ a b
9 9
      (a(b c))←1(2 3) ⋄ c b a
3 2 1
      (a b)←b a ⋄ a b
2 1
      (a b)←1 2 3
LENGTH ERROR
»      (a b)←1 2 3
»           ∧
      (a b)←1(2 3) ⋄ b
2 3
      ⎕←a←5
5
      1 ⋄ 2 ⋄ x←3 ⋄ 4
1
2
4
⍝ Functions are values too.
      f←+ ⋄ 1 f 2
3
      plus←f ⋄ 1 plus 3
4
      f←3
SYNTAX ERROR: Can't change nameclass on assignment
»      f←3
»       ∧
      x←+
SYNTAX ERROR: Can't change nameclass on assignment
»      x←+
»       ∧
      g←{⍺×⍵} ⋄ 2 g 3
6
      sub←-⍨ ⋄ 1 sub 10
9
      red←/ ⋄ + red 1 2 3
6
⍝ Mistakes are told where they stand.
      1+
SYNTAX ERROR: Missing right argument
»      1+
»       ∧
      +
+
      (1+2
SYNTAX ERROR: Unpaired parenthesis
»      (1+2
»      ∧
      1+2)
SYNTAX ERROR: Unpaired parenthesis
»      1+2)
»         ∧
      1 2]
SYNTAX ERROR: Unpaired bracket
»      1 2]
»         ∧
      [1]
SYNTAX ERROR
»      [1]
»      ∧
      2 3 + 4 5 6
LENGTH ERROR: Mismatched left and right argument shapes
»      2 3+4 5 6
»         ∧
      nothing
VALUE ERROR: Undefined name: nothing
»      nothing
»      ∧
      1+nothing×2
VALUE ERROR: Undefined name: nothing
»      1+nothing×2
»        ∧
      ()
SYNTAX ERROR
»      ()
»      ∧
      x←
SYNTAX ERROR: Missing right argument
»      x←
»       ∧
      5←6
SYNTAX ERROR
»      5←6
»       ∧
      1 2←3
SYNTAX ERROR
»      1 2←3
»         ∧
      ∨ 1
SYNTAX ERROR: The function requires a left argument
»      ∨1
»      ∧
      1 → 2
SYNTAX ERROR: The function does not take a left argument
»      1→2
»       ∧
      2(-)
SYNTAX ERROR: Missing right argument
»      2(-)
»       ∧
      (+-)
+-
      +.
SYNTAX ERROR
»      +.
»       ∧
      ¨1 2
SYNTAX ERROR: The operator requires a left operand
»      ¨1 2
»      ∧
      'unclosed
SYNTAX ERROR: Unpaired quote
»      'unclosed
»      ∧
      1 2 ⍙⍙ 3
VALUE ERROR: Undefined name: ⍙⍙
»      1 2 ⍙⍙ 3
»          ∧
      a b c d←5
      ¯
SYNTAX ERROR
»      ¯
»      ∧
      1..2
SYNTAX ERROR
»      1.. 2
»      ∧
      3 4 $ 5
SYNTAX ERROR: Invalid token: "$"
»      3 4 $5
»          ∧
      }
SYNTAX ERROR: Unpaired brace
»      }
»      ∧
      {
SYNTAX ERROR: Unpaired brace
»      {
»      ∧
      {1
SYNTAX ERROR: Unpaired brace
»      {1
»      ∧
      ⋄ ⋄ 5 ⋄
5
      ⍝ only a comment
      5 ⍝ and one behind
5
⍝ The blanks of web pages, and of Alt Gr and the space bar, part words as others do. In a text they stay.
      1 2 + 3
4 5
       {⍵　+ 1}¨​3
4
      ⎕UCS' '
160
⍝ Spaces hold names; a dotted name is evaluated from the left.
      n←⎕NS'' ⋄ n.x←5 ⋄ n.x
5
      n.m←⎕NS'' ⋄ n.m.x←6 ⋄ n.m.x n.x
6 5
      n.(x×2)
10
      n.(y←x+1) ⋄ n.y
6
6
      n.f←{x+⍵} ⋄ x←100 ⋄ n.f 1
6
      n.f¨1 2
6 7
      1 n.+ 2
3
      n.{x+⍵}10
15
      {⍵.x}n
5
      n.op←{⍺⍺ ⍵} ⋄ {x+⍵}n.op 1
101
      (n.x n.y)←1 2 ⋄ n.(x y)
1 2
      n.(x y)←3 4 ⋄ n.x+n.y
7
      n.zz
VALUE ERROR: Undefined name: zz
»      n.zz
»        ∧
      n.x.y
SYNTAX ERROR: What stands before the dot is no namespace
»      n.x.y
»        ∧
      #.x
100
      n.##.x
100
⍝ A function that needn't give its value gives it where it is used, also by its dotted name.
      z←'n'⍎'⎕FX ''{r}←shy'' ''r←5'''
      n.shy
      1+n.shy
6
      ←
SYNTAX ERROR
»      ←
»      ∧
      .a
SYNTAX ERROR
»      .a
»      ∧
