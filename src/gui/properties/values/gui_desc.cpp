#include "gui/properties/values/gui_desc.h"

#include "gui/properties/values/usual_settings.h"
#include <algorithm>

namespace zalvor {

gui_desc::gui_desc(gui_class of, std::int32_t parent, std::int32_t object)
    : gui_settings(gui_default_settings(of, parent)), parent(parent), object(object) {}

held gui_desc::value(prop::code code) const {
    const auto found = std::ranges::find(codes, code);
    return found == codes.end() ? held{} : values[found - codes.begin()];
}

void gui_desc::keep(prop::code code, slot& from) {
    if (const auto found = std::ranges::find(codes, code); found != codes.end()) {
        held old = std::exchange(values[found - codes.begin()], from.give());
        return pock_release(old);
    }
    values.push(from);
    codes.push_back(code);
}

void gui_desc_reset(gui_desc& desc, gui_class of) {
    static_cast<gui_settings&>(desc) = gui_default_settings(of, desc.parent);
    desc.bindings.release();
    desc.given_codes.reset();
    desc.codes.clear();
    desc.values.clear();
}

} // namespace zalvor
