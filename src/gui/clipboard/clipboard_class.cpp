#include "gui/clipboard/clipboard_class.h"

#include "data/exchange/clipboard_values.h"
#include "data/exchange/formats.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/clipboard/clip_metafile.h"
#include "gui/clipboard/clip_pictures.h"
#include "gui/events/signalling.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/graphics/metafiles/metafile_class.h"
#include "gui/objects/object_names.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/pockutil.h"
#include "parts/metafiles/wmf_files.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// In the order in which they are written: an Array's text gives way to Text.
constexpr prop::code data_properties[] = {
    prop::array,        prop::clipboard_text, prop::rtf_text,        prop::clipboard_picture,
    prop::metafile_obj, prop::clipboard_bits, prop::clipboard_c_map, prop::clipboard_c_bits};

// Media types; we write the first.
constexpr std::string_view rtf_types[] = {"text/rtf", "application/rtf", "text/richtext"};
constexpr std::string_view metafile_types[] = {"image/wmf", "image/x-wmf"};

// Reading.

std::string bytes_of(std::span<const std::string_view> types) {
    for (const std::string_view type : types)
        if (const std::optional<std::string> bytes = os_clipboard_bytes(std::string(type))) return *bytes;
    return {};
}

template <class Text> Text up_to_zero(const Text& text) {
    return text.substr(0, text.find(typename Text::value_type()));
}

held read_text() {
    std::vector<std::u32string> lines(1);
    for (const char32_t c : up_to_zero(os_clipboard_text().value_or(U""))) {
        if (c == U'\n' && lines.back().ends_with(U'\r')) lines.back().pop_back();
        c == U'\n' ? void(lines.emplace_back()) : lines.back().push_back(c);
    }
    return lines.size() == 1 ? pock_from_u32str(lines.front()) : pock_from_texts(lines);
}

held read_metafile() {
    const std::string bytes = bytes_of(metafile_types);
    const std::optional<wmf_contents> read = bytes.empty() ? wmf_contents{} : wmf_from_file(bytes);
    gui_require(read.has_value());
    return ctl_metafile_to_objects(read->records);
}

std::vector<std::u16string> ctl_clipboard_format_names(const std::string& type) {
    if (type.starts_with("text/plain")) return {u"Text"};
    if (std::ranges::count(rtf_types, type)) return {u"RTFText"};
    if (std::ranges::count(metafile_types, type)) return {u"Metafile"};
    if (type == "application/x-qt-image") return {u"Bits", u"CBits"};
    if (type == palette_type) return {u"CMap"};
    if (type == sv_own_format()->name) return {u"Array"};
    return {};
}

held ctl_clipboard_formats() {
    std::vector<std::u16string> names;
    for (const std::string& type : os_clipboard_types())
        for (const std::u16string& name : ctl_clipboard_format_names(type))
            if (!std::ranges::count(names, name)) names.push_back(name);
    return pock_from_texts(names);
}

held ctl_clipboard_read(const property_request& request) {
    switch (request.code) {
    case prop::formats: return ctl_clipboard_formats();
    case prop::clipboard_text: return read_text();
    case prop::rtf_text: return pock_from_bytes(up_to_zero(bytes_of(rtf_types)));
    case prop::clipboard_bits: return clip_get_bits();
    case prop::clipboard_c_map: return clip_get_cmap();
    case prop::clipboard_c_bits: return clip_get_cbits();
    case prop::metafile_obj: return read_metafile();
    case prop::array: return sv_clipboard_value();
    default: return {};
    }
}

// Writing.

object_number named_object(held value, gui_class of) {
    const object_number named = pock_object_of_value(value);
    gui_require(gui_is(named, of));
    return named;
}

void ctl_clipboard_write(clipboard_contents& to, prop::code code, slot& value) {
    switch (code) {
    case prop::array: to = sv_render_formats(value); return;
    case prop::clipboard_text: to.text = text_array_to_wide(value.value); return;
    case prop::rtf_text: {
        const std::u32string text = pock_to_u32(value.get());
        to.others[std::string(rtf_types[0])].assign(text.begin(), text.end());
        return;
    }
    case prop::clipboard_picture: return clip_put_dib(to, img_picture_of(named_object(value.value, gui_class::bitmap)));
    case prop::metafile_obj:
        to.others[std::string(metafile_types[0])] = pane_metafile_bytes(named_object(value.value, gui_class::metafile));
        return;
    default: return;
    }
}

// All is rendered before the clipboard is touched, so that an error leaves it as it was.
void gui_write_clipboard(object_number object, const gui_desc& given) {
    if (std::ranges::none_of(data_properties, [&](prop::code code) { return given.given(code); })) return;
    temp_entry none;
    for (const prop::code code : data_properties) gui_store(object, code, none);
    clipboard_contents contents;
    for (const prop::code code : data_properties)
        if (temp_entry value{pock_share(given.value(code))}; value) ctl_clipboard_write(contents, code, value);
    gui_write_clipboard_bits(contents, given);
    os_set_clipboard(contents);
}

void raise_clip_change() {
    for (const object_number object : gui_all_objects())
        if (gui_is(object, gui_class::clipboard)) evt_signal_event({gui_event::clip_change, object});
}

void create_clipboard(const creation& made) {
    if (os_display() == display::no_qt) gui_creation_failed();
    if (made.given) gui_write_clipboard(made.object, *made.given);
    static window_id observer = window_id::none;
    if (os_is_window(observer)) return;
    observer =
        os_create_window({}, [](message& m) { return m.handle([](clipboard_changed&) { raise_clip_change(); }); });
    os_watch_clipboard(observer);
}

} // namespace

const class_routines clipboard_routines{
    .create = create_clipboard, .finish = gui_write_clipboard, .get = ctl_clipboard_read};

} // namespace zalvor
