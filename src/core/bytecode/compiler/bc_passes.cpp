// Clearing a unit's nodes of what never runs or is never needed. A unit is the body of a function that 400⌶ compiles.
// bc_optimise runs before bc_fold_unit, and bc_finish after it.
#include "core/bytecode/compiler/bc_nodes.h"

#include <algorithm>
#include <set>

namespace zalvor {

namespace {

using kind = bc_node::kind;

bool is_jump(const bc_node* node) { return node->is == kind::jump || node->is == kind::conditional_jump; }

// Only what the first node leads to stays. A computed branch may lead to every line.
void bc_reach(bc_unit& unit) {
    std::map<const bc_node*, std::size_t> place_of;
    for (std::size_t i = 0; i < unit.nodes.size(); ++i) place_of[unit.nodes[i]] = i;
    for (std::vector<std::size_t> waiting{0}; !waiting.empty();) {
        std::size_t i = waiting.back();
        waiting.pop_back();
        for (; i < unit.nodes.size() && !std::exchange(unit.nodes[i]->marked, true); ++i) {
            const bc_node* const node = unit.nodes[i];
            if (is_jump(node)) waiting.push_back(place_of.at(node->other));
            if (node->is == kind::branch)
                for (const bc_node* const line : unit.lines) waiting.push_back(place_of.at(line));
            if (node->is == kind::ret || node->is == kind::jump) break;
        }
    }
    std::erase_if(unit.nodes, [](bc_node* node) { return !std::exchange(node->marked, false); });
}

void drop_needless_labels(bc_unit& unit) {
    std::vector<bc_node*>& nodes = unit.nodes;
    std::set<const bc_node*> needed;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        if (nodes[i]->is == kind::jump && i + 1 < nodes.size() && nodes[i + 1] == nodes[i]->other)
            nodes[i] = nullptr;
        else if (is_jump(nodes[i]))
            needed.insert(nodes[i]->other);
        else if (nodes[i]->is == kind::branch)
            needed.insert(unit.lines.begin(), unit.lines.end());
    }
    std::erase_if(nodes,
                  [&](const bc_node* node) { return !node || (node->is == kind::label && !needed.contains(node)); });
}

// Up to the next label or condition, a variable is the value that was stored in it.
void bc_propagate(bc_unit& unit) {
    std::map<std::uint32_t, bc_node*> known;
    for (bc_node* const node : unit.nodes) {
        for (bc_node*& operand : node->operands) operand = bc_resolved(operand);
        if (node->is == kind::label || node->is == kind::conditional_jump || node->is == kind::branch) known.clear();
        if (node->is == kind::store) {
            known[node->number] = node->operands[0];
            if (node->operands[0]->is_outer_function()) known.erase(node->number);
        }
        if (node->is != kind::name || node->is_outer_name() || node->flag || !known.contains(node->number)) continue;
        node->replaced = true;
        node->other = known[node->number];
    }
    std::erase_if(unit.nodes, [](const bc_node* node) { return node->replaced; });
}

bool may_have_no_value(const bc_node* node) {
    return node && (node->is == kind::name || node->is == kind::left_argument);
}
bool loses_no_error(const bc_node* node) { // when it goes
    return !node->was_stored || std::ranges::none_of(node->operands, may_have_no_value);
}

bool has_no_effect(const bc_node* node) {
    switch (node->is) {
    case kind::strand: return loses_no_error(node);
    case kind::constant:
    case kind::name:
    case kind::system_variable:
    case kind::argument_test:
    case kind::for_item:
    case kind::nested:
    case kind::derived: return true;
    case kind::application:
        return node->operands[bc_node::function]->is_code(token::enclose) && !node->operands[bc_node::left] &&
               loses_no_error(node);
    default: return false;
    }
}

void bc_dead_code(bc_unit& unit) {
    bc_count_uses(unit);
    for (auto place = unit.nodes.rbegin(); place != unit.nodes.rend(); ++place) {
        bc_node*& node = *place;
        if (node->uses != 0 || !has_no_effect(node)) continue;
        for (bc_node* const operand : std::exchange(node, nullptr)->operands)
            if (operand) --operand->uses;
    }
    std::erase(unit.nodes, nullptr);
}

// Where nobody reads x, x←y goes. If y might have no value, ⊢y remains, which fails as well.
void bc_dead_stores(bc_compilation& c) {
    std::set<std::uint32_t> read;
    for (const bc_node* const node : c.unit->nodes)
        if (node->is == kind::name) read.insert(node->number);
    std::erase_if(c.unit->nodes, [&](bc_node* node) {
        if (node->is != kind::store || read.contains(node->number)) return false;
        bc_node* const value = node->operands[0];
        value->was_stored = true;
        const bool is_written = node->offset != 0; // else no arrow stands there: an argument gets its name
        if (!may_have_no_value(value) || !is_written) return true;
        node->is = kind::application;
        node->operands = {nullptr, c.function_code(token::right_tack), value};
        return false;
    });
}

} // namespace

void bc_count_uses(bc_unit& unit) {
    for (bc_node* const node : unit.nodes) node->uses = 0;
    for (bc_node* const node : unit.nodes)
        for (bc_node*& operand : node->operands)
            if ((operand = bc_resolved(operand))) ++operand->uses;
}

void bc_optimise(bc_unit& unit) {
    bc_reach(unit);
    drop_needless_labels(unit);
    bc_propagate(unit);
    bc_dead_code(unit);
}

void bc_finish(bc_compilation& c) {
    bc_dead_code(*c.unit);
    bc_dead_stores(c);
    bc_dead_code(*c.unit);
    std::vector<bc_node*>& nodes = c.unit->nodes;
    for (std::size_t i = 0; i + 2 < nodes.size(); ++i) { // a condition that only passes a jump takes its place
        if (nodes[i]->is != kind::conditional_jump || nodes[i + 1]->is != kind::jump || nodes[i + 2] != nodes[i]->other)
            continue;
        nodes[i]->flag = !nodes[i]->flag;
        nodes[i]->other = nodes[i + 1]->other;
        nodes.erase(nodes.begin() + std::ptrdiff_t(i + 1));
    }
}

} // namespace zalvor
