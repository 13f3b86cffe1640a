// Writes values in the serialised form, for component files and for other processes, and measures how long that gets.
// Nothing is allocated in the workspace meanwhile, so the walk keeps plain addresses.
#include "codes/messages/exchange_messages.h"
#include "data/serial/partner.h"

#include "core/doors/external.h"
#include "data/serial/partner_records.h"
#include "data/serial/vetting.h"
#include "memory/constants.h"
#include "memory/heap/long_work.h"
#include "memory/heap/release.h"
#include "memory/tables/pool.h"
#include "memory/values/chars.h"
#include "memory/values/fsup.h"
#include "memory/values/heldlist.h"
#include "memory/values/squeeze.h"
#include "runtime/settings/choices.h"
#include "runtime/settings/settings.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadavu.h"
#include "syntax/code_check.h"
#include "system/names/script_copies.h"

#include <cmath>
#include <optional>
#include <unordered_map>

namespace zalvor {

namespace {

using namespace record;

// Does not return: an error signal ends the walk, and what it has already sent stays with the
// sink.
[[noreturn]] void cannot_be_carried() { err_signal(err::domain, why::array_cannot_be_serialised); }

// The static is filled on the first call, so a later change of the setting has no effect on a
// running process.
bool decimals_leave_as_floats() {
    static const bool set = cfg_get_setting("APL_EXTERN_DECF") == "0";
    return set;
}

// What can be assigned through a cell lives elsewhere, and may have changed.
bool must_be_asked(held value) {
    if (!exec_is_cell(value)) return false;
    const cell_kind& kind = exec_kind_of(value);
    // A cell that can't be assigned through is asked just while it is empty. The answer that
    // read_cells leaves in it serves from then on.
    return kind.value && (kind.store || value.as<short_cell>()->value.empty());
}

// Words and bytes on their way to the sink; without one they are only counted.
class output {
    static constexpr word gathered = 16 * 1024;
    const partner_sink* sink_;
    word used_ = 0;
    std::uint8_t buffer_[gathered];

  public:
    const word word_bytes;
    // Counts with or without a sink, so that a measuring run and a writing run pass through the
    // same positions. The padding in bits() and the position word in write_space rest on it.
    word position = 0;

    output(const partner_sink* sink, word bytes) : sink_(sink), word_bytes(bytes) {}
    bool counts_only() const { return !sink_; }

    void flush() {
        if (used_ != 0) (*sink_)(buffer_, std::exchange(used_, 0));
    }
    void bytes(const void* from, word count) {
        position += count;
        if (!sink_ || count == 0) return;
        // What is gathered has to go first, or a long piece that bypasses the buffer would
        // overtake it. With 16000 bytes waiting, 384 are free: a piece of 1000 causes a flush and
        // is then copied to the front, and one of 20000 goes straight to the sink.
        if (count > gathered - used_) flush();
        if (count > gathered) return (*sink_)(from, count);
        std::memcpy(buffer_ + std::exchange(used_, used_ + count), from, count);
    }
    // In the 32-bit form the first four bytes go, which are the low half on a little-endian
    // machine. So `none` becomes 0xFFFFFFFF. Array lengths and axes that don't fit are caught in
    // write_array_head.
    void put(word w) { word_bytes == sizeof w ? bytes(&w, sizeof w) : bytes(&w, sizeof(std::uint32_t)); }
    void put(std::initializer_list<word> words) {
        for (const word w : words) put(w);
    }
    // Rounds up: 65 bits take (65 + 63) / 64 = 2 words of eight bytes, or (65 + 31) / 32 = 3 of
    // four.
    word words_for_bits(word count) const { return (count + 8 * word_bytes - 1) / (8 * word_bytes); }
    void bits(const void* from, word count) { // filled up with zeros to whole words
        const word whole = count / 8, zero = 0;
        bytes(from, whole);
        if (count % 8 != 0) {
            // Bits count from the top of a byte, so the mask keeps the upper ones and clears the
            // rest. Of 13 bits, one whole byte has gone and 5 bits are left: 0xFF00 >> 5 is 0x7F8,
            // whose low byte is 0xF8.
            const std::uint8_t last = static_cast<const std::uint8_t*>(from)[whole] & 0xFF00 >> count % 8;
            bytes(&last, 1);
        }
        // Since a word is unsigned, this is the distance to the next multiple: after 13 bytes, 3
        // zeros.
        bytes(&zero, -position % word_bytes);
    }
};

// Walks a value with a stack of its own in place of recursion, so deep nesting costs entries in
// waiting_ and no C++ stack. An object's head is written at once and steps are pushed for its
// parts, which are taken before whatever was waiting. The same walk measures, writes, collects
// cells and numbers objects. These runs must meet the objects in the same order, or lengths and
// references would not agree.
class writer {
  public:
    writer(held value, const partner_sink* sink, partner_options options)
        : value_(value), options_(options), out_(sink, narrow() ? sizeof(std::uint32_t) : sizeof(word)) {
        if (options.form != partner_form::plain) avu_.emplace();
    }

    // With such a list, the cells whose value has to be asked for go there, and count as nothing. So do
    // the namespaces of GUI objects, which have to be described, each behind the outermost one around it.
    std::vector<held>* unread_cells = nullptr;

    partner_totals run() {
        waiting_.push_back({step::value, value_});
        while (!waiting_.empty()) {
            ws_work_on();
            take_step();
        }
        out_.flush();
        // Has to wait for the end of the walk, since a parent may be met after its child. By then
        // the bytes are with the sink, but a measuring run beforehand raises the same error while
        // nothing has been sent.
        check_parents();
        totals_.bytes = out_.position;
        totals_.narrow = narrow();
        return totals_;
    }

  private:
    enum class step : std::uint8_t { value, raw_word, line, items, members, member_name, end_of_space };
    struct pending {
        step what;
        held of;
        // The index of the item to write for step::items, the word itself for step::raw_word.
        // Other steps leave it at 0.
        word next = 0;
    };
    struct shared_object {
        word number;
        bool top_level; // met outside every namespace
    };
    using numbering = std::unordered_map<const pocket*, shared_object>;

    const held value_;
    const partner_options options_;
    // Must stay below options_, because its initialiser calls narrow(), which reads them.
    output out_;
    std::optional<avu_tables> avu_;
    partner_totals totals_;
    std::vector<pending> waiting_;
    numbering met_;
    std::unordered_map<const pocket*, word> script_texts_; // by the order in which they come
    std::optional<numbering> all_; // of the whole value: a record may name a namespace that comes later
    // How many namespaces still have their end waiting. Above 0, nested arrays are numbered and
    // shared, and an object met for the first time doesn't count as top level.
    word open_spaces_ = 0;

    bool narrow() const { return options_.form == partner_form::narrow; }

    // The steps come in this order, before all that waits already. So of several calls the last one comes first.
    void then(std::initializer_list<pending> steps) { waiting_.insert(waiting_.end(), rbegin(steps), rend(steps)); }
    void then_value(held value) { waiting_.push_back({step::value, value}); }

    void take_step() {
        // A copy, because write() pushes steps and may move the storage of the vector.
        const pending now = waiting_.back();
        // The entry stays until its last item, and is popped before that one is written. With
        // three items the stored `next` becomes 1, 2 and 3 while the copy gives the items 0, 1 and
        // 2. An empty array counts as one item, so that its prototype goes too.
        if (now.what == step::items && ++waiting_.back().next < std::max<word>(now.of->item_count(), 1))
            return write(now.of->items()[now.next]);
        waiting_.pop_back();
        switch (now.what) {
        case step::value: return write(now.of);
        case step::raw_word: return out_.put(now.next);
        case step::line: return write_line(now.of.get());
        case step::items: return write(now.of->items()[now.next]);
        case step::members: return write_member(now.of.as<symtab_entry>());
        case step::member_name: return write_name(now.of.as<symtab_entry>(), true);
        case step::end_of_space: --open_spaces_; return out_.put(0);
        }
    }

    void write(held value) {
        if (value.empty()) return out_.put(0);
        // Has to come before stood_for, which would replace the cell by its value. Since nothing
        // is written here, the totals of a run that has found cells are no measure of the length.
        if (unread_cells && must_be_asked(value)) return unread_cells->push_back(value);
        value = stood_for(value);
        // Tested after cells have given way, so a cell that holds an array passes under
        // arrays_only as well.
        if (!value.is_pocket() || (options_.arrays_only && !value->is_array())) cannot_be_carried();
        pocket* const p = value.get();
        // These bits decide in wsfile_partner_header_for whether a header goes in front. Member
        // names and lines of code don't come through here, so write_name and write_line set their
        // bits themselves.
        totals_.class_mask |= class_bit(p->kind());
        switch (p->kind()) {
        case pocket_class::plain: return write_simple(p);
        case pocket_class::nested: return write_nested(p);
        case pocket_class::name:
            return pool_is_node(p) ? write_constant(value.as<pool_node>())
                                   : write_name(value.as<symtab_entry>(), false);
        case pocket_class::list: return write_list(value.as<pocket_list>());
        case pocket_class::function: return write_function(value.as<function_object>());
        case pocket_class::external: return write_external(value);
        case pocket_class::code: return write_code(value.as<code_pocket>());
        case pocket_class::code_cell: return write_code_cell(value.as<code_cell>());
        case pocket_class::record: return write_record(value);
        default: cannot_be_carried();
        }
    }

    // Cells give way to their values; the one in the prototype of references has none.
    static held stood_for(held value) {
        // A loop, since the value of a cell may be another cell.
        while (value.is(pocket_class::cell)) {
            if (value->subtype() == indirect::no_namespace)
                return temp_entry{ws_constant(constant::empty_reference)}.value;
            value = value.as<short_cell>()->value;
        }
        return value;
    }

    // Arrays.

    void write_array_head(const pocket* p, element_type type, word data_words) {
        const word length = header_words + p->rank() + data_words;
        const auto too_long = [](word n) { return n > UINT32_MAX; };
        // Each test catches what the others let through. 5,000,000,000 bits take 156,250,000 words
        // of four bytes, which is an acceptable length, but the item count doesn't fit into 32
        // bits. An axis can be too long even in an array without items, if another axis is 0.
        if (narrow() && (length > INT32_MAX || too_long(p->item_count()) ||
                         std::any_of(p->shape(), p->shape() + p->rank(), too_long)))
            err_signal(err::limit);
        out_.put({length, array_type_word(type, p->rank())});
        for (const word axis : std::span(p->shape(), p->rank())) out_.put(axis);
    }

    void write_items(const pocket* p, element_type type, const void* items) {
        // The count is that of p, while type and items may belong to a converted copy. So a
        // conversion must yield exactly one item for each item of p.
        const word bits = p->item_count() << info_of(type).log2_bits;
        write_array_head(p, type, out_.words_for_bits(bits));
        out_.bits(items, bits);
    }

    void write_simple(pocket* p) {
        // Comes first, since squeezing may change the element type that the tests below go by.
        pock_squeeze(p);
        const bool for_old_partner = options_.external && decimals_leave_as_floats();
        if (p->element() == element_type::cmpx) {
            if (for_old_partner) err_signal(err::domain, why::attempt_to_pass_complex_array);
            refuse_complex_if_set();
        }
        // With the tables in use, characters go as one byte each, whatever their width in the
        // heap.
        if (avu_ && p->is_character()) {
            std::vector<std::uint8_t> places;
            with_chars(p, [&](const auto* text, word count) { places = translated(text, count); });
            return write_items(p, element_type::char8, places.data());
        }
        if (for_old_partner && p->element() == element_type::decf_bid)
            return write_items(p, element_type::float64, as_floats(p).data());
        write_items(p, p->element(), p->data());
    }

    template <class Char> std::vector<std::uint8_t> translated(const Char* text, word count) const {
        std::vector<std::uint8_t> places(count);
        for (word i = 0; i < count; ++i) {
            ws_work_on();
            places[i] = avu_->place_of(text[i]);
        }
        return places;
    }

    static std::vector<double> as_floats(const pocket* decimals) {
        std::vector<double> floats;
        for (const decimal_value x : pock_span<decimal_value>(decimals))
            if (!std::isfinite(floats.emplace_back(dec_to_double(x))))
                err_signal(err::domain, why::decf_will_not_fit_into_double);
        return floats;
    }

    void write_nested(pocket* p) {
        if (open_spaces_ != 0 && written_before(p)) return; // outside namespaces the form repeats shared arrays
        // The head counts a word for each item, and one for the prototype of an empty array. No
        // addresses follow, though: the items come as values of their own through step::items.
        write_array_head(p, element_type::nested, std::max<word>(p->item_count(), 1));
        waiting_.push_back({step::items, p});
    }

    // Functions.

    void write_name(const symtab_entry* name, bool as_member) {
        constexpr word classified = 0xF000, system_code = 0x3F0;
        const bool whole = as_member || name->classified() == name_class::system;
        word type = word(pocket_class::name) | (whole ? name->type & (classified | system_code) : 0);
        if (const field_cell* const field =
                as_member ? oo_cell<field_cell>(name->value) : nullptr) // it goes as its value
            type = word(pocket_class::name) | word(ns_value_class(field->value)) << std::countr_zero(classified);
        const std::u16string_view text = name->text();
        totals_.class_mask |= class_bit(pocket_class::name);
        const auto write_text = [&](const void* characters, word bits, word width) {
            out_.put({header_words + out_.words_for_bits(bits), type | width});
            out_.bits(characters, bits);
        };
        // Reads one unit past the end of the view and so relies on a zero behind the text in the
        // heap. ABC makes 4 units, which is 64 bits or one word of eight bytes. The translated
        // copy has no such zero, so one is added below.
        if (!avu_) return write_text(text.data(), 16 * (text.size() + 1), symtab_entry::wide_name);
        std::vector<std::uint8_t> places = translated(text.data(), text.size());
        places.push_back(0);
        write_text(places.data(), 8 * places.size(), 0);
    }

    void write_constant(const pool_node* node) {
        out_.put({short_name, word(pocket_class::name)});
        then_value(node->value);
    }

    void write_list(pocket_list* list) {
        out_.put({header_words + list->size(), list->whole_type()});
        // The step pushed last is taken first, so a list goes out from its end to its beginning,
        // unlike the items of a nested array.
        for (const held item : *list) then_value(item);
    }

    // Places in code count from the start of its pocket, which has a shorter head in the 32-bit form.
    std::vector<word> in_form(const pocket* code) const {
        // A copy, because the offsets are changed in place and the code in the workspace has to
        // stay as it is.
        std::vector<word> copy(code->words(), code->words() + code->block_words());
        if (narrow()) tok_shift_offsets(reinterpret_cast<pocket*>(copy.data()), -tok_narrow_difference(code));
        return copy;
    }

    void write_code(code_pocket* code) {
        // The last entry of the line table marks the end, and what lies behind that byte in the
        // block isn't sent. If the head had 16 bytes and that offset were 100, 85 bytes would go:
        // 11 words of eight bytes or 22 of four. Both offset and head are those of the heap, so
        // the byte count holds for either form.
        const word bytes = code->lines()[code->line_count() - 1].offset() + 1 - sizeof(pocket);
        out_.put({header_words + out_.words_for_bits(8 * bytes), code->type & type_bits});
        out_.bits(in_form(code).data() + header_words, 8 * bytes);
    }

    void write_line(const pocket* line) { // its bytes are tokens, not characters
        totals_.class_mask |= class_bit(pocket_class::plain);
        // Goes past write_simple, which could squeeze the tokens or translate them as text.
        write_items(line, line->element(), in_form(line).data() + header_words + line->rank());
    }

    // What a function has gathered at run time stays behind, and its namespace is the one that holds it.
    void write_function(const function_object* f) {
        out_.put({function_object::words_long, f->type & type_bits});
        const pending nothing{step::value, {}};
        // An empty part still goes as a 0 word, so that those behind it keep their places.
        then({{step::value, f->names},
              {step::value, f->code},
              nothing,
              nothing,
              {step::raw_word, {}, f->header_number},
              nothing,
              nothing,
              {step::value, f->stamp}});
    }

    // Its library or processor stays behind. An association finds the library again by its declaration.
    void write_external(held function) {
        if (!vet_is_value(function)) cannot_be_carried();
        out_.put({word(function->block_words()), function->type & type_bits});
        then_value(function.as<external_function>()->name);
        // Pushed last, so in the stream the declaration comes before the name.
        if (na_is_association(function)) then_value(function.as<na_assoc>()->declaration);
    }

    void write_dfn(dfn_frame* f) {
        if (f->link || f->closure) cannot_be_carried(); // a call, not a function
        // Unlike a nested array, a direct function is numbered outside namespaces too, and goes
        // once however often it is met.
        if (written_before(f)) return;
        out_.put({dfn_frame::words_long, f->type & type_bits, f->slots});
        dfn_frame bare = *f;
        make_bare(bare);
        // `body` is a place in the code, so it has to follow the shift that in_form makes there.
        if (narrow()) bare.body -= tok_narrow_difference(f->code.get());
        for (word i = first_slot + f->slots; i < dfn_frame::words_long; ++i) out_.put(bare.words()[i]);
        // Runs from the last slot to the first, because steps are taken in reverse: the stream has
        // the first slot in front. Slots that dfn_carries doesn't name go as 0, so that `slots`
        // values follow in any case.
        for (held* part = f->begin() + f->slots; part-- != f->begin();) {
            const bool is_line = part == &f->code && f->code->is_plain();
            waiting_.push_back({is_line ? step::line : step::value, dfn_carries(f, part) ? *part : held{}});
        }
    }

    void write_code_cell(const code_cell* cell) {
        code_cell bare = *cell;
        if (cell->type & code_cell::with_search_table) bare.right = {}; // made anew when it is needed
        const held parts[] = {bare.left, bare.code, bare.right};
        out_.put({code_cell::words_long, cell->type & type_bits});
        // Small immediate values pass unchanged and an address shrinks to 512: bits of 37 stay 37,
        // and 0 stays 0. Just the parts that show 512 here follow as values.
        for (const held part : parts) out_.put(std::min(part.bits, any_pointer));
        // Pushing left, code, right brings the right part out first, as parts_reversed asks. The
        // other direction brings the left one first.
        for (unsigned i = 0; i < std::size(parts); ++i)
            if (const held part = parts[parts_reversed(cell) ? i : std::size(parts) - 1 - i]; part.is_pocket())
                then_value(part);
    }

    // Namespaces.

    bool written_before(const pocket* p) {
        // The size is taken before the insertion, so the first object has number 0. The reference
        // goes out for new objects as well, with distance 0. With five objects met, number 2 is at
        // distance 5 - 2 - 1 = 2, and number 4 would be at 0, which goes as `none`.
        const auto [at, is_new] = met_.try_emplace(p, shared_object{met_.size(), open_spaces_ == 0});
        word distance = 0;
        if (!is_new) {
            distance = met_.size() - at->second.number - 1;
            if (distance == 0) distance = none;
        }
        out_.put({reference_length, reference_type, distance});
        return !is_new;
    }

    word number_of(const pocket* p) {
        // For measuring, any number will do, as each takes one word. This also keeps the run
        // ahead, which has no sink, from starting another one.
        if (out_.counts_only()) return 0;
        if (!all_) {
            // Walks the whole value with the same options, so it gives the numbers that
            // written_before will give here. A namespace that isn't part of the value is not
            // found, and gets `none`.
            writer ahead(value_, nullptr, options_);
            ahead.run();
            all_ = std::move(ahead.met_);
        }
        const auto found = all_->find(p);
        return found == all_->end() ? none : found->second.number;
    }

    void check_parents() const {
        for (const auto& [p, object] : met_) {
            if (p->whole_type() != space_record::type_word || object.top_level) continue;
            // A namespace met inside another passes if its parent is missing, fixed or written
            // too. If a member merely refers to a namespace whose parent isn't part of the value,
            // the result is the error.
            const space_record* parent = ns_deref_space(static_cast<const space_record*>(p)->parent);
            if (parent && !(parent->flags & fixed_spaces) && !met_.contains(parent))
                err_signal(err::domain, why::namespace_is_not_self_contained);
        }
    }

    void write_record(held value) {
        if (is_dfn(value)) return write_dfn(value.as<dfn_frame>());
        if (value->whole_type() == null_type_word) {
            totals_.kind_mask |= 1;
            return out_.put({null_length, null_type_word, 0});
        }
        if (!ns_is_space(value)) cannot_be_carried();
        const space_record* const space = ns_deref_space(value);
        // A reference pocket has a number of its own, apart from that of its namespace. The same
        // pocket met again ends here; another one for the same namespace goes on to write_space,
        // which then writes just the distance back.
        if (value != space && !(space->flags & fixed_spaces)) {
            if (written_before(value.get())) return;
            out_.put({space_ref_length, space_ref::type_word, 0, number_of(space)});
        }
        write_space(space);
    }

    void write_space(const space_record* space) {
        if (space->flags & object_oriented) err_signal(err::domain, why::oo_namespace_cannot_be_serialised);
        if (space->interface_info && narrow()) err_signal(err::domain, why::gui_object_cannot_be_serialised);
        // A namespace without flags would leave no trace in the totals, so a bit of its own stands
        // for it.
        totals_.feature_flags |= space->flags ? std::uint32_t(space->flags) : plain_namespace;
        // Returns ahead of written_before, so fixed namespaces get no number. That is why
        // check_parents has to let them pass by their flags.
        if (space->flags & fixed_spaces)
            return out_.put({block_length, space_record::type_word, space_slots, space->flags});
        if (written_before(space)) return;
        out_.put({space_length, space_type, 0, number_of(space)});
        const word parent_position = out_.position; // belongs to the form, though partner_read.cpp skips it
        out_.put({number_of(ns_deref_space(space->parent)), parent_position});
        const stored_script script = options_.form == partner_form::plain ? ns_stored_script(space) : stored_script();
        out_.put({block_length, space_record::type_word, space_slots,
                  space->flags | (space->interface_info ? with_object : 0) | (script.text ? with_script : 0)});
        // Raised before the parts are taken, so that they count as inside. The step end_of_space
        // lowers it again after the last member.
        ++open_spaces_;
        then({{step::members, space->table.as<symtab_entry>()->left}, {step::end_of_space, {}}});
        if (script.text) then_script(script);
        if (space->interface_info) then_object(space);
        // Pushed last and therefore first in the stream: own name, variables, display form, then
        // the parts of a GUI object, the script, the members and a closing 0.
        then({{step::value, space->own_name}, {step::value, space->variables}, {step::value, space->display_form}});
    }

    void then_script(const stored_script& script) { // namespaces that come from one text share it
        // A new text gets the count of the texts before it as its number, so that number itself
        // shows that a text follows. The text is pushed first and so comes behind the three words.
        const auto [text, is_new] = script_texts_.try_emplace(script.text.get(), script_texts_.size());
        if (is_new) then({{step::value, script.text}});
        then({{step::raw_word, {}, script.first_line},
              {step::raw_word, {}, script.line_count},
              {step::raw_word, {}, text->second}});
    }

    void then_object(const space_record* space) {
        const object_parts parts = gui_parts_for_outside(space);
        // The collecting run may find no description yet, since it is the one that reports the
        // object to read_cells. In other runs it has to be there.
        if (!unread_cells && parts.description.empty()) cannot_be_carried();
        const held top = outermost_around(space);
        // read_cells pops from the end and so gets the object before the namespace around it. The
        // two must stay side by side in this order.
        if (unread_cells) unread_cells->insert(unread_cells->end(), {top, held(space)});
        then({{step::value, parts.description}, {step::value, parts.unnamed_children}});
    }

    // Climbs while the parent has been met in this walk, and may end at the namespace it started
    // from.
    const space_record* outermost_around(const space_record* space) const {
        while (met_.contains(ns_deref_space(space->parent))) space = ns_deref_space(space->parent);
        return space;
    }

    // Each name before those below it in the tree, so that the reader's tree needs no balancing.
    void write_member(symtab_entry* entry) {
        if (!entry) return;
        // Pushed ahead of the tests below, so that a name left out doesn't take its subtrees with
        // it. The right link of a threaded entry leads to no child; following it would write names
        // twice.
        then({{step::members, entry->left},
              {step::members, entry->type & symtab_entry::threaded ? held{} : entry->right}});
        // Not written are fields without a value, names by which a definition knows a class beside it (see
        // classes/siblings.h), and members of GUI objects.
        const field_cell* const field = oo_cell<field_cell>(entry->value);
        const bool knows_class =
            field && field->flags & member_flag::class_name && ns_has_flag(field->value, space_flag::object_oriented);
        if ((field && (!field->value || knows_class)) || gui_is_member(entry)) return;
        const name_class is = entry->classified(); // a trigger is known by its function
        if (entry->value && is != name_class::undefined && is != name_class::alias && is != name_class::trigger)
            then({{step::member_name, entry}, {step::value, entry->value}});
    }
};

partner_totals measure_around_cells(held value, partner_options options, std::vector<held>& cells) {
    writer measuring(value, nullptr, options);
    cells.clear();
    measuring.unread_cells = &cells;
    return measuring.run();
}

// Each cell keeps its answer, so that the same is measured and written.
void read_cells(held_list& cells) {
    while (!cells.empty()) {
        temp_entry cell{cells.pop()};
        if (ns_is_space(cell.value)) {
            gui_describe_for_outside(cell, temp_entry{cells.pop()});
            continue;
        }
        temp_entry answer{exec_kind_of(cell.value).value(cell)};
        // An answer that is a cell itself isn't kept. Otherwise the swap leaves the former value
        // in `answer`, which lets go of it at the end of the round.
        if (!exec_is_cell(answer.value)) std::swap(cell.value.as<short_cell>()->value, answer.value);
    }
}

std::vector<std::uint8_t> header_record(const partner_totals& totals) {
    std::vector<std::uint8_t> bytes;
    // Seven words: 56 bytes, or 28 in the 32-bit form.
    for (const word w : {description_length, word(0), description_words, format_version, word(totals.class_mask),
                         word(totals.feature_flags), word(totals.kind_mask)}) {
        const auto first = reinterpret_cast<const std::uint8_t*>(&w);
        bytes.insert(bytes.end(), first, first + (totals.narrow ? sizeof(std::uint32_t) : sizeof w));
    }
    return bytes;
}

} // namespace

void record::refuse_complex_if_set() {
    if (rt_complex_as_v12) err_signal(err::domain, why::complex_arrays_are_set_off);
}

partner_totals wsfile_partner_measure_value(slot& value, partner_options options) {
    exec_resolve_cell(value);
    std::vector<held> met;
    if (const partner_totals totals = measure_around_cells(value.value, options, met); met.empty()) return totals;
    held_list cells;
    cells.reserve(met.size()); // they may have moved by now
    // Walks again for fresh addresses. The room is reserved for as many cells as the first walk
    // found, so pushing them needs no allocation that could move them once more.
    measure_around_cells(value.value, options, met);
    for (const held cell : met) cells.push_shared(cell);
    read_cells(cells);
    // The cells hold their answers now, so this run counts those as ordinary values.
    return writer(value.value, nullptr, options).run();
}

// Asks no cell and describes no object, so wsfile_partner_measure_value must have run before on
// the same value with the same options. Without it, cells go with whatever they hold, and a GUI
// object without a description is refused.
void wsfile_partner_write_value(slot& value, const partner_sink& sink, partner_options options) {
    exec_resolve_cell(value);
    writer(value.value, &sink, options).run();
}

std::vector<std::uint8_t> wsfile_partner_header_for(const partner_totals& totals) {
    // A numeric vector sets just the bit of plain arrays, which the mask removes, so it gets no
    // header. A single namespace among the items adds the bit of records, and the header comes.
    return totals.class_mask & ~array_classes ? header_record(totals) : std::vector<std::uint8_t>();
}

std::vector<std::uint8_t> wsfile_partner_raw_header() {
    return header_record({.class_mask = raw_data_follow | class_bit(pocket_class::plain)});
}

std::vector<std::uint8_t> wsfile_partner_bytes(slot& value, partner_options options) {
    // Has to come first: whether there is a header, and what it says, is known after the whole
    // walk.
    const partner_totals totals = wsfile_partner_measure_value(value, options);
    std::vector<std::uint8_t> bytes = wsfile_partner_header_for(totals);
    bytes.reserve(bytes.size() + totals.bytes);
    const auto append = [&bytes](const void* from, word count) {
        bytes.insert(bytes.end(), static_cast<const std::uint8_t*>(from),
                     static_cast<const std::uint8_t*>(from) + count);
    };
    wsfile_partner_write_value(value, append, options);
    return bytes;
}

} // namespace zalvor
