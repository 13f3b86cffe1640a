⍝ ⎕R and ⎕S. `show` makes line endings visible.
      ⎕PW←120 ⋄ why←{0::⎕DMX.EM,': ',⎕DMX.Message ⋄ _←⍎⍵ ⋄ 'no error'}
      lf vt cr←⎕UCS 10 11 13 ⋄ show←{1<|≡⍵:∇¨⍵ ⋄ '[',']',⍨(⍵,'↓→←')[(⍳≢⍵)⌈((≢⍵)+lf vt cr⍳⍵)×⍵∊lf vt cr]}
      ('a.' ⎕R '\u&')'bad cab'
bAD cAB
      ('a' 'ab' ⎕R '<' '[]')'ab'
<b
      ('c.t' 'd.g' ⎕R 'dog' 'cat')'cat dog' 'dig'
 dog cat  cat 
      ('(\w+) (?<last>\w+)' ⎕R '\<last> \u1 \(2) \l% \f0 \\\%\&\x{41}\lx{41}')'Ab Cd'
Cd AB Cd ab cd ab cd \%&Aa
      show('x' ⎕R '\r\n')'axb'
[a←↓b]
      ('(a)|(b)' ⎕R '<\1\2>')'b'
<b>
      ('é.' ⎕R '⍴&')'café',(⎕UCS 128512),'!'
caf⍴é😀!
      ⍴('x+' ⎕R '')'a'
1
      f←'a' ⎕R 'b'⍠1 ⋄ f
 a ⎕R b  ⎕VARIANT  1
⍝ Codes count characters; strings and codes give a list.
      ('a' ⎕S 0)'⍴banana'
2 4 6
      ('n.' 'b' ⎕S 0 1 2 3)'é' 'ébanana'
 1 1 1 1  3 2 1 0  5 2 1 0 
      ('\w+' ⎕S '&')'one two'
 one  two 
      (⍬≡('x.' ⎕S 0)'a'),(⍬≡('x' ⎕S {1})'a'),((0⍴⊂'')≡('x' ⎕S '&')'a'),((0⍴⊂'')≡('x' ⎕R 'y')0⍴⊂''),'a b'≡((0⍴⊂'')⎕R 'y')'a b'
1 1 1 1 1
⍝ Empty matches come once at each place, and not between CR and LF.
      ('x*' ⎕R '-')'axxb'
-a--b-
      ('' ⎕S 0⍠'Mode' 'D')'a',cr,lf,'b'
0 1 3 4
      ('' ⎕S 0⍠'Mode' 'D')''
0
      ('|a' ⎕S 0 1)'a'
 0 0  0 1  1 0 
⍝ Lines and documents.
      t←'a',cr,lf,'b',lf,lf,'c',vt,'d',cr
      show('^' ⎕R '>')t
[>a←↓>b↓>↓>c→>d←]
      show('^' ⎕R '>'⍠('NEOL' 1)('EOL' 'LF'))t
[>a↓>b↓>↓>c↓>d↓]
      show('^' ⎕R '>'⍠'Mode' 'D')t
[>a←↓b↓↓c→d←]
      show('\w$' ⎕R '&<'⍠'Mode' 'M')t
[a<←↓b<↓↓c<→d<←]
      show('^' ⎕R '>'⍠'ResultText' 'Nested')t
 [>a]  [>b]  [>]  [>c]  [>d] 
      show('a' ⎕R 'A'⍠('Mode' 'D')('ResultText' 'Nested'))t
 [A]  [b]  []  [c→d] 
      show('a.+b' ⎕R '(&)'⍠('Mode' 'D')('DotAll' 1)('ResultText' 'Simple'))'a' 'b'
[ab]
      show('b' ⎕R '\n'⍠'ResultText' 'Simple')'abc' 'd'
[a↓c←↓d←↓]
      show('b' ⎕R '\n')'abc' '' 'b'
 [a]  [c]  []  [] 
⍝ The other options.
      ('a' ⎕R 'x'⍠1)'aA'
xx
      ('a' ⎕R 'x'⍠'ML' 2)'aaa' 'aaa'
 xxa  xxa 
      ('a' ⎕R 'x'⍠'ML' ¯2)'aaa' 'a'
 axa  a 
      ('a' ⎕S 0⍠'ML' ¯2)'aaa'
1
      ('a.*b' ⎕S '&'⍠'Greedy' 0)'a1b a2b'
 a1b  a2b 
      (('\w+' ⎕S '&')'été'),('\w+' ⎕S '&'⍠'UCP' 1)'été'
 t  été 
      ('a+' ⎕S 0 1⍠'OM' 1)'aaa'
 0 3  1 2  2 1 
      {('a' 'ab' ⎕S 3⍠('OM' 1)('Optimise' ⍺))⍵}/¨(0 'ab')(0 'xab')(1 'ab')
  0 1    0    0  
      ('.\E*' ⎕R '&\'⍠('Regex' 0)('IC' 1))'a.\e*b'
a&\b
      ('.' ⎕R '&'⍠'Regex' (1 0))'ab'
&&
      ⎕UCS((⎕UCS 0)⎕R(⎕UCS 0 0)⍠'IC' 1)⎕UCS 97 0
97 0 0
⍝ What the library refuses or takes otherwise by now still means what it did.
      {(⍵ ⎕S '&')'a{,3} a{1, 2} y-R .5 z'}¨'\y' '[\R]' 'a{,3}' 'a{1, 2}' '[\w-.]+' '[[:digit:]-z]'('(?x)\y#[',lf,'-\R*')
  y    R    a{,3}    a{1, 2}    a  3  a  1  2  y-R  .5  z    3  1  2  -  5  z    y-  
      ('[[:upper:]]' ⎕S '&'⍠('IC' 1)('UCP' 1))'aÉ'
 a  É 
⍝ Plain strings take a shorter road.
      {show('cat' 'a' ⎕R 'dog' '⍺'⍠'Optimise' ⍵)'a cat',lf,'cat'}¨0 2
 [⍺ dog↓dog]  [⍺ dog↓dog] 
      {('cat' 'a' ⎕S 0 1 2 3⍠'Optimise' ⍵)'é cat',lf,'a'}¨0 2
  2 3 0 0  0 1 1 1    2 3 0 0  0 1 1 1  
      {show(lf ⎕R '+'⍠'Optimise' ⍵)'a',lf}¨0 2
 [a↓]  [a+] 
      why'(''a.'' ⎕R ''b''⍠''Optimise'' 2)''a'''
DOMAIN ERROR: Cannot optimise: regex in search pattern
      why'(''a'' ⎕R ''b''⍠(''Optimise'' 2)(''IC'' 1))''a'''
DOMAIN ERROR: Cannot optimise: IC option is set
⍝ A function sees the match.
      ⊃('(?<word>\w+)(-)?( )?(;)?' ⎕S {⍵.(Block Pattern Match Offsets Lengths Names ReplaceMode TextOnly PatternNum BlockNum)})'' '⍴ab '
 ⍴ab   (?<word>\w+)(-)?( )?(;)?  ab   1 1 ¯1 3  3 2 ¯1 1     word       0 0 0 1
      ('a' ⎕R {⍕⍵})'a'
#.[⎕R match info]
      ('\d+' ⎕R {⍕2×⍎⍵.Match})'3 apples' '12 or 40'
 6 apples  24 or 80 
      ('\w+' ⎕R {('[aeiou]' ⎕R {⍕⍵.Offsets})⍵.Match})'outer inner'
01t3r 0nn3r
      ('\w+' ⎕S {2<≢⍵.Match:≢⍵.Match})'a abc ab abcd'
3 4
      ('a' ⎕R {shy←'b'})'a'
b
      ('a' ⎕R ⍕)'a'
#.[⎕R match info]
      ↑why¨'(''a'' ⎕R {})''a''' '(''a'' ⎕R {1})''a''' '(''a'' ⎕R {1 1⍴''a''})''a'''
VALUE ERROR: Transformation function should return a value            
DOMAIN ERROR: Transformation function should return a character vector
RANK ERROR: Transformation function should return a character vector  
⍝ It can fail, be repaired, and go on.
      ⎕FX'r←twice m' 'r←m.Match,missing'
      ('\d' ⎕R twice⍠'ML' 2)'a1b2c3' 'd4'
VALUE ERROR: Undefined name: missing
twice[1] r←m.Match,missing
»                   ∧
      )SI
#.twice[1]*
⎕R
      missing←'!' ⋄ ('b' ⎕R 'c'⍠1)'b'
c
      →⎕LC
 a1!b2!c3  d4! 
⍝ A file may take the output behind its own text, by the same tie or by another.
      _←(⊂20⍴⊂30000⍴'ab') ⎕NPUT 'both' 1 ⋄ in←'both' ⎕NTIE 0 ⋄ out←'./both' ⎕NTIE 0
      ⊢out('b' ⎕R 'cd')in ⋄ ⊢in('b' ⎕R 'c')in⊣⎕NREAD in 80 0 0
1500080
3000160
      ⎕NUNTIE in out
⍝ Tied files.
      _←(,¨'é1' 'b' 'c3') 'UTF-16' 10 ⎕NPUT 'in' ⋄ in←'in' ⎕NTIE 0 ⋄ out←'out' ⎕NCREATE 0
      ('\d' ⎕R '#')in
 é#  b  c# 
      ('\d' ⎕R '#')in
      ⊢out('\d' ⎕R {'<',⍵.Match})in⊣⎕NREAD in 80 0 0
28
      out('\w' ⎕S '&&'⍠('OutEnc' 'UTF-16')('EOL' 'LF'))'x'
      ⎕NGET 'out' 1
  é<1  b  c<3  xx   UTF-16LE-BOM  13 10 
      0 ⎕NRESIZE out ⋄ out('.' ⎕R '&'⍠'Enc' 'ANSI')'€' ⋄ ⎕NREAD out 83 9 0
¯128 13 10
      ('.+' ⎕S '&'⍠'InEnc' 'ANSI')out⊣⎕NREAD out 80 0 0
 € 
      ↑why¨'(''.'' ⎕S 0)out⊣⎕NREAD out 80 0 0' 'out(''.'' ⎕R ''⍴''⍠''OutEnc'' ''ASCII'')''a''' 'out(''.'' ⎕S 0)''a''' '(''.'' ⎕S 0)¯9' '¯9(''.'' ⎕R '''')''a''' '''a''(''.'' ⎕R '''')''a'''
TRANSLATION ERROR: Invalid character in input stream    
TRANSLATION ERROR: Output stream translation error      
DOMAIN ERROR: Output array cannot be written to a stream
FILE TIE ERROR: Input stream not tied                   
FILE TIE ERROR: Output stream not tied                  
DOMAIN ERROR: Invalid output destination                
⍝ Errors of operands, options and input.
      ↑{why'(''(a)|(b)'' ⎕R ''',⍵,''')''a'''}¨'\2' '\q' '\uu1' '\(x)' '\(64)' '\<>' '\<a b>' '\<no>' '\x{110000}' '\x{}' '\x{4'
DOMAIN ERROR: Subpattern reference out of range in transformation string
DOMAIN ERROR: Invalid escape sequence in transformation string          
DOMAIN ERROR: Invalid escape sequence in transformation string          
DOMAIN ERROR: Invalid numeric in transformation string                  
DOMAIN ERROR: Subpattern reference out of range in transformation string
DOMAIN ERROR: Name expected between '<' and '>' in transformation string
DOMAIN ERROR: Invalid subpattern name in transformation string          
DOMAIN ERROR: 'no': invalid subpattern name                             
DOMAIN ERROR: Invalid hexadecimal codepoint                             
DOMAIN ERROR: Invalid hexadecimal codepoint                             
DOMAIN ERROR: Unterminated sequence in transformation string            
      ↑{why'(',⍵,')''aa'''}¨'''a'' ''⍴('' ⎕S 0' '+⎕S 0' '1 ⎕S 0' '''a'' ⎕R 0' '''a'' ⎕S 4' '''a'' ''b'' ''cc'' ⎕R ''xx'' ''y''' '''(?<=\Ka)'' ⎕S 0' '''a\C'' ⎕S 0'
DOMAIN ERROR: Regular expression 1 (indexed from 0), offset 2: missing closing parenthesis            
SYNTAX ERROR: Invalid regular expression format                                                       
DOMAIN ERROR: Invalid regular expression format                                                       
DOMAIN ERROR: Invalid transformation format                                                           
DOMAIN ERROR: Invalid transformation format                                                           
LENGTH ERROR: Invalid transformation format                                                           
DOMAIN ERROR: Invalid pattern: \K within an assertion                                                 
DOMAIN ERROR: Regular expression 0 (indexed from 0), offset 3: using \C is disabled by the application
      ↑{why'(''a'' ⎕R ''b''⍠',⍵,')''a'''}¨'2' '''Mode'' ''d''' '''Ic'' 1' '''OM'' 0' '''DotAll'' 1' '''ML'' 1.5' '''Regex'' (1 1 1)' '''InEnc'' ''Implied'''
DOMAIN ERROR: Option 'IC (implied)': invalid value        
DOMAIN ERROR: Option 'Mode': invalid value                
DOMAIN ERROR: Invalid use of variant: 'Ic': invalid option
DOMAIN ERROR: Option 'OM': only allowed with search       
DOMAIN ERROR: Option 'DotAll': not allowed in line mode   
DOMAIN ERROR: Invalid option value                        
LENGTH ERROR: Invalid option value                        
DOMAIN ERROR: Option 'InEnc': invalid value               
      ↑{why'(''a.'' ⎕R ''b'')',⍵}¨'2 2⍴''a''' '''ab'' 1' '⎕UCS 55296' '1 2'
DOMAIN ERROR: Invalid input source
DOMAIN ERROR: Invalid input source
DOMAIN ERROR: Invalid input source
DOMAIN ERROR: Invalid input source
      why'((∊64⍴⊂''(a)'')⎕S 0)64⍴''a'''
DOMAIN ERROR: Too many subpatterns
⍝ Patterns that explode.
      ('(a|b)*' ⎕S 1)20000⍴'ab'
20000 0
      why'(''(a+)+\d'' ⎕S 0)50⍴''a'''
LIMIT ERROR: PCRE library fatal code -8
⍝ The search of the editor: 1 minds the case, 2 whole words, 4 expressions, 8 backwards.
      find←{,⍺(4455⌶)⍵}
      (⊂'abcabc')find¨('b' 0)('B' 8)('B' 1)('a.c' 0)('a.c' 4)('(' 4)
 2 1 5 1  5 1 2 1      1 3 4 3   
      'ab abc ∆ab ab.x' find 'ab' 2
1 2 12 2
      (⊂'⍴aaaa')find¨('aa' 0)('aa' 8)('a+' 12)
 2 2 3 2 4 2  4 2 3 2 2 2  5 1 4 1 3 1 2 1 
      ('a\E.b' find '\E.' 0),(⎕UCS 55296 97)find 'a' 0
2 3
⍝ \C is refused wherever it is an escape, and only there. A NUL may be escaped like any other sign.
      {11::'refused' ⋄ (⍵ ⎕S 1)'é\C'}¨'(?#\Q)\C' '\\C|\c\\C' '\Q\C\E' '[\\C-E]'
 refused  refused  2  1 1 
      (('\',⎕UCS 0)⎕R'x')⎕UCS 97 0 98
axb
⍝ The library's shortcuts must not hide a match.
      {⊃(⍵ ⎕S 0 1)'xab'}¨'(?=a)b*a' '(ab|a)b*.' '(?:a|)b*a' 'a(?!$)'
 1 1  1 2  1 1  1 1 
