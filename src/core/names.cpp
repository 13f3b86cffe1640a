// What a name means where it stands: a value, a function or operator, a place to assign to, or a call.
#include "classes/oo_instance.h"
#include "classes/oo_lookup.h"
#include "classes/oo_props.h"
#include "codes/messages/general_messages.h"
#include "core/cells/futures.h"
#include "core/cells/resolve.h"
#include "core/doors/external.h"
#include "core/errors/passed_on.h"
#include "core/parse.h"
#include "memory/heap/memory1.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/op.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/scan.h"

namespace zalvor {

namespace {

// The pointer has moved on past what was read, so the offset of that is one more: with the pointer
// at 11, the error is placed at 12.
[[noreturn]] void value_error_here(why::number reason = why::none) {
    exec.statement_offset = token_pointer() + 1 - code_start();
    err_signal(err::value, reason);
}
[[noreturn]] void syntax_error_at_token() {
    exec.statement_offset = token_pointer() + 1 - code_start();
    err_signal(err::syntax);
}

// Brackets with plain indexes replace whole items, and leave the futures among the others alone.
bool is_selected_within_future(const symtab_entry* entry) {
    // An open bracket in the function register with an empty left means that the index stands
    // directly to the right of this name, as in a[i]←v.
    const bool brackets = reg.function.bits == token::open_bracket && reg.left.empty();
    if (!brackets && !exec_selection_follows()) return false;
    // Indexing counts as plain only if the variable's value is not itself a cell and the index is
    // not nested. Otherwise the selection may reach inside an item, and a future there must be
    // settled first.
    const bool whole_items = brackets && !exec_is_cell(entry->value) && !(reg.right && reg.right->is_nested());
    return !whole_items && fut_are_within(entry->value);
}

// A place is the entry itself in the result register, not its value, so that the assignment can
// replace what the entry holds. The cases before the last need something fetched or staged first,
// and act_value_ready takes the statement up again after a transfer.
answer<token_state> place(symtab_entry* entry) {
    if (exec_deep_resolution && is_selected_within_future(entry)) [[unlikely]] {
        reg.result.share(entry);
        PASS_ON(exec_fetch(reg.result, fut_settle_variable, action::act_value_ready));
        return token_state::value;
    }
    // Selecting from a property, as in (2↑p)←v, needs its present value to select from, so the
    // property is staged instead of being handed on as a plain entry.
    if (oo_cell<property_cell>(entry->value) && exec_selection_follows()) [[unlikely]] {
        reg.result.share(entry->value);
        PASS_ON(oo_stage_property(action::act_value_ready));
        return token_state::value;
    }
    // Without a default property this falls through, and the name is an ordinary place.
    if (ns_is_space(entry->value) && reg.function.empty() && *exec_token_after_reference() == token::squad) [[unlikely]]
        if (const property_cell* const property = oo_find_default_property(entry->value)) { // (2⌷instance)←v
            reg.result.share(property);
            PASS_ON(oo_stage_property(action::act_value_ready));
            return token_state::value;
        }
    reg.result.share(entry);
    return token_state::value;
}

// Most values are simply shared. A cell stands for a value that must still be fetched, which may
// take a transfer; the statement then goes on at act_value_ready.
answer<token_state> exec_fetch_value(symtab_entry* entry) {
    reg.result.share(entry->value);
    if (exec_is_cell(entry->value)) {
        const bool brackets_follow = reg.function.bits == token::open_bracket && reg.left.empty() && exec_is_alone();
        // Here the cell itself is the answer. The brackets can then pass their index to it, where
        // resolving it now would fetch the value before the index is known.
        if (brackets_follow && (oo_takes_brackets(entry->value) || gui_is_keyed_member(entry->value)))
            return token_state::value;
        if (oo_is_numbered_property(entry->value) && exec_selection_follows())
            PASS_ON(oo_fetch_with_cells(reg.result, action::act_value_ready));
        // With no function waiting, an error while fetching is placed at this name. Otherwise the
        // offset already noted for the waiting function is kept.
        if (reg.function.empty()) exec.statement_offset = token_pointer() + 1 - code_start();
        PASS_ON(exec_resolve_register(reg.result, action::act_value_ready, futures::keep));
    }
    // The register is tested, not the entry, because resolving may have put another value there.
    if (ns_is_space(reg.result.value)) reg.result.share(ns_deref_space(reg.result.value));
    return token_state::value;
}

// In a class or an instance, a name may mean a member of one of its classes.
bool may_be_member(const symtab_entry* entry) {
    // A name that has a meaning here, or was localised, is never looked for among the members.
    return entry->classified() == name_class::undefined && !(entry->type & symtab_entry::localised) &&
           ns_current_space()->flags & space_flag::has_members;
}

// A niladic function at the end of a statement: whether its result is needed is for the statement's context to say.
void dfn_mark_result_statement() {
    // Registers that hold something mean that the call is not the rightmost thing in its
    // statement, so its result is an argument and is needed in any case.
    if (!reg.function.empty() || !reg.left.empty()) return;
    if (exec_more_segments()) return;
    const std::uint8_t* token = exec_token_after_reference();
    const bool after_line_end = *token == token::control && token[-1] == control::line_end;
    if (!exec_at_statement_start(token) && !after_line_end) return;
    // This stands unless the statement turns out to belong to a direct function, for which the
    // lines below decide again.
    exec.modes.result_expected = exec.modes.statement_value;
    const si_frame* frame = si_top();
    // For n.f the frames of the reference lie on top of the statement's own, and they must be
    // skipped to see whether that one is a direct function.
    const auto in_reference = [](const si_frame* f) {
        const unsigned e = f->entry_type();
        return f->frame_class() == frame_kind::other && (e == entry::dotted || e == entry::spread || e == entry::space);
    };
    while (in_reference(frame)) frame = frame->below();
    if (!is_dfn(held(frame))) return;
    auto dfn = static_cast<dfn_frame*>(const_cast<si_frame*>(frame));
    exec.modes.result_expected = 1;
    if (dfn->flags & dfn_frame::level) return; // suspended: this statement is none of its own
    // The delimiter that ends this statement on the right: guards need a value.
    const word delimiter = *token == token::control ? word(token[-3]) << 8 | token[-2] : dfn->resume;
    // The link is read as the delimiter's offset, and the byte there is its control code. In {f:1
    // ⋄ 2} the delimiter of f is the guard, so f must give a result and result_expected stays 1.
    const std::uint8_t ended_by = code_start()[delimiter];
    if (ended_by == control::guard || ended_by == control::error_guard || ended_by == control::default_left) return;
    // Any other statement reached here ends the direct function, and its value is the function's
    // own. So f in {f} needs a result only if the caller of {f} needs one.
    dfn->flags |= dfn_frame::produced_value;
    exec.modes.result_expected = dfn->caller_modes.result_expected;
}

// What it gives may be an object with a default property: f[x]←v, (n.f)[x]←v.
bool brackets_apply_to_it() {
    // Anything in left stands between this call and the brackets, so they belong to that.
    if (reg.left) return false;
    held function = reg.function;
    // Inside (n.f)[x]←v the function register is empty, because the frame of the parenthesis has
    // put the bracket away. The walk goes down until a frame has a function, and gives up at one
    // that also has a left argument or is of another class.
    for (const si_frame* frame = si_top(); function.empty(); frame = frame->below()) {
        if (frame->frame_class() == frame_kind::other) continue; // of a dotted reference
        if (frame->frame_class() != frame_kind::arguments) return false;
        function = static_cast<const argument_frame*>(frame)->function;
        if (static_cast<const argument_frame*>(frame)->left) return false;
    }
    return function.bits == token::open_bracket;
}

// The statement is marked before exec_begin_niladic_call, which pushes a frame and fills the
// function register: dfn_mark_result_statement judges by the registers as the name found them.
answer<token_state> call_niladic(const slot& place = {}) {
    if (exec.modes.target && !brackets_apply_to_it()) err_signal(err::syntax, why::cant_change_nameclass_on_assignment);
    if (exec_is_external(reg.pending_function, external_kind::dotnet)) exec_drop_needless_argument();
    dfn_mark_result_statement();
    exec_begin_niladic_call(place);
    return exec_call_function();
}

// An external function whose right argument is optional takes whatever stands on its right for that argument.
bool runs_alone(held function) {
    const external_function* const external = exec_external_function(function);
    return external && external->header_flags() & external_function::right_optional && reg.left.empty() &&
           reg.function.empty();
}

// A function without arguments is called at once, as nothing further to the left can supply any.
// Others are left in the pending-function register until their arguments are known.
answer<token_state> function_name(symtab_entry* entry) {
    reg.pending_function = pock_share(entry->value);
    const held value = reg.pending_function;
    if (value.is_immediate()) return token_state::function;
    switch (value->kind()) {
    case pocket_class::code_cell: {
        if (const code_cell* const binding = oo_override_binding(value); binding && exec_is_niladic(binding->left)) {
            // The place gets a share of its own before the next line replaces the cell in the
            // register, since that cell is what holds it.
            const temp_entry place{pock_share(binding->right)};
            pock_install(reg.pending_function, binding->left);
            return call_niladic(place);
        }
        if (exec.modes.function_expression) err_signal(err::syntax);
        const held inner = exec_unwrapped(value);
        if (inner == value) return token_state::function;
        // The inner function is shared before its wrapper is released, because it may have no
        // other owner than the wrapper.
        reg.pending_function = pock_share(inner);
        held wrapper = value;
        pock_release(wrapper);
        return token_state::function;
    }
    case pocket_class::function:
    case pocket_class::external:
        if (exec_is_niladic(value) || runs_alone(value)) return call_niladic();
        [[fallthrough]];
    default:
        if (exec.modes.function_expression) err_signal(err::syntax);
        return token_state::function;
    }
}

namespace {

bool is_operator_chain(held named) { return named.is(pocket_class::code_cell) && !named.as<code_cell>()->left.empty(); }

// Several operators under one name, as in ¨⍨ or /⍨. The operand goes to the far end, so each use has its own cells.
token_state renew_operator_chain() {
    // For a name with three cells, the outermost is copied first and the loop then copies the
    // second and the third. Without this, the operand of one use would be written into the cells
    // that the name still holds.
    temp_entry chain{pock_share(exec_unwrapped(reg.pending_function))};
    pock_unshare(chain);
    // The complete flag is taken off the copy, so that it can accept an operand again.
    chain->type &= ~code_cell::complete;
    temp_entry cell{pock_share(chain.value)};
    const auto inner = [&]() -> held& { return cell.value.as<code_cell>()->left; };
    while (inner().is(pocket_class::code_cell) && !(inner()->type & code_cell::complete)) {
        temp_entry copy{pock_share(inner())};
        pock_unshare(copy);
        // The copy goes into the chain, and the shared cell it replaces is released when `copy`
        // leaves its scope. The walk then moves down to the new cell, so that only copies are ever
        // changed.
        std::swap(inner(), copy.value);
        cell.share(inner());
    }
    std::swap(reg.pending_function, chain.value);
    return token_state::monadic_operator;
}

} // namespace

} // namespace

// An operator stands in the pending-function register: a cell that takes its operands, or gets them at once.
answer<token_state> exec_bind_operator() {
    // A cell is made only if an operand is still to come. An immediate code is ready as it is and
    // counts as a function.
    if (reg.pending_function.is_immediate()) return token_state::function;
    if (reg.pending_function->kind() == pocket_class::code_cell) { // under a name: each use has a cell of its own
        const held function = exec_unwrapped(reg.pending_function);
        if (is_operator_chain(function)) return renew_operator_chain();
        // A right operand that was bound under the name, as the 1 in ⍤1, waits in reg.work while
        // the cell is replaced by its bare code.
        if (!function.is_immediate()) reg.work.share(function.as<code_cell>()->right);
        held code = pock_share(function.is_immediate() ? function : function.as<code_cell>()->code);
        // The code already has its own share when the old cell is released, so it survives even if
        // that cell was its last owner.
        std::swap(reg.pending_function, code);
        pock_release(code);
        if (function.is_immediate()) return token_state::function;
    }
    const held code = reg.pending_function;
    // An empty reg.work means that no right operand is known. A definition that needs two must
    // then find it before it can get a cell with one place left to fill.
    if (reg.work.empty() && op_is_dyadic_definition(code)) return exec_bind_dyadic_operator();
    // The exchange empties the register before the cell is put there, so the definition has one
    // owner throughout.
    code_cell* cell = op_new_code_cell(std::exchange(reg.pending_function, held{}));
    cell->right = reg.work.give();
    reg.pending_function = cell;
    return token_state::monadic_operator;
}

namespace {

// A function or an operator that runs in another space, or in another level of this one.
answer<token_state> function_in(held where, held function, name_class is) {
    // The space is held for the whole function, as neither the call nor the binding may find it
    // gone.
    const temp_entry place{pock_share(where)};
    reg.pending_function = pock_share(function);
    if (is != name_class::op && exec_is_niladic(function)) return call_niladic(place);
    const answer<token_state> read = is == name_class::op ? exec_bind_operator() : token_state::function;
    // After a transfer the binding is left out: the pending register may not hold this function
    // then.
    if (read.go == action::act_none) exec_bind_read_to_space(read.value, place.value);
    return read;
}

// x f←y modifies x, and f x←y is called with y; alone, or when a function is assigned, f is the target itself.
bool function_is_target() {
    // The last test holds for f←y when nothing stands further to the left. With something there,
    // as in x f←y, the function is used to modify x, and in f x←y it is called.
    if (!exec.modes.target) return false;
    if (exec.modes.function_expression || exec.returned) return true;
    return reg.left.empty() && reg.function.bits != token::open_bracket &&
           exec_at_statement_start(exec_token_after_reference());
}

// The current space knows it only through the left argument of ⎕CS.
bool is_aliased(const symtab_entry* entry) {
    // The caller's entry is already the one behind the alias, so the name is looked up again in
    // the current table to see whether an alias led there.
    const auto table = reg.current_table.as<symtab_entry>();
    if (entry->owner == table->owner || !ns_is_space(entry->owner)) return false;
    const symtab_entry* const here = sym_find_plain(table, entry);
    return here && here->classified() == name_class::alias;
}

// ⎕PATH: where else a function may be found.
struct path_finding {
    answer<token_state> state;
    // When false, the search goes on and `state` has no meaning. When true, `state` may be a
    // transfer, for a function without arguments is called straight away.
    bool found;
};

// Whether ⎕PATH finds the function: 0 no, 1 yes. These are the two bits of dfn_frame::path_mode, or those that begin
// with function_object::exported.
unsigned path_mode(held function) {
    function = exec_unwrapped(function);
    if (function.is(pocket_class::code_cell) && function.as<code_cell>()->left.empty())
        function = function.as<code_cell>()->code; // a direct operator under a name
    // Primitives have no flags and are never found through ⎕PATH.
    if (!function.is_pocket()) return 0;
    // Bits 18 and 19 are moved down: flags of 0x40000 give 1. In the line below bits 22 and 23 are
    // used, so a type of 0x400000 gives 1.
    if (is_dfn(function)) return function.as<dfn_frame>()->flags >> 18 & 3;
    return function->kind() == pocket_class::function ? function->type >> 22 & 3 : 0;
}

// A name that is not a function or operator, or whose mode is 0, is passed over and the search
// goes on. Mode 1 is used in the space where it was found; modes 2 and 3 end the search with an
// error.
path_finding exec_path_visitor(held found_in, symtab_entry* entry) {
    const bool is_operator = entry->classified() == name_class::op;
    if (entry->classified() != name_class::function && !is_operator) return {token_state::next, false};
    const unsigned mode = path_mode(entry->value);
    if (mode == 0) return {token_state::next, false};
    if (mode != 1) err_signal(err::nonce);
    return {function_in(found_in, entry->value, entry->classified()), true};
}

path_finding exec_path_search(symtab_entry* entry) {
    const held path = sysfn_sysvar_value(sysvar::path);
    // Both are held for the whole search, since lookups and a call may happen before it returns.
    const temp_entry keep{path}, keep_entry{pock_share(entry)};
    if (!path->is_character() || path->item_count() == 0) return {token_state::next, false};
    const std::u16string items = pock_to_u16(path.get());
    const std::u16string name(entry->text());
    // Items are separated by one or more blanks. In "ab  cd" the first item is 0 up to 2, the next
    // starts at 4, and the missing blank after it becomes the size, 6, which ends the loop.
    for (std::size_t at = 0; at < items.size();) {
        const std::size_t start = items.find_first_not_of(u' ', at);
        if (start == items.npos) break;
        at = std::min(items.find(u' ', start), items.size());
        const std::u16string item = items.substr(start, at - start);
        if (item != u"↑") {
            symtab_entry* found = ns_lookup_dotted(item + u'.' + name);
            if (!found) continue;
            // An entry without an owner is taken to belong to the current space.
            if (const path_finding use = exec_path_visitor(found->owner ? found->owner : reg.current_space, found);
                use.found)
                return use;
            continue;
        }
        // An arrow means the spaces around this one, nearest first. The current space itself is
        // not searched, as the walk moves to the parent before its first lookup, and it ends with
        // the root or a top-level space.
        auto space = reg.current_space.as<space_record>();
        while (!(space->flags & (space_record::root | space_record::top_level)) && space->parent) {
            space = ns_deref_space(space->parent);
            symtab_entry* found = sym_lookup_in_table(space->table.as<symtab_entry>(), name, true);
            if (!found) continue;
            if (const path_finding use = exec_path_visitor(space, found); use.found) return use;
            space = ns_deref_space(held(space));
        }
    }
    return {token_state::next, false};
}

// The statement may run inside a direct function without being its own: the bottom, a script's
// line, or a running or suspended context ends the walk with null.
dfn_frame* dfn_nearest_frame(held* space) {
    for (si_frame* frame = si_top();; frame = frame->below()) {
        if (is_dfn(frame)) return static_cast<dfn_frame*>(frame);
        if (frame->frame_class() == frame_kind::bottom) return nullptr;
        if (frame->is(entry::reentry)) return nullptr; // a script's line
        if (frame->frame_class() == frame_kind::context &&
            (frame->entry_type() == entry::running || frame->entry_type() == entry::suspended))
            return nullptr;
        // Each space frame that is passed overwrites the last, so what remains is from the one
        // nearest the direct function. If none is passed, the caller's variable stays as it was.
        if (space && frame->is(entry::space))
            *space =
                ns_place(static_cast<space_frame*>(frame)->space, static_cast<space_frame*>(frame)->previous_space);
    }
}

// An operand may be an array, which is then a value like any other. A function is bound to `space`
// when the statement has moved to another one, so that it does not run in the space that happens
// to be current.
answer<token_state> dfn_push_operand(held operand, held space) {
    if (operand.empty()) value_error_here();
    if (!exec_is_function(operand)) return exec_value(pock_share(operand));
    reg.pending_function = pock_share(exec_unwrapped(operand));
    if (!space.empty()) exec_bind_to_space(space);
    return token_state::function;
}

} // namespace

answer<token_state> exec_read_operator(held definition) {
    const auto is_bound = [](held h) {
        return h.is(pocket_class::code_cell) && h.as<code_cell>()->code == held::immediate(cell_code::in_space);
    };
    held space;
    // Bindings may be nested, one around another. Each turn removes one, and the space of the
    // innermost is the one that counts.
    for (; is_bound(exec_unwrapped(definition)); definition = exec_unwrapped(definition).as<code_cell>()->left)
        space = exec_unwrapped(definition).as<code_cell>()->right;
    if (space) return function_in(space, definition, name_class::op);
    reg.pending_function = pock_share(definition);
    return exec_bind_operator();
}

// Judged by the header alone: without a right argument a function takes none at all. Primitives
// and direct functions always give false.
bool exec_is_niladic(held function) {
    if (!function.is_pocket()) return false;
    if (const external_function* const external = exec_external_function(function))
        return !(external->header_flags() & header::right);
    return function->kind() == pocket_class::function &&
           !(function.as<function_object>()->header_flags() & header::right);
}

void exec_begin_niladic_call(const slot& place) {
    temp_entry function{std::exchange(reg.pending_function, held{})};
    // The space frame is pushed first and so lies below the argument frame of the call.
    if (place) {
        ns_push_space_frame();
        ns_enter_place(place.value);
    }
    const word name = token_pointer() + 1 - code_start();
    // With a function waiting, the offset noted for it is left in place until the frame has been
    // pushed. Only then does the call get the offset of its own name.
    if (reg.function.empty()) exec.statement_offset = name;
    si_push_arg_frame();
    exec.statement_offset = name;
    // Set after the push, which puts the function register of the waiting phrase away in the
    // frame.
    reg.function = function.give();
}

// Looks only at the kind of the token to the left of the whole reference and evaluates nothing. An
// idiom's marker counts too, since the phrase it marks may be such a selection.
bool exec_selection_follows() {
    const std::uint8_t code = *exec_token_after_reference();
    const segment_kind next = token_properties[code].kind;
    return reg.function.empty() && (next == segment_kind::primitive || next == segment_kind::slash ||
                                    next == segment_kind::monadic_operator || code == token::idiom);
}

// The error is returned, not thrown, so exec_eval_name can pass it on as an action while
// err_value_error_name throws it. If no missing assembly is learnt of, the text is the name alone.
static apl_error undefined_name(const symtab_entry* entry) {
    std::u16string name(entry->text());
    std::u16string missing;
    err_guard([&] { missing = net_missing_assembly(); });
    if (!missing.empty()) name += u" (" + missing + u" in ⎕USING can't be loaded)";
    return {err::value, why::undefined_name, 0, __FILE__, __LINE__, std::move(name)};
}

void err_value_error_name(const symtab_entry* entry) { throw undefined_name(entry); }

symtab_entry* exec_name_entry(unsigned index) {
    auto entry = (*reg.name_table.as<pocket_list>())[index].as<symtab_entry>();
    // The usual case, and also what a replaced item gives the next time this index is read in the
    // same space.
    if (entry->owner == reg.current_table.as<symtab_entry>()->owner) return entry;
    // The line was read in another space: here the name is this space's.
    temp_entry here{pock_share(sym_lookup(entry->text(), insert::yes))};
    // Others who use the table keep their names: this call gets a copy. But a method's own table is changed, by each
    // instance that runs the method.
    if (reg.name_table->count > 1 && !reg.previous_space) {
        auto table = reg.name_table.as<pocket_list>();
        const std::int64_t words = 3 + table->size();
        auto copy = static_cast<pocket_list*>(ws_alloc(words));
        // Read from the register again: the pointer from before ws_alloc is not used after it.
        table = reg.name_table.as<pocket_list>();
        copy->count = 1;
        copy->type = table->type;
        // The copy owns its items, so each gets one more share. The call's hold on the old table
        // is given up only after that.
        for (unsigned i = 0; i < table->size(); ++i) (*copy)[i] = pock_share((*table)[i]);
        pock_release(reg.name_table);
        reg.name_table = copy;
    }
    // Fetched anew, because the register may now hold the copy. The new entry is in its place
    // before the old one is released, so the table never holds a released item.
    held& item = (*reg.name_table.as<pocket_list>())[index];
    held old = std::exchange(item, here.give());
    pock_release(old);
    return (*reg.name_table.as<pocket_list>())[index].as<symtab_entry>();
}

void exec_bind_to_space(held space) {
    if (exec_is_hybrid(reg.pending_function)) return; // elsewhere it could no longer be an operator
    // Held while the cell is allocated, as the caller may have no share of its own.
    const temp_entry keep{pock_share(space)};
    code_cell* cell = op_new_code_cell(held::immediate(cell_code::in_space));
    // In one step the cell takes over the function and the register takes over the cell, so no
    // share is added or lost.
    cell->left = std::exchange(reg.pending_function, held(cell));
    cell->right = pock_share(keep.value);
    // Complete means that the cell takes no further operand, and that renew_operator_chain stops
    // at it.
    cell->type |= code_cell::complete;
}

answer<token_state> exec_eval_member(const symtab_entry* name, bool of_base) {
    const temp_entry keep{pock_share(name)};
    // The class is completed before the lookup, so that its members are there to be found.
    oo_complete_current_class();
    const member_use member = oo_lookup_member(keep.value.as<symtab_entry>()->text(),
                                               exec.modes.target ? member_purpose::target : member_purpose::value,
                                               of_base ? member_search::in_bases : member_search::from_here);
    // Here `next` means that the name is no member, and exec_eval_name then treats it as an
    // ordinary one.
    if (!member.entry) return token_state::next;
    exec.modes.current_single = 1;
    if (!member.function) {
        // Holds the entry that replaces an overridden one until the value has been taken from it.
        // It stays empty for a lookup that does not start in the bases.
        const temp_entry own{of_base ? oo_without_overrides(member.entry) : held{}};
        symtab_entry* const found = own ? own.value.as<symtab_entry>() : member.entry;
        return exec.modes.target ? place(found) : exec_fetch_value(found);
    }
    // A member that is a function can't be given a new value, nor stand where a function
    // expression is being read.
    if (exec.modes.function_expression || function_is_target()) err_signal(err::syntax);
    return function_in(member.place, member.function, member.entry->classified());
}

// The order matters: aliases are followed first, then members are tried, and only the entry that
// remains is judged by its class. `search` says whether ⎕PATH may be asked about a name that is
// undefined.
answer<token_state> exec_eval_name(symtab_entry* entry, bool search) {
    entry = ns_resolve_alias(entry);
    exec.modes.current_single = 1;
    if (may_be_member(entry)) [[unlikely]] {
        // The lookup may release the entry, so it is held here, and taken from `keep` again if the
        // name turns out to be no member.
        const temp_entry keep{pock_share(entry)};
        const answer<token_state> member = exec_eval_member(entry, false);
        if (member.go != action::act_none || member.value != token_state::next) return member;
        entry = keep.value.as<symtab_entry>();
    }
    if (gui_may_become_member(entry)) [[unlikely]] {
        temp_entry keep{pock_share(entry)};
        gui_resolve_member(keep);
        entry = keep.value.as<symtab_entry>();
    }
    const bool target = exec.modes.target, function_target = function_is_target();
    switch (entry->classified()) {
    case name_class::undefined:
        // Assigning to an undefined name creates it, so there is no search: ⎕PATH can't redirect
        // an assignment.
        if (target) return place(entry);
        if (search) {
            const temp_entry keep{pock_share(entry)};
            if (const path_finding path = exec_path_search(entry); path.found) return path.state;
            entry = static_cast<symtab_entry*>(keep.get());
        }
        if (temp_entry keep{pock_share(entry)}; net_resolve_name_via_using(keep))
            return exec_eval_name(keep.value.as<symtab_entry>(), search);
        else
            entry = keep.value.as<symtab_entry>();
        exec.statement_offset = token_pointer() + 1 - code_start();
        return err_pass_on(undefined_name(entry));
    case name_class::label:
    case name_class::variable:
    case name_class::property:
    case name_class::space:
    case name_class::type_path_space:
        if (target) return place(entry);
        return exec_fetch_value(entry);
    case name_class::function:
    case name_class::method:
    case name_class::op:
        if (function_target) return place(entry);
        if (is_aliased(entry)) [[unlikely]]
            return function_in(entry->owner, entry->value, entry->classified());
        return entry->classified() == name_class::op ? exec_read_operator(entry->value) : function_name(entry);
    default: break;
    }
    err_signal(err::syntax);
}

answer<token_state> exec_special_name(special k) {
    held space;
    // `space` is filled only if the statement has moved to another space since the direct function
    // began. It matters only to the operands.
    dfn_frame* frame = dfn_nearest_frame(&space);
    if (!frame) syntax_error_at_token();
    exec.modes.current_single = 1;
    switch (k) {
    case special::alpha:
        if (frame->alpha.empty()) value_error_here(why::function_requires_left_argument);
        // The left argument may itself be a function, and then it is read as one and not as a
        // value.
        if (frame->flags & dfn_frame::alpha_is_function) return exec_function(pock_share(frame->alpha));
        return exec_value(pock_share(ns_is_space(frame->alpha) ? held(ns_deref_space(frame->alpha)) : frame->alpha));
    case special::omega: return exec_value(pock_share(frame->omega));
    // The frame is itself the function, so recursion needs no name and no lookup.
    case special::del: return exec_function(pock_share(held(frame)));
    case special::alpha_alpha:
    case special::operand_alpha: return dfn_push_operand(frame->alpha_alpha, space);
    case special::omega_omega:
    case special::operand_omega: return dfn_push_operand(frame->omega_omega, space);
    case special::del_del:
        // Only an operator can refer to itself in this way; in a plain function there is no
        // operator to name.
        if (frame->kind_of() == dfn_frame::function) syntax_error_at_token();
        reg.pending_function = pock_share(held(frame));
        return exec_bind_operator();
    }
    err_signal(err::syntax);
}

answer<token_state> exec_niladic_name(unsigned code) {
    constexpr unsigned off = 0x17;
    if (code == off) { // its code is the value of all that stands to its right, as in ⎕OFF 0≠≢faults
        // Back to just left of its code byte: after a transfer this token is read again, as exec_finish_pending says.
        ++token_pointer();
        exec.modes.result_expected = 1;
        PASS_ON(exec_finish_phrase());
        --token_pointer();
        reg.left.take(reg.result);
    }
    exec.modes.current_single = 1;
    try {
        // The remainder keeps any code byte within the table.
        PASS_ON(niladic_table[code % niladic_count]());
    } catch (...) {
        // The offset is set only when the function fails, so that the error is placed at this name
        // and not at what stands to its right.
        exec.statement_offset = token_pointer() + 1 - code_start();
        throw;
    }
    return token_state::value;
}

// The register must hold a function that is defined, not a primitive, since its kind is read
// through the handle. Direct functions are told apart first; what is not external either is run
// line by line.
action exec_call_function() {
    if (is_dfn(reg.function)) return exec_call_dfn();
    if (reg.function->kind() == pocket_class::external) return si_call_external_function();
    return si_function_step(line_step::call);
}

dfn_frame* exec_running_dfn() { return dfn_nearest_frame(nullptr); }

held exec_parent_space() {
    // A space without a parent, the root, and a top-level space are their own parents, so ## never
    // fails there. The caller gets a share in either case.
    const auto space = reg.current_space.as<space_record>();
    if (space->flags & (space_record::root | space_record::top_level) || space->parent.empty())
        return pock_share(held(space));
    return pock_share(held(ns_deref_space(space->parent)));
}

} // namespace zalvor
