// The way of a function through the compiler behind 400⌶, whose parts bc_nodes.h names.
#include "core/doors/dfn_compile.h"

#include "codes/function_codes.h"
#include "core/bytecode/compiler/bc_nodes.h"
#include "core/doors/bytecode.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "core/statements.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/settings.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr std::size_t longest_message = 100;

// The guard in dfn_compile sets this and may_compile tests it, so a dfn_compile that starts from
// within another compiles nothing.
bool compiling = false; // its callbacks may fix functions

// A tfn keeps its flags in its header, whereas those of a dfn follow from its kind: it takes a
// right argument and an optional left one, and gives a result. Any kind but a plain function has a
// left operand, and a dyadic operator has a right one too.
std::uint32_t flags_of(held function) {
    if (is_tfn(function)) return function.as<function_object>()->header_flags();
    const unsigned kind = function.as<dfn_frame>()->kind_of();
    std::uint32_t flags = header::right | header::left | header::left_optional | header::result | header::direct;
    if (kind != dfn_frame::function) flags |= header::left_operand;
    if (kind == dfn_frame::dyadic_operator) flags |= header::right_operand;
    return flags;
}

// The result is empty if the space has no such name or the name isn't classified as a function.
held dfn_compile_lookup(const slot& space, std::u16string_view name) {
    const symtab_entry* const entry =
        sym_lookup_in_table(ns_deref_space(space.value)->table.as<symtab_entry>(), name, true);
    if (!entry || entry->classified() != name_class::function) return {};
    temp_entry function{pock_share(exec_unwrapped(entry->value))};
    if (!function.is_pocket()) return function.give();
    // exec_bind_to_space works on reg.pending_function, so the function changes places with what
    // waits there. The second swap fetches the bound function and puts the earlier one back.
    std::swap(reg.pending_function, function.value);
    exec_bind_to_space(space.value);
    std::swap(reg.pending_function, function.value);
    return function.give();
}

void choose_callbacks(bc_compilation& c, const bc_options& how) {
    if (how.context == bc_context::built_in) {
        c.class_callback.value = held::immediate(sysfn_function_code(u"NC"));
        c.attributes_callback.value = held::immediate(sysfn_function_code(u"AT"));
    } else if (how.context == bc_context::space) {
        c.class_callback.value = dfn_compile_lookup(*how.space, u"quadNC");
        c.attributes_callback.value = dfn_compile_lookup(*how.space, u"quadAT");
        c.value_callback.value = dfn_compile_lookup(*how.space, u"getValue");
    }
}

held code_of(held function) {
    return is_dfn(function) ? function.as<dfn_frame>()->code : function.as<function_object>()->code;
}

// The size is read again on every round, so units that are added while another compiles get their
// turn.
void compile_units(bc_compilation& c) {
    for (std::size_t i = 0; i < c.units.size(); ++i) {
        c.unit = &c.units[i];
        if (c.unit->flags & header::left_operand && c.unit->left_operand == name_class::undefined) {
            // With a report, bc_error returns and the next unit follows. Without one it throws,
            // and the whole compilation ends here.
            c.bc_error(err::nonce, c.unit->body, u"Unknown operands to defined operator");
            continue;
        }
        bc_compile_unit(c);
        bc_optimise(*c.unit);
        bc_fold_unit(c);
        bc_finish(c);
        bc_check_sysfn(c);
    }
    // Code is generated only after all units went through, and a single problem in one of them
    // prevents it for all.
    if (c.problems.empty()) bc_generate(c);
}

// Each problem makes a row of error number, line, zero and message. Items go in row by row, so the
// second problem fills items 4 to 7. Without problems the matrix has no rows but still four
// columns.
held report_of(const bc_compilation& c) {
    constexpr word columns = 4;
    if (c.problems.empty()) return pock_new_matrix(element_type::boolean, 0, columns);
    temp_entry report{pock_new_matrix(element_type::nested, c.problems.size(), columns)};
    word at = 0;
    const auto put = [&](held item) { report->items()[at++] = item; };
    for (const bc_compilation::problem& p : c.problems) {
        put(pock_from_int(std::int32_t(p.error)));
        put(pock_from_int(std::int32_t(c.line_of(p.offset))));
        put(pock_bool_zero());
        put(pock_from_wstr(p.message.substr(0, longest_message)));
    }
    return report.give();
}

// Frames that wait for the next calls have the old name table.
void forget_spares(held function) {
    if (!is_dfn(function)) return;
    pock_release(function.as<dfn_frame>()->spare);
    function.as<dfn_frame>()->spares = 0;
}

void compile(bc_compilation& c, const bc_options& how) {
    const held code = code_of(c.function.value);
    // The copy takes the whole block with its header, because line_of reads it as a code_pocket
    // again.
    c.code.assign(code.as<std::uint8_t>(), code.as<std::uint8_t>() + code->block_words() * sizeof(word));
    c.has_lines = code->kind() == pocket_class::code;
    c.names.share(bc_names_of(c.function.value));
    c.name_count = c.names.value.as<pocket_list>()->size();
    bc_unit& unit = c.units.emplace_back(bc_unit{flags_of(c.function.value)});
    if (unit.direct()) unit.body = c.function.value.as<dfn_frame>()->body;
    if (unit.flags & header::left_operand) unit.left_operand = how.left_operand;
    if (unit.flags & header::right_operand) unit.right_operand = how.right_operand;
    choose_callbacks(c, how);
    compile_units(c);
    // With a problem the function keeps its entry and flags, so it runs as before.
    if (!unit.direct() || !c.problems.empty()) return;
    const auto closure = c.function.value.as<dfn_frame>();
    closure->bytecode_entry = bc_first_entry;
    // Both flags are cleared first, so that they tell only of the operands this code was compiled
    // for.
    closure->flags &= ~word(dfn_frame::left_is_function | dfn_frame::right_is_function);
    if (unit.left_operand == name_class::function) closure->flags |= dfn_frame::left_is_function;
    if (unit.right_operand == name_class::function) closure->flags |= dfn_frame::right_is_function;
    forget_spares(closure);
}

bool may_compile(held function, const bc_options& how) {
    if (compiling || (!is_dfn(function) && !is_tfn(function)) || bc_code_of(function)) return false;
    // An operator whose left operand is of unknown class can't be compiled. It is let through for
    // a report, where compile_units records the reason.
    return how.report || !(flags_of(function) & header::left_operand) || how.left_operand != name_class::undefined;
}

} // namespace

bc_node* bc_compilation::function_code(unsigned code, word offset) {
    return make({.is = bc_node::kind::code, .number = code, .offset = offset});
}

bc_node* bc_compilation::operand(bc_kind kind, unsigned index) {
    int rank = 0;
    if (kind == bc_kind::named_constant) rank = 1;
    if (kind == bc_kind::of_call) rank = bc_node::unknown;
    return make({.is = bc_node::kind::operand, .number = index, .of = kind, .rank = rank});
}

// Takes the value out of the slot and leaves the scalar zero that filled the free place. New
// constants are numbered after the names: with five names the first gets 5, the next 6.
bc_node* bc_compilation::new_constant(slot& value) {
    if (!constants || constant_count == constants->item_count()) {
        // The list grows to 1, 3, 7, 15 places and so on. Free places hold a scalar zero, so every
        // item is a valid value at any time.
        const held larger = pock_new(element_type::nested, 1, 2 * constant_count + 1);
        for (word i = 0; i < larger->item_count(); ++i)
            larger->items()[i] = pock_share(i < constant_count ? constants->items()[i] : reg.scalar_zero);
        constants.set(larger);
    }
    // The rank must be read before the swap, after which the slot holds the filler.
    const int rank = int(value->rank());
    std::swap(constants->items()[constant_count], value.value);
    return make({.is = bc_node::kind::constant, .number = name_count + constant_count++, .rank = rank});
}

bc_node* bc_compilation::number(std::int32_t value) {
    temp_entry scalar{pock_from_int(value)};
    return new_constant(scalar);
}

// The caller gets no reference of its own and must not release the value. With five names, number
// 7 is item 2 of the new constants. A node whose value isn't known yet gives an empty result.
held bc_compilation::value_of(const bc_node* node) const {
    if (node->is == bc_node::kind::constant)
        return node->number < name_count ? entry(node->number)->value : constants->items()[node->number - name_count];
    if (node->is != bc_node::kind::operand || node->of != bc_kind::named_constant) return {};
    return temp_entry(ws_constant(node->number)).value; // the workspace keeps it
}

unsigned bc_compilation::line_of(word offset) const {
    return has_lines ? exec_line_of_offset(reinterpret_cast<const code_pocket*>(code.data()), offset) : 0;
}

// Gives up even when a report is wanted, unlike bc_error, which then goes on to collect further
// problems. The problem is stored before the throw, because dfn_compile swallows bc_abandoned and
// reads the list afterwards.
void bc_compilation::bc_fail(std::uint32_t error, word offset, std::u16string message) {
    problems.push_back({error, offset, std::move(message)});
    throw bc_abandoned{};
}

void bc_compilation::bc_error(std::uint32_t error, word offset, std::u16string message) {
    problems.push_back({error, offset, std::move(message)});
    if (!report) throw bc_abandoned{};
}

// ZALVOR_COMPILE is a debug setting: it adds to the level without showing in it.
bool bc_compiles_when(bc_automatic::moment moment) {
    // The setting is read at the first call only, so a later change has no effect in this process.
    static const unsigned always = unsigned(cfg_get_int("ZALVOR_COMPILE", 0));
    return (bc_automatic::level() | always) & moment;
}

// Without a report, a function that can't be compiled just stays uncompiled and the caller hears
// nothing. With one, reg.result is set even if may_compile refuses, and then has no rows.
void dfn_compile(const slot& function, const bc_options& how) {
    bc_compilation c;
    c.report = how.report;
    if (may_compile(function.value, how)) {
        // The destructor resets the mark also when an error leaves this block, else nothing would
        // compile any more.
        struct guard {
            guard() { compiling = true; }
            ~guard() { compiling = false; }
        } const one_at_a_time;
        c.function.share(function.value);
        try {
            compile(c, how);
        } catch (bc_abandoned) {
        } catch (const std::bad_alloc&) {
            c.problems.push_back({err::limit, 0, u"Function too big"});
        } catch (const apl_error& error) {
            // Only a full workspace is passed over, and only if no report was asked for. Other
            // errors go on to the caller.
            if (how.report || error.number != err::ws_full) throw;
        }
    }
    if (how.report) reg.result.set(report_of(c));
}

// Calls that are under way keep the longer name table. So does a function in the braces of a compiled one: they share
// the table.
void bc_uncompile(const slot& function) {
    if ((!is_dfn(function.value) && !is_tfn(function.value)) || bc_code_of(function.value).empty()) return;
    const auto names = [&] { return bc_names_of(function.value).as<pocket_list>(); };
    const bool inner = is_dfn(function.value) && function.value.as<dfn_frame>()->bytecode_entry != bc_first_entry;
    const bool runs = is_dfn(function.value) && function.value.as<dfn_frame>()->link;
    if (runs) return;
    if (const unsigned added = bc_added_constants(names()); added != 0 && !inner) {
        // Added constants stand at the end of the table, so 12 entries with 4 added leave the
        // first 8. The minimum keeps the unsigned difference from wrapping.
        const unsigned size = names()->size() - std::min(added, names()->size());
        const auto shorter = static_cast<pocket_list*>(ws_alloc(words_in<pocket_list> + size));
        shorter->count = 1;
        shorter->type = word(pocket_class::list);
        shorter->set_size(size);
        // The kept items are shared before the longer table is released, so they outlive it.
        std::transform(names()->begin(), names()->begin() + size, shorter->begin(), pock_share);
        held longer = std::exchange(bc_names_of(function.value), held(shorter));
        pock_release(longer);
    }
    pock_release(bc_code_of(function.value));
    // Waiting frames would otherwise bring the longer table into the next calls.
    forget_spares(function.value);
}

} // namespace zalvor
