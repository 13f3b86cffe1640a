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
    virtual void fixed(bool /*well*/) {}
    virtual void brought_forward() {}
    virtual void left() {} // the user closes it: he types on elsewhere at once, though it may stay open for a while
    virtual bool puts_off_news() { return false; } // true: out of view; it asks for them when it shows again
    virtual void enabled(bool /*on*/) {}           // off: it takes no keys while a ⎕ED waits for others
    virtual bool command(std::int32_t /*key_code*/) { return false; } // true: it was one for this face
    virtual void closed() {}                                          // the last word: the document goes

    // As soon as the user has answered. None: nobody can be asked, or the user has left the box.
    virtual std::optional<box_choice> question(const message_box_plan&) { return {}; }
    virtual std::optional<std::u32string> choose_file(const file_box_plan&) { return {}; }
    virtual std::optional<std::u32string> type_text(std::u32string_view /*title*/, std::u32string_view /*what*/) {
        return {};
    }
};

} // namespace zalvor
