// What a function of APL gives, in generic methods that want a type for it, such as Enumerable.OrderBy. Numbers are
// numbers here, whole or not: they compare with each other, and 2 finds what was filed under 2.0.
using System;
using System.Collections;
using System.Globalization;
using System.Linq;

namespace Zalvor {

struct AnyValue : IComparable, IFormattable {
    readonly object value;
    public AnyValue(object value) { this.value = value; }

    public static object Unwrapped(object seen) { return seen is AnyValue ? ((AnyValue)seen).value : seen; }
    public static object[] Unwrapped(Array all) { return all.Cast<AnyValue>().Select(each => each.value).ToArray(); }

    static bool IsNumber(object value) { return value is int || value is long || value is double || value is decimal; }
    static double Number(object value) { return Convert.ToDouble(value, CultureInfo.InvariantCulture); }

    public int CompareTo(object other) {
        object with = Unwrapped(other);
        return IsNumber(value) && IsNumber(with) ? Number(value).CompareTo(Number(with)) : Comparer.Default.Compare(value, with);
    }
    public override bool Equals(object other) {
        object with = Unwrapped(other);
        return IsNumber(value) && IsNumber(with) ? Number(value) == Number(with) : Equals(value, with);
    }
    public override int GetHashCode() { return value == null ? 0 : IsNumber(value) ? Number(value).GetHashCode() : value.GetHashCode(); }

    public override string ToString() { return Convert.ToString(value); }
    public string ToString(string format, IFormatProvider provider) {
        return value is IFormattable ? ((IFormattable)value).ToString(format, provider) : ToString();
    }
}

}
