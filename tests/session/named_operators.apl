⍝ A name may hold several operators at once, or a slash under an operator; tacks may stand anywhere in a train.
      keep←/⍨ ⋄ 'abc' keep 1 0 1
ac
      keep
/⍨
      {⍵ keep ⍵>1}¨(1 2)(3 1)
 2  3 
      each←/¨ ⋄ ((1 0)(0 1) each 'ab' 'cd'),+each(1 2)(3 4)
 a  d  3 7
      rows←/[1] ⋄ (+rows 2 2⍴⍳4),,1 0 rows 2 2⍴⍳4
4 6 1 2
      both←¨⍨ ⋄ ,both 1 2
 1 1  2 2 
      twice←{⍺⍺ ⍺⍺ ⍵} ⋄ deep←¨twice ⋄ {⊂deep ⍵}¨⊂(1 2)(3 4)
    1 2      3 4    
      n←⎕NS'' ⋄ n.both←¨⍨ ⋄ ,n.both 1 2
 1 1  2 2 
      g←/,/ ⋄ 1 0 g 2 2⍴'abcd'
LENGTH ERROR
»      g←/,/ ⋄ 1 0 g 2 2⍴'abcd'
»                  ∧
      g←+⊣- ⋄ g
+⊣-
      g←/⊢ ⋄ g
/⊢
      {f←+⊣{⍵} ⋄ h←{f ⍵} ⋄ h ⍵}1
1
      z←⎕FX 'r←use x' 'r←(⊂deep x),x keep 1 0'
      use 1 2
1 2 1
⍝ With its operand it is a function like any other, also before a dot.
      z←⎕FX 'r←a(f Plain) y' 'r←a f y'
      1 2+Plain.×3 4 ⋄ +Plain.×⍨3 4 ⋄ n←⎕NS'' ⋄ n.Y←{⍺ ⍺⍺ ⍵} ⋄ 1 2+n.Y.×3 4 ⋄ p←+n.Y.× ⋄ 1 2 p 3 4
11
25
11
11
⍝ What ⍎ gives takes its operands, too.
      same←{⍺⍺ ⍵} ⋄ (-(⍎'same')3)(+(⍎'¨')3 4)(3-(⍎'⍨')4)(-(⍎'same')¨⍳2)
¯3  3 4  1  ¯1 ¯2 
⍝ So do several in brackets.
      (+(¨⍨)3 4)(2-(⍨¨)5 6)(+(⍎'¨⍨')3 4) ⋄ twins←(¨⍨) ⋄ +twins 3 4
 6 8  3 4  6 8 
6 8
⍝ All of this holds for what is named in another space, where it goes on running.
      n.x←5 ⋄ n.add←{x+⍺⍺ ⍵} ⋄ n.fold←/ ⋄ (-(n.⍎'add')3)(+n.fold 1 2 3)(1 0 1 n.fold 1 2 3)(+(n.⍎'/')1 2 3)(+(n.⍎'¨⍨')3 4) ⋄ {-(n.⍎'add')⍵}¨1 2
2 6  1 3  6  6 8 
4 3
