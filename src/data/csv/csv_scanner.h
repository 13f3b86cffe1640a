// The fields of CSV text, one after another.
#pragma once

#include "data/csv/csv.h"

#include <functional>

namespace zalvor {

// Appends more of the text, in whole characters; nothing at its end. False: what comes cannot be decoded.
using csv_source = std::function<bool(text_buffer& text)>;

enum class field_end { separator, line, input, no_field }; // the last: the input ended before the field began

class csv_scanner {
  public:
    csv_scanner(const csv_options& options, csv_source source);

    csv_place place;

    std::string_view field() const { return field_.view(); }
    field_end csv_scan_field();
    field_end scan_fixed_field(word width);
    field_end finish_fixed_record(); // behind its last field
    void empty_field() { field_.clear(); }
    std::string_view unread() const { return {at_, end_}; } // of what the source has given

  private:
    bool more_text();
    char32_t take_char();
    char32_t csv_next_char();
    char32_t take_run_and_char();
    field_end scan_quoted();
    bool is_trimmed(char32_t c) const;

    const csv_options& options_;
    const char32_t escape_;
    csv_source source_;
    text_buffer text_, field_;
    const char *at_ = nullptr, *end_ = nullptr;
    signed char separator_lead_, quote_lead_, escape_lead_; // their first bytes
};

} // namespace zalvor
