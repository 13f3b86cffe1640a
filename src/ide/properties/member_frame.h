// A page of Object Properties on which the user chooses members of an object that others see, and says how each is
// declared: two lists of names, the signature, and what else the kind of member needs.
#pragma once

#include "gui/objects/object.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/properties/property_sheet.h"
#include "ide/properties/signature_editor.h"

#include <memory>

namespace zalvor {

struct offered_members {
    std::vector<std::u16string> exported, others;
};

// The members of one kind, one of which shows. The functions with a parameter `object` run in expl_in_workspace, where
// no message may be served.
class declared_members {
  public:
    virtual ~declared_members() = default;

    virtual bool belong_to(const symtab_entry* entry) const = 0;
    virtual signature_kind kind() const = 0;
    virtual signature_types types() const = 0;
    virtual item::items details() const = 0; // of the page, below the signature
    virtual std::vector<int> detail_ids() const = 0;

    virtual offered_members names(object_number object) = 0;
    virtual void load(object_number object, const std::u16string& name) = 0; // an empty name: none shows
    virtual std::vector<signature_row> signature() const = 0;                // of the loaded one
    virtual void show_details(window_id page) const = 0;
    virtual void enable_details(window_id) const {} // those that depend on others

    virtual std::u32string take(window_id page, object_number object) = 0; // what is wrong with the user's changes
    virtual void keep(object_number object) = 0;
    virtual void add(object_number object, const std::u16string& name) = 0;
    virtual void remove(object_number object, const std::u16string& name) = 0;
};

// With a name, the page is about that member alone.
window_id props_member_page(window_id sheet, const shown_object& of, std::unique_ptr<declared_members> members,
                            const std::u16string& own = {});
bool props_apply_member(window_id page); // false: it can't be saved as it is, and the user has been told
const std::vector<signature_row>& props_edited_signature(window_id page);

} // namespace zalvor
