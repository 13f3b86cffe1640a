// What a remote editor asks about names: members of namespaces, completions, tips, and the vocabulary of the language.
#include "core/idioms/idiom.h"
#include "core/quadsym.h"
#include "core/structures/move_call.h"
#include "data/json/json.h"
#include "ide/documents/names_at_cursor.h"
#include "ide/help/help_topics.h"
#include "ide/language_bar/bar_items.h"
#include "ide/remote/link_commands.h"
#include "ide/workspace_view/workspace_view.h"
#include "memory/heap/weak_references.h"
#include "memory/values/pockutil.h"
#include "platform/files.h"
#include "runtime/files/file_io.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/completion/auto_complete.h"
#include "session/completion/value_tips.h"
#include "session/display/source_text.h"
#include "spaces/shadow.h"
#include "spaces/sysvars/quadvar.h"

#include <functional>
#include <unordered_set>

namespace zalvor {

namespace {

constexpr double root_node = 0x3FFFFFF; // of #; any other namespace has the number of its weak reference

std::optional<std::string> contents_of(const std::string& path) {
    const open_file file(os_open(path, open_for::reading));
    std::string text(std::size_t(file ? std::max<std::int64_t>(0, nf_size(file)) : 0), '\0');
    const bool whole = file && nf_read_all(file, text.data(), text.size()) == std::int64_t(text.size());
    return whole ? std::optional(std::move(text)) : std::nullopt;
}

std::string json_of(held (*list)()) {
    const temp_entry value{list()};
    text_buffer text;
    json_export(value.value, text);
    return std::string(text.view());
}

std::string json_of(const std::vector<double>& numbers) {
    return vimo_json_list(numbers, [](double number) { return vimo_json_text({number}); });
}

// Namespaces have numbers for as long as the caller stays, which keep none of them alive.
space_record* space_of_node(double node) {
    if (node == root_node) return reg.root_space.as<space_record>();
    const auto handle = weak_handle(node);
    if (double(handle) != node || handle < 1 || handle > std::ssize(weak_ref_slots())) return nullptr;
    const held target = weak_ref_target(handle);
    return target.is_pocket() ? ns_deref_space(target) : nullptr;
}

struct listed_names {
    std::vector<std::u32string> names;
    std::vector<double> classes, nodes;
};

listed_names names_in(space_record* space) {
    constexpr double tenths = 10;
    listed_names found;
    const space_guard back;
    ns_switch_to_space(held(space));
    for (symtab_entry* entry = sym_next_entry(nullptr); entry; entry = sym_next_entry(entry)) {
        const int refined = sysfn_entry_class(ns_resolve_alias(entry));
        if (refined <= 0 || !ns_is_own_name(entry)) continue;
        const held value = ns_resolve_alias(entry)->value;
        found.names.push_back(utf32_from_utf16(entry->text()));
        found.classes.push_back(refined / tenths);
        found.nodes.push_back(value.is_pocket() && ns_is_space(value) ? double(weak_ref_shared(ns_deref_space(value)))
                                                                      : 0);
    }
    return found;
}

space_record* session_space() { return ns_deref_space(*sysfn_sysvar_slot(sysvar::se)); }

int number_of(const json_value& arguments, std::string_view name, int otherwise) {
    const json_value* const found = arguments.member(name);
    return found ? found->integer().value_or(otherwise) : otherwise;
}

// Names mean what they mean where the text is at home.
void in_window(int number, const std::function<void()>& work) {
    const space_guard back;
    std::optional<document_home> home;
    std::optional<call_view> call;
    if (const document* const shown = ed_window_by_id(number)) {
        home.emplace(*shown);
        call.emplace(ed_call_shown(*shown));
    }
    work();
}

} // namespace

void vimo_cmd_get_language_bar(const json_value&, const link_command& self) {
    const std::string own_file = cfg_get_text("APL_LANGUAGE_BAR_FILE");
    const std::optional<std::string> entries = own_file.empty() ? std::nullopt : contents_of(own_file);
    if (!vimo_send_hook) return;
    vimo_send_hook(entries ? "[\"" + self.reply() + "\",{ \"entries\":" + *entries + "}]" : sess_langbar_json());
}

void vimo_cmd_get_syntax_information(const json_value&, const link_command& self) {
    vimo_send(link_message(self.reply())
                  .with_json("idioms", json_of(idiom_list_texts))
                  .with_json("keywords", json_of(tok_keyword_list))
                  .with_json("quadvars", json_of(sysfn_sysvar_block_names))
                  .with_json("quadfns", json_of([] { return disp_system_names(sysname_kind::function); }))
                  .with_json("quadcons", json_of([] { return disp_system_names(sysname_kind::niladic); }))
                  .with_json("quadops", json_of([] { return disp_system_names(sysname_kind::op); }))
                  .with_json("syscommands", json_of(cmd_name_list))
                  .with_json("primitives", json_of(disp_glyph_list)));
}

void vimo_cmd_get_help_information(const json_value& arguments, const link_command& self) {
    const json_value* const line = arguments.member("line");
    const int position = number_of(arguments, "pos", 0); // counted from 1
    if (!line || !line->text() || position < 1) return;
    const help_topic* const topic = win_help_topic(win_help_word(*line->text(), std::size_t(position - 1)));
    if (topic) vimo_send(link_message(self.reply()).with("url", std::string_view(win_help_location(topic->page))));
}

void vimo_cmd_tree_list(const json_value& arguments, const link_command& self) {
    const json_value* const asked = arguments.member("nodeId");
    if (!asked || !asked->number()) return;
    const double node = *asked->number();
    link_message reply(self.reply());
    reply.with("nodeId", node);
    if (node == 0) {
        const std::u32string top[] = {U"#", U"⎕SE"};
        return vimo_send(reply.with("names", std::span<const std::u32string>(top))
                             .with_json("classes", "[-1,-1]")
                             .with_json("nodeIds", json_of({root_node, double(weak_ref_shared(session_space()))}))
                             .with("err", ""));
    }
    space_record* const space = space_of_node(node);
    if (!space) return vimo_send(reply.with("err", "invalid nodeId"));
    const listed_names found = names_in(space);
    vimo_send(reply.with("names", std::span<const std::u32string>(found.names))
                  .with_json("classes", json_of(found.classes))
                  .with_json("nodeIds", json_of(found.nodes))
                  .with("err", ""));
}

void vimo_cmd_get_autocomplete(const json_value& arguments, const link_command& self) {
    const int window = number_of(arguments, "win", 0);
    if (window != 0 && !ed_window_by_id(window)) return;
    const json_value* const typed = arguments.member("line");
    const std::u32string line = typed ? typed->text().value_or(U"") : U"";
    const auto cursor = std::size_t(std::clamp(number_of(arguments, "pos", 0), 0, int(line.size())));
    std::vector<std::u32string> options;
    std::unordered_set<std::u32string> offered;
    document* const shown = ed_window_by_id(window);
    const completion_offer offer = shown
                                       ? ed_complete(*shown, line, cursor, completing::names | completing::in_function)
                                       : sess_ac_query(line, cursor, completing::names | completing::in_session);
    for (const completion_candidate& each : offer.found.candidates) {
        std::u32string text = utf32_from_utf16(each.text);
        if (offered.insert(text).second) options.push_back(std::move(text));
    }
    vimo_send(link_message(self.reply())
                  .with("token", number_of(arguments, "token", 0))
                  .with("skip", int(offer.found.replaced))
                  .with("options", std::span<const std::u32string>(options)));
}

void vimo_cmd_get_value_tip(const json_value& arguments, const link_command&) {
    const json_value* const line = arguments.member("line");
    const bool complete =
        line && line->text() && arguments.member("win") && arguments.member("pos") && arguments.member("token");
    if (!complete) return;
    tip_limits limits;
    if (const int width = number_of(arguments, "maxWidth", -1); width > 0) limits.columns = std::size_t(width);
    if (const int height = number_of(arguments, "maxHeight", -1); height > 0) limits.rows = std::size_t(height);
    std::optional<value_tip> tip;
    in_window(number_of(arguments, "win", 0), [&] {
        tip = sess_vtip_remote(*line->text(), std::size_t(std::max(0, number_of(arguments, "pos", 0))), limits);
    });
    if (!tip) return;
    vimo_send(link_message("ValueTip")
                  .with("token", number_of(arguments, "token", 0))
                  .with("tip", std::span<const std::u32string>(tip->lines))
                  .with("class", int(tip->is))
                  .with("startCol", int(tip->name.start))
                  .with("endCol", int(tip->name.end)));
}

} // namespace zalvor
