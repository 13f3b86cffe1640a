/*
 * Keeps .NET sources in step with the APL variables bound to them, through the shared list
 * `bindings`. db_ibeam_bind adds a binding, and make_source sends the value, binding the lists,
 * namespaces and tables inside it on the way, with `parent` pointing to the outer one. An
 * assignment goes through db_check_assignment before and db_notify_change after, which finds the
 * rows and has tell send them. A change made by a component enters at db_change_from_dotnet, and
 * apply writes it into the variable without an echo, except for a new row of namespaces. unbind
 * takes inner bindings down first.
 */
#include "dotnet/binding/data_bindings.h"

#include "arrays/mixed.h"
#include "arrays/select/store.h"
#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "core/assign.h"
#include "core/doors/callin.h"
#include "core/doors/triggers.h"
#include "core/threads/scheduler.h"
#include "core/threads/sync.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/net_places.h"
#include "dotnet/objects/net_objects.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/doors/binding_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"

#include <algorithm>
#include <list>
#include <numeric>
#include <optional>
#include <unordered_set>
#include <vector>

namespace zalvor {

namespace {

// What a left argument says of the columns, as ('Name' 'Age',⍪String Int32) does, or of the one value, as String does.
struct column_types {
    std::vector<std::u16string> names;
    std::vector<word> types;         // 0: any
    std::vector<column_types> inner; // of what lies in a column and has a source of its own
};

// A variable, by its name and the namespace that holds it; or a matrix in a cell of another one. Its source is the
// object in Bindings.cs that keeps a copy of the value for .NET's components.
struct binding {
    word place; // of that namespace: see net_place_space
    std::u16string name;
    binding* parent = nullptr;                // whose source has this one in a cell; null: 2015⌶ has made it
    bool in_cell = false;                     // of a matrix: then it has no place
    word row = 0, column = 0;                 // that cell
    column_types inner = {};                  // what is known of sources in its columns
    // Stays 0 until .NET has answered in make_source. unbind takes 0 to mean that there is no
    // source to tell.
    word number = 0;                          // of its source, below that of the AppDomain, as objects have
    word component = 0;                       // the object that components take; 0: it is being made
    std::vector<std::u16string> members = {}; // of its namespace, or of all in the list
    // The row count is that of the last message either way. changed_rows takes rows from this
    // number on as new, so tell and change_value must both keep it up to date.
    word rows = 0, columns = 0;               // that the source has
    bool replaced = false;                    // since it was told last, not just by rows behind the others
    bool is_local = false, has_left = false;  // of a call, which has ended
    word thread = thr_current_number();       // that has made it: each has local variables of its own
};
// It must be a list: `parent` pointers, references and iterators are held while make_source adds
// inner bindings, and a std::list moves no element when others come or go. Made with new, it isn't
// destroyed when the process ends.
std::list<binding>& bindings = *new std::list<binding>;
using binding_place = std::list<binding>::iterator;

// The entry is looked up by name at each use and not kept, because the variable may be erased
// while its binding lasts.
symtab_entry* entry_of(const binding& of) { // null: it has gone
    const held space = net_placed(of.place);
    return ns_is_space(space) ? sym_defined_in(ns_deref_space(space)->table, of.name) : nullptr;
}

bool is_local_now(const symtab_entry* entry) { return entry && entry->type & symtab_entry::localised; }

// The name may stand for a global variable and for one of a call.
binding_place binding_of(const space_record* within, std::u16string_view name) {
    // is_local has to agree with the entry as it is now. If a global X is bound and a function
    // localises X, the global's binding isn't found there, so the function can bind an X of its
    // own. A local binding is found only in the thread that made it.
    return std::ranges::find_if(bindings, [&](const binding& each) {
        return !each.in_cell && !each.has_left && each.name == name &&
               ns_deref_space(net_placed(each.place)) == within && each.is_local == is_local_now(entry_of(each)) &&
               (!each.is_local || each.thread == thr_current_number());
    });
}

word type_in(held value) {
    const word type = ns_is_space(value) ? net_handle_of_value(value) : 0;
    return type ? type : (err_signal(err::domain), type);
}

column_types types_in(held given) { // allocates nothing
    // A lone type gives one type and no names. make_source accepts that for a list, or where there
    // is just one column.
    if (!given->is_array()) return {{}, {type_in(given)}, {}};
    if (!given->is_nested()) err_signal(err::domain);
    if (given->rank() != 2) err_signal(err::rank);
    if (given->shape()[1] != 2) err_signal(err::length);
    column_types found;
    for (word i = 0; i < given->item_count(); i += 2) {
        const held name = given->items()[i], type = given->items()[i + 1];
        if (!name->is_character()) err_signal(err::domain);
        if (name->rank() > 1) err_signal(err::rank);
        found.names.push_back(pock_to_u16(name.get()));
        // A matrix in place of a type describes what lies inside that column. With rows 'Name'
        // String and 'Kids' m, types becomes String's handle and 0, and inner becomes an empty
        // entry and what m gives.
        found.types.push_back(type->is_array() ? 0 : type_in(type));
        found.inner.push_back(type->is_array() ? types_in(type) : column_types());
    }
    return found;
}

bool is_plain_space(held value) { return ns_is_space(value) && !net_is_object(value); }
// Text is kept out, so 'abc' counts as one value in one row and not as three rows.
bool is_vector(held value) { return value->is_array() && value->rank() == 1 && !value->is_character(); }
bool is_matrix(held value) { return value->is_array() && value->rank() == 2; }
// An empty vector has no namespace to take members from, so it isn't one of these and falls to
// is_listed.
bool is_list_of_spaces(held value) {
    return is_vector(value) && value->is_nested() && value->item_count() != 0 &&
           std::all_of(value->items(), value->items() + value->item_count(), is_plain_space);
}

// The namespace in a row; it may be the only one.
held space_in(held value, word row) { return is_plain_space(value) ? value : value->items()[row]; }
bool has_members(held value) { return is_plain_space(value) || is_list_of_spaces(value); }
word spaces_in(held value) {
    if (value && is_list_of_spaces(value)) return value->item_count();
    return value && is_plain_space(value) ? 1 : 0;
}
bool is_listed(held value) { return is_vector(value) && !has_members(value); }

// Only rows like those that the source was made for.
word rows_of(const binding& of, held value) {
    // The test is true when the kinds differ: a source with members gets a value without
    // namespaces, or the other way round. Such a value counts as 0 rows, and tell then empties the
    // source. A list of namespaces that has become empty takes the same way.
    if (!value || of.members.empty() == has_members(value)) return 0;
    return is_vector(value) || is_matrix(value) ? value->shape()[0] : 1;
}
word columns_of(const binding& of, held value) {
    if (!of.members.empty()) return of.members.size();
    return is_matrix(value) ? value->shape()[1] : 1;
}

std::vector<std::u16string> members_of(held space) {
    std::vector<std::u16string> names;
    sym_each_defined(ns_deref_space(space)->table, [&](const symtab_entry* entry) {
        if (entry->classified() == name_class::variable || entry->classified() == name_class::space)
            names.emplace_back(entry->text());
    });
    return names;
}

// A source hears of assignments to the variable, and to what is in its namespaces.
symtab_entry* watched(held space, const std::u16string& name) { // null: there is no such one
    symtab_entry* const entry = sym_defined_in(ns_deref_space(space)->table, name);
    // Members without a binding of their own get the mark too, since db_notify_change has to hear
    // of them for the row that their namespace stands in. unbind takes the mark off.
    if (entry) entry->type |= symtab_entry::may_trigger;
    return entry;
}

using row_list = std::vector<std::int32_t>;
row_list all_from(word first, word end) {
    // Taking the lesser of the two keeps the unsigned difference from wrapping: 3 and 5 give rows
    // 3 and 4, while 5 and 3 give none.
    row_list rows(end - std::min(first, end));
    std::iota(rows.begin(), rows.end(), std::int32_t(first));
    return rows;
}

// Declared here because the calls form a ring: put_member and put_row need a component, and making
// one leads through make_source and put_all back to them.
word component_for(binding& parent, const slot& space, const std::u16string& name, slot& value);
word component_in_cell(binding& parent, word row, word column, slot& value);

// A list or a namespace within a namespace has a source of its own.
void put_member(net_message& request, binding& of, const slot& space, const std::u16string& name) {
    const symtab_entry* const member = watched(space.value, name);
    // A member that this namespace lacks, or one without a value, still has to fill its column, so
    // the empty reference stands in for it.
    temp_entry value{member && member->value ? pock_share(member->value) : ws_constant(constant::empty_reference)};
    const bool is_bound = is_vector(value.value) || is_plain_space(value.value);
    // The component is 0 while its binding is still in make_source, which happens when a namespace
    // is reached again from inside itself. Sending the empty reference then ends the recursion.
    if (const word component = is_bound ? component_for(of, space, name, value) : 0)
        return void(request.object(component));
    if (is_bound) value.set(ws_constant(constant::empty_reference)); // it lies in itself
    request.value(value);
}

void put_row(net_message& request, binding& of, const slot& value, word row) {
    if (!of.members.empty()) {
        const temp_entry space{pock_share(space_in(value.value, row))};
        for (const std::u16string& name : of.members) put_member(request, of, space, name);
        return;
    }
    const word columns = columns_of(of, value.value);
    for (word i = 0; i < columns; ++i) {
        // Scalars, namespaces and text have no cells to pick from and go whole. Otherwise items
        // are counted by rows from 0: row 2, column 1 of three columns is item 2×3+1=7.
        const bool has_items = value->is_array() && value->rank() != 0 && !value->is_character();
        temp_entry cell{has_items ? pock_item_at(value, row * columns + i) : pock_share(value.value)};
        // Just a matrix within a matrix gets a source of its own. A matrix that is an item of a
        // vector is sent as a plain value.
        const bool is_table = is_matrix(value.value) && is_matrix(cell.value);
        is_table ? request.object(component_in_cell(of, row, i, cell)) : request.value(cell);
    }
}

void put_rows(net_message& request, binding& of, const slot& value, const row_list& rows) {
    // The values follow one another row by row with no mark between rows, so the count has to be
    // exact: 2 rows of 3 columns announce 6 values.
    request.begin_list(rows.size() * columns_of(of, value.value));
    for (const std::int32_t row : rows) {
        ws_meet_interrupt();
        put_row(request, of, value, word(row));
    }
}

bool has_tables(held matrix) {
    return matrix->is_nested() && std::any_of(matrix->items(), matrix->items() + matrix->item_count(), is_matrix);
}

void put_all(net_message& request, binding& of, slot& value) {
    // A value that holds nothing needing its own source can go as one array. Namespaces, and
    // matrices with tables in them, must pass through put_row, which binds those inner parts.
    const bool goes_whole = is_matrix(value.value) ? !has_tables(value.value) : is_listed(value.value);
    if (goes_whole) return void(request.value(value));
    put_rows(request, of, value, all_from(0, rows_of(of, value.value)));
}

void put_columns(net_message& request, const binding& of, const column_types& given) {
    request.text(of.name).begin_list(given.names.size());
    for (const std::u16string& name : given.names) request.text(name);
    // One "nothing" in place of the list says that no column has a type. Within the list, a
    // "nothing" says it of that one column.
    if (given.types.empty()) return void(request.nothing());
    request.begin_list(given.types.size());
    for (const word type : given.types) type ? request.object(type) : request.nothing();
}

void make_source(binding& made, slot& value, column_types given) {
    net_message request, answer;
    // Names in the left argument choose the members and their order. Without them the first
    // namespace decides for the whole list, and put_member fills what later ones lack.
    if (has_members(value.value))
        made.members = given.names.empty() ? members_of(space_in(value.value, 0)) : given.names;
    // The members must be set before this, as rows_of and columns_of read them to tell what kind
    // of source it is.
    made.rows = rows_of(made, value.value);
    made.columns = columns_of(made, value.value);
    // Set before the value is sent, because component_for and component_in_cell look here for the
    // types of inner sources while put_all runs.
    made.inner = {given.names, {}, std::move(given.inner)};
    if (is_listed(value.value)) {
        if (!given.names.empty()) err_signal(err::domain); // it has no columns
        request.value(value);
        given.types.empty() ? request.nothing() : request.object(given.types[0]);
        net_call(clr_operation::bind_list, request, answer);
    } else {
        const word columns = columns_of(made, value.value);
        if (given.names.empty()) given.names = made.members;
        // Columns without names are called after the variable: a matrix M of three columns gets
        // M_1, M_2 and M_3, while a single column is just M.
        for (word i = given.names.size(); i < columns; ++i)
            given.names.push_back(columns == 1 ? made.name : made.name + u"_" + utf16_digits(i + 1));
        // types_in gives a type entry for each name, so a left argument that describes two columns
        // of a three-column matrix fails here, although the loop above has filled in the third
        // name.
        if (given.names.size() != columns || (!given.types.empty() && given.types.size() != columns))
            err_signal(err::length);
        put_columns(request, made, given);
        put_all(request, made, value);
        const bool is_single = !is_vector(value.value) && !is_matrix(value.value);
        net_call(clr_operation::bind_table, request.number(is_single), answer);
    }
    // Until these two are set, the binding counts as being made: apply can't find it by its
    // number, and put_member sees component 0.
    made.number = answer.next_number();
    made.component = answer.next_object();
    net_keep_component(made.component);
}

void unbind(binding_place which) {
    // The search starts afresh after each inner binding, since the recursion may have erased
    // several elements. Inner ones go first because their `parent` points to this one.
    const auto find_inner = [&] { return std::ranges::find(bindings, &*which, &binding::parent); };
    for (binding_place inner = find_inner(); inner != bindings.end(); inner = find_inner()) unbind(inner);
    // A copy, as its fields are still needed after the element has been erased.
    const binding gone = *which;
    const auto has_its_name = [&](const binding& each) { return each.place == gone.place && each.name == gone.name; };
    // The mark on the entry is shared. It stays while another binding has the same name and place,
    // while the namespace's own table is marked, or while a trigger watches the variable. A count
    // of 1 is this binding itself, which is still in the list.
    if (symtab_entry* const entry = entry_of(gone); entry && std::ranges::count_if(bindings, has_its_name) == 1)
        if (!(ns_deref_space(net_placed(gone.place))->table->type & symtab_entry::may_trigger) && !trig_watches(entry))
            entry->type &= ~symtab_entry::may_trigger;
    bindings.erase(which);
    // Gives back the place that bind_variable took with net_place_space. Tables in cells have 0,
    // and so have bindings after the workspace is cleared.
    if (gone.place) net_drop_place(gone.place);
    if (net_let_component_go(gone.component) && !net_known_space(gone.component)) net_release_handle(gone.component);
    net_message request, nothing;
    request.number(std::int32_t(gone.number)).in_domain(clr_domain_of(gone.number));
    // Number 0 means that make_source failed before .NET had answered, so there is no source to
    // end.
    if (gone.number) net_call(clr_operation::unbind, request, nothing);
}

binding& add_binding(binding fresh, slot& value, column_types given) {
    // It goes into the list before its source is made, so that inner bindings can point to it and
    // a value that contains itself finds it.
    bindings.push_back(std::move(fresh));
    const binding_place made = std::prev(bindings.end());
    try {
        make_source(*made, value, std::move(given));
    } catch (const apl_error&) {
        // Also unbinds the inner bindings that were made before the error, so a failed bind leaves
        // none behind.
        unbind(made);
        throw;
    }
    return *made;
}

binding& bind_variable(const slot& space, const std::u16string& name, slot& value, column_types given,
                       binding* parent) {
    binding& made = add_binding({.place = net_place_space(space), .name = name, .parent = parent}, value, given);
    // From here on binding_of finds this one only while the same kind of variable, local or
    // global, has the name.
    made.is_local = is_local_now(watched(space.value, name));
    return made;
}

// Sources in namespaces and rows that are no longer in the value.
void drop_strays(const binding& of, held value) {
    std::unordered_set<const space_record*> spaces;
    for (word i = 0, count = spaces_in(value); i < count; ++i) spaces.insert(ns_deref_space(space_in(value, i)));
    std::vector<binding_place> strays;
    const auto has_gone = [&](const binding& each) {
        // For tables in cells this relies on of.rows being the new count already, so callers set
        // it first. An empty value leaves no namespaces, so inner bindings that have a place all
        // go.
        return each.in_cell ? each.row >= of.rows : !spaces.contains(ns_deref_space(net_placed(each.place)));
    };
    // Collected first and unbound afterwards, as unbind erases from the list being walked. The
    // strays share one parent, so unbinding one erases no other and the iterators stay good.
    for (auto each = bindings.begin(); each != bindings.end(); ++each)
        if (each->parent == &of && has_gone(*each)) strays.push_back(each);
    std::ranges::for_each(strays, unbind);
}

// What the source doesn't know yet of these rows.
void tell(binding& of, slot& value, const row_list* rows) { // null: all
    const word now = rows_of(of, value.value);
    net_message request, nothing;
    // The order of the message is fixed: source, new row count, row numbers or "nothing", then
    // values.
    request.number(std::int32_t(of.number)).in_domain(clr_domain_of(of.number)).number(std::int32_t(now));
    if (rows) {
        request.begin_list(rows->size());
        for (const std::int32_t row : *rows) request.number(row);
        put_rows(request, of, value, *rows);
    } else if (now == 0) {
        // The value may be null or of another kind here, which put_all couldn't read, so an empty
        // list is sent in its place.
        request.nothing().begin_list(0);
    } else {
        put_all(request.nothing(), of, value);
    }
    // Set before drop_strays below compares cell rows with it. Clearing `replaced` lets the next
    // joined assignment send its new rows alone.
    of.rows = now;
    of.replaced = false;
    net_call(clr_operation::binding_changed, request, nothing);
    if (!rows) drop_strays(of, value.value);
}

column_types types_within(const binding& of, const std::u16string& column) {
    const auto name = std::ranges::find(of.inner.names, column);
    return name == of.inner.names.end() ? column_types() : of.inner.inner[word(name - of.inner.names.begin())];
}

word component_for(binding& parent, const slot& space, const std::u16string& name, slot& value) {
    const binding_place known = binding_of(ns_deref_space(space.value), name);
    // One variable has one source, however many rows or parents lead to it. Its parent stays the
    // one that was first to reach it.
    if (known != bindings.end()) return known->component;
    return bind_variable(space, name, value, types_within(parent, name), &parent).component;
}

word component_in_cell(binding& parent, word row, word column, slot& value) {
    const auto known = std::ranges::find_if(bindings, [&](const binding& each) {
        return each.in_cell && each.parent == &parent && each.row == row && each.column == column;
    });
    // With the same number of columns the source and its component are kept and just told the new
    // value. Columns are fixed when a source is made, so another number needs a new one.
    if (known != bindings.end() && known->columns == value->shape()[1]) {
        tell(*known, value, nullptr); // it may be another table by now
        return known->component;
    }
    if (known != bindings.end()) unbind(known);
    const column_types given = column < parent.inner.inner.size() ? parent.inner.inner[column] : column_types();
    // It borrows the parent's name, from which make_source forms the names of its columns.
    binding fresh{.place = 0, .name = parent.name, .parent = &parent, .in_cell = true, .row = row, .column = column};
    return add_binding(std::move(fresh), value, given).component;
}

// Positions in the variable, from 1, if it is known which ones.
std::optional<row_list> changed_rows(const binding& of, const slot& value, slot& positions) {
    const word now = rows_of(of, value.value), columns = columns_of(of, value.value);
    // No list as the answer means that tell has to send the whole value.
    if (of.replaced) return {};
    // Without usable positions, rows can only have been joined on behind. A source with 3 rows and
    // a value with 5 gives rows 3 and 4; fewer rows than before make it a full replacement.
    if (!positions || positions->is_nested())
        return now >= of.rows ? std::optional(all_from(of.rows, now)) : std::nullopt;
    row_list rows;
    // Positions count items by rows: 8 in a matrix of three columns gives (8-1)/3, which is row 2
    // from 0. With no columns the limit is 0, so the division isn't reached.
    for (const std::int64_t position : pock_ints(positions))
        if (position > 0 && word(position) <= now * columns) rows.push_back(std::int32_t((position - 1) / columns));
    std::ranges::sort(rows);
    // Several changed items in one row would otherwise send that row several times.
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    return rows;
}

// Where the namespace stands in the value.
row_list rows_with(held value, const space_record* space) {
    // The same namespace may stand in several rows, and each of them has to be told.
    row_list rows;
    for (word i = 0, count = spaces_in(value); i < count; ++i)
        if (ns_deref_space(space_in(value, i)) == space) rows.push_back(std::int32_t(i));
    return rows;
}

void check_value(const slot& value) {
    if (net_is_object(value.value)) return;
    // Functions and the like have no value to show. A .NET object has passed above and is shown as
    // one value.
    if (!value->is_array() && !ns_is_space(value.value)) err_signal(err::domain);
    if (value->is_array() && value->rank() > 2) err_signal(err::domain, why::databound_array_has_rank_above_two);
}

// The order is part of the message: db_change_from_dotnet casts the number it gets, so item is 0,
// added 1, removed 2 and cleared 3.
enum class changed_by { item, added, removed, cleared }; // as Bindings.cs has them

struct change {
    word number, row, column;
    changed_by kind;
    temp_entry value;
};

// Where the place, the names of a namespace's members and the value are to the left. What has no value yet in a new
// namespace is an empty list where the others have lists.
constexpr std::string_view insert_row = "{⎕IO←0 ⋄ r n v←⍺ ⋄ 2=≢⍴⍵:(r↑⍵)⍪v⍪r↓⍵ ⋄ (r↑⍵),(⊂v),r↓⍵}",
                           insert_space = "{⎕IO←0 ⋄ r n v←⍺ ⋄ s←⎕NS{0=≢⍵:'' ⋄ ⊃⍵}⍵ ⋄ _←n s.{o←{0=⎕NC ⍵:'' ⋄ ⍎⍵}⍺ ⋄ "
                                          "_←⎕EX ⍺ ⋄ (⍵≡⎕NULL)∧(1=≢⍴o)>''≡0⍴o:⍎⍺,'←0⍴o' ⋄ ⍎⍺,'←⍵'}¨v ⋄ "
                                          "(r↑⍵),s,r↓⍵}",
                           remove_row = "{⎕IO←0 ⋄ (⍺≠⍳≢⍵)⌿⍵}", remove_all = "{⍺⌿⍵}";

void change_by(std::string_view function, const slot& left, slot& value) {
    temp_entry changed;
    const call_options how{.label = u"[DATABINDING]", .quiet = true};
    if (const std::uint32_t error = exec_call_text_function(function, how, &left, &value, &changed)) err_signal(error);
    // The value is replaced just when the function has succeeded; after an error it is as it was.
    value.take(changed);
}

void add_row(const binding& of, slot& value, change& what) {
    // A row at the end is first tried as an append, without running an APL function. If
    // iass_append declines, the general insertion below does it.
    if (what.row == of.rows && of.members.empty() && value->is_array()) {
        if (is_vector(value.value)) prim_enclose_in_slot(what.value);
        if (iass_append(value, what.value, is_matrix(value.value))) return;
        // Undoes the enclosing above, because insert_row encloses the value itself.
        if (is_vector(value.value)) what.value.set(pock_item_at(what.value, 0));
    }
    // The three parts have to come in the order in which the functions take them apart: r, n, v.
    const temp_entry left{pock_strand([&] { return pock_from_u64(what.row); },
                                      [&] { return pock_from_texts(of.members); },
                                      [&] { return pock_share(what.value.value); })};
    change_by(of.members.empty() ? insert_row : insert_space, left, value);
}

void change_item(const binding& of, slot& value, change& what) {
    if (!is_vector(value.value) && !is_matrix(value.value)) return value.share(what.value.value);
    // The position counts from 1 by rows, as in changed_rows: row 1, column 2 of three columns is
    // 1×3+2+1=6.
    const std::int64_t position = std::int64_t(what.row * columns_of(of, value.value) + what.column + 1);
    iass_store_at_path(value, &position, 1, what.value);
}

void change_value(binding& of, slot& value, change& what) {
    switch (what.kind) {
    case changed_by::item: change_item(of, value, what); break;
    case changed_by::added: add_row(of, value, what); break;
    case changed_by::removed: change_by(remove_row, temp_entry{pock_from_u64(what.row)}, value); break;
    case changed_by::cleared: change_by(remove_all, temp_entry{pock_from_u64(0)}, value); break;
    }
    // The source already has this change. Without the new count, the next joined assignment would
    // send an added row again.
    of.rows = rows_of(of, value.value);
}

// Tables in the cells of rows behind one that has come or gone.
void move_tables(const binding& of, const change& what) {
    if (what.kind == changed_by::item) return;
    // Tables in the removed row have to go before the others move up, or the one behind would take
    // a cell that is still claimed.
    const auto is_gone = [&](const binding& each) {
        return each.in_cell && each.parent == &of && what.kind == changed_by::removed && each.row == what.row;
    };
    for (auto gone = bindings.end(); (gone = std::ranges::find_if(bindings, is_gone)) != bindings.end();) unbind(gone);
    // If row 2 is removed, a table in row 3 is then found in row 2; if one is added at 2, a table
    // there moves to 3. component_in_cell and path_to rely on these numbers.
    for (binding& each : bindings)
        if (each.in_cell && each.parent == &of && each.row >= what.row)
            what.kind == changed_by::added ? ++each.row : --each.row;
}

// The way from the variable to a table in its cells.
std::vector<std::int64_t> path_to(const binding& table) {
    std::vector<std::int64_t> path;
    // Walks outwards and puts each step in front, so the path starts at the variable. A table in
    // row 1, column 0 of a matrix with three columns adds 4. A variable's own binding gives an
    // empty path.
    for (const binding* at = &table; at->in_cell; at = at->parent)
        path.insert(path.begin(), std::int64_t(at->row * at->parent->columns + at->column + 1));
    return path;
}

// Nobody is told: the source knows, and triggers are for assignments.
void apply(change& what) {
    const auto of = std::ranges::find(bindings, what.number, &binding::number);
    // A component may still report a change after its binding has been undone or its call has
    // ended; that change is dropped.
    if (of == bindings.end() || of->has_left) return;
    const std::vector<std::int64_t> path = path_to(*of);
    const binding* variable = &*of;
    while (variable->in_cell) variable = variable->parent;
    symtab_entry* const entry = entry_of(*variable);
    std::optional<global_view> behind_local;
    // The binding is of the global variable but a local one hides it now. The view is held until
    // the method returns, so that the change reaches the global value.
    if (!variable->is_local && is_local_now(entry)) behind_local.emplace();
    if (!entry || !entry->value) return;
    // The cell is a member of the namespace in that row, so the member's value is swapped and the
    // list itself stays untouched. The old value leaves with `what`, and a member that has gone is
    // passed over.
    if (what.kind == changed_by::item && has_members(entry->value)) {
        const held space = space_in(entry->value, what.row);
        symtab_entry* const member = sym_defined_in(ns_deref_space(space)->table, of->members[what.column]);
        return member ? std::swap(member->value, what.value.value) : void();
    }
    temp_entry name{pock_share(entry)};
    {
        // The inner block ends the loan before the value is read from the entry again further
        // down.
        lent_value lent(name, &entry->value);
        const auto change = [&](slot& value) { change_value(*of, value, what); };
        // For a table in a cell the path leads through the outer matrices to it; an empty path
        // changes the variable's whole value.
        path.empty() ? change(lent.value) : iass_change_at_path(lent.value, path.data(), path.size(), change);
    }
    if (what.kind == changed_by::cleared) return drop_strays(*of, {});
    move_tables(*of, what);
    if (what.kind != changed_by::added || of->members.empty()) return;
    temp_entry value{pock_share(name.value.as<symtab_entry>()->value)};
    const row_list added{std::int32_t(what.row)};
    // An exception to the silence: insert_space has made a namespace that .NET hasn't seen, so
    // this row is sent back, which binds its lists.
    tell(*of, value, &added); // the lists in it have sources
}

void unbind_all_that_left() {
    // db_leave_local just marks bindings, and they are undone here, when 2015⌶ or 2012⌶ next runs.
    // The search restarts because unbind may erase several elements.
    for (auto gone = bindings.end(); (gone = std::ranges::find_if(bindings, &binding::has_left)) != bindings.end();)
        unbind(gone);
}

symtab_entry* entry_in_argument() {
    symtab_entry* const found = ns_lookup_dotted(pock_to_u16(reg.right.get()));
    return found ? found : (err_signal(err::domain), found);
}

} // namespace

action db_ibeam_bind() {
    if (!reg.right->is_character()) err_signal(err::domain);
    unbind_all_that_left();
    symtab_entry* const entry = entry_in_argument();
    const std::u16string name(entry->text());
    const temp_entry space{pock_share(ns_owner_space(entry))};
    if (const auto known = binding_of(ns_deref_space(space.value), name); known != bindings.end()) {
        // The source's columns and types were fixed when it was made, so binding again gives the
        // same component and takes no left argument.
        if (!reg.left.empty()) err_signal(err::domain, why::binding_types_cannot_be_redefined);
        // It may have been bound as part of another value. Without a parent it outlives that one,
        // and db_ibeam_list shows it.
        known->parent = nullptr;
        return give(net_wrap_handle(known->component));
    }
    if (!entry->value) err_signal(err::domain);
    temp_entry value{pock_share(entry->value)};
    check_value(value);
    return give(net_wrap_handle(
        bind_variable(space, name, value, reg.left.empty() ? column_types() : types_in(reg.left.value), nullptr)
            .component));
}

action db_ibeam_unbind() {
    if (reg.right->is_character()) {
        symtab_entry* const entry = entry_in_argument();
        const auto which = binding_of(ns_owner_space(entry), entry->text());
        // A name that isn't bound is no error, and the result is 1 all the same.
        if (which != bindings.end()) unbind(which);
    } else {
        while (!bindings.empty()) unbind(bindings.begin());
    }
    return give(pock_bool_one());
}

action db_ibeam_list() {
    unbind_all_that_left();
    held_list values;
    // Inner bindings are left out, since their values are reached through the variables listed
    // here.
    for (const binding& each : bindings)
        if (const symtab_entry* const entry = each.parent ? nullptr : entry_of(each); entry && entry->value)
            values.push_shared(entry->value);
    return give(values.finish());
}

void db_check_assignment(symtab_entry* entry, held value) {
    if (bindings.empty()) return;
    const auto of = binding_of(ns_owner_space(entry), entry->text());
    if (of == bindings.end()) return;
    // Joining, as V,←x does, leaves the flag alone, so changed_rows can send just the rows behind.
    // Other assignments make it send everything.
    if (!exec_assigns_joined()) of->replaced = true;
    // entry->value is still the old value. A bound matrix must stay one with as many columns,
    // because its source can't change them; the number of rows is free.
    if (!entry->value || !is_matrix(entry->value)) return;
    if (!value->is_array() || value->rank() != 2) err_signal(err::domain, why::databound_array_keeps_its_rank);
    if (value->shape()[1] != entry->value->shape()[1]) err_signal(err::domain, why::databound_matrix_keeps_its_columns);
}

void db_notify_change(const slot& assigned, held positions) {
    if (bindings.empty()) return;
    const auto entry = assigned.value.as<symtab_entry>();
    const temp_entry within{pock_share(ns_owner_space(entry))};
    temp_entry places{positions ? pock_share(positions) : held{}};
    const std::u16string name(entry->text());
    // A variable with its own source tells that one alone, even if it is also a member of a bound
    // namespace, as the parent's row just holds its component.
    if (const auto own = binding_of(ns_deref_space(within.value), name); own != bindings.end()) {
        temp_entry value{entry->value ? pock_share(entry->value) : held{}};
        const std::optional<row_list> rows = changed_rows(*own, value, places);
        return tell(*own, value, rows ? &*rows : nullptr);
    }
    // Otherwise the name may be a column of bound namespaces. A member that was a number and is
    // now a list comes this way, and telling the row gives it a source. That adds to the end of
    // the list, which leaves this walk's iterator good.
    for (binding& each : bindings) {
        if (std::ranges::count(each.members, name) == 0) continue;
        const symtab_entry* const bound = entry_of(each);
        temp_entry value{bound && bound->value ? pock_share(bound->value) : held{}};
        const row_list rows = value ? rows_with(value.value, ns_deref_space(within.value)) : row_list();
        if (!rows.empty()) tell(each, value, &rows);
    }
}

std::int32_t db_change_from_dotnet(net_message& told) {
    // Reading the message makes APL values, so it is done within the request and not on the
    // calling thread. The fields must be read in just this order. `told` is held by reference and
    // has to last until the request has run.
    return sync_post_request([&] {
        change what;
        what.number = told.next_number();
        what.kind = changed_by(told.next_number());
        what.row = told.next_number();
        what.column = told.next_number();
        what.value.set(told.next_value());
        apply(what);
    });
}

bool db_is_bound(symtab_entry* entry) {
    return !bindings.empty() && binding_of(ns_owner_space(entry), entry->text()) != bindings.end();
}

void db_leave_local(symtab_entry* entry) {
    // Marks without calling .NET. Tables in cells aren't marked themselves; they go with their
    // parent when unbind reaches it.
    for (binding& each : bindings)
        if (each.is_local && each.thread == thr_current_number() && each.name == entry->text() &&
            ns_deref_space(net_placed(each.place)) == ns_owner_space(entry))
            each.has_left = true;
}

void db_forget_domain(clr_domain domain) {
    // The upper part of a source's number tells its AppDomain. The domain must still be there, as
    // unbind makes a call into it.
    const auto is_there = [&](const binding& each) { return clr_domain_of(each.number) == domain; };
    for (auto gone = bindings.end(); (gone = std::ranges::find_if(bindings, is_there)) != bindings.end();) unbind(gone);
}

void db_ws_event(ws_event event) {
    if (event != ws_event::cleared) return;
    // Done for the whole list before the first unbind, which also takes down inner bindings: with
    // place 0 it gives back no places of the cleared workspace.
    for (binding& each : bindings) each.place = 0; // it has gone
    while (!bindings.empty()) unbind(bindings.begin());
}

} // namespace zalvor
