⍝ Partitioned enclose: so many pieces begin at each position.
      1 0 1⊂'abc'
 ab  c 
      0 1 0⊂'abc'
 bc 
      2 0 1⊂'abc'
   ab  c 
      1⊂'abc'
 a  b  c 
      1 0 0 1⊂'abc'
 abc   
      1 0 1⊂[1]3 2⍴⍳6
 1 2  5 6 
 3 4      
      0 1 1⊂2 3⍴⍳6
 2  3 
 5  6 
      1 0 1⊂(1 2)'ab'3
  1 2  ab   3 
      ≡0⊂'abc'
2
      ⊃0⊂'abc'

      1 1 1 1 1⊂'abc'
LENGTH ERROR: Mismatched left and right argument lengths
»      1 1 1 1 1⊂'abc'
»               ∧
      ¯1 1⊂'ab'
DOMAIN ERROR
»      ¯1 1⊂'ab'
»          ∧
      1.5⊂'ab'
DOMAIN ERROR
»      1.5⊂'ab'
»         ∧
      'a'⊂'ab'
DOMAIN ERROR
»      'a'⊂'ab'
»         ∧
      (2 2⍴1)⊂'ab'
RANK ERROR
»      (2 2⍴1)⊂'ab'
»             ∧
      (2 1⊂'ab' 'cd')≡(0⍴'ab' 'cd')(,⊂'ab')(,⊂'cd') ⋄ (⊃0⊂'ab' 'cd')≡0⍴'ab' 'cd' ⍝ an empty piece has the type of its items
1
1
      ≢¨(100⍴1 0 0)⊂⍳100
3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 3 1
⍝ Partition: a piece begins where the left argument rises, a 0 leaves an item out.
      1 1 0 2 2⊆'abcde'
 ab  de 
      1 2 3⊆'abc'
 a  b  c 
      2⊆'abc'
 abc 
      1 1 2⊆2 3⍴⍳6
 1 2  3 
 4 5  6 
      1 0 1⊆[1]3 2⍴⍳6
 1  2 
 5  6 
      ⊃0 0⊆'ab'

      ⍴0 0⊆2 2⍴1
2 0
      1 2⊆'abc'
LENGTH ERROR: Mismatched left and right argument lengths
»      1 2⊆'abc'
»         ∧
      ¯1 1 1⊆'abc'
DOMAIN ERROR
»      ¯1 1 1⊆'abc'
»            ∧
      1⊆5
RANK ERROR
»      1⊆5
»       ∧
      ⎕ML←3 ⋄ 1 1 2⊂'abc' ⋄ ⎕ML←1
 ab  c 
