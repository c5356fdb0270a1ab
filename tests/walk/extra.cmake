target_link_libraries(walk_tests PRIVATE desktop)
set(cost 100) # nothing takes longer
