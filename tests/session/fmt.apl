⍝ Fields: numbers rounded into their columns, decorated and filled.
      'F8.2' ⎕FMT 3.14159 ¯3.14159 0 0.005 0.5
    3.14
   ¯3.14
    0.00
    0.01
    0.50
      'CF12.2' ⎕FMT 1234567.891
1,234,567.89
      'ZI5,LI5,BI3' ⎕FMT 42 42 0
00042
00042
00000
      'M<(>N<)>F8.2' ⎕FMT ¯1.5 1.5
  (1.50)
    1.50
      'I3' ⎕FMT 1234 ¯12 ¯123
***
¯12
***
      'F25.2' ⎕FMT 1E20
 1000000000000000_____.__
      'E10.3' ⎕FMT 12345 ¯0.00012 0
  1.23E4  
 ¯1.20E¯4 
  0.00E0  
      'E11.5' ⎕FMT 9.99996E99
 1.0000E100
      'E7.5' ⎕FMT 9.996E99
1.0E100
      'G<99/99/99>' ⎕FMT 10522
01/05/22
      'G<ZZ9.99>' ⎕FMT 5 12345 123456
  0.05
123.45
******
      'O<none>I6' ⎕FMT 0 5
  none
     5
      'O1.5<one and a half>O2<two>F14.1' ⎕FMT 1 1.5 2
»           1.0
one and a half
»           two
      'R<.>I5' ⎕FMT 42
...42
      'K2I5,<%>' ⎕FMT 0.25
   25%
      'S<*#>I2' ⎕FMT 100
##
      'CLI9,<|>' ⎕FMT 1234 12345678
1,234    |
*********|
      'A3' ⎕FMT 'xy'
  x
  y
      'I3,⊂ + ⊃,I2' ⎕FMT (1 3)(2 4)
  1 +  2
  3 +  4
      'I3' ⎕FMT (1 4)(2 5)(3 6)
  1  2  3
  4  5  6
      'I3,A5' ⎕FMT (1 2 3)'ab'
  1    a
  2    b
  3     
      'T10,I3' ⎕FMT 5
»           5
      'I3,T0,<x>' ⎕FMT 5
  5x
      'I3,X¯2,<x>' ⎕FMT 5
 x5
      'X¯2,I3' ⎕FMT 1
FORMAT ERROR
»      'X¯2,I3'⎕FMT 1
»              ∧
      'I5' ⎕FMT 'ab'
DOMAIN ERROR
»      'I5'⎕FMT'ab'
»          ∧
      'A5' ⎕FMT 1 2
DOMAIN ERROR
»      'A5'⎕FMT 1 2
»          ∧
      
