# foundation <- runtime <- engine <- interface; the toolkit stands alone. A test fails when it finds an include that
# looks up, or aside at the toolkit.

function(forbid_include name above)
  set(options ${ARGN})
  list(FILTER options INCLUDE REGEX ^--)
  set(folders ${ARGN})
  list(FILTER folders EXCLUDE REGEX ^--)
  foreach(folder ${folders})
    if(NOT IS_DIRECTORY ${CMAKE_SOURCE_DIR}/${folder})
      message(FATAL_ERROR "${name}: there is no folder ${folder}")
    endif()
  endforeach()
  add_test(NAME ${name} COMMAND grep -rnE "#include .(${above})/" ${options} --exclude=*_test.cpp ${folders}
           WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
  set_tests_properties(${name} PROPERTIES WILL_FAIL TRUE)
endfunction()

forbid_include(foundation_looks_down "runtime|engine|interface|ifc" foundation)
forbid_include(runtime_looks_down "engine|interface|ifc" runtime)
forbid_include(engine_looks_down "interface" engine)
forbid_include(nobody_needs_the_host "host" foundation runtime engine interface)
forbid_include(the_toolkit_stands_alone "foundation|runtime|engine|interface" ifc)
forbid_include(the_model_stands_without_the_toolkit "ifc" engine interface)
forbid_include(public_headers_hide_the_engine "engine" interface "--include=[[:upper:]]*.h" --exclude-dir=core)

# Nor do two folders of one layer need each other.
foreach(layer runtime engine interface ifc)
  add_test(NAME ${layer}_is_a_ladder COMMAND ${CMAKE_COMMAND} -D layer=${layer} -P cmake/ladder.cmake
           WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
endforeach()
