⍝ Windows of odd and even sizes, as long as the axis and one more, with movements.
      {⍵}⌺3⊢1 2 3 4
0 1 2
1 2 3
2 3 4
3 4 0
      {⊂⍵}⌺2⍳5
 1 2  2 3  3 4  4 5 
      {⊂⍵}⌺4⍳5
 0 1 2 3  1 2 3 4  2 3 4 5  3 4 5 0 
      {⊂⍵}⌺5⍳4
 0 0 1 2 3  0 1 2 3 4  1 2 3 4 0  2 3 4 0 0 
      {⊂⍵}⌺(2 1⍴3 2)⍳5
 0 1 2  2 3 4  4 5 0 
      {⍵}⌺(2 1⍴1 3)⍳7
1
4
7
      {'<',⍵,'>'}⌺3⊢'abc'
< ab>
<abc>
<bc >
      ,{⊃⍵}⌺3⊢'ab' 'cd'
  ab
⍝ On the left: the fills at the beginning (positive) or the end (negative) of each axis.
      ,{⍺}⌺5⍳6
2 1 0 0 ¯1 ¯2
      {⊂⍺}⌺3 3⊢3 3⍴0
 1 1   1 0   1 ¯1  
 0 1   0 0   0 ¯1  
 ¯1 1  ¯1 0  ¯1 ¯1 
      {⍺,⍴⍵}⌺3⊢3 2⍴0
 1 3 2
 0 3 2
¯1 3 2
      ⍴{⍺}⌺3⊢3 2⍴0
3
⍝ Sums, plain and weighted.
      {+/,⍵}⌺3 3⊢3 3⍴1
4 6 4
6 9 6
4 6 4
      {+/⍵}⌺3⊢1E300 1 1 1 1
1E300 1E300 3 3 2
      {=/,⍵}⌺3 3⊢3 3⍴1
0 0 0
0 1 0
0 0 0
      w←3 3⍴0 1 0 1 ¯4 1 0 1 0
      {+/,w×⍵}⌺3 3⊢3 4⍴⍳12
  3   2   1  ¯5
 ¯4   0   0  ¯9
¯21 ¯14 ¯15 ¯29
      {¯9<+/,w×⍵}⌺3 3⊢3 4⍴⍳12
1 1 1 1
1 1 1 0
0 0 0 0
      {w←3 3⍴1 ⋄ {+/,w×⍵}⌺3 3⊢⍵}3 3⍴1
4 6 4
6 9 6
4 6 4
      Life←{{⊃(3=+/,⍵)∨⍵[2;2]∧4=+/,⍵}⌺3 3⊢⍵} ⋄ Life 3 3⍴0 1 0
0 0 0
1 1 1
0 0 0
⍝ No windows, and no window axes.
      ⍴{⍵}⌺1⊢⍬
0 1
      ⍴{⍵,⍵}⌺2⊢,5
0 4
      {⍴⍵}⌺⍬⊢2 3⍴0
2 3
⍝ A window may be one longer than its axis, also where a short way is known for the operand, and a single weight suits any.
      v←3 3⍴1 ⋄ {+/,v×⍵}⌺3 3⊢2 2⍴1 ⋄ {+/,⍵}⌺3 3⊢2 2⍴1 ⋄ ⍴{⍵}⌺3 3⊢2 5⍴0 ⋄ v←1 1⍴2 ⋄ {+/,v×⍵}⌺3 3⊢3 3⍴1
4 4
4 4
4 4
4 4
2 5 3 3
 8 12  8
12 18 12
 8 12  8
⍝ Errors, by number.
      Try←{0::⎕EN ⋄ ⍎⍵}
      Try¨'1{⍵}⌺3⍳3' '1⌺3⍳3' '({⍵}⌺+)⍳3'
2 2 2
      Try¨'{⍵}⌺(1 1 1⍴1)⍳3' '{⍵}⌺1⊢5'
4 4
      Try¨'{⍵}⌺3 3⍳3' '{⍵}⌺(1 1⍴3)⍳3'
5 5
      Try¨'{⍵}⌺0⍳3' '{⍵}⌺2.5⍳3' '{⍵}⌺5⍳3' '{⍵}⌺(2 1⍴1 0)⍳3' '{⍵}⌺(1 1 1⍴''a'')⍳3' '{⍵}⌺3E9⍳3'
11 11 11 11 11 10
      Try'{+/,⍵}⌺3 3⊢3 3⍴1E308'
11
      Weigh←{w←⍵ ⋄ 0::⎕EN ⋄ ⍴{+/,w×⍵}⌺3 3⊢4 5⍴1}
      Weigh¨(3 4⍴1)(1 2 3)(2 3 3⍴1)(3 3⍴'a')(3 3⍴0J1)
5 4 4 11  4 5 
      Planes←{w←⍵ ⋄ 0::⎕EN ⋄ ⍴{+/⍪w×⍤2⊢⍵}⌺3 3⊢4 5⍴1}
      Planes¨(0 3 3⍴1)(3 3⍴1)(2 3 3⍴1)
 4 5 0  4 5 3  4 5 2 
⍝ A suspended operand goes on, and the operator with it.
      z←⎕FX'r←a F w' 'r←k×+/w'
      F⌺3⍳4
VALUE ERROR: Undefined name: k
F[1] r←k×+/w
»       ∧
      k←10 ⋄ →⎕LC
30 60 90 70
      
