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
1.50|                    
0.00|                    
0.01|                    
10.00|                   
100000000000000000000.00|
      'Numeric' ¯1 Show 1.5 (0.1+0.2) 100 1J¯2
1.5| 
0.3| 
100| 
1J-2|
      'LongNumeric' 1 Show 1234567.5 ¯123456 999.99
1,234,567.5|
-123,456.0| 
1,000.0|    
      'Currency' 0 Show ¯0.5 1234
-$0.50|  
$1234.00|
      'Date' 0 Show 1 36585
01/01/1900|
01/03/2000|
      'LongDate' 0 Show 1 36585
Monday 01 Jan 1900|   
Wednesday 01 Mar 2000|
      'Time' 0 Show 0 43200 46861
00:00:00 AM|
12:00:00 PM|
01:01:01 PM|
      'Numeric' 2 Read '-1.5' '¯2' '+.5' '1,000' '1-' '1.2.3' '1.0,0' '$1' '-' ''
¯1.5 ¯2 0.5 1000 ??????
      'Currency' 2 Read '($1,000.5)' '1-' '$ 3' '1 2' ')1'
¯1000.5 ¯1 3 ??
      'Date' 0 Read '1/1/00' '29-feb-2000' '29/2/1900' '1 1 30' '1 1 29' '1/1' '1/13/00' '1st jan 2000 12:00'
36525 36584 ? 10958 47118 ?? 36525
      'Time' 0 Read '10:00' '12:30:00 AM' '01:00:00 pm' '24:00:00' '1:2:3x'
? 1800 46800 ??
⍝ What doesn't fit can be typed, but no letter into a number: the other keys would be another value.
      'Numeric' 2 Typed '--1a.2.34' '1,0-'
 --1.2.34  1,0- 
      'Numeric' 0 Typed ,⊂'1.5'
 1.5 
      'Currency' 2 Typed '($$1.234)5' '-1x-'
 ($$1.234)5  -1- 
      'Date' 0 Typed '032/13/20255/' '1 fex 00'
 032/13/20255/  1 fex 00 
      'Time' 0 Typed ,⊂'25:61:07 pxm'
 25:61:07 pxm 
      New'Numeric' 2 ⋄ Go f.e ⋄ 1 ⎕NQ f.e 22 'a' ⋄ Go f.b ⋄ Go f.e ⋄ {}{1 ⎕NQ'f.e' 22 ⍵}¨'.5' ⋄ f.e.Value
0.5
⍝ A paste comes whole or not at all.
      'c'⎕WC'Clipboard'('Text' '12345') ⋄ New'Numeric' 2 ⋄ f.e.MaxLength←4 ⋄ 1 ⎕NQ f.e 22 'PT' ⋄ f.e.MaxLength←5 ⋄ ⎕←f.e.Text ⋄ 1 ⎕NQ f.e 22 'PT' ⋄ f.e.Text

12345
⍝ A date can be corrected, however short the program expects it.
      New'Date' 0 ⋄ f.e.(MaxLength Value)←8 45322 ⋄ f.e.SelText←10 11 ⋄ 1 ⎕NQ f.e 22 '5' ⋄ f.e.(Text Value)
 01/02/2025  45688
⍝ Marks that stood in a text don't count once it is being changed; those that the user types do.
      Change←{_←⍎'New''LongNumeric'' 2⋄0' ⋄ f.e.Value←1234567 ⋄ f.e.SelText←⍺ ⋄ _←{1 ⎕NQ'f.e' 22 ⍵}¨⍵ ⋄ f.e.(Text Value)}
      (10 10)Change'8' ⋄ (1 2)Change⊂'DB' ⋄ (10 10)Change',890' ⋄ (1 10)Change'1,5'
 1,234,5678.00  12345678
 ,234,567.00  234567
 1,234,567,890.00  1234567890
 1,5.00  1234567
      'f.e'⎕WC'Edit' ''('FieldType' 'Numeric')('Value' 42) ⋄ f.e.(Text Value)
 42  42
⍝ Without a FieldType the Value is a number if the text is one.
      New'' 0 ⋄ {f.e.Text←⍵ ⋄ ⍴f.e.Value}¨'42' '4 2'
   3 
      f.e.Value←'¯7' ⋄ 1+f.e.Value
¯6
      f.e.Value←7
DOMAIN ERROR
»      f.e.Value←7
»               ∧
      New'Numeric' 2 ⋄ f.e.Value←'abc'
DOMAIN ERROR
»      New'Numeric' 2 ⋄ f.e.Value←'abc'
»                                ∧
      f.e.Value←1 2
LENGTH ERROR
»      f.e.Value←1 2
»               ∧
⍝ Leaving a field formats its text. A bad one is a BadValue and no Change, and the last good Value stays.
      New'Numeric' 2 ⋄ 'f.e'⎕WS'Event'('Change' 'BadValue')'Log' ⋄ Go'f.e' ⋄ 1 ⎕NQ'f.e' 22 '3' ⋄ Go'f.b' ⋄ f.e.Text
 f.e  Change  f.b 
3.00
      Go'f.e' ⋄ f.e.SelText←1 5 ⋄ 1 ⎕NQ'f.e' 22 '-' ⋄ Go'f.b' ⋄ f.e.Value
 f.e  BadValue  f.b 
3
⍝ It doesn't once the user types into a field that the program has emptied.
      Go'f.e' ⋄ f.e.Text←'' ⋄ ⎕←f.e.Value ⋄ 1 ⎕NQ'f.e' 22 '-' ⋄ Go'f.b' ⋄ f.e.Value≡⍬
3
 f.e  BadValue  f.b 
1
      f.e.(ValidIfEmpty Text)←1 '' ⋄ ⍬≡f.e.Value
1
      f.e.Text←'1.25' ⋄ f.e.Decimals←0 ⋄ f.e.Text
1
      f.e.Value←1234 ⋄ f.e.FormatString←'P<£>CF12.2' ⋄ f.e.(Text Value)
 £1,234.00  1234
      f.e.FormatString←'nonsense'
DOMAIN ERROR
»      f.e.FormatString←'nonsense'
»                      ∧
      Go'f.e' ⋄ ⎕←f.e.Text ⋄ Go'f.b' ⋄ f.e.Text
1234
£1,234.00
⍝ A long date is edited as a short one, and doesn't change its century by that.
      New'LongDate' 0 ⋄ f.e.Value←1 ⋄ Go'f.e' ⋄ ⎕←f.e.Text ⋄ Go'f.b' ⋄ f.e.(Text Value)
01/01/1900
 Monday 01 Jan 1900  1
      'f.l'⎕WC'Label'('FieldType' 'Currency')('Value' 2.5) ⋄ f.l.(Caption Value Justify)
 $2.50  2.5  Right 
      ⎕FR←1287 ⋄ ⎕PP←34 ⋄ 'Numeric' ¯1 Show ,÷3 ⋄ f.e.Value
0.3333333333333333333333333333333333|
0.3333333333333333333333333333333333
