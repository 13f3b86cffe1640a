// A BrowseBox that asks for a printer shows its list in one of the session's dialogs, which its class can't reach by
// itself.
#include "gui/boxes/box_classes.h"
#include "ide/dialogs/dialog_table.h"

namespace zalvor {

bool hook_choose_from_list(window_id owner, std::u32string_view title, const std::vector<std::u32string>& texts,
                           int& chosen) {
    constexpr int list = 100, characters = 40, lines = 10;
    dialog_item choices = item::of(item_kind::list, list).bound(chosen).sized(characters, lines).growing();
    choices.choices = texts;
    const dialog_table table{.title = std::u32string(title),
                             .contents = item::column({choices, item::buttons({item::ok(), item::cancel()})})};
    return dlg_run(owner, table) == dialog_button::ok && chosen >= 0 && chosen < int(texts.size());
}

} // namespace zalvor
