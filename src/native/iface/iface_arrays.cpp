// The first block of the functions that a native library can call (include/zalvor_native.h): arrays, the slots in which
// it keeps them, and the workspace.
#include "codes/messages/general_messages.h"
#include "core/doors/callin.h"
#include "core/errors/dmx.h"
#include "data/json/json.h"
#include "memory/compact.h"
#include "memory/constants.h"
#include "memory/heap/memory1.h"
#include "memory/heapcheck.h"
#include "memory/values/heldlist.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "native/iface/iface_entry.h"
#include "native/na_whole.h"
#include "runtime/settings/cmdline.h"

#include <cmath>
#include <cstring>

namespace zalvor {

namespace {

// Pointers to pockets are handed out as zalvor_array, and a temp_entry is built in the memory of
// the library's zalvor_slot, which must therefore be large enough.
static_assert(sizeof(zalvor_array) == sizeof(pocket) && sizeof(zalvor_slot) >= sizeof(temp_entry));
// The library's accessor is used as a pock_acc by a cast, so the fields must lie at the same
// offsets. reserved_step follows directly behind that part.
static_assert(offsetof(zalvor_accessor, step) == offsetof(pock_acc, step) &&
              offsetof(zalvor_accessor, rank) == offsetof(pock_acc, rank) &&
              offsetof(zalvor_accessor, shape) == offsetof(pock_acc, shape) &&
              offsetof(zalvor_accessor, reserved_step) == sizeof(pock_acc));

// The library's numbers are taken over as element types unchanged, so they must agree with the
// enumeration.
element_type checked_type(unsigned type) {
    if ((type < ZALVOR_BOOLEAN || type > ZALVOR_COMPLEX) && type != ZALVOR_DECIMAL) err_signal(err::domain);
    return element_type(type);
}

slot& array_in(zalvor_slot* s) {
    if (ours(s).empty()) err_signal(err::value);
    pock_require_array(ours(s));
    return ours(s);
}

// Without a slot, the caller gets the reference itself; with one, the slot owns the array and the
// result only points to it. keep_type stops pock_squeeze from changing the type under the library
// until iface_squeeze lifts it.
zalvor_array* iface_new_array(unsigned type, unsigned rank, const word* shape, zalvor_slot* into) {
    if (rank > max_rank) err_signal(err::limit);
    temp_entry made;
    pock_new_shaped(made, checked_type(type), rank, shape)->type |= type_flag::keep_type;
    if (!into) return theirs(made.give());
    ours(into).take(made);
    return into->array;
}

// Builds a temp_entry in the library's memory, which must stay in place while the slot is in use.
// The slots form a chain from ws_temps, so they have to be popped in reverse order.
int iface_push_slot(zalvor_slot* s) {
    new (s) temp_entry;
    return 0;
}
// Only takes the slot off the chain and releases nothing, so an array still in it has to be
// released first.
void iface_pop_slot(zalvor_slot* s) { ws_temps = static_cast<temp_entry&>(ours(s)).link; }
void iface_release(zalvor_slot* s) { ours(s).release(); }

// The heap is walked block by block up to a length of 0; a negative length marks a block in use.
// The minimum keeps the unsigned difference from wrapping: with 900 bytes used of 800 usable, the
// answer is 0.
word iface_free_workspace(int compact) {
    if (compact) ws_compact();
    word used = 0;
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length < 0) used += b->block_words() * sizeof(word);
    return ws_usable_bytes() - std::min(used, ws_usable_bytes());
}

zalvor_hook* iface_abort_hook() { return &native_stretch::abort_hook; }

// The library calls accessor->step, which is this function, so that no error is thrown through its frames. Our own step
// waits in reserved_step. It may replace itself in acc->step, and then the new one waits there.
void take_step(zalvor_accessor* accessor) {
    const auto acc = reinterpret_cast<pock_acc*>(accessor);
    acc->step = reinterpret_cast<acc_step>(accessor->reserved_step);
    acc->next();
    accessor->reserved_step = reinterpret_cast<void*>(std::exchange(accessor->step, iface_entry<take_step>));
}

// Any accessor that the slot knew is detached first, and a null accessor ends the call there.
// Otherwise, once opened, the accessor's own step is put aside and take_step takes its place.
template <class Open> void open_accessor(zalvor_accessor* accessor, zalvor_slot* s, Open open) {
    ours(s).accessor = nullptr;
    if (!accessor) return;
    open(*reinterpret_cast<pock_acc*>(accessor));
    accessor->reserved_step = reinterpret_cast<void*>(std::exchange(accessor->step, iface_entry<take_step>));
}

void iface_open_reader(zalvor_accessor* accessor, zalvor_slot* s, unsigned type) {
    open_accessor(accessor, s,
                  [&](pock_acc& acc) { pock_acc_open_array(acc, array_in(s), value_type_of(checked_type(type))); });
}

// The library fills in rank, shape and both types beforehand. They are checked before the count is
// computed and before the slot's old array is released, so a refused request leaves that array
// alone.
void iface_open_writer(zalvor_accessor* accessor, zalvor_slot* s) {
    open_accessor(accessor, s, [&](pock_acc& acc) {
        if (acc.rank > max_rank) err_signal(err::limit);
        checked_type(accessor->element_type);
        checked_type(accessor->value_type);
        acc.count = pock_shape_count(acc.rank, acc.shape);
        ours(s).release();
        pock_acc_new_result(acc, ours(s));
    });
}

void iface_check_workspace(int fully) { ws_check_heaps(fully ? heap_check::with_spaces : heap_check::blocks); }

// The library will write items directly, after which the type may no longer be the narrowest. With
// the flag still set, a later pock_squeeze would return without looking.
void iface_unshare(zalvor_slot* s) {
    pock_unshare(array_in(s));
    ours(s)->type &= ~type_flag::squeezed;
}

zalvor_array* iface_int_scalar(std::int32_t n) { return theirs(pock_from_int(n)); }

zalvor_array* iface_float_scalar(double x) {
    // Infinities and NaN are refused.
    if (!std::isfinite(x)) err_signal(err::domain);
    return theirs(pock_from_float(x));
}

// Undoes the keep_type of iface_new_array, without which pock_squeeze would do nothing. The array
// is narrowed where it lies, so the library's pointer stays good.
void iface_squeeze(zalvor_array* array) {
    if (!ours(array)->is_plain()) return;
    ours(array)->type &= ~type_flag::keep_type;
    pock_squeeze(ours(array));
}

std::uint32_t iface_set_debug_flags(std::uint32_t flags) { return std::exchange(rt_switches.debug_flags, flags); }
void iface_simplify(zalvor_slot* s) { pock_simplify(array_in(s)); }
void iface_make_nested(zalvor_slot* s) { pock_to_nested(array_in(s)); }

// Collects names and values in turn and lays them out as a nested matrix with two columns. With a
// message but neither vendor nor category there are 6 entries, hence 3 rows.
void iface_signal_dmx(const zalvor_error* error) {
    held_list rows;
    const auto add_number = [&](std::string_view name, std::int32_t n) {
        rows.push(pock_from_bytes(name));
        rows.push(pock_from_int(n));
    };
    const auto add_text = [&](std::string_view name, unsigned flag, const char16_t* text) {
        // The flag decides whether the pointer is read at all; the library may leave the others
        // unset.
        if (!(error->flags & flag)) return;
        rows.push(pock_from_bytes(name));
        rows.push(pock_from_wstr(text));
    };
    add_number("EN", error->en);
    add_number("ENX", error->enx);
    add_text("Message", ZALVOR_HAS_MESSAGE, error->message);
    add_text("Vendor", ZALVOR_HAS_VENDOR, error->vendor);
    add_text("Category", ZALVOR_HAS_CATEGORY, error->category);
    reg.right.set(pock_new_matrix(element_type::nested, rows.size() / 2, 2));
    rows.move_tail(0, reg.right->items());

    temp_entry description;
    std::int32_t number = 0;
    dmx_space_from_pairs(description, number);
    // By the swap the former error value ends up in description and is released with it.
    std::swap(reg.error_value, description.value);
    iface_raise(number);
}

// Changes the array itself, so all its holders see the shorter one. A nested 5 by 3 matrix cut to
// 2 rows releases items 6 to 14; cut to 0 rows, it releases 1 to 14.
void shorten(pocket* array, unsigned rank, word length) {
    if (array->rank() != rank) err_signal(err::rank);
    if (length > array->shape()[0]) err_signal(err::length);
    // The old count has to be read before the shape changes, since item_count follows the shape.
    const word old_count = array->item_count();
    array->shape()[0] = length;
    if (array->is_nested()) // the first item of an empty one stays, as its prototype
        for (word i = std::max<word>(array->item_count(), 1); i < old_count; ++i) pock_release(array->items()[i]);
    pock_trim(array);
}
void iface_shorten_vector(zalvor_array* array, word items) { shorten(ours(array), 1, items); }
void iface_shorten_matrix(zalvor_array* array, word rows) { shorten(ours(array), 2, rows); }

// The caller gets a reference of its own; a number out of range gives null, not an error.
zalvor_array* iface_shared_constant(unsigned n) { return n < constant::count ? theirs(ws_constant(n)) : nullptr; }

void iface_convert_items(const void* from, unsigned to_type, void* to, unsigned from_type, word count) {
    cursor_acc source(checked_type(from_type), from), target(checked_type(to_type), to);
    if (to_type == ZALVOR_NESTED || from_type == ZALVOR_NESTED ||
        is_character(source.element) != is_character(target.element))
        err_signal(err::domain);
    // The numbers can serve as indexes here because checked_type has let both pass. Nested is
    // refused separately above, as its items are references.
    acc_bulk_checked_table[from_type][to_type](target, source, count);
}

// An empty slot stands for an empty text as the right argument. The result replaces what the slot
// held.
void iface_json(zalvor_slot* s, int left_argument) {
    const exec_context outside;
    exec.modes.result_expected = true;
    reg.left.set(pock_from_int(left_argument));
    reg.right.share(s->array ? ours(s).value : reg.empty_text);
    // Any other action is a transfer that would have to be followed by the caller, which cannot be
    // done from here.
    if (sysfn_json() != action::act_none) err_signal(err::nonce);
    ours(s).take(reg.result);
}

// Null counts as 0 items, and a pocket that is no array as 1.
word iface_item_count(const zalvor_array* array) {
    const auto p = reinterpret_cast<const pocket*>(array);
    if (!p) return 0;
    return p->is_array() ? p->item_count() : 1;
}

void iface_read_z(zalvor_slot* s, void* block) {
    temp_entry array;
    // Only the library knows how long the block is. Its first word is enough: the address of the array's bytes.
    na_whole_read(na_type::transfer, array, {static_cast<std::uint8_t*>(block), sizeof(void*)});
    // The array is read into a slot of our own first, so an error leaves the library's slot
    // unchanged.
    ours(s).take(array);
}

void iface_write_z(zalvor_slot* s, void** block, word* size) {
    *size = na_whole_size(na_type::transfer, array_in(s));
    // A null block is allocated here and belongs to the library, which returns it through
    // iface_free_z. A block that it brings along must have room for the whole size.
    if (!*block && !(*block = std::malloc(*size))) err_signal(err::limit, why::out_of_memory);
    na_whole_write(na_type::transfer, ours(s), {static_cast<std::uint8_t*>(*block), *size});
}

// Must stay the counterpart of the malloc in iface_write_z.
void iface_free_z(void* block) { std::free(block); }

} // namespace

// Destroys the newer slots, latest first, with the arrays they hold; the given slot itself stays.
// It has to be in the chain, as otherwise the whole chain is emptied.
void iface_pop_slots_to(zalvor_slot* s) {
    while (ws_temps && ws_temps != &ours(s)) ws_temps->~temp_entry();
}

// Functions that can signal an error are wrapped in iface_entry, so that none is thrown through
// the library's frames. The few that stand here bare must not signal.
const zalvor_array_functions iface_arrays = {
    .size = sizeof iface_arrays,
    .new_array = iface_entry<iface_new_array>,
    .push_slot = iface_push_slot,
    .pop_slot = iface_pop_slot,
    .release_slot = iface_entry<iface_release>,
    .pop_slots_to = iface_entry<iface_pop_slots_to>,
    .free_workspace = iface_entry<iface_free_workspace>,
    .signal = iface_entry<iface_raise>,
    .abort_hook = iface_abort_hook,
    .open_reader = iface_entry<iface_open_reader>,
    .open_writer = iface_entry<iface_open_writer>,
    .check_workspace = iface_entry<iface_check_workspace>,
    .unshare = iface_entry<iface_unshare>,
    .int_scalar = iface_entry<iface_int_scalar>,
    .release = iface_entry<iface_release>,
    .squeeze = iface_entry<iface_squeeze>,
    .set_debug_flags = iface_set_debug_flags,
    .simplify = iface_entry<iface_simplify>,
    .signal_dmx = iface_entry<iface_signal_dmx>,
    .shorten_vector = iface_entry<iface_shorten_vector>,
    .shorten_matrix = iface_entry<iface_shorten_matrix>,
    .shared_constant = iface_entry<iface_shared_constant>,
    .make_nested = iface_entry<iface_make_nested>,
    .float_scalar = iface_entry<iface_float_scalar>,
    .convert_items = iface_entry<iface_convert_items>,
    .json = iface_entry<iface_json>,
    .item_count = iface_item_count,
    .read_z = iface_entry<iface_read_z>,
    .write_z = iface_entry<iface_write_z>,
    .free_z = iface_free_z,
};

} // namespace zalvor
