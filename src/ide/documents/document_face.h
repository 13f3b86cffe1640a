// Who shows a document: a window, or the client of a remote session. It is told what changed and asked the questions;
// documents know nothing else of windows.
#pragma once

#include "platform/windows/desktop/dialog.h"
#include "session/text/text_edit.h"

namespace zalvor {

struct document_face : text_watcher {
    static constexpr int no_line = -1;

    virtual void execution_line(int /*line*/) {} // the one that runs next; or no_line
    virtual void caption_changed() {}
    virtual void kind_changed() {} // what the text stands for, whether it can be changed, its colours and margins
    virtual void brought_forward() {}
    virtual void closed() {} // the last word: the document goes

    // The number of the button, as soon as the user has pressed one. None: nobody can be asked.
    virtual std::optional<int> question(const message_box_plan&) { return {}; }
};

} // namespace zalvor
