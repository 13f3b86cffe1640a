⍝ Calls that wait: they leave the others time, and the interrupt ends them.
      ⎕USING←'System,System.dll' 'System.Threading' 'System.IO'
      ended←⍬ ⋄ work←{ended,←⍵} ⋄ t←⎕NEW Thread(⊂'work') ⋄ t.Start 5 ⋄ t.Join ⍬ ⋄ ended
5
      pipe←Path.GetTempFileName ⋄ {}⎕SH'rm ',pipe,' && mkfifo ',pipe ⋄ write←{_←⎕DL 0.01 ⋄ ⎕SH'echo 7 >',⍵}
      {}write&pipe ⋄ (⎕NEW StreamReader(⊂pipe)).ReadLine ⋄ File.Delete pipe ⍝ a constructor that waits
7
