/*
 * Gives Bitmaps, Icons and Cursors their pictures, whether from arrays, a file, saved bytes or the
 * bytes given to the I-beam, and keeps each in the object's native data. Creation, changes and
 * file reads end in set_picture, which replaces that data as a whole and so also forgets the
 * derived images. The arrays that came in are dropped afterwards, and img_regenerate_arrays makes
 * them anew on request. Drawing code takes img_shown_picture or img_grown_picture, which are made
 * at first use and kept until the picture or MaskCol changes. Saving puts the picture back into
 * the workspace as bytes, unless its file can supply it again.
 */
#include "gui/graphics/images/image_classes.h"

#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/methods.h"
#include "gui/graphics/images/image_arrays.h"
#include "gui/graphics/images/image_files.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/making/object_create.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/places/coords.h"
#include "gui/places/places.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/items.h"
#include "parts/pictures/dib_formats.h"
#include "parts/pictures/gif_writer.h"
#include "parts/scaling.h"
#include "platform/windows/input.h"

namespace zalvor {

namespace {

using c = gui_class;

constexpr prop::code saved_picture = prop::code(kept::first_private); // the bytes of a bitmap file
// The order matters to apply_to_picture: the first of these that was given is the one that
// triggers the rebuild.
constexpr prop::code picture_properties[] = {prop::bits, prop::c_map, prop::mask, prop::image_size, prop::c_bits};

// set_picture assigns this from a masked_dib alone, which puts the four members below back to
// their defaults. Flags must therefore be set after that call.
struct image_data : masked_dib {
    image shown = {}, grown = {}; // made when they are wanted
    bool is_as_in_file = false;   // so that a saved workspace can do without it
    bool is_for_screen = false;   // one of the system's own, as large as this screen needs it
};

// Filled by img_bitmap_from_bytes and emptied by create_picture, which takes it in preference to
// any other source.
dib picture_from_bytes; // for the Bitmap that the I-beam is making

image_data& data_of(object_number object) { return gui_native<image_data>(object); }

// The class is tested first, because data_of is right only for objects whose native data is an
// image_data.
bool has_picture(object_number object) {
    return (gui_is(object, c::bitmap) || gui_is(object, c::icon) || gui_is(object, c::cursor)) &&
           data_of(object).picture;
}

// A Bitmap keeps its colours multiplied by their opacity, and CBits shows them so. One in an ImageList doesn't.
bool is_premultiplied(object_number object) {
    return gui_is(object, c::bitmap) && !gui_parent_is(object, c::image_list);
}
// For pictures from files and from the I-beam, whose colours are not yet multiplied. CBits and
// saved bytes are in the kept form already and must not pass through here, or they would be
// multiplied twice.
dib as_kept_by(object_number object, const dib& read) {
    return is_premultiplied(object) ? dib_premultiplied(read) : read;
}

dib straight_picture(object_number object) {
    return is_premultiplied(object) ? dib_straight(data_of(object).picture) : data_of(object).picture;
}

void set_picture(object_number object, masked_dib to) {
    gui_settings& settings = pock_object_record(object).settings;
    // The settings win over the hot spot that came with the picture, so a caller with a new one
    // must write it to the settings first, as read_file does.
    to.hot_spot = {settings.hot_spot_x, settings.hot_spot_y};
    data_of(object) = {std::move(to)};
    if (gui_is(object, c::cursor))
        gui_native<cursor>(object) = {has_picture(object) ? cursor_shape::arrow : cursor_shape::inherited,
                                      img_shown_picture(object), data_of(object).hot_spot};
}

void img_drop_arrays(object_number object) {
    temp_entry none;
    for (const prop::code code : picture_properties) gui_store(object, code, none);
    gui_store(object, saved_picture, none);
}

// The picture from arrays.

void gfx_check_cmap(const gui_desc& given) { // it may be one row short: that colour is black
    const held cmap = given.value(prop::c_map);
    const held bits = given.value(given.value(prop::c_bits) ? prop::c_bits : prop::bits);
    if (!cmap || !bits) return;
    // With 2 rows the indexes 0, 1 and 2 pass, and 3 is a LENGTH ERROR. An empty CMap still allows
    // 0 and 1.
    const double enough = std::max<word>(1, cmap->shape()[0]);
    for (word i = 0; i < bits->item_count(); ++i) gui_require(pock_item_float(bits.get(), i, 0) <= enough, err::length);
}

// Below one byte for each pixel, the table must be exactly full: at a depth of 4 it needs 16 rows,
// and 10 are refused. From one byte upwards the number of rows is free.
int least_depth_of_icon(held cmap) {
    const word rows = cmap ? cmap->shape()[0] : 0;
    const int depth = dib_depth_for(rows);
    gui_require(depth < dib_depth::byte_indexes || rows == word(1) << depth);
    return depth;
}

dib indexed_form(const dib& picture, gui_class of) { // a deep Bitmap has none
    return picture && picture.table.empty() && of != c::bitmap ? dib_reduce_to_8bit(picture) : picture;
}

// CBits with a value goes before Bits and CMap. If just one of Bits and CMap is given, the old
// picture supplies the other, so a new CMap alone recolours the old indexes.
dib picture_from_arrays(const gui_desc& given, const dib& old) {
    const bool is_bitmap = given.class_code == c::bitmap;
    if (const held cbits = given.value(prop::c_bits))
        return img_dib_from_cbits(cbits, is_bitmap ? top_byte::transparency : top_byte::opacity_if_any);
    // CBits that was given without a value removes the picture. Setting Mask or ImageSize alone
    // leaves the old one.
    if (!given.given(prop::bits) && !given.given(prop::c_map)) return given.given(prop::c_bits) ? dib{} : old;

    const dib before = indexed_form(old, given.class_code);
    // Bits without any table to go with them are black for 0 and white for 1.
    std::vector<colour> table = before.table.empty() ? std::vector{colours::black, colours::white} : before.table;
    if (const held cmap = given.value(prop::c_map)) table = img_colour_table(cmap);
    const int depth = is_bitmap ? dib_depth::two_colours : least_depth_of_icon(given.value(prop::c_map));
    if (const held bits = given.value(prop::bits)) return img_dib_from_bits(bits, table, depth);
    // Reached when Bits has no value. If it was given so, the picture goes; otherwise there must
    // be old indexes for the new CMap to colour.
    if (before.table.empty() || given.given(prop::bits)) return {};
    return dib_from_indexes(before.size(), before.indexes, table, before.depth);
}

// The old mask survives only when Mask is not given and the size stays the same, since its bits
// are matched to pixels by position. A Mask given without a value removes it.
masked_dib img_rebuild_image(const gui_desc& given, const masked_dib& old) {
    gfx_check_cmap(given);
    masked_dib made{picture_from_arrays(given, old.picture)};
    if (made.picture && given.value(prop::mask))
        made.mask = img_mask_bits(given.value(prop::mask), made.picture.size());
    else if (!given.given(prop::mask) && made.picture.size() == old.picture.size())
        made.mask = old.mask;
    return made;
}

// Its life.

void read_file(object_number object) {
    masked_dib read = img_read_file(object);
    read.picture = as_kept_by(object, read.picture);
    gui_settings& settings = pock_object_record(object).settings;
    // Written before set_picture, which copies the hot spot back from the settings.
    std::tie(settings.hot_spot_x, settings.hot_spot_y) = std::pair(read.hot_spot.x, read.hot_spot.y);
    set_picture(object, std::move(read));
    // Set after set_picture, which clears both flags.
    data_of(object).is_as_in_file = true;
    constexpr int any_length = 100;
    // A length of 100 is scaled just to learn whether this object's scale differs from 1. A nested
    // File names one of the system's own pictures.
    data_of(object).is_for_screen = gui_is(object, c::bitmap) && gui_stored(object, prop::file)->is_nested() &&
                                    gui_dpi_scale_for(object, any_length) != any_length;
}

// Without saved bytes this gives no picture, and create_picture goes on to the file. The pixels
// are in the kept form, as store_picture wrote them.
masked_dib picture_as_saved(object_number object) {
    const held bytes = gui_stored(object, saved_picture), mask = gui_stored(object, prop::mask);
    masked_dib saved{bytes ? dib_from_bmp(img_bytes_of(bytes), fourth_byte::opacity) : dib{}};
    if (saved.picture && mask) saved.mask = img_mask_bits(mask, saved.picture.size());
    return saved;
}

// Tries the I-beam's bytes first, then the arrays or the saved picture, and reads File only if
// none of these gave a picture. An Icon or Cursor may end up without one, but a Bitmap may not.
void create_picture(const creation& made) {
    const object_number object = made.object;
    // The exchange empties the slot, so that the next object to be created doesn't get the same
    // picture.
    if (picture_from_bytes)
        set_picture(object, {as_kept_by(object, std::exchange(picture_from_bytes, {}))});
    else
        set_picture(object, made.given ? img_rebuild_image(*made.given, {}) : picture_as_saved(object));
    img_drop_arrays(object);
    const held file = gui_stored(object, prop::file);
    if (!has_picture(object) && file && !gui_is_empty(file)) read_file(object);
    if (!has_picture(object) && gui_is(object, c::bitmap)) img_no_such_file();
    // Not done when a workspace is loaded: the ImageList then restores its own saved pictures, and
    // adding this one would double it.
    if (made.given && gui_parent_is(object, c::image_list)) img_add_to_list(gui_parent_handle(object), object);
}

// An unchanged picture from a file is stored only if KeepBits is on, and one made for this screen
// not even then. With nothing stored, create_picture reads the file again, at the size that suits
// the screen of that time.
void store_picture(object_number object) {
    img_drop_arrays(object);
    const image_data& data = data_of(object);
    const bool keeps_bits = pock_object_record(object).settings.keep_bits && !data.is_for_screen;
    if (!data.picture || (data.is_as_in_file && !keeps_bits)) return;
    temp_entry bytes{img_byte_vector(dib_to_bmp(data.picture))}, mask{data.mask.empty() ? held{} : img_get_mask(data)};
    gui_store(object, saved_picture, bytes);
    gui_store(object, prop::mask, mask);
}

// Properties.

bool changes_picture(const gui_desc& given) {
    return std::ranges::any_of(picture_properties, [&](prop::code code) { return given.given(code); });
}

void check_picture(const property_change& change) {
    if (change.code == prop::image_size && !gui_is(change.object, c::bitmap)) err_signal(err::nonce);
}

// The object gets its new picture in the last step, so an error on the way leaves the old one in
// place. Stretching follows the rebuild, so Bits and ImageSize set together give the new Bits at
// the new size.
void change_picture(object_number object, const gui_desc& given) {
    masked_dib made = img_rebuild_image(given, data_of(object));
    gui_require(bool(made.picture));
    if (given.given(prop::image_size))
        made.picture = dib_stretch_copy(made.picture, {given.image_width, given.image_height});
    gui_require(bool(made.picture), err::limit);
    set_picture(object, std::move(made));
}

// Called for each property that is set. Those in picture_properties make one new picture together.
bool apply_to_picture(const property_change& change) {
    const auto is_given = [&](prop::code code) { return change.given.given(code); };
    const prop::code* const first = std::ranges::find_if(picture_properties, is_given);
    // When Bits and CMap are set together, the call for Bits builds the picture from both, and the
    // call for CMap does nothing here.
    if (first != std::end(picture_properties) && *first == change.code) change_picture(change.object, change.given);
    if (change.code == prop::coord) gui_change_coord(change.object, change.before.coord);
    // The picture in hand no longer matches the file that is named, so store_picture must save it.
    if (change.code == prop::file) data_of(change.object).is_as_in_file = false;
    // Both images depend on MaskCol, as img_shown_picture makes pixels of that colour clear.
    if (change.code == prop::mask_col) data_of(change.object).shown = data_of(change.object).grown = nullptr;
    return true;
}

// Runs the refresh once, after the separate properties have been applied, so that users of the
// picture don't follow half a change.
void finish_picture(object_number object, const gui_desc& given) {
    img_drop_arrays(object);
    if (changes_picture(given) || given.given(prop::mask_col)) gui_refresh_resource_users(object);
}

held img_regenerate_arrays(const property_request& request) {
    const image_data& data = data_of(request.object);
    const gui_class of = pock_object_record(request.object).class_code;
    switch (request.code) {
    // For an Icon or Cursor without a table, Bits and CMap both come from the same reduction to 8
    // bits, and so they fit each other.
    case prop::bits: return img_bits_from_dib(indexed_form(data.picture, of));
    case prop::c_map: return img_cmap_from_dib(indexed_form(data.picture, of));
    case prop::c_bits: return img_cbits_from_dib(data.picture);
    case prop::mask: return img_get_mask(data);
    case prop::image_size: return gui_int_pair(data.picture.size().height, data.picture.size().width);
    case prop::handle: return pock_from_int(data.picture ? request.object : 0);
    default: return {};
    }
}

// Reading replaces the picture, so the objects that use it are told. Writing changes nothing for
// them.
void img_file_method(object_number object, bool writes) {
    if (writes) return img_write_file(object, data_of(object));
    read_file(object);
    gui_refresh_resource_users(object);
}

bool picture_method(method_call& call) {
    const auto encoded = [&](picture_encoding as) {
        // For an Icon or Cursor this is false, as for a method number that isn't handled here.
        return gui_is(call.object, c::bitmap) && call.answer(img_byte_vector(img_encode_bitmap(call.object, as)));
    };
    switch (call.number) {
    case gui_event::file_read:
    case gui_event::file_write: img_file_method(call.object, call.number == gui_event::file_write); return true;
    case gui_event::make_png: return encoded(picture_encoding::png);
    case gui_event::make_gif: return encoded(picture_encoding::gif);
    default: return false;
    }
}

} // namespace

const class_routines picture_routines{
    .create = create_picture,
    .check = check_picture,
    .finish = finish_picture,
    .store = store_picture,
    .get = img_regenerate_arrays,
    .apply = apply_to_picture,
    .method = picture_method,
    .surface = [](const object_number& picture) { return std::optional(rect::of(img_picture_size(picture))); }};

// Keeps its result in shown. Any change to what it depends on must clear that, as set_picture does
// by replacing the data.
image img_shown_picture(object_number object) {
    if (!has_picture(object)) return nullptr;
    image_data& data = data_of(object);
    if (data.shown) return data.shown;
    const std::optional<colour> mask_colour = gui_colour_of_spec(pock_object_record(object).settings.mask_col);
    const auto masked = [&](colour pixel, std::size_t i) {
        // Without a MaskCol the optional is empty and equals no pixel, so then the mask alone
        // decides.
        return pixel == mask_colour || (!data.mask.empty() && data.mask[i]) ? colours::clear : pixel;
    };
    // MaskCol is compared with colours as the user gave them, so the multiplication by opacity
    // must be undone first.
    const dib whole = straight_picture(object);
    return data.shown = (mask_colour || !data.mask.empty() ? dib_changed(whole, masked) : whole).pixels;
}

image img_grown_picture(object_number object) {
    const image picture = img_shown_picture(object);
    // A picture made for this screen has its final size already, and scaling it here would enlarge
    // it twice.
    if (!picture || data_of(object).is_for_screen ||
        gui_pixel_type(gui_coord_mode::pixel) != gui_coord_mode::scaled_pixel)
        return picture;
    const extent own = picture->size(), size{win_dpi_scale_always(own.width), win_dpi_scale_always(own.height)};
    if (size == own || !os_is_possible_image(size)) return picture;
    image& grown = data_of(object).grown;
    // The size is compared as well, since the scale can change while the image is kept. At 150%, a
    // 16 by 16 picture grows to 24 by 24.
    if (!grown || grown->size() != size) grown = os_scale_image(picture, size);
    return grown ? grown : picture;
}

dib img_picture_of(object_number object) { return has_picture(object) ? data_of(object).picture : dib{}; }

extent img_picture_size(object_number object) {
    return has_picture(object) ? data_of(object).picture.size() : extent{};
}

// Drawing needs real colours, so a picture with a table loses it and becomes at least rgb deep.
// The object and the canvas use the same pixels, which is why the object can be given them before
// anything is drawn.
void img_draw_on_bitmap(object_number bitmap, const std::function<void(canvas&)>& draw) {
    const dib deep{data_of(bitmap).picture.pixels, std::max<int>(data_of(bitmap).picture.depth, dib_depth::rgb)};
    // Read before set_picture, which clears shown.
    const bool is_shown = bool(data_of(bitmap).shown); // else its users have yet to follow the last change
    set_picture(bitmap, {deep});
    if (deep) deep.pixels->premultiplied = is_premultiplied(bitmap);
    if (const std::unique_ptr<canvas> on = os_draw(deep.pixels))
        draw(*on);
    else
        gui_creation_failed();
    if (is_shown) gui_refresh_resource_users(bitmap);
}

// The encoders get colours without the multiplication by opacity. Empty output means that encoding
// failed.
std::string img_encode_bitmap(object_number bitmap, picture_encoding as) {
    const dib picture = straight_picture(bitmap);
    gui_require(bool(picture), err::limit);
    const std::string bytes =
        as == picture_encoding::gif ? dib_to_gif(picture) : os_encode_image(picture.pixels, image_format::png);
    gui_require(!bytes.empty(), err::limit);
    return bytes;
}

action img_bitmap_from_bytes() {
    gui_require(reg.right->is_plain() && reg.right->rank() == 1 && reg.right->element() == element_type::int8);
    // Clears the slot however this function is left. If creation stops before create_picture takes
    // the picture, a later Bitmap would otherwise receive it.
    struct meanwhile {
        ~meanwhile() { picture_from_bytes = {}; }
    } guard;
    picture_from_bytes = img_gdip_bytes_to_dib(img_bytes_of(reg.right.value));
    if (!picture_from_bytes) gui_creation_failed();
    // The right argument becomes the class name, so that the usual creation of an object does the
    // rest and finds the picture in the slot.
    reg.right.set(pock_from_bytes("Bitmap"));
    return gui_sysfn_wc();
}

} // namespace zalvor
