#include "core/doors/triggers.h"

#include "classes/statements/fix_statements.h"
#include "core/doors/detour.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/trav.h"
#include "memory/values/unshare.h"
#include "session/io.h"
#include "spaces/doors/binding_doors.h"
#include "spaces/levels.h"
#include "spaces/shadow.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

constexpr std::u16string_view hidden_name = u" TRIGGER"; // the blank keeps it out of the reach of APL code

struct trigger_record : slots_frame { // linked to the one that was queued before it
    held name;
    held old_value, new_value; // of a field
    held place;                // where the name lives; empty: no function runs, only data bindings of .NET are told
    held indexers;
    held function_name; // of the trigger of a field or variable; empty: the table's runs
    static constexpr unsigned held_words = 6;
};

bool suppressed() { return thr_running()->flags & thread_flag::no_triggers; }

// What a trigger function assigns to the variable that it runs for is its answer, and no news. A line that is typed
// while it is suspended is.
bool is_answer(held name) {
    for (const si_frame* frame = si_top(); !si_is_suspended(frame) && !si_begins_stack(frame); frame = frame->below())
        if (frame->is(entry::trigger)) return static_cast<const detour_frame*>(frame)->own[0] == name;
    return false;
}

trigger_record* queue(const slot& entry) {
    const ws_reserve room; // the value has changed already
    const ws_uninterrupted whole;
    const auto record = pock_push_frame<trigger_record>(entry::trigger);
    reg.si_top = std::exchange(record->link, reg.pending_triggers);
    reg.pending_triggers = record;
    record->name = pock_share(entry.value);
    const held owner = entry.value.as<symtab_entry>()->owner;
    record->place = pock_share(owner ? owner : reg.current_space);
    rt_attention.deferred = true;
    return record;
}

held take_latest() { // one reference for the caller
    const held record = reg.pending_triggers;
    reg.pending_triggers = std::exchange(record.as<trigger_record>()->link, held{});
    return record;
}

void mark_names(symtab_entry* sentinel, bool may_trigger) {
    const auto mark = [](symtab_entry* name, bool marked) {
        name->type = (name->type & ~symtab_entry::may_trigger) | (marked ? symtab_entry::may_trigger : 0);
    };
    symtab_entry* entry = sentinel;
    while (entry->left) entry = entry->left.as<symtab_entry>();
    if (entry == sentinel) entry = nullptr;
    for (; entry; entry = sym_next_entry(entry)) mark(entry, may_trigger || trig_watches(entry) || db_is_bound(entry));
    mark(sentinel, may_trigger);
}

// What a hidden name holds for a variable: that, so that it stays in the table, and the function's name.
enum : unsigned { watched_variable, watching_function, watch_length };

std::u16string hidden_name_for(std::u16string_view variable) {
    return std::u16string(hidden_name) + u' ' + std::u16string(variable);
}

symtab_entry* table_of(const symtab_entry* variable) { // null: it is a member of a class
    const bool is_in_space = variable->owner && !ns_is_level(variable->owner);
    const space_record* const space = is_in_space ? ns_deref_space(variable->owner) : nullptr;
    return space ? space->table.as<symtab_entry>() : nullptr;
}

// Whether a function watches all names of the variable's table. It gets a record of its own, and with that the data
// bindings are told, too. Otherwise they are told with the record for the function that watches just this variable.
bool table_hears(const symtab_entry* variable) {
    const symtab_entry* const table = table_of(variable);
    return !table || table->type & symtab_entry::may_trigger; // no table: a field's own trigger tells no data bindings
}

held watcher_of(const symtab_entry* variable) { // not counted
    symtab_entry* const table = table_of(variable);
    symtab_entry* const hidden = table ? sym_lookup_in_table(table, hidden_name_for(variable->text()), true) : nullptr;
    return hidden && hidden->value ? (*hidden->value.as<pocket_list>())[watching_function] : held{};
}

// The function that was to watch the variable may have been edited, or replaced by another one of its name.
bool still_names(held function, const symtab_entry* variable) {
    const member_attributes* const said = oo_attributes(function);
    return said && said->flags & member_flag::trigger && said->implemented &&
           std::ranges::count(oo_listed_names(pock_to_u16(said->implemented.get())), variable->text()) != 0;
}

// An instance has its own copy of the name that its class knows the function by. Within a class (reg.previous_space)
// the function stays the field's trigger, even if its text no longer says so.
held function_for(const trigger_record* record) {
    const auto table = reg.current_table.as<symtab_entry>();
    if (record->function_name.empty()) return trig_function_of_table(table);
    const auto declared = record->function_name.as<symtab_entry>();
    const symtab_entry* const here = sym_lookup_in_table(table, declared->text(), true);
    const held function = (here && is_tfn(here->value) ? here : declared)->value;
    if (!is_tfn(function)) return {};
    return reg.previous_space || still_names(function, record->name.as<symtab_entry>()) ? function : held{};
}

void queue_with_values(const slot& entry, held function_name, held old_value, held new_value) {
    temp_entry name{pock_share(function_name)}, old{pock_share(old_value)}, fresh{pock_share(new_value)};
    trigger_record* const record = queue(entry);
    record->function_name = name.give();
    record->old_value = old.give();
    record->new_value = fresh.give();
}

void define(std::u16string_view name, held owned) {
    temp_entry value{owned};
    if (value.empty()) return;
    symtab_entry* const entry = sym_lookup(name, insert::yes);
    entry->classify(shadow_class_of_argument(value.value));
    entry->value = value.give();
}

held trig_make_arguments(const slot& queued) {
    const auto record = [&] { return queued.value.as<trigger_record>(); };
    temp_entry indexers{pock_share(record()->indexers)};
    if (indexers) trig_prepare_indexers(indexers, quad_io());

    const space_guard guard;
    ns_switch_to_space(reg.root_space);
    temp_entry arguments{ns_create_space(nullptr)};
    ns_switch_to_space(arguments.value);
    const held own_name = pock_share(sym_lookup(u"TriggerArguments", insert::yes));
    arguments.value.as<space_record>()->own_name = own_name;
    define(u"OldValue", pock_share(record()->old_value));
    define(u"NewValue", pock_share(record()->new_value));
    define(u"Indexers", indexers.give());
    define(u"Name", pock_from_wstr(std::u16string(record()->name.as<symtab_entry>()->text())));
    return arguments.give();
}

// Within a detour, which brings the current space back. act_none: its function has been erased.
action trig_run_one(const slot& queued) {
    const auto record = [&] { return queued.value.as<trigger_record>(); };
    const bool runs_function = !record()->place.empty();
    if (runs_function && !ns_is_space(record()->place)) return action::act_none;
    if (record()->function_name.empty() || !table_hears(record()->name.as<symtab_entry>()))
        db_notify_change(temp_entry{pock_share(record()->name)}, record()->indexers);
    if (!runs_function) return action::act_none;
    const ws_uninterrupted until_it_begins;
    if (record()->function_name) pock_release(record()->indexers); // it gets the old and the new value as a whole
    ns_enter_place(record()->place);
    temp_entry function{pock_share(function_for(record()))};
    if (function.empty()) return action::act_none;
    if (function.value.as<function_object>()->header_flags() & header::right)
        reg.right.set(trig_make_arguments(queued));
    pock_release(reg.function);
    reg.function = function.give();
    return exec_call_value();
}

// Places at either end that stand for no item are left out.
held shown_positions(slot& positions, std::int32_t origin) {
    if (!positions->is_numeric()) err_signal(err::domain);
    std::vector<double> items;
    {
        local_acc reader(positions, value_type::signed64);
        for (word i = 0; i < reader.count; ++i) {
            reader.next();
            items.push_back(double(reader.int64));
        }
    }
    const auto is_item = [](double position) { return position != 0; };
    temp_entry shown;
    if (positions->rank() == 1) {
        items.erase(std::find_if(items.rbegin(), items.rend(), is_item).base(), items.end());
        items.erase(items.begin(), std::ranges::find_if(items, is_item));
        shown.set(pock_new(element_type::float64, 1, items.size()));
    } else {
        pock_new_like(shown, element_type::float64, positions);
    }
    std::ranges::transform(items, shown->data<double>(), [=](double position) { return position - 1 + origin; });
    return shown.give();
}

answer<word> show_positions(slot& s, word depth, word flags, void* origin) {
    if (!s->is_array()) err_signal(err::domain);
    if (s->item_count() == 0) return word(0);
    if (s->is_nested()) return flags;
    iass_unshare_walk_frames(depth);
    s.set(shown_positions(s, *static_cast<std::int32_t*>(origin)));
    return word(0);
}

answer<word> leave_alone(slot&, word, word, void*) { return word(0); }

// False: nobody watches this variable alone.
bool queue_for_watcher(const slot& entry, const slot& old_value, const slot& indexers) {
    const auto variable = entry.value.as<symtab_entry>();
    const bool is_function = variable->classified() == name_class::function || variable->classified() == name_class::op;
    if (is_function || variable->type & symtab_entry::localised || suppressed() || is_answer(entry.value)) return false;
    const held watcher = watcher_of(variable);
    if (watcher.empty()) return false;
    queue_with_values(entry, watcher, old_value.value, variable->value);
    reg.pending_triggers.as<trigger_record>()->indexers = pock_share(indexers.value);
    return true;
}

} // namespace

bool trig_is_watch(std::u16string_view name) { return name.starts_with(hidden_name_for({})); }

bool trig_may_be_trigger(held function) {
    const std::uint32_t flags = function.as<function_object>()->header_flags();
    const bool needs_left = flags & header::left && !(flags & header::left_optional);
    if (!needs_left && !(flags & (header::left_operand | header::right_strand))) return true;
    io_write(flags & header::left_operand ? "An operator cannot act as a trigger function\n"
                                          : "A trigger function can only take a single argument\n");
    return false;
}

void trig_install(const slot& function) {
    symtab_entry* const entry = sym_lookup(hidden_name, insert::yes);
    const temp_entry old{std::exchange(entry->value, pock_share(function.value))};
    entry->classify(name_class::trigger);
    mark_names(reg.current_table.as<symtab_entry>(), true);
}

held trig_function_of_table(symtab_entry* sentinel) {
    if (!(sentinel->type & symtab_entry::may_trigger)) return {};
    symtab_entry* const entry = sym_lookup_in_table(sentinel, hidden_name, true);
    if (entry && entry->value && entry->value->count > 1) return entry->value;
    mark_names(sentinel, false); // only the hidden name holds the function: it has been erased or replaced
    if (entry) {
        const temp_entry name{pock_share(entry)}, function{std::exchange(entry->value, held{})};
        entry->classify(name_class::undefined);
    }
    return {};
}

void trig_queue_variable(const slot& entry, const slot& old_value, const slot& indexers) {
    if (queue_for_watcher(entry, old_value, indexers) && !table_hears(entry.value.as<symtab_entry>())) return;
    const auto name = entry.value.as<symtab_entry>();
    const bool is_local = name->type & symtab_entry::localised;
    if ((is_local && !db_is_bound(name)) || suppressed()) return;
    trigger_record* const record = queue(entry);
    record->indexers = pock_share(indexers.value);
    if (is_local || is_answer(entry.value)) pock_release(record->place);
}

void trig_queue_field(const slot& entry, held trigger, held old_value) {
    if (!suppressed() && !is_answer(entry.value)) queue_with_values(entry, trigger, old_value, reg.right.value);
}

void trig_watch(std::u16string_view variable, const slot& function_name) {
    const std::u16string hidden = hidden_name_for(variable);
    const temp_entry watched{pock_share(sym_lookup(variable, insert::yes))};
    temp_entry names{ws_alloc(words_in<pocket_list> + watch_length)};
    names->count = 1;
    names->type = word(pocket_class::list);
    const auto list = static_cast<pocket_list*>(names.get());
    list->set_size(watch_length);
    (*list)[watched_variable] = pock_share(watched.value);
    (*list)[watching_function] = pock_share(function_name.value);
    symtab_entry* const entry = sym_lookup(hidden, insert::yes);
    std::swap(entry->value, names.value);
    entry->classify(name_class::trigger);
    watched.value.as<symtab_entry>()->type |= symtab_entry::may_trigger;
}

bool trig_watches(const symtab_entry* variable) { return !watcher_of(variable).empty(); }

action trig_fire(action resume) {
    if (reg.pending_triggers.empty() || suppressed()) return action::act_none;
    try {
        const ws_uninterrupted whole;
        exec_begin_detour(entry::trigger, resume);
    } catch (...) {
        if (resume == action::act_return_to_session) throw; // the user can make room for it
        const temp_entry lost{take_latest()};               // else whoever traps the error would meet it again
        throw;
    }
    return trig_run_next();
}

action trig_run_next() {
    reg.result.release();
    while (reg.pending_triggers && !suppressed()) {
        const temp_entry queued{take_latest()};
        pock_install(si_top<detour_frame>()->own[0], queued.value.as<trigger_record>()->name);
        PASS_ON(trig_run_one(queued));
    }
    return exec_end_detour();
}

void trig_keep_waiting() {
    if (reg.pending_triggers) rt_attention.deferred = true;
}

void trig_prepare_indexers(slot& indexers, std::int32_t origin) {
    if (indexers->is_nested() && indexers->rank() == 0) indexers.share(indexers->items()[0]);
    static_cast<void>( // its visitors run no APL code
        ws_traverse(show_positions, leave_alone, indexers, traverse_flag::class_bit(pocket_class::nested), &origin));
}

bool trig_suppress(bool wanted) {
    const bool before = suppressed();
    if (wanted != before) thr_running()->flags ^= thread_flag::no_triggers;
    if (!wanted) trig_keep_waiting();
    return before;
}

action trig_suppress_ibeam() {
    return give(pock_bool(trig_suppress(pock_require_numeric_singleton(reg.right.value, 0, 1, 0))));
}

action trig_indexers_ibeam() {
    reg.result.take(reg.right);
    trig_prepare_indexers(reg.result, quad_io());
    return action::act_none;
}

} // namespace zalvor
