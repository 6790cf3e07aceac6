# What add-ins see of the library, in this tree and installed: the public headers, and
#   find_package(tarsil REQUIRED)
#   target_link_libraries(MyAddIn tarsil::tarsil)

include(GNUInstallDirs)
include(CMakePackageConfigHelpers)

file(GLOB lower_headers CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} runtime/*.h runtime/enumerations/*.h runtime/failures/*.h runtime/storage/*.h runtime/terms/*.h foundation/*.h)
list(APPEND lower_headers interface/core/Held.h)

# An add-in runs with the library that it was built for: the names of classes and the places of their members are compiled
# into it. So the library's version ends with a sum of all that add-ins see, but for remarks.
file(GLOB vocabularies CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} runtime/vocabulary/*.inc)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${lower_headers} ${vocabularies})
set(seen)
foreach(file ${public_headers} ${lower_headers} ${vocabularies} ${collection_table})
  file(READ ${file} text)
  string(REGEX REPLACE "//[^\n]*" "" text "${text}")
  string(REGEX REPLACE "[ \n]+" " " text "${text}")
  string(APPEND seen "${text}")
endforeach()
string(SHA1 seen "${seen}")
string(SUBSTRING ${seen} 0 8 seen)
set_target_properties(tarsil PROPERTIES SOVERSION ${PROJECT_VERSION}.${seen})
file(CONFIGURE OUTPUT include/tarsil/version.h
     CONTENT "#pragma once\n#define TARSIL_VERSION \"${PROJECT_VERSION}.${seen}\"\n")
file(GLOB libraries ${CMAKE_BINARY_DIR}/libtarsil.so.*)  # of earlier builds
list(FILTER libraries EXCLUDE REGEX ${seen}$)
if(libraries)
  file(REMOVE ${libraries})
endif()

# "ninja all_verify_interface_header_sets" compiles every one of them on its own.
target_sources(tarsil PUBLIC FILE_SET HEADERS BASE_DIRS ${CMAKE_SOURCE_DIR} FILES ${public_headers} ${lower_headers})
set_target_properties(tarsil PROPERTIES VERIFY_INTERFACE_HEADER_SETS ON)
target_compile_features(tarsil INTERFACE cxx_std_20)

# Add-ins see the namespaces alone: <tarsil/DB/Wall.h> leads to one class, whichever file declares it, and <tarsil/DB.h>
# to all of them. Nobody keeps these by hand: classes.cmake has read the headers.
macro(lead_to header name)
  list(APPEND names ${name})
  list(APPEND behind_${name} "#include \"${header}\"\n")
endmacro()
foreach(header ${public_headers})
  cmake_path(GET header STEM file)
  lead_to(${header} ${namespace_of_${header}}.${file})
  lead_to(${header} ${namespace_of_${header}})
endforeach()
foreach(class ${public_classes})
  lead_to(${header_of_${class}} ${class})
endforeach()

file(GLOB_RECURSE outdated RELATIVE ${CMAKE_BINARY_DIR}/include/tarsil ${CMAKE_BINARY_DIR}/include/tarsil/*.h)
list(REMOVE_ITEM outdated version.h)
list(REMOVE_DUPLICATES names)
foreach(name ${names})
  list(REMOVE_DUPLICATES behind_${name})
  string(JOIN "" headers ${behind_${name}})
  string(REPLACE "." "/" name ${name})
  file(CONFIGURE OUTPUT include/tarsil/${name}.h CONTENT "#pragma once\n${headers}")
  list(REMOVE_ITEM outdated ${name}.h)
endforeach()
foreach(header ${outdated})
  file(REMOVE ${CMAKE_BINARY_DIR}/include/tarsil/${header})
endforeach()
target_include_directories(tarsil INTERFACE $<BUILD_INTERFACE:${CMAKE_BINARY_DIR}/include>)
target_include_directories(interface_objects PRIVATE ${CMAKE_BINARY_DIR}/include)

set(headers_to ${CMAKE_INSTALL_INCLUDEDIR}/tarsil)
install(TARGETS tarsil EXPORT tarsil FILE_SET HEADERS DESTINATION ${headers_to})
install(DIRECTORY ${CMAKE_BINARY_DIR}/include/tarsil DESTINATION ${headers_to})
install(DIRECTORY runtime/vocabulary DESTINATION ${headers_to}/runtime)  # the names of BuiltIn.h
install(FILES ${collection_table} DESTINATION ${headers_to}/interface/core/vocabulary)
install(CODE "set(headers_to ${headers_to})")
install(SCRIPT cmake/install-headers.cmake)
set(package_to ${CMAKE_INSTALL_LIBDIR}/cmake/tarsil)
install(EXPORT tarsil NAMESPACE tarsil:: FILE tarsilTargets.cmake DESTINATION ${package_to})
install(FILES cmake/tarsilConfig.cmake DESTINATION ${package_to})
write_basic_package_version_file(tarsilConfigVersion.cmake COMPATIBILITY SameMinorVersion)
install(FILES ${CMAKE_BINARY_DIR}/tarsilConfigVersion.cmake DESTINATION ${package_to})

# The examples, once more as a stranger would build them: against the installed library, outside this tree.
add_test(NAME an_add_in_outside_the_tree
         COMMAND ${CMAKE_COMMAND} -D build=${CMAKE_BINARY_DIR} -D source=${CMAKE_SOURCE_DIR}
                 -D compiler=${CMAKE_CXX_COMPILER} -D type=${CMAKE_BUILD_TYPE}
                 "-D flags=${CMAKE_CXX_FLAGS} $<$<CONFIG:Debug>:${CMAKE_CXX_FLAGS_DEBUG}>"
                 -P ${CMAKE_SOURCE_DIR}/cmake/outside_test.cmake)
