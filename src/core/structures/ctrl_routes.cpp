/*
 * Works out where a keyword leads by following links alone, without running anything or touching a
 * frame. ctrl_route_of reads the keyword, its link and its depth, and from these gets the step.
 * route_with_structure answers for steps that concern a frame, and passes the rest to
 * ctrl_plain_route. An empty route or destination means that the links give no answer.
 */
#include "core/structures/ctrl_routes.h"

#include "core/structures/ctrl_statement.h"

namespace zalvor {

namespace {

using enum control::keyword;
using control::clause_end;

// Links lead around a structure, as from :If to :Else, :EndIf and back to :If: see syntax/ctrl_match.h.

ctrl_destination ctrl_clause_false(word at) {
    while (keyword_at(at) == and_if) at = link_at(at);
    // One false condition settles the whole chain of :AndIf, so the search starts behind it. An
    // :OrIf gets no destination here.
    switch (keyword_at(at)) {
    case else_:
    case end_if:
    case end_while:
    case end: return {at};
    case until: return ctrl_end_of_structure(at);
    case clause_end: return {at, ctrl_landing::in_clause};
    default: return {};
    }
}

// A :While that ends with :Until tests its own condition again, so its statement runs. A :Repeat
// has none, and the body starts right behind it.
ctrl_destination ctrl_until_false(word at) {
    while (!is_opener(keyword_at(at))) at = link_at(at);
    if (keyword_at(at) == while_) return {at, ctrl_landing::at};
    return keyword_at(at) == repeat ? ctrl_destination{at} : ctrl_destination{};
}

ctrl_destination body_after(word at) { // behind the last of the alternatives
    while (keyword_at(link_at(at)) == or_if) at = link_at(at);
    return {at};
}

// The routes of keywords whose structures keep something. A clause is left by way of the keyword that ends them all.
ctrl_route route_with_structure(ctrl_step what, word link, unsigned depth) {
    using kind = ctrl_route::kind;
    // An :Else is stepped over into its body. Any other keyword, such as the one that ends the
    // selection, runs itself, so that the frame is dropped there.
    const auto next_clause = [&]() -> ctrl_destination {
        if (keyword_at(link) == clause_end) return {link, ctrl_landing::in_clause};
        return {link, keyword_at(link) == else_ ? ctrl_landing::past : ctrl_landing::at};
    };
    // The opener is the :In or :InEach, which links to :For; a pass begins behind that.
    const auto pass_of = [](word opener) -> ctrl_route {
        return {.is = kind::next_pass,
                .to = {link_at(opener)},
                .depth = depth_at(opener),
                .over_each = keyword_at(opener) == in_each};
    };
    switch (what) {
    // The link is :For, and its own link is :EndFor: an empty source leads past that.
    case ctrl_step::for_begin:
    case ctrl_step::for_each_begin:
        return {.is = kind::begin_loop,
                .to = {link_at(link)},
                .depth = depth,
                .over_each = what == ctrl_step::for_each_begin};
    case ctrl_step::for_next: return pass_of(link);
    case ctrl_step::select: return {.is = kind::begin_selection, .to = next_clause(), .depth = depth};
    case ctrl_step::case_: return {.is = kind::one_case, .to = next_clause(), .depth = depth};
    case ctrl_step::case_list: return {.is = kind::case_list, .to = next_clause(), .depth = depth};
    case ctrl_step::pop_and_jump_past: return {kind::jump, {link, ctrl_landing::at}};
    case ctrl_step::leave_clause: {
        // The last keyword links back to the opener, which tells what kind of structure it is.
        const word last = ctrl_end_of_structure(link).keyword;
        const unsigned opener = keyword_at(link_at(last)); // no keyword of a :Hold has a route
        return opener == hold ? ctrl_route{} : ctrl_route{kind::jump, {last, ctrl_landing::at}};
    }
    // Control just goes on, but the structure at this depth is left first.
    case ctrl_step::pop:
    case ctrl_step::trap_end:
        return {.is = kind::nothing, .depth = depth, .leaves_from = depth, .ends_traps = what == ctrl_step::trap_end};
    case ctrl_step::trap_begin: return {.is = kind::begin_trap, .to = {link}, .depth = depth};
    case ctrl_step::leave_loop:
    case ctrl_step::continue_loop: break;
    default: return ctrl_plain_route(what, link);
    }
    const bool leaves = what == ctrl_step::leave_loop, counts = keyword_at(link) == in || keyword_at(link) == in_each;
    // The search for the end starts one link after the opener, since it would stop at once on the
    // opener itself.
    ctrl_route route = leaves   ? ctrl_route{kind::jump, ctrl_end_of_structure(link_at(link))}
                       : counts ? pass_of(link)
                                : ctrl_route{kind::jump, ctrl_test_of_loop(link)};
    // When no item is left, :Continue leads past :EndFor, two links on from the :In.
    if (!leaves && counts) route.afterwards = {link_at(link_at(link))};
    route.depth = depth_at(link);
    // For a loop at depth 1, :Leave leaves from 1, the loop included, but :Continue from 2, so
    // that the loop stays.
    route.leaves_from = route.depth + !leaves;
    route.ends_traps = true;
    return route;
}

} // namespace

// Past the last keyword of the structure.
ctrl_destination ctrl_end_of_structure(word from) {
    // Follows one keyword behind the search. From :Else it goes to :EndIf and then meets :If, so
    // the result is :EndIf. Given an opener, it returns that opener.
    word last = from;
    for (word at = from; !is_opener(keyword_at(at)); at = link_at(at)) last = at;
    return {last};
}

ctrl_destination ctrl_test_of_loop(word opener) { // of a :While or a :Repeat
    // Starts behind the opener, so an :Until is found before the circle closes at :While. A
    // :Repeat that is reached again has no test, and its body simply starts anew.
    for (word at = link_at(opener);; at = link_at(at)) {
        if (keyword_at(at) == while_ || keyword_at(at) == until) return {at, ctrl_landing::at};
        if (keyword_at(at) == repeat) return {at};
    }
}

// Needs only the link, since no frame is involved. Where a condition decides, the destination is
// for the outcome named in the kind; with the other outcome the next statement runs.
ctrl_route ctrl_plain_route(ctrl_step what, word link) {
    using enum ctrl_route::kind;
    switch (what) {
    case ctrl_step::nothing: return {nothing};
    case ctrl_step::skip_when_true: return {jump_when_true, ctrl_end_of_structure(link)};
    case ctrl_step::enter_when_true: return {jump_when_true, body_after(link)};
    case ctrl_step::jump_past_when_false: return {jump_when_false, {link}};
    case ctrl_step::clause_when_false: return {jump_when_false, ctrl_clause_false(link)};
    case ctrl_step::marker_when_false: return {jump_when_false, {link, ctrl_landing::in_clause}};
    case ctrl_step::jump_when_false: return {jump_when_false, {link, ctrl_landing::at}};
    case ctrl_step::skip_when_false: return {jump_when_false, ctrl_end_of_structure(link)};
    case ctrl_step::until_when_false: return {jump_when_false, ctrl_until_false(link)};
    case ctrl_step::jump: return {jump, {link, ctrl_landing::at}};
    case ctrl_step::jump_past: return {jump, {link}};
    case ctrl_step::skip: return {jump, ctrl_end_of_structure(link)};
    case ctrl_step::leave_function: return {exit};
    case ctrl_step::go_to: return {branch};
    default: return {};
    }
}

ctrl_route ctrl_route_of(word keyword) {
    // These have no effect when control reaches them, so they are answered before the link is
    // looked at.
    const unsigned code = keyword_at(keyword);
    if (code == access || code == signature || code == attribute || code == section || code == end_section)
        return {ctrl_route::kind::nothing};
    const word link = link_at(keyword);
    // Without a link, as while an :End is missing, no destination can be found.
    if (link == 0 || code >= control::count) return {};
    return route_with_structure(ctrl_step_of(code, keyword_at(link)), link, depth_at(keyword));
}

} // namespace zalvor
