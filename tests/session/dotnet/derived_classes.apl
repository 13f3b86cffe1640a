      ⎕USING←'System' 'System.Collections'
      s←':Class Stack : ArrayList' '∇Push x' ':Access Public' ':Signature Push Object x' '{}Add⊂x' '∇' '∇r←Pop;i' ':Access Public' 'r←⎕THIS[i←Count-1] ⋄ RemoveAt i' '∇' ':EndClass'
      ⎕FIX s ⋄ s←⎕NEW Stack ⋄ s.Push¨'abc' 5 ⋄ s.Count ⋄ s.Pop ⋄ s.(Count Capacity) ⍝ members of both
2
5
1 4
      ⎕FIX ':Class Noted : ArrayList' '∇r←Add x' ':Access Public Override' 'r←⎕BASE.Add⊂x''noted''' '∇' ':EndClass'
      n←⎕NEW Noted ⋄ n.Add 1 ⋄ (ArrayList.Synchronized n).Add 2 ⋄ n.ToArray ⍬ ⍝ .NET calls what overrides its own
0
1
 1  noted   2  noted  
      ⎕FIX ':Class Backwards : IComparer' '∇r←Compare(a b)' ':Access Public' 'r←×b-a' '∇' ':EndClass'
      l←⎕NEW ArrayList ⋄ {}l.Add¨3 1 2 ⋄ l.Sort(⎕NEW Backwards) ⋄ l.ToArray ⍬
3 2 1
      s←':Class Room : ArrayList' ':Field Public Size' '∇Make(a b)' ':Access Public' ':Implements Constructor :Base a+b' 'Size←Capacity' '∇' ':EndClass'
      ⎕FIX s ⋄ r←⎕NEW Room(3 4) ⋄ r.(Size Capacity) ⋄ {}r.Add r ⋄ r≡r[0] ⍝ the base's constructor, and the same instance
7 7
1
      ⎕FIX ':Class Fault : Exception' ':Property Message' ':Access Public Override' '∇r←get' 'r←''So: '',⎕BASE.Message' '∇' ':EndProperty' ':EndClass'
      (⎕NEW Fault(⊂'late')).ToString
Fault: So: late
      ⎕FIX ':Class Tidy : IDisposable' '∇Dispose' ':Access Public' '⎕←''tidy''' '∇' ':EndClass' ⋄ :Disposable ⎕NEW Tidy ⋄ :EndDisposable
tidy
      p←{(':Property ',⍺)':Access Public' '∇r←get'('r←',⍕⍵)'∇' ':EndProperty'} ⍝ a stream that shows what is written to it
      s←('CanWrite'p 1),('CanSeek'p 0),'∇Write(b o n)' ':Access Public' '⎕←n↑o↓b' '∇' '∇Flush' ':Access Public' '∇' ':EndClass'
      ⎕FIX(⊂':Class Out : IO.Stream'),s ⋄ w←⎕NEW IO.StreamWriter(⎕NEW Out) ⋄ w.Write⊂'abc' ⋄ w.Flush
97 98 99
      (⎕NEW Out).Length ⍝ what the base wants and the class hasn't
EXCEPTION: Out.get_Length
»      (⎕NEW Out).Length ⍝ what the base wants and the class hasn't
»                 ∧
      ⎕FIX ':Class Failing : IComparer' '∇r←Compare(a b)' ':Access Public' 'r←a÷0' '∇' ':EndClass'
      l.Sort(⎕NEW Failing)
EXCEPTION: Failed to compare two elements in the array.
»      l.Sort(⎕NEW Failing)
»      ∧
      ⎕FIX ':Class Bad : String' ':EndClass'
line(0,13) : error AC0019: base class is sealed ":Class Bad : String"
»                                                              ∧
Complete: 1 error.
DOMAIN ERROR: base class is sealed
»      ⎕FIX':Class Bad : String' ':EndClass'
»      ∧
      ⎕FIX ':Class Bad : Unheard' ':EndClass'
      ⎕FIX ':Class Bad : ArrayList' '∇f x' ':Access Public' ':Signature f Unheard x' '∇' ':EndClass'
line(3,21) : error AC0028: cannot find type ":Signature f Unheard x"
»                                                                  ∧
Complete: 1 error.
DOMAIN ERROR: cannot find type
»      ⎕FIX':Class Bad : ArrayList' '∇f x' ':Access Public' ':Signature f Unh
»      eard x' '∇' ':EndClass'
»      ∧
      ⎕CLASS r ⋄ ⎕NC'r' 'Room'
  #.Room    (System.Collections.ArrayList)  
9.2 9.4
