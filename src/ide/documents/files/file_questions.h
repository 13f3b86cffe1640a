// What the user is asked about the files that texts are linked to. An answer may be remembered; then the question is
// not shown again.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

enum class yes_or_no { yes, no };

bool src_ask_create_file(const document* about, std::u32string_view name);
bool src_ask_encode_utf8(const document* about, std::u32string_view name);
bool src_ask_overwrite(const document* about, std::u32string_view name); // which others have changed

// What is shown when a file has changed since its text was read: the text without the file's changes, the changed file,
// or another one. `written` is the time that the file had before.
enum class changed_file { keep_out = 0, use = 16, browse = 32 };
changed_file src_ask_changed_file(std::u32string_view name, std::int64_t written);

// Whether a script is fixed in spite of its errors. None: nobody was asked, and it is not. `about` is null for ⎕FIX.
std::optional<bool> src_ask_keep_errors(const document* about, std::u32string_view first_error);

// What becomes of an edited text; several of them together. The numbers are kept as remembered answers.
namespace save_choice {
constexpr int writes = 0x100, fixes = 0x200, closes = 0x4000, cancels = 0x8000, becomes_variable = 0x10000,
              discards = 0x20000;
}
struct save_question {
    std::u32string file;                    // empty: it is linked to none
    bool has_changed = false;               // on disk, since it was read
    bool has_gone = false;                  // or lies elsewhere: the text would make a new one
    std::vector<std::u32string> loses = {}; // the names of definitions that have other ones now
    bool may_fix = true, may_be_variable = true;
};
int src_ask_save_choice(const document& about, const save_question& asked);

// The answer that is remembered for files with this one's extension. None: the user is asked each time.
std::optional<int> src_kept_save_choice(std::u32string_view file);
void src_keep_save_choice(std::u32string_view file, std::optional<int> choice);

std::u32string src_ask_variable_name(const document& about,
                                     std::u32string_view title = U"Save in Workspace"); // empty: none that can be one

} // namespace zalvor
