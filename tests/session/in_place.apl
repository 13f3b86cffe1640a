⍝ Appending and chopping change no other holder's value.
      x←⍳6 ⋄ y←x ⋄ x↓⍨←¯2 ⋄ x,←9 ⋄ x y
 1 2 3 4 9  1 2 3 4 5 6 
      ⊢x↓⍨←¯1
¯1
      x↓⍨←1 ⋄ x↓⍨←,¯2 ⋄ x,⍴x
2 1
      x↓⍨←¯20 ⋄ ⍴x
0
      m←3 2⍴'abcdef' ⋄ m↓⍨←¯1 ⋄ m⍪←'*' ⋄ m⍪←⊂'pq' ⋄ m
 a   b  
 c   d  
 *   *  
 pq  pq 
      b←1 0 1 1 1 ⋄ b↓⍨←¯3 ⋄ b,←0 0 ⋄ b,+/b
1 0 0 0 1
      n←1 2 'abc' ⋄ n↓⍨←¯1 ⋄ (n≡1 2),⎕DR n
1 83
      w←1 2 1000 ⋄ w↓⍨←¯1 ⋄ ⎕DR w
83
      s←⎕NS⍬ ⋄ s.v←1 2 ⋄ s.v,←3 4 ⋄ s.v↓⍨←¯1 ⋄ s.v
1 2 3
      r←⍬ ⋄ r,←s ⋄ r,←# ⋄ r,←s ⋄ r,←⎕NULL ⋄ r=s
1 0 1 0
      ≢∪{x←⍵+0.5 ⋄ x,←1 'a' ⋄ x}¨⍳300
300
      x←⍳5 ⋄ x↓⍨←¯0.5
DOMAIN ERROR
»      x←⍳5 ⋄ x↓⍨←¯0.5
»                ∧
      x↓⍨←¯1 ¯1
RANK ERROR
»      x↓⍨←¯1 ¯1
»         ∧
⍝ So do those of an item.
      x←(1 2)(3 4)'ab' ⋄ y←x ⋄ (2⊃x),←5 6 ⋄ (2⊃x),←'q' ⋄ (3⊃x)↓⍨←¯1 ⋄ x y
  1 2  3 4 5 6 q  a    1 2  3 4  ab  
      x←(1(2 3))4 ⋄ (1 2⊃x),←x ⋄ x
 1  2 3  1  2 3   4   4
      x←(2 2⍴⍳4)'' ⋄ (⊃x)⍪←5 ⋄ (2⊃x),←⊂'ab' ⋄ x
 1 2   ab  
 3 4       
 5 5       
      x←1 2 3 ⋄ ⊢(2⊃x),←9 ⋄ x
9
1  2 9  3
      s.v←'ab' 'cd' ⋄ (2⊃s.v),←'e' ⋄ s.v
 ab  cde 
⍝ At the front, too.
      x←'abc'(1 2)3 4 ⋄ y←x ⋄ x↓⍨←1 ⋄ x y
  1 2  3 4   abc  1 2  3 4 
      x,⍨←⊂'pq' ⋄ x,⍨←9 8 ⋄ x,⍨←s ⋄ (1↓x)(s≡⊃x)
 9 8  pq  1 2  3 4  1
      x←'abc' 1 2 ⋄ x↓⍨←1 ⋄ (x≡1 2),⎕DR x
1 83
      x←0.5+⍳4 ⋄ x↓⍨←2 ⋄ x,⍨←1 2 ⋄ x,⍨←'a' ⋄ x
a 1 2 3.5 4.5
      x←1 0 1 1 ⋄ x,⍨←0 1 ⋄ x,⍨←7 ⋄ x
7 0 1 1 0 1 1
⍝ Whatever the items' width: what stays moves to the front, as if it were copied.
      z←⎕FX 'r←shorten x;i;n;y;z;o' 'o←x ⋄ y←x ⋄ r←1' ':For i :In ⍳8' 'n←1+5|i ⋄ x←n↓x ⋄ x↓⍨←1 ⋄ z←(n+1)↓y ⋄ y←z' 'x,←5↑x ⋄ z←y,5↑y ⋄ y←z' 'r∧←(x≡y)∧x[⍳9]≡9↑z' ':EndFor' 'r∧←1000≤≢o'
      shorten¨1000⍴¨'abc'(⎕UCS 300+⍳7)(⎕UCS 70000+⍳7)(1 0 0)(⍳7)(300×⍳7)(70000×⍳7)(0.5×⍳7)(0J1×⍳7)
1 1 1 1 1 1 1 1 1
      {⎕FR←1287 ⋄ shorten 1000⍴÷⍳7}⍬
1
      shorten 17000⍴'abc'
1
      z←⎕FX 'r←queue x;i;o' 'r←o←x' ':For i :In ⍳300' 'r←r,⊂i i ⋄ r←1↓r ⋄ r←(⊂i),2↓r ⋄ r←(i 3),r' ':If i=50 ⋄ o←r ⋄ :End' ':EndFor' 'r←(≢r)(3↑r)(¯2↑r)(3↑o)(¯2↑o)(≢x)'
      queue 'ab' 3(4 5)
303  300 3 300   299 299  300 300   50 3 50   49 49  50 50   3
      queue 3000⍴0.5
3300  300 3 300   299 299  300 300   50 3 50   49 49  50 50   3000
      queue 9000⍴'ab'
9300  300 3 300   299 299  300 300   50 3 50   49 49  50 50   9000
      z←⎕FIX ':Class D' ':Field n' '∇make x' ':Access Public' ':Implements Constructor' 'n←x' (,'∇') '∇gone' ':Implements Destructor' '#.gone,←n' (,'∇') ':EndClass'
      z←⎕FX 'r←leave n;q' 'gone←r←⍬ ⋄ q←{⎕NEW D ⍵}¨⍳n' ':While 2<≢q' 'q←1↓q ⋄ r,←≢gone' ':EndWhile' ⋄ ∧/(⍳198)=leave 200
1
⍝ After an error a long queue of numbers is what it was.
⍝ (not compiled)
      z←⎕FX 'r←wait n;i;q' 'r←0 ⋄ q←n⍴500 7 ¯300' ':For i :In ⍳90' 'r+←(i×⊃q)-q[2] ⋄ q←1↓q ⋄ q,←i' ':EndFor' 'r←q[0]'
      wait 1000
INDEX ERROR
wait[5] r←q[0]
»           ∧
      (q≡(1000⍴500 7 ¯300){(-≢⍺)↑⍺,⍵}⍳90)(⎕DR q)r
1 163 252345
      )RESET
⍝ Nor do lines copy the list that are never translated, since somebody measures them.
      z←⎕FX 'r←put n;i;o' 'r←o←⍬' ':For i :In ⍳n' 'r←r,⊂i i ⋄ r←(⊂i),1↓r' ':If i=5 ⋄ o←r ⋄ :End' ':EndFor' 'r←(≢r)(¯1↑r)o' ⋄ z←(⍳6)⎕MONITOR'put'
      put 20
20   20 20   5  2 2  3 3  4 4  5 5  
      x←1 2(3 4) ⋄ y←x ⋄ x←x,5 ⋄ x←x,6 ⋄ x←x,x ⋄ z←x←x,⊂7 8 ⋄ x←z,x ⋄ (≢x)y
22  1 2  3 4  
      m←2 2⍴⍳4 ⋄ m←m⍪5 ⋄ m←m⍪6 7 ⋄ ,m←m⍪2 2⍴0
1 2 3 4 5 5 6 7 0 0 0 0
      x←1 2 3 ⋄ x←x,#.nothing
VALUE ERROR: Undefined name: nothing
»      x←1 2 3 ⋄ x←x,#.nothing
»                      ∧
      (x y)←x(x,4) ⋄ x y
 1 2 3  1 2 3 4 
      f←{x←x,4 ⋄ x} ⋄ (f 0)x
 1 2 3 4  1 2 3 
⍝ Cells go at the end likewise. A nested array that is filled with numbers becomes simple with the last one.
      z←⎕FX 'r←chop x;o' 'r←⍬ ⋄ o←x' ':While 2<≢x' 'x←¯1↓x ⋄ r,←≡x' ':EndWhile' 'r←r x(≢o)'
      chop 1 2 3(4 5)6 ⋄ chop 4 2⍴'ab' 1 2 3 4 5 6 7 ⋄ chop 'abc' 1 2 3
 ¯2 1 1  1 2  5
 ¯2 ¯2   ab  1  4
»          2  3   
 ¯2 ¯2   abc  1  4
      x←3 2⍴⊂'ab' ⋄ {x[⊃⍵;2]←1}¨⌽⍳3 ⋄ {x[⍵;1]←2}¨2 1 ⋄ ≡x ⋄ x[3;1]←3 ⋄ (≡x)(⎕DR x)
¯2
1 83
