⍝ Files and folders by name.
      ⎕PW←200 ⋄ try←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵} ⋄ put←{⎕NUNTIE t⊣⍺ ⎕NAPPEND t←⍵(⎕NCREATE⍠'IfExists' 'Replace')0}
      get←{(⎕NUNTIE t)⊢⎕NREAD 80 ¯1 0,⍨t←⍵ ⎕NTIE 0} ⋄ tree←{⊃⎕NINFO⍠('Wildcard' 1)('Recurse' 1)⊢⍵,'/*'}
      ⊢2 ⎕MKDIR 'd/e/f' 'g\h/' ⋄ ⊢1 ⎕MKDIR 'd'
1 1
0
      'one' 'two' 'three' '' put¨'d/a.txt' 'd/B.TXT' 'd/e/c.txt' 'd/.hidden'
      ↑try¨'⎕MKDIR ''d''' '⎕MKDIR ''x/y''' '3 ⎕MKDIR ''d/a.txt''' '⎕MKDIR ''''' '⎕NINFO ''D''' '⎕NINFO 4096⍴''a''' '⎕NEXISTS 1'
FILE NAME ERROR: d: Already exists                  
FILE NAME ERROR: x/y: Unable to create directory    
FILE NAME ERROR: d/a.txt: Unable to create directory
DOMAIN ERROR: Invalid directory name                
FILE NAME ERROR: D: Invalid file or directory       
LIMIT ERROR: Name too long                          
DOMAIN ERROR: Invalid file or directory name        
      (⊂,'d')≡⎕NINFO 'd' ⋄ 1 2 6 11 12 ⎕NINFO 'd/a.txt' 'd/.hidden' ⋄ ⍴¨3 9 10 99 ⎕NINFO 'd'
1
 2 3 0 1 1  2 0 1 1 1 
 7  7  7  0 
      0 2 ⎕NINFO⍠1⊢'d/*.tx?'
  d/B.TXT  d/a.txt   3 3 
      (0⍴⊂'')⍬(0⍴⊂7⍴0)≡0 1 3 ⎕NINFO⍠'Wildcard' 1⊢'d/[a].txt'
1
      ⎕NINFO⍠'Recurse' 1⊢'c.txt' 'C.txt'
   d/e/c.txt       
      ⎕NEXISTS 'd/' 'd/a.txt/' '' 'd/A.txt' ⋄ ⎕NEXISTS⍠1⊢'d/*' 'd/' 'no/*' 'd/*a*t'
1 0 0 0
4 0 0 1
      '|',¨↑⎕NPARTS 'a/b.tar.gz' 'c:\a\b.c' '..' '.profile' '' 'a.b/'
 |a/     |b.tar     |.gz 
 |c:\a\  |b         |.c  
 |       |..        |    
 |       |.profile  |    
 |       |          |    
 |a.b/   |          |    
      1 ⎕NPARTS '/a/./b/../c.d' ⋄ ¯1↑⊃1 ⎕NPARTS ''
 /a/  c  .d 
/
      'd/e/up' (3701⌶) '..' ⋄ 'd/l' (3700⌶) 'a.txt' ⋄ 'd/none' (3700⌶) 'gone'
      1 7 ⎕NINFO⍠'Follow' 0⊢'d/l' ⋄ 1 2 ⎕NINFO 'd/l' ⋄ ⎕NEXISTS 'd/none' ⋄ try'⎕NINFO ''d/none'''
4  a.txt 
2 3
1
FILE NAME ERROR: d/none: Invalid file or directory
      tree'd'
 d/.hidden  d/B.TXT  d/a.txt  d/e  d/e/c.txt  d/e/f  d/e/up  d/l  d/none 
      ⊢'copy' ⎕NCOPY 'd' ⋄ tree'copy' ⋄ get'copy/l'
1
 copy/.hidden  copy/B.TXT  copy/a.txt  copy/e  copy/e/c.txt  copy/e/f  copy/l 
one
      ⊢'g' ⎕NCOPY⍠1⊢'d/*.txt' ⋄ 'new' put 'd/a.txt' ⋄ ⊢'g' ⎕NCOPY⍠'IfExists' 'Skip'⊢'d/a.txt' ⋄ get'g/a.txt'
2
0
one
      ⊢'g' ⎕NCOPY⍠('IfExists' 'Replace')('PreserveAttributes' 1)⊢'d/a.txt' ⋄ get'g/a.txt' ⋄ ≡/3 ⎕NINFO 'g/a.txt' 'd/a.txt'
1
new
1
      ⊢'g' ⎕NCOPY⍠'IfExists' 'ReplaceIfNewer'⊢'d/a.txt'
0
      ↑try¨'''g'' ⎕NCOPY ''d/a.txt''' '''no'' ⎕NCOPY ''d'' ''copy''' '''d/e'' ⎕NCOPY ''d''' '''d/e/up/new'' ⎕NCOPY ''d''' '''g'' ⎕NMOVE ''.''' '''g'' ⎕NCOPY ''no'''
FILE NAME ERROR: g/a.txt: Already exists               
FILE NAME ERROR: no: Not an existing directory         
FILE NAME ERROR: d: Cannot copy a directory into itself
FILE NAME ERROR: d: Cannot copy a directory into itself
FILE NAME ERROR: . and .. cannot be moved              
FILE ACCESS ERROR: no: Invalid file or directory       
      try'''d/l'' ⎕NCOPY⍠''IfExists'' ''Replace''⊢''d/a.txt''' ⋄ get'd/a.txt'
FILE NAME ERROR: d/l: Already exists
new
      'd/out' (3701⌶) '../g' ⋄ ⊢'moved' ⎕NMOVE⍠'Remote' 1⊢'d' ⋄ ⎕NEXISTS 'd' 'g/a.txt' ⋄ 7 ⎕NINFO⍠'Follow' 0⊢'moved/out' 'moved/none'
1
0 1
  ../g    gone  
      ⊢'g/h' ⎕NMOVE 'g/a.txt' 'g/B.TXT' ⋄ try'''g'' ⎕NMOVE⍠''IfExists'' ''Replace''⊢''copy'''
1 1
DOMAIN ERROR: Invalid use of variant: bad option value
      ↑try¨'⎕NDELETE ''no''' '⎕NDELETE ''g''' '2 ⎕NDELETE ''g/.''' '4 ⎕NDELETE ''g'''
FILE NAME ERROR: no: Invalid file or directory  
FILE ACCESS ERROR: g: Unable to delete directory
FILE NAME ERROR: g/.: Unable to delete directory
DOMAIN ERROR: Invalid left argument             
      ⊢1 ⎕NDELETE 'no' ⋄ ⊢2 ⎕NDELETE 'moved/out/' 'moved' ⋄ tree'g' ⋄ ⊢⎕NDELETE⍠1⊢'g/h/*.txt'
0
1 1
 g/h  g/h/B.TXT  g/h/a.txt 
2
      odd←'g/h/',⎕UCS 56320+255 92 ⋄ 'odd' put odd ⋄ (,⊂odd)≡tree'g/h'
1
      1739⌶2 ⋄ ⎕NEXISTS 739⌶0 ⋄ try'739⌶1'
6
1
DOMAIN ERROR: Invalid right argument
      
⍝ A folder that nothing could be copied into is not made.
      target←(3900⍴'./'),70⍴'t' ⋄ ⎕MKDIR 'full' ⋄ 'x' put 'full/',200⍴'n' ⋄ try'target ⎕NCOPY ''full''' ⋄ ⎕NEXISTS target 'full'
LIMIT ERROR: Name too long
0 1
⍝ Paths are as long as the system's.
      deep←'top',∊5⍴⊂'/',60⍴'d' ⋄ 3 ⎕MKDIR deep ⋄ 'x' put deep,'/file'
      'twin'⎕NCOPY'top' ⋄ (≢deep)(≢⊃⎕NINFO⍠('Wildcard' 1)('Recurse' 1)⊢'twin/*')(⊃⎕NGET('twin',3↓deep,'/file')1)
308 6   x  
