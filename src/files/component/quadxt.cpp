#include "files/component/quadxt.h"

#include "codes/token_codes.h"
#include "files/component/cf_arguments.h"
#include "files/component/engine/cf_xa.h"
#include "files/file_results.h"
#include "memory/compact.h"
#include "memory/heap/mapped.h"
#include "memory/heap/memory1.h"
#include "memory/heap/release.h"
#include "memory/tables/pool.h"
#include "memory/values/fsup.h"
#include "platform/process.h"
#include "runtime/settings/evext.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"
#include "spaces/symtab.h"

namespace zalvor {

namespace {

// Its own word is a key of `files`. No key is used twice, in no session: a cell that was saved finds nothing.
struct external_cell : short_cell {
    held stored; // what the file holds, until the workspace needs the room
};

std::map<word, cf_tie_record*> files;

bool is_external(held value) { return exec_is_cell(value) && value->subtype() == indirect::external_variable; }

cf_tie_record* file_of(held value) {
    const auto found = is_external(value) ? files.find(value.as<external_cell>()->own) : files.end();
    return found == files.end() ? nullptr : found->second;
}

cf_tie_record& required_file_of(held cell) {
    cf_tie_record* const f = file_of(cell);
    if (!f) err_signal(err::value);
    return *f;
}

pocket* comp_ref_release(pocket* cell) {
    if (const auto entry = files.extract(static_cast<external_cell*>(cell)->own)) cf_untie(*entry.mapped());
    return cell;
}

// A value that somebody else holds, too, stays for now: to let go of it would make no room. It may be that of an x[i]←v
// under way, and comp_ref_write will compare the new value with it.
void forget_stored_values() {
    ws_for_each_block([](pocket* block) {
        if (is_external(block)) {
            held& stored = static_cast<external_cell*>(block)->stored;
            if (stored && stored->count > 1)
                ws_forget_kept_values = forget_stored_values;
            else
                pock_release(stored);
        }
        return ws_after(block, block->block_words());
    });
}

// Not what can change unseen: a file that others write, an array that is assigned to where it is mapped.
void remember_stored(const slot& cell, const cf_tie_record& f, const slot& value) {
    const auto c = cell.value.as<external_cell>();
    pock_release(c->value); // left there when the cell was serialised: read_cells in data/serial/partner_write.cpp
    pock_release(c->stored);
    if (f.shared || !map_records().empty()) return;
    c->stored = pock_share(value.value);
    ws_forget_kept_values = forget_stored_values;
}

// The file was tied by the session that saved the name.
pocket* forget_saved_association(pocket* block) {
    const auto entry = static_cast<symtab_entry*>(block);
    if (block->kind() == pocket_class::name && !pool_is_node(block) && is_external(entry->value) &&
        !file_of(entry->value)) {
        pock_release(entry->value);
        entry->classify(name_class::undefined);
    }
    return ws_after(block, block->block_words());
}

bool is_shared_file(const std::string& path) {
    const open_file file(os_open(path, open_for::reading));
    std::uint8_t variant = 0;
    os_read_at(file, &variant, sizeof variant, offsetof(cf_header, variant));
    return variant == cf_variant_external_shared;
}

// A file that isn't there is made.
cf_tie qf_xt_open(const std::u32string& given) {
    const std::u32string name = sysfn_with_default_extension({U".ZXV"}, given);
    const std::string path = cf_path_of(name);
    if (const auto status = os_status(path))
        return cf_open({name}, {status->kind == file_kind::regular && is_shared_file(path)},
                       cf_contents::external_variable);
    cf_tie tie = cf_create(name, {.properties = {}, .external_variable = true});
    cf_finish_creation(*tie);
    return tie;
}

held qf_xt_bind(cf_tie tie) {
    static word next_key = word(os_system_time());
    pock_set_cell_finaliser(indirect::external_variable, 0, comp_ref_release);
    external_cell* const cell = exec_new_cell<external_cell>(indirect::external_variable);
    cell->own = next_key++;
    files[cell->own] = &cf_tie_enter(std::move(tie), cf_internal_tie);
    return cell;
}

std::u16string name_argument(slot& value) {
    pock_require_array(value);
    if (!value->is_character()) err_signal(err::domain);
    if (value->rank() > 1) err_signal(err::rank);
    return std::u16string(rt_trim_blanks(pock_to_u16(value.get())));
}

cf_tie_record* file_of_name(std::u16string_view name) {
    const symtab_entry* const entry = ns_lookup_dotted(name);
    return entry ? file_of(entry->value) : nullptr;
}

void associate(const std::u16string& name) {
    pock_require_array(reg.left);
    if (!reg.left->is_character()) err_signal(err::domain);
    if (reg.left->rank() > 1) err_signal(err::rank);
    if (name.empty() || tok_name_length(utf32_from_utf16(name)) != name.size()) err_signal(err::domain);
    const temp_entry kept{pock_share(sym_lookup(name, insert::yes))};
    const auto entry = [&] { return kept.value.as<symtab_entry>(); };
    if (entry()->classified() != name_class::undefined && entry()->classified() != name_class::variable)
        err_signal(err::domain);
    if (exec_is_cell(entry()->value) && !is_external(entry()->value)) err_signal(err::nonce);
    cf_tie_slot_claim(cf_internal_tie);
    temp_entry value{qf_xt_bind(qf_xt_open(cf_name_argument(reg.left)))};
    std::swap(entry()->value, value.value);
    entry()->classify(name_class::variable);
}

} // namespace

action sysfn_quad_xt() {
    const std::u16string name = name_argument(reg.right);
    if (reg.left) associate(name);
    const cf_tie_record* const f = file_of_name(name);
    const held file_name = f ? pock_from_u32str(f->name) : pock_empty_text();
    return reg.left ? give_shy(file_name) : give(file_name);
}

held comp_ref_expand(slot& cell) {
    cf_tie_record& f = required_file_of(cell.value);
    if (const held stored = cell.value.as<external_cell>()->stored) return pock_share(stored);
    const cf_lock lock(f, cf_lock_mode::read);
    temp_entry value;
    cf_xa_read(f, value);
    remember_stored(cell, f, value);
    return value.give();
}

action comp_ref_write() {
    cf_tie_record& f = required_file_of(reg.left.value);
    const cf_lock lock(f, cf_lock_mode::maintain);
    const temp_entry before{std::exchange(reg.left.value.as<external_cell>()->stored, held{})};
    cf_xa_write(f, reg.right, before, cf_time_now());
    remember_stored(reg.left, f, reg.right);
    return action::act_none;
}

cf_tie_record& qf_xt_file_of_name(slot& name) {
    cf_tie_record* const f = name->rank() <= 1 ? file_of_name(name_argument(name)) : nullptr;
    if (!f) err_signal(err::file_tie);
    return *f;
}

void qf_xt_dissociate(held copy) {
    if (is_external(copy)) copy.as<external_cell>()->own = 0;
}

void qf_xt_workspace_event(ws_event event) {
    if (event == ws_event::teardown)
        for (const auto& [key, f] : std::exchange(files, {})) cf_untie(*f);
    if (event == ws_event::loaded) ws_for_each_block(forget_saved_association);
}

} // namespace zalvor
