#include "ide/documents/document.h"

#include "codes/err.h"
#include "core/errors/status_about.h"
#include "core/functions/siwalk.h"
#include "core/functions/stepping.h"
#include "core/threads/focus.h"
#include "core/threads/view.h"
#include "ide/documents/text_at_work.h"
#include "runtime/settings/session_options.h"
#include "runtime/version.h"
#include "session/io.h"
#include "session/streams/session_stream.h"
#include "session/text/line_values.h"

#include <algorithm>

namespace zalvor {

namespace {

std::vector<std::unique_ptr<document>> windows;
int current = 0, previous = 0; // ids

held& records() { return reg.window_tables[0]; }

int free_id() {
    int id = 1;
    while (ed_window_by_id(id)) ++id;
    return id;
}

void drop_record(int id) {
    for (held* at = &records(); *at; at = &at->as<document_record>()->link)
        if (at->as<document_record>()->id == word(id)) {
            temp_entry gone{*at};
            *at = std::exchange(gone.value.as<document_record>()->link, held{});
            return;
        }
}

} // namespace

document_record* document::record() const {
    auto at = records().as<document_record>();
    while (at->id != word(id)) at = at->link.as<document_record>();
    return at;
}

document_context::document_context(const document& of) {
    held function = of.record()->traced;
    if (!function && of.kind == source_kind::function) {
        const document_home home(of);
        if (const symtab_entry* const entry = sym_lookup(of.name, insert::no)) function = entry->value;
    }
    if (const auto call = function ? si_runs_in(function) : std::nullopt)
        ns_switch_with_previous(call->space, call->previous);
    else
        ns_enter_place(of.record()->home);
}

si_frame* ed_traced_frame(const document& shown) {
    const apl_thread* const thread = thr_find(shown.thread);
    if (!thread || shown.role != window_role::trace) return nullptr;
    for (si_frame* f = thr_top(*thread); !si_ends_thread(f); f = f->below())
        if (si_is_level(f) && si_level_tag(f) == unsigned(shown.id)) return f;
    return nullptr;
}

void ed_autoformat_column(document& shown) {
    edited_text& text = shown.text;
    const bool is_listed = shown.kind == source_kind::function && cfg_options.auto_format;
    if (is_listed && text.cursor.column == 0 && text.lines.text(text.cursor.line).starts_with(U' '))
        ed_set_cursor(text, {text.cursor.line, 1});
}

void ed_insert_lines_at(document& shown, int line, std::vector<std::u32string> lines) {
    {
        edit_step step(shown.text);
        ed_clear_selection_and_block(shown.text);
        const int at = std::clamp(line, 0, shown.text.lines.count()), count = int(lines.size());
        ed_replace_lines(shown.text, {at, 0, lines_of_texts(std::move(lines))});
        ed_goto_line(shown, at + count);
    }
    ed_update_caption(shown);
}

void ed_goto_line(document& shown, int line, int lines_below_it) {
    const int last = shown.text.last_line();
    for (const int shows : {line + lines_below_it, line}) {
        ed_set_cursor(shown.text, {std::clamp(shows, 0, last), 0});
        ed_show_cursor(shown.text);
    }
}

void ed_update_caption(document& shown) {
    ed_tell_faces(shown, [](document_face& face) { face.caption_changed(); });
}

void ed_add_face(document& shown, document_face& face) {
    shown.faces.push_back(&face);
    shown.text.watchers.push_back(&face);
}

void ed_remove_face(document& shown, document_face& face) {
    std::erase(shown.faces, &face);
    std::erase(shown.text.watchers, &face);
}

box_choice ed_ask(const document* about, const message_box_plan& plan, int unasked) {
    const user_has_text meanwhile;
    std::optional<box_choice> pressed;
    if (about) {
        const std::vector<document_face*> faces = about->faces; // one may leave meanwhile
        for (auto face = faces.rbegin(); face != faces.rend() && !pressed; ++face) pressed = (*face)->question(plan);
    } else {
        pressed = io_session_stream().ask(plan);
    }
    return pressed.value_or(box_choice{unasked, false});
}

void ed_message(const document* about, std::u32string_view text) {
    constexpr int unseen = -1;
    const message_box_plan plan{.title = product_name, .text = std::u32string(text), .icon = box_icon::information};
    if (!about || ed_ask(about, plan, unseen).button == unseen) io_write(plan.text + U"\n");
}

const std::vector<std::unique_ptr<document>>& ed_windows() { return windows; }

document& ed_add_window(window_role role) {
    if (windows.size() + 1 >= most_windows) err_signal(err::limit);
    const int id = free_id();
    temp_entry record{oo_new_record<document_record>()};
    record.value.as<document_record>()->id = word(id);
    record.value.as<document_record>()->link = records();
    records() = record.give();
    windows.insert(windows.begin(), std::make_unique<document>(id));
    windows.front()->role = role;
    if (ed_watches_all_texts) windows.front()->text.watchers.push_back(ed_watches_all_texts);
    windows.front()->thread = thr_current_number();
    return *windows.front();
}

void ed_remove_window(document& gone) {
    document* next = gone.id == current ? ed_ring_neighbour(&gone, false) : ed_current_window();
    if (next == &gone) next = nullptr;
    const auto at = std::find_if(windows.begin(), windows.end(), [&](const auto& one) { return one.get() == &gone; });
    const std::unique_ptr<document> last = std::move(*at); // nobody finds it any more, but its faces still may look
    windows.erase(at);
    current = next ? next->id : 0;
    if (previous == last->id) previous = 0;
    ed_tell_faces(*last, [](document_face& face) { face.closed(); });
    drop_record(last->id);
    ide_status_settled_hook(last->id);
    if (last->awaited_by) thr_wake_for_user(thr_find(*last->awaited_by));
}

document* ed_window_by_id(int id) {
    const auto found = std::find_if(windows.begin(), windows.end(), [id](const auto& one) { return one->id == id; });
    return found == windows.end() ? nullptr : found->get();
}

document* ed_current_window() { return ed_window_by_id(current); }
document* ed_previous_window() { return ed_window_by_id(previous); }

void ed_switch_to_window(document* next) {
    if (document* const left = ed_current_window()) ed_commit_line(left->text);
    const int id = next ? next->id : 0;
    if (id == current) return;
    previous = std::exchange(current, id);
    if (next) ed_tell_faces(*next, [](document_face& face) { face.brought_forward(); });
}

void ed_bring_forward(document& shown) {
    if (ed_current_window() == &shown) ed_tell_faces(shown, [](document_face& face) { face.brought_forward(); });
    ed_switch_to_window(&shown);
}

bool ed_is_waited_for() {
    return std::ranges::any_of(windows, [](const auto& one) { return one->awaited_by.has_value(); });
}

document* ed_ring_neighbour(const document* from, bool backwards) {
    std::vector<document*> ring{nullptr}; // the session
    for (const auto& one : windows) ring.push_back(one.get());
    const auto is_passed_over = [waits = ed_is_waited_for()](const document* one) {
        return (waits && !(one && one->awaited_by)) || (one && ed_will_close(*one));
    };
    const std::size_t start = std::size_t(std::ranges::find(ring, from) - ring.begin());
    std::size_t next = start;
    do next = (next + (backwards ? ring.size() - 1 : 1)) % ring.size();
    while (next != start && is_passed_over(ring[next]));
    return ring[next];
}

} // namespace zalvor
