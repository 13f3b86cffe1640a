// The interpreter's scalar functions on objects: what their types say, then order and equality.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Zalvor {

enum Function {  // by the interpreter's own codes
    Plus = 2, Minus, Times, Divide, Ceiling, Floor, Power, Log, Stile,
    Not = 14, Or, And, Nor, Nand, Less, LessEqual, Equal, GreaterEqual, Greater, NotEqual
}

static class Operators {
    static readonly Dictionary<Function, string> methods = new Dictionary<Function, string> {
        { Function.Plus, "op_Addition" }, { Function.Minus, "op_Subtraction" }, { Function.Times, "op_Multiply" },
        { Function.Divide, "op_Division" }, { Function.Power, "Pow" }, { Function.Stile, "op_Modulus" }, { Function.Or, "op_BitwiseOr" },
        { Function.And, "op_BitwiseAnd" }, { Function.Less, "op_LessThan" }, { Function.LessEqual, "op_LessThanOrEqual" },
        { Function.Equal, "op_Equality" }, { Function.GreaterEqual, "op_GreaterThanOrEqual" },
        { Function.Greater, "op_GreaterThan" }, { Function.NotEqual, "op_Inequality" } };

    public static object Dyadic(Function function, Given left, Given right) {
        bool twoObjects = left.Kind == Kind.Object && right.Kind == Kind.Object;
        MakeAlike(ref left, ref right);
        if (function == Function.Ceiling) return Order(left, right) >= 0 ? left.Value : right.Value;
        if (function == Function.Floor) return Order(left, right) <= 0 ? left.Value : right.Value;
        if (function == Function.Stile) { Given dividend = right; right = left; left = dividend; }
        if (left.Value is Enum && right.Value is Enum && left.Value.GetType() == right.Value.GetType()) {
            long? together = OfEnumerations(function, IsOfFlags(left.Value), Convert.ToInt64(left.Value), Convert.ToInt64(right.Value));
            bool isDistance = function == Function.Minus && twoObjects && !IsOfFlags(left.Value);
            if (together.HasValue) return isDistance ? together.Value : Enum.ToObject(left.Value.GetType(), together.Value);
        }
        string name;
        if (!methods.TryGetValue(function, out name)) throw new AplError(AplError.Domain);
        object[] arguments;
        Callable method = Binder.Choose(Of(left, name).Union(Of(right, name)), new[] { left, right }, null, out arguments);
        if (method != null) return method.Call(null, arguments);
        switch (function) {
        case Function.Stile: return Residue(left, right);
        case Function.Equal: return Equals(left.Value, right.Value);
        case Function.NotEqual: return !Equals(left.Value, right.Value);
        case Function.Less: return Order(left, right) < 0;
        case Function.LessEqual: return Order(left, right) <= 0;
        case Function.GreaterEqual: return Order(left, right) >= 0;
        case Function.Greater: return Order(left, right) > 0;
        default: throw new AplError(AplError.Domain);
        }
    }

    static bool IsOfFlags(object value) { return value.GetType().IsDefined(typeof(FlagsAttribute), false); }

    static long? OfEnumerations(Function function, bool flags, long a, long b) {  // null: it isn't for them
        switch (function) {
        case Function.Or: return a | b;
        case Function.And: return a & b;
        case Function.Plus: return flags ? a | b : a + b;
        case Function.Minus: return flags ? a & ~b : a - b;
        default: return null;
        }
    }

    // Of types that have division, but no remainder, such as TimeSpan.
    static object Residue(Given dividend, Given divisor) {
        object quotient = Dyadic(Function.Divide, dividend, divisor);
        if (!(quotient is double)) throw new AplError(AplError.Domain);
        object whole = Dyadic(Function.Times, divisor, Number(Math.Floor((double)quotient)));
        return Dyadic(Function.Minus, dividend, new Given { Kind = Kind.Object, Shape = new int[0], Value = whole });
    }
    static Given Number(double value) { return new Given { Kind = Kind.Float64, Shape = new int[0], Value = value }; }

    // A number, or a name, beside an object of a value type: 5 beside a BigInteger, 'Friday' beside a DayOfWeek.
    static void MakeAlike(ref Given left, ref Given right) {
        if (left.Kind == Kind.Object && right.Kind != Kind.Object) right = Like(left, right);
        else if (right.Kind == Kind.Object && left.Kind != Kind.Object) left = Like(right, left);
    }
    static Given Like(Given other, Given value) {
        Type type = other.Value == null ? null : other.Value.GetType();
        bool can = type != null && type.IsValueType && value.Kind != Kind.Null && Conversions.Suits(value, type);
        return can ? new Given { Kind = Kind.Object, Shape = value.Shape, Value = Conversions.ConvertedIfPossible(value, type) } : value;
    }

    static readonly Dictionary<Function, string[]> monadicMethods = new Dictionary<Function, string[]> {
        { Function.Minus, new[] { "op_UnaryNegation" } }, { Function.Not, new[] { "op_LogicalNot", "op_OnesComplement" } },
        { Function.Times, new[] { "Sign" } }, { Function.Stile, new[] { "Abs" } },
        { Function.Ceiling, new[] { "Ceiling" } }, { Function.Floor, new[] { "Floor" } } };

    public static object Monadic(Function function, Given argument) {
        string[] names;
        if (!monadicMethods.TryGetValue(function, out names)) throw new AplError(AplError.Domain);
        if (function == Function.Not && argument.Value is Enum) return Enum.ToObject(argument.Value.GetType(), ~Convert.ToInt64(argument.Value));
        object[] arguments;
        Callable method = Binder.Choose(names.SelectMany(name => Of(argument, name)), new[] { argument }, null, out arguments);
        if (method != null) return method.Call(null, arguments);
        var ordered = argument.Value as IComparable;
        if (function != Function.Times && function != Function.Stile || !(argument.Value is ValueType) || ordered == null) throw new AplError(AplError.Domain);
        int sign = Math.Sign(ordered.CompareTo(Activator.CreateInstance(argument.Value.GetType())));  // beside its zero
        if (function == Function.Times) return sign;
        return sign < 0 ? Monadic(Function.Minus, argument) : argument.Value;
    }

    // Where each comes from when they are put in order; equal ones stay as they are.
    public static int[] Grade(Given[] items, bool ascending, int origin) {
        object first = items.Length == 0 ? null : items[0].Value;
        if (items.Any(each => !(each.Value is IComparable) || each.Value.GetType() != first.GetType())) throw new AplError(AplError.Domain);
        IEnumerable<int> places = Enumerable.Range(0, items.Length);
        places = ascending ? places.OrderBy(i => items[i].Value) : places.OrderByDescending(i => items[i].Value);
        return places.Select(i => i + origin).ToArray();
    }

    static IEnumerable<Callable> Of(Given value, string name) {
        const BindingFlags inherited = BindingFlags.Public | BindingFlags.Static | BindingFlags.FlattenHierarchy;
        return value.Kind == Kind.Object ? value.Value.GetType().GetMember(name, MemberTypes.Method, inherited).Cast<MethodBase>().Select(Callable.Of) : new Callable[0];
    }

    static int Order(Given left, Given right) {
        var order = left.Value as IComparable;
        if (order == null || right.Value == null || left.Value.GetType() != right.Value.GetType()) throw new AplError(AplError.Domain);
        return order.CompareTo(right.Value);
    }
}

}
