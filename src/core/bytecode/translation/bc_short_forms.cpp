/*
 * Looks for steps of a routine that a single instruction can do, and puts that one before them,
 * while the full instructions stay behind it. The finder starts at an operation, reaches back over
 * the loads and questions that feed it, and forward to the jump or store that uses its answer.
 * Then the routine is written again, with all distances reckoned anew. The finder looks into the
 * program's own instructions, so its work must be over before these are cut off.
 */
#include "core/bytecode/translation/bc_short_forms.h"

#include "codes/token_codes.h"

#include <optional>
#include <span>

namespace zalvor {

namespace {

// A jump holds its distance from itself, while forms need an index into the body: a jump at 12
// with target 7 leads to 19.
std::uint32_t destination(std::span<const bc_instruction> body, std::size_t jump) {
    return std::uint32_t(jump) + body[jump].target;
}

// For a form that stands in place of a jump back, `end` may lie before `first`.
struct short_form {
    bc_instruction form;
    std::size_t first, end; // it stands before the one, and goes on at the other
};

// The target of these forms is an index into the body until they are written out, and has to
// become a distance then.
bool is_jump_when(bc_op op) {
    return op == bc_op::short_jump || op == bc_op::short_comparison || op == bc_op::short_repeat;
}

// Either a constant whole index, or ≢, ⍴ or ⊃ without a left argument. is_queue relies on it that
// none of these hands on the whole vector.
bool only_looks_at_item(const bc_program& program, const bc_instruction& in, bc_cell vector) {
    if (in.op == bc_op::index) return in.x.cell == vector && program.lists[in.list].constant.is_whole();
    const bool suits = in.function == token::tally || in.function == token::rho || in.function == token::disclose;
    return suits && in.op == bc_op::primitive && in.y.cell == vector && !in.x.present();
}

class short_form_finder {
    const bc_program& program;
    const bc_routine& routine;
    const std::span<const bc_instruction> body;
    short_form found{};

    // A value that was only fetched for this is read where it lies.
    void read_in_place(bc_operand& o) {
        // A load can be left out only if it stands directly before what the form covers so far.
        // That is why callers ask for x first, which is fetched last: with y loaded at 3, x at 4
        // and a sum at 5, `first` goes to 4, then to 3.
        if (o.kept || found.first == 0) return;
        const bc_instruction& load = body[found.first - 1];
        if ((load.op != bc_op::own_variable && load.op != bc_op::own_to_change) || load.to != o.cell) return;
        o = {load.own};
        --found.first;
    }

    // Copies the instruction at `first`, so it has to run before read_in_place or
    // look_into_arguments moves `first` away from it.
    void begin(bc_op op) {
        found.form = body[found.first];
        found.form.op = op;
        found.end = found.first + 1;
    }

    // A need_value before the step only asks whether an argument has a value. The short form takes nothing but whole
    // numbers, so it stands for that question, too.
    void look_into_arguments() {
        // Stops at a question about a cell that the form doesn't use, as the form would skip it
        // unanswered. The operands have to be read in place before, so that the variables' cells
        // are compared and not those of dropped loads.
        for (; found.first != 0 && body[found.first - 1].op == bc_op::need_value; --found.first)
            if (const bc_cell cell = body[found.first - 1].x.cell;
                cell != found.form.x.cell && cell != found.form.y.cell && cell != found.form.own)
                return;
    }

    void reckon() {
        begin(body[found.first].op == bc_op::add ? bc_op::short_sum : bc_op::short_function);
        read_in_place(found.form.x);
        read_in_place(found.form.y);
        look_into_arguments();
        use_answer();
    }

    // Of whole numbers x≡y is x=y.
    bool match() {
        if (found.first + 1 == body.size() || body[found.first + 1].op != bc_op::jump_when) return false;
        begin(bc_op::short_comparison);
        found.form.function = token::equal;
        read_in_place(found.form.x);
        read_in_place(found.form.y);
        look_into_arguments();
        use_answer();
        return found.form.op == bc_op::short_comparison;
    }

    // In a direct function, store_own can't be part of the form: x+←1 changes an outer x as long as x isn't local.
    void use_answer() {
        if (found.end == body.size()) return;
        const bc_instruction& use = body[found.end];
        // The next instruction is drawn in only if it uses up the very cell that the answer went
        // to. If it keeps that cell, something later may still read it, and the answer has to be
        // written there.
        if (use.y.kept || use.y.cell != found.form.to) return;
        if (use.op == bc_op::jump_when && found.form.op != bc_op::short_index) {
            const unsigned orders = bc_orders(found.form.function);
            // For a comparison the orders that bc_orders finds replace the function's code. For
            // another function they are 0, and short_jump keeps the code as it is.
            found.form.op = orders ? bc_op::short_comparison : bc_op::short_jump;
            if (orders) found.form.function = std::uint16_t(orders);
            found.form.flag = use.flag;
            found.form.target = destination(body, found.end); // an index into `body`, until all places are known
        } else if (use.op == bc_op::store_own_local || (use.op == bc_op::store_own && !routine.direct)) {
            // The answer goes straight to the variable's own cell, without the temporary one
            // between.
            found.form.to = use.own;
        } else if (routine.stored && (use.op == bc_op::replace || use.op == bc_op::copy)) {
            found.form.to = use.to;
        } else {
            return;
        }
        ++found.end;
    }

    // Of the only index; false: there are several, or no room for a constant.
    bool take_index(const bc_instruction& in, bc_operand& to) {
        const bc_list_item& index = program.lists[in.list];
        if (!index.last) return false;
        to = index.operand;
        if (to.cell != bc_window::constant) return true;
        if (!found.form.constant.empty()) return false;
        found.form.constant = index.constant;
        return true;
    }

    bool pick() {
        begin(bc_op::short_index);
        // The index is taken from the instruction at `first`, so this comes before the loads are
        // drawn in.
        if (!take_index(body[found.first], found.form.y)) return false;
        read_in_place(found.form.x);
        read_in_place(found.form.y);
        look_into_arguments();
        use_answer();
        return found.form.x.kept; // otherwise the array would have to be let go of
    }

    bool put() {
        begin(bc_op::short_store_item);
        // A variable without a cell of its own, or a store that brings a function along, is left
        // to the full instructions.
        if (found.form.own == bc_window::nothing || found.form.function != 0) return false;
        if (body[found.first].op == bc_op::store_selected && found.form.target != bc_end::none) return false;
        if (!take_index(body[found.first], found.form.x)) return false;
        read_in_place(found.form.x);
        read_in_place(found.form.y);
        if (body[found.first].op == bc_op::try_store_item) found.end = found.first + std::size_t(found.form.goes_on);
        look_into_arguments();
        return true;
    }

    // :For in stored code: the question whether there is another item, the jump, and the item if anybody wants it.
    bool next_item() {
        std::size_t at = found.first + 1;
        if (at == body.size() || body[at].op != bc_op::jump_when) return false;
        begin(bc_op::short_pass);
        found.form.to = bc_window::nothing;
        found.end = at + 1;
        // Questions between the jump and the item are passed over. If no fitting loop_item
        // follows, `end` stays right behind the jump and `to` stays nothing: the form then covers
        // the question and the jump alone.
        do ++at;
        while (at < body.size() && body[at].op == bc_op::need_value);
        if (at == body.size() || body[at].op != bc_op::loop_item || body[at].flag || !body[at].y.kept) return true;
        found.form.y = body[at].y;
        found.form.to = body[at].to;
        found.end = at + 1;
        use_answer();
        return true;
    }

    // In a direct function, store and store_own don't count, since the name they change may belong
    // to an outer function.
    bool stores(const bc_instruction& in) const {
        return in.op == bc_op::store_own_local || in.op == bc_op::replace_variable ||
               (!routine.direct && (in.op == bc_op::store || in.op == bc_op::store_own));
    }
    // Without a path the names decide. With one, the start, the first name and all further names
    // must agree; a path that starts from a cell is never taken as the same.
    bool have_one_subject(const bc_instruction& in, const bc_instruction& other) const {
        if (in.path == bc_nowhere || other.path == bc_nowhere) return in.path == other.path && in.name == other.name;
        const bc_path &path = program.paths[in.path], &beside = program.paths[other.path];
        return path.from != bc_path::start::cell && path.from == beside.from && path.first == beside.first &&
               path.names == beside.names;
    }

    // Whether an argument was fetched from where the answer goes.
    bool is_of_target(bc_operand argument) const {
        const std::size_t at = found.first;
        if (argument.kept || at + 1 == body.size()) return false;
        // Goes back to the nearest instruction that wrote the argument's cell. The loop also ends
        // at index 0 without a match, so load.to is compared once more below.
        std::size_t fetched = at;
        while (fetched != 0 && body[--fetched].to != argument.cell) continue;
        const bc_instruction &load = body[fetched], &store = body[at + 1];
        const bool loads = load.op == bc_op::variable || load.op == bc_op::own_variable || load.op == bc_op::member;
        return loads && load.to == argument.cell && stores(store) && !store.y.kept && store.y.cell == body[at].to &&
               have_one_subject(load, store);
    }

    // Whether nobody wants more of a local vector than its length and some item, while its first ones go.
    bool is_queue(bc_cell own) const {
        if (own == bc_window::nothing) return false;
        // The result is refused first: it is handed on as a whole, whatever the routine itself
        // does with it.
        for (std::size_t i = 0; i < program.local_cells.size(); ++i)
            if (program.local_cells[i] == own && program.locals[i].kind == local_kind::result) return false;
        // Each load of the variable must be followed by a drop that is stored back into it, or by
        // a look at its length or an item. One other use, such as a sum over the vector, and it is
        // no queue.
        for (std::size_t i = 0; i + 2 < body.size(); ++i) {
            const bc_instruction &load = body[i], &use = body[i + 1], &store = body[i + 2];
            if (load.own != own || (load.op != bc_op::own_variable && load.op != bc_op::own_to_change)) continue;
            const bool drops = use.op == bc_op::primitive && use.function == token::down && use.y.cell == load.to &&
                               stores(store) && store.own == own;
            if (!drops && !only_looks_at_item(program, use, load.to)) return false;
        }
        return true;
    }

    // x←x,y and x←y,x and x←n↓x
    bool change_end() {
        const bc_instruction& in = body[found.first];
        const bool joins = in.function == token::comma || in.function == token::table,
                   drops = in.function == token::down;
        if (!in.x.present() || (!joins && !drops)) return false;
        // In x←x,y the left argument comes from the target, so the form extends it. Otherwise the
        // right one must, as in x←y,x or x←n↓x, and ⍪ isn't taken there. `first` doesn't move: the
        // loads stay before the form and still run.
        const bool extends = joins && is_of_target(in.x);
        if (!extends && (in.function == token::table || !is_of_target(in.y))) return false;
        // There is such an instruction, because is_of_target has found a store right behind the
        // operation.
        const bc_instruction& store = body[found.end];
        begin(extends ? bc_op::short_extension : bc_op::short_front);
        if (drops && is_queue(store.own)) found.form.op = bc_op::short_queue;
        found.form.flag = store.op == bc_op::store_own_local;
        found.form.name = store.name;
        found.form.path = store.path;
        found.form.own = store.own;
        ++found.end;
        return true;
    }

  public:
    short_form_finder(const bc_program& whole, const bc_routine& its_last)
        : program(whole), routine(its_last), body(std::span(whole.instructions).subspan(its_last.first)) {}

    std::optional<short_form> at(std::size_t number) {
        found = {{}, number, number + 1};
        switch (body[number].op) {
        case bc_op::add:
        case bc_op::subtract:
        // The range follows the order of bc_op: whatever is declared between less and not_equal is
        // reckoned here, too.
        case bc_op::less... bc_op::not_equal: reckon(); break;
        case bc_op::scalar:
            if (!body[number].x.present()) return {};
            reckon();
            break;
        case bc_op::index:
            if (!pick()) return {};
            break;
        case bc_op::store_item:
        case bc_op::store_selected:
        case bc_op::try_store_item:
            if (!put()) return {};
            break;
        case bc_op::primitive:
            if (!(body[number].function == token::depth && body[number].x.present() ? match() : change_end()))
                return {};
            break;
        case bc_op::more_items:
            if (!next_item()) return {};
            break;
        default: return {};
        }
        if (found.end - found.first == 1) return {}; // nothing is gained
        return found;
    }

    // A jump back to the condition of a loop, when it is such a form: that is looked at once more in the jump's place.
    std::optional<short_form> repeating(std::span<const short_form> earlier, std::size_t jump) const {
        // Say the condition's form covers 4 up to 7 and leaves for 20, and a jump at 19 leads back
        // to 4. The copy before 19 goes on at 7 or leaves for 20, without passing through 4. If
        // the way out doesn't lie behind the jump, there is no copy.
        const std::uint32_t begin = destination(body, jump);
        const auto condition = std::ranges::find(earlier, begin, &short_form::first);
        if (body[jump].op != bc_op::jump || condition == earlier.end()) return {};
        short_form again{condition->form, jump, condition->end};
        if (again.form.op == bc_op::short_pass) return again;
        if (again.form.op != bc_op::short_comparison || again.form.target <= jump) return {};
        again.form.op = bc_op::short_repeat;
        return again;
    }
};

bool is_jump(bc_op op) {
    switch (op) {
    case bc_op::jump:
    case bc_op::jump_when:
    case bc_op::jump_with_alpha:
    case bc_op::begin_loop:
    case bc_op::next_pass:
    case bc_op::begin_selection:
    case bc_op::begin_trap:
    case bc_op::try_case: return true;
    default: return false;
    }
}

} // namespace

std::vector<std::uint32_t> bc_add_short_forms(bc_program& program, const bc_routine& routine) {
    // A copy, since the program's instructions are cut off below and written again from it.
    const std::vector<bc_instruction> body(program.instructions.begin() + routine.first, program.instructions.end());
    short_form_finder finder(program, routine);
    std::vector<short_form> forms;
    // The loops below meet the forms in the order of their `first`, which therefore has to rise.
    // It does: a form reaches back only over loads and need_value, which never have a form
    // themselves, so it can't reach past the operation of an earlier one.
    for (std::size_t i = 0; i < body.size(); ++i)
        if (const std::optional<short_form> form = finder.at(i))
            forms.push_back(*form);
        else if (const std::optional<short_form> again = finder.repeating(forms, i))
            forms.push_back(*again);

    std::vector<std::uint32_t> places;
    // A distance from the instruction that is added next, so it has to be asked for before
    // push_back. For a place further back the unsigned difference wraps, and the cast for goes_on
    // makes it negative.
    const auto place_of = [&](std::size_t number) {
        return places[number] - std::uint32_t(program.instructions.size());
    };
    auto next = forms.begin();
    std::uint32_t place = routine.first;
    for (std::size_t i = 0; i < body.size(); ++i) {
        // With routine.first 100 and a form before instruction 2, the places are 100, 101, 102,
        // 104: the form is at 102, and instruction 2 itself at 103.
        places.push_back(place++);
        if (next != forms.end() && next->first == i) {
            ++place;
            ++next;
        }
    }
    // One place more than there are instructions, for what goes on at the very end of the routine.
    places.push_back(place);
    program.instructions.resize(routine.first);
    next = forms.begin();
    for (std::size_t i = 0; i < body.size(); ++i) {
        if (next != forms.end() && next->first == i) {
            bc_instruction form = next->form;
            form.goes_on = std::int32_t(place_of(next++->end));
            if (is_jump_when(form.op)) form.target = place_of(form.target);
            program.instructions.push_back(form);
        }
        bc_instruction in = body[i];
        // From the old distance to an index, and from there to the new distance: with one form
        // before 7, a jump from 5 to 9 has 5 to go instead of 4.
        if (is_jump(in.op)) in.target = place_of(destination(body, i));
        // 0 means that the instruction has no such distance, and has to stay 0.
        if (in.goes_on != 0) in.goes_on = std::int32_t(place_of(i + std::size_t(in.goes_on)));
        program.instructions.push_back(in);
    }
    return places;
}

} // namespace zalvor
