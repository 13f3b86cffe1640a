⍝ Arrays as sets: membership, without, intersection, union, unique.
      1 2 3 1~2
1 3 1
      'ABCA'~'A'
BC
      1 2 3~2 2⍴2
1 3
      5~⍳10

      5~6
5
      'ABC'~1 2 3
ABC
      0.1 0.2 0.30000000000000004~0.3
0.1 0.2
      (3 3⍴⍳9)~4
RANK ERROR
»      (3 3⍴⍳9)~4
»              ∧
      3 1 3 2∩3 2
3 3 2
⍝ Equal within the tolerance: the items of the left argument stay.
      ⎕PP←17
      1.000000000000001 4∩1
1.000000000000001
      1.000000000000001 4∩1 3
1.000000000000001
      ⎕PP←10
      (⊂1 2)∩(1 2)(3 4)
 1 2 
      ⍴1 2 3∩⍬
0
      ''≡'abc'∩1 2 3
1
      (2 2⍴⍳4)∩1
RANK ERROR
»      (2 2⍴⍳4)∩1
»              ∧
      1 2 3∪3 4 4
1 2 3 4 4
      1 1 2∪2 3
1 1 2 3
      5∪5
5
      ⍬∪1 1
1 1
      1 2∪⍬
1 2
      'abc'∪1 2
abc 1 2
      'ab' 'cd'∪'cd' 'ef'
 ab  cd  ef 
      (2 2⍴1)∪1
RANK ERROR
»      (2 2⍴1)∪1
»             ∧
      1 2∪2 2⍴1
RANK ERROR
»      1 2∪2 2⍴1
»         ∧
      3 1 4∊⍳3
1 1 0
      (2 2⍴⍳4)∊2 3
0 1
1 0
      'abc'∊1 2 3
0 0 0
      1.5 0∊1 0 1
0 1
      3∊⍬
0
      1 2 3∊⊂1 2
0 0 0
      (1 2)3∊⊂1 2
1 0
      1 (2 3)∊(2 3)4
0 1
      ∪3 1 3 2 1
3 1 2
      ∪5
5
      ∪1 1 1 0
1 0
      ∪'ab' 'cd' 'ab'
 ab  cd 
      ∪1J1 1.000000000000001J1 2
1J1 2
      ∪4 2⍴1 2 3 4 1 2 5 6
1 2
3 4
5 6
      ∪1 1.000000000000001 1.000000000000002
1
      ⎕CT←0
      ≢∪1 1.000000000000001 1.000000000000002
3
      ⎕CT←1E¯14
      ∪3 0⍴1

      ≠5
1
      ≠'ABA'
1 1 0
      ≠⍳0

      ≠4 2⍴1 2 3 4 1 2 5 6
1 1 0 1
      ≠1 1.000000000000001 2
1 0 1
⍝ Namespaces are their own equals.
      a←⎕NS ''
      b←⎕NS ''
      a b a∊b
0 1 0
      ≢∪a b a
2
⍝ Characters of different widths, numbers of different types.
      (⎕UCS 233 1000 100000)∊⎕UCS 233 100000
1 0 1
      ¯0.0 0∊0
1 1
      3 3J1∊3J1 2
0 1
