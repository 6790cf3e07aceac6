# Runs a session of the examples and compares what its add-in says with the text beside the script.
file(REMOVE_RECURSE ${folder})
file(MAKE_DIRECTORY ${folder})
file(COPY ${examples}/mill.ifc DESTINATION ${folder})  # which an architect has sent
execute_process(COMMAND ${host} --add-in ${add_in} --script ${examples}/${story}.script WORKING_DIRECTORY ${folder}
                OUTPUT_VARIABLE said RESULT_VARIABLE result)
file(READ ${examples}/${story}.txt expected)
if(NOT result EQUAL 0 OR NOT said STREQUAL expected)
  message(FATAL_ERROR "It ended with ${result} and said:\n${said}")
endif()
