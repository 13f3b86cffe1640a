⍝ needs libzalvor-dotnet.so
⍝ Objects in functions and operators of APL.
      ⎕USING←'System,System.dll' 'System.Collections.Generic' 'System.IO'
      a←⎕NEW DateTime(2024 2 29) ⋄ b←⎕NEW DateTime(2023 2 28)
      -a-b ⋄ ⍋a b a ⋄ ⍒a b a ⋄ ⎕CLASS a ⋄ (⊃⎕CLASS a)≡DateTime
-366.00:00:00
2 1 3
1 3 2
 (System.DateTime)  (System.ValueType)  (System.Object) 
1
      ⍋2 1⍴a b
RANK ERROR
»      ⍋2 1⍴a b
»      ∧
      ⍋a 5
1 2
      DayOfWeek ⎕DR 4 ⋄ 323 ⎕DR a.DayOfWeek ⋄ Int32 ⎕DR 4.7
Thursday
4
4
      ((2017⌶'IComparable[DateTime]')⎕CLASS a).CompareTo b ⍝ a generic type has no name
1
      list←⎕NEW 2017⌶'List[Int32]' ⋄ (IComparable ⎕CLASS a).CompareTo b ⋄ IComparable ⎕CLASS list
1
DOMAIN ERROR
»      list←⎕NEW 2017⌶'List[Int32]' ⋄ (IComparable ⎕CLASS a).CompareTo b ⋄ IC
»      omparable ⎕CLASS list
»                ∧
      FileStream ⎕DR'abc'
DOMAIN ERROR
»      FileStream ⎕DR'abc'
»                 ∧
      'oops'⎕SIGNAL 90
EXCEPTION: oops
»      'oops'⎕SIGNAL 90
»            ∧
      ⎕EXCEPTION.Message ⋄ 2103⌶9 ⋄ 2103⌶3 ⋄ (⎕NEW Object)⎕SIGNAL 90
oops
oops
oop
DOMAIN ERROR
»      ⎕EXCEPTION.Message ⋄ 2103⌶9 ⋄ 2103⌶3 ⋄ (⎕NEW Object)⎕SIGNAL 90
»                                                          ∧
      :Trap 90 ⋄ Int32.Parse'x' ⋄ :Else ⋄ ⎕EXCEPTION ⎕SIGNAL 90 ⋄ :EndTrap
EXCEPTION: Input string was not in a correct format.
»      :Trap 90 ⋄ Int32.Parse'x' ⋄ :Else ⋄ ⎕EXCEPTION ⎕SIGNAL 90 ⋄ :EndTrap
»                                                     ∧
      3(2103⌶)9
DOMAIN ERROR: Invalid left argument
»      3(2103⌶)9
»       ∧
      a.⎕NL ¯2 ⋄ 'S'list.⎕NL ¯3 ⋄ (⎕NEW Timers.Timer).⎕NL ¯8
 Date  Day  DayOfWeek  DayOfYear  Hour  Kind  MaxValue  Millisecond  MinValu
»      e  Minute  Month  Now  Second  Ticks  TimeOfDay  Today  UnixEpoch  Utc
»      Now  Year 
 Sort 
 Disposed  Elapsed 
      :Disposable s←⎕NEW MemoryStream ⋄ s.CanRead ⋄ :EndDisposable ⋄ s.CanRead
1
0
      ⎕FX'r←left' ':Disposable t←⎕NEW MemoryStream' 'r←t ⋄ →0' ':EndDisposable' ⋄ left.CanRead
0
      :Disposable 5 ⋄ :EndDisposable
DOMAIN ERROR: Array must be a namespace reference or nested array
»      :Disposable 5 ⋄ :EndDisposable
»      ∧
      2300⌶'System.Xml.dll' ⋄ 2300⌶'No.Such.dll' ⋄ 2017⌶'Dictionary[String,List[Int32]]'
1
0
System.Collections.Generic.Dictionary`2[System.String,System.Collections.Gen
»      eric.List`1[System.Int32]]
      2017⌶'Nobody'
DOMAIN ERROR
»      2017⌶'Nobody'
»          ∧
      Math.Sqrt ¯1 ⋄ Double.IsNaN Math.Sqrt ¯1 ⋄ Double.PositiveInfinity>5 ⍝ numbers that APL doesn't have
NaN
1
1
      l←⎕NEW Collections.ArrayList ⋄ {}l.Add¨1 2 3 ⋄ l[0 2]←5 6 ⋄ l[1]×←10 ⋄ l.ToArray ⍬
5 20 6
      l[0 1]←1 2 3
LENGTH ERROR
»      l[0 1]←1 2 3
»            ∧
      l[7]
EXCEPTION: Index was out of range. Must be non-negative and less than the size of the collection.
Parameter name: index
»      l[7]
»       ∧
      l[7]←1
EXCEPTION: Index was out of range. Must be non-negative and less than the size of the collection.
Parameter name: index
»      l[7]←1
»          ∧
      a.Base ⋄ a.Base.Base.⎕NL ¯3 ⋄ 3↑a.PropList ⋄ a.EventList
 (System.ValueType)  ⎕CLASS  02/29/2024 00:00:00 
 Equals  GetHashCode  GetType  ReferenceEquals  ToString 
 Date  Day  DayOfWeek 
      2020⌶'list.Cou' ⍝ completion knows the members
3   Count  
      l←⎕NEW Collections.ArrayList ⋄ {}l.Add 2016⌶Byte 5 ⋄ l.Contains¨5,2016⌶Byte 5 ⍝ a number of that very type
0 1
      2016⌶Byte 500
EXCEPTION: Value was either too large or too small for an unsigned byte.
»      2016⌶Byte 500
»          ∧
      2016⌶Byte
DOMAIN ERROR
»      2016⌶Byte
»          ∧
      ⎕ML←1 ⋄ ((2102⌶0)[;1]⍳⊂'System.Collections.ArrayList')⊃(2102⌶0)[;2]
1
      ⎕FIX':Class Pile:Collections.ArrayList' ':EndClass' ⋄ pile←⎕NEW Pile ⋄ 2↑pile.PropList ⋄ pile.Base ⍝ so has an instance
 Capacity  Count 
 (System.Collections.ArrayList)  ⎕CLASS  Pile 
