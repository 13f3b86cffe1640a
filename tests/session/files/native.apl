⍝ Native files: ties, and bytes in every representation.
      ⎕PW←200 ⋄ try←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵}
      t←'n' ⎕NCREATE 0 ⋄ ⊢'ab' ⎕NAPPEND t
2
      'é/ü' ⎕NCREATE ¯3
FILE NAME ERROR: é/ü: Unable to create file ("No such file or directory")
»      'é/ü'⎕NCREATE ¯3
»           ∧
      'größe  ' ⎕NCREATE ¯3
      'third' ⎕NCREATE 0
¯2
      ⎕NNUMS,⎕NNAMES
¯1 n    
¯3 größe
¯2 third
      ⊢(2 3⍴⍳6) ⎕NAPPEND t ⋄ ⊢1 0 1 ⎕NAPPEND t ⋄ ⊢1 ⎕NAPPEND t 11 ⋄ ⎕NSIZE t
8
9
10
10
      ⎕NREAD t 83 ¯1 0
97 98 1 2 3 4 5 6 ¯96 ¯128
      ⎕NREAD t 11 2 8
1 0 1 0 0 0 0 0 1 0 0 0 0 0 0 0
      ⎕NREAD t 323 ¯1 0 ⋄ 8 ⎕NINFO t ⋄ ≢⎕NREAD t 323 1e15 0 ⋄ 8 ⎕NINFO t
33645153 100992003
8
2
10
      ⊢'XY' ⎕NREPLACE t 0 ⋄ ⊢'Z' ⎕NREPLACE t ¯1 ⋄ ⎕NREAD t 80 3 0
2
3
XYZ
      back←{_←⍬ ⎕NRESIZE t ⋄ _←⍵ ⎕NAPPEND t ⍺ ⋄ (⎕NSIZE t),⍵≡⎕NREAD t ⍺ ¯1 0}
      80 82 160 320 back¨'aé' '⍴⍳a' 'a⍴' (⎕UCS 97 128512)
 2 1  3 1  4 1  8 1 
      83 163 323 645 1287 1289 back¨(¯5 7)(1 0)(1 70000)(1 2.5)(1 2.5)(1j2 3)
 2 1  4 1  8 1  16 1  32 1  32 1 
      ↑try¨'2 ⎕NAPPEND t 11' '3.5 ⎕NAPPEND t 323' '''⍴⍴'' ⎕NAPPEND t' '''a'' ⎕NAPPEND t 83' '1 ⎕NAPPEND t 326' '(⊂1 2) ⎕NAPPEND t'
DOMAIN ERROR:                                                                 
DOMAIN ERROR: Left argument array could not be converted to the requested type
DOMAIN ERROR: Left argument array could not be converted to the requested type
DOMAIN ERROR: Left argument array could not be converted to the requested type
DOMAIN ERROR: Invalid conversion code                                         
DOMAIN ERROR: Invalid left argument                                           
      ↑try¨'⎕NREAD t 80 ¯2' '⎕NREAD t 80 1 ¯2' '⎕NREAD ¯9 80 1' '⎕NREAD 1 80 1' '⎕NREAD t 80' '¯1 ⎕NRESIZE t'
DOMAIN ERROR: Invalid element count  
DOMAIN ERROR: Invalid file offset    
FILE TIE ERROR: Tie number not in use
DOMAIN ERROR: Invalid tie number     
LENGTH ERROR: Invalid right argument 
DOMAIN ERROR: Invalid length         
      (16⍴¯1) ⎕NREPLACE t 0 ⋄ {11::⎕EN ⋄ ⎕NREAD t ⍵ 1 0}¨645 1287 1289
11 11 11
      ⊢'end' ⎕NREPLACE t 5e9 ⋄ ⎕NREAD t 80 9 5e9 ⋄ ⎕NSIZE t ⋄ 2 ⎕NINFO 'n' ⋄ 0 ⎕NRESIZE t
5000000003
end
5000000003
5000000003
      5↑⎕NXLATE t ⋄ (⌽¯1+⍳256) ⎕NXLATE t ⋄ 'ab' ⎕NAPPEND t 82 ⋄ ⎕NREAD t 83 2 0 ⋄ ⎕NREAD t 82 2 0
0 8 10 13 32
¯18 ¯19
ab
      82 ⎕DR 97 98 ⋄ (¯1+⍳256) ⎕NXLATE 0 ⋄ 82 ⎕DR 17 18
ab
ab
      'n' ⎕NTIE ¯7 0 ⋄ ⎕NNUMS
¯7 ¯3 ¯2
      ↑try¨'''a'' ⎕NAPPEND ¯7' '''n'' ⎕NTIE ¯3' '''./n'' ⎕NTIE 0' '''n'' ⎕NCREATE 0' '''./third'' ⎕NCREATE 0' '''.'' ⎕NTIE 0 0' '''n'' ⎕NTIE 0 3'
FILE ACCESS ERROR: n: Unable to write to file               
FILE TIE ERROR: File already tied                           
FILE ACCESS ERROR: ./n: Unable to open file                 
FILE NAME ERROR: n: Unable to create file: File already tied
FILE NAME ERROR: ./third: Unable to create file             
FILE NAME ERROR: .: Unable to open file                     
DOMAIN ERROR: Invalid mode                                  
      'a' ⎕NAPPEND ¯7
FILE ACCESS ERROR: n: Unable to write to file ("Permission denied")
»      'a'⎕NAPPEND ¯7
»         ∧
      './n' (⎕NCREATE⍠'IfExists' 'Replace') 0
FILE ACCESS ERROR: ./n: Unable to create file ("Permission denied")
»      './n'(⎕NCREATE⍠'IfExists' 'Replace')0
»           ∧
      ⎕NSIZE ¯7 ⋄ ⎕NUNTIE ¯7 ⋄ ⎕NSIZE t←'n' (⎕NCREATE⍠'IfExists' 'Replace') 0
2
0
      u←'./n' ⎕NTIE 0 ⋄ free←{1006::0 ⋄ _←2 0 ⎕NLOCK u ⍵ 1 ⋄ 1⊣0 ⎕NLOCK u ⍵ 1}
      2 ⎕NLOCK t 1 3 ⋄ 1 ⎕NLOCK t 3 2 ⋄ 2 ⎕NLOCK t 6 0 ⋄ free¨⍳7
0 0 0 0 1 1 1
      0 ⎕NLOCK t 1 3 ⋄ free¨⍳7
1 1 0 0 1 1 1
      try'0 ⎕NLOCK t 1 3'
DOMAIN ERROR: Unable to lock file
      'abc' ⎕NAPPEND t ⋄ ⎕NUNTIE u ¯2 ⋄ 'm' ⎕NRENAME t ⋄ 0 8 ⎕NINFO t
 m  3
      ↑try¨'''third'' ⎕NRENAME t' '''größe'' ⎕NRENAME t' '''M'' ⎕NERASE t'
FILE NAME ERROR: m: Unable to open file
DOMAIN ERROR: File already tied        
FILE NAME ERROR: m: File name mismatch 
      ⊢'m' ⎕NERASE t ⋄ ⎕NEXISTS 'm'
¯1
0
      ⎕RL←1 ⋄ x←{⊃⎕NINFO ⍵(⎕NCREATE⍠'Unique' 1)0⊣⎕RL←1}¨2⍴⊂'a.b.c' ⋄ ≢¨x ⋄ ≢/x ⋄ ¯2↑⊃x
11 11
1
.c
      )CLEAR
clear ws
      ⊢⎕NUNTIE ¯3 ¯99 0 ⋄ ⎕NUNTIE ⎕NNUMS ⋄ ⍴⎕NNAMES
¯3
0 0
      {31::⍵ ⋄ ∇⍵+1⊣(⍕⍵)⎕NCREATE 0}0
127
      
      ⎕NUNTIE ⎕NNUMS ⋄ t u←'0' './0' ⎕NTIE¨0 ⋄ 2 ⎕NLOCK t ⋄ waiter←{'got'⊣2 ⎕NLOCK ⍵}&u ⋄ ⎕DL 0.02 ⋄ 0 ⎕NLOCK t ⋄ ⎕TSYNC waiter
got
⍝ Share modes: a row for each mode of the first tie, a column for each of the second.
      ⎕NUNTIE ⎕NNUMS ⋄ modes←16 32 33 48 49 64 65 66
      modes∘.{19::0⊣⎕NUNTIE ⎕NNUMS ⋄ 1⊣⎕NUNTIE '0' './0' ⎕NTIE¨0,¨⍺ ⍵}modes
0 0 0 0 0 0 0 0
0 1 0 0 0 1 0 0
0 0 0 1 0 1 0 0
0 0 1 0 0 0 1 0
0 0 0 0 1 0 1 0
0 1 1 0 0 1 1 1
0 0 0 1 1 1 1 1
0 0 0 0 0 1 1 1
⍝ Whoever waits, or calls a function, goes on with the file with which he began, or not at all.
      ⎕NUNTIE ⎕NNUMS ⋄ t u←'0' './0' ⎕NTIE¨0 ⋄ 2 ⎕NLOCK t ⋄ waiter←{0::⎕DMX.EM ⋄ 2 ⎕NLOCK ⍵}&u ⋄ ⎕DL 0.02 ⋄ ⎕NUNTIE u ⋄ z←'1'⎕NTIE u ⋄ ⎕TSYNC waiter
FILE TIE ERROR
      ⎕NUNTIE ⎕NNUMS ⋄ (in out)←'in' 'out'⎕NCREATE¨0 ⋄ 'seven'⎕NAPPEND in ⋄ ⎕NUNTIE in ⋄ in←'in'⎕NTIE 0 ⋄ swap←{_←⎕NUNTIE out ⋄ 'ZZ'⊣'1'⎕NTIE out}
      size←2 ⎕NINFO'1' ⋄ {18::⎕DMX.EM ⋄ out('e'⎕R swap)in}0 ⋄ size=2 ⎕NINFO'1'
FILE TIE ERROR
1
⍝ Whoever waits for a pipe leaves the other threads their time.
      ⎕SH'mkfifo pipe' ⋄ p←'pipe' ⎕NTIE 0 ⋄ {'through' ⎕NAPPEND p⊣⎕DL 0.01}&0 ⋄ ⎕NREAD p 80 7
through
