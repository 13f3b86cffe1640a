// DateTimePicker: a date and a time as a row of fields, of which the user steps or types one at a time. Beside them
// are two arrows, or a button that drops a calendar down; before them perhaps a box that says whether there is a date.
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/input/focus_events.h"
#include "gui/input/input_messages.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/pickers/dates/calendar_class.h"
#include "gui/pickers/field_frame.h"
#include "gui/pickers/picker_classes.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "parts/dates/date_patterns.h"
#include "parts/dates/field_locale.h"
#include "parts/dialogs/guided_keys.h"
#include "parts/pickers/drop_down_pane.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "platform/windows/typed_ahead.h"
#include "session/keys/key_commands.h"

namespace zalvor {

namespace {

// The order of the numbers in a DateTime value, and of those that its event carries. The last name
// is their count, 4.
enum date_time_item : word { day_item, hour_item, minute_item, second_item, date_time_items };
// It lies just before piece 0, so the box and the pieces form one row from -1 to the last piece,
// through which the current place moves.
constexpr int the_check_box = -1; // in place of the number of a piece
constexpr int margin = 3;

// This lives with the window, while a picker object lasts for one message only. So whatever must
// outlast a message belongs here.
struct picker_state {
    date_time value = ctl_date_time_now();
    bool has_value = true; // else that one is grey, and comes back with the next change
    date_pattern pattern;
    int current = the_check_box;

    // Text is read anew with each letter, over the date that stood there when it began.
    std::u32string text;
    // The piece at which the reading of text starts. With begun_over it lets each longer or
    // shorter text be read from the same beginning.
    int begun_in = 0;
    date_reading begun_over = {};
    // It may hold a date that isn't yet in value: one with a day that doesn't exist, or one
    // outside the allowed days. Moving to another field keeps it; settle() ends it.
    std::optional<date_reading> reading; // what he has typed since he came, unless the program has set another date
};

// Items that are left out count as 0, so a vector with just a day means midnight of that day.
// Items behind the fourth are ignored.
date_time date_time_in(const pocket* numbers) {
    const auto item = [&](word i) { return i < numbers->item_count() ? pock_item_int(numbers, i, 0) : 0; };
    return {item(day_item), item(hour_item), item(minute_item), item(second_item)};
}

// One object for the time of one message or routine.
class picker {
  public:
    // It keeps references to the object's settings and to the window's state, so it mustn't
    // outlive either of them. That is why callbacks that run later make a new one.
    explicit picker(object_number object)
        : object(object), window(gui_object_hwnd(object)), of(pock_object_record(object).settings),
          state(os_data<picker_state>(window)) {}

    // No stored value leaves the date that stands there, and counts as having one. A stored empty
    // vector means no date; the old one stays in state.value, to come back later.
    void ctl_datetime_set() { // from the record
        const held given = gui_stored(object, prop::date_time);
        state.has_value = given.empty() || given->item_count() > 0;
        if (given && state.has_value) state.value = date_time_in(given.get());
        state.reading.reset();
        // While a change of this object is pending, text and begun_over stay, so the next letter
        // still goes on in the text that he began.
        if (evt_pending_change != object) begin_anew(); // else he is typing, and goes on
    }

    held ctl_datetime_get() const {
        // A reading that isn't settled is answered as the nearest allowed date but stays as it is.
        // Asking for the value therefore never disturbs his typing.
        const date_time now = is_settled() ? state.value : allowed(state.reading->value);
        const std::int32_t items[] = {now.day, now.hour, now.minute, now.second};
        return state.has_value ? pock_from_vector(element_type::int32, items, date_time_items) : pock_empty_numeric();
    }

    void follow_properties() {
        // The old pattern is kept for the comparison, because state.current and state.begun_in are
        // positions in it and mean nothing in another.
        const date_pattern before = std::exchange(
            state.pattern, ctl_date_pattern(of.date_field_type, gui_stored_text(object, prop::custom_format)));
        if (state.pattern != before) { // where he was is another field now
            go_to_first();
            state.reading.reset();
        }
        // Limits may have changed since the date was set. Only the day is moved, and no event
        // tells of it, as the program itself made the change.
        state.value.day = ctl_calendar_allowed_days(of).nearest(state.value.day);
        // The current place may have ceased to be a stop, for instance when the check box was
        // taken away. The search then starts before the first piece.
        if (!is_stop(state.current)) state.current = the_check_box, move_current(1);
        // A calendar that is open takes over the new options and the day at once.
        if (const window_id pane = ctl_drop_down_of(window); pane != window_id::none) fill_calendar(pane);
        show();
    }

    // The frame comes first and passes everything on. Then the arrows or the button may take the
    // message, and only what they leave reaches the fields.
    reply serve(message& m) {
        const field_frame frame(object, ctl_field_arrow_width(), false);
        frame.serve(m, [&](canvas& on) { draw_buttons(on, frame.buttons()); });
        if (const auto* const press = m.as<msg::mouse_down>(); press && press->which == button::left)
            os_set_focus(window);
        // Taking the focus can run the program's own code, which may have deleted the object. From
        // here on the settings and the state are used, so this test must come before them.
        if (!gui_is_live(object)) return true;
        if (const std::optional<int> which =
                has_arrows() ? os_data<arrow_buttons>(window).serve(m, arrow_buttons::up_and_down(frame.buttons()))
                             : std::nullopt) {
            // Arrow 0 is the upper one.
            step(*which == 0 ? 1 : -1);
            return true;
        }
        if (frame.is_press_on_buttons(m)) {
            drop_down();
            return true;
        }
        if (m.is<msg::focus_gained>() || m.is<msg::focus_lost>() || m.is<msg::enabled>()) os_invalidate(window);
        return m.handle([&](msg::paint& wanted) { paint(wanted.on); },
                        [&](msg::validate& asked) { // but whoever looks into another window comes back to his text
                            // Only a move within the same top object ends the text. The condition
                            // also fails when there is no next object.
                            if (asked.next && gui_top_object(asked.next) == gui_top_object(object)) end_text();
                        },
                        [&](msg::command_key&) { end_text(); },
                        [&](msg::select_text&) {
                            // Typing goes on where it was; without a text the mark goes to the
                            // check box, or to the first field if there is none.
                            if (state.text.empty()) go_to_first(); // else he is typing
                        },
                        [&](msg::mouse_down& press) {
                            if (press.which == button::left) press_mouse(press.at);
                        },
                        [&](msg::key_down& press) { return press_key(press) ? true : m.pass(); });
    }

  private:
    const object_number object;
    const window_id window;
    const gui_settings& of;
    picker_state& state;

    bool has_check_box() const { return win_style_flag(of, prop::has_check_box); }
    bool has_arrows() const { return ctl_datetime_has_arrows(object); }

    // Changes.

    void show() {
        // The window's text follows state.value, not a reading that is still unsettled.
        os_set_text(window, state.has_value ? ctl_format_date_time(state.pattern, state.value) : U"");
        os_invalidate(window);
    }

    // Every change by the user comes through here, from arrows, typing, pasting, the box or the
    // calendar. As has_value is true unless it is given, any change of the date also brings back
    // one that was grey.
    void ctl_datetime_changed(date_time to, bool has_value = true) {
        constexpr int no_date = -1;
        to.day = ctl_calendar_allowed_days(of).nearest(to.day);
        // This compares after the day has been moved into the limits. With the last allowed day
        // shown, a step beyond it gives the same day again and so no event.
        const bool is_same = to == state.value && has_value == state.has_value;
        state.value = to;
        state.has_value = has_value;
        // It is drawn even if nothing has changed, since the fields may still show a reading that
        // was just dropped.
        show();
        if (is_same) return;
        // The event reports -1 four times for no date, though state.value keeps the old one.
        if (!has_value) to = {no_date, no_date, no_date, no_date};
        swin_tell_page_of_change(object);
        evt_signal_event({gui_event::date_time_change, object, {to.day, to.hour, to.minute, to.second}});
        os_send(window, msg::value_chosen{});
    }

    void toggle() {
        // Settling comes first, because it may change the date and thereby set has_value. The line
        // below must turn round the outcome of that.
        settle();
        ctl_datetime_changed(state.value, !state.has_value);
    }

    // The fields.

    bool is_stop(int piece) const {
        // Without a check box, -1 is no stop, and moving passes over it.
        if (piece == the_check_box) return has_check_box();
        return piece < std::ssize(state.pattern) && state.pattern[piece].can_be_changed();
    }
    const pattern_piece* current_field() const {
        // Null on the check box and also where no piece can be changed, so callers must test it
        // even after move_current().
        return state.current != the_check_box && is_stop(state.current) ? &state.pattern[state.current] : nullptr;
    }

    static int first_field(const date_pattern& in) { return ctl_next_date_field(in, the_check_box); }
    static int hour_field(const date_pattern& in) { // -1: there is none
        const auto hour = std::ranges::find_if(in, &pattern_piece::is_hour);
        return hour == in.end() ? -1 : int(hour - in.begin());
    }

    // It goes round in a ring of the check box and all pieces. The text ends here but the reading
    // stays, so a 31 typed as the day can wait until he has put another month beside it.
    void move_current(int way) {
        state.text.clear();
        os_invalidate(window);
        // With 5 pieces there are 6 places, and left runs from 5 to 0. The sixth step returns to
        // where it began, so the loop ends even if there is no stop, and current is then
        // unchanged.
        for (int left = std::ssize(state.pattern), piece = state.current; left >= 0; --left) {
            piece += way;
            if (piece < the_check_box) piece = std::ssize(state.pattern) - 1;
            if (piece >= std::ssize(state.pattern)) piece = the_check_box;
            if (is_stop(piece)) return void(state.current = piece);
        }
    }

    void step(int steps) {
        // From the check box, an arrow acts on the first field.
        if (!current_field()) move_current(1);
        // What he has typed becomes the date before the step, so that the step starts from it.
        settle();
        // It is looked up again, since settling signals an event, and there may be no field at
        // all.
        if (const pattern_piece* const field = current_field())
            ctl_datetime_changed(field->stepped(state.value, steps));
    }

    // What he types.

    date_time allowed(date_time wanted) const {
        wanted.day = ctl_calendar_allowed_days(of).nearest(wanted.day);
        return wanted;
    }

    // False: it will be his date only when he leaves it like that.
    bool is_settled() const {
        // Both must hold: the reading is whole, and moving it into the allowed days wouldn't alter
        // it. Otherwise the date would jump while he is still typing.
        return !state.reading || (state.reading->is_whole() && allowed(state.reading->value) == state.reading->value);
    }
    void settle() {
        state.text.clear();
        // This must be taken before the reset below, since is_settled() looks at the reading. A
        // settled one has already been reported by read().
        const std::optional<date_reading> last = is_settled() ? std::nullopt : state.reading;
        // The reading goes before the change is signalled, so that whoever asks for the value then
        // gets state.value.
        state.reading.reset();
        os_invalidate(window);
        if (!last) return;
        if (!last->is_whole() && !last->is_begun) os_beep(); // there is no such day
        // The reading's value is used even after the beep, and its day is moved into the limits.
        ctl_datetime_changed(last->value);
    }

    void begin_anew() {
        if (state.text.empty()) return; // he goes on in the field that is marked
        go_to_first();
    }
    void go_to_first() {
        state.text.clear();
        state.current = the_check_box;
        // Setting current to the box is enough if there is one. Otherwise the search from there
        // finds the first field.
        has_check_box() ? os_invalidate(window) : move_current(1);
    }
    void end_text() { // he leaves, presses Enter or chooses a command
        // begin_anew() looks at the text, which settle() clears. In the other order the mark would
        // never return to the first field.
        begin_anew();
        settle();
    }

    // All or nothing: if the text can't be read, the state is untouched, so callers can try one
    // way of reading after another.
    bool read(std::u32string text, int first, const date_reading& over) { // false: there is no such date
        const std::optional<date_reading> found = ctl_read_date(state.pattern, first, over, text);
        if (!found) return false;
        swin_note_change(object);
        state.begun_over = over;
        state.text = std::move(text);
        state.begun_in = first;
        // The reading says in which field the text ended, so the mark follows the typing from
        // field to field.
        state.current = found->field;
        state.reading = found;
        os_invalidate(window);
        os_send(window, msg::value_chosen{});
        // A settled date is reported with each letter, and the reading stays for the next one. An
        // unsettled one waits for settle().
        if (is_settled()) ctl_datetime_changed(found->value);
        return true;
    }
    // The whole text is read again over begun_over, not over the last result, so a 2 behind a 1
    // makes 12 of the same field.
    bool read_on(char32_t next, int first) { return read(state.text + next, first, state.begun_over); }

    // It goes into the field that is marked. What is too much for that is read as a whole time or date, and behind a
    // full one another begins.
    void type(char32_t character) {
        // On the check box, a letter begins in the first field.
        if (!current_field()) move_current(1);
        const int first = first_field(state.pattern);
        const bool is_separator = ctl_is_separator(character);
        if (!state.text.empty()) {
            if (read_on(character, state.begun_in)) return;
            // The letters that fell to the last field of the text. The text was kept only because
            // this same reading succeeded, so there is a result.
            const std::u32string here =
                ctl_read_date(state.pattern, state.begun_in, state.begun_over, state.text)->typed;
            // Behind 09 a 3 goes on to half past nine. Behind 30, which is no hour, it begins other minutes.
            const int hour = hour_field(state.pattern);
            // Full means that no further letter could belong to the field. An empty one, as behind
            // a separator, is not full.
            const bool is_full = !here.empty() && !current_field()->may_go_on(here);
            const bool begins_anew = is_full && !is_separator && hour >= 0 && !state.pattern[hour].value_typed(here);
            // With minutes marked and 09 typed, a 3 doesn't fit there. As 09 can be an hour, 093
            // is tried from the hour field, and a 0 behind it then makes 09:30.
            if (!begins_anew && (read_on(character, hour) || read_on(character, first))) return;
            // If a month of 1 could go on but a 5 fits in none of these ways, the 5 replaces the
            // 1, and what stands before that field is kept.
            const std::u32string before = state.text.substr(0, state.text.size() - here.size());
            if (!is_separator && !here.empty() && current_field()->may_go_on(here)) // the field begins anew
                return void(read(before + character, state.begun_in, state.begun_over));
        }
        // A new text begins over the reading so far, so what he typed in other fields isn't lost.
        const date_reading now = state.reading.value_or(date_reading{state.value});
        if (read({character}, state.current, now)) return;
        // A separator that can't begin a text just moves on to the next field, while any other
        // letter gets a last try from the first field.
        is_separator ? move_current(1) : void(read({character}, first, now));
    }

    // False if there is no text, or if the shorter one can't be read; the key is then passed on.
    bool erase_letter() {
        return !state.text.empty() &&
               read(state.text.substr(0, state.text.size() - 1), state.begun_in, state.begun_over);
    }

    void paste(std::u32string text) {
        text.erase(0, text.find_first_not_of(ctl_blanks));
        text.erase(text.find_last_not_of(U" \n") + 1);
        const date_pattern iso = ctl_date_pattern(gui_date_field::custom, U"yyyy-MM-dd");
        // The size of the literal counts its closing null, so this asks for a hyphen at index 4.
        // 2024-05-17 has one there; 17-05-2024 has it at 2 and is read by the field's own pattern.
        const bool begins_with_year = text.find(U'-') == std::size("yyyy") - 1;
        // The first pattern that can read the text wins. If none can, nothing changes. Reading
        // over state.value keeps the time of day when only a date is pasted.
        for (const date_pattern& pattern : {begins_with_year ? iso : state.pattern, state.pattern})
            if (const std::optional<date_reading> found =
                    ctl_read_date(pattern, first_field(pattern), {state.value}, text)) {
                begin_anew();
                state.reading.reset();
                return ctl_datetime_changed(found->value);
            }
    }

    // A space toggles only while the mark is on the box. In a field it is a letter like others.
    void press_letter(char32_t character) {
        if (character == U' ' && state.current == the_check_box && has_check_box())
            toggle();
        else
            type(character);
    }

    // The order of the tests matters: a key that drops the calendar down must not step as well,
    // and + must be caught before it counts as a letter. False passes the key on.
    bool press_key(const msg::key_down& press) {
        // Control or Alt alone makes a command and no letter. Both together, as with AltGr, can
        // produce one.
        const char32_t character = press.text.empty() || press.shift.control != press.shift.alt ? 0 : press.text[0];
        const bool is_typing = !state.text.empty();
        if (ctl_is_drop_down_key(press))
            drop_down();
        else if (press.code == key::right && is_typing && read_on(U'.', state.begun_in))
            return true;
        else if (press.code == key::left || press.code == key::right)
            move_current(press.code == key::left ? -1 : 1);
        else if (press.code == key::home || (press.code == key_of('A') && press.shift.control && !press.shift.alt))
            settle(), go_to_first();
        else if (press.code == key::up || character == U'+')
            step(1);
        else if (press.code == key::down || (press.code == key::pad_minus && !is_typing))
            step(-1); // in a text that one is a separator, as the main keyboard's - always is
        else if (character >= U' ')
            press_letter(character);
        else if (press.code == key::backspace)
            return erase_letter();
        else if (sess_command_for_key({press.code, press.shift}) == keycmd::paste)
            paste(os_clipboard_text().value_or(U""));
        else
            return false;
        return true;
    }

    // Where they lie.

    rect check_box_place() const {
        // Without a box the place has no width and lies at 0, so the pieces begin at 3. A box 13
        // wide lies from 3 to 16, and they begin at 19.
        const int size = has_check_box() ? os_metric(metric::check_box_size) : 0;
        return rect::at({size ? margin : 0, (os_client_rect(window).height() - size) / 2}, {size, size});
    }

    // What a piece shows now, which may differ from the date's own text while a reading is there.
    std::u32string text_of(int piece) const {
        const pattern_piece& of_it = state.pattern[piece];
        if (!state.reading) return of_it.text_for(state.value);
        const date_reading& typed = *state.reading;
        const bool is_typed_here = piece == state.current && !state.text.empty() && !typed.typed.empty();
        // Digits appear just as typed, without zeros added in front, so he sees what the next one
        // will be added to.
        if (is_typed_here && is_digit(typed.typed[0])) return typed.typed;
        const bool is_day = of_it.letters[0] == U'd' && of_it.can_be_changed();
        // The typed day is shown rather than that of the value, so the number he typed stays
        // visible. A piece with d that can't be changed still takes its text from the value.
        return is_day && typed.day ? ctl_padded(typed.day, of_it.letters.size()) : of_it.text_for(typed.value);
    }

    std::vector<rect> piece_places() const {
        const font face = os_text_style(window).face;
        const int height = face->metrics().height;
        point corner{check_box_place().right + margin, (os_client_rect(window).height() - height) / 2};
        std::vector<rect> places;
        for (const pattern_piece& piece : state.pattern) {
            // The wider of the two texts counts, so the pieces behind don't move left when he has
            // typed only the first digit.
            const int width = std::max(face->width(piece.text_for(state.value)), face->width(text_of(places.size())));
            places.push_back(rect::at(corner, {width, height}));
            corner.x = places.back().right;
        }
        return places;
    }

    // The text ends but the reading stays, as when he moves by keys.
    void press_mouse(point at) {
        state.text.clear();
        os_invalidate(window);
        if (has_check_box() && at.x <= check_box_place().right) {
            state.current = the_check_box;
            return toggle();
        }
        const std::vector<rect> places = piece_places();
        // The last stop that begins at or before the mouse wins, and the first one wins if he
        // clicks left of them all. A click on a separator thus marks the field before it.
        for (int piece = 0, found = 0; piece < std::ssize(places); ++piece)
            if (is_stop(piece) && (found++ == 0 || places[piece].left <= at.x)) state.current = piece;
    }

    void paint(canvas& on) const {
        // While the calendar is open no field is marked, even if the window has the focus.
        const bool enabled = os_is_enabled(window),
                   has_focus = os_focus() == window && ctl_drop_down_of(window) == window_id::none;
        if (!enabled) on.fill(os_client_rect(window), os_system_colour(system_colour::button_face));
        if (has_check_box())
            on.draw_part(look_part::check_box, check_box_place(),
                         {.disabled = !enabled,
                          .checked = state.has_value,
                          .focused = has_focus && state.current == the_check_box});
        // With no date, the field is blank until it has the focus. With a check box, the date
        // stays visible in grey.
        if (!state.has_value && !has_check_box() && !has_focus) return;
        const std::vector<rect> places = piece_places();
        for (int piece = 0; piece < std::ssize(places); ++piece) {
            text_style ink = os_text_style(window);
            if (!state.has_value) ink.ink = os_system_colour(system_colour::grey_text);
            if (has_focus && piece == state.current) {
                on.draw_part(look_part::selection, places[piece]);
                ink.ink = os_system_colour(system_colour::highlight_text);
            }
            // Right-aligned, as the place may be wider than what has been typed.
            on.text({places[piece].right - ink.face->width(text_of(piece)), places[piece].top}, text_of(piece), ink);
        }
    }

    void draw_buttons(canvas& on, rect place) const {
        const bool disabled = !os_is_enabled(window);
        if (has_arrows()) return os_data<arrow_buttons>(window).draw(on, arrow_buttons::up_and_down(place), disabled);
        on.draw_part(look_part::combo_button, place,
                     {.disabled = disabled, .pressed = ctl_drop_down_of(window) != window_id::none});
    }

    // The calendar.

    void fill_calendar(window_id pane) const {
        month_view::of(pane).set_options(ctl_calendar_options(object));
        month_view::of(pane).select({state.value.day, state.value.day});
    }

    // This drops what was typed and still unsettled. The time of day stays, since only the day is
    // replaced in a copy of the value.
    void take_day_from(window_id pane) {
        state.text.clear();
        state.reading.reset();
        date_time value = state.value;
        value.day = month_view::of(pane).selection().first;
        ctl_datetime_changed(value);
    }

    // Who leaves it by Escape, or by a click elsewhere, has only looked.
    reply serve_calendar(message& m) {
        const auto* const press = m.as<msg::key_down>();
        const bool chooses =
            m.is<msg::day_clicked>() || (press && (press->code == key::enter || press->code == key::space));
        const bool goes_on = press && (press->code == key::tab || ctl_is_drop_down_key(*press) ||
                                       (press->shift.alt && press->code == key::up));
        // Leaving by Tab takes the day only if it is another one. So a grey date stays grey when
        // he merely looked, while Enter or a click on the same day brings it back.
        if (chooses || (goes_on && month_view::of(m.to).selection().first != state.value.day)) take_day_from(m.to);
        if (chooses || goes_on) {
            // The day has been taken from the pane by now, so its change is signalled before the
            // closing.
            os_destroy_window(m.to);
            return true;
        }
        if (m.is<msg::destroying>()) show_drop_down(gui_event::close_up);
        return month_view::of(m.to).serve(m);
    }

    // The frame is drawn anew because the button looks pressed as long as the calendar is open.
    void show_drop_down(gui_event::number event) {
        os_invalidate_frame(window);
        evt_signal_event({event, object});
    }

    void drop_down() {
        if (has_arrows()) return;
        const extent size = month_layout::least_size(os_text_style(window).face, ctl_calendar_options(object).parts);
        const window_id pane =
            ctl_open_drop_down(window, size, of.align == gui_align::right ? alignment::end : alignment::start,
                               [owner = window](message& m) {
                                   // The callback keeps the window, since this picker is gone when
                                   // it runs. Without an object behind that window, the message is
                                   // just passed on.
                                   const object_number its = win_window_object(owner);
                                   return its ? picker(its).serve_calendar(m) : m.pass();
                               });
        if (pane == window_id::none) return;
        fill_calendar(pane);
        show_drop_down(gui_event::drop_down);
    }
};

// An empty DateTime means no date, which only a check box can show. Without one it is refused
// before anything is created.
void prepare_date_picker(gui_desc& desc) {
    const held given = desc.value(prop::date_time);
    if (given && given->item_count() == 0 && !win_style_flag(desc, prop::has_check_box)) err_signal(err::domain);
}

void create_date_picker(const creation& made) {
    gui_create_window(made.object, {.style = field_frame::style},
                      [](object_number object, message& m) { return picker(object).serve(m); });
    // The value comes first, as follow_properties() then moves it into the allowed days and shows
    // it in the right pattern.
    picker(made.object).ctl_datetime_set();
    picker(made.object).follow_properties();
    ctl_field_frame_changed(made.object);
}

void finish_date_picker(object_number object, const gui_desc& given) {
    // Only a DateTime that is given replaces the value, so setting another property leaves the
    // user's typing alone unless the pattern changes.
    if (given.given(prop::date_time)) picker(object).ctl_datetime_set();
    picker(object).follow_properties();
    ctl_field_frame_changed(object);
}

// What is typed but unsettled is stored as its nearest allowed date, without ending the typing.
void store_date_picker(object_number object) {
    temp_entry value{picker(object).ctl_datetime_get()};
    gui_store(object, prop::date_time, value);
}

held get_of_date_picker(const property_request& request) {
    if (request.code == prop::today)
        return pock_from_int(ctl_calendar_options(request.object).today.value_or(ctl_date_time_now().day));
    return request.code == prop::date_time ? picker(request.object).ctl_datetime_get() : held{};
}

// A program that leads him there for the next date, though he has never left, means its first part. A Timer may only
// keep him there.
bool date_picker_method(method_call& call) {
    if (call.number == gui_event::got_focus && call.made_by_nq && os_act != place_id::none)
        os_send(gui_object_hwnd(call.object), msg::select_text{});
    return false;
}

} // namespace

const class_routines date_time_picker_routines{.base = &any_calendar_routines,
                                               .prepare = prepare_date_picker,
                                               .create = create_date_picker,
                                               .finish = finish_date_picker,
                                               .store = store_date_picker,
                                               .get = get_of_date_picker,
                                               .method = date_picker_method};

// The value must be there, if only as an empty vector. A vector of -1, as the event sends for no
// date, gives nothing. The pattern comes from the window's state, so the picker must have its
// window.
std::optional<std::u32string> ctl_datetime_text(object_number object, const slot& value) {
    if (!value->is_numeric() || value->item_count() == 0 || value->item_count() > date_time_items) return {};
    const date_time shown = date_time_in(value.get());
    if (shown.day < earliest_day || shown.hour < 0) return {};
    return ctl_format_date_time(os_data<picker_state>(gui_object_hwnd(object)).pattern, shown);
}

// A field that shows only a time has arrows whatever its style says.
bool ctl_datetime_has_arrows(object_number object) {
    const gui_settings& of = pock_object_record(object).settings;
    return win_style_keyword(of, prop::control_style) == u"UpDown" || of.date_field_type == gui_date_field::time;
}

} // namespace zalvor
