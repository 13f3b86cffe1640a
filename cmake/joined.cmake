# Most of a module's compile time goes into headers that its neighbours read too. With ZALVOR_JOINED the modules of a
# folder are compiled together: the whole system then takes less than a third of the time, and a change in one module
# some seconds longer. ./run and its like configure new build folders so.
option(ZALVOR_JOINED "Compile the modules of a folder together" OFF)

# Their private names are also those of neighbours, and rightly so. A module that the compiler refuses for such a name
# gets a more telling one, or a place here. bc_execute.cpp has another reason: seeing its neighbours, the compiler puts
# them all into its one large routine, and takes a minute for it. class_rows.cpp and setter.cpp are what each new
# property of GUI objects compiles.
set(compiled_alone
  com/values/fonts_and_pictures.cpp core/apply.cpp core/bytecode/bc_execute.cpp core/errors/err_handle.cpp
  core/functions/fix.cpp core/functions/fnattr.cpp core/functions/line_driver.cpp gui/classes/class_rows.cpp
  gui/properties/setter.cpp ide/colours/schemes.cpp ide/dialogs/dialog_layout.cpp ide/dialogs/dialog_table.cpp
  ide/source/declared_names.cpp ide/editor/editor_menus.cpp ide/editor/frame_places.cpp ide/editor/mark_margin.cpp
  ide/event_viewer/viewer_window.cpp ide/find_objects/find_options.cpp ide/find_objects/find_window.cpp
  ide/options/shortcuts_page.cpp ide/source/outline.cpp ide/status/status_window.cpp operators/each.cpp
  operators/function_array.cpp operators/jot.cpp operators/modassign.cpp operators/outer.cpp operators/power.cpp
  operators/rank.cpp operators/reduce/nwise.cpp operators/selective_each.cpp operators/train.cpp
  platform/programs/foreign.cpp platform/qt/keys/qt_keymap.cpp)

# Each folder becomes one source, and small folders of a floor share one; but not those of gui/ and ide/, whose storeys
# tests/house/floors.py tells apart by their objects. New modules and folders need no place here.
set(compiled_together
  "arrays/lookup arrays/matrices" "arrays/numbers arrays/select" "classes/script classes/statements"
  "com/controls com/link" "core/bytecode core/bytecode/arrays core/calls" "core/bytecode/compiler core/bytecode/stored" "core/bytecode/translation core/cells"
  "core/functions core/idioms" "core/phrases core/structures" "core/threads core/watch" "data data/csv data/exchange"
  "data/serial data/source" "data/text data/xml" "dotnet/binding dotnet/bridge dotnet/objects"
  "dotnet/calls dotnet/controls dotnet/crossing" "files/bound files/workspace/image"
  "gui/graphics/images gui/graphics/metafiles" "gui/grid/control gui/grid/model" "gui/making gui/making/saved"
  "gui/pickers gui/pickers/dates" "gui/screens/form gui/screens/reading"
  "ide/documents/code ide/documents/files ide/documents/look" "memory/heap memory/tables" "native native/iface"
  "operators/fast operators/key" "operators/operands operators/reduce" "parts parts/views" "parts/dates parts/dialogs"
  "parts/docking parts/metafiles parts/mouse" "parts/pickers parts/pictures parts/resources"
  "parts/splits parts/strips parts/tabs" "platform platform/clr" "platform/memory platform/programs platform/windows"
  "platform/qt/drawing platform/qt/printing" "platform/windows/inner/controls platform/windows/inner/desktop"
  "program program/crash program/tables/ibeams" "remote remote/processors remote/shared remote/sockets"
  "session/commands session/completion" "session/editor session/keys" "session/streams session/terminal"
  "spaces/records spaces/sysvars" "syntax syntax/source" "system/dates system/distributions"
  "system/matrices system/measure system/names")

# Puts the joined sources in the place of the modules in the list. Modules with compile options of their own stay out.
function(join_modules list)
  if(NOT ZALVOR_JOINED)
    return()
  endif()
  foreach(folders ${compiled_together})
    separate_arguments(folders)
    list(GET folders 0 first)
    foreach(folder ${folders})
      set(source_of_${folder} ${first})
    endforeach()
  endforeach()

  set(result)
  set(joined)
  foreach(source ${${list}})
    file(RELATIVE_PATH module ${CMAKE_SOURCE_DIR}/src ${source})
    get_source_file_property(options ${source} COMPILE_OPTIONS)
    if(options OR module IN_LIST compiled_alone)
      list(APPEND result ${source})
    else()
      get_filename_component(folder ${module} DIRECTORY)
      if(DEFINED source_of_${folder})
        set(folder ${source_of_${folder}})
      endif()
      list(APPEND joined ${folder})
      list(APPEND modules_in_${folder} ${module})
    endif()
  endforeach()
  list(REMOVE_DUPLICATES joined)
  foreach(folder ${joined})
    string(REPLACE "/" "_" name ${folder})
    list(JOIN modules_in_${folder} "\"\n#include \"" includes)
    file(CONFIGURE OUTPUT joined/${name}.cpp CONTENT "#include \"${includes}\"\n")
    list(APPEND result ${CMAKE_CURRENT_BINARY_DIR}/joined/${name}.cpp)
  endforeach()
  set(${list} ${result} PARENT_SCOPE)
endfunction()
