// What the members of types made from APL classes do: they ask the interpreter, and wait.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Runtime.CompilerServices;

namespace Zalvor {

public enum HostedCall { Method, Constructor, Get, Set }  // as hosted_types.cpp has them

public static class Hosted {
    public static void Require(RuntimeTypeHandle type) { Engine.Require(Type.GetTypeFromHandle(type).Assembly); }

    // Called by the code that Builder emits. Without an object it is the class's own member. Parameters by reference get
    // the new values, which are to have these types.
    public static object Run(HostedCall how, object self, string ofClass, string member, object[] arguments, Type result, Type[] types, object[] values) {
        Engine.BringBack(ofClass);
        Given answer = Callbacks.Ask(Callback.UseMember, to => {
            to.Value((int)how);
            to.Text(ofClass);
            to.Text(member);
            if (self == null) to.Value(null);
            else to.Object(self);
            to.Value(arguments);
        });
        try {
            if (types != null) return TakeAll(answer, result, types, values);
            return result == typeof(void) ? null : Converted(answer, result);
        } catch (AplError error) { throw new AplError(error.Number, "The answer of " + member + " is no " + result.Name); }
    }

    static object Converted(Given answer, Type type) {
        if (answer.Kind == Kind.Nothing) throw new AplError(AplError.Value);
        return Conversions.ConvertedIfPossible(answer, type);
    }

    // APL answers a vector: the result, if there is one, and the new values. What is alone comes as it is.
    static object TakeAll(Given answer, Type result, Type[] types, object[] values) {
        int first = result == typeof(void) ? 0 : 1, count = first + types.Length;
        Given[] all = count == 1 ? new[] { answer } : answer.Parts;
        if (all == null || all.Length != count) throw new AplError(answer.Kind == Kind.Nothing ? AplError.Value : AplError.Length);
        for (int i = 0; i < types.Length; ++i) values[i] = Converted(all[first + i], types[i]);
        return first == 0 ? null : Converted(all[0], result);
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
