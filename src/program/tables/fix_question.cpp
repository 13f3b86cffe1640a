// Whether to keep a script that has errors: ⎕FIX asks the user in the same box as the editor.
#include "data/source/script_source.h"
#include "ide/documents/files/file_questions.h"
#include "runtime/text/utf.h"

namespace zalvor {

bool hook_keep_errors(std::string_view first_error) {
    return src_ask_keep_errors(nullptr, utf32_from_utf8(first_error)).value_or(false);
}

} // namespace zalvor
