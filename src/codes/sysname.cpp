#include "codes/sysname.h"

#include <algorithm>
#include <array>

namespace zalvor {

namespace {

constexpr sysname_row rows[] = {
#define FUNCTION(name, code, monadic, dyadic) {name, code, sysname_kind::function},
#define COMPILED(name, code, monadic, dyadic) {name, code, sysname_kind::function, true},
#define VARIABLE(name, code) {name, code, sysname_kind::variable},
#define NILADIC(name, code, routine) {name, code, sysname_kind::niladic},
#define OPERATOR(name, code) {name, code, sysname_kind::op},
#include "codes/system_names.inc"
};
constexpr std::size_t row_count = std::size(rows);
static_assert(row_count <= 1 + UINT8_MAX, "the indexes below hold bytes");

template <class Less> constexpr auto index_by(Less less) {
    std::array<std::uint8_t, row_count> index{};
    for (std::size_t i = 0; i < row_count; ++i) index[i] = std::uint8_t(i);
    std::sort(index.begin(), index.end(), [&](auto a, auto b) { return less(rows[a], rows[b]); });
    return index;
}

constexpr auto by_name = index_by([](const sysname_row& a, const sysname_row& b) {
    return std::u16string_view(a.name) < std::u16string_view(b.name);
});
constexpr unsigned code_key(std::uint8_t code, sysname_kind kind) { return code << 2 | unsigned(kind); }
constexpr unsigned code_key(const sysname_row& row) { return code_key(std::uint8_t(row.code), row.kind); }
constexpr auto by_code = index_by([](const sysname_row& a, const sysname_row& b) { return code_key(a) < code_key(b); });
static_assert(std::ranges::adjacent_find(by_code, {}, [](std::uint8_t i) { return code_key(rows[i]); }) ==
                  by_code.end(),
              "two names of one kind have the same code");

const sysname_row* find_exactly(std::u16string_view name) {
    const auto at = std::lower_bound(by_name.begin(), by_name.end(), name, [](std::uint8_t i, std::u16string_view n) {
        return std::u16string_view(rows[i].name) < n;
    });
    return at != by_name.end() && rows[*at].name == name ? &rows[*at] : nullptr;
}

} // namespace

std::span<const sysname_row> sysfn_all_names() { return rows; }

const sysname_row* sysfn_find_name(std::u16string_view name, bool fold_case) {
    const sysname_row* row = find_exactly(name);
    if (row || !fold_case) return row;
    std::u16string upper(name);
    for (char16_t& c : upper)
        if (c >= u'a' && c <= u'z') c -= 32;
    return find_exactly(upper);
}

std::u16string sysfn_name_by_code(std::uint8_t code, sysname_kind kind) {
    const unsigned key = code_key(code, kind);
    const auto at = std::lower_bound(by_code.begin(), by_code.end(), key,
                                     [](std::uint8_t i, unsigned k) { return code_key(rows[i]) < k; });
    return at != by_code.end() && code_key(rows[*at]) == key ? u"⎕" + std::u16string(rows[*at].name) : std::u16string();
}

int tok_sysvar_index(std::u16string_view name) {
    const sysname_row* const row = sysfn_find_name(name, true);
    return row && row->kind == sysname_kind::variable ? row->code & 0xFF : -1;
}

} // namespace zalvor
