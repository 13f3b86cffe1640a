// Values seen as, or turned into, other types.
using System;
using System.Collections.Generic;

namespace Zalvor {

static class Casts {
    static readonly Dictionary<int, Type> typesByCode = new Dictionary<int, Type> {  // as ⎕DR names them
        { 11, typeof(bool) }, { 83, typeof(sbyte) }, { 163, typeof(short) }, { 323, typeof(int) }, { 645, typeof(double) },
        { 1287, typeof(decimal) }, { 1289, typeof(System.Numerics.Complex) },
        { 80, typeof(string) }, { 82, typeof(string) }, { 160, typeof(string) }, { 320, typeof(string) } };

    // To a type, by its name or as an object, or else to that of a code.
    public static object Cast(object to, int code, Given value) {
        Type type;
        if (to != null) type = Bridge.TypeIn(to);
        else if (!typesByCode.TryGetValue(code, out type)) throw new AplError(AplError.Domain);
        if (value.Kind == Kind.Object && value.Value != null && type.IsInstanceOfType(value.Value)) return new View(value.Value, type);
        return Argument(value, type).Value;
    }

    static object WithoutFraction(object value, Type wanted) {
        bool whole = wanted != typeof(double) && wanted != typeof(float) && wanted != typeof(decimal) && wanted.IsPrimitive;
        return value is double && whole ? Math.Truncate((double)value) : value;
    }

    // As C#'s explicit conversions have it.
    public static Given Argument(Given value, Type type) {
        object cast;
        if (Conversions.Suits(value, type)) cast = Conversions.ConvertedIfPossible(value, type);
        else if (value.Value is IConvertible && typeof(IConvertible).IsAssignableFrom(type)) cast = Convert.ChangeType(WithoutFraction(value.Value, type), type);
        else throw new AplError(AplError.Domain);
        return new Given { Kind = Kind.Object, Shape = new int[0], Value = cast };
    }
}

}
