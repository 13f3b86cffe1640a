// When a namespace goes. Its record and its reference object hold each other, and every name in it holds the reference,
// so counts alone never fall to 0: what counts is whether anything outside the space still refers into it.
#include "memory/heap/release.h"
#include "spaces/space.h"

#include <unordered_map>
#include <vector>

namespace zalvor {

namespace {

bool holds_current_space(const space_record* space) {
    return ns_is_within(reg.current_space.as<space_record>(), const_cast<space_record*>(space));
}

// Counts the references to spaces, arrays and functions of a space that do not come from the space itself.
class outside_references {
  public:
    explicit outside_references(space_record* space) : space_(space) {
        meet(space);
        while (!waiting_.empty()) {
            pocket* p = waiting_.back();
            waiting_.pop_back();
            enter(p);
        }
    }

    bool none() const {
        std::int64_t total = 0;
        for (const auto& [p, outside] : outside_) total += outside;
        return total == 0;
    }

  private:
    space_record* space_;
    std::unordered_map<pocket*, std::int64_t> outside_;
    std::vector<pocket*> waiting_;

    void meet(pocket* p) {
        if (outside_.emplace(p, p->count).second) waiting_.push_back(p);
    }

    void pointer(held h) {
        if (!h.is_pocket()) return;
        switch (h->kind()) {
        case pocket_class::nested:
        case pocket_class::function:
        case pocket_class::code_cell: break;
        case pocket_class::record:
            if (!is_dfn(h) && !ns_is_space(h)) return;
            if (ns_is_space(h) && !ns_is_within(ns_deref_space(h), space_)) return;
            break;
        default: return;
        }
        meet(h.get());
        --outside_[h.get()];
    }

    void enter(pocket* p) {
        if (p->is_nested()) {
            for (word i = 0; i < p->item_count(); ++i) pointer(p->items()[i]);
        } else if (p->kind() == pocket_class::function) {
            pointer(static_cast<function_object*>(p)->space);
        } else if (p->kind() == pocket_class::code_cell) {
            const auto cell = static_cast<code_cell*>(p);
            for (const held part : {cell->left, cell->code, cell->right}) pointer(part);
        } else if (is_dfn(p)) {
            const auto f = static_cast<dfn_frame*>(p);
            for (const held part : {f->alpha, f->omega, f->alpha_alpha, f->omega_omega, f->parent}) pointer(part);
        } else if (p->whole_type() == space_ref::type_word) {
            pointer(static_cast<space_ref*>(p)->record);
        } else {
            enter_space(static_cast<space_record*>(p));
        }
    }

    void enter_space(space_record* s) {
        pointer(s->parent);
        pointer(s->reference);
        pointer(s->display_form);
        const auto table = s->table.as<symtab_entry>();
        pointer(table->owner);
        auto first = table->left.as<symtab_entry>();
        while (first && first->left) first = first->left.as<symtab_entry>();
        for (symtab_entry* e = first; e; e = sym_next_entry(e)) {
            pointer(e->owner);
            if (e->classified() != name_class::alias) pointer(e->value);
        }
    }
};

void collect(space_record* s) {
    const temp_entry reference{pock_share(s->reference)};
    for (held* part : {&s->table, &s->variables, &s->own_name, &s->interface_info, &s->class_info, &s->display_form})
        pock_release(*part);
}

} // namespace

pocket* ns_release_space(pocket* p) {
    for (auto s = static_cast<space_record*>(p); s; s = ns_deref_space(s->parent)) {
        if (s->count != 1 || !s->table || holds_current_space(s)) continue;
        const auto reference = s->reference.as<space_ref>();
        if (!reference || reference->record != held(s) || !outside_references(s).none()) continue;
        collect(s);
        if (s->count != 1) return nullptr;
        reference->record = {};
        reference->type = frame_type(frame_kind::other, entry::none); // whoever still has it finds no space there
        s->count = 0;
        return s;
    }
    return nullptr;
}

} // namespace zalvor
