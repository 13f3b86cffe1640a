"""What a screen reader finds on the screen: the kind and the name of each thing, one a line, and behind that of a text
its words, with a | for the caret. With the argument `listen` it prints, until its end, what the reader speaks by itself."""
import sys

from gi.repository import Gio, GLib

THING = "org.a11y.atspi.Accessible"
TEXT = "org.a11y.atspi.Text"

session = Gio.bus_get_sync(Gio.BusType.SESSION)
address, = session.call_sync("org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus", "GetAddress", None, None, 0, -1).unpack()
kind = Gio.DBusConnectionFlags.AUTHENTICATION_CLIENT | Gio.DBusConnectionFlags.MESSAGE_BUS_CONNECTION
bus = Gio.DBusConnection.new_for_address_sync(address, kind, None, None)


def ask(thing, interface, question, about=None):
    return bus.call_sync(*thing, interface, question, about, None, 0, -1).unpack()[0]


def fact(thing, interface, name):
    return ask(thing, "org.freedesktop.DBus.Properties", "Get", GLib.Variant("(ss)", (interface, name)))


def tell(thing):
    print(ask(thing, THING, "GetRoleName"), fact(thing, THING, "Name"))
    if TEXT in ask(thing, THING, "GetInterfaces"):
        caret = fact(thing, TEXT, "CaretOffset")
        words = ask(thing, TEXT, "GetText", GLib.Variant("(ii)", (0, -1)))
        print(words[:caret] + "|" + words[caret:])
    for part in ask(thing, THING, "GetChildren"):
        tell(part)


def hear(_connection, _sender, _path, _interface, _change, about):
    if about[0] == "insert":
        print(about[3], flush=True)


if "listen" in sys.argv:
    bus.signal_subscribe(None, "org.a11y.atspi.Event.Object", "TextChanged", None, None, 0, hear)
    registry = "org.a11y.atspi.Registry"
    bus.call_sync(registry, "/org/a11y/atspi/registry", registry, "RegisterEvent", GLib.Variant("(sas)", ("object:", [])),
                  None, 0, -1)
    print("ready", flush=True)
    GLib.MainLoop().run()
tell(("org.a11y.atspi.Registry", "/org/a11y/atspi/accessible/root"))
