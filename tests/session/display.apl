⍝ Strands: blanks around what is enclosed, on the left of a column whose width it sets.
      1 2.5 (3 4) 'ab' 'c'
1 2.5  3 4  ab c
      'ab' 'cd'
 ab  cd 
      1 (2 3)
1  2 3 
      (1 2) 3
 1 2  3
      (1 2)(3 4 5)
 1 2  3 4 5 
      (1 'a')(2 (3 'bcd'))
 1 a  2  3  bcd   
      'a' 'b' 1 2 'c'
ab 1 2 c
      ''

      ⍬

      '' 'a' ⍬
  a  
⍝ Exponent form is decided by ⎕PP; ¯ marks what is negative.
      0.000001 0.0000001 ¯0.5 1E9 1E10 1E¯320 123456789012 0.1
0.000001 1E¯7 ¯0.5 1000000000 1E10 1E¯320 1.23456789E11 0.1
      1J2 ¯1.5J¯2 3J0 1E20J0.5
1J2 ¯1.5J¯2 3 1E20J0.5
      ⎕PP←1
      0.15 0.25 2.5 99.5 0.05 ¯1.5
0.1 0.3 3 1E2 0.05 ¯2
      ⎕PP←3
      123456 123456.7 3.14159 0.00001234
1.23E5 1.23E5 3.14 0.0000123
      ⎕PP←17
      0.1 3.3 12345678901234567 1E16 1E17
0.1 3.3 12345678901234568 10000000000000000 1E17
      ⎕PP←34
      0.1 1E20
0.1 1E20
      ⎕PP←10
⍝ Long results go on below, indented: numbers whole, text cut at the width.
      ⎕PW←42
      100 200 300 400 500 600 700 800 900 1000 1100 1200
100 200 300 400 500 600 700 800 900 1000
»      1100 1200
      'The quick brown fox jumps over the lazy dog and runs away into the wood'
The quick brown fox jumps over the lazy do
»      g and runs away into the wood
      'The quick' 'brown fox' 'jumps over' 'the lazy' 'dog'
 The quick  brown fox  jumps over  the laz
»      y  dog 
      1.5 'a' 1.5 'a' 1.5 'a' 1.5 'a' 1.5 'a' 1.5 'a' 1.5 'a' 1.5
1.5 a 1.5 a 1.5 a 1.5 a 1.5 a 1.5 a 1.5 a
»      1.5
      ⎕PW←76
⍝ Functions show themselves.
      +
+
      +/¨
 +/ ¨
      1∘+
1 ∘+
      (+÷-)
+÷-
      #
#
      'a' ⎕NS ''
      a
#.a
      (⎕NS '') a 1
 #.[Namespace]  #.a  1
