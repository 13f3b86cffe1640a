/*
 * Builds the light and the dark colour set from one table, in which a row gives a class its
 * colours for both. Each set starts with the usual ink and ground everywhere, and the rows then
 * replace what differs. The sets are made at the first request and handed out by reference
 * afterwards. A separate test tells whether a given ground counts as dark.
 */
#include "ide/colours/built_in_schemes.h"

#include "platform/windows/look.h"

namespace zalvor {

namespace {

using c = colour_class;
using namespace text_attribute;

// One more than the largest colour of 24 bits, 0xFFFFFF, so no real ground can be mistaken for it.
constexpr std::uint32_t usual_ground = 0x1000000; // that of the scheme

// A pair written with one number sets the ink and leaves the ground to the scheme.
struct paint_pair {
    std::uint32_t ink, ground = usual_ground;
};
struct built_in_row {
    colour_class of;
    paint_pair light, dark;
    std::uint32_t style = 0;
};

constexpr std::uint32_t light_ground = 0xFFFFFF, dark_ground = 0x1E1F22, light_ink = 0x1F2328, dark_ink = 0xD7DAE0;

// On its ground every ink has a contrast of at least 4.5 to 1.
constexpr built_in_row rows[] = {
    {c::error, {0xB00020, 0xFFE5E8}, {0xFF9AA5, 0x4A2328}},
    {c::line_number, {0x6B7280}, {0x8B919C}},
    {c::system_function, {0x7A3E9D}, {0xCBA6F7}},
    {c::primitive, {0x0550AE}, {0x79B8FF}},
    {c::label, {0x8A5A00}, {0xE5C07B}, bold},
    {c::local_name, {light_ink}, {dark_ink}},
    {c::global_name, {0x0F6E5E}, {0x6FD3BE}},
    {c::number, {0x9A3B00}, {0xF0A875}},
    {c::comment, {0x5F6B76}, {0x98A2AE}, italic},
    {c::lamp, {0x5F6B76}, {0x98A2AE}},
    {c::keyword, {0xA3246B}, {0xFF8FC0}},
    {c::text, {0x1A7034}, {0x9BD88F}},
    {c::local_system_variable, {0x7A3E9D}, {0xCBA6F7}},
    {c::global_system_variable, {0x5B4BB5}, {0xB3B0FF}},
    {c::direct_function, {0x0B6A8F}, {0x7FD4F0}},
    {c::dyadic_operator, {0x0B6A8F}, {0x7FD4F0}, bold},
    {c::monadic_operator, {0x0B6A8F}, {0x7FD4F0}, bold},
    {c::gui_property, {0x0F6E5E}, {0x6FD3BE}, italic},
    {c::local_gui_property, {0x0F6E5E}, {0x6FD3BE}, italic},
    {c::idiom, {0x0550AE, 0xEAF2FD}, {0x79B8FF, 0x24303F}},
    {c::link, {0x0A58CA}, {0x7FB6FF}},
    {c::searched, {light_ink, 0xFFE58A}, {0x1E1F22, 0xE5C558}},

    {c::read_only_text, {0x5F6B76, 0xF4F5F7}, {0x98A2AE, 0x26282C}},
    {c::read_only_function, {0x5F6B76, 0xF4F5F7}, {0x98A2AE, 0x26282C}},
    {c::object_representation, {0x7A3E9D}, {0xCBA6F7}},
    {c::text_matrix, {0x1A7034}, {0x9BD88F}},
    {c::numeric_array, {0x9A3B00}, {0xF0A875}},
    {c::mixed_array, {0x0550AE}, {0x79B8FF}},
    {c::vector_of_texts, {0x1A7034}, {0x9BD88F}},
    {c::text_vector, {0x1A7034}, {0x9BD88F}},

    {c::session_input, {0x9A3B00}, {0xF0A875}},
    {c::pendent_function, {light_ink, 0xEEF0F3}, {dark_ink, 0x2B2D31}},
    {c::suspended_function, {light_ink, 0xFFF4E0}, {dark_ink, 0x3A3325}},
    {c::traced_line, {light_ink, 0xCFE4FF}, {0xFFFFFF, 0x2F4F78}},

    {c::error_message, {0xB00020}, {0xFF9AA5}},
    {c::information, {light_ink}, {dark_ink}},
    {c::warning, {0x8A5A00}, {0xE5C07B}},
};

// The member pointer picks the light or dark half of the rows. Light number, for instance, has the
// ink 0x9A3B00 and no ground of its own, so it gets 0xFFFFFF. A class without a row keeps the
// usual pair and no style.
colour_set make_colours(paint_pair built_in_row::* shade, paint_pair usual) {
    constexpr int classes = 256;
    colour_set made;
    for (int i = 0; i < classes; ++i) made[colour_class(i)] = {colour::hex(usual.ink), colour::hex(usual.ground)};
    for (const built_in_row& row : rows) {
        const paint_pair& is = row.*shade;
        made[row.of] = {colour::hex(is.ink), colour::hex(is.ground == usual_ground ? usual.ground : is.ground),
                        row.style};
    }
    return made;
}

} // namespace

// Green weighs most and blue least, as in the eye's sense of brightness. The ground 0x1E1F22 is
// 30, 31, 34 and gives (90 + 186 + 34) / 10 = 31, which is dark; white gives 255.
bool ide_is_dark(colour ground) {
    constexpr int half = 128;
    return (ground.red * 3 + ground.green * 6 + ground.blue) / 10 < half;
}

bool ide_desktop_is_dark() { return os_desktop_is_dark(); }

const colour_set& ide_built_in_colours(bool dark) {
    // Both sets are made together and stay until the program ends, so callers may keep the
    // reference.
    static const colour_set light_colours = make_colours(&built_in_row::light, {light_ink, light_ground}),
                            dark_colours = make_colours(&built_in_row::dark, {dark_ink, dark_ground});
    return dark ? dark_colours : light_colours;
}

} // namespace zalvor
