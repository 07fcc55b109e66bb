# What all code above the runtime is compiled with: Qt's value types, no GUI headers.
add_library(suite_base INTERFACE)
target_include_directories(suite_base INTERFACE ${PROJECT_SOURCE_DIR})
target_link_libraries(suite_base INTERFACE Qt6::Core)

# These types stand in every file; reading them once saves most of a file's compile time.
add_library(suite_types OBJECT ${PROJECT_SOURCE_DIR}/cmake/suite_types.cpp)
target_link_libraries(suite_types PUBLIC suite_base)
target_precompile_headers(suite_types PRIVATE <functional> <memory> <variant> <vector> <QDateTime> <QString> <QStringList>)

# suite_library(NAME PROGRAM FILES...): a library of one program ("freight", "hub"), compiled against that
# program's globals.h. Files of another program's library are shared by naming them.
function(suite_library name program)
  add_library(${name} OBJECT ${ARGN})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/${program} ${PROJECT_SOURCE_DIR}/freight)
  target_link_libraries(${name} PUBLIC suite_base)
  target_precompile_headers(${name} REUSE_FROM suite_types)
endfunction()

# suite_program(NAME FILES... LIBRARIES libraries...): links its libraries whole, since only names lead to windows.
function(suite_program name)
  cmake_parse_arguments(PARSE_ARGV 1 part "" "" "LIBRARIES")
  add_executable(${name} ${part_UNPARSED_ARGUMENTS})
  target_link_libraries(${name} PRIVATE ${part_LIBRARIES} runtime)
endfunction()

# suite_test(NAME PROGRAM FILES... LIBRARIES libraries...): one test program, run by ctest without a display.
function(suite_test name program)
  cmake_parse_arguments(PARSE_ARGV 2 part "" "" "LIBRARIES")
  add_executable(${name} ${part_UNPARSED_ARGUMENTS})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/${program} ${PROJECT_SOURCE_DIR}/freight)
  target_link_libraries(${name} PRIVATE ${part_LIBRARIES} runtime GTest::gtest)
  target_precompile_headers(${name} REUSE_FROM suite_types)
  add_test(NAME ${name} COMMAND ${name})
  set_tests_properties(${name} PROPERTIES ENVIRONMENT "QT_QPA_PLATFORM=offscreen;TMPDIR=/dev/shm" TIMEOUT 120)
endfunction()
