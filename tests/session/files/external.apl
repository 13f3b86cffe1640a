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
⍝ A copy from a saved workspace has no part in the file.
      'x' ⎕XT 'v' ⋄ {}0 ⎕SAVE 'kept' ⋄ (⎕NS'').⎕CY 'kept' ⋄ {}⎕WA ⋄ v
short
⍝ Within a namespace it is serialised as its value of the moment.
      n←⎕NS'' ⋄ _←n.('y' ⎕XT 'e') ⋄ {n.e←⍵ ⋄ (0(220⌶)1(220⌶)n).e}¨'one' 'two'
 one  two 
⍝ So is a copy.
      clone←⎕NS n ⋄ copy←n.(⎕NS'e') ⋄ n.e←'three' ⋄ clone.e copy.e (clone.⎕XT'e') (copy.⎕XT'e')
 two  two     
⍝ Only the paths to changed items are written; the value takes no room that the workspace needs.
      size←{⊃2 ⎕NINFO 'x.ZXV'} ⋄ v←big←(⍳¨⍳200) (⍳1E5) 'c' ⋄ s←size 0
      ((1 7)⊃v)←'new' ⋄ v[3]←⊂⍳3 ⋄ 2000>(size 0)-s
1
      ((1 7)⊃big)←'new' ⋄ big[3]←⊂⍳3 ⋄ v←⍪v ⋄ ⎕EX 'v' ⋄ ⍴'force' ⎕FCHK 'x.ZXV' ⋄ 'x' ⎕XT 'v' ⋄ v≡⍪big
0
1
      free←⎕WA ⋄ v←⍳2E5 ⋄ 1E4>free-⎕WA
1
