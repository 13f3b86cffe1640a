// Decimal numbers as they travel: the interpreter's, with 34 digits and a wide range.
using System;
using System.Globalization;
using System.Numerics;

namespace Zalvor {

struct TravellingDecimal {
    ulong low, high;  // coefficient, above it the exponent, and the sign at the top

    const int exponentAt = 49, exponentMask = 0x3FFF, exponentBias = 6176, signAt = 63;
    const int largestScale = 28;  // of a Decimal
    static readonly BigInteger beyondDecimal = BigInteger.One << 96, enoughDigits = BigInteger.Pow(10, 17);

    public TravellingDecimal(decimal value) {
        int[] parts = decimal.GetBits(value);  // three of the coefficient, then scale and sign
        int scale = parts[3] >> 16 & 0xFF;
        ulong sign = parts[3] < 0 ? 1UL : 0;
        low = (uint)parts[0] | (ulong)(uint)parts[1] << 32;
        high = (uint)parts[2] | (ulong)(exponentBias - scale) << exponentAt | sign << signAt;
    }

    // A Decimal, or a Double where it would lose more digits than that one.
    public object Value {
        get {
            BigInteger coefficient = ((BigInteger)(high & (1UL << exponentAt) - 1) << 64) + low;
            int exponent = (int)(high >> exponentAt & exponentMask) - exponentBias;
            bool negative = high >> signAt != 0;
            if (coefficient.IsZero) return 0m;
            for (; exponent > 0 && coefficient * 10 < beyondDecimal; --exponent) coefficient *= 10;
            BigInteger shorter = coefficient;
            int scale = -exponent;
            for (; scale > largestScale || shorter >= beyondDecimal; --scale) {
                if (shorter < enoughDigits && !(shorter % 10).IsZero) break;
                shorter /= 10;
            }
            if (scale < 0 || scale > largestScale) return double.Parse((negative ? "-" : "") + coefficient + "E" + exponent, CultureInfo.InvariantCulture);
            int[] parts = decimal.GetBits((decimal)shorter);
            return new decimal(parts[0], parts[1], parts[2], negative, (byte)scale);
        }
    }
}

}
