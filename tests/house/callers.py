#!/usr/bin/env python3
"""Fails at each routine of a header that the system's code names nowhere else, unless the list below says why it stays."""
import collections
import pathlib
import re
import sys

TOP = pathlib.Path(__file__).resolve().parents[2]

# Who will call them: routines, or folders of which all may wait.
WAITING = {
    "the session's windows and its tools, which may want them": """
        src/ide/ src/parts/ src/session/ cfg_delete_window_rects
        exec_start_line gfx_load_cursor img_load_resource_bitmap rt_timer_select
        swin_object_at_screen_point thr_set_frozen win_dock_clear""",
    "objects of other worlds, and programs that have the interpreter in them": """
        src/com/ src/dotnet/ src/platform/clr/ gui_check_property_code gui_enclosing_mdi_client
        gui_get_translate idx_count_scalar oo_discard_pending_destructors rt_retype_chars_nested
        scal_add_int32_checked scal_ceil_double scal_floor_double scal_mul_int32_checked scal_narrow_complex
        scal_narrow_decimal scal_sub_int32_checked scal_tolerant_floor_adjust
        si_pop_value_frame si_push_value_frame text_wide_length_needed
        pock_addr_map_by_age pock_addr_map_clear pock_addr_map_has_value pock_addr_map_lookup pock_addr_map_rekey_value
        pock_mark_no_follow pock_squeeze_is_stale pool_rebuild ws_mark_walk ws_traverse_path""",
    "tests, which drive and read windows by them": """
        os_dispatch_until_idle os_simulate_click os_simulate_touch""",
}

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
waiting = " ".join(WAITING.values()).split()
folders = tuple(entry for entry in waiting if entry.endswith("/"))
allowed = {entry for entry in waiting if not entry.endswith("/")}
found = [f"{path}: nobody calls {routine}" for routine, path in sorted(uncalled.items())
         if routine not in allowed and not path.startswith(folders)]
found += [f"{routine} has a caller or is gone: take it out of the list" for routine in sorted(allowed - uncalled.keys())]
print(*found, f"{int(not found)} passed, {len(found)} failed", sep="\n")
sys.exit(bool(found))
