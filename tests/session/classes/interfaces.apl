⍝ needs libzalvor-dotnet.so
      ⎕PW←200
      try←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵}
⍝ The base's own code calls what overrides it.
      a←':Class A' '∇r←Who' ':Access Public Overridable' 'r←''A''' '∇' '∇r←Twice x' ':Access Public Overridable' 'r←2×x' '∇'
      a,←':Property P' ':Access Public Overridable' '∇r←Get' 'r←1' '∇' ':EndProperty'
      ⎕FIX a,'∇r←Ask' ':Access Public' 'r←Who,(Twice¨1 2),P' '∇' ':EndClass'
      ⎕FIX':Class B:A' '∇r←Who' ':Access Public Override' 'r←''B'',⎕BASE.Who' '∇' ':EndClass'
      c←':Class C:B' ':Field k←10' '∇r←Who' ':Access Public Override' 'r←''C'',⎕BASE.Who' '∇' '∇r←Twice x' ':Access Public Override' 'r←k×x' '∇'
      ⎕FIX c,':Property P' ':Access Public Override' '∇r←Get' 'r←k' '∇' ':EndProperty' ':EndClass'
      (⎕NEW¨A B C).Ask
 A 2 4 1  BA 2 4 1  CBA 10 20 10 
      (A ⎕CLASS ⎕NEW C).Who
CBA
      ⎕FIX':Class L:Late' '∇Who' ':Access Public Override' '∇' ':EndClass' ⋄ ⎕FIX':Class Late:A' ':EndClass'
      try'⎕NEW L'
DOMAIN ERROR: no acceptable method to override. Either the method does not exist or the function syntax is incompatible
⍝ So do properties, and each reaches the one that it overrides.
      _←⎕FIX':Class F' ':Field v←⍳3' ':Property Numbered P' ':Access Public Overridable' '∇r←Shape' 'r←3' '∇' '∇r←Get a' 'r←v[a.Indexers]' '∇' '∇Set a' 'v[a.Indexers]←a.NewValue' '∇' ':EndProperty' '∇r←All' ':Access Public' 'r←P' '∇' ':EndClass'
      derived←{(':Class ',⍺)':Property Numbered P' ':Access Public Override' '∇r←Shape' 'r←3' '∇' '∇r←Get a' ('r←',⍵,'×⎕BASE.P[a.Indexers]')'∇' '∇Set a' '⎕BASE.P[a.Indexers]←a.NewValue+1' '∇' ':EndProperty' ':EndClass'}
      _←⎕FIX'G:F'derived'10' ⋄ _←⎕FIX'H:G'derived'2' ⋄ last←⎕NEW H ⋄ last.P ⋄ last.All ⋄ last.P[2]←5 ⋄ last.All
20 40 60
20 40 60
20 140 60
⍝ Through an interface the members have the interface's names.
      ⎕FIX':Interface I' '∇r←Area k' '∇' ':Property Size' '∇r←Get' '∇' ':EndProperty' ':EndInterface'
      ⎕FIX':Interface J' ':EndInterface'
      s←':Class S:A,I,J' '∇r←MyArea k' ':Implements Method I.Area' 'r←k×4' '∇'
      ⎕FIX s,':Property I.Size' '∇r←Get' 'r←2' '∇' ':EndProperty' ':EndClass'
      x←⎕NEW S ⋄ i←I ⎕CLASS x
      i.Size (i.Area 3)
2 12
      i.⎕NL-2 3
 Area  Size 
      ⎕CLASS x
  #.S  #.J  #.I    #.A  
      ⎕NC,¨'Ii'
9.5 9.2
      ↑try¨'i.MyArea 1' 'i.Who' 'x.Area 1' 'I ⎕CLASS ⎕NEW A' 'B ⎕CLASS x' '⎕NEW I' '⎕CLASS I'
VALUE ERROR: Undefined name: MyArea     
VALUE ERROR: Undefined name: Who        
VALUE ERROR: Undefined name: Area       
DOMAIN ERROR:                           
DOMAIN ERROR:                           
DOMAIN ERROR: Only a class has instances
NONCE ERROR:                            
⍝ Included functions are members, and follow their namespace.
      ⎕FIX':Namespace Tools' '∇r←Show' ':Access Public' 'r←helper v' '∇' 'helper←{-⍵}' ':EndNamespace'
      ⎕FIX':Class U' ':Include Tools' ':Include More' ':Field v←3' ':EndClass'
      try'⎕NEW U'
DOMAIN ERROR: Include for Class "U" has not been resolved
      'More'⎕NS''
      u←⎕NEW U ⋄ u.Show
¯3
      More.⎕FX'r←New' ':Access Public' 'r←v+1'
      u.New
4
      ⎕FIX':Namespace Tools' '∇r←Show' ':Access Public' 'r←v v' '∇' ':EndNamespace'
      u.Show
3 3
⍝ An included function may implement a member of the class's interface, and of no other.
      'Parts'⎕NS'' ⋄ Parts.⎕FX'r←Shared k' ':Implements Method I.Area' 'r←-k'
      ⎕FIX':Class V:I' ':Include Parts' ':EndClass' ⋄ (I ⎕CLASS ⎕NEW V).Area 2
¯2
      ⎕FIX':Class W' ':Include Parts' ':EndClass'
line(1,9) : error AC0112: the included function "Shared" has an invalid :Implements statement ":Include Parts"
»                                                                                                        ∧
Complete: 1 error.
DOMAIN ERROR: There were errors processing the script
»      ⎕FIX':Class W' ':Include Parts' ':EndClass'
»      ∧
⍝ What is assigned, copied and erased there is seen at once.
      'Live'⎕NS'' ⋄ Live.f←{1} ⋄ _←⎕FIX':Class Z' ':Include Live' '∇r←run x' ':Access Public' 'r←⍎x' '∇' ':EndClass' ⋄ z←⎕NEW Z
      z.run'f 0' ⋄ Live.f←{2} ⋄ z.run'f 0' ⋄ Live.g←{3} ⋄ z.run'g 0' ⋄ h←{4} ⋄ 'Live'⎕NS'h' ⋄ z.run'h 0' ⋄ _←⎕EX'Live.g' ⋄ z.run'⎕NC''g'''
1
2
3
4
0
⍝ A method may have the name of the member itself.
      _←⎕FIX':Interface IA' '∇r←foo x' '∇' ':EndInterface'
      _←⎕FIX':Class M:IA' '∇r←IA.foo x' 'r←''IA'' x' '∇' '∇r←foo x' ':Access Public' 'r←''own'' x' '∇' ':EndClass' ⋄ m←⎕NEW M
      (IA ⎕CLASS m).foo 1 ⋄ m.foo 1 ⋄ M.⎕NL ¯3 ⋄ ⎕SRC M
 IA  1
 own  1
 :Class M:IA  ∇r←IA.foo x  r←'IA' x  ∇  ∇r←foo x  :Access Public  r←'own' x  ∇  :EndClass 
      _←⎕FIX':Class M:IA' '∇r←IA.bar x' 'r←x' '∇' ':EndClass'
line(1,0) : error AC0023: declared interface member not found. Either the member does not exist or the function syntax is incompatible "∇r←IA.bar x"
»                                                                                                                                        ∧
Complete: 1 error.
DOMAIN ERROR: declared interface member not found. Either the member does not exist or the function syntax is incompatible
»      _←⎕FIX':Class M:IA' '∇r←IA.bar x' 'r←x' '∇' ':EndClass'
»        ∧
