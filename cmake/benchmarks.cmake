# What is measured, built on request: "ninja benchmarks".

add_custom_target(benchmarks)
function(add_benchmark name source)
  add_executable(bench_${name} EXCLUDE_FROM_ALL benchmarks/${source})
  target_link_libraries(bench_${name} ${ARGN})
  add_dependencies(benchmarks bench_${name})
endfunction()

add_benchmark(collectors collectors.cpp tarsil)
add_benchmark(core core.cpp tarsil SQLite::SQLite3)
add_benchmark(curtains curtains.cpp tarsil)
add_benchmark(dimensions dimensions.cpp tarsil)
add_benchmark(documents documents.cpp tarsil)
add_benchmark(drawings drawings.cpp tarsil)
add_benchmark(growth growth.cpp tarsil)
add_benchmark(library library.cpp tarsil)
add_benchmark(slabs slabs.cpp tarsil)
add_benchmark(tables tables.cpp tarsil)
add_benchmark(updaters updaters.cpp tarsil)
add_benchmark(walls walls.cpp tarsil)
add_benchmark(ifc_walk ifc/walk.cpp ifc)
add_benchmark(ifc_editing ifc/editing.cpp ifc)

# The toolkit against its bars. Their yardstick is a library that nothing else needs: libsimdjson-dev.
find_package(simdjson QUIET)
if(simdjson_FOUND)
  add_benchmark(ifc_bars ifc/bars.cpp ifc simdjson::simdjson)
  target_sources(bench_ifc_bars PRIVATE benchmarks/ifc/samples.cpp)
  target_compile_definitions(bench_ifc_bars PRIVATE COMPILER="${CMAKE_CXX_COMPILER}" SOURCES="${CMAKE_SOURCE_DIR}"
                                                    GENERATED="${CMAKE_BINARY_DIR}/ifc/generated")
else()
  message(STATUS "bench_ifc_bars is not built: simdjson, its yardstick, is missing (libsimdjson-dev)")
endif()
