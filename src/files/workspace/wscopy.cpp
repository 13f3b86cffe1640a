/*
 * Brings names out of a saved workspace's image into the current space. A request first becomes a
 * list of `wanted` items: either the names in the source's root that aren't internal, or those
 * found by path. `run` judges them against what the current space has, moves the accepted ones
 * through one image_mover, and then links, renews and announces. Names that aren't found are
 * complained of before anything moves, refused ones only after the rest is done, since a complaint
 * may signal and so leave the call.
 */
#include "files/workspace/wscopy.h"

#include "classes/oo_register.h"
#include "codes/event.h"
#include "codes/messages/workspace_messages.h"
#include "spaces/doors/object_doors.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

// Says whether a name here that has class `of` must stay. An existing function gives way under
// special_names and stays under all_names; an existing label stays under both; an undefined name
// never blocks a copy.
bool wsfile_copy_protected_class(name_class of, protection protect) {
    using enum name_class;
    if (protect == protection::all_names) return of != undefined;
    return of != undefined && of != variable && of != function && of != op && of != space && of != alias;
}

bool can_be_copied(name_class of) {
    using enum name_class;
    return of == label || of == variable || of == function || of == op || of == space;
}

// The user has made no such name, and is not told that it stays behind.
bool is_internal(name_class of) { return of == name_class::alias || of == name_class::trigger; }

// `entry` points into the source image, so a list of these must not outlive it.
struct wanted {
    std::u16string spelled;
    const symtab_entry* entry = nullptr; // or a system variable:
    unsigned code = 0;
    held value{};
};

class copier {
  public:
    copier(const heap_image& source, protection protect, const copy_complaint& complain)
        : source_(source), protect_(protect), complain_(complain), mover_(source) {}

    // Names whose class can't be copied are listed all the same, so that `run` refuses them and
    // the user hears of them.
    std::vector<wanted> everything() const {
        mover_.make_room_for_all();
        std::vector<wanted> all;
        if (source_.root_space())
            for (const symtab_entry* entry : mover_.names_of(source_.root_space()))
                if (!is_internal(entry->classified())) all.push_back({mover_.name_of(entry), entry});
        return all;
    }

    std::vector<wanted> wsfile_copy_check_names(const std::vector<std::u16string>& names) const {
        std::vector<wanted> all;
        for (const std::u16string& name : names) {
            if (const std::optional<wanted> found = look_up(name))
                all.push_back(*found);
            else
                complain_(why::name_not_found, name);
        }
        return all;
    }

    copy_report run(const std::vector<wanted>& all, bool sort_complaints) {
        std::vector<std::u16string> refused;
        std::vector<const wanted*> accepted; // judged first: a name may be asked for twice
        // Example: X is unused here, the list is X X, and all_names holds. Both pass now; judged
        // and moved one by one, the second would meet the first's copy and be refused.
        for (const wanted& w : all) {
            if (w.entry && is_protected(w.entry))
                refused.push_back(w.spelled);
            else
                accepted.push_back(&w);
        }
        for (const wanted* w : accepted)
            if (!w->entry)
                mover_.move_variable(w->code, w->value);
            else if (!mover_.define_if_sound(w->entry))
                refused.push_back(w->spelled);
        // Only now, when the last name has come, can parents and the spaces of functions be linked
        // to copies that came later than what refers to them.
        mover_.finish();
        oo_renew_triggers();
        if (const name_changes changes = changes_of_name(accepted); !changes.empty())
            gui_settle_renamed_objects(changes);
        exec_broadcast_ws_event(ws_event::loaded);
        if (sort_complaints) std::ranges::sort(refused);
        for (const std::u16string& name : refused) complain_(why::name_not_copied, name);
        return {mover_.bytecode_discarded, mover_.unnamed_copies()};
    }

  private:
    const heap_image& source_;
    const protection protect_;
    const copy_complaint& complain_;
    const std::u16string home_ = ns_full_name(ns_deref_space(reg.current_space));
    image_mover mover_;

    // Leads from the old full name to the new one. Copying a.f into #.b gives #.a.f to #.b.f,
    // while f copied into # keeps its name #.f and is left out.
    name_changes changes_of_name(const std::vector<const wanted*>& copied) const {
        name_changes changes;
        for (const wanted* w : copied) {
            if (!w->entry) continue;
            const bool is_full = w->spelled.starts_with(u'#') || w->spelled.starts_with(u'⎕');
            const std::u16string there = is_full ? w->spelled : u"#." + w->spelled,
                                 here = home_ + u'.' + mover_.name_of(w->entry);
            if (there != here) changes[there] = here;
        }
        return changes;
    }

    name_class class_of(const symtab_entry* entry) const {
        return source_.intact ? ns_class_seen(entry) : entry->classified();
    }

    bool is_protected(const symtab_entry* entry) const {
        // insert::no keeps this question from adding the name it asks about.
        const symtab_entry* const ours = sym_lookup(mover_.name_of(entry), insert::no);
        return !can_be_copied(class_of(entry)) || (ours && wsfile_copy_protected_class(ns_class_seen(ours), protect_));
    }

    const space_record* enter(const space_record* space, std::u16string_view segment) const {
        switch (ns_segment_kind(segment)) {
        case path_segment::root: return source_.root_space();
        case path_segment::session: return source_.session_space();
        // A space without a parent gives itself, so going up from the top stays there.
        case path_segment::parent: return space && space->parent ? heap_image::space_in(space->parent) : space;
        default:
            const symtab_entry* const entry = space ? mover_.find(space, segment) : nullptr;
            return entry ? heap_image::space_in(entry->value) : nullptr;
        }
    }

    std::optional<wanted> look_up(const std::u16string& name) const {
        const std::vector<std::u16string> path = ns_split_path(name);
        if (path.empty()) return {};
        const space_record* space = source_.root_space();
        // For a.b.x this enters a, then b, and leaves x to be looked up in b. A step that leads
        // nowhere ends the search.
        for (std::size_t i = 0; i + 1 < path.size(); ++i)
            if (!(space = enter(space, path[i]))) return {};
        if (path.back().starts_with(u'⎕')) return system_variable(space, path.back().substr(1));
        const symtab_entry* const entry = space ? mover_.find(space, path.back()) : nullptr;
        if (!entry || !can_be_copied(class_of(entry))) return {};
        return wanted{name, entry};
    }

    std::optional<wanted> system_variable(const space_record* space, std::u16string_view name) const {
        // ⎕SE is turned away here, being a space and not a value to move. `spelled` stays empty
        // below, since `run` neither refuses nor renames system variables.
        const int code = tok_sysvar_index(name);
        if (code < 0 || code == sysvar::se) return {};
        const variable_blocks blocks{source_.roots.session_variables, source_.roots.workspace_variables,
                                     space ? space->variables : held{}};
        const held* const kept = sysfn_slot_in(blocks, code);
        if (!kept) return {};
        return wanted{.spelled = {}, .code = unsigned(code), .value = *kept};
    }
};

} // namespace

copy_report wsfile_copy(const heap_image& source, const std::optional<std::vector<std::u16string>>& names,
                        protection protect, const copy_complaint& complain) {
    copier copy(source, protect, complain);
    return copy.run(names ? copy.wsfile_copy_check_names(*names) : copy.everything(), !names);
}

} // namespace zalvor
