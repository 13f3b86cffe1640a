#include "program/tables/ibeams/vocabulary.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/errors/dmx.h"
#include "core/errors/qem.h"
#include "core/idioms/idiom.h"
#include "gui/classes/class_lists.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "session/commands/command.h"
#include "session/display/source_text.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

action ibeam_vocabulary_table() {
    const std::int32_t table =
        pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
    switch (table) {
    case 0: return give(evt_all_events());
    case 1: return give(idiom_list_texts());
    case 2: return give(dmx_catalogue_listing());
    case 3: return give(tok_keyword_list());
    case 4: return give(sysfn_sysvar_block_names());
    case 5: return give(gui_metadata_tables());
    case 6: return give(disp_glyph_list());
    case 7: return give(disp_system_names(sysname_kind::function));
    case 8: return give(disp_system_names(sysname_kind::niladic));
    case 9: return give(cmd_name_list());
    case 10: return give(disp_system_names(sysname_kind::op));
    default: err_signal(err::domain);
    }
}

} // namespace zalvor
