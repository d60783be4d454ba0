find_package(CURL REQUIRED)
find_package(ZLIB REQUIRED)
target_link_libraries(${room} PUBLIC CURL::libcurl ZLIB::ZLIB)
