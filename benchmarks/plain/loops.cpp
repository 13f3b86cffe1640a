// The loops that a C++ programmer would write for what arrays.py measures, compiled with -O3 and AVX2.
#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstring>
#include <iterator>
#include <numeric>

namespace {

using size = std::size_t;

// Runs one chosen loop over raw buffers many times and returns the elapsed seconds. time_loop
// picks the element type and then the entry in loops, whose functions share one signature so that
// they fit one table; those with a single operand ignore the other pointer. n counts items, not
// bytes. No function checks a pointer, an index or a size, so the caller must supply buffers that
// fit the chosen entry.
template <class T, class R, class F> void pairs(void* to, const void* left, const void* right, size n, F f) {
    R* __restrict out = static_cast<R*>(to);
    const T *a = static_cast<const T*>(left), *b = static_cast<const T*>(right);
    for (size i = 0; i < n; ++i) out[i] = f(a[i], b[i]);
}

// Sum is wider than T for integers, so two int32 items of 2000000000 give 4000000000 instead of
// overflowing. Doubles are added strictly from left to right, and n = 0 gives 0.
template <class T, class Sum> void sum(void* to, const void* from, const void*, size n) {
    const T* a = static_cast<const T*>(from);
    *static_cast<Sum*>(to) = std::accumulate(a, a + n, Sum(0));
}
// n must be at least 1, because the first item is read before the loop.
template <class T> void largest(void* to, const void* from, const void*, size n) {
    const T* a = static_cast<const T*>(from);
    T most = a[0];
    for (size i = 1; i < n; ++i) most = a[i] > most ? a[i] : most;
    *static_cast<T*>(to) = most;
}
template <class T> void pick(void* to, const void* from, const void* index, size n) {
    const std::int32_t* at = static_cast<const std::int32_t*>(index);
    for (size i = 0; i < n; ++i) static_cast<T*>(to)[i] = static_cast<const T*>(from)[at[i]];
}
template <class T> void reverse(void* to, const void* from, const void*, size n) {
    T* __restrict out = static_cast<T*>(to);
    const T* a = static_cast<const T*>(from);
    for (size i = 0; i < n; ++i) out[i] = a[n - 1 - i];
}
// Each side has n items, so the output needs room for 2 * n.
template <class T> void join(void* to, const void* left, const void* right, size n) {
    std::memcpy(to, left, n * sizeof(T));
    std::memcpy(static_cast<T*>(to) + n, right, n * sizeof(T));
}
template <class T> void compress(void* to, const void* from, const void* mask, size n) {
    T* out = static_cast<T*>(to);
    const T* a = static_cast<const T*>(from);
    const std::uint8_t* keep = static_cast<const std::uint8_t*>(mask);
    // Each item is written, but the output moves on only past those whose mask byte is 1, which
    // avoids a branch. Items 7 8 9 with mask 1 0 1 write 7, then 8, then 9 over the 8, leaving 7
    // 9. A dropped item at the end still lands just past the kept ones, and mask bytes above 1
    // would leave gaps.
    for (size i = 0; i < n; ++i) {
        *out = a[i];
        out += keep[i];
    }
}
// Gives int32 indices from 0; equal items keep their order, so 5 3 5 gives 1 0 2.
template <class T> void grade(void* to, const void* from, const void*, size n) {
    std::int32_t* out = static_cast<std::int32_t*>(to);
    const T* a = static_cast<const T*>(from);
    std::iota(out, out + n, 0);
    std::stable_sort(out, out + n, [a](std::int32_t i, std::int32_t j) { return a[i] < a[j]; });
}

using loop = void (*)(void*, const void*, const void*, size);

// The lambda captures nothing, so it converts to the pointer type loop; F is made inside it, where
// the compiler can inline the operation.
template <class T, class R, class F>
constexpr loop pairwise = [](void* to, const void* a, const void* b, size n) { pairs<T, R>(to, a, b, n, F{}); };
struct larger {
    template <class T> T operator()(T a, T b) const { return a > b ? a : b; }
};
struct smaller {
    template <class T> T operator()(T a, T b) const { return a < b ? a : b; }
};
struct quotient {
    template <class T> double operator()(T a, T b) const { return double(a) / double(b); }
};

// In the order of the names in arrays.py.
template <class T, class Sum>
constexpr loop loops[] = {pairwise<T, T, std::plus<>>,
                          pairwise<T, T, std::minus<>>,
                          pairwise<T, T, std::multiplies<>>,
                          pairwise<T, double, quotient>,
                          pairwise<T, T, larger>,
                          pairwise<T, T, smaller>,
                          pairwise<T, std::uint8_t, std::less<>>,
                          pairwise<T, std::uint8_t, std::less_equal<>>,
                          pairwise<T, std::uint8_t, std::equal_to<>>,
                          sum<T, Sum>,
                          largest<T>,
                          pick<T>,
                          reverse<T>,
                          join<T>,
                          compress<T>,
                          grade<T>};

} // namespace

// Seconds for so many passes. Types: 0 bytes that are 0 or 1, 1 int32, 2 float64. The results go to two places by
// turns, as they do when a name keeps one result until the next is there.
extern "C" double time_loop(int type, int which, void* out, void* out2, const void* a, const void* b, size n,
                            int passes) {
    const loop run = type == 0   ? loops<std::uint8_t, std::int64_t>[which]
                     : type == 1 ? loops<std::int32_t, std::int64_t>[which]
                                 : loops<double, double>[which];
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < passes; ++i) {
        // Pass 0 writes to out and pass 1 to out2, so both need room once passes exceeds 1.
        run(i % 2 ? out2 : out, a, b, n);
        // The empty asm counts as reading and changing memory, so the compiler cannot drop or
        // merge passes.
        asm volatile("" ::: "memory");
    }
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}
