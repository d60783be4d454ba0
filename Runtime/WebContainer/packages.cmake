find_package(LibLZMA REQUIRED)
target_link_libraries(${room} PUBLIC LibLZMA::LibLZMA)
