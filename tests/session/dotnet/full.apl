⍝ needs libzalvor-dotnet.so
⍝ run with: MAXWS=4M
⍝ stress every 20000
⍝ A name of .NET is found whole or not at all.
      ⎕USING←'System' ⋄ tight←{fill←(⎕WA-⍵)⍴'a' ⋄ Math.Max 2 3} ⋄ Math.Max 2 3
3
      ∧/{_←⎕EX'Math' ⋄ _←{0::0 ⋄ tight ⍵}⍵ ⋄ 3={0::0 ⋄ Math.Max ⍵}2 3}¨64×⍳40
1
