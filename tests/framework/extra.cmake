add_dependencies(framework_tests resources)
# The Java side of the bus, run by a Java VM inside the test.
if(NOT TARGET jdk)
  return()
endif()
include(UseJava)
add_jar(framework_java_side SOURCES ${CMAKE_SOURCE_DIR}/tests/java/org/fun/FunctionFactory.java)
get_target_property(framework_java_side_jar framework_java_side JAR_FILE)
add_dependencies(framework_tests framework_java_side)
target_link_libraries(framework_tests PRIVATE java_vm)
target_compile_definitions(framework_tests PRIVATE JAVA_SIDE="${framework_java_side_jar}"
                                                   CLIENT_LIBRARY="$<TARGET_FILE:client>")
