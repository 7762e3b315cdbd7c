# What the suite's programs need on Windows only.

# Gives a program its icon, name, version and code page. The icon may be empty.
function(windows_details name icon)
  set(icon_line "")
  set(files ${CMAKE_SOURCE_DIR}/cmake/windows/program.manifest)
  if(icon)
    set(icon_file ${CMAKE_CURRENT_BINARY_DIR}/${name}.ico)
    set(picture ${CMAKE_SOURCE_DIR}/platform/icons/${icon}.svg)
    add_custom_command(OUTPUT ${icon_file} COMMAND make_icon ${picture} ${icon_file} DEPENDS ${picture} VERBATIM)
    set(icon_line "1 ICON \"${icon_file}\"")
    list(APPEND files ${icon_file})
  endif()
  set(resources ${CMAKE_CURRENT_BINARY_DIR}/${name}.rc)
  configure_file(${CMAKE_SOURCE_DIR}/cmake/windows/program.rc.in ${resources} @ONLY)
  set_source_files_properties(${resources} PROPERTIES OBJECT_DEPENDS "${files}")
  target_sources(${name} PRIVATE ${resources})
  if(MSVC)
    target_link_options(${name} PRIVATE /MANIFEST:NO)  # the linker would add a second one
  endif()
endfunction()

# Installs the programs' libraries, for computers that have no Qt. Must be called after the last suite_program().
function(windows_install_libraries)
  get_property(programs GLOBAL PROPERTY SUITE_PROGRAMS)
  install(CODE "
    set(programs \"${programs}\")
    set(build \"${SUITE_FOLDER}\")
    set(qt_programs \"${QT6_INSTALL_PREFIX}/${QT6_INSTALL_BINS}\")
    set(qt_plugins \"${QT6_INSTALL_PREFIX}/${QT6_INSTALL_PLUGINS}\")
    set(qt_translations \"${QT6_INSTALL_PREFIX}/${QT6_INSTALL_TRANSLATIONS}\")
    include(\"${CMAKE_SOURCE_DIR}/cmake/windows/InstallLibraries.cmake\")")
endfunction()
