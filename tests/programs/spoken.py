"""What a screen reader finds on the screen: the kind and the name of each thing, one a line."""
from gi.repository import Gio, GLib

THING = "org.a11y.atspi.Accessible"

session = Gio.bus_get_sync(Gio.BusType.SESSION)
address, = session.call_sync("org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus", "GetAddress", None, None, 0, -1).unpack()
kind = Gio.DBusConnectionFlags.AUTHENTICATION_CLIENT | Gio.DBusConnectionFlags.MESSAGE_BUS_CONNECTION
bus = Gio.DBusConnection.new_for_address_sync(address, kind, None, None)


def ask(thing, interface, question, about=None):
    return bus.call_sync(*thing, interface, question, about, None, 0, -1).unpack()[0]


def tell(thing):
    name = ask(thing, "org.freedesktop.DBus.Properties", "Get", GLib.Variant("(ss)", (THING, "Name")))
    print(ask(thing, THING, "GetRoleName"), name, flush=True)
    for part in ask(thing, THING, "GetChildren"):
        tell(part)


tell(("org.a11y.atspi.Registry", "/org/a11y/atspi/accessible/root"))
