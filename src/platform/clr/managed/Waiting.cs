// What may wait, for others or for the outside. The interrupt must end that, and threads must have their turn meanwhile:
// what is awaited may be APL's to do.
using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Zalvor {

static class Waiting {
    static readonly string[] awaitedPlaces = { "System.Threading.", "System.Net.", "System.IO.", "System.Diagnostics.", "System.Collections.Concurrent.BlockingCollection",
                                             "System.Linq.Parallel", "System.Runtime.CompilerServices." };
    static readonly Type[] neverWaiting = { typeof(System.IO.Path), typeof(System.IO.MemoryStream), typeof(System.Diagnostics.Stopwatch) };
    static readonly Dictionary<Type, bool> known = new Dictionary<Type, bool>();

    public static bool May(Type type) {  // it is made for that
        lock (known) {
            bool may;
            if (known.TryGetValue(type, out may)) return may;
            return known[type] = !neverWaiting.Contains(type) && awaitedPlaces.Any(place => (type.FullName ?? type.Name).StartsWith(place, StringComparison.Ordinal));
        }
    }
    public static bool May(object target, string name) {
        MemberInfo[] found = Members.All(target, name);
        return found.Length != 0 && !IsOfThread(found[0].DeclaringType, name) && (name == "EndInvoke" || May(found[0].DeclaringType));
    }
    static bool IsOfThread(Type type, string name) {  // and means the calling one
        if (type == typeof(System.Threading.Thread)) return name != "Join" && name != "Sleep";
        return name == "RunSynchronously" || type.Name == "ThreadLocal`1" || type.Name == "AsyncLocal`1";
    }

    // Sequences that are made of such objects as somebody goes through them.
    static readonly ConditionalWeakTable<object, object> lazy = new ConditionalWeakTable<object, object>();

    public static bool IsAwaited(object value) {
        if (value == null || value is TypeHandle) return false;
        object nothing;
        return May(value.GetType()) || value is IEnumerable && lazy.TryGetValue(value, out nothing);
    }
    public static void Inherit(object made, Given[] of) {
        if (!(made is IEnumerable) || made is ICollection || made is string || May(made.GetType())) return;
        if (of.Any(each => each.Kind == Kind.Object && IsAwaited(each.Value))) lazy.GetValue(made, unused => made.GetType());
    }
}

}
