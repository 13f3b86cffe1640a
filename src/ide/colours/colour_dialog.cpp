/*
 * Runs the dialog in which colour schemes are chosen, edited, saved, deleted and given a hot key.
 * Edits go to a working copy in the dialog's state, and show_colours carries that copy to the
 * samples, buttons and boxes. Apply, or OK while Apply is enabled, saves a changed scheme, writes
 * the settings and puts them in force. Saving under a new name, deleting and hot keys take effect
 * in the store without waiting for Apply. The page shown in the sample pane decides which elements
 * the list offers, so row numbers hold for that page only.
 */
#include "ide/colours/colour_dialog.h"

#include "ide/colours/sample_pane.h"
#include "ide/colours/scheme_keys.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/dialogs/small_dialogs.h"
#include "parts/dialogs/guided_keys.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/pickers/colour_button.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

#include <algorithm>

namespace zalvor {

namespace {

// Of the boxes that ask before colours are lost.
const std::u32string title_of_loss = std::u32string(product_title) + U" Colours";

enum : int {
    ok = dialog_button::ok,
    cancel = dialog_button::cancel,
    apply,
    scheme_list,
    key_field,
    save_as,
    delete_scheme,
    samples,
    ink_button,
    italic_box,
    bold_box,
    ground_button,
    element_list,
    session_list,
    single_ground,
    in_editor,
    in_tracer,
    in_session,
    only_current_line,
    element_status,
    colour_status,
};

struct settings_box {
    int id;
    std::int32_t bit;
};
// Read in both directions: the bits tick the boxes when the dialog opens, and the ticked boxes
// give the bits on Apply.
constexpr settings_box settings_boxes[] = {{in_editor, colouring::editor},
                                           {in_tracer, colouring::tracer},
                                           {in_session, colouring::session_input},
                                           {only_current_line, colouring::only_current_line}};

struct colour_dialog {
    colour_set colours, stored; // as they are here, and as the scheme has them
    std::u32string scheme;
    // Points into the list of ide_scheme_elements and is compared by address. Null while nothing
    // is selected, as before the first page is shown or after a click on a sample that belongs to
    // no listed element.
    const scheme_element* element = nullptr;
};
// There is one such dialog at a time. The number stays here after closing, so whether it is open
// has to be asked with os_is_window.
window_id open_dialog = window_id::none;

colour_dialog& state_of(window_id dialog) { return os_data<colour_dialog>(dialog); }

bool ask(window_id dialog, const std::u32string& title, std::u32string text) {
    return dlg_message_box(dialog, {.caption = title,
                                    .text = std::move(text),
                                    .buttons = box_buttons::yes_no,
                                    .icon = box_icon::question}) == box_result::yes;
}
void tell(window_id dialog, std::u32string text) {
    dlg_message_box(dialog, {.caption = schemes_caption, .text = std::move(text), .icon = box_icon::warning});
}

// Lists.

void ide_scheme_fill_combo(window_id dialog, int id, const std::u32string& chosen) {
    const std::vector<std::u32string> names = ide_scheme_names();
    os_control<list_control>(dlg_item(dialog, id))->set_items(names);
    // A name that is not in the list, such as that of a deleted scheme, leaves the list without a
    // choice.
    const auto found = std::ranges::find(names, chosen);
    dlg_choose(dialog, id, found == names.end() ? -1 : int(found - names.begin()));
}

std::u32string chosen_text(window_id dialog, int id) {
    const int chosen = dlg_chosen(dialog, id);
    return chosen < 0 ? U"" : os_control<list_control>(dlg_item(dialog, id))->item(chosen);
}

// The order is that of the rows in the element list, so a row number is an index into this result
// as long as the page is the same. Elements without a label are not offered.
std::vector<const scheme_element*> elements_of(scheme_page page) {
    std::vector<const scheme_element*> elements;
    for (const scheme_element& e : ide_scheme_elements())
        if (e.page == page && !e.label.empty()) elements.push_back(&e);
    return elements;
}

// What shows.

void mark_changed(window_id dialog, bool now = true) {
    dlg_enable_item(dialog, apply, now);
    dlg_set_text(dialog, ok, now ? U"&OK" : U"C&lose");
}

// The colour 0x1A7034 gives "26:112:52". The colon is put before the second and third part, when
// the text is no longer empty.
std::u32string numbers_of(colour c) {
    std::u32string text;
    for (const int part : {c.red, c.green, c.blue})
        for (const char digit : (text.empty() ? "" : ":") + std::to_string(part)) text += char32_t(digit);
    return text;
}

// The element need not be the selected one: the pointer may just be over it. With an ink and a
// ground the text reads like "26:112:52 on 255:255:255"; with one of them, that one stands alone.
void ide_colours_status(window_id dialog, const scheme_element* element) {
    const class_colours is = element ? state_of(dialog).colours[element->of] : class_colours{};
    std::u32string numbers;
    if (element && element->has_ink) numbers = numbers_of(is.ink);
    if (element && element->has_ground) numbers += (numbers.empty() ? U"" : U" on ") + numbers_of(is.ground);
    dlg_set_text(dialog, element_status, element ? U"Colour for " + std::u32string(element->label) : U"");
    dlg_set_text(dialog, colour_status, numbers);
}

void ide_colours_select_row(window_id dialog, const scheme_element* element) {
    colour_dialog& state = state_of(dialog);
    // Stored first, since later changes of colour and style go to this element. Null is allowed:
    // it disables the buttons and style boxes and clears what they show.
    state.element = element;
    const bool has_ink = element && element->has_ink, has_ground = element && element->has_ground;
    for (const int id : {ink_button, italic_box, bold_box}) dlg_enable_item(dialog, id, has_ink);
    dlg_enable_item(dialog, ground_button, has_ground);
    const class_colours is = element ? state.colours[element->of] : class_colours{};
    ctl_colour_button_set_colour(dlg_item(dialog, ink_button), is.ink);
    ctl_colour_button_set_colour(dlg_item(dialog, ground_button), is.ground);
    dlg_check(dialog, italic_box, is.style & text_attribute::italic);
    dlg_check(dialog, bold_box, is.style & text_attribute::bold);
    const auto listed = elements_of(ide_sample_page(dlg_item(dialog, samples)));
    // Null or an element of another page is not found, and the list then shows no choice.
    const auto place = std::ranges::find(listed, element);
    dlg_choose(dialog, element_list, place == listed.end() ? -1 : int(place - listed.begin()));
    ide_colours_status(dialog, element);
}

void show_colours(window_id dialog) {
    const colour_dialog& state = state_of(dialog);
    ide_show_samples(dlg_item(dialog, samples), state.colours);
    // Selecting the same element again brings the buttons, style boxes and numbers up to date with
    // the colours.
    ide_colours_select_row(dialog, state.element);
    // Whether there is a single ground is not stored anywhere but read from the colours, so this
    // may tick or untick the box after any change.
    dlg_check(dialog, single_ground, ide_single_ground(state.colours, scheme_page::syntax).has_value());
}

void ide_colours_show_page(window_id dialog) {
    const scheme_page page = ide_sample_page(dlg_item(dialog, samples));
    std::vector<std::u32string> labels;
    for (const scheme_element* e : elements_of(page)) labels.emplace_back(e->label);
    // The list is filled before the selection below, which chooses a row in it.
    os_control<list_control>(dlg_item(dialog, element_list))->set_items(labels);
    for (const int id : {single_ground, in_editor, in_tracer, in_session, only_current_line})
        dlg_show_item(dialog, id, page == scheme_page::syntax);
    // A page starts with its first element, so it has to have at least one with a label.
    ide_colours_select_row(dialog, elements_of(page).front());
}

// Both items concern the session's input line or scheme and can be used only while Session Input
// is ticked.
void follow_session_box(window_id dialog) {
    for (const int id : {only_current_line, session_list}) dlg_enable_item(dialog, id, dlg_checked(dialog, in_session));
}

// What the user does.

void ide_colours_set_colour(window_id dialog, colour chosen, colour class_colours::* part) {
    colour_dialog& state = state_of(dialog);
    if (!state.element) return;
    // With the single ground ticked, a new ground for one syntax element goes to the whole page.
    // Searched text is the exception: its ground is what makes it stand out, so it is changed
    // alone. The box is read here, before show_colours sets it anew.
    const bool is_for_all = part == &class_colours::ground && state.element->page == scheme_page::syntax &&
                            state.element->of != colour_class::searched && dlg_checked(dialog, single_ground);
    state.colours[state.element->of].*part = chosen;
    if (is_for_all) ide_set_single_ground(state.colours, scheme_page::syntax, chosen);
    show_colours(dialog);
    mark_changed(dialog);
}

void change_style(window_id dialog, int box, std::uint32_t bit) {
    colour_dialog& state = state_of(dialog);
    if (!state.element) return;
    std::uint32_t& style = state.colours[state.element->of].style;
    // The click has been passed on already, so the box shows its new state. Other style bits are
    // kept.
    style = dlg_checked(dialog, box) ? style | bit : style & ~bit;
    show_colours(dialog);
    mark_changed(dialog);
}

void change_single_ground(window_id dialog) { // the box has its new state
    colour_dialog& state = state_of(dialog);
    // Ticking overwrites the separate grounds, so the user is asked first. After a No the box is
    // unticked again and nothing counts as changed.
    if (dlg_checked(dialog, single_ground)) {
        if (!ask(dialog, title_of_loss,
                 U"Using a single background color will delete all background information from the current "
                 U"scheme.\n\nContinue?"))
            return dlg_check(dialog, single_ground, false);
        ide_set_single_ground(state.colours, scheme_page::syntax, state.colours[colour_class::background].ground);
        show_colours(dialog);
    }
    // Unticking changes no colour, it only lets the next ground be set for one element. The
    // colours are not shown anew here, because show_colours would find the grounds still alike and
    // tick the box again.
    mark_changed(dialog);
}

void ide_colours_load_selected(window_id dialog, const std::u32string& name) {
    colour_dialog& state = state_of(dialog);
    const auto loaded = ide_scheme_load(name);
    // The state is untouched up to here, so after a failure the scheme before stays in the dialog.
    if (!loaded) return tell(dialog, U"There is an error with the selected scheme");
    state.scheme = name;
    // Both copies start equal; a later difference between them means that the scheme has been
    // edited.
    state.colours = state.stored = *loaded;
    ctl_hotkey_set(dlg_item(dialog, key_field), ide_hotkey_of(name));
    dlg_enable_item(dialog, delete_scheme, ide_scheme_is_own(name));
    show_colours(dialog);
}

// The field belongs to the scheme in the state, so this has to run before another scheme is
// loaded. A key is stored if it differs from the present one and the check for conflicts lets it
// through.
void keep_hotkey(window_id dialog) {
    const std::u32string& scheme = state_of(dialog).scheme;
    const keystroke wanted = ctl_hotkey_get(dlg_item(dialog, key_field));
    if (!scheme.empty() && wanted != ide_hotkey_of(scheme) && ide_hotkey_check_conflict(dialog, scheme, wanted))
        ide_hotkey_store(scheme, wanted);
}

void choose_scheme(window_id dialog) {
    // Loading replaces both the scheme's name and the key in the field, so a key just typed for
    // the old scheme would be lost if this came later.
    keep_hotkey(dialog);
    ide_colours_load_selected(dialog, chosen_text(dialog, scheme_list));
    mark_changed(dialog);
}

// A built-in scheme that was only chosen stays built in, and so goes on following the desktop.
void ide_colours_apply_dialog(window_id dialog) {
    colour_dialog& state = state_of(dialog);
    // If saving fails, the stored colours stay as they were, the two still differ, and the next
    // Apply tries again.
    if (!state.scheme.empty() && state.colours != state.stored && ide_scheme_save(state.scheme, state.colours))
        state.stored = state.colours;
    keep_hotkey(dialog);
    // Starts from nothing, so an unticked box clears its bit.
    std::int32_t settings = 0;
    for (const settings_box& box : settings_boxes)
        if (dlg_checked(dialog, box.id)) settings |= box.bit;
    cfg_set_int("Colours\\Settings", settings);
    cfg_set_string("Colours\\SessionSchemeName", utf8_from_utf32(chosen_text(dialog, session_list)));
    cfg_set_string("Colours\\SchemeName", utf8_from_utf32(state.scheme));
    // Saving may just have given a built-in scheme a form of the user's own, which can be deleted.
    dlg_enable_item(dialog, delete_scheme, ide_scheme_is_own(state.scheme));
    // From here OK reads "Close" and no longer applies anything, until the next change.
    mark_changed(dialog, false);
    ide_colours_apply();
}

// "a=b" and "#1" are refused, but "a#1" is allowed, as the # matters at the start only.
bool is_possible_name(const std::u32string& name) {
    return !name.empty() && name.find_first_of(U"\\=\n") == name.npos && !name.starts_with(U'#');
}

void ide_colours_save_as(window_id dialog) {
    text_request request{
        .caption = schemes_caption, .prompt = U"Enter new scheme name", .text = state_of(dialog).scheme};
    // The dialog may have been closed while the name was being asked for.
    if (!ide_text_dialog(dialog, request) || !os_is_window(dialog)) return;
    if (!is_possible_name(request.text))
        return tell(dialog, U"A name has characters, but neither \\ nor = among them.");
    // The question is for schemes of the user's own. Saving under a built-in name for the first
    // time overwrites nothing of the user's and needs none.
    if (ide_scheme_is_own(request.text) &&
        !ask(dialog, schemes_caption,
             U"ColorScheme " + request.text + U" already exists. Do you want to overwrite it?"))
        return;
    colour_dialog& state = state_of(dialog);
    if (!ide_scheme_save(request.text, state.colours)) return;
    state.scheme = request.text;
    state.stored = state.colours;
    ide_scheme_fill_combo(dialog, scheme_list, state.scheme);
    // The chosen text is read before the list is filled anew, as the new name may shift the rows.
    ide_scheme_fill_combo(dialog, session_list, chosen_text(dialog, session_list));
    // The state has the new name by now, so the key in the field is offered to the new scheme and
    // not to the one it was copied from.
    keep_hotkey(dialog);
    dlg_enable_item(dialog, delete_scheme, true);
    // The scheme has been saved, but it is put in force by Apply.
    mark_changed(dialog);
}

// Where the deleted scheme was in force, `next` is from now on. That may have the same name: the user's form of a
// built-in scheme has gone, and the built-in one is back.
void replace_deleted_scheme(const std::u32string& name, const std::u32string& next) {
    // Editor and session may each use the deleted scheme, so both settings are looked at. A
    // setting with another name is left alone.
    for (const char* const setting : {"Colours\\SchemeName", "Colours\\SessionSchemeName"})
        if (cfg_read_store(settings_store::user, setting) == utf8_from_utf32(name))
            cfg_set_string(setting, utf8_from_utf32(next));
    ide_colours_apply();
}

void ide_colours_delete(window_id dialog) {
    // A copy, since loading the next scheme below changes the name in the state.
    const std::u32string name = state_of(dialog).scheme;
    if (!ask(dialog, title_of_loss, U"Are you sure you want to delete color scheme " + name + U"?")) return;
    ide_scheme_delete(name);
    const std::vector<std::u32string> left = ide_scheme_names();
    // If the name is still listed, its built-in form has come back and stays chosen; otherwise the
    // first scheme left takes over.
    const std::u32string next = std::ranges::count(left, name) ? name : left.front();
    replace_deleted_scheme(name, next);
    ide_scheme_fill_combo(dialog, session_list, chosen_text(dialog, session_list));
    ide_scheme_fill_combo(dialog, scheme_list, next);
    ide_colours_load_selected(dialog, next);
    mark_changed(dialog);
}

void click(window_id dialog, int id) {
    switch (id) {
    case apply: return ide_colours_apply_dialog(dialog);
    case save_as: return ide_colours_save_as(dialog);
    case delete_scheme: return ide_colours_delete(dialog);
    case italic_box: return change_style(dialog, id, text_attribute::italic);
    case bold_box: return change_style(dialog, id, text_attribute::bold);
    case single_ground: return change_single_ground(dialog);
    // This box also enables or disables the two items that depend on it, and then counts as a
    // change like the others.
    case in_session: follow_session_box(dialog); [[fallthrough]];
    case in_editor:
    case in_tracer:
    case only_current_line: return mark_changed(dialog);
    default: return;
    }
}

void choose(window_id dialog, int id) {
    if (id == scheme_list) choose_scheme(dialog);
    if (id == session_list) mark_changed(dialog);
    if (id == element_list) {
        // The list was filled from the same page, so its row number fits this result.
        const auto listed = elements_of(ide_sample_page(dlg_item(dialog, samples)));
        ide_colours_select_row(dialog, listed[dlg_chosen(dialog, id)]);
    }
}

// Null if no class is given, or if the class is not among the labelled elements of the page shown.
const scheme_element* element_of(window_id dialog, std::optional<colour_class> of) {
    for (const scheme_element* e : elements_of(ide_sample_page(dlg_item(dialog, samples))))
        if (of && e->of == *of) return e;
    return nullptr;
}

reply ide_colours_dialog_proc(message& m) {
    const window_id dialog = m.to;
    return m.handle(
        [&](msg::clicked& it) {
            const int id = os_window_number(it.from);
            // Applied before the click is passed on, because that may close the dialog and take
            // its state along. Without a change OK only closes.
            if (id == ok && os_is_enabled(dlg_item(dialog, apply))) ide_colours_apply_dialog(dialog);
            const reply given = m.pass();
            // Apart from OK and Cancel the dialog is still there, and the boxes have their new
            // state by now.
            if (os_is_window(dialog)) click(dialog, id);
            return given;
        },
        [&](msg::selection_changed& it) { choose(dialog, os_window_number(it.from)); },
        [&](msg::text_changed& it) {
            if (os_window_number(it.from) == key_field) mark_changed(dialog);
        },
        [&](msg::colour_picked& it) {
            const bool is_ink = os_window_number(it.from) == ink_button;
            ide_colours_set_colour(dialog, it.chosen, is_ink ? &class_colours::ink : &class_colours::ground);
        },
        [&](msg::unguided_key& key) -> reply {
            const int by = keys_turn_pages(key.press);
            if (by != 0) ide_turn_samples(dlg_item(dialog, samples), by);
            // The answer tells whether the key was used to turn a page.
            return by != 0;
        },
        [&](msg::sample_page_turned&) { ide_colours_show_page(dialog); },
        [&](msg::sample_clicked& it) { ide_colours_select_row(dialog, element_of(dialog, it.of)); },
        [&](msg::sample_pointed_at& it) {
            // While the pointer is over no listed element, the status goes back to the selected
            // one.
            const scheme_element* const pointed_at = element_of(dialog, it.at);
            ide_colours_status(dialog, pointed_at ? pointed_at : state_of(dialog).element);
        });
}

dialog_item drop_list(int id) { return item::choice(id, {}).sized(20); }
dialog_item check_box(int id, std::u32string text) { return item::of(item_kind::check_box, id, std::move(text)); }

dialog_table colours_table() {
    // The sample pane is a window of its own kind, made by the given function. It takes the room
    // that is left when the dialog grows.
    dialog_item sample{.kind = item_kind::window, .id = samples, .grows = true, .make = ide_make_sample_pane};
    const dialog_item element = item::column(
        {item::grid({item::pair(U"&Element", drop_list(element_list)),
                     item::pair(U"&Foreground", item::of(item_kind::colour_button, ink_button).sized(8)),
                     item::pair(U"&Background", item::of(item_kind::colour_button, ground_button).sized(8))}),
         item::row({check_box(bold_box, U"Bold"), check_box(italic_box, U"Italic")}),
         check_box(single_ground, U"Single Back&ground"), check_box(in_editor, U"Function Editor"),
         check_box(in_tracer, U"Function &Tracer"), check_box(in_session, U"Session &Input"),
         check_box(only_current_line, U"Only current input line"), item::label(U"S&ession Colour Scheme"),
         drop_list(session_list)});
    return {.title = schemes_caption,
            .contents =
                item::column({item::row({item::label(U"&Scheme"), drop_list(scheme_list), item::label(U"Hot&key"),
                                         item::of(item_kind::hot_key, key_field).sized(20),
                                         item::button(save_as, U"Save &As"), item::button(delete_scheme, U"&Delete")}),
                              item::of(item_kind::separator, 0), item::row({sample, element}),
                              item::row({item::of(item_kind::label, element_status).sized(34),
                                         item::of(item_kind::label, colour_status).sized(34), dialog_item{},
                                         item::ok(U"&OK"), item::cancel(), item::button(apply, U"A&pply")})}),
            .remembered_as = "ColoursDialog",
            .first_focus = scheme_list};
}

} // namespace

void ide_colours_dialog(window_id owner) {
    // A second call brings the open dialog to the front and keeps what has been edited there.
    if (os_is_window(open_dialog)) return os_activate(open_dialog);
    open_dialog = dlg_open(owner, colours_table(), ide_colours_dialog_proc);
    if (open_dialog == window_id::none) return;
    const std::u32string stored = utf32_from_utf8(cfg_read_store(settings_store::user, "Colours\\SchemeName"));
    // An empty or unknown name in the settings cannot be loaded, and the scheme that follows the
    // desktop is taken.
    const std::u32string scheme = ide_scheme_load(stored) ? stored : U"Colours"; // light or dark, as the desktop is
    ide_scheme_fill_combo(open_dialog, scheme_list, scheme);
    ide_scheme_fill_combo(open_dialog, session_list,
                          utf32_from_utf8(cfg_read_store(settings_store::user, "Colours\\SessionSchemeName")));
    for (const settings_box& box : settings_boxes) dlg_check(open_dialog, box.id, ide_colour_settings() & box.bit);
    // The colours have to be there before the page is shown, as selecting its first element reads
    // them.
    ide_colours_load_selected(open_dialog, scheme);
    ide_colours_show_page(open_dialog);
    follow_session_box(open_dialog);
    // Comes last, so that nothing marked as changed while the dialog was being filled counts as
    // the user's doing.
    mark_changed(open_dialog, false);
}

} // namespace zalvor
