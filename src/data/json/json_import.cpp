// The grammar of JSON, with a stack of its own, and the two builders that hear what it finds.
#include "codes/messages/text_messages.h"
#include "data/json/json.h"
#include "data/json/json_names.h"
#include "data/json/json_scanner.h"
#include "data/text/converting.h"
#include "memory/constants.h"
#include "memory/heap/long_work.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "runtime/text/casemap.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

namespace {

// The text stays in a temporary until the scalar exists to take it, so it has an owner while
// pock_new allocates.
held enclosed_text(std::string_view text) {
    temp_entry item{rx_chars_from_text(text)};
    pocket* const scalar = pock_new(element_type::nested, 0, 1);
    *scalar->items() = item.give();
    return scalar;
}

// One type is chosen for the whole vector, so a single 2.5 among whole numbers decides the type of
// all. The flag records that the result is already in its narrowest form. close() handles the
// empty array itself.
held number_vector(const std::vector<double>& numbers) {
    const auto* const data = reinterpret_cast<const std::uint8_t*>(numbers.data());
    const element_type type = pock_narrowest_type(element_type::float64, data, numbers.size());
    pocket* const vector = pock_new(type, 1, numbers.size());
    cursor_acc from(element_type::float64, data), to(type, vector->data());
    pock_convert_run(to, from, numbers.size());
    vector->type |= type_flag::squeezed;
    return vector;
}

// Objects become namespaces. While one is open it is the current space.
class value_builder {
  public:
    explicit value_builder(const json_options& options, const json_scanner& scanner)
        : options_(options), scanner_(scanner) {}

    // Numbers gathered so far belong to the array around and come before this container, so they
    // go to values_ first. An object's namespace is pushed before `first` is taken; `first` is
    // therefore its place + 1, which is what enter_object expects.
    void open(json_type type) {
        spill_numbers();
        if (type == json_type::object) values_.push(new_object());
        open_.push_back({type, values_.size(), names_.size(), object_});
        if (type == json_type::object) enter_object(values_.size());
    }

    // An object is left before it is delivered, because deliver() looks the name up in the current
    // space, which must be the outer object. An array with nothing in values_ is empty or holds
    // numbers alone, and becomes a simple vector. Otherwise its items are moved from values_ into
    // a nested one: [1,2] is simple, [1,2,"a"] is nested.
    void close() {
        const container done = open_.back();
        open_.pop_back();
        if (done.type == json_type::object) {
            enter_object(done.outer_object);
            return deliver(values_.pop());
        }
        if (values_.size() == done.first) {
            const held numbers = numbers_.empty() ? pock_empty_numeric() : number_vector(numbers_);
            numbers_.clear();
            return deliver(numbers);
        }
        pocket* const vector = pock_new(element_type::nested, 1, values_.size() - done.first);
        values_.move_tail(done.first, vector->items());
        deliver(vector);
    }

    // Plain ASCII names skip the conversion, which would leave them as they are. The names of all
    // open members stand one after another in names_: in {"a":{"b":1}} it holds ab, and the inner
    // object begins at 1. The empty name takes the other way and becomes a lone ⍙.
    void name(std::string_view text) {
        const auto is_name_byte = [](char c) {
            return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || is_decimal_digit(c);
        };
        if (!text.empty() && !is_decimal_digit(text[0]) && std::ranges::all_of(text, is_name_byte))
            names_.insert(names_.end(), text.begin(), text.end());
        else
            std::ranges::copy(json_name_to_apl(utf32_from_utf8(text)), std::back_inserter(names_));
    }

    // Numbers wait in numbers_ as long as the array has nothing in values_. After any other item,
    // and outside arrays, each becomes a pocket at once.
    void number(double x) {
        if (!open_.empty() && open_.back().type == json_type::array && values_.size() == open_.back().first)
            numbers_.push_back(x);
        else
            deliver(narrowest_number(x));
    }

    void value(json_type, held made) {
        if (numbers_.empty()) return deliver(made);
        // Spilling allocates, so the new value is kept in a temporary meanwhile. The numbers go
        // first to keep the order of the items.
        temp_entry kept{made};
        spill_numbers();
        deliver(kept.give());
    }

    held finish() { return values_.pop(); }

  private:
    struct container {
        json_type type;
        word first;        // in values_, of the items; an object stands before it
        std::size_t names; // where the name of its present member begins
        // What object_ was before this container; close() goes back to it when the container is an
        // object.
        word outer_object;
    };

    // The numbers of an array become pockets only when something else joins them.
    void spill_numbers() {
        for (const double x : numbers_) values_.push(narrowest_number(x));
        numbers_.clear();
    }

    // Zero means that no object is open, and the import is back in the space where it began.
    void enter_object(word after) { // its place in values_ + 1, or 0
        object_ = after;
        if (after == 0) return back_.go_back();
        ns_switch_to_space(values_[after - 1]);
    }

    held new_object() {
        // Without hierarchy the current space is set back first, so that the new space is not made
        // inside the object around it. open() enters the new one afterwards.
        if (!options_.hierarchy) back_.go_back();
        // The entry for this name is looked up once and shared by every object of the import.
        if (own_name_.empty()) own_name_.share(sym_lookup(u"[JSON object]", insert::yes));
        const held space = ns_create_space(nullptr);
        space.as<space_record>()->own_name = pock_share(own_name_.value);
        return space;
    }

    // The value is pushed first, so that values_ owns it if the lookup or the test for duplicates
    // fails. At the top level or in an array it stays there as an item. In an object it moves to
    // the member whose name is the tail of names_, and that tail is cut off.
    void deliver(held made) {
        values_.push(made);
        if (open_.empty() || open_.back().type == json_type::array) return;
        const std::size_t start = open_.back().names;
        symtab_entry* const entry = sym_lookup({names_.data() + start, names_.size() - start}, insert::yes);
        names_.resize(start);
        // A second member of the same name is an error only when duplicates are not allowed;
        // otherwise the last value wins. The value has been scanned by now, so the error points to
        // its last character.
        if (entry->value && !options_.duplicate_names) scanner_.fail_behind(why::json_import_duplicated_name);
        // The entry has its new value and class before the earlier value is released.
        held earlier = std::exchange(entry->value, values_.pop());
        entry->classify(ns_is_space(entry->value) ? name_class::space : name_class::variable);
        pock_release(earlier);
    }

    const json_options& options_;
    const json_scanner& scanner_;
    temp_entry own_name_;
    held_list values_;
    // It stands after values_ and so is destroyed before it, while the namespaces held there still
    // exist.
    const space_guard back_;
    std::vector<container> open_;
    std::vector<char16_t> names_;
    std::vector<double> numbers_; // the items of the innermost array, as long as all are numbers
    word object_ = 0;
};

// Each value adds four cells in the order of the columns, and finish() moves them into the matrix.
// {"a":[5]} gives the levels 0, 1 and 2 with the types 1, 2 and 3, and the name a in the second
// row.
class matrix_builder {
  public:
    void open(json_type type) {
        // The row of the container itself has an empty value and the level of what surrounds it;
        // the level rises only for its contents.
        value(type, pock_empty_numeric());
        ++level_;
    }
    void close() { --level_; }
    void name(std::string_view text) { name_.set(rx_chars_from_text(text)); }
    void number(double x) { value(json_type::number, narrowest_number(x)); }

    void value(json_type type, held made) {
        temp_entry kept{made};
        cells_.push(pock_from_u64(level_));
        // The name goes to the first value after it. Items of an array within that member find
        // name_ empty and get an empty text.
        cells_.push(name_ ? name_.give() : pock_empty_text());
        cells_.push(kept);
        cells_.push(pock_from_int(int(type)));
    }

    held finish() {
        pocket* const matrix =
            pock_new_matrix(element_type::nested, cells_.size() / json_matrix_columns, json_matrix_columns);
        cells_.move_tail(0, matrix->items());
        return matrix;
    }

  private:
    held_list cells_;
    temp_entry name_;
    word level_ = 0;
};

// The grammar without recursion: the scanner supplies the tokens, closers_ remembers what is open,
// and the builder makes the result. A builder needs open, close, name, number, value and finish.
template <class Builder> class json_parser {
  public:
    json_parser(json_scanner& scanner, const json_options& options, Builder& builder)
        : scanner_(scanner), options_(options), builder_(builder) {}

    // The inner loop goes down through opening brackets to a whole value, the outer one goes up
    // through closing brackets to the next comma. For [[1],2] it opens twice, takes 1, closes the
    // inner array, takes 2 and closes the outer one. Text left behind the value fails before the
    // result is taken.
    held parse() {
        do
            while (!value_is_whole()) {
            }
        while (another_value_follows());
        scanner_.finish();
        return builder_.finish();
    }

  private:
    bool value_is_whole() { // false: a container has begun, and its first value comes next
        switch (scanner_.peek_after_space()) {
        case '[': return !open('[', ']', json_type::array);
        case '{': return !open('{', '}', json_type::object);
        case '"':
        case '\'': builder_.value(json_type::string, string(scanner_.string())); break;
        case 't': marker("true", true_, json_type::truth); break;
        case 'f': marker("false", false_, json_type::truth); break;
        case 'n':
            // Filling null_ beforehand makes marker() share the reference and not build the
            // enclosed text.
            if (null_.empty() && options_.null_is_reference) null_.set(ws_constant(constant::empty_reference));
            marker("null", null_, json_type::null);
            break;
        // Anything else must be a number, or with JSON5 Infinity or NaN, which come as text.
        // scanner_.number() also reports characters that begin no value.
        default:
            if (const auto number = scanner_.number(); const double* x = std::get_if<double>(&number))
                builder_.number(*x);
            else
                builder_.value(json_type::truth, enclosed_text(std::get<std::string_view>(number)));
        }
        return true;
    }

    bool open(char opening, char closing, json_type type) { // false: it is empty
        scanner_.take(opening);
        builder_.open(type);
        // An empty container is closed at once and never enters closers_, which has just those
        // that wait for an end.
        if (scanner_.take_after_space(closing)) {
            builder_.close();
            return false;
        }
        closers_ += closing;
        if (type == json_type::object) member_name();
        return true;
    }

    bool another_value_follows() {
        ws_work_on();
        // `continue` means that this container has ended: the loop drops its closer, tells the
        // builder, and looks at the one around it. A comma ends the loop, as a value must follow.
        for (; !closers_.empty(); closers_.pop_back(), builder_.close()) {
            const char closing = closers_.back();
            if (!scanner_.take_after_space(',')) {
                if (scanner_.take(closing)) continue;
                scanner_.fail(closing == ']' ? why::json_import_invalid_array : why::json_import_invalid_object);
            }
            // JSON5 allows a comma before the end, so [1,] is closed like [1]. In plain JSON the
            // bracket then fails as a value or name.
            if (options_.json5 && scanner_.take_after_space(closing)) continue;
            if (closing == '}') member_name();
            return true;
        }
        return false;
    }

    // The text may lie in the scanner's own buffer, so the builder gets it before more is scanned.
    // Folding goes by code point; names that differ only in case then become one, and the rule for
    // duplicates applies to them.
    void member_name() {
        const std::string_view text = scanner_.name();
        if (options_.fold_names) {
            std::string folded;
            for (const char* at = text.begin(); at != text.end();) utf8_append(folded, case_fold(utf8_next(at)));
            builder_.name(folded);
        } else {
            builder_.name(text);
        }
        if (!scanner_.take_after_space(':')) scanner_.fail(why::json_import_invalid_object);
    }

    // The pocket is made the first time the word occurs and shared after that. The spelling is
    // checked first, so a wrong word makes nothing.
    void marker(std::string_view spelling, slot& made, json_type type) {
        scanner_.literal(spelling);
        if (made.empty()) made.set(enclosed_text(spelling));
        builder_.value(type, pock_share(made.value));
    }

    held string(std::string_view text) const {
        if (!options_.wide_strings) return rx_chars_from_text(text);
        // The length is counted in characters, since UTF-8 may take several bytes for one. The
        // flag tells later code to leave the wide type alone.
        pocket* const wide = pock_new(element_type::wchar32, 1, utf8_length(text));
        utf8_store_chars(text, wide, 0);
        wide->type |= type_flag::keep_type;
        return wide;
    }

    json_scanner& scanner_;
    const json_options& options_;
    Builder& builder_;
    std::string closers_; // of the open containers
    temp_entry true_, false_, null_;
};

} // namespace

held json_import(std::string_view utf8, const json_options& options) {
    constexpr std::size_t usual_growth = 8;
    expect_pockets(usual_growth * utf8.size());
    json_scanner scanner(utf8, options.json5);
    if (options.mode == json_mode::matrix) {
        matrix_builder builder;
        return json_parser(scanner, options, builder).parse();
    }
    // The builder needs the scanner to give the place of a duplicate name, so the scanner comes
    // first and must outlive it.
    value_builder builder(options, scanner);
    return json_parser(scanner, options, builder).parse();
}

} // namespace zalvor
