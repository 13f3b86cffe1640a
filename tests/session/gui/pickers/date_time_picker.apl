⍝ DateTimePicker: its value, the fields that the user steps and types, and its calendar.
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'r←No m' '⎕←m ⋄ r←0'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'e Type keys' '{1 ⎕NQ e ''KeyPress'' ⍵}¨keys ⋄ Run'
      _←⎕FX'e Click at' '1 ⎕NQ e ''MouseDown'',at,1 0 ⋄ 1 ⎕NQ e ''MouseUp'',at,1 0 ⋄ Run'
      _←⎕FX'Go to' '1 ⎕NQ to ''GotFocus'' ⋄ Run'
      'f'⎕WC'Form'('Size' 400 600)('Coord' 'Pixel')('Event' 999 1)
      'f.d'⎕WC'DateTimePicker'(10 10)(24 200) ⋄ 1≥|(⊃f.d.DateTime)-f.d.Today
1
      f.d.DateTime←36525 ⋄ f.d.DateTime
36525 0 0 0
      {0::⎕EN ⋄ f.d.DateTime←⍵}¨(36525 13 61 0)(36525 24)(36525 0 0 60)(36525 ¯1)(⍳5)(1 1⍴1)¯109207 'a'
11 11 11 11 5 4 11 11
      'f.e'⎕WC'DateTimePicker'('DateTime'⍬)
DOMAIN ERROR
»      'f.e'⎕WC'DateTimePicker'('DateTime'⍬)
»           ∧
⍝ A field goes round by itself; a shorter month takes its last day.
      f.d.(DateTime FieldType CustomFormat)←(45322 11 59 0)'Custom' 'dddd d MMM yyyy ''at'' h:mm tt'
      f.d.onDateTimeChange←'Log' ⋄ 'f.d'Type'UC' 'DC' 'RC' 'UC'
 #.f.d  DateTimeChange  45323 11 59 0
 #.f.d  DateTimeChange  45322 11 59 0
 #.f.d  DateTimeChange  45351 11 59 0
      f.d.onDateTimeChange←0 ⋄ Shown←{(3↑f.d.IDNToDate⊃f.d.DateTime),1↓f.d.DateTime}
      'f.d'Type'jun 1999 12:75 a' ⋄ Shown ⍬
1999 6 1 0 5 0
      'f.d'Type'/30' ⋄ Shown ⍬
1999 6 30 0 5 0
      f.d.(FieldType DateTime MinDate MaxDate)←'Date' 45322 45300 45330 ⋄ 'f.d'Type'UC' 'UC' ⋄ f.d.DateTime
45324 0 0 0
⍝ The calendar gets the keys while it is down.
      'f.d'⎕WS'Event'('DropDown' 'CloseUp' 'DateTimeChange')'Log' ⋄ f.d.DateTime←45322 8
      'f.d'Click 10 190 ⋄ 'f.d'Type'UC' 'ER'
 f.d  DropDown 
 f.d  DateTimeChange  45315 8 0 0
 f.d  CloseUp 
      'f.d'Click 10 190 ⋄ 'f.d'Type'UC' 'EP'
 f.d  DropDown 
 f.d  CloseUp 
      'f.d'Click 10 190 ⋄ f.d.Visible←0 ⋄ Run ⋄ Run
 f.d  DropDown 
 f.d  CloseUp 
⍝ With a check box there may be no date.
      'f.e'⎕WC'DateTimePicker'(50 10)(24 200)('HasCheckBox' 1)('DateTime'⍬)('Style' 'UpDown') ⋄ ⍴f.e.DateTime
0
      f.e.DateTime←45322 ⋄ f.e.onDateTimeChange←'Log' ⋄ 'f.e'Click 10 8 ⋄ ⍴f.e.DateTime
 #.f.e  DateTimeChange   
0
      'f.e'Click 16 190 ⋄ 'f.e'Click 10 8
 #.f.e  DateTimeChange  45350 0 0 0
 #.f.e  DateTimeChange   
      _←0 ⎕SAVE'pickers'
      ⎕LOAD'pickers'
      f.(d e).DateTime
 45315 8 0 0   
      _←⎕FX'Gone m' '⎕EX''f.d''' ⋄ f.d.(Visible onDropDown onCloseUp)←1 'Gone' 0 ⋄ Run ⋄ 'f.d'Click 10 190 ⋄ ⎕NC'f.d'
0
⍝ What is typed is one text, read over the date that stood there; another one begins when he has left it.
      'f.x'⎕WC'Edit' ''(90 10) ⋄ 'f.t'⎕WC'DateTimePicker'(130 10)(24 200)('FieldType' 'Custom')
      _←⎕FX'format Reads texts;t' 'f.t.(CustomFormat DateTime)←format(45762 8 0 0)' ':For t :In texts' 'Go''f.t'' ⋄ ''f.t''Type t ⋄ Go''f.x''' '⎕←t,''  '',⍕(3↑f.t.IDNToDate⊃f.t.DateTime),2↑1↓f.t.DateTime' ':End'
      'dd.MM.yyyy'Reads '31.05.2025' '15.06.2025' '29.02.2024' '31.04.' '5.6.26' '7.8.20' '1.12.99' '05062026' '1. 2. 3'
31.05.2025  2025 5 31 8 0
15.06.2025  2025 6 15 8 0
29.02.2024  2024 2 29 8 0
31.04.  2024 4 30 8 0
5.6.26  2026 6 5 8 0
7.8.20  2020 8 7 8 0
1.12.99  1999 12 1 8 0
05062026  2026 6 5 8 0
1. 2. 3  2023 2 1 8 0
      'MM/dd/yyyy h:mm tt'Reads '5/31/2025 12:15 a' '12/1/25 7:30 p'
5/31/2025 12:15 a  2025 5 31 0 15
12/1/25 7:30 p  2025 12 1 19 30
⍝ A new text begins in the part that is marked, or behind a full one. Hours are counted to 24.
      'dd.MM.yyyy'Reads '12.05.2026 13.06.2026' '12.05.202613.06.2027' '12.05.20262028' '414' '7 . 8 . 26'
12.05.2026 13.06.2026  2026 6 13 8 0
12.05.202613.06.2027  2027 6 13 8 0
12.05.20262028  2028 5 12 8 0
414  2028 5 14 8 0
7 . 8 . 26  2026 8 7 8 0
      'HH:mm'Reads '830' '105' '1830' '24:00' '14 Uhr 30' '08:3509:45'
830  2025 4 16 8 30
105  2025 4 16 10 5
1830  2025 4 16 18 30
24:00  2025 4 16 0 0
14 Uhr 30  2025 4 16 14 30
08:3509:45  2025 4 16 9 45
      'h:mm tt'Reads '14:30' '9 pm' '12:15' '12 am' '0:30' '24:00'
14:30  2025 4 16 14 30
9 pm  2025 4 16 21 30
12:15  2025 4 16 12 15
12 am  2025 4 16 0 15
0:30  2025 4 16 0 30
24:00  2025 4 16 0 0
      f.t.(DateTime onDateTimeChange)←(45762 14 0 0)'Log' ⋄ Go'f.t' ⋄ 'f.t'Type'03' ⋄ f.t.onDateTimeChange←0
 #.f.t  DateTimeChange  45762 15 0 0
      Time←{⍵,':',⍕2↑1↓f.t.DateTime} ⋄ f.t.(CustomFormat DateTime)←'HH:mm'(45762 8 0 0) ⋄ Go'f.t'
      'f.t'Type'RC' 'UC' 'ER' '1' '5' ⋄ Time'15 into the minutes'
15 into the minutes:8 15
      'f.t'Type'LC' 'RC' '3' '0' '4' '5' ⋄ Time'30, and then 45'
30, and then 45:8 45
      'f.t'Type'LL' '9' ⋄ Time'9 behind Home'
9 behind Home:9 45
      'f.t'Type'RC' 'UC' ⋄ Go'f.x' ⋄ Go'f.t' ⋄ 'f.t'Type'7' ⋄ Time'7 when he is back'
7 when he is back:7 46
      'f.t'Type'RC' 'UC' ⋄ Go'f.t' ⋄ 'f.t'Type'9' ⋄ Time'9 when he is led there anew'
9 when he is led there anew:9 47
⍝ The day's name alone takes no text.
      'c'⎕WC'Clipboard'('Text' '12') ⋄ f.t.CustomFormat←'dddd' ⋄ 'f.t'Type'5' '.' 'RC' 'UC' 'PT' ⋄ f.t.DateTime
45762 9 47 0
