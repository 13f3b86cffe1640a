⍝ Calendar: selecting days, what lies where, and bold days.
      _←⎕FX'Log m' '⎕←m'
      _←⎕FX'r←No m' '⎕←m ⋄ r←0'
      _←⎕FX'Run' '⎕NQ ''f'' 999' '{}⎕DQ ''f'''
      _←⎕FX'e Type keys' '{1 ⎕NQ e ''KeyPress'' ⍵}¨keys ⋄ Run'
      _←⎕FX'e Click at' '1 ⎕NQ e ''MouseDown'',at,1 0 ⋄ 1 ⎕NQ e ''MouseUp'',at,1 0 ⋄ Run'
      _←⎕FX'Go to' '1 ⎕NQ to ''GotFocus'' ⋄ Run'
      'f'⎕WC'Form'('Size' 400 600)('Coord' 'Pixel')('Event' 999 1)
      'f.c'⎕WC'Calendar'(0 0)('SelDate' 45350)('Today' 45337) ⋄ f.c.(SelDate Today FirstDay MaxSelCount MonthDelta)
45350 45337 0 7   
      (f.c.Size≡f.c.GetMinSize),f.c.GetVisibleRange
1 45319 45360
      f.c.FirstDay←6 ⋄ f.c.GetVisibleRange ⋄ f.c.FirstDay←0
45318 45359
      f.c.SelDate←45350 45351
DOMAIN ERROR: There was an error processing the property SelDate
»      f.c.SelDate←45350 45351
»                 ∧
      f.c.SelDate←¯109207
DOMAIN ERROR: Invalid SelDate value
»      f.c.SelDate←¯109207
»                 ∧
      f.c.SelDate←¯109206 ¯109206 ⋄ f.c.IDNToDate f.c.SelDate
1601 1 1 0
      f.c.CalendarCols←0 0 0
LENGTH ERROR: Invalid CalendarCols value
»      f.c.CalendarCols←0 0 0
»                      ∧
      f.c.CalendarCols←0 0(255 0 0)¯3 0 0 ⋄ f.c.CalendarCols
0 0  255 0 0  ¯3 0 0
⍝ The selection stays within MinDate and MaxDate.
      f.c.(MinDate MaxDate)←45000 46000 ⋄ f.c.SelDate
45000
      f.c.MaxDate←44000
DOMAIN ERROR
»      f.c.MaxDate←44000
»                 ∧
⍝ The user's changes raise SelDateChange, the program's don't.
      f.c.onSelDateChange←'Log' ⋄ f.c.SelDate←45322 ⋄ Run
      'f.c'Type'RC' 'DC' 'DS' 'US' 'RL' ⋄ f.c.SelDate
 #.f.c  SelDateChange  45323 45323
 #.f.c  SelDateChange  45330 45330
 #.f.c  SelDateChange  45359 45359
 #.f.c  SelDateChange  45330 45330
 #.f.c  SelDateChange  45350 45350
45350
⍝ Areas: a day, one of the next and of the last month, a weekday, the title and its month, the two buttons.
      f.c.(Size HasToday)←(260 280)0 ⋄ f.c.(onSelDateChange onCalendarDown)←0 'Log'
      'f.c'Click 205 140 ⋄ f.c.SelDate
 #.f.c  CalendarDown  45350 1 0 2
45350
      _←⎕FX'Try at' 'f.c.SelDate←45350 ⋄ ''f.c''Click at' ⋄ Try¨(240 260)(80 20)(45 60)(10 50)(10 10)(10 270)
 #.f.c  CalendarDown  45360 1 0 3
 #.f.c  CalendarDown  45319 1 0 4
 #.f.c  CalendarDown  1 1 0 5
 #.f.c  CalendarDown  0 1 0 7
 #.f.c  CalendarDown  0 1 0 9
 #.f.c  CalendarDown  0 1 0 8
      f.c.(onCalendarDown MonthDelta SelDate)←0 3 45350 ⋄ 'f.c'Click 10 270 ⋄ 3↑f.c.IDNToDate 7+⊃f.c.GetVisibleRange
2024 5 6
⍝ A range is at most MaxSelCount days long; Shift extends it. A wide Calendar shows several months.
      'f.m'⎕WC'Calendar'('Style' 'Multi')('MaxSelCount' 3)('SelDate' 45340 45350) ⋄ f.m.SelDate
45340 45342
      f.m.SelDate←45340 ⋄ 1 ⎕NQ f.m'KeyPress' '' 0 37 1 ⋄ f.m.SelDate
45339 45340
      f.m.Size←1 2.1×f.m.GetMinSize ⋄ f.m.GetVisibleRange
45319 45388
⍝ GetDayStates asks for the bold days; those of months that still show are kept.
      _←⎕FX'm←Bold m' '⎕←2↓m ⋄ m[5]←⊂45325 45352 1' ⋄ f.c.SelDate←45350 ⋄ f.c.onGetDayStates←'Bold' ⋄ Run
45319 45360   
      f.c.SelDate←45360 ⋄ Run
45347 45388  45352 
      2 ⎕NQ f.c'GetDayStates' 0 0(2 2⍴1)
DOMAIN ERROR
»      2 ⎕NQ f.c'GetDayStates' 0 0(2 2⍴1)
»        ∧
      f.c.onGetDayStates←0
      _←0 ⎕SAVE'calendars'
      ⎕LOAD'calendars'
      f.(c m).SelDate
45360  45339 45340 
      _←⎕FX'Gone m' '⎕EX''f.c''' ⋄ f.c.onCalendarDown←'Gone' ⋄ 'f.c'Click 205 140 ⋄ ⎕NC'f.c'
0
