// Images in files: workspaces, session files, external workspaces and core files (docs/formats.md). Every failure is a
// refusal.
#pragma once

#include "data/serial/partner.h"
#include "files/workspace/image/image_plan.h"
#include "platform/files.h"

#include <functional>
#include <string>

namespace zalvor {

// Which existing files a save may replace. With the first two, wssave.cpp refuses if another session has saved in the
// active workspace's file since we loaded or saved it, even while we write.
enum class overwriting {
    workspaces, // any workspace or session file
    our_own,    // only the active workspace's file: wssave.cpp sees to that, too
    anything,
    nothing,
};

// What a file holds, as far as one must know to see whether somebody has saved other work there.
struct workspace_content {
    std::string start;     // with checksums of all the rest
    std::int64_t written;  // the file's date
    bool is_summed = true; // else an older version has saved long arrays without one, and only the date can tell

    bool is_still(const workspace_content& now) const {
        return start == now.start && (is_summed || written == now.written);
    }
};
workspace_content wsfile_content_of(int file);

// The file is whole and on the disk afterwards, or else as it was before. `last_look` is called just before the new
// file takes the old one's place, and may still refuse; other sessions that come to theirs in the same folder wait
// meanwhile. Pointers in the file count from `base`.
workspace_content wsfile_write_image(const std::string& path, image_plan& plan, file_kind_byte kind,
                                     overwriting allowed, word base = saved_heap_base,
                                     const std::function<void()>& last_look = {});

class wsfile_source final : public partner_source {
    int file_;
    word at_ = 0, size_; // until where it reads

  public:
    explicit wsfile_source(int file); // all of it
    wsfile_source(int file, word from, word bytes) : file_(file), at_(from), size_(from + bytes) {}
    word left() const override { return size_ - at_; }
    word read(void* into, word count) override;
};

// A copy takes what is sound from a damaged file, and from any kind of file.
enum class image_use { load, load_session, copy };
heap_image wsfile_read_image(partner_source& source, image_use use);

std::optional<file_kind_byte> wsfile_kind_of(const std::string& path); // nothing: it begins like no image

} // namespace zalvor
