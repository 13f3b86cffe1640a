#include "ide/documents/files/kept_texts.h"

#include "ide/documents/document.h"
#include "platform/files.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "runtime/core_names.h"
#include "runtime/files/file_io.h"
#include "runtime/files/user_files.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <utility>

namespace zalvor {

namespace {

struct new_file {
    open_file file;
    std::string path;
};

// None that an earlier session left is replaced: its user may not have looked at it yet.
new_file beside(const std::string& core) {
    for (int number = 1;; ++number) {
        std::string path = core + (number == 1 ? "" : "-" + std::to_string(number)) + ".texts";
        const int file = os_open(path, open_for::new_file, owner_only);
        if (file >= 0 || errno != EEXIST) return {open_file(file), std::move(path)};
    }
}

} // namespace

std::string ed_keep_changed_texts(const std::string& core) {
    std::string texts;
    for (const auto& one : ed_windows()) {
        if (!one->is_changed()) continue;
        texts += "⍝ ---- " + utf8_from_utf16(one->name) + '\n';
        for (int line = 0; line < one->text.lines.count(); ++line)
            texts += utf8_from_utf32(one->text.lines.text(line)) + '\n';
    }
    if (texts.empty()) return {};
    const std::string name = '/' + std::string(os_leaf_of(core));
    for (const std::string& place : {core, rt_user_files_folder() + name, os_temporary_folder() + name}) {
        const new_file kept = beside(place);
        if (!kept.file) continue;
        if (nf_write_all(kept.file, texts.data(), texts.size()) == std::int64_t(texts.size())) return kept.path;
        os_delete_file(kept.path);
    }
    return {};
}

std::string ed_keep_changed_texts() {
    const bool has_some = std::ranges::any_of(ed_windows(), [](const auto& one) { return one->is_changed(); });
    return has_some ? ed_keep_changed_texts(fatal_dizoduv_name()) : std::string();
}

} // namespace zalvor
