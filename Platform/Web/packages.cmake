find_package(CURL REQUIRED)
target_link_libraries(${room} PUBLIC CURL::libcurl)
