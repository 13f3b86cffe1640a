⍝ Texts of the editor, driven by 2024⌶ as tools do it: without any window.
      lines←{↑3(2024⌶)⍵} ⋄ put←{(3 ⍺)(2024⌶)⍵} ⋄ key←{(4 ⍺)(2024⌶)⍵}
⍝ A new name is a function.
      3(2024⌶)'f'
 f 
      ('r←f x' '   r←x+1  ' 'r←r×2' '  ' '')put'f'
      'FX'key'f'
      f 4
10
      ⎕NR'f'
  r←f x   r←x+1   r←r×2 
      3(2024⌶)'nowhere.f'
DOMAIN ERROR: Undefined name: nowhere
»      3(2024⌶)'nowhere.f'
»       ∧
      1 6(2024⌶)¨⊂'f'
1  f 
      ('r←f x' 'r←(x')put'f'
      'FX'key'f'
      (,⊂'←')put'f'
      'FX'key'f'
Can't Fix f[0]: ← has no place in a header
      'BK'key'f'
      'BK'key'f'
      'FX'key'f'
      f 4
10
⍝ It is the same text all the time, with its blank lines.
      'x'key'f' ⋄ 'x'key'f' ⋄ ⍴lines'f'
5 8
      'QT'key'f'
      lines'f'
 r←f x
 r←x+1
 r←r×2
⍝ Another name in the header defines another function; the old one stays.
      ('r←g x' 'r←-x')put'f'
      'EP'key'f'
      (f 4)(g 4)
10 ¯4
      ('h←{' '⍵+1' '}')put'h' ⋄ 'EP'key'h' ⋄ h 1
2
      lines'h'
h←{     
     ⍵+1
 }      
      'inner'⎕NS'' ⋄ (,⊂'r←k')put'inner.k' ⋄ 'EP'key'inner.k' ⋄ inner.⎕NL 3
k
⍝ A text outlasts the space that it belongs to, and goes into the next one of that name.
      'gone'⎕NS'' ⋄ ('r←h' 'r←1')put'gone.h' ⋄ id←1⍳⍨{0::0 ⋄ 'r←h' 'r←1'≡3(2024⌶)⍵}¨⍳99
      ⎕EX'gone' ⋄ 'EP'key id
Can't Fix: the namespace that it belongs to has gone
      'gone'⎕NS'' ⋄ 'EP'key id ⋄ gone.h
1
⍝ Who leaves a text that is fixed puts it in place of no newer one, and brings back nothing that has been erased.
      'later←{1}'put'later' ⋄ 'FX'key'later' ⋄ later←{2} ⋄ 'EP'key'later' ⋄ later 0
2
      'later←{1}'put'later' ⋄ 'FX'key'later' ⋄ ⎕EX'later' ⋄ 'EP'key'later' ⋄ ⎕NC'later'
0
⍝ A text that nobody has changed follows its function, and Undo brings back what it showed before.
      'later←{3}'put'later' ⋄ 'FX'key'later' ⋄ later←{4} ⋄ ⊃3(2024⌶)'later'
later←{4}
      'BK'key'later' ⋄ ⊃3(2024⌶)'later' ⋄ 'FX'key'later' ⋄ later 0 ⋄ 'QT'key'later'
later←{3}
3
      later←{5} ⋄ 1(2024⌶)'later' ⋄ later←{6} ⋄ ⊃3(2024⌶)'later' ⋄ ⎕EX'later' ⋄ 'EP'key'later' ⋄ ⎕NC'later'
1
later←{6}
0
⍝ An array keeps the shape that it has got meanwhile, and one that is no text any more is only shown.
      m←2 3⍴'abcdef' ⋄ t←lines'm' ⋄ m←'xyz' ⋄ t←lines'm' ⋄ 'w'key'm' ⋄ 'FX'key'm' ⋄ m≡'wxyz'
1
      m←'one' 'two' ⋄ lines'm' ⋄ 'DC'key'm' ⋄ 'w'key'm' ⋄ 'FX'key'm' ⋄ m
one
two
 one  twwo 
      m←1 2 3 ⋄ lines'm' ⋄ m←4 5 ⋄ lines'm' ⋄ 'w'key'm' ⋄ 'FX'key'm' ⋄ m
1 2 3
4 5
4 5
      'QT'key'm' ⋄ ⎕EX'm'
⍝ Stops go with the lines when they are fixed.
      0 1 ⎕STOP'f'
      'DC'key'f' ⋄ 'BP'key'f' ⋄ ⎕STOP'f'
0 1
      'EP'key'f' ⋄ ⎕STOP'f'
0
⍝ Arrays.
      m←2 3⍴'abcdef' ⋄ 'xyz' 'uvwx'put'm' ⋄ 'EP'key'm' ⋄ ⍴⎕←m
xyz 
uvwx
2 4
      v←'one',(⎕UCS 10),'two' ⋄ lines'v'
one
two
      'DL'key'v' ⋄ 'ER'key'v' ⋄ '3'key'v' ⋄ 'EP'key'v' ⋄ v⍳⎕UCS 10 ⋄ ≢v
4
9
      n←'abc' 'de' ⋄ 'x'key'n' ⋄ 'EP'key'n' ⋄ n
 xabc  de 
      n←'a' 'bc'(,'a')'' 'd' ⋄ (,¨'new' 'a' 'b' 'a' '' 'd')put'n' ⋄ 'EP'key'n' ⋄ ≡¨n
1 0 1 1 1 0
      q←⍳2 2 ⋄ lines'q' ⋄ 'x'key'q' ⋄ 'EP'key'q' ⋄ ⍴q
 1 1  1 2 
 2 1  2 2 
2 2
      ⎕LX←'old' ⋄ (,⊂'new')put'⎕LX' ⋄ 'EP'key'⎕LX' ⋄ ⎕LX
new
⍝ A script: its instances live on.
      ⎕FIX':Class C' ':Field Public x←1' '∇ r←get' ':Access Public' 'r←x' '∇' ':EndClass'
      i←⎕NEW C ⋄ i.get
1
      t←3(2024⌶)'C.get' ⋄ 6(2024⌶)'C.get'
C
      t[5]←⊂'r←x×10' ⋄ t put'C' ⋄ 'EP'key'C' ⋄ i.get
10
⍝ From inside an instance its class is edited, too.
⍝ (not compiled)
      i←⎕NEW⎕FIX':Class Failing' '∇ r←get' ':Access Public' '÷0' '∇' ':EndClass' ⋄ i.get
DOMAIN ERROR: Divide by zero
get[2] ÷0
»       ∧
      ⊃3(2024⌶)'Failing'
:Class Failing
      →
⍝ A name in a script leads to what the script says of it, fixed or not; one that nobody knows becomes a function there.
      {}⎕FX'r←n at text' 'text put''S''' ':For n :In ⍳n' '''DC''key''S''' ':EndFor' '''RL''key''S''' '''ED''key''S''' '''!''key''S''' 'r←3(2024⌶)''S'''
      script←':Namespace S' 'rate←2' 'r←{⍵×rate' '}' 'x←r' 'y←news' ':EndNamespace'
      'S'⎕NS'' ⋄ {}⎕FIX':Namespace S' ':EndNamespace' ⋄ rate←9
      2 at script
 :Namespace S  !rate←2  r←{⍵×rate  }  x←r  y←news  :EndNamespace 
      4 at script
 :Namespace S  rate←2  !r←{⍵×rate  }  x←r  y←news  :EndNamespace 
      5 at script
 :Namespace S      ∇ news!      ∇    rate←2  r←{⍵×rate  }  x←r  y←news  :End
»      Namespace 
      'QT'key'S' ⋄ ⎕EX'S' 'rate' 'script' 'at'
⍝ One of its two ways to be fixed replaces functions alone: variables and shared fields keep their values.
      ⎕FIX':Namespace K' 'w←1' ':Class D' ':Field Public Shared n←0' 'v←1' '∇ r←get' ':Access Public Shared' 'r←v' '∇' ':EndClass' '∇ r←f' 'r←w' '∇' ':EndNamespace'
      K.(w z)←8 9 ⋄ K.D.n←7 ⋄ i←⎕NEW K.D
      t←3(2024⌶)'K' ⋄ t[6 7 11]←':Field Public Shared m←3' '∇ r←get;a' 'r←w+100' ⋄ t[8]←⊂':Access Public Shared' ⋄ t[9]←⊂'r←v n m' ⋄ t[10]←⊂'∇'
      (t[⍳5],t[6 7 8 9 10],':EndClass' '∇ r←f' 'r←w+100' '∇' ':EndNamespace')put'K' ⋄ 'S2'key'K'
      K.(f w z),K.D.get
108 8 9 1 7 3
      K.D≡⊃⊃⎕CLASS i
1
      'FX'key'K' ⋄ K.(f w),K.D.get
101 1 1 0 3
⍝ A faulty header: what is wrong with it, and the cursor goes there.
      {}⎕FX'r←try x' 'x put''wrong''' '''FX''key''wrong''' '''!''key''wrong''' 'r←3(2024⌶)''wrong'''
      try¨,¨⊂¨'' 'r←f a b c' 'r←f(a' 'r←' '2f x' 'f x;1' 'f;⎕IO;' 'f x+1' 'r←f x;a b'
Cannot fix object without a name
Can't Fix wrong[0]: one name too many; several arguments go in parentheses: f(a b)
Can't Fix wrong[0]: this bracket has no partner
Can't Fix wrong[0]: the function needs a name here
Can't Fix wrong[0]: a name cannot begin with a digit
Can't Fix wrong[0]: a local name is missing here
Can't Fix wrong[0]: a local name is missing here
Can't Fix wrong[0]: + has no place in a header
Can't Fix wrong[0]: b has no place in a header
  !    r←f a b !c    r←f!(a    r←!    !2f x    f x;!1    f;⎕IO;!    f x!+1  
»        r←f x;a !b  
      try'f' ';2' 'r←1'
Can't Fix wrong[1]: a local name is missing here
 f  ;!2  r←1 
      try'f←{' '⍵+(1' '}' '}'
Can't Fix wrong[1]: a bracket has no partner
 f←{  ⍵+!(1  }  } 
      try'f←{' '⍵+1'
Can't Fix wrong[0]: a keyword or brace has no partner
 f←!{  ⍵+1 
      try'f←{⍵}' '3'
Can't Fix wrong[1]: only a comment may follow the function's last brace
 f←{⍵}  !3 
      try'r←f' 'g←{' '⍵}' 'r←1' '∇ r←h' 'r←2' '∇'
Can't Fix wrong[4]: this text holds one function, and another one begins here
 r←f  g←{  ⍵}  r←1  !∇ r←h  r←2  ∇ 
      try'∇ r←f' 'r←1' '∇' '∇ r←h' 'r←2' '∇'
Can't Fix wrong[3]: this text holds one function, and another one begins here
 ∇ r←f  r←1  ∇  !∇ r←h  r←2  ∇ 
      try'f←{' '⍵}' 'h←{⍺}'
Can't Fix wrong[2]: this text holds one function, and another one begins here
 f←{  ⍵}  !h←{⍺} 
      try'∇ r←f' 'r←1' '∇' '      f'
Can't Fix wrong[2]: where the header has a ∇, the next one must be the last line
 ∇ r←f  r←1  !∇        f 
      notfn←3 ⋄ try,⊂'notfn x'
Can't Fix wrong[0]: the name has a value that is no function
 !notfn x 
⍝ The numbers of a listing are no code, unless a line lacks one.
      try'     ∇ r←f x' '[1]    r←x+1' '' '[3]   ⍝[1]' '     ∇' ⋄ ⎕CR'f' ⋄ f 3
 wrong! 
 r←f x    
 r←x+1    
»          
»      ⍝[1]
4
      try'[0]   r←f x' '[1]   r←x+2' ⋄ f 3
 wrong! 
5
      try'f←{' '[1]  ⍵+3' '[2]  }' ⋄ f 3
 wrong! 
6
      try'r←f x' '[1]   r←x' 'r←9' ⋄ ⎕CR'f'
 wrong! 
 r←f x 
 [1]r←x
 r←9   
⍝ The first line says what the text becomes.
      2(2024⌶)'wrong' ⋄ (':Class Shape' '∇ r←area' ':Access Public Shared' 'r←3' '∇' ':EndClass')put'wrong' ⋄ 'EP'key'wrong' ⋄ Shape.area
1
3
      'Data'⎕NS'v' ⋄ 2(2024⌶)'other' ⋄ (':Class Data' ':EndClass')put'other' ⋄ 'FX'key'other' ⋄ Data.⎕NL 2 ⋄ 'QT'key'other'
1
line(0,0) : error AC0040: could not fix function ":Class Data"
»                                                  ∧
Complete: 1 error.
Can't Fix other[0]: the name has a value that no script has made
v
      try¨('{r}←{a}(f op)x' 'r←1')('(r s)←{a}(f op g)(x y)' 'r←s←1') ⋄ ⎕NC'op'
  wrong!    wrong!  
4
⍝ What has never been fixed has nothing to go back to.
      3(2024⌶)'unmade' ⋄ (,⊂'r←unmade')put'unmade' ⋄ 'UA'key'unmade' ⋄ lines'unmade' ⋄ 'QT'key'unmade'
 unmade 
Cannot undo all changes on object.
r←unmade
⍝ What a script doesn't know is edited by itself, and a new function is written into the script.
      ⎕FIX':Namespace S' '∇r←f' 'r←1' '∇' ':EndNamespace' ⋄ S.⎕FX'r←q' 'r←2' ⋄ S.v←'ab' 'c'
      ⊃¨3(2024⌶)¨'S.q' 'S.v' 'S.f'
  r←q  ab  :Namespace S 
      3↑3(2024⌶)'S.new'
 :Namespace S  ∇ new  ∇ 
      'QT'key'S' ⋄ 'QT'key'S.q' ⋄ 'QT'key'S.v'
⍝ A space that lies elsewhere is no part of the script that refers to it.
      S.root←# ⋄ 3(2024⌶)'S.root' ⋄ 'QT'key'S.root'
 # 
⍝ A new function stands by itself where the full name of its space leads to another one.
      ⎕FIX':Namespace S' ':Namespace M' ':EndNamespace' ':EndNamespace' ⋄ S←S.M ⋄ 3(2024⌶)'S.new' ⋄ 'QT'key'S.new'
 new 
⍝ A value that a running function has given to a name isn't the one outside.
⍝ (not compiled)
      loc←'outside' ⋄ {}⎕FX'outer;loc' 'loc←''inside''' '∘'
      outer
SYNTAX ERROR
outer[2] ∘
»         ∧
      lines'loc' ⋄ 'x'key'loc'
inside
      →
      'EP'key'loc'
Can't Fix: the call is over, and the text needs another name
      loc
outside
      9(2024⌶)'loc' ⋄ 'QT'key'loc' ⋄ lines'loc'
outside
⍝ A function of a call that is over is kept by a name of its own.
⍝ (not compiled)
      {}⎕FX'around;own' 'own←{⍵}' '∘' ⋄ around
SYNTAX ERROR
around[2] ∘
»          ∧
      lines'own'
own←{⍵}
      →
      'FX'key'own'
Can't Fix: the call is over; write another name into the first line
      (,⊂'mine←{⍵}')put'own' ⋄ 'FX'key'own' ⋄ mine 7
7
      ⎕NC'own'
0
      'QT'key'mine'
      1(2024⌶)99
DOMAIN ERROR
»      1(2024⌶)99
»       ∧
      4(2024⌶)'loc'
DOMAIN ERROR: Invalid left argument
»      4(2024⌶)'loc'
»       ∧
⍝ The blocks of a text: name, first and last line, keywords, columns, parts, depth, kind of member.
      ⎕EX'n' ⋄ ⎕FIX':Namespace n' ':Namespace inner' '∇ r←f' 'r←1' '∇' ':EndNamespace' '∇ r←f' 'r←2' '∇' 'g←{' ':If ⍵' '3' ':Else' '4' ':EndIf' '}' ':EndNamespace'
      ↑5(2024⌶)'n' ⋄ 5(2024⌶)'loc'
 n      0 16  :Namespace  :EndNamespace  0 0 0 0    0
 inner  1  5  :Namespace  :EndNamespace  0 0 0 1    0
 f      2  4  ∇           ∇              0 0 0 2 8224
 f      6  8  ∇           ∇              0 0 0 1 8224
 g      9 15  {           }              2 0 3 1 8224
⍝ They are known before what is around them has been closed.
      (':Namespace open' '∇ r←f' 'r←1' '∇' '{')put'open' ⋄ 'RL'key'open' ⋄ ' 'key'open' ⋄ ↑5(2024⌶)'open' ⋄ 'QT'key'open'
 f  1 3  ∇  ∇  0 0 0 1 8224
      'DC'key'n.inner.f' ⋄ 'BP'key'n' ⋄ 'EP'key'n'
      (⎕STOP'n.f')(⎕STOP'n.inner.f')
   1 
⍝ Enter goes in behind what opens a block, and what ends one moves back under it.
      {}⎕FX'x type w;i' ':For i :In w' ':If i=''↵''' '''ER''key x' ':Else' 'i key x' ':End' ':End'
      'DL'key'typed' ⋄ 'typed'type' x↵:If x↵r←{↵⍵↵}x↵:Else↵:For i :In x↵y↵:End↵:End↵z' ⋄ lines'typed'
typed x         
:If x           
    r←{         
»        ⍵       
    }x          
:Else           
    :For i :In x
»        y       
    :End        
:End            
z               
⍝ Code in its usual form, comments, and local names.
      ('r←w x;b' ':If x' 'r←a' ':EndIf' 'r←r')put'w' ⋄ 'RD'key'w' ⋄ lines'w'
 r←w x;b
 :If x  
     r←a
 :EndIf 
 r←r    
      'BK'key'w' ⋄ 3⊃3(2024⌶)'w'
r←a
      'DL'key'w' ⋄ 'AO'key'w' ⋄ 'UC'key'w' ⋄ 'UC'key'w' ⋄ 'LL'key'w' ⋄ 'RC'key'w' ⋄ 'RC'key'w' ⋄ 'RC'key'w' ⋄ 'TL'key'w' ⋄ lines'w'
r←w x;b;a
:If x    
r←a      
:EndIf   
⍝r←r     
      'TL'key'w' ⋄ ⊃3(2024⌶)'w'
r←w x;b
      'UL'key'w' ⋄ 'TL'key'w' ⋄ ⊃3(2024⌶)'w'
r←w x;b
      ('r←w x' 's.⎕ML←⎕io')put'w' ⋄ 'DC'key'w' ⋄ 'RL'key'w' ⋄ 'TL'key'w' ⋄ 'LL'key'w' ⋄ 'TL'key'w' ⋄ ⊃3(2024⌶)'w'
r←w x;⎕io;s
⍝ Numbers keep their digits, whatever ⎕FR the code will have.
      (':Namespace w' '⎕FR←1287' '∇r←f' 'r←0.1234567890123456789 1.50' '∇' ':EndNamespace')put'w' ⋄ 'FX'key'w' ⋄ 'RD'key'w' ⋄ 4⊃3(2024⌶)'w' ⋄ 'QT'key'w'
»      r←0.1234567890123456789 1.5
⍝ Back to where a name was followed from. The place moves with its line.
      'v1 ← 1' 'v2 ← plus' 'v3'put'places' ⋄ 'UL'key'places' ⋄ 'DC'key'places' ⋄ 'RL'key'places' ⋄ 'ED'key'places'
      'UL'key'places' ⋄ 'ER'key'places' ⋄ 'DL'key'places' ⋄ 'PL'key'plus' ⋄ '!'key'places' ⋄ lines'places'
»          
v1 ← 1    
v2 ← plus!
v3        
⍝ What belongs to a script from a file is fixed in its place.
      (⊂':Namespace nf' '∇ r←half x' 'r←x÷3' '∇' ':Class c' '∇ r←d' ':Access Public Shared' 'r←3' '∇' ':EndClass' ':EndNamespace')⎕NPUT'nf.apln' ⋄ {}⎕FIX'file://nf.apln'
      t←3(2024⌶)'nf.half' ⋄ t[3 8]←'r←x÷2' 'r←4' ⋄ t put'nf.half' ⋄ 'EP'key'nf.half' ⋄ (nf.half 4)nf.c.d(nf.⎕NL ¯3 ¯9)
2 4   c  half  
      t[8]←⊂'r←5' ⋄ t put'nf.c.d' ⋄ 'EP'key'nf.c.d' ⋄ nf.c.d(nf.⎕NL ¯3 ¯9)(3 8⊃¨⊂⊃⎕NGET'nf.apln'1)
5   c  half    r←x÷2  r←5  
⍝ What comes from a file shows as it stands there, whatever name leads to it.
      (⊂,⊂'f←{⍵+1}')⎕NPUT'f.aplf' ⋄ {}2 ⎕FIX'file://f.aplf' ⋄ old←f ⋄ {}2 ⎕FIX'file://f.aplf' ⋄ ⊃3(2024⌶)'old'
f←{⍵+1}
      (,⊂'f←{⍵+100}')put'old' ⋄ 'EP'key'old' ⋄ (f 1)(⊃⎕NGET'f.aplf'1)
101   f←{⍵+100}  
      (⊂':Namespace nn' 'f←{⍵}' 'g←f' ':EndNamespace')⎕NPUT'nn.apln' ⋄ {}2 ⎕FIX'file://nn.apln' ⋄ ≢3(2024⌶)'nn.g'
4
      alias←nn ⋄ ⊃3(2024⌶)'alias' ⋄ 'QT'key'nn'
:Namespace nn
⍝ While a call has a value of its own under the name, the text of the other one stays as it is.
⍝ (not compiled)
      )CLEAR
clear ws
      loc←'outside' ⋄ {}⎕FX'outer;loc' 'loc←''inside''' '∘'
      3(2024⌶)'loc'
 outside 
      outer
SYNTAX ERROR
outer[2] ∘
»         ∧
      (4 'x')(2024⌶)1 ⋄ 3(2024⌶)1
 outside 
      →
      (4 'x')(2024⌶)1 ⋄ 3(2024⌶)1
 xoutside 
⍝ A function that has stopped goes on at its line, whatever was written above it.
⍝ (not compiled)
      )CLEAR
clear ws
      put←{(3 ⍺)(2024⌶)⍵} ⋄ key←{(4 ⍺)(2024⌶)⍵}
      seen←⍬ ⋄ d←0 ⋄ old←'r←f x' 'seen,←1' 'r←x÷d' 'seen,←3' 'r←seen' ⋄ {}⎕FX old
      f 8
DOMAIN ERROR: Divide by zero
f[2] r←x÷d
»        ∧
      'r←f x' '⍝' '⍝' 'seen,←1' 'r←x÷d' 'seen,←3' 'r←seen'put'f' ⋄ 'EP'key'f' ⋄ ⎕LC
4
      'r←f x' '⍝' '⍝' 'seen,←1' '⍝' 'seen,←2' 'seen,←3' 'r←seen'put'f' ⋄ 'EP'key'f' ⋄ ⎕LC
4
      →⎕LC
1 2 3
      {}⎕FX old ⋄ f 8
DOMAIN ERROR: Divide by zero
f[2] r←x÷d
»        ∧
      'r←f x' 'seen,←1' 'r←seen'put'f' ⋄ 'EP'key'f' ⋄ ⎕LC
2
      →⎕LC
1 2 3 1
⍝ Behind the last line a call is only left, unless others come there; no line runs twice.
⍝ (not compiled)
      booked←⍬ ⋄ text←'book x' 'booked,←x' 'booked,←x÷0' '÷0' ⋄ {}⎕FX text ⋄ book 30
DOMAIN ERROR: Divide by zero
book[2] booked,←x÷0
»                 ∧
      'book x' 'booked,←x'put'book' ⋄ 'EP'key'book' ⋄ ⎕LC
2
      )SI
#.book[2]*
      →⎕LC
      booked
30
      {}⎕FX text ⋄ book 40
DOMAIN ERROR: Divide by zero
book[2] booked,←x÷0
»                 ∧
      {}⎕FX 1↑text ⋄ {}⎕FX text ⋄ ⎕LC
2
      {}⎕FX 2↑text ⋄ ⎕LC
2
      →⎕LC+1
      booked
30 40
      {}⎕FX text ⋄ book 40
DOMAIN ERROR: Divide by zero
book[2] booked,←x÷0
»                 ∧
      (2↑text)put'book' ⋄ 'EP'key'book' ⋄ (,⊂'book x')put'book' ⋄ 'EP'key'book' ⋄ ⎕LC
1
      )RESET
      {}⎕FX text ⋄ book 50
DOMAIN ERROR: Divide by zero
book[2] booked,←x÷0
»                 ∧
      (2↑text)put'book' ⋄ 'EP'key'book' ⋄ ((2↑text),⊂'booked,←1')put'book' ⋄ 'EP'key'book' ⋄ ⎕LC
2
      →⎕LC
      booked
30 40 40 50 1
⍝ What has come directly above its line runs first.
⍝ (not compiled)
      {}⎕FX'r←k x' 'x←x-1' 'r←÷x' ⋄ k 1
DOMAIN ERROR: Divide by zero
k[2] r←÷x
»       ∧
      'r←k x' 'x←x-1' 'x←1⌈x' 'r←÷x'put'k' ⋄ 'EP'key'k' ⋄ →⎕LC
1
      {}⎕FX'k x' ':If x=0' '''none''' ':ElseIf x>most' '''many''' ':EndIf' ⋄ k 9
VALUE ERROR: Undefined name: most
k[3] :ElseIf x>most
»               ∧
      'k x' ':If x=0' '''none''' '''at all''' ':ElseIf x>most' '''many''' ':EndIf'put'k' ⋄ 'EP'key'k' ⋄ most←5 ⋄ →⎕LC
many
      'g←{' 'a←⍵' 'a÷d' '}'put'g' ⋄ 'EP'key'g' ⋄ g 6
DOMAIN ERROR: Divide by zero
g[2] a÷d
»      ∧
      'g←{' 'a←⍵' 'd←3' 'a÷d' '}'put'g' ⋄ 'EP'key'g' ⋄ →⎕LC
2
      {}⎕FX old ⋄ f 8
DOMAIN ERROR: Divide by zero
f[2] r←x÷d
»        ∧
      {}⎕FX'r←f x' '⍝' '⍝' 'r←x' ⋄ ⎕LC
2
      {}2⎕FIX'r←f x' 'r←x' ⋄ →⎕LC
8
      {}⎕FX'm;c' 'c←0' ':If 1' 'c←÷0' ':EndIf' '⎕←c' ⋄ m
DOMAIN ERROR: Divide by zero
m[3] c←÷0
»       ∧
      'm;c' 'c←0' 'c←5' '⎕←c'put'm' ⋄ 'EP'key'm' ⋄ →⎕LC
5
      {}⎕FX'l' ':For i :In 1 2' ':For j :In 3 4' 'i÷d' ':End' ':End' ⋄ l
DOMAIN ERROR: Divide by zero
l[3] i÷d
»      ∧
      'l' ':For j :In 3 4' 'i j' ':End'put'l' ⋄ 'EP'key'l' ⋄ →⎕LC
1 3
1 4
      'g←{' 'a←⍵' 'a÷d' '}'put'g' ⋄ 'EP'key'g' ⋄ g 6
DOMAIN ERROR: Divide by zero
g[2] a÷d
»      ∧
      'g←{' '⍝' 'a←⍵' 'a÷2' '}'put'g' ⋄ 'EP'key'g' ⋄ →⎕LC
3
      ⎕FIX':Namespace N' '∇r←h' 'r←1' 'r←÷#.d' '∇' ':EndNamespace' ⋄ N.h
DOMAIN ERROR: Divide by zero
h[2] r←÷#.d
»       ∧
      ':Namespace N' '∇r←h' '⍝' '⍝' 'r←1' 'r←÷#.d' '∇' ':EndNamespace'#.put'#.N' ⋄ 'EP'#.key'#.N' ⋄ ⎕LC
4
      →
⍝ What is fixed goes behind the names that a stopped call has made local, and so do its stops.
⍝ (not compiled)
      {}⎕FX'n mend c;t' 't←3(2024⌶)n' 't[1+⊃¨c]←1↓¨c' '(3 t)(2024⌶)n' '(4 ''FX'')(2024⌶)n'
      (⊂':Namespace Shop' 'Rate←1' '∇ r←Bill x;total;own;late;Half;In' 'total←5 ⋄ own←{100} ⋄ In←0' 'r←total÷0' 'late←7' 'r←total late(own x)(Half x)' '∇' ':Namespace In' 'v←1' ':EndNamespace' 'Half←{⍵÷2}' 'own←{⍵}' 'late←{⍵}' 'total←{+/⍵}' ':EndNamespace')⎕NPUT'shop.apln' ⋄ 2 ⎕FIX'file://shop.apln'
      Shop.In.v←9 ⋄ Shop.Bill 6
DOMAIN ERROR: Divide by zero
Bill[2] r←total÷0
»               ∧
      '#.Shop'#.mend(2,'∇ r←Bill(x')(14,'total←{×/⍵}')
line(2,0) : error AC0040: could not fix function "∇ r←Bill(x"
»                                                  ∧
Complete: 1 error.
Can't Fix Shop[2]: could not fix function
      '#.Shop'#.mend(1,'Rate←{1}')(2,'∇ r←Bill x;total;own;late;In')(4,'r←total')(14,'total←{-/⍵}')
      'DL'#.key'#.Shop' ⋄ 'UC'#.key'#.Shop' ⋄ 'BP'#.key'#.Shop' ⋄ 'EP'#.key'#.Shop'
      →⎕LC
5 7 100 3
      Shop.((Rate 0)(own 1)(late 2)In.v),⎕STOP'Shop.total'
1 1 2 9 0
      2 ⎕FIX'file://shop.apln' ⋄ Shop.total 3 4
¯1
⍝ They don't become variables of a class that is mended, either.
⍝ (not compiled)
      ⎕FIX':Class Till' '∇ r←f y' ':Access Public Shared' 'r←÷y' '∇' '∇ r←names' ':Access Public Shared' 'r←⎕NL 2' '∇' ':EndClass' ⋄ Till.f 0
DOMAIN ERROR: Divide by zero
f[2] r←÷y
»       ∧
      '#.Till'#.mend⊂3,'r←y'
      →⎕LC
0
      ≢Till.names
0
⍝ A call that waited while its namespace was fixed anew goes on in what is mended, wherever the session is by then.
⍝ (not compiled)
      {}2 ⎕FIX':Namespace N' '∇ f' 'g' '∘' '∇' '∇ g' '∘' '∇' ':EndNamespace' ⋄ N.f
SYNTAX ERROR
g[1] ∘
     ∧
      {}2 #.⎕FIX':Namespace N' '∇ f' 'g' '∘' '∇' '∇ g' '∇' ':EndNamespace' ⋄ →⎕LC
SYNTAX ERROR
f[2] ∘
     ∧
      )CS
#
      '#.N'mend⊂3,'''mended''' ⋄ →⎕LC
mended
⍝ A namespace that is itself local to a call has its stops there.
⍝ (not compiled)
      {}⎕FX'top;lib' '{}⎕FIX'':Namespace lib'' ''∇ r←f'' ''r←1'' ''∇'' '':EndNamespace''' '∘' ⋄ top
SYNTAX ERROR
top[2] ∘
»       ∧
      {}3(2024⌶)'#.lib' ⋄ 'DC'key'#.lib' ⋄ 'DC'key'#.lib' ⋄ 'BP'key'#.lib' ⋄ 'EP'key'#.lib' ⋄ ⎕STOP'lib.f'
1
      →
⍝ Variables stay, however often a direct function is mended that has stopped there, or in a copy.
⍝ (not compiled)
      {}⎕FX'mend t' '(3 t)(2024⌶)''#.S''' '(4 ''EP'')(2024⌶)''#.S''' ⋄ {}2 ⎕FIX':Namespace S' 'v←0' 'f←{' '÷0' '}' ':EndNamespace' ⋄ S.v←7 ⋄ S.f 1
DOMAIN ERROR: Divide by zero
f[1] ÷0
     ∧
      #.mend¨(':Namespace S' 'v←0' 'f←{' '÷0 ⍝ 1' '}' ':EndNamespace')(':Namespace S' 'v←0' 'f←{' '÷0 ⍝ 2' '}' ':EndNamespace') ⋄ #.S.v
7
      →
      T←⎕NS S ⋄ T.f 1
DOMAIN ERROR: Divide by zero
f[1] ÷0 ⍝ 2
     ∧
      #.mend':Namespace S' 'v←0' 'f←{' '÷0' '}' ':EndNamespace' ⋄ #.S.v
7
      →
⍝ Who has set or taken away stops in a direct function that has stopped goes on in its new text, too.
⍝ (not compiled)
      {}2 #.⎕FIX':Namespace S' 'f←{' '÷0' '}' ':EndNamespace' ⋄ S.f 8
DOMAIN ERROR: Divide by zero
f[1] ÷0
     ∧
      ⍬ ⎕STOP'#.S.f' ⋄ {}2 #.⎕FIX':Namespace S' 'f←{' '⍵' '}' ':EndNamespace' ⋄ →⎕LC
8
⍝ A function shows again once no header has its name.
⍝ (not compiled)
      {}2 #.⎕FIX':Namespace S' '∇ r←c x' 'r←b' '∇' ':EndNamespace' ⋄ #.S.c 3
VALUE ERROR: Undefined name: b
c[1] r←b
»       ∧
      #.S.c 1
VALUE ERROR: Undefined name: b
c[1] r←b
»       ∧
      #.mend':Namespace S' '∇ r←c x;a;b' 'a←{5}' 'b←{6}' 'r←b 0' '∇' ':EndNamespace' ⋄ →⎕LC
6
      #.mend':Namespace S' '∇ r←c x' 'r←a x' '∇' '∇ r←a x' 'r←9' '∇' ':EndNamespace' ⋄ #.S.a 0
9
      →⎕LC
9
⍝ Numbers are no text.
      2024⌶(80⍴0 1)'x'
DOMAIN ERROR
»      2024⌶(80⍴0 1)'x'
»          ∧
⍝ Comments behind its last brace belong to a direct function.
      )CLEAR
clear ws
      _←⎕FX'f←{' '⍵} ⍝ why' '⍝ and how' ⋄ (⎕NR'f')≡⎕NR ⎕FX ⎕NR'f' ⋄ ≢⎕NR'f'
1
3
