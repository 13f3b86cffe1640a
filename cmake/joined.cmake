# Most of a module's compile time goes into headers that its neighbours read too. With ZALVOR_JOINED the modules of a
# folder are compiled together, a few at a time: the whole system then takes a third of the time, and a change in one
# module somewhat longer. ./run and its like configure new build folders so.
option(ZALVOR_JOINED "Compile the modules of a folder together" OFF)

# Their private names are also those of neighbours, and rightly so. A module that the compiler refuses for such a name
# gets a more telling one, or a place here. bc_execute.cpp has another reason: seeing its neighbours, the compiler puts
# them all into its one large routine, and takes a minute for it. class_rows.cpp and setter.cpp are what each new
# property of GUI objects compiles.
set(compiled_alone
  com/values/dates_and_money.cpp com/values/fonts_and_pictures.cpp core/apply.cpp core/bytecode/bc_execute.cpp
  core/errors/err_handle.cpp core/functions/fix.cpp core/functions/fnattr.cpp core/functions/line_driver.cpp
  gui/classes/class_rows.cpp gui/controls/edit_class.cpp gui/controls/list_items.cpp gui/forms/frame_class.cpp
  gui/forms/frame_scrolling.cpp gui/forms/mdi_client_class.cpp gui/forms/sub_form_class.cpp
  gui/graphics/images/image_list_class.cpp gui/input/key_events.cpp gui/methods/bind_method.cpp
  gui/pickers/color_button_class.cpp gui/pickers/dates/date_time_picker_class.cpp gui/pickers/spinner_class.cpp
  gui/properties/setter.cpp gui/screens/sm_class.cpp gui/tabs/tab_bar_class.cpp gui/tabs/tab_control_class.cpp
  gui/toolbars/tool_classes.cpp gui/views/list_view_class.cpp gui/views/tree_view_class.cpp gui/views/view_items.cpp
  gui/windows/placement.cpp ide/colours/schemes.cpp ide/dialogs/dialog_layout.cpp ide/dialogs/dialog_table.cpp
  ide/source/declared_names.cpp ide/editor/editor_menus.cpp ide/editor/frame_places.cpp ide/editor/mark_margin.cpp
  ide/event_viewer/viewer_window.cpp ide/find_objects/find_window.cpp ide/options/shortcuts_page.cpp
  ide/source/outline.cpp ide/status/status_window.cpp operators/each.cpp operators/function_array.cpp
  operators/jot.cpp operators/modassign.cpp operators/outer.cpp operators/power.cpp operators/rank.cpp
  operators/reduce/nwise.cpp operators/selective_each.cpp operators/train.cpp platform/programs/foreign.cpp
  platform/qt/qt_desktop.cpp program/tables/class_table.cpp program/tables/ibeams/ibeam_extended.cpp
  remote/sockets/tcp_settings.cpp runtime/settings/option_rows.cpp session/editor/linecmd.cpp
  session/editor/lineedit.cpp session/keys/key_commands.cpp session/streams/translate_table.cpp
  spaces/sysvars/quadvar.cpp syntax/source/source_idioms.cpp)

# Puts joined sources in the place of those in the list. Modules with compile options of their own stay out.
function(join_modules list)
  if(NOT ZALVOR_JOINED)
    return()
  endif()
  set(most_together 8)
  set(result)
  set(folders)
  foreach(source ${${list}})
    file(RELATIVE_PATH module ${CMAKE_SOURCE_DIR}/src ${source})
    get_source_file_property(options ${source} COMPILE_OPTIONS)
    if(options OR module IN_LIST compiled_alone)
      list(APPEND result ${source})
    else()
      get_filename_component(folder ${module} DIRECTORY)
      list(APPEND folders ${folder})
      list(APPEND modules_in_${folder} ${module})
    endif()
  endforeach()
  list(REMOVE_DUPLICATES folders)
  foreach(folder ${folders})
    while(modules_in_${folder})
      list(SUBLIST modules_in_${folder} 0 ${most_together} together)
      list(REMOVE_ITEM modules_in_${folder} ${together})
      list(GET together 0 first)
      string(REPLACE "/" "_" name ${first})
      list(JOIN together "\"\n#include \"" includes)
      file(CONFIGURE OUTPUT joined/${name} CONTENT "#include \"${includes}\"\n")
      list(APPEND result ${CMAKE_CURRENT_BINARY_DIR}/joined/${name})
    endwhile()
  endforeach()
  set(${list} ${result} PARENT_SCOPE)
endfunction()
