⍝ Commands of the operating system. See also programs/shell_test.py.
      why←{0::⎕DMX.(EM,': ',Message) ⋄ ⍎⍵}
      'one' '' 'é⍳😀' 'last'≡⎕SH'printf "one\r\n\né⍳😀\nlast"'
1
      ≢¨⎕CMD'echo; echo a; exit 3'
0 1
      (0⍴⊂'')∘≡¨(⎕SH'')(⎕SH'true')
1 1
      ⊃⎕SH'printf "a\tb\001 xy\bz \351t\303"'
a       b⌷ xz étÃ
      ⎕SH'echo shown'
shown
      ⊃⎕SH'echo kept; exit 127'
kept
      (⊂'x')⎕NPUT'file' ⋄ ⊃⎕SH'cat file -'
x
      ⎕FX'echo command' ':Trap 0' '⎕SH command' ':Else' '⎕DMX.(EM,'': '',Message)' ':End'
      echo'echo so far; exit 127'
so far
DOMAIN ERROR: Command interpreter failed to execute command
      echo'echo so far; yes | tr -d "\n"'
so far
LIMIT ERROR: Output truncated: line too long
      ≢⊃⎕SH'yes | tr -d "\n" | head -c 100000'
100000
      ↑why¨'⎕SH''touch cut'',2E5⍴'' ''' '⎕SH''touch cut'',⎕UCS 0 97' '⎕SH 1 2' '⎕SH 2 2⍴''ls'''
DOMAIN ERROR: Command interpreter failed to start
DOMAIN ERROR: Command interpreter failed to start
DOMAIN ERROR:                                    
RANK ERROR:                                      
      ⎕NEXISTS'cut'
0
⍝ Threads run as many at once as they like.
      ⎕TSYNC{⊃⊃⎕SH'echo x;sleep 0.2'}&¨⍳20
xxxxxxxxxxxxxxxxxxxx
      ⎕SH'mkfifo pipe'
      0<⎕CMD'sh -c "echo ''two  words'' >pipe"' 'minimised'
1
      ⊃⎕SH'cat pipe'
two  words
      ⊢⎕CMD'true' 'bogus'
¯1
      ↑why¨'⎕CMD''no-such-program'' ''''' '⎕CMD''ab'' ''cd'' ''ef''' '⎕CMD''true'' 1' '⎕CMD''true''(32⍴''a'')'
DOMAIN ERROR: The program could not be created
LENGTH ERROR:                                 
RANK ERROR:                                   
LENGTH ERROR:                                 
      )SH echo é; printf more
é
more
      )CMD exit 127
Command interpreter failed to execute command
      )SH echo ⌷
unacceptable char
