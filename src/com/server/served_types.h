// What a served namespace tells of its members, and the numbers by which these are called. A member keeps its number,
// whatever is defined or erased later.
#pragma once

#include "com/types/export_lists.h"
#include "com/types/tlib_model.h"

#include <memory>
#include <optional>
#include <unordered_map>

namespace zalvor {

constexpr std::int32_t first_event_id = 0x1000000;

struct served_member {
    std::u16string name;                      // of the property or method
    std::u16string function = {};             // the accessor that does it; empty: what has the name does
    std::optional<tlib_member> declared = {}; // its types; nothing: any
    bool seen_as_function = true, seen_as_variable = true;
};

// A function without declared types: any value for each argument, of which all but the first may be left out.
constexpr int parameters_of_any_function = 16;
tlib_member served_undeclared(std::u16string name, std::uint32_t header_flags,
                              int parameters = parameters_of_any_function);

class served_members { // of one namespace, which is the current one in each call
  public:
    explicit served_members(object_number server) : server_(server) {} // 0: it is no object, and all is seen

    tlib_library describe(const std::u16string& name);
    std::optional<std::int32_t> number_of(const std::u16string& member); // nothing: it has none of that name
    std::shared_ptr<const served_member> member_of(std::int32_t number, std::uint32_t how); // null: there is none

  private:
    const object_number server_;
    std::vector<std::u16string> names_; // by their numbers
    std::vector<declared_export> declared_;
    word declared_at_ = 0;                                                         // see export_revision
    std::unordered_map<std::int64_t, std::shared_ptr<const served_member>> known_; // of these declarations

    friend class description;
    std::int32_t entered(std::u16string_view member);
    const std::vector<declared_export>& declared();
    bool is_seen(export_kind kind, const std::u16string& name) const;
    std::shared_ptr<const served_member> find(std::int32_t number, bool puts);
};

constexpr std::u16string_view progid_prefix = u"zalvor.";
std::u16string ole_progid_text(object_number server); // "zalvor.Name"; with the namespace's name if it has no ClassName

} // namespace zalvor
