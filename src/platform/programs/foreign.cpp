/*
 * Calls functions whose types are known only at run time, and makes functions that foreign code
 * can call. The constructor of foreign_signature works out once how the arguments travel under the
 * x86-64 System V convention, and na_callout only reads that plan. Up to six integer arguments
 * with an integer result are passed directly; everything else goes through libffi. Calls from
 * foreign code arrive in entry_closure::called, which hands the numbers to the owner's function.
 * libffi keeps pointers to the type lists, so these must neither move nor change once prepared.
 */
#include "platform/programs/foreign.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <ffi.h>
#include <optional>
#include <pthread.h>

namespace zalvor {

namespace {

// The value of a foreign_type is the index, so the table must keep the order of the enumeration.
ffi_type* described(foreign_type type) {
    static ffi_type* const types[] = {&ffi_type_sint8,  &ffi_type_uint8,  &ffi_type_sint16, &ffi_type_uint16,
                                      &ffi_type_sint32, &ffi_type_uint32, &ffi_type_sint64, &ffi_type_uint64,
                                      &ffi_type_float,  &ffi_type_double, &ffi_type_pointer};
    return types[unsigned(type)];
}

// libffi wants the members as a list that ends in null. `type` points into the vector's memory, so
// the list is finished before its address is taken. Size and alignment stay 0 until ffi_prep_cif
// fills them in.
struct structure {
    std::vector<ffi_type*> members;
    ffi_type type{};

    explicit structure(const foreign_argument& of) {
        for (const foreign_type member : of) members.push_back(described(member));
        members.push_back(nullptr);
        type.type = FFI_TYPE_STRUCT;
        type.elements = members.data();
    }
};

constexpr std::size_t integer_registers = 6, float_registers = 8, register_bytes = 8;

bool is_integer(foreign_type type) { return type != foreign_type::float32 && type != foreign_type::float64; }

struct registers {
    std::size_t integers = 0, floats = 0;
    bool begins_with_float = false;
};

// None: it is passed in memory.
registers registers_of(const foreign_argument& argument) {
    // One mark for each 8 bytes, which need an integer register if any member in them is an
    // integer. {float32, float32, int32} begin at 0, 4 and 8 and end at 12: one float register,
    // then one integer register. {int64, float64, float64} ends at 24, beyond 16, and goes to
    // memory.
    bool has_integer[2] = {};
    std::size_t end = 0;
    for (const foreign_type member : argument) {
        const std::size_t size = described(member)->size, begin = (end + size - 1) / size * size;
        end = begin + size;
        if (end > std::size(has_integer) * register_bytes) return {};
        has_integer[begin / register_bytes] |= is_integer(member);
    }
    const std::size_t all = (end + register_bytes - 1) / register_bytes,
                      integers = std::size_t(has_integer[0] + has_integer[1]);
    return {integers, all - integers, !has_integer[0]};
}

// Extends by the sign or with zeros: the byte 0xff becomes -1 as int8 and 255 as uint8. Floats
// don't get here, as signatures with them go through libffi.
std::int64_t widened(foreign_type type, const void* value) {
    switch (type) {
    case foreign_type::int8: return *static_cast<const std::int8_t*>(value);
    case foreign_type::uint8: return *static_cast<const std::uint8_t*>(value);
    case foreign_type::int16: return *static_cast<const std::int16_t*>(value);
    case foreign_type::uint16: return *static_cast<const std::uint16_t*>(value);
    case foreign_type::int32: return *static_cast<const std::int32_t*>(value);
    case foreign_type::uint32: return *static_cast<const std::uint32_t*>(value);
    default: return *static_cast<const std::int64_t*>(value);
    }
}

} // namespace

struct foreign_signature::prepared {
    // A deque, because `arguments` holds the addresses of the types in it, which must not move
    // when another structure is added.
    std::deque<structure> structures;
    std::vector<ffi_type*> arguments;
    std::optional<std::size_t> halved; // the argument that is passed as two
    ffi_cif call;
    std::optional<std::vector<foreign_type>> integers; // of a function that takes and gives all in integer registers
};

foreign_signature::foreign_signature(foreign_type result, std::span<const foreign_argument> arguments)
    : prepared_(std::make_unique<prepared>()) {
    auto& [structures, types, halved, call, integers] = *prepared_;
    registers taken;
    for (const foreign_argument& argument : arguments) {
        const registers own = registers_of(argument);
        // An argument goes into registers whole or not at all. With five integers taken, a
        // structure of two goes to memory, and a later single integer still gets the sixth
        // register.
        const bool fits =
            taken.integers + own.integers <= integer_registers && taken.floats + own.floats <= float_registers;
        // libffi copies all of such a structure to where the last integer goes, and over the first float behind it.
        const bool spills = fits && taken.integers + 1 == integer_registers && own.integers == 1 && own.floats == 1 &&
                            !own.begins_with_float;
        if (fits) taken = {taken.integers + own.integers, taken.floats + own.floats};
        if (spills) {
            // After five pointers, {int64, float64} is described as arguments 5 and 6, which take
            // the sixth integer register and a float register. No integer register is left then,
            // so this happens at most once and one index is enough.
            halved = types.size();
            types.insert(types.end(), {&ffi_type_uint64, &ffi_type_double});
        } else {
            types.push_back(argument.size() == 1 ? described(argument[0]) : &structures.emplace_back(argument).type);
        }
    }
    ffi_prep_cif(&call, FFI_DEFAULT_ABI, unsigned(types.size()), described(result), types.data());

    const auto is_one_integer = [](const foreign_argument& a) { return a.size() == 1 && is_integer(a[0]); };
    // A function without arguments qualifies too, since all_of is true for an empty list.
    if (!is_integer(result) || arguments.size() > integer_registers || !std::ranges::all_of(arguments, is_one_integer))
        return;
    integers.emplace();
    for (const foreign_argument& argument : arguments) integers->push_back(argument[0]);
}

foreign_signature::~foreign_signature() = default;

void foreign_signature::na_callout(foreign_function function, void** arguments, void* result) const {
    const auto& integers = prepared_->integers;
    std::vector<void*> with_halves;
    if (const auto halved = prepared_->halved) {
        // The caller's list is one shorter than ours. With `halved` at 5 and seven types, six
        // addresses are copied, and that of the second 8 bytes goes in at index 6.
        with_halves.assign(arguments, arguments + prepared_->arguments.size() - 1);
        const auto second = static_cast<char*>(arguments[*halved]) + register_bytes;
        with_halves.insert(with_halves.begin() + std::ptrdiff_t(*halved) + 1, second);
        arguments = with_halves.data();
    }
    if (!integers) return ffi_call(&prepared_->call, function, result, arguments);
    // All six are passed whatever the count; the function doesn't look at the zeros beyond its own
    // arguments.
    std::int64_t r[integer_registers] = {};
    for (std::size_t i = 0; i < integers->size(); ++i) r[i] = widened((*integers)[i], arguments[i]);
    // A call through a variadic type also announces how many float registers are used, here none,
    // which variadic functions rely on under this convention.
    const auto of_integers = reinterpret_cast<std::int64_t (*)(std::int64_t, ...)>(function);
    const std::int64_t answer = of_integers(r[0], r[1], r[2], r[3], r[4], r[5]);
    // A narrower result lies in the low bytes; those above it carry no meaning.
    std::memcpy(result, &answer, sizeof answer);
}

namespace {

struct entry_closure {
    ffi_cif signature;
    std::vector<ffi_type*> types;
    foreign_entry run;
    void* owner;

    static void called(ffi_cif* signature, void* result, void** arguments, void* closure) {
        std::vector<std::int64_t> numbers;
        for (void* const argument : std::span(arguments, signature->nargs))
            numbers.push_back(*static_cast<const std::int64_t*>(argument));
        const auto self = static_cast<const entry_closure*>(closure);
        *static_cast<std::int64_t*>(result) = self->run(self->owner, numbers);
    }
};

} // namespace

foreign_function os_make_entry(unsigned arguments, foreign_entry run, void* owner) {
    // On the heap, since libffi keeps the addresses of this object and its signature. Moving the
    // unique_ptr into `kept` leaves them as they are.
    auto made = std::make_unique<entry_closure>(
        entry_closure{{}, std::vector<ffi_type*>(arguments, &ffi_type_sint64), run, owner});
    ffi_prep_cif(&made->signature, FFI_DEFAULT_ABI, arguments, &ffi_type_sint64, made->types.data());
    void* code = nullptr;
    // One closure has two addresses: `closure` is for writing it, `code` for calling it.
    const auto closure = static_cast<ffi_closure*>(ffi_closure_alloc(sizeof(ffi_closure), &code));
    if (!closure || ffi_prep_closure_loc(closure, &made->signature, entry_closure::called, made.get(), code) != FFI_OK)
        return nullptr;
    static auto& kept = *new std::vector<std::unique_ptr<entry_closure>>; // it may be called until the very end
    kept.push_back(std::move(made));
    return reinterpret_cast<foreign_function>(code);
}

// MXCSR holds the sticky exception flags besides the modes, so restoring it also takes back flags
// raised in between.
os_kept_rounding::os_kept_rounding() { asm volatile("stmxcsr %0; fnstcw %1" : "=m"(vector_modes_), "=m"(x87_modes_)); }

os_kept_rounding::~os_kept_rounding() { asm volatile("ldmxcsr %0; fldcw %1" : : "m"(vector_modes_), "m"(x87_modes_)); }

// Linux takes at most 15 bytes and a zero; a longer name is refused without notice, and the old
// one stays.
void os_name_thread(const char* name) { pthread_setname_np(pthread_self(), name); }

} // namespace zalvor
