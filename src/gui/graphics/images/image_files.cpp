/*
 * Reads the picture that an object's File names, and writes one in the format of the object's
 * class. img_read_file looks for a file first and decodes it by its type and the object's class;
 * if no file is found, it takes a picture of that name from the built-in resources. Both ways give
 * a masked_dib with a picture in it or signal an error, so callers need not test the result.
 * Writing is narrower than reading, as it accepts one type of file for each class.
 */
#include "gui/graphics/images/image_files.h"

#include "codes/err.h"
#include "codes/messages/file_messages.h"
#include "codes/messages/object_messages.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/objects/object_files.h"
#include "gui/objects/object_tree.h"
#include "gui/places/coords.h"
#include "memory/values/pockutil.h"
#include "parts/pictures/dib_formats.h"
#include "parts/resources/img_resources.h"
#include "platform/folders.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

using type = gui_file_type;

// The extension helps to find or name the file, and the kind is the one that img_write_file
// accepts.
struct own_format {
    type kind;
    std::u32string_view extension;
};

own_format format_of(object_number object) {
    if (gui_is(object, gui_class::icon)) return {type::icon, U".ICO"};
    if (gui_is(object, gui_class::cursor)) return {type::cursor, U".CUR"};
    return {type::bitmap, U".BMP"};
}

[[noreturn]] void no_picture() { err_signal(err::domain, why::native_file_not_opened); }

bool is_decoded_by_qt(type kind) { return kind == type::png || kind == type::jpeg || kind == type::gif; }

// The mask is turned into clear pixels before scaling, since its bits would no longer match the
// pixels of another size. The result has no separate mask.
masked_dib scaled(const masked_dib& icon, extent size) {
    if (!icon.picture || icon.picture.size() == size) return icon;
    const dib whole = dib_changed(
        icon.picture, [&](colour c, std::size_t i) { return !icon.mask.empty() && icon.mask[i] ? colours::clear : c; });
    return {{os_scale_image(whole.pixels, size), dib_depth::with_alpha}};
}

// An ImageSize counts only if both sides are above 0. One number is returned, so for a request of
// 32 by 16 the file is asked for 32, and img_load_icon_source scales the result to the exact
// shape.
int icon_size_of(const gui_settings& of) {
    if (of.image_width > 0 && of.image_height > 0) return of.image_width;
    return os_metric(of.style_code == gui_style::large ? metric::icon_size : metric::small_icon_size);
}

masked_dib img_load_icon_source(const std::string& bytes, type kind, const gui_settings& of) {
    const extent requested{of.image_width, of.image_height};
    const bool is_requested = !rect::of(requested).empty();
    const masked_dib icon =
        is_decoded_by_qt(kind) ? masked_dib{img_gdip_bytes_to_dib(bytes)} : dib_from_icon_file(bytes, icon_size_of(of));
    return is_requested ? scaled(icon, requested) : icon;
}

masked_dib img_load_bitmap_source(const std::string& bytes, type kind) {
    if (kind == type::bitmap) return {dib_from_bmp(bytes)};
    // An unknown type gives an empty picture, which img_read_file turns into a DOMAIN ERROR.
    return {is_decoded_by_qt(kind) ? img_gdip_bytes_to_dib(bytes) : dib{}};
}

masked_dib load_source(const std::string& bytes, type kind, const gui_settings& of) {
    if (of.class_code == gui_class::icon) return img_load_icon_source(bytes, kind, of);
    // A Cursor's file is read as icon data, whatever its extension says.
    if (of.class_code == gui_class::cursor) return dib_from_icon_file(bytes, os_metric(metric::cursor_size));
    return img_load_bitmap_source(bytes, kind);
}

image own_picture(object_number object, std::u16string_view name) {
    const gui_record& record = pock_object_record(object);
    if (record.class_code == gui_class::cursor) return img_load_resource_icon(name, os_metric(metric::cursor_size));
    if (record.class_code == gui_class::icon) return img_load_resource_icon(name, icon_size_of(record.settings));
    // A Bitmap in an ImageList follows the height that the list wants, at the list's own scale, so
    // that it can be cut into pieces without stretching. Elsewhere it is as large as a small icon.
    if (!gui_is(record.parent, gui_class::image_list))
        return img_load_resource_dib(name, gui_dpi_scale_for(object, os_metric(metric::small_icon_size)));
    return img_load_resource_dib(name,
                                 gui_dpi_scale_for(record.parent, gui_parent_record(record)->settings.image_height));
}

// File is ('' name).
masked_dib dib_load_resource_any(object_number object) {
    const held file = gui_stored(object, prop::file);
    if (!file || !file->is_nested() || !file->items()[1]->is_character()) no_picture();
    const image picture = own_picture(object, pock_to_u16(file->items()[1].get()));
    if (!picture) no_picture();
    // The hot spot goes to the middle, at 16 16 for a picture of 32 by 32. read_file then copies
    // it to the object's settings.
    return {{picture, dib_depth::with_alpha}, {}, rect::of(picture->size()).centre()};
}

// The picture must not be null, which img_write_file has checked.
std::string file_bytes(const masked_dib& what, type kind) {
    if (kind == type::bitmap) return dib_to_bmp(what.picture);
    // A translucent picture stays deep, because a table of colours would lose its degrees of
    // opacity. If the reduction gives nothing, the picture is also written as it is.
    const bool may_shrink = what.picture.table.empty() && !what.picture.pixels->translucent;
    const dib indexed = may_shrink ? dib_reduce_to_8bit(what.picture) : dib{};
    return dib_to_icon_file({indexed ? indexed : what.picture, what.mask, what.hot_spot},
                            kind == type::icon ? icon_file_type::icon : icon_file_type::cursor);
}

} // namespace

void img_no_such_file() { err_signal(err::of_system(os_err::missing), why::native_file_not_opened); }

// Libraries hold no pictures on this system.
masked_dib img_read_file(object_number object) {
    // No name means that no file was found, and what File holds may then be one of the built-in
    // pictures.
    const std::u32string name = gui_find_object_file(object, format_of(object).extension);
    if (name.empty()) return dib_load_resource_any(object);
    const std::optional<std::string> bytes = gui_file_contents(name);
    if (!bytes) img_no_such_file();
    // Tested after the file was read, so a library that can't be read gives the FILE ERROR and one
    // that can gives a DOMAIN ERROR.
    if (gui_stored(object, prop::file)->is_nested()) no_picture();
    masked_dib read = load_source(*bytes, gui_file_type_of_name(name), pock_object_record(object).settings);
    if (!read.picture) no_picture();
    return read;
}

void img_write_file(object_number object, const masked_dib& what) {
    const own_format own = format_of(object);
    const std::u32string name = gui_object_file_name(object, own.extension);
    // These checks come before the file is replaced, so a refused call leaves it as it was. A
    // Bitmap may be read from a PNG file, but not written to one.
    if (gui_file_type_of_name(name) != own.kind) err_signal(err::domain, why::object_does_not_fit_type_of_file);
    if (!what.picture) err_signal(err::domain);
    if (!gui_replace_file(name, file_bytes(what, own.kind))) err_signal(err::domain, why::native_file_not_opened);
}

} // namespace zalvor
