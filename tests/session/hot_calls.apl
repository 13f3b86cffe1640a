⍝ Hot code calls into other spaces without frames; an error finds them all the same, and the call goes on after a repair.
      z←⎕FIX ':Class C' ':Field Public d←1' '∇r←Over x;k' ':Access Public' 'k←x' 'r←k÷d' '∇' ':Property P' ':Access Public' '∇r←get' 'r←÷d' '∇' ':EndProperty' ':EndClass'
      z←⎕FX 'r←sum x;i' 'r←0' ':For i :In ⍳200' 'x.d←i≠150' ':Select 2|i' ':Case 0' 'r+←x.Over i' ':EndSelect' ':EndFor'
      z←⎕FX 'r←gets x;i' 'r←0' ':For i :In ⍳200' 'x.d←i≠150' 'r←r+x.P' ':EndFor'
⍝ Between its calls f.g and f\ need the results of functions that have shy ones. They show none in the end.
      z←⎕FX '{r}←a plus b' 'r←a+b' ⋄ z←{1 2 3 plus.plus 4 5⍵}¨⍳100 ⋄ {1 2 3 plus.plus 4 5⍵}¨⍳100
      z←⎕FX 'scans;i' ':For i :In ⍳100' 'plus\1 2 3' ':End' ⋄ scans
⍝ (not compiled)
      sum ⎕NEW C
DOMAIN ERROR: Divide by zero
Over[3] r←k÷d
»           ∧
      ⎕SI ⋄ ⎕THIS ⋄ k
 Over  sum 
#.[C]
150
      d←1 ⋄ →⎕LC
10100
      gets ⎕NEW C
DOMAIN ERROR: Divide by zero
get_P[1] r←÷d
»           ∧
      d←1 ⋄ →⎕LC
200
⍝ The function that fails is marked, not the dotted name to its left; a niladic function strands like a variable.
      e←⎕NS'' ⋄ e.f←{⍵}
      e.f 1÷0
DOMAIN ERROR: Divide by zero
»      e.f 1÷0
»           ∧
      z←⎕FX 'r←nil' 'r←7' ⋄ v←4 5
      nil v[1]
7
⍝ Error guards of hot functions catch with the names that they found, also below calls that look like tail calls.
      a←'outer' ⋄ ∪{⍵=3:∇ 2 ⋄ 11::⍵ a ⋄ a←⍵ ⋄ ⍵=0:÷0 ⋄ ∇ ⍵-1}¨200⍴3
 0  outer  
⍝ A train that fails in its last part begins again with its arguments.
      +/{0::⎕EN ⋄ (+/÷≢-3⍨)⍵↑1 2}¨200⍴2 3 ⋄ +/{0::⎕EN ⋄ (+/÷-/)⍵,1}¨200⍴1 2
800
1400
⍝ An array where a composition calls a function is an error, in hot code as ever.
      g←{⍵+1} ⋄ n←4 ⋄ ∪{2::⎕EN ⋄ (n⍤g)⍵}¨⍳50 ⋄ ∪{2::⎕EN ⋄ 3(n⍥g)⍵}¨⍳50 ⋄ ∪{2::⎕EN ⋄ 3 4(n.g)⍵ 5}¨⍳50
2
2
2
⍝ (not compiled)
⍝ So are direct operators called. Their operands see their own names, and never the operator's.
      z←⎕FX 'outer←{' 'a←⍵' 'inner←{' 'b←a+⍵' 'b÷⍵' '}' 'r←inner twice ⍵' 'r+{a×⍵}twice 1' '}'
      z←⎕FX 'twice←{' 'a←100' 'b←⍺⍺ ⍵' '⍺⍺ b-b×⍵=77' '}' ⋄ +/outer¨⍳76
150765
      +/outer¨⍳80
DOMAIN ERROR: Divide by zero
outer[4] b÷⍵
»          ∧
      ⎕SI ⋄ a b ⍵
 outer  twice  outer 
77 77 0
      )RESET
      z←1 ⋄ free←{⍵+z} ⋄ hiding←{z←1000 ⋄ ⍺⍺ ⍵} ⋄ ∪{z←7 ⋄ free hiding 0}¨⍳100 ⋄ {z←9 ⋄ _←⍎'1' ⋄ ∪{free hiding 0}¨⍳100}0
1
1
⍝ What only reckons does so with the variable that it sees, whoever has given the same name to one of his own.
      k←99 ⋄ s←{⍵+k} ⋄ hiding←{k←3 ⋄ q←{k} ⋄ ⍺⍺¨⍵} ⋄ ∪{k←5 ⋄ s hiding 0 0}¨⍳100
 99 99 
      ∪{k←1 ⋄ h←{k+⍵} ⋄ {k←7 ⋄ q←{k} ⋄ h¨0 0}0}¨⍳100
 1 1 
      ∪{h←{⍵+k} ⋄ ({k←5 ⋄ q←{k} ⋄ h¨⍵ 2}hiding)1 2}¨⍳100 ⋄ k
  100 101  101 101  
99
⍝ Whoever is called finds its caller's names, also when it hasn't looked for them so far.
      z←⎕FX 'r←look x' 'r←x-x' ⋄ k←1000
      z←⎕FX 'r←total n;i;k' 'r←0' ':For i :In ⍳n' 'k←2×i' 'r+←look i' ':EndFor'
      ∪total¨200⍴3 ⋄ z←⎕FX 'r←look x' 'r←k' ⋄ ∪total¨200⍴3
0
12
      z←⎕FX 'r←look x' 'r←e.look x' ⋄ z←e.⎕FX 'r←look x;k' 'k←x' 'r←#.k' ⋄ ∪total¨200⍴3
12
⍝ A jump into another loop goes on with the loop that has begun.
⍝ (not compiled)
      z←⎕FX 'r←mixed n;i;j' 'r←j←0' ':For i :In ⍳n' '→(i=n-2)/in' ':EndFor' ':For j :In 7 8' 'in:r+←i+1000×j' ':EndFor'
      mixed 100 ⋄ mixed 100
297
297
⍝ What a loop does with single numbers goes on with others, and fails where it stands.
⍝ (not compiled)
      z←⎕FX 'r←grow n;i;v' 'r←1 ⋄ v←3⍴1' ':For i :In ⍳n' 'r←r×2 ⋄ v[2]←r ⋄ v[3]+←v[2]>i' ':EndFor' 'r←r v'
      grow 40 ⋄ grow 1030
1.099511628E12  1 1.099511628E12 41 
DOMAIN ERROR
grow[3] r←r×2 ⋄ v[2]←r ⋄ v[3]+←v[2]>i
»           ∧
      r i (v[3])
8.988465674E307 1024 1024
      )RESET
⍝ Whole numbers beyond 32 bits, and selections of all kinds.
      z←⎕FX 'r←up(i n);j' 'j←0' ':While i<n' 'i+←1 ⋄ j+←2' ':EndWhile' 'r←i j' ⋄ up 2147483600 2147483700 ⋄ up 0.5 100 ⋄ up 5 5
2147483700 200
100.5 200
5 0
      z←⎕FX 'r←kinds x;i' 'r←⍬' ':For i :In x' ':Select i' ':Case 1 ⋄ r,←1' ':CaseList 2 3 ⋄ r,←2' ':CaseList ''ab'' ⋄ r,←3' ':Case 1.5 ⋄ r,←4' ':Else ⋄ r,←0' ':EndSelect' ':EndFor'
      ¯12↑kinds 60⍴1 2 3 4 'a' 'b' 'c' 1.5 'de' ⍬(,1)'⍳'
1 2 2 0 3 3 0 4 0 0 0 0
⍝ A function between items: answers of all kinds, names, errors, few items and other arrays.
      +/{{⍺>⍵:⍺ ⋄ ⍵}/⍵ 7 3}¨200⍴9 1 ⋄ ∪{{⍺ ⍵}/⍵}¨200⍴'abc'(1 'a' 0.5)((1 2)'')
1600
  a bc     1  a 0.5      1 2     
      {a←⍵ ⋄ {⍵+a×⍺}/⍳4}¨¯2↑200⍴1 2 ⋄ max←{⍺⌈⍵} ⋄ {(max/⍵)(max/,⊃⍵)(max⌿2 2⍴⍵)}¨¯1↑200⍴⊂1 5 3 4
10 16
 5 1  3 5  
      ∪{0::⎕EN(≢⎕SI) ⋄ {⍵=0:÷0 ⋄ ⍺-⍵}/⍵ 2 2}¨200⍴1 ⋄ ∪{a←0 ⋄ z←{a+←1 ⋄ ⍺=5:⍎'⍵' ⋄ ⍵}/⍳9 ⋄ a z}¨200⍴1
 11 1 
 8 9 
      z←⎕FX 'r←sum x;i' 'r←0' ':For i :In x' 'r+←add/i 1 2' ':EndFor' ⋄ z←⎕FX 'r←a add b' 'r←a+b' ⋄ sum ⍳200 ⋄ add←× ⋄ sum ⍳200
20700
40200
⍝ f⍣g calls both functions without frames. An error in either finds the operator's, and it goes on after a repair.
⍝ (not compiled)
      z←⎕FX 'r←step x' 'r←x+÷x≠150' ⋄ z←⎕FX 'r←a stop b' 'r←a≥200÷a≠180' ⋄ z←⎕FX 'r←runs x' 'r←step⍣stop⊢x'
      ∪{runs 199}¨⍳20
200
      runs 1
DOMAIN ERROR: Divide by zero
step[1] r←x+÷x≠150
»            ∧
      ⎕SI ⋄ x←151 ⋄ →⎕LC
 step  runs 
DOMAIN ERROR: Divide by zero
stop[1] r←a≥200÷a≠180
»               ∧
      ⎕SI ⋄ a b ⋄ a←181 ⋄ →⎕LC
 stop  runs 
180 179
200
      z←⎕FX 'r←runs x' 'r←1 +⍣{⍺≥200÷⍺≠180}⊢x' ⋄ runs 1
DOMAIN ERROR: Divide by zero
runs[1] r←1+⍣{⍺≥200÷⍺≠180}⊢x
»                   ∧
      )RESET
      z←⎕FX 'r←asks x' 'r←{⍵+1}⍣{⍺>50:0 1 ⋄ 0}⊢x' ⋄ asks 1
LENGTH ERROR
asks[1] r←{⍵+1}⍣{⍺>50:0 1 ⋄ 0}⊢x
»                ∧
      )RESET
      z←⎕FX 'r←asks x' 'r←{⍵+1 2}⍣=⊢x' ⋄ asks 1
LENGTH ERROR
asks[1] r←{⍵+1 2}⍣=⊢x
»                  ∧
      )RESET
      {2 3{⍺+⍵}⍣{1000<+/⍺}⊢⍵ ⍵}¨⍳3
 401 601  402 602  401 600 
      {⌊⍵÷2}⍣≡¨20 300 ⋄ +/{{⍵,≢⍵}⍣{20=≢⍺}⍵}¨⍳100
0 0
 5050 100 200 300 400 500 600 700 800 900 1000 1100 1200 1300 1400 1500 1600
»       1700 1800 1900 
⍝ x←x,y and (i⊃x)←y change the variable's own array, and no other that was the same.
      z←⎕FX 'r←grow n;i;k;o' 'r←o←⍬' ':For i :In ⍳n' 'r←r,i ⋄ :If i=50 ⋄ o←r ⋄ :End' ':EndFor' 'r←(≢r)(≢o)(+/r)' ⋄ grow 100
100 50 5050
      z←⎕FX 'r←grow n;i;o' 'e←⎕NS'''' ⋄ e.x←o←''ab'' ''c''' ':For i :In ⍳n' 'e.x←e.x,⊂i⍴''x'' ⋄ :If i=50 ⋄ o←e.x ⋄ :End' ':EndFor' 'r←(≢e.x)(≢o)' ⋄ grow 100
102 52
      z←⎕FX 'r←grow n;i;o' 'r←o←1 3⍴0' ':For i :In ⍳n' 'r←r⍪i,0.5×2 3 ⋄ :If i=50 ⋄ o←r ⋄ :End' ':EndFor' 'r←(⍴r)(⍴o)(+⌿r)' ⋄ grow 100
 101 3  51 3  5050 100 150 
      grow←{r←⍵ ⋄ _←{r←r,⍵ ⋄ ≢r}¨⍳100 ⋄ r} ⋄ grow 1 2
1 2
      z←⎕FX 'r←puts x;i;o' 'r←o←x' ':For i :In 1+100|⍳300' '(i⊃r)←i⍴2' ':If i=3 ⋄ o←r ⋄ :EndIf' '(4⊃r)←''a'' ⋄ (2⊃r)←,5' ':EndFor' 'r←(5↑r)(5↑o)(5↑x)' ⋄ puts ⍳100
  2  5  2 2 2 a 2 2 2 2 2    2  5  2 2 2 a 2 2 2 2 2   1 2 3 4 5 
      (5⊃puts 3 3⍴0)
RANK ERROR
puts[3] (i⊃r)←i⍴2
»          ∧
      )RESET
⍝ Braces within a train, and a function that is called, both look for a local name.
      b←9 ⋄ f←{b} ⋄ {}⎕FX 'r←g y;b' 'b←1' 'a←f 1' 'r←({b}-)y' ⋄ {}g¨99⍴1 ⋄ a
1
⍝ An argument without items is no space.
      _←⎕FX'r←f y' 'r←⍎''⎕NC''''y''''''' ⋄ f 5 ⋄ f ⎕NULL ⋄ f ⎕NS''
2
2
9
⍝ A function becomes hot in the middle of the line that calls it for the first time. Whoever looks finds its operator there all the same.
⍝ (not compiled)
      z←⎕FX 'r←inv x' 'r←÷x-150' ⋄ r←inv¨⍳200
DOMAIN ERROR: Divide by zero
inv[1] r←÷x-150
»         ∧
      )SI
#.inv[1]*
¨
      x ⋄ x←151 ⋄ →⎕LC
150
      (≢r)(r[149 150 151 200])
200  ¯1 1 1 0.02 
      {⍵=150:'ab' ⋄ ⍵}¨147+⍳4 ⋄ +/∊{⍵=150:'ab'≢⍵ ⋄ ⍵÷2}¨⍳200 ⋄ ≢∊⍳200{⍺=150:⍎'⍺ ⍵' ⋄ ⍺}¨5
148 149  ab  151
9976
200
      {⍵=150:{}0 ⋄ ⍵}¨⍳200
      t←⍬ ⋄ {t,←⍵}¨⍳100 ⋄ +/{+/⍵}⍤1⊢200 3⍴⍳600
180300
⍝ (not compiled)
      z←⎕FX 'r←up x' 'r←x+÷x≠150' ⋄ r←up⍣200⊢1
DOMAIN ERROR: Divide by zero
up[1] r←x+÷x≠150
»          ∧
      ⎕SI ⋄ x←151 ⋄ →⎕LC
 up 
      r ⋄ 2{⍺+⍵}⍣300⊢1 ⋄ {⍵=150:⍎'⍵+1' ⋄ ⍵+1}⍣300⊢1
202
601
301
      z←⎕FX 'r←a plus b' 'r←a+b÷a≠50' ⋄ r←plus/⍳200
DOMAIN ERROR: Divide by zero
plus[1] r←a+b÷a≠50
»             ∧
      ⎕SI ⋄ a←51 ⋄ →⎕LC
 plus 
      r ⋄ {⍺+⍵}/⍳1000 ⋄ {⍺,≢⍵}/⍳100 ⋄ {⍵<0:⍵ ⋄ ⍺-⍵}/⍳301 ⋄ ⍴{⍺ ⍵}/⍳99 ⋄ {⍺=9:⍎'⍺+⍵' ⋄ ⍺+⍵}/⍳100
20101
500500
 1 2 
¯1

5050
      z←⎕FX 'r←a ratio b' 'r←a÷a≠10×b' ⋄ r←(40+⍳19)∘.ratio⍳9
DOMAIN ERROR: Divide by zero
ratio[1] r←a÷a≠10×b
»            ∧
      )SI
#.ratio[1]*
.
      a←51 ⋄ →⎕LC
      +/r ⋄ r←plus/3 60⍴⍳180
369 378 387 396 405 414 423 432 441 451 459 468 477 486 495 504 513 522 531
DOMAIN ERROR: Divide by zero
plus[1] r←a+b÷a≠50
»             ∧
      )SI
#.plus[1]*
/
      a←51 ⋄ →⎕LC
      r ⋄ {⍺+≢⍵}\3 4⍴⍳12
1831 5430 9030
1  2  2  2
5  6  6  6
9 10 10 10
      z←⎕FX 'r←pairs m' 'r←2 plus/m' 'r←r(¯2 plus⌿m+1)' ⋄ z←pairs¨99⍴⊂2 2⍴⍳4 ⋄ pairs 2 2⍴46 47 48 49
DOMAIN ERROR: Divide by zero
plus[1] r←a+b÷a≠50
»             ∧
      )SI
#.plus[1]*
¨
⌿
#.pairs[2]
      a←51 ⋄ →⎕LC
 93  96 99 
 97        
⍝ What is called finds the caller's names, and changes them, also where these were kept out of sight before
      a←9 ⋄ f←{⍵=0:a ⋄ a←⍵ ⋄ 0+f ⍵-1} ⋄ z←⎕FX'r←set y' 'r←a←a+y' ⋄ g←{a←⍵ ⋄ b←set 1 ⋄ a,b} ⋄ (∪f¨30⍴3),(∪g¨30⍴3),a
9  4 4  9
      both←{b←one ⍵ ⋄ c←one b ⋄ b+c} ⋄ one←{⍵+1} ⋄ +/both¨⍳30 ⋄ one←{⍵+b} ⋄ b←5 ⋄ ∪both¨30⍴3
1020
24
⍝ If such a callee stops, they appear in the order in which they became local
      z←⎕FX'r←stop y' '∘∘' ⋄ f←{p←⍵ ⋄ q←2 ⋄ w←3 ⋄ x←seek 0 ⋄ ⍵=0:1+stop 0 ⋄ x} ⋄ seek←{q} ⋄ f¨(30⍴1),0
SYNTAX ERROR
stop[1] ∘∘
»         ∧
      )SINL
#.stop[1]*      y       r
#.f[0]  x       w       q       p
¨
      )RESET
⍝ f⍣g becomes hot on its way, whatever its functions do there.
      n←0 ⋄ {n+←1 ⋄ ⍵=70:⍎'⍵+1' ⋄ ⍵+1}⍣{⍺≥99+⍵=80:1 ⋄ ⍎'0'}⊢0 ⋄ n
99
99
      {⍵+1}⍣{⍺>60:'a' ⋄ 0}⊢0
DOMAIN ERROR: Right operand: not Boolean
»      {⍵+1}⍣{⍺>60:'a' ⋄ 0}⊢0
»            ∧
      {⍵÷60-⍵}⍣{0}⊢60
DOMAIN ERROR: Divide by zero
»      {⍵÷60-⍵}⍣{0}⊢60
»        ∧
      ({(⍵+3÷⍵)÷2}⍣≡1)(2{⍵+⍺}⍣{99<⍺}1)(≢{⍵,1}⍣{200≤≢⍺}⍬)
1.732050808 101 200
⍝ Long arguments may change where they lie in a function's last step, and go once nobody can miss them: not a stopped function, nor who is called, nor ⍎.
⍝ (not compiled)
      z←⎕FX 'join←{' '⍵⍪⍺' '}' ⋄ z←{((1+⍵=300)⊃5(2 3⍴0))join 200⍴⍵}¨⍳300
LENGTH ERROR
join[1] ⍵⍪⍺
»         ∧
      (≢⍵)(⍴⍺)
200  2 3 
      )RESET
      z←{((1+⍵=300)⊃5(2 3⍴0)){0::≢⍵ ⋄ ⍵⍪⍺}200⍴⍵}¨⍳300 ⋄ ≢¨z[299 300] ⋄ ⊃⌽z
201 1
200
      a←1 ⋄ z←⎕FX 'r←its_caller' 'r←a' ⋄ f←{a←⍵ ⋄ b←a ⋄ its_caller} ⋄ ∪f¨4000⍴7
7
      ∪{(⍵⍴1){0::≢⍺÷⍵>0 ⋄ ⍵≤0:÷0 ⋄ (⍺,1)∇ ⍵-1}3}¨200⍴200
202
      ∪{{0::≢⍵ ⋄ s←⍵ ⋄ s[1]←5 ⋄ s÷0}⍵⍴1}¨200⍴200
200
      ex←⍎ ⋄ f←{s←⍵ ⋄ s[1]←5 ⋄ +/ex'⍵'} ⋄ ∪{f ⍵⍴1}¨200⍴200
200
      n←3 ⋄ f←{s←⍵ ⋄ s[1]←5 ⋄ ≢n'⍵'} ⋄ ∪{f ⍵⍴1}¨200⍴200 ⋄ z←⎕EX'n' ⋄ n←⍎ ⋄ ∪{f ⍵⍴1}¨200⍴200
2
200
⍝ What is joined to ⍵ waits for the left argument, which may fail, or look at ⍵ as it was.
⍝ (not compiled)
      _←⎕FX'f←{' '⍺>90:≢⍵' '(⍺+÷80≠⍺)∇⍵,⍺' '}' ⋄ 1 f 200⍴0
DOMAIN ERROR: Divide by zero
f[2] (⍺+÷80≠⍺)∇ ⍵,⍺
»        ∧
      (≢⍵)⍺(⊃⌽⍵)
279 80 79
      )RESET
      1{⍺>90:(≢⍵)(+/⍵) ⋄ (⍺+≢¯1↑⍵)∇⍵,⍺×2}200⍴0
290 8190
      1{⍺>90:≢⍵ ⋄ (⍺+zz)∇⍵,3 3⍴⍺}200⍴0
LENGTH ERROR
»      1{⍺>90:≢⍵ ⋄ (⍺+zz)∇ ⍵,3 3⍴⍺}200⍴0
»                           ∧
      )RESET
⍝ Where (i⊃x)←v has x read before i is reckoned, hot code does so, too.
      grow←{x,←0 ⋄ ⍵} ⋄ f←{((grow 1)⊃x)←⍵ ⋄ ≢x} ⋄ x←1 2 3 ⋄ +/f¨⍳60
2010
      x←1 2 3 ⋄ f←{x⊢←⍳5 ⋄ ((x⊢←2)⊃x)←⍵ ⋄ ≢x} ⋄ +/{0::⎕EN ⋄ f ⍵}¨⍳60
180
⍝ What cannot be joined to an item is at fault at the arrow.
      x←5(2 2⍴⍳4) ⋄ f←{x[2],←⊂⍵ ⋄ 0}
      f¨(300⍴1),⊂3 3⍴⍳9
LENGTH ERROR
f[0] x←5(2 2⍴⍳4) ⋄ f←{x[2],←⊂⍵ ⋄ 0}
»                           ∧
⍝ A stopped call shows the operators that wait for it.
⍝ (not compiled)
      z←⎕FX 'r←part x' 'r←x÷x≠300'
      (part⍤part)¨⍳300
DOMAIN ERROR: Divide by zero
part[1] r←x÷x≠300
»           ∧
      )SI
#.part[1]*
⍤
¨
      )RESET
      (part⍥part)¨⍳300
DOMAIN ERROR: Divide by zero
part[1] r←x÷x≠300
»           ∧
      )SI
#.part[1]*
⍥
¨
      )RESET
      (part part)¨⍳300
DOMAIN ERROR: Divide by zero
part[1] r←x÷x≠300
»           ∧
      )SI
#.part[1]*
¨
      )RESET
⍝ Once the cause is mended, the line goes on behind the operator that has called.
      z←⎕FX 'r←part x' 'r←x÷d+x≠300' ⋄ z←⎕FX 'r←a share x' 'r←a÷d+x≠300'
      d←0 ⋄ +/{+/∊part¨¨(1 2)(⍵ 3)}¨⍳300
DOMAIN ERROR: Divide by zero
part[1] r←x÷d+x≠300
»           ∧
      )SI
#.part[1]*
¨
¨
#.{}[0]
¨
      d←1 ⋄ →⎕LC
46948.5
      d←0 ⋄ +/{+/part⍤0⊢1 ⍵ 3}¨⍳300
DOMAIN ERROR: Divide by zero
part[1] r←x÷d+x≠300
»           ∧
      )SI
#.part[1]*
¨
⍤
#.{}[0]
¨
      d←1 ⋄ →⎕LC
46348.5
      d←0 ⋄ +/{+/1 2 share⍤0⊢⍵ 3}¨⍳300
DOMAIN ERROR: Divide by zero
share[1] r←a÷d+x≠300
»            ∧
      )SI
#.share[1]*
¨
⍤
#.{}[0]
¨
      d←1 ⋄ →⎕LC
899
      d←0 ⋄ +/{+/,1 2∘.share 1 ⍵ 3}¨⍳300
DOMAIN ERROR: Divide by zero
share[1] r←a÷d+x≠300
»            ∧
      )SI
#.share[1]*
.
#.{}[0]
¨
      d←1 ⋄ →⎕LC
2697.5
      d←0 ⋄ +/{+/part@2⊢1 ⍵ 3}¨⍳300
DOMAIN ERROR: Divide by zero
part[1] r←x÷d+x≠300
»           ∧
      )SI
#.part[1]*
#.{}[0]
¨
      d←1 ⋄ →⎕LC
46350
      d←0 ⋄ +/{+/5 share@{0=part ⍵=3}⊢1 ⍵ 3}¨⍳300
DOMAIN ERROR: Divide by zero
share[1] r←a÷d+x≠300
»            ∧
      )SI
#.share[1]*
#.{}[0]
¨
      d←1 ⋄ →⎕LC
3895.5
      d←0 ⋄ +/{+/-@{1=part ⍵}¨1 ⍵ 3}¨⍳300
DOMAIN ERROR: Divide by zero
part[1] r←x÷d+x≠300
»           ∧
      )SI
#.part[1]*
#.{}[0]
¨
#.{}[0]
¨
      d←1 ⋄ →⎕LC
45748
⍝ System functions that need no frame fail in their place, and the line goes on with its names.
      ∪{0::⎕EN ⋄ ⊃1 ⎕DT⊂2024 2 ⍵}¨(100⍴29),30
45350 11
⍝ What only reckons in f¨ sees the latest local name, wherever that is kept.
      seen←{yy} ⋄ z←⎕FX 'r←outer yy' 'r←{yy←0 ⋄ seen¨1 2}0'
      ∪∊outer¨⍳100
0
⍝ (not compiled)
      z←⎕FX 'r←widths n;i;how' 'r←0' ':For i :In ⍳n' 'how←⊃(i=150)⌽''I5'' ''nonsense''' 'r+←≢∊how ⎕FMT i' ':EndFor'
      widths 200
FORMAT ERROR
widths[4] r+←≢∊how ⎕FMT i
»                   ∧
      i how r
150  nonsense  745
      how←'I9' ⋄ →⎕LC
1004
