# Most of a module's compile time goes into headers that its neighbours read too. With ZALVOR_JOINED the modules of a
# folder are compiled together, a few at a time: the whole system then takes a third of the time, and a change in one
# module somewhat longer. ./run and its like configure new build folders so.
option(ZALVOR_JOINED "Compile the modules of a folder together" OFF)

# Their private names are also those of neighbours, and rightly so. A module that the compiler refuses for such a name
# gets a more telling one, or a place here. bc_execute.cpp has another reason: seeing its neighbours, the compiler puts
# them all into its one large routine, and takes a minute for it. class_rows.cpp and setter.cpp are what each new
# property of GUI objects compiles.
set(compiled_alone
  com/values/fonts_and_pictures.cpp core/apply.cpp core/bytecode/bc_execute.cpp core/errors/err_handle.cpp core/functions/fix.cpp
  core/functions/fnattr.cpp core/functions/line_driver.cpp gui/classes/class_rows.cpp gui/properties/setter.cpp
  ide/colours/schemes.cpp ide/dialogs/dialog_layout.cpp ide/dialogs/dialog_table.cpp ide/source/declared_names.cpp
  ide/editor/editor_menus.cpp ide/editor/frame_places.cpp ide/editor/mark_margin.cpp
  ide/event_viewer/viewer_window.cpp ide/find_objects/find_options.cpp ide/find_objects/find_window.cpp ide/options/shortcuts_page.cpp
  ide/source/outline.cpp ide/status/status_window.cpp operators/each.cpp operators/function_array.cpp
  operators/jot.cpp operators/modassign.cpp operators/outer.cpp operators/power.cpp operators/rank.cpp
  operators/reduce/nwise.cpp operators/selective_each.cpp operators/train.cpp)

# Puts joined sources in the place of those in the list: whole folders of a floor, until there are enough of them. Modules
# with compile options of their own stay out.
function(join_modules list)
  if(NOT ZALVOR_JOINED)
    return()
  endif()
  set(most_together 12)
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
  list(SORT folders)

  set(together)
  set(floor)
  foreach(folder ${folders})
    string(REGEX MATCH "^[^/]+" its_floor ${folder})
    list(LENGTH together waiting)
    list(LENGTH modules_in_${folder} more)
    math(EXPR all "${waiting} + ${more}")
    if(waiting AND (NOT floor STREQUAL its_floor OR all GREATER most_together))
      write_joined(result ${together})
      set(together)
    endif()
    set(floor ${its_floor})
    list(APPEND together ${modules_in_${folder}})
    list(LENGTH together waiting)
    if(waiting GREATER most_together)   # a large folder: in halves
      math(EXPR half "(${waiting} + 1) / 2")
      list(SUBLIST together 0 ${half} first_half)
      list(SUBLIST together ${half} -1 together)
      write_joined(result ${first_half})
    endif()
  endforeach()
  if(together)
    write_joined(result ${together})
  endif()
  set(${list} ${result} PARENT_SCOPE)
endfunction()

# Writes a source that includes these modules, and adds it to the list.
function(write_joined list)
  list(GET ARGN 0 first)
  string(REPLACE "/" "_" name ${first})
  list(JOIN ARGN "\"\n#include \"" includes)
  file(CONFIGURE OUTPUT joined/${name} CONTENT "#include \"${includes}\"\n")
  set(${list} ${${list}} ${CMAKE_CURRENT_BINARY_DIR}/joined/${name} PARENT_SCOPE)
endfunction()
