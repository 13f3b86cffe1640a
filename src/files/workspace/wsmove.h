// Values from an image come into the workspace: each pocket once, so that what was shared stays shared. Pockets are
// copied by the walk table, which knows where each kind has its pointers; only names, constants and namespaces are made
// anew, because they live in tables. This brings one name into the current space:
//
//     image_mover mover(image);
//     mover.define(mover.find(image.root_space(), u"mean"));
//     mover.finish();
#pragma once

#include "files/workspace/image/image.h"
#include "files/workspace/image_policy.h"
#include "memory/values/heldlist.h"
#include "spaces/space.h"

#include <unordered_map>
#include <vector>

namespace zalvor {

class image_mover {
  public:
    // Items and code may stay where they are, when the image outlives them and its counts are pinned.
    enum class leaves { copied, shared };

    // The current space is the home of whatever loses its own. References to # and ⎕SE mean those of the workspace.
    explicit image_mover(const heap_image& source, leaves how = leaves::copied);

    void make_room_for_all() const;                           // saves the heap from growing step by step
    void remember(const pocket* p, held copy);                // which stands for p from now on
    held move(held value);                                    // one reference for the caller
    void define(const symtab_entry* source);                  // the same name in the home gets a copy of its value
    bool define_if_sound(const symtab_entry* source);         // false: it is damaged, and nothing was copied
    void move_variable(unsigned code, held value);            // a system variable as it is kept
    void fill_space(const space_record* source, held target); // with all that it has, as if the target were its copy
    void finish();                                            // call it last: links between the copies, and to files

    std::u16string name_of(const symtab_entry* source) const;
    std::vector<const symtab_entry*> names_of(const space_record* source) const; // those with a value, in no order
    const symtab_entry* find(const space_record* source, std::u16string_view name) const;

    std::vector<std::u16string> unnamed_copies() const; // spaces that had a name there, and have none here
    bool bytecode_discarded = false;

  private:
    struct late_link { // to a namespace, should that be copied too
        word holder, at;
        const space_record* source;
    };

    const heap_image& source_;
    const leaves leaves_;
    const std::unique_ptr<const image_policy> policy_;
    const space_guard back_;
    temp_entry home_;
    held_list made_;
    std::unordered_map<const pocket*, word> copies_; // their places among those made
    held_list unfilled_;
    std::vector<const pocket*> originals_; // of the unfilled
    std::vector<late_link> late_links_;
    std::vector<const space_record*> spaces_;

    held copy_of(const pocket* p) const;
    held begin(held value);
    held begin_new(const pocket* p);
    held begin_copy(const pocket* p);
    held begin_array(const pocket* p);
    held begin_name(const symtab_entry* name);
    held begin_constant(const pocket* node);
    held begin_space(const space_record* space);
    void begin_classes(const space_record* space, const slot& copy);
    void link_later(held holder, held& link, held space);
    void fill_all();
    void fill(slot& copy, const pocket* p);
    void fill_names(held place, held table);
    std::vector<const symtab_entry*> names_in(held table) const;
    bool stays_behind(const pocket* p, const held& pointer);
    void bring_links_to_files();
    void give_value(slot& entry, const symtab_entry* source, held value) const;
};

} // namespace zalvor
