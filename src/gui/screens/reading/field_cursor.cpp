// Where the cursor goes while the user fills in a form (⎕SR): within a field and from one to the next, by arrow keys,
// Tab, whole pages and the mouse.
#include "gui/screens/form/field_dates.h"
#include "gui/screens/form/form_store.h"
#include "gui/screens/reading/screen_read.h"

#include "codes/err.h"

#include <cstdlib>

namespace zalvor {

namespace {

point step_of(key_code key) {
    switch (key) {
    case keycmd::up_character: return {0, -1};
    case keycmd::down_character: return {0, 1};
    case keycmd::left_character: return {-1, 0};
    default: return {1, 0};
    }
}

// The next place along one axis, or the nearest end of the range that lies that way.
std::optional<int> along(int from, int step, int begin, int end) {
    if (step == 0) return from >= begin && from < end ? std::optional(from) : std::nullopt;
    if (step < 0) return from <= begin ? std::nullopt : std::optional(std::min(from, end) - 1);
    return from + 1 >= end ? std::nullopt : std::optional(std::max(from + 1, begin));
}

int distance(point a, point b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); }

// In a form within a form the cursor goes from field to field: each is one place, its upper left cell.
std::vector<point> places_in(const located_field& at, bool clip) {
    std::vector<point> places;
    for (const form_field& field : at.field->inner->fields) {
        const point place = at.origin + field.area.corner();
        if (!clip || at.visible.contains(place)) places.push_back(place);
    }
    return places;
}

std::optional<point> nearest(const std::vector<point>& places, point to) { // of two the later one
    std::optional<point> best;
    for (const point place : places)
        if (!best || distance(place, to) <= distance(*best, to)) best = place;
    return best;
}

std::optional<point> next_place(const std::vector<point>& places, point from, point step) {
    const auto lies_that_way = [](int delta, int wanted) { return wanted == 0 ? delta == 0 : delta * wanted > 0; };
    std::vector<point> ahead;
    for (const point place : places)
        if (lies_that_way(place.x - from.x, step.x) && lies_that_way(place.y - from.y, step.y)) ahead.push_back(place);
    return nearest(ahead, from);
}

// The fields of a form within a form that stand in the cursor's row or column. With `from_end` their places count
// backwards, as negative numbers: first_of then finds the last field.
struct field_in_line {
    int begin, end; // along the line
    bool shows;
    point place;
};
std::vector<field_in_line> fields_in_line(const located_field& at, point cursor, bool across, bool from_end) {
    std::vector<field_in_line> found;
    for (const form_field& field : at.field->inner->fields) {
        const rect area = field.area.moved(at.origin);
        if (across ? area.top != cursor.y : area.left != cursor.x) continue;
        const int begin = across ? area.left : area.top, end = across ? area.right : area.bottom;
        found.push_back(
            {from_end ? -end : begin, from_end ? -begin : end, at.visible.contains(area.corner()), area.corner()});
    }
    return found;
}

std::optional<point> first_of(const std::vector<field_in_line>& fields, int from = INT32_MIN) {
    const field_in_line* best = nullptr;
    for (const field_in_line& field : fields)
        if (field.begin >= from && (!best || field.begin <= best->begin)) best = &field;
    return best ? std::optional(best->place) : std::nullopt;
}

int into_range(int at, int begin, int end) { // how far it is to the nearest place there
    if (at < begin) return begin - at;
    return std::min(0, end - 1 - at);
}

int row_after(tab_wrap wrap, int row) {
    if (wrap == tab_wrap::none) return row;
    return wrap == tab_wrap::forward ? row + 1 : row - 1;
}

} // namespace

// A field of the list; with 1 in `levels_left_out` the field whose inner form it stands in, and so on.
located_field screen_read::scr_sr_locate_field(int position, std::size_t levels_left_out) {
    const field_path& path = fields_[std::size_t(position)];
    located_field found{nullptr, &form_, {}, rect::of(screen_), {}};
    for (std::size_t level = 0; level + levels_left_out < path.size(); ++level) {
        if (level != 0) found.form = found.field->inner.get();
        found.field = &found.form->fields[std::size_t(path[level])];
        found.area = found.field->area.moved(found.origin);
        found.visible = found.visible & found.area;
        found.origin = found.origin + found.field->origin;
    }
    return found;
}

// A number that grows from the right has one place for the cursor: behind what has been typed.
int screen_read::right_entry_column(const located_field& at) const {
    const int last = at.area.right - 1;
    if (at.field->numbers.decimals == 0) return last;
    const int point_at = last - at.field->numbers.decimals;
    return digits_ && digits_->point ? std::min(last, point_at + 1 + int(digits_->fractions.size())) : point_at;
}

// Where the cursor gets in this field by a step from `from`, which may lie beside the field. With `clip` only what
// shows counts; else the field can be scrolled.
std::optional<point> screen_read::scr_find_position(const located_field& at, point from, point step, bool clip) {
    if (at.field->kind == field_kind::sub_form) return next_place(places_in(at, clip), from, step);
    rect range = at.contents();
    if (clip) range = range & at.visible;
    if (at.field->kind == field_kind::right_entry) {
        if (step.x != 0) return {};
        range.left = from.x = right_entry_column(at);
        range.right = range.left + 1;
    }
    const std::optional<int> y = along(from.y, step.y, range.top, range.bottom);
    if (!y) return {};
    if (step.y != 0 && at.field->is(behaviour::entered_at_start) && at.field->is(behaviour::by_rows))
        return point{range.left, *y};
    std::optional<int> x = along(from.x, step.x, range.left, range.right);
    if (step.x != 0 && at.field->kind == field_kind::date) { // what always stands there is passed over
        const std::u32string mask = scr_date_input_mask(scr_date_pattern(at.field->type));
        const auto is_fixed = [&](int column) {
            const auto index = std::size_t(column - at.origin.x);
            return index < mask.size() && mask[index] != 0;
        };
        while (x && is_fixed(*x)) x = along(*x, step.x, range.left, range.right);
    }
    if (!x) return {};
    return point{*x, *y};
}

int screen_read::exit_bits(const form_field& left) const {
    return (left.is(behaviour::reports_exit) ? read_status::exited : 0) |
           (left.is(behaviour::reports_change) && changed_ ? read_status::changed : 0);
}

// Scrolls as little as makes the cell show: the field's own contents first, then the forms around it.
void screen_read::scr_set_cursor(point target) {
    const located_field at = here();
    const std::u32string always_there = mask_here(); // in a date: the cursor stands behind it
    const auto is_fixed = [&](int column) {
        return column >= 0 && std::size_t(column) < always_there.size() && always_there[std::size_t(column)] != 0;
    };
    while (is_fixed(target.x - at.origin.x) && target.x + 1 < at.area.right) ++target.x;
    const field_path& path = fields_[std::size_t(current_)];
    for (std::size_t levels_out = 0; levels_out < path.size(); ++levels_out) {
        const rect area = scr_sr_locate_field(current_, levels_out).area;
        const point by{into_range(target.x, area.left, area.right), into_range(target.y, area.top, area.bottom)};
        if (by == point{}) continue;
        scr_scroll_group({path.begin(), path.end() - std::ptrdiff_t(levels_out)}, by);
        target = target + by;
    }
    if (!rect::of(screen_).contains(target)) err_signal(err::field_position);
    cursor_ = target;
}

void screen_read::scr_scroll_group(const field_path& path, point by) {
    screen_form& form = path.size() == 1 ? form_ : *field_at(form_, {path.begin(), path.end() - 1}).inner;
    const form_field& leader = form.fields[std::size_t(path.back())];
    const int vertical = leader.vertical_group, horizontal = leader.horizontal_group;
    for (std::size_t i = 0; i < form.fields.size(); ++i) {
        form_field& field = form.fields[i];
        const bool leads = &field == &leader;
        const point own{leads || (horizontal != 0 && field.horizontal_group == horizontal) ? by.x : 0,
                        leads || (vertical != 0 && field.vertical_group == vertical) ? by.y : 0};
        if (own == point{}) continue;
        field.origin = field.origin + own;
        field_path moved = path;
        moved.back() = int(i);
        scr_store_origin(moved, field);
    }
}

// The one way by which the cursor gets anywhere. A target with a step comes from another field: the cursor lands on
// the side that it comes from.
outcome screen_read::scr_place_cursor(int position, std::optional<point> target, tab_wrap wrap, point step) {
    scr_right_entry_end();
    const located_field left = here();
    const bool changes_field = position != current_ || wrap != tab_wrap::none;
    const bool leaves = changes_field || (left.field->is(behaviour::by_rows) && target && target->y != cursor_.y);
    const bool over_edge = left.field->is(behaviour::reports_edge) && wrap != tab_wrap::none;
    if (leaves) {
        if (changed_) changed_fields_[std::size_t(current_)] = true;
        const int edge = over_edge && !left.field->is(behaviour::by_rows) ? read_status::at_edge : 0;
        if (!scr_validate(true)) {
            if (!left.field->is(behaviour::reports_invalid)) return outcome::refused;
            if (key_read_) return end(exit_bits(*left.field) | read_status::invalid | edge);
        } else if (const int status = exit_bits(*left.field) | edge; key_read_ && status != 0) {
            return end(status);
        }
    }

    const located_field entered = scr_sr_locate_field(position);
    const rect contents = entered.contents();
    if (!target) { // tabs go along a row of fields that are handled by rows, and around to the next one
        const bool by_rows = entered.field->is(behaviour::by_rows);
        int row = by_rows ? row_after(wrap, cursor_.y - left.origin.y) : 0;
        const bool outside = row < 0 || row >= contents.height();
        if (over_edge && key_read_ && (outside || !by_rows)) return end(exit_bits(*left.field) | read_status::at_edge);
        if (outside) row = row < 0 ? std::max(0, contents.height() - 1) : 0;
        target = entered.origin + point{0, row};
        if (entered.field->kind == field_kind::sub_form) target = nearest(places_in(entered, false), *target);
    } else if (step != point{} && entered.field->kind != field_kind::sub_form) {
        if (step.y != 0) target->y = step.y > 0 ? contents.top : contents.bottom - 1;
        if (step.x != 0) target->x = step.x > 0 ? contents.left : contents.right - 1;
    }
    if (!target) err_signal(err::nonce); // there is nowhere to go in it
    if (entered.field->kind != field_kind::sub_form) target = nearest_within(contents, *target);
    if (entered.field->kind == field_kind::right_entry) target->x = right_entry_column(entered);

    current_ = position;
    scr_set_cursor(*target);
    untouched_ = leaves;
    if (!changes_field) return outcome::done;
    changed_ = insert_ = false;
    key_read_ = true; // from here on the key that the read began with counts, too
    if (here().field->is(behaviour::ends_when_entered)) return end(read_status::entered);
    return outcome::done;
}

outcome screen_read::scr_move_to_field(point step) {
    if (!scr_validate(true) && !here().field->is(behaviour::reports_invalid)) return outcome::refused;
    const int count = int(fields_.size()), way = step.x < 0 || step.y < 0 ? -1 : 1;
    for (int i = 1; i < count; ++i) {
        const int position = (current_ + way * i % count + count) % count;
        const located_field at = scr_sr_locate_field(position);
        if (at.field->is(behaviour::unreachable)) continue;
        const std::optional<point> found = scr_find_position(at, cursor_, step, true);
        if (!found) continue;
        if (!at.field->is(behaviour::entered_at_start)) return scr_place_cursor(position, found, tab_wrap::none, step);
        return scr_place_cursor(position,
                                point{at.origin.x, at.field->is(behaviour::by_rows) ? found->y : at.origin.y});
    }
    return outcome::refused;
}

bool screen_read::reaches_further(point step) {
    if (scr_find_position(here(), cursor_, step, false)) return true;
    for (int position = 0; position < int(fields_.size()); ++position)
        if (const located_field at = scr_sr_locate_field(position);
            position != current_ && !at.field->is(behaviour::unreachable) && scr_find_position(at, cursor_, step, true))
            return true;
    return false;
}

outcome screen_read::scr_cursor_move(key_code key, bool may_leave) {
    const point step = step_of(key);
    const form_field& field = *here().field;
    const bool is_valid = step.y == 0 || scr_validate(true);
    if (!is_valid) {
        if (!field.is(behaviour::reports_invalid)) return outcome::refused;
        const int edge = field.is(behaviour::reports_edge) && !reaches_further(step) ? read_status::at_edge : 0;
        if (key_read_) return end(exit_bits(field) | read_status::invalid | edge);
    }
    if (const auto found = scr_find_position(here(), cursor_, step, false)) return scr_place_cursor(current_, found);
    if (!may_leave || (field.is(behaviour::holds_cursor) && from_keyboard_)) return outcome::refused;
    const outcome moved = scr_move_to_field(step);
    if (moved != outcome::refused || !key_read_) return moved;
    const int status = exit_bits(field) | (scr_validate(false) ? 0 : read_status::invalid) |
                       (field.is(behaviour::reports_edge) ? read_status::at_edge : 0);
    const bool tells = field.is(behaviour::reports_invalid) || !(status & read_status::invalid);
    return status != 0 && tells ? end(status) : outcome::refused;
}

outcome screen_read::scr_tab(bool forward) {
    const int count = int(fields_.size()), way = forward ? 1 : -1;
    int position = current_;
    tab_wrap wrap = tab_wrap::none;
    do {
        position += way;
        if (position < 0 || position >= count) {
            position = forward ? 0 : count - 1;
            wrap = forward ? tab_wrap::forward : tab_wrap::backward;
        }
    } while (scr_sr_locate_field(position).field->is(behaviour::unreachable));
    return scr_place_cursor(position, {}, wrap);
}

void screen_read::scr_limit(key_code key) {
    scr_right_entry_end();
    const located_field at = here();
    if (at.field->kind == field_kind::right_entry && (key == keycmd::left_limit || key == keycmd::right_limit))
        return beep();
    if (at.field->kind == field_kind::sub_form) {
        const bool across = key == keycmd::left_limit || key == keycmd::right_limit;
        const bool forward = key == keycmd::right_limit || key == keycmd::down_limit;
        return scr_set_cursor(first_of(fields_in_line(at, cursor_, across, forward)).value_or(cursor_));
    }
    const rect contents = at.contents();
    const point before = cursor_;
    switch (key) {
    case keycmd::left_limit: return scr_set_cursor({contents.left, cursor_.y});
    case keycmd::right_limit: return scr_set_cursor({contents.right - 1, cursor_.y});
    case keycmd::up_limit: scr_set_cursor({cursor_.x, contents.top}); break;
    default: scr_set_cursor({cursor_.x, contents.bottom - 1});
    }
    if (at.field->is(behaviour::by_rows) && before.y - at.origin.y != row()) untouched_ = true;
}

// The contents move by what the field shows, and the cursor stays where it is on the screen.
void screen_read::scr_page(key_code key) {
    scr_right_entry_end();
    const located_field at = here();
    const bool across = key == keycmd::left_screen || key == keycmd::right_screen;
    if (at.field->kind == field_kind::right_entry && across) return beep();
    const bool forward = key == keycmd::right_screen || key == keycmd::down_screen;
    if (at.field->kind == field_kind::sub_form) { // the outermost field that shows comes to the other side
        const std::vector<field_in_line> fields = fields_in_line(at, cursor_, across, forward);
        const field_in_line* outermost = nullptr;
        for (const field_in_line& field : fields)
            if (field.shows && (!outermost || field.begin < outermost->begin)) outermost = &field;
        const int page = across ? at.visible.width() : at.visible.height();
        if (outermost) scr_set_cursor(first_of(fields, outermost->end - page).value_or(cursor_));
        return;
    }
    const rect contents = at.contents();
    const auto page = [&](int all_begin, int all_end, int begin, int end) {
        const int more = forward ? all_end - end : begin - all_begin;
        return std::min(more, end - begin - 1);
    };
    const int by = across ? page(contents.left, contents.right, at.visible.left, at.visible.right)
                          : page(contents.top, contents.bottom, at.visible.top, at.visible.bottom);
    if (by <= 0) return;
    const int way = forward ? -by : by;
    scr_scroll_group(fields_[std::size_t(current_)], across ? point{way, 0} : point{0, way});
    if (!across && at.field->is(behaviour::by_rows)) untouched_ = true;
}

// The first field after the current one that shows there.
bool screen_read::scr_mouse_hit(point cell) {
    mouse_.reset();
    for (int i = 1; i <= int(fields_.size()) && !mouse_; ++i) {
        const int position = (current_ + i) % int(fields_.size());
        const located_field at = scr_sr_locate_field(position);
        if (!at.visible.contains(cell)) continue;
        if (at.field->kind == field_kind::sub_form) {
            if (const auto place = nearest(places_in(at, true), cell)) mouse_ = {position, *place - at.origin};
        } else if (at.contents().contains(cell)) {
            mouse_ = {position, cell - at.origin};
        }
    }
    return mouse_.has_value();
}

outcome screen_read::scr_mouse_move() {
    if (!mouse_) return outcome::refused;
    return scr_place_cursor(mouse_->position, scr_sr_locate_field(mouse_->position).origin + mouse_->in_contents);
}

} // namespace zalvor
