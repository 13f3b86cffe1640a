⍝ Fields with a FieldType, where the user has chosen no locale.
⍝ run with: YY_WINDOW=1930
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'Go to' '1 ⎕NQ to ''GotFocus'' ⋄ Run'
      'f'⎕WC'Form'('Event' 999 1) ⋄ 'f.b'⎕WC'Button'
      _←⎕FX'New t' '''f.e''⎕WC''Edit''(''FieldType''(⊃t))(''Decimals''(2⊃t))'
      _←⎕FX'r←t Show v' 'New t ⋄ r←↑{f.e.Value←⍵ ⋄ f.e.Text,''|''}¨v'
      _←⎕FX'r←t Read v' 'r←{_←⍎''New t⋄0'' ⋄ f.e.Text←⍵ ⋄ ⊃f.e.Value,''?''}¨v'
      _←⎕FX'r←t Typed v' 'r←{_←⍎''New t⋄0'' ⋄ _←{1 ⎕NQ''f.e'' 22 ⍵}¨⍵ ⋄ ,f.e.Text}¨v'
      'Numeric' 2 Show 1.5 ¯0.004 0.005 9.995 1E20
      'Numeric' ¯1 Show 1.5 (0.1+0.2) 100 1J¯2
      'LongNumeric' 1 Show 1234567.5 ¯123456 999.99
      'Currency' 0 Show ¯0.5 1234
      'Date' 0 Show 1 36585
      'LongDate' 0 Show 1 36585
      'Time' 0 Show 0 43200 46861
      'Numeric' 2 Read '-1.5' '¯2' '+.5' '1,000' '1-' '1.2.3' '1.0,0' '$1' '-' ''
      'Currency' 2 Read '($1,000.5)' '1-' '$ 3' '1 2' ')1'
      'Date' 0 Read '1/1/00' '29-feb-2000' '29/2/1900' '1 1 30' '1 1 29' '1/1' '1/13/00'
      'Time' 0 Read '10:00' '12:30:00 AM' '01:00:00 pm' '24:00:00' '1:2:3x'
      'Numeric' 2 Typed '--1a.2.34' '1,0-'
      'Numeric' 0 Typed ,⊂'1.5'
      'Currency' 2 Typed '($$1.234)5' '-1x-'
      'Date' 0 Typed '032/13/999/' '1 fex 00'
      'Time' 0 Typed ,⊂'25:61:07 pxm'
⍝ Without a FieldType the Value is a number if the text is one.
      New'' 0 ⋄ {f.e.Text←⍵ ⋄ ⍴f.e.Value}¨'42' '4 2'
      f.e.Value←'¯7' ⋄ 1+f.e.Value
      f.e.Value←7
      New'Numeric' 2 ⋄ f.e.Value←'abc'
      f.e.Value←1 2
⍝ Leaving a field formats its text. A bad one is a BadValue and no Change, and the last good Value stays.
      New'Numeric' 2 ⋄ 'f.e'⎕WS'Event'('Change' 'BadValue')'Log' ⋄ Go'f.e' ⋄ 1 ⎕NQ'f.e' 22 '3' ⋄ Go'f.b' ⋄ f.e.Text
      Go'f.e' ⋄ f.e.Text←'' ⋄ 1 ⎕NQ'f.e' 22 '-' ⋄ Go'f.b' ⋄ f.e.Value
      f.e.(ValidIfEmpty Text)←1 '' ⋄ ⍬≡f.e.Value
      f.e.Text←'1.25' ⋄ f.e.Decimals←0 ⋄ f.e.Text
      f.e.Value←1234 ⋄ f.e.FormatString←'P<£>CF12.2' ⋄ f.e.(Text Value)
      f.e.FormatString←'nonsense'
      Go'f.e' ⋄ ⎕←f.e.Text ⋄ Go'f.b' ⋄ f.e.Text
⍝ A long date is edited as a short one, and doesn't change its century by that.
      New'LongDate' 0 ⋄ f.e.Value←1 ⋄ Go'f.e' ⋄ ⎕←f.e.Text ⋄ Go'f.b' ⋄ f.e.(Text Value)
      'f.l'⎕WC'Label'('FieldType' 'Currency')('Value' 2.5) ⋄ f.l.(Caption Value Justify)
      ⎕FR←1287 ⋄ ⎕PP←34 ⋄ 'Numeric' ¯1 Show ,÷3 ⋄ f.e.Value
