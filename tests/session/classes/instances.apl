⍝ needs libzalvor-dotnet.so
⍝ Namespaces from scripts.
      (⎕FIX':Namespace' 'v←3' ':EndNamespace').v
3
      s←':Namespace N ⍝ tools' '  ⎕IO←0' '  v←⍳3' '  sq←{' '     ⍵×⍵ ⍝ }' '  }' '  ∇r←f x' '   r←sq x' '  ∇' '  :Namespace In' '   w←##.f 3' '  :EndNamespace' ':EndNamespace'
      ⎕FIX s
      N.v (N.f 4) N.In.w ⎕IO
 0 1 2  16 9 1
      s≡⎕SRC N
1
      ↑⎕SRC N.In
  :Namespace In
   w←##.f 3    
  :EndNamespace
      ⎕SRC ⎕NS''
NONCE ERROR
»      ⎕SRC ⎕NS''
»      ∧
⍝ Fields, methods and constructors.
      a←':Class A' ':Field Public v←1' ':Field secret←42' ':Field Public Shared count←0' ':Field Public ReadOnly k←7' ':Field Public later'
      a,←'∇Make0' ':Access Public' ':Implements Constructor' 'count+←1' '∇'
      a,←'∇Make x' ':Access Public' ':Implements Constructor' 'v←x ⋄ count+←1' '∇'
      a,←'∇Make2(x y)' ':Access Public' ':Implements Constructor' 'v←x×y' '∇'
      a,←'∇r←Get' ':Access Public' 'r←v,hidden ⎕THIS.secret' '∇' 'hidden←{⍵+1}'
      a,←'∇r←Add x' ':Access Public' 'r←v←v+x' '∇' '∇r←Self' ':Access Public' 'r←⎕THIS' '∇'
      a,←'∇r←Create v' ':Access Public Shared' 'r←⎕NEW A' '∇' '∇r←Each x' ':Access Public' 'r←hidden¨x' '∇' ':EndClass'
      ⎕FIX a
      x←⎕NEW A ⋄ y←⎕NEW A 5 ⋄ z←⎕NEW A(3 4)
      x
#.[A]
      (x y z).v
1 5 12
      A.count x.count
2 2
      y.Add 10
15
      y.Get
15 43
      (x y).Add 1 2
2 17
      x.Add¨1 2 3
3 5 8
      x.Each 1 2
2 3
      (A.Create 9).v
1
      x.v←⍳4 ⋄ x.v[2]←0 ⋄ x.v,←9 ⋄ (1↑x.v)←8 ⋄ x.v
8 0 3 4 9
      x.later
VALUE ERROR
»      x.later
»        ∧
      x.later←y ⋄ x.later.v
17
      x.count←100 ⋄ A.count
100
      x.new←1 ⋄ x.new
1
      :With y ⋄ Add v ⋄ :EndWith
34
      x.⎕NL-⍳9
 Add  Create  Each  Get  Self  count  k  later  new  v 
      A.⎕NL-⍳9
 Create  count 
      ⎕NC'x' 'A' 'x.v' 'x.k' 'x.Add' 'x.secret' 'x.Make' 'A.Add'
9.2 9.4 2.2 2.2 3.1 0 0 0
⍝ What is private stays so.
      try←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵}
      ↑try¨'x.secret' 'x.hidden 1' 'x.Self.secret' 'x⍎''secret''' 'x.{secret}0' 'x.(secret)' '(x x).secret' 'A.secret' '⎕NS''x.secret'''
VALUE ERROR: Undefined name: secret
VALUE ERROR: Undefined name: hidden
VALUE ERROR: Undefined name: secret
VALUE ERROR: Undefined name: secret
VALUE ERROR: Undefined name: secret
VALUE ERROR: Undefined name: secret
VALUE ERROR: Undefined name: secret
VALUE ERROR: Undefined name: secret
VALUE ERROR: Undefined name: secret
      ↑try¨'x.k←1' 'A.v' 'A.v←1' 'A.Add 1' 'x.Make 1' 'x.Add←{⍵}' '⎕NEW N' '⎕NEW A 1 2' '⎕NEW 1'
SYNTAX ERROR: The field is read-only                                       
VALUE ERROR: Access error: Cannot access instance field from within a class
VALUE ERROR: Access error: Cannot access instance field from within a class
VALUE ERROR:                                                               
SYNTAX ERROR:                                                              
SYNTAX ERROR:                                                              
DOMAIN ERROR: Only a class has instances                                   
LENGTH ERROR:                                                              
DOMAIN ERROR: Only a class has instances                                   
      x.secret←0 ⋄ 1↓x.Get[4 6]
43
⍝ Inheritance: each class has its own names and system variables.
      b←':Class B:A' '⎕IO←0' ':Field secret←0' '∇Make x' ':Access Public' '⎕←''before'' v' ':Implements Constructor :Base 2×x' '⎕←''after'' v' '∇'
      b,←'∇r←Add x' ':Access Public' 'r←(⍳2),secret,⎕BASE.Add x' '∇' '∇r←Peek' ':Access Public' 'r←Get,hidden 1' '∇' ':EndClass'
      ⎕FIX b
      w←⎕NEW B 4
 before  1
 after  8
      w.Add 1
0 1 0 9
      try'w.Peek'
VALUE ERROR: Undefined name: hidden
      try'⎕NEW B'
LENGTH ERROR: No matching constructor
      ⎕FIX':Class D:A' ':EndClass'
      (⎕NEW D).v
1
      try'⎕NEW D 1'
LENGTH ERROR: No matching constructor
      ⎕CLASS w
  #.B    #.A  
      (A ⎕CLASS w).Add 1
10
      w≡B ⎕CLASS A ⎕CLASS w
1
      ≢¨⎕INSTANCES¨A B
4 1
      )classes
A       B       D       
⍝ Bases may come later, but not in a ring.
      ⎕FIX':Class P:Q' ':EndClass'
      try'⎕NEW P'
DOMAIN ERROR: Base class for Class "P" has not been resolved
      ⎕FIX':Class Q:A' ':EndClass'
      (⎕NEW P).k
7
      ⎕FIX':Class R:S' ':EndClass' ⋄ ⎕FIX':Class S:R' ':EndClass'
      try'⎕NEW R'
DOMAIN ERROR: recursive class definitions not permitted
⍝ Definitions of one script know each other.
      ⎕FIX':Class O' ':Class Pub:Priv' ':Access Public' ':EndClass' ':Class Priv' ':Field Public n←5' ':EndClass' ':EndClass'
      (⎕NEW O.Pub).n
5
      try'O.Priv'
VALUE ERROR: Undefined name: Priv
⍝ An error suspends where it happens, and the statement that called finishes after the repair.
      ⎕FIX':Class E' ':Field Public v' '∇Make x' ':Access Public' ':Implements Constructor' 'v←÷x' '∇' ':EndClass'
      1+(⎕NEW E 0).v
DOMAIN ERROR: Divide by zero
Make[3] v←÷x
»          ∧
      )si
[#.[E]] #.E.Make[3]*
      x←4
      →⎕LC
1.25
      try'⎕NEW E 0'
DOMAIN ERROR: Divide by zero
      ≢⎕INSTANCES E
0
⍝ The statements of a script belong to it, whoever fixes it.
      ({⎕FIX':Namespace' 'v←1' ':EndNamespace'}0).v
1
⍝ A member that is found along ⎕PATH runs in its class.
      ⎕PATH←'A' ⋄ (Create 0).v ⋄ ⎕PATH←''
1
⍝ Casts and methods show how they were made.
      A ⎕CLASS w
 #.A  ⎕CLASS  #.[B] 
      y.Add
 #.[A]  .  Add 
⍝ A caller without a name is shown in its own space.
⍝ (not compiled)
      {⎕NEW E ⍵}0
DOMAIN ERROR: Divide by zero
Make[3] v←÷x
»          ∧
      )si
[#.[E]] #.E.Make[3]*
#.{}[0]
      →
⍝ ⎕NS copies the names that the method sees, not the fields of the same name
      z←⎕FIX':Class Lower' ':Field Public val←''base''' ':EndClass' ⋄ z←⎕FIX':Class Upper:Lower' ':Field Public val←''field''' '∇r←copies;val;aa;bb' ':Access Public' 'val←''local'' ⋄ aa←1 ⋄ bb←''b'' ⋄ ''#.Copied''⎕NS''val''' 'r←#.Copied.val((⎕NS''aa'' ''bb'').bb)' '∇' ':EndClass' ⋄ (⎕NEW Upper).copies
 local b
⍝ What ⎕CY copies goes there too, also behind a namespace
      space←⎕NS'' ⋄ val←1 ⋄ fun←{⍵} ⋄ z←0 ⎕SAVE'kept' ⋄ z←⎕FIX':Class Copier' '∇r←copies;space;val;fun' ':Access Public' '''space'' ''val'' ''fun''⎕CY''kept''' 'r←⎕NC''space'' ''val'' ''fun''' '∇' ':EndClass' ⋄ (⎕NEW Copier).copies
9.1 2.1 3.2
⍝ A )CS that fails stays where the method sees its own names
⍝ (not compiled)
      z←⎕FIX':Class Stops' ':Field Public val←''field''' '∇r←stop;val' ':Access Public' 'val←''local''' 'r←÷0' '∇' ':EndClass' ⋄ (⎕NEW Stops).stop
DOMAIN ERROR: Divide by zero
stop[3] r←÷0
»          ∧
      val
local
      )CS #.nowhere
Namespace does not exist
      val
local
      )RESET
