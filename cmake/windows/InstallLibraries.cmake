# Installs the libraries on Windows, where a program looks for them in its own folder. They are copied beside the
# launcher. The folders of the other programs get links to them, which take no room, or copies if links are impossible.
set(suite "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}")

set(plugins "${qt_plugins}/platforms/qwindows.dll")
foreach(kind IN ITEMS iconengines imageformats)
  file(GLOB found "${qt_plugins}/${kind}/*.dll")
  list(APPEND plugins ${found})
endforeach()
list(TRANSFORM programs PREPEND "${build}/" OUTPUT_VARIABLE built)
file(GET_RUNTIME_DEPENDENCIES
  EXECUTABLES ${built}
  MODULES ${plugins}
  DIRECTORIES ${qt_programs}
  PRE_EXCLUDE_REGEXES "^(api|ext)-ms-"
  POST_EXCLUDE_REGEXES "[\\/][Ss][Yy][Ss][Tt][Ee][Mm]32[\\/]"
  RESOLVED_DEPENDENCIES_VAR libraries
  UNRESOLVED_DEPENDENCIES_VAR missing)
if(missing)
  message(WARNING "The programs need what was not found: ${missing}")
endif()

file(COPY ${libraries} DESTINATION ${suite})
foreach(plugin IN LISTS plugins)
  cmake_path(GET plugin PARENT_PATH folder)
  cmake_path(GET folder FILENAME kind)
  file(COPY ${plugin} DESTINATION ${suite}/plugins/${kind})
endforeach()
file(GLOB translations "${qt_translations}/qtbase_*.qm")
file(COPY ${translations} DESTINATION ${suite}/translations)

foreach(program IN LISTS programs)
  cmake_path(GET program PARENT_PATH folder)
  set(to_suite .)
  if(folder)
    set(to_suite ..)
    foreach(library IN LISTS libraries)
      cmake_path(GET library FILENAME name)
      file(CREATE_LINK ${suite}/${name} ${suite}/${folder}/${name} COPY_ON_ERROR)
    endforeach()
  endif()
  file(WRITE ${suite}/${folder}/qt.conf "[Paths]\nPrefix = ${to_suite}\nPlugins = plugins\nTranslations = translations\n")
endforeach()
