// What a terminal is told beside text, from a file that the setting APLT1 or APLT names (or TERM, if there is one of
// its name): sequences for the start and the end of the session, and the colours of form screens.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

// Sequences are found by these codes. Each of the last three begins a series: text colour 5 is table_text_colour - 5.
enum table_code : int {
    table_start = -1, // INIT: tables may have it, but it is never sent
    table_end = -2,   // RESET: sent at the end of the session
    table_clear = -3, // CC: sent at its start
    table_video = -768,
    table_text_colour = -1024,
    table_ground_colour = -1280,
};
using translate_table = std::map<int, std::string>;

struct table_fault {
    int message = 0;
    std::string file = {}, line = {}; // the one at fault
    int line_number = 0;
};
std::string_view trans_message_text(int message);

// The table in the file of that name and in those that it includes. `read` gives a file's text by its name. A fault is
// thrown as a table_fault.
translate_table trans_compile_translate(const std::string& file, std::string (*read)(const std::string& name));

// Of the session's output; a faulty file ends the process, with a message.
std::string_view trans_code_sequence(int code); // empty: there is none
struct rgb_bytes {
    std::uint8_t red, green, blue;
};
std::optional<rgb_bytes> trans_colour(int code);

void trans_write_code_sequence(int code); // to the terminal
void trans_set_up_terminal();             // once, before the first prompt

} // namespace zalvor
