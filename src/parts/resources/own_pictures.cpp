/*
 * Holds small pictures as drawings on a square of about 15 units, with 7.5 as its middle, and
 * finds them by name. Functions for single motifs put together shapes, lines and discs; the strips
 * line up motifs, shrunk or turned where needed; the table joins names to the functions that make
 * strips. A lookup in img_own_sketches calls one of those and builds its sketches anew, so nothing
 * is kept between calls. Pixels come later, when a caller draws a sketch at its size.
 */
#include "parts/resources/own_pictures.h"

#include "runtime/text/casemap.h"

namespace zalvor {

namespace {

using strip = std::vector<sketch>;
constexpr auto shape = sketch::shape;
constexpr auto box = sketch::box;
constexpr auto disc = sketch::disc;
constexpr auto letters = sketch::letters;
// A function and not another constant like those above, because a call through a pointer to a
// function can't leave out an argument, and many lines here give no width.
sketch line(colour ink, sketch::numbers points, double width = 1) { return sketch::line(ink, points, width); }

// Shared by the motifs, so a new shade here shows in every strip that uses it.
constexpr colour paper = colours::white, ink = colour::hex(0x74808C), steel = colour::hex(0xC3CBD4),
                 blue = colour::hex(0x3F86D8), sky = colour::hex(0xCFE5FB), green = colour::hex(0x4DB35A),
                 red = colour::hex(0xE0503F), yellow = colour::hex(0xFBD05E), violet = colour::hex(0xA67BDC);
constexpr double bold = 2;

// clang-format off

// Motifs.

sketch badge(const sketch& motif) { return motif.shrunk(0.6, 6, 6); }
// One line from left to right at each height, added up from an empty sketch. With heights 7, 9 and
// 11 page() gets three lines of writing.
sketch rules(colour with, double left, double right, sketch::numbers heights) {
    sketch all;
    for (const double y : heights) all = all + line(with, {left, y, right, y});
    return all;
}
// The outline cuts off the upper right corner from 10,1 to 13,4, and the ink draws the two edges
// of its fold.
sketch blank_page() { return shape(paper, {3,1, 10,1, 13,4, 13,14, 3,14}) + line(ink, {10,1, 10,4, 13,4}); }
sketch page() { return blank_page() + rules(blue, 5, 11, {7, 9, 11}); }
// The second sheet comes after the first because the two overlap, from 6 to 9 across; the writing
// is on the second.
sketch two_pages() { return box(paper, 1,1, 9,10) + box(paper, 6,5, 14,14) + rules(blue, 8, 12, {8, 11}); }
sketch folder() { return shape(yellow, {1,2, 6,2, 8,4, 14,4, 14,13, 1,13}); }
sketch open_folder() { return folder().shrunk(0.9, 0, 1) + shape(yellow, {4,7, 15,7, 12,13, 1,13}); }
sketch disk() { return shape(blue, {1,1, 12,1, 14,3, 14,14, 1,14}) + box(steel, 4,1, 10,5) + box(paper, 4,9, 11,14); }
sketch window() { return box(paper, 1,2, 14,13) + box(blue, 1,2, 14,4); }
sketch arrow(colour fill) { return shape(fill, {1,6, 8,6, 8,2, 14,7.5, 8,13, 8,9, 1,9}); }
// Swapping x and y takes the tip from 14,7.5 to 7.5,14, which is the bottom.
sketch arrow_down(colour fill) { return arrow(fill).transposed(); }
// Mirrored first, so that the tip is at the left and ends up at the top when x and y are swapped.
// The other order would leave it pointing down.
sketch arrow_up(colour fill) { return arrow(fill).mirrored().transposed(); }
sketch play() { return shape(green, {4,2, 13,7.5, 4,13}); }
sketch pause() { return box(yellow, 3,2, 6,13) + box(yellow, 9,2, 12,13); }
sketch halt() { return box(red, 3,3, 12,12); }
sketch cross() { return line(red, {3,3, 12,12}, bold) + line(red, {12,3, 3,12}, bold); }
sketch plus() { return shape(green, {6,2, 9,2, 9,6, 13,6, 13,9, 9,9, 9,13, 6,13, 6,9, 2,9, 2,6, 6,6}); }
// The handle starts at 9,9, about 4.2 from the middle of the glass and so within its radius of
// 4.5. The disc is added last to cover that end.
sketch lens() { return line(ink, {9,9, 14,14}, bold) + disc(sky, 6, 6, 4.5); }
sketch pencil() { return shape(yellow, {2,13, 3,9, 11,1, 14,4, 6,12}) + line(ink, {3,9, 6,12}); }
sketch turn_back() { return line(blue, {5,5, 10,5, 12.5,6.5, 13,9, 12,11.5, 9,13, 6,13}, bold) + shape(blue, {1,5, 5,1, 5,9}); }
sketch code() { return rules(ink, 8, 14, {2, 6, 10, 14}); }
sketch lamp() { return line(green, {2,12, 2,6, 4,3, 7.5,2, 11,3, 13,6, 13,12}, bold) + disc(green, 7.5, 8, 2); }
sketch tile(colour fill, std::u32string_view letter) { return box(fill, 1,1, 14,14) + letters(paper, letter, 7.5, 7.5, 11); }
// The first point is given again at the end to close the triangle, as a line is open otherwise.
sketch del(colour with) { return line(with, {4,4, 11,4, 7.5,11.5, 4,4}, 1.5); }
sketch numbered_lines() { return letters(blue, U"1", 2.5, 3.5, 8) + letters(blue, U"2", 2.5, 11.5, 8) + rules(ink, 7, 14, {2, 5, 10, 13}); }
sketch tree() { return line(ink, {3,4, 3,12, 8,12}) + line(ink, {3,7, 8,7}) + box(yellow, 1,0, 6,3) + box(yellow, 8,5, 13,8) + box(yellow, 8,11, 13,14); }
// A column of three small squares, two units wide. Columns at 2, 7 and 12 make the grid of nine in
// explorer_tools.
sketch bullets(double x) { return box(blue, x,1.5, x+2,3.5) + box(blue, x,6.5, x+2,8.5) + box(blue, x,11.5, x+2,13.5); }
// The arrow keeps to the right, from 11 to 15; the motif is shrunk to leave that side free.
sketch sorted(const sketch& by) { return line(ink, {13,2, 13,13}) + line(ink, {11,11, 13,13, 15,11}) + by.shrunk(0.7, 0, 2); }
sketch clock_face() { return disc(paper, 7.5, 7.5, 6.5) + line(ink, {7.5,3.5, 7.5,7.5, 10.5,9.5}); }
sketch strands() { return line(blue, {3,1, 4,5, 2,10, 3,14}, bold) + line(green, {7.5,1, 8.5,5, 6.5,10, 7.5,14}, bold) + line(red, {12,1, 13,5, 11,10, 12,14}, bold); }
sketch pointer() { return shape(paper, {6,3.5, 6,12, 8,10, 9.5,13, 11,12.5, 9.5,9.5, 12,9.5}); }
// Points left and right, and up and down once transposed, so one drawing serves two cursors.
sketch two_way_arrow() { return shape(paper, {2,7.5, 5,4.5, 5,6.5, 10,6.5, 10,4.5, 13,7.5, 10,10.5, 10,8.5, 5,8.5, 5,10.5}); }
// With its one stroke it is a minus, for an open branch. TREECLOSED adds a stroke from 7,5 to 7,9,
// which crosses the first in the middle and makes a plus.
sketch node() { return box(paper, 3,3, 11,11) + line(ink, {5,7, 9,7}); }
// Points right and is turned in the table: transposed it points down, mirrored and then transposed
// it points up, as with the arrows.
sketch sort_mark() { return shape(steel, {7.5,3, 12,7.5, 7.5,12}); }

// Strips. Their pictures are known by number, also to APL code, so new ones come last.

strip session_tools() { // see session_picture
    // A picture's place is its number, so taking out cross() would give its number to lens(), and
    // callers would show the wrong one. Four names in the table share this strip, so a change
    // shows under each of them.
    return {
        blank_page(),
        open_folder(),
        disk(),
        disk() + badge(arrow(green)),
        box(paper, 4,1, 11,6) + box(steel, 1,6, 14,12) + box(paper, 4,10, 11,14),
        folder() + badge(plus()),
        line(ink, {4,1, 10,10}) + line(ink, {11,1, 5,10}) + disc(sky, 4, 12, 2.3) + disc(sky, 11, 12, 2.3),
        two_pages(),
        box(yellow, 1,2, 11,13) + box(steel, 4,1, 8,3) + box(paper, 7,6, 14,14) + rules(blue, 9, 12, {9, 11}),
        turn_back(),
        page() + badge(pencil()),
        turn_back().mirrored(),
        cross(),
        lens(),
        play(),
        halt(),
        tree(),
        shape(yellow, {9,0, 3,9, 7,9, 6,15, 12,6, 8,6}),
        numbered_lines(),
        rules(ink, 1, 14, {3, 8, 13}) + disc(blue, 4, 3, 1.7) + disc(blue, 11, 8, 1.7) + disc(blue, 6, 13, 1.7),
        disc(blue, 7.5, 7.5, 7) + letters(paper, U"?", 7.5, 7.5, 11),
        line(ink, {2,4, 13,13}) + line(ink, {13,4, 2,13}) + line(ink, {1,9, 14,9}) + disc(ink, 7.5, 3.5, 2) + disc(red, 7.5, 9, 4),
        box(sky, 2,11, 13,14) + box(sky, 2,6, 13,9) + box(blue, 2,1, 13,4),
        window() + rules(ink, 3, 11, {7, 9, 11}),
        strands(),
        disc(yellow, 5, 10, 4) + disc(yellow, 10, 5, 4),
    };
}

strip trace_tools() {
    // Shrunk towards the upper left, to leave room for the badge that tells previous from next.
    const sketch small_lens = lens().shrunk(0.75, 0, 0);
    return {
        code() + arrow_up(blue).shrunk(0.6, -1.5, 3),                   // back a line
        code() + arrow_down(blue).shrunk(0.6, -1.5, 3),                 // skip a line
        halt(),                                                         // quit
        pencil(),                                                       // edit
        line(blue, {2,9, 4,4.5, 8,3, 11,5}, bold) + shape(blue, {14,4, 13,9, 8.5,8}) + disc(steel, 7, 12, 2), // execute
        arrow_down(blue).shrunk(0.7, 2.25, 0) + disc(steel, 7.5, 13, 2), // trace into
        arrow_up(blue).shrunk(0.7, 2.25, 0) + disc(steel, 7.5, 13, 2),   // on to the caller
        play(),                                                         // continue
        pause(),                                                        // interrupt
        disc(red, 6, 6, 4.5) + badge(line(ink, {3,3, 12,12}, bold) + line(ink, {12,3, 3,12}, bold)), // clear the stops
        play().moved(-3, 0) + play().moved(2, 0),                       // continue all threads
        disk(),                                                         // save
        lamp(),                                                         // comment
        lamp() + line(red, {1,14, 14,1}, bold),                         // uncomment
        numbered_lines(),
        small_lens + badge(arrow_up(blue)),                             // previous match
        small_lens + badge(arrow_down(blue)),                           // next match
        shape(paper, {0,8, 4,4, 7.5,3, 11,4, 15,8, 11,11, 7.5,12, 4,11}) + disc(blue, 7.5, 7.5, 2.5), // hidden text too
        code() + badge(tile(violet, U"M")),                             // as a method
        code() + badge(tile(blue, U"F")),                               // as a field
        code() + badge(tile(green, U"P")),                              // as a property
        letters(ink, U"Aa", 7.5, 7.5, 11),                              // match case
        letters(ink, U"ab", 7.5, 6, 10) + line(blue, {0,11, 0,13, 15,13, 15,11}), // whole words
        letters(ink, U".*", 7.5, 7.5, 15),                              // patterns
        tree(),
        arrow(blue).mirrored(),                                         // previous location
        arrow(blue),                                                    // next location
    };
}

strip explorer_tools() {
    // One row of large icons; moved down by 8, the tiles at 1 to 6 come again at 9 to 14.
    const sketch two_tiles = box(blue, 1,1, 6,6) + box(blue, 9,1, 14,6);
    return {
        two_tiles + two_tiles.moved(0, 8),                              // large icons
        bullets(2) + bullets(7) + bullets(12),                          // small icons
        bullets(1) + rules(ink, 5, 14, {2.5, 7.5, 12.5}),               // list
        window() + rules(steel, 2, 13, {7, 10}) + line(ink, {6,5, 6,13}), // details
        sorted(letters(blue, U"A", 7.5, 7.5, 16)),                      // by name
        sorted(box(blue, 1,1, 5,3) + box(blue, 1,7, 9,9) + box(blue, 1,13, 14,15)), // by size
        sorted(clock_face()),                                           // by date
        sorted(box(blue, 1,1, 8,8) + disc(yellow, 10, 10, 4.5)),        // by class
        lens(),
        folder() + badge(arrow_up(green)),                              // parent
        cross(),
        two_pages(),
        page() + badge(disc(blue, 7.5, 7.5, 7) + letters(paper, U"i", 7.5, 7.5, 12)), // properties
        folder() + badge(plus()),                                       // new
    };
}

strip name_classes() {
    // Function and operator share a drawing and differ in the tile's colour. The variable is a
    // grid: two rules, and the same two transposed.
    return {
        blank_page(),                                                   // no value
        box(sky, 1,1, 13,13) + rules(blue, 2, 12, {5, 9}) + rules(blue, 2, 12, {5, 9}).transposed(), // variable
        box(green, 1,1, 14,14) + del(paper),                            // function
        box(red, 1,1, 14,14) + del(paper),                              // operator
        folder(),                                                       // namespace
        window(),                                                       // GUI object
        open_folder(),
        disk(),                                                         // workspace
        tile(blue, U"C"),                                               // class
        tile(steel, U"I"),                                              // interface
        tile(violet, U"M"),                                             // method
        tile(green, U"P"),                                              // property
        folder() + badge(page()),                                       // script
    };
}

// Makes a function without parameters out of a motif, to give the table something it can point to.
// The motif is a template argument because a plain function pointer can't carry a captured one.
template <sketch (*Motif)()> strip one() { return {Motif()}; }

// Names must stand in capitals, as the search raises only the name that is asked. Each goes with a
// function, not a strip, so sketches are made when they are wanted. BM_GRIDSORTNONE has one empty
// sketch rather than none: an empty strip would look like an unknown name.
constexpr std::pair<std::u16string_view, strip (*)()> table[] = {
    {u"SESSION_TOOLBAR_THEME", session_tools},
    {u"TB_NORMAL", session_tools},
    {u"TB_HOT", session_tools},
    {u"TB_INACTIVE", session_tools},
    {u"TRACE_TOOLBAR_THEME", trace_tools},
    {u"BM_TRACE", trace_tools},
    {u"EXPLORER_THEME", explorer_tools},
    {u"EXPLORER", explorer_tools},
    {u"CLASSES_THEME", name_classes},
    {u"CLASSES", name_classes},
    {u"APLICON", [] { return strip{box(blue, 0,0, 15,15) + del(paper)}; }},
    {u"TREEOPEN", one<node>},
    {u"TREECLOSED", [] { return strip{node() + line(ink, {7,5, 7,9})}; }},
    {u"TREELEAF", [] { return strip{box(ink, 6,6, 8,8)}; }},
    {u"BM_GRIDSORTDOWN", [] { return strip{sort_mark().transposed()}; }},
    {u"BM_GRIDSORTUP", [] { return strip{sort_mark().mirrored().transposed()}; }},
    {u"BM_GRIDSORTNONE", [] { return strip(1); }},
    // Cursors.
    {u"GRIDSIZEEW", one<two_way_arrow>},
    {u"GRIDSIZENS", [] { return strip{two_way_arrow().transposed()}; }},
    {u"GRIDMOVE", one<pointer>},
    {u"GRIDDRAG", [] { return strip{line(paper, {4,7.5, 11,7.5}, 3) + line(paper, {7.5,4, 7.5,11}, 3) + line(ink, {4,7.5, 11,7.5}) + line(ink, {7.5,4, 7.5,11})}; }},
    {u"NOENTRY", [] { return strip{disc(red, 7.5, 7.5, 5) + line(paper, {5,7.5, 10,7.5}, bold)}; }},
    {u"PASTETARGET", [] { return strip{box(sky, 10,11, 15,15) + pointer().moved(0, -0.5)}; }},
    {u"SPY", [] { return strip{disc(sky, 7.5, 7.5, 4.5) + line(ink, {1,7.5, 14,7.5}) + line(ink, {7.5,1, 7.5,14})}; }},
};
// clang-format on

} // namespace

// The whole name must match, but capitals and small letters count as the same. An unknown name
// gives an empty strip, which the loaders in img_resources.cpp turn into a null picture or an
// empty list.
std::vector<sketch> img_own_sketches(std::u16string_view name) {
    for (const auto& [known, make] : table)
        if (std::ranges::equal(known, name, {}, {}, [](char16_t c) { return case_upper(c); })) return make();
    return {};
}

} // namespace zalvor
