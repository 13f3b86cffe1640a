/*
 * Turns the nested values that describe a list view's groups and their look into a grouping kept
 * with the list, hands that to the control, and builds values from it again. Setting goes through
 * the read_ functions to win_set_item_groups and win_set_item_group_metrics; asking goes through
 * groups_value and metrics_value. In the grouping, items count from 0; the caller's index origin
 * is taken off on reading and added on answering. check_values runs the same readers with nothing
 * kept, so that faulty values are met before the list is touched. Groups depend on how many items
 * the control holds, so the items must be in place first.
 */
#include "gui/views/item_groups.h"

#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "gui/views/list_view_input.h"
#include "gui/views/view_items.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// Bits that add up: 9 is a group that may be collapsed and now is.
enum state_bit { collapsed = 1, hidden = 2, no_header = 4, collapsible = 8 };
enum alignment_bit { centred = 2, at_right = 4 };
// One number holds both alignments. 34 is 2 + 32: the header is centred by the 2, and 34 >> 3 is
// 4, which puts the footer at the right.
constexpr int footer_shift = 3; // of its alignment's bits

struct description {
    std::u32string header, footer;
    std::vector<int> items;
    int state = 0, alignment = 0;
};

struct metrics { // the sides are left, top, right, bottom
    std::array<colour_spec, 2> texts = {};
    std::array<int, 4> widths = {};
    std::array<colour_spec, 4> borders = {};
};

// The two halves are set apart from each other: new groups leave the look alone, and a new look
// leaves the groups.
struct grouping {
    std::vector<description> groups;
    metrics look;
};

grouping& grouping_of(object_number list) { return gui_native<grouping>(list); }

// Reading.

// Calls read(position, item) for those that are not empty.
template <class Read> void read_parts(held given, word most, err::number too_many, Read read) {
    // Shares the value for as long as its parts are being read.
    const temp_entry parts{pock_share(given)};
    if (parts.empty() || gui_is_empty(parts.value)) return;
    gui_require(parts->is_nested());
    gui_require_rank(parts.value, 0, 1);
    // `most` is the number of places the caller has, so a position passed to `read` is always
    // below it.
    gui_require(parts->item_count() <= most, too_many);
    word position = 0;
    gui_each_item(parts, [&](slot& part) {
        if (!gui_is_empty(part.value)) read(position, part);
        // Counted for empty parts too, so a part left empty does not shift the meaning of those
        // after it.
        ++position;
    });
}

std::u32string read_text(const slot& text) {
    gui_require(text->is_character());
    gui_require_rank(text.value, 0, 1);
    return pock_to_u32(text.get());
}

int read_number(const slot& number) {
    const int value = gui_read_int32(number);
    gui_require_rank(number.value, 0, 0);
    return value;
}

std::vector<int> read_items(slot& indexes, int origin) {
    gui_require(indexes->is_numeric());
    std::vector<int> items;
    // Indexes below the origin are dropped, not refused: with origin 1, 0 goes and 1 becomes 0.
    // The upper bound keeps the result within an int, with room to add an origin of 1 again.
    for (const std::int64_t index : pock_ints(indexes))
        if (index >= origin && index < INT32_MAX) items.push_back(int(index - origin));
    return items;
}

description read_description(held given, int origin) {
    // The order of the names is the order of the parts in the value, and `count` is their number.
    // groups_value must write the same order.
    enum part : word { header, items, state, alignment, footer, count };
    description group;
    read_parts(given, count, err::domain, [&](word position, slot& value) {
        if (position == header) group.header = read_text(value);
        if (position == items) group.items = read_items(value, origin);
        if (position == state) group.state = read_number(value);
        if (position == alignment) group.alignment = read_number(value);
        if (position == footer) group.footer = read_text(value);
    });
    return group;
}

std::vector<description> read_groups(held given, int origin) {
    // Sized beforehand, so an empty entry stays as a group with default values and the groups
    // after it keep their numbers.
    std::vector<description> groups(given ? gui_count_of(given) : 0);
    read_parts(given, groups.size(), err::domain,
               [&](word position, slot& one) { groups[position] = read_description(one.value, origin); });
    return groups;
}

void read_colours(const slot& given, std::span<colour_spec> into) {
    // The upper limit keeps `next` inside the span. A single colour replaces just the first, and
    // the others stay as they were.
    gui_require_items(given.value, 1, into.size());
    auto next = into.begin();
    gui_each_item(given, [&](slot& one) { *next++ = gui_parse_colour(one); });
}

std::array<int, 4> read_widths(const slot& given) {
    std::array<int, 4> widths = {};
    gui_require_rank(given.value, 1, 1);
    gui_require_items(given.value, 1, widths.size());
    auto next = widths.begin();
    gui_each_item(given, [&](slot& one) { *next++ = gui_read_int32(one, 0, INT16_MAX); });
    // One width stands for all four sides: 3 becomes 3 3 3 3.
    if (given->item_count() == 1) widths.fill(int(widths[0]));
    return widths;
}

// Works on its own copy of the look, so the caller's is unchanged until the whole value has been
// read.
metrics read_metrics(held given, metrics look) { // what is left out stays
    enum part : word { texts, widths, borders, count };
    read_parts(given, count, err::length, [&](word position, slot& value) {
        if (position == texts) read_colours(value, look.texts);
        if (position == widths) look.widths = read_widths(value);
        if (position == borders) read_colours(value, look.borders);
    });
    return look;
}

// Showing.

alignment alignment_of(int bits) {
    // The right wins if both bits are set, and neither bit means the start.
    if (bits & at_right) return alignment::end;
    return bits & centred ? alignment::centre : alignment::start;
}

// Sends the whole set of groups anew after any change, even of one bit. The header flag is turned
// round on the way, as the state says when there is none.
void show_groups(object_number list) {
    std::vector<item_group> shown;
    for (const description& group : grouping_of(list).groups)
        shown.push_back({group.header, group.footer, group.items, alignment_of(group.alignment),
                         alignment_of(group.alignment >> footer_shift), bool(group.state & collapsed),
                         bool(group.state & hidden), !(group.state & no_header)});
    lv_control(list).set_groups(std::move(shown));
    view_abandon_editing(gui_object_hwnd(list));
}

void win_set_item_groups(object_number list, int origin) { // an item belongs to the last group that names it
    std::vector<description> groups = read_groups(gui_stored(list, prop::item_groups), origin);
    // One pointer per item, aimed into `groups`, so that vector must not grow or shrink until the
    // owners have been read.
    std::vector<description*> owners(lv_control(list).count());
    for (description& group : groups)
        for (const std::size_t item : std::exchange(group.items, {}))
            if (item < owners.size()) owners[item] = &group;
    // Refilling in item order leaves each group sorted and without duplicates.
    for (int item = 0; item < int(owners.size()); ++item)
        if (owners[item]) owners[item]->items.push_back(item);
    grouping_of(list).groups = std::move(groups);
    show_groups(list);
}

void win_set_item_group_metrics(object_number list) {
    metrics& look = grouping_of(list).look;
    // The old look is the starting point, so parts missing from the stored value keep their last
    // setting.
    look = read_metrics(gui_stored(list, prop::item_group_metrics), look);
    group_look shown;
    shown.border_widths = look.widths;
    // The grouping keeps the colours as they were specified; only the control gets them resolved.
    std::ranges::transform(look.texts, shown.texts.begin(), gui_colour_of_spec);
    std::ranges::transform(look.borders, shown.borders.begin(), gui_colour_of_spec);
    lv_control(list).set_group_look(shown);
}

// Answering.

held groups_value(const std::vector<description>& groups, int origin) {
    return pock_vector_of(groups.size(), [&](word i) {
        // A copy, as the origin is added to its items: 0 2 is answered as 1 3 with origin 1, and
        // the kept groups still count from 0.
        description group = groups[i];
        for (int& item : group.items) item += origin;
        return pock_strand(
            [&] { return pock_from_u32str(group.header); },
            [&] { return pock_from_vector(element_type::int32, group.items.data(), group.items.size()); },
            [&] { return pock_from_int(group.state); }, [&] { return pock_from_int(group.alignment); },
            [&] { return pock_from_u32str(group.footer); });
    });
}

// `of_colour` picks the form of the colours: red_green_blue for an answer, gui_colour_value for
// what is stored and read in again.
held metrics_value(const metrics& look, held (*of_colour)(colour_spec)) {
    const auto all = [&](const auto& some) {
        return pock_vector_of(some.size(), [&](word i) { return of_colour(some[i]); });
    };
    return pock_strand([&] { return all(look.texts); },
                       [&] { return pock_from_vector(element_type::int32, look.widths.data(), look.widths.size()); },
                       [&] { return all(look.borders); });
}

held red_green_blue(colour_spec given) {
    // A specification that yields no colour is answered as black, 0 0 0.
    const colour shade = gui_colour_of_spec(given).value_or(colours::black);
    const int parts[] = {shade.red, shade.green, shade.blue};
    return pock_from_vector(element_type::int32, parts, std::size(parts));
}

held win_get_item_groups(object_number list) {
    const std::vector<description>& groups = grouping_of(list).groups;
    // With no groups the answer is one group of default values, so its five parts can still be
    // seen.
    return groups_value(groups.empty() ? std::vector<description>(1) : groups, quad_io());
}

// The sides that were given as 1 2 3 4 read back as 2 1 4 3: top, left, bottom, right.
held win_get_item_group_metrics(object_number list) {
    // The swaps are made on a copy; the kept look and the stored value stay in the order left,
    // top, right, bottom.
    metrics look = grouping_of(list).look;
    for (const int side : {0, 2}) {
        std::swap(look.widths[side], look.widths[side + 1]);
        std::swap(look.borders[side], look.borders[side + 1]);
    }
    return metrics_value(look, red_green_blue);
}

// The routines.

void check_values(const gui_desc& given) {
    // Origin 0 will do here, because an index out of range is dropped and so never makes a value
    // invalid.
    if (given.given(prop::item_groups)) read_groups(given.value(prop::item_groups), 0);
    if (given.given(prop::item_group_metrics)) read_metrics(given.value(prop::item_group_metrics), {});
}

void item_group_realised(const creation& made) {
    // A value given by the caller counts from the caller's origin. One left by store_item_group
    // counts from 0, so it must not be shifted again.
    if (gui_stored(made.object, prop::item_groups)) win_set_item_groups(made.object, made.given ? quad_io() : 0);
    // Done even with nothing stored, so the control gets the default look.
    win_set_item_group_metrics(made.object);
}

void finish_item_group(object_number list, const gui_desc& given) { // after the items
    // Old groups refer to the old items by number, so new items end them. This comes first, so
    // that groups given in the same call survive.
    if (given.given(prop::items)) grouping_of(list).groups.clear();
    if (given.given(prop::item_groups)) win_set_item_groups(list, quad_io());
    if (given.given(prop::item_group_metrics)) win_set_item_group_metrics(list);
}

// Writes what item_group_realised can read back unchanged: items from 0, colours as specified and
// sides not swapped. Groups collapsed since then are saved in that state.
void store_item_group(object_number list) {
    temp_entry groups{groups_value(grouping_of(list).groups, 0)};
    gui_store(list, prop::item_groups, groups);
    temp_entry look{metrics_value(grouping_of(list).look, gui_colour_value)};
    gui_store(list, prop::item_group_metrics, look);
}

held get_of_item_group(const property_request& request) {
    if (request.code == prop::item_groups) return win_get_item_groups(request.object);
    // The empty result stands for a property that is neither of the two.
    return request.code == prop::item_group_metrics ? win_get_item_group_metrics(request.object) : held{};
}

} // namespace

const class_routines item_group_routines{.base = &view_routines,
                                         .prepare = [](gui_desc& given) { check_values(given); },
                                         .realised = item_group_realised,
                                         .check = [](const property_change& change) { check_values(change.given); },
                                         .finish = finish_item_group,
                                         .store = store_item_group,
                                         .get = get_of_item_group};

// `group` counts from 0 and must name an existing group, as it is not checked. Only the collapsed
// bit flips: state 8 becomes 9, and 9 becomes 8.
void lv_toggle_group(object_number list, int group) {
    int& state = grouping_of(list).groups[group].state;
    if (!(state & collapsible)) return;
    state ^= collapsed;
    show_groups(list);
}

} // namespace zalvor
