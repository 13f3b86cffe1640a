/*
 * Builds the list of blocks of a source from the structure keywords that the colouring has placed.
 * Keywords linked through their `next` become one block, with the first as opener, the last as
 * closer and clauses between them as parts. The blocks then get names and member flags from the
 * text of their lines, and runs of header lines and of comments join them as regions. A final sort
 * by first line gives the order that the header promises. The builder keeps references to the
 * colours and the lines, so neither may change while it works.
 */
#include "ide/source/outline.h"

#include "classes/statements/fix_statements.h"
#include "codes/token_codes.h"
#include "syntax/keywords.h"
#include "syntax/source/source_header.h"

#include <algorithm>

namespace zalvor {

namespace {

using namespace control;

// Openers and their ends both stand here, since at the outermost level of a function neither may
// begin a block.
constexpr unsigned script_definitions[] = {class_, end_class, interface, end_interface, namespace_, end_namespace};

// Masks the function bit away: a kind with no other bit set is no script.
bool is_script(source_kind kind) { return std::int32_t(kind) & ~std::int32_t(source_kind::function); }

std::u32string_view without_blanks(std::u32string_view text) {
    while (!text.empty() && tok_is_blank(text[0])) text.remove_prefix(1);
    return text;
}

// Ends at a blank, colon, comma or comment sign; without one, find_first_of gives npos and substr
// takes all the rest. " Shop : Base" gives "Shop".
std::u32string_view first_word(std::u32string_view text) {
    text = without_blanks(text);
    return text.substr(0, text.find_first_of(U" \t:,⍝"));
}

// Behind the kinds of a property stand its name and, after commas, others.
void name_property(outline_block& block, std::u32string_view text) {
    // Takes one name off the front of `text` together with the blanks on both sides. An empty
    // result means that something other than a name comes next, which ends the loop below.
    const auto pass_name = [&] {
        text = without_blanks(text);
        const std::u32string name(text.substr(0, tok_name_length(text)));
        text = without_blanks(text.substr(name.size()));
        return name;
    };
    // Each word overwrites the one before, so the last before a comma stays as the name: "Simple
    // Price,Cost" leaves Price here, and Cost goes to further_names.
    for (std::u32string word = pass_name(); !word.empty(); word = pass_name()) block.name = word;
    // A comma without a name behind it adds nothing, but the loop goes on if another comma
    // follows.
    while (text.starts_with(U',')) {
        text.remove_prefix(1);
        if (std::u32string name = pass_name(); !name.empty()) block.further_names.push_back(std::move(name));
    }
}

class outline_builder {
    source_colours& colours_;
    const text_lines& lines_;
    const std::vector<placed_keyword>& keywords_;
    source_outline blocks_;
    // Zero until a property is met, so that no function before it passes for an accessor.
    int property_end_ = 0; // of the latest one

  public:
    outline_builder(source_colours& colours, const text_lines& lines)
        : colours_(colours), lines_(lines), keywords_(colours.structure()) {}

    source_outline build() {
        // Marks keywords that already belong to a block, so that an :Else or an end doesn't begin
        // a second one.
        std::vector<bool> taken(keywords_.size());
        for (int i = 0; i < int(keywords_.size()); ++i)
            if (!taken[i] && begins_block(keywords_[i])) add_block(i, taken);
        // Blocks still stand in the order of their openers here. A property is therefore
        // classified before the functions within it, which need its property_end_.
        for (outline_block& block : blocks_) classify(block);
        // Comes after classify, because a region carries the code of a section and would be given
        // a name from its text.
        add_regions();
        // Stable, so that a real block stays before a region that begins on the same line.
        std::ranges::stable_sort(blocks_, {}, &outline_block::first_line);
        return std::move(blocks_);
    }

  private:
    // A keyword without a `next` is linked to no other and makes no block. Ends of definitions can
    // pass this test too; build relies on `taken` to pass over those that an opener has claimed.
    bool begins_block(const placed_keyword& placed) const {
        const unsigned code = placed.keyword.code;
        if (placed.next == placed_keyword::none) return false;
        // Below a function's header :Class is a mistake: the outermost one begins no block there, nor does its end.
        if (std::ranges::find(script_definitions, code) != std::end(script_definitions))
            return is_script(colours_.kind()) || placed.depth > 0;
        return oo_is_foldable_kind(code);
    }

    static outline_keyword as_keyword(const placed_keyword& placed) {
        return {placed.line, int(placed.keyword.column), placed.keyword.code};
    }

    // Follows `next` until it finds none or comes back to a keyword that is taken, so both an open
    // chain and a closed ring end the walk.
    void add_block(int opener, std::vector<bool>& taken) {
        std::vector<int> ring;
        for (int at = opener; at != placed_keyword::none && !taken[at]; at = keywords_[at].next) {
            taken[at] = true;
            ring.push_back(at);
        }
        // Links needn't run in text order. Sorting the indices puts the keywords in the order of
        // keywords_, which makes the last one the closer.
        std::ranges::sort(ring);
        outline_block block;
        block.opener = as_keyword(keywords_[opener]);
        block.closer = as_keyword(keywords_[ring.back()]);
        block.depth = keywords_[opener].depth;
        // Leaves out the opener and the closer. The `in` words of a loop belong to its head and
        // are no clauses, and a keyword of length zero has no text to point at.
        for (std::size_t i = 1; i + 1 < ring.size(); ++i) {
            const placed_keyword& part = keywords_[ring[i]];
            const bool is_clause = part.keyword.code != in && part.keyword.code != in_each;
            if (is_clause && part.keyword.length > 0) block.parts.push_back(as_keyword(part));
        }
        blocks_.push_back(std::move(block));
    }

    // The result is a view into the line, valid only as long as the text stays. An outline_keyword
    // doesn't keep its length, so the length of the displayed form is used.
    std::u32string_view behind_keyword(const outline_block& block) const {
        const keyword_row* const row = tok_keyword_row(block.kind());
        return std::u32string_view(lines_.text(block.first_line())).substr(block.opener.column + row->display.size());
    }

    // Kinds not listed, such as :If or :While, need no name and stay as add_block made them.
    void classify(outline_block& block) {
        switch (block.kind()) {
        case definition:
        case open_brace: return classify_function(block);
        case class_:
        case interface:
        case namespace_:
        case section: block.name = first_word(behind_keyword(block)); return;
        case property:
            name_property(block, behind_keyword(block));
            property_end_ = block.last_line();
            return;
        case field: block.name = field_name(block.first_line()); return;
        default: return;
        }
    }

    // Takes the first unbroken run of characters coloured as script members. Positions in the
    // colour codes serve as positions in the text, so the two must run in parallel. Without such a
    // run the name is empty.
    std::u32string field_name(int line) const {
        const std::vector<colour_code>& codes = colours_.codes(line);
        const auto first = std::ranges::find(codes, colour_code::script_member);
        const auto last =
            std::find_if(first, codes.end(), [](colour_code c) { return c != colour_code::script_member; });
        return lines_.text(line).substr(first - codes.begin(), last - first);
    }

    void classify_function(outline_block& block) {
        const std::u32string& line = lines_.text(block.first_line());
        const scanned_header header = scan_header(line);
        // A brace names a function only if it is the first on a line with a direct header. In
        // F←{{⍵}⍵} the outer brace becomes F and the inner one stays without a name.
        const bool is_headed = header && (block.kind() == definition || (header.is_direct() && is_first_brace(block)));
        if (!is_headed) return;
        block.name = header.name(line);
        word access = 0;
        // The binary search needs keywords_ in order of lines. It starts behind the header line,
        // and the loop stops before the closing one.
        const auto inside = std::ranges::upper_bound(keywords_, block.first_line(), {}, &placed_keyword::line);
        for (auto at = inside; at != keywords_.end() && at->line < block.last_line(); ++at) {
            const std::u32string_view behind =
                std::u32string_view(lines_.text(at->line)).substr(at->keyword.column + at->keyword.length);
            // Several :Access statements add up; their bits are normalised together once all are
            // read.
            if (at->keyword.code == control::access) access |= access_words(behind);
            if (at->keyword.code == implements && oo_implements_bit(first_word(behind)) == member_flag::constructor)
                block.member |= outline_flag::constructor;
        }
        block.member |= std::uint32_t(oo_normalise_access(access));
        if (block.first_line() < property_end_) block.member |= outline_flag::accessor;
    }

    bool is_first_brace(const outline_block& block) const {
        return lines_.text(block.first_line()).find(U'{') == std::size_t(block.opener.column);
    }

    static word access_words(std::u32string_view text) {
        word bits = 0;
        // Stops at the first thing that isn't a name, such as a comment, because its name length
        // is zero.
        for (text = without_blanks(text); std::size_t length = tok_name_length(text); text = without_blanks(text)) {
            bits |= oo_access_bit(text.substr(0, length));
            text.remove_prefix(length);
        }
        return bits;
    }

    // Headers with the lines of their local names, and comments that stand together, fold too.
    void add_regions() {
        const auto names_locals = [this](int line) {
            const line_role role = colours_.facts(line).role;
            return role == line_role::header || role == line_role::more_local_names;
        };
        const auto is_comment = [this](int line) { return without_blanks(lines_.text(line)).starts_with(U'⍝'); };
        for (int line = 0; line < lines_.count();) {
            const int after_header = add_run(line, names_locals);
            const int after_comments = add_run(after_header, is_comment);
            line = std::max(after_comments, line + 1);
        }
    }

    // Answers the line behind the run, or `first` if none begins there. Blank lines don't break a
    // run but can't end one either: comments on 3 and 5 with code on 7 fold 3 to 5, and the answer
    // is 7. A run of one line makes no region.
    template <class MARKED> int add_run(int first, const MARKED& is_marked) {
        if (first >= lines_.count() || !is_marked(first)) return first;
        int last = first, line = first + 1;
        for (; line < lines_.count(); ++line) {
            const bool marked = is_marked(line);
            if (!marked && !without_blanks(lines_.text(line)).empty()) break;
            if (marked) last = line;
        }
        if (last > first)
            blocks_.push_back({.opener = {first, 0, section}, .closer = {last, 0, end_section}, .is_region = true});
        return line;
    }
};

} // namespace

// Only openers count; ends and clauses such as :Else don't.
bool oo_is_foldable_kind(unsigned keyword) {
    constexpr unsigned foldable[] = {if_,   while_,     repeat,  for_,    select,    open_brace, trap,
                                     hold,  with,       require, class_,  interface, namespace_, property,
                                     field, definition, include, section, disposable};
    return std::ranges::find(foldable, keyword) != std::end(foldable);
}

source_outline oo_outline_after_colouring(source_colours& colours, const text_lines& lines) {
    return outline_builder(colours, lines).build();
}

// Gives one region before the member and one behind it. A member that begins at 10 and whose end()
// is 20, in 50 lines, gives 0 to 9 and 20 to 49. A single line left over isn't folded.
source_outline oo_member_range_regions(line_range member, int line_count) {
    source_outline regions;
    const auto add = [&regions](int first, int last) {
        if (last > first)
            regions.push_back({.opener = {first, 0, section}, .closer = {last, 0, end_section}, .is_region = true});
    };
    add(0, member.first - 1);
    add(member.end(), line_count - 1);
    return regions;
}

} // namespace zalvor
