#include "ide/dialogs/dialog_table.h"

namespace zalvor::item {

dialog_item column(items inside) { return {.kind = item_kind::column, .inside = std::move(inside)}; }
dialog_item row(items inside) { return {.kind = item_kind::row, .inside = std::move(inside)}; }
dialog_item grid(items inside) { return {.kind = item_kind::grid, .inside = std::move(inside)}; }
dialog_item group(std::u32string caption, items inside) {
    return {.kind = item_kind::group, .text = std::move(caption), .inside = std::move(inside)};
}

dialog_item label(std::u32string text) { return of(item_kind::label, 0, std::move(text)); }
dialog_item of(item_kind kind, int id, std::u32string text) {
    return {.kind = kind, .id = id, .text = std::move(text)};
}
dialog_item number(int id) { return of(item_kind::number_field, id).sized(6); }
dialog_item choice(int id, std::vector<std::u32string> choices) {
    return {.kind = item_kind::drop_list, .id = id, .choices = std::move(choices)};
}
dialog_item pair(std::u32string caption, dialog_item control) {
    return row({label(std::move(caption)), std::move(control)});
}

dialog_item button(int id, std::u32string text) { return of(item_kind::button, id, std::move(text)); }
dialog_item ending(int id, std::u32string text) {
    dialog_item made = button(id, std::move(text));
    made.ends = true;
    return made;
}
dialog_item ok(std::u32string text) {
    dialog_item made = ending(dialog_button::ok, std::move(text));
    made.usual = true;
    return made;
}
dialog_item cancel(std::u32string text) {
    dialog_item made = ending(dialog_button::cancel, std::move(text));
    made.cancels = true;
    return made;
}
dialog_item buttons(items inside) {
    inside.insert(inside.begin(), dialog_item{});
    return row(std::move(inside));
}

} // namespace zalvor::item
