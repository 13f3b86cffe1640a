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
