# After an installation: lets the headers stand among those of a customer.
# - They lead to each other from where they lie, as "../../runtime/Object.h". Written as in this tree, "runtime/Object.h"
#   would lead to a folder of his own that is called so.
# - Their macros get a prefix: ENUM becomes TARSIL_ENUM.
cmake_path(ABSOLUTE_PATH headers_to BASE_DIRECTORY "${CMAKE_INSTALL_PREFIX}" OUTPUT_VARIABLE root)
cmake_path(ABSOLUTE_PATH root)  # the prefix may be relative
set(root "$ENV{DESTDIR}${root}")
file(GLOB_RECURSE headers ${root}/*.h)
foreach(header ${headers})
  cmake_path(GET header PARENT_PATH folder)
  cmake_path(RELATIVE_PATH root BASE_DIRECTORY ${folder} OUTPUT_VARIABLE up)
  file(READ ${header} text)
  string(REGEX REPLACE "([^A-Za-z_])((ENUM|PROPERTY|STORED)[(])" "\\1TARSIL_\\2" mended "${text}")
  string(REGEX MATCHALL "#include \"[^\"\n]+\"" includes "${text}")
  foreach(include ${includes})
    string(REGEX REPLACE "^#include \"|\"$" "" name ${include})
    if(EXISTS ${root}/${name} AND NOT name MATCHES "^[.][.]/")
      string(REPLACE "${include}" "#include \"${up}/${name}\"" mended "${mended}")
    endif()
  endforeach()
  if(NOT mended STREQUAL text)
    file(WRITE ${header} "${mended}")
  endif()
endforeach()
