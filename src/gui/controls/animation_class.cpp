/*
 * Plays an AVI clip in a window of its own. Opening reads the whole file into memory and puts an
 * open_clip in the object's native slot, which the other functions look up through clip_of and
 * which is empty while nothing is open. A timer drives playing: a tick moves the clip on by a
 * frame and invalidates the window, and the paint message then draws the frame that the clip
 * stands at. Stopping comes before closing, and a new clip is in the slot before it is played.
 */
#include "gui/controls/animation_class.h"

#include "codes/err.h"
#include "core/errors/status_output.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/graphics/images/image_files.h"
#include "gui/objects/object_files.h"
#include "gui/objects/object_tree.h"
#include "gui/places/coords.h"
#include "gui/places/places.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/value_readers.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "parts/pictures/avi_reader.h"
#include "parts/pictures/dib_formats.h"
#include "platform/windows/pump.h"

namespace zalvor {

namespace {

constexpr std::u32string_view extension = U".AVI";
constexpr int frame_timer = 1, endless = -1, final_frame = -1;
// A clip that states no time for a frame, or a shorter one, is timed at 0.01 seconds a frame.
constexpr double shortest_frame = 0.01;
// A private mark beside the object's properties: store_animation writes it and fill_animation
// reads it to decide whether to load the clip again.
constexpr prop::code was_open = prop::code(kept::first_private);

struct stretch { // that is played
    int first, last, rounds;
};

// Members are built in the order of their declaration, and each needs the one before: clip is read
// from bytes, and frames starts from clip.format. Keep that order.
class open_clip {
  public:
    // Contents that cannot be read as AVI become an empty clip, which load_clip recognises by its
    // frame count of 0.
    explicit open_clip(std::string file) : bytes(std::move(file)), clip(avi_read(bytes).value_or(avi_clip{})) {}

    int frame_count() const { return clip.frames.size(); }
    int frame() const { return passed - 1; }
    double seconds_a_frame() const { return std::max(shortest_frame, clip.seconds_a_frame); }
    dib picture() const { return frames.picture(); }

    // From frame 5 to 3, decoding starts again and adds frames 0 to 3, leaving passed at 4; from 3
    // to 5 it adds just 4 and 5. The frame must be below frame_count(), as nothing checks it here.
    void go_to(int frame) { // one may hold only what has changed since the one before
        if (frame < this->frame()) frames = dib_frames(clip.format), passed = 0;
        while (passed <= frame) frames.add(clip.frames[passed++]);
    }

    colour backdrop; // of the first frame
    std::optional<stretch> playing;

  private:
    const std::string bytes;
    const avi_clip clip;
    dib_frames frames{clip.format};
    int passed = 0;
};

std::unique_ptr<open_clip>& clip_of(object_number object) { return gui_native<std::unique_ptr<open_clip>>(object); }
bool is_centred(object_number object) {
    return win_style_keyword(settings_of(object), prop::animation_align) != u"None";
}

// Needs an open clip, since it looks into the slot without testing it.
extent size_on_screen(object_number object) {
    const extent size = clip_of(object)->picture().size();
    return {gui_dpi_scale_for(object, size.width), gui_dpi_scale_for(object, size.height)};
}

void show_frame(object_number object, int frame) {
    clip_of(object)->go_to(frame);
    os_invalidate(gui_object_hwnd(object));
}

// The stretch is cleared before the event is signalled, so a further stop finds nothing playing
// and signals nothing. Stopping an idle clip is therefore silent too.
void anim_stop(object_number object) {
    os_kill_timer(gui_object_hwnd(object), frame_timer);
    if (clip_of(object) && std::exchange(clip_of(object)->playing, {}))
        evt_signal_event({gui_event::anim_stopped, object});
}

// False means that there is no clip or no such stretch, and is returned before anim_stop, so a
// refused request leaves the present playing alone. With 10 frames, {0, -1, 1} plays 0 to 9; {12,
// 20, 1} has its last cut to 9 and is refused, as 12 lies beyond it.
bool anim_play(object_number object, stretch wanted) {
    open_clip* const clip = clip_of(object).get();
    if (!clip) return false;
    if (wanted.last < 0 || wanted.last >= clip->frame_count()) wanted.last = clip->frame_count() - 1;
    if (wanted.first < 0 || wanted.first > wanted.last) return false;
    anim_stop(object);
    show_frame(object, wanted.first);
    // No rounds means showing the first frame and staying there, without timer or started event.
    if (wanted.rounds == 0) return true;
    clip->playing = wanted;
    os_set_timer(gui_object_hwnd(object), frame_timer, clip->seconds_a_frame());
    evt_signal_event({gui_event::anim_started, object});
    return true;
}

// With first 2, last 4 and two rounds it shows 2, 3, 4, 2, 3, 4 and then stops, with 4 left in the
// window. A negative count is not reduced, so such a stretch repeats until something stops it.
void play_on(object_number object) {
    open_clip* const clip = clip_of(object).get();
    if (!clip || !clip->playing) return;
    // Bound by reference, so that the lowered count of rounds lasts until the next tick.
    auto& [first, last, rounds] = *clip->playing;
    if (clip->frame() < last) return show_frame(object, clip->frame() + 1);
    const bool is_over = rounds > 0 && --rounds == 0;
    is_over ? anim_stop(object) : show_frame(object, first);
}

void anim_close(object_number object) {
    anim_stop(object);
    clip_of(object).reset();
    os_invalidate(gui_object_hwnd(object));
}

// The new clip is complete before it takes the slot; when it has no frames, the slot stays as it
// was.
bool load_clip(object_number object, std::string file) {
    auto clip = std::make_unique<open_clip>(std::move(file));
    if (clip->frame_count() == 0) return false;
    clip->go_to(0);
    // Can be read only after go_to(0), which decodes the first frame.
    clip->backdrop = clip->picture().pixels->at({});
    clip_of(object) = std::move(clip);
    if (win_style_flag(settings_of(object), prop::auto_play)) anim_play(object, {0, final_frame, endless});
    return true;
}

// Libraries hold no clips on this system.
bool anim_open(object_number object) {
    // The old clip goes first, so an opening that fails leaves the object without one.
    anim_close(object);
    const std::u32string name = gui_find_object_file(object, extension);
    const gui_file_type type = gui_file_type_of_name(name);
    // A library is let through to the reading, so that a missing one is reported as a missing
    // file, while one that exists just fails.
    if (type != gui_file_type::avi && type != gui_file_type::library) return false;
    std::optional<std::string> file = gui_file_contents(name);
    if (!file) img_no_such_file();
    if (type == gui_file_type::library) return false;
    if (!load_clip(object, std::move(*file))) {
        ide_status_printf(u"AVI file includes sound data or is in a format not supported by the Animation object.");
        return false;
    }
    // Without centring, the window takes the size of the picture plus its frame and keeps its
    // corner. A centred clip leaves the window's size alone.
    const rect inside = rect::of(size_on_screen(object));
    const extent outer = inside.grown(os_frame_widths(gui_object_hwnd(object))).size();
    if (!is_centred(object)) swin_configure_child(object, rect::at(gui_object_pixel_rect(object).corner(), outer));
    return true;
}

// The ground is the object's own colour if it has one, otherwise its parent's. It is filled even
// without a clip, which is how a closed one vanishes.
void paint(object_number object, canvas& on) {
    const rect inside = gui_get_rect(object);
    const bool has_colour = gui_colour_of_spec(settings_of(object).bcol).has_value();
    const colour ground = gui_object_bg_colour(has_colour ? object : gui_parent_handle(object));
    on.fill(inside, ground);
    const open_clip* const clip = clip_of(object).get();
    if (!clip) return;
    const dib frame = clip->picture();
    if (win_style_flag(settings_of(object), prop::animation_transparent))
        std::ranges::replace(frame.all(), clip->backdrop, ground);
    // The target is scaled for the screen while the source is the frame in its own pixels, so
    // drawing may stretch it. In a window 200 wide, a picture 100 wide moves right by 100 - 50 =
    // 50.
    const rect whole = rect::of(size_on_screen(object));
    on.picture(is_centred(object) ? whole.moved(inside.centre() - whole.centre()) : whole, frame.pixels,
               rect::of(frame.size()));
}

reply animation_procedure(object_number object, message& m) {
    return m.handle([&](msg::paint& wanted) { paint(object, wanted.on); },
                    [&](msg::timer& tick) -> reply {
                        if (tick.id != frame_timer) return m.pass();
                        play_on(object);
                        return 0;
                    });
}

void create_animation(const creation& made) { gui_create_window(made.object, {}, animation_procedure); }

// Reloads a clip that was open when the object was stored, if no description is given. A file that
// is gone counts as empty contents and leaves the window blank without an error.
void fill_animation(const creation& made) {
    if (!made.given && gui_stored(made.object, was_open))
        load_clip(made.object, gui_file_contents(gui_find_object_file(made.object, extension)).value_or(""));
}

void store_animation(object_number object) {
    temp_entry mark{clip_of(object) ? pock_from_int(1) : held{}};
    gui_store(object, was_open, mark);
}

// Painting reads the properties afresh, so a repaint is enough to show changed ones.
void finish_animation(object_number object, const gui_desc&) { os_invalidate(gui_object_hwnd(object)); }

void take_source(const method_call& call) {
    enum item : word { file_item = 3, resource_item };
    temp_entry file, resource;
    gui_require(evt_message_length(call) <= resource_item);
    const bool has_resource = evt_message_item(call, resource_item, resource);
    // Without a file, the File property stays as it is and anim_open uses that. An empty file
    // together with a resource fails the next check instead.
    if (!evt_message_item(call, file_item, file) || (gui_is_empty(file.value) && !has_resource)) return;
    gui_require(file->is_character() && !gui_is_empty(file.value) && !(has_resource && resource->is_numeric()));
    gui_require_rank(file.value, 1, 1);
    // File then holds the pair of file and resource.
    if (has_resource)
        file.set(pock_strand([&] { return pock_share(file.value); }, [&] { return pock_share(resource.value); }));
    gui_store(call.object, prop::file, file);
}

// The message has the rounds before the frames, unlike the struct. With no items given, the whole
// clip plays once.
stretch stretch_of(const method_call& call) {
    enum item : word { rounds_item = 3, first_item, last_item };
    return {evt_message_int(call, first_item, 0), evt_message_int(call, last_item, final_frame),
            evt_message_int(call, rounds_item, 1)};
}

// A method that cannot be done fails through gui_require; false only says that the number is not
// one of these.
bool anim_method(method_call& call) {
    switch (call.number) {
    case gui_event::anim_open:
        take_source(call);
        gui_require(anim_open(call.object));
        return true;
    case gui_event::anim_close: anim_close(call.object); return true;
    case gui_event::anim_play: gui_require(anim_play(call.object, stretch_of(call))); return true;
    case gui_event::anim_stop: anim_stop(call.object); return true;
    default: return false;
    }
}

} // namespace

const class_routines animation_routines{.base = &window_routines,
                                        .create = create_animation,
                                        .realised = fill_animation,
                                        .finish = finish_animation,
                                        .store = store_animation,
                                        .method = anim_method};

} // namespace zalvor
