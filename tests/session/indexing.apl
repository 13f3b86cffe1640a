⍝ Items by position: brackets, ⌷ and ⊃.
      x←10 20 30 40
      m←3 4⍴⍳12
      x[2]
20
      x[3 1 1]
30 10 10
      x[2 2⍴4 3 2 1]
40 30
20 10
      x[1 2][2]
20
      ⍴x[,3]
1
      1 2 x[2]
2
      m[2;]
5 6 7 8
      m[3 1;4 4]
12 12
 4  4
      m[;2 3]
 2  3
 6  7
10 11
      ⍴m[⍬;1 1]
0 2
      ⍴m[⍬;]
0 4
      ⍴m[2 2⍴1;]
2 2 4
      (2 3 4⍴⍳24)[2;3;1 4]
21 24
      (2 3 4⍴⍳24)[;2;]
 5  6  7  8
17 18 19 20
      x[2.000000000000001]
20
      x['']

⍝ Rows travel as they are, whatever they hold.
      (3 3⍴1 0 0 1)[3 1;]
0 1 1
1 0 0
      (3 12⍴1 0 0 1 1)[3 1 2;]
1 1 0 0 1 1 1 0 0 1 1 1
1 0 0 1 1 1 0 0 1 1 1 0
0 1 1 1 0 0 1 1 1 0 0 1
      (3 3⍴'abcdefghi')[2 2;]
def
def
      ((⍳3)∘.+0.5×⍳3)[3 1;]
3.5 4 4.5
1.5 2 2.5
      (2 2⍴'ab' 1 2 'cd')[;2 1]
  1  ab 
 cd   2 
⍝ Ones may stand for the first item, zeros only when counting starts at 0.
      x[1 1 1]
10 10 10
      x[1 0 1]
INDEX ERROR
»      x[1 0 1]
»       ∧
      ⎕IO←0
      x[1 0 1 1]
20 10 20 20
      'ab'[1 0 0 1]
baab
      m[0 1 0;0]
1 5 1
      (1 2⍴7 8)[0 0;]
7 8
7 8
      (1 2⍴7 8)[0 1;]
INDEX ERROR
»      (1 2⍴7 8)[0 1;]
»               ∧
      ⎕IO←1
⍝ What cannot be.
      x[5]
INDEX ERROR
»      x[5]
»       ∧
      x[0 1]
INDEX ERROR
»      x[0 1]
»       ∧
      x[¯1]
INDEX ERROR
»      x[¯1]
»       ∧
      x[1.5]
DOMAIN ERROR
»      x[1.5]
»       ∧
      x['a']
DOMAIN ERROR
»      x['a']
»       ∧
      m[1]
RANK ERROR
»      m[1]
»       ∧
      m[1;2;3]
RANK ERROR
»      m[1;2;3]
»       ∧
      5[1]
RANK ERROR
»      5[1]
»       ∧
      m[1 4;1]
INDEX ERROR
»      m[1 4;1]
»       ∧
      m[1;⊂1 2]
DOMAIN ERROR
»      m[1;⊂1 2]
»       ∧
      m[⊂1 2;3]
SYNTAX ERROR
»      m[⊂1 2;3]
»       ∧
      (1 1⍴5)[8⍴⊂,1]
RANK ERROR
»      (1 1⍴5)[8⍴⊂,1]
»             ∧
      m[(8⍴1)⍴1;(8⍴1)⍴1]
LIMIT ERROR: Rank of resultant array would exceed maximum permitted
»      m[(8⍴1)⍴1;(8⍴1)⍴1]
»       ∧
⍝ Nested indices: coordinates, or paths that lead into nested items.
      m[(1 2)(3 4)]
2 12
      m[2 1⍴⊂3 1]
9
9
      n←(1 2 3)(4 5 'six')
      n[⊂2 3]
 six 
      n[(2 3 1)(1 1)]
s 1
      n[⊂(2 1)3]
RANK ERROR
»      n[⊂(2 1)3]
»       ∧
      m[(1 2)(4 1)]
INDEX ERROR
»      m[(1 2)(4 1)]
»       ∧
      m[⊂1 2 3]
RANK ERROR
»      m[⊂1 2 3]
»       ∧
      ≡0⍴n
2
⍝ ⊃ follows a path.
      2 3⊃'ab' 'cde'
e
      ⍬⊃1 2
1 2
      q←2 2⍴(1 2)(3 4)(5 6)(7 8)
      (⊂2 1)⊃q
5 6
      ((2 1)2)⊃q
6
      3⊃'ab'
INDEX ERROR
»      3⊃'ab'
»       ∧
      2⊃q
RANK ERROR
»      2⊃q
»       ∧
      1⊃5
RANK ERROR
»      1⊃5
»       ∧
      (2 2⍴1)⊃x
RANK ERROR
»      (2 2⍴1)⊃x
»             ∧
⍝ ⌷ takes one list for each axis, or for those in brackets.
      2⌷m
5 6 7 8
      2 3⌷m
7
      (⊂1 3)⌷m
1  2  3  4
9 10 11 12
      (1 2)(3 4)⌷m
3 4
7 8
      2⌷[2]m
2 6 10
      (2 1)3⌷[2 1]m
10 9
      (⊂⍬)⌷x

      ⍬⌷5
5
      ⌷x
10 20 30 40
      1⌷5
LENGTH ERROR
»      1⌷5
»       ∧
      1 2 3⌷m
LENGTH ERROR
»      1 2 3⌷m
»           ∧
      (1 1⍴1)⌷m
RANK ERROR
»      (1 1⍴1)⌷m
»             ∧
      (1 2)⌷[1]m
LENGTH ERROR: Invalid axis
»      (1 2)⌷[1]m
»           ∧
      (1 2)⌷[2 2]m
DOMAIN ERROR: Repeated axis
»      (1 2)⌷[2 2]m
»           ∧
      5⌷x
INDEX ERROR
»      5⌷x
»       ∧
⍝ Prototypes stay.
      ((1 2)(3 4))[⍬]≡0⍴⊂0 0
1
      m[0⍴⊂1 1]

      
⍝ Counting from 0, booleans choose between two cells of any size.
      ⎕IO←0
      b←1 0 0 1 1 0 1 1 1 0 1
      'ab'[b]
baabbabbbab
      10 20 30[b]
20 10 10 20 20 10 20 20 20 10 20
      1.5 2.5[2 2⍴b]
2.5 1.5
1.5 2.5
      (2 2⍴10 20 30 40)[b;]
30 40
10 20
10 20
30 40
30 40
10 20
30 40
30 40
30 40
10 20
30 40
      (3 4⍴'abcdefghijkl')[2 3⍴b;]
efgh
abcd
abcd
    
efgh
efgh
abcd
      (2 3⍴⍳6)[b;]
3 4 5
0 1 2
0 1 2
3 4 5
3 4 5
0 1 2
3 4 5
3 4 5
3 4 5
0 1 2
3 4 5
      (2 2 2⍴⍳8)[1 0;;]
4 5
6 7
   
0 1
2 3
      (2 2⍴⍳4)[1 0;1]
3 1
      (1 2)(3 4)[1 0 1]
 3 4  1 2  3 4 
      ((1 2)(3 4))[1 0 1]
 3 4  1 2  3 4 
      1 0[b]
0 1 1 0 0 1 0 0 0 1 0
      (2 12⍴b)[1 0 1;]
0 0 1 1 0 1 1 1 0 1 1 0
1 0 0 1 1 0 1 1 1 0 1 1
0 0 1 1 0 1 1 1 0 1 1 0
      (,5)[0 0]
5 5
      (,5)[0 1]
INDEX ERROR
»      (,5)[0 1]
»          ∧
      b[⍬]

      'ab'[0⍴b]

      'ab'[,1]
b
      x←0 1J1[1 0 1] ⋄ x
1J1 0 1J1
      x←(1E6⍴0 1 1) ⋄ (100 200[x])≡100+100×x
1
⍝ Nothing of a mixed array is a simple array.
      (⍬≡(1 'b')[⍬]),(''≡('b' 1)[⍬]),((0 2⍴0)≡↑0⍴⊂1 (2 3)),(0 2⍴0)≡{⍺⍵}⌸⍬
1 1 1 1
