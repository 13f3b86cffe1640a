/*
 * Decides what may come out of an image when its values are moved into the workspace. For an
 * intact image the policy takes blocks, type words and variables as they stand. For others it
 * tests each pocket by its kind, follows only chosen fields, makes type words anew and lets
 * variables in through the functions that adopt or assign them. What does not pass ends in
 * ws_require().
 */
#include "files/workspace/image_policy.h"

#include "data/serial/partner_records.h"
#include "data/serial/vetting.h"
#include "files/workspace/refusal.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

class trust : public image_policy {
  public:
    trust() : image_policy(avu_tables()) {}

    void check(const pocket*) const override {}
    void check_name(std::u16string_view, const symtab_entry*) const override {}
    bool brings_name(const symtab_entry*) const override { return true; }
    bool brings_class(const space_record* space) const override { return !space->class_info.empty(); }
    bool brings(const pocket*, const held&) const override { return true; }
    word marks(word all) const override { return all; }
    word nested_type(const pocket* original) const override { return original->type; }
    void adopt_items(slot& copy, const pocket* original) const override { copy->type = original->type; }
    void set_variables(const slot& block) const override { ns_set_variables(block.value); }
    void set_variable(unsigned code, slot& value) const override {
        if (sysfn_sysvar_scope(code) == sysvar::scope::space) ns_private_sysvars();
        // The swap leaves the former value in `value`, so it is the caller that gets rid of it.
        // The slot is looked up only after ns_private_sysvars() has run.
        std::swap(*sysfn_sysvar_slot(code), value.value);
    }
};

template <class F> bool all_pointers(const pocket* p, F test) {
    bool all = true;
    each_pointer(p, [&](held pointer) { all = all && test(pointer); });
    return all;
}

// Without a root namespace, or without ⎕AVU in it, the default tables are used.
avu_tables characters_of(const heap_image& image) {
    const space_record* const root = image.root_space();
    const held* const kept = root ? sysfn_slot_in({.space = root->variables}, sysvar::avu) : nullptr;
    return kept ? avu_tables(*kept) : avu_tables();
}

class vetting : public image_policy {
  public:
    explicit vetting(const heap_image& image) : image_policy(characters_of(image)) {}

    void check(const pocket* p) const override; // only kinds come in whose soundness can be told

    void check_name(std::u16string_view name, const symtab_entry* entry) const override {
        // A trigger's name passes without being a proper name; any other must be one, and its
        // class must fit its value.
        ws_require(vet_names_trigger(entry) || (ns_is_name(name) && vet_class_fits(entry->classified(), entry->value)));
    }
    bool brings_name(const symtab_entry* name) const override { // members of objects are made when they are used
        const name_class is = name->classified();
        return is != name_class::method && is != name_class::property && is != name_class::type_path_space;
    }
    bool brings_class(const space_record* space) const override {
        // Such a namespace refuses the whole image, rather than coming in without its class.
        ws_require(!(space->flags & record::object_oriented));
        return false;
    }
    // Fields are told by their address, so `pointer` has to lie in `original` itself and not be a
    // copy.
    bool brings(const pocket* original, const held& pointer) const override {
        if (original->kind() == pocket_class::function) {
            const auto f = static_cast<const function_object*>(original);
            return &pointer == &f->names || &pointer == &f->code || &pointer == &f->stamp;
        }
        if (original->whole_type() != space_record::type_word) return true;
        const auto space = static_cast<const space_record*>(original);
        return &pointer == &space->display_form || &pointer == &space->own_name;
    }
    word marks(word) const override { return 0; }
    word nested_type(const pocket* original) const override {
        // Built from the rank alone, so no flag of the stored type word comes along.
        return array_type_word(element_type::nested, original->rank());
    }
    void adopt_items(slot& copy, const pocket* original) const override {
        ws_require(vet_adopt_items(copy, original->element(), [this]() -> const avu_tables& { return characters; }));
    }

    void set_variables(const slot& block) const override {
        vet_accepts([&] { sysfn_adopt_variables(block); });
    }
    void set_variable(unsigned code, slot& value) const override {
        vet_accepts([&] { sysfn_assign_kept(code, value.value); });
    }
};

// A kind without a case here is refused, so a new one stays out until it gets its own test. Plain
// arrays, code and names pass at this point: array items are tested in adopt_items() and names in
// check_name(). Lists may hold names only, and nested arrays only values or empty references.
void vetting::check(const pocket* p) const {
    const auto is_operand = [](held part) { return !part.is_pocket() || vet_is_value(part); };
    const auto is_item = [](held item) { return vet_is_value(item) || vet_is_empty_reference(item); };
    const auto is_name = [](held item) { return item.is(pocket_class::name); };
    switch (p->kind()) {
    case pocket_class::plain:
    case pocket_class::code:
    case pocket_class::name: return;
    case pocket_class::nested: return ws_require(all_pointers(p, is_item));
    case pocket_class::list: return ws_require(all_pointers(p, is_name));
    case pocket_class::code_cell: return ws_require(all_pointers(p, is_operand));
    case pocket_class::function: return ws_require(vet_function(static_cast<const function_object*>(p)));
    case pocket_class::external:
    case pocket_class::native_call: return ws_require(vet_association(p));
    case pocket_class::cell: return ws_require(vet_is_empty_reference(p));
    case pocket_class::record:
        if (is_dfn(p))
            return ws_require(p->block_words() >= words_in<dfn_frame> && vet_dfn(static_cast<const dfn_frame*>(p)));
        return ws_require(heap_image::space_in(p) || p->whole_type() == null_type_word);
    default: ws_require(false);
    }
}

} // namespace

std::unique_ptr<const image_policy> image_policy_for(const heap_image& image) {
    if (image.intact) return std::make_unique<trust>();
    return std::make_unique<vetting>(image);
}

} // namespace zalvor
