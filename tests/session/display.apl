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
⍝ Items that are equal look alike, wherever they come from.
      ('a' 'b'),⍪1.5E¯9 400
a   1.5E¯9
b 400     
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
⍝ Higher ranks: a blank line between planes, two between their blocks.
      2 2 2⍴⍳8
1 2
3 4
   
5 6
7 8
      2 1 2 2⍴⍳8
1 2
3 4
   
   
5 6
7 8
      3 0⍴0



      0 3⍴0
      ⍴⍕(0,¯1+2*31)⍴0 ⍝ whatever its columns would take
0 4294967293
      2 2⍴1 'abc' 2.5 (3 4)
1    abc 
2.5  3 4 
      2 2⍴'ab' 1 (2 2⍴⍳4) 'x'
 ab   1
 1 2  x
 3 4   
      3 1⍴1 2.5 10
 1  
 2.5
10  
      3 1⍴1.5J1 2.25J10 3
1.50J01
2.25J10
3      
⍝ A wide matrix goes on below, all its rows at once.
      ⎕PW←42
      3 20⍴⍳60
 1  2  3  4  5  6  7  8  9 10 11 12 13 14
21 22 23 24 25 26 27 28 29 30 31 32 33 34
41 42 43 44 45 46 47 48 49 50 51 52 53 54

»      15 16 17 18 19 20
»      35 36 37 38 39 40
»      55 56 57 58 59 60
      2 50⍴'abcdefghi '
abcdefghi abcdefghi abcdefghi abcdefghi ab
abcdefghi abcdefghi abcdefghi abcdefghi ab

»      cdefghi 
»      cdefghi 
⍝ A text with line feeds is a staircase where it fits. A longer one shows line by line.
      lines←'Dear Ann,' '' 'the quick brown fox is back from the wood, as we are.' 'Yours' ⋄ letter←{∊lines,¨⊂⍵}
      'abc',(⎕UCS 10),'def',(⎕UCS 8 8 10),'g'
abc
   def
    g
      letter ⎕UCS 10
Dear Ann,

the quick brown fox is back from the wood,
»       as we are.
Yours

      letter ⎕UCS 13 10
Dear Ann,

the quick brown fox is back from the wood,
»       as we are.
Yours

      letter ⎕UCS 13
Dear Ann,

the quick brown fox is back from the wood,
»       as we are.
Yours

      3 3⍴'Ann'(letter ⎕UCS 10)1 'Bob' '' 2 'Cyd'('to',(⎕UCS 10),'day',(⎕UCS 8 8),'∘')3
 Ann  Dear Ann,

the quick brown fox is back from the wood,
»       as we are.
Yours
  1
 Bob                                      
»       2
 Cyd  to
d∘y                                       
»                              3
      ⍴⎕FMT letter ⎕UCS 10
5 67
⍝ Short ones leave the columns of a wide table together.
      2 4⍴'Main Street 5, Berlin'(3 5⍴⍳15)'ab'(3 5⍴⍳15)('5 Oak Road',(⎕UCS 10),'Bonn')1 'cd' 2
 Main Street 5, Berlin   1  2  3  4  5  ab
»                         6  7  8  9 10    
»                        11 12 13 14 15    
 5 Oak Road                               
»           Bonn                     1  cd 

»         1  2  3  4  5 
»         6  7  8  9 10 
»        11 12 13 14 15 
»                       
»                    2  
      ⎕PW←76
⍝ One text for one value, however its items are stored.
      ⎕PP←4 ⋄ floats←0.5×246912 4 ⋄ floats (⍕floats) ⋄ ⍕¨floats,0.5 ⋄ 2 2⍴floats ⋄ (⊂floats),0.5×246912
 123456 2  123456 2 
 123456  2  0.5 
123456 2
123456 2
 123456 2  123456
      decimals←{⎕FR←1287 ⋄ ⍵÷2}246912 4 ⋄ decimals ⋄ 0J0+floats ⋄ _←⎕WA ⋄ floats decimals ⋄ floats,0.5 ⋄ ⎕PP←10
123456 2
123456 2
 123456 2  123456 2 
1.235E5 2 0.5
