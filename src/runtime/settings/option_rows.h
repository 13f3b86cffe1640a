// The options that a user can change. Each is one row, known to nobody else: the pages of the option sheet, their
// checks, the settings store and the running session all go through these rows. To add an option, add a row.
#pragma once

#include "runtime/settings/session_options.h"

#include <array>
#include <span>
#include <string>

namespace zalvor {

enum class option_page {
    none, // for other programs and the settings files only
    general,
    unicode_input,
    keyboard_shortcuts, // made without rows
    saved_responses,    // likewise
    workspace,
    help_dmx,
    windows,
    session,
    trace_edit,
    auto_complete,
    object_syntax,
    print_setup,
    print_margins,
    print_headings,
    print_device,
};

enum class option_kind {
    heading,      // a caption for the rows that follow, and no option; without a caption it begins a page
    whole_number, // from `least` to `most`
    zero_or_one,
    decimal,
    size, // as in 64M; `least` is in kilobytes
    text,
    apl_text,
    folders, // separated by semicolons
    file,
    check_box,
    radio_button,  // one of those that follow each other
    hot_key,       // low byte the key, next byte shift_state::number()
    colour_scheme, // its name
    printer,       // its name
    font_face,     // its name
    full_script,   // 0: only functions, 1: everything
    shown_only,    // no option: the name of the file that keeps the options
};

enum class applies { at_once, after_restart };

// The check box without which an option means nothing, or which must be clear.
struct option_condition {
    std::string_view box = {};
    bool checked = true;
};

struct option_row {
    option_page page = option_page::none;
    std::u32string_view caption = {};
    std::string_view name = {};
    option_kind kind = option_kind::heading;
    std::int32_t least = 0, most = 0, usual = 0;
    applies takes_effect = applies::at_once;
    option_condition needs = {};
    std::int32_t session_options::* obeyed = nullptr; // what the running session reads

    // A check box may be one bit of a setting that it shares with others: skip2 is a bit of SkipLines. Or its setting
    // is a text when it is checked, and else has no value.
    std::string_view shared_setting = {};
    std::int32_t bit = 0;
    std::string_view text_when_checked = {};

    bool is_on_in_windows = false; // a session with windows has 1 as its usual value, whatever `usual` says

    std::string_view setting() const { return shared_setting.empty() ? name : shared_setting; }
};

std::span<const option_row> cfg_option_rows();               // as the pages show them
const option_row* cfg_option_by_name(std::string_view name); // whatever its case; null: there is none
std::int32_t cfg_option_value(const option_row& row);        // in force, from whatever source
std::string cfg_option_stored(const option_row& row);        // what the user's store has, else the usual value
bool cfg_store_option(const option_row& row, const std::string& value); // as cfg_option_stored gives it

} // namespace zalvor
