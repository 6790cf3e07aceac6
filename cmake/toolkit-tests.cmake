# The programs of the toolkit and its tests. Only this project builds them, not one that uses the library.

enable_testing()

# Programs to start from. The tests let them work on each other's files.
add_executable(ifc_check ../examples/ifc_check.cpp)
target_link_libraries(ifc_check ifc)
foreach(example new_house storeys fire_rating)
  add_executable(ifc_${example} examples/${example}.cpp)
  target_link_libraries(ifc_${example} ifc)
endforeach()
add_test(NAME ifc_examples COMMAND ${CMAKE_CURRENT_SOURCE_DIR}/examples/try $<TARGET_FILE_DIR:ifc_check>)

find_package(GTest REQUIRED)
file(GLOB_RECURSE tests CONFIGURE_DEPENDS *_test.cpp)
by_folder(units ifc_tests ${tests})
add_executable(ifc_tests ${units} ${copies})
target_link_libraries(ifc_tests ifc GTest::gtest_main)
target_precompile_headers(ifc_tests PRIVATE <gtest/gtest.h> file.h)
target_compile_options(ifc_tests PRIVATE -O0)  # what they test is optimised
set(IFC_SAMPLES ${CMAKE_CURRENT_SOURCE_DIR}/../../shared/samples CACHE PATH "Real IFC files to try the toolkit on")
target_compile_definitions(ifc_tests PRIVATE IFC_SAMPLES="${IFC_SAMPLES}")
foreach(part RANGE 3)  # side by side
  add_test(NAME ifc_${part} COMMAND ifc_tests)
  set_tests_properties(ifc_${part} PROPERTIES ENVIRONMENT "GTEST_TOTAL_SHARDS=4;GTEST_SHARD_INDEX=${part}")
endforeach()

# Reading under fire: a few seconds at each run of the tests. With Clang's fuzzer, for as long as you like:
#   cmake -S ifc -B build-fuzz -DCMAKE_CXX_COMPILER=clang++ -DIFC_FUZZER=ON
#   cmake --build build-fuzz --target fuzz_ifc_read && build-fuzz/fuzz_ifc_read
add_executable(fuzz_ifc_read ../fuzz/ifc_read.cpp)
target_link_libraries(fuzz_ifc_read ifc)
if(IFC_FUZZER)
  set(checks address,undefined)
  target_compile_options(ifc PUBLIC -fsanitize=fuzzer-no-link,${checks})
  target_link_options(fuzz_ifc_read PRIVATE -fsanitize=fuzzer,${checks})
else()
  target_sources(fuzz_ifc_read PRIVATE ../fuzz/mutate.cpp)
  add_test(NAME ifc_reads_anything COMMAND fuzz_ifc_read 3)
endif()

# The first program of the README, as a stranger would build it.
if(CMAKE_PROJECT_NAME STREQUAL tarsil)
  add_test(NAME the_toolkit_outside_the_tree
           COMMAND ${CMAKE_COMMAND} -D build=${CMAKE_BINARY_DIR} -D source=${CMAKE_SOURCE_DIR}
                   -D compiler=${CMAKE_CXX_COMPILER} -D type=${CMAKE_BUILD_TYPE}
                   "-D flags=${CMAKE_CXX_FLAGS} $<$<CONFIG:Debug>:${CMAKE_CXX_FLAGS_DEBUG}>"
                   -P ${CMAKE_SOURCE_DIR}/cmake/toolkit-outside_test.cmake)
endif()
