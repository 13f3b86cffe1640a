// What the members of types made from APL classes do: they ask the interpreter, and wait.
using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Zalvor {

public enum HostedCall { Method, Constructor, Get, Set }  // as hosted_types.cpp has them

public static class Hosted {
    public static void Require(RuntimeTypeHandle type) { Engine.Require(Type.GetTypeFromHandle(type).Assembly); }

    // Called by the code that Builder emits. Without an object it is the class's own member.
    public static object Run(HostedCall how, object self, string ofClass, string member, object[] arguments, Type result) {
        Given answer = Callbacks.Ask(Callback.UseMember, to => {
            to.Value((int)how);
            to.Text(ofClass);
            to.Text(member);
            if (self == null) to.Value(null);
            else to.Object(self);
            to.Value(arguments);
        });
        if (result == typeof(void)) return null;
        if (answer.Kind == Kind.Nothing) throw new AplError(AplError.Value);
        return Binder.ConvertedIfPossible(answer, result);
    }

    // Whoever listens to an object's events, by their names.
    static readonly ConditionalWeakTable<object, Dictionary<string, Delegate>> handlers = new ConditionalWeakTable<object, Dictionary<string, Delegate>>();

    public static void AddHandler(object self, string raised, Delegate handler) {
        Dictionary<string, Delegate> own = handlers.GetOrCreateValue(self);
        lock (own) {
            Delegate before;
            own.TryGetValue(raised, out before);
            own[raised] = Delegate.Combine(before, handler);
        }
    }

    public static void RemoveHandler(object self, string raised, Delegate handler) {
        Dictionary<string, Delegate> own = handlers.GetOrCreateValue(self);
        lock (own) {
            Delegate before;
            if (own.TryGetValue(raised, out before)) own[raised] = Delegate.Remove(before, handler);
        }
    }

    internal static void Raise(object self, string raised, Given[] arguments) {
        Dictionary<string, Delegate> own;
        Delegate all = null;
        if (handlers.TryGetValue(self, out own)) lock (own) own.TryGetValue(raised, out all);
        if (all == null) return;
        object[] converted;
        if (Binder.Choose(new[] { Callable.Of(all.GetType().GetMethod("Invoke")) }, arguments, null, out converted) == null) throw new AplError(AplError.Domain);
        all.DynamicInvoke(converted);
    }
}

}
