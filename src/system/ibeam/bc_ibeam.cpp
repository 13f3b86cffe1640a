/*
 * Answers one system service that manages stored bytecode: the left argument picks the request,
 * and the right one names the functions. bc_ibeam turns the right argument into names, answer_for
 * resolves each name to a function and carries out the request, and one plain name gets a bare
 * answer where several get a list. Without a left argument the right one is a new level for
 * automatic compiling, and a namespace on the left asks for compiling with that space as context.
 */
#include "system/ibeam/bc_ibeam.h"

#include "codes/messages/general_messages.h"
#include "core/bytecode/stored/bc_format.h"
#include "core/doors/dfn_compile.h"
#include "core/parse.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

enum class request { query = 1, compile, uncompile, list };

std::int32_t single_number(slot& argument, std::int32_t low, std::int32_t high, std::uint32_t message) {
    pock_require_array(argument, message);
    if (argument->item_count() != 1) err_signal(err::length, message);
    return pock_require_numeric_singleton(argument.value, low, high, message);
}

action set_level() {
    const unsigned before = bc_automatic::level(),
                   wanted = unsigned(single_number(reg.right, 0, bc_automatic::all, why::invalid_right_argument));
    // The XOR of old and new level has a one just where they differ, so shifted into place it
    // flips those bits and leaves the rest of the control word alone: from level 1 to 0 it is 1,
    // which clears the lowest bit of the field. The old level is the result.
    reg.compiler_control ^= word(before ^ wanted) << bc_automatic::shift;
    return give(pock_from_int(std::int32_t(before)));
}

std::vector<std::u16string> names_given() {
    constexpr auto wrong = why::invalid_right_argument;
    pock_require_array(reg.right, wrong);
    const pocket* const given = reg.right.get();
    if (given->rank() > (given->is_nested() ? 1 : 2)) err_signal(err::rank, wrong);
    std::vector<std::u16string> names;
    if (given->is_nested()) {
        for (const held item : std::span(given->data<held>(), given->item_count())) {
            if (!item->is_character()) err_signal(err::domain, wrong);
            if (item->rank() > 1) err_signal(err::rank, wrong);
            names.push_back(pock_to_u16(item.get()));
        }
        return names;
    }
    if (!given->is_character()) err_signal(err::domain, wrong);
    const std::u16string text = pock_to_u16(given);
    if (given->rank() < 2) return {text};
    // A matrix without columns can claim a huge number of rows and hold no characters, so the row
    // count itself needs a bound before a string is made for each row.
    if (given->shape()[0] > INT32_MAX) err_signal(err::limit);
    for (word row = 0, width = given->shape()[1]; row < given->shape()[0]; ++row)
        names.push_back(text.substr(row * width, width));
    return names;
}

// The defined or direct function or operator of that name; empty for anything else.
held function_named(const std::u16string& name) {
    const symtab_entry* const entry = name.find(u'.') == name.npos ? sym_lookup_text(name) : ns_lookup_dotted(name);
    if (!entry || (entry->classified() != name_class::function && entry->classified() != name_class::op)) return {};
    held value = exec_unwrapped(entry->value);
    // An unwrapped value can still be a code cell; with nothing on its left, the code inside is
    // what counts.
    if (value.is(pocket_class::code_cell) && value.as<code_cell>()->left.empty()) value = value.as<code_cell>()->code;
    return is_dfn(value) || is_tfn(value) ? pock_share(value) : held{};
}

held bc_compile_with_report(const slot& function, const slot& space) {
    dfn_compile(function, {name_class::function, name_class::function, true,
                           space ? bc_context::space : bc_context::built_in, &space});
    return reg.result.give();
}

held answer_for(request what, const std::u16string& name, const slot& space) {
    const temp_entry function{function_named(name)};
    switch (what) {
    case request::query: return pock_bool(function && bc_code_of(function.value));
    case request::compile: return bc_compile_with_report(function, space);
    case request::uncompile: bc_uncompile(function); return pock_bool_zero();
    default: return bc_list(function);
    }
}

// Uncompiling allocates, so the functions are gathered first.
void uncompile_all() {
    // The callback of the heap walk has no captures, so count and found are static. The first pass
    // only counts, to size the array; the second stores a shared reference to each function, which
    // keeps it alive while others lose their bytecode.
    static word count;
    static pocket* found;
    const auto gather = [](pocket* into) {
        count = 0;
        found = into;
        ws_for_each_block([](pocket* p) {
            if (p->length < 0 && (is_dfn(p) || is_tfn(p)) && bc_code_of(p)) {
                if (found) found->items()[count] = pock_share(p);
                ++count;
            }
            return ws_after(p, p->block_words());
        });
    };
    gather(nullptr);
    const temp_entry functions{pock_new(element_type::nested, 1, count)};
    gather(functions.get());
    for (word i = 0, gathered = count; i < gathered; ++i) bc_uncompile(temp_entry(pock_share(functions->items()[i])));
}

} // namespace

action bc_ibeam() {
    if (reg.left.empty()) return set_level();
    temp_entry space;
    if (ns_is_space(reg.left.value)) space.share(reg.left.value);
    const request what =
        space ? request::compile
              : request(single_number(reg.left, int(request::query), int(request::list), why::invalid_left_argument));
    const std::vector<std::u16string> names = names_given();
    if (reg.right->is_plain() && reg.right->rank() < 2) {
        // An empty name means the compiled functions of the whole heap; answer_for then still
        // runs, for the result.
        if (what == request::uncompile && names[0].empty()) uncompile_all();
        return give(answer_for(what, names[0], space));
    }
    if (names.empty()) return give(pock_empty_numeric());
    temp_entry answers{pock_new(element_type::nested, 1, names.size())};
    for (std::size_t i = 0; i < names.size(); ++i) {
        const held answer = answer_for(what, names[i], space);
        answers->items()[i] = answer;
    }
    pock_simplify(answers);
    return give(answers.give());
}

} // namespace zalvor
