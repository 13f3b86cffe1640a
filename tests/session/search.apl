⍝ Index-of.
      1 2 3⍳2 5 3
2 4 3
      'abc'⍳2 3⍴'abcdef'
1 2 3
4 4 4
      5 3 5⍳5
1
      ⍬⍳3 4
1 1
      {t←(-⍵)↑'z' ⋄ (t⍳'z')(t⍳'⍺')('⍺'∊t)}¨2 24 65 ⍝ their codes end in the same byte
 2 3 0  24 25 0  65 66 0 
      1 2 3⍳'abc'
4 4 4
      0 0 1⍳1 0 0.5
3 1 4
      1 1 1⍳0 1 2
4 1 4
      'ab' 'cd' 'ab'⍳⊂'cd'
2
      (⊂'cd')⍳'cd' 'ab'
RANK ERROR
»      (⊂'cd')⍳'cd' 'ab'
»             ∧
      5⍳5
RANK ERROR
»      5⍳5
»       ∧
      ⎕IO←0
      1 2 3⍳2 5 3
1 3 2
      1 2⍳1 2
0 1
      (⍳127)⍳200
127
      ⎕IO←1
⍝ By rows and other cells.
      (3 2⍴⍳6)⍳3 4
2
      (3 2⍴⍳6)⍳2 2 2⍴3 4 9 9 5 6 1 2
2 4
3 1
      (2 3⍴'abcdef')⍳'def'
2
      (4 3⍴0 0 1 1 0 1)⍳2 3⍴1 0 1 1 1 1
2 5
      (2 2⍴0.5 1 1.5 2)⍳1.5 2.000000000000001
2
      (2 2⍴'ab' 'cd' 'ef' 1)⍳'ef' 1
2
      (2 2 2⍴⍳8)⍳2 2⍴5 6 7 8
2
      (0 4⍴0)⍳3 4⍴0
1 1 1
      (3 0⍴0)⍳5 0⍴0
1 1 1 1 1
      (3 0⍴0)⍳5 0⍴' '
4 4 4 4 4
      (2 3⍴⍳6)⍳4 2⍴0
LENGTH ERROR
»      (2 3⍴⍳6)⍳4 2⍴0
»              ∧
      (2 3⍴⍳6)⍳5
RANK ERROR
»      (2 3⍴⍳6)⍳5
»              ∧
⍝ Decimal numbers have their own tolerance.
      ⎕FR←1287
      (÷3 7)⍳÷7 3 9
2 1 3
      x←1E20+⍳3
      x⍳1E20+2
2
      ⎕FR←645
⍝ Where a pattern begins.
      'ana'⍷'banana'
0 1 0 1 0 0
      ''⍷'abc'
1 1 1
      'abcd'⍷'abc'
0 0 0
      'a'⍷'banana'
0 1 0 1 0 1
      1 2⍷1 2.000000000000001 3
1 0 0
      1 2⍷1 2.0000000000001 3
0 0 0
      'ab'⍷1 2 3
0 0 0
      (1 2)'ab'⍷3(1 2)'ab'(1 2)'ab'
0 1 0 1 0
      1 2⍷3 2⍴1 2 2 1 1 2
1 0
0 0
1 0
      (2 2⍴1)⍷3 3⍴1
1 1 0
1 1 0
0 0 0
      (1 1⍴5)⍷2 2⍴5 6
1 0
1 0
      (2 1 2⍴0 1 0 1)⍷3 2 4⍴0 1
1 0 1 0
1 0 1 0
»       
1 0 1 0
1 0 1 0
»       
0 0 0 0
0 0 0 0
      (2 0⍴0)⍷3 3⍴0
1 1 1
1 1 1
0 0 0
      (2 2⍴1)⍷1 1
0 0
⍝ Where the true items are.
      ⍸1 0 1 1
1 3 4
      ⍸2 0 1
1 1 3
      ⍸0 0 0

      ⍸2 2⍴1 0 0 1
 1 1  2 2 
      ⍸2 2⍴2 0 0 1
 1 1  1 1  2 2 
      ⍴¨(⍸2 2⍴0)(⊃⍸2 2⍴0)
 0  2 
      ⍴⍸3
3
      ⍸''

      (⍸130=⍳200)(⍸(⍳200)∊64 65 200)
 130  64 65 200 
      ⍸'ab'
DOMAIN ERROR: Invalid mode
»      ⍸'ab'
»      ∧
      ⍸2.5
DOMAIN ERROR: Where right argument must be integer
»      ⍸2.5
»      ∧
      ⍸1 ¯1
DOMAIN ERROR: Where right argument must be non-negative
»      ⍸1 ¯1
»      ∧
      ⍸¯1
DOMAIN ERROR
»      ⍸¯1
»      ∧
