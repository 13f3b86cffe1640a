// ⎕SR reads the fields of the form in ⎕SM: how that begins, what each key does meanwhile, and how it ends.
#include "gui/screens/form/form_rules.h"
#include "gui/screens/reading/screen_read.h"

#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "platform/windows/screen.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

// What was being typed when a ⎕SR timed out. The next one goes on with it if it begins in the same place.
struct screen_read::unfinished_edit {
    // The place counts from the origin of the contents, not of the screen, so it still fits when
    // the field shows elsewhere.
    field_path field;
    point in_contents;
    unsigned behaves;
    bool insert, untouched;
    std::optional<typed_digits> digits;
};
// Static, because the read that timed out and the one that goes on with it are two objects. There
// is room for one edit only.
std::optional<screen_read::unfinished_edit> screen_read::unfinished_;
void screen_read::forget_unfinished() { unfinished_.reset(); }

// The count comes from the member `fields_`, as the parameter has been moved from by then. Errors
// of `form_changed` come out of the constructor.
screen_read::screen_read(std::vector<field_path> fields, std::vector<key_code> exits, extent screen)
    : fields_(std::move(fields)), exits_(std::move(exits)), screen_(screen), changed_fields_(fields_.size()) {
    form_changed();
}

// Replaces `form_`, so a located_field taken before this call points to fields that are gone; call
// here() again. A number being typed is dropped, and the next digit begins a new one.
void screen_read::form_changed() {
    digits_.reset();
    temp_entry matrix{pock_share(*sysfn_sysvar_slot(sysvar::sm))};
    form_ = scr_sm_validate(matrix, screen_);
    for (const field_path& path : fields_) { // every field must still be there
        const screen_form* form = &form_;
        for (std::size_t level = 0; level < path.size(); ++level) {
            // A path goes one form deeper with each index: {2, 0} is field 0 of the form within
            // field 2. Going on below a field with no inner form is a length error, an index out
            // of range an index error.
            if (!form) err_signal(err::length);
            if (path[level] < 0 || path[level] >= int(form->fields.size())) err_signal(err::index);
            form = form->fields[std::size_t(path[level])].inner.get();
        }
    }
    if (fields_.empty()) return;
    // The contents may have become smaller or moved, so the cursor goes to the nearest cell in
    // them. In a sub-form it stands on an inner field instead and is left alone.
    if (const located_field now = here(); now.field->kind != field_kind::sub_form)
        cursor_ = nearest_within(now.contents(), cursor_);
}

void screen_read::begin(const std::optional<context>& from) {
    const int count = int(fields_.size());
    int position = from ? from->cursor.position : 0, passed = 0;
    // Looks for the first reachable field, from the wanted one on and round past the end: of three
    // fields with 2 and 0 unreachable, a start at 2 gives 1 with `passed` 2. If every field is
    // passed over, or the list is empty, `passed` equals `count` and the error follows.
    while (passed < count && scr_sr_locate_field(position).field->is(behaviour::unreachable)) {
        position = (position + 1) % count;
        ++passed;
    }
    if (passed == count) err_signal(err::nonce);
    current_ = position;
    cursor_ = here().visible.corner();
    // The old place in the contents belongs to the wanted field. If that one was passed over, the
    // cursor starts at the visible corner of the field found.
    const bool goes_on = from && passed == 0;
    const point target = goes_on ? here().origin + from->cursor.in_contents : here().visible.corner();
    scr_place_cursor(position, target);
    untouched_ = true;
    if (!from) return;
    if (from->changed.size() == fields_.size()) changed_fields_ = from->changed;
    // Comes after the cursor has been placed, which is compared, and after `untouched_` was set,
    // which may be replaced. It comes before the key below, so that this key works on the edit
    // taken up.
    if (from->status & read_status::timed_out) take_up_unfinished();
    if (from->key != keycmd::no_key) pending_ = from->key;
    // An empty key makes `take` carry out only what is in `pending_`. Such a key does not count as
    // typed: it is not looked up among the exit keys, nor kept as the last key.
    if (pending_ != keycmd::no_key) take({});
}

void screen_read::take_up_unfinished() {
    const located_field at = here();
    // Field, place in the contents and behaviour must all be the same, or the edit is not taken
    // up. With its digits back, a 3 typed after 12 makes 123; without them it would begin a new
    // number.
    const auto& left = unfinished_;
    if (!left || left->field != fields_[std::size_t(current_)] || left->in_contents != cursor_ - at.origin ||
        left->behaves != at.field->behaves)
        return;
    insert_ = left->insert;
    untouched_ = left->untouched;
    digits_ = left->digits;
}

// Returns ended so that callers can pass it straight on. The status replaces the earlier one, so
// all its bits must be given at once.
outcome screen_read::end(int status) {
    status_ = status;
    has_ended_ = true;
    return outcome::ended;
}

void screen_read::stop(int status) {
    last_key_ = keycmd::no_key;
    end(status);
}

// Unlike `leave_by`, this ends the read even if the field is invalid, and only adds that to the
// status: 32 | 4 = 36.
void screen_read::time_is_over() { stop(read_status::timed_out | (scr_validate(false) ? 0 : read_status::invalid)); }

void screen_read::beep() const {
    if (key_read_) os_beep();
}

bool screen_read::scr_sr_is_exit_key(key_code key) const {
    return exits_.empty() || std::ranges::find(exits_, key) != exits_.end();
}

// A field whose text makes no sense keeps the cursor, unless it wants that reported.
outcome screen_read::leave_by(key_code key, int status) {
    const form_field& field = *here().field;
    const bool is_valid = scr_validate(true);
    if (!is_valid && !field.is(behaviour::reports_invalid)) return outcome::refused;
    // Set only when the read is sure to end, so a refused key leaves no trace.
    last_key_ = key;
    return end(status | exit_bits(field) | (is_valid ? 0 : read_status::invalid));
}

// Carries out the key, and after it the one that its operation may have left in `pending_`.
bool screen_read::take(const screen_key& key) {
    // The codes fall: d1 to d5 are buttons that are pressed, u1 to u5 those that are released.
    constexpr key_code first_button = keycmd::d1, last_button = keycmd::u5;
    std::optional<key_code> typed;
    if (key.code != keycmd::no_key) typed = key.code;
    // A button outside of what `scr_mouse_hit` accepts is dropped without a beep. The code below
    // counts on `mouse_` being set once a button has come past here.
    if (typed && *typed <= first_button && *typed >= last_button && !scr_mouse_hit(key.mouse)) return !has_ended_;
    for (int rounds = 0; !has_ended_ && (typed || pending_ != keycmd::no_key); ++rounds) {
        from_keyboard_ = typed.has_value();
        // The typed key goes first, then whatever waits. `pending_` is emptied before the key is
        // carried out, so that its operation can leave another one there for the next round.
        const key_code code = typed ? *typed : std::exchange(pending_, keycmd::no_key);
        typed.reset();
        outcome done;
        if (from_keyboard_) {
            key_read_ = true;
            const bool pressed = code <= keycmd::d1 && code >= keycmd::d5;
            // Pressing a button on an unreachable field ends the read as clicked, whether or not
            // the button is an exit key.
            if (pressed && scr_sr_locate_field(mouse_->position).field->is(behaviour::unreachable))
                done = leave_by(code, read_status::clicked);
            else
                done = scr_sr_is_exit_key(code) ? leave_by(code, 0) : dispatch(code);
        } else {
            done = dispatch(code);
            // Set only after the dispatch: while a key given to `begin` is at work, beeps within
            // its operation stay silent and `scr_sr_vertical_check` does not end the read for a
            // change of row.
            key_read_ = true;
        }
        if (done == outcome::refused) beep();
        const bool tells_key = from_keyboard_ && code != keycmd::strong_interrupt;
        // `leave_by` has noted its key already; this is for reads that end within `dispatch`.
        if (done == outcome::ended && last_key_ == keycmd::no_key && tells_key) last_key_ = code;
    }
    return !has_ended_;
}

// Asked before the cursor changes rows; only done lets it move. An invalid field refuses, or ends
// the read if it reports that: at an edge that is reported too, 4 | 8 = 12 along with the exit
// bits.
outcome screen_read::scr_sr_vertical_check(point step) {
    const form_field& field = *here().field;
    const int edge = field.is(behaviour::reports_edge) && !reaches_further(step) ? read_status::at_edge : 0;
    if (!scr_validate(true)) {
        if (!field.is(behaviour::reports_invalid)) return outcome::refused;
        return end(exit_bits(field) | read_status::invalid | edge);
    }
    // A valid field ends the read here only if it goes by rows and has something to report;
    // at_edge alone is enough.
    if (field.is(behaviour::by_rows) && key_read_)
        if (const int status = exit_bits(field) | edge; status != 0) return end(status);
    return outcome::done;
}

outcome screen_read::vertical(key_code key) {
    const bool down = key == keycmd::down_limit || key == keycmd::down_screen;
    if (const outcome allowed = scr_sr_vertical_check({0, down ? 1 : -1}); allowed != outcome::done) return allowed;
    key == keycmd::down_limit || key == keycmd::up_limit ? scr_limit(key) : scr_page(key);
    return outcome::done;
}

// To the start of the next row, if there is one.
outcome screen_read::scr_enter() {
    const located_field at = here();
    const point start{at.field->kind == field_kind::right_entry ? right_entry_column(at) : at.origin.x, cursor_.y};
    // Looked for before the check, so that Enter in the last row does nothing and does not ask
    // whether the text is valid.
    const auto below = scr_find_position(at, at.field->kind == field_kind::sub_form ? cursor_ : start, {0, 1}, false);
    if (!below) return outcome::done;
    const outcome allowed = scr_sr_vertical_check({0, 1});
    return allowed == outcome::done ? scr_place_cursor(current_, below) : allowed;
}

outcome screen_read::dispatch(key_code key) {
    const located_field at = here();
    const bool may_write = !at.field->is(behaviour::read_only), is_fixed = !mask_here().empty();
    // Keeps the operations that change text away from read-only fields, as they return nothing and
    // could not refuse themselves.
    const auto edit = [&](void (screen_read::*operation)()) {
        if (!may_write) return outcome::refused;
        (this->*operation)();
        return outcome::done;
    };
    switch (key) {
    case keycmd::tab:
    case keycmd::next_window: return scr_tab(true);
    case keycmd::back_tab:
    case keycmd::previous_window: return scr_tab(false);
    // `mouse_` is empty if no button has hit the screen yet, as when the program gives this key.
    case keycmd::d1: return mouse_ ? scr_mouse_move() : outcome::done;
    case keycmd::d2:
    case keycmd::d3:
    case keycmd::d4:
    case keycmd::d5:
    case keycmd::u1:
    case keycmd::u2:
    case keycmd::u3:
    case keycmd::u4:
    case keycmd::u5:
    case keycmd::reformat:
    case keycmd::screen_redraw: return outcome::done;
    case keycmd::hot_key: steps_aside_ = true; return outcome::done;
    case keycmd::insert_off: insert_ = false; return outcome::done;
    case keycmd::toggle_insert:
        // Where a mask applies, insert mode cannot be switched on, but it can still be switched
        // off.
        if (!insert_ && is_fixed) return outcome::refused;
        insert_ = !insert_;
        return outcome::done;
    case keycmd::start_of_line:
    case keycmd::end_of_line:
        if (at.field->kind == field_kind::right_entry) return outcome::refused;
        // `right` lies one past the last column. With the area ending at 30 and the contents at
        // 50, the cursor goes to 29.
        scr_set_cursor({key == keycmd::start_of_line ? at.area.left : std::min(at.area.right, at.contents().right) - 1,
                        cursor_.y});
        return outcome::done;
    case keycmd::home: {
        if (at.field->kind == field_kind::sub_form) return scr_place_cursor(current_, {});
        const bool stays = at.field->kind == field_kind::right_entry; // its cursor has one column
        scr_set_cursor({stays ? cursor_.x : at.area.left, at.area.top});
        return outcome::done;
    }
    case keycmd::non_destructive_space: return scr_cursor_move(keycmd::right_character, true);
    case keycmd::non_destructive_backspace: return scr_cursor_move(keycmd::left_character, true);
    case keycmd::up_character:
    case keycmd::down_character:
    case keycmd::right_character:
    case keycmd::left_character: return scr_cursor_move(key, true);
    case keycmd::destructive_space: return may_write ? scr_sr_type_char(U' ') : outcome::refused;
    case keycmd::destructive_backspace: {
        if (!may_write) return outcome::refused;
        if (at.field->kind == field_kind::right_entry) return edit(&screen_read::scr_delete);
        // The step left comes first; if it is refused or ends the read, nothing is erased. In
        // insert mode the character there is deleted, otherwise a blank is typed over it and the
        // cursor put back, as typing may move it on.
        const outcome moved = scr_cursor_move(keycmd::left_character, true);
        if (moved != outcome::done) return moved;
        if (insert_) return edit(&screen_read::scr_delete);
        const point there = cursor_;
        const outcome typed = scr_sr_type_char(U' ');
        if (typed == outcome::done) scr_set_cursor(there);
        return typed;
    }
    case keycmd::delete_item: return edit(&screen_read::scr_delete);
    case keycmd::insert_item: return edit(&screen_read::scr_insert_blank);
    case keycmd::cut: return edit(&screen_read::scr_cut);
    case keycmd::paste: return edit(&screen_read::scr_paste);
    case keycmd::left_limit:
    case keycmd::right_limit: scr_limit(key); return outcome::done;
    case keycmd::left_screen:
    case keycmd::right_screen: scr_page(key); return outcome::done;
    case keycmd::up_limit:
    case keycmd::down_limit:
    case keycmd::up_screen:
    case keycmd::down_screen: return vertical(key);
    case keycmd::enter: return scr_enter();
    // An invalid field cannot hold the read open here: it ends either way, and `take` does not
    // note the key.
    case keycmd::strong_interrupt: return end(scr_validate(false) ? 0 : read_status::invalid);
    // Codes above zero are characters; other codes without a case above are refused.
    default: return key > 0 && may_write ? scr_sr_type_char(char32_t(key)) : outcome::refused;
    }
}

screen_read::context screen_read::state() {
    const located_field at = here();
    context now{{current_, cursor_ - at.origin}, last_key_, status_, changed_fields_, {}};
    // Marks the current field in the copy only; `changed_fields_` stays as it is. The cursor is
    // given from the origin of the contents, as `begin` expects it back.
    if (changed_) now.changed[std::size_t(current_)] = true;
    if (last_key_ <= keycmd::d1 && last_key_ >= keycmd::u5) now.clicked = mouse_;
    return now;
}

void screen_read::leave() {
    const located_field at = here();
    // Cleared first, so that a read which ends in another way leaves nothing to go on with. The
    // edit must be saved before `scr_right_entry_end`, which throws the digits away.
    unfinished_.reset();
    if (status_ & read_status::timed_out)
        unfinished_ = {
            fields_[std::size_t(current_)], cursor_ - at.origin, at.field->behaves, insert_, untouched_, digits_};
    scr_right_entry_end();
    keeps_highlight_ = here().field->is(behaviour::keeps_highlight) || (status_ & read_status::timed_out);
}

// Of a form within a form, the field that the cursor stands on.
std::vector<lit_field> screen_read::lit() {
    if (has_ended_ && !keeps_highlight_) return {};
    const located_field at = here();
    if (at.field->kind != field_kind::sub_form) return {{at.field, cursor_.y}};
    // With the contents at (10, 5), an inner field with its corner at (3, 2) is lit when the
    // cursor is at (13, 7). If no corner fits, nothing is lit.
    for (const form_field& inner : at.field->inner->fields)
        if (at.origin + inner.area.corner() == cursor_) return {{&inner, cursor_.y}};
    return {};
}

screen_caret screen_read::caret() {
    // The place is given even when no caret shows.
    if (has_ended_ || here().field->is(behaviour::hides_cursor)) return {cursor_, screen_caret::none};
    return {cursor_, insert_ ? screen_caret::block : screen_caret::underline};
}

} // namespace zalvor
