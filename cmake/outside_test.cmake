# Installs the library into a folder of its own and builds the examples against that, from a copy elsewhere.
set(stage ${build}/outside)
file(REMOVE_RECURSE ${stage})
file(COPY ${examples}/ DESTINATION ${stage}/examples)

function(run)
  execute_process(COMMAND ${ARGN} COMMAND_ERROR_IS_FATAL ANY)
endfunction()
run(${CMAKE_COMMAND} --install ${build} --prefix ${stage}/installed)
run(${CMAKE_COMMAND} -G Ninja -S ${stage}/examples -B ${stage}/build -D CMAKE_PREFIX_PATH=${stage}/installed
    -D CMAKE_BUILD_TYPE=${type} -D CMAKE_CXX_FLAGS=${flags})
run(${CMAKE_COMMAND} --build ${stage}/build)
