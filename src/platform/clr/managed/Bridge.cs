// The one way in and out. The interpreter's half of it is clr.h.
using System;
using System.Linq;
using System.Reflection;
using System.Runtime.InteropServices;

namespace Zalvor {

// The interpreter and this file number them alike.
enum Operation {
    FindName = 1, FindMember, Get, Set, Invoke, Create, TextOf, Release, MemberNames, Indexer, Items, DyadicOperator, Class, TypeObject, MakeException, Dispose
}

sealed class AplError : Exception {  // that the interpreter signals, with its number
    public const int Syntax = 2, Index = 3, Domain = 11;
    public readonly int Number;
    public AplError(int number) : base("APL error " + number) { Number = number; }
}

[StructLayout(LayoutKind.Sequential)]
struct Host {
    public IntPtr Version, Grow, RunApl;
}

public static unsafe class Bridge {
    public const int Version = 1;
    const int Done = 0, Exception = 90;
    internal static readonly object NoResult = new object();

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)] delegate int EntryFunction(int operation, Message* request, Message* answer);
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)] delegate void GrowFunction(Message* message, long room);

    static EntryFunction entry;  // they live as long as the process
    static GrowFunction grow;

    // Called once. Null: the halves are of different builds.
    public static IntPtr Start(IntPtr host) {
        var services = (Host*)host;
        if ((long)services->Version != Version) return IntPtr.Zero;
        grow = Marshal.GetDelegateForFunctionPointer<GrowFunction>(services->Grow);
        entry = Enter;
        return Marshal.GetFunctionPointerForDelegate(entry);
    }

    internal static void Grow(Message* message, long room) { grow(message, room); }

    static int Enter(int operation, Message* request, Message* answer) {
        try {
            var from = new Reader(request);
            var to = new Writer(answer);
            Run((Operation)operation, ref from, ref to);
            return Done;
        } catch (Exception thrown) {
            while (thrown is TargetInvocationException && thrown.InnerException != null) thrown = thrown.InnerException;
            if (thrown is AplError) return ((AplError)thrown).Number;
            new Writer(answer).Object(thrown);
            return Exception;
        }
    }

    static Type[] Overload(Given types) {
        return types.Kind == Kind.Nothing ? null : types.List.Select(t => t.Value is TypeHandle ? ((TypeHandle)t.Value).Type : (Type)t.Value).ToArray();
    }

    static void Answer(object result, ref Writer to) {
        if (result == NoResult) to.Word((long)Kind.Nothing);
        else to.Value(result);
    }

    static void Run(Operation operation, ref Reader from, ref Writer to) {
        switch (operation) {
        case Operation.FindName: {  // name, assemblies: a type, or whether it is a namespace
            string name = from.Text();
            string[] assemblies = from.Texts();
            Type type = Types.Find(name, assemblies);
            if (type != null) to.Object(TypeHandle.Of(type));
            else to.Value(Types.IsNamespace(name, assemblies));
            return;
        }
        case Operation.FindMember: {
            object target = from.Value().Value;
            string name = from.Text();
            MemberKind kind = Members.Find(target, name);
            to.Value((int)kind);
            if (kind == MemberKind.NestedType) to.Object(TypeHandle.Of(Members.TypeOf(target).GetNestedType(name)));
            return;
        }
        case Operation.Get: to.Value(Members.Get(from.Value().Value, from.Text(), from.Value().List)); return;
        case Operation.Set: Members.Set(from.Value().Value, from.Text(), from.Value().List, from.Value()); return;
        case Operation.Invoke: Answer(Members.Invoke(from.Value().Value, from.Text(), from.Value().List, Overload(from.Value())), ref to); return;
        case Operation.Create: to.Object(Members.Create(((TypeHandle)from.Value().Value).Type, from.Value().List, Overload(from.Value()))); return;
        case Operation.TextOf: to.Text(Convert.ToString(from.Value().Value) ?? ""); return;
        case Operation.Release: foreach (Given each in from.Value().List) Objects.Release(Convert.ToInt64(each.Value)); return;
        case Operation.MemberNames: to.Value(Members.Names(from.Value().Value, (MemberTypes)from.Value().Value)); return;
        case Operation.Indexer: to.Text(Members.Indexer(from.Value().Value) ?? ""); return;
        case Operation.Items: {
            var items = from.Value().Value as System.Collections.IEnumerable;
            if (items == null) to.Word((long)Kind.Nothing);
            else to.Value(items.Cast<object>().ToArray());
            return;
        }
        case Operation.DyadicOperator: to.Value(Operators.Dyadic((Function)Convert.ToInt32(from.Value().Value), from.Value(), from.Value())); return;
        case Operation.Class: to.Object(TypeHandle.Of(Members.TypeOf(from.Value().Value))); return;
        case Operation.TypeObject: to.Object(((TypeHandle)from.Value().Value).Type); return;
        case Operation.MakeException: to.Object(new Exception(from.Text())); return;
        case Operation.Dispose: foreach (Given each in from.Value().List) if (each.Value is IDisposable) ((IDisposable)each.Value).Dispose(); return;
        default: throw new AplError(AplError.Domain);
        }
    }
}

}
