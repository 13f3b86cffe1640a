#include "gui/methods/common_methods.h"

#include "codes/err.h"
#include "codes/handlers.h"
#include "core/watch/aplmon.h"
#include "data/text/encodings.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/event_message.h"
#include "gui/fonts/font_methods.h"
#include "gui/making/object_life.h"
#include "gui/methods/bind_method.h"
#include "gui/methods/greet_bitmap.h"
#include "gui/methods/service_methods.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "memory/heap/wsimage.h"
#include "memory/heapcheck.h"
#include "memory/interrupts.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "platform/process.h"
#include "platform/programs/sockets.h"
#include "platform/windows/message.h"
#include "platform/windows/show_now.h"
#include "runtime/build_id.h"
#include "runtime/day_numbers.h"
#include "runtime/files/file_io.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/settings.h"
#include "runtime/syserror.h"
#include "runtime/text/stream_encodings.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <cstdio>

namespace zalvor {

namespace {

constexpr word parameter = first_parameter_position + 1; // item 3 of a message, whose items count from 1

std::optional<std::string> file_name_in(const method_call& call) {
    const std::optional<std::u32string> name = evt_message_text(call, parameter);
    if (!name) return {};
    return utf8_from_utf16(utf16_from_utf32(*name));
}

// Files

constexpr std::int32_t found_by_reading = -1; // in place of a code page

text_encoding encoding_of_code_page(std::int32_t number) {
    constexpr std::pair<std::int32_t, encoding_code> known[] = {{found_by_reading, encoding_code::implied},
                                                                {1200, encoding_code::utf16_little},
                                                                {1201, encoding_code::utf16_big},
                                                                {1252, encoding_code::windows_1252},
                                                                {12000, encoding_code::utf32_little},
                                                                {12001, encoding_code::utf32_big},
                                                                {20127, encoding_code::ascii},
                                                                {65001, encoding_code::utf8}};
    for (const auto& [page, code] : known)
        if (page == number) return {.code = code};
    err_signal(err::domain);
}

// The whole text with the ends of its lines as they are.
void read_unicode_file(method_call& call) {
    text_encoding encoding = encoding_of_code_page(evt_message_int(call, parameter + 1, found_by_reading));
    const open_file file(os_open(file_name_in(call).value_or(""), open_for::reading));
    const std::int64_t size = file ? nf_size(int(file)) : -1;
    if (size < 0) err_signal(err::domain);
    text_buffer bytes, text;
    const std::int64_t read = nf_read_all(int(file), bytes.room(std::size_t(size)), std::size_t(size));
    if (read < 0) err_signal(err::domain);
    std::string_view left(bytes.data(), std::size_t(read));
    tf_take_mark(left, encoding);
    if (encoding.code == encoding_code::implied) encoding.code = tf_detect_encoding(left);
    if (tf_decode_span(left, encoding, text) != left.size()) err_signal(err::domain);
    call.answer(pock_from_utf8(text.view()));
}

// Dates

void idn_to_date(method_call& call) {
    const std::int32_t number = evt_message_strict_int(call, parameter, -1);
    const std::optional<calendar_date> date = ctl_day_number_to_ymd(number);
    if (!date) err_signal(err::domain);
    const std::int32_t items[] = {std::int32_t(date->year), date->month, date->day, ctl_weekday(number)};
    call.answer(pock_from_vector(element_type::int32, items, std::size(items)));
}

void date_to_idn(method_call& call) {
    constexpr word parts = 3;
    std::vector<std::int64_t> given;
    if (temp_entry vector; evt_message_length(call) == parameter && evt_message_item(call, parameter, vector))
        given = pock_ints(vector);
    else if (evt_message_length(call) >= first_parameter_position + parts)
        for (word i = 0; i < parts; ++i) given.push_back(evt_message_strict_int(call, parameter + i, 0));
    if (given.size() < parts || given[1] != int(given[1]) || given[2] != int(given[2])) err_signal(err::domain);
    const std::optional<std::int32_t> number = ctl_ymd_to_day_number({given[0], int(given[1]), int(given[2])});
    if (!number) err_signal(err::domain);
    call.answer(pock_from_int(*number));
}

// The process

held text_of_system(std::string_view bytes) { return pock_from_utf8(utf8_from_utf32(nf_apl_text(bytes))); }

void get_command_line(method_call& call) {
    std::string line;
    for (const std::string& argument : rt_arguments.given) {
        const bool quoted = argument.empty() || argument.find(' ') != argument.npos;
        line += (line.empty() ? "" : " ") + (quoted ? '"' + argument + '"' : argument);
    }
    call.answer(text_of_system(line));
}

void evt_command_line_args(method_call& call) { // for a script, it comes first and then its own arguments
    std::span<const std::string> words = rt_arguments.words;
    if (rt_switches.script)
        words = {std::ranges::next(std::ranges::find(words, "-script"), 1, words.end()), words.end()};
    call.answer(pock_vector_of(words.size(), [&](word i) { return text_of_system(words[i]); }));
}

held evt_environment_value(std::u16string_view name) {
    if (name.empty()) return pock_empty_text();
    return text_of_system(cfg_get_text(utf8_from_utf16(name), cfg_usual_sources | cfg::despite_script));
}

held evt_aplmon_value(std::u16string_view name) {
    constexpr std::size_t too_long = 260;
    if (name.size() >= too_long) err_signal(err::limit);
    return pock_from_utf8(sysfn_aplmon_set_file(utf8_from_utf16(name)));
}

void evt_text_query_method(method_call& call, held (*value_for)(std::u16string_view)) {
    temp_entry names;
    if (evt_message_length(call) != parameter) err_signal(err::length);
    evt_message_item(call, parameter, names);
    call.answer(evt_apply_text_items(names, value_for));
}

void set_encoding(method_call& call) {
    constexpr int all_streams = -1;
    const std::string name = utf8_from_utf32(evt_message_text(call, parameter + 1).value_or(U""));
    io_flush();
    if (!rt_stdio_select_encoding(evt_message_strict_int(call, parameter, all_streams), name,
                                  evt_message_strict_int(call, parameter + 2, int(line_end_style::cr_lf))))
        err_signal(err::domain);
}

// The table by which characters of 8 bits are translated is the ⎕AVU of the root.
void uc_set_table(method_call& call) {
    const temp_entry argument{reg.right.give()};
    if (!evt_message_item(call, parameter, reg.right)) err_signal(err::length);
    const space_guard back;
    ns_switch_to_space(reg.root_space);
    sysfn_sysvar_assign(sysvar::avu);
    reg.right.share(argument.value);
}

void exit_windows(method_call&) { // as ⎕OFF 7
    constexpr int ended_by_system = 7;
    if (!ed_may_leave_workspace(way_out::end)) err_signal(err::interrupt);
    const temp_entry code{pock_from_int(ended_by_system)};
    cmd_end_session(code.value);
}

// Objects

void answer_object(method_call& call, object_number object, object_as form) {
    call.outcome = object != 0;
    if (object == 0)
        call.answer(form == object_as::name ? pock_empty_text() : pock_empty_numeric());
    else if (form == object_as::name)
        call.answer(pock_from_wstr(pock_object_space_name(object)));
    else
        call.answer(evt_object_item(object, form));
}

object_number evt_object_from_handle(const method_call& call) {
    const auto window = window_id(evt_message_int(call, parameter, 0));
    if (window != window_id::none)
        for (const object_number object : gui_all_objects())
            if (gui_object_hwnd(object) == window) return object;
    return 0;
}

void close(method_call& call) {
    if (call.object != gui_current_form()) pock_close_object(call.object); // ⎕SE stays
}

void detach(method_call& call) {
    if (call.object == root_object) err_signal(err::domain);
    gui_destroy_object_tree(call.object);
}

// Maintenance

void wscheck(method_call& call) {
    ws_check_heaps(heap_check::with_spaces);
    call.outcome = 0;
}

void set_debug_flags(method_call& call) {
    call.outcome = std::int32_t(std::exchange(rt_switches.debug_flags, evt_message_int(call, parameter, 0)));
}

void evt_get_build_id(method_call& call) {
    char digits[sizeof "12345678"];
    std::snprintf(digits, sizeof digits, "%08x", rt_build_id(file_name_in(call)));
    call.answer(pock_from_bytes(digits));
}

void dump_ws(method_call& call) { // to a core file, which users call a dizoduv
    const std::optional<std::string> name = file_name_in(call);
    const std::string reason = "original error: " + std::to_string(evt_message_int(call, parameter + 1, 0)) + '\n';
    const int file = name ? ws_write_dizoduv(*name) : -1;
    call.outcome = -1;
    if (file < 0) return;
    ws_describe_dizoduv(file, gui_event::dump_ws);
    const bool written = nf_write_all(file, reason.data(), reason.size()) >= 0;
    if (nf_close(file) && written) call.outcome = 0;
}

void core_dump(method_call&) {
    io_flush();
    fatal_syserror(syserror::dump_requested);
}

} // namespace

bool evt_common_method(method_call& call) {
    switch (call.number) {
    case gui_event::close: close(call); break;
    case gui_event::detach: detach(call); break;
    case gui_event::flush: {
        const ws_in_passing meanwhile(in_passing::served);
        ide_flush_pending_gui_updates();
        os_show_now();
        break;
    }
    case gui_event::get_focus: answer_object(call, gui_current_focus_object(), object_as::name); break;
    case gui_event::get_focus_obj: answer_object(call, gui_current_focus_object(), object_as::reference); break;
    case gui_event::name_from_handle: answer_object(call, evt_object_from_handle(call), object_as::name); break;
    case gui_event::object_from_handle: answer_object(call, evt_object_from_handle(call), object_as::reference); break;
    case gui_event::show_sip: call.answer(pock_bool_zero()); break; // without effect

    case gui_event::get_text_size: win_get_text_size(call); break;
    case gui_event::choose_font: win_choose_font(call); break;

    case gui_event::idn_to_date: idn_to_date(call); break;
    case gui_event::date_to_idn: date_to_idn(call); break;

    case gui_event::get_command_line: get_command_line(call); break;
    case gui_event::get_command_line_args: evt_command_line_args(call); break;
    case gui_event::get_environment: evt_text_query_method(call, evt_environment_value); break;
    case gui_event::aplmon: evt_text_query_method(call, evt_aplmon_value); break;
    case gui_event::set_input_encoding:
    case gui_event::set_output_encoding: set_encoding(call); break;
    case gui_event::set_unicode_table: uc_set_table(call); break;
    case gui_event::greet_bitmap: evt_greet_bitmap(call); break;
    case gui_event::get_service_state: call.answer(svc_status_vector()); break;
    case gui_event::set_service_state: svc_set_state_method(call); break;
    case gui_event::exit_windows: exit_windows(call); break;
    case gui_event::bind: evt_bind(call); break;

    case gui_event::wscheck: wscheck(call); break;
    case gui_event::set_debug_flags: set_debug_flags(call); break;
    case gui_event::tcp_get_host_id: call.answer(pock_from_bytes(os_dotted_address(os_own_address()))); break;
    case gui_event::get_build_id: evt_get_build_id(call); break;
    case gui_event::dump_ws: dump_ws(call); break;
    case gui_event::dump_windows: call.outcome = 0; break; // a name without any effect
    case gui_event::core_dump: core_dump(call); break;

    case gui_event::read_unicode_file: read_unicode_file(call); break; // this and the next are in no class's list
    case gui_event::refix_ws: call.outcome = 0; break;                 // no workspace here is old enough to need it
    default: return false;
    }
    return true;
}

} // namespace zalvor
