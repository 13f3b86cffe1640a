// What a root block reaches in the workspace, packed as an image: for files, and for the session while the workspace is
// replaced. The workspace is only read, and nothing may be allocated in it while a plan lives.
#pragma once

#include "files/workspace/image/image.h"

#include <functional>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace zalvor {

// What only speeds things up goes into no image. Some of it belongs to single blocks.
void ws_drop_caches();
void ws_drop_common_caches();
bool ws_has_cache(const pocket* block);
void ws_drop_cache_of(pocket* block);

// Root blocks for images without a stack.
register_block ws_name_roots();    // # and its names
register_block ws_session_roots(); // ⎕SE and the session's system variables

class image_plan {
  public:
    // One of the two trees of namespaces, # or ⎕SE, may be left out. Its names that code mentions become loose ones,
    // which are looked up again when the code runs. Where it is really referred to, an empty stand-in takes its place.
    image_plan(const register_block& roots, const space_record* left_out);

    // What the test says stays behind: it has an empty stand-in too, for which the reader puts the original.
    using staying = std::function<bool(const pocket*)>;
    image_plan(const register_block& roots, staying stays);
    const std::vector<const pocket*>& left_behind() const { return left_behind_; }
    const pocket* place_in(const heap_image& image, const pocket* p) const; // once it has been made

    // The namespaces on the way to the first reference into the tree that is left out, beginning with `from`. Nothing:
    // there is no such reference.
    std::optional<std::vector<const space_record*>> crossing(const space_record* from) const;
    bool reaches_mapped_file() const;
    const register_block& roots() const { return roots_; }

    // Shared pockets are grouped by kind, so that pages stay clean, and carry counts that never run out.
    enum class use { loaded, shared };
    word lay_out(use purpose = use::loaded); // bytes, without the word that ends the heap
    const std::vector<const pocket*>& pockets();

    // Gives the blocks as they would lie at that address, and answers their roots.
    using sink = std::function<void(const void* bytes, word count)>;
    register_block emit(word base, const sink& put) const;

    heap_image to_image();

  private:
    struct step { // a namespace, and the number of the step that led to it
        const space_record* space;
        std::uint32_t before;
    };
    struct waiting {
        const pocket* p;
        std::uint32_t via; // the latest step
    };

    register_block roots_;
    const space_record* const left_out_;
    const staying stays_;
    std::vector<const pocket*> left_behind_;
    word_marks marks_;
    std::unordered_map<const pocket*, word> outside_; // of the heap: their places among the pockets
    // The image has empty stand-ins for these.
    std::unordered_set<const pocket*> emptied_;
    std::unordered_set<const pocket*> stack_; // when it is not saved: functions made in a call still point into it
    std::vector<waiting> waiting_;
    std::vector<const pocket*> mentioned_; // by code: names in the tree that is left out
    std::vector<step> steps_;
    std::optional<std::uint32_t> crossed_at_; // the step with the first reference to the tree that is left out

    use purpose_ = use::loaded;
    std::vector<const pocket*> pockets_; // by address
    std::vector<word> offsets_;          // of each, in words
    word end_ = 0;                       // of the last one, in words
    std::vector<word> order_;            // in the image; empty: by address
    // For each group of marks: how many pockets lie before it.
    std::unique_ptr<word[], decltype(&std::free)> before_group_{nullptr, std::free};

    image_plan(const register_block& roots, const space_record* left_out, staying stays);
    bool is_cut(const pocket* p, const held& pointer) const;
    bool is_kept_in_stand_in(const pocket* p, const held& pointer) const;
    bool mark(const pocket* p);
    bool is_left_out(held space) const;
    void reach(held value, std::uint32_t via);
    void enter(waiting at);
    word number_of(const pocket* p) const;
    held address_of(held value, word base) const;
    void prepare_head(pocket* copy, std::int64_t words) const;
    void translate(pocket* copy, const pocket* original, word base) const;
};

} // namespace zalvor
