// The one way in and out. The interpreter's half of it is clr.h.
using System;
using System.Linq;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using System.Threading;

namespace Zalvor {

// The interpreter and this file number them alike.
enum Operation {
    None, FindName, FindMember, Get, Set, Invoke, Create, TextOf, Release, MemberNames, Indexer, Items, DyadicOperator, Classes, TypeObject, MakeException, Dispose,
    MonadicOperator, Grade, Cast, MakeGeneric, LoadAssembly, ForgetFunctions, BaseObject,
    FillTable, ReadTable,
    BindList, BindTable, BindingChanged, Unbind, EventHandler, MakeValue, CountObjects, MayWait, MakeArray, NextItem, CompleteName, DisposeWhenLeft,
    MakeDomain, ThisDomain, CloseDomain, UnloadDomain, EmptyDomain, Hold,
    DescribeType = 100, BuildTypes, SaveAssembly, Allocate, ConstructBase, RaiseEvent, FindAbandoned, HasMember, HostedType,
    OpenControl = 200, SizeControl, DressControl, FocusControl, LeaveControl, CloseControl, ServeControls, OfferKey, PressKey, ReleaseKey, OfferLetter,
    Browse = 300, DescribeNode, LoadToBrowse, UnloadFromBrowser, Signatures, Enumeration, DescribeMembers, TypeName,
    EndCall = 400
}

public sealed class AplError : Exception {  // that the interpreter signals, with its number
    public const int Syntax = 2, Index = 3, Length = 5, Value = 6, Limit = 10, Domain = 11, Nonce = 16, Interrupt = 1003;
    public readonly int Number;
    public readonly string AplStack = "", AplSource = "";  // the calls, like #.f[3], and the function that failed
    internal readonly string Reason;  // that the interpreter shows; null: it has its own
    readonly string name;             // of an error in APL code; null: it is .NET's
    readonly bool wasShown;           // by the function that has failed
    public AplError(int number, string text = null) : base(text ?? NameOf(number)) { Number = number; Reason = text; }
    static string NameOf(int number) {
        switch (number) {
        case Syntax: return "SYNTAX ERROR";
        case Index: return "INDEX ERROR";
        case Length: return "LENGTH ERROR";
        case Value: return "VALUE ERROR";
        case Limit: return "LIMIT ERROR";
        case Domain: return "DOMAIN ERROR";
        case Nonce: return "NONCE ERROR";
        case Interrupt: return "INTERRUPT";
        default: return "APL error " + number;
        }
    }
    internal AplError(int number, Given[] report, bool wasShown) : base((string)report[0].Value) {
        Number = number;
        AplStack = (string)report[1].Value;
        AplSource = (string)report[2].Value;
        name = (string)report[3].Value;
        Reason = wasShown ? (string)report[4].Value : Message;  // which says where
        this.wasShown = wasShown;
    }

    internal void Tell(ref Writer to) {
        if (Reason == null) return;
        to.Texts(name == null ? new[] { Reason } : new[] { Reason, name });
        if (name != null) to.Value(wasShown);
    }
}

[StructLayout(LayoutKind.Sequential)]
struct Host {
    public IntPtr Version, Grow, Free, RunApl, ExpectFilling, CopyNumbers;
}

public static unsafe class Bridge {
    public const int Version = 5;
    internal const int Done = 0, Exception = 90;
    internal static readonly object NoResult = new object();

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)] delegate int EntryFunction(int operation, Message* request, Message* answer);
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)] delegate void GrowFunction(Message* message, long room);
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)] delegate void FreeFunction(Message* message);
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)] delegate int RunAplFunction(long what, int job, Message* message);
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)] delegate void ExpectFillingFunction(void* at, IntPtr bytes);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)] delegate byte CopyNumbersFunction(void* from, int type, void* to, int wanted, long count);

    static readonly EntryFunction entry = Enter;  // they live as long as the process
    static GrowFunction grow;
    static FreeFunction free;
    static RunAplFunction runApl;
    static ExpectFillingFunction expectFilling;
    static CopyNumbersFunction copyNumbers;

    internal static IntPtr Services;

    // Called once in each AppDomain. Null: the halves are of different builds.
    public static IntPtr Start(IntPtr host) {
        var services = (Host*)host;
        Services = host;
        if ((long)services->Version != Version) return IntPtr.Zero;
        GC.KeepAlive(Encoding.Default);  // the runtime asks for it now, while the process is in the user's locale
        grow = Marshal.GetDelegateForFunctionPointer<GrowFunction>(services->Grow);
        free = Marshal.GetDelegateForFunctionPointer<FreeFunction>(services->Free);
        runApl = Marshal.GetDelegateForFunctionPointer<RunAplFunction>(services->RunApl);
        Interrupts.WatchThisThread();
        expectFilling = Marshal.GetDelegateForFunctionPointer<ExpectFillingFunction>(services->ExpectFilling);
        copyNumbers = Marshal.GetDelegateForFunctionPointer<CopyNumbersFunction>(services->CopyNumbers);
        return Entry;
    }

    // Before anybody uses Windows Forms. The AppDomain would tell of that in an event, but whoever is interrupted in its
    // handler leaves the type broken for whose sake the assembly was loaded.
    static int preparedControls;
    internal static void Prepare(Assembly loaded) {
        const string forms = "System.Windows.Forms";
        bool usesThem = loaded.GetName().Name == forms || loaded.GetReferencedAssemblies().Any(each => each.Name == forms);
        if (!usesThem || Interlocked.Exchange(ref preparedControls, 1) != 0) return;
        Console.SetError(new ErrorsButOne(Console.Error));
        try { ScreenDots.MeasureAsDrawn(); } catch (Exception) { }  // without a display or room for a file nothing is lost
        WatchForms();
    }

    [MethodImpl(MethodImplOptions.NoInlining)]  // the class is loaded with this method, and Windows Forms with the class
    static void WatchForms() { FormLoops.Watch(); }

    internal static bool IsConnected { get { return runApl != null; } }
    internal static IntPtr Entry { get { return Marshal.GetFunctionPointerForDelegate(entry); } }

    internal static void Grow(Message* message, long room) { grow(message, room); }
    internal static bool CopyNumbers(void* from, Type of, void* to, Type wanted, long count) {
        return copyNumbers(from, (int)Type.GetTypeCode(of), to, (int)Type.GetTypeCode(wanted), count) != 0;
    }
    internal static void Free(Message* message) { free(message); }
    internal static bool IsUnwanted(int job) { return runApl((long)Callback.IsUnwanted, job, null) != 0; }
    internal static int RunApl(long what, Message* message) {
        int job = Interrupts.IsInterpreter ? 0 : Job.NumberForApl(), status;
        Endable thread = Interrupts.Own;
        int before = thread?.Close() ?? 0;
        object loops = MessageLoops.EnterApl();
        try {
            if (!Open()) throw new AplError(AplError.Domain);
            try { status = runApl(what, job, message); } finally { Interlocked.Decrement(ref inside); }
        } finally {
            MessageLoops.LeaveApl(loops);
            thread?.Restore(before);
        }
        return status;
    }

    // Calls in either direction. An AppDomain cannot go while there are any.
    static int inside;
    const int closed = int.MinValue / 2;

    static bool Open() {
        if (Interlocked.Increment(ref inside) > 0) return true;
        Interlocked.Decrement(ref inside);
        return false;
    }
    internal static void Empty() {  // its events go on, but call nobody
        Objects.Clear();
        KeptByApl.ForgetAll();
    }
    internal static bool Close() { return Interlocked.CompareExchange(ref inside, closed, 0) == 0; }

    // New memory of that size comes page by page, which costs far more than to fill it.
    internal static void ExpectMuch(void* newArray, long bytes) {
        const long worthwhile = 256 << 10;
        if (bytes >= worthwhile) expectFilling(newArray, (IntPtr)bytes);
    }

    const int jobPosition = 16;  // above the operation, if a worker makes the call

    // What others have written runs there. To end our own work would leave it half done.
    static bool MayTakeTime(Operation operation) {
        switch (operation) {
        case Operation.None: case Operation.FindName: case Operation.FindMember: case Operation.Release: case Operation.MemberNames: case Operation.Indexer:
        case Operation.Classes: case Operation.TypeObject: case Operation.LoadAssembly: case Operation.ForgetFunctions: case Operation.EventHandler:
        case Operation.CountObjects: case Operation.MayWait: case Operation.MakeArray: case Operation.CompleteName: case Operation.Hold:
        case Operation.CloseDomain: case Operation.UnloadDomain: return false;
        default: return true;
        }
    }

    static int Enter(int code, Message* request, Message* answer) {
        int operation = code & (1 << jobPosition) - 1, job = code >> jobPosition;
        if (operation == (int)Operation.EndCall) { Interrupts.End(job); return Done; }
        if (!Open()) return AplError.Value;
        Endable thread = job != 0 || MayTakeTime((Operation)operation) ? Interrupts.Begin(job) : null;
        int before = 0, status;
        try {
            before = thread?.Open() ?? 0;
            status = job != 0 && Job.HasEnded ? AplError.Interrupt : Serve(operation, request, answer);
            thread?.Close();
        } catch (Exception) {  // an interrupt: all others are answers
            Endable.Forget();
            status = AplError.Interrupt;
            answer->Size = 0;  // nobody reads what it was about to say
        }
        thread?.Restore(before);
        if (status == AplError.Interrupt) MessageLoops.Recover();
        Interrupts.Finish(job);
        Interlocked.Decrement(ref inside);
        return status;
    }

    static Exception Cause(Exception thrown) {
        while ((thrown is TargetInvocationException || thrown is TypeInitializationException) && thrown.InnerException != null) thrown = thrown.InnerException;
        var several = thrown as AggregateException;  // of tasks and parallel queries: an error in APL code tells most
        return several == null ? thrown : several.Flatten().InnerExceptions.Select(Cause).FirstOrDefault(each => each is AplError) ?? thrown;
    }

    static int Serve(int operation, Message* request, Message* answer) {
        try {
            var from = new Reader(request, staysThere: true);
            var to = new Writer(answer);
            Run((Operation)operation, ref from, ref to);
            MessageLoops.ThrowFailure();
            return Done;
        } catch (Exception caught) when (!(Cause(caught) is ThreadAbortException)) {
            Exception thrown = Cause(caught);
            var writer = new Writer(answer);
            var error = thrown as AplError;
            if (error != null) {
                error.Tell(ref writer);
                return error.Number;
            }
            writer.Object(thrown);
            return Exception;
        }
    }

    static Type[] Overload(Given types) {
        return types.Kind == Kind.Nothing ? null : types.List.Select(t => TypeIn(t.Value)).ToArray();
    }

    static Type[] TypesIfKnown(Given types) {  // null where nothing is said
        return types.Kind == Kind.Nothing ? null : types.List.Select(t => t.Kind == Kind.Nothing ? null : TypeIn(t.Value)).ToArray();
    }

    internal static Type TypeIn(object value) {  // a type's name in APL, or the Type itself
        var handle = value as TypeHandle;
        Type type = handle != null ? handle.Type : value as Type;
        if (type == null) throw new AplError(AplError.Domain);
        return type;
    }

    static void Answer(object result, ref Writer to) {
        if (result == NoResult) to.Nothing();
        else to.Value(result);
    }

    static void AnswerSource(Source made, ref Writer to) {  // its number, and what components take
        to.Value(Source.Add(made));
        to.Object(made.Component);
    }

    static void Run(Operation operation, ref Reader from, ref Writer to) {
        switch (operation) {
        case Operation.None: return;
        case Operation.FindName: {  // name, assemblies: a type, or whether it is a namespace
            string name = from.Text();
            string[] assemblies = from.Texts();
            Type type = Types.Find(name, assemblies);
            if (type != null) to.Object(TypeHandle.Of(type));
            else to.Value(Types.IsNamespace(name, assemblies));
            return;
        }
        case Operation.FindMember: {
            object target = from.Target();
            string name = from.Text();
            MemberKind kind = Members.Find(target, name);
            to.Value((int)kind);
            to.Value(Waiting.May(target, name));
            if (kind == MemberKind.NestedType) to.Object(TypeHandle.Of(Members.TypeOf(target).GetNestedType(name)));
            return;
        }
        case Operation.Get: to.Value(Members.Get(from.Target(), from.Text(), from.Values())); return;
        case Operation.Set: Members.Set(from.Target(), from.Text(), from.Values(), from.Value()); return;
        case Operation.Invoke: Answer(Members.Invoke(from.Target(), from.Text(), Binder.Cast(from.Values(), from.Value()), Overload(from.Value())), ref to); return;
        case Operation.Create: to.Object(Members.Create(TypeIn(from.Value().Value), Binder.Cast(from.Values(), from.Value()), Overload(from.Value()))); return;
        case Operation.TextOf: {  // and the type that it is seen as, if that isn't its own
            object target = from.Target();
            to.Text(Convert.ToString(target) ?? "");
            if (target is View) to.Value(TypeHandle.Of(((View)target).As));
            else to.Nothing();
            return;
        }
        case Operation.Release: {  // numbers, each with how often it had been received; back go places of functions
            Given[] all = from.Values();
            for (int i = 0; i < all.Length; i += 2) Objects.Release((int)all[i].Value, (int)all[i + 1].Value);
            int[] places = KeptByApl.TakeAbandonedPlaces();
            to.Value(places.Length);
            foreach (int place in places) to.Value(place);
            return;
        }
        case Operation.MemberNames: to.Value(Members.Names(from.Target(), (MemberTypes)Convert.ToInt32(from.Value().Value))); return;
        case Operation.Indexer: {  // its name, and whether it may wait
            object target = from.Target();
            string name = Members.Indexer(target);
            to.Text(name ?? "");
            if (name != null) to.Value(Waiting.May(target, name));
            return;
        }
        case Operation.Items: Enumeration.Open(from.Value().Value, ref to); return;
        case Operation.NextItem: ((Enumeration)from.Value().Value).Next(ref to); return;
        case Operation.DyadicOperator: to.Value(Operators.Dyadic((Function)Convert.ToInt32(from.Value().Value), from.Value(), from.Value())); return;
        case Operation.Classes: to.Value(Members.Ancestry(Members.TypeOf(from.Target()))); return;
        case Operation.TypeObject: to.Object(((TypeHandle)from.Value().Value).Type); return;
        case Operation.MakeException: {  // of a text, or one that is there
            object given = from.Value().Value;
            if (!(given is string || given is Exception)) throw new AplError(AplError.Domain);
            to.Object(given as Exception ?? new Exception((string)given));
            return;
        }
        case Operation.Dispose: foreach (Given each in from.Values()) if (each.Value is IDisposable) ((IDisposable)each.Value).Dispose(); return;
        case Operation.CompleteName: to.Value(Types.Complete(from.Texts(), from.Texts(), from.Text())); return;
        case Operation.DisposeWhenLeft: {
            object left = from.Values()[0].Value;
            bool runsApl = Builder.Foreign(left.GetType()) != left.GetType() || Events.AnyOf(left);
            if (!runsApl && left is IDisposable) ((IDisposable)left).Dispose();
            to.Value(runsApl);
            return;
        }
        case Operation.MonadicOperator: to.Value(Operators.Monadic((Function)Convert.ToInt32(from.Value().Value), from.Value())); return;
        case Operation.Grade: to.Value(Operators.Grade(from.Values(), (int)from.Value().Value != 0, (int)from.Value().Value)); return;
        case Operation.Cast: to.Value(Casts.Cast(from.Value().Value, Convert.ToInt32(from.Value().Value), from.Value())); return;
        case Operation.MakeGeneric: {  // the open type, its arguments
            Type open = ((TypeHandle)from.Value().Value).Type;
            to.Object(TypeHandle.Of(open.MakeGenericType(Overload(from.Value()))));
            return;
        }
        case Operation.MakeArray: {  // the type of its items, its rank
            Type item = ((TypeHandle)from.Value().Value).Type;
            int rank = (int)from.Value().Value;
            to.Object(TypeHandle.Of(rank == 1 ? item.MakeArrayType() : item.MakeArrayType(rank)));
            return;
        }
        case Operation.LoadAssembly: to.Value(Types.Load(from.Text()) != null); return;
        case Operation.ForgetFunctions: KeptByApl.ForgetAll(); Engine.Forget(); return;
        case Operation.BaseObject: {
            object derived = from.Target();
            Type parent = Members.TypeOf(derived).BaseType;
            if (parent == null) throw new AplError(AplError.Domain);
            to.Value(new View(View.Unwrapped(derived), parent));
            return;
        }
        case Operation.FillTable: Tables.Append(from.Value().Value, from.Value(), from.Value()); return;
        case Operation.ReadTable: to.Value(Tables.Read(from.Value().Value, from.Value(), (int)from.Value().Value != 0)); return;
        case Operation.BindList: AnswerSource(new ListSource(from.Value(), from.Value()), ref to); return;  // the value, and its type or nothing
        case Operation.BindTable: {  // name, columns, their types or nothing, the value, whether it is one row
            string name = from.Text();
            string[] columns = from.Texts();
            AnswerSource(new TableSource(name, columns, TypesIfKnown(from.Value()), from.Value(), (int)from.Value().Value != 0), ref to);
            return;
        }
        case Operation.BindingChanged: Source.Find((int)from.Value().Value).Update((int)from.Value().Value, from.Value(), from.Value()); return;
        case Operation.Unbind: Source.Forget((int)from.Value().Value); return;
        case Operation.EventHandler: {
            AplFunction function = Events.Handler(from.Target(), from.Text());
            to.Text(function == null ? "" : function.Written);
            to.Text(function == null ? "" : function.Name);
            to.Value(function == null ? 0 : function.Place);
            return;
        }
        case Operation.MakeValue: to.Object(Casts.Argument(from.Value(), TypeIn(from.Value().Value)).Value); return;  // the value, and its type
        case Operation.CountObjects: {
            var counts = Objects.Count();
            to.Value(counts.Length);
            foreach (var each in counts) { to.Text(each.Key.FullName); to.Value(each.Count()); }
            return;
        }
        case Operation.MayWait: to.Value(Waiting.May(TypeIn(from.Value().Value))); return;
        case Operation.MakeDomain: to.Value((long)Domains.Make((int)from.Value().Value, from.Text())); return;
        case Operation.ThisDomain: to.Object(AppDomain.CurrentDomain); return;
        case Operation.CloseDomain: to.Value(Domains.Close((int)from.Value().Value)); return;
        case Operation.UnloadDomain: Domains.Unload((int)from.Value().Value, (int)from.Value().Value != 0); return;
        case Operation.EmptyDomain: Empty(); return;
        case Operation.Hold: Objects.Number(from.Value().Value); return;
        default:
            if (!HostedOperations.Run(operation, ref from, ref to) && !MetadataOperations.Run(operation, ref from, ref to) && !ControlOperations.Run(operation, ref from, ref to)) throw new AplError(AplError.Domain);
            return;
        }
    }
}

}
