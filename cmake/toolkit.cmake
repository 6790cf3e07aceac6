# What programs see of the toolkit, in this tree and installed:
#   find_package(tarsil REQUIRED COMPONENTS ifc)
#   target_link_libraries(my_program tarsil::ifc)

include(GNUInstallDirs)

set(headers_to ${CMAKE_INSTALL_INCLUDEDIR}/tarsil)
cmake_path(GET CMAKE_CURRENT_SOURCE_DIR PARENT_PATH above)
target_include_directories(ifc PUBLIC $<BUILD_INTERFACE:${above}> $<BUILD_INTERFACE:${CMAKE_CURRENT_BINARY_DIR}/generated>
                                      $<INSTALL_INTERFACE:${headers_to}>)
install(TARGETS ifc EXPORT tarsil ARCHIVE DESTINATION ${CMAKE_INSTALL_LIBDIR})
install(FILES file.h header.h DESTINATION ${headers_to}/ifc)
install(FILES step/level.h DESTINATION ${headers_to}/ifc/step)
install(DIRECTORY messages schema store text values DESTINATION ${headers_to}/ifc FILES_MATCHING PATTERN *.h
        PATTERN generate EXCLUDE)
install(DIRECTORY ${generated} DESTINATION ${headers_to} FILES_MATCHING PATTERN *.h)
if(PROJECT_IS_TOP_LEVEL)  # otherwise the package is the whole system's
  install(CODE "set(headers_to ${headers_to})")
  install(SCRIPT ${above}/cmake/install-headers.cmake)
  set(package_to ${CMAKE_INSTALL_LIBDIR}/cmake/tarsil)
  install(EXPORT tarsil NAMESPACE tarsil:: FILE tarsilTargets.cmake DESTINATION ${package_to})
  install(FILES ${above}/cmake/tarsilConfig.cmake DESTINATION ${package_to})
endif()
