⍝ Each different key, in the order of first occurrence, with what it marks.
      'abcab'{⍺ ⍵}⌸⍳5
a 1 4 
b 2 5 
c 3   
      {⍺ ⍵}⌸'abca'
a 1 4 
b 2   
c 3   
      'abcab'{≢⍵}⌸⍳5
2 2 1
      {≢⍵}⌸'abcab'
2 2 1
      {≢⍵}⌸0 1 1 0 1
2 3
      5 3 5{⍺,≢⍵}⌸'abc'
5 2
3 1
      'aba'{⍺(≢⍵)}⌸⍳3
a 2
b 1
      1 2 1 2{+⌿⍵}⌸10 20 30 40
40 60
      'abba'{⌈⌿⍵}⌸4 2⍴⍳8
7 8
5 6
      'aab'{⍺,+/⍵}⌸1 2 3
a 3
b 3
      'aab'{×/⍵}⌸2 3 4
6 4
      'aab'⊢∘(+⌿)⌸1 2 3
3 3
      0 1 0{+⌿⍵}⌸1 2 3
4 2
      1 1 2{∨⌿⍵}⌸1 0 1
1 1
      1 1 1{+/⍵}⌸1 2 3
6
      {⊂⍵}⌸'abca'
 1 4  2  3 
      'abca'{⊂⍵}⌸4 2⍴⍳8
 1 2  3 4  5 6 
 7 8           
      1 1 2 2 2{≢∪⍵}⌸3 3 4 5 5
1 2
      'xyx'⊣⌸1 2 3
xy
      ⊣⌸3 3 1
3 1
      'abc'∘.=∪'aab'
1 0
0 1
0 0
⍝ Rows, texts and numbers that differ by less than the tolerance may be keys.
      (3 2⍴1 2 3 4 1 2){⍺,+/⍵}⌸10 20 30
1 2 40
3 4 20
      'bee' 'ant' 'bee'{⍺ ⍵}⌸1 2 3
  bee   1 3 
  ant   2   
      1(1+1E¯15)2{⊂⍵}⌸1 2 3
 1 2  3 
      {⊂⍵}⌸1 0 1 1
 1 3 4  2 
      ⍴{≢⍵}⌸3 0⍴0
1
      ⎕IO←0
      {⊂⍵}⌸'abca'
 0 3  1  2 
      ⎕IO←1
      ⎕ML←3
      'aba'{⊂⍵}⌸1 2 3
 1 3  2 
      'aba'{+/⍵}⌸1 2 3
4 2
      ⎕ML←1
⍝ Errors.
      {≢⍵}⌸5
RANK ERROR
»      {≢⍵}⌸5
»          ∧
      1{≢⍵}⌸1 2
RANK ERROR
»      1{≢⍵}⌸1 2
»           ∧
      1 2 3{≢⍵}⌸1 2
LENGTH ERROR
»      1 2 3{≢⍵}⌸1 2
»               ∧
      'aba'{1÷⍵}⌸1 0 1
DOMAIN ERROR: Divide by zero
»      'aba'{1÷⍵}⌸1 0 1
»             ∧
      →
      ⍴{≢⍵}⌸⍬
0
      ⍴''{≢⍵}⌸⍬
0
⍝ What is known without calling the function is the same.
      k←200⍴7 3 3 ¯1 7 12 5 3
      same←{f←⍺⍺ ⋄ g←⍵⍵ ⋄ ((f⌸⍵)≡g⌸⍵),(k f⌸⍵)≡k g⌸⍵}
      ({≢⍵}same{0+≢⍵})k
1 1
      ({⍺,≢⍵}same{⍺,0+≢⍵})k
1 1
      ({⍺(≢⍵)}same{⍺,0+≢⍵})k
1 1
      ({⊂⍵}same{⊂⍵+0})k
1 1
      ({+/⍵}same{0++/⍵})k÷4
1 1
      ({⍺,+⌿⍵}same{⍺,0++⌿⍵})k
1 1
      ({⌈/⍵}same{0+⌈/⍵})k
1 1
      (k{⌊⌿⍵}⌸200 2⍴k)≡k{0+⌊⌿⍵}⌸200 2⍴k
1
      (k{⍺,+⌿⍵}⌸200 2⍴k)≡k{0+⍺,+⌿⍵}⌸200 2⍴k
1
      k{+/⍵}⌸200⍴1E308
DOMAIN ERROR
»      k{+/⍵}⌸200⍴1E308
»            ∧
⍝ A key beside the sums of a matrix is a pair; only a catenation spreads them.
      (⍴1 2 1{⍺(+⌿⍵)}⌸3 2⍴⍳6),⍴1 2 1{⍺,+⌿⍵}⌸3 2⍴⍳6
2 2 2 3
⍝ Hot code calls the operand in place: errors, results and the stack are those of any other call.
      means←{⍺,(+/⍵)÷≢⍵} ⋄ last←⊃⌽⍤⊢ ⋄ z←⎕FX'r←k span v' 'r←k,(⌈/v)-⌊/v'
      ∪{w←⍵ ⋄ k←'aba' ⋄ (k{⍵,w}⌸1 2 3)(k means⌸1 2 3)(k last⌸1 2 3)(k span⌸1 2 3)({⍺⍵}⌸k)}¨100⍴0
  1 3 0  a 2  3 2  a 2  a 1 3   
  2 0 0  b 2       b 0  b 2     
      z←⎕FX'r←groups n;i' 'r←0' ':For i :In ⍳n' 'r+←+/''abcab''{+/⍵÷n-i}⌸⍳5' ':EndFor'
      groups 100
DOMAIN ERROR: Divide by zero
groups[3] r+←+/'abcab'{+/⍵÷n-i}⌸⍳5
»                          ∧
      i ⋄ ⎕SI
100
 groups 
      →
      ∪{'aba'{⍺='b':⍎'⍵×2' ⋄ ⍵[1]}⌸⍵}¨100⍴⊂1 2 3
 1 
 4 
      {0::⎕EN ⋄ ≢'aba'{⍺='b':⋄⍵}⌸⍵}¨3⍴⊂1 2 3
6 6 6
      ∪{≢'aba'{⍺}⌸⍵}¨100⍴⊂1 2 3 ⋄ ∪{⍴{⍺,≢⍵}⌸⍵}¨100⍴⊂⍬
2
 0 2 
⍝ So does one whose answers are arrays.
      ∪{w←⍵ ⋄ {⌽⍵,w}¨'ab' 'cde' 'f'}¨100⍴'x' ⋄ ∪{{⍵,⌽⍵}⍣3⊢⍵}¨100⍴⊂1 2
  xba  xedc  xf  
 1 2 2 1 1 2 2 1 1 2 2 1 1 2 2 1 
      ∪{{⍵≡'b':5 ⋄ ⍵}¨'a' 'bc' 'b' 'de'}¨100⍴0
 a bc  5  de  
