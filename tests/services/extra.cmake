target_link_libraries(services_tests PRIVATE OpenSSL::SSL)
