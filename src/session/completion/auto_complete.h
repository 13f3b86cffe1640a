// Completion while somebody types: asked by whoever shows a text, answered without a trace in what APL is doing.
#pragma once

#include "codes/action.h"
#include "session/completion/candidate_search.h"

namespace zalvor {

struct completion_offer {
    std::u32string word;         // what the candidates complete
    completion_result found;     // in alphabetical order: the text's own, the others, workspaces with the latest first
    std::size_t preselected = 0; // the candidate that was chosen for this word before
};

// `context` is made of the flags in completion_prefix.h, such as completing::names | completing::in_session. With
// completing::evaluation the value to the left of a dot may be worked out. After an error nothing is offered.
completion_offer sess_ac_query(std::u32string_view line, std::size_t cursor, std::uint32_t context,
                               std::span<const std::u32string> own_names = {});

// What is to be typed when a candidate has been chosen, which is remembered.
std::u32string sess_ac_insert(const completion_offer& offer, std::size_t chosen);

// What more this candidate and the next have in common than was typed. Nothing: it is the last one.
std::u32string sess_ac_common_part(const completion_offer& offer, std::size_t chosen);

action sess_ac_ibeam();                   // 2020⌶
action sess_ac_ibeam_set_user_commands(); // 2350⌶: answers the earlier ones

} // namespace zalvor
