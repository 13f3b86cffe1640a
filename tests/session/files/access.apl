⍝ Access matrices and pass numbers. The owner is user 5, who may act for others.
⍝ run with: APLNID=5
      ⎕PW←200 ⋄ try←{0::⎕DMX.Message ⋄ 'done'⊣⍎⍵} ⋄ ⊃⎕AI
5
      t←'f' ⎕FCREATE 0 ⋄ 1 ⎕FAPPEND t ⋄ ⍴⎕FRDAC t ⋄ try'⎕FREAD t 1 9'
0 3
f.zcf: Incorrect passnumber
      (4 3⍴7 9 0, 8 ¯1 3, 9 4609 0, 0 513 0) ⎕FSTAC t
      doings←'⎕FREAD t 1' '1 ⎕FAPPEND t' '1 ⎕FREPLACE t 1' '⎕FRDCI t 1' '⎕FRDAC t' '⎕FHOLD t' '⎕FSIZE t' '(⍕user) ⎕FCOPY t'
      may←{user←⍵ ⋄ _←3317⌶⍵ ⋄ (3317⌶0)⊢{19::0 ⋄ 1⊣⍎⍵}¨doings} ⋄ ↑may¨5 7 8 9 10
1 1 1 1 1 1 1 1
1 1 0 0 0 0 1 0
1 0 0 1 0 0 1 0
1 0 0 1 1 0 1 1
1 0 0 1 0 0 1 0
      ⎕FUNTIE t ⋄ 3317⌶8 ⋄ t←'f' ⎕FTIE 0 3 ⋄ ⊢n←2 ⎕FAPPEND t 3 ⋄ 2⊃⎕FRDCI t n 3 ⋄ try'⎕FREAD t 1' ⋄ ⊢⎕FHOLD ⍪t 3 ⋄ ⎕FUNTIE t
4
8
f.zcf: Incorrect passnumber
1
      3317⌶7 ⋄ try'''f'' ⎕FTIE 77' ⋄ try'''f'' ⎕FSTIE 77' ⋄ ⎕FUNTIE 77 ⋄ 3317⌶0
f.zcf: Prohibited by access matrix
done
      t←'f' ⎕FTIE 0 ⋄ ↑try¨'1 2 ⎕FSTAC t' '1.5 2 3 ⎕FSTAC t' ⋄ 5 ¯1 42 ⎕FSTAC t ⋄ try'⎕FREAD t 1' ⋄ ⎕FUNTIE t ⋄ ⎕FRDAC ('f' ⎕FTIE 0 42),42
Invalid access matrix specification
Invalid access matrix specification
f.zcf: Prohibited by access matrix
5 ¯1 42
