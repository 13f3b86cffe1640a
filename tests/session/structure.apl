⍝ Shape, reshape, ravel, table, tally and the index generator.
      ⍴5

      ⍴'ab'
2
      ⍴2 3 4⍴0
2 3 4
      (≢'abc')(≢5)(≢3 0⍴0)
3 1 3
      2 3⍴⍳4
1 2 3
4 1 2
      7⍴1 0 1
1 0 1 1 0 1 1
      20⍴'abc'
abcabcabcabcabcabcab
      3⍴⍬
0 0 0
      ⍴2 0⍴'a'
2 0
      ⍬⍴'xyz'
x
      ⍬⍴(1 2)3
 1 2 
⍝ The prototype stays with an empty nested array.
      3⍴0⍴⊂1 2
 0 0  0 0  0 0 
      2⍴0⍴⊂1 'ab' (2 2⍴5)
 0      0 0   0      0 0  
»        0 0          0 0  
⍝ A named array isn't changed by what is made of it.
      x←⍳10
      y←5⍴x
      z←2 2⍴x
      x
1 2 3 4 5 6 7 8 9 10
      y z
 1 2 3 4 5  1 2 
»            3 4 
      (16⍴1)⍴0
LIMIT ERROR: Rank of resultant array would exceed maximum permitted
»      (16⍴1)⍴0
»            ∧
      1099511627776 1099511627776⍴0
LIMIT ERROR
»      1099511627776 1099511627776⍴0
»                                 ∧
      ⍴1099511627776 1099511627776 0⍴0
1.099511628E12 1.099511628E12 0
      (2 2⍴1)⍴5
RANK ERROR
»      (2 2⍴1)⍴5
»             ∧
      2.5⍴1
DOMAIN ERROR
»      2.5⍴1
»         ∧
      ¯1⍴1
DOMAIN ERROR
»      ¯1⍴1
»        ∧
      'a'⍴1
DOMAIN ERROR
»      'a'⍴1
»         ∧
⍝ Ravel along axes: whole ones merge, a fraction puts in an axis of length 1.
      ,2 3⍴'abcdef'
abcdef
      ⍴,5
1
      ⍴,[1 2]2 3 4⍴0
6 4
      ⍴,[2 3]2 3 4⍴0
2 12
      ⍴,[0.5]1 2 3
1 3
      ⍴,[1.5]1 2 3
3 1
      ⍴,[2]2 3 4⍴0
2 3 4
      ⍴,[⍬]1 2 3
3 1
      ,[1 3]2 3 4⍴0
DOMAIN ERROR: Invalid axis
»      ,[1 3]2 3 4⍴0
»      ∧
      ,[4]2 3 4⍴0
RANK ERROR: Invalid axis
»      ,[4]2 3 4⍴0
»      ∧
      ,[0]2 3 4⍴0
DOMAIN ERROR: Invalid axis
»      ,[0]2 3 4⍴0
»      ∧
      ⍪'abc'
a
b
c
      ⍴⍪2 3 4⍴0
2 12
      ⍴⍪5
1 1
      ⍳5
1 2 3 4 5
      ⍳2 3
 1 1  1 2  1 3 
 2 1  2 2  2 3 
      ⍴⍳2 0
2 0
      ⊃⍳2 0
0 0
      ≡⍳⍬
2
      ⍳¯1
DOMAIN ERROR
»      ⍳¯1
»      ∧
      ⍳2.5
DOMAIN ERROR
»      ⍳2.5
»      ∧
      ⍳2 2⍴1
RANK ERROR
»      ⍳2 2⍴1
»      ∧
      ⍳16⍴1
LIMIT ERROR: Rank of resultant array would exceed maximum permitted
»      ⍳16⍴1
»      ∧
      ⎕IO←0
      ⍳5
0 1 2 3 4
      ⍳2 2
 0 0  0 1 
 1 0  1 1 
      ,[0 1]2 2⍴⍳4
0 1 2 3
⍝ Fewer items at a higher rank
      1 1⍴(1 2)3
 1 2 
