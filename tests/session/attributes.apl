⍝ How functions are called: result, valence, kind of operator.
      ⎕FX ,⊂'{r}←{a}f b'
      ⎕FX ,⊂'g'
      ⎕FX ,⊂'r←a(f1 op f2)b'
      d←{⍺⍺ ⍵} ⋄ s←+/ ⋄ x←1
      1⎕AT 'f' 'g' 'op' 'd' 's' 'x' 'zz'
 ¯1 ¯2 0  0 0 0  1 2 2  1 ¯2 1  1 ¯2 0  0 0 0  0 0 0 
      ⍴⎕AT 2 1⍴'fg'
2 4
      ⍴⎕AT 'f'
4
      1970<⊃2⎕AT 'f'
1
      1970<⊃2⎕AT 'd'
1
      (4⎕AT 'f')≡⎕AN
1
      ⎕AT 'x'
 0 0 0  0 0 0 0 0 0 0  0   
      5⎕AT 'f'
DOMAIN ERROR
»      5 ⎕AT'f'
»        ∧
      1 2⎕AT 'f'
LENGTH ERROR
»      1 2 ⎕AT'f'
»          ∧
      ⎕AT 5
DOMAIN ERROR: Character value required
»      ⎕AT 5
»      ∧
⍝ Stamps can be given.
      row←0(2020 2 29 12 30 59 0)0 'ann'
      ⎕←row(1159⌶)'f'
1
      2 4⎕AT¨⊂'f'
 2020 2 29 12 30 59 0  ann 
      (2 4⍴row,row)(1159⌶)2 1⍴'gx'
      ⎕AT 'g'
 0 0 0  2020 2 29 12 30 59 0  0  ann 
      (0(2021 2 29 0 0 0 0)0 'ann')(1159⌶)'f'
DOMAIN ERROR: Invalid date/time
»      (0(2021 2 29 0 0 0 0)0 'ann')(1159⌶)'f'
»                                   ∧
      (0(1969 1 1 0 0 0 0)0 'ann')(1159⌶)'f'
DOMAIN ERROR: Invalid date/time
»      (0(1969 1 1 0 0 0 0)0 'ann')(1159⌶)'f'
»                                  ∧
      row(1159⌶)2 1⍴'fg'
LENGTH ERROR
»      row(1159⌶)2 1⍴'fg'
»         ∧
      (2 2 2⍴row)(1159⌶)'f'
RANK ERROR
»      (2 2 2⍴row)(1159⌶)'f'
»                 ∧
      (⍳4)(1159⌶)'f'
DOMAIN ERROR
»      (⍳4)(1159⌶)'f'
»          ∧
⍝ Locked functions keep them to themselves.
      1⎕LOCK'f'
      ⎕AT 'f'
 ¯1 ¯2 0  0 0 0 0 0 0 0  1   
