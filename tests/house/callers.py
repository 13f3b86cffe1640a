#!/usr/bin/env python3
"""Fails at each routine of a header that the system's code names nowhere else, unless tests need it."""
import collections
import pathlib
import re
import sys

TOP = pathlib.Path(__file__).resolve().parents[2]

# Tests drive and read windows by them, or take away what other tests have left.
FOR_TESTS = set("""
    os_dispatch_until_idle os_simulate_click os_simulate_touch
    ctl_dock_remove_record expl_window sheet_page_window strip_status strip_status_rect win_dock_clear""".split())

# Nobody calls these any more: they go together with the next change in their headers, which everybody reads.
GOING = set("""
    cfg_delete_window_rects ed_put_lines exec_start_line idx_count_scalar oo_discard_pending_destructors
    os_scroll_pixels pock_addr_map_by_age pock_addr_map_clear pock_addr_map_has_value pock_addr_map_lookup
    pock_addr_map_rekey_value pock_mark_no_follow pock_squeeze_is_stale pool_rebuild rt_retype_chars_nested
    rt_timer_select scal_add_int32_checked scal_ceil_double scal_floor_double scal_mul_int32_checked
    scal_narrow_complex scal_narrow_decimal scal_sub_int32_checked scal_tolerant_floor_adjust sess_close_group
    sess_help_caption_text sess_nav_command_for_key sess_token_text_at si_pop_value_frame si_push_value_frame
    text_wide_length_needed thr_set_frozen ws_mark_walk ws_traverse_path""".split())

DECLARATION = re.compile(r"^(?:\[\[\w+\]\] |inline |constexpr |extern )*[\w:][\w:<>,*& ]*[ *&](\w+)\([^;{]*([;{])", re.M)


def read_sources():
    """How often each word stands in the code, and each declared routine's header and number of words that it must have."""
    words, routines = collections.Counter(), {}
    for path in (TOP / "src").rglob("*"):
        if path.suffix not in (".cpp", ".h", ".inc"):
            continue
        code = re.sub(r"//.*", "", path.read_text())
        weight = 2 if path.suffix == ".inc" else 1  # a row of a table calls what it names
        for word in re.findall(r"\w+", code):
            words[word] += weight
        if path.suffix == ".h":
            for routine, ending in DECLARATION.findall(code):
                routines[routine] = path.relative_to(TOP).as_posix(), 1 if ending == "{" else 2
    return words, routines


words, routines = read_sources()
uncalled = {routine: path for routine, (path, own_words) in routines.items() if words[routine] <= own_words}
found = [f"{path}: nobody calls {routine}" for routine, path in sorted(uncalled.items()) if routine not in FOR_TESTS | GOING]
found += [f"{routine} has a caller or is gone: take it out of the list" for routine in sorted((FOR_TESTS | GOING) - uncalled.keys())]
print(*found, f"{int(not found)} passed, {len(found)} failed", sep="\n")
sys.exit(bool(found))
