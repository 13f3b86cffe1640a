⍝ Component files: ties, components, properties, copies, checks.
⍝ stress every 20
      ⎕PW←200 ⋄ try←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵} ⋄ all←{f n←2↑⎕FSIZE ⍵ ⋄ ⎕FREAD ⍵ (f+¯1+⍳n-f)}
      t←'f' ⎕FCREATE 0 ⋄ ⎕FSIZE t ⋄ 'JCSUZBE' ⎕FPROPS t
1 1 304 1.844674407E19
1 1 64 1 0 0 0
      ⊢'hello' ⎕FAPPEND t ⋄ ⎕FREAD t 1 ⋄ 2↑⎕FRDCI t 1
1
hello
136 0
      values←5 ⍬ (0 3⍴'') (1 0 1) (2 2⍴1.5 2j3) (⊂⊂'⍴é') (0⍴⊂1 'a') ⎕NULL (⍳1e5) (⍳¨⍳400) ⋄ values ⎕FAPPEND¨t
      values≡1↓all t ⋄ ⎕FREAD t (2 2) ⋄ ⍬≡⎕FREAD t ⍬
1
5 5
1
      ns←⎕NS'' ⋄ ns.v←7 ⋄ ns.f←{v+⍵} ⋄ ⊢ns ⎕FREPLACE t 1 ⋄ (⎕FREAD t 1).f 1
1
8
      ⊢⎕FDROP t 2 ⋄ ⊢⎕FDROP t ¯2 ⋄ ⊢⎕FDROP t 0 ⋄ 2↑⎕FSIZE t
1 2
10 11

3 10
      ↑try¨'⎕FREAD t 2' '⎕FREAD t ¯1' '⎕FREAD t ''a''' '⎕FREAD t' '⎕FREAD 9 1' '⎕FDROP t 8' '⎕FSIZE 0' '⎕FSIZE t 3e9'
FILE INDEX ERROR: f.zcf: No such component                                                   
DOMAIN ERROR: Invalid component number                                                       
DOMAIN ERROR: Invalid component number                                                       
LENGTH ERROR: Tie number, component number and optional passnumber expected in right argument
FILE TIE ERROR: Tie number not in use                                                        
FILE INDEX ERROR: f.zcf: Too few components in file                                          
DOMAIN ERROR: Invalid tie number                                                             
DOMAIN ERROR: Invalid passnumber                                                             
      ↑try¨'''f'' ⎕FCREATE 0' '''g'' ⎕FCREATE t' '''g'' ⎕FCREATE 0 32' '''g'' 303 ⎕FCREATE 0' '''f'' ⎕FSTIE 0' '''no'' ⎕FTIE 0' '1 ⎕FTIE 0' '''F'' ⎕FERASE t'
FILE NAME ERROR: f.zcf: File exists         
FILE TIE ERROR: Tie number in use           
DOMAIN ERROR: Invalid span size             
FILE FULL: Invalid file size                
FILE TIED: f.zcf: File already tied         
FILE NAME ERROR: no.zcf: Unable to open file
FILE NAME ERROR: Invalid filename           
FILE NAME ERROR: f.zcf: File name mismatch  
      before←all t ⋄ ⎕FRESIZE t ⋄ before≡all t ⋄ ⎕FUNTIE t ⋄ ∪('_map' ⎕FCHK 'f')[;3]⌊1
1
¯1 1 ¯2 ¯3
      t←'f' ⎕FTIE 0 ⋄ ⎕FDROP t 7 ⋄ ⎕FRESIZE t ⋄ 3↑⎕FSIZE t ⋄ ⊢0 ⎕FAPPEND t
10 10 304
10
      ⊢'plain.' ⎕FRENAME t ⋄ ⎕MKDIR 'd' ⋄ 'd\in.x' ⎕FCREATE 7 ⋄ ⎕FNUMS,⎕FNAMES ⋄ ⎕NEXISTS 'plain' ⋄ ⎕FLIB '' ⋄ ⎕FLIB 'd'
1
1 plain.
7 d/in.x
1
plain.
d/in.x
      try'''d/in.x'' ⎕FRENAME t' ⋄ ⊢'d/in.x' ⎕FERASE 7 ⋄ ⊢⎕FUNTIE 0 ¯1 7 t ⋄ ⍴⎕FNAMES
FILE NAME ERROR: d/in.x: File exists
7
1
0 0
      a b←{'plain' ⎕FSTIE ⍵}¨0 0 ⋄ ⊢'seen' ⎕FAPPEND a ⋄ ⎕FREAD b 11 ⋄ 3010⌶a 9 ⋄ ⊢⎕FHOLD a b
11
seen
1 0
1 2
      ↑try¨'''plain'' ⎕FTIE 0' '''plain'' ⎕FERASE a' '''J'' 0 ⎕FPROPS a' '1 ⎕FAPPEND ''plain''(⎕FSTIE⍠''ReadOnly'' 1)0' '''plain''(⎕FSTIE⍠''Concurrent'' 1)0'
FILE TIED: plain: File already tied                                                                           
FILE ACCESS ERROR: plain: File must be exclusively tied                                                       
DOMAIN ERROR: plain: File must be exclusively tied                                                            
FILE ACCESS ERROR: plain: File opened read-only                                                               
DOMAIN ERROR: Invalid use of variant: 'Concurrent' option is only valid with 'Frozen', exclusively tied, files
      ⎕FUNTIE ⎕FNUMS ⋄ t←'p' (⎕FCREATE⍠('J' 0)('C' 0)) 0 ⋄ 3⊃⎕FSIZE t ⋄ values←⍳¨3×⍳20 ⋄ values ⎕FAPPEND¨t ⋄ 1 2 3 ⎕FSTAC t
120
      sound←{_←⎕FUNTIE t ⋄ r←'force' ⎕FCHK ⍵ ⋄ t⊢←⍵ ⎕FTIE 0 ⋄ (r≡⍬)∧values≡all t}
      kinds←(0 0)(1 0)(0 1)(1 1)(3 1) ⋄ ∧/{_←('JC',¨⍵) ⎕FPROPS t ⋄ (⍵≡'JC' ⎕FPROPS t)∧sound'p'}¨⊃,/,∘.{⍺ ⍵}⍨kinds
1
      'C' 1 ⎕FPROPS t ⋄ sound'p' ⋄ ⎕FRDAC t
1
1
1 2 3
      ↑try¨'''C'' 0 ⎕FPROPS t' '''S'' 32 ⎕FPROPS t' '(''J'' 1)(''J'' 1) ⎕FPROPS t' '''J'' 4 ⎕FPROPS t' '''j'' ⎕FPROPS t' '(''J'' 0)(''C'' 0)(''Z'' 1) ⎕FPROPS t' '(''J'' 0)(''B'' 1) ⎕FPROPS t'
DOMAIN ERROR: Selected journaling level requires checksumming                                   
DOMAIN ERROR: Invalid property name                                                             
DOMAIN ERROR: Duplicated property setting                                                       
DOMAIN ERROR: Invalid journaling level                                                          
DOMAIN ERROR: Invalid property name                                                             
DOMAIN ERROR: File type does not allow compression to be set                                    
DOMAIN ERROR: Transactioning only supported in 64-bit, journaled and checksummed component files
      ('Z' 1)('U' 0) ⎕FPROPS t ⋄ values,←⊂1e4⍴'ab' ⋄ (⊃⌽values) ⎕FAPPEND t ⋄ 500>⊃⎕FRDCI t 21 ⋄ sound'p'
0 1
1
1
      h←⎕FHIST t ⋄ ⍴h ⋄ ×h[;2]
5 2
1 0 1 0 1
      ⎕FDROP t 4 ⋄ values↓⍨←4 ⋄ copies←('c' ⎕FCOPY t),('raw' (⎕FCOPY⍠'RawMode' 1) t),'bare' (⎕FCOPY⍠('J' 0)('C' 0)('Z' 0)('RawMode' 1)) t
      ↑{(⊃⎕FSIZE ⍵),('JCZ' ⎕FPROPS ⍵),(values≡all ⍵),,⎕FRDAC ⍵}¨copies ⋄ ⎕FUNTIE copies ⋄ ∊'force'∘⎕FCHK¨'c' 'raw' 'bare'
5 3 1 1 1 1 2 3
5 3 1 1 1 1 2 3
5 0 0 0 1 1 2 3

      try'''late'' (⎕FCOPY⍠''Timeout'' 1) t'
FILE ACCESS ERROR: p.zcf: File must be tied in 'Frozen' mode
      t←'limited' 3000 ⎕FCREATE 0 ⋄ {21::⍵ ⎕DMX.Message ⋄ ∇⍵+1⊣(⍳100) ⎕FAPPEND t}0
8  limited.zcf: Unable to write journal 
      try'500 ⎕FRESIZE t' ⋄ ⎕FDROP t 1 ⋄ ⊢(⍳100) ⎕FAPPEND t ⋄ 3000≥3⊃⎕FSIZE t ⋄ 0 ⎕FRESIZE t ⋄ ⊢(⍳1e4) ⎕FAPPEND t
FILE FULL: limited.zcf: File too big
9
1
10
      t←'hurt' ⎕FCREATE 0 ⋄ 'one' 'two' 'three' 'four' ⎕FAPPEND¨t ⋄ (40⍴'new') ⎕FREPLACE t 2 ⋄ ⎕FUNTIE t ⋄ ⊢m←'_MAP' ⎕FCHK 'hurt'
   0 256 ¯1 0
 256 136  1 0
 392 128 ¯2 0
 520 136 ¯3 0
 656 136  3 0
 792 136  4 0
 928 168  2 0
1096 656 ¯3 0
      n←'hurt.zcf' ⎕NTIE 0 ⋄ {_←'X' ⎕NREPLACE n,50+m[m[;3]⍳⍵;1]}¨2 3 ⋄ ⎕FCHK 'hurt'
¯3 2 3
      t←'hurt' ⎕FTIE 0 ⋄ try'⎕FREAD t 3' ⋄ ⊢3002⌶0 ⋄ ⎕FREAD t 3 ⋄ 3002⌶1 ⋄ try'''no'' ⎕FCOPY t' ⋄ ⎕NEXISTS 'no.zcf' ⋄ ⎕FUNTIE t
FILE COMPONENT DAMAGED: hurt.zcf: Component checksum mismatch
1
thXee
FILE COMPONENT DAMAGED: hurt.zcf: Component checksum mismatch
0
      ⍴⎕FCHK⍠1⊢'hurt' ⋄ t←'hurt' ⎕FTIE 0 ⋄ ↑try¨'⎕FREAD t '∘,¨'1234'
0
one                                                                         
FILE COMPONENT DAMAGED: FCHK was previously unable to recover this component
FILE COMPONENT DAMAGED: FCHK was previously unable to recover this component
four                                                                        
⍝ What was replaced comes back only where more is damaged, and then its number says so.
      t←'twice' ⎕FCREATE 0 ⋄ 'open' 'kept' ⎕FAPPEND¨t ⋄ 'paid' ⎕FREPLACE t 1 ⋄ ⎕FUNTIE t ⋄ m←'_MAP' ⎕FCHK 'twice'
      b←'twice.zcf' ⎕NTIE 0 ⋄ {_←'X' ⎕NREPLACE b ⍵}¨50 1+m[m[;3]⍳1 ¯3;1] ⋄ ⎕NUNTIE b
      'force' 'repair' ⎕FCHK 'twice' ⋄ t←'twice' ⎕FTIE 0 ⋄ ⎕FREAD t (1 2) ⋄ ⎕FUNTIE t ⋄ ⍴'force' ⎕FCHK 'twice'
1
 open  kept 
0
      bytes←⎕NREAD n 83 ¯1 0 ⋄ t←'outer' ⎕FCREATE 0 ⋄ bytes 2 ⎕FAPPEND¨t ⋄ ⎕FUNTIE t ⋄ ⍴'rebuild' ⎕FCHK 'outer' ⋄ bytes 2≡all 'outer' ⎕FTIE 0
0
1
      'force' 'concurrent' ⎕FCHK 'outer' ⋄ 'Repair' ⎕FCHK⍠('Task' 'Map')('DebugOpt' 1)⊢'' ⋄ ↑try¨'''repair'' ⎕FCHK ''bare''' '''x'' ⎕FCHK ''c''' '''repair'' ''concurrent'' ⎕FCHK ''c'''

1 1 0 1 0
DOMAIN ERROR: bare.zcf: File not checksummed                          
DOMAIN ERROR: Invalid option                                          
DOMAIN ERROR: The 'concurrent' option must only be used for validation
      ⎕FUNTIE ⎕FNUMS ⋄ t←'b' (⎕FCREATE⍠'B' 1) 0 ⋄ (⍳40) ⎕FAPPEND¨t ⋄ 3320⌶7 ⋄ 0 ⎕FREPLACE t 20 ⋄ ⎕FDROP t 17 ⋄ (⍳300) ⎕FAPPEND¨t
0
      {⍵ (3323⌶) t}¨1 0 ⍝ outside the transaction, and back
0 1
      old←'b' (⎕FTIE⍠('Frozen' 1)('Concurrent' 1)) 0 ⋄ (⍳40)≡all old ⋄ 4↑values←all t ⋄ sound'b'
1
18 19 0 21
1
      copy←{1=≢⍵:⍵ ⋄ ∇⍵(⎕FCOPY⍠'Timeout' 1)old}'backup'(⎕FCOPY⍠'Timeout' 1)old ⋄ (⍳40)≡all copy ⋄ 'JB' ⎕FPROPS copy
1
1 1
      ↑try¨'⎕FRESIZE t' '1 ⎕FAPPEND old' '1 ⎕FAPPEND ''c'' ⎕FTIE 0' '⎕FSIZE old⊣3320⌶8' '⎕FSIZE old⊣3320⌶0'
FILE ACCESS ERROR: b.zcf: Operation disallowed whilst a transaction is taking place                        
FILE ACCESS ERROR: b.zcf: File opened read-only                                                            
FILE ACCESS ERROR: c.zcf: Component file does not support transactions                                     
FILE ACCESS ERROR: b.zcf: File still contains data from transaction 7 which should be removed by the server
FILE ACCESS ERROR: b.zcf: No transaction ID is set                                                         
      3321⌶t ⋄ sound'b'
1
1
      ⊢3005⌶2 ⋄ try'3004⌶0' ⋄ 3006⌶0 ⋄ 'J' ⎕FPROPS 'two' ⎕FCREATE 99
1
DOMAIN ERROR: Selected journaling level requires checksumming
64 1 2
2
      )CLEAR
clear ws
      ⊢1 ⎕FAPPEND 99
1
