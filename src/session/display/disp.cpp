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
#include <vector>

namespace zalvor {

namespace {

constexpr unsigned fold_search = 42; // columns before the limit in which a fold looks for blanks

constexpr char32_t backspace = 8, line_feed = 10, carriage_return = 13, next_line = 133;
constexpr bool moves_position(char32_t c) {
    return c == backspace || c == line_feed || c == carriage_return || c == next_line;
}

// Text of equally long rows, one after another.
template <class Char> struct text_rows {
    const Char* text;
    word rows, width;
};
struct collected_rows {
    std::u32string text;
    word rows = 0, width = 0;

    text_rows<char32_t> view() const { return {text.data(), rows, width}; }
    std::u32string_view row(word i) const { return std::u32string_view(text).substr(i * width, width); }
};

// Carries out the control characters in rows of text: the lines as they would stand on a screen.
std::vector<std::u32string> carry_out_controls(std::u32string_view text, word rows, word width) {
    std::vector<std::u32string> lines;
    for (word row = 0; row < rows; ++row) {
        lines.emplace_back();
        std::size_t column = 0;
        for (const char32_t c : text.substr(row * width, width)) {
            if (c == backspace) {
                if (column > 0) --column;
            } else if (moves_position(c)) {
                if (c != line_feed) column = 0;
                lines.emplace_back();
            } else {
                std::u32string& line = lines.back();
                if (line.size() <= column) line.resize(column + 1, U' ');
                char32_t& place = line[column++];
                const char32_t combined = sess_overstrike_combine(place, c);
                place = combined != 0 ? combined : c;
            }
        }
    }
    return lines;
}

void carry_out_controls(collected_rows& t) {
    if (std::none_of(t.text.begin(), t.text.end(), moves_position)) return;
    const std::vector<std::u32string> lines = carry_out_controls(t.text, t.rows, t.width);
    t.rows = lines.size();
    t.width = 0;
    for (const auto& line : lines) t.width = std::max<word>(t.width, line.size());
    t.text.assign(t.rows * t.width, U' ');
    for (word i = 0; i < t.rows; ++i) std::copy(lines[i].begin(), lines[i].end(), t.text.begin() + i * t.width);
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
    bool is_first_ = true;
    word indent_ = 0;
    std::u32string line_;

    template <class Char> static bool is_blank_column(const text_rows<Char>& t, word column) {
        for (word row = 0; row < t.rows; ++row)
            if (t.text[row * t.width + column] != ' ') return false;
        return true;
    }

    // In parts: without a limit it may be very long.
    template <class Char> void write_row(const Char* text, word count) {
        for (; count > io_widest_line; text += io_widest_line, count -= io_widest_line) {
            line_.append(text, text + io_widest_line);
            io_write_raw(line_);
            line_.clear();
        }
        line_.append(text, text + count);
        write_line(line_);
    }

  public:
    folded_output(word print_width, bool cuts_anywhere, unsigned rank)
        : print_width_(print_width), cuts_anywhere_(cuts_anywhere), rank_(rank) {}

    // Answers how many columns it has written: all, or what fills whole pieces when more columns follow.
    template <class Char> word write(const text_rows<Char>& t, bool more_follows = false) {
        word start = 0;
        while (more_follows ? start + print_width_ - indent_ < t.width : is_first_ || start < t.width) {
            const word limit = start + print_width_ - indent_;
            word end = std::min(limit, t.width), next = end;
            if (end < t.width && !cuts_anywhere_) {
                word blank = limit;
                while (blank > start && limit - blank <= fold_search && !is_blank_column(t, blank)) --blank;
                if (blank > start && limit - blank <= fold_search) {
                    end = blank;
                    next = blank + 1;
                }
            }
            if (!is_first_)
                for (unsigned i = 1; i < rank_; ++i) write_line(line_);
            for (word row = 0; row < t.rows; ++row) {
                line_.assign(indent_, U' ');
                write_row(t.text + row * t.width + start, end - start);
            }
            start = next;
            indent_ = io_continuation_indent;
            is_first_ = false;
        }
        return start;
    }
};

template <class Char> void write_folded(const text_rows<Char>& t, word print_width, bool cut_anywhere, unsigned rank) {
    folded_output(print_width, cut_anywhere, rank).write(t);
}

collected_rows collect(disp_layout& layout, bool with_separators) {
    collected_rows out;
    out.width = layout.width();
    word left = layout.rows();
    out.text.reserve(pock_mul_count(left, out.width));
    for (; left > 0; --left) {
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
    if (!value->is_numeric() || value->item_count() == 0) return false;
    return value->rank() == 0 || value->item_count() == value->shape()[value->rank() - 1];
}

// Everything that shows one value. The value stands in a slot of its own for as long as it takes.
class display {
  public:
    display(disp_mode mode, slot& value) : mode_(mode), value_(value), layout_(quad_pp()) {}

    void run() {
        if (shows_as_one_line_of_numbers(value_.get())) return show_line_of_numbers();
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
        else if (layout_.width() <= word(quad_pw()))
            show_rows();
        else
            show_wide_rows();
    }

  private:
    unsigned rank() const { return value_->rank(); }

    // The value's shape, the last axis as wide as its text.
    unsigned shape_of_text(word* shape, word width) const {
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
        layout_.write_numbers(value_.get(), p->data(), mode_ == disp_mode::matrix);
    }

    void format() {
        const bool enclosed = layout_.holds_enclosed();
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

    void matrix() {
        collected_rows t = collect(layout_, true);
        carry_out_controls(t);
        const word shape[] = {t.rows, t.width};
        reg.result.set(rt_shaped_text(t.text, 2, shape));
    }

    void bare() {
        if (value_->is_character() && rank() <= 1) return bare_line();
        const collected_rows t = collect(layout_, true);
        map_meet_lost_page();
        for (word row = 0; row < t.rows; ++row) {
            if (row > 0) io_bare_output(U"\r");
            io_bare_output(t.row(row));
        }
    }

    void bare_line() { // in parts: it may be very long
        with_chars(value_.get(), [](const auto* text, word count) {
            for (word part; count != 0; text += part, count -= part) {
                part = std::min<word>(count, io_widest_line);
                const std::u32string characters(text, text + part);
                map_meet_lost_page();
                io_bare_output(characters);
            }
        });
    }

    void show_rows() {
        std::u32string line;
        for (word rows = layout_.rows(); rows > 0; --rows) {
            line.assign(layout_.width(), U' ');
            layout_.next_row(line.data());
            if (std::none_of(line.begin(), line.end(), moves_position)) {
                write_line(line);
                continue;
            }
            for (std::u32string& part : carry_out_controls(line, 1, line.size())) write_line(part);
        }
    }

    void show_wide_rows() { // folded, if there is a limit
        const word rows = layout_.rows(), width = layout_.width(), print_width = io_print_width();
        if (value_->is_numeric()) {
            std::vector<std::uint8_t> text(pock_mul_count(rows, width), ' ');
            layout_.write_numbers(value_.get(), text.data(), true);
            return write_folded(text_rows<std::uint8_t>{text.data(), rows, width}, print_width, false, rank());
        }
        const bool plain_text = value_->is_character() && rank() <= 2 && with_chars(value_.get(), [](auto* c, word n) {
                                    return std::none_of(c, c + n, moves_position);
                                });
        if (plain_text) // is cut where it stands
            return with_chars(value_.get(), [&]<class Char>(const Char* text, word) {
                write_folded(text_rows<Char>{text, rows, width}, print_width, true, rank());
            });
        if (width <= print_width) return show_rows();
        collected_rows t = collect(layout_, true);
        carry_out_controls(t);
        write_folded(t.view(), print_width, value_->is_character() || layout_.holds_enclosed(), rank());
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
    temp_entry value;
    value.share(exec_unwrapped(reg.right.value));
    if (disp_has_lines(value.value)) list(mode, value);
    // A function with lines is a text by now, unless list() has shown it.
    if (!disp_has_lines(value.value)) {
        if (!value.is_pocket() || !value->is_array()) disp_as_array(value, mode != disp_mode::format);
        display(mode, value).run();
    }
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
    if (disp_shown_by_program && disp_shown_by_program({reg.right})) return action::act_none;
    io_end_pending_line();
    disp_format_array(disp_mode::session);
    return action::act_none;
}

void io_write_bare(slot& value) {
    temp_entry shown, right;
    shown.share(value.value);
    right.take(reg.right);
    reg.right.take(shown);
    disp_format_array(disp_mode::bare);
    reg.right.take(right);
}

} // namespace zalvor
