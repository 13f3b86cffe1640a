⍝ needs libzalvor-dotnet.so
⍝ AppDomains: worlds of types and objects of their own.
⍝ stress every 100
      ⎕USING←'System' 'System,System.Core.dll'
      where←{AppDomain.CurrentDomain.FriendlyName} ⋄ home←where 0
      a←⎕NEW Text.StringBuilder(⊂'first') ⋄ T←DateTime
      d←2018⌶'sandbox' ⋄ d.FriendlyName ⋄ where 0 ⋄ ⎕TSYNC where&0 ⍝ where this thread works from now on, and those that it starts
sandbox
sandbox
sandbox
      b←⎕NEW Text.StringBuilder(⊂'second') ⋄ {}a.Append'!' ⋄ {}b.Append'!' ⋄ a b ⍝ each object stays in its own
 first!  second! 
      {}a.Append b
DOMAIN ERROR
»      {}a.Append b
»        ∧
      half←{⍵÷2} ⋄ Linq.Enumerable.Sum(1 5 2)'half'
4
      early←{⎕←2019⌶d ⋄ ⍵} ⋄ {}Linq.Enumerable.Sum(1 2)'early' ⍝ not while it calls
0
0
      U←DateTime ⋄ 2019⌶d ⋄ 2019⌶d ⋄ home≡where 0 ⋄ a b d
1
0
1
 first!  (NULL)  (NULL) 
      b.Length
VALUE ERROR: Undefined name: Length
»      b.Length
»        ∧
      {(⎕NEW ⍵(2024 2 29)).Day}¨T U ⋄ T.MaxValue.Year ⍝ types are found again
29 29
9999
      d←2018⌶'second' ⋄ ⎕FIX ':Class Mine : Collections.ArrayList' '∇r←Twice' ':Access Public' 'r←2×Count' '∇' ':EndClass'
      m←⎕NEW Mine ⋄ {}m.Add 5 ⋄ m.Twice ⋄ 2019⌶d ⋄ m.Count
2
1
VALUE ERROR: Undefined name: Count
»      m←⎕NEW Mine ⋄ {}m.Add 5 ⋄ m.Twice ⋄ 2019⌶d ⋄ m.Count
»                                                     ∧
      m←⎕NEW Mine ⋄ {}m.Add¨5 6 ⋄ m.Twice
4
      early←{⎕←2101⌶0 ⋄ ⍵} ⋄ {}Linq.Enumerable.Sum(1 2)'early'
0
0
      2101⌶0 ⋄ a ⋄ home≡where 0 ⋄ (⎕NEW T(2024 2 29)).Day ⍝ all begins anew
1
(NULL)
0
29
      2105⌶1 ⋄ ⎕NEW T(2024 2 29)
0
Could not load bridge interface library. (This runtime is not available)
DOMAIN ERROR
»      2105⌶1 ⋄ ⎕NEW T(2024 2 29)
»               ∧
      2105⌶0 ⋄ (⎕NEW T(2024 2 29)).Day
1
29
      ⎕USING,←⊂'System,System.dll' ⋄ beat←{_←⎕DL 0.001 ⋄ 0} ⋄ every←{t←⎕NEW Timers.Timer ⍵ ⋄ t.onElapsed←'beat' ⋄ t.Enabled←1 ⋄ t}
      home←every 10 ⋄ d←2018⌶'third' ⋄ there←every 40 ⋄ :Repeat ⋄ _←⎕DL 0.05 ⋄ :Until 2019⌶d ⋄ home.Stop ⋄ there ⍝ those of the others go on meanwhile
(NULL)
      five←{5} ⋄ d←2018⌶'fourth' ⋄ (Threading.Tasks.Task.Run'five').Result ⋄ 2019⌶d ⍝ also where calls have waited
5
1
      d←2018⌶'fifth' ⋄ (Threading.Tasks.Task.Run'five').Result ⋄ 2105⌶0
5
0
⍝ An instance whose half went with its domain gets another one when .NET is given it again.
      ⎕USING←'System.Collections' ⋄ _←⎕FIX':Class Kept : ArrayList' ':EndClass' ⋄ i←⎕NEW Kept ⋄ z←2101⌶0
      l←⎕NEW ArrayList ⋄ z←l.Add i ⋄ l.Count ⋄ i←⍬ ⋄ z←2101⌶0
1
      )CLEAR
clear ws
