⍝ External variables live in files.
⍝ stress every 50
      ⎕PW←200 ⋄ try←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵}
      v←1 ⋄ ⍴⎕XT 'v' ⋄ 'x' ⎕XT 'v' ⋄ ⎕XT 'v' ⋄ ⍴⎕FNUMS ⋄ try'v'
0
x.ZXV
0
VALUE ERROR: 
      v←2 3⍴⍳6 ⋄ v[1;2]←9 ⋄ v+←1 ⋄ v
2 10 4
5  6 7
      big←2 2⍴(⍳¨⍳200) 'text' (0 2⍴⊂'') (⊂⍳9000) ⋄ v←big ⋄ v≡big ⋄ ⎕FHOLD 'v'
1
      ↑try¨'#.v←1 (⎕NS'''')' '''x'' ⎕XT ''w''' '''y'' ⎕XT ''try''' '1 ⎕XT ''v''' '⎕FHOLD ⊂''big'''
DOMAIN ERROR: External variables do not support namespaces
FILE TIED: x.ZXV: File already tied                       
DOMAIN ERROR:                                             
DOMAIN ERROR:                                             
FILE TIE ERROR:                                           
      ⎕EX 'v' ⋄ ⍴'force' ⎕FCHK 'x.ZXV' ⋄ try'''x.ZXV'' ⎕FTIE 0'
0
FILE NAME ERROR: x.ZXV: Not a component file (bad magic number)
      'x' ⎕XT 'w' ⋄ w≡big ⋄ w←'short'
1
      )CLEAR
clear ws
      'x' ⎕XT 'v' ⋄ v
short
      {}0 ⎕SAVE 'kept'
      )CLEAR
clear ws
      ⎕CY 'kept' ⋄ ⎕NC 'v' ⋄ ⊢v←1
0
1
