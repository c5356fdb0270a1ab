find_package(ZLIB REQUIRED)
target_link_libraries(services_tests PRIVATE OpenSSL::SSL ZLIB::ZLIB)
