#!/usr/bin/env python3
"""Fails at each routine that nobody calls but perhaps a test, unless it waits for a caller in the list below.

Reads the compiled objects of build/release; a routine that is used only where it is defined counts as called.
"""
import collections
import pathlib
import re
import subprocess
import sys

TOP = pathlib.Path(__file__).resolve().parents[2]
SOURCE = TOP / "src"
BUILD = TOP / "build/release/CMakeFiles"

# Who will call them: routines, or folders of which all may wait.
WAITING = {
    "the session's windows and its tools, which are being built": """
        src/ide/ src/parts/ src/session/ cfg_delete_window_rects cfg_set_option_by_name
        evt_dq_frame_active exec_start_line gfx_load_cursor img_load_resource_bitmap rt_timer_select
        sess_set_action_check session_action_table swin_object_at_screen_point
        thr_set_frozen win_dock_clear""",
    "objects of other worlds, and programs that have the interpreter in them": """
        src/dotnet/ exec_call_text_function gui_check_property_code gui_get_translate idx_count_scalar
        oo_discard_pending_destructors rt_retype_chars_nested scal_narrow_complex scal_narrow_decimal
        scal_tolerant_floor_adjust si_pop_value_frame si_push_value_frame sync_post_request text_wide_length_needed
        ws_mark_walk ws_traverse_path
        pock_addr_map_by_age pock_addr_map_clear pock_addr_map_has_value pock_addr_map_lookup
        pock_addr_map_rekey_value pock_squeeze_is_stale pool_rebuild""",
    "tests, which drive and read windows by them": """
        os_dispatch_until_idle os_simulate_click os_simulate_touch""",
    "nobody: they go when their headers, which half the system reads, change next": """
        dec_ceil dec_tolerant_less_equal evt_subtree_unbound exec_cell_take_value exec_stub_internal_fault
        gui_dpi_unscale_for gui_form_or_session gui_in_menu gui_parent_hwnd gui_resolve_target pock_binds_basic_events
        pock_int_option_guarded pock_work_first_int sym_count_entries tok_scan_back_to_stop""",
}


def compiled():
    """Who defines which routines, and the names that others use."""
    definer, used = {}, set()
    for folder in BUILD.glob("*.dir"):
        if folder.name in ("unit_tests.dir", "window_gallery.dir"):
            continue
        objects = [path for path in folder.rglob("*.o") if (TOP / path.relative_to(folder)).with_suffix("").exists()]
        for line in subprocess.check_output(["nm", "-AC", *objects], text=True).splitlines() if objects else []:
            path, entry = line.split(".o:", 1)
            kind, name = entry[17:].split(" ", 1)
            if kind == "U":
                used.add(name)
            elif kind == "T" and name.startswith("zalvor::"):
                definer[name] = TOP / pathlib.Path(path).relative_to(folder)
    return definer, used


def mentions():
    """How often each word stands in the code."""
    counts = collections.Counter()
    for path in SOURCE.rglob("*"):
        if path.suffix in (".cpp", ".h", ".inc"):
            weight = 2 if path.suffix == ".inc" else 1  # a row of a table calls what it names
            for word in re.findall(r"\w+", re.sub(r"//.*", "", path.read_text())):
                counts[word] += weight
    return counts


definer, used = compiled()
words = mentions()
uncalled = {}
for name, path in definer.items():
    routine = re.sub(r"(\[abi:\w+\])?\(.*", "", name.removeprefix("zalvor::"))
    declared_and_defined = 2
    if name not in used and "::" not in routine and words[routine] <= declared_and_defined:
        uncalled[routine] = path.relative_to(TOP).as_posix()
waiting = " ".join(WAITING.values()).split()
folders = tuple(entry for entry in waiting if entry.endswith("/"))
routines = {entry for entry in waiting if not entry.endswith("/")}
found = [f"{path}: nobody calls {routine}" for routine, path in sorted(uncalled.items())
         if routine not in routines and not path.startswith(folders)]
if definer:
    found += [f"{routine} has a caller or is gone: take it out of the list" for routine in sorted(routines - uncalled.keys())]
print(*found, f"{int(not found)} passed, {len(found)} failed", sep="\n")
sys.exit(bool(found))
