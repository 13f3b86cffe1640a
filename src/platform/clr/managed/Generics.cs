// Generic methods with types in the place of their parameters.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;
using static Zalvor.Conversions;

namespace Zalvor {

static class Generics {
    // A generic method with the types that its arguments suggest, if none were asked for; null: it takes no such ones.
    public static Callable Closed(MethodInfo method, Given[] given, Type[] overload) {
        var found = new Dictionary<Type, Type>();
        ParameterInfo[] parameters = method.GetParameters();
        int count = Math.Min(parameters.Length, given.Length);
        for (int i = 0; i < count; ++i) Infer(parameters[i].ParameterType, overload == null ? NaturalType(given[i]) : overload[i], found);
        for (int i = 0; i < count; ++i) if (overload == null && given[i].Function != null) InferResult(parameters[i].ParameterType, found);
        try {
            return Callable.Of(method.MakeGenericMethod(method.GetGenericArguments().Select(p => found.ContainsKey(p) ? found[p] : typeof(object)).ToArray()));
        } catch (ArgumentException) { return null; }
    }

    // What a function gives may be anything, or a number with a fraction where there were whole ones.
    static void InferResult(Type wanted, Dictionary<Type, Type> found) {
        Type result = Callbacks.IsDelegate(wanted) ? wanted.GetMethod("Invoke").ReturnType : typeof(void), known;
        if (!result.IsGenericParameter) {  // a sequence of them, or a task
            foreach (Type open in result.GetGenericArguments())
                if (open.IsGenericParameter && !found.ContainsKey(open)) found[open] = typeof(AnyValue);
        } else if (!found.TryGetValue(result, out known)) found[result] = typeof(AnyValue);
        else if (IsWiderNumber(typeof(double), known)) found[result] = typeof(double);
    }

    static Type NaturalType(Given given) {
        if (given.Texts != null && given.Texts.Any(each => each is string)) return typeof(string[]);
        if (given.IsArray && given.List == null) return (given.ItemType == typeof(bool) ? typeof(int) : given.ItemType).MakeArrayType();
        if (given.List != null) {
            Type[] items = given.List.Select(NaturalType).Distinct().ToArray();
            bool texts = items.Length == 2 && items.Contains(typeof(string)) && items.Contains(typeof(char));  // 'ab' 'c'
            return texts ? typeof(string[]) : items.Length == 1 && items[0] != null ? items[0].MakeArrayType() : typeof(object[]);
        }
        if (given.Value == null) return null;
        return (given.Kind == Kind.Object ? given.Value : AsObject(given.Value)).GetType();
    }

    static bool IsWiderNumber(Type one, Type other) {
        const int last = 2;  // of those that APL has
        int place = Array.IndexOf(numbersByWidth, Type.GetTypeCode(one)), before = Array.IndexOf(numbersByWidth, Type.GetTypeCode(other));
        return before >= 0 && place > before && place <= last;
    }

    static void Infer(Type wanted, Type given, Dictionary<Type, Type> found) {
        if (given == null) return;
        if (wanted.IsByRef) wanted = wanted.GetElementType();
        if (wanted.IsGenericParameter) {
            if (!found.ContainsKey(wanted) || IsWiderNumber(given, found[wanted])) found[wanted] = given;
        } else if (wanted.IsArray) {  // one by one, the last parameter may gather them
            Infer(wanted.GetElementType(), given.IsArray ? given.GetElementType() : given, found);
        } else if (wanted.IsGenericType) {
            var ancestry = new List<Type>(given.GetInterfaces());
            for (Type type = given; type != null; type = type.BaseType) ancestry.Insert(0, type);
            Type match = ancestry.FirstOrDefault(t => t.IsGenericType && t.GetGenericTypeDefinition() == wanted.GetGenericTypeDefinition());
            if (match == null) return;
            Type[] own = wanted.GetGenericArguments(), theirs = match.GetGenericArguments();
            for (int i = 0; i < own.Length; ++i) Infer(own[i], theirs[i], found);
        }
    }

    // Cast<TResult> and its kin, whose arguments don't tell the types.
    public static IEnumerable<Callable> WithTypes(IEnumerable<Callable> methods, Type[] types) {
        foreach (Callable each in methods) {
            if (!each.Method.IsGenericMethodDefinition || each.Method.GetGenericArguments().Length != types.Length) continue;
            Callable closed = null;
            try { closed = Callable.Of(((MethodInfo)each.Method).MakeGenericMethod(types)); } catch (ArgumentException) { }
            if (closed != null) yield return closed;
        }
    }
}

}
