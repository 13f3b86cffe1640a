/*
 * Keeps a drawing as one growing string of records, filled from saved workspace data, a WMF file
 * or recorded drawing, and plays it back as a picture. Creation tries those saved records first,
 * then a named file, and otherwise starts with a window record that frames what is drawn later.
 * The string sits behind a shared pointer that is also handed to the objects showing it, so
 * additions reach them in place and they need only a refresh. The settings hold a real size in
 * hundredths of a millimetre and an image size in pixels; the first screen's density links them.
 */
#include "gui/graphics/metafiles/metafile_class.h"

#include "codes/messages/file_messages.h"
#include "codes/messages/object_messages.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/methods.h"
#include "gui/graphics/images/image_arrays.h"
#include "gui/graphics/images/image_files.h"
#include "gui/making/object_create.h"
#include "gui/objects/object_files.h"
#include "gui/objects/object_names.h"
#include "gui/places/coords.h"
#include "gui/places/places.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/pockutil.h"
#include "parts/metafiles/wmf_files.h"
#include "parts/metafiles/wmf_player.h"
#include "parts/metafiles/wmf_recorder.h"
#include "parts/metafiles/wmf_walk.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

constexpr prop::code saved_records = prop::code(kept::first_private);
constexpr std::u32string_view usual_extension = U".WMF";
constexpr double hundredths = 100; // of a millimetre

struct metafile_data {
    std::shared_ptr<std::string> records = std::make_shared<std::string>();
    bool is_shown = false; // somebody has taken the records since the users were last told of a change
};

std::string& records_of(object_number metafile) { return *gui_native<metafile_data>(metafile).records; }

// A screen 1920 pixels and 480 millimetres wide gives 1920 / 100 / 480 = 0.04 pixels. The lower
// bound of 1 keeps a screen that reports no millimetres from causing a division by zero.
struct screen_density { // pixels in a hundredth of a millimetre
    double across, down;
    explicit screen_density(const screen_facts& screen = os_screens().front())
        : across(screen.area.width() / hundredths / std::max(1, screen.millimetres.width)),
          down(screen.area.height() / hundredths / std::max(1, screen.millimetres.height)) {}
};

// At 0.04 pixels a hundredth, a real width of 10000 becomes 400 pixels. The clamp keeps even a
// tiny picture one pixel wide and high.
extent img_metafile_pixel_size(extent real) {
    const screen_density density;
    const auto pixels = [](double exact) { return std::clamp<int>(gui_round_to_pixel(exact), 1, INT16_MAX); };
    return {pixels(real.width * density.across), pixels(real.height * density.down)};
}

// Appends a window record of the present image size, so it must run after that size is set.
// Records already there stay as they are.
void frame_what_follows(object_number metafile) {
    records_of(metafile) += wmf_window(rect::of(pane_metafile_size(metafile)));
}

// Signals its errors before it touches the settings or the records, so a file that can't be read
// leaves the metafile as it was. A file without a real size gets 10000 by 10000 hundredths, and
// the image size stays what it was.
void img_read_wmf_file(object_number metafile) {
    constexpr extent without_header{10000, 10000};
    const std::optional<std::string> bytes = gui_file_contents(gui_find_object_file(metafile, usual_extension));
    if (!bytes) img_no_such_file();
    std::optional<wmf_contents> read = wmf_from_file(*bytes);
    if (!read) err_signal(err::domain, why::native_file_not_opened);
    gui_settings& settings = settings_of(metafile);
    const extent real = read->real_size.value_or(without_header);
    const extent size = read->real_size ? img_metafile_pixel_size(real) : pane_metafile_size(metafile);
    std::tie(settings.real_width, settings.real_height) = std::pair(real.width, real.height);
    std::tie(settings.image_width, settings.image_height) = std::pair(size.width, size.height);
    // Assigns into the shared string instead of replacing the pointer, so holders of the records
    // see the new picture.
    records_of(metafile) = std::move(read->records);
    frame_what_follows(metafile);
}

void img_write_wmf(object_number metafile) {
    const std::u32string name = gui_object_file_name(metafile, usual_extension);
    if (gui_file_type_of_name(name) != gui_file_type::metafile)
        err_signal(err::domain, why::object_does_not_fit_type_of_file);
    if (!gui_replace_file(name, pane_metafile_bytes(metafile))) err_signal(err::domain, why::native_file_not_opened);
}

void create_metafile(const creation& made) {
    const object_number metafile = made.object;
    const held saved = made.given ? held{} : gui_stored(metafile, saved_records),
               file = gui_stored(metafile, prop::file);
    if (saved) {
        // Saved bytes are walked as records before use. Afterwards an empty entry takes their
        // place in the store, as the data now lives in the native string.
        records_of(metafile) = img_bytes_of(saved);
        if (!wmf::walk(records_of(metafile))) gui_creation_failed("");
        temp_entry none;
        gui_store(metafile, saved_records, none);
    } else if (file && !gui_is_empty(file)) {
        img_read_wmf_file(metafile);
    } else {
        frame_what_follows(metafile);
    }
}

void store_metafile(object_number metafile) {
    temp_entry bytes{img_byte_vector(records_of(metafile))};
    gui_store(metafile, saved_records, bytes);
}

bool apply_to_metafile(const property_change& change) {
    // Later drawing is measured in the new size, which takes a further window record after the old
    // ones.
    if (change.code == prop::image_size) frame_what_follows(change.object);
    if (change.code == prop::coord) gui_change_coord(change.object, change.before.coord);
    return true;
}

held get_of_metafile(const property_request& request) {
    return request.code == prop::handle ? pock_from_int(request.object) : held{};
}

bool metafile_method(method_call& call) {
    switch (call.number) {
    case gui_event::file_read:
        img_read_wmf_file(call.object);
        gui_refresh_resource_users(call.object);
        return true;
    case gui_event::file_write: img_write_wmf(call.object); return true;
    default: return false;
    }
}

} // namespace

const class_routines metafile_routines{
    .create = create_metafile,
    .store = store_metafile,
    .get = get_of_metafile,
    .apply = apply_to_metafile,
    .method = metafile_method,
    .surface = [](const object_number& metafile) { return std::optional(rect::of(pane_metafile_size(metafile))); }};

// Noting that the records were taken is what makes the next drawing refresh the users. The class
// is tested first, because the native data is that of a metafile only then.
metafile_records pane_close_metafile(object_number object) {
    const bool is_usable = gui_is(object, gui_class::metafile) && !pock_object_record(object).dying;
    if (!is_usable) return nullptr;
    gui_native<metafile_data>(object).is_shown = true;
    return gui_native<metafile_data>(object).records;
}

metafile_records gui_metafile_of(held name_or_reference) {
    return name_or_reference ? pane_close_metafile(pock_object_of_value(name_or_reference)) : nullptr;
}

// RealSize grows to hold what is drawn.
void pane_draw_in_metafile(object_number metafile, rect bounds, const std::function<void(canvas&)>& draw) {
    // Recording is finished before the string is touched, since appending could move the bytes
    // that the drawing is playing.
    const std::string more = wmf_record(draw); // it may show this very metafile
    records_of(metafile) += more;
    const screen_density density;
    gui_settings& settings = settings_of(metafile);
    // The size never shrinks here. With 0.04 pixels a hundredth, a right edge at 200 asks for 200
    // / 0.04 = 5000.
    settings.real_width = std::max(settings.real_width, gui_round_to_pixel(std::abs(bounds.right) / density.across));
    settings.real_height = std::max(settings.real_height, gui_round_to_pixel(std::abs(bounds.bottom) / density.down));
    // Clearing the mark as it is read gives one refresh for a run of drawings, until a user takes
    // the records again.
    if (std::exchange(gui_native<metafile_data>(metafile).is_shown, false)) gui_refresh_resource_users(metafile);
}

extent pane_metafile_size(object_number metafile) {
    return {settings_of(metafile).image_width, settings_of(metafile).image_height};
}

std::string pane_metafile_bytes(object_number metafile) {
    return wmf_to_file(records_of(metafile), {settings_of(metafile).real_width, settings_of(metafile).real_height});
}

// Null records give a null image. Otherwise the records are played into a clear picture, scaled to
// the size asked for and not to the metafile's own.
image pane_metafile_picture(const metafile_records& records, extent size) {
    const image pixels = records ? os_make_image(size, colours::clear) : nullptr;
    if (const std::unique_ptr<canvas> on = os_draw(pixels)) gfx_play_metafile_in_rect(*on, *records, rect::of(size));
    return pixels;
}

} // namespace zalvor
