#include "core/idioms/idiom.h"

#include "arrays/shape.h"
#include "codes/messages/general_messages.h"
#include "core/cells/resolve.h"
#include "core/doors/callin.h"
#include "core/idioms/ideval.h"
#include "core/parse.h"
#include "core/watch/aplmon.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

#include <cstdlib>
#include <vector>

namespace zalvor {

namespace {

const bool switched_off = std::getenv("ZALVOR_RESUME") != nullptr; // a debug setting

template <auto routine, auto... arguments> bool with() { return routine(arguments...); }

struct idiom_routines {
    bool (*evaluate)() = nullptr;
    bool (*may_wait)() = nullptr; // of a phrase that may have a left argument: whether the right one suits it
};

constexpr auto routines = [] {
    using enum first_glyph;
    constexpr auto ascending = grade_direction::up, descending = grade_direction::down;
    const struct {
        idiom number;
        idiom_routines of;
    } rows[] = {
        {idiom::rank_of_shape, {idiom_rank_of_shape}},
        {idiom::rank_tally, {idiom_rank_tally}},
        {idiom::zero_shape, {idiom_zero_shape}},
        {idiom::zero_rank, {idiom_zero_rank}},
        {idiom::zero_depth, {idiom_zero_depth}},
        {idiom::depth_one, {idiom_depth_one}},
        {idiom::depth_zero_or_one, {idiom_depth_zero_or_one}},
        {idiom::null, {with<idiom_null, true>}},
        {idiom::non_null, {with<idiom_null, false>}},
        {idiom::first_axis_empty, {with<idiom_first_axis_empty, true>}},
        {idiom::first_axis_not_empty, {with<idiom_first_axis_empty, false>}},
        {idiom::upper_right_pick, {with<idiom_upper_right, disclose>}},
        {idiom::upper_right_take, {with<idiom_upper_right, up>}},
        {idiom::lower_right_pick, {with<idiom_lower_right, disclose>}},
        {idiom::lower_right_take, {with<idiom_lower_right, up>}},
        {idiom::rows_pick, {with<idiom_first_lengths, disclose>}},
        {idiom::rows_take, {with<idiom_first_lengths, up>}},
        {idiom::split_trans_mix, {with<idiom_transpose_vectors, disclose>}},
        {idiom::split_trans_first, {with<idiom_transpose_vectors, up>}},

        // Ordinary calls, unless the monitor runs: it counts each as one function, and has them evaluated here.
        {idiom::sink, {idiom_sink}},
        {idiom::left, {idiom_left}},
        {idiom::right, {idiom_right}},
        {idiom::pair, {idiom_pair}},
        {idiom::zero, {idiom_zero}},

        {idiom::slash_iota, {idiom_slash_iota, idiom_is_count}},
        {idiom::slash_iota_rho, {idiom_slash_iota_rho, idiom_is_vector}},
        {idiom::pick_each_enclose, {idiom_pick_each_enclose, idiom_is_vector}},
        {idiom::euler, {idiom_euler, idiom_suits_euler}},
        {idiom::round, {idiom_round}},
        {idiom::matrix_iota, {idiom_matrix_iota}},
        {idiom::sort_up_vector, {with<idiom_sort, ascending, 1u>}},
        {idiom::sort_down_vector, {with<idiom_sort, descending, 1u>}},
        {idiom::sort_up_matrix, {with<idiom_sort, ascending, 2u>}},
        {idiom::sort_down_matrix, {with<idiom_sort, descending, 2u>}},
        {idiom::sort_up_cells, {with<idiom_sort, ascending, any_rank>}},
        {idiom::sort_down_cells, {with<idiom_sort, descending, any_rank>}},

        {idiom::leading_ones, {idiom_leading_ones}},
        {idiom::leading_blanks, {idiom_leading_blanks}},
        {idiom::mask_leading_blanks, {idiom_mask_leading_blanks}},
        {idiom::trim_by_mask, {idiom_trim_leading_blanks}},
        {idiom::trim_by_count, {idiom_trim_leading_blanks}},
        {idiom::no_blank_split, {with<idiom_split_rows, dropped_blanks::all>}},
        {idiom::no_trailing_blank_split, {with<idiom_split_rows, dropped_blanks::trailing>}},
    };
    std::array<idiom_routines, idiom_count> table{};
    for (const auto& row : rows) table[unsigned(row.number)] = row.of;
    return table;
}();

bool holds_array(const slot& s) { return s.is_pocket() && s->is_array(); }
bool is_wanted(unsigned number) { // when switched off: only *○, which is more exact, or all that the monitor counts
    return !switched_off || idiom(number) == idiom::euler || aplmon_active;
}

bool evaluate(unsigned number) {
    const idiom_use use = idiom_rows[number].use;
    const bool left_suits =
        reg.left.empty() ? use != idiom_use::dyadic : use != idiom_use::monadic && holds_array(reg.left);
    return routines[number].evaluate && is_wanted(number) && left_suits && holds_array(reg.right) &&
           routines[number].evaluate();
}

// In the line.

// A phrase of n bytes is followed by n, the idiom's number and the code token::idiom. Since lines are read from their
// end, the code comes first, and has been read.
struct marker {
    const unsigned number = token_pointer()[0], length = token_pointer()[-1];
    static constexpr unsigned operand_bytes = 2;

    const std::uint8_t* left_neighbour() const { return token_pointer() - operand_bytes - length; }
    token_state read_phrase() const {
        token_pointer() -= operand_bytes;
        return token_state::next;
    }
    void pass_phrase() const { token_pointer() -= operand_bytes + length; }

    // The answer waits like that of any function.
    token_state go_on_with_result() const {
        reg.left.release();
        reg.right.take(reg.result);
        pass_phrase();
        return token_state::next;
    }
    void point_at_phrase() const { exec.statement_offset = left_neighbour() + 1 - code_start(); }
};

phrase_neighbour neighbour_of_name(unsigned index) {
    const symtab_entry* const entry = exec_name_entry(index);
    if (entry->classified() == name_class::variable) return phrase_neighbour::argument_or_function;
    const bool takes_argument = entry->classified() == name_class::function &&
                                (entry->value->kind() != pocket_class::function ||
                                 entry->value.as<function_object>()->header_flags() & header::right);
    return takes_argument ? phrase_neighbour::no_argument : phrase_neighbour::takes_operand;
}

bool left_neighbour_suits(const marker& m) {
    const std::uint8_t* const code = m.left_neighbour();
    const phrase_neighbour left = tok_phrase_neighbour(code);
    return idiom_suits(idiom_rows[m.number].use,
                       left == phrase_neighbour::name ? neighbour_of_name(*code - token::first_name) : left);
}

// What stands to the right is a value, or a function with all that it needs: nothing that would bind the phrase's end.
bool value_follows() {
    if (reg.function.empty()) return reg.left.empty() != reg.right.empty();
    if (reg.right.empty() || reg.function.bits == token::open_bracket) return false;
    return !exec_operator_waits() || (reg.left && !exec_needs_operand()); // a slash with its left argument
}

answer<token_state> meet_phrase(const marker& m) {
    if (!value_follows() || !left_neighbour_suits(m)) return m.read_phrase();
    PASS_ON(exec_finish_pending());
    reg.right.take(reg.result);
    // That function may have changed what the name to the left is.
    if (!holds_array(reg.right) || exec.modes.target || exec_cells_abound() || !left_neighbour_suits(m))
        return m.read_phrase();
    if (const auto may_wait = routines[m.number].may_wait) {
        if (!may_wait()) return m.read_phrase();
        m.pass_phrase();
        return exec_function(first_idiom + m.number); // it waits for its left argument, as any function does
    }
    m.point_at_phrase();
    return idiom_evaluate(idiom(m.number)) ? m.go_on_with_result() : m.read_phrase();
}

token_state meet_body(const marker& m) {
    const dfn_frame* const frame = exec_running_dfn();
    if (!frame || reg.function || reg.left || reg.right) return m.read_phrase();
    if (!(frame->flags & dfn_frame::alpha_is_function)) reg.left.share(frame->alpha);
    reg.right.share(frame->omega);
    m.point_at_phrase();
    if (idiom_evaluate(idiom(m.number))) return m.go_on_with_result();
    reg.left.release();
    reg.right.release();
    return m.read_phrase();
}

// As a function.

// The slash is left to do: as a function, or as an operator if what stood to the left has turned out to be its operand.
action apply_slash_to_indices(idiom which) {
    temp_entry left;
    left.take(reg.left);
    if (which == idiom::slash_iota_rho) {
        PASS_ON(prim_shape());
        reg.right.take(reg.result);
    }
    PASS_ON(prim_index_generator());
    reg.right.take(reg.result);
    reg.left.take(left);
    reg.function = held::immediate(token::slash);
    if (reg.left) return exec_apply_from_loop();
    if (reg.pending_function.empty()) err_signal(err::syntax, why::function_requires_left_argument);
    return action::act_apply_pending;
}

// Errors of a derived function are shown at its operator.
void point_at_each() {
    if (reg.code.empty() || exec.statement_offset + 1 >= word(reg.code->block_words()) * sizeof(word)) return;
    const std::uint8_t* const at = code_start() + exec.statement_offset;
    if (at[0] == token::disclose && at[1] == token::each) ++exec.statement_offset;
}

action apply_as_written(unsigned number) {
    const idiom_row& row = idiom_rows[number];
    if (row.text.empty() || row.text.ends_with(u'←')) err_signal(err::nonce);
    const unsigned id = 2 * number + !reg.left.empty();
    static std::array<std::string, 2 * idiom_count> sources;
    if (sources[id].empty()) {
        sources[id] = utf8_from_utf16(row.text);
        if (row.form != idiom_form::direct_function) sources[id] = (reg.left ? "{⍺ " : "{") + sources[id] + "⍵}";
    }
    return exec_run_apl_source(apl_source(unsigned(apl_source::first_idiom) + id), sources[id].c_str());
}

// By a call of its own, in which the monitor sees no primitives. An error is left to the line to find again.
bool evaluate_unseen(unsigned number) {
    const aplmon_pause pause;
    const slot phrase{held::immediate(first_idiom + number)};
    temp_entry answer;
    if (exec_call_from_outside({.quiet = true}, reg.left ? &reg.left : nullptr, &reg.right, phrase, &answer) != 0)
        return false;
    reg.result.take(answer);
    return !reg.result.empty();
}

} // namespace

answer<token_state> exec_idiom() {
    const marker m;
    if (m.number >= idiom_count || !routines[m.number].evaluate || !is_wanted(m.number) || exec_cells_abound())
        return m.read_phrase();
    if (idiom_rows[m.number].use == idiom_use::body) return meet_body(m);
    // In the source that stands in for an idiom the phrase is read as it is written.
    const dfn_frame* const running = routines[m.number].may_wait ? exec_running_dfn() : nullptr;
    return running && running->flags & dfn_frame::builtin ? m.read_phrase() : meet_phrase(m);
}

action idiom_apply(unsigned number) {
    if (number >= idiom_count) err_signal(err::nonce);
    const idiom which = idiom(number);
    if (which == idiom::pick_each_enclose) point_at_each();
    if (evaluate(number)) return action::act_none;
    const bool has_slash = which == idiom::slash_iota || which == idiom::slash_iota_rho;
    if (has_slash && holds_array(reg.right) && routines[number].may_wait()) return apply_slash_to_indices(which);
    return apply_as_written(number);
}

bool idiom_evaluate(idiom which) {
    const auto number = unsigned(which);
    if (!aplmon_active) return evaluate(number);
    const aplmon_level level = sysfn_aplmon_begin_idiom(which);
    const bool answered = evaluate(number) || evaluate_unseen(number);
    if (answered) sysfn_aplmon_end(level);
    return answered;
}

held idiom_list_texts() {
    std::vector<std::u16string> texts;
    for (const idiom_row& row : idiom_rows)
        if (!row.text.empty()) texts.emplace_back(row.text);
    return pock_from_texts(texts);
}

} // namespace zalvor
