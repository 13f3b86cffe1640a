/*
 * Replaces, in place, a value that is no array by an array that shows it, and does the same for
 * what is nested inside. disp_as_array repeats text_of until the outermost value is an array, then
 * walks the nested items by a path of indices. text_of picks the form for each kind of value, and
 * private_holder copies shared arrays before an item is exchanged. Allocation can move things, so
 * the code holds values in temp_entry and finds its way again from the root.
 */
#include "session/display/asarray.h"

#include "codes/err.h"
#include "core/doors/external.h"
#include "core/errors/dmx.h"
#include "core/parse.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/stack.h"

#include <algorithm>
#include <ranges>
#include <vector>

namespace zalvor {

namespace {

bool is_array(held h) { return h.is_pocket() && h->is_array(); }

// One character becomes a scalar, which parts_of relies on to join + and / into one text.
held text_or_character(std::u32string_view text) {
    return text.size() == 1 ? pock_char(text[0]) : pock_from_u32str(text);
}

held glyph_of(held function) {
    const std::u32string text = disp_glyph(unsigned(function.bits));
    if (text.empty()) err_signal(err::nonce);
    return text_or_character(text);
}

held lines_as_array(const std::vector<std::u32string>& lines) {
    if (lines.size() == 1) return pock_from_u32str(lines[0]);
    return pock_text_matrix(lines);
}

// Operands and operator side by side. Single characters make one text: +/ and the like.
held parts_of(const slot& derived) {
    temp_entry parts[3];
    unsigned count = 0;
    // Reads three neighbouring fields of the cell, beginning with `left`, so their order there is
    // the order shown. The cell is fetched anew each time, as making a part may allocate.
    for (unsigned i = 0; i < 3; ++i) {
        const held part = (&derived.value.as<code_cell>()->left)[i];
        if (part.empty()) continue;
        parts[count++].set(part.is_immediate() ? glyph_of(part) : pock_share(part));
    }
    const bool one_text = std::all_of(
        parts, parts + count, [](const slot& part) { return part->is_simple_scalar() && part->is_character(); });
    if (one_text) {
        std::u32string text;
        for (unsigned i = 0; i < count; ++i) text += pock_to_u32(parts[i].get());
        return pock_from_u32str(text);
    }
    pocket* const together = pock_new(element_type::nested, 1, count);
    // give() hands the reference over, so no count changes.
    for (unsigned i = 0; i < count; ++i) together->items()[i] = parts[i].give();
    return together;
}

held three_parts(held first, std::u16string_view middle, held last) {
    // Both are held before the middle text is allocated.
    const temp_entry left{pock_share(first)}, right{pock_share(last)};
    held_list parts;
    parts.push_shared(left.value);
    parts.push(pock_from_wstr(middle));
    parts.push_shared(right.value);
    return parts.finish();
}

// The result contains the class and the instance themselves; the walk in disp_as_array later turns
// them into text.
held oo_cast_display(const space_record* view) { // like the expression that made it
    const auto cast = oo_info(view)->cast.as<cast_record>();
    return three_parts(cast->viewed_as, u"⎕CLASS", cast->instance);
}

bool is_member_call(const code_cell* bound) { return is_tfn(bound->left) && ns_is_level(bound->right); }

held oo_member_call_display(const slot& call) {
    // The name is made first because that allocates; the space is fetched afterwards.
    const temp_entry name{pock_from_wstr(si_function_name(call.value.as<code_cell>()->left))};
    return three_parts(ns_deref_space(call.value.as<code_cell>()->right), u".", name.value);
}

held text_of_place(const symtab_entry* name) { // in x∘←
    const bool is_system = name->classified() == name_class::system;
    if (is_system && name->system_slot() == sysvar::quad) return pock_char(U'⎕');
    if (is_system && name->system_slot() == sysvar::quote_quad) return pock_char(U'⍞');
    return pock_from_wstr(std::u16string(name->text())); // the name may move
}

// `returning` is for a whole value that is looked at, `rows` for items inside an array, where line
// breaks become the rows of a matrix.
enum class lines { as_they_are, returning, rows };

// An object of .NET ends its lines with line feeds, after which a session stays in the column.
held from_the_left(held shown, lines form) {
    // Takes over the reference to `shown`.
    temp_entry text{shown};
    if (form == lines::as_they_are || !text->is_character() || text->rank() != 1) return text.give();
    std::u32string all = pock_to_u32(text.get());
    if (all.find(U'\n') == all.npos) return text.give();
    // Goes before the split, so that a return and line feed together make one break: both forms of
    // a, return, line feed, b have two lines.
    std::erase(all, U'\r');
    if (form == lines::returning) {
        std::ranges::replace(all, U'\n', U'\r');
        return pock_from_u32str(all);
    }
    std::vector<std::u32string> rows;
    for (const auto row : std::views::split(all, U'\n')) rows.emplace_back(row.begin(), row.end());
    return pock_text_matrix(rows);
}

// The array that stands for one value; functions inside it are still to be replaced.
held text_of(const slot& value, lines form) {
    const held h = exec_unwrapped(value.value);
    // Has to come before the tests that look into the pocket, since an immediate value has none.
    if (h.is_immediate()) return glyph_of(h);
    if (is_array(h)) return pock_share(h);
    if (dmx_is_diagnostic_space(h)) return dmx_display(h);
    if (ns_is_space(h)) {
        // A display form that was set wins over the one from .NET, and that over a cast or the
        // full name.
        space_record* const space = ns_deref_space(h);
        if (space->display_form) return pock_share(space->display_form);
        if (const held shown = net_display_form(h)) return from_the_left(shown, form);
        return space->flags & space_flag::cast_view ? oo_cast_display(space) : pock_from_wstr(ns_full_name(space));
    }
    if (h->whole_type() == null_type_word) return pock_from_bytes("[Null]");
    if (is_dfn(h)) return lines_as_array(disp_function_lines(h, false));
    switch (h->kind()) {
    case pocket_class::cell: { // such as received data that could not be decoded
        temp_entry fetched{pock_share(h)};
        // What is still a cell after this has no value to show, and an error is signalled.
        exec_resolve_cell(fetched);
        if (exec_is_cell(fetched.value)) err_signal(err::nonce);
        return fetched.give();
    }
    case pocket_class::name: return text_of_place(h.as<symtab_entry>());
    case pocket_class::function: return pock_from_wstr(u"∇" + si_function_name(h));
    case pocket_class::external: return pock_from_wstr(u"∇" + h.as<external_function>()->own_name());
    case pocket_class::code_cell: {
        temp_entry derived{pock_share(h)};
        // Tested before the codes are compared, which would mean nothing for a train.
        if (h->type & code_cell::train) return parts_of(derived); // its code is a function
        const word code = h.as<code_cell>()->code.bits;
        if (code == cell_code::in_space && is_member_call(h.as<code_cell>())) return oo_member_call_display(derived);
        if (code == cell_code::in_space || code == cell_code::function_array || code == op_monadic_array ||
            code == op_dyadic_array)
            return pock_share(h.as<code_cell>()->left);
        return parts_of(derived);
    }
    default: err_signal(err::nonce);
    }
}

// The nested array that holds the item at the path. It and those around it are copied first where others share them.
pocket* private_holder(slot& value, const std::vector<word>& path) {
    pock_unshare(value);
    pocket* holder = value.get();
    for (std::size_t depth = 0; depth + 1 < path.size(); ++depth) {
        if (holder->items()[path[depth]]->count > 1) {
            temp_entry copy;
            copy.share(holder->items()[path[depth]]);
            pock_unshare(copy); // allocates: the way down is walked again
            holder = value.get();
            for (std::size_t i = 0; i < depth; ++i) holder = holder->items()[path[i]].get();
            // The shared array ends up in `copy`, which releases its reference.
            std::swap(holder->items()[path[depth]], copy.value);
        }
        holder = holder->items()[path[depth]].get();
    }
    return holder;
}

} // namespace

void disp_as_array(slot& value, bool to_look_at) {
    // Several rounds may be needed, as text_of can return another value that is no array.
    while (!is_array(value.value)) {
        const held signatures = net_method_signatures(value.value);
        value.set(signatures ? signatures : text_of(value, to_look_at ? lines::returning : lines::as_they_are));
    }
    if (!value->is_nested()) return;
    std::vector<word> path = {0};
    while (!path.empty()) {
        // Found anew from the root in each round, since text_of and private_holder may have moved
        // or replaced the arrays.
        pocket* holder = value.get();
        for (std::size_t i = 0; i + 1 < path.size(); ++i) holder = holder->items()[path[i]].get();
        // The end of an array, at once if it is empty: go back up and on to the next item there.
        if (path.back() >= holder->item_count()) {
            path.pop_back();
            if (!path.empty()) ++path.back();
            continue;
        }
        const held item = holder->items()[path.back()];
        if (is_array(item)) {
            if (item->is_nested())
                path.push_back(0);
            else
                ++path.back();
            continue;
        }
        temp_entry shown;
        shown.share(item);
        shown.set(text_of(shown, lines::rows));
        // The path stays where it is, so the next round tests the replacement and goes into it if
        // it is nested.
        std::swap(private_holder(value, path)->items()[path.back()], shown.value);
    }
}

} // namespace zalvor
