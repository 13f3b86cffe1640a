⍝ run with: ZALVOR_COMPILE=0 -Dw
⍝ Compiling, asking, listing, removing
      f←{⍺←2 ⋄ ⍺×+/⍵} ⋄ z←⍴2(400⌶)'f' ⋄ z,(1(400⌶)'f'),(f 1 2 3),5 f 1 2
0 4 1 12 15
      4(400⌶)'f'
Dump of bytecode for f:
  0000: 00000012 // version 18
  0001: 00000000 // localised system variables: none
  0002: 00000301 // 3 slots
  0003: 00000002 // 0 uslots
  0004: 00000E05 rel slot[0]
  0005: 00000F26 cpy slot[0], Larg
  0006: 00002E46 mov slot[1], Rarg
  0007: 00000015 defined
  0008: 00002005 rel Larg
  0009: 00000D0F jumptrue 000D
  000A: 00000E05 rel slot[0]
  000B: 00003165 cpy Rslt, lst[1]
  000C: 00000E66 mov slot[0], Rslt
  000D: 00002E45 mov Rarg, slot[1]
  000E: 00013BC5 cpy PFUNCTION, rawlst[9]
  000F: 00000024 eval
  0010: 00004811 tokoff 0048
  0011: 00004E66 mov slot[2], Rslt
  0012: 00000F25 cpy Larg, slot[0]
  0013: 00004E45 mov Rarg, slot[2]
  0014: 00000424 eval 0x04 // ×
  0015: 00004611 tokoff 0046
  0016: 00000003 ret
      z←3(400⌶)'f' ⋄ z,(1(400⌶)'f'),(≢4(400⌶)'f'),f 4
0 0 0 8
      g←{⍵=0:⍺ ⋄ (⍺+⍵)∇ ⍵-1} ⋄ ⍴¨2(400⌶)'f' 'g' 'none' ⋄ 1(400⌶)↑'f' 'g' 'none'
 0 4  0 4  0 4 
1 1 0
      (∨/'tailrecurse 0004'⍷4(400⌶)'g'),0 g 20000
1 200010000
      z←3(400⌶)'' ⋄ 1(400⌶)⍪'fg'
0 0
      {0::⎕EN ⋄ ⍎⍵}¨'400⌶8' '400⌶1 2' '5(400⌶)''f''' '1 2(400⌶)''f''' '1(400⌶)5' '1(400⌶)1 1 1⍴''f'''
11 5 11 5 11 4
⍝ What is refused, and why
      why←{z←⎕FX,⊂'t←',⍵ ⋄ r←2(400⌶)'t' ⋄ 0=≢r:⎕←'compiled' ⋄ ⎕←r[;1 4]}
      why¨'{⍎⍵,⎕}' '{⍵.b}' '{0::1 ⋄ ⍵}' '{(+,-)⍵}' '{⎕NL ⍵}' '{⎕LC}' '{⎕TRAP←⍵}' '{nowhere ⍵}'
16  Evaluated input 
16  Execute         
16  Dotted namespace reference 
16  Dfn error guard 
16  Function train 
16  Unsupported system function: ⎕NL 
16  Unsupported system constant: ⎕LC 
16  Unsupported system variable: ⎕TRAP 
16  Undefined name: nowhere 
      v←1 2 ⋄ why¨'{x←v ⋄ v←2 ⋄ x}' '{v,←⍵}' '{x←1 ⋄ {x}⍵}' '{+{⍺⍺ ⍵}⍵}' '{⍵+⍺←1}' '{⍺←⊢ ⋄ ⍵}' '{→⍵}' '{1:2:3}' '{(1}'
16  Name used both locally and non-locally 
16  Non-local assignment 
16  Non-local name 
16  Unknown operands to defined operator 
2  Invalid alpha assignment 
16  Alpha assign function 
2  Invalid use of branch 
2  Invalid guard 
2  Mismatched brackets or parentheses 
      why¨'{x←1 ⋄ x←+}' '{⍵←1}' '{+}' '{+[1;2]⍵}' '{()}' '{1;2}' '{∘+⍵}' '{0=⎕NC''⍺'':1 ⋄ ⍺}'
16  Attempt to change nameclass on assignment 
2  Invalid assignment 
2  Dfn cannot return a function or operator 
2  Invalid axis specification 
2  Empty parentheses 
2  Semicolon used outside of brackets 
2  Operator requires a left operand 
compiled
      z←⎕FX'r←f x' 'r←g x''r←r++ ''a'' ' ⋄ 2(400⌶)'f'
2 1 0  Invalid token 
      z←⎕FX't;⎕TRAP' ':Trap 0' 'v←1' ':End' '→' 'lab:lab←1' ⋄ 2(400⌶)'t'
16 0 0  Unsupported system variable: ⎕TRAP        
16 1 0  Unsupported keyword: :Trap                
16 2 0  Non-local assignment                      
16 4 0  Naked branch                              
 2 5 0  Attempt to change nameclass on assignment 
      given←{0=⎕NC'⍺':'none' ⋄ ⍺+⍵} ⋄ z←2(400⌶)'given' ⋄ (given 1)(2 given 1)
 none  3
⍝ Names outside keep the class that they had
      k←10 ⋄ h←{k+g ⍵} ⋄ g←{2×⍵} ⋄ z←2(400⌶)'h' ⋄ k←20 ⋄ h 1
22
      z←⎕EX'k' ⋄ k←{⍵} ⋄ h 1
SYNTAX ERROR: Nameclass of non-local name has changed since compilation: k
h[0] k←10 ⋄ h←{k+g ⍵} ⋄ g←{2×⍵} ⋄ z←2(400⌶)'h' ⋄ k←20 ⋄ h 1
»                ∧
⍝ or are what the user's functions say
      n←⎕NS'' ⋄ n.quadNC←{2.1} ⋄ n.getValue←{⊂⍳3} ⋄ h←{⍵+fixed} ⋄ z←n(400⌶)'h' ⋄ h 10
11 12 13
⍝ Local names are the function's alone, and it is never suspended
      x←'outer' ⋄ z←⎕FX'r←peek' 'r←x' ⋄ z←⎕FX'r←t y;x' 'x←1÷y' 'r←x peek' ⋄ z←2(400⌶)'t' ⋄ t 2
0.5  outer 
      t 0
DOMAIN ERROR: Divide by zero
t[1] x←1÷y
»        ∧
      )SI
⍝ Control structures, branches, system variables, shown values
      z←⎕FX'{r}←t(a b);i;j;⎕IO' '⎕IO←0 ⋄ r←⍬' ':For i j :InEach(⍳a)(⌽⍳a)' ':Select i' ':Case 0 ⋄ :Continue' ':CaseList 1 2 ⋄ r,←j' ':Else ⋄ :Leave' ':End' ':End' 'r[0]+←b' '(¯1↑r)←7' '→b↓one,two' 'one:''one''' 'two:r' ⋄ ⍴2(400⌶)'t'
0 4
      t 5 0 ⋄ t 5 1 ⋄ ⎕IO,t 4 2
one
3 7
4 7
one
4 7
1 4 7
⍝ What selects from a variable may read it
      z←⎕FX'r←t r;i' ':For i :In ⍳2' '((r>i)/r)-←r[i]' ':End' '((≢r)⊃r)←0' ⋄ z←2(400⌶)'t' ⋄ (1(400⌶)'t'),t 1 2 3 4
1 1 1 2 0
⍝ Items are stored as elsewhere, and an error shows the same place
      z←⎕FX'r←t(r i v)' 'r[i]←v' ⋄ z←2(400⌶)'t' ⋄ (t(1 2 3)(3 1)(7 8))(t(1 2 3)2(⊂'ab'))(t'abc' 2 9)
 8 2 7  1  ab  3  a 9 c 
      t(1 2 3)(1 2)(1 2 3)
LENGTH ERROR
t[1] r[i]←v
»      ∧
      z←⎕FX'r←t m;i' 'i←≢r←m' 'r[i;]+←i ⋄ r[;i-1]←''x'' ⋄ ((⊂1 i)⊃r)←i⍴5' ⋄ z←2(400⌶)'t' ⋄ t 2 2⍴⍳4
x 5 5 
x   6 
      z←⎕FX'r←t r;i' ':For i :In (1 2)(2 3)' 'r[i]←i' ':EndFor' ⋄ z←2(400⌶)'t' ⋄ t 'abc' 'def' 5
1 2 3
⍝ A loop whose item nobody reads
      z←⎕FX'r←t a;i' 'r←0' ':For i :In a' 'r+←1' ':EndFor' ⋄ z←2(400⌶)'t' ⋄ (t⍬),(t'ab' 1),t 5
0 2 1
⍝ A missing result is missed, though nobody reads the name; what waits while a loop calls is let go of in each turn
      z←⎕FX'r←none y' 'z←y' ⋄ z←⎕FX'r←t y;x' 'x←none y' 'r←1' ⋄ z←2(400⌶)'t' ⋄ {0::⎕EN ⋄ t ⍵}5
6
      z←⎕FX'r←t y;b;x' 'b←2' ':If 4=≢y' ':If b' ':End' ':End' ':For b :In y' '1' 'none b←b' ':EndFor' 'r←≢y' ⋄ z←2(400⌶)'t' ⋄ t'ab⍳'
1
1
1
3
⍝ Operators, and functions within functions
      twice←{⍺⍺ ⍺⍺ ⍵} ⋄ z←⎕FX'r←(f over g)y' 'r←f g y' ⋄ t←{sq←{⍵×⍵} ⋄ (sq twice¨⍵),-over sq⊃⍵} ⋄ z←2(400⌶)'twice' 'over' 't' ⋄ 1(400⌶)'twice' 'over' 't'
1 1 1
      (t 2 3),(5 twice 1)
16 81 ¯4 5 5 1
⍝ A name whose function only a guard has used up gets another one
      f←{g←{0} ⋄ 0=⍵:g ⍵ ⋄ g←{⍵} ⋄ g 5} ⋄ z←2(400⌶)'f' ⋄ f¨0 2
0 5
⍝ Constants are worked out, idioms recognised
      t←{⎕IO←0 ⋄ (≢⍴⍵),(⊃⌽⍵),(+⍨⊃⊂⍵),,2 2⍴⍳4} ⋄ z←2(400⌶)'t' ⋄ (t 5 6),+/¨'idiom' '⍳' '⊂'⍷¨⊂4(400⌶)'t'
1 6 10 12 0 1 2 3 2 0 0
⍝ Unasked
      (400⌶5),400⌶1 ⋄ z←⎕FX'r←t y' 'r←y+1' ⋄ u←{⍵+v} ⋄ w←{⍵+1} ⋄ 1(400⌶)⍪'tuw'
1 0
1 0 1
      (400⌶2) ⋄ o←{⍺⍺+⍵} ⋄ (1(400⌶)'o'),(1 o 2),(1(400⌶)'o'),-o 2
5
1 3 1 ¯2
      400⌶0
2
⍝ Code that has become quick by itself is not compiled
      w←{⍵+1} ⋄ (+/w¨⍳100),1(400⌶)'w'
5150 0
⍝ Bytecode is saved with the workspace
      t←{{⍵,1 2,3}¨⍵} ⋄ z←2(400⌶)'t' ⋄ z←0 ⎕SAVE'kept' ⋄ z←⎕EX't' ⋄ 't'⎕CY'kept' ⋄ (1(400⌶)'t'),t 7 8
1  7 1 2 3  8 1 2 3 
⍝ A copy is changed, and what it was taken from is used again
      z←⎕FX'r←t y;a;n' 'n←≢y' 'a←y' 'a[1]←0 ⋄ a[2]+←1 ⋄ (3⊃a)←9' 'r←n y a' ⋄ d←{k←⍳3 ⋄ a←⍵ ⋄ a[2]←8 ⋄ k+←1 ⋄ a k ⍵} ⋄ z←2(400⌶)⍪'td' ⋄ (1(400⌶)⍪'td'),(t 4 5 6),d 4 5 6
1 1 3  4 5 6  0 6 9  4 8 6  2 3 4  4 5 6 
⍝ A path into a plain vector is no list of places
      z←⎕FX'r←t y' 'r←y+0 ⋄ (1 2⊃r)←5' ⋄ z←2(400⌶)'t' ⋄ t 1 2 3
RANK ERROR
t[1] r←y+0 ⋄ (1 2⊃r)←5
»                 ∧
⍝ A function without arguments may have a shy result, or none
      z←⎕FX'none' 'total←0' ⋄ z←⎕FX'{r}←shy' 'r←7' ⋄ z←⎕FX'r←t y' 'none ⋄ shy ⋄ (shy) ⋄ r←y' ⋄ z←2(400⌶)'t' ⋄ t 5
7
5
⍝ A global variable is read where it stands, also before a call that changes it
      total←1 ⋄ z←⎕FX'r←add y' 'r←total←total+y' ⋄ z←⎕FX'r←t y;a' 'a←total ⋄ r←(add y),total,(add y),a' ⋄ z←2(400⌶)'t' ⋄ (1(400⌶)'t'),t 5
1 11 6 6 1
⍝ No branch leads into a :For that hasn't begun. One that is chosen from several stays within it, or leaves it.
      lines←':For i :In ⍳3' 'r+←10' '→(r>15)↓in,end' 'r←0' 'in:r+←1' ':EndFor' 'end:' ⋄ z←⎕FX'r←t y;i' 'r←0',lines ⋄ 2(400⌶)'t'
      t 0
21
      z←⎕FX'r←t y;i' 'r←0' '→y/in',lines ⋄ 2(400⌶)'t'
16 2 0  Branch into :For 
      z←⎕FX'r←t y;i' 'r←0' '→end×⍳(y=1)∨~y<5',lines ⋄ z←2(400⌶)'t' ⋄ (1(400⌶)'t'),t¨0 1 5
1 21 0 0
⍝ Whoever comes to the first clause of a :Select in another way leaves it
      z←⎕FX'r←t y;n' 'r←n←0' ':Select y' 'r←9' 'one::Case 1' 'r+←1' '→(n←n=0)/one' ':Else' 'r+←5' '→one' ':EndSelect' ⋄ z←2(400⌶)'t' ⋄ (1(400⌶)'t'),t¨1 2
1 1 5
⍝ A list that has grown goes with the call
      s←2 ⋄ z←⎕FX'r←add y' 'r←s←s+y' ⋄ t←{y←⍵ ⋄ r←⍵+1 ⋄ r,←(add 3) ⋄ (s=3):y ⋄ r} ⋄ z←2(400⌶)'t' ⋄ z←{t 1 2 3}¨⍳30
      {0::0 ⋄ ⍎'t 1 2 3'}¨⍳5
 2 3 4 95  2 3 4 98  2 3 4 101  2 3 4 104  2 3 4 107 
⍝ and so does an argument whose variable gets another value
      t←{y←⍵ ⋄ n←⍳3 ⋄ y←⍵ ⋄ y[3]←5 ⋄ n} ⋄ z←2(400⌶)'t' ⋄ ≢{t 3 4 5}¨⍳30
30
      t←{a←⍳3 ⋄ b←⍵ ⋄ r←⍳3 ⋄ (b a)←a ⍵ ⋄ r←1↓r ⋄ 0=1:5 ⋄ b} ⋄ z←2(400⌶)'t' ⋄ t 4 5 6
1 2 3
⍝ Errors read as in what isn't compiled: a missing ⍺, too few items for the names of a loop, no single condition.
      b←{⍵ ⍺}
      d←{a←⍺ ⋄ a}
      k←{a←⍺ ⋄ 5}
      g←{(⍵∧1):2 ⋄ 3}
      z←⎕FX 'r←e y;p;q' ':For p q :In y' 'r←p' ':End' ⋄ z←⎕FX 'r←h y' ':If y∧1' 'r←1' ':End'
      tell←{0::(⊂⎕DMX.Message),1↓⎕DM ⋄ ⍎⍵}
      cold←tell¨all←'b 1' 'd 1' 'k 1' 'e(1 2 3)4' 'g 1 0' 'h 1 0' ⋄ z←{2(400⌶)⍵}¨'bdeghk' ⋄ ({1(400⌶)⍵}¨'bdeghk'),cold≡tell¨all ⋄ ↑cold
1 1 1 1 1 1 1
 The function requires a left argument  b[0] b←{⍵ ⍺}                    ∧ 
 The function requires a left argument  d[0] d←{a←⍺ ⋄ a}                ∧ 
 The function requires a left argument  k[0] k←{a←⍺ ⋄ 5}                ∧ 
»                                        e[1] :For p q :In y        ∧      
 Boolean singleton value required       g[0] g←{(⍵∧1):2 ⋄ 3}          ∧   
 Boolean singleton value required       h[1] :If y∧1               ∧      
      l←{a←⊂⍺ ⋄ ⍵} ⋄ z←2(400⌶)'l' ⋄ z←⎕FX'r←{x}k y;c' 'r←y' ⋄ z←2(400⌶)'k' ⋄ k 1 ⋄ ⊃tell'l 1'
1
The function requires a left argument
      ({⍵ ⍵}⍤0)¨⍳3
 1 1  2 2  3 3 
⍝ An array that is bound to a function leaves no room for a left argument; ¨ looks at the lengths first.
      f←{⍺←⊢ ⋄ ⍺(2∘+¨)⍵} ⋄ g←{1 2(2∘+¨)⍵} ⋄ h←{2∘+¨⍵} ⋄ z←2(400⌶)'f' 'g' 'h' ⋄ {0::⎕EN ⋄ g ⍵}¨(1 2)(1 2 3) ⋄ f 1 2 ⋄ h 1 2
2 5
3 4
3 4
