⍝ Lines as libraries write them: what a name or a symbol beside ← is.
⍝ A function left of an assigned name is called where the text can see it. What a caller has made local is none here.
      pair←{t u←1 2 ⋄ t u} ⋄ {t←{'in t' ⋄ ⍵} ⋄ pair 0}0
1 2
      {t←{'in t' ⋄ ⍵} ⋄ {pair 0}¨⍵}0 0
 1 2  1 2 
      {t←{'in t' ⋄ ⍵} ⋄ ⍎'pair 0'}0
1 2
      _←⎕FX'r←Caller y;t' 't←{''in t'' ⋄ ⍵}' 'r←pair 0' ⋄ Caller 0
1 2
      _←⎕FX'r←(t Op)y' 'r←pair 0' ⋄ -Op 0
1 2
      deep←{⍵=0:0 ⋄ t u←⍵ 1 ⋄ t+u×∇ ⍵-1} ⋄ {t←{'in t' ⋄ ⍵} ⋄ deep¨⍵}⍳20
1 3 6 10 15 21 28 36 45 55 66 78 91 105 120 136 153 171 190 210
      Sum←{+/⍵} ⋄ {Sum e←⍵}1 2 3
6
⍝ One that could only fail, since the value has an item for the function's name, too, is no call.
      ({Sum a b←{⍵}⍵ ⋄ Sum-a×b}1 2 3)({Sum a b←⍵}1 2)({x Sum(a b)c←⍵ ⋄ x Sum a b c}1 2(3 4)5)
¯5 3  1 2 3 4 5 
      {Sum a b←⍵}1 2 3 4
LENGTH ERROR
»      {Sum a b←⍵}1 2 3 4
»              ∧
      {h←{100+⍵} ⋄ {h e←⍵}⍵}7
107
      {h←{100+⍵} ⋄ ⍎'{h e←⍵}⍵'}7
107
      {h←{100+⍵} ⋄ h{⍺⍺ e←⍵}⍵}7
107
      _←⎕FX'r←Local y;h;g' 'h←{100+⍵}' 'g←{h e←⍵}' 'r←({h e←⍵}y),(g y),⍎''{h e←⍵}y''' ⋄ Local 7
107 107 107
      _←⎕FX'r←(f With)y' 'r←{f e←⍵}y' ⋄ -With 7
¯7
      _←⎕FX'r←Shadows y;g' '⎕SHADOW''h''' 'h←{100+⍵}' 'r←{h e←⍵}y' ⋄ Shadows 7
107
⍝ Parentheses that end in an operator's operand are a function: it modifies.
      t←⍳5 ⋄ i←3 ⋄ t(⊣@i)⍨←9 ⋄ t
1 2 9 4 5
      t←⍳5 ⋄ t(⊣@(1+1))⍨←9 ⋄ t
1 9 3 4 5
      t←⍳5 ⋄ i←2 ⋄ t(+⍣i)←1 ⋄ t
3 5 7 9 11
      {t←⍳5 ⋄ i j←2 4 ⋄ t(⊣@i j)⍨←9 ⋄ t}0
1 9 3 9 5
      i←3 ⋄ {t←⍳5 ⋄ t(⊣@i)⍨←9 ⋄ t(+⍣(i-1))←1 ⋄ t}0
3 5 19 9 11
      {t←⍳5 ⋄ s←⎕NS'' ⋄ s.i←2 ⋄ t(⊣@s.i)⍨←9 ⋄ t}0
1 9 3 4 5
      then←{⍺ ⍺⍺ ⍵+⍵⍵} ⋄ i←2 ⋄ t←⍳5 ⋄ t(+then i)←1 ⋄ t(+{⍺ ⍺⍺ ⍵+⍵⍵}i)←1 ⋄ t
7 8 9 10 11
      s←⎕NS'' ⋄ s.t←⍳5 ⋄ i←3 ⋄ s.t(⊣@i)⍨←9 ⋄ a←b←⍳3 ⋄ (a b)(+⍣i)←1 ⋄ s.t a b
 1 2 9 4 5  4 7 10  4 7 10 
      t←⍳5 ⋄ i←2 ⋄ (i↑t)←0 ⋄ t
0 0 3 4 5
⍝ ← is never the operand of a slash.
      x←/∘1 2 3⊢1 0 1 ⋄ x
1 3
      {x←/∘1 2 3⊢1 0 1 ⋄ x}0
1 3
      {x←/⍨1 2 3 ⋄ x}0
1 2 2 3 3 3
      {x←/¨⍨1 2 3 ⋄ x}0
 1  2 2  3 3 3 
      x←⌿⍨1 2 ⋄ y←\∘1 2⊢1 0 1 ⋄ z←⍀⍨1 1 ⋄ x y z
 1 2 2  1 0 2  1 1 
      ⎕←/∘1 2 3⊢1 0 1
1 3
      x y←/⍨¨(1 2)(2 1) ⋄ x ⋄ (z←/⍨1 2),0
1 2 2
1 2 2 0
      x+←/∘1 2 3⊢1 1 1 ⋄ x[2]←/∘5⊢1 ⋄ x
2 5 5
      f←/∘1 2 3 ⋄ f 1 0 1
1 3
      x←/1 2 3
SYNTAX ERROR: The function requires a left argument
»      x←/1 2 3
»        ∧
⍝ x∘← is a function that assigns.
      (⎕∘←)⍣1⊢5
5
      f←(⎕∘←) ⋄ f 3 ⋄ f
3
⎕∘←
      ⎕∘←¨1 2 3
1
2
3
      {⎕∘←¨⍵ ⋄ ⎕∘←⍤1⊢2 2⍴⍵ ⋄ 'end'}1 2
1
2
1 2
1 2
end
      {x∘←¨⍵ ⋄ x}4 5 ⋄ x ⋄ 1+x∘←¨6 7
5
5
7 8
      s←⎕NS'' ⋄ s.x∘←¨8 9 ⋄ (s.y∘←)1 2 ⋄ s.(x y)
9  1 2 
      1(⎕∘←)2
SYNTAX ERROR: The function does not take a left argument
»      1(⎕∘←)2
»       ∧
      ({⍵}∘←)3
SYNTAX ERROR
»      ({⍵}∘←)3
»           ∧
      x←1 2 ⋄ x∘+←1
SYNTAX ERROR: Invalid modified assignment, or an attempt was made to change nameclass on assignment
»      x←1 2 ⋄ x∘+←1
»                 ∧
⍝ What goes through another space on its way is a function still, and an operator keeps its home.
      T←⎕NS'' ⋄ D←T.A←{⍵+1} ⋄ (D 1)(T.A 2)
2 3
      D←E←T.A←+/ ⋄ (D 1 2)(E 3 4)(T.A 5 6)
3 7 11
      {}⎕FIX':Namespace S' 'v←5' 'op←{v+⍺⍺ ⍵}' 'both←{v+⍺⍺ ⍵⍵ ⍵}' ':EndNamespace'
      S.(##.OP←⎕THIS.op) ⋄ S.(##.BOTH←⎕THIS.both) ⋄ (-OP 3)(-BOTH× 3)
 {v+⍺⍺ ⍵} 
 {v+⍺⍺ ⍵⍵ ⍵} 
2 4
      S.(##.NEG←-⎕THIS.op) ⋄ S.(##.MIX←-⎕THIS.both×) ⋄ {v←100 ⋄ (NEG ⍵)(MIX ⍵)}3
- {v+⍺⍺ ⍵} 
- {v+⍺⍺ ⍵⍵ ⍵} ×
2 4
      'U'⎕NS'' ⋄ U.v←100 ⋄ U.op←S.op ⋄ U.both←S.both ⋄ (-U.op 3)(-U.both× 3)(U.(-both× 3))
2 4 4
      'W'⎕NS'' ⋄ W.both←U.both ⋄ (-W.both× 3)(-W.both×W.both× 3)(2+W.both×⍤0⊢3 4)
4 9  6 6 
      (-(S.op)3)((-S.op)3)(-S.(op)3)
2 2 2
      OP←S.(op) ⋄ BOTH←⍎'S.both' ⋄ Run←S⍎'op' ⋄ (-OP 3)(-BOTH× 3)(-Run 3)
2 4 2
      {Run←⍎'S.op' ⋄ -Run ⍵}3
2
⍝ Direct functions of a source can be found along ⎕PATH.
      {}⎕FIX':Namespace N' 'next←{⍵+1}' 'twice←{⍺⍺ ⍺⍺ ⍵}' ':EndNamespace' ⋄ ⎕PATH←'#.N' ⋄ next twice 1
3
      N.⎕EXPORT'next'
1
      _←N.⎕FX,⊂'next←{⍵+2}' ⋄ next 1
3
      ⎕PATH←''
⍝ Without items nothing is tried on a namespace.
      e←0⍴⎕NS'' ⋄ ⍴¨(≢¨e)(⊢¨e)(e≡¨e)(5⊣¨e)(e≢¨5)({0}¨e)
 0  0  0  0  0  0 
      ⍴¨(↓0 3⍴⎕NS'')(↓3 0⍴⎕NS'')(⊂[2]0 3⍴⎕NS'')(⊂[1]0 3⍴⎕NS'')
 0  3  0  3 
      _←⎕FIX':Class Made' '∇new' ':Access Public' ':Implements Constructor' '⎕←''made''' '∇' ':EndClass' ⋄ q←0⍴⎕NEW Made
made
      ⍴¨({0}¨q)(≢¨q)(⊢¨q)(↓0 2⍴q)
 0  0  0  0 
      {⍵.p}¨e
NONCE ERROR: An empty array of namespaces has no prototype
»      {⍵.p}¨e
»       ∧
⍝ The space's functions may come later than the line; a compiled one has taken the name for what it was.
⍝ (not compiled)
      Q←⎕NS'' ⋄ Q.f←{x e←⍵} ⋄ Q.x←{10×⍵} ⋄ Q.f 7 ⋄ {x←{'in x'} ⋄ Q.f ⍵}7
70
70
⍝ Who types a line at a suspended function sees what that one sees.
⍝ (not compiled)
      _←⎕FX'r←Stops y;h' 'h←{100+⍵}' 'r←÷y' ⋄ Stops 0
DOMAIN ERROR: Divide by zero
Stops[2] r←÷y
»           ∧
      {h e←⍵}7
107
