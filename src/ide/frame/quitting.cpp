#include "ide/frame/quitting.h"

#include "ide/dialogs/dialog_table.h"
#include "ide/frame/captions.h"
#include "ide/frame/default_session.h"
#include "ide/frame/posted_commands.h"
#include "ide/frame/session_class.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "session/log/line_reader.h"

namespace zalvor {

namespace {

struct kept_at_end {
    const char* setting;
    std::u32string caption;
    bool wanted;
};

} // namespace

// Changed texts are asked about by the command that ends the session.
void swin_ask_to_quit() {
    kept_at_end session{"SaveSessionOnExit", U"Save &Session Configuration", false},
        workspace{"SaveContinueOnExit", U"Save &Continue Workspace", false},
        log{"SaveLogOnExit", U"Save Session &Log", true};
    item::items contents{item::label(U"Quit Zalvor Tembor-64. Are you sure?")};
    for (kept_at_end* const one : {&session, &workspace, &log}) {
        one->wanted = cfg_get_int(one->setting, one->wanted);
        contents.push_back(item::of(item_kind::check_box, int(contents.size()) + 2, one->caption).bound(one->wanted));
    }
    contents.push_back(item::buttons({item::ok(U"&Yes"), item::cancel(U"&No")}));
    if (dlg_run(swin_session_frame(), {std::u32string(product_title), item::column(contents)}) != dialog_button::ok)
        return;
    for (const kept_at_end* const one : {&session, &workspace, &log}) cfg_set_int(one->setting, one->wanted);
    sess_saves_log = log.wanted;
    if (session.wanted) swin_post_command({posted::save_session, swin_session_file()});
    swin_post_command({workspace.wanted ? posted::continue_later : posted::off});
}

} // namespace zalvor
