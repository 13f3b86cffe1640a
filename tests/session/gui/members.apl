⍝ Properties and events are names in their object's namespace.
      error←{0::⎕DMX.EM ⋄ ⍎⍵}
      'T'⎕WC'Timer'('Active' 0) ⋄ 'U'⎕WC'Timer'('Active' 0)
      T.Interval←20 ⋄ T.Interval+←1 ⋄ 'T'⎕WG'Interval'
21
      T.Data←⍳4 ⋄ T.Data[2]←9 ⋄ (⊃T.Data)←7 ⋄ T.Data,←5 ⋄ T.Data
7 9 3 4 5
      (T U).Interval←30 40 ⋄ (T U).Interval
30 40
      T.(Interval Data)←50 'x' ⋄ T.(Interval Data)
50 x
      ↑error¨'T.Interval←''a''' 'T.Type←''Timer''' 'T.PropList←1' 'T.interval' 'T.Caption' 'T.AllEvents' 'T.Data←+'
DOMAIN ERROR
NONCE ERROR 
DOMAIN ERROR
VALUE ERROR 
VALUE ERROR 
VALUE ERROR 
SYNTAX ERROR
      T.Event
0 0
      T.onTimer←'tick' 42 ⋄ T.onTimer(T ⎕WG'Event')(T.⎕WG'Event')
  tick  42    onTimer  tick  42     onTimer  #.tick  42  
      T.onCreate←1 ⋄ T.Event
  onCreate  1   onTimer  tick  42 
      T.Event←'Close' 1 ⋄ T.Event
  Close  1 
⍝ Names in a value are those of the statement, though several objects of a space take it.
      'F'⎕WC'Form' ⋄ 'F.a'⎕WC'Button' ⋄ 'F.b'⎕WC'Button' ⋄ 'F.large'⎕WC'Font' ⋄ F.(a b).(onSelect FontObj)←⊂'quit' 'F.large'
      F.(a b).onSelect(F.a.onSelect)F.(b.FontObj)
   quit    quit     quit   large 
⍝ Local names and a space's own hide them.
      T.{Interval←3 ⋄ Interval}0
3
      {}U.⎕FX'r←Wait' 'r←7'
      U.Wait,T.Interval
7 50
⍝ A function that sets one runs in several objects.
      {}⎕FX'set objects;o' ':For o :In objects' ':With o' 'Interval←77' ':EndWith' ':EndFor'
      all←{⍎('t',⍕⍵)⎕WC'Timer'('Active' 0)}¨⍳60 ⋄ set all ⋄ ∪{⍵ ⎕WG'Interval'}¨all
77
⍝ Code that has run often still finds the member of each new object.
      {}⎕FX'r←again n' 'U.⎕WC''Timer''(''Active'' 0)' 'U.Interval←n' 'r←U ⎕WG''Interval''' ⋄ (⍳30)≡again¨⍳30
1
⍝ Lists.
      ≢T.⎕NL 2 3
0
      'DEI'T.⎕NL ¯2
 Data  Event  EventList  Interval 
      'D'T.⎕NL ¯3
 Detach 
      'CT'T.⎕NL ¯8
 Close  Create  Timer 
⍝ ⎕WX hides them; the Root's are hidden at first.
      'V'⎕WC'Timer' ⋄ V.⎕WX←0 ⋄ (error'V.Interval'),≢V.⎕NL ¯2
VALUE ERROR 0
      V.Interval←3 ⋄ 'V'⎕WG'Interval'
1000
      error'Yield'
VALUE ERROR
      2401⌶1
0
      Yield
200
      (error'Yield')(error'2401⌶2'),2401⌶0
 VALUE ERROR  DOMAIN ERROR  1
⍝ They go with the object.
      old←T ⋄ 'T'⎕WC'Timer' ⋄ old.Detach ⋄ error'old.Interval'
VALUE ERROR
⍝ Methods are functions. Those that need no argument take none.
      'M'⎕WC'Timer'('Active' 0) ⋄ M.v←1 ⋄ M.Interval←5 ⋄ M.Detach ⋄ M.v,(M.⎕WG'Type')(error'M.Interval')
1  Namespace  VALUE ERROR 
      {}2401⌶1 ⋄ IDNToDate¨1 2 ⋄ day←#.DateToIDN ⋄ {}2401⌶0 ⋄ day 1900 1 2
 1900 1 1 0  1900 1 2 1 
2
      'M'⎕WC'Timer' 1('Event' 'Timer' 1) ⋄ M.Wait
      M.Close ⋄ ⎕NC'M'
0
⍝ Instances.
      t←⎕NEW'Timer'(('Interval' 60)('Active' 0)) ⋄ t t.Interval t.Type
 #.[Timer]  60  Timer 
      make←'∇make n' ':Access Public' ':Implements Constructor :Base (''Interval'' n)(''Active'' 0)' 'Data←2×Interval' '∇'
      ⎕FIX':Class Clock:''Timer''' ':Field Public ticks←0',make,⊂':EndClass'
      c←⎕NEW Clock 70 ⋄ c c.Interval c.Data c.ticks
 #.[Clock]  70 140 0
      'named'⎕WC Clock 80 ⋄ named named.Data
 #.named  160
      ⎕FIX':Class Alarm:Clock' '∇r←Ring' ':Access Public Override' 'r←1' '∇' ':EndClass' ⋄ ⎕NC⊂'Alarm'
9.4
      ↑error¨'⎕NEW⊂''Nothing''' '⎕NEW''Timer''(,⊂''Caption'' 1)' '⎕NEW''Timer''(,⊂''Data'' 1 2)'
DOMAIN ERROR
DOMAIN ERROR
LENGTH ERROR
      n←≢⎕WN # ⋄ t←c←0 ⋄ n-≢⎕WN #
2
⍝ TabIndex is the place among the siblings.
      'o'⎕WC'Form'('Visible' 0) ⋄ {('o.',⍵)⎕WC'Edit'⍵}¨'ab' ⋄ 'o.c'⎕WC'Edit' 'c'('TabIndex' 1) ⋄ ⎕WN'o'
 o.c  o.a  o.b 
      o.a.TabIndex←9 ⋄ ⎕WN'o' ⋄ o.(a b c).TabIndex
 o.c  o.b  o.a 
3 2 1
⍝ By its number a method reaches objects that don't have it.
      {0::⎕EN ⋄ ⊢2 ⎕NQ'o'⍵ 5 5}¨200 201 302 804
0 ¯1 1 11
⍝ Points that are no pairs.
      {0::⎕EN ⋄ 0⊣'o.p'⎕WC'Poly'⍵}¨(1 2 3)(2 3⍴0)((1 2 3)(4 5))(2 2 2⍴0)'ab'
5 5 5 4 11
⍝ ⎕NC says of members what ⎕NL lists them by.
      M←⎕NEW'Form'(⊂'Visible' 0) ⋄ M.⎕NC'Caption' 'Wait' 'Nothing' ⋄ ⎕NC'M.Caption' 'M' ⋄ (⊂'Caption')∊M.⎕NL ¯2.6
¯2.6 ¯3.6 0
¯2.6 9.2
1
