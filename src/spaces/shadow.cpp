/*
 * Gives names new values for the length of a call and puts the outer ones back afterwards. A
 * function's header is read once into a template of entries, kept in its locals; each call pushes
 * a frame of the same size and fills it in the template's order, every entry taking the outer
 * value and flags of its name. shadow_restore undoes one entry, and shadow_exchange swaps a whole
 * frame out or in again. Many steps here can move pockets, so frames and templates are mostly
 * fetched anew through small lambdas instead of being held by pointer.
 */
#include "spaces/shadow.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/binding_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/doors/screen_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"
#include "spaces/trap.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

// For a name, operand is its index in the function's list of names; for other tokens it is the
// byte before the code.
struct header_token {
    unsigned code, operand;
};

// Tokens are read backwards, so p is at the last byte and the operand lies before it. A short name
// has its index in the code byte itself: first_name + 5 gives 5. A long one has two bytes, the
// high one first: 1 and 4 give 260. Both come out with the code first_name, so that the parser
// need not tell them apart.
header_token token_at(const std::uint8_t* p) {
    if (*p >= token::first_name) return {token::first_name, unsigned(*p - token::first_name)};
    if (*p == token::extension && p[-3] == token::first_name) return {token::first_name, unsigned(p[-2] << 8 | p[-1])};
    return {*p, p[-1]};
}

// The names that a call gives new values, in the order in which they get them: arguments last, so that an argument
// wins over a result of the same name.
class name_plan {
  public:
    explicit name_plan(const function_object* f) : code_(f->lines()), flags_(f->header_flags()) {
        for (unsigned line = code_->line_count(); --line > 0;)
            if (code_->lines()[line].bits & code_pocket::line::no_statement) add_locals(tokens_of(line), 0);
        const tokens heading = tokens_of(0);
        // Tokens come from the right: `r←a f b;x;y` gives y ; x ; b f a ← r. After add_locals has
        // taken y and x, the position is at b, where add_call_part goes on.
        std::size_t at = 0;
        while (at < heading.size() && !is_name(heading[at]) && heading[at].code != token::close_parenthesis) ++at;
        at = add_locals(heading, at);
        // Labels follow the locals, so a name that is both ends up with its line number.
        for (unsigned line = code_->line_count(); --line > 0;)
            if (code_->lines()[line].label() != 0)
                names.push_back({local_kind::label, code_->lines()[line].name_index(), line});
        add_call_part(heading, at);
    }

    std::vector<planned_name> names;

  private:
    using tokens = std::vector<header_token>;
    code_pocket* code_;
    unsigned flags_;

    static bool is_name(const header_token& t) {
        return t.code == token::first_name || t.code == token::system_variable;
    }

    tokens tokens_of(unsigned line) const {
        tokens found;
        for (const std::uint8_t* p = code_->at(code_->lines()[line].offset()); *p != token::line_start;
             p -= tok_token_bytes(p)) {
            const header_token t = token_at(p);
            // Anything else is dropped, because add_call_part steps over tokens by count and would
            // lose its place.
            const bool part_of_header = t.code == token::first_name || t.code == token::system_variable ||
                                        t.code == token::semicolon || t.code == token::assign ||
                                        (t.code >= token::open_parenthesis && t.code <= token::close_parenthesis) ||
                                        t.code == token::optional_open || t.code == token::optional_close;
            if (part_of_header) found.push_back(t);
        }
        return found;
    }

    // Takes a name only if a semicolon follows it in this reversed order, that is, stands to its
    // left in the source. This is what ends the run at the right argument, and the position
    // returned is the first token not taken.
    std::size_t add_locals(const tokens& line, std::size_t at) {
        for (; at + 1 < line.size() && is_name(line[at]) && line[at + 1].code == token::semicolon; at += 2) {
            const bool system = line[at].code == token::system_variable;
            const planned_name name{system ? local_kind::system : local_kind::local, line[at].operand, 0};
            const bool again = system && std::ranges::find(names, name) != names.end(); // ⎕TRAP would hide its own
            if (!again) names.push_back(name);
        }
        return at;
    }

    // Reads `a (f op g) b` and the result from the right; the names come out from the left.
    void add_call_part(const tokens& line, std::size_t at) {
        std::vector<planned_name> found;
        // Past the end this gives none, so that a heading shorter than its flags suggest takes no
        // more names.
        const auto code = [&](std::size_t i) { return i < line.size() ? line[i].code : unsigned(token::none); };
        const auto take = [&](local_kind kind) {
            if (code(at) == token::first_name) found.push_back({kind, line[at++].operand, 0});
        };
        const auto take_group = [&](local_kind kind) { // a name or several, in braces or parentheses
            const bool grouped = code(at) != token::first_name;
            while (at < line.size() && code(at) != token::first_name) ++at; // a shy result may have both
            // The names of `(b c)` are met as c, then b; the reversal at the end of add_call_part
            // puts b first again, which matches the items of the argument.
            while (code(at) == token::first_name) {
                take(kind);
                if (!grouped) return;
            }
            // Passes one closing mark only; the next skip to a name passes another, if there is
            // one.
            if (grouped) ++at;
        };
        if (flags_ & header::right) take_group(local_kind::right);
        if (flags_ & header::left_operand) {
            ++at; // the parenthesis
            if (flags_ & header::right_operand) take(local_kind::right_operand);
            ++at; // the operator's own name
            take(local_kind::left_operand);
            ++at;
        } else {
            ++at; // the function's own name
        }
        if (flags_ & header::left) take_group(local_kind::left);
        if (flags_ & header::result) {
            ++at; // the arrow
            take_group(local_kind::result);
        }
        // For `r←a f b` the parts were found as b, a, r and are added as r, a, b.
        names.insert(names.end(), found.rbegin(), found.rend());
    }
};

// Entries without an owner and system names fit every space. Other entries must have the owner of
// the current table, or the caller has to rebind them before it touches a value.
bool belongs_here(const symtab_entry* entry) {
    return !(entry->type & symtab_entry::has_owner) || entry->owner == reg.current_table.as<symtab_entry>()->owner ||
           entry->classified() == name_class::system;
}

// Among the saved flags: the name was localised before, and public.
constexpr word was_localised = word(1) << 30, was_public = word(1) << 31;

} // namespace

// Names localised later lie above those of the call.
local_frame* shadow_names_of(const context_frame* call) {
    // The call must have a frame of locals directly below it. The walk goes down through adjacent
    // frames of locals and ends at the lowest, the call's own.
    si_frame* f = call->below();
    while (f->below()->frame_class() == frame_kind::locals) f = f->below();
    return static_cast<local_frame*>(f);
}

// Moves the four class bits from 12 to 15 down to 0 to 3 and adds the two marks; give_flags does
// the reverse. Class bits of 3 on a localised name that is not public give 3 with bit 30 set.
word shadow_saved_flags(const symtab_entry* entry) {
    word flags = entry->type >> 12 & 15;
    if (entry->type & symtab_entry::localised) flags |= was_localised;
    if (entry->type & symtab_entry::is_public) flags |= was_public;
    return flags;
}

namespace {

// An entry of a frame takes the name's outer value; the name gets the new one. Nothing here allocates.
void shadow_one(local_entry& e, symtab_entry* entry, held& where, held value, name_class as) {
    e.name = pock_share(entry);
    e.value = std::exchange(where, value);
    // Has to be read before the next two lines change the type, or the outer class would be lost.
    e.flags = shadow_saved_flags(entry);
    entry->classify(as);
    entry->type |= symtab_entry::localised;
}

// Entries fill from the front, so the first without a name is the next one. The frame must still
// have such an entry.
local_entry& next_entry(local_frame* frame) {
    local_entry* e = frame->begin();
    while (e->name) ++e;
    return *e;
}

// What a localised system variable starts with: its own value, but ⎕TRAP starts empty. The outer ⎕TRAP is kept
// together with ⎕DMX, which describes the error that it caught.
held inherited_sysvar(unsigned code) {
    if (code != sysvar::trap) return pock_share(*sysfn_sysvar_slot(code));
    temp_entry empty{trap_default_value()};
    trap_save_for_block();
    return empty.give();
}

// The frame is passed as a function and asked for only when the value is ready, since an address
// taken earlier could be out of date.
void shadow_sysvar(local_frame* (*frame)(), unsigned code) {
    const held value = inherited_sysvar(code); // may move the frame
    auto entry = (*reg.system_names.as<pocket_list>())[code].as<symtab_entry>();
    shadow_one(next_entry(frame()), entry, *sysfn_sysvar_slot(code), value, name_class::system);
}

// The operand of the derived function whose call lies just below, as a value that a name can hold.
held shadow_operand(held operand) {
    if (operand.empty()) err_signal(err::syntax);
    operand = shadow_as_operand(operand);
    if (operand.is_pocket()) {
        // Without this mark ns_value_class would go on to the cell's left operand instead of
        // taking the cell as a function.
        if (operand->kind() == pocket_class::code_cell) operand->type |= code_cell::complete;
        return pock_share(operand);
    }
    constexpr word code_cell_type = word(pocket_class::code_cell);
    // An immediate operand is wrapped in a cell of its own, with the operand at the left. The
    // empty code and the complete mark make ns_value_class answer function for it.
    auto cell = static_cast<code_cell*>(ws_alloc(code_cell::words_long));
    cell->count = 1;
    cell->type = code_cell_type | code_cell::complete;
    cell->left = operand;
    cell->code = cell->right = held{};
    return cell;
}

// Works only on a template, where flags hold the local_kind; in a pushed frame the same field
// holds the saved flags of the name.
unsigned shadow_strand_count(local_frame* frame, local_kind kind) {
    unsigned n = 0;
    for (const local_entry& e : *frame) n += e.flags == word(kind);
    return n;
}

// A right argument written as `(b c)` needs a vector of exactly two items. The rank is tested
// first, so a scalar gives RANK ERROR, whatever the number of names.
void check_strand(local_frame* names) {
    constexpr auto message = why::right_argument_must_be_vector_of_length;
    if (!reg.right.is_pocket() || !reg.right->is_array() || reg.right->rank() != 1) err_signal(err::rank, message);
    if (reg.right->item_count() != shadow_strand_count(names, local_kind::right)) err_signal(err::length, message);
}

} // namespace

name_class shadow_class_of_argument(held value) {
    // This covers a left argument that was not given: its name is localised but has no value.
    if (value.empty()) return name_class::undefined;
    if (value.is_pocket() && value->is_array()) return name_class::variable;
    if (!ns_is_space(value)) return name_class::variable;
    return ns_deref_space(value)->flags & space_record::type_path ? name_class::type_path_space : name_class::space;
}

unsigned hdr_argument_name_count(const function_object* function) {
    // The template is used if a call has already built it; otherwise the header is read just for
    // the count.
    if (function->locals) return shadow_strand_count(function->locals.as<local_frame>(), local_kind::right);
    const name_plan plan(function);
    return unsigned(std::ranges::count(plan.names, local_kind::right, &planned_name::kind));
}

std::vector<planned_name> shadow_plan_names(const function_object* function) { return name_plan(function).names; }

// The function comes in a slot and the table sits in a temp entry, so both are looked up again
// after each step that may move them. The result is one reference for the caller.
held shadow_build_template(slot& function) {
    const name_plan plan(function.value.as<function_object>());
    temp_entry table{pock_new_entry_table(plan.names.size())};
    const auto entry_at = [&](std::size_t i) -> local_entry& {
        return static_cast<local_frame*>(table.get())->begin()[i];
    };
    for (std::size_t i = 0; i < plan.names.size(); ++i) {
        const planned_name& n = plan.names[i];
        pocket_list& list =
            *(n.kind == local_kind::system ? reg.system_names : function.value.as<function_object>()->names)
                 .as<pocket_list>();
        entry_at(i).name = pock_share(list[n.index]);
        // The kind is kept in flags until the call, when shadow_localise_call reads it to choose
        // the value.
        entry_at(i).flags = word(n.kind);
    }
    for (std::size_t i = 0; i < plan.names.size(); ++i)
        if (plan.names[i].kind == local_kind::label) {
            // Made before entry_at is asked for the address, so that the address is not held while
            // the number is made.
            const held line = pock_from_int(plan.names[i].line);
            entry_at(i).value = line;
        }
    return table.give();
}

namespace {

// Operands may be functions and are classed by what they are. A local or a result comes with an
// empty value and so becomes undefined.
name_class class_as(local_kind kind, held value) {
    if (kind == local_kind::label) return name_class::label;
    const bool is_operand = kind == local_kind::left_operand || kind == local_kind::right_operand;
    return is_operand ? ns_value_class(value) : shadow_class_of_argument(value);
}

} // namespace

// The two spaces are kept with the frame because shadow_restore and shadow_exchange must return to
// them before they touch variables of a space.
void si_push_local_frame(unsigned entries) {
    local_frame* frame = pock_new_entry_table(entries);
    frame->space = pock_share(reg.current_space);
    frame->previous_space = pock_share(reg.previous_space);
    si_push(frame);
}

// Runs with the function and its arguments in reg. The first call builds the template; later calls
// reuse it.
void shadow_localise_call() {
    if (reg.function.as<function_object>()->locals.empty()) {
        temp_entry function{pock_share(reg.function)};
        const held made = shadow_build_template(function);
        function.value.as<function_object>()->locals = made;
    }
    const auto names = [] { return reg.function.as<function_object>()->locals.as<local_frame>(); };
    const bool strand = reg.function.as<function_object>()->header_flags() & header::right_strand;
    // Checked before the frame is pushed, so that a wrong argument leaves no frame half filled.
    if (strand) check_strand(names());

    const unsigned count = names()->entries;
    si_push_local_frame(count);
    const auto frame = [] { return si_top<local_frame>(); };
    word item = 0;
    for (unsigned i = 0; i < count; ++i) {
        const local_entry* planned = names()->begin() + i;
        const auto kind = local_kind(planned->flags);
        symtab_entry* entry = planned->name.as<symtab_entry>();
        if (kind == local_kind::system) {
            // This fills the first entry without a name, which is entry i, because the loop fills
            // one entry for each planned name in order.
            shadow_sysvar(frame, entry->system_slot());
            continue;
        }
        held value;
        switch (kind) {
        // Shared, since the template keeps the line number for later calls; the arguments below
        // are handed over from their registers instead.
        case local_kind::label: value = pock_share(planned->value); break;
        case local_kind::left: value = reg.left.give(); break;
        // With `(b c)` and the argument 5 6, b gets item 0 and c item 1. The register keeps the
        // whole vector until the loop is over.
        case local_kind::right: value = strand ? pock_item_at(reg.right, item++) : reg.right.give(); break;
        case local_kind::left_operand:
        case local_kind::right_operand: {
            // The frame below the new one belongs to the derived function, with its cell in slot
            // 0.
            const code_cell* cell = (*static_cast<slots_frame*>(frame()->below()))[0].as<code_cell>();
            value = shadow_operand(kind == local_kind::left_operand ? cell->left : cell->right);
            break;
        }
        default: break;
        }
        // Read again, because getting the value may have moved the entry.
        entry = names()->begin()[i].name.as<symtab_entry>();
        if (!belongs_here(entry)) { // the function runs in another space than the one that it was made in
            // Nothing else may hold the value while the name is rebound, so a temp entry keeps it.
            temp_entry kept{value};
            entry = ns_rebind_entry(entry);
            if (reg.previous_space)
                pock_install(names()->begin()[i].name, entry); // a method's next call is often for the same instance
            value = kept.give();
        }
        shadow_one(frame()->begin()[i], entry, entry->value, value, class_as(kind, value));
    }
    if (strand) reg.right.release();
}

void shadow_localise_sysvar(unsigned code) { shadow_sysvar(si_top<local_frame>, code); }

// Adds one name to the frame on top, which must have an entry free. The reference to the value
// passes to the name.
void si_localise_name(unsigned index, held value, name_class as, pocket_list* names) {
    symtab_entry* entry = (*names)[index].as<symtab_entry>();
    if (!belongs_here(entry)) {
        temp_entry kept{value};
        entry = ns_rebind_entry(entry);
        value = kept.give();
    }
    shadow_one(next_entry(si_top<local_frame>()), entry, entry->value, value, as);
}

// Tells what class a name would have with this value. An empty value gives undefined, and any
// other value that is not a pocket gives function.
name_class ns_value_class(held value, bool niladic_is_value) {
    if (!value.is_pocket()) return value.empty() ? name_class::undefined : name_class::function;
    switch (value->kind()) {
    case pocket_class::function: {
        const std::uint32_t flags = value.as<function_object>()->header_flags();
        // An operator counts as a variable. A function without a right argument does so only if
        // the caller asks for it with niladic_is_value.
        if (flags & header::left_operand) return name_class::variable;
        return flags & header::right || !niladic_is_value ? name_class::function : name_class::variable;
    }
    case pocket_class::external: return name_class::function;
    case pocket_class::nested:
    case pocket_class::cell:
    case pocket_class::plain: return name_class::variable;
    case pocket_class::code_cell: {
        const auto is_cell = [](held h) { return h.is(pocket_class::code_cell); };
        // Such cells only wrap what is at their left, so the class is that of the thing inside.
        while (is_cell(value) && value.as<code_cell>()->code == held::immediate(token::system_operator))
            value = value.as<code_cell>()->left;
        if (!value.is_pocket()) return value.empty() ? name_class::variable : name_class::function;
        if (value->kind() == pocket_class::name) return name_class::variable;
        // A cell without either mark is classed by its left operand, and so on down. A chain that
        // ends in nothing gives variable.
        while (is_cell(value) && !(value->type & (code_cell::train | code_cell::complete)))
            value = value.as<code_cell>()->left;
        return value.empty() ? name_class::variable : name_class::function;
    }
    case pocket_class::record:
        if (is_dfn(value)) return name_class::function;
        if (ns_is_space(value)) return shadow_class_of_argument(value);
        if (value->whole_type() == null_type_word) return name_class::variable;
        return value->whole_type() == space_record::type_word ? name_class::variable : name_class::undefined;
    default: return name_class::undefined;
    }
}

// A nested scalar around a function gives the function inside; a scalar around an array, like any
// other value, comes back as it is. No reference is added, so shadow_operand shares the result
// itself.
held shadow_as_operand(held value) {
    if (!value.is_pocket() || !value->is_nested() || value->rank() != 0) return value;
    const held item = value->items()[0];
    return item->is_array() || ns_value_class(item) != name_class::function ? value : item;
}

namespace {

// Clears just the class and the two marks before setting them, so that other bits of the type,
// such as has_owner, stay.
void give_flags(symtab_entry* entry, word flags) {
    constexpr word own = word(15) << 12 | symtab_entry::localised | symtab_entry::is_public;
    entry->type = (entry->type & ~own) | (flags & 15) << 12 |
                  (flags & was_localised ? word(symtab_entry::localised) : 0) |
                  (flags & was_public ? word(symtab_entry::is_public) : 0);
}

} // namespace

// Tells shadow_exchange whether it must switch spaces at all. Entries not yet filled have no name
// and are passed over.
bool shadow_holds_space_variables(local_frame* names) {
    return std::any_of(names->begin(), names->end(), [](const local_entry& e) {
        const auto name = e.name.as<symtab_entry>();
        return name && name->classified() == name_class::system &&
               sysfn_sysvar_scope(name->system_slot()) == sysvar::scope::space;
    });
}

namespace {

// Swaps value and flags between a name and its entry, so a second exchange undoes the first.
void exchange(local_entry& e) {
    const auto name = e.name.as<symtab_entry>();
    if (!name) return;
    const word flags = shadow_saved_flags(name);
    constexpr word marks = ~word(0) << 32; // of traps
    if (name->classified() != name_class::system) {
        std::swap(name->value, e.value);
    } else if (const unsigned code = name->system_slot(); code == sysvar::trap) {
        // The entry holds the outer ⎕TRAP as the first item of a nested value, so only that item
        // is swapped.
        std::swap(*sysfn_sysvar_slot(code), e.value->items()[0]);
    } else if (code != sysvar::dmx && code != sysvar::tname) { // each thread has its own
        std::swap(*sysfn_sysvar_slot(code), e.value);
    }
    give_flags(name, e.flags);
    // The upper half of the word stays with the entry; only the lower half takes the name's flags.
    e.flags = (e.flags & marks) | flags;
}

} // namespace

// System variables belong to a space, and spaces share them until one of them assigns.
void shadow_exchange(local_frame* names, bool out) {
    // A name may have two entries, the second holding what the first had put in place. Going out
    // therefore runs from the last to the first, and coming back from the first to the last. If x
    // is 1 outside and is both result and argument, going out in the other order would leave it
    // without its 1.
    const temp_entry keep{pock_share(held(names))};
    const auto in_order = [&] {
        const auto frame = keep.value.as<local_frame>();
        if (out)
            for (local_entry* e = frame->end(); e-- != frame->begin();) exchange(*e);
        else
            for (local_entry& e : *frame) exchange(e);
    };
    if (!shadow_holds_space_variables(names)) return in_order();
    const space_guard guard;
    ns_switch_with_previous(names->space, names->previous_space);
    // The swap writes straight into the block of the space, so without this it would also change
    // spaces that share the block.
    ns_private_sysvars();
    in_order();
}

// Undoes one entry of the frame on top. For a name with two entries the later one must be restored
// first, so that the outermost value is put back last.
void shadow_restore(unsigned index) {
    const auto e = [=] { return si_top<local_frame>()->begin() + index; };
    const auto entry = e()->name.as<symtab_entry>();
    if (!entry) return;
    if (entry->classified() != name_class::system) {
        std::swap(entry->value, e()->value);
    } else if (const unsigned code = entry->system_slot(); code == sysvar::trap) {
        trap_restore_saved(e()->value);
    } else {
        const bool of_space = sysfn_sysvar_scope(code) == sysvar::scope::space;
        // The slot lies in the block of the current space, so the frame's space has to be current
        // before the slot is read.
        if (of_space) ns_switch_with_previous(si_top<local_frame>()->space, si_top<local_frame>()->previous_space);
        // The variable started with a share of its outer value. If it was never assigned, both are
        // still equal, and neither a private block nor a notice is needed.
        if (*sysfn_sysvar_slot(code) != e()->value) {
            if (of_space) ns_private_sysvars(); // the frame may move
            std::swap(*sysfn_sysvar_slot(code), e()->value);
            // Told after the swap, when the slot holds the outer value again.
            if (code == sysvar::sm) screen_doors.sm_changed();
            if (code == sysvar::using_) net_expunge_resolved_names(temp_entry{pock_share(reg.current_space)});
        }
    }
    give_flags(e()->name.as<symtab_entry>(), e()->flags);
    if (shadow_ends_binding(e()->name.as<symtab_entry>())) db_leave_local(e()->name.as<symtab_entry>());
    // After a swap this is the inner value; for a system variable that was never assigned it is
    // the extra share taken when it was localised.
    pock_release(e()->value);
    si_release_shared(e()->name);
}

} // namespace zalvor
