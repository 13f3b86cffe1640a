/*
 * Carries out the command words that control a profile of running functions, and turns what has
 * been collected into arrays. sysfn_profile() reads the clock, has the arguments checked, and then
 * either changes the collection or asks give_report() for an answer. A report passes through three
 * stages: a snapshot of the records with times totalled up the calls, rows of either the call tree
 * or a summary by name, and a table that makes the arrays. Rows hold names as indexes, so a table
 * must get the data its rows came from. Measured timer precisions are kept between calls.
 */
#include "system/measure/quad_profile.h"

#include "codes/messages/tool_messages.h"
#include "core/functions/profile.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "spaces/modes.h"

#include <algorithm>
#include <map>

namespace zalvor {

namespace {

constexpr double ms_in_second = 1000;

// What has been collected

struct figures {
    // Own figures leave out what was called from here, inclusive ones contain it. The tree reports
    // calls, while the summary adds up counted_calls.
    word calls = 0, counted_calls = 0, own_timings = 0, inclusive_timings = 0;
    double own_seconds = 0, inclusive_seconds = 0;

    // Neither this nor add_inclusive() touches the numbers of calls, so totalling times never
    // turns calls of a line into calls of its function.
    void add_own(const figures& more) {
        own_timings += more.own_timings;
        own_seconds += more.own_seconds;
    }
    void add_inclusive(const figures& more) {
        inclusive_timings += more.inclusive_timings;
        inclusive_seconds += more.inclusive_seconds;
    }
};
// Lines are indexed by line number. After the snapshot, whole contains the figures of the lines as
// well as what was recorded for the function itself.
struct function_figures {
    figures whole;
    std::vector<figures> lines;
};

// For each record; intervals that are open count up to now.
std::vector<function_figures> sysfn_profile_snapshot(const profile_data& data, double now) {
    // This holds only if the start of an open interval has already been subtracted from seconds: 2
    // seconds done and one interval open since 10 stand as -8, and at 13 give 5. So now must come
    // from the timer that the data was collected with. Own and inclusive figures start out equal.
    const auto closed = [now](const profile_slot& slot) {
        const double seconds = slot.seconds + double(slot.open) * now;
        return figures{slot.calls, slot.counted_calls, slot.timings, slot.timings, seconds, seconds};
    };
    std::vector<function_figures> all;
    for (const profile_record& record : data.records) {
        all.push_back({closed(record.own), {}});
        std::ranges::transform(record.lines, std::back_inserter(all.back().lines), closed);
    }
    // The last record first: those of called functions stand behind their caller's, and are added to it.
    for (std::size_t i = all.size(); --i != profile_top_level;) {
        // By now the lines contain all that was called from them. With 1 second of the function's
        // own, and a line of 2 that called something taking 5, the line has 7 inclusive and the
        // function gets 3 own and 8 inclusive.
        for (const figures& line : all[i].lines) {
            all[i].whole.add_own(line);
            all[i].whole.add_inclusive(line);
        }
        const profile_record& record = data.records[i];
        // Only the inclusive figures go up to the calling line; its own time stays what it was. A
        // record without a calling line is added to none.
        if (record.calling_line != profile_no_line)
            all[record.parent].lines[record.calling_line].add_inclusive(all[i].whole);
    }
    return all;
}

// The line is profile_no_line in the row of a whole function; name is an index into the names of
// the data.
struct row {
    word depth;
    profile_index name;
    int line;
    figures of;
};

// Coverage goes by calls, the other modes by timings. As the inclusive ones are asked, a line is
// also listed for the timings of what it called.
bool is_listed(const profile_data& data, const figures& line) {
    return (data.mode == profile_mode::coverage ? line.calls : line.inclusive_timings) != 0;
}

// Walks the calls depth first with a stack of its own instead of recursion. A function stands at
// depth d, its lines at d + 1, and what they call at d + 2.
std::vector<row> sysfn_profile_tree(const profile_data& data, const std::vector<function_figures>& found) {
    struct step {
        word depth;
        profile_index record;
        int line;
    };
    std::vector<step> waiting; // the next one stands last
    for (const profile_index first : data.records[profile_top_level].children)
        waiting.push_back({0, first, profile_no_line});
    std::vector<row> rows;
    while (!waiting.empty()) {
        // A copy, since the item is removed at once and later pushes may move the vector's
        // storage.
        const auto [depth, index, line] = waiting.back();
        waiting.pop_back();
        const profile_record& record = data.records[index];
        if (line == profile_no_line) {
            rows.push_back({depth, record.name, line, found[index].whole});
            for (int n = int(record.lines.size()); n-- > 0;) waiting.push_back({depth + 1, index, n});
            continue;
        }
        if (is_listed(data, found[index].lines[line]))
            rows.push_back({depth, record.name, line, found[index].lines[line]});
        // Reached for unlisted lines too, so a call isn't lost from the tree because its line has
        // no row.
        for (const profile_index child : record.children)
            if (data.records[child].calling_line == line) waiting.push_back({depth + 1, child, profile_no_line});
    }
    return rows;
}

// The records of each name taken together. What is called within itself is included only once.
class summary {
  public:
    summary(const profile_data& data, const std::vector<function_figures>& found)
        : data_(data), found_(found), by_name_(data.names.size()) {
        // Each record is met twice: on the way in, and with leaves set once all below it is done.
        // In between, callers_ counts its caller.
        struct step {
            profile_index record;
            bool leaves;
        };
        std::vector<step> waiting;
        for (const profile_index first : data.records[profile_top_level].children) waiting.push_back({first, false});
        while (!waiting.empty()) {
            const auto [index, leaves] = waiting.back();
            waiting.pop_back();
            // Must come before add(), which asks whether the record lies within a call of the same
            // name.
            count_caller(index, leaves ? -1 : 1);
            if (leaves) continue;
            add(index);
            // Pushed beneath the children, so it comes off after them and takes back the count
            // before a sibling is met.
            waiting.push_back({index, true});
            for (const profile_index child : data.records[index].children) waiting.push_back({child, false});
        }
    }

    std::vector<row> rows() const {
        std::vector<row> rows;
        // The latest calls were met first, and the report begins with the earliest.
        for (auto name = met_.rbegin(); name != met_.rend(); ++name) {
            const function_figures& sum = *by_name_[*name];
            rows.push_back({0, *name, profile_no_line, sum.whole});
            for (std::size_t line = 0; line < sum.lines.size(); ++line)
                if (is_listed(data_, sum.lines[line])) rows.push_back({0, *name, int(line), sum.lines[line]});
        }
        return rows;
    }

  private:
    const profile_data& data_;
    const std::vector<function_figures>& found_;
    std::vector<std::optional<function_figures>> by_name_;
    std::vector<profile_index> met_;
    std::map<std::pair<profile_index, int>, int> callers_; // on the path to a record: by name and line, and by name

    // Enters or removes the caller, not the record itself: a function must not count as its own
    // caller unless it really is further up the path. Calls from the top level have no caller to
    // count.
    void count_caller(profile_index index, int by) {
        const profile_record& record = data_.records[index];
        if (record.parent == profile_top_level) return;
        const profile_index caller = data_.records[record.parent].name;
        callers_[{caller, profile_no_line}] += by;
        if (record.calling_line != profile_no_line) callers_[{caller, record.calling_line}] += by;
    }

    void add(profile_index index) {
        const profile_index name = data_.records[index].name;
        if (!by_name_[name]) met_.push_back(name);
        // The reference stays valid because by_name_ got its full size in the constructor.
        function_figures& sum = by_name_[name] ? *by_name_[name] : by_name_[name].emplace();
        const auto add_to = [&](figures& total, const figures& more, int line) {
            total.calls += more.counted_calls;
            total.add_own(more);
            if (callers_[{name, line}] == 0) total.add_inclusive(more);
        };
        const function_figures& more = found_[index];
        add_to(sum.whole, more.whole, profile_no_line);
        // Records of one name may differ in their number of lines; the sum keeps the longest.
        sum.lines.resize(std::max(sum.lines.size(), more.lines.size()));
        for (std::size_t line = 0; line < more.lines.size(); ++line)
            add_to(sum.lines[line], more.lines[line], int(line));
    }
};

// As arrays

enum column { depth, name, line, calls, own_time, inclusive_time, own_timings, inclusive_timings, column_count };

// Column numbers follow the order of the enumeration, and number() relies on everything from calls
// onwards being a figure. The data may be null if there are no rows, as only a row leads to it.
class table {
  public:
    table(const profile_data* data, std::vector<row> rows) : data_(data), rows_(std::move(rows)) {
        if (data)
            for (const std::u16string& text : data->names) names_.push(pock_from_wstr(text));
    }

    // Row after row, from column first to the last. The summary has 7 columns from name on, so i =
    // 9 is row 1, column 1 + 2, its calls.
    held matrix(column first) const {
        const word columns = column_count - first;
        temp_entry made{pock_new_matrix(element_type::nested, rows_.size(), columns)};
        for (word i = 0; i < rows_.size() * columns; ++i) {
            const held value = item(rows_[i / columns], column(first + i % columns));
            made->items()[i] = value;
        }
        // Without rows the first item is still set, of the kind the first column would hold: text
        // for names, a number for depths.
        if (rows_.empty()) made->items()[0] = first == name ? pock_empty_text() : pock_bool_zero();
        return made.give();
    }

    held vector(column which) const {
        if (which == name) {
            held_list names;
            for (const row& r : rows_) names.push(item(r, name));
            return names.finish();
        }
        // All numbers become floats here, and a function's row shows profile_no_line as a number,
        // where the matrix has an empty array. number() only computes, so nothing is allocated
        // before the new array is returned.
        pocket* const numbers = pock_new(element_type::float64, 1, rows_.size());
        std::ranges::transform(rows_, numbers->data<double>(), [&](const row& r) { return number(r, which); });
        return numbers;
    }

  private:
    const profile_data* data_;
    std::vector<row> rows_;
    held_list names_;

    held item(const row& r, column which) const {
        if (which == name) return pock_share(names_[r.name]);
        if (which == line && r.line == profile_no_line) return pock_empty_numeric();
        if (which == own_time || which == inclusive_time) return pock_from_float(number(r, which));
        return pock_from_u64(word(number(r, which)));
    }

    double number(const row& r, column which) const {
        // Coverage tells what has run, not how often: 1 call, and no times.
        if (which >= calls && data_->mode == profile_mode::coverage) return which == calls;
        // The name never gets here: item() and vector() deal with it first.
        switch (which) {
        case depth: return double(r.depth);
        case line: return r.line;
        case calls: return double(r.of.calls);
        case own_time: return r.of.own_seconds * ms_in_second;
        case inclusive_time: return r.of.inclusive_seconds * ms_in_second;
        case own_timings: return double(r.of.own_timings);
        default: return double(r.of.inclusive_timings);
        }
    }
};

// The tree has all columns; the summary begins with the names.
action give_report(column first, double now) {
    // The left argument picks columns by number, counted from 1 at the report's first column: 3 is
    // the line in the tree, but the calls in the summary.
    std::vector<std::int64_t> chosen;
    if (reg.left) chosen = pock_ints(reg.left);
    for (const std::int64_t number : chosen)
        if (number < 1 || number > column_count - first) err_signal(err::domain);
    const profile_data* const data = sysfn_profile_collected();
    std::vector<row> rows;
    if (data) {
        const std::vector<function_figures> found = sysfn_profile_snapshot(*data, now);
        rows = first == depth ? sysfn_profile_tree(*data, found) : summary(*data, found).rows();
    }
    const table report(data, std::move(rows));
    // No left argument gives the whole matrix; an empty one chooses no columns and gives an empty
    // array.
    if (reg.left.empty()) return give(report.matrix(first));
    held_list columns;
    for (const std::int64_t number : chosen) columns.push(report.vector(column(first + number - 1)));
    return give(chosen.empty() ? pock_empty_numeric() : columns.finish());
}

// Timers

constexpr std::string_view mode_names[] = {"none", "CPU", "elapsed", "coverage"}; // by profile_mode
// A first start measures briefly, so as not to hold up the user's work; the CALIBRATE command
// takes longer.
constexpr double first_calibration_ms = 50, calibration_ms = 1000;

// In seconds. The entry for no timer is there from the outset, so coverage starts without
// measuring and the state has zeros to show.
std::map<timer_kind, timer_precision> precisions{{timer_kind::none, {0, 0}}}; // the best that have been measured

// Resolution and tick are each kept at their smallest, even if from different measurements, so
// repeating this can't make them worse.
void sysfn_profile_calibrate(timer_kind timer, double milliseconds) {
    if (timer == timer_kind::none) return;
    const std::optional<timer_precision> measured = rt_timer_resolution(timer, milliseconds);
    if (!measured) return;
    timer_precision& known = precisions.try_emplace(timer, *measured).first->second;
    known = {std::min(known.resolution, measured->resolution), std::min(known.tick, measured->tick)};
}

// Its place among the words, whatever its case; their number when it is none of them.
template <std::size_t count> std::size_t word_number(held text, const std::string_view (&words)[count]) {
    if (!text->is_character()) err_signal(err::domain);
    if (text->rank() > 1) err_signal(err::rank);
    const std::u32string given = pock_to_u32(text.get());
    // Setting the bit U' ' maps C (0x43) and c (0x63) to the same value. The words hold letters
    // only, so nothing but the two cases of a letter matches; the lengths must agree too, so
    // abbreviations fail.
    const auto same_letter = [](char32_t a, char32_t b) { return (a | U' ') == (b | U' '); };
    const auto is_given = [&](std::string_view w) { return std::ranges::equal(given, w, same_letter); };
    return std::ranges::find_if(words, is_given) - words;
}

void start_with(held request) {
    const std::size_t number = request ? word_number(request, mode_names) : std::size_t(profile_mode::cpu);
    if (number == std::size(mode_names)) err_signal(err::domain);
    const auto mode = profile_mode(number);
    // Data of one mode can't be continued in another. Checked before the timer is measured, so a
    // refused start costs no time.
    if (const profile_data* data = sysfn_profile_collected(); data && data->mode != mode)
        err_signal(err::domain, why::timer_change_needs_cleared_data);
    timer_kind timer = timer_kind::none;
    if (mode == profile_mode::cpu) timer = timer_kind::best_cpu;
    if (mode == profile_mode::elapsed) timer = timer_kind::best_elapsed;
    if (!precisions.contains(timer)) sysfn_profile_calibrate(timer, first_calibration_ms);
    sysfn_profile_start(mode, timer);
}

action sysfn_profile_state() {
    const profile_data* const data = sysfn_profile_collected();
    // Without data this is the entry of zeros. Data can remain while the profile is inactive, and
    // its mode and timer are then still shown.
    const timer_precision precision = precisions[data ? data->timer : timer_kind::none];
    held_list state;
    state.push(pock_from_bytes(profile_active ? "active" : "inactive"));
    state.push(pock_from_bytes(data ? mode_names[int(data->mode)] : ""));
    state.push(pock_from_float(precision.resolution * ms_in_second));
    state.push(pock_from_float(precision.tick * ms_in_second));
    return give(state.finish());
}

// In the order of command_names, with unknown last: word_number() gives 7 for a word that isn't
// among the 7, which is just that value.
enum class command { start, stop, clear, data, tree, state, calibrate, unknown };
constexpr std::string_view command_names[] = {"START", "STOP", "CLEAR", "DATA", "TREE", "STATE", "CALIBRATE"};

// Simple text is one item, the command itself; only a nested argument can bring a second.
word argument_items() { return reg.right->is_nested() ? reg.right->item_count() : 1; }

command read_command() {
    if (reg.right->is_nested() && reg.right->rank() > 1) err_signal(err::rank);
    // Must precede the reading of the first item, which an empty argument doesn't have.
    if (argument_items() == 0) err_signal(err::domain);
    const auto which =
        command(word_number(reg.right->is_nested() ? reg.right->items()[0] : reg.right.value, command_names));
    if (reg.left && which != command::data && which != command::tree) err_signal(err::syntax);
    if (reg.left && (!reg.left->is_array() || reg.left->rank() > 1)) err_signal(err::rank);
    // START alone takes a second item, the name of the mode.
    if (argument_items() > (which == command::start ? 2 : 1)) err_signal(err::domain);
    return which;
}

} // namespace

action sysfn_profile() {
    const profile_data* const data = sysfn_profile_collected();
    // Read before the arguments are checked and the report is made, so that this work doesn't
    // count in intervals still open.
    const double now = data ? rt_timer_seconds(data->timer) : 0;
    switch (read_command()) {
    case command::start: start_with(argument_items() == 2 ? reg.right->items()[1] : held{}); break;
    case command::stop: sysfn_profile_stop(now); break;
    case command::clear: sysfn_profile_clear(); break;
    case command::data: return give_report(name, now);
    case command::tree: return give_report(depth, now);
    case command::state: return sysfn_profile_state();
    case command::calibrate:
        if (!data) err_signal(err::domain, why::no_timer_in_use);
        sysfn_profile_calibrate(data->timer, calibration_ms);
        break;
    case command::unknown: err_signal(err::domain);
    }
    // The state fetches the data afresh, since START or CLEAR may have changed what the pointer
    // above was read from.
    return exec.modes.result_expected ? sysfn_profile_state() : action::act_none;
}

} // namespace zalvor
