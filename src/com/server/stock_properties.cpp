/*
 * Answers reads of a few standard properties by their fixed numbers, from the control's window and
 * colours. Served objects come here when a control has no member of its own under the number
 * called.
 */
#include "com/server/stock_properties.h"

#include "com/values/to_value.h"
#include "gui/properties/values/colour_values.h"
#include "gui/windows/object_look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// COM's standard member numbers. They are negative, so they can't meet the numbers that
// served_members counts up from 0.
enum class stock : std::int32_t {
    caption = -518,
    text = -517,
    window = -515,
    enabled = -514,
    fore_colour = -513,
    back_colour = -501,
    auto_size = -500,
};

com_variant window_number(object_number control) {
    com_variant value;
    value.type = ZALVOR_VT_I8;
    value.i8 = std::int64_t(gui_object_hwnd(control));
    return value;
}

com_variant colour_number(colour of) {
    temp_entry value{gui_colour_value({colour_spec::rgb, of.red, of.green, of.blue})};
    return com_array_to_variant(value, vt::color);
}

// Any number may have been cast to `stock`; one that isn't listed passes the switch and gives
// nothing.
std::optional<com_variant> value_of(object_number control, stock property) {
    switch (property) {
    case stock::caption:
    case stock::text: return com_text_value(""); // controls made of others have none
    case stock::window: return window_number(control);
    case stock::enabled: return com_number_value(os_is_enabled(gui_object_hwnd(control)));
    case stock::fore_colour: return colour_number(gui_object_fg_colour(control));
    case stock::back_colour: return colour_number(gui_object_bg_colour(control));
    case stock::auto_size: return com_number_value(false);
    }
    return {};
}

} // namespace

// Properties can only be read: without ZALVOR_GET in `how`, the answer is that there is no such
// member. A caller that passes no result still gets success.
std::int32_t ocx_stock_property(object_number control, const zalvor_call& call) {
    std::optional<com_variant> value;
    if (call.how & ZALVOR_GET) value = value_of(control, stock(call.member));
    if (!value) return ZALVOR_MEMBER_NOT_FOUND;
    if (call.result) *call.result = value->give();
    return ZALVOR_S_OK;
}

} // namespace zalvor
