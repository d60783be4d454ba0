find_package(ZLIB REQUIRED)
target_link_libraries(${room} PUBLIC ZLIB::ZLIB)
