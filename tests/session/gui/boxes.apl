      box←{_←'m'⎕WC'MsgBox' 'Title' 'Text',⍵ ⋄ m.Style(,m.Btns)}
      ↑box¨⍬(⊂'Query')(⊂'Warn')(⊂'Btns'('Retry' 'Cancel')) ⍝ Style and Btns follow from each other
      'm'⎕WC'MsgBox'('Btns' 'Yes' 'No' 'Cancel')('Default' 3)('Event'(61 62 63)1)
      ⎕DQ'm' ⍝ with nobody to answer, the default is the answer
      m.Btns←'Yes' 'No' ⋄ m.Wait
      'n'⎕WC'MsgBox' ⋄ ⍴⎕DQ'n'
      'b'⎕WC'FileBox' 'Open' '/tmp/'('File' 'a.txt')('Event'(71 72)1) ⋄ ⎕DQ'b' ⍝ and a file box is cancelled
      b.(Directory File Index)
      'd'⎕WC'BrowseBox'('Event'(71 72)1) ⋄ ⎕DQ'd'
      d.BrowseFor←'Printer' ⋄ ⎕DQ'd'
