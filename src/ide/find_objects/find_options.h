// The page on which the user says what is to be found: its items, what they mean, and how they are kept.
#pragma once

#include "ide/dialogs/dialog_table.h"
#include "ide/workspace_view/object_search.h"

namespace zalvor {

dialog_item fobj_options_page();

void fobj_load_options(window_id dialog);
void fobj_save_options(window_id dialog);

void fobj_enable_options(window_id dialog); // as far as they mean something now
bool fobj_option_clicked(int id);           // it is one of them, and may change what others mean

std::optional<search_criteria> fobj_criteria(window_id dialog); // nothing: what stands in a date's field is no date

// In the day numbers of APL code (runtime/day_numbers.h). One month before 31 March 2025 is "31 February": 3 March.
std::int32_t fobj_months_before(std::int32_t day, int months);

} // namespace zalvor
