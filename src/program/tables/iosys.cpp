// The table of system commands and what runs them.
#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "session/streams/session_stream.h"

#include <algorithm>
#include <iterator>

namespace zalvor {

namespace {

struct command_row {
    std::u32string_view name;
    command_handler run;
};
constexpr command_row commands[] = {
    // the row numbers are known outside: append only
    {U"CLEAR", cmd_clear},     {U"CMD", cmd_host},    {U"CONTINUE", cmd_continue},
    {U"COPY", cmd_copy},       {U"CS", cmd_cs},       {U"DROP", cmd_drop},
    {U"ED", cmd_ed},           {U"ERASE", cmd_erase}, {U"EVENTS", cmd_events},
    {U"FNS", cmd_fns},         {U"LIB", cmd_lib},     {U"LOAD", cmd_load},
    {U"METHODS", cmd_methods}, {U"NS", cmd_ns},       {U"OBS", cmd_objects},
    {U"OBJECTS", cmd_objects}, {U"OFF", cmd_off},     {U"OPS", cmd_ops},
    {U"PCOPY", cmd_pcopy},     {U"PROPS", cmd_props}, {U"RESET", cmd_reset},
    {U"SAVE", cmd_save},       {U"SH", cmd_host},     {U"SI", cmd_si},
    {U"SINL", cmd_sinl},       {U"HOLDS", cmd_holds}, {U"TID", cmd_tid},
    {U"VARS", cmd_vars},       {U"WSID", cmd_wsid},   {U"XLOAD", cmd_xload},
    {U"CLASSES", cmd_classes}, {U"SIC", cmd_reset},
};

std::u32string_view without_comment(std::u32string_view text) {
    bool quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == U'"') quoted = !quoted;
        if (text[i] == U'⍝' && !quoted) return text.substr(0, i);
    }
    return text;
}

} // namespace

after_command cmd_interpret_line() {
    const std::u32string line = std::exchange(io_command_line, {});
    const std::size_t end = std::min(line.find(U' '), line.size());
    std::u32string word = line.substr(1, end - 1);
    for (char32_t& c : word)
        if (c >= U'a' && c <= U'z') c -= 32;
    const auto row =
        std::find_if(std::begin(commands), std::end(commands), [&](const command_row& r) { return r.name == word; });
    if (row == std::end(commands)) {
        io_write(U"Incorrect command\n");
        return after_command::next_line;
    }
    return row->run(without_comment(std::u32string_view(line).substr(end)));
}

std::uint32_t cmd_run_text(std::u32string_view command) {
    io_command_line = command;
    return err_guard([] { (void)cmd_interpret_line(); });
}

held cmd_capture_output(std::u32string_view command) {
    const captured_output output;
    if (cmd_run_text(command)) err_signal(err::domain);
    return pock_from_u32str(output.text());
}

held cmd_name_list() {
    temp_entry names{pock_new(element_type::nested, 1, std::size(commands))};
    for (std::size_t i = 0; i < std::size(commands); ++i) {
        const held name = pock_from_wstr(u")" + utf16_from_utf32(commands[i].name));
        names->items()[i] = name;
    }
    return names.give();
}

} // namespace zalvor
