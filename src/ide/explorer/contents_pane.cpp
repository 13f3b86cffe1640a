/*
 * Hosts one child window and keeps it as large as its own client area. The record of that child is
 * kept with the pane's window, so the procedure and the contents_ functions work on the same
 * state. An editor gets here by a detour: while an object is being opened, the global hook that
 * shows documents is replaced by one that creates the editor inside the pane. Showing something
 * overwrites the record and does not destroy what it named, so contents_leave has to come first.
 */
#include "ide/explorer/contents_pane.h"

#include "ide/documents/closing.h"
#include "ide/documents/opening.h"
#include "ide/documents/text_at_work.h"
#include "ide/editor/editor_source.h"
#include "ide/workspace_view/object_pane.h"
#include "parts/views/view_input.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

constexpr int list_id = 405;

struct pane_contents {
    window_id shown = window_id::none;
    int document = 0; // in an editor
    bool is_list = false;
};
pane_contents& contents_of(window_id pane) { return os_data<pane_contents>(pane); }

void paint_nothing(window_id pane, canvas& on) {
    text_style style = os_text_style(pane);
    style.ink = os_system_colour(system_colour::grey_text);
    on.text(os_client_rect(pane), U"There is no viewable content for the selected item", style,
            {.across = alignment::centre, .down = alignment::centre, .ellipsis = true});
}

template <class... Told> bool is_any_of(message& m) { return (m.is<Told>() || ...); }

reply contents_procedure(message& m) {
    using namespace view_msg;
    // The child tells these to the pane as its parent. They go on unchanged to the pane's own
    // parent, whose reply is the child's answer.
    if (is_any_of<selection_moved, item_activated, label_asked, label_edited, objlist_msg::key_pressed,
                  objlist_msg::drag_begins>(m))
        return os_send_message({os_parent(m.to), m.kind, m.body});
    pane_contents& contents = contents_of(m.to);
    // When an editor says it has closed, the record is emptied and nothing is destroyed here; the
    // repaint then brings up the notice of paint_nothing.
    return m.handle([&](msg::sized& to) { os_place_window(contents.shown, rect::of(to.to)); },
                    [&](msg::focus_gained&) { os_set_focus(contents.shown); },
                    [&](msg::paint& paint) {
                        if (contents.shown == window_id::none) paint_nothing(m.to, paint.on);
                    },
                    [&](editor_msg::closed&) { contents = {}, os_invalidate(m.to); });
}

// While it lives, documents that open show in the pane and not in a frame of their own.
class shown_here {
  public:
    explicit shown_here(window_id pane) { pane_ = pane, ed_show_window = show; }
    ~shown_here() { ed_show_window = usual_; }
    shown_here(const shown_here&) = delete;

  private:
    static inline window_id pane_;
    // Member initialisers run before the constructor's body, so this holds the hook as it was
    // before show took its place.
    void (*const usual_)(document& opened, bool takes_focus) = ed_show_window;

    // The hook is a plain function pointer and can carry no state, hence the static pane_. The new
    // record leaves is_list false, so contents_list answers none for an editor.
    static void show(document& opened, bool) {
        contents_of(pane_) = {.shown = ed_create_pane(pane_, opened), .document = opened.id};
    }
};

} // namespace

window_id contents_create(window_id parent) {
    const window_id pane =
        os_create_window({.kind = window_kind::plain, .parent = parent, .visible = true}, contents_procedure);
    os_set_background(pane, brush{os_system_colour(system_colour::window)});
    return pane;
}

window_id contents_list(window_id pane) {
    const pane_contents& contents = contents_of(pane);
    return contents.is_list ? contents.shown : window_id::none;
}

void contents_show(window_id pane, window_id shown) {
    contents_of(pane).shown = shown;
    os_place_window(shown, os_client_rect(pane));
    os_show_window(shown);
}

void contents_show_list(window_id pane) {
    if (os_is_window(contents_list(pane))) return;
    // contents_show writes nothing but the window, so the flag is set here.
    contents_of(pane).is_list = true;
    contents_show(pane, objlist_create(pane, list_id, "Explorer\\WSView"));
}

void contents_show_object(window_id pane, std::u16string_view name, name_scope scope) {
    const shown_here documents(pane);
    const exec_context aside;
    const window_options options{
        .is_inside_a_tool = true, .is_global = scope == name_scope::global, .takes_focus = false};
    err_guard([&] { ed_open_window(utf32_from_utf16(name), options); });
    // The hook has already entered the editor in the record; this gives it its place and makes it
    // visible.
    contents_show(pane, contents_of(pane).shown);
}

bool contents_are_at_work(window_id pane) {
    const document* const edited = ed_window_by_id(contents_of(pane).document);
    return edited && ed_command_works() && (edited->is_changed() || !ed_works_on_another(*edited));
}

bool contents_leave(window_id pane) {
    if (document* const edited = ed_window_by_id(contents_of(pane).document)) {
        const key_code how = ed_ask_close(*edited);
        if (how == 0 || !ed_close_window(*edited, how)) return false;
        // Closing the document can take the pane with it, and then nothing of it may be touched.
        if (!os_is_window(pane)) return true;
    }
    const bool had_focus = os_contains(pane, os_focus());
    // The record is emptied before the window goes, so a message that comes in meanwhile finds no
    // child. The focus was looked up earlier because afterwards it can no longer be in the child.
    os_destroy_window(std::exchange(contents_of(pane), {}).shown);
    if (had_focus) os_set_focus(pane);
    os_invalidate(pane);
    return true;
}

} // namespace zalvor
