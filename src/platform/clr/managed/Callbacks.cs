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
enum Callback { CallFunction = 1, BoundDataChanged, UseMember, BringWorkspace, ShowSpace, IsUnwanted }

// What the interpreter keeps for .NET, by the number of its place there.
abstract class KeptByApl {
    public readonly int Place;  // 0: there is none
    protected KeptByApl(long place) {
        Place = (int)place;
        if (place == 0) GC.SuppressFinalize(this);
    }

    readonly int workspace = current;
    static int current;
    static readonly List<int> abandoned = new List<int>();
    ~KeptByApl() { lock (abandoned) if (workspace == current) abandoned.Add(Place); }

    public bool IsGone { get { return workspace != current; } }
    public static void ForgetAll() {  // there is another workspace now
        lock (abandoned) { ++current; abandoned.Clear(); }
    }

    // The interpreter may forget them.
    public static int[] TakeAbandonedPlaces() {
        lock (abandoned) {
            int[] all = abandoned.ToArray();
            abandoned.Clear();
            return all;
        }
    }
}

// A function, by its full name, or by a name and its place where no path leads.
sealed class AplFunction : KeptByApl {
    public readonly string Written, Name;
    public readonly bool TakesArgument, GivesResult;

    public AplFunction(string written, string name, long place, bool takesArgument, bool givesResult) : base(place) {
        Written = written; Name = name; TakesArgument = takesArgument; GivesResult = givesResult;
    }
}

// A namespace or an instance that is no object of .NET's: something to keep, and to give back.
sealed class AplSpace : KeptByApl {
    public AplSpace(long place) : base(place) {}

    public override bool Equals(object other) {
        var space = other as AplSpace;
        return space != null && space.Place == Place && space.IsGone == IsGone;
    }
    public override int GetHashCode() { return Place; }
    public override string ToString() {
        Given shown = IsGone ? null : Callbacks.Ask(Callback.ShowSpace, to => to.Value(Place));
        return shown == null ? "" : Convert.ToString(shown.Value);
    }
}

static unsafe class Callbacks {
    // What .NET asks of the interpreter. The answer has no value where APL gave none.
    public static Given Ask(Callback what, Action<Writer> question) {
        var message = new Message();
        try {
            question(new Writer(&message));
            int status = Bridge.RunApl((long)what, &message);
            Given answer = message.Size == 0 ? null : new Reader(&message).Value();
            if (status != Bridge.Done && status != Bridge.Exception)
                throw answer == null || answer.List == null ? new AplError(status) : new AplError(status, answer.List, what == Callback.CallFunction);
            if (status == Bridge.Exception) {
                new Reader(&message).GiveBack();
                ExceptionDispatchInfo.Capture((Exception)answer.Value).Throw();
            }
            return answer;
        } finally { Bridge.Free(&message); }
    }

    sealed class Target {
        public AplFunction Function;
        public Type Result;
    }

    // Several arguments of a delegate are the items of the function's one argument.
    static object Call(Target target, object[] arguments) {
        if (target.Function.IsGone) return Empty(target.Result);
        bool handlesEvent = target.Result == typeof(void) && arguments.Length == 2 && arguments[1] is EventArgs;
        try { return Answer(target, arguments); } catch (Exception failure) {
            bool hasEnded = (handlesEvent || MessageLoops.IsPosted()) && MessageLoops.End(failure);
            if (!hasEnded || !handlesEvent) throw;
            return null;
        }
    }

    static object Answer(Target target, object[] arguments) {
        Given answer = Ask(Callback.CallFunction, to => {
            to.Text(target.Function.Name);
            to.Value(target.Function.Place);
            to.Value(arguments.Length == 1 ? arguments[0] : arguments);
        });
        if (target.Result == typeof(void)) return null;
        if (answer.Kind == Kind.Nothing) throw new AplError(AplError.Value);
        return Conversions.ConvertedIfPossible(answer, target.Result);
    }

    static object Empty(Type type) { return type.IsValueType && type != typeof(void) ? Activator.CreateInstance(type) : null; }

    static readonly MethodInfo call = typeof(Callbacks).GetMethod("Call", BindingFlags.Static | BindingFlags.NonPublic);

    public static bool IsDelegate(Type type) { return typeof(Delegate).IsAssignableFrom(type) && type.GetMethod("Invoke") != null; }

    static readonly Dictionary<Type, Func<Target, Delegate>> makers = new Dictionary<Type, Func<Target, Delegate>>();

    public static Delegate DelegateFor(Type type, AplFunction function) {
        Func<Target, Delegate> make;
        lock (makers) if (!makers.TryGetValue(type, out make)) make = makers[type] = MakerOf(type);
        return make(new Target { Function = function, Result = type.GetMethod("Invoke").ReturnType });
    }

    static Func<Target, Delegate> MakerOf(Type type) {  // compiled once: that costs more than most calls
        MethodInfo invoke = type.GetMethod("Invoke");
        ParameterExpression target = Expression.Parameter(typeof(Target));
        ParameterExpression[] parameters = invoke.GetParameters().Select(p => Expression.Parameter(p.ParameterType, p.Name)).ToArray();
        Expression arguments = Expression.NewArrayInit(typeof(object), parameters.Select(p => Expression.Convert(p, typeof(object))));
        Expression body = Expression.Call(call, target, arguments);
        if (invoke.ReturnType != typeof(void)) body = Expression.Convert(body, invoke.ReturnType);
        return Expression.Lambda<Func<Target, Delegate>>(Expression.Lambda(type, body, parameters), target).Compile();
    }
}

// Which functions APL code has bound to the events of which objects. A binding lives as long as its object.
static class Events {
    sealed class Binding {
        public AplFunction Function;
        public Delegate Handler;
    }
    static readonly ConditionalWeakTable<object, Dictionary<string, Binding>> all = new ConditionalWeakTable<object, Dictionary<string, Binding>>();

    public static AplFunction Handler(object target, string name) {  // null: nothing is bound
        Dictionary<string, Binding> own;
        Binding binding = null;
        lock (all) if (all.TryGetValue(target, out own)) own.TryGetValue(name, out binding);
        return binding == null ? null : binding.Function;
    }

    public static bool AnyOf(object target) {
        Dictionary<string, Binding> own;
        lock (all) return all.TryGetValue(target, out own) && own.Count != 0;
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
        lock (all) own[to.Name] = new Binding { Function = function.Function, Handler = handler };
    }
}

}
