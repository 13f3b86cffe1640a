// Reads the serialised form (docs/formats.md), in which values come from component files and from other processes. Each
// record makes a pocket; one with parts stays open until the records that follow have filled it. What is made is whole
// enough at every moment to be moved or released.
#include "classes/oo_register.h"
#include "classes/statements/fix_statements.h"
#include "codes/messages/exchange_messages.h"
#include "core/doors/external.h"
#include "data/serial/partner.h"
#include "data/serial/partner_records.h"
#include "data/serial/vetting.h"
#include "memory/constants.h"
#include "memory/heap/long_work.h"
#include "memory/heap/release.h"
#include "memory/tables/pool.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "session/display/source_text.h"
#include "spaces/doors/object_doors.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadavu.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/code_check.h"
#include "syntax/keywords.h"
#include "system/names/script_copies.h"

#include <algorithm>
#include <optional>
#include <span>
#include <unordered_map>

namespace zalvor {

namespace {

using namespace record;

[[noreturn]] void invalid(source_place where = source_place::here()) {
    err_signal(err::domain, why::incoming_array_is_invalid, where);
}
// Passes `where` on explicitly, so that the error carries the place of the check that called
// `require` and not a line of this helper.
void require(bool sound, source_place where = source_place::here()) {
    if (!sound) invalid(where);
}
// Kept apart from `invalid`: the data may be well formed, but this reader has no way to represent
// it.
[[noreturn]] void too_new() { err_signal(err::domain, why::array_is_of_later_version); }

// Words in our width and order, whatever the stream's are.
class input {
    // Held by reference, so the source has to outlive the reader.
    partner_source& source_;

  public:
    const arch_difference from;
    // Initialised from `from`, which must therefore stay declared before it.
    const word word_bytes = from.narrow ? sizeof(std::uint32_t) : sizeof(word);

    input(partner_source& source, arch_difference difference) : source_(source), from(difference) {}

    // Dividing what is left, instead of multiplying `count`, keeps a huge count from overflowing.
    // With 20 bytes left and words of 8, a count of 2 passes and 3 is refused. Call it before a
    // count from the stream decides the size of an allocation.
    void expect_words(word count) const { require(count <= source_.left() / word_bytes); }
    // Rounds up: 5 bytes take 2 words in a narrow stream and 1 in a wide one.
    word words_for_bytes(word count) const { return (count + word_bytes - 1) / word_bytes; }

    void bytes(void* into, word count) {
        if (source_.read(into, count) != count) err_signal(err::domain, why::read_function_met_end_of_file);
    }
    // A narrow word fills the low half of `w`, and the rest stays zero. When swapped, its bytes
    // end up in the upper half and are shifted back: the bytes 00 00 00 05 load as 0x05000000,
    // become 0x500000000 and, shifted by 32, give 5. For wide words the shift is 0.
    word get() {
        word w = 0;
        bytes(&w, word_bytes);
        return from.swap ? __builtin_bswap64(w) >> (64 - 8 * word_bytes) : w;
    }
    // Extends the sign of a narrow word, so 0xFFFFFFFE becomes -2 in 64 bits too. Use it where the
    // stream may hold a negative length or a marker such as `none`; plain `get` would yield a
    // large positive number.
    word get_signed() { return from.narrow ? word(std::int32_t(get())) : get(); }
    // In a swapped stream the type lies in the first four bytes, which `get` leaves in the upper
    // half of a wide word; hence the shift before the conversion.
    word get_type() {
        const word w = get();
        return from.swap ? wsfile_native_type_word(from.narrow ? w : w >> 32) : w & type_bits;
    }
    void skip(word count) {
        for (expect_words(count); count > 0; --count) get();
    }
};

// Nesting is kept on explicit stacks instead of in recursion. `open_` and `pockets_` grow and
// shrink together: `open` pushes onto both, `hand_up` pops both. A finished thing travels through
// `value_`, from the `read_` functions to the `accept` functions of the node around it. An object
// serves for one call of `run`.
class reader {
  public:
    reader(partner_source& source, partner_read_options options)
        : in_(source, options.from), arrays_only_(options.arrays_only) {}

    // Reads records until the outermost value is complete, then does what needs all shared
    // objects: namespaces get their parents before scripts are handed out, because a script may be
    // part of the parent's. `into` is set in the last step, so it is left alone on an error or
    // when raw data follow.
    partner_status run(slot& into) {
        for (;;) {
            ws_work_on();
            const outcome got = read_record();
            if (got == outcome::raw_data) return partner_status::header_only;
            if (got == outcome::value && hand_up()) break;
        }
        // The outermost record could also have been empty, a name or a list, none of which may
        // leave here as a result.
        require(vet_is_value(value_.value));
        if (met_open_array_) refuse_circles();
        link_spaces();
        take_scripts();
        take_objects();
        // Noted while reading but raised this late, so that a stream which is also invalid is
        // reported as invalid.
        if (too_old_) err_signal(err::domain, why::function_too_old_to_convert);
        into.take(value_);
        return partner_status::value;
    }

  private:
    // `value`: `value_` holds something finished, perhaps nothing at all. `more`: a node was
    // opened, or the record only prepares for the next one. `raw_data`: stop after the header.
    enum class outcome { value, more, raw_data };
    enum class node : std::uint8_t { array, constant, list, function, external, dfn, cell, space, dropped };
    struct open_node {
        node kind;
        // `next` is the index of the part to come. A `count` of `none` is for nodes whose end is
        // told by their content: an external function ends with its name, a namespace with an
        // empty record.
        word next = 0, count = 0;
        word number = none; // as a shared object
        name_class member = name_class::undefined;
        bool has_object = false, has_script = false, awaits_text = false;
    };
    struct told_script {
        // `space` is an index into `shared_`, `text` one into `script_texts_`.
        word space, first_line, line_count, text; // numbers
    };
    struct space_link {
        // Both are indices into `shared_`; a parent of `none` leaves the namespace where it was
        // created.
        word space, parent;
    };

    input in_;
    const bool arrays_only_;
    const space_guard back_;
    // Owned here between two records. Whatever an `accept` function does not take out is dropped
    // when the next record is read.
    temp_entry value_;     // of the record just read
    // Stays valid just until another name is read, so `accept_space_part` copies the class from it
    // as soon as it accepts the name.
    word member_type_ = 0; // of the name just read
    std::vector<open_node> open_;
    held_list pockets_;      // of the open nodes
    held_list outer_spaces_; // current before each namespace was entered
    held_list members_;      // the name that waits for its value, in each open namespace
    held_list descriptions_; // of the GUI objects whose second part is being read
    held_list script_texts_;
    std::vector<told_script> scripts_; // of namespaces, each behind the one around it
    held_list objects_;                // for each GUI object those parts, and its namespace
    // The index is the number by which the stream refers to an object. `whole_` runs parallel to
    // it, and both grow in `give_number`.
    held_list shared_;
    std::vector<bool> whole_; // of each shared object
    // Set by a reference of distance 0, and cleared by whichever record takes the number.
    bool numbered_ = false;   // the next record is that of a shared object
    bool met_open_array_ = false, too_old_ = false;
    std::vector<space_link> links_;
    temp_entry variables_read_, variables_made_; // of the latest namespace: the next one mostly has the same
    std::optional<avu_tables> avu_;

    // Built at first need, in the namespace that was current when the reader was made: by now the
    // current one may be a half-read namespace from the stream. `guard` brings that one back
    // afterwards.
    const avu_tables& avu() {
        if (avu_) return *avu_;
        const space_guard guard;
        back_.go_back();
        return avu_.emplace();
    }

    template <class T = pocket> T* top() const { return pockets_.back().as<T>(); }

    // Clears all words behind the header before `value_` gets the pocket, so that parts whose
    // records have not come yet read as empty and not as stray bits.
    void make(word length, word type) {
        pocket* const p = ws_alloc(std::int64_t(length));
        p->count = 1;
        p->type = type;
        std::fill(p->words() + header_words, p->words() + length, 0);
        value_.set(p);
    }

    // Numbers run from 0 in the order in which the objects begin in the stream, not in which they
    // end.
    word give_number(held object) {
        shared_.push_shared(object);
        whole_.push_back(false);
        return shared_.size() - 1;
    }

    outcome open(node kind, word count) {
        // The number is given on opening, so that parts of the object can already refer to it.
        // `exchange` clears the mark; otherwise the first part would take a number as well.
        open_.push_back({kind, 0, count, std::exchange(numbered_, false) ? give_number(value_.value) : none});
        pockets_.push(value_);
        return outcome::more;
    }

    // Gives the value to the open node, and that, when it is full, to the one before. True: it was the last.
    bool hand_up() {
        // One value may complete several nodes: the last item of an inner array fills that array,
        // which may in turn be the last item of the outer one. The loop climbs until a node still
        // wants parts.
        for (; !open_.empty(); open_.pop_back()) {
            open_node& n = open_.back();
            if (!accept(n)) return false;
            value_.set(pockets_.pop());
            finish(n);
            if (n.number == none) continue;
            // `finish` may have put another pocket into `value_`, so the table is pointed at the
            // final one. `value_` holds its own share, which keeps the pocket alive between the
            // release and the new share.
            whole_[n.number] = true;
            pock_release(shared_[n.number]);
            shared_[n.number] = pock_share(value_.value);
        }
        return true;
    }

    outcome read_record() {
        value_.release(); // one that nobody wanted
        const auto length = std::int64_t(in_.get_signed());
        // In place of a value a peer may send the number of an error, as a negative length.
        if (length < 0 && length >= -std::int64_t(err::deadlock) && arrays_only_) err_signal(std::uint32_t(-length));
        // Length 0 is the whole record: an empty part, or the end of a namespace's members. It
        // cannot be numbered; after a number mark it falls through to the next check and fails.
        if (length == 0 && !numbered_) return outcome::value;
        require(length >= std::int64_t(header_words));
        const word type = in_.get_type();
        const auto kind = pocket_class(type & 15);
        // Only nested arrays and records take part in numbering; for any other kind the mark would
        // linger and number a later object.
        require(!numbered_ || kind == pocket_class::nested || kind == pocket_class::record);
        if (kind == pocket_class::roots) return read_header(length, type);
        if (kind == pocket_class::plain || kind == pocket_class::nested) return read_array(length, type & array_bits);
        // With `arrays_only_`, names, code, functions, namespaces and references are refused here.
        // As references are among them, such a stream cannot build shared or circular structures.
        require(!arrays_only_);
        switch (kind) {
        case pocket_class::name: return read_name(length, type);
        case pocket_class::list: return read_list(length, type);
        case pocket_class::function: return read_function(length, type);
        case pocket_class::external: return read_external(type);
        case pocket_class::code: return read_code(length, type);
        case pocket_class::code_cell: return read_code_cell(length, type);
        case pocket_class::record: return read_object(length, type);
        default: invalid();
        }
    }

    // Accepts a header on either of two grounds: its version is known, or it is of a later version
    // but has exactly the familiar layout and announces nothing except plain data. It is allowed
    // only outside any open node.
    outcome read_header(word length, word type) {
        constexpr word longest = 28, most_words = 24, newest = format_version >> 16, layout_bits = 0xF0000000;
        require(length <= longest && open_.empty());
        const word count = in_.get();
        if (count > most_words) too_new();
        // Zeroed, so words that a shorter header leaves out read as 0. The count has been checked
        // against the size of this array just before.
        word said[most_words] = {};
        for (word i = 0; i < count; ++i) said[i] = in_.get();
        // The version is the upper half of the low 32 bits: 0x00050002 gives 5.
        const word version = said[0] >> 16 & 0xFFFF, classes = said[1], features = said[2], kinds = said[3];
        const bool known = count + 4 >= length && count <= description_words && version <= newest;
        // Of a later version only these are read: arrays, also with ⎕NULL in them, and data in another form.
        const bool plain_data =
            (!(classes & ~(array_classes | class_bit(pocket_class::record))) && features == 0 && kinds <= 1) ||
            !(classes & ~(raw_data_follow | class_bit(pocket_class::plain)));
        const bool harmless = length == description_length && count == description_words && plain_data;
        if (type & layout_bits || !(known || harmless)) too_new();
        return classes & raw_data_follow ? outcome::raw_data : outcome::more;
    }

    // Arrays.

    outcome read_array(word length, word type) {
        const pocket head{0, 0, type};
        const element_type element = head.element();
        // Checked before `info_of` is asked about the element type.
        if (unsigned(element) >= element_type_count || element == element_type::rats) too_new();
        // The type is vetted before its rank decides how many words are read into `shape`.
        require(vet_array_type(&head));
        word shape[max_rank];
        for (word& axis : std::span(shape, head.rank())) axis = in_.get();
        const std::optional<word> items = vet_item_count({shape, head.rank()});
        require(items.has_value());
        const word count = *items;
        // Rounds bits up to bytes: 3 items of 16 bits are 48 bits, so 6 bytes, which take 2 narrow
        // words or 1 wide one. Ten Booleans take 2 bytes.
        const word bytes = ((count << info_of(element).log2_bits) + 7) / 8;
        // The items of a nested array follow as records, one word of the length standing for each.
        // An empty nested array still has one item, its prototype, hence at least 1.
        const word data_words = head.is_nested() ? std::max<word>(count, 1) : in_.words_for_bytes(bytes);
        require(length == header_words + head.rank() + data_words);
        // Must come before the allocation: otherwise a short stream that claims a huge shape would
        // make us reserve the memory for it.
        in_.expect_words(data_words);
        pocket* const p = pock_new_shaped(value_, element, head.rank(), shape);
        if (head.is_nested()) return open(node::array, data_words);
        // Copies the padding as well. That fits, because rounding up to words of 4 bytes never
        // goes beyond rounding up to words of 8.
        in_.bytes(p->data(), data_words * in_.word_bytes);
        // The first part of a dfn holds tokens, not characters, so it has to leave before the
        // items are translated as text.
        if (awaits_line() && info_of(element).bytes == 1) return take_as_line();
        if (in_.from.swap) wsfile_swap_items(element, p->data(), count);
        if (element == element_type::cmpx) refuse_complex_if_set();
        // The table is passed as a function, so it is built only if the items call for it.
        require(vet_adopt_items(value_, element, [this]() -> const avu_tables& { return avu(); }));
        return outcome::value;
    }

    // `next` is still 0 while the first part is being read, since `accept` raises it afterwards.
    bool awaits_line() const { return !open_.empty() && open_.back().kind == node::dfn && open_.back().next == 0; }
    outcome take_as_line() { // tokens, whatever the edition calls them
        value_->type = array_type_word(element_type::wchar8, value_->rank());
        // Offsets inside the tokens were counted with the narrow layout. `body` of the frame is
        // such an offset too and is moved in `finish_dfn`.
        if (in_.from.narrow) tok_shift_offsets(value_.get(), tok_narrow_difference(value_.get()));
        return outcome::value;
    }

    // A circle can close only through a reference to something numbered, so starting from the
    // shared objects is enough. `run` calls this only if a reference met an array that was still
    // open.
    void refuse_circles() {
        std::vector<const pocket*> starts;
        for (word number = 0; number < shared_.size(); ++number) starts.push_back(shared_[number].get());
        require(!vet_circle_exists(starts));
    }

    // Functions.

    std::u16string read_text(word words, bool wide) {
        in_.expect_words(words);
        constexpr word longest = word(1) << 24;
        // Bounds the buffer to 2^24 words, whatever length the record claims.
        require(words <= longest);
        std::string bytes(words * in_.word_bytes, 0);
        in_.bytes(bytes.data(), bytes.size());
        std::u16string text(wide ? bytes.size() / 2 : bytes.size(), 0);
        if (wide) {
            std::memcpy(text.data(), bytes.data(), bytes.size());
            if (in_.from.swap) wsfile_swap_items(element_type::wchar16, text.data(), text.size());
        } else {
            // Needs no bound: at index `size()` a `std::string` yields a null character, so text
            // that fills its words completely ends there.
            for (word i = 0; bytes[i] != 0; ++i) text[i] = char16_t(avu()[bytes[i]]);
        }
        // Building the result from `c_str()` cuts it at the first null, which drops the padding of
        // the last word.
        return text.c_str();
    }

    outcome read_name(word length, word type) {
        // A record of this length has no text. It stands for a constant, whose value is the next
        // record and goes into the pool in `finish`.
        if (length == short_name) return open(node::constant, 1);
        const std::u16string text = read_text(length - header_words, type & symtab_entry::wide_name);
        require(!text.empty() && text[0] != u'\uFFFF');
        member_type_ = type;
        if (text[0] != u'⎕' && text[0] != u'⍞') {
            // Looks the name up in the current namespace. That is why `read_space` enters a
            // namespace before its members are read; `accept_space_part` checks the owner.
            value_.share(sym_lookup(text, insert::yes));
            return outcome::value;
        }
        // For a system name the spelling is not used, only bits 4 to 9 of the type: 0x250 gives
        // 37. The range check protects the index into the table.
        const word code = type >> 4 & 63;
        require(code < sysvar::count);
        value_.share((*reg.system_names.as<pocket_list>())[code]);
        return outcome::value;
    }

    outcome read_list(word length, word type) {
        const word count = pocket{0, 0, type}.subtype();
        require(length >= header_words + count);
        make(header_words + count, type & 0xFFFF);
        // An empty list must not be opened: `accept` counts a part before comparing, so a node
        // with count 0 would never be full.
        return count == 0 ? outcome::value : open(node::list, count);
    }

    outcome read_code(word length, word type) {
        constexpr word longest = 0x10000;
        // The limit is in bytes, whatever the width: 16384 narrow words or 8192 wide ones.
        require(length <= longest / in_.word_bytes);
        const word bytes = (length - header_words) * in_.word_bytes;
        // Sized in our words: 20 bytes from 5 narrow words need 3, and the unused end of the last
        // stays zero.
        make(header_words + (bytes + sizeof(word) - 1) / sizeof(word), type);
        in_.bytes(value_.get() + 1, bytes);
        // Swapping comes first, as shifting the offsets needs them in our byte order.
        if (in_.from.swap) wsfile_swap_code_lines(value_.get());
        if (in_.from.narrow) tok_shift_offsets(value_.get(), tok_narrow_difference(value_.get()));
        return outcome::value;
    }

    // Brings all accepted layouts into the newest one. Older layouts show by their length which
    // parts they have, later ones by a flag and the layout number: layout 3 with a space has 3 + 1
    // + 2 = 6 parts.
    outcome read_function(word length, word type) {
        constexpr word old_length = 6, with_locals = 9;
        make(function_object::words_long, type);
        const auto f = value_.value.as<function_object>();
        const word layout = f->layout();
        if (layout > function_object::newest_layout) err_signal(err::nonce);
        // Only noted, and the parts are read on; `run` raises the error at the end.
        too_old_ |= layout == 0 || (layout == 1 && length <= old_length);
        const bool with_space = layout < 2 ? length > old_length : type & function_object::has_space;
        const word trailing = layout >= 2 ? layout - 1 : length > with_locals;
        f->take_newest_layout();
        f->header_number = with_space; // until the word itself is read
        return open(node::function, function_part::space + with_space + trailing);
    }
    struct function_part { // by their order in the stream. The monitor, and parts that have no name here, are dropped
        enum : word { names, code, monitor, space, stamp = 6 };
    };

    void accept_function_part(word part) {
        const auto f = top<function_object>();
        if (part == function_part::names) f->names = value_.give();
        if (part == function_part::code) f->code = value_.give();
        // The header number is a bare word behind the record of the space, so it has to be taken
        // now, before the next record is read. The record itself is dropped.
        if (part == function_part::space && f->header_number) f->header_number = in_.get();
        if (part == function_part::stamp) f->stamp = value_.give();
    }

    // It is bound to nothing: an association binds itself at its first call, a processor's function is gone for good.
    outcome read_external(word type) {
        const external_function head{{0, 0, type}, {}, {}};
        if (type >> head.layout_position == 0) err_signal(err::domain, why::function_too_old_to_convert);
        const bool is_native = head.selector() == external_kind::native;
        // Rebuilds the type from its kind and flags and compares, so a type with any bits beyond
        // these is refused.
        require(type ==
                head.type_word(is_native ? external_kind::native : external_kind::processor, head.header_flags()));
        temp_entry owner{pock_new_object<resource_record>(
            resource_record::type_word(is_native ? resource_kind::library : resource_kind::processor))};
        make((is_native ? sizeof(na_assoc) : sizeof(ap_function)) / sizeof(word), type);
        value_.value.as<external_function>()->owner = owner.give();
        // The stream may leave the declaration out; then the association keeps this empty text.
        if (is_native) value_.value.as<na_assoc>()->declaration = pock_share(reg.empty_text);
        // The number of parts is not known here; `accept_external_part` tells when the last has
        // come.
        return open(node::external, none);
    }

    bool accept_external_part() { // true: it was the name, which comes last
        if (na_is_association(pockets_.back()) && value_.value.is(pocket_class::plain)) {
            // The swap leaves the former declaration in `value_`, where the next record releases
            // it.
            std::swap(top<na_assoc>()->declaration, value_.value);
            return false;
        }
        top<external_function>()->name = value_.give();
        require(vet_association(top()));
        return true;
    }

    // The held slots are not in this record; they follow as records of their own. Here come the
    // plain words up to `fewest_words`, and anything longer is skipped.
    outcome read_dfn(word length, word type) {
        constexpr word counted_words = first_slot + dfn_frame::held_words, fewest_words = 27;
        require(in_.get() == dfn_frame::held_words && length >= fewest_words);
        make(dfn_frame::words_long, type);
        const auto f = value_.value.as<dfn_frame>();
        f->slots = dfn_frame::held_words;
        for (word i = counted_words; i < fewest_words; ++i) f->words()[i] = in_.get();
        in_.skip(length - fewest_words);
        make_bare(*f);
        return open(node::dfn, f->slots);
    }

    // A part that is a pointer in the sender's memory means nothing here except that a record
    // follows. Each such part is replaced by the `awaited` mark: an immediate and two pointers
    // leave one value, two marks and a node of count 2.
    outcome read_code_cell(word length, word type) {
        require(length == code_cell::words_long);
        make(length, type);
        word pointers = 0;
        for (word& part : std::span(value_->words() + header_words, code_cell::parts)) {
            const word said = in_.get();
            // The mark itself may not come from the stream, or a part would count as awaited with
            // no record to fill it.
            require(said != awaited.bits);
            part = std::min(said, awaited.bits);
            pointers += said >= any_pointer;
        }
        if (pointers != 0) return open(node::cell, pointers);
        // Without pointers no node is opened, so `finish` will not see this cell, and it is vetted
        // here.
        require(vet_code_cell(value_.value.as<code_cell>()));
        return outcome::value;
    }
    // Just below the pointers, so that `min` turns any pointer into it, and still an immediate,
    // not something to be followed.
    static constexpr held awaited = held::immediate(any_pointer - 1);

    void accept_operand(const open_node& n) {
        require(vet_is_value(value_.value));
        const auto cell = top<code_cell>();
        // In the order in which the operands arrive. The search covers the first two; if neither
        // is awaited it ends at the third, which must then be the one.
        held* parts[] = {&cell->left, &cell->code, &cell->right};
        if (parts_reversed(cell)) std::swap(parts[0], parts[2]);
        **std::find_if(parts, parts + 2, [](const held* part) { return *part == awaited; }) = pock_share(value_.value);
        if (cell->code != held::immediate(cell_code::in_space)) return;
        // In a cell that evaluates within a namespace, the namespace has to arrive first: names in
        // the other operand are looked up there. With two operands it is entered after the first
        // and left after the second; with one, both happen at once.
        require(n.count <= 2 && ns_is_space(cell->right));
        if (n.next == 1) enter_space(cell->right);
        if (n.next == n.count) leave_space();
    }

    // Namespaces.

    void enter_space(held space) {
        // Calls pair with `leave_space`, around the members of a namespace and around the operand
        // of an in-space cell.
        const temp_entry keep{pock_share(space)};
        outer_spaces_.push_shared(reg.current_space);
        ns_switch_to_space(keep.value);
    }
    void leave_space() {
        const temp_entry outer{outer_spaces_.pop()};
        // The outermost exit goes through the guard, back to where the reader began.
        if (outer_spaces_.empty()) return back_.go_back();
        ns_switch_to_space(outer.value);
    }

    outcome read_object(word length, word type) {
        switch (type & 0xFFFF) {
        case reference_type: return read_reference();
        case space_ref::type_word: return read_space_ref(length);
        case space_type: return read_space_link(length);
        case linked_space_type:
        case space_record::type_word: return read_space(length);
        case dfn_frame::type_word: return read_dfn(length, type);
        }
        // The records that can take a number have been dealt with above.
        require(!numbered_);
        const pocket head{0, 0, type};
        if (record_class(&head) == frame_kind::locals) { // made again when it is needed
            const word entries = in_.get();
            in_.expect_words(entries);
            // The entries are read and thrown away, since the stream offers no other way past
            // them.
            return entries == 0 ? outcome::value : open(node::dropped, entries);
        }
        require(head.whole_type() == null_type_word && in_.get() == 0 && length >= first_slot);
        in_.skip(length - first_slot);
        value_.set(ws_constant(constant::empty_reference));
        return outcome::value;
    }

    // Distance 0 is not a reference but marks the next record as numbered. Others count back from
    // the latest object: with 5 objects, 1 means number 3 and 4 means number 0. The latest itself,
    // number 4, is written as `none`, as 0 is taken.
    outcome read_reference() {
        require(!numbered_);
        word distance = in_.get_signed();
        if (distance == 0) {
            numbered_ = true;
            return outcome::more;
        }
        if (distance == none) distance = 0;
        require(distance < shared_.size());
        const word number = shared_.size() - distance - 1;
        value_.share(shared_[number]);
        // An object still being filled may be shared if it is a nested array or a namespace. The
        // test for empty covers a namespace reference whose namespace has not begun yet.
        require(whole_[number] || (!value_.empty() && (value_->is_nested() || ns_is_space(value_.value))));
        met_open_array_ |= !whole_[number] && value_->is_nested();
        return outcome::value;
    }

    // The namespace itself follows; from then on the number stands for its reference.
    outcome read_space_ref(word length) {
        require(length == space_ref_length && std::exchange(numbered_, false));
        in_.skip(2);
        // The number is given to an empty entry, which `read_space` fills once the namespace
        // exists. As the mark is already cleared, `open` gives no second number, and the node gets
        // this one by hand for `hand_up`.
        const word number = give_number({});
        open(node::space, 0);
        open_.back().number = number;
        return outcome::more;
    }
    bool reference_is_open() const {
        // A reference and a namespace are both nodes of kind `space`; only the reference has no
        // pocket until its namespace is complete.
        return !open_.empty() && open_.back().kind == node::space && pockets_.back().empty();
    }

    outcome read_space_link(word length) {
        require(length == space_length && numbered_);
        in_.skip(2);
        // `numbered_` stays set, so `shared_.size()` is the number that the next record will take.
        // The parent is looked up in `link_spaces`, when all numbers are known.
        links_.push_back({shared_.size(), in_.get_signed()});
        in_.skip(1);
        return outcome::more;
    }

    outcome read_space(word length) {
        constexpr word oldest_layout = 4;
        const word slots = in_.get();
        if (slots < oldest_layout) err_signal(err::nonce);
        // Keeps the subtraction in the next `skip` from going below zero. The slots are left out
        // of it because they come as records; the one word spared is the flags.
        require(slots < length && length - slots > first_slot);
        in_.skip(length - slots - first_slot - 1);
        const word flags = in_.get();
        if (flags & fixed_spaces) {
            require(!numbered_);
            // The root and ⎕SE are not made anew: the reader's own session supplies them.
            value_.share(flags & space_record::root ? reg.root_space : *sysfn_sysvar_slot(sysvar::se));
            return outcome::value;
        }
        require(numbered_ && !(flags & object_oriented));
        {
            const space_guard guard;
            // Created from the root, whatever is current; `link_spaces` sets the real parent
            // later.
            ns_switch_to_space(reg.root_space);
            value_.set(ns_create_space(nullptr));
        }
        // From here on, members can refer to the namespace around them, although it is still open.
        if (reference_is_open()) shared_[open_.back().number] = pock_share(ns_deref_space(value_.value)->reference);
        enter_space(value_.value);
        members_.push_shared({});
        open(node::space, none);
        open_.back().has_object = flags & with_object;
        open_.back().has_script = flags & with_script;
        return outcome::more;
    }

    bool accept_space_part(word part) {
        enum : word { own_name, variables, display_form, description, unnamed_children };
        // Tested before the part number, because the text follows directly on the part whose
        // `read_script` asked for it and is not one of the numbered parts.
        if (std::exchange(open_.back().awaits_text, false)) {
            require(value_ && value_->is_numeric() && value_->rank() == 1);
            value_->type |= type_flag::keep_type;
            script_texts_.push(value_);
            return false;
        }
        switch (part) {
        case own_name:
            require(value_.empty() || vet_is_symbol(value_.value));
            top<space_record>()->own_name = value_.give();
            return false;
        case variables: adopt_variables(); return false;
        case display_form:
            require(value_.empty() || value_->is_character());
            top<space_record>()->display_form = value_.give();
            // The words about the script come after the last fixed part: this one for a plain
            // namespace, `unnamed_children` for a GUI object.
            if (!open_.back().has_object) read_script();
            return false;
        case description:
        case unnamed_children:
            if (!open_.back().has_object) break;
            accept_object_part(part == unnamed_children);
            if (part == unnamed_children) read_script();
            return false;
        }
        // After the fixed parts, names and values alternate. A waiting name means that this record
        // is its value; an empty record where a name is due ends the namespace.
        if (members_.back()) {
            define_member();
            return false;
        }
        if (value_.empty()) return true;
        require(vet_is_symbol(value_.value));
        const auto name = value_.value.as<symtab_entry>();
        // The name must belong to this namespace and have no value yet, so a member cannot be
        // defined twice.
        require(name->owner == top<space_record>()->reference && name->value.empty());
        // The class is in bits 12 to 15: 0x3240 gives 3.
        open_.back().member = name_class(member_type_ >> 12 & 15);
        members_.back() = value_.give();
        return false;
    }

    void read_script() {
        if (!open_.back().has_script) return;
        constexpr word most_lines = word(1) << 31;
        const word first_line = in_.get(), line_count = in_.get(), text = in_.get();
        // With 2 texts read so far, 0 and 1 name one of them, 2 announces that a new text follows
        // as the next record, and anything higher is refused.
        require(first_line < most_lines && line_count < most_lines && text <= script_texts_.size());
        scripts_.push_back({open_.back().number, first_line, line_count, text});
        open_.back().awaits_text = text == script_texts_.size();
    }

    void accept_object_part(bool is_last) { // other objects may lie within either
        require(vet_is_data(value_.value) || (is_last && value_.empty()));
        // Kept on a stack, since objects inside the next part bring descriptions of their own
        // before this one is wanted again.
        if (!is_last) return descriptions_.push(value_);
        objects_.push(value_);
        objects_.push(descriptions_.pop());
        objects_.push_shared(pockets_.back());
    }

    void adopt_variables() {
        // Compares identity, not content: it holds when the stream refers to the same shared array
        // again, and saves converting it once more. The namespace must be current, as the
        // variables are set there.
        if (value_.value == variables_read_.value && value_) return ns_set_variables(variables_made_.value);
        require(value_ && value_->is_nested());
        require(vet_accepts([this] { sysfn_adopt_variables(value_); }));
        variables_read_.take(value_);
        variables_made_.share(reg.space_variables);
    }

    void define_member() {
        // Clears the waiting name, so that the next record is taken as a name again.
        const temp_entry name{std::exchange(members_.back(), held{})};
        const name_class as = open_.back().member;
        if (as == name_class::trigger) return; // the function itself will say it
        require(vet_class_fits(as, value_.value));
        const auto entry = name.value.as<symtab_entry>();
        entry->value = value_.give();
        entry->classify(as == name_class::label ? name_class::variable : as);
    }

    void link_spaces() {
        const auto space_at = [this](word number) {
            // Parent numbers come straight from the stream and have not been checked before this
            // point.
            require(number < shared_.size() && ns_is_space(shared_[number]));
            return ns_deref_space(shared_[number]);
        };
        for (const auto [number, parent] : links_)
            require(parent == none || ns_set_parent(space_at(number), space_at(parent)));
    }

    // A part of the text around it belongs to that.
    void take_scripts() {
        // The pointers into `scripts_` hold because nothing is added to it any more.
        std::unordered_map<word, const told_script*> told;
        for (const told_script& script : scripts_) told.emplace(script.space, &script);
        const auto space_at = [this](word number) { return pock_share(held(ns_deref_space(shared_[number]))); };
        for (const auto [number, parent] : links_) {
            const auto own = told.find(number), around = told.find(parent);
            if (own == told.end()) continue;
            const auto [_, first_line, line_count, text] = *own->second;
            const temp_entry space{space_at(number)};
            const bool is_part = around != told.end() && around->second->text == text && line_count != 0 &&
                                 first_line > around->second->first_line;
            // Joining needs a parent that already has its source; otherwise the namespace takes
            // its lines from the text by itself.
            if (is_part && oo_source_of(ns_deref_space(shared_[parent])))
                ns_join_script(space, temp_entry{space_at(parent)}, first_line - around->second->first_line,
                               line_count);
            else
                ns_take_script(space, temp_entry{pock_share(script_texts_[text])}, first_line, line_count);
        }
    }

    void take_objects() { // now that all arrays are whole, and all namespaces have their parents
        while (!objects_.empty()) {
            // Pops in the reverse of the order in which `accept_object_part` pushed; the two must
            // be changed together.
            temp_entry space{objects_.pop()};
            const temp_entry description{objects_.pop()}, unnamed_children{objects_.pop()};
            require(gui_take_from_outside(space, description, unnamed_children));
        }
    }

    // Open nodes.

    bool accept(open_node& n) { // true: the node is full
        const word part = n.next++;
        switch (n.kind) {
        case node::array:
            require(vet_is_value(value_.value));
            top()->items()[part] = value_.give();
            break;
        case node::constant:
            // A reference may yield a nested array that is still open; such a constant must not
            // get into the pool.
            require(vet_is_data(value_.value) && value_->is_array() && is_whole(value_.value));
            pockets_.back() = value_.give();
            break;
        case node::list:
            if (value_.empty()) {
                // Empty records in a list do not count as parts, so the step is taken back.
                --n.next;
                return false;
            }
            // Names arrive last first: in a list of 3 they go to positions 2, 1 and 0.
            require(value_.value.is(pocket_class::name));
            (*top<pocket_list>())[n.count - n.next] = value_.give();
            break;
        case node::function: accept_function_part(part); break;
        case node::external: return accept_external_part();
        case node::dfn:
            // A slot that the frame does not carry still uses up its record; the value is then
            // dropped.
            if (held& place = (*top<dfn_frame>())[part]; dfn_carries(top<dfn_frame>(), &place)) place = value_.give();
            break;
        case node::cell: accept_operand(n); break;
        case node::space:
            if (!reference_is_open()) return accept_space_part(part);
            require(ns_is_space(value_.value));
            pockets_.back() = pock_share(ns_deref_space(value_.value)->reference);
            return true;
        case node::dropped: break;
        }
        // Never true where `count` is `none`; those nodes report their end themselves.
        return n.next == n.count;
    }

    static bool is_whole(held array) {
        // Items are filled in order, so a last item that is present shows that all are. For an
        // empty array that is the prototype.
        return !array->is_nested() || array->items()[std::max<word>(array->item_count(), 1) - 1];
    }

    void finish(const open_node& n) {
        switch (n.kind) {
        case node::array:
            // A numbered array is left as it is, because references read inside it may already
            // share this very pocket.
            if (n.number == none) pock_simplify(value_);
            return;
        case node::constant: return value_.share(pool_intern(pool_mode::insert, value_));
        case node::function: return finish_function(value_);
        case node::dfn: return finish_dfn(value_.value.as<dfn_frame>());
        case node::cell: return require(vet_code_cell(value_.value.as<code_cell>()));
        case node::space:
            // A finished reference also gets here, but it entered nothing and has no entry in
            // `members_`.
            if (value_->whole_type() != space_record::type_word) return;
            pock_release(members_.back());
            members_.pop();
            // Done while the namespace is still the current one.
            oo_renew_triggers();
            return leave_space();
        default: return;
        }
    }

    static void finish_function(const slot& function) {
        const auto f = function.value.as<function_object>();
        require(vet_function(f));
        // The stream's own word on the space was dropped; the function belongs to the namespace it
        // is read into.
        f->space = pock_share(reg.current_space.as<space_record>()->reference);
        // Only with declarations are the lines turned back into text, which the vetting above has
        // to precede.
        if (has_declarations(f->code)) oo_read_attributes(function, disp_function_lines(function.value));
    }

    // Whether its lines may say something of the function itself, such as :Implements.
    static bool has_declarations(held code) {
        const std::span tokens(code.as<std::uint8_t>(), code->block_words() * sizeof(word));
        // Compares neighbouring bytes without parsing the tokens: a section keyword directly
        // before a control token. A match is therefore a hint and no proof.
        return std::ranges::adjacent_find(tokens, [](std::uint8_t keyword, std::uint8_t next) {
                   return next == token::control && keyword >= control::access && keyword <= control::end_section;
               }) != tokens.end();
    }

    void finish_dfn(dfn_frame* f) const {
        // Uses the difference for the frame's own code, as `take_as_line` did; without code there
        // is nothing to measure it by.
        if (in_.from.narrow && f->code.is_pocket()) f->body += tok_narrow_difference(f->code.get());
        require(vet_dfn(f));
    }
};

} // namespace

partner_status wsfile_partner_read_value(slot& value, partner_source& source, partner_read_options options) {
    // The old value goes first, so after an error or a bare header the caller finds the slot
    // empty.
    value.release();
    return reader(source, options).run(value);
}

} // namespace zalvor
