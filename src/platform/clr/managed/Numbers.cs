// Arrays of numbers and truth values, turned into those of other types: clr_numbers.h does that faster than any loop here.
using System;
using System.Runtime.InteropServices;

namespace Zalvor {

static unsafe class Numbers {
    public static bool IsOne(Type type) {
        TypeCode code = Type.GetTypeCode(type);
        return !type.IsEnum && (code == TypeCode.Boolean || code >= TypeCode.SByte && code <= TypeCode.Double);
    }

    // Whether all are the same there.
    public static bool Fit(void* from, Type of, Type wanted, long count) { return Bridge.CopyNumbers(from, of, null, wanted, count); }
    public static bool Fit(Array numbers, Type wanted) {
        GCHandle pinned = GCHandle.Alloc(numbers, GCHandleType.Pinned);
        try { return Fit((void*)pinned.AddrOfPinnedObject(), numbers.GetType().GetElementType(), wanted, numbers.LongLength); } finally { pinned.Free(); }
    }

    public static Array As(Type wanted, void* from, Type of, int count) {
        Array made = Array.CreateInstance(wanted, count);
        if (count == 0) return made;
        GCHandle pinned = GCHandle.Alloc(made, GCHandleType.Pinned);
        void* to = (void*)pinned.AddrOfPinnedObject();
        Bridge.ExpectMuch(to, Buffer.ByteLength(made));
        bool fit = Bridge.CopyNumbers(from, of, to, wanted, count);
        pinned.Free();
        if (!fit) throw new AplError(AplError.Domain);
        return made;
    }
    public static Array As(Type wanted, Array numbers) {
        GCHandle pinned = GCHandle.Alloc(numbers, GCHandleType.Pinned);
        try { return As(wanted, (void*)pinned.AddrOfPinnedObject(), numbers.GetType().GetElementType(), numbers.Length); } finally { pinned.Free(); }
    }
}

// Numbers as they lie in a message, until it is known which type is wanted.
sealed unsafe class TravellingNumbers {
    readonly byte* from;
    readonly Type type;
    readonly int count;
    public TravellingNumbers(byte* from, Type type, int count) { this.from = from; this.type = type; this.count = count; }

    public int Count { get { return count; } }
    public Type UsualType { get { return type == typeof(sbyte) || type == typeof(short) ? typeof(int) : type; } }
    public bool Fit(Type wanted) { return Numbers.Fit(from, type, wanted, count); }
    public Array As(Type wanted) { return Numbers.As(wanted, from, type, count); }
}

}
