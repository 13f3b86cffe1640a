⍝ needs libzalvor-dotnet.so
⍝ Types as names: where they are found, and what the interpreter says of them.
      ⎕USING←'System' 'System.Collections' ⋄ Math IComparer Collections ⋄ ⎕NC'Math' 'IComparer' 'Collections'
 (System.Math)  (System.Collections.IComparer)  (System.Collections) 
9.6 9.7 9.1
      ⎕NL ¯9
 Collections  IComparer  Math 
      ⎕CLASS ArrayList ⋄ Char.IsDigit ⍝ each way to call it
 (System.Collections.ArrayList)  (System.Object) 
Boolean←IsDigit Char c              
Boolean←IsDigit String s,Int32 index
      2020⌶'Conso' ⋄ 2020⌶'IO.FileS' ⍝ what may be typed next
5   Console  ConsoleCancelEventArgs  ConsoleCancelEventHandler  ConsoleColor
»        ConsoleKey  ConsoleKeyInfo  ConsoleModifiers  ConsoleSpecialKey  
5   FileShare  FileStream  FileSystemInfo  
      ⎕USING←'System' 'Zalvor.GUI' ⋄ t←⎕NEW Timer(⊂'Interval' 100) ⋄ t.(Type Interval) ⍝ the interpreter's own
 Timer  100
      ⎕USING←'System.Timers,System.dll' 'Zalvor.GUI' ⋄ Timer ⋄ Spinner ⍝ the first place that has it
(System.Timers.Timer)
#.Spinner
      ⎕FX'r←own;⎕USING' '⎕USING←''System.Threading''' 'r←Timer' ⋄ own ⋄ Timer ⋄ {⎕USING←'System.IO' ⋄ Path}0 ⋄ Path
(System.Threading.Timer)
(System.Timers.Timer)
(System.IO.Path)
VALUE ERROR: Undefined name: Path
»      ⎕FX'r←own;⎕USING' '⎕USING←''System.Threading''' 'r←Timer' ⋄ own ⋄ Time
»      r ⋄ {⎕USING←'System.IO' ⋄ Path}0 ⋄ Path
»                                         ∧
      ⎕USING←0⍴⊂'' ⋄ Timer
VALUE ERROR: Undefined name: Timer
»      ⎕USING←0⍴⊂'' ⋄ Timer
»                     ∧
      ⎕USING←'System' ⋄ text←⎕NEW Text.StringBuilder ⋄ text.(Length←Math.Max 2 3) ⋄ text.Length ⍝ an object's space knows types as well
3
3
