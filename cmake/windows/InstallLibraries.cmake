# Part of the installation on Windows, where a program looks for libraries beside itself. All that any of them needs goes
# beside the launcher, and from there, as a second name of the same file, into the folders of the others.
set(suite "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}")
list(TRANSFORM programs PREPEND "${suite}/")

execute_process(COMMAND ${deploy_tool} --dir ${suite} --no-translations ${programs}
  OUTPUT_QUIET COMMAND_ERROR_IS_FATAL ANY)

# The tool knows nothing of the libraries that Qt itself is linked with.
file(GLOB plugins "${suite}/*/q*.dll")
file(GET_RUNTIME_DEPENDENCIES
  EXECUTABLES ${programs}
  MODULES ${plugins}
  DIRECTORIES ${qt_programs}
  PRE_EXCLUDE_REGEXES "^(api|ext)-ms-"
  POST_EXCLUDE_REGEXES "[\\/][Ss][Yy][Ss][Tt][Ee][Mm]32[\\/]"
  RESOLVED_DEPENDENCIES_VAR libraries
  UNRESOLVED_DEPENDENCIES_VAR of_the_system)
list(FILTER libraries EXCLUDE REGEX "^${suite}/")
file(COPY ${libraries} DESTINATION ${suite})
file(GLOB translations "${qt_translations}/qtbase_*.qm")
file(COPY ${translations} DESTINATION ${suite}/translations)

file(GLOB libraries "${suite}/*.dll")
foreach(program IN LISTS programs)
  cmake_path(GET program PARENT_PATH folder)
  file(RELATIVE_PATH to_suite ${folder} ${suite})
  if(to_suite)
    foreach(library IN LISTS libraries)
      cmake_path(GET library FILENAME name)
      file(CREATE_LINK ${library} ${folder}/${name} COPY_ON_ERROR)
    endforeach()
  endif()
  file(WRITE ${folder}/qt.conf "[Paths]\nPrefix=./${to_suite}\nPlugins=.\n")
endforeach()
