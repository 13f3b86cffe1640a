// A text that is edited or traced, and what it stands for: a function, a script, an array or a file. It knows no
// window. Whoever shows it is a face, which is told what happens and asked what the user wants.
//
// The text lies outside the workspace; what a document holds there has a record of its own in the chain of
// reg.window_tables.
#pragma once

#include "core/threads/scheduler.h"
#include "ide/documents/document_face.h"
#include "ide/documents/edit_kinds.h"
#include "ide/documents/location_marks.h"
#include "ide/source/outline.h"
#include "spaces/levels.h"
#include "system/names/linemarks.h"

#include <map>

namespace zalvor {

enum class window_role { trace = 1, edit = 2 };
enum class name_editing { usual, allowed, refused }; // whether names in the text may be opened too

// Why a text cannot be changed.
namespace view_only {
constexpr unsigned shows_a_value = 1, is_shadowed = 2, on_request = 4, is_being_formatted = 8;
}

struct document_record : record_head {
    held home;   // the place in which the object is fixed and its names are looked up
    held script; // script_record: the text is that of a whole script
    held file;   // file_link
    held traced; // the function whose call is shown
    held seen;   // what the text was read from: see newer_values.h
    word id;
    word seen_at; // where a direct function begins in `seen`, which may be the code of several

    static constexpr word type_word = 0x5C05, held_words = 5;
};

struct document {
    explicit document(int number) : id(number) {
        text.watchers = {&code, &places};
        code.is_being_written = true;
    }

    const int id; // 1 and up: the session is 0
    window_role role = window_role::edit;
    edited_text text;
    source_colours code{text.lines, source_kind::function}; // what its lines say to each other
    source_outline outline = {};                            // see ed_outline
    std::uint64_t outlined = 0;                             // the text's revision then
    location_marks places;
    std::vector<document_face*> faces;

    source_kind kind = source_kind::function;
    code_class colours = code_class::plain;
    std::u16string name;    // of the object, in its home
    unsigned locked = 0;    // of view_only; other than 0 the text stays as it is
    unsigned localised = 0; // how many calls on the stack had given the name a value of their own when it was opened
    char32_t separator = U'\n'; // between the lines of a character vector
    line_range own_lines = {};  // of the object, when the text shows more. None: all of it
    int execution_line = document_face::no_line;
    thread_id thread = 0; // that opened it
    name_editing editing = name_editing::usual;

    static constexpr std::uint64_t never = UINT64_MAX;
    std::uint64_t unchanged = 0;                             // the text's state when it was last loaded or fixed
    std::uint64_t followed = never;                          // when it last took the text of a newer value
    std::map<std::u16string, std::size_t> fingerprints = {}; // of the values that names had then: see newer_values.h
    std::optional<text_place> wrapped_to = {}; // the latest search went beyond the text's end, and found this
    bool is_inside_a_tool = false;             // that shows one object after the other: it is no place to go to
    marks_version marks_seen = {};
    bool marks_changed = false;
    bool is_being_fixed = false;               // what is typed meanwhile is for the text that stands there afterwards
    std::optional<std::uint64_t> in_file = {}; // the state that the file has, where that isn't the unchanged one
    bool has_file = false;                     // that it is linked to: when it was last looked for
    std::optional<thread_id> awaited_by = {};  // a ⎕ED that returns when this has closed

    bool is_in_file() const { return in_file.value_or(unchanged) == text.state; }
    bool is_changed() const { return text.state != unchanged || !is_in_file(); }
    document_record* record() const; // good until the next allocation
    bool is_linked() const { return !record()->file.empty(); }
};

// A function's lines begin with a blank when they are listed: the cursor goes behind it.
void ed_autoformat_column(document& shown);
void ed_goto_line(document& shown, int line, int lines_below_it = 0); // both are in view afterwards
void ed_insert_lines_at(document& shown, int line, std::vector<std::u32string> lines);

// While one of these lives, names are looked up in the place where the object is fixed.
class document_home {
    space_guard back_;

  public:
    explicit document_home(const document& of) { ns_enter_place(of.record()->home); }
};

// As document_home, but where a function is being called its names are those that the call sees.
class document_context {
    space_guard back_;

  public:
    explicit document_context(const document& of);
};

si_frame* ed_traced_frame(const document& shown); // the call that the tracer shows in it. Null: that has ended

template <class Tell> void ed_tell_faces(const document& shown, Tell tell) {
    const std::vector<document_face*> faces = shown.faces; // one may leave meanwhile
    for (document_face* face : faces) tell(*face);
}
void ed_add_face(document& shown, document_face& face);
void ed_remove_face(document& shown, document_face& face);
void ed_update_caption(document& shown); // the text may have another name now

// The latest face that can ask the user does so. `unasked` is the answer if none can, or he has left the box.
box_choice ed_ask(const document* about, const message_box_plan& plan, int unasked);
void ed_message(const document* about, std::u32string_view text);

// ---- all of them. The session, which is no document, comes first, then the latest one.
constexpr std::size_t most_windows = 256;
const std::vector<std::unique_ptr<document>>& ed_windows();
document& ed_add_window(window_role role); // LIMIT ERROR: there are too many
void ed_remove_window(document& gone);     // unasked
document* ed_window_by_id(int id);         // null: the session, or none
document* ed_current_window();             // null: the session
void ed_switch_to_window(document* next);
void ed_bring_forward(document& shown); // also when it is the current one: the user may be in the session meanwhile
document* ed_previous_window();         // that was current before
bool ed_is_waited_for(); // a ⎕ED waits until some of them have closed, and the user is to look after these
document* ed_ring_neighbour(const document* from, bool backwards); // itself when there is no other to go to

// Shows a document that has been opened: in a window, or to the client of a remote session. While this is null,
// documents are only texts.
inline void (*ed_show_window)(document& opened, bool takes_focus) = nullptr;
inline text_watcher* ed_watches_all_texts = nullptr; // of documents that are opened from then on
inline bool ed_client_is_asked = false; // he remembers his answers himself, so those that are kept here don't count

} // namespace zalvor
