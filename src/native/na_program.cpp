#include "native/na_program.h"

#include "codes/err.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace zalvor {

namespace {

constexpr unsigned slot_bytes = 8;
constexpr std::uint64_t most_declared_slots = 255, most_blocks = 63, most_repeats = 16;

foreign_type number_type(const na_spec& spec) {
    using enum foreign_type;
    constexpr foreign_type with_sign[] = {int8, int16, int32, int64}, without[] = {uint8, uint16, uint32, uint64};
    if (spec.type == na_type::floating) return spec.width == sizeof(float) ? float32 : float64;
    return (spec.type == na_type::integer ? with_sign : without)[std::countr_zero(spec.width)];
}

// Appends the numbers of what is passed by value. False where the machine has no way to pass it.
bool flatten(const na_spec& spec, std::uint32_t offset, foreign_argument& numbers) {
    for (std::uint32_t i = 0; i < spec.member_items(); ++i) {
        if (spec.type == na_type::structure) {
            for (const na_spec& member : spec.members)
                if (!flatten(member, std::exchange(offset, offset + member.width * member.member_items()), numbers))
                    return false;
            continue;
        }
        if (spec.type == na_type::decimal || offset % std::min(spec.width, slot_bytes) != 0) return false;
        if (spec.type == na_type::complex)
            numbers.insert(numbers.end(), 2, foreign_type::float64);
        else
            numbers.push_back(number_type(spec));
        offset += spec.width;
    }
    return true;
}

// What counts for the limit on declarations, whatever a call then takes: an argument with a width of 8 is two slots,
// one with 16 is four, even if only an address is passed.
std::uint64_t extra_slots(const na_spec& spec) {
    if (spec.width == slot_bytes) return 1;
    return spec.width == 2 * slot_bytes ? 3 : 0;
}

std::uint64_t repeats_in(const na_spec& spec) { // arrays of structures within each other
    std::uint64_t deepest = 0;
    for (const na_spec& member : spec.members) deepest = std::max(deepest, repeats_in(member));
    return deepest + (spec.type == na_type::structure && spec.is_array);
}

void check_declared(const na_program& program) { // ⎕NA itself fails; what comes below fails in each call
    std::uint64_t slots = program.result ? extra_slots(*program.result) : 0;
    for (const na_spec& spec : program.arguments) slots += 1 + extra_slots(spec);
    if (slots > most_declared_slots) err_signal(err::limit);
    for (const na_spec& spec : program.arguments)
        if (spec.is_array && spec.direction == na_direction::by_value) err_signal(err::domain);
    if (program.result && program.result->type == na_type::structure) err_signal(err::nonce);
}

bool exceeds_limits(const na_program& program) {
    std::uint64_t slots = 0, blocks = 0;
    for (const na_spec& spec : program.arguments) {
        slots += na_is_address(spec) ? 1 : (std::uint64_t(spec.width) + slot_bytes - 1) / slot_bytes;
        blocks += spec.direction != na_direction::by_value;
        if (repeats_in(spec) > most_repeats) return true;
    }
    return slots > na_most_slots || blocks > most_blocks;
}

std::uint32_t prepare_signature(na_program& program) { // 0, or the error of every call
    if (exceeds_limits(program)) return err::limit;
    if (program.result && program.result->width > slot_bytes) return err::nonce;
    std::vector<foreign_argument> arguments;
    for (const na_spec& spec : program.arguments) {
        if (na_is_address(spec))
            arguments.push_back({foreign_type::pointer});
        else if (!flatten(spec, 0, arguments.emplace_back()))
            return err::nonce;
    }
    program.signature.emplace(program.result ? number_type(*program.result) : foreign_type::int32, arguments);
    return 0;
}

} // namespace

void na_compile_decl(na_program& program) {
    check_declared(program);
    program.refusal = prepare_signature(program);
    program.outputs =
        program.result.has_value() + unsigned(std::ranges::count_if(program.arguments, &na_spec::is_output));
}

} // namespace zalvor
