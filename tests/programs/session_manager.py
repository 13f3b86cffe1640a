"""A manager of the desktop's session, as its programs see it. Prints the address that they find in SESSION_MANAGER.
Each line that it reads is a logout; it answers `stays`, when a program has held that up, or `ended` when all have gone.
"""
import ctypes
import ctypes.util
import select
import sys

ICE, SM = (ctypes.CDLL(ctypes.util.find_library(name), mode=ctypes.RTLD_GLOBAL) for name in ("ICE", "SM"))
POINTER, INT = ctypes.c_void_p, ctypes.c_int
LOCAL, GLOBAL_AND_LOCAL, NO_QUESTION, ANY_QUESTION = 1, 2, 0, 2
CALLBACKS = ("register", "interact", "interact_done", "save_request", "phase_2", "saved", "closed", "set_properties",
             "delete_properties", "get_properties")

for library, name, answer, *arguments in (
        (ICE, "IceComposeNetworkIdList", ctypes.c_char_p, INT, POINTER), (ICE, "IceAcceptConnection", POINTER, POINTER, POINTER),
        (ICE, "IceGetListenConnectionNumber", INT, POINTER), (ICE, "IceConnectionNumber", INT, POINTER),
        (ICE, "IceConnectionStatus", INT, POINTER), (ICE, "IceProcessMessages", INT, POINTER, POINTER, POINTER),
        (ICE, "IceSetHostBasedAuthProc", None, POINTER, POINTER), (SM, "SmsGenerateClientID", POINTER, POINTER),
        (SM, "SmsRegisterClientReply", INT, POINTER, POINTER), (SM, "SmsInteract", None, POINTER),
        (SM, "SmsSaveYourself", None, POINTER, INT, INT, INT, INT), (SM, "SmsSaveComplete", None, POINTER),
        (SM, "SmsShutdownCancelled", None, POINTER), (SM, "SmsDie", None, POINTER), (SM, "SmsCleanUp", None, POINTER),
        (SM, "SmsReturnProperties", None, POINTER, INT, POINTER)):
    function = getattr(library, name)
    function.restype, function.argtypes = answer, arguments

programs = set()
leaving = held_up = False


@ctypes.CFUNCTYPE(None, POINTER)
def program_has_gone(connection):
    """Without this the library would end the process."""


ICE.IceSetIOErrorHandler(program_has_gone)


def register(program, _, previous, *rest):
    if previous:
        return 0  # it is asked to register anew
    programs.add(program)
    SM.SmsRegisterClientReply(program, SM.SmsGenerateClientID(program))
    SM.SmsSaveYourself(program, LOCAL, False, NO_QUESTION, False)
    return 1


def interact_done(program, _, cancels, *rest):
    global leaving, held_up
    if leaving and (cancels or 0) & 0xFFFFFFFF:
        leaving, held_up = False, True
        for each in programs:
            SM.SmsShutdownCancelled(each)


def saved(program, *rest):
    global held_up
    SM.SmsDie(program) if leaving else SM.SmsSaveComplete(program)
    if held_up:  # told only now: this answer must not count for the next logout
        held_up = False
        print("stays", flush=True)


answers = {"register": register, "interact": lambda program, *rest: SM.SmsInteract(program),
           "interact_done": interact_done, "saved": saved,
           "get_properties": lambda program, *rest: SM.SmsReturnProperties(program, 0, None)}
kind = ctypes.CFUNCTYPE(INT, POINTER, POINTER, POINTER, POINTER, POINTER, POINTER)
kept = [kind(lambda *given, work=answers.get(name): (work(*given) if work else 0) or 0) for name in CALLBACKS]


@ctypes.CFUNCTYPE(INT, POINTER, POINTER, ctypes.POINTER(ctypes.c_ulong), ctypes.POINTER(POINTER), POINTER)
def new_program(program, _, mask, callbacks, reason):
    mask[0] = (1 << len(CALLBACKS)) - 1
    for place, callback in enumerate(kept):
        callbacks[2 * place] = ctypes.cast(callback, POINTER).value
    return 1


@ctypes.CFUNCTYPE(INT, ctypes.c_char_p)
def anybody(host):
    return 1


error = ctypes.create_string_buffer(200)
assert SM.SmsInitialize(b"test", b"1", new_program, None, anybody, len(error), error), error.value
count, doors = INT(), ctypes.POINTER(POINTER)()
assert ICE.IceListenForConnections(ctypes.byref(count), ctypes.byref(doors), len(error), error), error.value
for door in doors[:count.value]:
    ICE.IceSetHostBasedAuthProc(door, ctypes.cast(anybody, POINTER))
print(ICE.IceComposeNetworkIdList(count, ctypes.cast(doors, POINTER)).decode(), flush=True)

entrances = {ICE.IceGetListenConnectionNumber(door): door for door in doors[:count.value]}
connections = {}
while True:
    for ready in select.select([sys.stdin.fileno(), *entrances, *connections], [], [])[0]:
        if ready in entrances:
            connection = ICE.IceAcceptConnection(entrances[ready], ctypes.byref(INT()))
            connections[ICE.IceConnectionNumber(connection)] = connection
        elif ready in connections:
            if ICE.IceProcessMessages(connections[ready], None, None) != 0:
                del connections[ready]
                if not connections:
                    print("ended", flush=True)
        else:
            if not sys.stdin.readline():
                sys.exit()
            leaving = True
            for program in list(programs):
                SM.SmsSaveYourself(program, GLOBAL_AND_LOCAL, True, ANY_QUESTION, False)
