// A call is an rx_call, which goes from block to block and from match to match. When a match is for a transformation
// function, the call moves all that it has into a frame, and a new rx_call takes it from there afterwards.
#include "data/regex/qrx.h"

#include "codes/messages/text_messages.h"
#include "core/exec.h"
#include "data/regex/rx_input.h"
#include "data/regex/rx_operands.h"
#include "data/regex/rx_transform.h"
#include "data/text/converting.h"
#include "memory/heap/long_work.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/variant.h"
#include "runtime/files/native_ties.h"
#include "spaces/space.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

using transformation_kind = rx_operands::kind;
// A replacement gives one text or a vector of lines, a search gives a list with the results of its
// matches, and either goes to a file when an output tie is given.
enum class result_kind { text, lines, list, file };

// Every pattern keeps its next match in the block, and is run again only when the search has passed that.
struct pattern_state {
    // While this is false, `match` is left from an earlier block or not yet set, and must not be
    // read.
    bool searched;
    int reported_empty; // where its latest match was, if that was empty
    rx_match match;
};

// The frame takes this by plain assignment and gives it back the same way, as it does each
// pattern_state. Members should therefore be simple values: what owns memory needs a slot in the
// frame or must be made anew on resuming.
struct rx_progress {
    rx_options options;
    rx_input input;
    result_kind result = result_kind::list;
    bool literal = false;
    std::uint8_t result_expected = 0;
    std::uint64_t output_tie = 0; // its identity
    std::int32_t block_number = 0;

    struct within_block {
        std::int64_t match_number = 1;
        // Or -1 when no pattern has a match left in the block.
        int chosen = -1;     // the pattern whose match is being handled
        int search_from = 0; // in bytes, like the next two
        // When replacing, the bytes of the block before this one are dealt with: copied to the
        // output, or replaced.
        int copied_to = 0;
        // There are counted_chars characters in the first counted_to bytes, which spares
        // chars_before() a count from the block's start each time.
        int counted_to = 0, counted_chars = 0;
    } at;
};

// The frame of a call that waits for its transformation function. The held members come first, and
// slot_count must agree with their number, as park() tells it to pock_push_frame(). One
// pattern_state for each pattern follows at the end.
struct rx_call_state : slots_frame {
    held cell, text, block, info, results, output;
    word format; // a saved workspace may come from a version with another layout
    word result_count, output_count;
    rx_progress progress;
    pattern_state patterns[];

    static constexpr unsigned slot_count = 6;
    // Raise the 31 when members change and the sizes stay the same.
    static constexpr word this_format = 31 + ((sizeof(rx_progress) + sizeof(pattern_state)) << 8);
};

// One stretch of a call: from the start, or from the return of a transformation function, to the
// next call of such a function or to the end. The cell, the progress, the pattern states and the
// held values travel through the frame. The operands are read from the cell again each time, and
// compiled patterns are fetched again when needed.
class rx_call {
  public:
    explicit rx_call(held cell)
        : cell_(cell), replacing_(derived()->code == held::immediate(cell_code::quad_replace)),
          operands_(derived()->left, derived()->right, replacing_), compiled_(operands_.patterns.size()),
          states_(operands_.patterns.size()) {}

    // Both answer true with the result in its register, false with the function and its argument in theirs.
    bool start() {
        // The options come first because rx_optimised() reads them, and its answer decides in turn
        // whether compile_operands() has patterns to compile.
        now_.options = rx_read_options(replacing_);
        // Kept because call_function() changes the mode for the function; resume() sets it back.
        now_.result_expected = exec.modes.result_expected;
        exec_resolve_cell(reg.left);
        exec_resolve_cell(reg.right);
        now_.literal = rx_optimised();
        compile_operands();
        if (reg.left) {
            if (!is_number_scalar(reg.left.value)) err_signal(err::domain, why::invalid_output_destination);
            // The identity is kept instead of the record, which nf_same_tie() looks up again for
            // each use, also after a function has run.
            now_.output_tie = nf_find_slot(tf_tie_number(reg.left.value, why::output_stream_not_tied)).identity;
        }
        now_.input.open(reg.right.value, now_.options, now_.literal, text_);
        reg.left.release();
        reg.right.release();
        // This can be asked only after open(), since it looks at the input.
        if (now_.literal && lines_do_not_matter()) now_.options.line_mode = false;
        rx_choose_result_kind();
        return search_blocks();
    }

    bool resume() {
        unpark();
        exec.modes.result_expected = now_.result_expected;
        take_function_result();
        // If advance() finds no further match, the block is done and search_on() is skipped. If
        // search_on() answers false, the call is parked again, and neither end_block() nor the
        // next blocks may be touched.
        return (!advance() || search_on()) && (end_block(), search_blocks());
    }

  private:
    const code_cell* derived() const { return cell_.value.as<code_cell>(); }
    std::string_view block() const { return now_.input.block(text_); }
    const rx_match& match() const { return states_[now_.at.chosen].match; }

    // With `never` the question is not even asked; with `always` an obstacle is an error that
    // tells the reason; otherwise an obstacle just leads to the search with compiled patterns.
    bool rx_optimised() const {
        if (now_.options.optimise == rx_optimise::never) return false;
        const std::u16string_view why_not =
            rx_why_not_literal(operands_, now_.options, reg.right.value, bool(reg.left));
        if (!why_not.empty() && now_.options.optimise == rx_optimise::always)
            err_signal(err::domain, why::cannot_optimise, std::u16string(why_not));
        return why_not.empty();
    }

    // A literal search takes a single line whole, with its ending. It need not cut others where no pattern could
    // reach over a line's end and nobody asks for a line's number.
    bool lines_do_not_matter() const {
        std::string_view rest = now_.input.rest(text_);
        // Taken whole, the rest becomes a single block, and offsets in a block are of type int.
        if (rest.size() >= INT32_MAX) return false;
        take_line(rest);
        // A pattern that holds a line ending could match across two lines, so for such a pattern
        // the lines matter.
        const auto is_one_line = [](std::string_view text) { return take_line(text).ending == line_ending::none; };
        return rest.empty() || (operands_.codes.empty() && std::ranges::all_of(operands_.patterns, is_one_line));
    }

    // Gets a pattern when it is first wanted and keeps it in compiled_. That vector is empty again
    // after each resume, as the frame holds no patterns, so code must come through here and not
    // read compiled_ directly unless null will do.
    rx_pattern& pattern(std::size_t number) {
        if (compiled_[number]) return *compiled_[number];
        rx_pattern& made = *(compiled_[number] = rx_pattern_compile(operands_.patterns[number], now_.options.syntax));
        if (!made.complaint().empty())
            err_signal(err::domain, why::regular_expression_complaint,
                       err_arguments({utf16_digits(number), utf16_digits(made.complaint_offset()),
                                      utf16_from_utf8(made.complaint())}));
        return made;
    }

    void compile_operands() {
        if (!now_.literal) {
            rx_cache_make_room();
            // All patterns are compiled before the search, so that a faulty one is reported even
            // if it would never be reached.
            for (std::size_t i = 0; i < compiled_.size(); ++i) ws_work_on(), pattern(i);
            if (operands_.scalar && operands_.transformation == transformation_kind::strings)
                err_signal(err::rank, why::invalid_transformation_format);
        }
        // resume() has no need of this, because only calls with a transformation function are
        // parked, and those apply no strings.
        for (const std::string& text : operands_.strings)
            transformations_.push_back(rx_transform_parse(text, now_.options.literal_transformations));
    }

    // An output tie goes before all else. Without one, a replacement gives text or lines, by the
    // option or else by the form of the input, and a search keeps the list set at the beginning.
    void rx_choose_result_kind() {
        rx_options& options = now_.options;
        if (now_.output_tie != 0) {
            now_.result = result_kind::file;
            // An encoding left open becomes that of the input, and must be settled before the
            // output begins.
            if (options.output.code == encoding_code::implied) options.output = now_.input.encoding();
            at_the_end([&](nf_tie_record& tie) { tf_tie_begin_output(tie, options.output); });
        } else if (replacing_) {
            const bool simple = options.result_text == rx_result_text::implied
                                    ? now_.input.is_simple()
                                    : options.result_text == rx_result_text::simple;
            now_.result = simple ? result_kind::text : result_kind::lines;
        }
        if (now_.result == result_kind::lines) expect_pockets(2 * text_->item_count());
    }

    // The search. Its steps answer false when the call has been parked.

    bool search_blocks() {
        while (now_.input.next_block(now_.options, text_)) {
            ws_work_on();
            // The reset must come before find_next_match(), which starts at search_from. The block
            // number is outside `at` and goes on counting.
            now_.at = {};
            for (pattern_state& state : states_) state.searched = false, state.reported_empty = rx_match::unset;
            find_next_match();
            if (!search_on()) return false;
            end_block();
        }
        finish();
        return true;
    }

    // Handles the chosen match and looks for the next until the block has no more or the limit is
    // reached. With a function it stops at each match, and resume() comes back in with the next
    // one chosen.
    bool search_on() {
        while (now_.at.chosen >= 0) {
            ws_work_on();
            states_[now_.at.chosen].reported_empty =
                match().start() == match().end() ? match().start() : rx_match::unset;
            // A limit of 3 handles the matches 1, 2 and 3; a limit of -3 passes over two and
            // handles the third alone; 0 sets no limit. A match passed over is not copied here, so
            // in a replacement it stays in the text unchanged.
            if (now_.options.match_limit >= 0 || now_.at.match_number == -std::int64_t(now_.options.match_limit)) {
                if (replacing_) copy_up_to_match();
                if (operands_.transformation == transformation_kind::function) {
                    call_function();
                    return false;
                }
                transform_match();
            }
            if (!advance()) break;
        }
        return true;
    }

    // Leaves found.pairs at 0 if there is no match. A literal match has one pair, the whole: b
    // sought in abcb from 2 gives the offsets 3 and 4. `from` must not be beyond the block's end,
    // or the length given to memmem would wrap round.
    void run_pattern(std::size_t number, int from, rx_match& found) {
        const std::string_view text = block();
        if (!now_.literal) return pattern(number).find(text, from, found);
        const std::string& wanted = operands_.patterns[number];
        const void* const at = memmem(text.data() + from, text.size() - from, wanted.data(), wanted.size());
        found.pairs = at != nullptr;
        if (!at) return;
        found.offsets[0] = int(static_cast<const char*>(at) - text.data());
        found.offsets[1] = found.offsets[0] + int(wanted.size());
    }

    // After an empty match: one that is not empty at the same place, or else any from the next character on.
    void run_past_empty_match(std::size_t number, int from, rx_match& found) {
        const std::string_view text = block();
        pattern(number).find(text, from, found, rx_reach::at_start, rx_empty::not_at_start);
        // At the end of the block there is no next character to go on from, so the pattern has no
        // further match.
        if (found.pairs != 0 || std::size_t(from) == text.size()) return;
        // Both bytes of the line ending are passed at once, so that no empty match is found
        // between them. With the ending at 4 the search goes on at 6.
        const bool at_crlf = text.substr(from).starts_with("\r\n") && !pattern(number).only_cr_ends_lines();
        run_pattern(number, at_crlf ? from + 2 : after_char(from), found);
    }

    // Goes on by at least one byte and then over the continuation bytes of UTF-8: from 0 in é it
    // gives 2. At the block's end it gives one more than the size, by which advance() sees that
    // nothing is left.
    int after_char(int offset) const {
        const std::string_view text = block();
        do ++offset;
        while (std::size_t(offset) < text.size() && is_continuation(text[offset]));
        return offset;
    }

    // Chooses the match that starts first, and of those at the same place the one whose pattern
    // stands first. In "dog cat" with the patterns cat and dog, dog is chosen at 0; afterwards
    // only dog is run again, as the match of cat at 4 still lies ahead. A pattern that found
    // nothing is not run again in this block.
    void find_next_match() {
        const int from = now_.at.search_from;
        now_.at.chosen = -1;
        for (std::size_t i = 0; i < states_.size(); ++i) {
            rx_match& found = states_[i].match;
            // The exchange comes first, so that a match left from the block before is never looked
            // at.
            if (!std::exchange(states_[i].searched, true) || (found.pairs != 0 && found.start() < from))
                run_pattern(i, from, found);
            else if (found.pairs != 0 && states_[i].reported_empty == from && found.end() == from)
                run_past_empty_match(i, from, found);
            if (found.pairs != 0 && (now_.at.chosen < 0 || found.start() < match().start())) now_.at.chosen = int(i);
        }
    }

    bool choose_match_at_same_place() {
        for (std::size_t i = now_.at.chosen + 1; i < states_.size(); ++i)
            if (states_[i].match.pairs != 0 && states_[i].match.start() == now_.at.search_from) {
                now_.at.chosen = int(i);
                return true;
            }
        return false;
    }

    bool advance() { // false: the block is done
        if (now_.at.match_number++ == std::abs(std::int64_t(now_.options.match_limit))) return false;
        if (now_.options.overlapping && !now_.literal && choose_match_at_same_place()) return true;
        // With aa in aaa, an overlapping search goes on at 1 and finds a second match there;
        // otherwise it goes on at 2 and finds none.
        now_.at.search_from = now_.options.overlapping ? after_char(match().start()) : match().end();
        // A search from the very end is still made, because an empty match may stand there.
        if (std::size_t(now_.at.search_from) > block().size()) return false;
        find_next_match();
        return true;
    }

    // What matches become.

    int chars_before(int offset) { // counted on from where the last count ended
        const int from = std::exchange(now_.at.counted_to, offset);
        const auto between = int(utf8_length(block().substr(std::min(from, offset), std::abs(offset - from))));
        return now_.at.counted_chars += offset < from ? -between : between;
    }

    // The matched text itself is left out, and what the transformation gives comes next in out_.
    // Replacing b by x in abc puts a here, then x, and end_block() adds the c.
    void copy_up_to_match() {
        out_.put(block().substr(now_.at.copied_to, match().start() - now_.at.copied_to));
        now_.at.copied_to = match().end();
    }

    void transform_match() {
        if (operands_.transformation == transformation_kind::codes) return results_.push(rx_match_codes());
        const int chosen = now_.at.chosen;
        // A single transformation serves all patterns; otherwise each pattern has its own. In a
        // literal search the compiled pattern may be null here.
        rx_apply_transform(transformations_[transformations_.size() == 1 ? 0 : chosen], block(), match(),
                           compiled_[chosen].get(), out_);
        // In a replacement the new text stays in out_ between the pieces copied from the block; a
        // search takes out_ as the result of this one match and empties it.
        if (replacing_) return;
        if (now_.result == result_kind::file) return rx_stream_write();
        results_.push(rx_chars_from_text(out_.view()));
        out_.clear();
    }

    std::int32_t value_of(rx_code code) {
        switch (code) {
        case rx_code::offset: return chars_before(match().start());
        case rx_code::length: return std::int32_t(utf8_length(match().in(block())));
        case rx_code::block_number: return now_.block_number;
        case rx_code::pattern_number: break;
        }
        return now_.at.chosen;
    }

    held rx_match_codes() {
        if (now_.result == result_kind::file) err_signal(err::domain, why::output_array_cannot_be_written_to_stream);
        if (operands_.scalar) return pock_from_int(value_of(operands_.codes[0]));
        pocket* const values = pock_new(element_type::int32, 1, operands_.codes.size());
        std::ranges::transform(operands_.codes, values->data<std::int32_t>(), [&](rx_code c) { return value_of(c); });
        return values;
    }

    // The transformation function.

    template <class ValueOf> held for_each_subpattern(ValueOf value_of) {
        pocket* const values = pock_new(element_type::int32, 1, match().pairs);
        // A subpattern that took no part in the match keeps the unset mark, and value_of() is not
        // called for it.
        for (int i = 0; i < match().pairs; ++i)
            values->data<std::int32_t>()[i] = match().start(i) == rx_match::unset ? rx_match::unset : value_of(i);
        return values;
    }

    held subpattern_names() {
        held_list names;
        for (int i = 0; i < match().pairs; ++i)
            names.push(rx_chars_from_text(pattern(now_.at.chosen).subpattern_name(i)));
        return names.finish();
    }

    // The view points into the workspace, where making an array may move the text; so the
    // characters are first copied out.
    static held copy_of(std::string_view moving) { return rx_chars_from_text(std::string(moving)); }

    static void define(std::u16string_view name, held value) {
        // Holds the value while sym_lookup() may be adding the name. The old value is released
        // last, when the entry is complete again.
        temp_entry kept{value};
        symtab_entry* const entry = sym_lookup(name, insert::yes);
        held old = std::exchange(entry->value, kept.give());
        entry->classify(name_class::variable);
        pock_release(old);
    }

    // Fills the space that the function gets as its argument. It is made at the first match and
    // used again for later ones, with its variables replaced. The guard brings back the space that
    // was current before.
    void describe_match() {
        const space_guard back;
        const bool is_new = info_.empty();
        if (is_new) info_.set(ns_create_space(nullptr));
        ns_switch_to_space(info_.value);
        if (is_new) {
            const held name = pock_share(sym_lookup(replacing_ ? u"[⎕R match info]" : u"[⎕S match info]", insert::yes));
            info_.value.as<space_record>()->own_name = name;
        }
        // Made once for a block and shared by its matches, until end_block() releases it.
        if (block_chars_.empty()) block_chars_.set(copy_of(block()));
        const held patterns = derived()->left;
        define(u"Pattern", pock_share(patterns->is_nested() ? patterns->items()[now_.at.chosen] : patterns));
        define(u"Block", pock_share(block_chars_.value));
        define(u"Match", copy_of(match().in(block())));
        define(u"Offsets", for_each_subpattern([&](int i) { return chars_before(match().start(i)); }));
        define(u"Lengths", for_each_subpattern([&](int i) { return int(utf8_length(match().in(block(), i))); }));
        define(u"Names", subpattern_names());
        define(u"ReplaceMode", pock_bool(replacing_));
        define(u"TextOnly", pock_bool(wants_text()));
        define(u"PatternNum", pock_from_int(now_.at.chosen));
        define(u"BlockNum", pock_from_int(now_.block_number));
    }

    bool wants_text() const { return now_.result != result_kind::list; }

    void call_function() {
        describe_match();
        // for_file_ and out_ have no place in the frame and would be lost with this object: the
        // one is written now, the other becomes an array in parked_output_.
        write_to_file();
        if (!out_.empty()) parked_output_.push(rx_chars_from_text(out_.view()));
        park();
        // After park() this object has given its values away, so the argument and the function are
        // taken from the frame.
        const rx_call_state* const frame = si_top<rx_call_state>();
        reg.right.share(frame->info);
        reg.function = pock_share(frame->cell.as<code_cell>()->right);
        // A result is not demanded here; take_function_result() decides what its absence means.
        exec.modes.result_expected = result_welcome;
    }

    // In a search, a function without a result leaves its match out; in a replacement that is an
    // error. A list takes a value of any kind, but text, lines and file need a text vector.
    void take_function_result() {
        temp_entry value{reg.result.give()};
        if (value.empty()) {
            if (replacing_) err_signal(err::value, why::transformation_function_gave_no_value);
            return;
        }
        if (!wants_text()) return results_.push(value.give());
        require_text_vector(value.value, why::transformation_function_must_give_text);
        // A replacement leaves the text in out_, to follow the pieces parked before the call.
        out_.put_chars(value.get());
        if (!replacing_) rx_stream_write();
    }

    void park() {
        // The size without the head that slots_frame stands for, rounded up to whole words: with
        // words of 8 bytes, 21 bytes take 3.
        const std::size_t bytes = sizeof(rx_call_state) - sizeof(slots_frame) + states_.size() * sizeof(pattern_state);
        const auto frame = static_cast<rx_call_state*>(
            pock_push_frame(unsigned(derived()->code.bits), unsigned((bytes + sizeof(word) - 1) / sizeof(word)),
                            rx_call_state::slot_count));
        // The values are given away only now that the frame exists, so until then they still
        // belong to this object.
        frame->cell = cell_.give();
        frame->text = text_.give();
        frame->block = block_chars_.give();
        frame->info = info_.give();
        frame->results = results_.park(frame->result_count);
        frame->output = parked_output_.park(frame->output_count);
        frame->format = rx_call_state::this_format;
        frame->progress = now_;
        std::ranges::copy(states_, frame->patterns);
    }

    // The counterpart of park(), except for the cell, which resume_call() has already taken to
    // construct this object. The operands come from that cell, so states_ has as many elements as
    // were parked. The frame is dropped last, when nothing more is read from it.
    void unpark() {
        const auto frame = si_top<rx_call_state>();
        text_.take(frame->text);
        block_chars_.take(frame->block);
        info_.take(frame->info);
        results_.unpark(frame->results, frame->result_count);
        parked_output_.unpark(frame->output, frame->output_count);
        now_ = frame->progress;
        std::copy_n(frame->patterns, states_.size(), states_.begin());
        si_drop_top();
    }

    // The output.

    void gather_output() {
        if (parked_output_.empty()) return;
        text_buffer all;
        for (word i = 0; i < parked_output_.size(); ++i) all.put_chars(parked_output_[i].get());
        parked_output_.clear();
        all.put(out_.view());
        out_.swap(all);
    }

    void rx_stream_write() {
        constexpr std::size_t worth_writing = 64 << 10;
        for_file_.put(out_.view());
        // An empty text gets a line ending as well, so that each result has a line of its own; one
        // that already ends in a line break gets no second.
        if (out_.empty() || !is_line_break(utf8_last(out_.view()))) for_file_.put(line_ending_text(now_.options.eol));
        out_.clear();
        if (for_file_.size() >= worth_writing) write_to_file();
    }

    // Where the input comes from the same tie, it goes on where it was.
    template <class Write> void at_the_end(const Write& write) {
        nf_tie_record& tie = nf_same_tie(now_.output_tie);
        const std::int64_t position = tie.position;
        write(tie);
        if (now_.input.reads(now_.output_tie)) nf_seek(tie, position);
    }

    void write_to_file() {
        if (for_file_.empty()) return;
        at_the_end([&](nf_tie_record& tie) {
            tf_tie_write(tie, for_file_.view(), now_.options.output, why::output_stream_translation_error);
        });
        for_file_.clear();
    }

    void rx_result_append_text() { // as lines; a vertical tab ends none
        std::string_view rest = out_.view();
        // The loop runs at least once, so an empty block still gives an empty line. The start
        // stays put while endings are vertical tabs: the text a, tab, b, line feed, c gives two
        // items, the first with the tab inside.
        do {
            const char* const start = rest.data();
            ended_line line = take_line(rest);
            while (line.ending == line_ending::vt) line = take_line(rest);
            results_.push(rx_chars_from_text({start, line.text.end()}));
        } while (!rest.empty());
        out_.clear();
    }

    void end_block() {
        if (replacing_) {
            // What follows the last replaced match, or the whole block if there was none.
            out_.put(block().substr(now_.at.copied_to));
            if (now_.result == result_kind::text) {
                // Blocks of a single text are joined with the endings they had in the input;
                // parked pieces can wait until finish(), whereas lines and files need theirs at
                // each block.
                out_.put(line_ending_text(now_.input.ending()));
            } else {
                gather_output();
                now_.result == result_kind::file ? rx_stream_write() : rx_result_append_text();
            }
        }
        if (block_chars_) block_chars_.release();
        // Tested before the increment, which would overflow the 32-bit number.
        if (now_.block_number == INT32_MAX) err_signal(err::limit, why::too_many_blocks);
        ++now_.block_number;
    }

    void finish() {
        if (now_.result == result_kind::file) {
            write_to_file();
            nf_tie_record& tie = nf_same_tie(now_.output_tie);
            // at_the_end() put the position back for the reading; now that the input is used up,
            // the tie is left at its end, and that position is the result.
            if (now_.input.reads(tie.identity)) nf_seek_end(tie);
            if (now_.result_expected) reg.result.set(pock_from_u64(tie.position));
        } else if (now_.result == result_kind::text) {
            gather_output();
            reg.result.set(rx_chars_from_text(out_.view()));
        } else if (results_.empty() && !replacing_ && operands_.transformation != transformation_kind::strings) {
            reg.result.set(pock_empty_numeric());
        } else {
            reg.result.set(results_.finish());
            pock_simplify(reg.result);
        }
    }

    // The order of these members matters: replacing_ and operands_ are initialised from the cell,
    // and the sizes of compiled_ and states_ from the operands.
    temp_entry cell_;
    const bool replacing_;
    const rx_operands operands_;
    std::vector<std::shared_ptr<rx_pattern>> compiled_;
    std::vector<rx_transformation> transformations_;

    rx_progress now_;
    std::vector<pattern_state> states_;
    temp_entry text_, block_chars_, info_;
    held_list results_, parked_output_; // the second: what stood in out_ when the function was called
    // out_ collects the text being made, and for_file_ the finished lines not yet written to the
    // tie.
    text_buffer out_, for_file_;
};

bool resume_call() {
    const auto frame = si_top<rx_call_state>();
    // This comes before anything else is read, since in another layout the progress and the
    // patterns would lie elsewhere.
    if (frame->format != rx_call_state::this_format) err_signal(err::domain, why::pcre_library_has_changed);
    return rx_call(std::exchange(frame->cell, held{})).resume();
}

// A loop, so that thousands of matches do not nest calls here. Each round applies the function
// that call_function() left in the registers, and then goes on from the frame with a new rx_call.
action call_functions_until(bool finished) {
    for (; !finished; finished = resume_call()) PASS_ON(exec_apply_function(false));
    return action::act_none;
}

} // namespace

action rx_operator() {
    // The rx_call is gone at the end of this statement, before a function runs; what is still
    // needed is in the frame by then.
    const bool finished = rx_call(std::exchange(reg.function, held{})).start();
    return call_functions_until(finished);
}

// Goes on from the frame on top of the stack when the function has ended outside the loop above.
action rx_operator_resume() { return call_functions_until(resume_call()); }

} // namespace zalvor
