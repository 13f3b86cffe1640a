⍝ ⎕DT: forms that Python's calendar doesn't have, defaults, and what is refused. See also programs/dates_test.py.
      why←{0::⎕DMX.(EM,': ',60↑Message) ⋄ ⍎⍵}
      ⎕PP←17
      40 1⎕DT 59 60 61
59 60 60
      1 40⎕DT 59 60
59 61
      ¯1 33⎕DT⊂1899 12 29 6
¯1.25
      33 ¯1⎕DT ¯1.25
 1899 12 29 6 0 0 0 
      2 2⎕DT 1 2 59 ¯1
1 2 59 ¯1
      ¯1 30⎕DT⊂2050 1 1 0 0 3
2350972929
      50 ¯3⎕DT 2451545.1
 2000 1 1 14 24 0 0 
      ¯1⎕DT ⍬(,2024)(2024 2)1.5
 1 1 1 0 0 0 0  2024 1 1 0 0 0 0  2024 2 1 0 0 0 0  1900 1 1 12 0 0 0 
      ¯20 ¯10⎕DT⊂⍬
 1 1 0 0 0 0 
      1⎕DT 2 2⍴⊂1900 1 2 12
2.5 2.5
2.5 2.5
      ⍴¯11⎕DT 0 3⍴0
0 3
      ⊃¯30⎕DT ⍬
0 0 0 0
      1 10{⎕DR ⍺⎕DT ⍵}¨0.5
645 1287
      {⎕FR←1287 ⋄ ⎕PP←34 ⋄ ⍕1 ¯3⎕DT 1⎕DT ¯3 1⎕DT⊂⍵}3999 12 31 23 59 59 999999999
 3999 12 31 23 59 59 999999999 
      ⌊0.5+24×{1↓⍵-⊃⍵}1⎕DT'ZAIKMNY'
1 9 10 12 ¯1 ¯12
      (⊃1⎕DT'J'){1>|⍺-⍵}1⎕DT⊂⎕TS
1
      0⎕DT(2024 2 29)(2024 2 30)(1900 2 29)(4000 2 28)(4000 2 29)(2024 1 1 24)(2024 1 1 0 0 0 1000)(2024 ¯1)(2024 1.5)
1 0 0 1 0 0 0 0 0
      0⎕DT'Z' 'z' 'ab' # 1J1 1E300 ¯1E300(⊂1 2)(2 2⍴1)(8⍴1)
1 0 0 0 0 0 0 0 0 0
      0⎕DT #
0
      ¯11 0⎕DT(2020 53 7)(2021 53 1)(2021 0 1)(2021 1 8)(2021 1 0)(2021 2E9 1)
1 0 0 0 0 0
      ¯10 0⎕DT(2024 366)(2023 366)(2023 0)
1 0 0
      60 0⎕DT 20240229.235959 20240229.2359595 20240230 ¯1 1E30
1 0 0 0 0
      ↑why¨'1 2 3⎕DT 1' '(1 1⍴1)⎕DT 1' '1.5⎕DT 1' '0 1⎕DT 1' '1 99⎕DT 1' '1⎕DT #' '¯1 1⎕DT 5' '1 1⎕DT⊂1 2' '20 1⎕DT 0.5'
LENGTH ERROR: Invalid left argument                                       
RANK ERROR: Invalid left argument                                         
DOMAIN ERROR: Invalid left argument                                       
DOMAIN ERROR: Invalid input date-time type specification                  
DOMAIN ERROR: Invalid output date-time type specification                 
DOMAIN ERROR: Invalid date-time                                           
DOMAIN ERROR: Invalid date-time                                           
DOMAIN ERROR: Invalid date-time                                           
DOMAIN ERROR: Invalid date-time                                           
      ↑why¨'1⎕DT⊂8⍴1' '1⎕DT⊂1 1⍴1' '¯1⎕DT 1E6' '1⎕DT ¯3E6' '¯1 31⎕DT⊂1600 1 1' '¯30⎕DT ¯1' '30⎕DT⊂1979 12 31'
LENGTH ERROR: Invalid date-time                                           
RANK ERROR: Invalid date-time                                             
DOMAIN ERROR: Date-times which have year, month and day components or are 
DOMAIN ERROR: Date-times must not be before 24 November -4714 in the Prole
DOMAIN ERROR: Time number type does not allow negative values             
DOMAIN ERROR: Time number type does not allow negative values             
DOMAIN ERROR: Invalid date-time                                           
      ¯1(1201⌶)⊂2024 3 1 0 30
2024 2 29 23 30 0 0
      87600(1201⌶)⊂2024 3 1 0 30 0 7
2034 2 27 0 30 0 7
      ↑why¨'1(1201⌶)2024 3 1' '1.5(1201⌶)⊂2024 3 1' '1(1201⌶)⊂2024 13' '¯2E9(1201⌶)⊂2024 3 1'
LENGTH ERROR: Invalid right argument                                      
DOMAIN ERROR: Invalid left argument                                       
DOMAIN ERROR: Invalid date-time                                           
DOMAIN ERROR: Date-times which have year, month and day components or are 
      fmt←1200⌶
      day←1⎕DT⊂2021 1 3 15 4 5 678
      ↑'YYYY-MM-DD' 'D/M/YY' '[_D|_M|_y|_w|_h|_t|_m|_s]' 'd y yy w ww WW WWWW' 't tt pp P f ff ffffff' '%ISO%'{⊃⍺ fmt ⍵}¨day
2021-01-03                
3/1/21                    
[ 3| 1|  3|53|15| 3| 4| 5]
7 3 003 53 53 20 2020     
3 03 pm P 6 67 678000     
2021-01-03T15:04:05       
      ↑'Dddd, Mmmm Doo' 'DDD ddd _dd MMMM mmm O OO' 'r R rr RRRR' '"Week" w, ''it''''s'' 1→2'{⊃⍺ fmt ⍵}¨day
Sunday, January 3rd         
SUN sun Sun JANUARY jan R RD
iii III i MMXXI             
Week 53, it's 1→2           
      'Doo'fmt 1 2 3 4 11 12 13 21 22 23 31
 1st  2nd  3rd  4th  11th  12th  13th  21st  22nd  23rd  31st 
      'Dddd Doo Mmmm'(fmt⍠'Language' 'fr_CA')1 2
 Lundi 1er Janvier  Mardi 2 Janvier 
      'Mmmm __de__Mmmm[pp] __el_GR__MMMM pp'fmt 1 32
 January Januar[] ΙΑΝΟΥΆΡΙΟΣ πμ  February Februar[] ΦΕΒΡΟΥΆΡΙΟΣ πμ 
⍝ What was calculated may just miss its second, but keeps its microseconds.
      late←(1⎕DT⊂2024 12 24 0 5)+÷24 ⋄ ('hh:mm'fmt late),('hh:mm:ss.ffffff'fmt late),(¯1⎕DT late),¯2⎕DT late
 01:05  01:04:59.999999  2024 12 24 1 5 0 0  2024 12 24 1 4 59 999999 
      (0 2⍴⊂'')≡'Q'fmt 0 2⍴0
1
      ↑why¨{'''',⍵,'''fmt 1'}¨'dd' 'Q' 'Mm' 'x_' '_' '_1' '$' '"never ends, however long' '%ISO' '%Foo%' '__xx__' '__de_' '__DE__'
DOMAIN ERROR: Invalid substitution 'dd' in format string                  
DOMAIN ERROR: Invalid substitution 'Q' in format string                   
DOMAIN ERROR: Invalid substitution 'Mm' in format string                  
DOMAIN ERROR: Invalid substitution 'x' in format string                   
DOMAIN ERROR: Invalid substitution '_' in format string                   
DOMAIN ERROR: Invalid substitution '_1' in format string                  
DOMAIN ERROR: Invalid character '$' in format string                      
DOMAIN ERROR: Unterminated string "never ends, ... in format string       
DOMAIN ERROR: Invalid predefined pattern declaration '%ISO' in format stri
VALUE ERROR: 'Foo' is not defined in the dictionary                       
DOMAIN ERROR: Unknown language 'xx'                                       
DOMAIN ERROR: Invalid language declaration '__de_' in format string       
DOMAIN ERROR: Invalid language declaration '__DE__' in format string      
      ↑why¨'1 fmt 1' '(1 1⍴''D'')fmt 1' '''D''fmt''1''' '''D''fmt 1E6' '''D''(fmt⍠''Language'' ''eng'')1' '''D''(fmt⍠''Dictionary'' 1)1'
DOMAIN ERROR: Invalid format string                                       
RANK ERROR: Invalid format string                                         
DOMAIN ERROR: Invalid date-time                                           
DOMAIN ERROR: Date-times which have year, month and day components or are 
LENGTH ERROR: 'Language' option value is invalid                          
DOMAIN ERROR: 'Dictionary' option value is not a namespace                
      d←⎕NS ⍬ ⋄ 'en' 'cy' 'cy_GB' 'Patterns.Global' 'Patterns.cy'd.⎕NS¨⊂⍬
      d.en.(MorningAfternoon Ordinals)←('PM' 'AM')'°'
      d.cy.(MonthNames WeekdayNames)←('Ionawr' 'Chwefror')(7⍴⊂'dydd llun') ⋄ d.cy_GB.MonthNames←,⊂300⍴'é'
      d.Patterns.Global.(Short Loop Bad)←'D/M' '%Short%' 5 ⋄ d.Patterns.cy.Short←'Mmmm'
      own←fmt⍠'Dictionary'd
      'P Doo %Short% __cy__%Short% Dddd'own 1 32.5
 A 1° 1/1 Ionawr Dydd Llun  P 1° 1/2 Chwefror Dydd Llun 
      ≢⊃'__cy_GB__Mmmm'own 1
300
      ↑why¨{'''',⍵,'''own 61'}¨'%Loop%' '%Bad%' '__cy__Mmmm' '__cy__Mmm' '%#.day%'
DOMAIN ERROR: Predefined pattern declarations must not be nested          
DOMAIN ERROR: 'Bad' in the dictionary is malformed                        
LENGTH ERROR: 'MonthNames' in the dictionary is malformed                 
VALUE ERROR: 'ShortMonthNames' is not defined in the dictionary           
VALUE ERROR: '#.day' is not defined in the dictionary                     
      d.de←1 ⋄ why'''__de__''own 1'
DOMAIN ERROR: 'de' in the dictionary is not a namespace                   
