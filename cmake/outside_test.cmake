# Does what the README says: installs the library into a folder of its own, builds a copy of the examples against it, and
# has the installed host run two of them. The README shows the first one as it is.
file(READ ${examples}/DrawPlan.cpp first_add_in)
string(REGEX REPLACE "^[^\n]*\n" "" first_add_in "${first_add_in}")
file(READ ${examples}/../README.md readme)
string(FIND "${readme}" "${first_add_in}" place)
if(place EQUAL -1)
  message(FATAL_ERROR "The README shows another DrawPlan.cpp than there is.")
endif()

set(stage ${build}/outside)
file(REMOVE_RECURSE ${stage})
file(COPY ${examples}/ DESTINATION ${stage}/examples)

function(run)
  execute_process(COMMAND ${ARGN} COMMAND_ERROR_IS_FATAL ANY)
endfunction()

# The customer has folders, headers and functions of his own that are called like ours: each side finds its own.
file(WRITE ${stage}/own/runtime/Object.h "struct HisObject {};")
file(WRITE ${stage}/own/interface/core/Held.h "struct HisHeld {};")
file(WRITE ${stage}/own/foundation/Ownership.h "struct HisOwnership {};")
file(WRITE ${stage}/examples/OwnFolders.cpp "#include <tarsil/DB.h>
#include \"foundation/Ownership.h\"
#include \"interface/core/Held.h\"
#include \"runtime/Object.h\"
struct HisAddIn : HisObject, HisHeld, HisOwnership {};
inline int ENUM(int x) { return x; }
inline int PROPERTY(int x) { return ENUM(x); }
inline int STORED(int x) { return PROPERTY(x); }
")

run(${CMAKE_COMMAND} --install ${build} --prefix ${stage}/installed)
run(${CMAKE_COMMAND} -G Ninja -S ${stage}/examples -B ${stage}/build -D CMAKE_PREFIX_PATH=${stage}/installed
    -D CMAKE_CXX_COMPILER=${compiler} -D CMAKE_BUILD_TYPE=${type} "-D CMAKE_CXX_FLAGS=-I${stage}/own ${flags}")
run(${CMAKE_COMMAND} --build ${stage}/build)
run(${stage}/installed/bin/tarsil --add-in ${stage}/build/House.so --add-in ${stage}/build/DrawPlan.so
    new save-as ${stage}/house.tarsil close)
run(${CMAKE_COMMAND} -E compare_files ${stage}/house.tarsil.svg ${examples}/house.svg)
