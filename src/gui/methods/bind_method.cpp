#include "gui/methods/bind_method.h"

#include "codes/err.h"
#include "files/bound/bound_writer.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

namespace bind_parameter {
enum : word { target = 3, kind, flags, assembly_text, icon, command_line, version, isolation };
}

bound_kind kind_in(const method_call& call) {
    const std::u32string name = evt_message_text(call, bind_parameter::kind).value_or(U"");
    if (name.empty()) return bound_kind::library;
    const auto known = bind_kind_from_name(name);
    if (!known) err_signal(err::domain);
    return *known;
}

std::u32string text_of(held item) {
    if (!item->is_character()) err_signal(err::domain);
    if (item->rank() > 1) err_signal(err::rank);
    return pock_to_u32(item.get());
}

std::vector<version_row> version_in(const slot& matrix) {
    if (!matrix->is_nested()) err_signal(err::domain);
    if (matrix->rank() != 2) err_signal(err::rank);
    if (matrix->shape()[1] != 2) err_signal(err::length);
    std::vector<version_row> rows;
    for (word i = 0; i < matrix->item_count(); i += 2)
        rows.push_back({text_of(matrix->items()[i]), text_of(matrix->items()[i + 1])});
    return rows;
}

} // namespace

void evt_bind(method_call& call) {
    enum isolated { process, domain, assembly, own_interpreter, modes }; // what has a workspace of its own
    const auto text = [&call](word k) { return evt_message_text(call, k).value_or(U""); };
    bound_options options{.target = text(bind_parameter::target),
                          .kind = kind_in(call),
                          .flags = std::uint32_t(evt_message_strict_int(call, bind_parameter::flags, 0)),
                          .command_line = text(bind_parameter::command_line),
                          .icon = text(bind_parameter::icon)};
    const int mode = evt_message_strict_int(call, bind_parameter::isolation, process);
    if (mode < 0 || mode >= modes) err_signal(err::domain);
    if (mode == domain || mode == own_interpreter) err_signal(err::nonce);    // a process has one interpreter
    if (!text(bind_parameter::assembly_text).empty()) err_signal(err::nonce); // nobody can tell what it says
    options.version = bind_usual_version(options.kind);
    if (temp_entry given; evt_message_item(call, bind_parameter::version, given)) options.version = version_in(given);
    if (!bind_build(options)) err_signal(err::domain);
}

} // namespace zalvor
