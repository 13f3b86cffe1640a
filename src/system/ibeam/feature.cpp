/*
 * Builds namespaces that describe the interpreter and its process. feat_report makes an unnamed
 * space, switches into it and lets the fill functions define names there; feat_set_space does the
 * same one level down, so the nesting follows the calls. The names go into whatever space is
 * current, so the switch must come before the fill, and space_guard brings the former space back.
 */
#include "system/ibeam/feature.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "runtime/version.h"
#include "spaces/space.h"

#include <climits>

namespace zalvor {

namespace {

// These three define a name in the current space.

void feat_set(std::u16string_view name, held owned) {
    temp_entry value{owned};
    symtab_entry* const entry = sym_lookup(name, insert::yes);
    entry->classify(ns_is_space(value.value) ? name_class::space : name_class::variable);
    // The entry takes over the reference, and nothing here releases a value it held before, so the
    // name must be new in the current space.
    entry->value = value.give();
}

void feat_set_text(std::u16string_view name, std::string_view text) { feat_set(name, pock_from_utf8(text)); }

void feat_set_space(std::u16string_view name, void (*fill)()) {
    // The name belongs to the outer space, so it has to be looked up before the switch.
    const temp_entry space{ns_create_space(sym_lookup(name, insert::yes))};
    const space_guard back;
    ns_switch_to_space(space.value);
    fill();
}

void feat_built_for() {
    feat_set(u"Bits", pock_from_int(sizeof(void*) * CHAR_BIT));
    feat_set_text(u"Genre", "Unix");
    feat_set_text(u"Generic", "Linux");
    feat_set_text(u"CharSet", "Unicode");
    feat_set_space(u"Features", [] {
        feat_set(u"OLE", pock_bool_zero());
        feat_set(u"Fstrings", pock_strand([] { return pock_from_bytes("HAS_OUTLINING"); }));
    });
    feat_set_space(u"Hardware", [] {
        feat_set_text(u"Genre", "x86-64");
        feat_set_text(u"Specific", "non-specific");
    });
    feat_set_text(u"Endian", "Little");
    feat_set(u"Revision", pock_from_int(version_revision));
}

void feat_running_on() {
    feat_set_text(u"Pid", std::to_string(os_process_id()));
    feat_set_text(u"PPid", std::to_string(os_parent_process_id()));
    feat_set_text(u"Uid", std::to_string(os_user_id()));
    feat_set_text(u"Executable", os_program_path());
    feat_set_text(u"Null", "/dev/null");
}

} // namespace

action feat_report() {
    enum part : std::int32_t { built_for = 1, running_on = 2 };
    pock_acc_open_array(acc_right, reg.right, value_type::int32, why::argument_must_be_positive);
    if (acc_right.count != 1) err_signal(err::length, why::argument_must_be_single);
    const std::int32_t parts = acc_right.int32;
    // The number is a set of bits, and a negative one would have high bits set. 0 gives an empty
    // namespace, and bits other than 1 and 2 are ignored.
    if (parts < 0) err_signal(err::domain, why::argument_must_be_positive);
    temp_entry report{ns_create_space(nullptr)};
    const space_guard back;
    ns_switch_to_space(report.value);
    if (parts & built_for) feat_set_space(u"BuiltFor", feat_built_for);
    if (parts & running_on) feat_set_space(u"RunningOn", feat_running_on);
    return give(report.give());
}

action rt_module_file_name() { return give(pock_from_utf8(os_program_path())); }

} // namespace zalvor
