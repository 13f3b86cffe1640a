/*
 * Notes what words in the workspace hold before a script changes them, and writes it back from the
 * latest note to the earliest. A note puts a holder and its old value on one list, and the word's
 * offset and the holder's type on another, so the two lists must grow and shrink together. Notes
 * of nested scripts form a chain, which holds searches from the innermost outwards.
 */
#include "classes/script/values_before.h"

#include "core/functions/function.h"
#include "spaces/records/class_records.h"
#include "spaces/space.h"
#include "spaces/symtab.h"

#include <optional>

namespace zalvor {

namespace {

constexpr word noted_type_bits = symtab_entry::class_bits | entry_mark::all;

} // namespace

// Values have the odd indices: with four items, i is 4 and then 2, so items 3 and 1 are compared.
bool values_before::holds(held value) {
    for (const values_before* notes = innermost; notes; notes = notes->outer_)
        for (word i = notes->holders_and_values_.size(); i != 0; i -= 2) // mostly the latest
            if (notes->holders_and_values_[i - 1] == value) return true;
    return false;
}

void values_before::note(const slot& holder, const held& value) {
    const temp_entry kept{pock_share(value)};
    // An offset is noted because put_back finds the word again from the holder; the third word of
    // a pocket gives 2.
    const word offset = word(&value - holder.value.as<held>());
    holders_and_values_.reserve(holders_and_values_.size() + 2);
    places_.push_back({offset, holder->type});
    holders_and_values_.push_shared(holder.value);
    holders_and_values_.push_shared(kept.value);
}

void values_before::note_name(std::u16string_view name) {
    const temp_entry entry{pock_share(sym_lookup(name, insert::yes))};
    note(entry, entry.value.as<symtab_entry>()->value);
}

void values_before::put_back() {
    const ws_reserve room;
    const ws_uninterrupted whole;
    // Where one word was noted twice, the older value is written last and so remains.
    for (; !places_.empty(); places_.pop_back()) {
        temp_entry before{holders_and_values_.pop()}, holder{holders_and_values_.pop()}, gone;
        const place& noted = places_.back();
        const bool is_name = holder->kind() == pocket_class::name;
        const bool is_local_now = is_name && holder->type & ~noted.name_type & symtab_entry::localised;
        const auto value = [&]() -> held& { return holder.value.as<held>()[noted.offset]; };
        const auto put = [&] {
            gone.set(std::exchange(value(), pock_share(before.value)));
            if (is_name) holder->type = (holder->type & ~noted_type_bits) | (noted.name_type & noted_type_bits);
        };
        {
            std::optional<global_view> behind_local;
            if (is_local_now) behind_local.emplace();
            put();
        }
        // Where a header has got the name since then, the call has taken over what it stood for.
        if (is_local_now && gone && value() == gone.value) put();
        const bool is_another = is_name && gone && before && gone.value != before.value;
        if (is_another && tfn_is_suspended(gone)) tfn_replace_functions(gone, before);
    }
}

} // namespace zalvor
