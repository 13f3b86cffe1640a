⍝ A server and its client in one session. Events that are bound to 1 end the wait; one of the Root keeps it going.
      pair←{_←'S'⎕WC'TCPSocket' '127.0.0.1' 0,⍵,⊂'Event' 'TCPRecv' 1 ⋄ _←'C'⎕WC'TCPSocket'('RemoteAddr' '127.0.0.1')('RemotePort'S.LocalPort),⍵}
      '.'⎕WS'Event' 9999 1 ⋄ across←{_←C.TCPSend⊂⍵ ⋄ 3⊃⎕DQ'.'} ⋄ try←{0::⎕EN ⋄ ⍺⍺ ⍵}
      pair ⍬ ⋄ S.(CurrentState TargetState Style Encoding SocketType LocalAddr RemoteAddr)
 Listening  Server  Char  None  Stream  127.0.0.1   
      across'héllo' ⋄ (S C).CurrentState ⋄ S.RemotePort=C.LocalPort ⋄ S.TCPGetHostID
héllo
 Connected  Connected 
1
127.0.0.1
      across try¨'⍳'(1 2)
11 11
⍝ Closing one end closes the other, and both objects go.
      'S'⎕WS'Event' 'TCPClose' 1 ⋄ C.TargetState←'Closed' ⋄ 2⊃⎕DQ'.' ⋄ S.CurrentState ⋄ ⎕NC'C'
TCPClose
Closed
0
      pair ⍬ ⋄ S.onTCPClose←'⍎closed←S.CurrentState' ⋄ C.TargetState←'Closed' ⋄ ⎕DQ'S' ⋄ closed ⋄ ⎕NC'S'
Closed
0
⍝ The other styles.
      pair,⊂'Encoding' 'UTF-8' ⋄ across'⍳⍴x'
⍳⍴x
      pair,⊂'Style' 'Raw' ⋄ across 0 255 ¯1 ¯128 ⋄ across 1 0=1
0 255 255 128
1 0
      pair,⊂'Style' 'APL' ⋄ S.Encoding ⋄ v←(2 2⍴'ab⍳d')(1.5 ⍬) ⋄ v≡across v
Vurevav
1
      pair('Style' 'APL')('Encoding' 'Unicode') ⋄ n←⎕NS'' ⋄ n.x←⎕UCS 128512 ⋄ ⎕UCS(across n).x
128512
      (⍳2E5)≡across ⍳2E5
1
⍝ Data that are no array fail when they are used or shown.
      'S'⎕WC'TCPSocket' '127.0.0.1' 0('Style' 'APL')('Event' 'TCPRecv' 1) ⋄ 'C'⎕WC'TCPSocket'('RemoteAddr' '127.0.0.1')('RemotePort'S.LocalPort)('Style' 'Raw') ⋄ C.TCPSend⊂0 0 0 1 0 0 0 164 7 ⋄ m←⎕DQ'S' ⋄ 2↑m ⋄ ⍕try m
Can't read or write the APL data.
 S  TCPRecv 
11
⍝ A thread that waits for events gives the last one to whoever asks for its result.
      t←{_←pair ⍬ ⋄ _←⎕TPUT 1 ⋄ ⎕DQ'S'}&0 ⋄ {}⎕TGET 1 ⋄ C.TCPSend⊂'hi' ⋄ 3↑⎕TSYNC t
 S  TCPRecv  hi 
⍝ Datagrams name their sender, who can be answered.
      'S'⎕WC'TCPSocket' '127.0.0.1' 0('SocketType' 'dgram')('Event' 'TCPRecv' 1) ⋄ 'C'⎕WC'TCPSocket'('SocketType' 'UDP')('Event' 'TCPRecv' 1) ⋄ (S C).CurrentState
 Bound  Open 
      C.TCPSend'ping' '127.0.0.1'S.LocalPort ⋄ m←⎕DQ'.' ⋄ 4↑m ⋄ S.TCPSend(⊂'pong'),3↓m ⋄ 3↑⎕DQ'.'
 S  TCPRecv  ping  127.0.0.1 
 C  TCPRecv  pong 
      S.TCPSend try'ping' '127.0.0.1'
5
⍝ Names are looked up meanwhile; what is sent before then waits.
      'S'⎕WC'TCPSocket' '127.0.0.1' 0('Event' 'TCPRecv' 1) ⋄ 'C'⎕WC'TCPSocket'('RemoteAddrName' 'LocalHost')('RemotePort'S.LocalPort)
      across'early' ⋄ C.(RemoteAddrName RemoteAddr)
early
 localhost  127.0.0.1 
⍝ Failures are events.
      'S'⎕WC'TCPSocket' '127.0.0.1' 0 ⋄ port←S.LocalPort ⋄ fails←{_←'C'⎕WC(⊂'TCPSocket'),⍵,⊂'Event' 'TCPError' 1 ⋄ m←⎕DQ'.' ⋄ (2↓m),⊂C.CurrentState}
      fails'127.0.0.1'port
10048  bind  Closed 
      {}⎕EX'S' ⋄ fails('RemoteAddr' '127.0.0.1')('RemotePort'port)
10061  FD_CONNECT  Closed 
      fails('RemoteAddr' '127.0.0.1')('RemotePortName' 'no-such-service')
11004  RESOLVE  Closed 
⍝ Without a callback there is no object, and the error tells why.
      'S'⎕WC'TCPSocket' '127.0.0.1' 0 ⋄ ↑{10::⎕DMX.Message ⋄ 'C'⎕WC'TCPSocket'⍵ S.LocalPort}¨'127.0.0.1' '1.2.3.4'
The object could not be created: Address already in use         
The object could not be created: Cannot assign requested address
⍝ What is refused.
      'X'∘⎕WC try¨(⊂⊂'TCPSocket'),¨(,⊂'LocalAddr' '127.0.0.1')(('LocalPort' 0)('RemoteAddr' '1.2.3.4'))(('SocketType' 'udp')('Style' 'apl'))('' 0('Style' 'raw')('Encoding' 'utf-8'))('1.2.3.4.5' 0)('' 65536)(,⊂'SocketNumber' 12345)
Can't set TargetState to Null.
Can't set both local and remote values.
SocketStyle APL not valid for UDP socket.
SocketStyle not compatible with SocketEncoding.
Invalid address.
Port value out of range.
Invalid SocketNumber.
11 11 11 11 11 11 11
      {11::⎕DMX.Message ⋄ 'X'⎕WC'TCPSocket'}0
Can't set TargetState to Null.
Can't set TargetState to Null. Give a LocalPort to listen, or RemoteAddr and
»       RemotePort to connect.
      'S'⎕WC'TCPSocket' '127.0.0.1' 0 ⋄ {'S'⎕WS ⍵}try¨('TargetState' 'open')('TargetState' 'client')('LocalPort' 1)('SocketType' 'udp')('CurrentState' 'Open') ⋄ S.CurrentState
Can't reduce TargetState.
TCPSocket - illegal change of state.
Changes illegal after socket is bound.
Changing SocketType illegal.
CurrentState is a read only property.
11 11 11 11 11
Listening
⍝ A listener listens again after a load.
      {}⎕EX'C' 'n' ⋄ {}0 ⎕SAVE'w'
      ⎕LOAD'w'
      S.CurrentState
Listening
⍝ What waits for a socket of ⎕SE while a workspace is loaded comes after that, and then the end of the connection.
      '⎕SE.S'⎕WC'TCPSocket' '127.0.0.1' 0('Event'('TCPRecv' 'TCPClose')1) ⋄ '⎕SE.C'⎕WC'TCPSocket'('RemoteAddr' '127.0.0.1')('RemotePort'⎕SE.S.LocalPort)
      {}{⎕SE.S.CurrentState≡'Connected':⍵ ⋄ ∇⎕DL 0.01}0 ⋄ ⎕SE.C.TCPSend⊂'still here' ⋄ ⎕SE.C.TargetState←'Closed' ⋄ {}⎕DL 0.1 ⋄ ⎕LOAD'w'
      3⊃⎕DQ'⎕SE.S' ⋄ 2⊃⎕DQ'⎕SE.S' ⋄ ⎕EX'⎕SE.S'
still here
TCPClose
⍝ What a namespace holds outlives a socket that cannot come about there. An empty one goes, so that programs try again.
      port←S.LocalPort ⋄ ⎕EX'S' ⋄ 'S'⎕WC'TCPSocket' '127.0.0.1' port ⋄ 'L'⎕WC'TCPSocket' '127.0.0.1' 0('Event' 'TCPAccept' 1)
      {⍵⎕WC'TCPSocket'('RemoteAddr' '127.0.0.1')('RemotePort'L.LocalPort)}¨'CDEF' ⋄ S.data←C.data←E.data←F.data←⍳3 ⋄ E.onTCPError←1 ⋄ F.onTCPError←'heard' ⋄ {}0 ⎕SAVE'held' ⋄ {}⎕EX 5 1⍴'CDEFL'
      'N'⎕NS'port' ⋄ N.port=port ⋄ 'N'∘⎕WC try'TCPSocket' '127.0.0.1' port ⋄ N.port=port
1
10
1
      ⎕EX'S' ⋄ 'N'⎕WC'TCPSocket' '127.0.0.1' port ⋄ {}2107⌶1 ⋄ 'S'⎕CY'held' ⋄ S.data ⋄ ⎕EX 2 1⍴'NS'
#.S (TCPSocket). Address already in use
1 2 3
      (2 1⍴'CD')⎕CY'held' ⋄ {}{0=≢⎕WN #:⍵ ⋄ ∇⎕DL 0.01}0 ⋄ C.data ⋄ ⎕NC'D'
#.C (TCPSocket). Connection refused
1 2 3
0
      'E'⎕CY'held' ⋄ {}⎕DQ'E' ⋄ E.KeepOnClose ⍝ its program knows what to do, and later ends are as any others
0
      heard←{1} ⋄ 'F'⎕CY'held' ⋄ {}⎕DQ'F' ⋄ F.data ⍝ also when a callback has only heard of it
1 2 3
      2005⌶¨'localhost' '127.0.0.1:x'
0 0
