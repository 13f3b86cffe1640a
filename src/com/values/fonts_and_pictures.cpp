/*
 * Makes objects that stand for fonts and pictures in other programs, and turns font objects back
 * into APL's description. com_new_font and com_new_picture copy what they need from the workspace
 * or the GUI object, so later changes there don't reach the object made. com_font_to_array asks
 * for properties by name, and so can read font objects of other programs as well. Font heights are
 * pixels on this side and points on the other, converted by the screen's resolution in both
 * directions.
 */
#include "com/values/fonts_and_pictures.h"

#include "zalvor_component.h"

#include "gui/fonts/font_class.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/graphics/metafiles/metafile_class.h"
#include "gui/objects/object_names.h"
#include "memory/values/pockutil.h"
#include "platform/windows/screen.h"
#include "runtime/text/utf.h"

#include <cmath>

namespace zalvor {

namespace {

constexpr double points_in_inch = 72;

struct standard_font : component<standard_font> {
    static constexpr const char* class_name = "StdFont";
    std::string name;
    double size = 0;
    bool bold = false, italic = false, underline = false, strikethrough = false;
    std::int32_t weight = font_plan::normal, charset = font_spec::any_charset;

    // The names that others ask for, and com_font_to_array too, so they must stay as they are even
    // if a field is renamed.
    static constexpr auto members = std::tuple{
        member("Name", &standard_font::name),           member("Size", &standard_font::size),
        member("Bold", &standard_font::bold),           member("Italic", &standard_font::italic),
        member("Underline", &standard_font::underline), member("Strikethrough", &standard_font::strikethrough),
        member("Weight", &standard_font::weight),       member("Charset", &standard_font::charset)};
};

struct standard_picture : component<standard_picture> {
    static constexpr const char* class_name = "StdPicture";
    // These numbers go out as Type, so their order matters.
    enum kind : std::int32_t { bitmap = 1, metafile, icon };
    std::int32_t type = bitmap, width = 0, height = 0;
    std::vector<std::uint8_t> data;

    static constexpr auto members =
        std::tuple{member("Type", &standard_picture::type), member("Width", &standard_picture::width),
                   member("Height", &standard_picture::height), member("Data", &standard_picture::data)};
};

// The name or reference of an existing Font comes first; anything else is read as a description of
// one.
font_spec font_of(slot& value) {
    const object_number named = pock_object_of_value(value.value);
    if (const font made = win_font_of(named)) return {.plan = made->plan()};
    return win_parse_font_spec(value);
}

} // namespace

zalvor_object* com_new_font(slot& value) {
    const font_plan plan = font_of(value).plan;
    object made(new standard_font);
    auto& font = static_cast<standard_font&>(*made.get());
    font.name = utf8_from_utf32(plan.face);
    // A height can be negative, which says how it is measured and not how large it is. 16 pixels
    // at 96 dots to the inch are 12 points.
    font.size = std::abs(plan.height) * points_in_inch / os_screen_dpi();
    font.weight = plan.weight;
    // Bold follows from the weight: anything as heavy as font_plan::bold, or heavier, counts.
    font.bold = plan.weight >= font_plan::bold;
    font.italic = plan.italic;
    font.underline = plan.underline;
    font.strikethrough = plan.struck_out;
    // `made` gives up its reference at the end of the function, so one more is taken for the
    // caller.
    made.get()->methods->hold(made.get());
    return made.get();
}

zalvor_object* com_new_picture(held value) {
    const object_number from = pock_object_of_value(value);
    const bool is_metafile = gui_is(from, gui_class::metafile), is_icon = gui_is(from, gui_class::icon);
    // Null tells the caller that the value is no picture, which isn't an error here.
    if (!is_metafile && !is_icon && !gui_is(from, gui_class::bitmap)) return nullptr;
    const extent size = is_metafile ? pane_metafile_size(from) : img_picture_size(from);
    // A metafile keeps its own format, as drawing it into a PNG would lose its scalable form.
    const std::string bytes =
        is_metafile ? pane_metafile_bytes(from) : os_encode_image(img_shown_picture(from), image_format::png);
    if (bytes.empty()) return nullptr;
    // Owned by a unique_ptr until it is complete, so that it is freed if copying the bytes fails.
    auto made = std::make_unique<standard_picture>();
    if (is_metafile) made->type = standard_picture::metafile;
    if (is_icon) made->type = standard_picture::icon;
    made->width = size.width;
    made->height = size.height;
    made->data.assign(bytes.begin(), bytes.end());
    return made.release();
}

held com_font_to_array(zalvor_object* font) {
    if (!font) return pock_empty_numeric();
    // `from` will give up a reference at the end. This one is for it, so that the caller keeps its
    // own.
    font->methods->hold(font);
    object from(font);
    // A property that is missing or can't be read ends up in the handler below: the object then
    // counts as no font and the rest isn't looked at.
    try {
        font_spec spec;
        spec.plan.face = utf32_from_utf8(from.get<std::string>("Name"));
        // The reverse of com_new_font: 12 points at 96 dots to the inch give 16 pixels.
        spec.plan.height = int(std::lround(from.get<double>("Size") * os_screen_dpi() / points_in_inch));
        spec.plan.weight = from.get<std::int32_t>("Weight");
        spec.plan.italic = from.get<bool>("Italic");
        spec.plan.underline = from.get<bool>("Underline");
        return win_font_spec_value(spec);
    } catch (const failure&) {
        return pock_empty_numeric();
    }
}

} // namespace zalvor
