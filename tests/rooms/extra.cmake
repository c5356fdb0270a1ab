# Somebody who plays at the tables by the messages alone.
target_sources(rooms_tests PRIVATE ${CMAKE_CURRENT_SOURCE_DIR}/hallroom/Guest.cpp)
