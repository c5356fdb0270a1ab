target_link_libraries(walk_tests PRIVATE desktop)
set(cost 100) # nothing takes longer
set(patience 1200) # also where all cores are busy with other things
