#include "codes/sysname.h"

#include <algorithm>
#include <array>

namespace zalvor {

namespace {

using enum sysname_kind;

// Codes are stored in tokens: never renumber. The few outside 0x700 name pseudo-variables and old spellings.
constexpr sysname_row rows[] = {
    {u"ATX", 0x70A, function},
    {u"C", 0x70B, function},
    {u"DT", 0x70C, function},
    {u"NCOPY", 0x70D, function},
    {u"NMOVE", 0x70E, function},
    {u"CSV", 0x70F, function},
    {u"JSON", 0x710, function},
    {u"NPUT", 0x711, function},
    {u"NGET", 0x712, function},
    {u"NEXISTS", 0x713, function},
    {u"NPARTS", 0x714, function},
    {u"MKDIR", 0x715, function},
    {u"NDELETE", 0x716, function},
    {u"NINFO", 0x717, function},
    {u"FHIST", 0x718, function},
    {u"PROFILE", 0x719, function},
    {u"XML", 0x71A, function},
    {u"FCHK", 0x71B, function},
    {u"FCOPY", 0x71C, function},
    {u"FPROPS", 0x71D, function},
    {u"UCS", 0x71E, function},
    {u"DF", 0x71F, function},
    {u"SRC", 0x720, function},
    {u"CLASS", 0x721, function},
    {u"INSTANCES", 0x722, function},
    {u"FIX", 0x723, function},
    {u"NEW", 0x724, function},
    {u"TREQ", 0x725, function},
    {u"TPUT", 0x726, function},
    {u"TGET", 0x727, function},
    {u"MAP", 0x728, function},
    {u"NLOCK", 0x729, function},
    {u"TSYNC", 0x72A, function},
    {u"TKILL", 0x72B, function},
    {u"TCNUMS", 0x72C, function},
    {u"AT", 0x72D, function},
    {u"EXPORT", 0x72E, function},
    {u"DR", 0x72F, function},
    {u"NXLATE", 0x730, function},
    {u"NUNTIE", 0x731, function},
    {u"NTIE", 0x732, function},
    {u"NSIZE", 0x733, function},
    {u"NRESIZE", 0x734, function},
    {u"NREPLACE", 0x735, function},
    {u"NRENAME", 0x736, function},
    {u"NREAD", 0x737, function},
    {u"NERASE", 0x738, function},
    {u"NCREATE", 0x739, function},
    {u"NAPPEND", 0x73A, function},
    {u"NA", 0x73B, function},
    {u"SVS", 0x73C, function},
    {u"SVR", 0x73D, function},
    {u"SVQ", 0x73E, function},
    {u"SVO", 0x73F, function},
    {u"SVC", 0x740, function},
    {u"NQ", 0x742, function},
    {u"WN", 0x743, function},
    {u"DQ", 0x744, function},
    {u"WS", 0x745, function},
    {u"WG", 0x746, function},
    {u"WC", 0x748, function},
    {u"ED", 0x749, function},
    {u"CMD", 0x74A, function},
    {u"FUNTIE", 0x74B, function},
    {u"FTIE", 0x74C, function},
    {u"FSTIE", 0x74D, function},
    {u"FSTAC", 0x74E, function},
    {u"FSIZE", 0x74F, function},
    {u"FRESIZE", 0x750, function},
    {u"FREPLACE", 0x751, function},
    {u"FREAD", 0x752, function},
    {u"FRDCI", 0x753, function},
    {u"FRENAME", 0x754, function},
    {u"FRDAC", 0x755, function},
    {u"FLIB", 0x756, function},
    {u"FHOLD", 0x757, function},
    {u"FERASE", 0x758, function},
    {u"FDROP", 0x759, function},
    {u"FCREATE", 0x75A, function},
    {u"FAPPEND", 0x75B, function},
    {u"XT", 0x75D, function},
    {u"VFI", 0x75E, function},
    {u"SIZE", 0x75F, function},
    {u"VR", 0x761, function},
    {u"SR", 0x762, function},
    {u"CS", 0x763, function},
    {u"TRACE", 0x764, function},
    {u"NS", 0x765, function},
    {u"STOP", 0x766, function},
    {u"SIGNAL", 0x767, function},
    {u"STATE", 0x768, function},
    {u"SHADOW", 0x769, function},
    {u"SH", 0x76A, function},
    {u"SAVE", 0x76B, function},
    {u"REFS", 0x76C, function},
    {u"NL", 0x76D, function},
    {u"NC", 0x76E, function},
    {u"MONITOR", 0x76F, function},
    {u"LOCK", 0x770, function},
    {u"LOAD", 0x771, function},
    {u"OR", 0x772, function},
    {u"NR", 0x773, function},
    {u"FX", 0x774, function},
    {u"FMT", 0x775, function},
    {u"PFKEY", 0x776, function},
    {u"KL", 0x777, function},
    {u"EX", 0x778, function},
    {u"EM", 0x779, function},
    {u"DL", 0x77A, function},
    {u"CY", 0x77B, function},
    {u"CR", 0x77C, function},
    {u"ARBOUT", 0x77E, function},
    {u"ARBIN", 0x77F, function},
    {u"QNULL", 0xB, variable},
    {u"QQUOTE", 0xC, variable},
    {u"CT", 0x700, variable},
    {u"DIV", 0x701, variable},
    {u"IO", 0x702, variable},
    {u"LX", 0x703, variable},
    {u"PP", 0x704, variable},
    {u"PW", 0x705, variable},
    {u"RL", 0x706, variable},
    {u"RTL", 0x707, variable},
    {u"TRAP", 0x708, variable},
    {u"SM", 0x709, variable},
    {u"WSID", 0x70A, variable},
    {u"SE", 0x70D, variable},
    {u"ML", 0x70F, variable},
    {u"PATH", 0x710, variable},
    {u"WX", 0x711, variable},
    {u"USING", 0x712, variable},
    {u"AVU", 0x713, variable},
    {u"TNAME", 0x714, variable},
    {u"FR", 0x715, variable},
    {u"DCT", 0x716, variable},
    {u"DMX", 0x717, variable},
    {u"OLDDMX", 0x35, niladic},
    {u"Á", 0x51D, niladic},
    {u"A", 0x710, niladic},
    {u"AI", 0x711, niladic},
    {u"AV", 0x712, niladic},
    {u"CLEAR", 0x713, niladic},
    {u"D", 0x714, niladic},
    {u"EN", 0x715, niladic},
    {u"LC", 0x716, niladic},
    {u"OFF", 0x717, niladic},
    {u"TC", 0x719, niladic},
    {u"TS", 0x71A, niladic},
    {u"WA", 0x71B, niladic},
    {u"AN", 0x71E, niladic},
    {u"FAVAIL", 0x71F, niladic},
    {u"FNAMES", 0x720, niladic},
    {u"FNUMS", 0x721, niladic},
    {u"DM", 0x723, niladic},
    {u"SI", 0x724, niladic},
    {u"STACK", 0x725, niladic},
    {u"SD", 0x726, niladic},
    {u"NSI", 0x728, niladic},
    {u"NNAMES", 0x729, niladic},
    {u"NNUMS", 0x72A, niladic},
    {u"XSI", 0x72B, niladic},
    {u"TID", 0x72C, niladic},
    {u"TNUMS", 0x72D, niladic},
    {u"EXCEPTION", 0x72E, niladic},
    {u"NULL", 0x72F, niladic},
    {u"TPOOL", 0x730, niladic},
    {u"THIS", 0x731, niladic},
    {u"BASE", 0x732, niladic},
    {u"RSI", 0x734, niladic},
    {u"VARIANT", 0xC, op},
    {u"R", 0x709, op},
    {u"S", 0x70A, op},
    {u"OPT", 0x70B, op},
};
constexpr std::size_t row_count = std::size(rows);
static_assert(row_count == 173);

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
