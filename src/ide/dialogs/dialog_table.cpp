#include "ide/dialogs/dialog_table.h"

#include "ide/dialogs/apl_field.h"
#include "ide/dialogs/dialog_layout.h"
#include "ide/dialogs/dialog_letters.h"
#include "ide/dialogs/folder_list.h"
#include "ide/dialogs/key_field.h"
#include "ide/dialogs/number_fields.h"
#include "parts/dialogs/guided_keys.h"
#include "parts/event_pump.h"
#include "parts/kept_places.h"
#include "parts/pickers/colour_button.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"

#include <optional>

namespace zalvor {

namespace {

using enum item_kind;

struct filled_window { // the data of each window that holds items
    laid_item root;
    int margin = 0;
};

struct open_dialog {
    guided_buttons buttons;
    std::string remembered_as;
    std::shared_ptr<std::optional<int>> result = std::make_shared<std::optional<int>>();
};

template <class Visit> void for_each_item(laid_item& item, const Visit& visit) {
    visit(item);
    for (laid_item& one : item.inside) for_each_item(one, visit);
}

laid_item* find_in(laid_item& item, const auto& test) {
    if (test(item)) return &item;
    for (laid_item& one : item.inside)
        if (laid_item* const found = find_in(one, test)) return found;
    return nullptr;
}

laid_item* item_in(window_id filled, int id) {
    filled_window* const of = os_find_data<filled_window>(filled);
    return of ? find_in(of->root, [=](const laid_item& item) { return item.plan.id == id && id != 0; }) : nullptr;
}

// Windows.

struct label_wraps {}; // the data of one that is wider than its place may be

reply label_procedure(message& m) {
    return m.handle(
        [&](msg::paint& paint) {
            const bool wraps = os_find_data<label_wraps>(m.to);
            paint.on.text(os_client_rect(m.to), os_text(m.to), os_text_style(m.to),
                          {.down = alignment::centre, .wrap = wraps, .mnemonics = true});
        },
        [&](msg::text_set&) { os_invalidate(m.to); }, [&](msg::enabled&) { os_invalidate(m.to); });
}

reply separator_procedure(message& m) {
    return m.handle([&](msg::paint& paint) {
        const rect all = os_client_rect(m.to);
        paint.on.fill({all.left, all.top, all.right, all.top + 1}, os_system_colour(system_colour::window_frame));
    });
}

std::optional<window_kind> stock_kind(item_kind kind) {
    switch (kind) {
    case button: return window_kind::push_button;
    case check_box: return window_kind::check_box;
    case radio_button: return window_kind::radio_button;
    case field:
    case apl_field:
    case number_field: return window_kind::line_edit;
    case text_area: return window_kind::text_edit;
    case list: return window_kind::list;
    case drop_list: return window_kind::drop_list;
    case drop_edit: return window_kind::drop_edit;
    case list_view: return window_kind::list_view;
    case tree_view: return window_kind::tree_view;
    default: return {};
    }
}

window_id make_plain(window_id parent, const dialog_item& plan, procedure how) {
    return os_create_window(
        {.kind = window_kind::plain, .parent = parent, .id = plan.id, .text = plan.text, .visible = true},
        std::move(how));
}

font heading_font(window_id of) {
    font_plan plan = os_text_style(of).face->plan();
    plan.weight = font_plan::bold;
    return os_make_font(plan);
}

window_id make_window(window_id parent, const dialog_item& plan) {
    if (const auto kind = stock_kind(plan.kind))
        return os_create_window({.kind = *kind, .parent = parent, .id = plan.id, .text = plan.text, .visible = true},
                                {});
    switch (plan.kind) {
    case label: {
        const window_id made = make_plain(parent, plan, label_procedure);
        if (plan.wide != 0) os_data<label_wraps>(made);
        return made;
    }
    case separator: return make_plain(parent, plan, separator_procedure);
    case group: {
        const window_id caption = make_plain(parent, plan, label_procedure);
        os_set_font(caption, heading_font(parent));
        return caption;
    }
    case hot_key: return dlg_make_key_field(parent, plan.id);
    case colour_button: {
        const window_id made = make_plain(parent, plan, ctl_colour_button_proc);
        keys_make_stop(made);
        return made;
    }
    case folder_list: return dirlist_create(parent, plan.id);
    case window: return plan.make(parent, plan.id);
    default: return window_id::none;
    }
}

void finish_window(laid_item& item) {
    const dialog_item& plan = item.plan;
    if (plan.kind == apl_field) ide_edit_subclass(item.window);
    if (plan.kind == number_field) dlg_only_numbers(item.window, typed_number::whole);
    if (auto* const choices = os_control<list_control>(item.window); choices && !plan.choices.empty())
        choices->set_items(plan.choices);
    if (!plan.enabled) os_enable_window(item.window, false);
}

laid_item make_items(window_id parent, const dialog_item& plan) {
    laid_item made{.plan = plan};
    made.plan.inside.clear();
    made.window = make_window(parent, plan);
    if (made.window != window_id::none) made.made = os_window_rect(made.window).size();
    finish_window(made);
    for (const dialog_item& one : plan.inside) made.inside.push_back(make_items(parent, one));
    made.shows = plan.shown;
    if (!plan.shown) for_each_item(made, [](laid_item& one) { os_hide_window(one.window); });
    return made;
}

// Buttons that end a dialog need no letter: Enter and Escape press them.
bool has_letter(const laid_item& item) {
    const item_kind kind = item.plan.kind;
    return kind == check_box || kind == radio_button || (kind == button && !item.plan.usual && !item.plan.cancels);
}

void mark_letters(laid_item& root) {
    std::vector<dialog_item*> marked;
    for_each_item(root, [&](laid_item& item) {
        if (has_letter(item)) marked.push_back(&item.plan);
        const bool is_pair = item.plan.kind == row && item.inside.size() > 1 && item.inside[0].plan.kind == label;
        if (is_pair) marked.push_back(&item.inside[0].plan);
    });
    std::vector<std::u32string*> captions;
    for (dialog_item* item : marked) captions.push_back(&item->text);
    dlg_mark_letters(captions);
    for_each_item(root, [](laid_item& item) {
        if (has_letter(item) || item.plan.kind == label) os_set_text(item.window, item.plan.text);
    });
}

// Values.

void show_value(const laid_item& item) {
    const auto& value = item.plan.value;
    if (auto* const text = std::get_if<std::u32string*>(&value)) os_set_text(item.window, **text);
    if (auto* const checked = std::get_if<bool*>(&value))
        os_control<button_control>(item.window)->set_checked(**checked);
    auto* const number = std::get_if<int*>(&value);
    if (!number) return;
    if (auto* const choices = os_control<list_control>(item.window)) return choices->select({**number});
    std::u32string digits;
    for (const char c : std::to_string(**number)) digits += char32_t(c);
    os_set_text(item.window, digits);
}

void keep_value(const laid_item& item) {
    const auto& value = item.plan.value;
    if (auto* const text = std::get_if<std::u32string*>(&value)) **text = os_text(item.window);
    if (auto* const checked = std::get_if<bool*>(&value))
        **checked = os_control<button_control>(item.window)->checked();
    auto* const number = std::get_if<int*>(&value);
    if (!number) return;
    if (auto* const choices = os_control<list_control>(item.window)) {
        const std::vector<int> chosen = choices->selected();
        **number = chosen.empty() ? -1 : chosen.front();
    } else {
        **number = dlg_number_in(os_text(item.window)).value_or(0);
    }
}

// What a click does by itself.

// The innermost group around a radio button: only one of those in it is chosen.
laid_item& group_of(laid_item& root, const laid_item& inside) {
    laid_item* innermost = &root;
    for_each_item(root, [&](laid_item& item) {
        const auto is_it = [&](const laid_item& one) { return &one == &inside; };
        if (item.plan.kind == group && find_in(item, is_it)) innermost = &item;
    });
    return *innermost;
}

void choose_radio(laid_item& root, const laid_item& clicked) {
    for_each_item(group_of(root, clicked), [&](const laid_item& item) {
        if (item.plan.kind == radio_button) os_control<button_control>(item.window)->set_checked(&item == &clicked);
    });
}

void end_by(window_id dialog, const dialog_item& button) {
    if (!button.cancels) for_each_item(os_data<filled_window>(dialog).root, [](laid_item& item) { keep_value(item); });
    dlg_end(dialog, button.id);
}

void click(window_id filled, window_id from) {
    laid_item& root = os_data<filled_window>(filled).root;
    const laid_item* const item = find_in(root, [=](const laid_item& one) { return one.window == from; });
    if (!item) return;
    auto* const button = os_control<button_control>(from);
    if (item->plan.kind == check_box) button->set_checked(!button->checked());
    if (item->plan.kind == radio_button) choose_radio(root, *item);
    if (item->plan.ends) end_by(filled, item->plan);
}

void lay_out(window_id filled) {
    filled_window* const of = os_find_data<filled_window>(filled);
    if (!of) return;
    dlg_measure(of->root);
    dlg_place(of->root, os_client_rect(filled).shrunk(of->margin));
}

reply filled_procedure(message& m) {
    return m.handle([&](msg::sized&) { lay_out(m.to); }, [&](msg::clicked& it) { click(m.to, it.from); });
}

// Dialogs.

bool grows(const laid_item& root) { return root.grows_across || root.grows_down; }

void place_dialog(window_id dialog, window_id owner) {
    const extent size = dlg_natural_size(dialog);
    const window_id around = os_top_level(owner);
    const rect middle_of = os_is_showing(around) ? os_window_rect(around) : os_screens().front().work_area;
    const rect room = os_screen_nearest(middle_of.centre()).work_area;
    const point corner = middle_of.centre() - rect::of(size).centre();
    os_place_window(dialog, rect::at({std::clamp(corner.x, room.left, std::max(room.left, room.right - size.width)),
                                      std::clamp(corner.y, room.top, std::max(room.top, room.bottom - size.height))},
                                     size));
    const bool is_fixed = !grows(os_data<filled_window>(dialog).root);
    os_set_size_limits(dialog, size, is_fixed ? size : extent{});
    const std::string& name = os_data<open_dialog>(dialog).remembered_as;
    if (name.empty() || !win_kept_place(name)) return;
    rect before = *win_kept_place(name);
    const bool fits = !is_fixed && before.width() >= size.width && before.height() >= size.height;
    if (!fits) before = rect::at(before.corner(), size); // the screen's resolution may be another one now
    if (os_screen_nearest(before.centre()).work_area.contains(before)) os_place_window(dialog, before);
}

void remember_place(window_id dialog) {
    const std::string& name = os_data<open_dialog>(dialog).remembered_as;
    if (!name.empty()) win_keep_place(os_window_rect(dialog), name);
}

reply dialog_procedure(message& m) {
    return m.handle([&](msg::destroying&) {
        remember_place(m.to);
        std::optional<int>& result = *os_data<open_dialog>(m.to).result;
        if (!result) result = dialog_button::none;
        m.pass();
    });
}

// No other window takes input while it lives, save those that open meanwhile.
class all_others_disabled {
  public:
    explicit all_others_disabled(window_id dialog) {
        for (const window_id window : os_top_level_windows())
            if (window != dialog && os_is_enabled(window) && os_window_kind(window) != window_kind::mailbox)
                disabled.push_back(window);
        for (const window_id window : disabled) os_enable_window(window, false);
    }
    ~all_others_disabled() {
        for (const window_id window : disabled) os_enable_window(window, true);
    }

  private:
    std::vector<window_id> disabled;
};

} // namespace

void dlg_fill(window_id plain, const dialog_item& contents, bool has_margin) {
    filled_window& filled = os_data<filled_window>(plain);
    filled.margin = has_margin ? dlg_margin() : 0;
    laid_item& root = filled.root;
    root = make_items(plain, contents);
    mark_letters(root);
    for_each_item(root, [](laid_item& item) { show_value(item); });
    os_push_procedure(plain, filled_procedure);
    lay_out(plain);
}

extent dlg_natural_size(window_id filled) {
    auto& [root, margin] = os_data<filled_window>(filled);
    dlg_measure(root);
    return {root.least.width + 2 * margin, root.least.height + 2 * margin};
}

window_id dlg_open(window_id owner, const dialog_table& table, procedure above) {
    const window_id dialog =
        os_create_window({.kind = window_kind::plain,
                          .parent = owner,
                          .style = {.minimise_button = false, .maximise_button = false, .dialog = true},
                          .text = table.title,
                          .top_level = true,
                          .follows_shade = owner == window_id::none},
                         dialog_procedure);
    if (dialog == window_id::none) return dialog;
    open_dialog& record = os_data<open_dialog>(dialog);
    record.remembered_as = table.remembered_as;
    record.buttons.letters_need_alt = table.letters_need_alt;
    dlg_fill(dialog, table.contents);
    for_each_item(os_data<filled_window>(dialog).root, [&](const laid_item& item) {
        if (item.plan.usual) record.buttons.usual = item.window;
        if (item.plan.cancels) record.buttons.cancel = item.window;
    });
    if (above) os_push_procedure(dialog, std::move(above));
    keys_guide(dialog, record.buttons);
    place_dialog(dialog, owner);
    os_show_window(dialog);
    if (const laid_item* const first = item_in(dialog, table.first_focus)) os_set_focus(first->window);
    return dialog;
}

int dlg_run(window_id owner, const dialog_table& table, procedure above) {
    if (os_display() != display::desktop) return dialog_button::none;
    const window_id focus = os_focus(), dialog = dlg_open(owner, table, std::move(above));
    if (dialog == window_id::none) return dialog_button::none;
    const std::shared_ptr<std::optional<int>> result = os_data<open_dialog>(dialog).result;
    dlg_wait_for(dialog, [&] { return result->has_value(); });
    os_set_focus(focus);
    return **result;
}

void dlg_wait_for(window_id dialog, const std::function<bool()>& ended) {
    const struct closing {
        window_id dialog;
        ~closing() { os_destroy_window(dialog); }
    } closes{dialog};
    const all_others_disabled meanwhile(dialog);
    evt_pump_until([&] { return ended() || !os_is_window(dialog); });
}

void dlg_end(window_id dialog, int result) {
    if (open_dialog* const record = os_find_data<open_dialog>(dialog)) *record->result = result;
    // The key that ends it was taken before it could count as his act. But he may have clicked on another window since.
    const os_answering his_act(os_top_level_at(os_here()) == dialog ? os_here() : os_act);
    os_destroy_window(dialog);
}

window_id dlg_item(window_id filled, int id) {
    const laid_item* const item = item_in(filled, id);
    return item ? item->window : window_id::none;
}

void dlg_lay_out(window_id filled) { lay_out(filled); }

void dlg_show_item(window_id filled, int id, bool shown) {
    laid_item* const item = item_in(filled, id);
    if (!item || item->shows == shown) return;
    item->shows = shown;
    for_each_item(*item, [=](laid_item& one) { shown ? os_show_window(one.window) : os_hide_window(one.window); });
    lay_out(filled);
}

void dlg_enable_item(window_id filled, int id, bool enabled) {
    filled_window* const of = os_find_data<filled_window>(filled);
    if (!of) return;
    for_each_item(of->root, [=](laid_item& item) {
        for (std::size_t i = 1; item.plan.kind == row && i < item.inside.size(); ++i)
            if (item.inside[i].plan.id == id && item.inside[i - 1].plan.kind == label)
                os_enable_window(item.inside[i - 1].window, enabled);
    });
    os_enable_window(dlg_item(filled, id), enabled);
}

bool dlg_checked(window_id filled, int id) {
    const auto* const box = os_control<button_control>(dlg_item(filled, id));
    return box && box->checked();
}

void dlg_check(window_id filled, int id, bool on) {
    if (auto* const box = os_control<button_control>(dlg_item(filled, id))) box->set_checked(on);
}

int dlg_chosen(window_id filled, int id) {
    const auto* const choices = os_control<list_control>(dlg_item(filled, id));
    const std::vector<int> chosen = choices ? choices->selected() : std::vector<int>();
    return chosen.empty() ? -1 : chosen.front();
}

void dlg_choose(window_id filled, int id, int position) {
    auto* const choices = os_control<list_control>(dlg_item(filled, id));
    if (choices) choices->select(position < 0 ? std::vector<int>() : std::vector{position});
}

std::u32string dlg_text(window_id filled, int id) { return os_text(dlg_item(filled, id)); }
void dlg_set_text(window_id filled, int id, std::u32string_view text) { os_set_text(dlg_item(filled, id), text); }

} // namespace zalvor
