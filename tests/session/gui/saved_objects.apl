⍝ Objects come back from a file with their properties, bindings, order and unnamed children.
      'T'⎕WC'Timer' 500('Active' 0)('Data'(1 2)'x')('Event' 'Timer' 'T.tick' 7)
      'T.z'⎕WC'Timer' ⋄ 'T.'⎕WC'Timer' 44 ⋄ 'T.a'⎕WC'Timer' ⋄ T.Interval←600 ⋄ '.'⎕WS'Data' 'root'
      i←⎕NEW'Timer'(,⊂'Interval' 33) ⋄ kept←⎕OR'T'
      '⎕SE.s'⎕WC'Timer' ⋄ ⎕SE.s.Interval←22
      show←{⍵.(Interval Active Data onTimer),⊂(⎕WN ⍵).Interval}
      {}0 ⎕SAVE'objects'
      )CLEAR
clear ws
      (≢⎕WN #),(≢'.'⎕WG'Data'),⎕SE.s.Interval
0 0 22
      ⎕LOAD'objects'
      show T
600 0   1 2 x   tick  7  1000 44 1000 
      (⎕WN'T'),('.'⎕WG'Data')i.Interval ⎕SE.s.Interval(≢⎕WN #)
 T.z  T.a  root  33 22 2
⍝ A Timer of ⎕SE ticks on, though its event waited in the workspace before.
      '⎕SE.t'⎕WC'Timer' 10('Event' 'Timer' 1) ⋄ {}⎕DL 0.1 ⋄ ⎕LOAD'objects'
      2↑⎕DQ'⎕SE.t' ⋄ ⎕EX'⎕SE.t'
 ⎕SE.t  Timer 
⍝ Copies are objects of their own, whose names lead into the copy.
      'U'⎕WC T ⋄ 'V'⎕WC kept ⋄ 'W'⎕NS T ⋄ U.Data←0
      show U
600 0 0   tick  7  1000 44 1000 
      (T V W).(Data onTimer)
   1 2 x   tick  7     1 2 x   tick  7     1 2 x   tick  7  
      ⎕WN'V'
 V.z  V.a 
      )CLEAR
clear ws
      'T'⎕WC'Timer' ⋄ 'T'⎕CY'objects' ⋄ 'show'⎕CY'objects'
      show T
600 0   1 2 x   tick  7  1000 44 1000 
      ⎕WN #
 #.T 
⍝ So do those that come from a file into another namespace, as far as what they name comes along.
      {}⎕FX,⊂'tick' ⋄ 'P'⎕WC'Timer' 0('Event'(1001 'tick')(1002 'P.inner')(1003 'show')) ⋄ {}0 ⎕SAVE'moved'
      'home'⎕NS'' ⋄ 'P' 'tick'home.⎕CY'moved' ⋄ 2⊃¨'home.P'⎕WG'Event'
 home.tick  home.P.inner  show 
⍝ From the serialised form and from a component file comes a copy, whether the object itself was written or its ⎕OR.
      t←'parts'⎕FCREATE 0 ⋄ {}(⎕OR'T')⎕FAPPEND t ⋄ 'X'⎕WC ⎕FREAD t 1 ⋄ ⎕FUNTIE t ⋄ show X
600 0   1 2 x   tick  7  1000 44 1000 
      'home.T'⎕WC T ⋄ home.T.v←5 ⋄ back←0(220⌶)1(220⌶)home ⋄ ⍴⎕WN back
0
      'away'⎕NS back ⋄ away.T.v,away.T.Interval,away.T.onTimer
5 600  away.T.tick  7
      'Y'⎕WC 0(220⌶)1(220⌶)0(220⌶)1(220⌶)T ⋄ Y.Interval
600
⍝ What is read passes the checks of ⎕WC.
      T.Interval←77 ⋄ b←1(220⌶)T ⋄ b[⍸(b=77)∧0=1⌽b]←¯77 ⋄ {}2107⌶1 ⋄ 'Z'⎕WC 0(220⌶)b
#.Z                                              (Timer). Could not rebuild object
      b[⍸(⎕UCS'Timer')⍷b]←⎕UCS'X' ⋄ {0::⎕DMX.Message ⋄ 0(220⌶)⍵}b
Incoming array is invalid
⍝ Older files have dates without a century, and don't tell what the text of a field means.
      'f'⎕WC'Form' ⋄ 'f.d'⎕WC'Edit'('FieldType' 'Date')('Value' 12920) ⋄ f.d.Text←'17/05/35'
      b←1(220⌶)f.d ⋄ b[⍸(b=¯51)∧1=1⌽b]←¯50 ⋄ 'f.d'⎕WC 0(220⌶)b ⋄ f.d.(Text Value) ⋄ ⎕EX'f'
 17/05/1935  12920
⍝ Documents keep their order, and references into a form lead into its copy.
      'f'⎕WC'Form' ⋄ 'f.c'⎕WC'MDIClient' ⋄ {('f.c.',⍵)⎕WC'SubForm'}¨'abc' ⋄ f.c.MDIActive←'f.c.b' ⋄ f.c.MDIActive←'f.c.a'
      f.c.a.HintObj←f.c.b ⋄ 'g'⎕WC f ⋄ g.c.MDIActive g.c.a.HintObj
 #.g.c.a  g.c.b 
      ⎕EX'g.c.a' ⋄ g.c.MDIActive ⋄ ⎕EX¨'fg'
#.g.c.b
⍝ They run again, and hear that they are not new.
      {}⎕FX'note m' '⎕←m' ⋄ 'R'⎕WC'Timer' 1('Event'('Timer' 1)('Create' 'note')) ⋄ {}⎕DQ'R' ⋄ {}0 ⎕SAVE'running'
 R  Create  1
      ⎕LOAD'running'
      ⎕DQ'R'
 R  Create  0
⍝ A serialised Grid keeps what its methods gave it.
      'f'⎕WC'Form' ⋄ 'f.g'⎕WC'Grid'(3 2⍴⍳6)('RowTreeDepth' 0 1 0) ⋄ f.g.AddComment 3 2 'mind' ⋄ {}f.g.LockColumns 2 ⋄ f.g.RowSetVisibleDepth 0
      'g'⎕WC 0(220⌶)1(220⌶)f ⋄ 3↑g.g.GetComment 3 2 ⋄ ,g.g.LockColumns ⊂⍬ ⋄ g.g.RowHiddenDepth
3 2  mind 
2 2
0 1 0
⍝ A ⎕DQ that an error in a callback has suspended still waits when the workspace comes back.
⍝ (not compiled)
      )CLEAR
clear ws
      'T'⎕WC'Timer' 1000000('Event' 1001 'tick') ⋄ n←⍬ ⋄ {}⎕FX'run' '⎕NQ''T'' 1001 1' '⎕DQ''T''' '''ended'' n' ⋄ {}⎕FX'tick m' 'n,←m[3]' '∘'
      run
SYNTAX ERROR
tick[2] ∘
»        ∧
      {}⎕SAVE'suspended'
      ⎕LOAD'suspended'
      {}⎕FX'tick m' 'n,←m[3]' '⎕NQ''T'' 1001 2' '→(m[3]=1)/0' '⎕EX''T'''
      →⎕LC
 ended  1 2 
⍝ What was queued by ⎕NQ waits in the saved workspace too.
      )CLEAR
clear ws
      n←⍬ ⋄ {}⎕FX'tick m' 'n,←m[3] ⋄ →(m[3]=1)/0 ⋄ ⎕EX''T''' ⋄ {}⎕FX'run' '''T''⎕WC''Timer'' 1000000(''Event'' 1001 ''tick'')' '⎕NQ¨(''T'' 1001 1)(''T'' 1001 2)' '{}⎕SAVE''waits''' '⎕DQ''T''' '''ended'' n'
      run
 ended  1 2 
      ⎕LOAD'waits'
 ended  1 2 
⍝ A copy without a name has callbacks with their space, and refers to what lies in it.
      )CLEAR
clear ws
      'Q'⎕WC'Font' 'DejaVu Sans Mono' 30 ⋄ 'f'⎕WC'Form'('Event' 'Close' 'f.b.hit') ⋄ 'f.q'⎕WC'Font' 'DejaVu Sans Mono' 20 ⋄ 'f.b'⎕WC'Button'('FontObj' 'f.q')('Event' 'Select' 'f.b.hit')
      'f.o'⎕WC'Button'('FontObj' 'Q')('Event' 'Select' 'hit') ⋄ _←f.b.⎕FX'hit m' '⎕←''hit'',in' ⋄ f.b.in←1 ⋄ hit←{⎕←'outer'}
      G←⎕NS f ⋄ G.b.in←2 ⋄ G.q.Size←30 ⋄ G.b.FontObj≡G.q ⋄ f.b.FontObj ⋄ G.o.FontObj
1
f.q
Q
      {}⎕NQ¨(G.b'Select')(G.o'Select')(G'Close') ⋄ {}⎕DQ G
hit 2
outer
hit 2
⍝ So has a copy of that copy.
      H←⎕NS ⎕NS f ⋄ 'K'⎕NS H ⋄ H.b.in←3 ⋄ K.b.in←4 ⋄ (H.b.FontObj≡H.q)K.b.FontObj
1  K.q 
      {}⎕NQ¨(H.b'Select')(H'Close') ⋄ {}⎕DQ H ⋄ {}⎕NQ¨(K.b'Select')(K'Close') ⋄ {}⎕DQ K
hit 3
hit 3
hit 4
hit 4
      n←≢⎕WN # ⋄ ⎕EX¨'G' 'f' 'hit' ⋄ n
2
⍝ An MDIClient that fills its form goes on giving way to bars.
      ⎕EX'f' ⋄ 'f'⎕WC'Form'('Coord' 'Pixel')('Size' 300 400) ⋄ 'f.m'⎕WC'MDIClient' ⋄ {}0 ⎕SAVE'client' ⋄ ⎕EX'f' ⋄ 'f'⎕CY'client'
      'f.t'⎕WC'ToolBar' ⋄ f.m.(Posn Size)
 30 0  270 400 
