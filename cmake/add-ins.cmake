# What add-ins see of the library, in this tree and installed: the public headers, and
#   find_package(tarsil REQUIRED)
#   target_link_libraries(MyAddIn tarsil::tarsil)

include(GNUInstallDirs)

file(GLOB_RECURSE public_headers CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} interface/*.h)
# In a namespace's folder, headers with a small letter are the library's own.
list(FILTER public_headers INCLUDE REGEX "^interface/[A-Z].*/[A-Z][^/]*$")
file(GLOB lower_headers CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} runtime/*.h foundation/*.h)
list(APPEND lower_headers interface/core/Held.h)

# "ninja all_verify_interface_header_sets" compiles every one of them on its own.
target_sources(tarsil PUBLIC FILE_SET HEADERS BASE_DIRS ${CMAKE_SOURCE_DIR} FILES ${public_headers} ${lower_headers})
set_target_properties(tarsil PROPERTIES VERIFY_INTERFACE_HEADER_SETS ON)
target_compile_features(tarsil INTERFACE cxx_std_20)

# A capital folder is a namespace, a small one a subject. Add-ins see the namespaces alone: <tarsil/DB/Wall.h> leads to one
# class, <tarsil/DB.h> to all of them; nobody keeps these by hand.
foreach(header ${public_headers})
  string(REGEX REPLACE "^interface/|/[a-z][^/]*/|[^/]+$" "/" namespace ${header})
  string(REGEX REPLACE "^/+|/+$" "" namespace ${namespace})
  cmake_path(GET header FILENAME class)
  file(CONFIGURE OUTPUT include/tarsil/${namespace}/${class} CONTENT "#pragma once\n#include \"${header}\"\n")
  list(APPEND namespaces ${namespace})
  string(APPEND headers_of_${namespace} "#include \"${header}\"\n")
endforeach()
list(REMOVE_DUPLICATES namespaces)
foreach(namespace ${namespaces})
  file(CONFIGURE OUTPUT include/tarsil/${namespace}.h CONTENT "#pragma once\n${headers_of_${namespace}}")
endforeach()
target_include_directories(tarsil INTERFACE $<BUILD_INTERFACE:${CMAKE_BINARY_DIR}/include>)

set(headers_to ${CMAKE_INSTALL_INCLUDEDIR}/tarsil)
install(TARGETS tarsil EXPORT tarsil FILE_SET HEADERS DESTINATION ${headers_to})
install(DIRECTORY ${CMAKE_BINARY_DIR}/include/tarsil DESTINATION ${headers_to})
install(DIRECTORY runtime/vocabulary DESTINATION ${headers_to}/runtime)  # the names of BuiltIn.h
install(EXPORT tarsil NAMESPACE tarsil:: FILE tarsilConfig.cmake DESTINATION ${CMAKE_INSTALL_LIBDIR}/cmake/tarsil)

# The examples, once more as a stranger would build them: against the installed library, outside this tree.
add_test(NAME an_add_in_outside_the_tree
         COMMAND ${CMAKE_COMMAND} -D build=${CMAKE_BINARY_DIR} -D examples=${CMAKE_SOURCE_DIR}/examples
                 -D type=${CMAKE_BUILD_TYPE} "-D flags=${CMAKE_CXX_FLAGS} $<$<CONFIG:Debug>:${CMAKE_CXX_FLAGS_DEBUG}>"
                 -P ${CMAKE_SOURCE_DIR}/cmake/outside_test.cmake)
