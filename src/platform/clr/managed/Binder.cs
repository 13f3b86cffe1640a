// Which of several methods fits the arguments best, and the arguments as it wants them.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Zalvor {

static class Binder {
    const int Impossible = int.MaxValue, Exact = 0, Near = 1, Wider = 2, Narrower = 4, ByName = 6, AnyObject = 10, ByOperator = 12;
    const int LastResort = 100;  // C# makes no Char[] of a text, nor an enumeration of a number: any other way is better

    static readonly TypeCode[] numbersByWidth = {
        TypeCode.Int32, TypeCode.Int64, TypeCode.Double, TypeCode.Single, TypeCode.Decimal,
        TypeCode.Int16, TypeCode.Byte, TypeCode.SByte, TypeCode.UInt16, TypeCode.UInt32, TypeCode.UInt64 };

    static Type Plain(Type type) { return type.IsGenericType ? Nullable.GetUnderlyingType(type) ?? type : type; }

    // How far the type lies from what was given. Arrays of numbers are judged by their type, not item by item.
    static int Cost(Given given, Type wanted) {
        if (given == null) return Exact;  // the method fills it in
        if (wanted.IsByRef) wanted = wanted.GetElementType();
        if (wanted == typeof(AnyValue)) wanted = typeof(object);
        Type plain = Plain(wanted);
        if (given.Kind == Kind.Null) return !wanted.IsValueType || plain != wanted ? Exact : Impossible;
        if (given.IsArray) return CostOfArray(given, wanted);
        if (plain == typeof(object)) return AnyObject;
        if (given.Kind == Kind.Object) {
            if (plain.IsInstanceOfType(given.Value)) return plain == given.Value.GetType() ? Exact : Near;
            if (Sequences.CanBe(given.Value, plain)) return ByOperator + PlaceAmongResults(plain.GetGenericArguments()[0]);
            return Conversion(given.Value.GetType(), plain) != null ? ByOperator : Impossible;
        }
        if (given.Kind == Kind.Text) {
            var text = (string)given.Value;
            if (plain == typeof(string)) return Exact;
            if (plain == typeof(char[]) || plain == typeof(object[])) return LastResort;
            if (plain.IsAssignableFrom(typeof(string))) return Wider;
            if (plain == typeof(char) && text.Length == 1) return Narrower;
            if (ItemType(plain) == typeof(AnyValue)) return LastResort;
            if (given.Function != null && Callbacks.IsDelegate(plain)) return CostOfDelegate(plain.GetMethod("Invoke"), given.Function);
            if (plain.IsEnum) return IsNamedIn(plain, text) ? ByName : Impossible;
            return Operator(typeof(string), plain, "op_Implicit") != null ? ByOperator : Impossible;
        }
        if (given.Kind == Kind.Character) return plain == typeof(char) ? Exact : plain == typeof(string) ? Near : Impossible;
        if (given.Kind == Kind.Complex) return plain == typeof(System.Numerics.Complex) ? Exact : Impossible;
        double number = Convert.ToDouble(given.Value);
        if (plain == typeof(bool)) return number == 0 || number == 1 ? Narrower : Impossible;
        if (plain.IsEnum) return IsWhole(number) ? LastResort : Impossible;
        int place = Array.IndexOf(numbersByWidth, Type.GetTypeCode(plain));
        if (place < 0 && plain.IsAssignableFrom(given.Value.GetType())) return AnyObject - 1;
        if (place < 0) return Operator(given.Value.GetType(), plain, "op_Implicit") != null ? ByOperator : Impossible;
        if (given.Value is decimal && plain == typeof(decimal) && !IsWhole(number)) return Exact;
        return Fits(number, plain) ? place : Impossible;
    }

    static bool IsNamedIn(Type enumeration, string names) { return names.Split(',').All(name => Enum.IsDefined(enumeration, name.Trim())); }

    // Of what APL functions have made, nobody knows the type: a Double takes most numbers.
    static int PlaceAmongResults(Type item) { return item == typeof(double) ? 0 : 1 + Math.Max(0, Array.IndexOf(numbersByWidth, Type.GetTypeCode(Plain(item)))); }

    // Nobody knows what the function gives: the type that takes most is the best one.
    static int CostOfDelegate(MethodInfo invoke, AplFunction function) {
        const int number = 1, otherResult = 2, otherArgument = 3;
        Type result = invoke.ReturnType;
        int parameters = invoke.GetParameters().Length;
        bool best = function.GivesResult ? result == typeof(object) || result == typeof(AnyValue) : result == typeof(void);
        int ofResult = best ? 0 : function.GivesResult && result == typeof(double) ? number : otherResult;
        return ByName + parameters + ofResult + (function.TakesArgument == (parameters != 0) ? 0 : otherArgument);
    }

    static bool Fits(double number, Type wanted) {
        switch (Type.GetTypeCode(wanted)) {
        case TypeCode.Int32: return number >= int.MinValue && number <= int.MaxValue && IsWhole(number);
        case TypeCode.Int64: return number >= long.MinValue && number < long.MaxValue && IsWhole(number);
        case TypeCode.Int16: return number >= short.MinValue && number <= short.MaxValue && IsWhole(number);
        case TypeCode.SByte: return number >= sbyte.MinValue && number <= sbyte.MaxValue && IsWhole(number);
        case TypeCode.Byte: return number >= 0 && number <= byte.MaxValue && IsWhole(number);
        case TypeCode.UInt16: return number >= 0 && number <= ushort.MaxValue && IsWhole(number);
        case TypeCode.UInt32: return number >= 0 && number <= uint.MaxValue && IsWhole(number);
        case TypeCode.UInt64: return number >= 0 && number < ulong.MaxValue && IsWhole(number);
        default: return true;
        }
    }
    static bool IsWhole(double number) { return number == Math.Floor(number); }
    static bool IsTruth(object number) { return Convert.ToDouble(number) == 0 || Convert.ToDouble(number) == 1; }

    // Where any object will do, 1 is the same number however it came about.
    static object AsObject(object value) {
        const double exact = 1L << 53;
        if (value is bool) return (bool)value ? 1 : 0;
        if (!(value is double || value is decimal)) return value;
        double number = Convert.ToDouble(value);
        if (value is decimal ? !Fits(number, typeof(long)) || decimal.Truncate((decimal)value) != (decimal)value : !IsWhole(number) || Math.Abs(number) > exact) return value;
        return Fits(number, typeof(int)) ? Convert.ToInt32(value) : (object)Convert.ToInt64(value);
    }
    static Array AsNumbers(Array items) { return items is bool[] ? Array.ConvertAll((bool[])items, each => each ? 1 : 0) : items; }

    // The item type of an array, or of a sequence that an array can be.
    static Type ItemType(Type wanted) {
        if (wanted.IsArray) return wanted.GetElementType();
        if (wanted.IsInterface && wanted.IsGenericType && wanted.GetGenericArguments().Length == 1) {
            Type item = wanted.GetGenericArguments()[0];
            return wanted.IsAssignableFrom(item.MakeArrayType()) ? item : null;
        }
        return wanted.IsAssignableFrom(typeof(object[])) ? typeof(object) : null;
    }

    static int CostOfArray(Given given, Type wanted) {
        if (wanted == typeof(object)) return AnyObject;
        Type item = ItemType(wanted);
        int rank = wanted.IsArray ? wanted.GetArrayRank() : wanted.IsGenericType ? 1 : given.Shape.Length;
        if (item == null || rank != given.Shape.Length) return Impossible;
        if (item == typeof(object) || item == typeof(AnyValue)) return AnyObject - 1;
        if (given.List == null) {
            Type own = given.Items.GetType().GetElementType();
            if (item == own) return Exact;
            if (item == typeof(bool)) return own != typeof(char) && given.Items.Cast<object>().All(IsTruth) ? Narrower : Impossible;
            int from = Array.IndexOf(numbersByWidth, Type.GetTypeCode(own)), to = Array.IndexOf(numbersByWidth, Type.GetTypeCode(item));
            bool numbers = to >= 0 && (from >= 0 || own == typeof(bool)) && !item.IsEnum;
            if (!numbers) return Impossible;
            if (to > from && (to <= 2 || from <= 2)) return Wider + to;
            return given.Items.Cast<object>().All(each => Fits(Convert.ToDouble(each), item)) ? Narrower + to : Impossible;
        }
        int worst = Exact;
        foreach (Given each in given.List) worst = Math.Max(worst, Cost(each, item));
        return worst == Impossible ? Impossible : worst + Near;
    }

    static readonly Dictionary<Tuple<Type, Type, string>, MethodInfo> operators = new Dictionary<Tuple<Type, Type, string>, MethodInfo>();

    static MethodInfo Operator(Type from, Type to, string name) {
        const BindingFlags flags = BindingFlags.Public | BindingFlags.Static;
        var key = Tuple.Create(from, to, name);
        lock (operators) {
            MethodInfo found;
            if (operators.TryGetValue(key, out found)) return found;
            return operators[key] = from.GetMethods(flags).Concat(to.GetMethods(flags)).FirstOrDefault(
                m => m.Name == name && m.ReturnType == to && m.GetParameters()[0].ParameterType == from);
        }
    }
    static MethodInfo Conversion(Type from, Type to) { return Operator(from, to, "op_Implicit") ?? Operator(from, to, "op_Explicit"); }

    public static bool Suits(Given given, Type wanted) { return Cost(given, wanted) != Impossible; }

    public static object ConvertedIfPossible(Given given, Type wanted) {
        if (!Suits(given, wanted)) throw new AplError(AplError.Domain);
        return Converted(given, wanted);
    }

    static object Converted(Given given, Type wanted) {
        if (given == null) return null;
        if (wanted.IsByRef) wanted = wanted.GetElementType();
        if (wanted == typeof(AnyValue)) return new AnyValue(Converted(given, typeof(object)));
        Type plain = Plain(wanted);
        if (given.Kind == Kind.Null) return null;
        if (given.IsArray) return ConvertedArray(given, wanted);
        object value = given.Value;
        if (plain == typeof(object) && given.Kind != Kind.Object) return AsObject(value);
        if (plain.IsInstanceOfType(value)) return value;
        if (given.Kind == Kind.Object) return Sequences.CanBe(value, plain) ? Sequences.As(value, plain) : Conversion(value.GetType(), plain).Invoke(null, new[] { value });
        if (given.Function != null && Callbacks.IsDelegate(plain)) return Callbacks.DelegateFor(plain, given.Function);
        if (plain == typeof(string)) return value.ToString();
        if (ItemType(plain) == typeof(AnyValue)) return ((string)value).Select(each => new AnyValue(each)).ToArray();
        if (plain == typeof(char[])) return ((string)value).ToCharArray();
        if (plain == typeof(object[])) return ((string)value).Cast<object>().ToArray();
        if (plain == typeof(char)) return ((string)value)[0];
        if (plain.IsEnum) return value is string ? Enum.Parse(plain, (string)value) : Enum.ToObject(plain, Convert.ToInt64(value));
        MethodInfo conversion = Type.GetTypeCode(plain) == TypeCode.Object ? Operator(value.GetType(), plain, "op_Implicit") : null;
        return conversion != null ? conversion.Invoke(null, new[] { value }) : Convert.ChangeType(value, plain);
    }

    static object ConvertedArray(Given given, Type wanted) {
        Type item = wanted == typeof(object) ? null : ItemType(wanted);
        Array own = item == typeof(bool) ? given.Items : AsNumbers(given.Items);
        if (own != null && given.Shape.Length == 1 && wanted.IsInstanceOfType(own)) return own;
        if (own != null && (item == null || item == own.GetType().GetElementType() || wanted.IsInstanceOfType(own))) return Shaped(own, given.Shape);
        item = item ?? typeof(object);
        Array items = Array.CreateInstance(item, given.Count);
        for (int i = 0; i < items.Length; ++i)
            items.SetValue(own == null ? Converted(given.List[i], item) : ItemAs(item, own.GetValue(i)), i);
        return Shaped(items, given.Shape);
    }

    static object ItemAs(Type wanted, object item) {
        if (wanted == typeof(AnyValue)) return new AnyValue(AsObject(item));
        return wanted == typeof(object) ? AsObject(item) : Convert.ChangeType(item, wanted);
    }

    static Array Shaped(Array items, int[] shape) {
        if (shape.Length == 1) return items;
        Type item = items.GetType().GetElementType();
        Array shaped = Array.CreateInstance(item, shape);
        if (item.IsPrimitive) { Buffer.BlockCopy(items, 0, shaped, 0, Buffer.ByteLength(items)); return shaped; }
        var at = new int[shape.Length];
        foreach (object each in items) {
            shaped.SetValue(each, at);
            for (int i = shape.Length; i-- > 0 && ++at[i] == shape[i];) at[i] = 0;
        }
        return shaped;
    }

    // The arguments seen as other types, if there are any.
    public static Given[] Cast(Given[] given, Given types) {
        if (types.Kind == Kind.Nothing) return given;
        if (types.List.Length != given.Length) throw new AplError(AplError.Domain);
        return given.Select((each, i) => Casts.Argument(each, Bridge.TypeIn(types.List[i].Value))).ToArray();
    }

    // A generic method with the types that its arguments suggest, if none were asked for; null: it takes no such ones.
    static Callable Closed(MethodInfo method, Given[] given, Type[] overload) {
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
        if (given.IsArray && given.List == null) return AsNumbers(given.Items).GetType();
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

    // `out` parameters may be left out; what stands in their place doesn't count. Null: the method fills it in.
    static Given[] WithoutOuts(Callable to, Given[] given) {
        int count = to.Parameters.Length;
        if (to.Outs == 0 || given.Length != count && given.Length != count - to.Outs) return given;
        int next = 0;
        return to.Parameters.Select((p, i) => Callable.IsOut(p) ? null : given.Length == count ? given[i] : given[next++]).ToArray();
    }

    static bool HasTypes(Callable method, Type[] wanted) {  // those of `out` parameters need not be there
        return wanted.SequenceEqual(method.Parameters.Select(Callable.TypeOf)) ||
               method.Outs != 0 && wanted.SequenceEqual(method.Parameters.Where(p => !Callable.IsOut(p)).Select(Callable.TypeOf));
    }

    static int Cost(Callable to, Given[] given, bool gathers) {
        given = WithoutOuts(to, given);
        int fixedOnes = gathers ? to.Parameters.Length - 1 : to.Parameters.Length;
        if (given.Length > fixedOnes && !gathers) return Impossible;
        int total = gathers ? Near : Exact;
        for (int i = 0; i < Math.Max(given.Length, fixedOnes); ++i) {
            if (i >= given.Length) {
                if (!to.Parameters[i].IsOptional) return Impossible;
                total += Near;
                continue;
            }
            Type wanted = i < fixedOnes ? to.Parameters[i].ParameterType : to.Parameters[fixedOnes].ParameterType.GetElementType();
            int cost = Cost(given[i], wanted);
            if (cost == Impossible) return Impossible;
            total += cost;
        }
        return total;
    }

    static void NamesToTypes(Given[] given) {  // as typeof has it
        foreach (Given each in given) {
            if (each.Value is TypeHandle) each.Value = ((TypeHandle)each.Value).Type;
            if (each.List != null) NamesToTypes(each.List);
        }
    }

    // The method and its arguments; null: none fits.
    public static Callable Choose(IEnumerable<Callable> methods, Given[] given, Type[] overload, out object[] arguments, int below = Impossible) {
        Callable best = null;
        NamesToTypes(given);
        bool gathers = false;
        int least = below;
        foreach (Callable open in methods) {
            if (least == Exact) break;
            if (open.WantsStack) continue;
            Callable each = open.Method.IsGenericMethodDefinition ? Closed((MethodInfo)open.Method, given, overload) : open;
            if (each == null || overload != null && !HasTypes(each, overload)) continue;
            for (int way = 0; way <= (each.TakesMore ? 1 : 0); ++way) {
                int cost = Cost(each, given, way == 1);
                if (cost >= least) continue;
                least = cost; best = each; gathers = way == 1;
            }
        }
        arguments = best == null ? null : Arguments(best, given, gathers);
        return best;
    }

    // Cast<TResult> and its kin, whose arguments don't tell the types.
    static IEnumerable<Callable> WithTypes(IEnumerable<Callable> methods, Type[] types) {
        foreach (Callable each in methods) {
            if (!each.Method.IsGenericMethodDefinition || each.Method.GetGenericArguments().Length != types.Length) continue;
            Callable closed = null;
            try { closed = Callable.Of(((MethodInfo)each.Method).MakeGenericMethod(types)); } catch (ArgumentException) { }
            if (closed != null) yield return closed;
        }
    }

    // Math.Max 3 4 has two arguments, but Enumerable.Sum 3 4 a single one: if nothing else will do, and it isn't taken for
    // just any object. The other way round, text.Replace'a' 'b' has one text, and two arguments.
    public static Callable ChooseForList(IEnumerable<Callable> methods, Given[] given, Type[] overload, out object[] arguments) {
        Callable found = Choose(methods, given, overload, out arguments);
        if (found == null && overload != null) found = Choose(WithTypes(methods, overload), given, null, out arguments);
        if (found != null || overload != null || given.Length == 0) return found;
        bool characters = given.Length == 1 && given[0].Kind == Kind.Text && ((string)given[0].Value).Length > 1;
        if (given.Length == 1) return characters ? Choose(methods, given[0].Parts, null, out arguments) : null;
        return Choose(methods, new[] { Given.Gathered(given) }, null, out arguments, AnyObject);
    }

    static object[] Arguments(Callable to, Given[] given, bool gathers) {
        given = WithoutOuts(to, given);
        var arguments = new object[to.Parameters.Length];
        int fixedOnes = gathers ? arguments.Length - 1 : arguments.Length;
        for (int i = 0; i < fixedOnes; ++i)
            arguments[i] = i < given.Length ? Converted(given[i], to.Parameters[i].ParameterType) : to.Parameters[i].DefaultValue;
        if (!gathers) return arguments;
        Type item = to.Parameters[fixedOnes].ParameterType.GetElementType();
        Array rest = Array.CreateInstance(item, Math.Max(0, given.Length - fixedOnes));
        for (int i = 0; i < rest.Length; ++i) rest.SetValue(Converted(given[fixedOnes + i], item), i);
        arguments[fixedOnes] = rest;
        return arguments;
    }
}

}
