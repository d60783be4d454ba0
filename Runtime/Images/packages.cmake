find_package(PNG REQUIRED)
find_package(JPEG REQUIRED)
target_link_libraries(${room} PUBLIC PNG::PNG JPEG::JPEG)
