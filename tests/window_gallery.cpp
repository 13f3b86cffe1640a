// One of everything that the window layer has, for a look at it and for tests on a real display. It prints what its
// windows are told, a line for each message, and ends with its form. `window_gallery parts` shows what is built on it,
// `window_gallery text` a text pane: tool and status strips, panes with a bar between them, tabs, and a sheet of pages.
#include "ide/panes/edited_pane.h"
#include "parts/dialogs/guided_keys.h"
#include "parts/dialogs/page_sheet.h"
#include "parts/event_pump.h"
#include "parts/scaling.h"
#include "parts/splits/split_layout.h"
#include "parts/strips/status_strip.h"
#include "parts/strips/tool_strip.h"
#include "parts/tabs/tab_row.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/desktop/dialog.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/menu.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <iostream>

using namespace zalvor;

namespace {

// The numbers start at 1 because 0 stands in items that carry no command, such as the separator
// and the File entry of the menu bar.
enum command { open_file = 1, ask, choose_font };

// A box is still open when run_command returns, so its handle is kept here. The loop in main looks
// at the three after each wait and resets those that have ended.
dialog<box_choice> question;
dialog<file_choice> file;
dialog<font_choice> font_question;

// Puts a space after each word and flushes the line at once, so that a program reading the output
// sees a message when it happens. It returns nothing, which is why callers join it to their result
// with a comma.
template <class... Words> void say(const Words&... words) { ((std::cout << words << ' '), ...) << std::endl; }

// Characters below 127 stay as they are and others become their number in brackets, so é is shown
// as <233>. The output is then the same whatever encoding the reader expects.
std::string ascii(std::u32string_view text) {
    std::string shown;
    for (const char32_t c : text) shown += c < 127 ? std::string(1, char(c)) : "<" + std::to_string(int(c)) + ">";
    return shown;
}

// Draws one sample of each kind of output at fixed places in the window. The parts at the end fill
// the space below the shapes and texts.
void draw_samples(canvas& on) {
    const colour red = colour::hex(0xC03020), blue = colour::hex(0x2050C0);
    on.rectangle({8, 8, 58, 48}, {red}, {blue, fill_style::diagonal_cross});
    on.ellipse({66, 8, 126, 48}, {blue, 3}, {colours::white});
    on.arc({134, 8, 184, 48}, 30, 300, arc_ends::pie, {}, {red});
    on.line({192, 48}, {242, 8}, {.style = line_style::dash_dot});
    on.cells({8, 56}, U"⍳⍴⌈⌊∇⍎⍕ ⊂⊃ Ⓐ+/", 10, {os_make_font({.height = 18, .fixed = true})});
    on.text({250, 70}, U"turned", {os_make_font({.face = U"Arial", .height = 20, .rotation = 450}), blue});
    // Goes through the parts by number, thirteen to a row and 26 pixels apart: part 15 lands in
    // column 2 of row 1, at 60, 110. It relies on the numbers running from 0 to etched_frame
    // without gaps.
    for (int i = 0; i <= int(look_part::etched_frame); ++i)
        on.draw_part(look_part(i), rect::at({8 + i % 13 * 26, 84 + i / 13 * 26}, {22, 22}));
}

// Shared by the menu bar and the context menu, whose choices both arrive as menu_chosen. A box is
// only opened here; its answer is printed later by the loop in main.
void run_command(window_id form, int id) {
    say("chosen", id);
    if (id == open_file) file = os_file_box(form, {.title = U"Open", .filters = {{U"All", U"*.*"}}});
    if (id == ask) question = os_message_box(form, {U"Ask", U"Go <b>on</b>?", box_icon::question, {U"&Yes", U"&No"}});
    if (id == choose_font) font_question = os_font_box(form, {});
}

// Builds a new menu at each call, so that a change to the items of one does not show in another.
// The tab in a text divides the caption from its shortcut.
menu make_commands() {
    const menu commands = std::make_shared<menu_items>();
    commands->items = {
        {open_file, U"&Open\tCtrl+O"},
        {.id = ask, .text = U"&Ask", .checked = true},
        {.separator = true},
        {.id = choose_font, .text = U"&Font", .checked = true, .radio = true, .ink = colour::hex(0xC03020)}};
    return commands;
}

// Picks the handler by the type of its parameter. Controls are told apart by the number that add
// gave them, which is what is printed.
reply form_procedure(message& m) {
    return m.handle([&](msg::clicked& it) { say("clicked", os_window_number(it.from)); },
                    [&](msg::text_changed& it) { say("text", os_window_number(it.from), ascii(os_text(it.from))); },
                    [&](msg::selection_changed& it) {
                        say("selected", os_window_number(it.from), os_control<list_control>(it.from)->selected().at(0));
                    },
                    [&](msg::scrolled& it) {
                        // The message only proposes a position, and the handler has to set it.
                        // When the sender is the form itself, the bar is the form's own; otherwise
                        // it is a control and is reached through its window.
                        say("scrolled", os_window_number(it.from), int(it.action), it.proposed);
                        (it.from == m.to ? os_scroll_bar(m.to, it.along) : os_control<range_control>(it.from))
                            ->set_position(it.proposed);
                    },
                    [&](msg::menu_chosen& it) { run_command(m.to, it.id); },
                    [&](msg::menu_closed&) { say("menu closed"); },
                    [&](msg::context_menu& it) { os_pop_up_menu(m.to, make_commands(), it.on_screen); },
                    [&](msg::placing& it) {
                        // A width below 300 is turned down through the message, before the form
                        // takes it. This gives a test both outcomes: 299 is refused and 300 is
                        // placed.
                        it.refused = it.to.width() < 300;
                        say(it.refused ? "refused" : "placed", it.to.left, it.to.top, it.to.width(), it.to.height());
                    },
                    [&](msg::state_changed& it) { say("state", int(it.to)); },
                    [&](msg::key_down& it) { return say("key", int(it.code), it.shift.number()), m.pass(); });
}

// The number is one more than the children the form has so far, so controls are numbered in the
// order of creation. One added in the middle renumbers those after it, and with them the printed
// lines.
window_id add(window_id form, window_kind kind, rect place, std::u32string text = {}, procedure own = {}) {
    const int number = int(os_children(form).size()) + 1;
    return os_create_window({.kind = kind, .parent = form, .place = place, .id = number, .text = text, .visible = true},
                            own);
}

// In a form without children the push button becomes number 1, the name field 2, the list 3 and so
// on to the drawn window at 15. The type named in os_control has to fit the kind of window created
// with it.
void add_controls(window_id form) {
    using enum window_kind;
    std::vector<std::u32string> numbers;
    for (char32_t c = 'a'; c <= 'z'; ++c) numbers.push_back(U"item " + std::u32string(1, c));
    os_control<button_control>(add(form, push_button, {10, 10, 100, 36}, U"&Push"))->set_default(true);
    os_control<edit_control>(add(form, line_edit, {110, 10, 250, 36}))->set_options({.cue = U"Name"});
    os_control<list_control>(add(form, list, {10, 46, 120, 150}))->set_items(numbers);
    os_control<list_control>(add(form, drop_list, {130, 46, 250, 70}))->set_items(numbers);
    os_control<list_control>(add(form, drop_edit, {130, 76, 250, 100}, U"typed"))->set_items(numbers);
    os_control<range_control>(add(form, scroll_bar, {130, 110, 250, 124}))->set_range({0, 100, 10});
    os_control<range_control>(add(form, progress_bar, {130, 132, 250, 150}))->set_position(40);
    os_control<button_control>(add(form, check_box, {260, 10, 360, 30}, U"Check"))->set_checked(true);
    os_set_text_colour(add(form, radio_button, {260, 32, 360, 52}, U"Radio"), colour::hex(0x2050C0));
    auto* const track = os_control<track_control>(add(form, track_bar, {260, 56, 380, 86}));
    track->set_range({0, 10});
    // The marked stretch from 3 to 7 lies within the range of 0 to 10 set just before.
    track->set_options({.ticks_after = true, .marked = text_range{3, 7}});
    const window_id secret = add(form, line_edit, {260, 90, 380, 114}, U"secret");
    os_control<edit_control>(secret)->set_options({.password = '*'});
    os_set_background(secret, brush{colour::hex(0xFFFFC0)});
    os_control<button_control>(add(form, push_button, {260, 122, 380, 150}, U"Split"))->set_split(true);
    os_control<list_control>(add(form, edit_with_list, {390, 10, 500, 150}))->set_items(numbers);
    os_set_tip(add(form, text_edit, {370, 160, 500, 305}, U"Two\nlines"), U"A <tip>");
    // A plain window draws nothing of its own, so its procedure answers the paint message with the
    // samples.
    const window_id drawn = add(form, plain, {10, 160, 362, 305}, {},
                                [](message& m) { return m.handle([](msg::paint& it) { draw_samples(it.on); }); });
    os_set_style(drawn, {.edge = border::sunken});
}

// The parts.

namespace part {
// Plain enumerations in a namespace keep short names such as find and left apart from others, yet
// convert to the integer ids that the strips take.
enum { cut = 1, wrap, find, sheet, left, right };
// These may repeat the numbers of the tools, since the two strips report through different
// messages.
enum { state = 1, middle, position };
} // namespace part

// Makes a picture for tools and tabs at the size that suits the display's scaling. The square is
// one pixel smaller on each side, which leaves a clear edge around it.
image square(std::uint32_t rrggbb) {
    const image picture = os_make_image({win_dpi_scale_always(16), win_dpi_scale_always(16)}, colours::clear);
    os_draw(picture)->rectangle(rect::of(picture->size()).shrunk(1), {}, {colour::hex(rrggbb)});
    return picture;
}

// Builds one page of the sheet: a column of captions with a field beside each, line edits at even
// places and check boxes at odd ones.
window_id make_page(window_id sheet, int count) {
    // Clicks and changes of text in the fields arrive at the page, which reports itself to the
    // sheet as changed and then passes the message on.
    const window_id page = os_create_window({.kind = window_kind::plain, .parent = sheet}, [](message& m) {
        if (m.is<msg::clicked>() || m.is<msg::text_changed>()) sheet_note_change(m.to);
        return m.pass();
    });
    // Measures come from the font and the scaling, so the page grows with them. With a font 16
    // high a line is 32, and a field starts 4 below its top and is 24 high, which centres it.
    const int line = os_usual_font()->metrics().height * 2, width = win_dpi_scale_always(160);
    for (int i = 0; i < count; ++i) {
        const std::u32string letter(1, char32_t('a' + i));
        os_create_window({.kind = window_kind::plain,
                          .parent = page,
                          .place = rect::at({line, line * i}, {width / 2, line}),
                          .text = U"&" + letter + U" field",
                          .visible = true},
                         [](message& m) {
                             // The caption is painted from the window's own text and style. With
                             // mnemonics on, the & marks the letter after it instead of being
                             // drawn.
                             return m.handle([&](msg::paint& it) {
                                 it.on.text(os_client_rect(m.to), os_text(m.to), os_text_style(m.to),
                                            {.down = alignment::centre, .mnemonics = true});
                             });
                         });
        // The captions count as children too, so the fields get the numbers 2, 4, 6 and so on.
        add(page, i % 2 ? window_kind::check_box : window_kind::line_edit,
            rect::at({line + width / 2, line * i + line / 8}, {width, line * 3 / 4}), letter);
    }
    return page;
}

// The sheet calls create and apply after the inner function page has returned, so those two
// capture the title and the number of fields by value.
void open_sheet(window_id owner) {
    const auto page = [](std::u32string title, int fields) {
        return sheet_page{.title = title,
                          .create = [=](window_id sheet) { return make_page(sheet, fields); },
                          .apply = [=] { return say("applied", ascii(title)), true; }};
    };
    sheet_open({.title = U"Sheet",
                .owner = owner,
                .page_size = {win_dpi_scale_always(360), win_dpi_scale_always(220)},
                .pages = {page(U"&General", 4), page(U"&Keys", 2), page(U"&Colours", 3)},
                .closed = [] { say("sheet closed"); }});
}

// The tab row is data kept with the window, fetched anew for each message, so one procedure can
// serve several such windows.
reply tabs_procedure(message& m) {
    tab_row& tabs = os_data<tab_row>(m.to);
    // The tabs are handed over whole each time, together with the chosen one, and the window is
    // then marked for redrawing, since arranging alone does not paint.
    const auto arrange = [&](int chosen) {
        tabs.arrange({.bounds = os_client_rect(m.to), .face = os_usual_font()},
                     {{1, U"First"}, {2, U"Second", square(0xC03020)}, {3, U"Third"}}, chosen);
        os_invalidate(m.to);
    };
    // The tab row sees each message first, and what it takes goes no further.
    if (tabs.serve(m)) return 0;
    if (m.is<msg::sized>()) arrange(1);
    // tab_at gives 0 for a place beside the tabs, so the numbers of the tabs begin at 1.
    if (const auto* const press = m.as<msg::mouse_down>())
        if (const int tab = tabs.tab_at(press->at)) say("tab", tab), arrange(tab);
    return m.pass();
}

// Puts the tools at the top and the status strip at the bottom, then lays out the panes between.
// The strips have to be placed first, because split_layout works in the free area that the form
// reads from their positions.
void lay_out_parts(window_id form, window_id tools, window_id status) {
    const rect all = os_client_rect(form);
    // The tools' height is asked for the present width, as it can depend on how much fits in a
    // row.
    const int top = strip_thickness(tools, all.width()), bottom = all.bottom - strip_status_height(status);
    os_place_window(tools, {0, 0, all.right, top});
    os_place_window(status, {0, bottom, all.right, all.bottom});
    split_layout(form);
}

int show_parts() {
    evt_start_pump();
    // The form's procedure uses both strips, yet they need the form as their parent. The variables
    // therefore come first and are filled in once the form exists.
    static window_id tools, status;
    static bool wraps = false;
    const window_id form = os_create_window(
        {.kind = window_kind::plain,
         .place = rect::at({100, 100}, {win_dpi_scale_always(560), win_dpi_scale_always(380)}),
         .text = U"Parts"},
        [](message& m) {
            return m.handle([&](msg::sized&) { lay_out_parts(m.to, tools, status); },
                            [&](split_msg::free_area& area) {
                                // The answer to the split layout: the full width, from the lower
                                // edge of the tools to the upper edge of the status strip.
                                const rect all = os_client_rect(m.to);
                                area.is = {0, os_window_rect(tools).bottom, all.right, os_window_rect(status).top};
                            },
                            [&](strip_msg::tool_chosen& tool) {
                                say("tool", tool.id);
                                if (tool.id == part::wrap) strip_press_tool(tools, part::wrap, wraps = !wraps);
                                if (tool.id == part::sheet) open_sheet(m.to);
                                // One character is enough for the number because the tool ids go
                                // up to 9; tool 4 gives the digit 4.
                                strip_set_status(status, part::middle,
                                                 U"The last tool was number " +
                                                     std::u32string(1, char32_t('0' + tool.id)));
                            },
                            [&](strip_msg::status_pressed& field) { say("status", field.id); });
        });
    // Without a window the state of the display is printed and the result is still 0, so a run on
    // a machine without a display does not count as failed.
    if (form == window_id::none) return say("no window", int(os_display())), 0;
    const menu commands = make_commands();
    // The line edit is created as a child of the form and handed to the strip as a tool. The last
    // tool is disabled, so its id 9 should not turn up among the printed ones.
    tools = strip_create_tools(
        form,
        {{.id = part::cut, .tip = U"Cut", .picture = square(0x2050C0)},
         {.id = part::wrap, .kind = tool_kind::check, .caption = U"&Wrap", .picture = square(0x20A040), .down = true},
         {.kind = tool_kind::separator},
         {.id = part::find, .kind = tool_kind::drop_down, .caption = U"Find", .drops = commands},
         {.kind = tool_kind::control,
          .control = add(form, window_kind::line_edit,
                         {0, 0, win_dpi_scale_always(90), os_usual_font()->metrics().height + 8})},
         {.kind = tool_kind::separator},
         {.id = part::sheet, .caption = U"Sheet...", .picture = square(0xC03020)},
         {.id = 9, .caption = U"Never", .picture = square(0xC03020), .enabled = false}});
    status =
        strip_create_status(form, {{.id = part::state, .text = U"Ready"},
                                   {.id = part::middle, .text = U"A text that gives its room first", .stretches = true},
                                   {.id = part::position, .text = U"12:40", .columns = 8, .stands_out = true}});
    split_install(form);
    // This first layout needs both strips and the installed split, so it cannot come earlier.
    // Later ones follow from the form's change of size.
    lay_out_parts(form, tools, status);
    // Both panes are created with an empty place, since the split gives them theirs.
    const window_id list = add(form, window_kind::list, {}),
                    tabs = add(form, window_kind::plain, {}, {}, tabs_procedure);
    os_control<list_control>(list)->set_items({U"one", U"two", U"three"});
    split_insert(form,
                 {.bar = {.id = 1}, .position = win_dpi_scale_always(150), .in = {}, .first = list, .second = tabs});
    os_show_window(form);
    while (os_is_window(form)) os_wait_and_dispatch({}, -1);
    // When the display does not close, the process ends here without running the destructors of
    // static objects, which could still reach for it.
    if (!os_close_display()) _Exit(0);
    return 0;
}

// Long, in all colours, with combining marks and characters of other fonts.
struct sample_text final : edited_source {
    edited_text own;
    // pane_create takes the source, so the window is known only afterwards and show_text fills it
    // in.
    window_id pane = window_id::none;

    sample_text() : edited_source(own) {
        // The text is built as one string and split into lines in a single step, not line by line
        // into the document.
        constexpr int lines = 100'000;
        std::u32string all;
        for (int i = 0; i < lines; ++i)
            all +=
                U"      r←⍵{⍺+/⍵}⍳⍴⌽'text' ⍝ é e\u0301 😀 and a comment that goes on beyond the edge of the window\n";
        ed_install_lines(own, lines_from_text(all));
    }
    // A positive code is a character to type, and others are commands, of which only a move down
    // is served. The pane is redrawn from its first row, as a typed line end shifts what lies
    // below.
    void key(key_code code) override {
        if (code > 0) ed_type_char(own, char32_t(code));
        if (code == keycmd::down_character) ed_move(own, cursor_move::down);
        win_invalidate_from_row(pane, 0);
    }
    // The base class changes the selection first, and the redraw then shows the new state; scroll
    // keeps the same order.
    void select(const text_selection& wanted) override {
        edited_source::select(wanted);
        win_invalidate_from_row(pane, 0);
    }
    void scroll(direction along, scroll_action action, int proposed) override {
        edited_source::scroll(along, action, proposed);
        win_invalidate_from_row(pane, 0);
    }
    void colour_line(int line, text_range, coloured_line& row) const override {
        constexpr int first = int(colour_class::plain), kinds = 20;
        for (std::size_t i = 0; i < row.text.size(); ++i)
            row.colours.push_back(colour_class(first + (line + int(i) / 4) % kinds));
        row.rest = colour_class::background;
    }
};

// The pane and this function share the sample, so it is still there for the loop to ask about its
// window after the pane has closed.
int show_text() {
    const auto sample = std::make_shared<sample_text>();
    sample->pane = pane_create({.place = {100, 100, 900, 600},
                                .style = {.horizontal_bar = true, .vertical_bar = true},
                                .text = U"Text",
                                .visible = true},
                               sample);
    while (os_is_window(sample->pane)) os_wait_and_dispatch({}, -1);
    return os_close_display() ? 0 : 1;
}

} // namespace

// The first argument chooses the text pane or the parts. Any other argument, or none, shows the
// gallery of controls.
int main(int count, char** words) {
    if (count > 1 && words[1] == std::string_view("text")) return show_text();
    if (count > 1 && words[1] == std::string_view("parts")) return show_parts();
    // The form has a vertical bar of its own, whose messages name the form as their sender;
    // form_procedure tells it from the scroll bar control by that.
    const window_id form = os_create_window({.kind = window_kind::plain,
                                             .place = rect::at({100, 100}, {524, 350}),
                                             .style = {.vertical_bar = true},
                                             .text = U"Gallery"},
                                            form_procedure);
    if (form == window_id::none) return say("no window", int(os_display())), 0;
    add_controls(form);
    os_scroll_bar(form, direction::vertical)->set_range({0, 50, 10});
    os_set_menu_bar(form, std::make_shared<menu_items>(0, std::vector<menu_item>{{0, U"&File", make_commands()}}));
    os_show_window(form);
    // Prints where the upper left corner of the client area lies on the screen. A test can add it
    // to the places in add_controls to know where to point.
    const point client = os_to_screen(form, {});
    say("client", client.x, client.y);
    while (os_is_window(form)) {
        os_wait_and_dispatch({}, -1);
        // A box closed without a choice gives -1. The handle is reset after printing, so that an
        // answer is reported once and not again after the next message.
        if (question && question->ended)
            say("answer", question->choice ? question->choice->button : -1), question.reset();
        // As with the question, but the choice holds a list of paths, of which the first is
        // printed with its other characters as numbers.
        if (file && file->ended) say("file", file->choice ? ascii(file->choice->paths.at(0)) : "none"), file.reset();
        if (font_question && font_question->ended) font_question.reset();
    }
    // The form is gone by now, and the state of the display is printed before it is closed.
    say("gone", int(os_display()));
    if (!os_close_display()) _Exit(0);
}
