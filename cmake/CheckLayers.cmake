# Fails if a folder includes a header of a folder that is listed after it, or of another program.
# cmake -DSOURCE=folder -P CheckLayers.cmake
cmake_minimum_required(VERSION 3.25)

set(ground platform common devices companion bitmap)
set(rooms
  configurator/core configurator/shell configurator/configurations configurator/settings configurator/receipt
  configurator/databases/engine configurator/databases/editor configurator/databases/descriptions
  configurator/databases/parameters configurator/databases/barcodes configurator/databases/keys
  configurator/keyboard/classic configurator/keyboard/touch configurator/transfer configurator/workspace/structure
  configurator/workspace configurator/import configurator/archive configurator
  keyboard_setup/model keyboard_setup/line keyboard_setup/windows keyboard_setup
  memory_tools/image memory_tools/transfer memory_tools/converter
  launcher portsetup logo_loader plu_manager
  simulator/factory simulator/memory simulator/answers simulator simulator/keyboard)
set(order ${ground} ${rooms})

set(faults "")
set(allowed "")
foreach(folder IN LISTS order)
  list(APPEND allowed ${folder})
  string(REGEX MATCH "^[^/]+" program ${folder})
  file(GLOB files RELATIVE ${SOURCE} ${SOURCE}/${folder}/*.cpp ${SOURCE}/${folder}/*.h)
  # The build runs these files as programs of their own, to make files for the suite. They may use the simulator.
  list(FILTER files EXCLUDE REGEX "/make[a-z]+\\.cpp$")
  foreach(file IN LISTS files)
    file(STRINGS ${SOURCE}/${file} includes REGEX "^#include \".*/")
    list(TRANSFORM includes REPLACE "^#include \"(.*)/[^/]*$" "\\1")
    foreach(used IN LISTS includes)
      if(NOT used IN_LIST ground AND NOT used MATCHES "^${program}(/|$)" OR NOT used IN_LIST allowed)
        string(APPEND faults "\n  ${file} uses ${used}")
      endif()
    endforeach()
  endforeach()
endforeach()
if(faults)
  message(FATAL_ERROR "A folder uses only those before it in ${CMAKE_CURRENT_LIST_FILE}:${faults}")
endif()
