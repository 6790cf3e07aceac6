# Does what the README says, command by command as it stands there, in a tree that has what ./demo leaves: installs the
# library, builds a copy of the examples against it, and has the installed host do its work. The README shows the first
# add-in as it is.
file(READ ${source}/examples/DrawPlan.cpp first_add_in)
string(REGEX REPLACE "^[^\n]*\n" "" first_add_in "${first_add_in}")
file(READ ${source}/README.md readme)
string(FIND "${readme}" "${first_add_in}" place)
if(place EQUAL -1)
  message(FATAL_ERROR "The README shows another DrawPlan.cpp than there is.")
endif()

set(stage ${build}/outside)
file(REMOVE_RECURSE ${stage})
file(COPY ${source}/examples DESTINATION ${stage}/tree)
file(CREATE_LINK ${build} ${stage}/tree/build SYMBOLIC)
file(MAKE_DIRECTORY ${build}/demo ${stage}/home)

# The customer has folders, headers and functions of his own that are called like ours: each side finds its own.
file(WRITE ${stage}/own/runtime/Object.h "struct HisObject {};")
file(WRITE ${stage}/own/interface/core/Held.h "struct HisHeld {};")
file(WRITE ${stage}/own/foundation/Ownership.h "struct HisOwnership {};")
file(WRITE ${stage}/tree/examples/OwnFolders.cpp "#include <tarsil/DB.h>
#include \"foundation/Ownership.h\"
#include \"interface/core/Held.h\"
#include \"runtime/Object.h\"
struct HisAddIn : HisObject, HisHeld, HisOwnership {};
inline int ENUM(int x) { return x; }
inline int PROPERTY(int x) { return ENUM(x); }
inline int STORED(int x) { return PROPERTY(x); }
")

# All that is indented and begins as a command does; what begins with a path stands in the tree.
file(WRITE ${stage}/commands "set -ex\ntree=$PWD\n")
string(REPLACE ";" "\\;" lines "${readme}")
string(REGEX REPLACE "\\\\\n +" "" lines "${lines}")
string(REGEX MATCHALL "\n    (\\$ )?(build/|\\./draw_sets |PATH=|cp |cmake |tarsil )[^\n]*" lines "${lines}")
list(LENGTH lines count)
if(count LESS 14)
  message(FATAL_ERROR "The README no longer shows its commands as it did.")
endif()
foreach(line ${lines})
  string(REGEX REPLACE "^\n    (\\$ )?" "" line "${line}")
  string(REGEX REPLACE "^build/" "cd \"$tree\" && build/" line "${line}")
  file(APPEND ${stage}/commands "${line}\n")
endforeach()
execute_process(COMMAND ${CMAKE_COMMAND} -E env HOME=${stage}/home CXX=${compiler} CMAKE_BUILD_TYPE=${type}
                        "CXXFLAGS=-I${stage}/own ${flags}" bash ${stage}/commands
                WORKING_DIRECTORY ${stage}/tree COMMAND_ERROR_IS_FATAL ANY)
foreach(plan ${build}/demo/plan ${stage}/home/my-add-ins/house)
  execute_process(COMMAND ${CMAKE_COMMAND} -E compare_files ${plan}.tarsil.svg ${source}/examples/house.svg
                  COMMAND_ERROR_IS_FATAL ANY)
endforeach()
