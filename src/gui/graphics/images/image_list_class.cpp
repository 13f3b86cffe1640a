/*
 * Keeps the pictures of an ImageList, separate from those of the Bitmaps and Icons that they came
 * from, and hands them out by index. New ones arrive through img_add_to_list, which brings them to
 * the list's size in screen pixels, and add gives them their final colours. A change of ImageSize
 * or of scale resizes what is there, and saving writes the finished pictures. Lookups go from a
 * property that names one or more lists, through list_among, to a picture, and give null where any
 * step fails.
 */
#include "gui/graphics/images/image_list_class.h"

#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/graphics/images/image_arrays.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/making/object_create.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/places/coords.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "parts/pictures/dib_formats.h"

namespace zalvor {

namespace {

constexpr prop::code saved_pictures = prop::code(kept::first_private); // each as the bytes of a bitmap file

// For an ImageList only, so the class must be known before the call.
std::vector<image>& pictures_of(object_number list) { return gui_native<std::vector<image>>(list); }

// ImageSize is in the list's own coordinates. At a scale of 150%, 16 by 16 gives 24 by 24 pixels
// here.
extent picture_size(object_number list) {
    const gui_settings& of = pock_object_record(list).settings;
    return {gui_dpi_scale_for(list, of.image_width), gui_dpi_scale_for(list, of.image_height)};
}

void add(object_number list, const image& picture) {
    if (!picture) gui_creation_failed();
    const gui_settings& of = pock_object_record(list).settings;
    // With Masked on and MapCols off, this very image goes into the list, so callers must pass one
    // that nobody else will change.
    dib taken{picture};
    if (of.map_cols) taken = dib_map_3d_colours(taken);
    // All colours become opaque: nothing shows through a picture in a list that isn't Masked.
    if (!of.masked) taken = dib_changed(taken, [](colour c, std::size_t) { return colour::hex(c.hex()); });
    pictures_of(list).push_back(taken.pixels);
}

// On a dense screen a Bitmap has either the size that the list has there, or the one that it was given.
void add_pieces(object_number list, const image& picture) {
    const gui_settings& of = pock_object_record(list).settings;
    const extent size = picture_size(list);
    // With an ImageSize of 16 by 16 and a scale of 150%, a Bitmap 16 high is cut into pieces of 16
    // that are enlarged to 24, while one 24 high is cut into pieces of 24.
    const extent piece = picture->size().height < size.height ? extent{of.image_width, of.image_height} : size;
    if (picture->size().width < piece.width) gui_creation_failed("");
    // Columns left over at the right are ignored: a width of 40 gives two pieces of 16. Narrower
    // than one piece is an error, as nothing would be added.
    for (int x = 0; x + piece.width <= picture->size().width; x += piece.width) {
        const image cut = os_copy_image(picture, rect::at({x, 0}, piece));
        add(list, piece == size ? cut : os_scale_image(cut, size));
    }
}

void create_image_list(const creation& made) {
    if (!os_is_possible_image(picture_size(made.object))) gui_creation_failed("");
    const held saved = gui_stored(made.object, saved_pictures);
    for (word i = 0; saved && saved->is_nested() && i < saved->item_count(); ++i) {
        const dib picture = dib_from_bmp(img_bytes_of(saved->items()[i]), fourth_byte::opacity);
        if (!picture) gui_creation_failed();
        // Put back without add, because the colours were mapped and made opaque before they were
        // saved. Any Bitmaps below the list don't add themselves again on loading.
        pictures_of(made.object).push_back(picture.pixels);
    }
}

void store_image_list(object_number list) {
    const std::vector<image>& pictures = pictures_of(list);
    temp_entry saved{pock_vector_of(
        pictures.size(), [&](word i) { return img_byte_vector(dib_to_bmp({pictures[i], dib_depth::with_alpha})); })};
    gui_store(list, saved_pictures, saved);
}

void check_image_list(const property_change& change) {
    if (change.code != prop::image_size) return;
    gui_require(os_is_possible_image({change.given.image_width, change.given.image_height}), err::limit);
}

bool apply_to_image_list(const property_change& change) {
    if (change.code != prop::image_size && change.code != prop::font_coord) return false; // the Coord of an ImageList
    for (image& picture : pictures_of(change.object))
        if (const image resized = os_scale_image(picture, picture_size(change.object))) picture = resized;
    gui_refresh_resource_users(change.object);
    return true;
}

held get_of_image_list(const property_request& request) {
    // Counts pictures and not objects, since one wide Bitmap can supply several.
    if (request.code == prop::image_count) return pock_from_u64(pictures_of(request.object).size());
    return request.code == prop::handle ? pock_from_int(request.object) : held{};
}

// The value is one list or a vector of them, and a single one answers to 0 alone. With two lists,
// 2 gives no list. Neither does a list that is gone or on its way out, as the property may outlive
// what it names.
object_number list_among(held lists, word which) {
    const bool several = lists && lists->is_nested() && lists->rank() == 1;
    if (!lists || which >= (several ? lists->item_count() : 1)) return 0;
    const object_number list = pock_object_of_value(several ? lists->items()[which] : lists);
    return gui_is_live(list) && !pock_object_record(list).dying ? list : 0;
}

} // namespace

const class_routines image_list_routines{.create = create_image_list,
                                         .check = check_image_list,
                                         .store = store_image_list,
                                         .get = get_of_image_list,
                                         .apply = apply_to_image_list};

void img_add_to_list(object_number list, object_number object) {
    const image picture = img_shown_picture(object);
    const extent size = picture_size(list);
    // A Bitmap may be a strip of pictures, but another object gives exactly one.
    if (gui_is(object, gui_class::bitmap))
        add_pieces(list, picture);
    else
        add(list, picture && picture->size() == size ? os_copy_image(picture, rect::of(size))
                                                     : os_scale_image(picture, size));
    gui_refresh_resource_users(list);
}

object_number gui_object_image_list(object_number object, word which, prop::code named_in) {
    return list_among(gui_stored(object, named_in), which);
}

image img_list_picture(object_number list, int index) {
    // A negative index turns into a huge unsigned one and fails the same comparison, so -1 gives
    // null.
    const bool is_there = gui_is(list, gui_class::image_list) && std::size_t(index) < pictures_of(list).size();
    return is_there ? pictures_of(list)[index] : nullptr;
}

image img_listed_picture(held lists, unsigned which, int index) {
    return img_list_picture(list_among(lists, which), index);
}

// The index belongs to the object and the lists to its parent. The same index is used in whichever
// list is asked for.
image img_indexed_picture(object_number object, unsigned which) {
    const held indexes = gui_stored(object, prop::image_indexes);
    if (!indexes || gui_is_empty(indexes)) return {};
    const int index = pock_item_int(indexes.get(), 0, -1);
    return img_listed_picture(gui_stored(gui_parent_handle(object), prop::image_list_obj), which, index);
}

} // namespace zalvor
