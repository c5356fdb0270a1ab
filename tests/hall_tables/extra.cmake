# Those who play at the tables by the messages alone.
target_sources(hall_tables_tests PRIVATE ${CMAKE_CURRENT_SOURCE_DIR}/hall_landlord/Guest.cpp
                                         ${CMAKE_CURRENT_SOURCE_DIR}/hall_poker/Guest.cpp)
