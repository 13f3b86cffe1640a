⍝ run with: Short=abc Long=abcdefg
⍝ Whole arrays in their serialised form.
      v←(2 2⍴'ab⍳d')(1.5 ⍬)(⍳3)
      ⎕NA'libsamples|own_copy =Z' ⋄ ⎕NA'I4 libsamples|counters >I4' ⋄ v≡own_copy⊂v ⋄ counters 0
1
1 0
      ⎕NA'libsamples|forge =A I4' ⋄ v≡forge v 2
1
      forge v 0
LIMIT ERROR: Null pointer returned for ⎕NA result of type A or Z
»      forge v 0
»      ∧
      {0::⎕EN ⋄ forge ⍵}¨(v 1)(# 2)
11 11
⍝ Arrays where they lie, through the interpreter's functions.
      ⎕NA'libsamples|twice <PP >PP' ⋄ twice(2 3⍴⍳6)0
2  4  6
8 10 12
      (twice 1.5 0),⍴twice ⍬ 0
3 0
      twice'abc' 0
DOMAIN ERROR
»      twice'abc' 0
»      ∧
      ⎕NA'libsamples|table_of I4 >PP' ⋄ table_of 4 0
0 0  
1 0.5
2 1  
      ⎕NA'libsamples|shout =PP' ⋄ t←'quiet' ⋄ (shout⊂t)t
 QUIET  quiet 
      ⎕NA'libsamples|through_z =PP' ⋄ v≡through_z⊂v
1
      ⎕NA'libsamples|json I4 =PP' ⋄ json 0 '[1,[2,3]]' ⋄ json 1(1 'ab')
1  2 3 
[1,"ab"]
      ⎕NA'I4 libsamples|primitive I4 I4 I4 <PP =PP'
      primitive¨(35 ¯1 0 ⍬ 3)(33 ¯1 0 'ab' 'c')(44 0 0 ⍬(1 'a'))(44 1 0 ⍬(1(2 3)))(36 2 0 ⍬(4 5))(35 ¯1 1 ⍬ ¯1)(2 ¯1 1 ⍬ 1) ⋄ ⎕ML
 0  1 2 3   0  abc   0  0     0  1 2 3   0 4  11 ¯1  16 1 
1
      primitive 35 ¯1 0 ⍬ ¯1
DOMAIN ERROR
»      primitive 35 ¯1 0 ⍬ ¯1
»      ∧
      ⎕NA'libsamples|decimal_text <D >0C' ⋄ decimal_text¨(¯12.5 60)(0 60)
 -1.25E1  +0.E0 
      ⎕NA'P libsamples|setting <0T >0T' ⋄ setting¨('Short' 6)('Long' 6)('Nothing' 6)
 3  abc   7  none   0  none  
      ⎕NA'P libsamples|error_name I4 >0T' ⋄ error_name 5 40
12  LENGTH ERROR 
      ⎕NA'P libsamples|places <T[] >U1[] P' ⋄ (n p)←places'ab→☺c' 5 5 ⋄ ⎕AV[1+n↑p]
ab→
      ⎕NA'libsamples|convert <U1[] I4 >I2[] I4 P' ⋄ convert(,160)1 3 3 3 ⋄ convert(1 255)2 2 3 2 ⋄ {0::⎕EN ⋄ convert ⍵}¨((0 0 1 0)4 1 3 1)((,1)7 1 3 1)((,1)99 1 3 1)
1 0 1
1 ¯1
11 11 11
      ⎕NA'libsamples|first_of I4 =PP' ⋄ first_of¨(2(1 0 1))(¯2 'abc')(1('de' 1)) ⋄ (3⍴1)≡first_of 3(9⍴1) ⋄ +/first_of 3(99⍴1) ⋄ ⍴first_of 0 v
 1 0  ab   de  
1
3
0
      ⎕NA'libsamples|decimals <0C >I8[6]' ⋄ {⎕PP←34 ⋄ ⍕↑{decimals ⍵ 0}¨⍵}'-12' '5E9' 'nonsense'
0         ¯12                  ¯12   0 ¯2147483648 7
0 ¯2147483648           5000000000   0 ¯2147483648 7
1 ¯2147483648 ¯9223372036854775808 256 ¯2147483648 7
      ⎕NA'libsamples|about >I4[5] >T' ⋄ ∊about 0 0
1 10 0 64 9 ⍳
⍝ What a library has made is checked.
      ⎕NA'libsamples|careless I4 >PP' ⋄ {0::⎕EN ⋄ careless ⍵ 0}¨0 1 ⋄ ⍬≡⊃careless 2 0 ⋄ ≡careless 3 0
6 11
1
1
⍝ An error ends the call, after the library's hook has run.
      ⎕NA'libsamples|fail I4' ⋄ fail 5
LENGTH ERROR
»      ⎕NA'libsamples|fail I4' ⋄ fail 5
»                                ∧
      fail 500
ERROR 500: No luck
»      fail 500
»      ∧
      ⎕DMX.(EN ENX Vendor) ⋄ counters 0
500 3  Samples 
1 2
⍝ Callbacks.
      ⎕NA'libc.so.6|qsort =I4[] P P ∇(P P)' ⋄ 'peek'⎕NA'libc.so.6|memcpy >I4 P P'
      order←{-/{peek 0 ⍵ 4}¨⍵} ⋄ qsort(5 ¯2 9 0 3)5 4 'order'
¯2 0 3 5 9
      ⎕NA'I8 libsamples|call_eight ∇(P P P P P P P P)' ⋄ show←{⎕PP←34 ⋄ ≢⎕←⍵} ⋄ call_eight⊂'show'
1 2 3 4 5 6 7 ¯9223372036854775808
8
      ⎕NA'I8 libsamples|call_both ∇(P) ∇(P) I8' ⋄ ⎕NA'I8 libsamples|call_kept I8' ⋄ ⎕NA'I8 libc.so.6|labs I8'
      up←{⍵+1} ⋄ minus←- ⋄ call_both(⎕OR'up')'labs' ¯3 ⋄ call_both'minus' 'up' 5
¯197
¯494
      nested←{call_both'up' 'up'(⊃⍵)} ⋄ call_both'nested' 'minus' 1
20199
⍝ One that the library keeps is not for later calls, and never runs another function.
      call_kept 1
DOMAIN ERROR: A library has called #.up after the call that it was passed to
»      call_kept 1
»      ∧
      ⎕NA'I8 libsamples|call_kept_with I8 ∇(P)' ⋄ {0::⎕DMX.Message ⋄ call_kept_with 1 ⍵}¨'minus' 'up'
 A library has called #.up after the call that it was passed to  2
      ⎕NA'I8 libsamples|call_on_thread ∇(P)' ⋄ {0::⎕DMX.Message ⋄ call_on_thread⊂⍵}¨'up' 'labs' ⍝ where nobody can serve it
 A library has called #.up on another thread  1
      {0::⎕EN ⋄ call_both ⍵'up' 1}¨'nothing' 'v' 1
6 11 11
⍝ An error in a callback comes out of the call, and none runs any more.
      calls←0 ⋄ bad←{calls+←1 ⋄ ÷0} ⋄ {0::⎕DMX.(EM Message) ⋄ qsort ⍵ 5 4 'bad'}5 ¯2 9 0 3 ⋄ calls
 DOMAIN ERROR  Divide by zero 
1
      own←{'Mine'⎕SIGNAL 555} ⋄ {0::⎕DMX.(EM EN) ⋄ call_both'own' 'up' ⍵}4
 Mine  555
      call_both'bad' 'up' 4
DOMAIN ERROR: Divide by zero
bad[0] calls←0 ⋄ bad←{calls+←1 ⋄ ÷0} ⋄ {0::⎕DMX.(EM Message) ⋄ qsort ⍵ 5 4 '
»      bad'}5 ¯2 9 0 3 ⋄ calls
»                                 ∧
DOMAIN ERROR: Divide by zero
»      call_both'bad' 'up' 4
»      ∧
      )SI
      ⎕NA'libsamples|call_with_array ∇(<PP >PP) <PP >PP' ⋄ turn←{⌽⍵⊣⎕WA} ⋄ (⌽v)≡call_with_array'turn'v 0
1
⍝ An asynchronous call lets other threads run: here the one that it waits for.
      ⎕NA'libc.so.6|pipe >I4[2]' ⋄ ⎕NA'I8 libc.so.6|read& I4 >C[] P' ⋄ ⎕NA'I8 libc.so.6|write I4 <C[] P' ⋄ (from to)←pipe 0
      t←{n←write to ⍵ 2}&'hi' ⋄ read from 2 2
2  hi 
      t←{read from ⍵ ⍵}&3 ⋄ {}⎕DL 0.01 ⋄ ⎕TKILL t ⋄ write to'abc' 3
3
      ⎕NA'I4 libsamples|greet*&' ⋄ greet+greet
14
      ⎕NA'libsamples|ask_from_another_thread&' ⋄ Asked←{⎕←'asked' ⍵} ⋄ {}ask_from_another_thread
 asked  7
