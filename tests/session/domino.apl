⍝ Inverses
      ⌹2
0.5
      ⌹2 2⍴1 2 3 4
¯2    1  
 1.5 ¯0.5
      ⌹2 2⍴1 0J1 0J¯1 3
1.5     0.0J¯0.5
0.0J0.5 0.5     
      ⍴¨⌹¨(0 0⍴0)(3 0⍴0)(,7)
 0 0  0 3  1 
⍝ Systems: triangular ones, and others whose rows change places
      10 20⌹2 2⍴2 0 1 4
5 3.75
      (3 2⍴8 0 6 3 5 1)⌹3 3⍴0 1 2 3 0 1 1 2 0
1 1
2 0
3 0
      ⍴(0 5⍴0)⌹0 0⍴0
0 5
⍝ More equations than unknowns: least squares
      5 7 9⌹3 2⍴1 1 1 2 1 3
3 2
      1 2 3⌹4 5 6
0.4155844156
⍝ Time stamps within half an hour hardly differ from the ones beside them
      x←46380+(⍳30)÷1440 ⋄ (0.5×⍳30)⌹1,⍪x
¯33393600 720
      2↑(0.5×⍳30)⌹1,x,⍪30⍴1 5 2 9
¯33393600 720
      m←3 2⍴1 0J1 2 3 0J2 1
      1E¯14>⌈/|,((⌹m)+.×m)-2 2⍴1 0 0 1
1
⍝ Large and small numbers, and the border to what counts as singular
      1E¯14>⌈/|,(m+.×⌹m←2 2⍴1E200 2E200 3E200 4E200)-2 2⍴1 0 0 1
1
      ⌹2 2⍴1 0 0 1E¯13
1 0E0 
0 1E13
      ⌹2 2⍴1 0 0 1E¯14
DOMAIN ERROR
»      ⌹2 2⍴1 0 0 1E¯14
»      ∧
      (2 0⍴0)⌹2 2⍴1 2 2 4
DOMAIN ERROR
»      (2 0⍴0)⌹2 2⍴1 2 2 4
»             ∧
      ⌹2 2⍴1.5E308J1.5E308 0 1 1
DOMAIN ERROR
»      ⌹2 2⍴1.5E308J1.5E308 0 1 1
»      ∧
      ⌹1E¯310
DOMAIN ERROR
»      ⌹1E¯310
»      ∧
⍝ Arguments that don't fit
      ⌹⍬
LENGTH ERROR
»      ⌹⍬
»      ∧
      ⌹2 3⍴⍳6
LENGTH ERROR
»      ⌹2 3⍴⍳6
»      ∧
      1⌹2 2⍴⍳4
LENGTH ERROR
»      1⌹2 2⍴⍳4
»       ∧
      ⌹2 2 2⍴1
RANK ERROR
»      ⌹2 2 2⍴1
»      ∧
      ⌹⊂1 2
DOMAIN ERROR
»      ⌹⊂1 2
»      ∧
      'a'⌹1
DOMAIN ERROR
»      'a'⌹1
»         ∧
⍝ Nothing is unknown, so it takes no time.
      ⍴⌹1E12 0⍴0
0 1E12
⍝ Decimal numbers
      ⎕FR←1287 ⋄ ⎕PP←34
      ⌹3
0.3333333333333333333333333333333333
      1 2⌹2 2⍴1 0 1 3
1 0.3333333333333333333333333333333334
      1E¯32>⌈/|,(m+.×⌹m←3 3⍴1 2 3 4 5 6 7 8 10)-3 3⍴1 0 0 0
1
      ⌹0J2
0J¯0.5
