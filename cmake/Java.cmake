# The JDK is for the way to and from the app's Java side and for the tests of it, which run a Java VM. Where there is
# none, the target `jdk` is missing and both are left out: nobody needs Java to play.
include_guard()
if(ANDROID)
  add_library(jdk INTERFACE) # the headers are the system's own
  return()
endif()

execute_process(COMMAND ${CMAKE_SOURCE_DIR}/scripts/jdk.sh OUTPUT_VARIABLE home OUTPUT_STRIP_TRAILING_WHITESPACE)
set(HALL_JDK "${home}" CACHE INTERNAL "The JDK that this build was set up with; scripts/build.sh looks whether it still is")
if(NOT home)
  message(STATUS "No JDK: the Java side and its tests are left out")
  return()
endif()

add_library(jdk INTERFACE)
target_include_directories(jdk SYSTEM INTERFACE ${home}/include ${home}/include/linux)
add_library(java_vm SHARED IMPORTED GLOBAL)
set_target_properties(java_vm PROPERTIES IMPORTED_LOCATION ${home}/lib/server/libjvm.so)
target_link_libraries(java_vm INTERFACE jdk)
set(Java_JAVAC_EXECUTABLE ${home}/bin/javac)
set(Java_JAR_EXECUTABLE ${home}/bin/jar)
