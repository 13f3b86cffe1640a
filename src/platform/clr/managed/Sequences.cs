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

    public static bool CanBe(object value, Type wanted) {
        return IsSequence(wanted) && value is IEnumerable && value.GetType().GetInterfaces().Where(IsSequence).All(IsOfAnything);
    }

    static readonly MethodInfo itemsAs = typeof(Sequences).GetMethod("ItemsAs", BindingFlags.Static | BindingFlags.NonPublic);

    public static object As(object value, Type wanted) {
        return itemsAs.MakeGenericMethod(wanted.GetGenericArguments()).Invoke(null, new[] { value });
    }

    static IEnumerable<T> ItemsAs<T>(IEnumerable all) {
        Type plain = Nullable.GetUnderlyingType(typeof(T)) ?? typeof(T);
        foreach (object item in all) {
            object each = AnyValue.Unwrapped(item);
            bool otherNumber = each is ValueType && each is IConvertible && !(each is T);
            yield return (T)(otherNumber ? Convert.ChangeType(each, plain) : each);
        }
    }
}

}
