// The pockets that a new space consists of, taken from a batch: an instance has a dozen of them or more.
#pragma once

#include "memory/heap/batch.h"
#include "spaces/records/class_records.h"

namespace zalvor {

constexpr std::int64_t sym_table_words = words_in<symtab_entry> + 1;
constexpr std::int64_t ns_space_words = words_in<space_record> + words_in<space_ref> + sym_table_words;
constexpr std::int64_t oo_level_words = words_in<class_level> + words_in<level_ref> + sym_table_words;

bool ns_has_room_for_child();                // of the current space, which may lie too deep
void ns_check_room_for_child();              // or LIMIT ERROR
space_record* ns_new_space(ws_batch& batch); // in the current one; one reference for the caller
class_info* oo_new_class_info(ws_batch& batch);
// Adds a level behind those of `space`, for its names that come from `of_class`. An instance has one for its class and
// one for each base class, in this order; a class has one for its own members. `variables` are its system variables.
class_level* oo_new_level(ws_batch& batch, space_record* space, const space_record* of_class, held variables);

symtab_entry* sym_new_table(ws_batch& batch, held owner); // takes over the owner's reference
void sym_release_table(held& table);                      // like pock_release; the caller holds the owner too
symtab_entry* sym_enter_in_table(const slot& table, std::u16string_view name); // aliases are not followed

// Gives an empty table its names, which must come in the order in which another table lists them. Nothing can be looked
// up in the table before this object has gone.
class sym_table_filler {
  public:
    explicit sym_table_filler(symtab_entry* table) : table_(table), last_link_(&table->left) {}
    ~sym_table_filler();
    sym_table_filler(const sym_table_filler&) = delete;

    // As long as the model, and without a value. Its type word has these marks too.
    symtab_entry* add_namesake(ws_batch& batch, const symtab_entry* model, word marks) {
        constexpr word type =
            word(pocket_class::name) | symtab_entry::wide_name | symtab_entry::has_owner | symtab_entry::threaded;
        const std::int64_t words = model->block_words();
        const auto entry = batch.take<symtab_entry>(type | marks, words);
        std::int64_t at = words_in<symtab_entry>;
        do entry->words()[at] = model->words()[at];
        while (++at < words);
        entry->owner = table_->owner; // counted at the end
        *std::exchange(last_link_, &entry->right) = entry;
        ++count_;
        return entry;
    }

  private:
    symtab_entry* const table_;
    held* last_link_; // so far the names are a chain
    word count_ = 0;
};

} // namespace zalvor
