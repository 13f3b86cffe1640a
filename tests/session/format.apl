⍝ Text of a value: what the session shows, as characters.
      ⍕1 2.5 ¯3
1 2.5 ¯3
      ⍕'abc'
abc
      ⍕0
0
⍝ Widths and precisions. Each column has its own automatic width.
      2⍕1.234 ¯5
 1.23 ¯5.00
      6 2⍕1.234
  1.23
      0 ¯3⍕1234 ¯0.5 0
 1.23E3 ¯5.00E¯1 0.00E0
      5 0⍕12345678 ¯12
*****  ¯12
      4 0 6 1⍕1 2 3 4
   1   2.0   3   4.0
      0⍕0 10 ¯100
 0 10 ¯100
      20⍕0.1
 0.1000000000000000____
      ¯20⍕0.1
 1.000000000000000____E¯1
      1 2 3⍕1 2 3
LENGTH ERROR
»      1 2 3⍕1 2 3
»           ∧
      ¯3 1⍕1
DOMAIN ERROR
»      ¯3 1⍕1
»          ∧
      4 ¯3⍕1
FORMAT ERROR
»      4 ¯3⍕1
»          ∧
      2⍕'a'
DOMAIN ERROR
»      2⍕'a'
»       ∧
      ⍬⍕1
LENGTH ERROR
»      ⍬⍕1
»       ∧
⍝ Each number of a vector by itself, and what is no array.
      ⍕¨1 2.5 ¯3 1J2
 1  2.5  ¯3  1J2 
      ⍕¨(1 2)3
 1 2  3 
      ⍕#
#
      ⍕1 #
1  # 
      ⎕FMT #
#
⍝ ⍕ keeps the rank and has no blank lines, ⎕FMT gives a matrix as it is shown.
      ⍴⍕2 2 2⍴⍳8
2 2 3
      ⍴⎕FMT 2 2 2⍴⍳8
5 3
      ⍴⍕2 2⍴'ab' 'c'
2 5
      ⍴⍕'ab' 'c'
5
      ⍴⍕5
1
      6 2⍕2 2⍴1.5 2 ¯3 4
  1.50  2.00
 ¯3.00  4.00
      (⍕2 1 2⍴10 2 3 4)≡2 1 4⍴'10 2 3 4'
1
