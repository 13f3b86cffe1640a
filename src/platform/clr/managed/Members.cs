// What objects and types have: properties, fields, methods, events and nested types. Names are exact.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Zalvor {

enum MemberKind { None, Property, Field, Method, Event, NestedType, Niladic, KeyedProperty }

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

    const string forHeirs = "protected.";  // before a name that a class of APL uses in itself, as net_members.cpp has it

    static bool IsForHeirs(MemberInfo member) {  // or for all
        var field = member as FieldInfo;
        var property = member as PropertyInfo;
        var method = member as MethodBase;
        if (property != null) return property.GetAccessors(true).Any(IsForHeirs);
        if (field != null) return field.IsPublic || field.IsFamily || field.IsFamilyOrAssembly;
        return method != null && (method.IsPublic || method.IsFamily || method.IsFamilyOrAssembly);
    }

    // What a name means in a type; for the type itself, only what is static.
    sealed class Named {
        public MemberInfo[] All;
        public Callable[] Methods, Getters, Setters;  // empty where there are none
        public FieldInfo Field;
        public EventInfo Event;  // that onElapsed sets a handler of
        public bool NeedsKeys;

        public Named(Type type, string name, BindingFlags reach) {
            IEnumerable<Type> places = new[] { type };
            if (type.IsInterface) places = places.Concat(type.GetInterfaces());
            bool byHeir = name.StartsWith(forHeirs, StringComparison.Ordinal);
            All = byHeir ? Builder.Foreign(type).GetMember(name.Substring(forHeirs.Length), reach | BindingFlags.NonPublic).Where(IsForHeirs).ToArray()
                         : places.SelectMany(t => t.GetMember(name, reach)).ToArray();
            PropertyInfo[] properties = All.OfType<PropertyInfo>().ToArray();
            Methods = All.OfType<MethodInfo>().Select(Callable.Of).ToArray();
            Getters = properties.Select(p => p.GetGetMethod(byHeir)).Where(IsForHeirs).Select(Callable.Of).ToArray();
            Setters = properties.Select(p => p.GetSetMethod(byHeir)).Where(IsForHeirs).Select(Callable.Of).ToArray();
            if (type.IsArray && name == ofArray) {
                Getters = new[] { Callable.Of(type.GetMethod("Get")) };
                Setters = new[] { Callable.Of(type.GetMethod("Set")) };
            }
            NeedsKeys = properties.Length != 0 && properties.All(p => p.GetIndexParameters().Length != 0);
            Field = All.OfType<FieldInfo>().FirstOrDefault();
            if (All.Length == 0 && name.StartsWith("on", StringComparison.Ordinal)) Event = type.GetEvent(name.Substring(2), reach);
        }
    }

    static readonly Dictionary<Type, Dictionary<string, Named>> known = new Dictionary<Type, Dictionary<string, Named>>(), knownStatic = new Dictionary<Type, Dictionary<string, Named>>();

    public static MemberInfo[] All(object target, string name) { return Look(target, name).All; }

    static Named Look(object target, string name) {
        Dictionary<Type, Dictionary<string, Named>> all = target is TypeHandle ? knownStatic : known;
        Type type = TypeOf(target);
        lock (known) {
            Dictionary<string, Named> own;
            Named found;
            if (!all.TryGetValue(type, out own)) own = all[type] = new Dictionary<string, Named>();
            return own.TryGetValue(name, out found) ? found : own[name] = new Named(type, name, Reach(target));
        }
    }

    public static MemberKind Find(object target, string name) {
        Named found = Look(target, name);
        if (found.All.Length == 0) return found.Event != null ? MemberKind.Event : MemberKind.None;
        switch (found.All[0].MemberType) {
        case MemberTypes.Property: return found.NeedsKeys ? MemberKind.KeyedProperty : MemberKind.Property;
        case MemberTypes.Field: return MemberKind.Field;
        case MemberTypes.NestedType: return MemberKind.NestedType;
        case MemberTypes.Method: return found.Methods.All(m => m.Parameters.Length == 0) ? MemberKind.Niladic : MemberKind.Method;
        default: return MemberKind.None;
        }
    }

    public static string[] Names(object target, MemberTypes kinds) {
        return TypeOf(target).GetMembers(Reach(target)).Where(m => (m.MemberType & kinds) != 0)
            .Where(m => !(m is MethodBase) || !((MethodBase)m).IsSpecialName).Select(m => m.Name).Distinct().OrderBy(n => n, StringComparer.Ordinal).ToArray();
    }

    public static object Get(object target, string name, Given[] index) {
        Named found = Look(target, name);
        if (found.Field != null) return found.Field.GetValue(Instance(target));
        if (found.Event == null && found.Getters.Length == 0) throw new AplError(AplError.Domain, name + " can't be read");
        if (found.Event == null) return Call(target, name, found.Getters, index, null);
        AplFunction handler = Events.Handler(target, found.Event.Name);
        return handler == null ? "" : handler.Written;
    }

    // Without a value, it stands behind the keys.
    public static void Set(object target, string name, Given[] index, Given value) {
        Named found = Look(target, name);
        if (found.Event != null) Events.Bind(target, found.Event, value);
        else if (found.Field == null ? found.Setters.Length == 0 : found.Field.IsInitOnly || found.Field.IsLiteral) throw new AplError(AplError.Domain, Shown(name) + " can't be set");
        else if (found.Field != null) found.Field.SetValue(Instance(target), Conversions.ConvertedIfPossible(value, found.Field.FieldType));
        else Call(target, name, found.Setters, value.Kind == Kind.Nothing ? index : index.Concat(new[] { value }).ToArray(), null);
    }

    const string ofArray = "Item";

    // The property that brackets behind an object mean; null: it has none.
    public static string Indexer(object target) {
        if (TypeOf(target).IsArray) return ofArray;
        return TypeOf(target).GetDefaultMembers().OfType<PropertyInfo>().Select(p => p.Name).FirstOrDefault();
    }

    public static object Invoke(object target, string name, Given[] arguments, Type[] overload) {
        return Call(target, name, Look(target, name).Methods, arguments, overload);
    }

    static object Call(object target, string name, Callable[] methods, Given[] given, Type[] overload) {
        object[] arguments;
        Callable method = Binder.ChooseForList(methods, given, overload, out arguments);
        if (method == null) throw new AplError(given.Length == 0 ? AplError.Syntax : AplError.Domain, Signatures.WhatItTakes(Shown(name), methods, given));
        object answer = method.Answer(Instance(target), arguments);
        Waiting.Inherit(answer, given);
        return answer;
    }

    static string Shown(string name) { return name.StartsWith(forHeirs, StringComparison.Ordinal) ? name.Substring(forHeirs.Length) : name; }

    static readonly Dictionary<Type, Callable[]> constructors = new Dictionary<Type, Callable[]>();

    public static object Create(Type type, Given[] given, Type[] overload) {
        if (Callbacks.IsDelegate(type)) {
            if (given.Length != 1 || given[0].Function == null) throw new AplError(AplError.Domain, Signatures.TypeName(type) + " takes the name of a function");
            return Callbacks.DelegateFor(type, given[0].Function);
        }
        if (given.Length == 0 && type.IsValueType) return Activator.CreateInstance(type);
        Callable[] own;
        lock (constructors)
            if (!constructors.TryGetValue(type, out own)) own = constructors[type] = type.GetConstructors().Select(Callable.Of).ToArray();
        object[] arguments;
        Callable constructor = Binder.ChooseForList(own, given, overload, out arguments);
        if (constructor == null) throw new AplError(AplError.Domain, own.Length == 0 ? "There are no constructors available for the specified type" : Signatures.WhatItTakes(Signatures.TypeName(type), own, given));
        return constructor.Call(null, arguments);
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
