/*
 * Measures how often and how long functions, idioms and some inner steps of the interpreter run,
 * and writes the sums to a comma-separated file. A begin function builds a key from the registers,
 * finds or adds its statistic, starts the clock and returns a level; sysfn_aplmon_end adds the
 * time if nothing has begun since. Time between measurements and the cost of measuring are summed
 * separately. All of it lives in `running`, which sysfn_aplmon_set_file reports and replaces
 * whenever the file changes.
 */
#include "core/watch/aplmon.h"

#include "arrays/select/selassi.h"
#include "codes/sysname.h"
#include "core/assign.h"
#include "core/doors/bytecode.h"
#include "core/doors/external.h"
#include "runtime/clocks.h"
#include "runtime/files/file_io.h"
#include "runtime/files/replacement.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>
#include <vector>

namespace zalvor {

bool aplmon_active = false;

namespace {

namespace label { // beside the codes of tokens
// Codes from first_category on index category_names: 513 is its first entry, 514 its second.
enum : unsigned {
    total = 432,
    measurement_time,
    unmeasured_time,
    indexing,
    reach_indexing,
    indexed_assignment,
    selective_assignment,
    processor_call,
    native_call,
    stranding,
    non_primitive = 512,
    first_category,
};
}

// In the order of aplmon_category. Strands and indexing, its last two, have labels of their own above.
constexpr const char* category_names[] = {"selassi pre-scan", "tradfn init", "control structures"};

// Must be in ascending order of code, because token_text searches it by halves.
constexpr struct token_name {
    unsigned code;
    const char* text;
} token_names[] = {
#include "core/watch/aplmon_names.inc"
};

// These continue the numbering of the element types, so one number tells every kind apart and
// type_text can test for the range.
enum : unsigned { reference_type = element_type_count, function_type, no_type };
constexpr unsigned no_rank = max_rank + 1;
// An array of 7 items belongs to the class that begins with 5, as the next begins with 10. The
// index of the class goes into the key.
constexpr word size_classes[] = {0,      1,       2,         5,          10,          100,          1000,
                                 10'000, 100'000, 1'000'000, 10'000'000, 100'000'000, 1'000'000'000}; // their least
constexpr unsigned no_size = std::size(size_classes);

// The defaults stand for an argument that is absent or can't be classified; they leave its columns
// blank.
struct argument_kind {
    unsigned type = no_type, rank = no_rank, size = no_size;
};

// In the order of the report's columns: the left one of each pair first.
using aplmon_stat_key = std::array<unsigned, 9>;
// Each names the index where its group begins, and a group ends where the next begins: types are 3
// and 4, ranks 5 and 6. The loops of report_line and the prefixes in sysfn_aplmon_report depend on
// this.
enum key_part : unsigned { function = 0, operands = 1, types = 3, ranks = 5, sizes = 7 };

struct statistic {
    aplmon_stat_key key;
    word hits = 0;
    double seconds = 0;
};

double read_clock() { return rt_timer_seconds(timer_kind::best_elapsed); }

struct monitor {
    std::string path;
    std::vector<statistic> found; // as they were first seen
    // Holds indices into `found`, which stay right when that vector grows and moves its elements.
    std::map<aplmon_stat_key, std::size_t> places;
    std::size_t current = 0;
    aplmon_level level = 0;
    // The order matters: last_end starts from file_start, so the first gap is counted from the
    // moment the monitor was made.
    double file_start = read_clock(), start = 0, last_end = file_start;
    double overhead = 0, unmeasured = 0;
} running;

// Of a time between two readings, what they took themselves goes to the overhead.
double without_reading(double seconds) {
    constexpr double calibration_ms = 50;
    static const double reading =
        rt_timer_resolution(timer_kind::best_elapsed, calibration_ms).value_or(timer_precision{}).resolution;
    // Never more than the time itself: if a reading takes longer than the measured span, the whole
    // span goes to the overhead and 0 is returned, not a negative time.
    const double cost = std::min(seconds, reading);
    running.overhead += cost;
    return seconds - cost;
}

argument_kind sysfn_aplmon_classify(held value) {
    // The proxy is resolved before the name, since its target may itself be a name whose value is
    // wanted.
    if (value.is(pocket_class::context)) value = value.as<selassi_proxy>()->target;
    if (value.is(pocket_class::name)) value = value.as<symtab_entry>()->value;
    if (!value.is_pocket() || value->kind() == pocket_class::cell) return {};
    // Something that isn't an array has rank 0 and no size.
    if (!value->is_array()) return {ns_is_reference(value) ? reference_type : function_type, 0};
    // Finds the first class that begins above the count, so the one before it holds the count. For
    // 7 items that is the class of 10 at index 4, and 3 is noted; for 0 items it is index 1,
    // giving 0.
    const auto above = std::ranges::upper_bound(size_classes, value->item_count());
    return {unsigned(value->element()), value->rank(), unsigned(above - size_classes - 1)};
}

unsigned code_of(held function) {
    return function.is_pocket() ? unsigned(label::non_primitive) : unsigned(function.bits);
}

aplmon_stat_key key_of(unsigned code, held left_argument, held right_argument, unsigned left_operand = 0,
                       unsigned right_operand = 0) {
    const argument_kind left = sysfn_aplmon_classify(left_argument), right = sysfn_aplmon_classify(right_argument);
    return {code, left_operand, right_operand, left.type, right.type, left.rank, right.rank, left.size, right.size};
}

aplmon_stat_key key_of_application() {
    unsigned code = code_of(reg.function), left_operand = 0, right_operand = 0;
    held left_argument = reg.left.value;
    // Tested before the general case of a pocket, so that calls of external functions get labels
    // of their own.
    if (exec_external_function(reg.function)) {
        code = na_is_association(reg.function) ? label::native_call : label::processor_call;
    } else if (reg.function.is_pocket()) {
        const auto cell = reg.function.as<code_cell>();
        code = code_of(cell->code);
        left_operand = code_of(cell->left);
        right_operand = code_of(cell->right);
    } else if (code == token::assign) {
        if (left_argument == iass_already_stored) code = label::indexed_assignment;
        // Comes after the test for an indexed store and so overrides it where both hold.
        if (selassi_is_proxy(reg.left)) code = label::selective_assignment;
        // A plain assignment is counted by what is assigned alone, whatever stood on its left.
        if (code == token::assign) left_argument = {};
    }
    return key_of(code, left_argument, reg.right.value, left_operand, right_operand);
}

aplmon_stat_key key_of_category(aplmon_category category) {
    switch (category) {
    case aplmon_category::strand: return key_of(label::stranding, reg.result.value, reg.left.value);
    case aplmon_category::indexing: {
        const bool reaches = reg.right.is_pocket() && reg.right->is_nested();
        return key_of(reaches ? label::reach_indexing : label::indexing, reg.left.value, reg.right.value);
    }
    // Here only the category counts, so all argument columns stay blank.
    default: return key_of(label::first_category + unsigned(category), {}, {});
    }
}

std::string token_text(unsigned code) {
    if (code >= label::first_category) return category_names[code - label::first_category];
    const auto named = std::ranges::lower_bound(token_names, code, {}, &token_name::code);
    if (named != std::end(token_names) && named->code == code) return named->text;
    // An operand that isn't there gives an empty column.
    if (code == token::none) return {};
    if (code >= first_system_function && code < first_system_operator) {
        const std::u16string name =
            sysfn_name_by_code(std::uint8_t(system_function_code(code)), sysname_kind::function);
        if (!name.empty()) return "[]" + utf8_from_utf16(name.substr(1));
    }
    char digits[16];
    // Codes without a name appear in hexadecimal, with two digits up to 255 and at least four
    // above: 42 gives 0x2a, 300 gives 0x012c.
    std::snprintf(digits, sizeof digits, code <= UINT8_MAX ? "0x%02x" : "0x%04x", code);
    return digits;
}

std::string type_text(unsigned type) {
    if (type < element_type_count) return element_infos[type].name;
    if (type == reference_type) return "reference";
    return type == function_type ? "quad-OR" : "";
}

std::string size_text(unsigned size) {
    if (size == no_size) return {};
    const std::string least = std::to_string(size_classes[size]);
    // Both bounds are inclusive: index 3 gives 5<9, since the next class begins with 10. The last
    // class has no upper bound and ends in a plus sign.
    return size + 1 == no_size ? least + '+' : least + '<' + std::to_string(size_classes[size + 1] - 1);
}

std::string report_line(const statistic& s) {
    std::string line;
    for (unsigned i = function; i < types; ++i) line += token_text(s.key[i]) + ',';
    for (unsigned i = types; i < ranks; ++i) line += type_text(s.key[i]) + ',';
    for (unsigned i = ranks; i < sizes; ++i) line += (s.key[i] == no_rank ? "" : std::to_string(s.key[i])) + ',';
    for (unsigned i = sizes; i < s.key.size(); ++i) line += size_text(s.key[i]) + ',';
    return line + std::to_string(s.hits) + ',' + std::to_string(s.seconds) + '\n';
}

// By token; within one, lines that begin alike stand together, in the order in which they were first seen.
std::string sysfn_aplmon_report(double total) {
    // Numbers each beginning of a key, of length 3, 5, 7 and 9, when it is first met. If int of
    // rank 1, float, and int of rank 2 come in this order for one function, the third shares the
    // first's number for length 5, while the float has a later one; so both int lines come before
    // it.
    std::map<std::vector<unsigned>, std::size_t> first_seen;
    std::map<std::vector<std::size_t>, const statistic*> in_order;
    for (const statistic& s : running.found) {
        std::vector<std::size_t> order{s.key[function]};
        for (const std::size_t length : {std::size_t(types), std::size_t(ranks), std::size_t(sizes), s.key.size()})
            order.push_back(
                first_seen.try_emplace({s.key.begin(), s.key.begin() + length}, first_seen.size()).first->second);
        // A statistic without hits was begun, but something else began before its end. It still
        // takes part in the numbering.
        if (s.hits != 0) in_order[order] = &s;
    }
    std::string text = "token,lfn,rfn,ltype,rtype,lrank,rrank,lbound,rbound,hitcount,time\n";
    for (const auto& [order, s] : in_order) text += report_line(*s);
    for (const auto& [name, seconds] : {std::pair{label::measurement_time, running.overhead},
                                        {label::unmeasured_time, running.unmeasured},
                                        {label::total, total}})
        text += token_text(name) + ",,,,,,,,,," + std::to_string(seconds) + '\n';
    return text;
}

// Its own work is kept out of the measurement: the gap since the last end goes to `unmeasured`,
// and all from `begin` to the second reading goes to the overhead.
aplmon_level begin_with(auto find_key) {
    const double begin = read_clock();
    const aplmon_stat_key key = find_key();
    const auto [place, is_new] = running.places.try_emplace(key, running.found.size());
    if (is_new) running.found.push_back({key});
    running.current = place->second;
    running.unmeasured += without_reading(begin - running.last_end);
    running.last_end = running.start = read_clock();
    running.overhead += running.start - begin;
    // The level only rises within a run. If an outer call got 1 and an inner one 2, the inner end
    // matches and the outer one is ignored, so each measurement covers only a stretch without
    // another inside.
    return ++running.level;
}

bool write_file(const std::string& path, const std::string& text) {
    file_replacement file;
    // Committed only when the whole text has been written.
    return file.begin(path) && nf_write_all(file.file(), text.data(), text.size()) >= 0 && file.commit();
}

} // namespace

std::string sysfn_aplmon_set_file(const std::string& path) {
    if (path.empty() && !aplmon_active) return {};
    const double end = read_clock();
    // The new name is tried with an empty text first, so a bad one raises its error while the
    // current run is still untouched.
    if (!path.empty() && !write_file(path, {})) err_signal(err::file_name);
    running.unmeasured += without_reading(end - running.last_end);
    const bool failed = aplmon_active && !write_file(running.path, sysfn_aplmon_report(end - running.file_start));
    // The new monitor reads the clock as it is made, which leaves the writing of the old report
    // out of its times.
    const std::string written = std::exchange(running, {}).path;
    running.path = path;
    // Counts this monitor among the watchers at most once: starting adds 1, stopping subtracts 1,
    // and changing from one file to another adds 0.
    bc_watchers += int(!path.empty()) - int(std::exchange(aplmon_active, !path.empty()));
    // Raised only now, when the switch to the new file or to none is complete.
    if (failed) err_signal(err::file_name);
    return written;
}

void sysfn_aplmon_ws_event(ws_event event) {
    if (event == ws_event::teardown) sysfn_aplmon_set_file({});
}

aplmon_level sysfn_aplmon_begin() { return begin_with(key_of_application); }

aplmon_level sysfn_aplmon_begin_idiom(idiom which) {
    return begin_with([=] { return key_of(first_idiom + unsigned(which), reg.left.value, reg.right.value); });
}

aplmon_level sysfn_aplmon_begin_category(aplmon_category category) {
    return begin_with([=] { return key_of_category(category); });
}

void sysfn_aplmon_end(aplmon_level level) {
    if (level != running.level) return;
    running.last_end = read_clock();
    // The hit goes to the statistic that the latest begin chose; as the levels agree, that is the
    // one belonging to this end.
    ++running.found[running.current].hits;
    running.found[running.current].seconds += without_reading(running.last_end - running.start);
}

} // namespace zalvor
