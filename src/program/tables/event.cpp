#include "codes/event.h"

#include "classes/oo_instance.h"
#include "codes/err.h"
#include "com/server/served_object.h"
#include "com/types/loaded_libraries.h"
#include "core/cells/futures.h"
#include "core/doors/bytecode.h"
#include "core/functions/profile.h"
#include "core/threads/lifetime.h"
#include "core/watch/aplmon.h"
#include "dotnet/net_names.h"
#include "files/component/qfile.h"
#include "files/native/quadmap.h"
#include "files/workspace/ext_ws.h"
#include "gui/bars/status_styles.h"
#include "gui/events/session_events.h"
#include "gui/making/saved/object_rebuild.h"
#include "gui/screens/qsr.h"
#include "ide/debugger/debugger.h"
#include "ide/documents/closing.h"
#include "ide/explorer/explorer_frame.h"
#include "ide/find_objects/find_window.h"
#include "ide/frame/lone_windows.h"
#include "ide/properties/property_sheet.h"
#include "ide/remote/link_start.h"
#include "ide/session/captions.h"
#include "ide/tracer/trace_windows.h"
#include "memory/heap/resources.h"
#include "memory/heap/weak_references.h"
#include "remote/shared/sv_record.h"
#include "runtime/files/file_io.h"

#include <optional>
#include <utility>

namespace zalvor {

namespace {

void flush_files(ws_event event) {
    if (event == ws_event::idle || event == ws_event::teardown) nf_flush_dirty();
}

// In the order in which they hear of an event, mostly from the lower floors up. Of `teardown` the last one hears first:
// what uses others goes before them.
constexpr ws_event_handler handlers[] = {
    bc_on_ws_event,         weak_ref_ws_event,    sysfn_profile_ws_event,
    sysfn_aplmon_ws_event,  fut_ws_event,         thr_ws_event_hook,
    xws_workspace_event,    cf_workspace_event,   map_ws_event,
    hook_native_ws_event,   sv_ws_event,          flush_files,
    gui_ws_event,           evt_ws_event,         evt_status_ws_event,
    scr_on_ws_event,        ed_workspace_event,   ed_trace_workspace_event,
    dbg_workspace_event,    vimo_on_ws_event,     swin_workspace_event,
    expl_workspace_event,   fobj_workspace_event, props_workspace_event,
    net_ws_event,           srv_ws_event,         tlib_ws_event,
    swin_lone_window_event, oo_ws_event,
};

void exec_event_call(ws_event_handler handler, ws_event event, std::optional<apl_error>& first) {
    try {
        handler(event);
    } catch (const apl_error& error) {
        if (error.is_request()) throw;
        if (!first) first = error;
    }
}

} // namespace

void exec_broadcast_ws_event(ws_event event) {
    static bool quitting = false;
    if (event == ws_event::quitting && std::exchange(quitting, true)) return;
    std::optional<apl_error> first;
    if (event == ws_event::teardown)
        for (auto handler = std::end(handlers); handler != std::begin(handlers);)
            exec_event_call(*--handler, event, first);
    else
        for (const ws_event_handler handler : handlers) exec_event_call(handler, event, first);
    if (first) throw *first;
}

} // namespace zalvor
