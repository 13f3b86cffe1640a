"""100 MB through a TCPSocket beside Python's sockets, each talking to the same peer; and the cost of waiting."""
import socket
import subprocess
import sys

import measure

PIECE, PIECES = 1000000, 100

# It sends all to whoever says 's', and swallows what the others send.
PEER = f"""
import socket
listener = socket.create_server(("127.0.0.1", 0))
print(listener.getsockname()[1], flush=True)
piece, room = bytes({PIECE}), bytearray({PIECE})
while True:
    with listener.accept()[0] as connection:
        if connection.recv(1) == b"s":
            for _ in range({PIECES}):
                connection.sendall(piece)
        else:
            while connection.recv_into(room):
                pass
"""

with subprocess.Popen([sys.executable, "-c", PEER], stdout=subprocess.PIPE) as peer:
    port, piece = int(peer.stdout.readline()), b"x" * PIECE

    def receive():
        with socket.create_connection(("127.0.0.1", port)) as connection:
            connection.sendall(b"s")
            while connection.recv(PIECE):
                pass

    def send():
        with socket.create_connection(("127.0.0.1", port)) as connection:
            for _ in range(PIECES):
                connection.sendall(piece)

    SETUP = f"""piece←{PIECE}⍴'x' ⋄ Call←{{'C'⎕WC'TCPSocket'('RemoteAddr' '127.0.0.1')('RemotePort' {port})((⊂'Event'),⍵)}}
Count←{{n+←≢3⊃⍵}} ⋄ Receive←{{_←Call'TCPRecv' 'Count' ⋄ n⊢←0 ⋄ _←C.TCPSend⊂,'s' ⋄ _←⎕DQ'C' ⋄ n}} ⋄ n←0
More←{{0≤n⊢←n-1:C.TCPSend⊂piece ⋄ C.TargetState←'Closed'}} ⋄ Send←{{_←Call'TCPReady' 'More' ⋄ n⊢←⍵ ⋄ ⎕DQ'C'}}
'S'⎕WC'TCPSocket' '127.0.0.1' 0"""
    measure.beside_python(SETUP, [("Receive 0", receive), (f"Send {PIECES}", send)], "Python", 1.5)
    peer.kill()

WAIT = "'S'⎕WC'TCPSocket' '127.0.0.1' 0 ⋄ 'T'⎕WC'Timer' 1000('Event' 'Timer' 1) ⋄ t←⎕AI[2] ⋄ {}⎕DQ'T' ⋄ ⎕AI[2]-t"
if measure.chosen([("waiting",)]):
    measure.show("waiting for a second", float(measure.session(WAIT)), 1000, "the time that passed", 0.005)
