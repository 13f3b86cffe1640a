⍝ The script of a namespace goes along with its copies, which keep their values.
      lines←{3(2024⌶)⍵} ⋄ put←{(3 ⍺)(2024⌶)⍵} ⋄ key←{(4 ⍺)(2024⌶)⍵}
      {}⎕FIX':Namespace s' '⍝ why' 'v←5' 'f←{⍵+v}' ':Class K' ':Field Public Shared k←1' ':Class In' ':EndClass' ':EndClass' ':Namespace in' 'w←8' ':Class L' ':EndClass' ':EndNamespace' ':EndNamespace'
      t←⎕NS s ⋄ 'u'⎕NS s ⋄ 'u'⎕NS s ⋄ 'c'⎕NS's' ⋄ 'd'⎕NS c ⋄ s.v←9 ⋄ t.v u.v c.s.v
5 5 5
      (⎕SRC s)∘≡¨⎕SRC¨t u c.s d.s
1 1 1 1
⍝ So do those of what lies in it, which are a part of its text.
      x←⎕NS s.in ⋄ y←⎕NS x ⋄ {⎕SRC¨⍵ ⍵.L}¨x y t.in d.s.in
   :Namespace in  w←8  :Class L  :EndClass  :EndNamespace    :Class L  :EndC
»      lass      :Namespace in  w←8  :Class L  :EndClass  :EndNamespace    :C
»      lass L  :EndClass      :Namespace in  w←8  :Class L  :EndClass  :EndNa
»      mespace    :Class L  :EndClass      :Namespace in  w←8  :Class L  :End
»      Class  :EndNamespace    :Class L  :EndClass   
      k←⎕SRC¨t.K d.s.K ⋄ k≡2⍴⊂⎕SRC s.K
1
      'm'⎕NS's.K' ⋄ k[1]≡⊂⎕SRC m.K
1
⍝ The original is not missed, neither here nor in another workspace or a file.
      _←⎕EX's' ⋄ ⎕SRC y ⋄ ≢⎕SRC t ⋄ t.f 1 ⋄ _←0 ⎕SAVE'copies'
 :Namespace in  w←8  :Class L  :EndClass  :EndNamespace 
15
6
      )CLEAR
clear ws
      ⎕CY'copies' ⋄ ⎕SRC x ⋄ ≢⎕SRC u ⋄ ≢⎕SRC t.K
 :Namespace in  w←8  :Class L  :EndClass  :EndNamespace 
15
5
      ⎕LOAD'copies'
      ⎕SRC x.L
 :Class L  :EndClass 
⍝ The text of a copy is edited under the copy's name. The others stay as they are.
      2↑lines't'
 :Namespace t  ⍝ why 
      r←t ⋄ (':Namespace t' 'v←7' 'f←{⍵×v}' ':EndNamespace')put't' ⋄ 'FX'key't' ⋄ 'QT'key't' ⋄ (t.f 3)(u.f 3)(r≡t)
21 8 1
      ⎕SRC t ⋄ ⊃lines'u.f' ⋄ 'QT'key'u.f' ⋄ ⊃lines'x' ⋄ 'QT'key'x'
 :Namespace t  v←7  f←{⍵×v}  :EndNamespace 
:Namespace u
:Namespace x
⍝ A namespace with a text of its own keeps that when another one is copied into it.
      {}⎕FIX':Namespace own' 'g←{⍵}' ':EndNamespace' ⋄ 'own'⎕NS u ⋄ ⎕SRC own ⋄ own.f 1
 :Namespace own  g←{⍵}  :EndNamespace 
6
⍝ A copy of what a file has made doesn't change that file.
      {}(⊂':Namespace n' 'a←1' ':EndNamespace')⎕NPUT'n.apln' ⋄ {}⎕FIX'file://n.apln' ⋄ 'p'⎕NS n
      (':Namespace p' 'a←2' ':EndNamespace')put'p' ⋄ 'FX'key'p' ⋄ 'QT'key'p' ⋄ p.a n.a ⋄ ⊃⎕NGET'n.apln'1
2 1
 :Namespace n  a←1  :EndNamespace 
⍝ A scripted namespace is data, too.
      ⎕JSON n
{"a":1}
⍝ It is stored with a namespace, wherever that goes. What comes from one text shares it.
      {}⎕FIX':Namespace s' '⍝ why' 'v←5' ':Namespace in' 'w←8' ':Namespace deep' ':EndNamespace' ':EndNamespace' ':EndNamespace'
      tie←'stored'⎕FCREATE 0 ⋄ _←s s.in(⎕NS s.in)⎕FAPPEND tie ⋄ (r i c)←⎕FREAD tie 1 ⋄ ⎕FUNTIE tie
      (⎕SRC¨r i c r.in.deep)≡⎕SRC¨s s.in s.in s.in.deep
1
      (≢1(220⌶){⎕NS s}¨⍳9)<9×≢1(220⌶)s
1
      (⊂⎕SRC s.in.deep)≡¨⎕SRC¨(i c).deep
1 1
⍝ One that was made elsewhere is edited where it lies, and so is a function of it.
      s.t←⎕NS s ⋄ ⊃lines's.t' ⋄ (':Namespace t' 'v←6' ':EndNamespace')put's.t' ⋄ 'FX'key's.t' ⋄ 'QT'key's.t' ⋄ s.(v t.v)
:Namespace t
5 6
      s.g←{⍵} ⋄ s.w←⎕NS s ⋄ (,⊂'g←{-⍵}')put's.w.g' ⋄ 'EP'key's.w.g' ⋄ (s.g 1)(s.w.g 1)
1 ¯1
⍝ What is copied into the workspace itself doesn't make that a part of the script.
      {}⎕FIX':Namespace lib' ':Class L' ':EndClass' ':EndNamespace' ⋄ '#'⎕NS lib ⋄ lines¨'L.lib' 'new'
  :Class L  :EndClass    new  
