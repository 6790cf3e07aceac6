# The road of the toolkit's customers: installs the system, and the toolkit alone; takes the project and the first program
# from the README, and runs them with each of both, outside of this tree, on a model with a wall named "Küche".
set(stage ${build}/outside-toolkit)
file(REMOVE_RECURSE ${stage})

function(run)
  execute_process(COMMAND ${ARGN} COMMAND_ERROR_IS_FATAL ANY)
endfunction()

# The indented lines below one that ends with the given words.
file(READ ${source}/README.md readme)
function(take_from_readme words to)
  string(FIND "${readme}" "${words}" begin)
  if(begin EQUAL -1)
    message(FATAL_ERROR "The README no longer says \"${words}\"")
  endif()
  string(SUBSTRING "${readme}" ${begin} -1 rest)
  string(FIND "${rest}" "\n\n    " begin)
  string(SUBSTRING "${rest}" ${begin} -1 rest)
  string(REGEX MATCH "^\n(\n|    [^\n]*\n)+" lines "${rest}")
  string(REGEX REPLACE "\n    " "\n" lines "${lines}")
  file(WRITE ${stage}/${to} "${lines}")
endfunction()
take_from_readme("`CMakeLists.txt`:" CMakeLists.txt)
take_from_readme("`walls.cpp`:" walls.cpp)

function(configure from to)
  run(${CMAKE_COMMAND} -G Ninja -S ${from} -B ${to} -D CMAKE_CXX_COMPILER=${compiler} -D CMAKE_BUILD_TYPE=${type}
      "-D CMAKE_CXX_FLAGS=${flags}" ${ARGN})
endfunction()
configure(${source}/ifc ${stage}/build-ifc)
run(${CMAKE_COMMAND} --build ${stage}/build-ifc)
run(${CMAKE_COMMAND} --install ${stage}/build-ifc --prefix ${stage}/alone)
run(${CMAKE_COMMAND} --install ${build} --prefix ${stage}/installed)

file(WRITE ${stage}/house.ifc "ISO-10303-21;
HEADER;
FILE_DESCRIPTION((''),'2;1');
FILE_NAME('house','2024-01-02T03:04:05',(''),(''),'','','');
FILE_SCHEMA(('IFC2X3'));
ENDSEC;
DATA;
#1=IFCWALL('2O2Fr$t4X7Zf8NOew3FNr2',$,'K\\X\\FCche',$,$,$,$,$);
ENDSEC;
END-ISO-10303-21;
")
foreach(with installed alone)
  configure(${stage} ${stage}/with-${with} -D CMAKE_PREFIX_PATH=${stage}/${with})
  run(${CMAKE_COMMAND} --build ${stage}/with-${with})
  execute_process(COMMAND ${stage}/with-${with}/walls ${stage}/house.ifc OUTPUT_VARIABLE said COMMAND_ERROR_IS_FATAL ANY)
  if(NOT said MATCHES "Küche: 0 openings")
    message(FATAL_ERROR "The first program says: ${said}")
  endif()
endforeach()
