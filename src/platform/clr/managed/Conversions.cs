// Values of APL as the types of .NET that are wanted, and how far each type lies from a value.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Zalvor {

static class Conversions {
    public const int Impossible = int.MaxValue, Exact = 0, Near = 1, Wider = 2, Narrower = 4, ByName = 6, AnyObject = 10, ByOperator = 12;
    const int LastResort = 100;  // C# makes no Char[] of a text, nor an enumeration of a number: any other way is better

    public static readonly TypeCode[] numbersByWidth = {
        TypeCode.Int32, TypeCode.Int64, TypeCode.Double, TypeCode.Single, TypeCode.Decimal,
        TypeCode.Int16, TypeCode.Byte, TypeCode.SByte, TypeCode.UInt16, TypeCode.UInt32, TypeCode.UInt64 };

    static Type Plain(Type type) { return type.IsGenericType ? Nullable.GetUnderlyingType(type) ?? type : type; }

    // How far the type lies from what was given. Arrays of numbers are judged by their type, not item by item.
    public static int Cost(Given given, Type wanted) {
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
        if (given.Function != null && Callbacks.IsDelegate(plain)) return CostOfDelegate(plain.GetMethod("Invoke"), given.Function);
        if (given.Kind == Kind.Text) {
            var text = (string)given.Value;
            if (plain == typeof(string)) return Exact;
            if (plain == typeof(char[]) || plain == typeof(object[])) return LastResort;
            if (plain.IsAssignableFrom(typeof(string))) return Wider;
            if (plain == typeof(char) && text.Length == 1) return Narrower;
            if (ItemType(plain) == typeof(AnyValue)) return LastResort;
            if (plain.IsEnum) return IsNamedIn(plain, text) ? ByName : Impossible;
            return Operator(typeof(string), plain, "op_Implicit") != null ? ByOperator : Impossible;
        }
        if (given.Kind == Kind.Character) {  // a text of one character looks the same
            if (plain == typeof(char)) return Exact;
            return plain == typeof(string) ? Near : Operator(typeof(string), plain, "op_Implicit") != null ? ByOperator : Impossible;
        }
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

    // Arithmetic leaves less than that of a fraction where there is none; a sum of many numbers leaves a share of itself.
    const double noise = 1E-6, noiseShare = 1E-12;
    public static bool FitsNearly(double number, Type wanted) {
        double whole = Math.Round(number);
        return Fits(Math.Abs(number - whole) < Math.Max(noise, noiseShare * Math.Abs(number)) ? whole : number, wanted);
    }

    const double exact = 1L << 53;  // a Double has all digits of whole numbers up to there
    static bool IsExact(double number) { return IsWhole(number) && Math.Abs(number) <= exact; }

    // .NET takes 15 digits of a Double for a Decimal.
    public static object Changed(object value, Type wanted) {
        bool hasMoreDigits = wanted == typeof(decimal) && value is double && IsExact((double)value);
        return hasMoreDigits ? (decimal)(long)(double)value : Convert.ChangeType(value, wanted);
    }

    static bool IsTruth(object number) { return Convert.ToDouble(number) == 0 || Convert.ToDouble(number) == 1; }

    // Where any object will do, 1 is the same number however it came about.
    public static object AsObject(object value) {
        if (value is bool) return (bool)value ? 1 : 0;
        if (!(value is double || value is decimal)) return value;
        double number = Convert.ToDouble(value);
        if (value is decimal ? !Fits(number, typeof(long)) || decimal.Truncate((decimal)value) != (decimal)value : !IsExact(number)) return value;
        return Fits(number, typeof(int)) ? Convert.ToInt32(value) : (object)Convert.ToInt64(value);
    }
    public static Array AsNumbers(Array items) { return items is bool[] ? Array.ConvertAll((bool[])items, each => each ? 1 : 0) : items; }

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
        if (given.Texts != null && item == typeof(string)) return given.Texts.All(each => each is string) ? Near : Near + Near;
        if (given.List == null) {
            Type own = given.ItemType;
            if (item == own) return Exact;
            if (item == typeof(bool)) return own != typeof(char) && AllFit(given, item) ? Narrower : Impossible;
            int from = Array.IndexOf(numbersByWidth, Type.GetTypeCode(own)), to = Array.IndexOf(numbersByWidth, Type.GetTypeCode(item));
            bool numbers = to >= 0 && (from >= 0 || own == typeof(bool)) && !item.IsEnum;
            if (!numbers) return given.Count == 0 ? AnyObject - 1 : Impossible;  // ⍬ is empty, whatever of
            if (to > from && (to <= 2 || from <= 2)) return Wider + to;
            return AllFit(given, item) ? Narrower + to : Impossible;
        }
        int worst = Exact;
        foreach (Given each in given.List) worst = Math.Max(worst, Cost(each, item));
        return worst == Impossible ? Impossible : worst + Near;
    }

    static bool AllFit(Given given, Type item) {
        if (given.Numbers != null && Numbers.IsOne(item)) return given.Numbers.Fit(item);
        if (Numbers.IsOne(given.ItemType) && Numbers.IsOne(item)) return Numbers.Fit(given.Items, item);
        return given.Items.Cast<object>().All(each => item == typeof(bool) ? IsTruth(each) : Fits(Convert.ToDouble(each), item));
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

    public static object Converted(Given given, Type wanted) {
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
        if (value is char) value = value.ToString();
        MethodInfo conversion = Type.GetTypeCode(plain) == TypeCode.Object ? Operator(value.GetType(), plain, "op_Implicit") : null;
        return conversion != null ? conversion.Invoke(null, new[] { value }) : Changed(value, plain);
    }

    static object ConvertedArray(Given given, Type wanted) {
        Type item = wanted == typeof(object) ? null : ItemType(wanted);
        if (given.Texts != null && item == typeof(string)) return Shaped(Array.ConvertAll(given.Texts, each => each as string ?? each.ToString()), given.Shape);
        if (given.Texts != null && (item ?? typeof(object)) == typeof(object)) return Shaped((object[])given.Texts.Clone(), given.Shape);
        if (given.List == null && item != null && Numbers.IsOne(item) && Numbers.IsOne(given.ItemType))
            return Shaped(given.Numbers != null ? given.Numbers.As(item) : Numbers.As(item, given.Items), given.Shape);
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
        return wanted == typeof(object) ? AsObject(item) : Changed(item, wanted);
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
}

}
