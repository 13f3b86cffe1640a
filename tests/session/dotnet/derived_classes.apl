⍝ needs libzalvor-dotnet.so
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
      ⎕FIX ':Class Loud : ObjectModel.Collection[Object]' '∇InsertItem(i x)' ':Access Protected Override' '⎕BASE.InsertItem i(x,''!'')' '∇' '∇r←Held' ':Access Public' 'r←Items.Count' '∇' ':EndClass'
      l←⎕NEW Loud ⋄ l.Add⊂'hey' ⋄ l[0] ⋄ l.Held ⋄ l.Items ⍝ what the base keeps for its heirs
hey!
1
VALUE ERROR: Undefined name: Items
»      l←⎕NEW Loud ⋄ l.Add⊂'hey' ⋄ l[0] ⋄ l.Held ⋄ l.Items ⍝ what the base ke
»      eps for its heirs
»                                                    ∧
      ⎕FIX ':Class Backwards : IComparer' '∇r←Compare(a b)' ':Access Public' 'r←×b-a' '∇' ':EndClass'
      l←⎕NEW ArrayList ⋄ {}l.Add¨3 1 2 ⋄ l.Sort(⎕NEW Backwards) ⋄ l.ToArray ⍬
3 2 1
      s←':Class Room : ArrayList' ':Field Public Size' '∇Make(a b)' ':Access Public' ':Implements Constructor :Base a+b' 'Size←Capacity' '∇' ':EndClass'
      ⎕FIX s ⋄ r←⎕NEW Room(3 4) ⋄ r.(Size Capacity) ⋄ {}r.Add r ⋄ r≡r[0] ⍝ the base's constructor, and the same instance
7 7
1
      ⎕FIX ':Class Fault : Exception' ':Property Message' ':Access Public Override' '∇r←get' 'r←''So: '',⎕BASE.Message' '∇' ':EndProperty' ':EndClass'
      (⎕NEW Fault(⊂'late')).ToString ⋄ late←{f←⎕NEW Fault(⊂⍵) ⋄ f.HelpLink←'a' ⋄ f ⎕SIGNAL 90} ⋄ :Trap 90 ⋄ late'still' ⋄ :Else ⋄ ⎕EXCEPTION.Message ⋄ :EndTrap
Fault: So: late
So: still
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
      (ArrayList ⎕CLASS r).Count ⋄ (Room ⎕CLASS r)≡r ⍝ seen as its base, and as itself
1
1
      (Room.Adapter ⎕NEW ArrayList).Count ⍝ what the base has without an object
0
      ⎕USING,←⊂'System.Collections.Generic'
      ⎕FIX ':Class Ages : Dictionary[String,Int32]' '∇r←Sum' ':Access Public' 'r←+/⎕THIS[''Ann'' ''Bob'']' '∇' '∇Grow who' ':Access Public' '⎕THIS[⊂who]+←1' '∇' ':EndClass'
      a←⎕NEW Ages ⋄ a.Add¨('Ann' 3)('Bob' 4) ⋄ a.Sum
7
      a.Grow'Ann' ⋄ a['Ann']
4
      ⎕FIX ':Class ByLength : IComparer[String]' '∇r←By(a b)' ':Implements Method IComparer.Compare' 'r←×a-⍥≢b' '∇' ':EndClass'
      l←⎕NEW (2017⌶'List[String]') ⋄ l.Add¨'ccc' 'a' 'bb' ⋄ l.Sort ⎕NEW ByLength ⋄ l.ToArray
 a  bb  ccc 
      ⎕FIX ':Class Wrong : IComparer' '∇r←By(a b)' ':Implements Method IComparer.Nothing' 'r←0' '∇' ':EndClass'
line(1,0) : error AC0023: declared interface member not found. Either the member does not exist or the function syntax is incompatible "∇r←By(a b)"
»                                                                                                                                        ∧
Complete: 1 error.
DOMAIN ERROR: declared interface member not found. Either the member does not exist or the function syntax is incompatible
»      ⎕FIX':Class Wrong : IComparer' '∇r←By(a b)' ':Implements Method ICompa
»      rer.Nothing' 'r←0' '∇' ':EndClass'
»      ∧
      ⎕FIX ':Class Squares : IEnumerable[Int32]' '∇r←GetEnumerator' ':Access Public' 'r←(⎕NEW(2017⌶''List[Int32]'')(⊂1 4 9)).GetEnumerator' '∇' ':EndClass'
      ⎕USING,←⊂'System.Linq,System.Core.dll' ⋄ Enumerable.Sum ⎕NEW Squares ⍝ IEnumerable wants another GetEnumerator
14
⍝ What a class mentions becomes a type with it: here a plain one that comes later, hidden by a property of its name, and one that marks both.
      s←':Class Herd : ArrayList' ':Attribute Kept' ':Property Cow' ':Access Public' '∇r←get' ':Signature Cow←get' 'r←This 0' '∇' ':EndProperty' '∇r←This i' ':Access Public' ':Signature Cow←This Int32 i' 'r←⎕THIS[i]' '∇'
      s,←'∇r←Which f' ':Access Public' ':Signature Cow[]←Which Predicate[Cow] f' 'r←f.Invoke¨ToArray ⍬' '∇' ':Class Bell : ArrayList' ':Access Public' ':EndClass' '∇r←Ring' ':Access Public' 'r←(⎕NEW Bell).Count' '∇' ':EndClass'
      s,←':Class Cow' ':Field Public Herd Of' ':Field Public Name←''Ella''' ':EndClass' ':Class Kept : Attribute' ':EndClass'
      ⎕FIX(⊂':Namespace Farm'),s,⊂':EndNamespace' ⋄ h←⎕NEW Farm.Herd ⋄ {}h.Add ⎕NEW Farm.Cow ⋄ h.Cow.Name ⋄ h.Ring ⋄ h.GetType.GetMethod'Which' ⋄ (h.GetType.GetCustomAttributes 0).GetType ⋄ 2017⌶'List[Farm.Cow]'
Ella
0
Farm.Cow[] Which(System.Predicate`1[Farm.Cow])
 Zalvor.AplClassAttribute  Farm.Kept 
System.Collections.Generic.List`1[Farm.Cow]
      ⎕USING,←⊂'System.ComponentModel,System.dll' ⋄ told←{⎕←(2⊃⍵).PropertyName}
      ⎕FIX ':Class Watched : INotifyPropertyChanged' '∇Change' ':Access Public' '4 ⎕NQ ⎕THIS''PropertyChanged''⎕THIS(⎕NEW PropertyChangedEventArgs(⊂''Age''))' '∇' ':EndClass'
      w←⎕NEW Watched ⋄ w.onPropertyChanged←'told' ⋄ w.Change ⍝ an event that an interface wants
Age
      'u'⎕WC'NetType'('BaseClass' 'ArrayList') ⋄ u.Base
(System.Collections.ArrayList)
      'u'⎕WC'NetType' ⋄ u.Base ⋄ {}u.⎕FX'r←Same x' 'r←x' ⋄ u.SetMethodInfo'Same' 'Public' 'u' ⋄ 2⊃u.GetMethodInfo'Same' ⍝ a type may name itself
(System.Object)
u
      ⎕FIX ':Class By : Attribute' ':Field Public Who' '∇Make who' ':Access Public' ':Implements Constructor' ':Signature Make String who' 'Who←who' '∇' ':EndClass'
      ⎕FIX ':Class Marked : Object' ':Attribute ##.By ''Ann''' ':EndClass' ⋄ (⊃⌽(⎕NEW Marked).GetType.GetCustomAttributes 1).Who ⍝ an attribute of ours
Ann
⍝ All classes become types at once; what can't is left out. An interface may have an attribute of ours, too.
      ⎕FIX ':Interface IShape' ':Attribute ##.By ''Eve''' '∇r←Area' ':Signature Double←Area' '∇' ':EndInterface'
      ⎕FIX ':Class Square : Object,IShape' '∇r←Area' ':Implements Method IShape.Area' ':Signature Double←Area' 'r←4' '∇' ':EndClass'
      ⎕FIX ':Class Odd' ':Attribute ##.By 1 2 3' ':EndClass' ⋄ 2100⌶0 ⋄ ⎕EX'Odd'
Class "Bad" will not be exported, it's base class was not resolved at fix time
Class "Odd" will not be exported
1
      (⊃⌽(⊃(⎕NEW Square).GetType.GetInterfaces).GetCustomAttributes 1).Who
Eve
      ⎕FIX ':Class Sized : Attribute,IShape' '∇r←Area' ':Implements Method IShape.Area' ':Signature Double←Area' 'r←3' '∇' ':EndClass' ⍝ which has an interface of ours
      ⎕FIX ':Interface IBox' ':Attribute ##.Sized' '∇r←Sides' ':Signature Double←Sides' '∇' ':EndInterface'
      ⎕FIX ':Class Box : Object,IBox' '∇r←Sides' ':Implements Method IBox.Sides' ':Signature Double←Sides' 'r←4' '∇' ':EndClass' ⋄ 2100⌶0
Class "Bad" will not be exported, it's base class was not resolved at fix time
1
      (⊃(⊃(⎕NEW Box).GetType.GetInterfaces).GetCustomAttributes 1).Area
3
      ⎕FIX ':Class Plain' '∇Tell event' ':Access Public' '{}4 ⎕NQ ⎕THIS event 1' '∇' ':EndClass' ⋄ {}2 ⎕NQ Plain'SetEventInfo' 'Told' ⋄ q←⎕NEW Plain
      q.Tell'Told' ⋄ q.Tell'Odd' ⍝ nobody listens to the one, and there is no other
VALUE ERROR
Tell[2] {}4 ⎕NQ ⎕THIS event 1
»            ∧
⍝ A NetType describes a type by its functions.
      't'⎕WC'NetType'('BaseClass' 'Nobody')
DOMAIN ERROR
»      't'⎕WC'NetType'('BaseClass' 'Nobody')
»         ∧
      't'⎕WC'NetType'('BaseClass' 'ArrayList') ⋄ t.⎕FX 'r←Cut x' 'r←(⌊x)(1|x)'
      t.SetMethodInfo'Cut' ('virtual' 'Public') 'Int32' (('Double' 'x')('Double' 'rest' (,⊂'Out')))
      t.GetMethodInfo'Cut'
  Virtual  Public   Int32    x  Double    rest  Double     Method    
      t.⎕FX'r←Cut x' 'r←0 x' ⋄ ≢⊃t.GetMethodInfo'Cut' ⍝ it stays with the next definition
2
      says←{0::⎕EM ⎕EN ⋄ _←t.SetMethodInfo ⍵ ⋄ 'fine'}
      ↑says¨('Cut' ('Public' 'Private'))('Cut' ('Private' 'Public'))('Cut' ('Virtual' 'Static'))('Cut' 'Odd')('no' 'Public')('Cut' '' '' (,⊂'Int32' 'a' '' 1))
DOMAIN ERROR
fine        
DOMAIN ERROR
DOMAIN ERROR
DOMAIN ERROR
LENGTH ERROR
      t.SetMethodInfo'Cut' 'Public' 'Unheard'
Type "Unheard" not found.
Looked In:

System
System.Collections
System.Collections.Generic
System.Linq
System.ComponentModel
DOMAIN ERROR
»      t.SetMethodInfo'Cut' 'Public' 'Unheard'
»      ∧
      t.SetEventInfo'Done'(,⊂'how' 'String') ⋄ t.GetAllEvents
  Done          how  String    
      t.GetFieldInfo'x'
DOMAIN ERROR
»      t.GetFieldInfo'x'
»      ∧
⍝ Classes that only hold each other are gone.
      2 ⎕FIX ':Namespace Gone' ':Class A' ':EndClass' ':Class B : A' ':EndClass' ':EndNamespace' ⋄ ⎕EX'Gone' ⋄ 2100⌶0
Class "Bad" will not be exported, it's base class was not resolved at fix time
1
