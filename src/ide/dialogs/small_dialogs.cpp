/*
 * Asks small questions, each by building a table, running it with dlg_run and turning the pressed
 * button into an answer. Fields are bound to variables of the function or its caller, which
 * receive the input when the dialog ends otherwise than by Cancel. Where a dialog needs more than
 * the table offers, such as a first selection or a field that depends on a choice, a procedure is
 * laid above it and passes messages down before it acts.
 */
#include "ide/dialogs/small_dialogs.h"

#include "ide/dialogs/dialog_letters.h"
#include "ide/dialogs/dialog_table.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

#include <array>

namespace zalvor {

namespace {

// Well above the numbers of OK and Cancel, which share the dialog with the fields.
constexpr int first_field = 100;

dialog_item ok_and_cancel() { return item::buttons({item::ok(), item::cancel()}); }

struct object_kind {
    // Serves as the answer and, added to first_field, as the number of the radio button. It must
    // be unique and not 0: 0 means no kind, and first_field + 0 is the name field.
    int mask;
    std::u32string_view caption;
};
constexpr object_kind object_kinds[] = {
    {new_object::function, U"&Function"},       {new_object::class_or_namespace, U"Class or &Namespace"},
    {new_object::matrix, U"Character &Matrix"}, {new_object::vector, U"Character &Vector"},
    {new_object::nested, U"N&ested Vector"},
};

// Reads the controls, not the bound variables, because those are filled only when the dialog ends.
int chosen_kind(window_id dialog) {
    for (const object_kind& kind : object_kinds)
        if (dlg_checked(dialog, first_field + kind.mask)) return kind.mask;
    return 0;
}

// Disables the name field while Function is chosen, and throughout if the dialog began with that
// kind. Beginning with a matrix, a click on Function disables the field and a click on another
// kind enables it again; beginning with a function, no click enables it.
void ide_edittype_update(window_id dialog, int at_first) {
    const bool has_header = at_first == new_object::function || chosen_kind(dialog) == new_object::function;
    dlg_enable_item(dialog, first_field, !has_header);
}

// Makes an item that draws the picture in a plain window of the same size. Both lambdas hold
// `picture` by value, since the window is made and painted after this function has returned.
dialog_item picture_of(const image& picture) {
    dialog_item made{
        .kind = item_kind::window, .make = [picture](window_id parent, int id) {
            // An empty picture has no size to ask for, so it is tested first.
            const extent size = picture ? picture->size() : extent{};
            return os_create_window(
                {.kind = window_kind::plain, .parent = parent, .place = rect::of(size), .id = id, .visible = true},
                [picture](message& m) {
                    return m.handle([&](msg::paint& paint) { paint.on.picture(point{}, picture); });
                });
        }};
    return made;
}

dialog_item described_object(const image& picture, const std::u32string& text) {
    constexpr int wrap_at = 48;
    return item::row({picture_of(picture), item::label(dlg_plain_caption(text)).sized(wrap_at)});
}

} // namespace

// Changes `request.text` through the binding, so on Cancel the caller keeps the old text.
bool ide_text_dialog(window_id owner, text_request& request) {
    constexpr int characters = 40;
    const item_kind kind = request.apl ? item_kind::apl_field : item_kind::field;
    const dialog_table table{
        .title = request.caption,
        .contents = item::column({item::label(request.prompt),
                                  item::of(kind, first_field).bound(request.text).sized(characters), ok_and_cancel()}),
        .first_focus = first_field};
    // A selection left at its default means the whole text: "abc" is selected from 0 to 3, and
    // typing replaces it.
    const text_range selected =
        request.selected == text_range{} ? text_range{0, int(request.text.size())} : request.selected;
    return dlg_run(owner, table, [&, is_new = true](message& m) mutable {
               const reply given = m.pass();
               // Done at the first activation only; otherwise, coming back from another window
               // would undo what the user has selected since. The message is passed down first, so
               // the selection is set after the dialog's own handling of it.
               if (m.is<msg::activated>() && std::exchange(is_new, false))
                   os_control<edit_control>(dlg_item(m.to, first_field))->select(selected);
               return given;
           }) == dialog_button::ok;
}

// Gives nothing unless OK was pressed, so a 0 that was entered can be told from a dialog that was
// left.
std::optional<int> ide_number_dialog(window_id owner, std::u32string_view caption, std::u32string_view label) {
    int number = 0;
    const dialog_table table{
        .title = std::u32string(caption),
        .contents = item::column(
            {item::pair(std::u32string(label), item::number(first_field).bound(number)), ok_and_cancel()})};
    return dlg_run(owner, table) == dialog_button::ok ? std::optional(number) : std::nullopt;
}

// A number outside the range is moved to its nearer end, not refused: with `last` 20, 99 becomes
// 20 and -5 becomes 0. `last` must not be negative, as std::clamp needs ordered bounds.
std::optional<int> swin_ask_line(window_id owner, int last) {
    const std::u32string prompt = U"&Line Number (0 - " + utf32_digits(last) + U"):";
    const std::optional<int> line = ide_number_dialog(owner, U"Go to Line", prompt);
    return line ? std::optional(std::clamp(*line, 0, last)) : std::nullopt;
}

int ide_edittype_dialog(window_id owner, std::u32string& name, int kind) {
    item::items kinds;
    // The radio buttons are bound to the addresses of these marks, so they must be real bools that
    // stay in place; std::vector<bool> could not give such addresses.
    std::array<bool, std::size(object_kinds)> checked{};
    for (std::size_t i = 0; i < checked.size(); ++i) {
        // A `kind` that is not in the table leaves every button off; if none is chosen then, the
        // answer is 0 even after OK.
        checked[i] = object_kinds[i].mask == kind;
        kinds.push_back(item::of(item_kind::radio_button, first_field + object_kinds[i].mask,
                                 std::u32string(object_kinds[i].caption))
                            .bound(checked[i]));
    }
    const dialog_table table{
        .title = product_title,
        .contents =
            item::column({item::pair(U"New name for object:", item::of(item_kind::apl_field, first_field).bound(name)),
                          item::group(U"New type of object:", kinds), ok_and_cancel()})};
    const int pressed = dlg_run(owner, table, [&](message& m) {
        // Passed down first, so that the click has changed the radio buttons before chosen_kind
        // reads them. The activation sets the field's state before any click.
        const reply given = m.pass();
        if (m.is<msg::clicked>() || m.is<msg::activated>()) ide_edittype_update(m.to, kind);
        return given;
    });
    if (pressed != dialog_button::ok) return 0;
    // The dialog has ended, so the bound marks are read here and not the controls.
    for (std::size_t i = 0; i < checked.size(); ++i)
        if (checked[i]) return object_kinds[i].mask;
    return 0;
}

// Shows the existing object and, if there is a description of it, the new one below. Without that,
// the question is left out as well, and the buttons alone ask it.
replace_answer ide_confirm_replace(window_id owner, const replace_question& question) {
    item::items lines{item::label(U"There is already an object named " + dlg_plain_caption(question.name) + U"."),
                      described_object(question.existing_picture, question.existing)};
    if (!question.replacement.empty()) {
        lines.push_back(item::label(U"Replace it by this one?"));
        lines.push_back(described_object(question.replacement_picture, question.replacement));
    }
    dialog_item replace = item::ending(int(replace_answer::replace), U"&Replace");
    replace.usual = true;
    dialog_item cancel = item::cancel();
    // Each button ends the dialog with the number of its answer, Cancel too. Only Skip has another number: its answer
    // is 0, which says that the dialog was closed.
    constexpr int skip = int(replace_answer::replace_all) + 1;
    lines.push_back(item::buttons({replace, item::ending(int(replace_answer::replace_all), U"Replace &All"),
                                   item::ending(skip, U"&Skip"), cancel}));
    const int pressed = dlg_run(owner, {.title = question.title, .contents = item::column(lines)});
    if (pressed == dialog_button::none) return replace_answer::cancel; // closed
    // Apart from Skip, the number is cast as it stands. This relies on replace_answer::cancel
    // having the value of dialog_button::cancel, the number that item::cancel's button ends with.
    return pressed == skip ? replace_answer::skip : replace_answer(pressed);
}

} // namespace zalvor
