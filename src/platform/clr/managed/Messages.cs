// What goes between the interpreter and .NET: values that follow each other in memory which the interpreter owns. Each
// is a word with its kind and rank, its shape, and its items, filled up to eight bytes.
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;
using System.Runtime.InteropServices;

namespace Zalvor {

enum Kind : byte { Nothing, Null, Object, Text, Character, Boolean, Int32, Int64, Float64, Complex, List, Function, Type, Decimal, Space, NoTexts, Int8, Int16, Texts }

[StructLayout(LayoutKind.Sequential)]
unsafe struct Message {
    public byte* Bytes;
    public long Size, Room;
}

// A value as it came, until it is known which type is wanted.
sealed class Given {
    public Kind Kind;
    public int[] Shape;
    public object Value;  // of a scalar: a number, a character, an object; the string of a text
    public TravellingNumbers Numbers;  // of an array of these, until somebody asks for its items
    Array items;
    public Array Items {  // of an array of simple items
        get { return items = items ?? (Numbers == null ? null : Numbers.As(Numbers.UsualType)); }
        set { items = value; }
    }
    public Type ItemType { get { return items == null ? Numbers.UsualType : items.GetType().GetElementType(); } }
    public object[] Texts;  // of a list of nothing but strings and characters, until somebody wants it one by one
    Given[] list;
    public Given[] List {
        get { return list = list ?? (Texts == null ? null : Array.ConvertAll(Texts, OfText)); }
        set { list = value; }
    }
    static Given OfText(object item) {
        var text = item as string;
        return new Given { Kind = text == null ? Kind.Character : Kind.Text, Shape = text == null ? new int[0] : new[] { text.Length }, Value = item };
    }
    public AplFunction Function;  // that a text names
    public bool IsOnlyItem;       // of a vector of arguments; else it stands by itself

    public bool IsArray { get { return Shape.Length != 0 && Kind != Kind.Text; } }
    public int Count { get { return Texts != null ? Texts.Length : list != null ? list.Length : items != null ? items.Length : Numbers.Count; } }

    public static Given Gathered(Given[] all) {  // numbers become an array of them
        var gathered = new Given { Kind = Kind.List, Shape = new[] { all.Length }, List = all };
        if (all.Any(each => each.IsArray || !(each.Value is int || each.Value is bool || each.Value is double))) return gathered;
        bool whole = all.All(each => !(each.Value is double));
        gathered.Kind = whole ? Kind.Int32 : Kind.Float64;
        gathered.Items = whole ? (Array)all.Select(each => Convert.ToInt32(each.Value)).ToArray() : all.Select(each => Convert.ToDouble(each.Value)).ToArray();
        gathered.List = null;
        return gathered;
    }

    public Given[] Parts {  // of a vector; null: it is none
        get {
            if (Shape.Length != 1 || List != null) return List;
            Kind kind = Kind == Kind.Text ? Kind.Character : Kind;
            IEnumerable<object> items = Kind == Kind.Text ? ((string)Value).Cast<object>() : Items.Cast<object>();
            return items.Select(item => new Given { Kind = kind, Shape = new int[0], Value = item }).ToArray();
        }
    }
}

unsafe struct Reader {
    readonly byte* start;
    readonly bool staysThere;  // as long as the values are used
    long at;

    public Reader(Message* from, bool staysThere = false) { start = from->Bytes; at = 0; this.staysThere = staysThere; }

    public long Word() { long word = *(long*)(start + at); at += sizeof(long); return word; }
    void Align() { at = (at + 7) & ~7L; }

    T[] Copy<T>(int count, int bytes) where T : struct {
        var items = new T[count];
        if (count != 0) {
            GCHandle pinned = GCHandle.Alloc(items, GCHandleType.Pinned);
            Bridge.ExpectMuch((void*)pinned.AddrOfPinnedObject(), (long)count * bytes);
            Buffer.MemoryCopy(start + at, (void*)pinned.AddrOfPinnedObject(), (long)count * bytes, (long)count * bytes);
            pinned.Free();
        }
        at += (long)count * bytes;
        Align();
        return items;
    }

    // A long one is made without its letters, so that their memory can be asked for as a whole.
    static readonly Func<int, string> madeEmpty = (Func<int, string>)Delegate.CreateDelegate(
        typeof(Func<int, string>), typeof(string).GetMethod("FastAllocateString", BindingFlags.Static | BindingFlags.NonPublic));
    const int longText = 1 << 17;

    string CopiedText(int count) {
        var from = (char*)(start + at);
        string text = count < longText ? new string(from, 0, count) : madeEmpty(count);
        long bytes = (long)count * sizeof(char);
        if (count >= longText) fixed (char* to = text) {
            Bridge.ExpectMuch(to, bytes);
            Buffer.MemoryCopy(from, to, bytes, bytes);
        }
        at += bytes;
        Align();
        return text;
    }

    void TakeNumbers(Given given, Type type, int count, int bytes) {
        var numbers = new TravellingNumbers(start + at, type, count);
        if (staysThere) given.Numbers = numbers;
        else given.Items = numbers.As(numbers.UsualType);
        at += (long)count * bytes;
        Align();
    }

    public object Target() {  // whose member is meant: maybe an object seen as another type
        Word();
        object found = Objects.Find(Word());
        if (found == null) throw new AplError(AplError.Value);
        return found;
    }

    public void GiveBack() {  // an object that was held for this message
        Word();
        Objects.Release((int)Word(), 1);
    }

    public string Text() {
        Word();
        int count = (int)Word();
        var text = new string((char*)(start + at), 0, count);
        at += (long)count * sizeof(char);
        Align();
        return text;
    }

    static readonly Given[] none = new Given[0];
    public Given[] Values() {  // of a list
        const int vectorPosition = 16;
        bool vector = Word() >> vectorPosition != 0;
        long count = Word();
        if (count == 0) return none;
        var all = new Given[count];
        for (int i = 0; i < all.Length; ++i) all[i] = Value();
        all[0].IsOnlyItem = vector && count == 1;
        return all;
    }
    public string[] Texts() {
        Given given = Value();
        var texts = new string[given.List.Length];
        for (int i = 0; i < texts.Length; ++i) texts[i] = (string)given.List[i].Value;
        return texts;
    }

    object[] TextsAlone(int count) {
        const long singleCharacter = -1;
        var all = new object[count];
        for (int i = 0; i < count; ++i) {
            long length = Word();
            if (length == singleCharacter) all[i] = (char)Word();
            else all[i] = CopiedText((int)length);
        }
        return all;
    }

    static readonly int[] scalar = new int[0];
    bool ReadScalar(Given given) {
        byte* from = start + at;
        switch (given.Kind) {
        case Kind.Character: given.Value = *(char*)from; break;
        case Kind.Boolean: given.Value = *from != 0; break;
        case Kind.Int32: given.Value = *(int*)from; break;
        case Kind.Int64: given.Value = *(long*)from; break;
        case Kind.Float64: given.Value = *(double*)from; break;
        case Kind.Complex: given.Value = *(System.Numerics.Complex*)from; at += sizeof(double); break;
        case Kind.Space: given.Kind = Kind.Object; given.Value = new AplSpace(*(long*)from); break;
        case Kind.Decimal: given.Value = ((TravellingDecimal*)from)->Value; at += sizeof(long); break;
        default: return false;
        }
        at += sizeof(long);
        return true;
    }

    static Array Decimals(TravellingDecimal[] items) {
        object[] values = Array.ConvertAll(items, each => each.Value);
        return values.All(each => each is decimal) ? Array.ConvertAll(values, each => (decimal)each) : (Array)Array.ConvertAll(values, Convert.ToDouble);
    }

    public Given Value() {
        long head = Word();
        var given = new Given { Kind = (Kind)(head & 255), Shape = head >> 8 == 0 ? scalar : new int[head >> 8 & 255] };
        if (head >> 8 == 0 && ReadScalar(given)) return given;
        int count = 1;
        for (int i = 0; i < given.Shape.Length; ++i) count *= given.Shape[i] = (int)Word();
        switch (given.Kind) {
        case Kind.Nothing: case Kind.Null: return given;
        case Kind.Object: given.Value = View.Unwrapped(Objects.Find(Word())); return given;
        case Kind.Text:
            given.Value = CopiedText(count);
            return given;
        case Kind.Function: given = Value(); given.Function = new AplFunction(given.Value.ToString(), Text(), Word(), Word() != 0, Word() != 0); return given;
        case Kind.List:
            given.List = new Given[count];
            for (int i = 0; i < count; ++i) given.List[i] = Value();
            return given;
        case Kind.Texts: given.Kind = Kind.List; given.Texts = TextsAlone(count); return given;
        case Kind.Character: given.Items = Copy<char>(count, sizeof(char)); break;
        case Kind.Boolean: TakeNumbers(given, typeof(bool), count, sizeof(bool)); break;
        case Kind.Int8: given.Kind = Kind.Int32; TakeNumbers(given, typeof(sbyte), count, sizeof(sbyte)); break;
        case Kind.Int16: given.Kind = Kind.Int32; TakeNumbers(given, typeof(short), count, sizeof(short)); break;
        case Kind.Int32: TakeNumbers(given, typeof(int), count, sizeof(int)); break;
        case Kind.Int64: TakeNumbers(given, typeof(long), count, sizeof(long)); break;
        case Kind.Float64: TakeNumbers(given, typeof(double), count, sizeof(double)); break;
        case Kind.Complex: given.Items = Copy<System.Numerics.Complex>(count, 2 * sizeof(double)); break;
        case Kind.Decimal: given.Items = Decimals(Copy<TravellingDecimal>(count, sizeof(TravellingDecimal))); break;
        }
        return given;
    }
}

unsafe struct Writer {
    readonly Message* to;

    public Writer(Message* to) { this.to = to; to->Size = 0; }

    byte* Room(long bytes) {
        bytes = (bytes + 7) & ~7L;
        if (to->Size + bytes > to->Room) Bridge.Grow(to, to->Size + bytes);
        byte* place = to->Bytes + to->Size;
        to->Size += bytes;
        return place;
    }

    public void Word(long word) { *(long*)Room(sizeof(long)) = word; }
    void Head(Kind kind, int rank) { Word((long)kind | (long)rank << 8); }

    void Items(Kind kind, Array items, int bytes) {
        Head(kind, items.Rank);
        for (int i = 0; i < items.Rank; ++i) Word(items.GetLength(i));
        long size = items.LongLength * bytes;
        if (size == 0) return;
        GCHandle pinned = GCHandle.Alloc(items, GCHandleType.Pinned);
        Buffer.MemoryCopy((void*)Marshal.UnsafeAddrOfPinnedArrayElement(items, 0), Room(size), size, size);
        pinned.Free();
    }

    // As another type. False: it can't have all of them, and nothing was written.
    bool Items(Kind kind, Array items, Type wanted, int bytes) {
        long before = to->Size;
        Head(kind, items.Rank);
        for (int i = 0; i < items.Rank; ++i) Word(items.GetLength(i));
        if (items.LongLength == 0) return true;
        GCHandle pinned = GCHandle.Alloc(items, GCHandleType.Pinned);
        bool fit = Bridge.CopyNumbers((void*)Marshal.UnsafeAddrOfPinnedArrayElement(items, 0), items.GetType().GetElementType(), Room(items.LongLength * bytes), wanted, items.LongLength);
        pinned.Free();
        if (!fit) to->Size = before;
        return fit;
    }

    void Scalar(Kind kind, long bits) { Head(kind, 0); Word(bits); }

    // Only .NET knows numbers that are infinite or none: they stay there, as objects.
    static bool IsFinite(double number) { return !double.IsNaN(number) && !double.IsInfinity(number); }
    void Number(double number, object value) {
        if (IsFinite(number)) Scalar(Kind.Float64, BitConverter.DoubleToInt64Bits(number));
        else Object(value);
    }

    void Floats(Array items) {
        if (!Items(Kind.Float64, items, typeof(double), sizeof(double))) ItemByItem(items);
    }

    public void Text(string text) {
        Head(Kind.Text, 1);
        Word(text.Length);
        if (text.Length == 0) return;
        long size = text.Length * sizeof(char);
        fixed (char* from = text) Buffer.MemoryCopy(from, Room(size), size, size);
    }

    public void Texts(string[] all) {
        Head(Kind.List, 1);
        Word(all.Length);
        foreach (string text in all) Text(text);
    }

    public void Nothing() { Head(Kind.Nothing, 0); }
    public void Object(object value) {
        if (value == null) Head(Kind.Null, 0);
        else Scalar(Kind.Object, Objects.Number(value));
    }

    void TypeName(TypeHandle type) {
        Scalar(Kind.Type, Objects.Number(type));
        Text(type.ToString());
    }

    void Decimals(Array items) {
        Head(Kind.Decimal, items.Rank);
        for (int i = 0; i < items.Rank; ++i) Word(items.GetLength(i));
        var to = (TravellingDecimal*)Room(items.LongLength * sizeof(TravellingDecimal));
        foreach (object each in items) *to++ = new TravellingDecimal(Convert.ToDecimal(each));
    }

    static readonly Type[] wideEnough = { typeof(int), typeof(long), typeof(decimal), typeof(double) };

    static Type CommonTypeOf(object item) {
        if (item == null) return null;
        switch (item is Enum ? TypeCode.Object : Type.GetTypeCode(item.GetType())) {
        case TypeCode.Char: return typeof(char);
        case TypeCode.SByte: case TypeCode.Byte: case TypeCode.Int16: case TypeCode.UInt16: case TypeCode.Int32: return typeof(int);
        case TypeCode.UInt32: case TypeCode.Int64: return typeof(long);
        case TypeCode.UInt64: case TypeCode.Decimal: return typeof(decimal);
        case TypeCode.Single: case TypeCode.Double: return typeof(double);
        default: return null;
        }
    }

    // Null: they are not all numbers, or all characters.
    static Type CommonType(Array items) {
        Type common = null;
        foreach (object item in items) {
            Type needed = CommonTypeOf(item);
            if (needed == null || common != null && (common == typeof(char)) != (needed == typeof(char))) return null;
            if (common == null || System.Array.IndexOf(wideEnough, needed) > System.Array.IndexOf(wideEnough, common)) common = needed;
        }
        return common;
    }

    void List(Array items) {
        Type common = CommonType(items);
        if (common != null) Array(Widened(items, common), common);
        else ItemByItem(items);
    }

    void ItemByItem(Array items) {
        Head(items.Length == 0 && items.GetType().GetElementType() == typeof(string) ? Kind.NoTexts : Kind.List, items.Rank);
        for (int i = 0; i < items.Rank; ++i) Word(items.GetLength(i));
        foreach (object item in items) Value(item);
    }

    // Numbers, texts and arrays of them become the interpreter's own; all else stays here.
    public void Value(object value) {
        value = AnyValue.Unwrapped(value);
        if (value == null) { Head(Kind.Null, 0); return; }
        Type type = value.GetType();
        if (type.IsArray) { Array((Array)value, type.GetElementType()); return; }
        if (type.IsEnum) { Object(value); return; }
        if (type == typeof(TypeHandle)) { TypeName((TypeHandle)value); return; }
        switch (Type.GetTypeCode(type)) {
        case TypeCode.String: Text((string)value); return;
        case TypeCode.Char: Scalar(Kind.Character, (char)value); return;
        case TypeCode.Boolean: Scalar(Kind.Boolean, (bool)value ? 1 : 0); return;
        case TypeCode.SByte: case TypeCode.Byte: case TypeCode.Int16: case TypeCode.UInt16: case TypeCode.Int32:
            Scalar(Kind.Int32, Convert.ToInt32(value)); return;
        case TypeCode.UInt32: case TypeCode.Int64: Scalar(Kind.Int64, Convert.ToInt64(value)); return;
        case TypeCode.Single: case TypeCode.Double: Number(Convert.ToDouble(value), value); return;
        case TypeCode.UInt64: case TypeCode.Decimal:
            Head(Kind.Decimal, 0);
            *(TravellingDecimal*)Room(sizeof(TravellingDecimal)) = new TravellingDecimal(Convert.ToDecimal(value));
            return;
        }
        var space = value as AplSpace;
        if (space != null && space.IsGone) { Head(Kind.Null, 0); return; }
        if (space != null) {
            Scalar(Kind.Space, Objects.Number(space));
            Word(space.Place);
            return;
        }
        if (!(value is System.Numerics.Complex)) { Object(value); return; }
        var number = (System.Numerics.Complex)value;
        Scalar(Kind.Complex, BitConverter.DoubleToInt64Bits(number.Real));
        Word(BitConverter.DoubleToInt64Bits(number.Imaginary));
    }

    void Array(Array items, Type of) {
        if (of == typeof(AnyValue)) { List(AnyValue.Unwrapped(items)); return; }
        if (of == typeof(System.Numerics.Complex)) { Items(Kind.Complex, items, 2 * sizeof(double)); return; }
        switch (of.IsEnum ? TypeCode.Object : Type.GetTypeCode(of)) {
        case TypeCode.Char: Items(Kind.Character, items, sizeof(char)); return;
        case TypeCode.Boolean: Items(Kind.Boolean, items, sizeof(bool)); return;
        case TypeCode.Int32: Items(Kind.Int32, items, sizeof(int)); return;
        case TypeCode.Int64: Items(Kind.Int64, items, sizeof(long)); return;
        case TypeCode.Double: Floats(items); return;
        case TypeCode.SByte: Items(Kind.Int8, items, sizeof(sbyte)); return;
        case TypeCode.Int16: Items(Kind.Int16, items, sizeof(short)); return;
        case TypeCode.Byte: Items(Kind.Int16, items, typeof(short), sizeof(short)); return;
        case TypeCode.UInt16: Items(Kind.Int32, items, typeof(int), sizeof(int)); return;
        case TypeCode.UInt32: Items(Kind.Int64, items, typeof(long), sizeof(long)); return;
        case TypeCode.Single: Floats(items); return;
        case TypeCode.UInt64: case TypeCode.Decimal: Decimals(items); return;
        default: List(items); return;
        }
    }

    static Array Widened(Array items, Type to) {
        var shape = new int[items.Rank];
        for (int i = 0; i < shape.Length; ++i) shape[i] = items.GetLength(i);
        Array wide = System.Array.CreateInstance(to, shape);
        var at = new int[shape.Length];
        foreach (object item in items) {
            wide.SetValue(Convert.ChangeType(item, to), at);
            for (int i = shape.Length; i-- > 0 && ++at[i] == shape[i];) at[i] = 0;
        }
        return wide;
    }
}

}
