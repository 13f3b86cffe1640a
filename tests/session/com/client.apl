⍝ An object of a component in C++, tests/native/counter.cpp: methods, properties, named arguments, places.
      {}3⎕MKDIR'zalvor/components'
      (⊂'{name:''Acme'',library:''libcounter.so'',classes:[{name:''acme.Counter''}]}')⎕NPUT'zalvor/components/acme.tlb'
⍝ What anybody could have written is not believed; the user's own group may write.
      '.'⎕WG'LastError'
 S_OK      0 0 0   
      {}⎕SH'chmod 666 zalvor/components/*' ⋄ why←{11::⊃⌽'/'(≠⊆⊢)⎕DMX.Message ⋄ 'c'⎕WC'OLEClient'('ClassName' ⍵)}
      why'acme.Counter'
acme.tlb may be written by others
      {}⎕SH'chmod 664 zalvor/components/*'
      (⊂'{name:''Open'',library:''open.so'',classes:[{name:''acme.Open''}]}')⎕NPUT'zalvor/components/open.tlb'
      ''⎕NPUT'zalvor/components/open.so' ⋄ {}⎕SH'chmod 666 zalvor/components/open.so' ⋄ why'acme.Open'
Error: REGDB_E_CLASSNOTREG.
open.so may be written by others
⍝ Nor what anybody could have put in its place. In a folder like /tmp only the owner can.
      {}⎕SH'mkdir -p open/own; chmod 777 open; mv zalvor/components/acme.tlb open/own; rm zalvor/components/*'
      {}⎕SH'ln -s ../../open/own/acme.tlb zalvor/components' ⋄ why'acme.Counter'
open may be written by others
      {}⎕SH'chmod 1777 open' ⋄ (⊂'{name:''Torn''')⎕NPUT'zalvor/components/torn.tlb' ⋄ why'acme.Nobody'
torn.tlb: JSON import: invalid character at offset 13
      {}⎕SH'rm zalvor/components/torn.tlb'
⍝ What else can be wrong with a component.
      tlb←{_←(⊂'{',⍵,'classes:[{name:''acme.Odd''}]}')⎕NPUT'zalvor/components/odd.tlb'1 ⋄ why'acme.Odd'}
      tlb'' ⋄ tlb'library:''libm.so.6'',' ⋄ tlb'library:''libcounter.so'','
Error: REGDB_E_CLASSNOTREG.
odd.tlb names neither a library nor a command
Error: REGDB_E_CLASSNOTREG.
libm.so.6 has no function zalvor_component
Error: REGDB_E_CLASSNOTREG.
libcounter.so has no class acme.Odd
      'c'⎕WC'OLEClient'('ClassName' 'acme.Counter')
      c.Add 2.5 ⋄ c.Total ⋄ c.Total←7 ⋄ c.Add 1 ⋄ c.Name
2.5
2.5
8
unnamed
      c.Add 1 'first' ⋄ c.Name ⋄ c.Add(1('NOTE' 'named')) ⋄ c.Name
9
first
10
named
      c.Split 3.25 0 0 ⍝ what was written back
3 0.25
      c.Words⊂1 3
 *  *** 
      {0::⎕EN ⋄ ⍵ c.Add 3}¨5(2 2⍴'name') ⋄ c.Total
2 2
10
      c.ClassID
{1AED712B-AE26-86A5-8145-3F6B208BE660}
⍝ Errors.
      c.Fail
DOMAIN ERROR: DISP_E_EXCEPTION: acme.Counter: out of order
»      c.Fail
»        ∧
      c.LastError ⋄ #.⎕WG'LastError'
 DISP_E_EXCEPTION  out of order    0 0 0  acme.Counter 
 DISP_E_EXCEPTION  out of order    0 0 0  acme.Counter 
      c.Add'a' 'b' 'c'
DOMAIN ERROR: Number of arguments: 3; needed: 1 to 2
»      c.Add'a' 'b' 'c'
»      ∧
      c.Total←'many'
DOMAIN ERROR: The value can't be a VT_R8
»      c.Total←'many'
»             ∧
      c.Nothing
VALUE ERROR: Undefined name: Nothing
»      c.Nothing
»        ∧
      'n'⎕WC'OLEClient'('ClassName' 'acme.Nobody')
DOMAIN ERROR: Cannot resolve name to a CLSID
»      'n'⎕WC'OLEClient'('ClassName' 'acme.Nobody')
»         ∧
      'n'⎕WC'OLEClient'
DOMAIN ERROR: Cannot resolve name to a CLSID
»      'n'⎕WC'OLEClient'
»         ∧
      'n'⎕WC'OLEClient'('ClassID' '{00000000-0000-1234-0000-000000000000}')
Error: REGDB_E_CLASSNOTREG.
DOMAIN ERROR: There is no class factory for the server
»      'n'⎕WC'OLEClient'('ClassID' '{00000000-0000-1234-0000-000000000000}')
»         ∧
⍝ Objects as arguments and results; the left argument names one.
      d←c.Twin ⍬ ⋄ d.Total ⋄ d.Add 1 ⋄ c.Total ⋄ 'e'c.Twin 5 ⋄ e.Total ⋄ e
0
1
10
#.e
5
#.e
      c.Same c ⋄ c.Same d ⋄ c.Same ⎕NULL ⋄ c.Same'c'
1
0
0
1
⍝ The default member, properties with keys, and the items of a collection.
      c[2] ⋄ c.Item[2 3] ⋄ c.Item[2]←⊂'two' ⋄ c[3]←⊂'drei' ⋄ c[3 2 1]
2
 2  three 
 drei  two  one 
      c[1 2]←'eins' 'zwei' ⋄ c[2 2⍴1 2]
 eins  zwei 
 eins  zwei 
      c[1 2]←'a' 'b' 'c'
LENGTH ERROR
»      c[1 2]←'a' 'b' 'c'
»            ∧
      c[7]
DOMAIN ERROR: DISP_E_EXCEPTION: acme.Counter: no such item
»      c[7]
»       ∧
      c.Item
DOMAIN ERROR: This property can only be accessed with indexers
»      c.Item
»        ∧
      :For x :In c ⋄ x ⋄ :EndFor
eins
zwei
drei
⍝ Events come when the session looks for them, or at once.
      'f'⎕WC'Form' ⋄ 'f.c'⎕WC'OLEClient'('ClassName' 'acme.Counter')
      f.c.onChanged←1 ⋄ f.c.Add 4 ⋄ 2↓⎕DQ'f' ⋄ f.c.Event
4
4  unnamed 
 600 1 
      heard←{⎕←(⊂'heard'),1↓⍵ ⋄ 1}
      f.c.onChanged←'heard' ⋄ f.c.QueueEvents←0 ⋄ f.c.Add 1 'x'
 heard  Changed  5  x 
5
      {}⎕FX'r←lower m' 'r←(3↑m),10' ':If 7=3⊃m ⋄ r←0 ⋄ :EndIf'
      f.c.onLimit←'lower' ⋄ f.c.Limited¨5 7 50
Unexpected error processing ActiveX event
5 7 10
      f.c.OLEListEventSinks ⋄ f.c.OLEDeleteEventSink'acme.CounterEvents' ⋄ f.c.Add 1 ⋄ f.c.OLEAddEventSink'Nobody'
 acme.CounterEvents 
1
6
DOMAIN ERROR
»      f.c.OLEListEventSinks ⋄ f.c.OLEDeleteEventSink'acme.CounterEvents' ⋄ f
»      .c.Add 1 ⋄ f.c.OLEAddEventSink'Nobody'
»                 ∧
⍝ What it tells of itself.
      c.GetMethodInfo'Add' ⋄ c.GetPropertyInfo⊂'Total' 'Nobody' ⋄ c.GetEventInfo'Changed'
    VT_R8    by  VT_R8    [note]  VT_BSTR  
  VT_R8      VT_UNDEFINED    
»        total  VT_R8    name  VT_BSTR  
      c.MethodList ⋄ c.EventList
 Add  Split  Words  Fail  Twin  Same  Limited  Silent  CountAside  AskAside 
 Changed  Limit 
      d←c.OLEQueryInterface'IDispatch' ⋄ d.Same c
1
      c.OLEQueryInterface'IPersist'
DOMAIN ERROR
»      c.OLEQueryInterface'IPersist'
»      ∧
      3 ⎕NQ c'add'1 ⋄ 3 ⎕NQ'c' 'Name' ⋄ 3 ⎕NQ'c' 'Nobody'
11
named
DOMAIN ERROR
»      3 ⎕NQ c'add' 1 ⋄ 3 ⎕NQ'c' 'Name' ⋄ 3 ⎕NQ'c' 'Nobody'
»                                           ∧
⍝ Constants are names, too.
      x←'{name:''Sizes'',interfaces:[{name:''Sized'',members:[{name:''Total'',id:2,property:''VT_R8''}]}],'
      (⊂x,'enums:[{name:''Size'',constants:[[''small'',1.5,''little''],[''large'',2]]}]}')⎕NPUT'sizes.tlb'
      d←c.Twin 5 ⋄ d.Browse'Sized' 'sizes.tlb' ⋄ d.(small+large) ⋄ d.Size ⋄ d.Total←d.large ⋄ d.Total
1
3.5
 small  little  1.5
 large          2  
2
      d.large←3
SYNTAX ERROR
»      d.large←3
»             ∧
⍝ An object ends with its last reference.
      )ERASE c
      d.Total
2
⍝ One that was loaded looks for its object when it is first used, however that is.
      'c'⎕WC'OLEClient'('ClassName' 'acme.Counter') ⋄ {}0 ⎕SAVE'counter'
      ⎕LOAD'counter'
      (⊂'Add')∊c.⎕NL ¯3
1
      ⎕LOAD'counter'
      c[2] ⋄ ⎕LOAD'counter'
2
      ⎕NC⊂'c.Add' ⋄ ⎕LOAD'counter'
¯3.6
      'c'⎕WG'EventList' ⋄ ⎕LOAD'counter'
 Changed  Limit 
      3 ⎕NQ c'Add' 1
1
