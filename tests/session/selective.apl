⍝ (S x)←v: what S selects from x gets the new values.
      x←'hello'
      (2↑x)←'ab' ⋄ x
abllo
      (⌽x)←'12345' ⋄ x
54321
      (1⌽x)←'abcde' ⋄ x
eabcd
      (¯2↓x)←'-' ⋄ x
---cd
      (2 2⍴x)←2 2⍴'wxyz' ⋄ x
wxyzd
      (1 0 1 0 1/x)←'ABC' ⋄ x
AxBzC
      (⊃x)←'_' ⋄ x
_xBzC
      x[2 3][1]←'!' ⋄ x
_!BzC
      (2↑x[5 4 3])←'PQ' ⋄ x
_!BQP
      n←2 ⋄ (n↑(3↑x))←'EF' ⋄ x
EFBQP
⍝ Places beyond the end and fills are passed over.
      (7↑x)←'1234567' ⋄ x
12345
      (1 0 1 1 1 1\x)←'abcdef' ⋄ x
acdef
      m←3 4⍴⍳12
      (,m)←⌽⍳12 ⋄ m
12 11 10 9
 8  7  6 5
 4  3  2 1
      (1 1⍉m)←0 ⋄ m
0 11 10 9
8  0  6 5
4  3  0 1
      (2 2↑m)←2 2⍴'abcd' ⋄ m
a b 10 9
c d  6 5
4 3  0 1
      (⊖m)←3 4⍴⍳12 ⋄ m
9 10 11 12
5  6  7  8
1  2  3  4
      (⍉m)←4 3⍴⍳12 ⋄ m
1 4 7 10
2 5 8 11
3 6 9 12
      (2⌷m)←0 ⋄ m
1 4 7 10
0 0 0  0
3 6 9 12
      (⌽[1]m)←3 4⍴⍳12 ⋄ m
9 10 11 12
5  6  7  8
1  2  3  4
      (2 1↓m)←1 3⍴7 8 9 ⋄ m
9 10 11 12
5  6  7  8
1  7  8  9
      (1 0 1⌿m)←¯1 ⋄ m
¯1 ¯1 ¯1 ¯1
 5  6  7  8
¯1 ¯1 ¯1 ¯1
⍝ Picks go down into nested items.
      x←1 (2 3) (4 (5 6))
      (2⊃x)←'new' ⋄ x
1  new  4  5 6  
      (3 2 1⊃x)←50 ⋄ x
1  new  4  50 6  
      (2 1⊃x)←⊂1 2 ⋄ x
1    1 2  ew  4  50 6  
      (2↑2⊃x)←'pq' ⋄ x
1  pqw  4  50 6  
      (⊃3⊃x)←0 ⋄ x
1  pqw  0  50 6  
      (3⊃x)←3 ⋄ (2⊃x)←2 ⋄ x≡1 2 3
1
      q←2 2⍴(1 2)(3 4)(5 6)(7 8)
      ((⊂2 1)⊃q)←0 ⋄ q
 1 2  3 4 
   0  7 8 
      (((1 2)2)⊃q)←'z' ⋄ q
 1 2  3 z 
   0  7 8 
      y←q ⋄ (((1 2)2)⊃y)←'other' ⋄ q≡y
0
      x←1 (2 3) (4 (5 6)) ⋄ (∊x)←10×⍳6 ⋄ x
10  20 30  40  50 60  
      (∊x)←0 ⋄ x
0  0 0  0  0 0  
      x←5 ⋄ (⊃x)←7 ⋄ x
7
      (⊃x)←1 2 ⋄ x≡⊂1 2
1
      ⎕ML←2 ⋄ {2::'⊃ mixes' ⋄ x←1 2 3 ⋄ (⊃⌽x)×←5 ⋄ x}0 ⋄ ⎕ML←1
⊃ mixes
      x←⍳4 ⋄ (2⊃x)←'abc' ⋄ x
1  abc  3 4
      x[(2 1)(2 3)(,4)]←'xyz' ⋄ x
1  xby  3 z
      x←(1 2 3)(4 5 6) ⋄ x[⊂2 3]←9 ⋄ x
 1 2 3  4 5 9 
⍝ With a function.
      x←1 (2 3) 4
      (2⊃x)+←1 ⋄ x
1  3 4  4
      (2 1⊃x){⍺,⍵}←5 ⋄ x
1   3 5  4  4
      x←⍳6 ⋄ (2↑x)×←10 ⋄ (¯2↑x)-←1 2 ⋄ x
10 20 3 4 4 4
      (x>4)/x
10 20
      ((x>4)/x)←0 ⋄ x
0 0 3 4 4 4
      m←3 3⍴0 ⋄ (1 1⍉m)+←1 2 3 ⋄ m
1 0 0
0 2 0
0 0 3
      (∊x){⍺+⍵}←1 ⋄ x
1 1 4 5 5 5
⍝ What is no selection.
      (+x)←3
SYNTAX ERROR
»      (+x)←3
»       ∧
      (⍴m)←9
SYNTAX ERROR
»      (⍴m)←9
»       ∧
      (2,x)←1
SYNTAX ERROR
»      (2,x)←1
»        ∧
      (x↑2)←1
SYNTAX ERROR
»      (x↑2)←1
»         ∧
      (+/x)←1
SYNTAX ERROR
»      (+/x)←1
»        ∧
      ({⍵}x)←1
SYNTAX ERROR
»      ({⍵}x)←1
»       ∧
      (2↑x y)←1
SYNTAX ERROR
»      (2↑x y)←1
»         ∧
      (2↑undefined)←3
VALUE ERROR: Undefined name: undefined
»      (2↑undefined)←3
»         ∧
      (3↑x)←1 2
LENGTH ERROR
»      (3↑x)←1 2
»           ∧
      (9⊃x)←1
INDEX ERROR
»      (9⊃x)←1
»        ∧
      (⊃⍬)←1
SYNTAX ERROR
»      (⊃⍬)←1
»        ∧
      e←⍬ ⋄ (⊃e)←1
INDEX ERROR
»      e←⍬ ⋄ (⊃e)←1
»             ∧
      x
1 1 4 5 5 5
⍝ With ¨ the function selects from each item.
      x←(1 2 3)(4 5 6) ⋄ (2↑¨x)←(7 8)(9 10) ⋄ x
 7 8 3  9 10 6 
      (⊃¨x)←'ab' ⋄ x
 a 8 3  b 10 6 
      (1 2↑¨x)←0 ⋄ x
 0 8 3  0 0 6 
      (⌽¨x)←⊂'xyz' ⋄ x
 zyx  zyx 
      ((1 0 1)(0 1 0)/¨x)←(10 30)(,50) ⋄ x
 10 y 30  z 50 x 
      (5↑¨x)←9 ⋄ x
 9 9 9  9 9 9 
      n←'John Smith' 'Madonna' ⋄ (1↑¨(n=' ')/¨n)←'_' ⋄ n
 John_Smith  Madonna 
      y←(1 2)(3 4 5) ⋄ (∊4↑¨y)←10×⍳8 ⋄ y
 10 20  50 60 70 
      (⊃¨x)+←100 200 ⋄ x
 109 9 9  209 9 9 
      x←((1 2)(3 4))((5 6)(7 8)) ⋄ (1↑¨¨x)←0 ⋄ x
  0 2  0 4    0 6  0 8  
      (+¨x)←3
SYNTAX ERROR
»      (+¨x)←3
»        ∧
      (1 2 3↑¨x)←3
LENGTH ERROR
»      (1 2 3↑¨x)←3
»             ∧
⍝ Blocks and runs of positions.
      b9←3 4⍴⍳12 ⋄ (¯2 2↑b9)←0 ⋄ (1↓[2]b9)+←100 ⋄ (1↑b9)←1 4⍴'abcd' ⋄ ,b9
abcd 0 100 107 108 0 100 111 112
      b9←20⍴0 ⋄ (3↓b9)←1 ⋄ (5↑b9)←1 0 1 0 0 ⋄ (20↓b9)←7 ⋄ b9
1 0 1 0 0 1 1 1 1 1 1 1 1 1 1 1 1 1 1 1
      b9←3⍴⊂⍬ ⋄ b9[3 1],←'ab' ⋄ b9[2]{⍵,⍺,⍵}←5 ⋄ b9[1 1],←'cd' ⋄ b9
 bcd  5 5  a 
      b9←3⍴⊂⍬ ⋄ b9[1]←1 ⋄ b9[2]←2 ⋄ ≡b9 ⋄ b9[3]←3 ⋄ ⎕DR b9
¯2
83
      b9←3 1⍴⍳3 ⋄ b9[;,1]+←1 3⍴10 20 30 ⋄ ,b9
11 22 33
⍝ Enlist reaches into enclosed scalars.
      b9←⊂1 2 ⋄ (∊b9)←3 4 ⋄ b9≡⊂3 4
1
      b9←(⊂1 2)3 ⋄ (∊b9)←4 5 6 ⋄ b9≡(⊂4 5)6
1
⍝ Paths and enlist go on from what has been selected before.
      x←(1(2 3))(4(5 6)) ⋄ ((2⊃¨x)[⊂2 1])←9 ⋄ x
 1  2 3   4  9 6  
      x←('ab'(1 2))('cd'(3 4)) ⋄ ((x[(1 1)(2 2)])[⊂1 2])←'z' ⋄ x
  az  1 2    cd  3 4  
      x←(1 2)(3 4) ⋄ (∊⌽¨x)←⍳4 ⋄ ((⌽¨x)[⊂2 1])←9 ⋄ x
 2 1  4 9 
⍝ What doesn't fit changes nothing.
      x←(1 2)(3 4) ⋄ (⌽¨x)←(5 6)(7 8 9)
LENGTH ERROR
»      x←(1 2)(3 4) ⋄ (⌽¨x)←(5 6)(7 8 9)
»                          ∧
      x
 1 2  3 4 
⍝ Selections of selections, whose places lie evenly or not.
      m←3 4⍴0 ⋄ (1↓⌽⍉m)←1 ⋄ (⊃2⌷⊖m)←5 ⋄ (¯2↑,⍉2 3↑m)+←7 ⋄ (1 1⍉1 0↓⌽m)←'ab' ⋄ m
0 1 8 1
5 1 8 a
0 1 b 1
      m←2 3 4⍴⍳24 ⋄ (2 1⌷⍉m)←'xy' ⋄ (3 2⍴2⌷m)←0 ⋄ (1⌽2↑⌽,m)←'p' 'q' ⋄ m
 1  x  3  4
 5  6  7  8
 9 10 11 12
»           
 0  0  0  0
 0  0 19 20
21 22  p  q
      b←70⍴0 ⋄ (3↓¯4↓b)←1 ⋄ (⌽6 10⍴5↓b)←6 10⍴0 1 1 ⋄ b
0 0 0 1 1 0 1 1 0 1 1 0 1 1 0 1 0 1 1 0 1 1 0 1 1 1 1 0 1 1 0 1 1 0 1 0 1 1
»      0 1 1 0 1 1 0 1 0 1 1 0 1 1 0 1 1 1 1 0 1 1 0 1 1 0 1 1 0 0 0 0
      x←⍳5 ⋄ (∊7↑x)←10×⍳7 ⋄ x
10 20 30 40 50
      x←⍳5 ⋄ ((x←,3)↓x)←0
INDEX ERROR
»      x←⍳5 ⋄ ((x←,3)↓x)←0
»                       ∧
      x
3
⍝ Rotations and picked cells, last or within a selection.
      x←3 4⍴⍳12 ⋄ (1⊖⌽x)←3 4⍴-⍳12 ⋄ x
¯12 ¯11 ¯10 ¯9
 ¯4  ¯3  ¯2 ¯1
 ¯8  ¯7  ¯6 ¯5
      x←4 3⍴⍳12 ⋄ (1 0 1 1⌿⌽x)←3 3⍴'abcdefghi' ⋄ x
c b a
4 5 6
f e d
i h g
      x←3 4⍴⍳12 ⋄ (2↑1⌽0 1 1 1/x)←2 3⍴0 ⋄ (⊃1 0 1⌿2⊖x)←'p' ⋄ x
1  0  0  0
5  0  0  0
p 10 11 12
      x←2 3 4⍴⍳24 ⋄ (0 1 1/[2]x)←0 ⋄ ((1⌽[2]x)[1;3;])←'q' ⋄ x
 q  q  q  q
 0  0  0  0
 0  0  0  0
»           
13 14 15 16
 0  0  0  0
 0  0  0  0
      x←3 2⍴(1 2)'ab' ⋄ (1 0 1⌿x)←0 ⋄ (1⊖x)←3 2⍴⍳6 ⋄ x
5 6
1 2
3 4
      b←70⍴0 ⋄ (9⌽b)←70⍴1 0 0 ⋄ (0 1 0 0 1 1 0/10 7⍴b)←1 ⋄ b
0 1 1 0 1 1 0 0 1 1 0 1 1 0 0 1 0 0 1 1 0 1 1 0 1 1 1 1 0 1 1 0 1 1 0 0 1 0
»      0 1 1 0 1 1 0 1 1 1 1 0 1 1 0 1 1 0 0 1 0 0 1 1 0 1 1 0 1 1 1 1
⍝ Small and large matrices of booleans fold alike down their columns.
      f←{⍺⍺⌿⍵} ⋄ g←{⍺⍺/⍉⍵} ⋄ s←(1 9)(8 3)(9 57)(7 58)(40 63)(18 57) ⋄ {b←⍵⍴1 1 0 1 1 1 0 1 1 1 1 ⋄ ∧/((∨f b)≡∨g b)((≠f b)≡≠g b)((<f b)≡<g b)((⍲f b)≡⍲g b)}¨s
1 1 1 1 1 1
⍝ What is assigned to other items while the function of f← runs stays.
      f←{#.v[3]←⊂9 9 ⋄ ⍺+⍵} ⋄ v←3⍴⊂0 0 ⋄ v[⊂1 2]f←1 ⋄ v
 0 1  0 0  9 9 
      v←3⍴⊂0 0 ⋄ v[1 1]f←1 ⋄ v
 2 2  0 0  9 9 
      v←3⍴⊂0 0 ⋄ (1⊃¨2↑v)f←1 ⋄ v
 1 0  1 0  9 9 
