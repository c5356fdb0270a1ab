target_compile_definitions(art_tests PRIVATE SOURCE_FOLDER="${CMAKE_SOURCE_DIR}")
