// Colour schemes: those that are built in can be read, and a user's come back as they were kept.
#include "ide/colours/built_in_schemes.h"
#include "ide/colours/scheme_elements.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace zalvor;

namespace {

double luminance(colour c) {
    const auto linear = [](int part) {
        const double x = part / 255.0;
        return x <= 0.04045 ? x / 12.92 : std::pow((x + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(c.red) + 0.7152 * linear(c.green) + 0.0722 * linear(c.blue);
}
double contrast(const class_colours& is) {
    const double ink = luminance(is.ink), ground = luminance(is.ground);
    return (std::max(ink, ground) + 0.05) / (std::min(ink, ground) + 0.05);
}

} // namespace

TEST(schemes, every_built_in_text_stands_out_from_its_ground) {
    constexpr double enough_to_read = 4.5;
    for (const bool dark : {false, true}) {
        EXPECT_EQ(ide_is_dark(ide_built_in_colours(dark)[colour_class::background].ground), dark);
        for (int i = 0; i < 256; ++i)
            EXPECT_GE(contrast(ide_built_in_colours(dark)[colour_class(i)]), enough_to_read) << i << dark;
    }
}

TEST(schemes, the_stored_form_keeps_all_that_can_be_chosen) {
    colour_set chosen = ide_built_in_colours(true);
    chosen[colour_class::comment] = {colour::rgb(1, 2, 3), colour::rgb(4, 5, 6), text_attribute::italic};
    const std::string bytes = ide_scheme_bytes(chosen);
    EXPECT_EQ(bytes.size(), 4 + 5 * 75);
    colour_set read = ide_built_in_colours(false);
    EXPECT_TRUE(ide_read_scheme(bytes, read));
    for (const scheme_element& e : ide_scheme_elements()) {
        const class_colours &is = read[e.of], &was = chosen[e.of];
        EXPECT_TRUE(!e.has_ink || (is.ink == was.ink && is.style == was.style)) << int(e.of);
        EXPECT_TRUE(!e.has_ground || is.ground == was.ground) << int(e.of);
    }
    EXPECT_EQ(read[colour_class::lamp].ink, colour::rgb(1, 2, 3));

    EXPECT_FALSE(ide_read_scheme(bytes.substr(0, bytes.size() - 1), read)); // what is whole of it counts
    EXPECT_FALSE(ide_read_scheme("\xff\xff\xff\xff", read));
    EXPECT_TRUE(ide_read_scheme(std::string("\1\0\0\0\x89\0\7\x8\x9", 9), read)); // kinds had other numbers once
    EXPECT_EQ(read[colour_class::comment].ink, colour::rgb(7, 8, 9));
}
