#include "ide/documents/files/kept_texts.h"

#include "ide/documents/document.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "runtime/core_names.h"
#include "runtime/files/file_io.h"
#include "runtime/files/user_files.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

std::string ed_keep_changed_texts(const std::string& core) {
    std::string texts;
    for (const auto& one : ed_windows()) {
        if (!one->is_changed()) continue;
        texts += "⍝ ---- " + utf8_from_utf16(one->name) + '\n';
        for (int line = 0; line < one->text.lines.count(); ++line)
            texts += utf8_from_utf32(one->text.lines.text(line)) + '\n';
    }
    if (texts.empty()) return {};
    for (const std::string& place : {core, rt_user_files_folder() + '/' + std::string(os_leaf_of(core))}) {
        const std::string path = place + ".texts";
        const open_file file(os_open_private(path));
        if (file && nf_write_all(file, texts.data(), texts.size())) return path;
    }
    return {};
}

std::string ed_keep_changed_texts() {
    const bool has_some = std::ranges::any_of(ed_windows(), [](const auto& one) { return one->is_changed(); });
    return has_some ? ed_keep_changed_texts(fatal_dizoduv_name()) : std::string();
}

} // namespace zalvor
