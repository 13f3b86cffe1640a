/*
 * Runs the five system functions on the names in the right argument. Constructing name_rows parses
 * and looks up the names and lets in what partners have sent; only then is a left argument read
 * and applied, so a bad name fails before a record is touched. Offers create records and couple
 * them, access bits go into the records and out to partners, and retraction puts a plain value
 * back under the name. Results are read from the records, after the change for offers and access,
 * before it for retraction.
 */
#include "remote/shared/quad_sv.h"

#include "core/errors/status_output.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "remote/shared/sharedvar.h"
#include "remote/shared/sv_partner.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

constexpr std::u16string_view protocol = u"DDE:", command_channel = u"⍎";
constexpr word longest_name = 255; // of an application, a topic or an item

enum coupling_degree : std::int8_t { not_shared, offered, shared };

std::vector<std::u16string> rows_of(slot& text) {
    pock_require_array(text);
    if (!text->is_character()) err_signal(err::domain);
    if (text->rank() > 2) err_signal(err::rank);
    const word count = text->rank() == 2 ? text->shape()[0] : 1;
    // Rows of no width cost nothing in the matrix but a string each here, so a shape such as
    // 1000000000000 0 is stopped before the rows are built.
    if (count > ws_usable_bytes() / sizeof(std::u16string)) err_signal(err::ws_full);
    const std::u32string all = pock_to_u32(text.get());
    std::vector<std::u16string> rows;
    for (word i = 0; i < count; ++i) {
        ws_meet_interrupt();
        // The cut is made in UTF-32, where a character is one unit: a 3 by 8 matrix gives 24
        // units, width 8, and the row with i = 2 starts at 16.
        const word width = all.size() / count;
        rows.push_back(utf16_from_utf32(std::u32string_view(all).substr(i * width, width)));
    }
    return rows;
}

class name_rows { // the right argument
    held_list entries_;
    std::vector<std::u16string> items_;

    void add(std::u16string_view row) {
        const std::u16string_view name = row.substr(0, row.find(u' ')), other = rt_trim_blanks(row.substr(name.size()));
        if (name.empty() || row.find(u'\0') != row.npos) err_signal(err::domain);
        const std::vector<std::u16string> path = ns_split_path(name);
        const auto is_invalid = [](const std::u16string& s) { return ns_segment_kind(s) == path_segment::invalid; };
        if (std::ranges::any_of(path, is_invalid) || !ns_is_name(path.back())) err_signal(err::domain);
        const space_guard guard;
        for (std::size_t i = 0; i + 1 < path.size(); ++i)
            if (!ns_enter_segment(path[i])) err_signal(err::value);
        // A name not yet in use gets an entry, so that a still undefined name can be offered to a
        // server. Entry and item are pushed as a pair and share their index.
        entries_.push_shared(sym_lookup(path.back(), insert::yes));
        items_.emplace_back(other.empty() ? path.back() : other);
        if (other == command_channel) items_.back().clear(); // after 'x ⍎' the partner executes what is assigned to x
    }

  public:
    name_rows() {
        for (const std::u16string& row : rows_of(reg.right)) add(rt_trim_blanks(row));
        dde_catch_up();
    }
    word size() const { return items_.size(); }
    held entry(word i) const { return pock_share(entries_[i]); }
    const std::u16string& item(word i) const { return items_[i]; }
    // Looked up afresh at each call, since offers and retractions change what the entry holds;
    // null when that is no shared variable with a record.
    sv_variable variable(word i) const { return sv_variable_in(entries_[i].as<symtab_entry>()->value); }

    void require_one_or_each(word rows) const {
        if (rows != 1 && rows != size()) err_signal(err::length);
    }
};

held degrees_of(const name_rows& names) {
    std::vector<std::int8_t> degrees;
    for (word i = 0; i < names.size(); ++i) {
        const sv_variable variable = names.variable(i);
        degrees.push_back(not_shared);
        if (variable) degrees.back() = variable->partner ? shared : offered;
    }
    return pock_from_vector(element_type::int8, degrees.data(), degrees.size());
}

// Writes the highest bit first, so 5 ends its row with 1 0 1; a name without a record gives zeros.
// An argument that is no matrix holds exactly one name, which fits the vector.
held bits_of(const name_rows& names, sv_bits (*bits)(const sv_record&)) {
    pocket* const made = reg.right->rank() == 2 ? pock_new_matrix(element_type::int8, names.size(), sv_bit_count)
                                                : pock_new(element_type::int8, 1, sv_bit_count);
    std::int8_t* to = made->data<std::int8_t>();
    for (word i = 0; i < names.size(); ++i) {
        const sv_variable variable = names.variable(i);
        for (unsigned bit = sv_bit_count; bit-- > 0;) *to++ = variable && bits(*variable) >> bit & 1;
    }
    return made;
}

// What follows the protocol: application|topic. Anything else names nobody.
dde_address server_in(std::u16string_view text) {
    const std::size_t bar = text.find(u'|');
    if (bar == text.npos) return {};
    // Matrix rows come padded with blanks. The bar is no blank, so the cut falls behind it and its
    // position stays valid.
    text = text.substr(0, text.find_last_not_of(u' ') + 1);
    const dde_address server{std::u16string(text.substr(0, bar)), std::u16string(text.substr(bar + 1))};
    if (server.application.empty() || server.topic.empty() || dde_is_ourselves(server)) err_signal(err::domain);
    if (std::max(server.application.size(), server.topic.size()) > longest_name) err_signal(err::limit);
    return server;
}

bool may_be_shared(const symtab_entry* entry) {
    return entry->classified() == name_class::undefined ||
           (entry->classified() == name_class::variable && !exec_is_cell(entry->value));
}

void offer(const slot& entry, const std::u16string& item, const dde_address& server) {
    const auto named = [&] { return entry.value.as<symtab_entry>(); };
    const bool as_client = !server.application.empty();
    if (item.size() > longest_name) err_signal(err::limit);
    if (!as_client && named()->value.empty()) err_signal(err::value);
    // An earlier offer without a partner is dropped and made again, which tries the server once
    // more. One coupled to the same server and item falls through to may_be_shared, which turns
    // down a cell, and stays as it is; another server or item is an error.
    if (const sv_variable before = sv_variable_in(named()->value); before && as_client) {
        if (!before->partner)
            sv_remove_record(entry);
        else if (before->server != server || !before->is_named(item))
            err_signal(err::domain);
    }
    if (!may_be_shared(named())) return;
    sv_serve_partners();
    const sv_variable variable = sv_create_record(entry, server, item);
    if (as_client) sv_couple_to_server(variable);
}

void offer_all(const name_rows& names) {
    const std::vector<std::u16string> partners = rows_of(reg.left);
    names.require_one_or_each(partners.size());
    for (word i = 0; i < names.size(); ++i) {
        const std::u16string_view partner = partners[i % partners.size()];
        const temp_entry entry{names.entry(i)};
        // 'DDE:calc|sheet1' offers to topic sheet1 of application calc, 'DDE:' alone makes an
        // offer that names no server, and a row without the prefix is passed over.
        if (partner.starts_with(protocol)) offer(entry, names.item(i), server_in(partner.substr(protocol.size())));
    }
}

std::vector<sv_bits> access_rows() {
    pock_require_array(reg.left);
    if (reg.left->rank() > 2) err_signal(err::rank);
    if (reg.left->rank() == 0 || reg.left->shape()[reg.left->rank() - 1] != sv_bit_count) err_signal(err::length);
    std::vector<sv_bits> rows(reg.left->item_count() / sv_bit_count);
    local_acc bits(reg.left, value_type::boolean);
    // The first bit ends up highest, as bits_of writes them: a row of zeros that ends in 1 0 1
    // builds 1, 2, 5.
    for (sv_bits& row : rows)
        for (unsigned i = 0; i < sv_bit_count; ++i) bits.next(), row = sv_bits(row << 1 | bits.boolean);
    return rows;
}

void set_access(const name_rows& names) {
    const std::vector<sv_bits> rows = access_rows();
    names.require_one_or_each(rows.size());
    const ws_uninterrupted whole;
    for (word i = 0; i < names.size(); ++i)
        if (const sv_variable variable = names.variable(i)) {
            // Set first, because sv_tell_access sends it; after that, a request or value that the
            // old control held back may go through.
            variable->own_access = rows[i % rows.size()];
            sv_tell_access(*variable);
            sv_run_deferred(*variable);
        }
}

// The name keeps the partner's latest value, if that can still be had.
void retract(const slot& entry, sv_record& variable) {
    const auto cell = [&] { return entry.value.as<symtab_entry>()->value; };
    if (variable.partner && variable.state == sv_state::partner_assigned) {
        temp_entry latest{pock_share(cell())};
        // A reference fetches what the partner assigned. An interrupt stops the retraction; after
        // another error it goes on with the value that the cell has.
        const std::uint32_t error = err_guard([&] { exec_resolve_cell(latest); });
        if (error == err::interrupt) err_signal(error);
        // A deferred notice can run at the end of the reference and empty the cell again; the
        // value just obtained then fills it.
        if (error == 0 && variable.value().empty()) variable.set_value(latest.give());
    }
    if (sv_variable_in(cell())) sv_remove_record(entry);
}

} // namespace

action sv_quad_svo() {
    const name_rows names;
    if (reg.left) offer_all(names);
    return give(degrees_of(names));
}

action sv_quad_svc() {
    const name_rows names;
    if (reg.left) set_access(names);
    return give(bits_of(names, [](const sv_record& v) { return v.access(); }));
}

action sv_quad_svs() {
    return give(bits_of(name_rows(), [](const sv_record& v) { return v.partner ? sv_bits(v.state) : sv_bits(0); }));
}

action sv_quad_svr() {
    const name_rows names;
    // Taken before the loop, so the result shows the coupling that is being ended. A name listed
    // twice is found unshared the second time.
    temp_entry degrees{degrees_of(names)};
    for (word i = 0; i < names.size(); ++i)
        if (const sv_variable variable = names.variable(i)) retract(temp_entry{names.entry(i)}, *variable);
    return give(degrees.give());
}

// In this protocol nobody can offer an item that has no name here.
action sv_quad_svq() {
    pock_require_array(reg.right);
    if (reg.right->rank() > 1) err_signal(err::rank);
    if (!reg.right->is_character()) err_signal(err::domain);
    if (pock_to_u16(reg.right.get()) != protocol) {
        ide_status_write_line(u"protocol is not DDE", status_category::error);
        err_signal(err::nonce);
    }
    return give(pock_new_matrix(element_type::wchar8, 0, 0));
}

} // namespace zalvor
