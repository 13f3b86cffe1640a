/*
 * Shows a failure in a warning box, or writes only what failed to the session when nobody can see
 * the box.
 */
#include "ide/documents/failures.h"

#include "session/io.h"

namespace zalvor {

void ed_tell_failure(const document& about, std::u32string_view what, std::u32string_view safe) {
    constexpr int unseen = -1;
    const std::u32string told(what);
    const message_box_plan plan{
        .title = U"Zalvor APL", .text = told + U"\n\n" + std::u32string(safe), .icon = box_icon::warning};
    if (ed_ask(&about, plan, unseen).button == unseen) io_write(told + U'\n');
}

} // namespace zalvor
