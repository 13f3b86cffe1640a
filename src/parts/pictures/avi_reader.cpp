/*
 * Reads an AVI file in one pass over its chunks, then tries out the frames. avi_read steps through
 * the file, take collects format, frames and timing in the clip, and can_be_shown feeds the frames
 * in order to a trial decoder. A failure at any of these steps gives no clip.
 */
#include "parts/pictures/avi_reader.h"

#include "memory/heap/memory1.h"
#include "parts/pictures/dib_formats.h"
#include "parts/pictures/riff_chunks.h"

namespace zalvor {

namespace {

using namespace riff;

constexpr std::size_t scale_at = 20, rate_at = 24; // in a stream's header

bool is_entered(const chunk& list) { // other lists are passed over
    constexpr std::string_view wanted[] = {"hdrl", "strl", "movi", "rec "};
    return std::ranges::any_of(wanted, [&](std::string_view kind) { return list.is_list_of(kind); });
}

bool take(const chunk& part, avi_clip& clip) { // false: it has sound
    constexpr double microsecond = 1e-6;
    if (part.name == "avih") clip.seconds_a_frame = number_at(part.body, 0) * microsecond;
    if (part.name == "strf" && clip.format.empty()) clip.format = part.body;
    if (part.name == "00db" || part.name == "00dc") clip.frames.push_back(part.body);
    if (part.name != "strh") return true;
    // A stream's rate replaces the time from `avih` when it comes later: scale 1 and rate 25 give
    // 0.04 seconds. A rate of zero leaves the time as it was.
    if (const double rate = number_at(part.body, rate_at)) clip.seconds_a_frame = number_at(part.body, scale_at) / rate;
    return part.body.starts_with("vids");
}

bool can_be_shown(const avi_clip& clip) {
    dib_frames trial(clip.format);
    const auto is_sound = [&](std::string_view frame) { // undamaged, that is
        ws_meet_interrupt();
        return trial.add(frame);
    };
    return !clip.frames.empty() && std::ranges::all_of(clip.frames, is_sound);
}

} // namespace

std::optional<avi_clip> avi_read(std::string_view file) {
    const std::optional<chunk> whole = first_chunk(file);
    if (!whole || whole->name != "RIFF" || !whole->body.starts_with("AVI ")) return {};
    avi_clip clip;
    for (std::string_view rest = whole->body.substr(name_length); !rest.empty();) {
        ws_meet_interrupt();
        const std::optional<chunk> next = first_chunk(rest);
        if (!next || !take(*next, clip)) return {};
        // Of a list that is entered only the head and the kind are removed, so its parts come next
        // in this same loop, without recursion. Anything else is skipped whole; the minimum guards
        // against a length that runs past the end.
        rest.remove_prefix(is_entered(*next) ? head_length + name_length : std::min(next->length(), rest.size()));
    }
    return can_be_shown(clip) ? std::optional(std::move(clip)) : std::nullopt;
}

} // namespace zalvor
