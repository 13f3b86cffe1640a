⍝ A timer ends ⎕DQ with its message: by name or number, and with a reference, as it was bound.
      't'⎕WC'Timer' 1('Event' 140 1) ⋄ ⊢⎕DQ't'
 t  140
      't'⎕WS'Event' 'Timer' 1 ⋄ ⊢⎕DQ,⊂'t'
 t  Timer 
      t.onTimer←1 ⋄ ⊢⎕DQ t
 #.t  Timer 
      ⊢t.Wait
 #.t  Timer 
      ⊢2 ⎕NQ't' 'Wait'
 #.t  Timer 
      't'⎕WC'Timer' 1('Event' 140 1)('FireOnce' 1) ⋄ ⊢⎕DQ t ⋄ t.FireOnce
 t  140
2
⍝ It ticks while another thread computes, without a window, too.
      z←⎕FX'compute x;end' 'end←60000+3⊃⎕AI' ':While (n=0)∧end>3⊃⎕AI ⋄ :EndWhile' 'ticked←n≠0' '⎕EX''clock'''
      z←⎕FX'tick m' 'n+←1' ⋄ n←0 ⋄ 'clock'⎕WC'Timer' 1('Event' 'Timer' 'tick') ⋄ z←compute&0 ⋄ ⎕DQ'clock'
      ticked
1
      ⍬≡⎕DQ⍬
1
      ''≡⎕DQ'.'
1
      ⎕DQ'nothing'
DOMAIN ERROR: There is no such object
»      ⎕DQ'nothing'
»      ∧
      ⎕DQ 1 2
DOMAIN ERROR
»      ⎕DQ 1 2
»      ∧
      ⎕DQ 1 1⍴⊂'t'
RANK ERROR
»      ⎕DQ 1 1⍴⊂'t'
»      ∧
      ⎕DQ ⎕NS''
DOMAIN ERROR: There is no such object
»      ⎕DQ ⎕NS''
»      ∧
      t.onTimer←3
DOMAIN ERROR: Invalid onTimer value
»      t.onTimer←3
»               ∧
      t.(2⊃1 ⎕NQ'' 1000),⍴⎕DQ''
1000 0
⍝ Queued events run in order, with callbacks of every shape.
      {}⎕FX'monad m' '⎕←''monad'' m'
      {}⎕FX'a dyad m' '⎕←a m'
      {}⎕FX'nilad' '⎕←''nilad'''
      direct←{⍺←'none' ⋄ ⎕←⍺(2↓⍵)} ⋄ derived←direct∘⌽ ⋄ 'ns'⎕NS'monad'
      't'⎕WC'Timer' 0('Event'(1001 'monad')(1002 'dyad' 'left')(1003 'nilad' 5)(1004 'direct')(1005 'derived' 7)(1006 '⍎2+2')(1007 'ns.monad')(1008 ¯1)(1009 1))
      {⎕NQ't' ⍵ 'x' 42}¨1000+⍳9
      ⊢⎕DQ't'
 monad   t  1001 x 42 
 left   t  1002 x 42 
nilad
 none  x 42 
7  1005  t  
4
 monad   #.t  1007 x 42 
 t  1009 x 42
      'u'⎕WC'Timer' 0('Event'('Create' 'monad')(0 1)) ⋄ 'u'⎕WS'Event' 'Create' 'monad' ⋄ ⎕NQ'u' 2000 ⋄ ⊢⎕DQ'u' ⋄ ⎕EX'u'
 monad   u  Create  1 
 u  2000
      '.'⎕WS'Event' 1000 1 ⋄ ⎕NQ # 1000 ⋄ ⊢⎕DQ # ⋄ '.'⎕WS'Event' 0 0
 .  1000
⍝ 1 ⎕NQ runs the event now; the callback's result decides about what the event does by default.
      {}⎕FX'r←answer m' 'r←reply' ⋄ make←{_←⍵ ⎕WC'Timer' 0('Event' 'Close' 'answer')} ⋄ make¨'ab'
      reply←0 ⋄ ⊢1 ⎕NQ'a' 'Close' ⋄ ⎕NC'a'
0
9
      reply←'b' 'Close' ⋄ ⊢1 ⎕NQ'a' 'Close' ⋄ ⎕NC⍪'ab'
b Close 
9 0
      reply←'nothing' 'Close' ⋄ 1 ⎕NQ'a' 'Close'
VALUE ERROR: The event contains an invalid object or event name
»      reply←'nothing' 'Close' ⋄ 1 ⎕NQ'a' 'Close'
»                                  ∧
      reply←'a' 'Nothing' ⋄ 1 ⎕NQ'a' 'Close'
DOMAIN ERROR: The event contains an invalid object or event name
»      reply←'a' 'Nothing' ⋄ 1 ⎕NQ'a' 'Close'
»                              ∧
      reply←1 ⋄ ⊢1 ⎕NQ'a' 'Close' ⋄ ⎕NC'a'
1
0
      ⊢1 ⎕NQ t 3000 'unbound'
 t  3000  unbound 
      ⊢1 ⎕NQ't' 1001
 monad   t  1001 
 t  1001
      'k'⎕WC'Timer' 0('KeepOnClose' 1)('Event' 'Close' ¯1) ⋄ 1 ⎕NQ'k' 33 ⋄ k.Type
Timer
      k.onClose←0 ⋄ ⊢1 ⎕NQ'k' 33 ⋄ (⎕NC'k'),(⊂,'k')∊⎕WN'.'
0
9 0
      t.Active←0 ⋄ 1 ⎕NQ't' 1001 ⋄ t.Active←1
⍝ Faulty messages.
      try←{0::⎕DMX.(EM Message) ⋄ ⍺ ⎕NQ ⍵}
      ↑¯1 5(0 1)3 try¨⊂'t' 1000
 DOMAIN ERROR   
 DOMAIN ERROR   
 LENGTH ERROR   
 DOMAIN ERROR   
      ↑0 try¨'t'(1 2⍴'t' 1)(,⊂,'t')('none' 1000)('t' 'Select')('t' ¯3)('t'(1 2))((1 2)3)('t' 22 1)('t' 1 1 2 3)('t' 11 1 2 3 4 5)
 RANK ERROR                                                       
 RANK ERROR                                                       
 DOMAIN ERROR                                                     
 VALUE ERROR   The event contains an invalid object or event name 
 DOMAIN ERROR  The event contains an invalid object or event name 
 DOMAIN ERROR  The event contains an invalid object or event name 
 DOMAIN ERROR  The event contains an invalid object or event name 
 DOMAIN ERROR                                                     
 DOMAIN ERROR                                                     
 DOMAIN ERROR                                                     
 DOMAIN ERROR                                                     
⍝ A callback that isn't there.
      {}2107⌶1 ⋄ v←0 ⋄ 't'⎕WS'Event' 1010 'v' ⋄ ⎕NQ't' 1010 ⋄ ⊢⎕DQ't'
#.t: Callback '#.v' is not a defined function
VALUE ERROR
»      {}2107⌶1 ⋄ v←0 ⋄ 't'⎕WS'Event' 1010 'v' ⋄ ⎕NQ't' 1010 ⋄ ⊢⎕DQ't'
»                                                               ∧
⍝ Events of objects that ⎕DQ doesn't name wait for one that does; those of a destroyed object never run.
      'o'⎕WC'Timer' 0('Event'(1001 'monad')(1009 1)) ⋄ ⎕NQ'o' 1001 ⋄ ⎕NQ't' 1009 ⋄ ⊢⎕DQ't'
 t  1009
      ⎕NQ'o' 1009 ⋄ ⊢⎕DQ t o
 monad   o  1001 
 o  1009
      ⎕NQ'o' 1001 ⋄ 'o'⎕WC'Timer' 0('Event'(1001 'monad')(1009 1)) ⋄ ⎕NQ'o' 1009 ⋄ ⊢⎕DQ'o'
 o  1009
      'o.t'⎕WC'Timer' 1('Event' 'Timer' 1) ⋄ ⊢⎕DQ'o.t' ⋄ ⎕EX'o'
 o.t  Timer 
⍝ Ticks don't pile up. Idle comes when nothing else does, and doesn't keep ⎕DQ from ending.
      n←0 ⋄ 'o'⎕WC'Timer' 1('Event'(140 '⍎n+←1')(1009 1)) ⋄ ⎕DL 0.05 ⋄ ⎕NQ'o' 1009 ⋄ {}⎕DQ'o' ⋄ n
1
      {}⎕FX'idle' 'n+←1' '→(n<5)/0' '⎕EX''o''' ⋄ o.Interval←0 ⋄ '.'⎕WS'Event' 'Idle' 'idle' ⋄ ⍴⎕DQ'o' ⋄ n ⋄ '.'⎕WS'Event' 0 0
0
5
⍝ A callback may wait itself, and destroy its own object.
      {}⎕FX'nest m' '→(m[3]=0)/last' '⎕NQ''t'' 1011,m[3]-1' '{}⎕DQ''t''' 'last:depth⌈←≢⎕SI' '⎕NQ''t'' 1009'
      depth←0 ⋄ 't'⎕WS'Event' 1011 'nest' ⋄ ⎕NQ't' 1011 9 ⋄ ⊢⎕DQ't' ⋄ depth
 t  1009
10
      {}⎕FX'r←suicide m' '⎕EX⊃m' 'r←m' ⋄ 'o'⎕WC'Timer' 1('Event' 'Timer' 'suicide') ⋄ ⍴⎕DQ'o'
0
      {}⎕FX'r←suicide m' '⎕EX⊃m' 'r←m,5' ⋄ 'o'⎕WC'Timer' 1('Event' 'Timer' 'suicide') ⋄ ⍴⎕DQ'o'
0
⍝ Traps outside see a callback's error.
      {}⎕FX'fail m' '⎕←÷by' ⋄ by←0 ⋄ 't'⎕WS'Event' 1012 'fail' ⋄ ⎕NQ't' 1012 ⋄ {11::'trapped' ⋄ ⎕DQ ⍵}'t'
trapped
⍝ (not compiled)
      ⎕NQ't' 1012 ⋄ ⎕NQ't' 1009 ⋄ ⊢⎕DQ't'
DOMAIN ERROR: Divide by zero
fail[1] ⎕←÷by
»          ∧
      )SI
#.fail[1]*
⎕DQ
      by←2 ⋄ →⎕LC
0.5
 t  1009
      by←0 ⋄ ⎕NQ't' 1012 ⋄ ⊢⎕DQ't'
DOMAIN ERROR: Divide by zero
fail[1] ⎕←÷by
»          ∧
      )RESET
⍝ A saved ⎕DQ goes on in the workspace that is loaded.
      {}⎕FX'keep m' '⎕←''saved'' (⎕SAVE''waiting'')' '⎕NQ''t'' 1001' '⎕NQ''t'' 1009' ⋄ 't'⎕WS'Event' 1013 'keep'
      ⎕NQ't' 1013 ⋄ 'ended',⎕DQ't'
 saved  1
 monad   t  1001 
ended t  1009
      ⎕LOAD'waiting'
 saved  0
 monad   t  1001 
ended t  1009
⍝ Threads: each runs the events of its own objects.
      {}⎕FX'r←serve m' '''#.s''⎕WC''Timer'' 0(''Event''(1001 ''⍎⎕←⎕TID≠0'')(1009 1)(''Create'' ''⍎{}⎕TPUT 1''))' 'r←⎕DQ''s'''
      id←serve&0 ⋄ {}⎕TGET 1 ⋄ ⎕NQ's' 1001 ⋄ ⎕NQ's' 1009 ⋄ ⎕TSYNC id
1
 s  1009
      id←serve&0 ⋄ {}⎕TGET 1 ⋄ (1 try's' 1001),{0::⎕DMX.Message ⋄ ⎕DQ ⍵}'s' ⋄ ⎕EX's' ⋄ ⍴⎕TSYNC id
 DOMAIN ERROR   ⎕DQ can only process objects created on the same thread
0
      {}⎕FX'aside m' '⎕←⎕TID≠0' '⎕NQ''t'' 1009' ⋄ 't'⎕WS'Event' 1014 'aside&' ⋄ ⎕NQ't' 1014 ⋄ ⊢⎕DQ't'
1
 t  1009
      ⎕TSYNC{_←'#.left'⎕WC'Timer' 0('Event' 1009 1) ⋄ _←⎕NQ'left' 1009 ⍵ ⋄ ⍵}&'handed over' ⋄ ⊢⎕DQ'left'
handed over
 left  1009  handed over 
⍝ The callback of an instance may be private.
      c←⎕FIX':Class c' ':Field n←7' '∇r←Run' ':Access Public' 't←⎕NEW''Timer''((''Interval'' 1)(''FireOnce'' 1)(''Active'' 0))' 't.onTimer←''tick''' 't.Active←1 ⋄ {}⎕DQ t' 'r←n' '∇' '∇tick m' 'n+←1' '⎕NQ(⊃m)''Close''' '∇' ':EndClass'
      (⎕NEW c).Run
8
⍝ A callback may clear the workspace.
      {}⎕FX'wipe' '⎕CLEAR' ⋄ 'w'⎕WC'Timer' 1('Event' 'Timer' 'wipe') ⋄ ⎕DQ'w' ⋄ 'not reached'
      ⎕DL 0.01 ⋄ (≢⎕WN'.'),⍴⎕DQ'.'
0 0
⍝ What is typed while a form itself has the focus is for its first control, unless the form has a callback for keys.
      'f'⎕WC'Form'('Event' 999 1) ⋄ 'f.l'⎕WC'Label' 'Name' ⋄ 'f.g'⎕WC'Grid'(3 1⍴⍳3) ⋄ 'f.g.n'⎕WC'Edit' ⋄ f.g.Input←f.g.n
      Type←{_←1 ⎕NQ f'GotFocus' ⋄ _←1 ⎕NQ f'KeyPress'⍵ ⋄ _←⎕NQ f 999 ⋄ _←⎕DQ f ⋄ (2 ⎕NQ'.' 'GetFocus')f.g.n.Text f.g.CurCell}
      Type'7'
 #.f.g.n 7 1 1 
      Type'DC'
 #.f.g.n 2 2 1 
      f.onKeyPress←1 ⋄ Type'8'
 #.f 2 2 1 
      'f'⎕WC'Form'('Event' 999 1) ⋄ 'f.a'⎕WC'Edit' 'Mil' ⋄ 1 ⎕NQ¨(f'GotFocus')(f'KeyPress' 'RL') ⋄ ⎕NQ f 999 ⋄ {}⎕DQ f ⋄ f.a.SelText
4 4
