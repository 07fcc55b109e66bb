# What all code above the runtime is compiled with: Qt's value types, no GUI headers.
add_library(suite_base INTERFACE)
target_include_directories(suite_base INTERFACE ${PROJECT_SOURCE_DIR})
target_link_libraries(suite_base INTERFACE Qt6::Core)

# These types stand in every file; reading them once saves most of a file's compile time.
add_library(suite_types OBJECT ${PROJECT_SOURCE_DIR}/cmake/suite_types.cpp)
target_link_libraries(suite_types PUBLIC suite_base)
target_precompile_headers(suite_types PRIVATE <functional> <memory> <variant> <vector> <QDateTime> <QString> <QStringList>)

# suite_sources(NAME FILES... [LIBRARIES libraries...]): names files of this folder, for each program that wants them
# to compile against its own globals.h.
function(suite_sources name)
  cmake_parse_arguments(PARSE_ARGV 1 part "" "" "LIBRARIES")
  add_library(${name} INTERFACE)
  target_sources(${name} INTERFACE ${part_UNPARSED_ARGUMENTS})
  target_link_libraries(${name} INTERFACE ${part_LIBRARIES})
endfunction()

# Where a program's ("freight", "hub", "updater") own headers and the shared ones are found.
function(belongs_to name program)
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/${program} ${PROJECT_SOURCE_DIR}/freight)
endfunction()

# suite_library(NAME PROGRAM FILES... [SOURCES_OF names...] [LIBRARIES libraries...]): a library of one program.
function(suite_library name program)
  cmake_parse_arguments(PARSE_ARGV 2 part "" "" "SOURCES_OF;LIBRARIES")
  add_library(${name} OBJECT ${part_UNPARSED_ARGUMENTS})
  belongs_to(${name} ${program})
  target_link_libraries(${name} PUBLIC suite_base ${part_LIBRARIES})
  target_precompile_headers(${name} REUSE_FROM suite_types)
  foreach(shared ${part_SOURCES_OF})
    target_sources(${name} PRIVATE $<TARGET_PROPERTY:${shared},INTERFACE_SOURCES>)
    target_link_libraries(${name} PUBLIC $<TARGET_PROPERTY:${shared},INTERFACE_LINK_LIBRARIES>)
  endforeach()
endfunction()

# suite_program(NAME PROGRAM FILES... LIBRARIES libraries...): links its libraries whole, since only names lead to windows.
function(suite_program name program)
  cmake_parse_arguments(PARSE_ARGV 2 part "" "" "LIBRARIES")
  add_executable(${name} ${part_UNPARSED_ARGUMENTS})
  belongs_to(${name} ${program})
  target_link_libraries(${name} PRIVATE ${part_LIBRARIES} runtime)
endfunction()
