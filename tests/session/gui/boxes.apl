      box←{_←'m'⎕WC'MsgBox' 'Title' 'Text',⍵ ⋄ m.Style(,m.Btns)}
      ↑box¨⍬(⊂'Query')(⊂'Warn')(⊂'Btns'('Retry' 'Cancel')) ⍝ Style and Btns follow from each other
 Msg    OK              
 Query  YESNO           
 Warn   OK    CANCEL    
 Query   Retry  Cancel  
      'm'⎕WC'MsgBox'('Btns' 'Yes' 'No' 'Cancel')('Default' 3)('Event'(61 62 63)1)
      ⊢⎕DQ'm' ⍝ with nobody to answer, the default is the answer
 m  63
      m.Btns←'Yes' 'No' ⋄ ⊢m.Wait
 #.m  61
      'n'⎕WC'MsgBox' ⋄ ⍴⎕DQ'n'
0
      3503⌶'Title' 'Text' 'Query'('Yes' 'No')2 ⍝ asked at once
62
      3503⌶'Title' 'Text' 'Quest'
DOMAIN ERROR: Invalid Style Type: Quest
»      3503⌶'Title' 'Text' 'Quest'
»          ∧
      'b'⎕WC'FileBox' 'Open' '/tmp/'('File' 'a.txt')('Event'(71 72)1) ⋄ ⊢⎕DQ'b' ⍝ and a file box is cancelled
 b  72   
      b.(Directory File Index)
 /tmp/  a.txt  1
      'd'⎕WC'BrowseBox'('Event'(71 72)1) ⋄ ⊢⎕DQ'd'
 d  72   
      d.BrowseFor←'Printer' ⋄ ⊢⎕DQ'd'
 d  72   
      d.BrowseFor←'Computer' ⋄ ⎕DQ'd'
NONCE ERROR
»      d.BrowseFor←'Computer' ⋄ ⎕DQ'd'
»                               ∧
      
