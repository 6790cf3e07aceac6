# Somebody fills in the text of a room book between two sessions. Sets are drawn of three models, one of them broken. Then
# two people share one.
file(REMOVE_RECURSE ${folder})
file(MAKE_DIRECTORY ${folder})
function(run)
  execute_process(COMMAND ${ARGN} WORKING_DIRECTORY ${folder} OUTPUT_VARIABLE said ERROR_VARIABLE complained
                  RESULT_VARIABLE result)
  set(said "${said}" PARENT_SCOPE)
  set(complained "${complained}" PARENT_SCOPE)
  set(result "${result}" PARENT_SCOPE)
endfunction()
function(require condition)
  if(NOT (${ARGV}))
    message(FATAL_ERROR "Not so: ${ARGV}\nIt ended with ${result} and said:\n${said}${complained}")
  endif()
endfunction()

run(${host} --add-in ${add_ins}/Bungalow.so --add-in ${add_ins}/RoomBook.so new save-as bungalow.tarsil close)
require(result EQUAL 0)
set(book ${folder}/bungalow.tarsil.rooms.txt)
file(READ ${book} text)
require(text MATCHES "\n2\tKitchen\t115.70 SF\t\t\n")
string(REPLACE "115.70 SF\t\t" "0\tCooking\tTiles" text "${text}")  # its area is what the model says
file(WRITE ${book} "${text}")
run(${host} --add-in ${add_ins}/RoomBook.so open bungalow.tarsil save close)
require(result EQUAL 0)
file(READ ${book} text)
require(text MATCHES "\n2\tKitchen\t115.70 SF\tCooking\tTiles\n")
file(GLOB sheets "${folder}/*Rooms of Level 1.png")
require(sheets)

run(${host} --add-in ${add_ins}/Cottage.so new save-as cottage.tarsil close)
file(WRITE ${folder}/broken.tarsil "no model")
run(${examples}/draw_sets "${host} --add-in ${add_ins}/DrawingSets.so" bungalow.tarsil broken.tarsil cottage.tarsil)
require(result EQUAL 1)
require(said STREQUAL "bungalow.tarsil: 3 sheets\ncottage.tarsil: 5 sheets\n")
require(complained MATCHES "^tarsil: open: [^\n]*broken.tarsil: [^\n]*\n$")
require(EXISTS ${folder}/bungalow.pdf AND EXISTS ${folder}/cottage.pdf AND NOT EXISTS ${folder}/broken.pdf)

# --- an office: two people have copies of one model

file(REMOVE ${folder}/broken.tarsil)
run(${host} open bungalow.tarsil share central.tarsil save close)
require(result EQUAL 0)
set(first_day ${host} open central.tarsil save-as ben.tarsil synchronise close)  # as the README says it
run(${first_day})
require(result EQUAL 0)

# Opens a copy, draws a wall there, and goes on.
macro(work wall copy)
  run(${CMAKE_COMMAND} -E env WALL=${wall} ${host} --add-in ${add_ins}/NumberWalls.so --add-in ${add_ins}/RoomBook.so
      --add-in ${colleague} open ${copy}.tarsil ${ARGN})
endmacro()
work(10 ben save close)
require(said MATCHES "walls 1,")
run(${first_day})  # he does not know better on the second
require(result EQUAL 1)
require(complained MATCHES "there is a file [^\n]*ben.tarsil already")

file(RENAME ${folder}/central.tarsil ${folder}/away)
work(20 ben synchronise close)
require(result EQUAL 1)
require(complained MATCHES "What was done here is saved in [^\n]*ben.tarsil")
file(RENAME ${folder}/away ${folder}/central.tarsil)
work(30 ben synchronise close)
require(said MATCHES "walls 1 2 3,")

# Both draw at once: what the others know keeps its number, and there is one sheet of each storey.
work(40 bungalow save close)
require(said MATCHES "walls 1, 1 sheets")
work(50 ben synchronise close)
require(said MATCHES "walls 1 2 3 4, 1 sheets")
work(60 bungalow synchronise close)
require(said MATCHES "walls 1 2 3 4 5 6, 1 sheets")
work(70 ben synchronise close)
require(said MATCHES "walls 1 2 3 4 5 6 7, 1 sheets")

# Sets of models that have no file of their own when they are open.
file(COPY ${examples}/mill.ifc DESTINATION ${folder})
run(${examples}/draw_sets "${host} --add-in ${add_ins}/DrawingSets.so" central.tarsil mill.ifc)
require(said MATCHES "^central.tarsil: 3 sheets\nmill.ifc: 3 sheets\n$")
require(EXISTS ${folder}/central.pdf AND EXISTS ${folder}/mill.ifc.pdf)
