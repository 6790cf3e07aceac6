# What is measured, built on request: "ninja benchmarks".

add_custom_target(benchmarks)
function(add_benchmark name source)
  add_executable(bench_${name} EXCLUDE_FROM_ALL benchmarks/${source})
  target_link_libraries(bench_${name} ${ARGN})
  add_dependencies(benchmarks bench_${name})
endfunction()

add_benchmark(core core.cpp tarsil SQLite::SQLite3)
add_benchmark(walls walls.cpp tarsil)
foreach(name load walk repeat render)  # of the toolkit: load and walk measure, repeat and render make large files
  add_benchmark(ifc_${name} ifc/${name}.cpp ifc)
endforeach()
