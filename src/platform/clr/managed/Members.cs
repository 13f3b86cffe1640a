// What objects and types have: properties, fields, methods, events and nested types. Names are exact.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Zalvor {

enum MemberKind { None, Property, Field, Method, Event, NestedType, Niladic }

static class Members {
    const BindingFlags ofType = BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy;
    const BindingFlags ofObject = ofType | BindingFlags.Instance;

    static BindingFlags Reach(object target) { return target is TypeHandle ? ofType : ofObject; }
    public static Type TypeOf(object target) {
        if (target is TypeHandle) return ((TypeHandle)target).Type;
        return target is View ? ((View)target).As : target.GetType();
    }
    static object Instance(object target) { return target is TypeHandle ? null : View.Unwrapped(target); }

    public static TypeHandle[] Ancestry(Type type) {
        var all = new List<TypeHandle>();
        for (; type != null; type = type.BaseType) all.Add(TypeHandle.Of(type));
        return all.ToArray();
    }

    public static MemberKind Find(object target, string name) {
        MemberInfo[] found = TypeOf(target).GetMember(name, Reach(target) | BindingFlags.Instance & Reach(target));
        if (found.Length == 0) found = FromInterfaces(target, name);
        if (found.Length == 0) return EventOf(target, name) != null ? MemberKind.Event : MemberKind.None;
        switch (found[0].MemberType) {
        case MemberTypes.Property: return MemberKind.Property;
        case MemberTypes.Field: return MemberKind.Field;
        case MemberTypes.NestedType: return MemberKind.NestedType;
        case MemberTypes.Method:
            return found.Cast<MethodInfo>().All(m => m.GetParameters().Length == 0) ? MemberKind.Niladic : MemberKind.Method;
        default: return MemberKind.None;
        }
    }

    static EventInfo EventOf(object target, string name) {  // onElapsed
        return name.StartsWith("on", StringComparison.Ordinal) ? TypeOf(target).GetEvent(name.Substring(2), Reach(target)) : null;
    }

    static MemberInfo[] FromInterfaces(object target, string name) {  // that the class implements without saying so
        Type type = TypeOf(target);
        return type.IsInterface ? type.GetInterfaces().SelectMany(i => i.GetMember(name)).ToArray() : new MemberInfo[0];
    }

    public static string[] Names(object target, MemberTypes kinds) {
        return TypeOf(target).GetMembers(Reach(target)).Where(m => (m.MemberType & kinds) != 0)
            .Where(m => !(m is MethodBase) || !((MethodBase)m).IsSpecialName).Select(m => m.Name).Distinct().OrderBy(n => n, StringComparer.Ordinal).ToArray();
    }

    static PropertyInfo[] Properties(object target, string name) {
        return TypeOf(target).GetMember(name, MemberTypes.Property, Reach(target)).Cast<PropertyInfo>().ToArray();
    }

    public static object Get(object target, string name, Given[] index) {
        PropertyInfo[] properties = Properties(target, name);
        if (properties.Length == 0) {
            FieldInfo field = TypeOf(target).GetField(name, Reach(target));
            return field != null ? field.GetValue(Instance(target)) : Events.Bound(target, EventOf(target, name));
        }
        return Call(target, properties.Select(p => (MethodBase)p.GetGetMethod()), index, null);
    }

    // Without a value, it stands behind the keys.
    public static void Set(object target, string name, Given[] index, Given value) {
        PropertyInfo[] properties = Properties(target, name);
        if (properties.Length != 0) {
            Call(target, properties.Select(p => (MethodBase)p.GetSetMethod()), value.Kind == Kind.Nothing ? index : index.Concat(new[] { value }).ToArray(), null);
            return;
        }
        FieldInfo field = TypeOf(target).GetField(name, Reach(target));
        if (field == null) Events.Bind(target, EventOf(target, name), value);
        else field.SetValue(Instance(target), Binder.ConvertedIfPossible(value, field.FieldType));
    }

    // The property that brackets behind an object mean; null: it has none.
    public static string Indexer(object target) {
        return TypeOf(target).GetDefaultMembers().OfType<PropertyInfo>().Select(p => p.Name).FirstOrDefault();
    }

    public static object Invoke(object target, string name, Given[] arguments, Type[] overload) {
        return Call(target, TypeOf(target).GetMember(name, MemberTypes.Method, Reach(target)).Cast<MethodBase>(), arguments, overload);
    }

    static object Call(object target, IEnumerable<MethodBase> methods, Given[] given, Type[] overload) {
        object[] arguments;
        MethodBase method = Binder.Choose(methods.Where(m => m != null), given, overload, out arguments);
        if (method == null) throw new AplError(given.Length == 0 ? AplError.Syntax : AplError.Domain);
        object result = method.Invoke(method.IsStatic ? null : Instance(target), arguments);
        return method is MethodInfo && ((MethodInfo)method).ReturnType == typeof(void) ? Bridge.NoResult : result;
    }

    public static object Create(Type type, Given[] given, Type[] overload) {
        if (given.Length == 0 && type.IsValueType) return Activator.CreateInstance(type);
        object[] arguments;
        var constructor = (ConstructorInfo)Binder.Choose(type.GetConstructors(), given, overload, out arguments);
        if (constructor == null) throw new AplError(AplError.Domain);
        return constructor.Invoke(arguments);
    }
}

// An object seen as a type that it derives from, or as an interface.
sealed class View {
    readonly object value;
    public readonly Type As;
    public View(object value, Type type) { this.value = value; As = type; }

    public static object Unwrapped(object seen) { return seen is View ? ((View)seen).value : seen; }
    public override string ToString() { return Convert.ToString(value); }
}

// A type by itself, whose static members are meant. The Type object is an object like any other.
sealed class TypeHandle {
    public readonly Type Type;
    TypeHandle(Type type) { Type = type; }

    static readonly Dictionary<Type, TypeHandle> all = new Dictionary<Type, TypeHandle>();
    public static TypeHandle Of(Type type) {
        lock (all) {
            TypeHandle found;
            return all.TryGetValue(type, out found) ? found : all[type] = new TypeHandle(type);
        }
    }
    public override string ToString() { return Type.FullName; }
}

}
