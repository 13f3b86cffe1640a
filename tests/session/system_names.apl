      ⎕FX 'r←h x' 'L:r←x'
      f←{⍺+⍵} ⋄ s←+/ ⋄ x←y1←1 ⋄ 'n'⎕NS '' ⋄ d←{⍺⍺ ⍵}
⍝ Classes of names: rows of a matrix, or refined for nested names.
      ⎕NC ↑'h' 'f' 's' 'x' 'zz' '3x' '⎕IO' 'n' 'd' 'n.x' '⍵' ''
3 3 3 2 0 ¯1 ¯1 9 4 0 ¯1 ¯1
      ⎕NC 'h' 'f' 's' 'x' 'zz' '3x' '⎕IO' 'n' 'd' 'n.x' '⍵' ''
3.1 3.2 3.3 2.1 0 ¯1 ¯1 9.1 4.2 0 ¯1 ¯1
      3{⎕NC ↑'⍺' '⍵' '∇' '⍵⍵'}'a'
2 2 3 0
      ⎕NC 2 2 2⍴'x'
RANK ERROR
»      ⎕NC 2 2 2⍴'x'
»      ∧
      ⎕NC 5
DOMAIN ERROR: Character value required
»      ⎕NC 5
»      ∧
      ⎕NC 'x' 5
DOMAIN ERROR
»      ⎕NC'x' 5
»      ∧
⍝ Lists of names: by class, by first letter.
      ⎕NL 2 3
f 
h 
s 
x 
y1
      ⎕NL ¯2.1 ¯4
 d  x  y1 
      'xs' ⎕NL 2 3 9
s
x
      '' ⎕NL ¯2
      ⍴⎕NL 0 14
0 0
      ⎕NL 2 2⍴2
RANK ERROR
»      ⎕NL 2 2⍴2
»      ∧
      5 ⎕NL 2
DOMAIN ERROR
»      5 ⎕NL 2
»        ∧
⍝ Erasing: a label stays, a free name counts as erased.
      ⎕EX 'y1'
      ⎕←⎕EX ↑'x' 'zz' '3x' '⎕IO'
1 1 0 0
      ⎕←⎕EX 'f' 's'
1
      0<⎕WA
1
      ⎕NL 2 3
f
h
s
      ⎕FX 'r←g' 'L:r←(⎕EX''L''),⎕NC''L'''
      g
0 1
⍝ Characters and their code points.
      ⎕UCS 'AB€',⎕UCS 128512
65 66 8364 128512
      ⎕UCS 2 2⍴65 66 8364 67
AB
€C
      ⎕UCS ⎕UCS 1 0 1
1 0 1
      ⎕UCS ''

      ⎕UCS ⎕UCS 55296
55296
      ⎕UCS 1.5
DOMAIN ERROR
»      ⎕UCS 1.5
»      ∧
      ⎕UCS ¯1
DOMAIN ERROR
»      ⎕UCS ¯1
»      ∧
      ⎕UCS 1114112
DOMAIN ERROR
»      ⎕UCS 1114112
»      ∧
      'UTF-8' ⎕UCS '€'
226 130 172
      'UTF-8' ⎕UCS 226 130 172
€
      ⎕UCS 'UTF-8' ⎕UCS 192 128
0
      ends←⎕UCS ends,1+ends←127 2047 65535 1114110 ⋄ ≢¨'UTF-8'∘⎕UCS¨ends
1 2 3 4 2 3 4 4
      (ends≡'UTF-8'⎕UCS'UTF-8'⎕UCS ends)(ends≡'UTF-8'⎕UCS 1×'UTF-8'⎕UCS ends)
1 1
      'UTF-8' ⎕UCS 226 130
DOMAIN ERROR: Invalid UTF-8 sequence
»      'UTF-8'⎕UCS 226 130
»             ∧
      'UTF-8' ⎕UCS 256
DOMAIN ERROR
»      'UTF-8'⎕UCS 256
»             ∧
      'UTF-16' ⎕UCS ⎕UCS 128512
55357 56832
      'UTF-16' ⎕UCS 55357 56832
😀
      'UTF-16' ⎕UCS 55357
DOMAIN ERROR
»      'UTF-16'⎕UCS 55357
»              ∧
      'UTF-7' ⎕UCS 'a'
DOMAIN ERROR
»      'UTF-7'⎕UCS'a'
»             ∧
      'UTF-8' ⎕UCS 2 2⍴'ab'
RANK ERROR
»      'UTF-8'⎕UCS 2 2⍴'ab'
»             ∧
⍝ Names without arguments.
      ⎕A,⎕D
ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789
      ⎕UCS ⎕TC
8 10 13
      ⎕ML←3
      ⎕UCS ⎕TC
8 13 10
      ⍴⎕TS
7
      n.⎕THIS
#.n
      ⎕NULL
[Null]
      ⎕EM 11 8
 DOMAIN ERROR  ERROR 8 
      ⎕EM 1001

      ⎕EM ¯1
DOMAIN ERROR
»      ⎕EM ¯1
»      ∧
      ⎕EM 2 2⍴1
RANK ERROR
»      ⎕EM 2 2⍴1
»      ∧
      ⎕OFF 256
DOMAIN ERROR
»      ⎕OFF 256
»      ∧
      ⎕OFF 1 2
LENGTH ERROR
»      ⎕OFF 1 2
»      ∧
⍝ Waiting.
      ⎕←⎕DL 0
0
      ⎕DL ¯1
DOMAIN ERROR
»      ⎕DL ¯1
»      ∧
      ⎕DL 3000000
LIMIT ERROR
»      ⎕DL 3000000
»      ∧
      ⎕DL 1 2
LENGTH ERROR
»      ⎕DL 1 2
»      ∧
      (⎕DL .05)>.049
1
⍝ Fields that are numbers.
      ⎕VFI '1 2.5 ¯3 x -1'
 1 1 1 0 0  1 2.5 ¯3 0 0 
      ⎕VFI '1 2J3 4'
 1 1 1  1 2J3 4 
      ',' ⎕VFI '1,,2 ,x,'
 1 1 1 0 1  1 0 2 0 0 
      ', ' ⎕VFI '1 , 2  3'
 1 1 1  1 2 3 
      '' ⎕VFI '1 2'
 0  0 
      ≢¨⎕VFI '   '
0 0
      ⎕FR←1287
      ⎕VFI '0.1 x 1E400'
 1 0 1  0.1 0 1E400 
      ⎕FR←645
      (2 2⍴',') ⎕VFI '1'
RANK ERROR
»      (2 2⍴',')⎕VFI'1'
»               ∧
      ⎕VFI 5
DOMAIN ERROR
»      ⎕VFI 5
»      ∧
⍝ The characters of the old atomic vector.
      ⍴⎕AV
256
      5↑64↓⎕AV
∆ABCD
      ⎕Á
ÁÂÃÇÈÊËÌÍÎÏÐÒÓÔÕÙÚÛÝþãìðòõ
      ⎕AVU←⍳256
      ⎕UCS 2↑⎕AV
1 2
      ⎕AVU←256⍴0
DOMAIN ERROR
»      ⎕AVU←256⍴0
»          ∧
      ⎕AVU←⍳255
LENGTH ERROR
»      ⎕AVU←⍳255
»          ∧
      ⎕AVU←16 16⍴⍳256
RANK ERROR
»      ⎕AVU←16 16⍴⍳256
»          ∧
      ⎕AVU←65536,⍳255
DOMAIN ERROR
»      ⎕AVU←65536,⍳255
»          ∧
      2↑⎕AVU
1 2
⍝ Names that become local while the function runs, whatever its direct functions call their own.
      a←1 ⋄ b←2
      ⎕FX 'r←f' 'r←⎕SHADOW''a ⎕IO''' '⎕IO←0' 'r←r,⎕NC 2 1⍴''ab''' 'a←5 ⋄ g' '{b←7 ⋄ _←⎕SHADOW''b'' ⋄ ⎕←b}0' '⎕←⎕NC''b''' 'b←3'
      ⎕FX 'g' '⎕←a,⍳2'
      f
5 0 1
7
0
1 1 0 2
      a b ⎕IO
1 2 1
      ⎕SHADOW 'a'
      a
1
      ⎕SHADOW '⎕SE'
DOMAIN ERROR
»      ⎕SHADOW'⎕SE'
»      ∧
      ⎕SHADOW 'a;b'
DOMAIN ERROR
»      ⎕SHADOW'a;b'
»      ∧
      ⎕SHADOW 5
DOMAIN ERROR: Character value required
»      ⎕SHADOW 5
»      ∧
⍝ A new workspace, from within a function.
      ⎕FX 'k' '⎕CLEAR' '''not reached'''
      k
      )SI
      ⎕NL ⍳9
      ⎕OLDDMX
SYNTAX ERROR
»      ⎕OLDDMX
»      ∧
      1+⎕BASE
SYNTAX ERROR
»      1+⎕BASE
»        ∧
⍝ Bytes of workspace; what several items share counts once.
      v←⍳1000 ⋄ w←v v
      ⎕SIZE ↑'v' 'w' 'zz' '⎕IO'
2032 2080 0 0
      {⎕SIZE '⍵'}v
2032
