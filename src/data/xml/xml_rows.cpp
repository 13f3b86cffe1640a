/*
 * Gathers what the parser finds into rows and makes the result of ⎕XML from them. Character data
 * wait in data until a tag or kept markup comes; then they are trimmed, folded and given a text
 * row, or go into the row of their element. The lists of rows, texts and attributes grow together,
 * one entry for each row, and the stack of open elements gives levels, parents and the white space
 * mode. Attributes must be added before their element is opened, and finish comes last, as it
 * empties lists.
 */
#include "data/xml/xml_rows.h"

#include "data/text/utf8_text.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

held empty_matrix(word columns, held prototype) {
    temp_entry kept{prototype};
    // Even without rows the matrix has a first item, which holds its prototype.
    pocket* const matrix = pock_new_matrix(element_type::nested, 0, columns);
    *matrix->items() = kept.give();
    return matrix;
}

} // namespace

xml_rows::xml_rows(const xml_options& options, std::size_t expected)
    : options_(options), no_attributes_(empty_matrix(2, pock_empty_text())) {
    rows_.reserve(expected);
}

// Every line end becomes the one character; or every run of white space one blank.
std::string_view xml_rows::folded(std::string_view text, bool squeeze_blanks) {
    // Answers the text itself if nothing in it can change, otherwise a view of folded_, which the
    // next call may overwrite.
    const auto may_be_white = [](auto b) { return b < ' '; }; // but for a blank
    // ⎕AVU may make a character above a blank the line end, and so white: may_be_white would miss it.
    if (find_byte(text.begin(), text.end(), may_be_white) == text.end() && options_.line_end < ' ' &&
        (!squeeze_blanks || text.find("  ") == text.npos))
        return text;
    folded_.clear();
    char32_t before = 0;
    for (const char* at = text.begin(); at != text.end();) {
        // With LF as the line end, CR LF gives one LF, while LF LF gives two, so that empty lines
        // stay. When blanks are squeezed, a blank, a tab and a blank give one blank.
        const char32_t c = utf8_next(at), previous = std::exchange(before, c);
        if (!options_.is_white(c)) [[likely]]
            folded_.put_char(c);
        else if (squeeze_blanks)
            options_.is_white(previous) ? void() : folded_.put(' ');
        else if (c != '\n' && c != '\r')
            folded_.put_char(c);
        // An LF ends no second line behind a CR, nor behind the chosen line end.
        else if (c == '\r' || (previous != '\r' && (previous != options_.line_end || previous == '\n')))
            folded_.put_char(options_.line_end);
    }
    return folded_.view();
}

std::string_view xml_rows::take_data(bool before_tag) { // good until more data come
    std::string_view text = data.view();
    const xml_whitespace now = mode();
    if (now != xml_whitespace::preserve) text = without_leading(text, options_.white());
    // Under trim, blanks at the end go only before a tag and stay before kept markup. Under strip
    // they go in both cases.
    if (now == xml_whitespace::strip || (now == xml_whitespace::trim && before_tag))
        text = without_trailing(text, options_.white());
    text = folded(text, now == xml_whitespace::strip);
    data.clear();
    return text;
}

std::int32_t xml_rows::tag_number(std::string_view tag) {
    if (const auto known = tag_numbers_.find(tag); known != tag_numbers_.end()) return known->second;
    tags_.push(rx_chars_from_text(tag));
    // The key is made from the copy in tag_texts_, because tag may lie in folded_ and be
    // overwritten. Numbers start at 0 in the order of first appearance.
    return tag_numbers_[tag_texts_.emplace_back(tag)] = std::int32_t(tags_.size() - 1);
}

void xml_rows::xml_new_row(std::string_view tag, std::uint8_t type, held text) {
    texts_.push(text);
    if (rows_.size() == INT32_MAX) err_signal(err::limit);
    // The parent's type collects what it holds: an element with a child element and a text row has
    // 1 + 2 + 4 = 7.
    if (!open_.empty()) rows_[open_.back().row].type |= type == xml_type::element ? +xml_type::children : type;
    rows_.push_back({std::int32_t(open_.size()), tag_number(tag), type});
    // Only an element takes the waiting pairs. The text before a tag gets its row when that tag's
    // attributes are already here, and must leave them alone.
    if (type != xml_type::element || pairs_.empty()) return attributes_.push_shared(no_attributes_.value);
    pocket* const matrix = pock_new_matrix(element_type::nested, pairs_.size() / 2, 2);
    pairs_.move_tail(0, matrix->items());
    attributes_.push(matrix);
}

void xml_rows::add_text_row(std::string_view text) {
    if (!text.empty()) xml_new_row({}, xml_type::text, rx_chars_from_text(text));
}

void xml_rows::add_attribute(std::string_view name, std::string_view value) {
    pairs_.push(rx_chars_from_text(name));
    // Line ends are made uniform, but runs of blanks stay in every mode.
    pairs_.push(rx_chars_from_text(folded(value, false)));
}

void xml_rows::open_element_row(std::string_view name, xml_whitespace own_mode) {
    // Comes before the push, since this text belongs to the enclosing element, with its mode and
    // its level.
    add_text_row(take_data(true));
    xml_new_row(name, xml_type::element, pock_empty_text());
    open_.push_back({name, own_mode, rows_.size() - 1});
}

void xml_rows::close_element() {
    const std::string_view text = take_data(true);
    // If the element's row is still the last one, nothing came between its tags and this text is
    // its whole content. Then hi in an element a gives a single row of type 1 + 4 = 5; behind a
    // child element the same text gets a row of its own.
    if (text.empty() || open_.back().row != rows_.size() - 1) {
        add_text_row(text);
    } else { // all that the element holds: it goes into its own row
        held own = rx_chars_from_text(text);
        std::swap(own, texts_.back());
        pock_release(own);
        rows_.back().type |= xml_type::text;
    }
    // Only now, as a text row added above needs the element as its parent.
    open_.pop_back();
}

void xml_rows::add_markup(std::string_view text, std::uint8_t type) {
    add_text_row(take_data(false));
    // The markup itself stands in the place of the tag, and the data are empty.
    xml_new_row(folded(text, false), type, pock_empty_text());
}

held xml_rows::finish() { return options_.inverted ? inverted() : matrix(); }

held xml_rows::matrix() {
    if (rows_.empty()) return empty_matrix(xml_column::count, pock_empty_numeric());
    temp_entry made{pock_new_matrix(element_type::nested, rows_.size(), xml_column::count)};
    for (word i = 0; const row& r : rows_) {
        const auto store = [&](unsigned column, held cell) { made->items()[i * xml_column::count + column] = cell; };
        store(xml_column::level, pock_from_int(r.level));
        // Several rows may have the same tag, so it is shared, while texts and attributes are
        // moved out of their lists.
        store(xml_column::tag, pock_share(tags_[r.tag]));
        store(xml_column::data, std::exchange(texts_[i], held{}));
        store(xml_column::attributes, std::exchange(attributes_[i], held{}));
        store(xml_column::type, pock_from_int(r.type));
        ++i;
    }
    return made.give();
}

// The vectors must be pushed in the order of xml_inverted. Tag numbers are shifted by ⎕IO, so that
// they index the vector of distinct tags beside them.
held xml_rows::inverted() {
    held_list columns;
    const auto add_integers = [&](auto row::* member, std::int32_t origin) {
        pocket* const vector = pock_new(element_type::int32, 1, rows_.size());
        for (std::int32_t* to = vector->data<std::int32_t>(); const row& r : rows_) *to++ = r.*member + origin;
        pock_squeeze(vector);
        columns.push(vector);
    };
    add_integers(&row::level, 0);
    add_integers(&row::tag, quad_io());
    for (held_list* list : {&tags_, &texts_, &attributes_}) columns.push(list->finish());
    add_integers(&row::type, 0);
    return columns.finish();
}

} // namespace zalvor
