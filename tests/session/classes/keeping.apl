⍝ needs libzalvor-dotnet.so
⍝ Classes and instances are saved, loaded and copied with all their levels.
      a←':Class A' '⎕IO←0' ':Field Public v←1' ':Field Public Shared all←⍬' '∇r←Who' ':Access Public Overridable' 'r←''A''' '∇'
      a,←'∇Make' ':Access Public' ':Implements Constructor' 'all,←≢all' '∇' '∇End' ':Implements Destructor' '⎕←''end'' v' '∇'
      ⎕FIX a,':Property P' ':Access Public' '∇r←Get' 'r←Who,v,⍳2' '∇' ':EndProperty' ':EndClass'
      ⎕FIX':Interface I' '∇r←Name' '∇' ':EndInterface'
      ⎕FIX':Class B:A,I' '∇r←Who' ':Access Public Override' 'r←''B''' '∇' '∇r←n' ':Implements Method I.Name' 'r←v' '∇' ':EndClass'
      x←⎕NEW B ⋄ x.v←5 ⋄ i←I ⎕CLASS x
      z←0 ⎕SAVE'kept'
      ⎕LOAD'kept'
 end  5
      x.P i.Name A.all
 B 5 0 1  5  0 
      )clear
 end  5
clear ws
      ⎕CY'kept'
      x.P i.Name A.all
 B 5 0 1  5  0 
      A.all[1]←7 ⋄ x.all
7
      B≡⊃⊃⎕CLASS x
1
      ↑⎕SRC I
:Interface I 
∇r←Name      
∇            
:EndInterface
      ⎕EX¨'ix'
 end  5
      )clear
clear ws
      'x'⎕CY'kept'
      x.P
B 5 0 1
      ⎕SE.⎕FIX':Class S' ':Field Public v←3' '∇End' ':Implements Destructor' '⎕←''S ends''' '∇' ':EndClass'
      ⎕SE.s←⎕SE.(⎕NEW S)
      )clear
 end  5
clear ws
      ⎕SE.s.v
3
      ⎕SE.s←0
S ends
⍝ The serialised form carries namespaces from scripts, but no objects.
      ⎕FIX':Namespace N' ':Namespace P' 'v←1' ':EndNamespace' ':Namespace Q' 'f←{⍵+P.v}' ':EndNamespace' ':EndNamespace'
      (0(220⌶)1(220⌶)N).Q.f 1
2
      ⎕FIX':Class C' ':Field Public n←0' '∇Make' ':Access Public' ':Implements Constructor' 'n←7' '∇' '∇r←Count k;j' ':Access Public' ':For j :In ⍳k' 'n+←1 ⋄ ⎕DL 0.001' ':EndFor' 'r←k' '∇' ':EndClass'
      c←⎕NEW C
      1(220⌶)c
DOMAIN ERROR: Object oriented namespace cannot be serialised
»      1(220⌶)c
»       ∧
⍝ A clone refers to the same objects.
      N.c←c ⋄ c≡(⎕NS N).c
1
⍝ A class that is copied by its name is one of its own, with the values of the moment. What it refers to outside stays.
      k←':Class K:Z' ':Field Public Shared v←1' ':Field Public Shared all←⍬' ':Field Public Shared own←⎕NS''''' ':Field Private n←2' ':Class In' ':Field Public Shared q←1' ':EndClass'
      k,←'∇Make' ':Access Public' ':Implements Constructor' 'all,←⊂⎕THIS' '∇' '∇End' ':Implements Destructor' '⎕←''end'' n' '∇' ':Property P' ':Access Public' '∇r←Get' 'r←n,v,q' '∇' '∇Set a' 'n←a.NewValue' '∇' ':EndProperty'
      k,←'∇r←Parts' ':Access Public Shared' 'r←K In Z' '∇' ':EndClass'
      ⎕FIX(⊂':Namespace S'),':Class Z' ':Field Public Shared q←7' ':EndClass',k,⊂':EndNamespace'
      S.K.v←3 ⋄ S.K.own.a←1 ⋄ x←⎕NEW S.K ⋄ 'T'⎕NS'S.K' ⋄ T.K.v←4 ⋄ T.K.own.a←2 ⋄ y←⎕NEW T.K ⋄ y.P←5
      S.K.(v own.a) T.K.(v own.a) x.P y.P (≢S.K.all) (≢T.K.all)
 3 1  4 2  2 3 7  5 4 7  1 2
      T.K.Parts ⋄ T.K.Parts≡¨S.K.Parts ⋄ S.Z.q←8 ⋄ y.P
 #.T.K  #.T.K.In  #.S.Z 
0 0 1
5 4 8
      (⊂⎕SRC S.K)≡¨(⎕SRC T.K)(3(2024⌶)'T.K')
1 1
      S.K.all←T.K.all←⍬ ⋄ ⎕EX¨'xyS' ⋄ z←⎕NEW T.K ⋄ z.P ⋄ T.K.all←⍬ ⋄ ⎕EX'z'
 end  5
 end  2
2 4 8
 end  2
⍝ What one of its methods has made local meanwhile isn't copied.
      ⎕FIX':Class M' ':Field Public Shared v←1' '∇Copy;v;w' ':Access Public Shared' 'v←w←2' '''#.T''⎕NS''#.M''' '∇' '∇r←Has' ':Access Public Shared' 'r←v,⎕NC''w''' '∇' ':EndClass'
      M.Copy ⋄ T.M.Has
1 0
⍝ So are the classes in a namespace that is copied whole, for all that knows them there. Instances stay what they are.
      a←':Namespace Pair' 'x←1' ':Interface I' '∇r←Q' '∇' ':EndInterface' ':Class D:K,I' ':Include U' '∇r←Q' ':Implements Method I.Q' 'r←u,v' '∇' ':EndClass'
      a,←':Class K' ':Field Public Shared v←1' ':Field Public Shared one' '∇r←Get' ':Access Public Shared' 'r←v,##.x' '∇' ':EndClass' ':Namespace U' '∇r←u' 'r←K.Get' '∇' ':EndNamespace' '∇r←Make' 'r←⎕NEW D' '∇' ':EndNamespace'
      ⎕FIX a ⋄ ⎕FIX':Class Out:Pair.K' ':EndClass' ⋄ Pair.list←Pair.K Pair.U Out ⋄ Pair.K.one←Pair.Make ⋄ Pair.list,←Pair.K.one
      'Twin'⎕NS Pair ⋄ Twin.x←2 ⋄ Twin.K.v←3 ⋄ Pair.K.Get Twin.K.Get Out.Get
 1 1  3 2  1 1 
      Twin.list ⋄ Twin.K.one≡Pair.K.one ⋄ ⎕CLASS Twin.Make ⋄ (Twin.I ⎕CLASS Twin.Make).Q ⋄ (Pair.I ⎕CLASS Pair.Make).Q
 #.Twin.K  #.Twin.U  #.Out  #.Pair.[D] 
1
  #.Twin.D  #.Twin.I    #.Twin.K  
3 2 3
1 1 1
      'New'⎕NS ⎕OR'Twin' ⋄ New.K.v←4 ⋄ 'Pair'⎕NS New ⋄ Pair.K.Get Twin.K.Get New.K.Get Out.Get
 4 2  3 2  4 2  1 2 
      _←New.U.⎕FX'r←u' 'r←9' ⋄ (New.I ⎕CLASS New.Make).Q (Twin.I ⎕CLASS Twin.Make).Q
 9 4  3 2 3 
⍝ And once more over the same: a name with a trigger is a variable.
      Pair.w←1 ⋄ _←Pair.⎕FX'see a' ':Implements Trigger w' 'seen←w' ⋄ 'Twin'⎕NS Pair ⋄ Pair.w←2 ⋄ 'Twin'⎕NS Pair ⋄ Twin.(w K.Get) ⋄ Twin.w←3 ⋄ Twin.seen
2  4 2 
3
⍝ New instances fill an array of instances.
      c.n←0 ⋄ (3↑c).n
0 7 7
      (⊃0⍴c).n
7
⍝ Threads share the fields and keep their local names.
      ⎕TSYNC c.Count&¨3 4 5
3 4 5
      c.n
12
⍝ Signatures, attributes and pragmas stay with a class; along ⎕USING no type is found.
      d←':Pragma Line 7 "x"' ':Attribute <a>Note ''n''' ':Field Public Int32[] v←1' '∇r←f x' ':Access Public' ':Signature Int32←f Int32 x,String' ':Attribute Note 1 2' 'r←x' '∇' ':Pragma Line End 9 (2) "x"'
      ⎕FIX(⊂':Class G'),d,⊂':EndClass' ⋄ z←0 ⎕SAVE'noted' ⋄ z←⎕EX'G' ⋄ 'G'⎕CY'noted' ⋄ (⎕NEW G).f 4
4
      {0::⎕DMX.Message ⋄ (⎕FIX⍠'Quiet' 1)⍵}':Class H' ':Using System',d,⊂':EndClass'
cannot find type
      (⎕FIX':Namespace' ':Using One' ':Using "Two, two.dll"' ':EndNamespace').⎕USING
 One  Two, two.dll 
⍝ Where there are no instances an operand meets a new one.
      ⎕FIX':Class P' ':Field Public n←5' '∇r←Twice x' ':Access Public' 'r←2×x+n' '∇' ':EndClass' ⋄ t←⎕NEW P
      (⍬≡{⍵.n}¨0⍴t)(⍬≡(0⍴t).n) ⋄ ⍴(0⍴t).Twice 3 ⋄ ⍴(0⍴t)∘.{⍺.n+⍵}⍳3 ⋄ ⍴{⍵.n}⍤0⊢0 2⍴t ⋄ ⍴t.Twice¨(0⍴t).n ⋄ (⊃{⍵}¨0⍴t).n
1 1
0
0 3
0 2
0
5
      (0⍴⎕NS'').n
NONCE ERROR: An empty array of namespaces has no prototype
»      (0⍴⎕NS'').n
»              ∧
