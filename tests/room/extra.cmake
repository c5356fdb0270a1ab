# The Java side that the room connection talks to, run by a Java VM inside the test.
include(UseJava)
add_jar(room_java_side SOURCES ${CMAKE_SOURCE_DIR}/tests/java/com/zundrel/game/ddz/PlatformImpl.java)
get_target_property(room_java_side_jar room_java_side JAR_FILE)
add_dependencies(room_tests room_java_side)
target_link_libraries(room_tests PRIVATE java_vm)
target_compile_definitions(room_tests PRIVATE JAVA_SIDE="${room_java_side_jar}" CLIENT_LIBRARY="$<TARGET_FILE:client>")
