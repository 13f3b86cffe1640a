// A member's signature as its editor changes it: the result in the first row, then a row for each parameter. Parameters
// that may be left out always stand at the end.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

enum class signature_kind { method, event, property };

struct signature_row {
    std::u32string name, type, modifier = {}; // VT_ARRAY or VT_PTR, or nothing
    bool optional = false;
    bool operator==(const signature_row&) const = default;
};

class signature_table {
  public:
    explicit signature_table(signature_kind kind = signature_kind::method, std::vector<signature_row> rows = {},
                             std::u32string usual_type = U"VT_VARIANT")
        : kind(kind), usual_type_(std::move(usual_type)), rows_(std::move(rows)) {}

    const signature_kind kind;
    const std::vector<signature_row>& rows() const { return rows_; }

    void change(int row, const signature_row& to); // a run of changes of one row is undone as one
    int insert_behind(int row);                    // the new row, a parameter with a name such as Param3
    void remove(int row);                          // never the result
    void remove_parameters();
    int move(int row, int by); // one up or down; where it is then
    void set_all_optional(bool on);
    bool can_undo() const { return !before_.empty(); }
    void undo();

  private:
    std::u32string usual_type_;
    std::vector<signature_row> rows_;
    std::vector<std::vector<signature_row>> before_; // the latest is the last
    int changing_ = -1;                              // the row of the latest change

    void keep(int changing = -1);
    void set_optional(int row, bool on);
};

} // namespace zalvor
