#include "gui/graphics/images/image_files.h"

#include "codes/err.h"
#include "gui/graphics/images/dib_formats.h"
#include "gui/objects/object_files.h"
#include "memory/values/pockutil.h"
#include "platform/windows/look.h"
#include "runtime/file_io.h"
#include "runtime/replacement.h"

namespace zalvor {

namespace {

using type = gui_file_type;

struct own_format {
    type kind;
    std::u32string_view extension, in_lower_case;
};

own_format format_of(object_number object) {
    if (gui_is(object, gui_class::icon)) return {type::icon, U".ICO", U".ico"};
    if (gui_is(object, gui_class::cursor)) return {type::cursor, U".CUR", U".cur"};
    return {type::bitmap, U".BMP", U".bmp"};
}

std::string path_of(const std::u32string& name) { return pock_to_utf8(temp_entry{pock_from_u32str(name)}.get()); }

[[noreturn]] void no_picture() { err_signal(err::domain, msg::unable_open_file_493); }

std::string contents_of(const std::string& path) {
    const std::optional<file_status> status = os_status(path);
    if (status && (status->kind != file_kind::regular || status->size > INT32_MAX)) no_picture();
    const open_file file(os_open(path, open_for::reading));
    if (!status || !file) img_no_such_file();
    std::string bytes(status->size, 0);
    bytes.resize(std::max<std::int64_t>(0, nf_read_all(file, bytes.data(), bytes.size())));
    return bytes;
}

bool is_decoded_by_qt(type kind) { return kind == type::png || kind == type::jpeg || kind == type::gif; }

masked_dib scaled(const masked_dib& icon, extent size) {
    if (!icon.picture || icon.picture.size() == size) return icon;
    const dib whole = dib_changed(
        icon.picture, [&](colour c, std::size_t i) { return !icon.mask.empty() && icon.mask[i] ? colours::clear : c; });
    return {{os_scale_image(whole.pixels, size), dib_depth::with_alpha}};
}

masked_dib img_load_icon_source(const std::string& bytes, type kind, const gui_settings& of) {
    const extent requested{of.image_width, of.image_height};
    const int usual = os_metric(of.style_code == gui_style::large ? metric::icon_size : metric::small_icon_size);
    const bool is_requested = !rect::of(requested).empty();
    const masked_dib icon = is_decoded_by_qt(kind) ? masked_dib{dib_decoded(bytes)}
                                                   : dib_from_icon_file(bytes, is_requested ? requested.width : usual);
    return is_requested ? scaled(icon, requested) : icon;
}

masked_dib load_source(const std::string& bytes, type kind, const gui_settings& of) {
    if (of.class_code == gui_class::icon) return img_load_icon_source(bytes, kind, of);
    if (of.class_code == gui_class::cursor) return dib_from_icon_file(bytes, os_metric(metric::cursor_size));
    return {kind == type::bitmap ? dib_from_bmp(bytes) : is_decoded_by_qt(kind) ? dib_decoded(bytes) : dib{}};
}

std::string file_bytes(const masked_dib& what, type kind) {
    if (kind == type::bitmap) return dib_to_bmp(what.picture);
    const bool may_shrink = what.picture.table.empty() && !what.picture.pixels->translucent;
    const dib indexed = may_shrink ? dib_reduce_to_8bit(what.picture) : dib{};
    return dib_to_icon_file({indexed ? indexed : what.picture, what.mask, what.hot_spot},
                            kind == type::icon ? icon_file_type::icon : icon_file_type::cursor);
}

} // namespace

void img_no_such_file() {
    constexpr std::uint32_t file_errors = 100;
    err_signal(file_errors + os_err::missing, msg::unable_open_file_493);
}

// Libraries hold no pictures on this system.
masked_dib img_read_file(object_number object) {
    const own_format own = format_of(object);
    std::u32string name = gui_object_file_name(object, own.extension);
    if (!os_status(path_of(name))) name = gui_object_file_name(object, own.in_lower_case);
    if (name.empty()) no_picture();
    const std::string bytes = contents_of(path_of(name));
    if (gui_stored(object, prop::file)->is_nested()) no_picture();
    masked_dib read = load_source(bytes, gui_file_type_of_name(name), pock_object_record(object).settings);
    if (!read.picture) no_picture();
    return read;
}

void img_write_file(object_number object, const masked_dib& what) {
    const own_format own = format_of(object);
    const std::u32string name = gui_object_file_name(object, own.extension);
    if (gui_file_type_of_name(name) != own.kind) err_signal(err::domain, msg::this_object_cannot_saved_this_type);
    if (!what.picture) err_signal(err::domain);
    const std::string bytes = file_bytes(what, own.kind);
    file_replacement file;
    if (!file.begin(path_of(name)) || nf_write_all(file.file(), bytes.data(), bytes.size()) != std::ssize(bytes) ||
        !file.commit())
        err_signal(err::domain, msg::unable_open_file_493);
}

} // namespace zalvor
