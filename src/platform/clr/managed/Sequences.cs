// Collections of objects, taken as ones of numbers or texts: C# knows what a lambda gives, but of a function of APL
// nobody does.
using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Zalvor {

static class Sequences {
    static bool IsSequence(Type type) { return type.IsGenericType && type.GetGenericTypeDefinition() == typeof(IEnumerable<>); }

    static bool IsOfAnything(Type sequence) {
        Type item = sequence.GetGenericArguments()[0];
        return item == typeof(object) || item == typeof(AnyValue);
    }

    static bool IsParallel(Type type) { return type.IsGenericType && type.GetGenericTypeDefinition() == typeof(ParallelQuery<>); }

    public static bool CanBe(object value, Type wanted) {
        return (IsSequence(wanted) || IsParallel(wanted) && value is ParallelQuery) && value is IEnumerable && value.GetType().GetInterfaces().Where(IsSequence).All(IsOfAnything);
    }

    static MethodInfo Own(string name) { return typeof(Sequences).GetMethod(name, BindingFlags.Static | BindingFlags.NonPublic); }
    static readonly MethodInfo itemsAs = Own("ItemsAs"), parallelAs = Own("ParallelAs");

    public static object As(object value, Type wanted) {
        return (IsParallel(wanted) ? parallelAs : itemsAs).MakeGenericMethod(wanted.GetGenericArguments()).Invoke(null, new[] { value });
    }

    static ParallelQuery<T> ParallelAs<T>(IEnumerable all) { return ItemsAs<T>(all).AsParallel(); }

    static IEnumerable<T> ItemsAs<T>(IEnumerable all) {
        Type plain = Nullable.GetUnderlyingType(typeof(T)) ?? typeof(T);
        foreach (object item in all) {
            object each = AnyValue.Unwrapped(item);
            bool otherNumber = each is ValueType && each is IConvertible && !(each is T);
            yield return (T)(otherNumber ? Conversions.Changed(each, plain) : each);
        }
    }
}

}
