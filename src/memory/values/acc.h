// Element accessors: read an array item by item in the type the caller computes in, write results in the type of
// their choice. A one-item source repeats its item, an empty one yields the fill.
//
//     acc_left, acc_right, acc_result      serve the registers of the same name in a primitive that runs no APL code
//     local_acc in(slot, value_type::int32, why::...);     everywhere else: a source that ends with its scope
//
// The cursors are addresses inside the pocket. The slot knows its accessor, so they move with the pocket, and loops may
// allocate. One accessor serves a slot at a time; storing another value in the slot ends the service.
#pragma once

#include "memory/accessor.h"
#include "memory/regs.h"

#include <array>
#include <span>
#include <vector>

namespace zalvor {

struct static_acc : pock_acc {
    constexpr static_acc() {}
};
extern static_acc acc_left, acc_right, acc_result, acc_work; // paired with the registers of the same name

// The first lets the accessor serve the slot, and the second begins to read there. The third does both, for a slot that
// may hold something else than an array: DOMAIN ERROR with the message.
void pock_acc_attach(pock_acc& acc, slot& s);
void pock_acc_open(pock_acc& acc, slot& s, value_type wanted, std::uint32_t message = 0);
void pock_acc_open_array(pock_acc& acc, slot& s, value_type wanted, std::uint32_t message = 0);

// A result of acc's element type, rank, count and shape; the caller stores values of type acc.wanted. What the slot
// held is not released.
std::uint8_t* pock_acc_new_result(pock_acc& acc, slot& s);

// An accessor that serves a slot until the end of its scope; the slot must live longer.
struct local_acc : pock_acc {
    explicit local_acc(slot& s) : local_acc(s, unattached{}) { // of an array, to read or write at the cursor
        pock_acc_attach(*this, s);
        cursor = start;
    }
    local_acc(slot& s, value_type wanted, std::uint32_t message = 0) : local_acc(s, unattached{}) {
        pock_acc_open_array(*this, s, wanted, message);
    }
    ~local_acc() {
        if (served.accessor == this) served.accessor = nullptr;
    }
    local_acc(const local_acc&) = delete;
    local_acc& operator=(const local_acc&) = delete;

  private:
    struct unattached {};
    local_acc(slot& s, unattached) : served(s) {}
    slot& served;
};

// A position in data that cannot move meanwhile, for the kernels of movs.h that allocate nothing.
struct cursor_acc : pock_acc {
    cursor_acc(element_type type, const void* data, word index = 0) {
        element = type;
        start = static_cast<std::uint8_t*>(const_cast<void*>(data));
        seek(index);
    }
};

// Makes sure the slot holds an array (cells are resolved); DOMAIN ERROR with the message otherwise.
void pock_require_array(slot& s, std::uint32_t message = 0);
void pock_require_nested(slot& s); // anything but an array becomes a nested scalar that holds it

// The item at a ravel position as a scalar pocket (or the nested item itself), with one reference for the caller.
// Of an empty array: its prototype.
held pock_item_at(const slot& s, word position);

// Short roads for arguments: every item as a whole number, of any rank and any numeric type. DOMAIN ERROR with the
// message for anything else.
std::vector<std::int64_t> pock_ints(slot& s, std::uint32_t message = 0);
std::int64_t pock_int(slot& s, std::uint32_t message = 0); // RANK or LENGTH ERROR unless there is exactly one

// The items of a simple array (not boolean) whose element type the caller knows. Good until the next allocation.
template <class T> std::span<T> pock_span(pocket* p) { return {p->data<T>(), p->item_count()}; }
template <class T> std::span<const T> pock_span(const pocket* p) { return {p->data<T>(), p->item_count()}; }

// Rows: element type read or written. Columns: value type.
template <class Cell, std::size_t Columns> using type_table = std::array<std::array<Cell, Columns>, element_type_count>;
extern const type_table<acc_step, value_type_count> acc_reader_table;
extern const type_table<acc_step, element_type_count> acc_store_table;
void rt_nop(pock_acc*);

// Errors of the conversions: the accessor's message goes with them.
[[noreturn]] void acc_signal(std::uint32_t error, const pock_acc* acc);
std::int32_t acc_float_to_int32(double x, const pock_acc* acc = nullptr); // whole within 1E¯14 of its size
std::int64_t acc_float_to_int64(double x, const pock_acc* acc = nullptr);
std::int64_t acc_float_to_int64_abs(double x, const pock_acc* acc = nullptr); // for signed64: the same answers
std::uint32_t acc_float_to_uint64(double x, word& out);                       // 0, or the error number
std::int64_t acc_dec_to_int64(decimal_value x, const pock_acc* acc = nullptr);
word acc_dec_to_uint64(decimal_value x, std::uint32_t error, const pock_acc* acc = nullptr);

} // namespace zalvor
