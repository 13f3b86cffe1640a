// Objects that the interpreter holds. Each has one number for as long as anybody holds it.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Runtime.CompilerServices;

namespace Zalvor {

static class Objects {
    sealed class Identity : IEqualityComparer<object> {
        bool IEqualityComparer<object>.Equals(object a, object b) { return ReferenceEquals(a, b); }
        int IEqualityComparer<object>.GetHashCode(object of) { return RuntimeHelpers.GetHashCode(of); }
    }

    public static long Domain;  // stands above the numbers: each AppDomain has its own
    const int awaited = 1 << 30; // within the number, as clr.h has it: whoever gets the object may wait for others
    const int placeMask = awaited - 1;

    static readonly List<object> held = new List<object> { null };  // number 0 is no object
    static readonly Stack<int> free = new Stack<int>();
    static readonly List<int> given = new List<int> { 0 };  // how often the interpreter has received each number
    static readonly Dictionary<object, int> numbers = new Dictionary<object, int>(new Identity());

    public static long Number(object value) {
        lock (held) {
            int number;
            if (!numbers.TryGetValue(value, out number)) {
                if (free.Count != 0) held[number = free.Pop()] = value;
                else { number = held.Count; held.Add(value); given.Add(0); }
                if (Waiting.IsAwaited(value)) number |= awaited;
                numbers[value] = number;
            }
            ++given[number & placeMask];
            return Domain + number;
        }
    }

    public static object Find(long number) {
        if (number == 0) return null;
        if ((number ^ Domain) >> 32 != 0) throw new AplError(AplError.Domain);
        number = (number ^ Domain) & placeMask;
        lock (held) return number < held.Count ? held[(int)number] : null;
    }

    public static void Release(long number, int times) {  // others may be on their way to it
        int place = (int)number & placeMask;
        lock (held) {
            if (place == 0 || place >= held.Count || (given[place] -= times) > 0) return;
            numbers.Remove(held[place]);
            held[place] = null;
            free.Push(place);
        }
    }

    public static IGrouping<Type, object>[] Count() {  // but for types by themselves
        lock (held) return numbers.Keys.Where(each => !(each is TypeHandle)).GroupBy(each => View.Unwrapped(each).GetType()).ToArray();
    }

    public static void Clear() {
        lock (held) {
            held.RemoveRange(1, held.Count - 1);
            given.RemoveRange(1, given.Count - 1);
            free.Clear();
            numbers.Clear();
        }
    }

    // The numbers whose objects nobody else holds; these objects go. A collection tells.
    public static bool[] Abandon(long[] all) {
        lock (held) {
            WeakReference[] last = Loosen(all);
            GC.Collect();
            var gone = new bool[all.Length];
            for (int i = 0; i < all.Length; ++i) {
                object still = last[i].Target;
                gone[i] = still == null;
                int place = (int)all[i] & placeMask;
                held[place] = still ?? new object();  // until the number is given back
                numbers[held[place]] = (int)all[i];
            }
            return gone;
        }
    }

    [MethodImpl(MethodImplOptions.NoInlining)]  // nothing of it may stay on the stack
    static WeakReference[] Loosen(long[] all) {
        var last = new WeakReference[all.Length];
        for (int i = 0; i < all.Length; ++i) {
            int place = (int)all[i] & placeMask;
            last[i] = new WeakReference(held[place]);
            numbers.Remove(held[place]);
            held[place] = null;
        }
        return last;
    }
}

}
