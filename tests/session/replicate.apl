⍝ Replicate, compress and expand.
      1 0 1/'abc'
ac
      1 ¯2 1/1 2 3
1 0 0 3
      ¯2 1/'ab'
  b
      ¯1 2/(1 2)'ab'
 0 0  ab  ab 
      3/5
5 5 5
      1 2 3/5
5 5 5 5 5 5
      3/1 2
1 1 1 2 2 2
      1 0/2 2⍴⍳4
1
3
      1 0⌿2 2⍴⍳4
1 2
      2 1/[1]2 2⍴⍳4
1 2
1 2
3 4
      2/3 1⍴⍳3
1 1
2 2
3 3
      1 2/3 1⍴⍳3
1 1 1
2 2 2
3 3 3
      1 0 1\1 2
1 0 2
      2 0 ¯1 1\5 6
5 5 0 0 6
      0\⍬
0
      ¯2\⍬
0 0
      1 1 1\,5
5 5 5
      1 0 1⍀2 2⍴⍳4
1 2
0 0
3 4
      1 0 1\(1 2)'ab'
 1 2  0 0  ab 
      1 0 1\'ab'
a b
      ⍴1/5
1
      ⍬/,5

      ≡1 0/3(1 2)
1
      x←⍳5
      y←1 0 1 0 1/x
      x
1 2 3 4 5
      ⍬/1 2 3
LENGTH ERROR: Mismatched left and right argument lengths
»      ⍬/1 2 3
»       ∧
      1\5 6
LENGTH ERROR: Mismatched left and right argument lengths
»      1\5 6
»       ∧
      1 0 1/1 2
LENGTH ERROR: Mismatched left and right argument lengths
»      1 0 1/1 2
»           ∧
      'a'/1 2
DOMAIN ERROR
»      'a'/1 2
»         ∧
      (1 1⍴1)/1 2
RANK ERROR
»      (1 1⍴1)/1 2
»             ∧
      1.5/1 2
DOMAIN ERROR
»      1.5/1 2
»         ∧
      1 0/[3]2 2⍴0
RANK ERROR: Invalid axis
»      1 0/[3]2 2⍴0
»         ∧
