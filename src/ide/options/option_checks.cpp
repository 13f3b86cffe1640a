/*
 * Tests the text typed for an option and gives back the message to show, or an empty string if
 * there is nothing to object to. cfg_fault_in_entry chooses the test by the kind of the row. The
 * limits come from the row, except that a size has its upper limit from the table of units.
 */
#include "ide/options/option_checks.h"

#include "codes/sysname.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <iterator>

namespace zalvor {

namespace {

constexpr char crlf[] = "\r\n";

std::string range_fault(const option_row& row, const std::string& value) {
    const std::string least = std::to_string(row.least), most = std::to_string(row.most);
    const std::string start = "The value specified (" + value + ") for " + std::string(row.name) + " is not ";
    // Limits that differ by one leave just two values, so both are named: 0 and 1, say. The
    // difference is taken in 64 bits, where it can't overflow.
    return std::int64_t(row.most) - row.least == 1
               ? start + "valid." + crlf + "The permitted values are " + least + " and " + most
               : start + "within the allowed range." + crlf + "The permitted range is " + least + " to " + most;
}

std::string fault_in_number(const option_row& row, const std::string& entry) {
    std::int32_t value = 0;
    const char* const end = entry.data() + entry.size();
    const auto [stopped, fault] = std::from_chars(entry.data(), end, value);
    // The whole entry must be used up: "12x" stops at the x and is refused. An empty entry, a
    // leading blank or a plus sign fails in from_chars itself.
    const bool is_number = fault == std::errc() && stopped == end;
    // For this one option -1 is taken even if it lies outside the row's limits.
    const bool is_unlimited = row.obeyed == &session_options::longest_plain_number && value == -1;
    if (!is_number || ((value < row.least || value > row.most) && !is_unlimited)) return range_fault(row, entry);
    if (row.name == "default_fr" && value != binary_floats && value != decimal_floats)
        return "The value " + entry + " is not valid for " + std::string(row.name) + "." + crlf +
               "Permitted values are 645 or 1287";
    return {};
}

std::string fault_in_decimal(const option_row& row, const std::string& entry) {
    char* stopped = nullptr;
    const double value = std::strtod(entry.c_str(), &stopped);
    // An empty entry needs its own test, since strtod stops at the end there too. "nan" is read as
    // a number but fails both comparisons below.
    const bool is_number = !entry.empty() && *stopped == 0;
    return is_number && value >= row.least && value <= row.most ? "" : range_fault(row, entry);
}

// A number of kilobytes, or one with a unit: 64M, 64MB, 2g. `most` is always a little less than 16 EB: 64 bits can't
// count more bytes.
struct size_unit {
    char letter;
    std::uint64_t most, kilobytes; // the greatest number with this unit; kilobytes in one, or 0: no number is too small
};
// K must stay first: an entry without a unit takes the first line.
constexpr size_unit size_units[] = {
    {'K', 18013272609575141, 1},
    {'M', 17591086532788, 1024},
    {'G', 17178795442, 0},
    {'T', 16776167, 0},
    {'P', 16382, 0},
    {'E', 15, 0},
};

std::string fault_in_size(const option_row& row, const std::string& entry) {
    const std::string name(row.name);
    const auto is_digit = [](char c) { return c >= '0' && c <= '9'; };
    const auto unit_at = std::ranges::find_if_not(entry, is_digit);
    std::string unit(unit_at, entry.end());
    // The cast matters because toupper is undefined for negative values, which a char outside
    // ASCII can have.
    for (char& c : unit) c = char(std::toupper(std::uint8_t(c)));
    const bool has_bytes = unit.size() == 2 && unit[1] == 'B';
    const auto of = unit.empty() ? std::begin(size_units) : std::ranges::find(size_units, unit[0], &size_unit::letter);
    // Refuses "64X" for its letter, "64MX" for what follows it, and "-1" because the minus sign is
    // read as a unit.
    if (of == std::end(size_units) || (unit.size() > 1 && !has_bytes))
        return entry + " is an invalid entry for " + name + "." + crlf;

    std::uint64_t number = 0;
    const auto [stopped, fault] = std::from_chars(entry.data(), entry.data() + (unit_at - entry.begin()), number);
    // Overflow has to be tested by itself: from_chars then leaves `number` at 0, which the
    // comparison would let through.
    const bool too_large = fault == std::errc::result_out_of_range || number > of->most;
    // `least` counts kilobytes. If it is 4096, M gives 4096 / 1024 = 4, so 3M is too small and 4M
    // isn't. The test for 0 comes first and prevents a division by zero.
    const bool too_small = of->kilobytes != 0 && number < std::uint64_t(row.least) / of->kilobytes;
    if (!too_large && !too_small) return {};
    return "The " + name + " entry " + entry + " is invalid.  It is not within the allowed range of " +
           std::to_string(row.least) + " KB to 15 EB.";
}

} // namespace

std::string cfg_fault_in_entry(const option_row& row, const std::string& entry) {
    switch (row.kind) {
    case option_kind::whole_number:
    case option_kind::zero_or_one: return fault_in_number(row, entry);
    case option_kind::decimal: return fault_in_decimal(row, entry);
    case option_kind::size: return fault_in_size(row, entry);
    default: return {};
    }
}

} // namespace zalvor
