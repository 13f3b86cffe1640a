/*
 * Replaces the active workspace, or only its session, and carries over what is to live on. A file
 * is read into an image outside the active heap, and refusals come while that heap still stands.
 * Then the old workspace is torn down, the image installed, and the process's own state brought
 * into line with it. The session travels as an image of its own, taken before the change and moved
 * into the new ⎕SE afterwards. Images that can't run as they lie first pass through `rebuilt`.
 */
#include "files/workspace/wsload.h"

#include "classes/oo_core.h"
#include "classes/oo_ctors.h"
#include "codes/event.h"
#include "codes/messages/workspace_messages.h"
#include "core/doors/bytecode.h"
#include "core/errors/dmx.h"
#include "core/exec.h"
#include "core/functions/stepping.h"
#include "core/threads/scheduler.h"
#include "core/watch/monitor.h"
#include "data/source/source_links.h"
#include "files/workspace/obstacles.h"
#include "files/workspace/wsmove.h"
#include "files/workspace/wssave.h"
#include "memory/compact.h"
#include "memory/heap/region.h"
#include "memory/object_table.h"
#include "memory/tables/pool.h"
#include "memory/values/items.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/settings.h"
#include "runtime/start_notes.h"
#include "runtime/text/utf.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/thread.h"
#include "spaces/wsinit.h"
#include "zalvor.h"

namespace zalvor {

namespace {

void move_variables(image_mover& mover, const variable_blocks& blocks, sysvar::scope scope) {
    for (unsigned code = 0; code < sysvar::count; ++code)
        if (const held* kept = sysfn_slot_in(blocks, code);
            kept && code != sysvar::se && sysfn_sysvar_scope(code) == scope)
            mover.move_variable(code, *kept);
}

void move_session(image_mover& mover, const heap_image& image) {
    mover.fill_space(image.session_space(), *sysfn_sysvar_slot(sysvar::se));
    move_variables(mover, {.session = image.roots.session_variables}, sysvar::scope::session);
}

// The event comes first, so that what its handlers change is still in the image. The function
// links go along because the mover's `finish` gives moved functions their sources from them.
heap_image wsfile_preserve_session(ws_obstacle::set tested) {
    exec_broadcast_ws_event(ws_event::saving_session);
    const global_view globals;
    cmd_ws_op_preconditions(tested);
    ws_drop_caches();
    register_block roots = ws_session_roots();
    roots.function_links = reg.function_links;
    return image_plan(roots, reg.root_space.as<space_record>()).to_image();
}

// Ends by writing false and not the earlier value, so two of these must not be nested.
struct session_stays {
    explicit session_stays(bool it_does) { pock_session_stays = it_does; }
    ~session_stays() { pock_session_stays = false; }
};

void wsfile_restore_session(const heap_image& session) {
    const space_guard guard;
    // The mover takes the space that is current when it is made as the home of whatever comes
    // without its own parent. Here that has to be ⎕SE, so the switch stands before the mover.
    ns_switch_to_space(*sysfn_sysvar_slot(sysvar::se));
    image_mover mover(session);
    move_session(mover, session);
    mover.finish();
}

// One mover serves all the roots, so a value that several of them share comes once and stays
// shared. `finish` waits until the last root has been moved, as a parent may come with a later
// one.
bool fill_clear_workspace(const heap_image& image) { // true: bytecode was left behind
    image_mover mover(image);
    mover.make_room_for_all();
    if (image.root_space()) mover.fill_space(image.root_space(), reg.root_space);
    if (image.session_space()) move_session(mover, image);
    move_variables(mover, {.workspace = image.roots.workspace_variables}, sysvar::scope::workspace);
    const held global_value = mover.move(image.roots.global_value.is_pocket() ? image.roots.global_value : held{});
    reg.global_value = global_value;
    const held bound_program = mover.move(image.roots.bound_program);
    reg.bound_program = bound_program;
    for (unsigned i = 0; i < std::size(reg.com_substitutes); ++i) {
        const held moved = mover.move(image.roots.com_substitutes[i]);
        reg.com_substitutes[i] = moved;
    }
    const held root_object_pocket = mover.move(image.intact ? image.roots.gui_objects : held{});
    reg.gui_objects = root_object_pocket;
    mover.finish();
    return mover.bytecode_discarded;
}

// An image that cannot run as it lies is moved, value by value, into a clear workspace. The active one waits aside
// until that has succeeded.
heap_image rebuilt(const heap_image& image, bool& bytecode_discarded) {
    ws_clear_registers();
    // These bounds are kept beside the heap, and the temporary workspace may need others, so
    // `put_back` restores them together with the heap.
    const auto small_integers = std::pair(ws_heap.small_int_low, ws_heap.small_int_high);
    bc_forget_translations();
    const object_table_aside objects;
    heap_image active = ws_take_heap();
    const auto put_back = [&] {
        ws_install_heap(std::move(active));
        std::tie(ws_heap.small_int_low, ws_heap.small_int_high) = small_integers;
    };
    try {
        ws_init_workspace();
        ws_init_session();
        bytecode_discarded = fill_clear_workspace(image);
        // Only one heap can be active, so the finished one is taken out before the old one goes
        // back.
        heap_image made = ws_take_heap();
        put_back();
        return made;
    } catch (const apl_error& error) {
        put_back();
        if (error.number == err::ws_full) ws_refuse(why::workspace_too_large);
        throw;
    } catch (...) {
        put_back();
        throw;
    }
}

void renew_threads() { // at most the session's was saved
    if (reg.si_top.empty()) return ws_init_stack();
    // The old record is held until the new one has taken its name, diagnostics and events.
    // Swapping exchanges the references, so no count has to change.
    const temp_entry saved{pock_share(thr_running())};
    thr_init_table();
    std::swap(thr_running()->name, saved.value.as<thread_record>()->name);
    std::swap(thr_running()->diagnostics, saved.value.as<thread_record>()->diagnostics);
    std::swap(thr_running()->events, saved.value.as<thread_record>()->events);
}

// Editors once left variables without any name, which nobody can list, copy or expunge.
void drop_nameless_variables() {
    held_list found;
    // Pool nodes are of the same kind as names and must be told apart before the text is read. The
    // blocks are only gathered here, since releasing values during the walk would change the heap
    // under it.
    ws_gather_blocks(found, [](const pocket* block) {
        const auto entry = static_cast<const symtab_entry*>(block);
        return block->kind() == pocket_class::name && !pool_is_node(block) && !entry->is_sentinel() &&
               entry->text().empty() && entry->classified() == name_class::variable;
    });
    while (!found.empty()) {
        const temp_entry nameless{found.pop()};
        pock_release(nameless.value.as<symtab_entry>()->value);
        nameless.value.as<symtab_entry>()->classify(name_class::undefined);
    }
}

void wsfile_finish_load() { // what the process keeps beside the heap
    pool_take_in();
    // Example: a first item of -5 and 20 items give the bounds -5 and 14.
    ws_heap.small_int_low = pock_item_int(reg.small_integers->items()[0].get(), 0, 0);
    ws_heap.small_int_high = ws_heap.small_int_low + std::int32_t(reg.small_integers->item_count()) - 1;
    renew_threads();
    err_set_number(dmx_latest_error_number());
    exec_unpack_session_flags(reg.session_flags);
    exec.statement_offset = reg.statement_offset;
    exec.returned = no_function;
    exec.at_session = session_task::read_line;
    si_monitor_convert(monitor_clocks::of_this_process);
    si_forget_steps();
    // Empty if the file brought no session. Ours is then moved into the fresh one that is made
    // here.
    if (reg.session_variables.empty()) ws_init_session();
    ws_compactions = ws_freed_passes = ws_compactions_asked = 0;
}

bool start_workspace(after_load then) { // true: a statement goes on
    // The exchange stands first in the condition, so the flag is cleared for stay_quiet as well
    // and can't act later. With `run`, a set flag resumes the statement and a clear one asks for
    // ⎕LX; with stay_quiet neither happens.
    const bool resumes = std::exchange(exec.modes.resume_after_load, 0) && then == after_load::run;
    exec.latent_wanted = then == after_load::run && !resumes;
    if (resumes) {
        reg.result.set(exec.modes.result_expected ? pock_bool_zero() : held{}); // ⎕SAVE answers 0 after a load
        exec.at_session = session_task::resume_saved_statement;
        thr_set_state(thr_self(), thread_state::defined_function);
        return true;
    }
    ws_clear_registers();
    si_cut_back_on_error();
    si_cut_back_to_barrier();
    si_unwind_to_suspension(false);
    if (si_top()->frame_class() == frame_kind::bottom) ns_switch_to_space(reg.root_space);
    return false;
}

} // namespace

void wsfile_clear_workspace() {
    // Preserved only after the instances are gone, as destroying them may still change ⎕SE.
    oo_destroy_workspace_instances();
    const heap_image session = wsfile_preserve_session({});
    const ws_uninterrupted whole;
    const session_stays until_it_is_back(true);
    // From here on there is no way back, so an error in a handler must not stop the change
    // halfway.
    err_guard([] { exec_broadcast_ws_event(ws_event::teardown); });
    ws_clear_workspace();
    wsfile_forget_file();
    err_set_number(0);
    wsfile_restore_session(session);
    exec_broadcast_ws_event(ws_event::session_restored);
}

load_report wsfile_load(partner_source& source, after_load then) {
    heap_image image = wsfile_read_image(source, image_use::load);
    const bool brings_session = image.session_space();
    if (!image.root_space() && !brings_session) ws_refuse(why::file_is_no_workspace);
    // `rebuilt` moves values and names but no stack, so a file in another format can be loaded
    // only without one. Its version is in the upper bits: format 0x1203 shifted by 8 gives 0x12,
    // that is 18.
    if (!image.current && image.has_stack())
        ws_refuse(why::workspace_stack_is_of_old_version, utf16_digits(image.format >> 8));

    if (ws_session_is_connected()) ws_refuse(why::session_object_shares_variable);
    std::optional<heap_image> session;
    if (!brings_session) session = wsfile_preserve_session(ws_obstacle::these(ws_obstacle::root_from_session));
    // Both must fit at once: with 100 MB usable, an image of 70 and a session of 40 are refused.
    if (image.bytes() + (session ? session->bytes() : 0) > ws_usable_bytes()) ws_refuse(why::workspace_too_large);
    load_report report{};
    report.is_summed = image.intact && image.is_summed;
    if (!image.current || !image.root_space()) image = rebuilt(image, report.bytecode_discarded);

    if (oo_destroy_workspace_instances() && session) session = wsfile_preserve_session({}); // they may have used ⎕SE
    const ws_uninterrupted whole;
    const session_stays until_it_is_back(session.has_value());
    err_guard([] { exec_broadcast_ws_event(ws_event::teardown); });
    ws_install_heap(std::move(image));
    wsfile_forget_file();
    wsfile_finish_load();
    drop_nameless_variables();
    err_guard([] { exec_broadcast_ws_event(ws_event::cleared); });
    if (session) wsfile_restore_session(*session);
    avu_force3_all();
    // After the session is back, because a statement that goes on may use ⎕SE.
    report.resumes = start_workspace(then);
    exec_broadcast_ws_event(ws_event::loaded);
    return report;
}

load_report wsfile_load(const found_workspace& found, after_load then) {
    workspace_content content = wsfile_content_of(found.file); // by the time it is loaded others may have saved it
    wsfile_source source(found.file);
    const wsfile_reading shown(found, image_use::load);
    const load_report report = wsfile_load(source, then);
    const ws_uninterrupted whole;
    // Only now: a refused load must leave the old name, and the load itself forgets which file the
    // workspace had.
    sysfn_set_wsid_text(found.name);
    content.is_summed = report.is_summed;
    wsfile_note_file(found.path, std::move(content));
    src_find_files_beside(found.path, {});
    return report;
}

void wsfile_load_session(const std::string& path) {
    using namespace ws_obstacle;
    cmd_ws_op_preconditions(all_but(open_windows, shared_variables, ole_clients, mapped_files, root_from_session));
    const open_file file(os_open(path, open_for::reading));
    if (!file) ws_refuse(why::workspace_not_found);
    wsfile_source source(file);
    const heap_image image = wsfile_read_image(source, image_use::load_session);
    if (!image.session_space()) ws_refuse(why::file_is_no_workspace);

    // Our session waits in `before` while a fresh one is filled. On failure the swap puts it back,
    // and the half-filled one goes with `before`.
    temp_entry before{std::exchange(reg.session_variables, held{})};
    try {
        ws_init_session();
        wsfile_restore_session(image);
    } catch (...) {
        std::swap(reg.session_variables, before.value);
        throw;
    }
    before.release();
    exec_broadcast_ws_event(ws_event::session_restored);
}

void wsfile_load_own_session(std::string path) {
    const std::string saved = utf8_from_utf32(wsfile_session_name(utf32_from_utf8(path)));
    if (os_status(saved)) path = saved;
    // It is no error if neither file is there. err_guard gives 0 for success, so the path is noted
    // as damaged only if reading it failed.
    if (!os_status(path) || err_guard([&] { wsfile_load_session(path); }) == 0) return;
    wsfile_damaged_session = path;
    rt_tell_without_session("Failed to complete read of session file \"" + path +
                            "\".\nBefore it is written, it is kept as a .damaged one.");
}

void wsfile_load_session_at_start() {
    const std::string path = cfg_get_text("SESSION_FILE");
    if (!path.empty() && !(rt_host_options & ZALVOR_NO_GUI)) wsfile_load_own_session(path);
}

} // namespace zalvor
