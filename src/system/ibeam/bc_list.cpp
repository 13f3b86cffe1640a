// Stored bytecode as text, a line for each word.
#include "codes/sysname.h"
#include "core/bytecode/stored/bc_format.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"
#include "spaces/stack.h"
#include "spaces/sysvars/quadavu.h"
#include "system/ibeam/bc_ibeam.h"

#include <cstdio>

namespace zalvor {

namespace {

constexpr const char* register_names[bc_register::count] = {
    "???", "Larg", "Rarg", "Rslt", "???", "PFUNCTION->LPFUN", "PFUNCTION", "PFUNCTION->RPFUN"};

// Each number is converted to unsigned, so a format may have only 32-bit conversions, even for a
// word such as a line's position. Text beyond 63 characters is cut off.
template <class... Numbers> std::string bc_list_format(const char* format, Numbers... numbers) {
    char text[64];
    std::snprintf(text, sizeof text, format, unsigned(numbers)...);
    return text;
}

std::string bc_list_sysname(unsigned code, sysname_kind kind) {
    const std::u16string name = sysfn_name_by_code(std::uint8_t(code), kind);
    return name.empty() ? "???" : utf8_from_utf16(name);
}

std::string bc_list_function(unsigned code) {
    const std::string number = bc_list_format("0x%02X", code);
    // The tests check lower bounds only, so they must run from the highest range down: an idiom
    // would also pass the two tests below it. Code first_idiom + 5 gets the note "idiom 05".
    if (code >= first_idiom) return number + bc_list_format(" // idiom %02x", code - first_idiom);
    if (code >= first_system_operator)
        return number + " // " + bc_list_sysname(code - first_system_operator, sysname_kind::op);
    if (code >= first_system_function)
        return number + " // " + bc_list_sysname(system_function_code(code), sysname_kind::function);
    const std::u32string glyph = disp_glyph(code);
    return glyph.empty() ? number : number + " // " + utf8_from_utf32(glyph);
}

std::string bc_list_operand(bc_word w) {
    switch (w.kind()) {
    // The case range, an extension of GCC and Clang, takes in each kind that the enum places
    // between these two, so the order of bc_kind matters here.
    case bc_kind::variable... bc_kind::dyadic_operator: return bc_list_format("sym[%d]", w.index());
    case bc_kind::code: return bc_list_function(w.index());
    case bc_kind::slot: return bc_list_format("slot[%d]", w.index());
    case bc_kind::constant: return bc_list_format("lst[%d]", w.index());
    case bc_kind::parent_space: return "##";
    case bc_kind::root_space: return "#";
    case bc_kind::named_constant: return bc_list_format("namedconst[%d]", w.index());
    case bc_kind::of_call: return bc_list_format("operand[%d]", w.index());
    case bc_kind::derived: return bc_list_format("rawlst[%d]", w.index());
    case bc_kind::name: return bc_list_format("rawsym[%d]", w.index());
    // The remainder keeps the index inside the table of names, whatever the word holds.
    default: return register_names[w.index() % bc_register::count];
    }
}

std::string localised(std::uint32_t mask) {
    std::string text = "// localised system variables:";
    // Bit n of the mask stands for the system variable with code n: a mask of 5 names codes 0 and
    // 2.
    for (unsigned code = 0; mask >> code != 0; ++code)
        if (mask >> code & 1) text += " " + bc_list_sysname(code, sysname_kind::variable);
    return mask == 0 ? text + " none" : text;
}

std::string instruction(bc_word w) {
    using enum bc_opcode;
    // The pieces of text are built before the opcode is looked at, and each case uses those that
    // make sense for it. The local reg is a string and hides the global registers of that name.
    const std::string transfer = w.keep() ? "cpy " : "mov ", reg = register_names[w.reg()];
    const auto flagged = [&](const char* text) { return std::string(w.flag() ? text : ""); };
    const auto numbered = [&](const char* format) { return bc_list_format(format, w.number()); };
    // Number 0 means that the word names no function, so eval and derv then stand alone.
    const std::string function = w.number() ? " " + bc_list_function(w.number()) : "";
    // A loop uses two neighbouring places: index 4 gives uslot[4, 5].
    const std::string loop = bc_list_format(" uslot[%u, %u]", w.index(), w.index() + 1);
    switch (w.op()) {
    case system_variables: return localised(w.mask());
  case slots: return numbered("// %d slots");
    case loop_words: return numbered("// %d uslots");
    case ret: return "ret" + flagged(" shy");
    case eval: return (w.niladic() ? "evalniladic" : "eval") + function;
    // With no register to load into, the word is shown as rel, and the choice between cpy and mov
    // drops out.
    case load: return (w.reg() == bc_register::none ? "rel " : transfer + reg + ", ") + bc_list_operand(w);
    case store: return transfer + bc_list_operand(w) + ", " + reg;
    case optos: return numbered("optos %04X");
    case derv: return "derv" + function;
    case strand: return "strand";
    case velt: return bc_list_format("velt %u, %u", w.item(), w.items());
    case quadcons: return numbered("quadcons %u // ") + bc_list_sysname(w.number(), sysname_kind::niladic);
    case quadvar: return numbered("quadvar %u // ") + bc_list_sysname(w.number(), sysname_kind::variable);
    case setquadvar: return numbered("setquadvar %u // ") + bc_list_sysname(w.number(), sysname_kind::variable);
    case jumpfalse: return numbered("jumpfalse %04X");
    case jumptrue: return numbered("jumptrue %04X");
    case tailrecurse: return numbered("tailrecurse %04X");
    case tokoff: return numbered("tokoff %04X");
    case bracketindex: return "bracketindex" + flagged(" leftval");
    case argument: return transfer + "argument, " + bc_list_operand(w) + flagged(" // (primitive)");
    case jump: return numbered("jump %04X");
    case defined: return flagged("un") + "defined";
    case branch: return numbered("branch %04X");
    case target: return numbered("target %04X");
    case forin: return "forin" + flagged("each") + loop;
    case forcond: return "forcond" + loop;
    case forvelt: return "forvelt" + loop;
    case error: return numbered("error %u");
    case wrap: return "wrap";
    case unwrap: return "unwrap";
    }
    // A word whose opcode has no case above gets no text, so its line shows just the position and
    // the bits.
    return {};
}

} // namespace

held bc_list(const slot& function) {
    constexpr std::size_t longest_name = 255;
    constexpr std::uint8_t new_line = 3; // its place in ⎕AVU
    // The function must be tested first, as bc_code_of is given its value. No function and no
    // bytecode both give an empty text, not an error.
    if (function.empty() || bc_code_of(function.value).empty()) return pock_empty_text();
    const std::u16string name = si_function_name(function.value).substr(0, longest_name);
    std::string text = "Dump of bytecode" + (name.empty() ? "" : " for " + utf8_from_utf16(name)) + ":";
    const pocket* const bytecode = bc_code_of(function.value).get();
    for (word i = 0; i < bytecode->item_count(); ++i) {
        const bc_word w(bytecode->data<std::uint32_t>()[i]);
        // Word 0 holds the version and must not be decoded as an instruction; if it is 3, its line
        // shows 0000, then 00000003, then version 3.
        text += bc_list_format("\n  %04X: %08X ", i, w.bits) +
                (i == 0 ? bc_list_format("// version %d", w.bits) : instruction(w));
    }
    std::u16string listing = utf16_from_utf8(text);
    // The replacement is a UTF-16 unit, so it can go in only after the conversion; in UTF-8 it
    // might need several bytes.
    std::ranges::replace(listing, u'\n', char16_t(avu_tables()[new_line]));
    return pock_from_wstr(listing);
}

} // namespace zalvor
