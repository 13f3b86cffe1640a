// Whether the pockets of an image are what those that point to them take them for. The checksum tells of damage to the
// file; an image that was damaged before it was saved has a right one. Such damage may be mended: an array of the
// user's that lacks some of its items gets others in their place.
#pragma once

#include "files/workspace/image/image.h"

#include <unordered_set>
#include <vector>

namespace zalvor {

class contents_check {
  public:
    void look_at_roots(register_block& roots);
    void look_at(pocket* p); // once its own pointers are relocated
    // These two are called once all pockets have been looked at. The first puts `with` where the user's arrays lack an
    // item, and answers how many items were missing.
    word fill_missing_items(held with);
    bool are_sound() const;

  private:
    std::unordered_set<const pocket*> tables_;    // nested arrays that no APL code sees: their items may be missing
    std::unordered_set<const pocket*> variables_; // blocks with ⎕IO, ⎕PP and so on, of a space or of several
    std::vector<pocket*> incomplete_;
    std::vector<const pocket*> functions_;
    held workspace_variables_;
    bool sound_ = true;

    void note_table(held pointer);
    void look_at_name(const symtab_entry* entry);
    void look_at_record(const pocket* record);
};

} // namespace zalvor
