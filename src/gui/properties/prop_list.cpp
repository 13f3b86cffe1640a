/*
 * Walks a property list and puts its items into a gui_desc through gui_set_property, except for
 * the pairs meant for an OCXControl's own members, which are collected under a private code. An
 * item is tried as a named property, then as such a pair, then as the value of the next property
 * by position. Names and positions can be mixed, since positions count on from the property set
 * last. Errors below err::stop_at_line leave with the position of their item.
 */
#include "gui/properties/prop_list.h"

#include "codes/messages/object_messages.h"
#include "core/errors/status_output.h"
#include "gui/classes/class_lists.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/properties/setter.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/nested_vector.h"
#include "memory/values/unshare.h"
#include "runtime/text/text.h"

namespace zalvor {
namespace {

std::optional<prop::code> property_named_by(held item, gui_class of, unsigned access = access_bit::givable) {
    if (!item->is_nested() || item->rank() != 1 || item->item_count() == 0) return {};
    return gui_find_property_arg(item->items()[0], of, access);
}

// Such an item is taken for the value of the property that comes next, which was hardly meant.
void tell_of_read_only_name(held item, gui_class of) {
    const auto named = property_named_by(item, of, access_bit::readable);
    if (named && !property_named_by(item, of))
        ide_status_printf(u"%ls%ls", gui_property_name(*named), gui_is_read_only);
}

// What follows the name: one item, or the vector of several.
void gui_apply_named_prop(gui_desc& desc, prop::code code, const slot& item) {
    // A name with nothing after it is a LENGTH ERROR. ('Posn' 10 20) has a count of 2 and gives a
    // vector of both; ('Posn' (10 20)) has a count of 1 and gives its second item as it stands.
    const word count = item->item_count() - 1;
    gui_require(count > 0, err::length);
    temp_entry value{count == 1 ? pock_item_at(item, 1)
                                : pock_vector_of(count, [&](word i) { return pock_item_at(item, i + 1); })};
    if (count > 1) pock_simplify(value);
    gui_set_property(desc, code, value);
}

prop::code next_positional(unsigned from, gui_class of) {
    // Codes that the class doesn't let a program give are passed over and use up no item. Running
    // out of codes means that the list is too long.
    for (unsigned code = from; code < prop::code_limit; ++code)
        if (code == prop::type || gui_class_props(prop::code(code), of) & access_bit::givable) return prop::code(code);
    err_signal(err::length);
}

// Only the control itself knows its members, and it doesn't exist yet.
bool is_for_member(held item, gui_class of) {
    if (of != gui_class::ocx_control || !item->is_nested() || item->rank() != 1 || item->item_count() != 2)
        return false;
    const held name = item->items()[0];
    return name.is_pocket() && name->is_character() && name->rank() <= 1;
}

void keep_for_member(gui_desc& desc, const slot& item) {
    // There is no value before the first pair; each further pair replaces the vector by one that
    // is longer by one.
    const word count = desc.value(member_values) ? desc.value(member_values)->item_count() : 0;
    temp_entry all{pock_vector_of(
        count + 1, [&](word i) { return pock_share(i < count ? desc.value(member_values)->items()[i] : item.value); })};
    desc.keep(member_values, all);
}

prop::code apply_item(gui_desc& desc, slot& item, unsigned next) {
    // Tried first, so a pair whose name is a givable property of the class never gets to the
    // control's members.
    if (const auto named = property_named_by(item.value, desc.class_code)) {
        gui_apply_named_prop(desc, *named, item);
        return *named;
    }
    if (is_for_member(item.value, desc.class_code)) {
        keep_for_member(desc, item);
        // The caller adds 1 again: with next at 5 this returns 4, and the following item still
        // starts from 5.
        return prop::code(next - 1); // it takes nobody's place
    }
    const prop::code code = next_positional(next, desc.class_code);
    gui_set_property(desc, code, item);
    return code;
}

} // namespace

void gui_apply_prop_list(gui_desc& desc, slot& list) {
    word position = 0;
    unsigned next = prop::type;
    try {
        gui_each_item(list, [&](slot& item) {
            next = apply_item(desc, item, next) + 1;
            ++position;
        });
    } catch (apl_error& error) {
        if (error.number < err::stop_at_line) {
            // The position counts the items that are done, so it is the index, from 0, of the one
            // that failed.
            if (list->is_nested()) tell_of_read_only_name(list->items()[position], desc.class_code);
            error.message = why::bad_property_at_position;
            error.text = rt_qprintf(u"%lu", position);
            error.extra = position;
        }
        throw;
    }
}

} // namespace zalvor
