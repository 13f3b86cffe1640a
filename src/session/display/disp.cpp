/*
 * Turns a value into text and sends it to the session, to bare output or into reg.result, as the
 * mode asks. disp_format_array shares the operand from reg.right into a slot of its own, makes
 * text of what is no array, and hands it to a display object, which measures it with a disp_layout
 * and then picks one route. The layout gives its rows one after another, so a route that needs a
 * row twice must store it first. Control characters are carried out on the way by
 * carry_out_controls, and lines beyond the print width are cut by folded_output.
 */
#include "session/display/disp.h"

#include "codes/err.h"
#include "core/parse.h"
#include "memory/heap/long_work.h"
#include "memory/heap/mapped.h"
#include "memory/heap/stretches.h"
#include "memory/values/chars.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "session/display/asarray.h"
#include "session/display/layout.h"
#include "session/display/overstrike.h"
#include "session/display/source_text.h"
#include "session/io.h"
#include "spaces/stack.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <span>
#include <vector>

namespace zalvor {

namespace {

constexpr unsigned fold_search = 42; // columns before the limit in which a fold looks for blanks

constexpr char32_t backspace = 8, line_feed = 10, carriage_return = 13, next_line = 133;
constexpr auto ends_line = [](char32_t c) { return c == line_feed || c == carriage_return || c == next_line; };
constexpr auto moves_position = [](char32_t c) { return c == backspace || ends_line(c); };

// Text of equally long rows, one after another.
template <class Char> struct text_rows {
    // Borrowed, with rows times width characters behind it; whoever makes a text_rows keeps them
    // alive until the writing is done.
    const Char* text;
    word rows, width;

    bool is_blank(word row, word column) const { return text[row * width + column] == ' '; }
    void append_to(std::u32string& line, word row, word start, word end) const {
        line.append(text + row * width + start, text + row * width + end);
    }
};
struct collected_rows {
    std::u32string text;
    word rows = 0, width = 0;
};

// Rows without their long gaps. In a table with one long item, or a staircase, there is little else.
struct kept_rows {
    word rows = 0, width = 0;

    // Cuts the line at steps of 32 columns in which nothing but blanks stands. A line of 100
    // characters with text in columns 0 to 9 and 90 to 99 is kept as columns 0 to 31 and 64 to 99;
    // columns 32 to 63 are dropped.
    void add(word indent, std::u32string_view line) {
        constexpr word step = 32; // gaps are looked for in such steps
        const auto is_gap = [&](word at) { return line.substr(at, step).find_first_not_of(U' ') == line.npos; };
        if (!line.empty()) width = std::max(width, indent + line.size());
        for (word start = 0, end = 0; end < line.size(); start = end) {
            while (end < line.size() && !is_gap(end)) end += step;
            if (end > start) parts_.push_back({indent + start, keep(line.substr(start, end - start))});
            while (end < line.size() && is_gap(end)) end += step;
        }
        // The end of this row is the start of the next, so there is one entry more than there are
        // rows, and parts_behind may read row + 1.
        row_starts_.push_back(parts_.size());
        ++rows;
    }
    bool is_blank(word row, word column) const {
        // A column is blank in three ways: behind the last part, in the gap before the part found,
        // or at a blank kept inside it.
        const auto parts = parts_behind(row, column);
        return parts.empty() || column < parts[0].column || parts[0].text[column - parts[0].column] == U' ';
    }
    void append_to(std::u32string& line, word row, word start, word end) const {
        for (const part& p : parts_behind(row, start)) {
            if (p.column >= end) break;
            // Clips the part to the wanted columns. The blanks before it stand for a dropped gap,
            // and start moves on, so that end - start characters are appended in all.
            const word first = std::max(p.column, start), last = std::min(p.end(), end);
            line.append(first - start, U' ');
            line.append(p.text, first - p.column, last - first);
            start = last;
        }
        line.append(end - start, U' ');
    }
    void to_result() const { // as a matrix in the narrowest type
        // This collects bits, not the largest character. Both limits are powers of two, so the
        // comparisons come out the same.
        char32_t widest = 0;
        for (const std::u32string& block : blocks_)
            for (const char32_t c : block) widest |= c;
        if (widest < 0x100)
            to_result<std::uint8_t>(element_type::wchar8);
        else if (widest < 0x10000)
            to_result<char16_t>(element_type::wchar16);
        else
            to_result<char32_t>(element_type::wchar32);
    }

  private:
    struct part {
        word column;
        std::u32string_view text; // in a block
        word end() const { return column + text.size(); }
    };
    std::u32string_view keep(std::u32string_view text) {
        constexpr std::size_t usual_size = 1 << 14;
        // Text joins a block only while it fits the reserved capacity, so appending never moves
        // characters to which older parts point. A longer piece gets a block of its own size.
        if (blocks_.empty() || blocks_.back().capacity() - blocks_.back().size() < text.size())
            blocks_.emplace_back().reserve(std::max(usual_size, text.size()));
        std::u32string& block = blocks_.back();
        block += text;
        return std::u32string_view(block).substr(block.size() - text.size());
    }
    // A binary search, which relies on add having put the parts of a row in rising order without
    // overlap. Behind the last part the span is empty.
    std::span<const part> parts_behind(word row, word column) const { // from the first that ends there
        const auto first = parts_.begin() + row_starts_[row], last = parts_.begin() + row_starts_[row + 1];
        return {std::partition_point(first, last, [=](const part& p) { return p.end() <= column; }), last};
    }
    template <class Char> void to_result(element_type type) const {
        pocket* const p = pock_new_matrix(type, rows, width);
        reg.result.set(p);
        Char* const to = p->data<Char>();
        // Blanks come first, since the parts copied below leave gaps and short row ends untouched.
        ws_fill(to, p->item_count(), Char(' '));
        for (word row = 0; row < rows; ++row)
            for (const part& from : parts_behind(row, 0))
                std::copy(from.text.begin(), from.text.end(), to + row * width + from.column);
    }

    std::vector<std::u32string> blocks_; // never outgrown, so no text is copied again
    std::vector<part> parts_;
    std::vector<word> row_starts_{0}; // in parts_, and where the last row ends
};

enum class line_feeds { go_straight_down, begin_lines };

// Carries out the control characters in a row of text. Each line, as it would stand on a screen, goes to `take` with
// the number of blanks in front of it.
template <class Char, class Take> void carry_out_controls(const Char* text, word count, line_feeds feeds, Take&& take) {
    // The line holds what stands from column `indent` on, while `column` counts from the left
    // edge. With go_straight_down, AB, a line feed and C give AB with indent 0, then C with indent
    // 2.
    std::u32string line;
    word indent = 0, column = 0;
    for (word i = 0; i < count; ++i) {
        const char32_t c = text[i];
        if (c == backspace) {
            if (column > 0) --column;
        } else if (ends_line(c)) {
            const bool goes_down = c == line_feed && feeds == line_feeds::go_straight_down;
            if (c == line_feed && !goes_down && i > 0 && text[i - 1] == carriage_return) continue; // one line end
            ws_work_on();
            // Takers may change or empty the string, as write_line does; nothing below relies on
            // what they leave.
            take(indent, line);
            line.clear();
            if (!goes_down) column = 0;
            indent = column;
        } else {
            // Backspaces have gone to the left of the indent. Blanks in front of the line make up
            // the difference, so that its characters keep their columns: with indent 5 and a new
            // character in column 3, two are put in.
            if (column < indent) {
                if (!line.empty()) line.insert(0, indent - column, U' ');
                indent = column;
            }
            // The column grows by writing alone, so it is never beyond the end of the line: the
            // character is either appended or meets one already there.
            const word at = column++ - indent;
            if (at == line.size()) {
                line.push_back(c);
                continue;
            }
            const char32_t combined = sess_overstrike_combine(line[at], c);
            line[at] = combined != 0 ? combined : c;
        }
    }
    // Handed over even if it is empty, so a text that ends in a return gives one more, empty line.
    take(indent, line);
}

// The same for all rows of a value.
template <class Take> void carry_out_controls(disp_layout& layout, line_feeds feeds, Take&& take) {
    std::u32string row;
    for (word rows = layout.rows(); rows > 0; --rows) {
        ws_work_on();
        row.assign(layout.width(), U' ');
        layout.next_row(row.data());
        // In a row of blanks the search gives npos, and npos + 1 is 0, so the row becomes empty.
        if (feeds == line_feeds::begin_lines) row.resize(row.find_last_not_of(U' ') + 1); // others may be far longer
        if (std::none_of(row.begin(), row.end(), moves_position))
            take(0, row);
        else
            carry_out_controls(row.data(), row.size(), feeds, take);
    }
}

void write_line(std::u32string& line) { // leaves the string empty
    map_meet_lost_page();
    line.push_back(U'\n');
    io_write_raw(line);
    line.clear();
    ws_work_on();
}

// Writes text in pieces that fit the print width: all rows of the first piece, then those of the second.
class folded_output {
    const word print_width_;
    const bool cuts_anywhere_;
    const unsigned rank_;
    const bool leaves_blanks_out_; // pieces that would be empty lines
    // This state outlives a call of write. One line that arrives in several calls is therefore
    // folded as a whole: what follows its first piece gets the continuation indent.
    bool is_first_ = true;
    word indent_ = 0;
    std::u32string line_;

    static bool is_blank_column(const auto& t, word column) {
        for (word row = 0; row < t.rows; ++row)
            if (!t.is_blank(row, column)) return false;
        return true;
    }
    bool leaves_out(const auto& t, word start, word end) const {
        // The first piece is written even if it is blank, so an empty line still shows as one.
        if (!leaves_blanks_out_ || is_first_) return false;
        while (start < end && is_blank_column(t, start)) ++start;
        return start == end;
    }

    // In parts: without a limit it may be very long.
    void write_row(const auto& t, word row, word start, word end) {
        for (; end - start > io_widest_line; start += io_widest_line) {
            t.append_to(line_, row, start, start + io_widest_line);
            io_write_raw(line_);
            line_.clear();
        }
        t.append_to(line_, row, start, end);
        write_line(line_);
    }

  public:
    folded_output(word print_width, bool cuts_anywhere, unsigned rank, bool leaves_blanks_out = false)
        : print_width_(print_width), cuts_anywhere_(cuts_anywhere), rank_(rank), leaves_blanks_out_(leaves_blanks_out) {
    }

    // Answers how many columns it has written: all, or what fills whole pieces when more columns follow.
    word write(const auto& t, bool more_follows = false) {
        word start = 0;
        // When more follows, a piece is written only if a column behind it is known, because the
        // best place to cut may be that column. The rest is left to the caller. At the end, the
        // first piece is written even with no columns at all.
        while (more_follows ? start + print_width_ - indent_ < t.width : is_first_ || start < t.width) {
            const word limit = start + print_width_ - indent_;
            word end = std::min(limit, t.width), next = end;
            if (end < t.width && !cuts_anywhere_) {
                // The search begins at the column behind the piece, which may be blank itself.
                // With a limit of 80 and a common blank in column 75, the piece has columns 0 to
                // 74 and the next starts at 76. Without a blank near enough, the cut is at the
                // limit.
                word blank = limit;
                while (blank > start && limit - blank <= fold_search && !is_blank_column(t, blank)) --blank;
                if (blank > start && limit - blank <= fold_search) {
                    end = blank;
                    next = blank + 1;
                }
            }
            // Pieces of a matrix are set apart by one empty line, those of a rank 3 array by two;
            // a vector has none.
            if (!is_first_)
                for (unsigned i = 1; i < rank_; ++i) write_line(line_);
            for (word row = leaves_out(t, start, end) ? t.rows : 0; row < t.rows; ++row) {
                line_.assign(indent_, U' ');
                write_row(t, row, start, end);
            }
            start = next;
            indent_ = io_continuation_indent;
            is_first_ = false;
        }
        return start;
    }
};

void write_folded(const auto& t, word print_width, bool cut_anywhere, unsigned rank) {
    folded_output(print_width, cut_anywhere, rank).write(t);
}

collected_rows collect(disp_layout& layout, bool with_separators) {
    collected_rows out;
    out.width = layout.width();
    word left = layout.rows();
    out.text.reserve(pock_mul_count(left, out.width));
    for (; left > 0; --left) {
        // The row is written in place at the end of the text. If it turns out to be a separator
        // that isn't wanted, the text shrinks back to this size.
        const std::size_t start = out.text.size();
        ws_append(out.text, out.width, U' ');
        if (layout.next_row(out.text.data() + start) || with_separators)
            ++out.rows;
        else
            out.text.resize(start);
    }
    return out;
}

bool shows_as_one_line_of_numbers(const pocket* value) {
    // Axes of length 1 don't matter: shape 1 1 5 has 5 items and a last axis of 5, while 2 5 has
    // 10 items. Empty values are excluded first, since shape 3 0 would pass the comparison.
    if (!value->is_numeric() || value->item_count() == 0) return false;
    return value->rank() == 0 || value->item_count() == value->shape()[value->rank() - 1];
}

// Everything that shows one value. The value stands in a slot of its own for as long as it takes.
class display {
  public:
    display(disp_mode mode, slot& value) : mode_(mode), value_(value), layout_(quad_pp()) {}

    void run() {
        if (shows_as_one_line_of_numbers(value_.get())) return show_line_of_numbers();
        // A failed build means that something inside is no array. It is replaced in value_ itself,
        // so the caller must pass a slot that it can spare, and the layout is built again from the
        // new value.
        if (!layout_.build(value_.get())) {
            disp_as_array(value_);
            layout_.build(value_.get());
        }
        const bool as_text = mode_ == disp_mode::format || mode_ == disp_mode::matrix;
        if (as_text && value_->is_numeric())
            numbers_as_text();
        else if (mode_ == disp_mode::format)
            format();
        else if (mode_ == disp_mode::matrix)
            matrix();
        else if (mode_ == disp_mode::bare)
            bare();
        else if (layout_.width() > widest_staircase() && layout_.width_of_texts_with(ends_line) > widest_staircase())
            show_line_by_line();
        else if (layout_.width() <= word(quad_pw()))
            show_rows();
        else
            show_wide_rows();
    }

  private:
    unsigned rank() const { return value_->rank(); }

    // The value's shape, the last axis as wide as its text.
    unsigned shape_of_text(word* shape, word width) const {
        // A scalar has no last axis to widen, so its text becomes a vector. Shape 2 3 4 with a
        // text width of 12 becomes 2 3 12.
        const unsigned result_rank = std::max(rank(), 1u);
        std::copy_n(value_->shape(), rank(), shape);
        shape[result_rank - 1] = width;
        return result_rank;
    }

    pocket* new_text_of_numbers(word rows, word width) {
        word shape[max_rank] = {rows, width};
        const unsigned result_rank = mode_ == disp_mode::matrix ? 2 : shape_of_text(shape, width);
        pocket* const p = pock_new(element_type::wchar8, result_rank, pock_shape_count(result_rank, shape));
        std::copy_n(shape, result_rank, p->shape());
        reg.result.set(p);
        return p;
    }

    void write_line_of_numbers() const { // while it is being made
        const bool is_folded = io_print_width() <= io_widest_line;
        // One object for all pieces, so that the fold goes on where the last piece stopped. The
        // answer of the callback is the number of characters used up.
        folded_output lines(io_print_width(), false, rank());
        disp_vector_text_in_pieces(value_.get(), quad_pp(), [&](std::string_view text, bool more_follows) {
            const auto bytes = reinterpret_cast<const std::uint8_t*>(text.data());
            if (!is_folded) {
                map_meet_lost_page();
                io_write(std::u32string(bytes, bytes + text.size()));
                if (!more_follows) io_write(U"\n");
                return text.size();
            }
            return lines.write(text_rows<std::uint8_t>{bytes, 1, text.size()}, more_follows);
        });
    }

    void show_line_of_numbers() {
        if (mode_ == disp_mode::session || mode_ == disp_mode::trace) return write_line_of_numbers();
        // The views below point into this line, so it must live until they have been copied.
        const disp_line line = disp_vector_text(value_.get(), quad_pp());
        map_meet_lost_page();
        const std::string_view text = line.view();
        const auto bytes = reinterpret_cast<const std::uint8_t*>(text.data());
        if (mode_ == disp_mode::bare)
            io_bare_output(std::u32string(bytes, bytes + text.size()));
        else
            std::copy_n(bytes, text.size(), new_text_of_numbers(1, text.size())->data());
    }

    void numbers_as_text() {
        const word rows = layout_.rows(), width = layout_.width();
        pocket* const p = new_text_of_numbers(rows, width);
        std::fill_n(p->data(), p->item_count(), ' ');
        // ⍕ keeps the value's leading axes, which leaves no room for separator rows. The matrix
        // has all rows of the layout, so there they are included.
        layout_.write_numbers(value_.get(), p->data(), mode_ == disp_mode::matrix);
    }

    void format() {
        const bool enclosed = layout_.holds_enclosed();
        // Without enclosed items the rows must match the leading axes, so separators are left out.
        // With them the rows have no such match, and the result is a matrix, or a vector if there
        // is a single row without control characters.
        const collected_rows t = collect(layout_, enclosed);
        word shape[max_rank] = {t.rows, t.width};
        unsigned result_rank = 2;
        if (!enclosed) {
            result_rank = shape_of_text(shape, t.width);
        } else if (t.rows == 1 && std::none_of(t.text.begin(), t.text.end(), moves_position)) {
            result_rank = 1;
            shape[0] = t.width;
        }
        reg.result.set(rt_shaped_text(t.text, result_rank, shape));
    }

    kept_rows keep_rows() {
        kept_rows kept;
        // Without rows nothing reaches add, and the width would be lost.
        if (layout_.rows() == 0) kept.width = layout_.width();
        carry_out_controls(layout_, line_feeds::go_straight_down,
                           [&](word indent, std::u32string_view line) { kept.add(indent, line); });
        return kept;
    }

    void matrix() {
        if (layout_.holds(moves_position)) return keep_rows().to_result();
        const collected_rows t = collect(layout_, true);
        const word shape[] = {t.rows, t.width};
        reg.result.set(rt_shaped_text(t.text, 2, shape));
    }

    void bare() {
        const auto feeds = io_bare_has_room(layout_.width()) ? line_feeds::go_straight_down : line_feeds::begin_lines;
        // Simple text goes out from its own characters. Other values come row by row, with a
        // return between two rows and none behind the last, so that output can go on there.
        if (value_->is_character() && rank() <= 1)
            return with_chars(value_.get(), [&](const auto* text, word count) { write_bare(text, count, feeds); });
        std::u32string row;
        for (word rows = layout_.rows(), left = rows; left > 0; --left) {
            if (left < rows) io_bare_output(U"\r");
            row.assign(layout_.width(), U' ');
            layout_.next_row(row.data());
            write_bare(row.data(), row.size(), feeds);
        }
    }

    template <class Char> static void write_bare(const Char* text, word count, line_feeds feeds) { // line by line
        std::u32string part;
        for (word i = 0; i < count; ++i) {
            // A line feed becomes a return here, and one right behind a return is dropped, as the
            // two are one line end.
            const bool begins_line = text[i] == line_feed && feeds == line_feeds::begin_lines;
            if (!begins_line)
                part.push_back(text[i]);
            else if (i == 0 || text[i - 1] != carriage_return)
                part.push_back(carriage_return);
            if (i + 1 < count && part.size() < io_widest_line && !ends_line(text[i])) continue;
            map_meet_lost_page();
            io_bare_output(part);
            part.clear();
            ws_work_on();
        }
    }

    void show_rows() {
        carry_out_controls(layout_, line_feeds::go_straight_down, [](word indent, std::u32string& line) {
            // The indent is added just where text follows, so empty lines have no blanks.
            if (!line.empty()) line.insert(0, indent, U' ');
            write_line(line);
        });
    }

    static word widest_staircase() { // files have no width, so the usual one counts
        const word print_width = io_print_width();
        return print_width > io_widest_line ? io_usual_width : print_width;
    }

    // Where texts with line ends are wider than a line, a line feed begins one, as a return does. Each line is folded
    // for itself.
    void show_line_by_line() {
        const bool cuts_anywhere = value_->is_character() || layout_.holds_enclosed();
        // The indent is ignored because begin_lines sends each new line to column 0. A new
        // folded_output for each line makes every one start at the left again.
        const auto show = [&](word, std::u32string_view line) {
            folded_output lines(io_print_width(), cuts_anywhere, 1, true);
            lines.write(text_rows<char32_t>{line.data(), 1, line.size()});
        };
        if (!value_->is_character() || rank() > 1) return carry_out_controls(layout_, line_feeds::begin_lines, show);
        with_chars(value_.get(), [&](const auto* text, word count) {
            carry_out_controls(text, count, line_feeds::begin_lines, show);
        });
    }

    void show_wide_rows() { // folded, if there is a limit
        const word rows = layout_.rows(), width = layout_.width(), print_width = io_print_width();
        if (value_->is_numeric()) {
            std::vector<std::uint8_t> text(pock_mul_count(rows, width), ' ');
            layout_.write_numbers(value_.get(), text.data(), true);
            return write_folded(text_rows<std::uint8_t>{text.data(), rows, width}, print_width, false, rank());
        }
        if (value_->is_character() && rank() <= 2 && !layout_.holds(moves_position)) // is cut where it stands
            return with_chars(value_.get(), [&]<class Char>(const Char* text, word) {
                write_folded(text_rows<Char>{text, rows, width}, print_width, true, rank());
            });
        if (width <= print_width) return show_rows();
        // Folding reads all rows again for each piece, but the layout gives them once, so they are
        // kept first.
        write_folded(keep_rows(), print_width, value_->is_character() || layout_.holds_enclosed(), rank());
    }

    const disp_mode mode_;
    slot& value_;
    disp_layout layout_;
};

// Defined functions show as listings; as text, these have line ends inside.
void list(disp_mode mode, slot& function) {
    std::vector<std::u32string> lines = disp_listing(function.value);
    if (mode == disp_mode::session || mode == disp_mode::trace) {
        for (std::u32string& line : lines) write_line(line);
        return;
    }
    std::u32string text;
    for (const std::u32string& line : lines) text += (text.empty() ? U"" : U"\r") + line;
    function.set(pock_from_u32str(text));
}

} // namespace

void disp_format_array(disp_mode mode) {
    exec_resolve_cell(reg.right);
    if (reg.right.empty()) err_signal(err::nonce);
    // A slot of its own, so that the replacements by list() and disp_as_array leave reg.right as
    // it is.
    temp_entry value;
    value.share(exec_unwrapped(reg.right.value));
    if (disp_has_lines(value.value)) list(mode, value);
    // A function with lines is a text by now, unless list() has shown it.
    if (!disp_has_lines(value.value)) {
        if (!value.is_pocket() || !value->is_array()) disp_as_array(value, mode != disp_mode::format);
        display(mode, value).run();
    }
    // Relies on the order of disp_mode: the modes from session on write output, those before it
    // leave a result.
    if (mode >= disp_mode::session) io_flush();
}

action disp_monadic_format() {
    if (reg.right.is_pocket() && reg.right->is_character())
        reg.result.share(reg.right.value);
    else
        disp_format_array(disp_mode::format);
    return action::act_none;
}

action io_display_value() {
    ws_work_on();
    // The program is asked before a pending line is ended, so nothing is written here if it shows
    // the value itself.
    if (disp_shown_by_program && disp_shown_by_program({reg.right})) return action::act_none;
    io_end_pending_line();
    disp_format_array(disp_mode::session);
    return action::act_none;
}

void io_write_bare(slot& value) {
    temp_entry shown, right;
    // The value is shared before reg.right is emptied, so it may be reg.right itself. The old
    // operand waits in `right` and is put back at the end.
    shown.share(value.value);
    right.take(reg.right);
    reg.right.take(shown);
    disp_format_array(disp_mode::bare);
    reg.right.take(right);
}

} // namespace zalvor
