# Somebody who plays at the tables by the messages alone.
target_sources(lobby_rooms_tests PRIVATE ${CMAKE_CURRENT_SOURCE_DIR}/hall_landlord/Guest.cpp)
