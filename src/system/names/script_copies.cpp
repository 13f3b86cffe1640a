#include "system/names/script_copies.h"

#include "spaces/levels.h"
#include "system/names/space_copies.h"

#include <vector>

namespace zalvor {

namespace {

// What a script of its own gets. A file stays that of the original: who changes a copy doesn't mean to write into it.
held lines_of_script(const source_reference* source) { // not counted
    const auto script = source->script.as<script_record>();
    return script->has_kept_lines() ? script->kept_lines : script->source;
}
// If the original's lines are only a part of a text, the copy's script refers to that part.
held lines_of(const source_reference* source) { return source->line_count != 0 ? source : lines_of_script(source); }

// The copy is new, or the same has been copied into it before. What has no parent, such as #, is defined by no script.
bool may_take_script(const slot& copy, const slot& script) {
    if (!copy.value.as<space_record>()->parent) return false;
    const source_reference* const present = oo_source_of(copy.value.as<space_record>());
    if (!present) return true;
    if (present->line_count != 0) return false; // it belongs to the text around it
    const temp_entry own{pock_share(present->script)};
    return ns_scripts_agree(own, script);
}

held new_script(const slot& source) { // one reference for the caller
    const auto script = oo_new_record<script_record>();
    script->source = pock_share(lines_of(source.value.as<source_reference>()));
    return script;
}

held new_reference(const slot& script, word first_line, word line_count) { // one reference for the caller
    const auto made = oo_new_record<source_reference>();
    made->script = pock_share(script.value);
    made->first_line = first_line;
    made->line_count = line_count;
    return made;
}

void refer_to_script(const slot& copy, const slot& script, word first_line, word line_count) {
    const temp_entry made{new_reference(script, first_line, line_count)};
    if (!copy.value.as<space_record>()->class_info) oo_give_class_info(copy);
    pock_install(oo_info(copy.value.as<space_record>())->source, made.value);
}

} // namespace

carried_script ns_script_around_copy(const space_record* original) {
    const held script = oo_source_of(original)->script;
    const space_record* outermost = original;
    for (;;) {
        const space_record* const around = ns_deref_space(outermost->parent);
        const source_reference* const source = oo_source_of(around);
        if (!source || source->script != script || !ns_copy_of(around)) break;
        outermost = around;
    }
    if (outermost == original) return {};
    const source_reference *const from = oo_source_of(outermost), *const to = oo_source_of(
                                                                      ns_copy_of(outermost).as<space_record>());
    if (!to || to->script.as<script_record>()->source != lines_of(from)) return {};
    return {to->script, from->first_line};
}

void ns_copy_script(const slot& original, const slot& copy) {
    const temp_entry source{pock_share(oo_source_of(original.value.as<space_record>()))};
    if (!source) return;
    const auto own = [&] { return source.value.as<source_reference>(); };
    if (const carried_script around = ns_script_around_copy(original.value.as<space_record>()); around.script)
        return refer_to_script(copy, temp_entry{pock_share(around.script)}, own()->first_line - around.lines_before,
                               own()->line_count);
    const temp_entry script{new_script(source)};
    if (may_take_script(copy, script)) refer_to_script(copy, script, 0, 0);
}

stored_script ns_stored_script(const space_record* space) {
    const source_reference* part = oo_source_of(space);
    if (!part) return {};
    // The text of a copy may be a part of another text, and that a part of a third: their first lines add up.
    stored_script found{{}, part->first_line, part->line_count};
    for (; lines_of_script(part)->whole_type() == source_reference::type_word; found.first_line += part->first_line) {
        part = lines_of_script(part).as<source_reference>();
        if (found.line_count == 0) found.line_count = part->line_count;
    }
    if (lines_of_script(part)->is_array()) found.text = lines_of_script(part);
    return found;
}

void ns_take_script(const slot& space, const slot& text, word first_line, word line_count) {
    temp_entry script{oo_new_record<script_record>()};
    script.value.as<script_record>()->source = pock_share(text.value);
    if (line_count != 0) {
        const temp_entry part{new_reference(script, first_line, line_count)};
        script.set(new_script(part));
    }
    refer_to_script(space, script, 0, 0);
}

void ns_join_script(const slot& space, const slot& around, word lines_before, word line_count) {
    const source_reference* const source = oo_source_of(around.value.as<space_record>());
    refer_to_script(space, temp_entry{pock_share(source->script)}, source->first_line + lines_before, line_count);
}

void ns_part_scripts(const slot& original, const slot& copy) {
    const temp_entry source{pock_share(oo_source_of(original.value.as<space_record>()))};
    if (!source) return;
    const auto own = [&] { return source.value.as<source_reference>(); };
    const carried_script around = ns_script_around_copy(original.value.as<space_record>());
    const word lines_before = around.script ? around.lines_before : own()->first_line;
    const bool is_alone = around.script.empty();
    const temp_entry script{is_alone ? new_script(source) : pock_share(around.script)};
    std::vector<const space_record*> definitions{copy.value.as<space_record>()};
    while (!definitions.empty()) {
        const space_record* const definition = definitions.back();
        definitions.pop_back();
        if (source_reference* const part = oo_source_of(definition); part && part->script == own()->script) {
            part->first_line -= lines_before;
            pock_install(part->script, script.value);
        }
        sym_each_defined(oo_class_member_table(definition), [&](const symtab_entry* name) {
            if (ns_has_flag(name->value, space_flag::nested_definition) &&
                ns_deref_space(ns_deref_space(name->value)->parent) == definition)
                definitions.push_back(ns_deref_space(name->value));
        });
    }
    if (is_alone) oo_source_of(copy.value.as<space_record>())->line_count = 0; // all of them
}

} // namespace zalvor
