// Forms on the terminal's other screen, of which only what has changed is written again. The session gets its own
// screen back as soon as it has something to say.
#include "gui/events/event_queue.h"
#include "gui/screens/cell_colours.h"
#include "gui/screens/form_display.h"

#include "memory/heap/memory1.h"
#include "platform/terminal.h"
#include "runtime/text/text.h"
#include "session/streams/standard_output.h"
#include "session/terminal/keys.h"

namespace zalvor {

namespace {

// ESC[m alone resets the colours, and ESC[2J erases the screen without moving the cursor. The two
// caret strings first make the cursor visible again, then choose a steady underline (4) or a
// steady block (2).
constexpr std::u32string_view plain_colours = U"\x1b[m", clear = U"\x1b[2J", hidden_cursor = U"\x1b[?25l",
                              line_cursor = U"\x1b[?25h\x1b[4 q", block_cursor = U"\x1b[?25h\x1b[2 q";

// lay_row puts it into the second column of a wide character, and write_cell passes over it, as
// the terminal fills both columns by itself.
constexpr char32_t second_half = 0; // of the character to the left

std::u32string decimal(int number) {
    const std::string digits = std::to_string(number);
    return {digits.begin(), digits.end()};
}

// The terminal counts from 1 and wants the row first: the point {4, 2} gives ESC[3;5H.
std::u32string go_to(point at) { return U"\x1b[" + decimal(at.y + 1) + U";" + decimal(at.x + 1) + U"H"; }

// The nearest of the 216 colours that all terminals agree on.
int palette_number(colour wanted) {
    // The 216 colours form a cube with six levels for each part, from 0 to 5, red counting most.
    // Adding half of 255 before dividing rounds to the nearest level. For red 255, green 128 and
    // blue 0 the levels are 5, 3 and 0, which gives 16 + 180 + 18 = 214.
    constexpr int first = 16, steps = 5, full = 255;
    const auto step = [](int part) { return (part * steps + full / 2) / full; };
    return first + 36 * step(wanted.red) + 6 * step(wanted.green) + step(wanted.blue);
}

// The text starts from plain colours, so nothing of the cell before remains and a usual colour
// needs no sequence of its own.
std::u32string colours_text(video of) {
    std::u32string text(plain_colours);
    if (const int number = scr_text_number(of); number != usual_colour)
        text += U"\x1b[38;5;" + decimal(palette_number(scr_text_colour(number))) + U"m";
    if (const int number = scr_ground_number(of); number != usual_colour)
        text += U"\x1b[48;5;" + decimal(palette_number(scr_ground_colour(number))) + U"m";
    return text;
}

class terminal_display : public form_display {
    // What the terminal's other screen holds by now. write_differences compares with it, so it
    // must be replaced whenever something is written or the screen is cleared.
    screen_picture shown_;
    screen_caret caret_;
    // Gathers the text of one show, which then goes out in a single write.
    std::u32string out_;
    // The colours that the terminal writes in at present.
    video colours_ = 0;
    std::optional<point> at_; // the terminal's cursor; nothing: it may be anywhere
    // While it is set, show does nothing. A key or the end of the read clears it.
    bool aside_ = false;

    // Appends one cell, with a move or a change of colours only where the terminal isn't already
    // right. at_ and colours_ must follow each piece of text added here, or later cells land in
    // the wrong place or colour. An empty at_ differs from every place and so forces a move.
    void write_cell(point place, const screen_cell& cell) {
        if (cell.character == second_half) return at_.reset();
        if (at_ != place) out_ += go_to(place);
        const auto seen = [](video of) { return of & ~video(0xFF); }; // the low byte doesn't show here
        if (seen(cell.colours) != seen(colours_)) out_ += colours_text(cell.colours);
        colours_ = cell.colours;
        // A character without a width of its own would join the one before it and shift the rest
        // of the row, so a blank takes its cell.
        const unsigned columns = os_character_columns(cell.character);
        out_ += columns == 0 ? U' ' : cell.character;
        at_.reset();
        // After a wide character or in the last column the cursor isn't relied on: at the right
        // edge terminals may wait there or wrap. The next cell then begins with a move.
        if (columns <= 1 && place.x + 1 < shown_.size().width) at_ = place + point{1, 0};
    }

    void write_differences(const screen_picture& picture) {
        // A move such as ESC[12;40H takes 8 characters, so a short run of unchanged cells is
        // written again instead. With the cursor at column 11 and the next difference at column
        // 14, columns 11 to 13 are repeated and no move is needed.
        constexpr int cheaper_than_moving = 6; // columns
        for (int y = 0; y < picture.size().height; ++y)
            for (int x = 0, same = 0; x < picture.size().width; ++x) {
                if (picture.at({x, y}) == shown_.at({x, y})) {
                    ++same;
                    continue;
                }
                if (at_ && at_->y == y && same <= cheaper_than_moving)
                    for (int between = at_->x; between < x; ++between)
                        write_cell({between, y}, picture.at({between, y}));
                write_cell({x, y}, picture.at({x, y}));
                same = 0;
            }
    }

    // Comes after the cells, since writing them moves the cursor. The shape is compared with the
    // last caret, but the place with at_, which knows where the cells have left the cursor.
    void write_caret(const screen_caret& caret) {
        if (caret.shape != caret_.shape) {
            if (caret.shape == screen_caret::none)
                out_ += hidden_cursor;
            else
                out_ += caret.shape == screen_caret::underline ? line_cursor : block_cursor;
        }
        caret_ = caret;
        if (caret.shape == screen_caret::none) return; // the terminal's cursor stays where it is
        if (at_ != caret.at) out_ += go_to(caret.at);
        at_ = caret.at;
    }

    // A cell is a column here, and some characters fill two. The rest of their row moves on, until blanks make up for
    // it.
    static void lay_row(screen_picture& picture, const screen_picture& whole, int y, screen_caret& caret) {
        // Kept apart because the loop overwrites caret.at.x. In rows without the caret, -1 matches
        // no column.
        const int wanted = caret.at.y == y ? caret.at.x : -1;
        // Take a wide character, then a, a blank and b. The wide one fills columns 0 and 1 and
        // leaves the row one behind, a goes to column 2, the blank is dropped, and b is back in
        // column 3. A caret on a moves with it from 1 to 2.
        for (int x = 0, column = 0, behind = 0; x < whole.size().width; ++x) {
            if (x == wanted) caret.at.x = column;
            const screen_cell& cell = whole.at({x, y});
            if (behind > 0 && cell.character == U' ') {
                --behind;
                continue;
            }
            const bool is_wide = os_character_columns(cell.character) > 1;
            // A wide character needs two free columns. If only the last is left it is dropped,
            // though a narrow one after it may still go there.
            if (column + is_wide >= picture.size().width) continue;
            picture.at({column++, y}) = cell;
            if (!is_wide) continue;
            picture.at({column++, y}) = {second_half, cell.colours};
            ++behind;
        }
    }

    // Cuts off what lies beyond the terminal's right and lower edges. The caret is changed too, to
    // the column that its cell gets.
    screen_picture what_fits_of(const screen_picture& whole, screen_caret& caret) const {
        const extent room{std::min(size().width, whole.size().width), std::min(size().height, whole.size().height)};
        screen_picture picture(room);
        for (int y = 0; y < room.height; ++y) lay_row(picture, whole, y, caret);
        return picture;
    }

  public:
    extent size() const override {
        const terminal_size size = os_terminal_size();
        return {size.columns, size.rows};
    }

    void show(const screen_picture& whole, const screen_caret& wanted) override {
        if (aside_) return;
        screen_caret caret = wanted;
        const screen_picture picture = what_fits_of(whole, caret);
        // A caret that was cut off, or pushed out of its row by wide characters, is hidden rather
        // than put in a wrong place.
        if (!rect::of(picture.size()).contains(caret.at)) caret = {{}, screen_caret::none};
        // Begins anew if the session has its own screen back or the size has changed. The
        // session's waiting output is flushed before the switch, or it would come out on the
        // form's screen. After that, the fields must describe a cleared screen, as the differences
        // are reckoned from them.
        if (!os_terminal_on_other_screen() || shown_.size() != picture.size()) {
            io_standard_output().flush();
            os_terminal_other_screen(true);
            out_ = std::u32string(plain_colours).append(clear);
            shown_ = screen_picture(picture.size());
            caret_ = {{}, screen_caret::block};
            colours_ = 0;
            at_.reset();
        }
        write_differences(picture);
        write_caret(caret);
        shown_ = picture;
        io_give_back_terminal = nullptr; // or the form's own text would bring the session's screen back
        if (!out_.empty()) io_write_terminal(std::exchange(out_, {}));
        // shown_ stays as it is here. The next show finds that the other screen is off, and writes
        // the whole form again.
        io_give_back_terminal = [] {
            os_terminal_other_screen(false);
            evt_wake_waiters(); // another thread has written: whoever reads the form shows it again
        };
    }

    void hide() override {
        io_give_back_terminal = nullptr;
        os_terminal_other_screen(false);
    }

    // An empty picture differs in size from a form's, so the next show clears the screen and
    // writes all of it.
    void lose_picture() override { shown_ = screen_picture(); }

    void begin_read() override {
        if (!os_terminal_is_raw()) os_terminal_raw();
    }
    // Keys typed ahead are fetched while the terminal is still raw, so this must come before the
    // change of mode.
    void end_read() override {
        aside_ = false;
        if (os_terminal_is_raw()) io_terminal_keys().fetch_typed_ahead();
        os_terminal_usual_mode();
    }
    void step_aside() override {
        hide();
        aside_ = true;
    }
    int descriptor() const override { return standard_input; }

    // An empty result means that there is no key now. Input that has ended or failed is therefore
    // told as a strong interrupt, or the reader would go on waiting for a key that cannot come.
    std::optional<screen_key> next_key() override {
        if (!os_terminal_is_raw()) os_terminal_raw(); // the process was stopped meanwhile
        const auto [status, pressed] = io_terminal_keys().next(0);
        if (status == stream_status::end || status == stream_status::failed)
            return screen_key{keycmd::strong_interrupt};
        if (status != stream_status::data) return {};
        aside_ = false;
        return screen_key{scr_code_of_key(pressed)};
    }
};

} // namespace

form_display& scr_terminal_display() {
    static terminal_display display;
    return display;
}

} // namespace zalvor
