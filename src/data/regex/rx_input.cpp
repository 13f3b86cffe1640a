/*
 * Turns a character vector, a nested array of lines or a tied file into UTF-8 bytes in the
 * caller's slot and gives them out block by block. open fills the slot, for a file with nothing
 * yet; next_block then moves the offsets along it and, when a file's text runs short, has
 * read_more replace the contents. The offsets fit only the text now in that slot, so the same slot
 * must be passed each time.
 */
#include "data/regex/rx_input.h"

#include "codes/messages/text_messages.h"
#include "data/text/converting.h"
#include "memory/heap/long_work.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

// Text in a mapped file is copied all the same: it may change during the search.
bool is_utf8_already(const pocket* text) {
    // Only ASCII has the same bytes in both forms: a character from 128 to 255 takes two in UTF-8.
    return text->element() == element_type::wchar8 && !(text->type & type_flag::mapped) &&
           is_ascii({text->data<char>(), text->item_count()});
}

void join_lines(pocket* lines, const rx_options& options, text_buffer& to) {
    if (lines->rank() > 1) err_signal(err::rank, why::invalid_input_source);
    for (word i = 0, count = lines->item_count(); i < count; ++i) {
        ws_work_on();
        require_text_vector(lines->items()[i], why::invalid_input_source);
        to.put_chars(lines->items()[i].get());
        // In line mode the last item is ended too, or next_block would take an empty last item for
        // the end of the input.
        if (i + 1 < count || options.line_mode) to.put(line_ending_text(options.eol));
    }
}

void replace_endings(text_buffer& text, line_ending by) {
    text_buffer changed;
    for (std::string_view rest = text.view(); !rest.empty();) {
        const ended_line line = take_line(rest);
        changed.put(line.text);
        if (line.ending != line_ending::none) changed.put(line_ending_text(by));
    }
    text.swap(changed);
}

} // namespace

void rx_input::open(held source, const rx_options& options, bool literal, slot& text) {
    literal_ = literal;
    text_buffer utf8;
    if (source->is_nested()) {
        join_lines(source.get(), options, utf8);
    } else if (is_text_vector(source)) {
        simple_ = true;
        if (is_utf8_already(source.get()) && !options.normalise_endings) return text.share(source);
        utf8.put_chars(source.get());
    } else if (is_number_scalar(source)) {
        from_file_ = true;
        file_.open(tf_tie_number(source, why::input_stream_not_tied), options.input, why::input_stream_error);
    } else {
        err_signal(err::domain, why::invalid_input_source);
    }
    install(utf8, options, text);
}

void rx_input::install(text_buffer& utf8, const rx_options& options, slot& text) {
    if (!literal_ && utf8_unicode_prefix(utf8.view()) != utf8.size())
        err_signal(err::domain, from_file_ ? why::invalid_character_in_input_stream : why::invalid_input_source);
    // In line mode the text keeps its endings, and next_block reports the replacement through
    // ending_.
    if (options.normalise_endings && !options.line_mode) replace_endings(utf8, options.eol);
    text.set(pock_from_bytes(utf8.view()));
    next_ = 0;
}

// Reads at least as much again as is still unsearched, so that a long line is not looked through over and over.
void rx_input::read_more(const rx_options& options, slot& text) {
    text_buffer utf8;
    utf8.put(rest(text));
    const std::size_t had = utf8.size();
    // With 1000 bytes left over, line mode reads until more than 2000 are held; the other modes
    // read to the end of the file.
    while (!file_.ended() && (!options.line_mode || utf8.size() <= 2 * had))
        if (!file_.read(utf8)) {
            if (options.line_mode && utf8.size() > had) break; // first the lines before it
            err_signal(err::translation, why::invalid_character_in_input_stream);
        }
    install(utf8, options, text);
}

bool rx_input::next_block(const rx_options& options, slot& text) {
    for (;; read_more(options, text)) {
        std::string_view after = rest(text);
        const ended_line line =
            options.line_mode ? take_line(after) : ended_line{std::exchange(after, {}), line_ending::none};
        // A CR at the end of what has been read may be the first half of a CRLF, so a file is read
        // further before the line is given out.
        const bool may_go_on = after.empty() && (line.ending == line_ending::none || line.ending == line_ending::cr);
        if (may_go_on && from_file_ && !file_.ended()) continue;

        const bool first = !std::exchange(began_, true);
        // An empty character vector still gives one empty block; began_ sees to it that the next
        // call ends.
        if (line.text.empty() && line.ending == line_ending::none && !(first && simple_)) return false;
        if (line.text.size() >= INT32_MAX) err_signal(err::limit, why::text_too_long);
        start_ = next_;
        size_ = line.text.size();
        // With ab, LF and cd in the slot, the first line leaves cd in after, so next_ becomes 5 -
        // 2 = 3.
        next_ = text->item_count() - after.size();
        ending_ = options.normalise_endings && line.ending != line_ending::none ? options.eol : line.ending;
        return true;
    }
}

} // namespace zalvor
