// APL functions that .NET calls, as delegates and handlers of events. Any thread may do so, and waits for the answer.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Linq.Expressions;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.ExceptionServices;

namespace Zalvor {

// The interpreter and this file number them alike.
enum Callback { CallFunction = 1, BoundDataChanged, UseMember, BringWorkspace }

static unsafe class Callbacks {
    // What .NET asks of the interpreter. The answer has no value where APL gave none.
    public static Given Ask(Callback what, Action<Writer> question) {
        var message = new Message();
        try {
            question(new Writer(&message));
            int status = Bridge.RunApl((long)what, &message);
            Given answer = message.Size == 0 ? null : new Reader(&message).Value();
            if (status != Bridge.Done && status != Bridge.Exception) throw new AplError(status, answer == null ? null : answer.Value as string);
            if (status == Bridge.Exception) ExceptionDispatchInfo.Capture((Exception)answer.Value).Throw();
            return answer;
        } finally { Bridge.Free(&message); }
    }

    static volatile int workspace;
    public static void ForgetFunctions() { ++workspace; }  // there is another workspace now

    sealed class Target {
        public string Function;
        public int Workspace;
        public Type Result;
    }

    // Several arguments of a delegate are the items of the function's one argument.
    static object Call(Target target, object[] arguments) {
        if (target.Workspace != workspace) return Empty(target.Result);
        Given answer = Ask(Callback.CallFunction, to => {
            to.Text(target.Function);
            to.Value(arguments.Length == 1 ? arguments[0] : arguments);
        });
        if (target.Result == typeof(void)) return null;
        if (answer.Kind == Kind.Nothing) throw new AplError(AplError.Value);
        return Binder.ConvertedIfPossible(answer, target.Result);
    }

    static object Empty(Type type) { return type.IsValueType && type != typeof(void) ? Activator.CreateInstance(type) : null; }

    static readonly MethodInfo call = typeof(Callbacks).GetMethod("Call", BindingFlags.Static | BindingFlags.NonPublic);

    public static bool IsDelegate(Type type) { return typeof(Delegate).IsAssignableFrom(type) && type.GetMethod("Invoke") != null; }

    public static Delegate DelegateFor(Type type, string function) {
        MethodInfo invoke = type.GetMethod("Invoke");
        ParameterExpression[] parameters = invoke.GetParameters().Select(p => Expression.Parameter(p.ParameterType, p.Name)).ToArray();
        var target = new Target { Function = function, Workspace = workspace, Result = invoke.ReturnType };
        Expression arguments = Expression.NewArrayInit(typeof(object), parameters.Select(p => Expression.Convert(p, typeof(object))));
        Expression body = Expression.Call(call, Expression.Constant(target), arguments);
        if (target.Result != typeof(void)) body = Expression.Convert(body, target.Result);
        return Expression.Lambda(type, body, parameters).Compile();
    }
}

// Which functions APL code has bound to the events of which objects. A binding lives as long as its object.
static class Events {
    sealed class Binding {
        public string Name;  // as it was given
        public Delegate Handler;
    }
    static readonly ConditionalWeakTable<object, Dictionary<string, Binding>> all = new ConditionalWeakTable<object, Dictionary<string, Binding>>();

    public static string Bound(object target, EventInfo of) {
        Dictionary<string, Binding> own;
        Binding binding;
        lock (all) return all.TryGetValue(target, out own) && own.TryGetValue(of.Name, out binding) ? binding.Name : "";
    }

    // Without a function, nothing is bound any more. The event's own code runs outside the locks: it may call APL.
    public static void Bind(object target, EventInfo to, Given function) {
        object instance = target is TypeHandle ? null : target;
        Dictionary<string, Binding> own;
        Binding before;
        lock (all) {
            own = all.GetOrCreateValue(target);
            if (own.TryGetValue(to.Name, out before)) own.Remove(to.Name);
        }
        if (before != null) to.RemoveEventHandler(instance, before.Handler);
        if (function.Function == null) return;
        Delegate handler = Callbacks.DelegateFor(to.EventHandlerType, function.Function);
        to.AddEventHandler(instance, handler);
        lock (all) own[to.Name] = new Binding { Name = (string)function.Value, Handler = handler };
    }
}

}
