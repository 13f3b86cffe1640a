⍝ A trigger for all names hears every kind of assignment to a global one.
      n←⎕NS'' ⋄ log←⍬
      n.⎕FX 'seen a' ':Implements Trigger *' '#.log,←⊂a.Name,{0=a.⎕NC ⍵:⍬ ⋄ a⍎⍵}''Indexers'''
      n.x←⍳3 ⋄ log
 x 
      log←⍬ ⋄ n.x[2]←0 ⋄ (¯2↑n.x)←7 ⋄ n.x[1]+←1 ⋄ n.x,←4 ⋄ log
 x 2  x 2 3  x 1  x 
      log←⍬ ⋄ n.⎕IO←0 ⋄ _←n.(x[2 0]←0) ⋄ n.⎕IO←1 ⋄ log
 x 2 0 
⍝ Local names are not heard, and loops lose nothing when they have run often.
      n.⎕FX 'loop;i' 'sum←0' ':For i :In ⍳300' 'sum+←i' ':End' ':For j :In 1 2' ':End'
      log←⍬ ⋄ n.loop ⋄ {⍺,≢⍵}⌸⊃¨log
s 301
j   2
      log←⍬ ⋄ n.{local←⍵ ⋄ local}5 ⋄ ≢log
5
0
⍝ The latest of several runs first, and all before the statement goes on.
      log←⍬ ⋄ n.(p q)←1 2 ⋄ log
 q  p 
      log←⍬ ⋄ n.(#.log,r←9)
 r  9
      n.⎕NL-2 3
 j  loop  p  q  r  seen  sum  x 
⍝ A copy of the space has its own; erasing the function ends it.
      m←⎕NS n ⋄ n.⎕EX'seen'
      log←⍬ ⋄ n.a←1 ⋄ m.b←2 ⋄ n.c←3 ⋄ log
 b 
⍝ One for a single variable outlives it.
      _←n.⎕FX 'own' ':Implements Trigger a' '#.log,←a' ⋄ _←n.⎕FX 'all' ':Implements Trigger *' '' ⋄ n.⎕EX 'all'
      log←⍬ ⋄ n.a←1 ⋄ n.a←2 ⋄ n.a←3 ⋄ log
1 2 3
⍝ The argument is a space of its own; a trigger may do without.
      m.⎕FX 'seen a' ':Implements Trigger *' 'a ⋄ a.⎕NL-2'
      m.b←3
#.TriggerArguments
 Name 
      m.⎕FX 'r←seen' ':Implements Trigger * ⍝ all' 'r←⎕←''heard'''
      1+m.b←4
heard
5
⍝ Each thread may suppress them.
      2007⌶1 ⋄ m.b←5 ⋄ ⎕TSYNC{m.b←⍵ ⋄ ⍵}&6 ⋄ 2007⌶0
0
heard
6
1
      2007⌶2
DOMAIN ERROR
»      2007⌶2
»          ∧
      2008⌶0 0 3 0 1 0
3 0 1
      {⎕IO←0 ⋄ 2008⌶⍵}⊂(1 2)(3 4)
 0 1  2 3 
      2008⌶'a'
DOMAIN ERROR
»      2008⌶'a'
»          ∧
⍝ An error suspends the trigger; the assignment is done. Those that still wait run later.
      m.⎕FX 'seen a' ':Implements Trigger *' '⎕←a.Name' '÷a.Name≡,''p'''
      10+m.b←7
b
DOMAIN ERROR: Divide by zero
seen[3] ÷a.Name≡,'p'
»        ∧
      )SI
#.[Namespace].seen[3]*
[trigger]
      b
7
      →4
17
      {0::'caught' ⋄ (m.p m.q)←⍵ ⋄ 'not reached'}1 2
q
p
1
caught
      ⎕FX '(f op)a' ':Implements Trigger *'
An operator cannot act as a trigger function
1
      ⎕FX 'two(a b)' ':Implements Trigger *'
A trigger function can only take a single argument
1
      ⎕NC'op' 'two'
0 0
⍝ What a trigger assigns to the variable that it runs for doesn't call it again, but a line does that is typed meanwhile.
      n←⎕NS'' ⋄ n.⎕FX 'clamp a' ':Implements Trigger *' '⎕←a.Name' '⍎a.Name,''←0⌈'',a.Name' ':If 4<⍎a.Name' '÷0' ':EndIf'
      n.age←¯5 ⋄ n.age
age
0
      n.age←5
age
DOMAIN ERROR: Divide by zero
clamp[5] ÷0
»         ∧
      age←¯2 ⋄ age
age
0
      →
      2 ⎕FIX ':Class Person' ':Field Public age←0' '∇clamp a' ':Implements Trigger age' 'age←0⌈a.NewValue' '∇' ':EndClass'
      p←⎕NEW Person ⋄ p.age←¯3 ⋄ p.age ⋄ p.age←4 ⋄ p.age
0
4
⍝ They are saved with the workspace, and where a namespace is stored.
      k←0(220⌶)1(220⌶)m ⋄ k.p←1
p
1
      _←0 ⎕SAVE'kept'
      ⎕LOAD'kept'
      m.p←1
p
1
⍝ Nobody would give it a left argument.
      ⎕FX'x both y' ':Implements Trigger *'
A trigger function can only take a single argument
1
⍝ A function that ends is still at its last line.
      z←⎕FX 't a' ':Implements Trigger last' '÷0' ⋄ z←⎕FX 'f' 'last←1'
      f
DOMAIN ERROR: Divide by zero
t[2] ÷0
     ∧
      ⎕LC
2 1
      →
⍝ What a trigger names is a variable like any other. The function is told both values, and a part that changes counts as well.
      )CLEAR
clear ws
      _←⎕FX'tr x' ':Implements Trigger price,late' '⎕←(x.Name)({0=x.⎕NC ⍵:⍬ ⋄ x⍎⍵}''OldValue'')x.NewValue' ⋄ price←1 ⋄ price←2 3
 price    1
 price  1  2 3 
      price[2]←4 ⋄ price+←1 ⋄ (1↑price)←0 ⋄ price,←6
 price  2 3  2 4 
 price  2 4  3 5 
 price  3 5  0 5 
 price  0 5  0 5 6 
      _←⎕FX'loc;price' 'price←3' ⋄ loc ⋄ ⎕NL ¯2 ⋄ ⎕NC'price' 'late'
 _  price 
2.1 0
⍝ It hears as long as its text says so, also from a saved workspace and in copies.
      _←0 ⎕SAVE'shop'
      )CLEAR
clear ws
      ⎕CY'shop' ⋄ late←1 ⋄ 'sub'⎕NS'tr' 'price' ⋄ sub.price←5
 late    1
 price  0 5 6  5
      )CLEAR
clear ws
      'price'⎕CY'shop'
      price←7
      ⎕CY'shop'
      price←8 ⋄ _←⎕FX'tr x' '''still''' ⋄ price←9
 price  0 5 6  8
      _←⎕FX'tr x' ':Implements Trigger late' '⎕←x.Name' ⋄ price←1 ⋄ late←2
late
      _←⎕EX'tr' ⋄ tr←{⎕←'another'} ⋄ late←3 ⋄ _←⎕EX'tr' ⋄ _←⎕FX'tr x' '⎕←''another''' ⋄ late←4 ⋄ _←0 ⎕SAVE'shop'
      ⎕LOAD'shop'
      late←5 ⋄ price←6
⍝ All services see the value.
      _←⎕FX'w x' ':Implements Trigger y,data,gone' 'log,←⊂x.Name' ⋄ log←⍬ ⋄ y←'hello' 'world' ⋄ data←⍳3
      2 ⎕FIX,⊂'data←{⍵+1}'
line(0,0) : error AC0040: could not fix function "data←{⍵+1}"
»                                                  ∧
Complete: 1 error.
DOMAIN ERROR: could not fix function
»      2 ⎕FIX,⊂'data←{⍵+1}'
»        ∧
      data ⋄ ↑3(2024⌶)'y' ⋄ (3('new' 'text'))(2024⌶)'y' ⋄ (4'EP')(2024⌶)'y' ⋄ y ⋄ log
1 2 3
hello
world
 new  text 
 y  data  y 
      y←7 ⋄ _←⎕FX'r←old;y' 'r←2↓⎕STATE''y''' ⋄ was←old ⋄ y←100 ⋄ was
 2  7 
      ⎕FIX':Class C' ':Field Public Shared s←7' '∇r←old;s' ':Access Public Shared' 'r←2↓⎕STATE''s''' '∇' ':EndClass'
      was←C.old ⋄ C.s←8 ⋄ was
 2  7 
      'y'⎕NS'' ⋄ y ⋄ y←10000⍴0.5 ⋄ ⎕SIZE'y' ⋄ gone←⎕NS'' ⋄ gone.in←1 ⋄ gone.in ⋄ _←⎕EX'gone' ⋄ gone←2 ⋄ ¯2↑log
#.y
80032
1
 gone  gone 
⍝ They run in the thread whose statement caused them, however long they take, and their errors belong there. So do destructors.
      )CLEAR
clear ws
      _←⎕FX'busy n' ':Repeat' 'r←n ⋄ {}⎕DL 0' ':Until done' ⋄ _←⎕FX'hear a' ':Implements Trigger r' '' ⋄ done←0
      _←⎕FX'tell a' ':Implements Trigger p,q' 'said,←⎕TID ⋄ {}⎕DL 0.01' '⎕SIGNAL 500/⍨0>⍎a.Name'
      _←⎕FIX':Class Mortal' '∇end' ':Implements Destructor' '#.said,←⎕TID ⋄ {}⎕DL 0.01' '∇' ':EndClass'
      t←busy&0 ⋄ said←⍬ ⋄ (p q)←1 2 ⋄ x←⎕NEW¨Mortal Mortal ⋄ ⎕EX'x' ⋄ said
0 0 0 0
      {500::'caught' ⋄ (#.p #.q)←⍵ ⋄ 'not reached'}¯1 2
caught
⍝ The next one waits for the one at work, though another thread has had its turn meanwhile.
      _←⎕FX'add a;t' ':Implements Trigger u,v' 't←total ⋄ {}⎕DL 0.01' 'total←t+1' ⋄ total←0 ⋄ (u v)←1 2 ⋄ total
2
⍝ Unless that one assigns a watched variable itself: then what waits runs there.
      _←⎕FX'nest a' ':Implements Trigger i,j' 'said,←a.Name ⋄ r←1 ⋄ said,←''.''' ⋄ said←'' ⋄ (i j)←1 2 ⋄ said
ji..
⍝ A thread ends when they have.
      said←⍬ ⋄ x←⎕NEW¨Mortal Mortal ⋄ ⎕TSYNC ⎕EX&'x' ⋄ ⎕TSYNC{(#.p #.q)←⍵}&1 2 ⋄ said
2 2 3 3
⍝ What a thread leaves that is killed runs all the same.
      done←1 ⋄ ⎕TSYNC t ⋄ said←⍬ ⋄ _←⎕FX'hang a' ':Implements Trigger r' '{}⎕TGET 1'
      t←{(#.p #.r)←⍵}&1 2 ⋄ {}⎕DL 0.01 ⋄ ⎕TKILL t ⋄ said
0
⍝ They give nothing, and the thread that they hold up gives its result all the same to who begins to wait for it meanwhile.
      late←{t←⍺⍺&⍵ ⋄ _←⎕DL 0.001 ⋄ _←⎕TPUT&1 ⋄ 10+⎕TSYNC t}
      _←⎕FIX':Class Slow' '∇new' ':Access Public' ':Implements Constructor' '{}⎕TGET 1' '∇' '∇end' ':Implements Destructor' '{}⎕TGET 1' '∇' ':EndClass'
      {#.r←⍵ ⋄ 2×⍵}late 7 ⋄ {x←⎕NEW Slow ⋄ _←⎕TPUT 1 ⋄ 2×⍵}late 7 ⋄ ⎕TPUT 1 ⋄ {x←⎕NEW Slow ⋄ 2×⍵}late 7
24
24
24
