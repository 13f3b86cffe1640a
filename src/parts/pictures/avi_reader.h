// Silent AVI files whose frames are plain or packed in runs. What is cut or forged gives no clip.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

namespace zalvor {

struct avi_clip {                 // its views are of the file's bytes
    std::string_view format = {}; // for dib_frames
    std::vector<std::string_view> frames = {};
    double seconds_a_frame = 0;
};

std::optional<avi_clip> avi_read(std::string_view file); // all its frames can be shown, and it has at least one

} // namespace zalvor
