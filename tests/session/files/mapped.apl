⍝ Files as arrays.
      ⎕PW←200 ⋄ try←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵} ⋄ t←'data' ⎕NCREATE 0 ⋄ (⍳10) ⎕NAPPEND t 163 ⋄ stored←{⎕NREAD t 163 ¯1 0}
      163 ¯1 ⎕MAP 'data' ⋄ 163 ¯1 3 ⎕MAP 'data' ⋄ 163 ⎕MAP 'data' 'r' 8 ⋄ ⍴11 ¯1 ⎕MAP 'data' ⋄ ⍴645 ¯1 ⎕MAP 'data' 'R' 16
1 2 3 4 5 6 7 8 9 10
1 2 3
4 5 6
7 8 9
5
160
0
      r←163 ¯1 ⎕MAP 'data' ⋄ r[1]←100 ⋄ copy←r ⋄ r[2]←0.5 ⋄ 2↑¨r copy (stored 0)
 100 0.5  100 2  1 2 
      w←163 ¯1 ⎕MAP 'data' 'W' ⋄ w[1]←7 ⋄ w[2 3]+←2 ⋄ (¯1↑w)←1 ⋄ (4⊃w)←2 ⋄ stored 0 ⋄ ⎕DR w
7 4 5 2 5 6 7 8 9 1
163
⍝ What is computed is no part of the file, though it be the same array.
      x←0+w ⋄ x[1]←99 ⋄ x←w,⍬ ⋄ x[1]←98 ⋄ x←(⍴w)⍴w ⋄ x[1]←97 ⋄ {x←+w ⋄ x[1]←96}⍬ ⋄ x←w ⋄ x[2]←1 ⋄ 2↑w
7 1
      x[2]←4 ⋄ {}⎕EX 'x'
      {x←⍎⍵ ⋄ x[1]←95 ⋄ 95=⊃w}¨'{⍵,⍬}w' '(0+w)' '(0∘+)w' '⊃(0+w)5' '{⍵}0+w' '(94@1)w' '0@{⍵<0}w' '{0+⍵}¨w' ⋄ 2↑w
0 0 0 0 0 0 0 0
7 4
      w[w]←⌽w ⋄ w[]←w ⋄ stored 0 ⋄ try'#.w[1]←1e6' ⋄ w+←1 ⋄ w[1]←0 ⋄ ⊃stored 0
7 7 5 9 6 5 2 5 4 1
DOMAIN ERROR: 
7
      150⌶⍬ ⋄ ⎕EX 'copy' ⋄ ≢⊃150⌶⍬
  data  
0
      ↑try¨'83 21 ⎕MAP ''data''' '83 ¯1 ⎕MAP ''data'' ''R'' 24' '83 ¯1 ¯1 ⎕MAP ''data''' '83 1 ⎕MAP ''none''' '83 1 ⎕MAP ''.''' '(17⍴83) ⎕MAP ''data'''
LENGTH ERROR: File too small                                           
LENGTH ERROR: File too small                                           
DOMAIN ERROR: Only one undefined shape element allowed in left argument
FILE NAME ERROR: Cannot map file                                       
FILE ACCESS ERROR: Cannot map file                                     
LENGTH ERROR: Left argument must have 1 to 16 elements                 
      ↑try¨'83 1 ⎕MAP ''data'' ''X''' '83 1 ⎕MAP ''data'' ''W'' 8' '83 1 ⎕MAP ''data'' ''R'' 12' '⎕MAP ''data'' ''R'' 0' '⎕MAP ''data'''
DOMAIN ERROR: Access code must be 'R' or 'W'                                             
NONCE ERROR: Offset with 'W' not supported                                               
DOMAIN ERROR: Offset alignment must be a multiple of the word size (8 on 64 bit versions)
LENGTH ERROR: Right argument has too many elements                                       
NONCE ERROR:                                                                             
      head←{(4056↑¯86 10 ¯40 15),83 ⎕DR⊃0 323 ⎕DR ¯6 ¯1 0 0 ⍺ 0,,⍵,⍪0 0} ⋄ t←'whole' ⎕NCREATE 0 ⋄ (1071 head 2 2) ⎕NAPPEND t 83 ⋄ (⍳4) ⎕NAPPEND t 323
      w←⎕MAP 'whole' 'W' ⋄ w[2;2]←9 ⋄ ⎕MAP 'whole'
1 2
3 9
      ↑{_←⍵ ⎕NREPLACE t 0 83 ⋄ try'⎕MAP ''whole'''}¨(1071 head 2 3)(1583 head 2 2)(1279 head 2 2)
FILE DAMAGED: File too small
NONCE ERROR:                
NONCE ERROR:                
      t←'large' ⎕NCREATE 0 ⋄ 'end' ⎕NREPLACE t 5e9 ⋄ m←80 ¯1 ⎕MAP 'large' ⋄ ¯3↑m
end
      0 ⎕NRESIZE t ⋄ last←{23::⎕DMX.EM ⋄ ⌈/⎕UCS ¯3↑m} ⋄ last 0 ⋄ last 0 ⋄ try'm[1]' ⋄ try'm[2]←''x''' ⍝ from now on
FILE DAMAGED
FILE DAMAGED
FILE DAMAGED: File too small
FILE DAMAGED: File too small
⍝ What is left of a page has zeros behind the file's end. All of the array is damaged, and neither copied nor changed.
      s←'small' ⎕NCREATE 0 ⋄ (⍳20) ⎕NAPPEND s 163 ⋄ m←163 ¯1 ⎕MAP 'small' ⋄ w←163 6 ⎕MAP 'small' 'W' ⋄ own←163 ¯1 ⎕MAP 'small' 'R' 8 ⋄ pair←'x' m
      13 ⎕NRESIZE s ⋄ uses←'m[1]' '+/m' 'm+1' 'm∊1' '⌽m' '(m∘+)1' '∊pair' '{⍵[1]}m' 'x←m ⋄ x[1]←5' 'x←m ⋄ x,←5' '#.m[2]←3' '#.m[2]←0.5' '#.m,←1' '(2↑#.m)←7'
      ∪{try ⍵}¨uses,uses ⋄ pair←0 ⋄ ∪{try ⍵}¨uses~⊂'∊pair' ⋄ w ⋄ own
 FILE DAMAGED: File too small 
 FILE DAMAGED: File too small 
1 2 3 4 5 6
5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20
⍝ Whoever used it has the error, also in what he does last.
      {23::'caught' ⋄ ⍵+m}0 ⋄ {23::'caught' ⋄ {⍵+m}¨⍵}⍳2 ⋄ {23::'caught' ⋄ r←⍵+m ⋄ r}0 ⋄ {23::'caught' ⋄ ⍎⍵}'0+m'
caught
caught
caught
caught
      {}⎕SH 'truncate -s 0 small' ⋄ try'w[1]' ⋄ own ⋄ {}⎕EX 'own'
FILE DAMAGED: File too small
5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20
⍝ Also in hot code, nothing is done with the zeros.
      ⎕FX'r←use;i;j;t;m' 't←''hot'' ⎕NCREATE 0 ⋄ (12⍴1) ⎕NAPPEND t 83 ⋄ m←83 ¯1 ⎕MAP ''hot''' ':Trap 23' ':For i :In ⍳3000' ':If i=2990 ⋄ 0 ⎕NRESIZE t ⋄ :EndIf' '' ':EndFor' ':EndTrap' '''hot'' ⎕NERASE t' ⋄ text←⎕NR'use'
      {_←⎕FX(⊂⍵)@6⊢text ⋄ use}¨'r←+/m' 'r←∧/m' 'r←3⊃m' 'r←⊃m' 'r←1+m[2]' 'r←+/m[1 2]' 'r←+/1=m' 'r←+/2↑m' ':For j :In m ⋄ r←j ⋄ :EndFor' 'r←1 ⋄ :If m[1]=0 ⋄ r←0 ⋄ :EndIf'
12 1 1 1 2 2 12 2 1 1
⍝ Nor are they shown.
      s←'text' ⎕NCREATE 0 ⋄ 'some text' ⎕NAPPEND s ⋄ m←80 ¯1 ⎕MAP 'text' ⋄ 4 ⎕NRESIZE s ⋄ try'⎕←m' ⋄ try'⍞←m' ⋄ try'⎕←''m'' m'
FILE DAMAGED: File too small
FILE DAMAGED: File too small
FILE DAMAGED: File too small
      (16⍴¯1) ⎕NAPPEND t ⋄ {11::⎕EN ⋄ ⍵ ¯1 ⎕MAP 'large'}¨645 1287 1289
11 11 11
      z←323 2 2 (8792⌶) ⎕NULL ⋄ z[1;]←5 ⋄ z ⋄ try'323 ¯1 (8792⌶) ⎕NULL'
5 5
0 0
DOMAIN ERROR: Shape needs to be fully specified
      room←⎕WA ⋄ x←8674⌶(⍳1e6) (2⍴⊂'text') ⎕NULL 5 ⋄ 1e5>room-⎕WA ⋄ y←x ⋄ ((1 2)⊃x)←0 ⋄ 3↑⊃x ⋄ y≡(⍳1e6) (2⍴⊂'text') ⎕NULL 5
1
1 0 3
1
      try'8674⌶1 #'
DOMAIN ERROR: Namespace/object references are not allowed
      )SAVE kept
Cannot perform operation with mapped files present.
      ⎕EX¨'wmz' ⋄ {}⎕SAVE 'kept' ⋄ ⎕SE.k←163 ¯1 ⎕MAP 'data'
      )CLEAR
clear ws
      'y' ⎕CY 'kept' ⋄ +/⊃y ⋄ ⎕SE.k
5.000005E11
7 7 5 9 6 5 2 5 4 1
      ≢⊃150⌶⍬
0
⍝ A view that is written back into its file is whole there.
      s←'moved' ⎕NCREATE 0 ⋄ ⎕A ⎕NAPPEND s ⋄ (80 ¯1 ⎕MAP 'moved') ⎕NREPLACE s 1 ⋄ ⎕NREAD s 80 ¯1 0
AABCDEFGHIJKLMNOPQRSTUVWXYZ
⍝ Nor does an array lose its file when that is replaced.
      s←'put' ⎕NCREATE 0 ⋄ 'old' ⎕NAPPEND s ⋄ ⎕NUNTIE s ⋄ w←80 ¯1 ⎕MAP 'put' 'W' ⋄ (⊂'new text')⎕NPUT 'put' 1 ⋄ w[1]←'N' ⋄ w ⋄ ⊃⊃⎕NGET 'put' 1
New
New text
