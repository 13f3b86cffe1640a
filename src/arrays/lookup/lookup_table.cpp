/*
 * Turns the items of an array into bytes that can be compared, hashes runs of bytes, and sizes the
 * tables that probe_each walks. lookup_bytes comes first, since a hash is of use only where equal
 * values have equal bytes. The hashes take a seed and give back the new state, and the table masks
 * that down to a home slot.
 */
#include "arrays/lookup/lookup_table.h"

#include "memory/values/movs.h"

#include <bit>
#include <cstring>

namespace zalvor {

namespace {

constexpr std::uint32_t hash_multipliers[] = {
    0x008be1cf, 0x00a6dc21, 0x00a67d05, 0x00f3dcfd, 0x0043ecd7, 0x00a9668d, 0x001867bd, 0x0030a505,
    0x00704c3f, 0x00073801, 0x008ce84d, 0x001d62f9, 0x00584a1d, 0x002c7cc7, 0x002a42df, 0x00adf9b9,
    0x00ccad65, 0x00a6673b, 0x001d410d, 0x00ccfaa3, 0x00082865, 0x00465209, 0x00724b77, 0x00599e07,
    0x00c5e9bd, 0x005fba39, 0x00c877bb, 0x00ca0f39, 0x0061d795, 0x00be73f9, 0x001686e9, 0x008e3c4b,
    0x00772769, 0x00f16e67, 0x00d7a2cf, 0x00732e0b, 0x00e335db, 0x004c686b, 0x00caa0e7, 0x0000a4b9,
    0x0072145f, 0x00e99ea5, 0x00659e6d, 0x00a679f9, 0x008dd933, 0x008eba67, 0x00e71cb1, 0x0029a61d,
    0x00e8f313, 0x00a8c727, 0x0050c8d9, 0x005850b5, 0x005f1035, 0x0078f4fd, 0x00294f77, 0x00470db3,
    0x00d89977, 0x00925c01, 0x004dd54d, 0x0066c167, 0x008a8629, 0x00217e67, 0x0009a343, 0x00472193,
};

constexpr word crc_word = sizeof(std::uint32_t);

// Leaves the last one to three bytes to the caller. The two CRC hashes differ only in what they do
// with those.
__attribute__((target("sse4.2"))) std::uint32_t crc_of_whole_words(std::uint32_t h, byte_run bytes) {
    for (word i = 0; i + crc_word <= bytes.size(); i += crc_word) {
        std::uint32_t w;
        std::memcpy(&w, &bytes[i], crc_word);
        h = __builtin_ia32_crc32si(h, w);
    }
    return h;
}

// ¯0 equals 0 in a comparison, so only its bits tell them apart.
bool has_negative_zero(std::span<const double> numbers) {
    return std::any_of(numbers.begin(), numbers.end(), [](double x) { return x == 0 && std::bit_cast<word>(x) != 0; });
}

} // namespace

std::uint32_t hash_bytes_mul(std::uint32_t h, byte_run bytes) {
    // Multipliers have at most 24 bits, so no product with a byte overflows. They repeat after 64
    // bytes: bytes 0 and 64 share one.
    for (word i = 0; i < bytes.size(); ++i) h ^= hash_multipliers[i % std::size(hash_multipliers)] * bytes[i];
    return h;
}

__attribute__((target("sse4.2"))) std::uint32_t hash_bytes_crc(std::uint32_t seed, byte_run bytes) {
    const std::uint32_t h = crc_of_whole_words(seed, bytes);
    const byte_run tail = bytes.last(bytes.size() % crc_word);
    std::uint32_t w = 0;
    // The first byte goes lowest: a tail of 1 2 3 becomes 0x030201, as if a zero byte followed it
    // in memory.
    for (word i = 0; i < tail.size(); ++i) w |= std::uint32_t(tail[i]) << 8 * i;
    // Without a tail there must be no further step, as even a word of zeros would change the hash.
    return tail.empty() ? h : __builtin_ia32_crc32si(h, w);
}

__attribute__((target("sse4.2"))) std::uint32_t hash_stream_crc(std::uint32_t seed, byte_run bytes) {
    std::uint32_t h = crc_of_whole_words(seed, bytes);
    // Going byte by byte gives the same hash however a run is split, when each piece is seeded
    // with the hash of the one before.
    for (const std::uint8_t byte : bytes.last(bytes.size() % crc_word)) h = __builtin_ia32_crc32qi(h, byte);
    return h;
}

bool hash_has_crc() { return __builtin_cpu_supports("sse4.2"); }

byte_run lookup_bytes(const pocket* array, element_type type, std::vector<std::uint8_t>& room) {
    const word count = array->item_count(), bytes = count * info_of(type).bytes;
    const word floats = info_of(type).floating ? bytes / sizeof(double) : 0;
    const bool as_it_lies =
        array->element() == type || (array->is_character() && info_of(array->element()).bytes == info_of(type).bytes);
    // The result then points into the array itself and the room stays untouched, so it lasts only
    // as long as the array does.
    if (as_it_lies && !has_negative_zero({array->data<double>(), floats})) return {array->data(), bytes};
    room.resize(bytes);
    // char8 doesn't convert to wider characters, so its bytes are taken for wchar8.
    cursor_acc to(type, room.data()),
        from(array->element() == element_type::char8 ? element_type::wchar8 : array->element(), array->data());
    pock_convert_run(to, from, count);
    // Adding 0 turns ¯0 into 0 and leaves other numbers as they are.
    for (double& x : std::span(reinterpret_cast<double*>(room.data()), floats)) x += 0.0;
    return room;
}

word lookup_table::size_for(word cells, bool small) {
    constexpr word least = 256, spare_slots = 10;
    if (cells >= INT32_MAX) err_signal(err::limit);
    // Probing stops only at a match or an empty slot, so some slots must stay empty. 100 cells get
    // 256 slots, 200 get 512. A small table for 5 cells has 15, and the mask 14 then yields even
    // homes only, which makes cells collide.
    return small ? cells + spare_slots : std::max(2 * std::bit_ceil(cells), least);
}

} // namespace zalvor
