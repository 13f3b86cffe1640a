⍝ Spinner: its number, its Items, and the text that stands for them.
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'r←No m' '⎕←m ⋄ r←0'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'e Type keys' '{1 ⎕NQ e ''KeyPress'' ⍵}¨keys ⋄ Run'
      _←⎕FX'e Click at' '1 ⎕NQ e ''MouseDown'',at,1 0 ⋄ 1 ⎕NQ e ''MouseUp'',at,1 0 ⋄ Run'
      _←⎕FX'Go to' '1 ⎕NQ to ''GotFocus'' ⋄ Run'
      'f'⎕WC'Form'('Size' 400 600)('Coord' 'Pixel')('Event' 999 1)
      'f.s'⎕WC'Spinner'('Posn' 10 10)('Size' 24 100) ⋄ 'f.b'⎕WC'Button' ⋄ f.s.(Limits Thumb Text Value ReadOnly)
 0 100  0  0  0 0
      f.s.Items←f.s.Items ⋄ f.s.Limits ⍝ an empty text is no item
0 100
      f.s.Limits←1 10 ⋄ f.s.Thumb←50 ⋄ f.s.(Thumb Text Value Changed)
10  10  10 0
⍝ The arrows and their keys step it; it goes round unless Wrap is 0.
      up←2 88 ⋄ down←18 88 ⋄ f.s.onSpin←'Log' ⋄ 'f.s'Click up ⋄ f.s.(Thumb Text Changed)
 #.f.s  Spin  1 1
1  1  1
      'f.s'Click down ⋄ f.s.Wrap←0 ⋄ 'f.s'Type⊂'UC' ⋄ f.s.Thumb
 #.f.s  Spin  10 ¯1
 #.f.s  Spin  10 1
10
      f.s.onSpin←'No' ⋄ 'f.s'Type⊂'DC' ⋄ f.s.Thumb
 #.f.s  Spin  9 ¯1
10
      f.s.onSpin←0 ⋄ 1 ⎕NQ f.s'Spin' 4 ⋄ f.s.Text
4
      f.s.(Limits Step Decimals Wrap Thumb)←(0 0.3)0.1 1 1 0 ⋄ f.s.onSpin←'Log' ⋄ {⎕NQ'f.s' 'KeyPress' ⍵}¨4⍴⊂'UC' ⋄ Run ⋄ f.s.onSpin←0
 #.f.s  Spin  0.1 0.1
 #.f.s  Spin  0.2 0.1
 #.f.s  Spin  0.3 0.1
 #.f.s  Spin  0 0.1
⍝ What is typed becomes the value, if it is within the limits.
      f.s.(Limits Step Decimals Thumb)←(0 100)1 0 7 ⋄ 'f.s'⎕WS'Event'('BadValue' 'Change' 'KeyError')'Log'
      Go'f.s'
      f.s.Text←'' ⋄ 'f.s'Type'4' 'x' '2' 'UC' ⋄ f.s.(Thumb Text)
 f.s  KeyError x 120 0 0
43  43 
      f.s.Text←'' ⋄ 'f.s'Type'1' '5' '0' 'UC' ⋄ f.s.(Thumb Value Text)
 f.s  BadValue  f.s 
43 43  150 
      f.s.Value←12 ⋄ 'f.s'Type⊂'DC' ⋄ Go'f.b' ⋄ f.s.Thumb
 f.s  Change  f.b 
11
⍝ A callback may give a value another text; a line to run only learns of it.
      f.s.onSetSpinnerText←'⍎told←1' ⋄ f.s.Thumb←2 ⋄ Run ⋄ f.s.Text told
 2  1
      _←⎕FX'm←Floor m' 'm[4]←⊂''floor '',4⊃m' ⋄ f.s.onSetSpinnerText←'Floor' ⋄ f.s.Thumb←3 ⋄ Run ⋄ f.s.Text
floor 3
      'f.s'Type⊂'UC' ⋄ Run ⋄ f.s.(Text Thumb Value)
 floor 4  4 4
      'f.d'⎕WC'Spinner'('FieldType' 'Date')('Limits' 1 50000)('Value' 36525) ⋄ 'f.d'Type⊂'DC' ⋄ f.d.(Text Value)
 31/12/1999  36524
⍝ With Items the value is the number of one.
      'f.i'⎕WC'Spinner'('red' 'green' 'blue')('Thumb' 2) ⋄ f.i.(Text Limits Value ReadOnly)
 green  1 3  2 1
      'f.i'Type'UC' 'UC' 'x' ⋄ f.i.Text
red
      f.i.Value←3 ⋄ f.i.Text
blue
      f.i.Items←10 25 ⋄ f.i.(Text Thumb Value)
 25  2 25
      f.i.Items←2 3⍴'onetwo' ⋄ f.i.Text←'one' ⋄ f.i.Thumb
1
      _←0 ⎕SAVE'spinners'
      ⎕LOAD'spinners'
      f.(s i d).(Text Thumb)
  floor 4  4   one  1   31/12/1999  36524 
      _←⎕FX'Gone m' '⎕EX''f.i''' ⋄ f.i.onSpin←'Gone' ⋄ 'f.i'Type⊂'UC' ⋄ ⎕NC'f.i'
0
