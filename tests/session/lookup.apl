⍝ Inverted tables: a narrower matrix counts as filled up.
      (1 2)(3 4)(8⌶)(,2)(,4)
2
      t←(3 5⍴'ab   abc  abcde')(1 0 3) ⋄ s←(4 3⍴'abcab abcabc')(0 1 3 0.5)
      (t(8⌶)s)(s(8⌶)t)
 2 1 4 4  2 1 5 
      1↓t(9232⌶)s
1 0 2 0 1 0
      (,⊂2 2⍴0 3 ¯1 0.5)(8⌶),⊂1 3⍴0 3 0×¯0.5 1 1
1
      (,⊂⍬)(8⌶),⊂1 2
1 1
      8⌶t
SYNTAX ERROR: The function requires a left argument
»      8⌶t
»       ∧
      t(8⌶)1 2
DOMAIN ERROR
»      t(8⌶)1 2
»       ∧
      t(8⌶)1↑s
LENGTH ERROR
»      t(8⌶)1↑s
»       ∧
      t(8⌶)⌽s
RANK ERROR
»      t(8⌶)⌽s
»       ∧
      t(8⌶)(⊃s)(1 2)
LENGTH ERROR
»      t(8⌶)(⊃s)(1 2)
»       ∧
      t(8⌶)(⊃s)'abcd'
DOMAIN ERROR
»      t(8⌶)(⊃s)'abcd'
»       ∧
      (,⊂2 12⍴1 0)(8⌶),⊂2 12⍴1 0
NONCE ERROR
»      (,⊂2 12⍴1 0)(8⌶),⊂2 12⍴1 0
»                  ∧
⍝ Hashes and tables are the same everywhere.
      (,⊂2 5⍴'helloworld')(9222⌶),⊂2 5⍴'a'
¯1429055674 ¯1084713010
      (,⊂2 5⍴'helloworld')(9220⌶),⊂2 5⍴'a'
¯207140157 1484550337
      (,⊂2 2⍴1 2 3 4)(9222⌶),⊂1 2⍴300
1990832564 1958326708
      {(≢⍵),(⍸⍵≠¯1),⍵~¯1}t(9212⌶)t
256 16 110 217 0 2 1
      m←3 3⍴'onetwoone' ⋄ {(≢⍵),(⍸⍵≠3),⍵~3}¨(m(9171⌶)m)(m(9175⌶)m)(m(9175⌶)⊖m)
 256 28 159 1 0  256 86 244 1 0  256 
⍝ Cells by their bytes.
      m(9170⌶)2 2 3⍴'twosix'
2 4
2 4
      m(9170⌶)2 2⍴'a'
LENGTH ERROR
»      m(9170⌶)2 2⍴'a'
»       ∧
      (2 2 2⍴'a')(9170⌶)'a'
RANK ERROR
»      (2 2 2⍴'a')(9170⌶)'a'
»                 ∧
      ⊢(2 2⍴0.5)(9170⌶)2 2⍴0.5
VALUE ERROR: No result was provided when the context expected one
»      ⊢(2 2⍴0.5)(9170⌶)2 2⍴0.5
»                ∧
⍝ Records.
      r←3 2⍴5 'one' 300 'three' 5 'one' ⋄ r(9180⌶)2 2⍴300 'three' 5 'on'
2 4
      9186⌶r
3 2 0 0
7 1 1 1
      {(⍸⍵≠3),⍵~3}r(9185⌶)r
119 171 0 1
      r(9180⌶)r,r
LENGTH ERROR
»      r(9180⌶)r,r
»       ∧
      9186⌶1 2
RANK ERROR
»      9186⌶1 2
»          ∧
