find_package(PNG REQUIRED)
target_link_libraries(${room} PUBLIC PNG::PNG)
