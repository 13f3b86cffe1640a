// What :For goes through: a collection as a whole, anything else item by item, since it may have no end.
using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;

namespace Zalvor {

sealed class Enumeration : IDisposable {
    readonly IEnumerator items;
    Enumeration(IEnumerable of) { items = of.GetEnumerator(); }

    static bool IsCollection(object items) {
        return items is ICollection || items.GetType().GetInterfaces().Any(t => t.IsGenericType && t.GetGenericTypeDefinition() == typeof(ICollection<>));
    }

    // An array, an Enumeration and whether it may wait, or nothing.
    public static void Open(object value, ref Writer to) {
        var items = value as IEnumerable;
        if (items == null) { to.Nothing(); return; }
        if (IsCollection(items)) { to.Value(items.Cast<object>().ToArray()); return; }
        var opened = new Enumeration(items);
        to.Object(opened);
        to.Value(Waiting.IsAwaited(value) || Waiting.May(opened.items.GetType()));
    }

    public void Next(ref Writer to) {  // whether there is one, and which
        bool more = items.MoveNext();
        to.Value(more);
        if (more) to.Value(items.Current);
        else Dispose();
    }

    public void Dispose() {
        var disposable = items as IDisposable;
        if (disposable != null) disposable.Dispose();
    }
}

}
