⍝ Items get new values where they lie; the array takes on another type when they need one.
      x←10 20 30 40
      x[2]←5 ⋄ x
10 5 30 40
      x[1 3]←7 8 ⋄ x
7 5 8 40
      x[4 4]←1 2 ⋄ x
7 5 8 2
      x[1 2]←2.5 ⋄ x
2.5 2.5 8 2
      x[2]←'b' ⋄ x
2.5 b 8 2
      x[2 3]←⊂'xy' ⋄ x
2.5  xy  xy  2
      x[2 3 4]←1 0 1 ⋄ x[1]←0 ⋄ x
0 1 0 1
      x[2]←1J2 ⋄ x
0 1J2 0 1
      t←'hello' ⋄ t[1 5]←'Jy' ⋄ t
Jelly
      t[5]←'→' ⋄ t
Jell→
      b←9⍴1 0 0 ⋄ b[2 9]←1 ⋄ b[1]←0 ⋄ b
0 1 0 1 0 0 1 0 1
      b[3]←7 ⋄ b
0 1 7 1 0 0 1 0 1
      m←3 4⍴⍳12
      m[2;]←0 ⋄ m
1  2  3  4
0  0  0  0
9 10 11 12
      m[;1 4]←3 2⍴'abcdef' ⋄ m
a  2  3 b
c  0  0 d
e 10 11 f
      m[3 1;]←2 4⍴⍳8 ⋄ m
5 6 7 8
c 0 0 d
1 2 3 4
      m[2 3;2 3]←2 1 2⍴¯1 ¯2 ¯3 ¯4 ⋄ m
5  6  7 8
c ¯1 ¯2 d
1 ¯3 ¯4 4
      c←2 3 4⍴0 ⋄ c[2;;3]←1 2 3 ⋄ c[1;;]←3 4⍴⍳12 ⋄ c
1  2  3  4
5  6  7  8
9 10 11 12
»          
0  0  1  0
0  0  2  0
0  0  3  0
      m[(1 1)(2 2)]←'!?' ⋄ m
!  6  7 8
c  ? ¯2 d
1 ¯3 ¯4 4
⍝ The value is the one that was given. Other names keep theirs.
      z←x[1]←6 ⋄ z
6
      y←x ⋄ y[1]←99 ⋄ x y
 6 1J2 0 1  99 1J2 0 1 
      r←1 2 3 4 ⋄ r[4 3 2 1]←r ⋄ r
4 3 2 1
      r[2]←⊂r ⋄ r
4  4 3 2 1  2 1
      x[⍬]←5 ⋄ x
6 1J2 0 1
      v←1 2 3 ⋄ v[2 1⍴1 2]←3 4 ⋄ v
3 4 3
⍝ Selections are checked first, then shapes. Nothing has changed after an error.
      v[7]←1 2
INDEX ERROR
»      v[7]←1 2
»       ∧
      v[1]←1 2
LENGTH ERROR
»      v[1]←1 2
»       ∧
      v[⍬]←1 2
LENGTH ERROR
»      v[⍬]←1 2
»       ∧
      v[1 2]←1 2 3
LENGTH ERROR
»      v[1 2]←1 2 3
»       ∧
      v[1.5]←1
DOMAIN ERROR
»      v[1.5]←1
»       ∧
      v[1;1]←0
RANK ERROR
»      v[1;1]←0
»       ∧
      v
3 4 3
      nothing[1]←5
VALUE ERROR: Undefined name: nothing
»      nothing[1]←5
»             ∧
      (⍳3)[1]←5
SYNTAX ERROR
»      (⍳3)[1]←5
»        ∧
⍝ Strands of names, also of places.
      (a b)←1 2 ⋄ a b
1 2
      (a b)←b a ⋄ a b
2 1
      (a b)←5 ⋄ a b
5 5
      a b←'pq' ⋄ a b
pq
      (a v[2])←3 4 ⋄ a v
3  3 4 3 
      (a(b c))←1 (2 3) ⋄ a b c
1 2 3
      z←(a b)←7 8 ⋄ z
7 8
      (a b c)←1 2
LENGTH ERROR
»      (a b c)←1 2
»             ∧
      (a b)←2 2⍴1
RANK ERROR
»      (a b)←2 2⍴1
»           ∧
⍝ x f←v
      x←5
      x+←1 ⋄ x
6
      x{⍺×⍵}←3 ⋄ x
18
      z←x+←5 ⋄ z x
5 23
      undefined+←1
VALUE ERROR: Undefined name: undefined
»      undefined+←1
»                ∧
      +←1
SYNTAX ERROR: Invalid modified assignment, or an attempt was made to change nameclass on assignment
»      +←1
»       ∧
      (a b)←10 20
      (a b)+←1 2 ⋄ a b
11 22
      (a b)+←1 ⋄ a b
12 23
      (a b)+←1 2 3
LENGTH ERROR
»      (a b)+←1 2 3
»            ∧
      (a b)+←2 2⍴1
RANK ERROR
»      (a b)+←2 2⍴1
»            ∧
      c←5 ⋄ (a(b c))×←2 3 ⋄ a b c
24 69 15
      x←1 2 3
      x[2 2]{⍺+⍵}←1 ⋄ x
1 4 3
      x[2 2]+←1 ⋄ x
1 6 3
      x[1 3]-←10 20 ⋄ x
¯9 6 ¯17
      x[2]×←1E10 ⋄ x
¯9 6E10 ¯17
      x[1 2]+←1 2 3
LENGTH ERROR
»      x[1 2]+←1 2 3
»             ∧
      x[7]+←1
INDEX ERROR
»      x[7]+←1
»       ∧
      x←1 2 3 ⋄ x[1 2]{⍺=2:÷0 ⋄ ⍺+⍵}←1
DOMAIN ERROR: Divide by zero
»      x←1 2 3 ⋄ x[1 2]{⍺=2:÷0 ⋄ ⍺+⍵}←1
»                           ∧
      x
1 2 3
      ⎕FX 'r←a plus b' 'r←a+b'
      x plus←10 ⋄ x
11 12 13
      x[2]plus←10 ⋄ x
11 22 13
      (x[2]y)plus←100 ⋄ x y
 11 122 13  199 101J2 100 101 
      m←2 3⍴⍳6 ⋄ m[1;]+←10 20 30 ⋄ m[;2]÷←2 ⋄ m
11 11   33
 4  2.5  6
      ⎕PP-←5 ⋄ ÷3
0.33333
      ⎕PP←10
⍝ Lines that only count and move single numbers take a road of their own; the answers are the same.
      ⎕FX 'r←sieve n;i;j' 'r←n⍴1 ⋄ r[1]←0' 'i←1' ':While n≥i×i' 'i←i+1' ':If r[i]' 'j←i×i' ':While j≤n' 'r[j]←0' 'j←j+i' ':EndWhile' ':EndIf' ':EndWhile'
      (sieve 50)/⍳50
2 3 5 7 11 13 17 19 23 29 31 37 41 43 47
      ⎕FX 'r←fill v;i' 'r←5⍴0' 'i←0' ':While i<5' 'i←i+1' 'r[i]←v' 'v←v×i-7' ':EndWhile'
      fill 1
1 ¯6 30 ¯120 360
      fill 0.5
0.5 ¯3 15 ¯60 180
      fill 'a'
DOMAIN ERROR
fill[6] v←v×i-7
»           ∧
      ⎕FX 'r←turn m;i;j' 'r←⌽⍴m ⋄ r←r⍴0' 'i←0' ':While i<2' 'i←i+1' 'j←0' ':While j<3' 'j←j+1' 'r[j;i]+←m[i;j]' ':EndWhile' ':EndWhile'
      turn 2 3⍴⍳6
1 4
2 5
3 6
      turn 2 3⍴1.5×⍳6
1.5 6  
3   7.5
4.5 9  
      turn 2 3⍴⍳6
1 4
2 5
3 6
      ⎕FX 'r←share n;x;i' 'x←⍳3 ⋄ r←x' 'i←0' ':While i<n' 'i←i+1' 'x[i]←9' ':EndWhile' 'r←r x'
      share 2
 1 2 3  9 9 3 
      share 4
INDEX ERROR
share[5] x[i]←9
»          ∧
      →
      ⎕IO←0 ⋄ share 2 ⋄ ⎕IO←1
 0 1 2  0 9 9 
⍝ What is appended goes behind the items, which stay where they are if they can.
      x←⍬ ⋄ x,←5 ⋄ x,←6 ⋄ x,←7 8 ⋄ x
5 6 7 8
      y←x ⋄ x,←300 ⋄ x ⋄ y
5 6 7 8 300
5 6 7 8
      x,←x ⋄ x
5 6 7 8 300 5 6 7 8 300
      x,←1.5 ⋄ x,←'a' ⋄ x,←⊂'abc' ⋄ x
5 6 7 8 300 5 6 7 8 300 1.5 a abc 
      z←x,←1 2 ⋄ z
1 2
      m←0 3⍴0 ⋄ m⍪←1 2 3 ⋄ m⍪←2 3⍴4 ⋄ m⍪←9 8 7 ⋄ m⍪←5 ⋄ m
1 2 3
4 4 4
4 4 4
9 8 7
5 5 5
      m⍪←1 2
LENGTH ERROR
»      m⍪←1 2
»        ∧
      b←1 0 1 ⋄ b,←1 0 0 1 1 1 1 0 ⋄ b,←1 ⋄ b
1 0 1 1 0 0 1 1 1 1 0 1
      n←(1 2)(3 4) ⋄ n,←⊂'xy' ⋄ n,←5 ⋄ n,←'pq' ⋄ n
 1 2  3 4  xy  5 pq
      s←'ab' ⋄ s,←'cde' ⋄ s,←'→' ⋄ s
abcde→
      ⎕FX 'r←g n;i' 'r←,0' 'i←0' ':While i<n' 'i←i+1' 'r,←i' ':EndWhile'
      (g 1000)≡0,⍳1000
1
      ⎕NULL≢line←⎕NULL ⋄ 3,line←⎕NULL
0
3  [Null] 
⍝ A function is called with what was assigned; it is a target itself only right before the arrow, and then is not run.
      Sum←{+/⍵} ⋄ n←⎕NS'' ⋄ v←1 2 3
      Sum a←1 2 3 ⋄ Sum ⎕←5 ⋄ Sum a+←1 ⋄ Sum v[2]←5 ⋄ Sum n.w←3 4 ⋄ Sum(a b)←7 8
6
5
5
1
5
7
15
      {Sum ⎕←⍵ ⋄ 0}5 ⋄ {Sum a←⍵ 1 ⋄ 0}5 ⋄ {Sum n.w←⍵ 2 ⋄ 0}5 ⋄ +/{Sum a←⍵ 1}¨⍳3000
5
5
6
7
4504500
      n.⎕FX'wipe' '⎕←''wiped''' ⋄ n.⎕FX'r←get' 'r←⎕THIS' ⋄ n.⎕FX'r←i' 'r←1'
      n.wipe←0
SYNTAX ERROR: Can't change nameclass on assignment
»      n.wipe←0
»            ∧
      (v n.wipe)←0
SYNTAX ERROR: Can't change nameclass on assignment
»      (v n.wipe)←0
»           ∧
      n.get.w←5 ⋄ (n.i⊃v)←0 ⋄ v[n.i+1]←9 ⋄ n.w v
5  0 9 3 
⍝ Brackets to the left of an arrow may hold another one.
      w←3 1 2 ⋄ w[k←⍋w]←⍳3 ⋄ v[i←2]+←9 ⋄ m←2 2⍴1 ⋄ m[j←2;1]←0 ⋄ v[i+←1]←7 ⋄ w k v i m j
 3 1 2  2 3 1  7 18 3  3  1 1  2
»                          0 1   
