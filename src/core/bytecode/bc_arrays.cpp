// What the bytecode executor does with arrays. Primitives are those of the handler table; only single numbers that go
// into or come out of an array take a shorter way.
#include "arrays/mixed.h"
#include "arrays/search/grade.h"
#include "arrays/select/index.h"
#include "arrays/select/store.h"
#include "arrays/vectors.h"
#include "codes/function_codes.h"
#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "core/assign.h"
#include "core/bracket.h"
#include "core/bytecode/bc_items.h"
#include "core/bytecode/bc_short.h"
#include "core/bytecode/bc_variables.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "memory/heap/mapped.h"
#include "memory/heap/memory1.h"
#include "memory/heap/region.h"
#include "memory/tables/hashed.h"
#include "memory/values/acc.h"
#include "memory/values/movs.h"
#include "memory/values/squeeze.h"
#include "memory/values/unshare.h"
#include "operators/fast/short_vectors.h"
#include "operators/key/key.h"
#include "operators/op.h"
#include "operators/reduce/fold_fast.h"
#include "scalar/by_kernel.h"
#include "spaces/sysvars/quadvar.h"

#include <cstring>

namespace zalvor {

namespace {

// These never run APL code, and may build their answer in an argument that nobody else holds.
constexpr bool uses_up_arguments(unsigned function) {
    // The answer decides how apply_handler loads the registers. For true the arguments are taken
    // from their cells, and then there is no way back. For false they are lent, so that the cells
    // still have them if the call must be taken back.
    switch (function) {
    case token::plus... token::not_equal:
    case token::comma:
    case token::table:
    case token::rho:
    case token::reverse:
    case token::reverse_first:
    case token::up:
    case token::down:
    case token::roll: return true;
    default: return false;
    }
}

// A missing left argument passes, so that one test serves monadic and dyadic calls.
inline bool has_array_arguments(const bc_instruction* in, const bc_value* window) {
    return window[in->y.cell].is_array() && (!in->x.present() || window[in->x.cell].is_array());
}

// Sharing adds a holder, which stops a handler from building its answer in the argument; taking
// hands over the cell's own hold, unless the operand is kept. An absent x names an empty cell,
// which leaves the left register empty too.
void load_arguments(const bc_instruction* in, bc_value* window, bool use_up) {
    const auto value = [&](bc_operand o) { return bc_box(use_up ? bc_take(window, o) : bc_share(window[o.cell])); };
    reg.right.value = value(in->y);
    reg.left.value = value(in->x);
}

// Only a pocket has a count to drop; a number or a function code in a register has none. The
// register is emptied as well, or the same hold would be dropped again by the next one to clear
// it.
inline void clear(slot& s) {
    if (s.is_pocket()) bc_drop(s.get());
    s = {};
}

// The arguments are released before the answer is written: if the target is also an argument's
// cell, the other order would release the answer. It returns true so that callers can end with it.
inline bool take_answer(const bc_instruction* in, bc_value* window, bc_value answer) {
    bc_done_with(window, in->x);
    bc_done_with(window, in->y);
    window[in->to] = answer;
    map_meet_lost_page();
    return true;
}

// Lent arguments are held twice, by the registers and by their cells. The registers let go here,
// the cells in take_answer, which also gets the result in its unpacked form.
inline void take_result(const bc_instruction* in, bc_value* window) {
    map_meet_lost_page();
    clear(reg.left);
    clear(reg.right);
    take_answer(in, window, bc_unbox(reg.result.give()));
}

// The function has turned to APL code after all. Nothing of that has run yet, so it can be taken back.
bool take_back() {
    // This is right only while the cells still have their arguments, since whoever gets the false
    // must do the call in another way from the same cells. So it is for calls whose arguments were
    // lent or not yet loaded.
    exec_forget_transfer();
    si_cut_back_to(bc.frame.as<si_frame>());
    for (unsigned i = 1; i < register_count; ++i) register_at(i).release();
    pock_release(reg.function);
    return false;
}

// Whoever assigns the answer must know whether it is the file's array itself: see exec_own_result.
bool may_answer_file(const bc_instruction* in, const bc_value* window) {
    const auto is_in_file = [&](bc_operand o) {
        return window[o.cell].is_pocket() && map_is_mapped(window[o.cell].get());
    };
    return is_in_file(in->y) || (in->x.present() && is_in_file(in->x));
}

// The general way: the arguments go into the registers, the table's handler runs, and its result
// comes back to the window. False means that the cells are as they were and nothing has been
// answered.
bool apply_handler(const bc_instruction* in, bc_value* window) {
    if (!has_array_arguments(in, window)) return false;
    const bool use_up = uses_up_arguments(in->function);
    if (use_up && may_answer_file(in, window)) [[unlikely]]
        return false;
    load_arguments(in, window, use_up);
    reg.function = held::immediate(in->function);
    const handler_pair& row = handler_table[in->function];
    // act_none says that the result is ready in its register. Any other action asks the executor
    // to go on with something, which can be taken back when the arguments were lent. Those that
    // were taken are gone from their cells, so then it is an error.
    if ((in->x.present() ? row.dyadic() : row.monadic()) != action::act_none) [[unlikely]] {
        if (use_up) err_signal(err::nonce);
        return take_back();
    }
    // A function that uses up its arguments was refused at the top if one of them was in a file.
    // The others can be tried first and are taken back if their result turns out to be the file's
    // array.
    if (!use_up && reg.result.is_pocket() && map_is_mapped(reg.result.get())) [[unlikely]]
        return take_back();
    pock_release(reg.function);
    take_result(in, window);
    return true;
}

bool is_pure_code(word code) {
    switch (code) {
    case token::execute:
    case token::roll:
    case token::branch:
    case token::assign: return false;
    // Codes from first_system_function up to, but not including, first_idiom are those of system
    // functions, and of these the short list in bc_is_pure_system_function decides. Other codes
    // are pure unless they are named above.
    default: return code < first_system_function || code >= first_idiom || bc_is_pure_system_function(unsigned(code));
    }
}

bool is_count(bc_value n) { return n.is_whole() && n.integer() >= 0; }

// This judges the operator alone. What it is applied to is looked at by is_pure_within, which asks
// here first.
bool is_pure_operator(const code_cell* cell) {
    switch (cell->code.bits) {
    case cell_code::wrapped:
    case token::slash... token::product_dot:
    case token::each:
    case token::commute:
    case token::jot:
    case token::over:
    case token::at:
    case token::open_bracket:
    case token::rank_operator: return true;
    case token::power_operator: // inverses are written in APL
        // An array on the right must be one whole number from 0 up: f⍣3 passes and f⍣¯1 doesn't. A
        // function there, as in f⍣≡, passes here and is judged as an operand afterwards.
        return !cell->right.is_pocket() || !cell->right->is_array() || is_count(bc_number_in(cell->right.get()));
    default: return false;
    }
}

// Goes down through a derived function or train, and one impure part makes the whole impure. An
// array operand is mere data. A pocket of another kind, such as a dfn, is refused, and so is a
// code cell when the depth is used up; a plain code can still be judged at depth 0.
bool is_pure_within(held function, unsigned depth) {
    if (!function.is_pocket()) return is_pure_code(function.bits);
    if (function->is_array()) return true;
    if (function->kind() != pocket_class::code_cell || depth == 0) return false;
    const auto cell = function.as<code_cell>();
    // Key has a way out of its own: an operand that op_key_knows is enough, even if it would not
    // pass as pure by itself.
    if (cell->code == held::immediate(token::key) && !(cell->type & code_cell::train))
        return op_key_knows(cell->left) || is_pure_within(cell->left, depth - 1);
    // In a train the middle field holds a function, to be judged like the other parts; in a
    // derived function it holds the operator.
    if (cell->type & code_cell::train ? !is_pure_within(cell->code, depth - 1) : !is_pure_operator(cell)) return false;
    // The right part isn't followed in a cell marked as having a search table.
    return is_pure_within(cell->left, depth - 1) &&
           (cell->type & code_cell::with_search_table || is_pure_within(cell->right, depth - 1));
}

// Where single numbers point to in an array; false when they don't.
bool position_of(const pocket* array, const bc_list_item* index, const bc_value* window, word& position) {
    // The position is built up axis by axis in ravel order. With shape 3 4 and origin 1 the
    // indices 2 3 give 0×3+1 = 1, then 1×4+2 = 6.
    const std::int64_t origin = bc.origin;
    position = 0;
    for (unsigned axis = 0; axis < array->rank(); ++axis, ++index) {
        const bc_value i = bc_peek(window, *index);
        // One comparison checks both ends: an index below the origin gives a negative difference,
        // which becomes a huge number as a word.
        if (!i.is_whole() || word(i.integer() - origin) >= array->shape()[axis]) return false;
        position = position * array->shape()[axis] + word(i.integer() - origin);
        // There must be as many indices as axes. A list that ends early fails here; one that goes
        // on past the last axis, or any index of a scalar, leaves by the false below.
        if (index->last) return axis + 1 == array->rank();
    }
    return false;
}

// One nested index is enough for false. bc_store_item then hands the work to bc_store_selected,
// which reads enclosed places.
bool are_simple(const bc_list_item* index, const bc_value* window) {
    for (;; ++index) {
        if (const bc_value i = bc_peek(window, *index); i.is_pocket() && !i->is_plain()) return false;
        if (index->last) return true;
    }
}

symtab_entry* array_to_change(const bc_instruction* in, const bc_activation* a) {
    symtab_entry* const entry = bc_subject(in, a);
    return entry && bc_is_variable(entry) ? entry : nullptr;
}

// The pointer goes straight into the heap, where blocks may move when something is allocated. So
// it is asked for again after such a step and not kept. A variable in a cell of its own that is a
// bare number gives null, as it has no pocket.
pocket* pocket_to_change(const bc_instruction* in, const bc_activation* a) { // null: no array is at hand
    if (bc_is_in_own_cell(in, a)) {
        const bc_value own = a->window[in->own];
        return own.is_pocket() && own->is_array() ? own.get() : nullptr;
    }
    const symtab_entry* const entry = array_to_change(in, a);
    return entry ? entry->value.get() : nullptr;
}

// Moving the value out leaves its count as it was, so an array with one holder still has one
// during the change. What goes back may be another pocket than the one that came out, or a number
// unpacked from it.
struct lent_cell { // its value is out of it for this scope, whatever happens
    bc_value& cell;
    temp_entry value{std::exchange(cell, bc_none).boxed()};
    ~lent_cell() { cell = bc_unbox(value.give()); }
};

// Meanwhile nobody else holds the variable's array, so it may be changed in place.
void change_variable(const bc_instruction* in, const bc_activation* a, const auto& change) {
    if (!bc_is_in_own_cell(in, a)) {
        // The name is held as well, because the loan works on the value slot inside its entry for
        // as long as the change takes.
        temp_entry name{pock_share(held(array_to_change(in, a)))};
        lent_value lent(name, &name.value.as<symtab_entry>()->value);
        return change(lent.value);
    }
    lent_cell lent{a->window[in->own]};
    change(lent.value);
}

// The variable's next value, if it was simple to make: none is refused.
bool take_changed(const bc_instruction* in, const bc_activation* a, bc_value changed) {
    // The refusal comes before anything is touched, so that after false the caller can go on with
    // the same variable and the same y.
    if (changed.empty()) return false;
    if (bc_is_in_own_cell(in, a))
        bc_assign(a->window[in->own], changed);
    else
        bc_replace_value(array_to_change(in, a), changed);
    bc_done_with(a->window, in->y);
    return true;
}

bc_value character_scalar(const pocket* array, word index) { // in the type of its array, as the primitives give it
    const element_type type = array->element();
    const std::int32_t code = bc_character_at(array, index);
    // The type and the character have been read by now. The array isn't looked at after this, as
    // making a pocket may move it.
    pocket* const scalar = bc_new_scalar();
    bc_write_character(scalar, type, code);
    return bc_value::of(scalar);
}

bc_value as_number(bc_value v) { return v.is_pocket() ? bc_number_in(v.get()) : v; } // none: it is no single one

// One bit for each element type, to be joined by or. A truth counts as boolean, so that it asks
// for no wider type than its neighbours do. A single item that is no simple scalar becomes one
// enclosed item and asks for a nested strand; a part that joins in brings the type of its own
// items.
unsigned type_bit(bc_value item, bool single) {
    if (item.is_number()) return 1u << unsigned(item.is_truth() ? element_type::boolean : bc_type_of(item));
    return 1u << unsigned(single && !item->is_simple_scalar() ? element_type::nested : item->element());
}

// This takes nothing from the window: whole numbers own no pocket, so their cells need no release.
// An empty cell isn't whole and ends it, which leaves the error to the longer way. The limit is
// tested before the write, so a 25th number gives none too.
bc_value strand_of_wholes(const bc_list_item* item, const bc_value* window) {
    bc_short strand;
    do {
        const bc_value number = bc_peek(window, *item);
        if (!number.is_whole() || strand.count == bc_short::most) return bc_none;
        strand.items[strand.count++] = std::int32_t(number.integer());
    } while (!item++->last);
    return strand.packed();
}

// None: there is an array, or a character.
bc_value number_at(const pocket* array, word position) {
    if (!array->is_nested()) return bc_number_at(array, array->data(), position);
    const held item = array->items()[position];
    return item.is_pocket() ? bc_number_in(item.get()) : bc_none;
}

// A few whole numbers at a few places of a vector. False: it has not been touched.
bool put_numbers(pocket* vector, bc_value indices, bc_value values) {
    bc_short places, numbers;
    // One number may go to several places, otherwise there must be as many numbers as places. A
    // scalar place takes a scalar number only.
    if (vector->rank() != 1 || !places.read(indices) || !numbers.read(values) || places.is_text || numbers.is_text ||
        (!numbers.is_scalar && (places.is_scalar || places.count != numbers.count)))
        return false;
    // Booleans, characters and nested items fall outside this range and take the longer way.
    const element_type type = vector->element();
    if (type < element_type::int8 || type > element_type::float64) return false;
    // Everything is checked before the first write, since a refusal must leave the vector as it
    // was. A number that needs a wider type refuses them all: 300 doesn't go into int8.
    for (word i = 0; i < places.count; ++i) {
        const bc_value number = bc_value::whole(numbers.items[numbers.is_scalar ? 0 : i]);
        if (word(std::int64_t(places.items[i]) - bc.origin) >= vector->shape()[0] || bc_type_of(number) > type)
            return false;
    }
    // The writes are made in the order of the places, so for a place given twice the later number
    // stays: 5 6 at places 2 2 leaves 6.
    for (word i = 0; i < places.count; ++i)
        bc_put_number(vector, word(places.items[i] - bc.origin),
                      bc_value::whole(numbers.items[numbers.is_scalar ? 0 : i]));
    return true;
}

// The same for a single number or character.
bool put_item(pocket* array, word position, bc_value item) {
    if (item.is_number()) return bc_put_number(array, position, item);
    // As an unsigned number whatever isn't in 0 to 255 is refused by one comparison. That has to
    // include bc_no_character, which stands for an item that is no single character.
    const auto character = std::uint32_t(bc_character_in(item));
    if (array->element() != element_type::wchar8 || character > UINT8_MAX) return false;
    array->data()[position] = std::uint8_t(character);
    return true;
}

word count_of(bc_value v) { return v.is_pocket() ? v->item_count() : 1; }

// In the block's last word, or in the headroom that earlier items have left behind it.
inline bool has_room_behind(pocket* vector, word added) {
    // The room is counted in items: the words after the header and the one word of shape, times 64
    // bits, over the bits of an item. Three such words hold 192 bits, or 24 items of 8 bits. The
    // single shape word makes this right for vectors only.
    const element_type type = vector->element();
    const word room = word(vector->block_words() - words_in<pocket> - 1) * 64 >> info_of(type).log2_bits;
    const word length = vector->shape()[0] + added;
    return length <= room || pock_try_grow(vector, type, 1, length);
}

bool put_item_behind(pocket* vector, bc_value item) {
    // Someone else who holds the vector would see it grow.
    if (!bc_may_change(vector) || vector->rank() != 1) return false;
    if (item.is_pocket() && !item->is_simple_scalar()) return false;
    const word length = vector->shape()[0];
    if (length <= 1 && (length == 0 || vector->is_numeric())) return false; // a single number has a type of its own
    // The item is written behind the present end, and the length goes up last. If the item doesn't
    // fit the type, the vector still has the same items, at most in a larger block.
    if (!has_room_behind(vector, 1) || !put_item(vector, length, item)) return false;
    ++vector->shape()[0];
    return true;
}

// What an enclosed array encloses. The pocket around it, if nobody else needs that, becomes one that is used again.
held take_enclosed(bc_value* window, bc_operand o) {
    pocket* const scalar = window[o.cell].get();
    const held item = scalar->items()[0];
    // Either way the caller gets one hold on the item. If the scalar lives on, the item is shared.
    // If not, the scalar's own hold passes to the caller, and the scalar is overwritten with 0 so
    // that releasing it later doesn't release the item too.
    if (o.kept || scalar->count != 1)
        pock_share(item);
    else
        bc_write_scalar(scalar, bc_value::whole(0));
    return item;
}

// An enclosed array behind others, or a vector behind one of its type.
[[gnu::noinline]] bool put_array_behind(pocket* vector, bc_value* window, bc_operand added) {
    constexpr word unusual = type_flag::mapped | type_flag::keep_type;
    const bc_value array = window[added.cell];
    if (!array.is_pocket() || vector->count != 1 || vector->rank() != 1 || vector->type & unusual) return false;
    // A nested vector grows by one enclosed item, which must come in a scalar; a simple one by the
    // items of another vector.
    const unsigned expected_rank = vector->is_nested() ? 0 : 1;
    if (array->element() != vector->element() || array->rank() != expected_rank) return false;
    const element_info& info = info_of(vector->element());
    // The items are copied as bytes, so a type whose items have no whole number of bytes is left
    // to the longer way.
    if (info.bytes == 0 || info.alignment != 1 || array->type & type_flag::mapped) return false;
    const word length = vector->shape()[0], more = array->item_count();
    if (length == 0 || more == 0 || !has_room_behind(vector, more)) return false;
    if (vector->is_nested())
        vector->items()[length] = take_enclosed(window, added);
    else
        std::memcpy(vector->data() + length * info.bytes, array->data(), more * info.bytes);
    vector->shape()[0] += more;
    if (length == 1) vector->type &= ~type_flag::squeezed; // its item may have been in a wider type than needed
    return true;
}

// In its own block. False: it has not been touched.
inline bool put_behind(pocket* vector, bc_value* window, bc_operand added) {
    // True leaves the added value's cell to the caller, who still has to release it.
    return put_item_behind(vector, window[added.cell]) || put_array_behind(vector, window, added);
}

// The function that runs. A tail call of it takes the place of this one.
bool is_running(held function) {
    // The code and the body are compared and not the pocket, so another closure of the same
    // function counts as running too.
    if (!is_dfn(function)) return false;
    const auto direct = function.as<dfn_frame>();
    return direct->code == bc_tokens_of(bc.top) && direct->body == bc.top->routine->body;
}

constexpr word long_enough = 100; // items: to change faster than it would be copied, and for some headroom
inline bool may_be_long(bc_value v) {
    // A quick look at the block's size before more is asked. 100 truths take (100+63)/64 = 2 words
    // besides the header and the shape. Two numbers of 64 bits take as much, so this lets short
    // arrays through; may_become_answer counts the items.
    constexpr std::int64_t fewest_words = words_in<pocket> + 1 + (long_enough + 63) / 64; // of truths
    return v.is_pocket() && v->block_words() >= fewest_words;
}

// A long array that nobody else needs.
bool may_become_answer(bc_operand o, const bc_value* window) {
    // The cell must hold a pocket here, which may_be_long has seen to for the same cell. Dividing
    // the usable bytes by 8 times the size of a word allows an eighth of the workspace: of 64 MB,
    // an array below 8 MB.
    constexpr word most_of_workspace = 8; // there may be no room for headroom behind a huge one
    const bc_value v = window[o.cell];
    return (!o.kept || o.is_last_use) && v->count == 1 && v->is_array() && v->rank() != 0 &&
           !(v->type & (type_flag::mapped | type_flag::keep_type)) && v->item_count() >= long_enough &&
           word(v->block_words()) < ws_usable_bytes() / (most_of_workspace * sizeof(word));
}

// x,y and x⍪y in x itself, and n↓y in y, as if these were assigned to. False: nothing has changed.
[[gnu::noinline]] bool change_argument(const bc_instruction* in, bc_value* window) {
    const bool drops = in->function == token::down;
    if (!drops && in->function != token::comma && in->function != token::table) return false;
    const bc_operand changed = drops ? in->y : in->x, other = drops ? in->x : in->y;
    if (!may_become_answer(changed, window) || !window[other.cell].is_array()) return false;
    if (in->f.present() && !is_running(window[in->f.cell].boxed())) return false;
    // The cheap way writes into the block where it stands. Only if that refuses is the array taken
    // out of its cell and given to the general routines, which say whether they changed it.
    bool done = !drops && put_behind(window[changed.cell].get(), window, other);
    if (!done) {
        reg.right.value = bc_box(bc_share(window[other.cell]));
        // The loan ends with this block, so the array is back in its cell before the line that
        // answers with it.
        lent_cell array{window[changed.cell]};
        done = drops ? iass_drop(array.value, reg.right)
                     : iass_append(array.value, reg.right, in->function == token::table);
    }
    clear(reg.right);
    // The cell is emptied as the answer is taken from it. Otherwise take_answer, which first
    // releases the arguments, would release the answer itself.
    return done && take_answer(in, window, std::exchange(window[changed.cell], bc_none));
}

} // namespace

bool bc_is_pure_system_function(unsigned function) {
    // The codes are looked up by name once, at the first call, and kept.
    static const std::array pure{sysfn_function_code(u"UCS"), sysfn_function_code(u"C"), sysfn_function_code(u"VFI")};
    return std::ranges::count(pure, function) != 0;
}

bool bc_is_pure(held function) {
    // Six code cells inside one another are followed. What lies below the sixth must be a plain
    // code or an array.
    constexpr unsigned deepest = 6; // deeper ones go on in the executor's loop
    return is_pure_within(function, deepest);
}

// Straight from the cells into a kernel.
bool apply_by_kernel(const bc_instruction* in, bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    const auto argument = [&](bc_operand o) {
        // The kernel gets the address of the cell and not a copy of its value, with word on
        // whether it may use the array up: it may where the operand isn't kept. The cell can be
        // read as a held because it has a pocket in it.
        return scal_argument{reinterpret_cast<held*>(&window[o.cell]), !o.kept};
    };
    bool applied = false;
    if (x.is_pocket() && y.is_pocket())
        applied = scal_by_kernel(in->function, argument(in->x), argument(in->y));
    else if (x.is_pocket() && y.is_number())
        applied = scal_by_kernel(in->function, argument(in->x), y.real(), false);
    else if (y.is_pocket() && x.is_number())
        applied = scal_by_kernel(in->function, argument(in->y), x.real(), true);
    return applied && take_answer(in, window, bc_value::of(reg.result.give()));
}

// Equality is the same from both sides, so the character may be on either; the other argument is
// what gets compared. Null if neither is a character or the function is another one.
[[gnu::noinline]] pocket* compare_with_character(unsigned function, const held& left, const held& right) {
    if (function != token::equal && function != token::not_equal) return nullptr;
    const std::int32_t x = bc_character_in(bc_value::of(left)), y = bc_character_in(bc_value::of(right));
    if (x != bc_no_character) return scal_compare_text(function, right, x);
    return y == bc_no_character ? nullptr : scal_compare_text(function, left, y);
}

// A leaner release for vectors that scal_combine_vectors has just worked on. The block goes to
// ws_free without a look at its items, so it must not be used for an array whose items are
// pockets. The cell is emptied first, so no freed pocket stays in it.
inline void done_with_vector(bc_value* window, bc_operand o) {
    if (o.kept) return;
    pocket* const vector = std::exchange(window[o.cell], bc_none).get();
    if (vector->count > 1)
        --vector->count;
    else
        ws_free(vector);
}

// The commonest work with arrays.
bool bc_combine_vectors(const bc_instruction* in, bc_value* window) {
    // The arguments are passed as references to their cells, since pockets can move while the
    // answer is made. Up to the point where there is an answer nothing is released, so false
    // leaves both for another try.
    const bc_value x = window[in->x.cell], y = window[in->y.cell]; // x is nothing if there is none
    const auto words = reinterpret_cast<const held*>(window);
    pocket* made = nullptr;
    if (x.is_pocket() && y.is_pocket()) {
        made = scal_combine_vectors(in->function, words[in->x.cell], words[in->y.cell]);
        if (made) [[likely]] {
            done_with_vector(window, in->x);
            done_with_vector(window, in->y);
            bc_assign(window[in->to], bc_value::of(made));
            map_meet_lost_page();
            return true;
        }
        // Two pockets that didn't combine as vectors may still be a text and a character scalar.
        made = compare_with_character(in->function, words[in->x.cell], words[in->y.cell]);
    } else if (!in->x.present())
        made = y.is_pocket() ? scal_map_vector(in->function, words[in->y.cell]) : nullptr;
    else if (y.is_pocket() && x.is_whole())
        made = scal_combine_with(in->function, words[in->y.cell], std::int32_t(x.integer()), true);
    else if (x.is_pocket() && y.is_whole())
        made = scal_combine_with(in->function, words[in->x.cell], std::int32_t(y.integer()), false);
    if (!made) return false;
    bc_done_with(window, in->x);
    bc_done_with(window, in->y);
    bc_assign(window[in->to], bc_value::of(made));
    map_meet_lost_page();
    return true;
}

// The ways are tried from the cheapest on: two numbers, two characters, a kernel on whole arrays,
// short vectors, and the handler for the rest and for errors. Each gives way to a later one with
// the arguments still in their cells.
bool bc_apply_scalar(const bc_instruction* in, bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    const bool dyadic = in->x.present();
    bc_value answer;
    if (y.is_number() && (!dyadic || x.is_number())) {
        // When bc.decimal is set, the quick arithmetic is passed over and the handler does the
        // work.
        if (!bc.decimal) answer = dyadic ? bc_dyadic_scalar(in->function, x, y) : bc_monadic_scalar(in->function, y);
    } else if (const std::int32_t c = bc_character_in(x);
               c != bc_no_character && bc_character_in(y) != bc_no_character) {
        if (in->function == token::equal || in->function == token::not_equal)
            answer = bc_value::whole((c == bc_character_in(y)) == (in->function == token::equal));
    } else if (dyadic && apply_by_kernel(in, window)) {
        // The answer is already in the window and the arguments are released, so nothing more may
        // be done with them.
        return true;
    } else if (!bc.decimal && dyadic != x.empty()) {
        // Pockets move when a kernel makes an answer that then doesn't fit its type.
        answer = bc_short_scalar_function(in->function, window[in->x.cell], window[in->y.cell]);
    }
    return answer.empty() ? apply_handler(in, window) : take_answer(in, window, answer);
}

// The same for the functions that move items. Null: these are no short vectors.
pocket* move_items(const bc_instruction* in, const bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    const auto words = reinterpret_cast<const held*>(window);
    const held &left = words[in->x.cell], &right = words[in->y.cell];
    if (!in->x.present()) return y.is_pocket() ? vec_apply(in->function, right) : nullptr;
    if (x.is_pocket() && y.is_pocket()) return vec_apply(in->function, left, right);
    if (x.is_whole() && y.is_pocket()) return vec_apply(in->function, std::int32_t(x.integer()), right);
    // A number may stand to the left of a vector for any function that vec_apply knows; to the
    // right of one it is taken for x,y only.
    const bool appends = in->function == token::comma && x.is_pocket() && y.is_whole();
    return appends ? vec_append(left, std::int32_t(y.integer())) : nullptr;
}

// Enough for ⊃⍋y and ⊃⍒y.
bc_value first_in_order(unsigned grade, bc_value y) {
    // The answer must fit a whole number of 32 bits, which a place in a longer array might not.
    if (!y.is_pocket() || !y->is_array() || y->item_count() > INT32_MAX || quad_ml() > 1) return bc_none;
    const auto direction = grade == token::grade_up ? grade_direction::up : grade_direction::down;
    const std::optional<word> place = grade_first(direction, y.get());
    map_meet_lost_page();
    // The place is counted from 0 and moved to the index origin. For 30 10 20 with origin 1 the
    // smallest item is at place 1, which gives 2.
    return place ? bc_value::whole(std::int32_t(*place) + bc.origin) : bc_none;
}

// Both callers write the item straight after this, before anything can look at a nested scalar
// without a proper item in it.
pocket* new_nested_scalar() { // its item is the caller's to write
    pocket* const scalar = bc_new_scalar();
    scalar->type = array_type_word(element_type::nested, 0);
    return scalar;
}

bc_value last_item(const bc_value& vector) { // as a scalar
    // The vector must not be empty, or this would wrap round to a huge index.
    const word last = vector->shape()[0] - 1;
    if (vector->is_plain() || vector->items()[last]->is_simple_scalar()) return bc_item(vector, last);
    pocket* const scalar = new_nested_scalar();
    // An item that is an array goes into a scalar of its own, to be opened by the ⊃ that follows.
    // The vector is reached through its cell here, after the allocation, and the item gets one
    // more holder.
    scalar->items()[0] = pock_share(vector->items()[last]);
    return bc_value::of(scalar);
}

// When only a part of a function's answer is asked for. None: it takes the whole.
bc_value part_of_answer(unsigned function, const bc_value& y) {
    switch (function) {
    case token::grade_up:
    case token::grade_down: return first_in_order(function, y);
    case token::depth: // for 0=≡y
        // Only whether the depth is zero is right in this answer: 0 for a number or simple scalar,
        // and 1 for everything else, however deep.
        return y.is_array() ? bc_value::whole(y.is_pocket() && !y->is_simple_scalar()) : bc_none;
    // The instruction's flag must therefore be set on no function but these and ⌽.
    default: return bc_ends_with_array(y) && quad_ml() <= 1 ? last_item(y) : bc_none; // ⊃⌽y
    }
}

// ⊂y. False: it is y itself, or a constant.
bool enclose(const bc_instruction* in, bc_value* window) {
    const bc_value y = window[in->y.cell];
    // Enclosing a simple scalar changes nothing, so no pocket is made for it; empty arrays go to
    // the primitive.
    if (!y.is_pocket() || !y->is_array() || y->is_simple_scalar() || y->item_count() == 0) return false;
    pocket* const scalar = new_nested_scalar();
    // y is taken from its cell only now, after the scalar was made, as that may have moved it. Its
    // hold passes into the scalar, so there is no argument left to release.
    scalar->items()[0] = bc_take(window, in->y).boxed();
    window[in->to] = bc_value::of(scalar);
    return true;
}

bool mixes_kinds(bc_value number, bc_value character) {
    return number.is_number() && bc_character_in(character) != bc_no_character;
}

// Goes from special cases to the general one: a part of the answer, a long argument changed in
// place, short vectors moved by a routine, enclosing, a number beside a character, unpacked short
// vectors, and at last the handler.
bool bc_apply_primitive(const bc_instruction* in, bc_value* window) {
    if (in->flag)
        if (const bc_value part = part_of_answer(in->function, window[in->y.cell]); !part.empty())
            return take_answer(in, window, part);
    // The cell looked at is the one that change_argument would change: y for a drop, x for a
    // catenation. For other functions it refuses at once.
    if (may_be_long(window[in->function == token::down ? in->y.cell : in->x.cell]) && change_argument(in, window))
        return true;
    if (vec_has(in->function))
        if (pocket* const made = move_items(in, window)) return take_answer(in, window, bc_value::of(made));
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    if (in->function == token::enclose && !in->x.present() && enclose(in, window)) return true;
    if (in->function == token::comma && (mixes_kinds(x, y) || mixes_kinds(y, x))) {
        // A number and a character need a nested or mixed result, which the strand builder makes
        // from a list of two. It takes both operands itself, so the answer is stored here without
        // take_answer.
        const bc_list_item pair[] = {{in->x, in->constant}, {in->y, in->constant, 0, true, true}};
        window[in->to] = bc_make_strand(pair, window);
        return true;
    }
    const bc_value answer = in->x.present() ? bc_short_dyadic(in->function, x, y) : bc_short_monadic(in->function, y);
    return answer.empty() ? apply_handler(in, window) : take_answer(in, window, answer);
}

// What the derived function in its register makes of short vectors.
bc_value apply_to_short(const bc_instruction* in, const bc_value* window) {
    // The caller has put the function into its register before. Trains, plain codes and a right
    // argument without a pocket give none.
    const held function = reg.function;
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    const bool derived = function.is_pocket() && function->kind() == pocket_class::code_cell;
    if (!derived || !y.is_pocket() || function->type & code_cell::train) return bc_none;
    const auto words = reinterpret_cast<const held*>(window);
    const held &left = words[in->x.cell], &right = words[in->y.cell];
    held made;
    if (x.is_pocket())
        made = op_combine_short(function, left, right);
    else if (x.bits == bc_value::whole(2).bits)
        made = op_combine_neighbours(function, right);
    return made ? bc_unbox(made) : bc_none;
}

// Runs a function that bc_is_pure has let through. False means that it has been taken back, with
// the arguments and f still in their cells.
bool bc_apply_pure(const bc_instruction* in, bc_value* window, held function) {
    reg.function = function;
    if (const bc_value answer = apply_to_short(in, window); !answer.empty()) {
        pock_release(reg.function);
        take_answer(in, window, answer);
        bc_done_with(window, in->f);
        return true;
    }
    if (!has_array_arguments(in, window)) return take_back();
    // They are lent and not taken, since the function may yet turn to APL code and the call be
    // given up.
    load_arguments(in, window, false);
    if (exec_apply_from_loop() != action::act_none) return take_back();
    take_result(in, window);
    // f's cell is released after the result is in the window.
    bc_done_with(window, in->f);
    return true;
}

// Builds a function from its form, and its parts by calling itself. The caller owns one hold on
// what it gets: new cells are its own, and values from the window or the running function are
// shared.
held bc_make_function(const bc_form& form, const bc_value* window) {
    using enum bc_form::kind;
    switch (form.is) {
    case none: return {};
    case code: return held::immediate(form.code);
    case cell:
    case array: return bc_box(bc_share(bc_peek(window, form.value)));
    case braces: return dfn_new_closure(form.code);
    // A function that refers to itself gets the dfn that is running, not a new closure.
    case self: return pock_share(held(exec_running_dfn()));
    case derived:
    case train:
    case operated: break;
    }
    // A derived function has its operator in the code field and up to two operands beside it. The
    // other forms fill three fields in turn, so in a train f g h the g replaces the code that the
    // cell was made with.
    static constexpr std::array operands{&code_cell::left, &code_cell::right};
    static constexpr std::array tines{&code_cell::left, &code_cell::code, &code_cell::right};
    temp_entry function{op_new_code_cell(held::immediate(form.code))};
    function->type |= (form.is == train ? code_cell::train : 0) | (form.complete ? code_cell::complete : 0);
    for (std::size_t i = 0; i < form.parts.size(); ++i) {
        // The part is finished before the cell is addressed. Making it may allocate and move the
        // cell, which the temporary entry keeps track of.
        const held part = bc_make_function(form.parts[i], window);
        function.value.as<code_cell>()->*(form.is == derived ? operands[i] : tines[i]) = part;
    }
    return function.give();
}

// Up to 4 items are folded step by step first and go to a kernel if that fails. From 5 on the
// kernel comes first, and up to 16 items the steps are the second try. None leaves the work, and
// any error, to the primitive. An empty vector is left to it as well.
bc_value bc_fold(unsigned function, bc_value y) {
    constexpr word few = 4, most_in_turn = 16; // a kernel takes as long as some steps
    if (!y.is_pocket() || !y->is_plain() || y->rank() != 1 || y->shape()[0] == 0) return bc_none;
    const word count = y->shape()[0];
    const auto by_kernel = [&] {
        // A single item needs no function, so the kernel isn't asked; the steps below return it as
        // it is if it is whole.
        const std::optional<double> answer = count > 1 ? op_fold_vector(function, y.get()) : std::nullopt;
        map_meet_lost_page();
        return answer ? bc_real(*answer) : bc_none;
    };
    if (count > few)
        if (const bc_value answer = by_kernel(); !answer.empty()) return answer;
    if (count <= most_in_turn && y->element() != element_type::float64) {
        word i = count - 1;
        bc_value value = bc_number_at(y.get(), y->data(), i);
        // Folds from the right, as APL does: for 10 3 2 and minus, the value is 2, then 3-2 = 1,
        // then 10-1 = 9. It stops as soon as a value isn't whole, and that value isn't used.
        while (i-- != 0 && value.is_whole())
            value = bc_dyadic_scalar(function, bc_number_at(y.get(), y->data(), i), value);
        map_meet_lost_page();
        if (value.is_whole()) return value;
    }
    // With more than a few items the kernel has already been tried.
    return count > few ? bc_none : by_kernel();
}

void bc_no_value(bc_cell cell) {
    // An empty cell for the left argument means that the function was called without one, and the
    // message says so.
    err_signal(err::value, cell == bc_window::alpha ? why::function_requires_left_argument : why::none);
}

bc_value bc_make_strand(const bc_list_item* items, bc_value* window) {
    if (const bc_value numbers = strand_of_wholes(items, window); !numbers.empty()) return numbers;
    word count = 0;
    unsigned types = 0;
    const bc_list_item* end = items;
    // The first pass finds the length and the types and takes nothing, so an empty cell raises its
    // error before the strand exists. In `2 3 x` with x 'ab', 2 3 adds two items and x one, and x
    // asks for a nested type.
    do {
        const bc_value item = bc_peek(window, *end);
        if (item.empty()) bc_no_value(end->operand.cell);
        count += end->single ? 1 : count_of(item);
        types |= type_bit(item, end->single);
    } while (!end++->last);
    const element_type type = pock_common_type(types);

    temp_entry strand{pock_new(type, 1, count)};
    for (word at = 0; items != end; ++items) {
        // The constants of a list share one cell. The entry's own has to be there before its
        // operand is taken, or the entry would get that of another.
        window[bc_window::constant] = items->constant;
        const bc_value item = bc_take(window, items->operand);
        // A number goes straight into its place. If it can't be stored there, as in a nested
        // strand, it is boxed like other values below.
        if (item.is_number() && bc_put_number(strand.get(), at, item)) {
            ++at;
        } else if (items->single && type == element_type::nested) {
            // Boxed before the strand's items are addressed, since boxing may allocate and move
            // the strand. The strand then owns the reference.
            const held boxed = bc_box(item);
            strand->items()[at++] = boxed;
        } else {
            // A part that joins in is held until its items are copied, and moves the place on by
            // its whole length, which may be 0.
            temp_entry from{bc_box(item)};
            const word length = from->item_count();
            pock_copy_items(strand, at, from, 0, length);
            at += length;
        }
    }
    return bc_value::of(strand.give());
}

void bc_take_lists(index_lists& lists, const bc_list_item* index, bc_value* window) {
    do {
        temp_entry& list = lists.add();
        // As in a strand, the one cell for constants is filled anew for each index before it is
        // taken.
        window[bc_window::constant] = index->constant;
        list.value = bc_box(bc_take(window, index->operand));
    } while (!index++->last);
}

bool bc_index(const bc_instruction* in, const bc_list_item* indices, bc_value* window) {
    const bc_value array = window[in->x.cell];
    if (!array.is_array()) return false;
    // Single whole numbers within a simple array are read directly. An index that is out of range
    // fails here and reaches idx_select_values below, which deals with it.
    if (word position; array.is_pocket() && array->is_plain() && position_of(array.get(), indices, window, position)) {
        // The item is read before the array is released, which may free it. The indices are bare
        // numbers and need no release.
        const bc_value item = bc_item(array, position);
        bc_done_with(window, in->x);
        window[in->to] = item;
        map_meet_lost_page();
        return true;
    }
    if (const bc_value items = indices->last ? bc_short_index(array, bc_peek(window, *indices)) : bc_none;
        !items.empty()) {
        bc_done_with(window, in->x);
        bc_done_with(window, indices->operand);
        window[in->to] = items;
        map_meet_lost_page();
        return true;
    }
    // The general selection reads the array from the left register and the indices from the lists,
    // and leaves its answer in the result register. Both have been taken from their cells, so
    // there is nothing to release in the window.
    reg.left.value = bc_box(bc_take(window, in->x));
    index_lists lists;
    bc_take_lists(lists, indices, window);
    idx_select_values(lists);
    map_meet_lost_page();
    clear(reg.left);
    clear(reg.right);
    window[in->to] = bc_unbox(reg.result.give());
    return true;
}

// Stores at one position in place, or through a copy if others hold the array or its type is too
// narrow; then a few numbers at a few places; then by the general routines. False leaves the
// assignment to be done elsewhere.
bool bc_store_item(const bc_instruction* in, const bc_activation* a) {
    pocket* const array = pocket_to_change(in, a);
    if (!array) return false;
    bc_value* const window = a->window;
    const bc_list_item* const indices = &a->routine->program->lists[in->list];
    bc_value value = window[in->y.cell];
    const bool in_place = bc_may_change(array), in_copy = !in->flag && !(array->type & type_flag::mapped);
    if (word position; (in_place || in_copy) && position_of(array, indices, window, position)) {
        if (in->function != 0) {
            // For a modified assignment such as a[i]+←v the new item is worked out first. None,
            // for an old item or a value that is no number, makes both stores below refuse.
            const bc_value old = number_at(array, position);
            value =
                old.empty() || !value.is_number() || bc.decimal ? bc_none : bc_dyadic_scalar(in->function, old, value);
        }
        if (in_place && put_item(array, position, value)) {
            // The new item may have replaced the one that needed this type, as when 300 becomes 3,
            // so the array no longer counts as squeezed.
            array->type &= ~type_flag::squeezed;
            bc_done_with(window, in->y);
            return true;
        }
        if (in_copy && value.is_number()) { // others hold the array, or it needs another type
            // Boxed before the variable's array is lent, so that nothing needs to be allocated for
            // the value during the change.
            temp_entry number{bc_box(value)};
            change_variable(in, a, [&](slot& changed) { iass_store_one(changed, position, number); });
            bc_done_with(window, in->y);
            return true;
        }
    } else if (in->function == 0 && !in->flag && indices->last && bc_may_change(array) &&
               put_numbers(array, bc_peek(window, *indices), value)) {
        array->type &= ~type_flag::squeezed;
        bc_done_with(window, in->y);
        bc_done_with(window, indices->operand);
        return true;
    }
    // Picks, joins and enclosed indices name single items by a path, which the other function
    // follows.
    if (in->flag || in->function == token::comma || !are_simple(indices, window)) return bc_store_selected(in, a);
    // A modification that the single position above couldn't do isn't done here. From the next
    // line on the value and the indices leave their cells, so there is no false after it.
    if (in->function != 0 || !value.is_array()) return false;
    temp_entry stored{bc_box(bc_take(window, in->y))};
    index_lists lists;
    bc_take_lists(lists, indices, window);
    change_variable(in, a, [&](slot& changed) { idx_store_selected(changed, lists, bc.origin, stored); });
    return true;
}

bool bc_is_changeable(const bc_instruction* in, const bc_activation* a) { return pocket_to_change(in, a); }

namespace {

// The way to an item as the store's routines take it: a position in each array, counted from 1.
struct item_path {
    std::int64_t steps[bc_short::most];
    word count = 0;
};

// The whole numbers that say where an item is: a list of them, a vector or, in brackets, an enclosed one.
bool read_places(const bc_list_item* item, const bc_value* window, bool in_brackets, bc_short& places) {
    if (const bc_value only = bc_peek(window, *item); item->last && only.is_pocket()) {
        const bool is_enclosed = only->is_array() && only->is_nested() && only->rank() == 0;
        if (!only->is_array() || is_enclosed != in_brackets) return false;
        return places.read(in_brackets ? bc_value::of(only->items()[0]) : only) && !places.is_text;
    }
    do {
        const bc_value number = bc_peek(window, *item);
        if (!number.is_whole() || places.count == bc_short::most) return false;
        places.items[places.count++] = std::int32_t(number.integer());
    } while (!item++->last);
    return true;
}

bool find_indexed(const pocket* array, const bc_short& places, item_path& path) {
    // Each axis needs its index, so a path to a whole row is refused.
    if (places.count == 0 || places.count != array->rank()) return false;
    word position = 0;
    for (word axis = 0; axis < places.count; ++axis) {
        const word length = array->shape()[axis], i = word(std::int64_t(places.items[axis]) - bc.origin);
        if (i >= length) return false;
        position = position * length + i;
    }
    // However many axes there are, an index makes one step: the position in ravel order, counted
    // from 1. With shape 3 4 and origin 1 the places 2 3 give 1×4+2 = 6, so the step is 7.
    path.steps[path.count++] = std::int64_t(position) + 1;
    return true;
}

// Each place goes one level deeper and makes a step of its own: in (1 2)(3 4) the places 2 1 lead
// to the 3 by the steps 2 and 1. Levels on the way must be nested vectors, and the last one a
// vector. No places at all give false.
bool find_picked(const pocket* array, const bc_short& places, item_path& path) {
    for (word step = 0; step < places.count; ++step) {
        const word i = word(std::int64_t(places.items[step]) - bc.origin);
        if (!array->is_array() || array->rank() != 1 || i >= array->shape()[0]) return false;
        path.steps[path.count++] = std::int64_t(i) + 1;
        if (step + 1 == places.count) return true;
        if (!array->is_nested()) return false;
        array = array->items()[i].get();
    }
    return false;
}

bc_value number_at(const pocket* array, const item_path& path) {
    // Goes down by all steps but the last, which is the position in the innermost array. The path
    // must have at least one step, as it has after a successful find.
    for (word step = 0; step + 1 != path.count; ++step) array = array->items()[path.steps[step] - 1].get();
    return number_at(array, word(path.steps[path.count - 1] - 1));
}

// The commonest picks: nobody else holds the arrays on the way, and the last one stays of its kind.
bool store_picked(pocket* array, const item_path& path, bc_value value) {
    for (word step = 0;; array = array->items()[path.steps[step++] - 1].get()) {
        // Tested at every level from the top, because an array shared anywhere on the way would
        // show the change to its other holders too.
        if (array->count != 1 || array->type & (type_flag::mapped | type_flag::keep_type)) return false;
        if (step + 1 != path.count) continue;
        const word position = word(path.steps[step] - 1);
        if (array->is_plain()) {
            array->type &= ~type_flag::squeezed;
            return put_item(array, position, value);
        }
        // A nested array gets proper arrays here; scalars and bare numbers are left to the general
        // store.
        if (!value.is_pocket() || value->rank() == 0) return false;
        // The old item is released only when the new one is in its place, so the array at no time
        // points to a pocket that is gone.
        held old = std::exchange(array->items()[position], bc_share(value).boxed());
        pock_release(old);
        return true;
    }
}

// What a single value gives to each place that it is assigned to.
held item_of_single(bc_value value) {
    // An enclosed array gives what it encloses, anything else itself. The caller owns one hold in
    // both cases.
    return value.is_pocket() && value->is_nested() ? pock_share(value->items()[0]) : bc_box(bc_share(value));
}

} // namespace

// Assigns to one item found by a path: by pick if the flag is set, otherwise by index. The value
// is stored, put through a function with the old item, or joined to it. Each refusal comes before
// the variable is changed and before a cell is released.
[[gnu::noinline]] bool bc_store_selected(const bc_instruction* in, const bc_activation* a) {
    pocket* const array = pocket_to_change(in, a);
    bc_value* const window = a->window;
    const bc_list_item* place = &a->routine->program->lists[in->list];
    const bool joins = in->function == token::comma || in->function == token::table,
               in_brackets = in->op != bc_op::store_selected && !in->flag;
    const bool modifies = in->function != 0 && !joins;
    bc_value value = window[in->y.cell];
    bc_short numbers;
    item_path path;
    if (!array || !value.is_array() || (modifies && (!value.is_number() || bc.decimal))) return false;
    // An index assignment gives one item, so here a value with axes of its own is refused; a pick
    // may store such a value whole.
    if (!in->flag && value.is_pocket() && value->rank() != 0) return false;
    if (!read_places(place, window, in_brackets, numbers)) return false;
    if (!(in->flag ? find_picked(array, numbers, path) : find_indexed(array, numbers, path))) return false;
    if (modifies) {
        const bc_value old = number_at(array, path);
        value = old.empty() ? bc_none : bc_dyadic_scalar(in->function, old, value);
        if (value.empty()) return false;
    }

    const auto done = [&] {
        bc_done_with(window, in->y);
        // This moves the place along the list, so it can be called once only.
        do bc_done_with(window, place->operand);
        while (!place++->last);
        return true;
    };
    if (in->flag && !joins && store_picked(array, path, value)) return done();

    reg.right.value = in->flag ? bc_box(bc_share(value)) : item_of_single(value);
    const auto join = [&](slot& item) {
        // The item is extended in place if that can be done. Otherwise the catenation's handler
        // makes a new one from the registers, and the slot takes it over.
        if (op_catenate_assign(item, in->function == token::table)) return;
        reg.left.share(item.value);
        if (handler_table[in->function].dyadic() != action::act_none) err_signal(err::nonce);
        item.take(reg.result);
        clear(reg.left);
    };
    change_variable(in, a, [&](slot& changed) {
        // An item directly in a nested array that nobody shares can be lent out of it and extended
        // by itself. Any other one is reached by its whole path.
        const bool in_own_item = joins && path.count == 1 && changed->is_nested() && pock_is_private(changed.get());
        if (held* const item = in_own_item ? &changed->items()[path.steps[0] - 1] : nullptr;
            item && (*item)->is_array()) {
            lent_value own(changed, item);
            join(own.value); // which makes no single item of it
        } else if (joins) {
            iass_change_at_path(changed, path.steps, path.count, join);
        } else {
            iass_store_at_path(changed, path.steps, path.count, reg.right);
        }
    });
    clear(reg.right);
    return done();
}

// Joins y to a variable, by the cheapest way that applies: behind the array in its own block, as a
// short vector made anew, or by the general catenation. False means that y or the variable is not
// an array.
bool bc_append(const bc_instruction* in, const bc_activation* a) {
    if (!a->window[in->y.cell].is_array()) return false;
    // A variable that is a bare number gets a pocket first, as pocket_to_change would find nothing
    // to change in it.
    if (bc_value& own = a->window[in->own]; bc_is_in_own_cell(in, a) && own.is_number())
        own = bc_value::of(bc_box(own));
    const bc_value value = a->window[in->y.cell]; // not before the box, which may have moved it
    pocket* const vector = pocket_to_change(in, a);
    if (!vector) return false;
    if (put_behind(vector, a->window, in->y)) {
        bc_done_with(a->window, in->y);
        return true;
    }
    // Longer ones get some room for the next items, and a hashed array keeps its table.
    const bool is_short = vector->rank() == 1 && vector->shape()[0] <= 1 && !(vector->type & type_flag::mapped);
    if (is_short && !hash_array_cell_of(vector) &&
        take_changed(in, a, bc_short_dyadic(token::comma, bc_value::of(vector), value)))
        return true;
    reg.right.value = bc_box(bc_share(value));
    // The right register holds the value during this. If the catenation can't be done in the slot,
    // the handler makes a new array from both registers and the slot takes that.
    change_variable(in, a, [&](slot& array) {
        if (op_catenate_assign(array, in->function == token::table)) return;
        reg.left.share(array.value);
        if (handler_table[in->function].dyadic() != action::act_none) err_signal(err::nonce);
        array.take(reg.result);
        clear(reg.left);
    });
    clear(reg.right);
    bc_done_with(a->window, in->y);
    return true;
}

// Whether a value is the variable's own array, which nobody else holds. Then it is only the variable's.
bool give_back(const bc_instruction* in, const bc_activation* a, bc_value& read) {
    constexpr word holders = 2; // the variable, and the cell that it has been read into
    if (!read.is_pocket() || read->count != holders || read->type & (type_flag::mapped | type_flag::keep_type))
        return false;
    // The variable must still have the very array that was read. If it has been assigned since,
    // the second holder is someone else.
    if (!read->is_array() || read->rank() == 0 || (in->flag && !bc_is_in_own_cell(in, a)) ||
        pocket_to_change(in, a) != read.get())
        return false;
    // The count goes from 2 to 1 and the cell is emptied. From here on a caller that changes
    // nothing has to read the variable again, which change_by does.
    --std::exchange(read, bc_none)->count;
    return true;
}

// The variable's array is changed by the value. False: it is not, and has been read again.
bool change_by(const bc_instruction* in, const bc_activation* a, bc_operand value, bc_operand read,
               const auto& change) {
    bool changed = false;
    reg.right.value = bc_box(bc_share(a->window[value.cell]));
    change_variable(in, a, [&](slot& array) { changed = change(array); });
    clear(reg.right);
    // Without a change the emptied cell gets the variable's array again, so that the ordinary way
    // finds both arguments. The array is looked up anew, since it may have moved.
    if (changed)
        bc_done_with(a->window, value);
    else
        a->window[read.cell] = bc_share(bc_value::of(held(pocket_to_change(in, a))));
    return changed;
}

bool bc_extend(const bc_instruction* in, const bc_activation* a) {
    const bc_value value = a->window[in->y.cell];
    // The value is tested first, because once the array is given back a plain false would leave
    // the read cell empty.
    if (!value.is_array() || !give_back(in, a, a->window[in->x.cell])) return false;
    // If this refuses, the read cell is still empty; change_by fills it again if its own try fails
    // as well.
    if (put_behind(pocket_to_change(in, a), a->window, in->y)) {
        bc_done_with(a->window, in->y);
        return true;
    }
    return change_by(in, a, in->y, in->x,
                     [&](slot& array) { return iass_append(array, reg.right, in->function == token::table); });
}

namespace {

// A long queue of small numbers would move up at each step. After some moves it goes on in a type of whole words, which
// stay where they are, if the heap may grow by as much.
void widen_queue(const bc_instruction* in, slot& array, bc_value dropped) {
    using enum element_type;
    constexpr unsigned moves_at_least = 16;
    const element_type type = array->element();
    if (array->rank() != 1 || type < int8 || type > int32 || !dropped.is_whole() || dropped.integer() <= 0) return;
    // If the dropped items fill whole words, the rest needn't move. Four items of int16 are 8
    // bytes and are fine; one item is 2 bytes and counts as a move.
    if (info_of(type).bytes * word(dropped.integer()) % sizeof(word) == 0) return;
    // The count is kept with the instruction, so a queue is widened at one move in sixteen and not
    // at the first. In float64 an item is a whole word, and later drops return at the type test
    // above.
    if (++in->cached % moves_at_least != 0) return;
    if (ws_may_grow_by(word(pock_words_needed(float64, 1, array->shape()[0])))) pock_coerce_slot(array, float64);
}

} // namespace

bool bc_change_front(const bc_instruction* in, const bc_activation* a) {
    const bc_value value = a->window[in->x.cell], read = a->window[in->y.cell];
    // A short array of numbers is copied faster than it is changed, above all where its items have to move up.
    const std::int64_t worth_it = in->function == token::down ? 1 << 7 : 1 << 11; // words
    // A simple array must have at least 128 words for a drop and 2048 for a prepend. The limit
    // isn't applied to nested arrays.
    if (!value.is_array() || !read.is_pocket() || (read->is_plain() && read->block_words() < worth_it)) return false;
    // Comes after the other tests, as from here on the read cell is empty until change_by has
    // ended.
    if (!give_back(in, a, a->window[in->y.cell])) return false;
    return change_by(in, a, in->x, in->y, [&](slot& array) {
        if (in->op == bc_op::short_queue) widen_queue(in, array, value);
        return in->function == token::down ? iass_drop(array, reg.right) : iass_prepend(array, reg.right);
    });
}

bool bc_replace_variable(const bc_instruction* in, const bc_activation* a) {
    if (!a->window[in->y.cell].is_array()) return false;
    if (bc_is_in_own_cell(in, a)) {
        // A variable without an array in its cell is refused, and the value stays where it is.
        if (!a->window[in->own].is_array()) return false;
        bc_assign(a->window[in->own], bc_take(a->window, in->y));
    } else {
        symtab_entry* const entry = array_to_change(in, a);
        if (!entry) return false;
        bc_store(entry, bc_take(a->window, in->y));
    }
    return true;
}

// For a variable changed by a function, as in x f← y. Short vectors are worked out at once;
// otherwise the function is built and run with the variable's name as its left argument, so no
// answer is stored here.
bool bc_modify(const bc_instruction* in, const bc_activation* a) {
    const symtab_entry* const entry = array_to_change(in, a);
    bc_value x = entry ? bc_value::of(entry->value) : bc_none, y = a->window[in->y.cell];
    if (!entry || !y.is_array()) return false;
    const bc_form& form = a->routine->program->forms[in->list];
    // For f⍨ the arguments change places, as the short way below knows the plain function only.
    if (form.parts[0].is_derived_by(token::commute)) std::swap(x, y);
    // An array that may not be changed in place might have a hash table, which a new short vector
    // would lose, so such a one goes the long way.
    const bool may_be_hashed = entry->value.is_pocket() && !bc_may_change(entry->value.get());
    if (!may_be_hashed && take_changed(in, a, bc_short_dyadic(in->function, x, y))) return true;
    reg.function = bc_make_function(form, a->window);
    // y is read from its cell again, since building the function may have moved it.
    reg.right.value = bc_box(bc_share(a->window[in->y.cell]));
    reg.left.share(array_to_change(in, a));
    exec.modes.result_expected = 0;
    const action go = exec_apply_from_loop();
    // Set back before the outcome is looked at, so that it holds on both ways out.
    exec.modes.result_expected = 1;
    if (go != action::act_none) return take_back();
    bc_done_with(a->window, in->y);
    return true;
}

// Bare numbers and scalars of whole numbers are compared by their bits, then two characters by
// their codes. The rest goes to the ≡ primitive through the registers. The cells keep their
// values.
bool bc_match(bc_value x, bc_value y) {
    if (const bc_value left = as_number(x), right = as_number(y); bc_both_whole(left, right))
        return left.bits == right.bits;
    if (const std::int32_t c = bc_character_in(x), d = bc_character_in(y); c != bc_no_character && d != bc_no_character)
        return c == d;
    if (x.is_pocket()) reg.left.share(x.boxed()); // before a number's pocket is made
    if (y.is_pocket()) reg.right.share(y.boxed());
    if (x.is_number()) reg.left.value = bc_box(x);
    if (y.is_number()) reg.right.value = bc_box(y);
    if (handler_table[token::depth].dyadic() != action::act_none) err_signal(err::nonce);
    clear(reg.left);
    clear(reg.right);
    return bc_unbox(reg.result.give()).integer() != 0;
}

bool bc_has_items(bc_value y, word count) {
    // A single number serves for any count. Any other value is looked into, so y must not be
    // empty.
    if (y.is_number()) return true;
    if (!y->is_array() || y->rank() != 1 || y->shape()[0] != count) return false;
    // Each item of a nested vector must be something that can be stored by itself; simple items
    // are.
    return y->is_plain() ||
           std::all_of(y->items(), y->items() + count, [](held item) { return bc_is_storable(bc_value::of(item)); });
}

// The answer has a hold of its own, so the array may be released afterwards, as bc_index does.
bc_value bc_item(const bc_value& array, word index) {
    if (!array.is_pocket()) return array;
    if (!array->is_array()) return bc_share(array);
    // An array of one item gives it for every index: item 3 of a one-item vector 7 is 7. The
    // caller must see to it that other indices are in range.
    if (array->rank() != 1 ? array->item_count() == 1 : array->shape()[0] == 1) index = 0;
    if (array->is_nested()) return bc_read(array->items()[index].get());
    const bc_value number = bc_number_at(array.get(), array->data(), index);
    map_meet_lost_page();
    if (!number.empty()) return number;
    if (bc_character_at(array.get(), index) != bc_no_character) return character_scalar(array.get(), index);
    // For items that are neither a number nor a character known above. The array is held while the
    // item is made, which may allocate.
    const temp_entry keep{pock_share(array.boxed())};
    return bc_unbox(pock_item_at(keep, index));
}

} // namespace zalvor
