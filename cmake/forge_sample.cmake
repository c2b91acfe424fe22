# A step of the build: forges SOURCE, and the layouts of the folder MORE if there is one, into TARGET, unless the sources
# and FORGE are those of the last time. A program that was linked again is often the same program.
foreach(folder ${SOURCE} ${MORE})
  file(GLOB_RECURSE found ${folder}/*)
  list(APPEND sources ${found})
endforeach()
file(MD5 ${FORGE} made_of)
foreach(source ${sources})
  file(MD5 ${source} digest)
  string(APPEND made_of "\n${digest} ${source}")
endforeach()

if(EXISTS ${TARGET}.sources AND EXISTS ${TARGET})
  file(READ ${TARGET}.sources last_time)
endif()
if(NOT made_of STREQUAL last_time)
  file(REMOVE_RECURSE ${TARGET} ${TARGET}.sources)  # else files whose source is gone would still be loaded
  execute_process(COMMAND ${FORGE} build ${SOURCE} ${TARGET} ${MORE} COMMAND_ERROR_IS_FATAL ANY)
endif()
file(WRITE ${TARGET}.sources "${made_of}")
