# What every folder of the suite needs, so that its own CMakeLists.txt is little more than a list of files.

set(SUITE_FOLDER ${CMAKE_BINARY_DIR}/suite CACHE PATH "The suite as it lies on a user's disk")

add_library(suite_options INTERFACE)
target_include_directories(suite_options INTERFACE ${CMAKE_SOURCE_DIR})
target_compile_definitions(suite_options INTERFACE QT_NO_CAST_TO_ASCII QT_NO_KEYWORDS)
if(MSVC)
  target_compile_options(suite_options INTERFACE /W4 /utf-8)
else()
  target_compile_options(suite_options INTERFACE
    "$<$<COMPILE_LANGUAGE:C,CXX>:-Wall;-Wextra;-Wpedantic;-Wshadow;-Wconversion;-Wno-sign-conversion>")
  if(SUITE_CHECKS)
    target_compile_options(suite_options INTERFACE
      -fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
    target_link_options(suite_options INTERFACE -fsanitize=address,undefined)
  endif()
endif()

# Options of the leak sanitizer for the suite's programs and tests. Without SUITE_CHECKS, there are none.
if(SUITE_CHECKS)
  add_library(suite_leaks OBJECT ${CMAKE_CURRENT_LIST_DIR}/leaks.cpp)
else()
  add_library(suite_leaks INTERFACE)
endif()

# Reading Qt's headers takes most of a file's compile time, so most files share a precompiled header.
function(suite_headers name)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "" "HEADERS;USES")
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/${name}.cpp CONTENT "")
  add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/${name}.cpp)
  set_target_properties(${name} PROPERTIES AUTOMOC OFF)
  target_link_libraries(${name} PRIVATE suite_options Qt6::Widgets ${ARG_USES})
  target_precompile_headers(${name} PRIVATE
    <algorithm> <array> <functional> <map> <memory> <optional> <set> <span> <vector>
    <QApplication> <QCheckBox> <QComboBox> <QDateTime> <QDir> <QGridLayout> <QGroupBox> <QKeyEvent> <QLabel> <QLineEdit>
    <QListWidget> <QMainWindow> <QMenuBar> <QPainter> <QPointer> <QPushButton> <QRegularExpression> <QTableView> <QTimer>
    ${ARG_HEADERS})
endfunction()
suite_headers(toolkit_headers)
if(BUILD_TESTING)
  # Qt6::Test tells each test program its own folders by compiler options. Without these options, all test programs can
  # share a precompiled header.
  set_target_properties(Qt6::Test PROPERTIES INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)
  suite_headers(test_headers HEADERS <gtest/gtest.h> <QSignalSpy> <QTest> USES GTest::gtest Qt6::Network Qt6::Test)
endif()

# suite_library(name SOURCES file... USES library...)
function(suite_library name)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "" "SOURCES;USES")
  add_library(${name} STATIC ${ARG_SOURCES})
  target_link_libraries(${name} PUBLIC suite_options ${ARG_USES})
  target_precompile_headers(${name} REUSE_FROM toolkit_headers)
endfunction()

# suite_program(name [FOLDER folder] [ICON icon | CONSOLE] SOURCES file... USES library...): FOLDER is its place below
# the suite's folder, and ICON one of platform/icons. CONSOLE is for a program without a window.
function(suite_program name)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "CONSOLE" "FOLDER;ICON" "SOURCES;USES")
  add_executable(${name} ${ARG_SOURCES})
  target_link_libraries(${name} PRIVATE ${ARG_USES} suite_leaks)
  set_target_properties(${name} PROPERTIES
    WIN32_EXECUTABLE $<NOT:$<BOOL:${ARG_CONSOLE}>>
    RUNTIME_OUTPUT_DIRECTORY ${SUITE_FOLDER}/${ARG_FOLDER})
  if(WIN32)
    windows_details(${name} "${ARG_ICON}")
    cmake_path(SET program NORMALIZE ./${ARG_FOLDER}/${name}.exe)
    set_property(GLOBAL APPEND PROPERTY SUITE_PROGRAMS ${program})
  endif()
  install(TARGETS ${name} RUNTIME DESTINATION ${ARG_FOLDER})
  set_property(GLOBAL APPEND PROPERTY SUITE_SHIPPED ${name})
endfunction()

# suite_data(source-folder [FOLDER folder]): copies a folder of the installation's data into the suite, keeping what a
# user has changed there: a file is written again only when its source is newer. An installation leaves the settings in
# TolvIta.ini and TolvLang.ini alone even then, unless the file lacks the list of machines or languages: a program that
# finds no file writes a new one with its own settings only.
function(suite_data source)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "FOLDER" "")
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${source} ${source}/*)
  set(copied "")
  foreach(file IN LISTS files)
    set(target ${SUITE_FOLDER}/${ARG_FOLDER}/${file})
    add_custom_command(OUTPUT ${target}
      COMMAND ${CMAKE_COMMAND} -DFROM=${source}/${file} -DTO=${target}
              -P ${CMAKE_CURRENT_FUNCTION_LIST_DIR}/CopyIfNewer.cmake
      DEPENDS ${source}/${file} VERBATIM)
    list(APPEND copied ${target})
  endforeach()
  string(MAKE_C_IDENTIFIER "data_${ARG_FOLDER}_${source}" target_name)
  add_custom_target(${target_name} ALL DEPENDS ${copied})
  set_property(GLOBAL APPEND PROPERTY SUITE_SHIPPED ${target_name})
  install(CODE "
    set(files \"${files}\")
    foreach(file IN LISTS files)
      cmake_path(GET file PARENT_PATH folder)
      set(target \"\${CMAKE_INSTALL_PREFIX}/${ARG_FOLDER}\")
      set(installed \"\$ENV{DESTDIR}\${target}/\${file}\")
      set(isKept TRUE)
      if(EXISTS \"\${installed}\" AND file MATCHES \"^Tolv(Ita|Lang)[.]ini\$\")
        file(STRINGS \"\${installed}\" isKept REGEX \"^(EXE_01|OPTION)\")
      elseif(\"${source}/\${file}\" IS_NEWER_THAN \"\${installed}\")
        set(isKept FALSE)
      endif()
      if(NOT isKept)
        file(INSTALL \"${source}/\${file}\" DESTINATION \"\${target}/\${folder}\")
      endif()
    endforeach()")
endfunction()

# suite_made_files(name FOLDER folder SOURCES file... USES library...): shipped files that the build makes. SOURCES
# belong to a program that writes these files into the folder named by its argument.
function(suite_made_files name)
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "FOLDER" "SOURCES;USES")
  add_executable(make_${name} ${ARG_SOURCES})
  target_link_libraries(make_${name} PRIVATE ${ARG_USES} suite_leaks)
  set(shipped ${CMAKE_CURRENT_BINARY_DIR}/shipped)
  add_custom_command(OUTPUT ${shipped}.made
    COMMAND ${CMAKE_COMMAND} -E make_directory ${shipped}
    COMMAND ${CMAKE_COMMAND} -E env QT_QPA_PLATFORM=$<IF:$<PLATFORM_ID:Windows>,windows,offscreen>
            ${CMAKE_CROSSCOMPILING_EMULATOR} $<TARGET_FILE:make_${name}> ${shipped}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${shipped} ${SUITE_FOLDER}/${ARG_FOLDER}
    COMMAND ${CMAKE_COMMAND} -E touch ${shipped}.made
    DEPENDS make_${name} VERBATIM)
  add_custom_target(${name} ALL DEPENDS ${shipped}.made)
  set_property(GLOBAL APPEND PROPERTY SUITE_SHIPPED ${name})
  install(DIRECTORY ${shipped}/ DESTINATION ${ARG_FOLDER})
endfunction()

# suite_tests(name SOURCES file... USES library... [NEEDS target...] [SHARDS count]): a test program. NEEDS names the
# targets that it runs or reads. SHARDS divides its tests among so many entries of ctest, which run side by side.
function(suite_tests name)
  if(NOT BUILD_TESTING)
    return()
  endif()
  cmake_parse_arguments(PARSE_ARGV 1 ARG "" "SHARDS" "SOURCES;USES;NEEDS")
  add_executable(${name} ${ARG_SOURCES})
  target_link_libraries(${name} PRIVATE ${ARG_USES} platform_testing Qt6::Network suite_leaks)
  if(ARG_NEEDS)
    add_dependencies(${name} ${ARG_NEEDS})
  endif()
  target_precompile_headers(${name} REUSE_FROM test_headers)
  set_target_properties(${name} PROPERTIES AUTOMOC OFF RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
  set(lines ${name})
  if(ARG_SHARDS)
    set(lines "")
    foreach(shard RANGE 1 ${ARG_SHARDS})
      math(EXPR index "${shard} - 1")
      add_test(NAME ${name}.${shard}
        COMMAND ${CMAKE_COMMAND} -E env GTEST_TOTAL_SHARDS=${ARG_SHARDS} GTEST_SHARD_INDEX=${index} $<TARGET_FILE:${name}>)
      list(APPEND lines ${name}.${shard})
    endforeach()
  else()
    add_test(NAME ${name} COMMAND ${name})
  endif()
  set_tests_properties(${lines} PROPERTIES TIMEOUT 600)
endfunction()
