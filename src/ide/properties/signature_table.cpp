/*
 * Edits a signature in place and keeps a stack of whole copies to go back to. Methods that alter
 * the rows call keep first, which saves them as they were; change and move then put the order of
 * optional parameters right through set_optional. Row 0 is the result, so parameters count from 1.
 */
#include "ide/properties/signature_table.h"

#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

void signature_table::keep(int changing) {
    // The default of -1 always saves, and it ends a run of changes as well.
    if (changing < 0 || changing != changing_) before_.push_back(rows_);
    changing_ = changing;
}

// Whoever may be left out takes those behind him along; whoever may not, those before him.
void signature_table::set_optional(int row, bool on) {
    const auto first = rows_.begin() + (on ? row : 1), end = on ? rows_.end() : rows_.begin() + row + 1;
    for (auto at = first; at < end; ++at) at->optional = on;
}

void signature_table::change(int row, const signature_row& to) {
    if (rows_[std::size_t(row)] == to) return;
    keep(row);
    const bool toggles = rows_[std::size_t(row)].optional != to.optional;
    rows_[std::size_t(row)] = to;
    if (toggles && row > 0) set_optional(row, to.optional);
}

int signature_table::insert_behind(int row) {
    keep();
    const bool optional = row > 0 && rows_[std::size_t(row)].optional;
    // The size counts the result too: with two parameters there are three rows, and the new one is
    // Param3.
    const std::u32string name = U"Param" + utf32_digits(rows_.size());
    rows_.insert(rows_.begin() + row + 1, {name, usual_type_, {}, optional});
    return row + 1;
}

void signature_table::remove(int row) {
    if (row <= 0) return;
    keep();
    rows_.erase(rows_.begin() + row);
}

void signature_table::remove_parameters() {
    if (rows_.size() <= 1) return;
    keep();
    rows_.resize(1);
}

int signature_table::move(int row, int by) {
    const int to = row + by;
    if (row < 1 || to < 1 || to >= int(rows_.size())) return row;
    keep();
    std::swap(rows_[std::size_t(row)], rows_[std::size_t(to)]);
    // When a required row 2 changes places with an optional row 3, the optional one comes to stand
    // first, so row 3 is made optional too.
    const auto first = std::ranges::find(rows_, true, &signature_row::optional);
    if (first != rows_.end()) set_optional(int(first - rows_.begin()), true);
    return to;
}

void signature_table::set_all_optional(bool on) {
    keep();
    for (std::size_t row = 1; row < rows_.size(); ++row) rows_[row].optional = on;
}

void signature_table::undo() {
    if (before_.empty()) return;
    rows_ = std::move(before_.back());
    before_.pop_back();
    // Otherwise a further change of the same row would pass for part of the undone run and save
    // nothing.
    changing_ = -1;
}

} // namespace zalvor
