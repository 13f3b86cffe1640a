⍝ needs libzalvor-dotnet.so
      ⎕USING←'System,System.dll' 'System.Linq,System.Core.dll' ''
      changed←{⎕←(2⊃⍵).(Action NewItems) ⋄ 0}
      o←⎕NEW 2017⌶'Collections.ObjectModel.ObservableCollection[Object]'
      o.onCollectionChanged←'changed' ⋄ o.onCollectionChanged ⋄ o.Add 5 ⍝ at once, on the same thread
changed
 Add  System.Collections.Specialized.ReadOnlyList 
      o.onCollectionChanged←'' ⋄ o.onCollectionChanged ⋄ o.Add 6

      square←{⍵*2} ⋄ big←{⍵>3}
      Enumerable.ToArray Enumerable.Select(1 5 2 7)'square' ⋄ Enumerable.Count(1 5 2 7)'big'
1 25 4 49
2
      inner←⎕NS'' ⋄ inner.half←{⍵÷2} ⋄ Enumerable.Sum(1 5 2)'inner.half' ⋄ Enumerable.Sum(1 5 2)'nobody'
4
DOMAIN ERROR: Sum takes a function, and "nobody" is none
»      inner←⎕NS'' ⋄ inner.half←{⍵÷2} ⋄ Enumerable.Sum(1 5 2)'inner.half' ⋄ E
»      numerable.Sum(1 5 2)'nobody'
»                                                                           ∧
      half←{11 ⎕SIGNAL⍨'half'} ⋄ :Trap 11 ⋄ Enumerable.Sum(1 5)'half' ⋄ :Else ⋄ ⎕EN ⋄ :EndTrap ⍝ an error comes out where .NET was called
11
      ⎕TSYNC{11::⎕EN ⋄ Enumerable.Sum ⍵'half'}&1 5 ⍝ in any thread
11
      half←{'no'⎕SIGNAL 90} ⋄ :Trap 90 ⋄ Enumerable.Sum(1 5)'half' ⋄ :Else ⋄ ⎕EXCEPTION.Message ⋄ :EndTrap
no
      Net.ServicePointManager.ServerCertificateValidationCallback←'big' ⋄ Net.ServicePointManager.ServerCertificateValidationCallback
System.Net.Security.RemoteCertificateValidationCallback
      Net.ServicePointManager.ServerCertificateValidationCallback←⎕NULL
      work←{done←⍵ ⋄ ⎕TPUT ⍵}
      :For i :In 41 42 43 ⋄ {}Threading.ThreadPool.QueueUserWorkItem'work'i ⋄ :EndFor ⋄ +/⎕TGET 41 42 43 ⍝ from other threads
126
      ⎕FX'r←soon' 'r←2' ⋄ Enumerable.Sum(1 5)'soon' ⋄ (⎕NEW(2017⌶'Lazy[Int32]')'soon').Value
4
2
      ended←⍬ ⋄ first←{_←Threading.SpinWait.SpinUntil'ready'60000 ⋄ ended,←1} ⋄ ready←{2∊ended} ⋄ second←{ended,←2}
      {}⎕TSYNC(first&0)(second&0) ⋄ ended ⍝ a call in a thread of its own leaves the others time
2 1
      soon←{2∊ended:7 ⋄ _←⎕DL 0.01 ⋄ ∇ 0} ⋄ lazy←⎕NEW(2017⌶'Lazy[Int32]')'soon' ⋄ first←{value←lazy.Value ⋄ ended,←value}
      ended←⍬ ⋄ {}⎕TSYNC(first&0)(second&0) ⋄ ended ⍝ so does a property
2 7
      l←⎕NEW Collections.ArrayList ⋄ set←{l.Capacity←⍵ ⋄ l.Capacity+1} ⋄ (⎕TSYNC set&50)(set 60)
51 61
      heard←{⎕←'heard' (≢⍵) ⋄ 7}
      'c'⎕WC'NetClient'('ClassName' 'Collections.ObjectModel.ObservableCollection`1[System.Object]')('Event' 'CollectionChanged' 'heard')
      c.Add 5 ⋄ c.Event ⋄ r←1 ⎕NQ c'CollectionChanged' 1 2 3 ⋄ r ⍝ no event, but its handler
 heard  2
  CollectionChanged  heard  
 heard  3
7
      'c'⎕WS'Event' 'CollectionChanged' 0 ⋄ c.Add 5 ⋄ c.Event
0 0
      'c'⎕WS'Event' 'Nobody' 'heard'
DOMAIN ERROR: onNobody can't be set
»      'c'⎕WS'Event' 'Nobody' 'heard'
»         ∧
      unnamed←{n←⎕NS'' ⋄ n.half←{⍵÷2} ⋄ n.heard←{⎕←'there'(half 3)} ⋄ n.c←⍵ ⋄ n.(c.onCollectionChanged←'heard')}
      {}unnamed c ⋄ c.Add 5 ⍝ where no path leads
 there  1.5
      ⎕FIX ':Class Ear' ':Field Private heard←0' '∇r←Hear of' ':Access Public' 'of.onCollectionChanged←''Heard''' 'of.Add 5' 'r←heard' '∇' '∇Heard x' 'heard+←1' '∇' ':EndClass'
      (⎕NEW Ear).Hear c
1
      ⎕FX'r←fails' '⍝ note' 'r←1÷0' ⋄ t←⎕NEW Threading.Tasks.Task'fails' ⋄ t.RunSynchronously ⍬ ⍝ what .NET learns of an error
DOMAIN ERROR: Divide by zero
fails[2] r←1÷0
»            ∧
      e←t.Exception.InnerException ⋄ e.Message ⋄ ¯1↓e.AplStack ⋄ 3=+/e.AplSource=⎕UCS 10
Function "fails" caused a "DOMAIN ERROR" on line 2
#.fails[2]
1
      half←{'no'⎕SIGNAL 500} ⋄ t←⎕NEW Threading.Tasks.Task'half' ⋄ t.RunSynchronously ⍬ ⋄ t.Exception.InnerException.Message
no
no
      ready←{2∊ended} ⋄ second←{_←⎕DL 0.01 ⋄ ended,←2} ⋄ 2520⌶1 ⍝ then the first thread leaves the others time as well
0
      ended←⍬ ⋄ {}second&0 ⋄ Threading.SpinWait.SpinUntil'ready'60000 ⋄ 2520⌶0
1
1
      half←{'No half'⎕SIGNAL 600} ⋄ :Trap 600 ⋄ Enumerable.Sum(1 5)'half' ⋄ :Else ⋄ ⎕DMX.(EN EM) ⋄ :EndTrap ⍝ the error is what it was
600  No half 
      half←{÷0} ⋄ Enumerable.Sum(1 5)'half' ⋄ ⎕DMX.(EN Message)
DOMAIN ERROR: Divide by zero
half[0] half←{÷0} ⋄ Enumerable.Sum(1 5)'half' ⋄ ⎕DMX.(EN Message)
»              ∧
DOMAIN ERROR
»      half←{÷0} ⋄ Enumerable.Sum(1 5)'half' ⋄ ⎕DMX.(EN Message)
»                  ∧
      ⎕DMX.(EN Message)
11  Divide by zero 
      half←{⍵÷⎕} ⋄ Enumerable.Sum(1 5)'half' ⍝ one that is mended while it stands is none
⎕:
            ÷0
DOMAIN ERROR: Divide by zero
»      ÷0
»      ∧
⎕:
            2
⎕:
            2
3
      half←{⍵÷⎕} ⋄ {11::'out' ⋄ Enumerable.Sum(1 5)'half'}0 ⍝ unless a trap waits for it, as without .NET
⎕:
      ÷0
out
      both←⍬ ⋄ ⎕FX'one' 'both,←1' ⋄ ⎕FX'two' 'both,←2' ⋄ Threading.Tasks.Parallel.Invoke⊂'one' 'two' ⋄ both[⍋both] ⍝ names in a list
1 2
      list←⎕NEW Collections.ArrayList ⋄ list.Add⊂'ab' 'c' '' 'ab😀' ⋄ list[0]≡'ab' 'c' '' 'ab😀' ⋄ String.Concat⊂'ab' 'c' '' ⋄ list.Add⊂2 2⍴'ab' 'c' ⋄ list[1]
0
1
abc
1
 ab c
 ab c
