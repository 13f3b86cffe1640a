⍝ The C library: numbers, texts, structures and buffers.
      ⎕←⎕NA'I4 libc.so.6∣abs I4'
abs
      abs ¯3
3
      (abs¨¯1 2 ¯3),⎕NC⊂'abs'
1 2 3 3.6
      abs ⋄ ⊃⎕AT'abs'
∇abs
1 1 0
      'power'⎕NA'F8 libm.so.6|pow F8 F8' ⋄ power 2 0.5
1.414213562
      ⎕NA'F4 libm.so.6|fabsf F4' ⋄ fabsf ¯1.5
1.5
      ⎕NA'F8 libm.so.6|frexp F8 >I4' ⋄ frexp 48 0
0.75 6
      ⎕NA'U8 libc.so.6|strlen <0UTF8' ⋄ strlen¨⊂¨'' 'a' 'ab⍳'('a',⎕UCS 128512)
0 1 5 5
      ⎕NA'I4 libc.so.6|snprintf >0C P <0C I4 F8 <0C' ⋄ snprintf 40 40 '%d %.2f %s' 7 2.5 'ok'
9  7 2.50 ok 
      ⎕NA'libc.so.6|gmtime_r <I8 >{I4[3] I4 I4 I4 I4[3] I1[4] I8 P}' ⋄ 4↑gmtime_r 1E9 0
 40 46 1  9 8 101
      ⎕NA'I4 libc.so.6|getpid' ⋄ getpid=getpid+0 1
1 0
      'tz'⎕NA'libc.so.6|tzset' ⋄ ⍬≡tz
1
      ⎕NA'libz.so.1|compress >U1[] =U8 <C[] U8' ⋄ ⎕NA'libz.so.1|uncompress >C[] =U8 <U1[] U8'
      (packed n)←compress 100 100(1000⍴'abc')1000 ⋄ n<30
1
      ((1000⍴'abc')1000)≡uncompress 1000 1000(n↑packed)n
1
⍝ What goes in comes out, in every type and form.
      via←{f←0⊣'m'⎕NA'libc.so.6|memcpy ',⍺ ⋄ m ⍵}
      {v←⊃⌽⍵ ⋄ v≡('>',t,'[] <',(t←⊃⍵),'[] P')via(≢v)v((≢v)×⊃1↓⍵)}¨('I1' 1(¯128 127))('U1' 1(0 255))('I2' 2(¯32768 32767))('U2' 2(0 65535))('I' 4(0 1))('U' 4(0 4294967295))('I8' 8(¯1 1×2*62))('P' 8(0,2*63))('F4' 4(0.5 ¯2))('F' 8(0.1 1E300))('J' 16(1J2 3))('D' 16(1 2.5))('C' 1 'aÿ')('T' 2 'a⍳')('C4' 4('a',⎕UCS 128512))
1 1 1 1 1 1 1 1 1 1 1 1 1 1 1
      '>U1[] <#C[] P'via 4 'abc' 4
3 97 98 99
      ⎕UCS'>#C[] <U1[] P'via 5(200 97 98 0 0 0)6
97 98 0 0 0
      '>#F8[] <#F8[] P'via 5(1.5 2.5)24
1.5 2.5
      '>0I2[] <I2[] P'via 4(1 2 0 4)8
1 2
      ≡'>0C[9] <0C P'via 0(,'a')2
0
      '>U2[] <0UTF16 P'via 4('a',⎕UCS 128512)8
97 55357 56832 0
      ⎕UCS'>0UTF16 <U2[] P'via 3(55357 56832 97)6
128512 97
      '>UTF8[] <U1[] P'via 2(226 141 179 97 98)5
⍳a
      '={I2 C[2]}[] <{I2 C[2]} P'via((1 'ab')(2 'cd'))(9 'xy')4
 9  xy   2  cd  
      '>{I1 {I1 I1}[2]} <I1[] P'via 0(⍳5)5
1   2 3  4 5  
      ⍬≡'>I4[] <I4[] P'via 0 ⍬ 0
1
      '>I4[] <I4[] P'via 2(,7)4
7 0
⍝ By value: narrow numbers are widened by their own sign, and structures go whole.
      ⎕PP←34 ⋄ same←{f←0⊣'s'⎕NA ⍺,' libsamples|',(⎕C ⍺),' ',⍺ ⋄ s ⍵}
      'I1' 'U1' 'I2' 'U2' 'U4' 'F4'same¨¯128 255 ¯32768 65535 4294967295 0.25
¯128 255 ¯32768 65535 4294967295 0.25
      ⎕FR←1287
      'I8' 'U8'same¨¯9223372036854775808 18446744073709551615 ⋄ ⎕FR←645 ⋄ ⎕PP←10
¯9223372036854775808 18446744073709551615
      ⎕NA'I4 libsamples|unsigned_was_widened U1' ⋄ unsigned_was_widened 200
200
      ⎕NA'F8 libsamples|many I F I F4 I I I I I F' ⋄ many ⍳10
385
      ⎕NA'F8 libsamples|parts J' ⋄ parts 3J4
34
      ⎕NA'F8 libsamples|by_value {I4 F4 F8[2]} I4' ⋄ by_value(1 2(3 4))10
100
      ⎕NA'F8 libsamples|in_last_register F8 I I I I I {I8 F8}' ⋄ in_last_register 0.5 1 2 3 4 5(7 0.25)
11.25
      ⎕NA'I4 "libsamples".C32|greet*' ⋄ greet
7
      ⎕NA'I4 libsamples.32|round_upwards' ⋄ x←round_upwards ⋄ 0=(x+x×1E¯30)-x
1
⍝ Each APL thread has its own errno.
      ⎕NA'I4 libc.so.6|close I4' ⋄ ⎕NA'P libc.so.6|__errno_location' ⋄ 'peek'⎕NA'libc.so.6|memcpy >I4 P P'
      errno←{peek 0 __errno_location 4} ⋄ {}close ¯1 ⋄ (⎕TSYNC errno&0),errno 0
0 9
⍝ Arguments that do not fit.
      try←{0::⎕EN ⋄ ⍺ ⍺⍺ ⍵}
      'I1' 'U1' 'I2' 'U2' 'U4' 'U4' 'I8' 'U8' 'F4' 'I1' 'U8' 'I1' 'I1'same try¨128 ¯1 32768 65536 4294967296 0.5(2*63)¯1 1E39 'a' 'a' #(1 1⍴1)
11 11 11 11 11 11 11 11 11 11 11 11 4
      'U4' 'I1' 'I8'same¨¯1E¯15(1+1E¯15)(3-1E¯15)
0 1 3
      (⊂'>C[] <C[2] P')via try¨(2 'abc' 0)(2 'a' 0)(2(1 2)0)(2 'a⍳' 0)(¯1 'ab' 0)(0.5 'ab' 0)(1E18 'ab' 0)(2(2 1⍴'ab')0)(2 'ab')
5 5 11 11 11 11 10 4 5
      '>C <#C[] P'via try 0(300⍴'a')0
5
      '>F8 <I4[] P'via try 0(¯1 ¯1)8
11
      '>#I1[] <I1 P'via try 3 ¯1 1
10
      1 abs 2
SYNTAX ERROR: The function does not take a left argument
»      1 abs 2
»        ∧
⍝ Declarations that are refused.
      ⎕NA'I4 libc.so.6|abs I3'
DOMAIN ERROR: Bad parameter specification: ⎕NA errored at I4 libc.so.6|abs I3 - invalid specification
»      ⎕NA'I4 libc.so.6|abs I3'
»      ∧
      why←{0::(⍕⎕EN),' ',{(1-⌊/(≢⍵),¯1+(⌽' - '⍷⍵)⍳1)↑⍵}' ',⎕DMX.Message ⋄ ⎕NA ⍵}
      ↑why¨'abs' 'I4 abs' ' |abs' '"libc|abs' '"libc"x|abs' 'libc|' 'libc|$' '<I4 l|f' 'I4[2] l|f' 'UTF8 l|f' 'A l|f'
11  no |                              
11  the | is absent                   
11  no |                              
11  mismatched ""                     
11  | expected sooner                 
11  no function name                  
11  invalid function name             
11  result specification can't use <=>
11  result specification can't use [] 
11  UTF needs <=>                     
11  A or Z or PP needs <=>            
      ↑why¨'l|f '∘,¨'0C' 'X' 'F2' 'P8' '<0A' '&<PP' '<UTF' '{I4' '{<I4}' '{I4[]}' '{}' '<A[]' '<I[' '<I[0]' '<I[2 2]' 'I4}'
11  0 or # must be preceded by one of <=>     
11  invalid type letter                       
11  invalid width                             
11  A or P or Z or PP must not specify a width
11  A or Z or PP can't use 0 or #             
11  PP cannot be asynchronous                 
11  UTF must specify a width                  
11  mismatched {}                             
11  <=> inside of a structure specification   
11  [] inside of a structure specification    
11  Empty structure                           
11  A or Z or PP can't take []                
11  mismatched []                             
11  zero dimensioned array invalid            
11  too much between []                       
11  invalid type letter                       
      ↑why¨'l|f '∘,¨'∇' '∇(P' '∇()' '∇(I4)' '<∇(P)' '&∇(P)'(119⍴'∇(P P) ')
11  Callback with no (         
11  Callback with no )         
11  unsupported callback syntax
11  unsupported callback syntax
11  ∇ cannot use <=>           
11  ∇ cannot be asyncronous    
11  Too many callbacks         
      {0::⎕EN ⋄ ⎕NA ⍵}¨'' 'nowhere|f' 'libc.so.6|nothing' 'libc.so.6|12' 'libc.so.6|abs I4[2]' 'libc.so.6|abs <PP' '{I4} libc.so.6|abs'('libc.so.6|abs',768⍴' I4')(1 1⍴'a')(1 2)
11 102 6 6 11 11 16 10 4 11
      v←1 ⋄ 'v' 'a.b' '1'⎕NA try¨⊂'libc.so.6|abs I4' ⋄ v
2 11 11
1
      {0::⎕EN ⋄ f←0⊣'g'⎕NA ⍵ ⋄ g 0}¨'J libc.so.6|abs I4' 'libc.so.6|abs D' 'libc.so.6|abs {I1 I4}' 'libc.so.6|abs {I4[999]}'
16 16 16 10
⍝ A library stays as long as one of its functions does.
      )CLEAR
clear ws
      ≢950⌶⍬
0
      ⎕NA'F8 libm.so.6|cos F8' ⋄ 'n'⎕NS'' ⋄ n.⎕NA'I4 libsamples|greet*' ⋄ 'c'⎕NA'F8 libm.so.6|cos F8' ⋄ 950⌶⍬
 libm.so.6  libsamples.so 
      {}⎕EX'cos' ⋄ 950⌶⍬ ⋄ {}⎕EX'c' ⋄ 950⌶⍬
 libm.so.6  libsamples.so 
 libsamples.so 
⍝ Associations are saved, loaded and copied.
      ⎕NA'F8 libm.so.6|cos F8' ⋄ cosines←cos¨ ⋄ {}0 ⎕SAVE'w'
      )CLEAR
clear ws
      ⎕CY'w' ⋄ n.greet,cosines 0 0
7 1 1
      {}⎕SAVE'w'
      ⎕LOAD'w'
      n.greet,cos 0
7 1
      ⍴⎕CR'cos'
0 0
⍝ An association is a function like others: it has a representation, travels in its namespace, and is profiled.
      lib←⎕NS'' ⋄ lib.⎕NA'F8 libm.so.6|cbrt F8' ⋄ lib.roots←lib.(cbrt¨) ⋄ bytes←1(220⌶)lib ⋄ ⎕←rep←lib.⎕OR'cbrt'
 ∇cbrt 
      (0(220⌶)bytes).(roots 8 27,cbrt 1) ⋄ ⎕FX 0(220⌶)1(220⌶)rep ⋄ cbrt 64
2 3 1
4
      ⎕PROFILE'start' 'none' ⋄ {}{cbrt ⍵}¨⍳3 ⋄ ⎕PROFILE'stop' ⋄ {((∨/'cbrt'∘⍷)¨⍵[;1])/⍵[;3]}⎕PROFILE'data'
3
